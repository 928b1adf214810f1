#pragma once

#include <string>

#include "foundation/tool_macros.h"
#include "workbench/workbench.h"

namespace vexlor {

class FileSaver;
class TMDIChildWrapper;

// Gives tool macros the main window's documents and project.
class ProgramMacros : public ToolMacroHost {
 public:
  // A token that a macro names may become the text that is searched for.
  ProgramMacros(Workbench& workbench, FileSaver& saver, std::string& searchText);
  ~ProgramMacros() override;

  std::string FileName(File file) override;
  std::optional<Caret> ActiveCaret() override;
  std::string CaretToken(Token token, bool search) override;
  bool SaveAll() override;
  bool Save(File document) override;
  std::optional<std::string> AskArguments() override;
  std::optional<std::string> TaggedFile(std::string_view tag) override;

 private:
  TMDIChildWrapper* Document(File file) const;

  Workbench& workbench_;
  FileSaver& saver_;
  std::string& searchText_;  // with control characters escaped
};

}  // namespace vexlor
