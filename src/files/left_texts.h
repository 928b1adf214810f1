#pragma once

#include <QFile>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "foundation/file_helpers.h"
#include "foundation/text_converter.h"

namespace vexlor {

// A text that wasn't saved when the program had to end.
struct LeftText {
  std::string name;      // its file's; a new text has only a name
  FileTime written = 0;  // when the file was written last, as far as the editor knew; 0 for a new text
  bool scratch = false;
  std::string text;
  // How it was to be written. Older programs haven't told.
  std::optional<TTextConverter> converter = {};
  std::string lineEnds = {};  // as TMDIChildWrapper::MixedLineEnds
};

// Each stands in a file of its own in the user's folder. The open file is locked, which ends with the process that
// holds it: from then on the next one may take it up.
using LeftFile = std::unique_ptr<QFile>;

// Null when there is no room.
LeftFile WriteLeftText(const LeftText& left);
// Nothing when the file was never finished.
std::optional<LeftText> ReadLeftText(QFile& file);
// Those of programs that have ended, in their order.
std::vector<LeftFile> TakeLeftFiles();

}  // namespace vexlor
