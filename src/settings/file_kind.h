#pragma once

#include <string>
#include <vector>

#include "documents/vx_fountain.h"

namespace vexlor {

// What the settings give a kind of files; `own` is the kind's element there, or null.
FileKindLists ReadFileKindLists(const TORVConfigElement* own, const TVXFountain& kind);
// Built-in extensions and words aren't written down.
void WriteFileKindLists(TORVConfigElement& own, const FileKindLists& lists, const TVXFountain& kind);

// A text that the user inserts by its name, or a script that he runs.
struct CodeTemplate {
  std::string name, description;
  std::string code;  // lines, each ending in CR LF
  bool isMacro = false;
  std::string caretChar = "|";  // the caret takes its place

  bool operator==(const CodeTemplate&) const = default;
};
std::vector<CodeTemplate> ReadCodeTemplates(const TORVConfigElement* own);
void WriteCodeTemplates(TORVConfigElement& own, const std::vector<CodeTemplate>& templates);

}  // namespace vexlor
