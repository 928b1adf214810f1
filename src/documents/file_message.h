#pragma once

#include <QStringView>
#include <string>

#include "platform/text.h"

namespace vexlor {

// A message that names a file.
inline std::string FileMessage(QStringView before, const std::string& name, QStringView after) {
  return FromUnicode(before) + name + FromUnicode(after);
}

}  // namespace vexlor
