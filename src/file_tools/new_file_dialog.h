#pragma once

#include <optional>
#include <string>
#include <vector>

#include "file_tools/new_templates.h"

namespace vexlor {

class TEditorProps;

// A kind of file by its extension, or a template.
struct NewFileEntry {
  std::string name, description = {}, author = {}, iconFile = {};
  const NewTemplate* source = nullptr;
};
// The kinds of files that the editor knows; ".*" stands for any other.
std::vector<NewFileEntry> EmptyUnits(const TEditorProps& props);

// Lets the user choose from the kinds of files and the templates; nothing when he cancels. How the list is shown and
// sorted is kept.
std::optional<NewFileEntry> AskNewFile(QWidget* owner, const TEditorProps& props, const NewTemplates& templates);

}  // namespace vexlor
