#pragma once

#include <QCursor>

#include "editor/settings_objects.h"

namespace vexlor {

// The mouse cursor of a stored number; an unknown number gives the arrow.
QCursor ToQCursor(TCursor cursor);

}  // namespace vexlor
