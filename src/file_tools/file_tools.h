/*
 * Declares the object that stands behind the commands for new files, file properties and source
 * formatting. Other parts reach it as a SourceFormatter or through callbacks set in its
 * constructor, which is why most of its work is private.
 */
#pragma once

#include "editing/text_commands.h"
#include "file_tools/new_templates.h"

namespace vexlor {

class Files;
class MessageWindow;
class TORVConfigElement;
struct Projects;

// New files from templates, the properties of the project's files, and what changes whole sources.
class FileTools : public SourceFormatter {
 public:
  FileTools(Workbench& workbench, Files& files, TextCommands& textCommands, Projects& projects,
            MessageWindow& messages);

  // Scripts add theirs.
  NewTemplates templates;

  bool IsInstalled() override;
  bool AskOptions() override;
  std::vector<std::string> Format(const std::vector<std::string>& lines, const std::string& mode) override;
  LineConversion AskTabConversion() override;

 private:
  // Takes the choices from the caller, so that the preview can use ones that aren't stored yet.
  std::vector<std::string> FormatWith(const std::vector<std::string>& lines, const std::string& mode,
                                      const TORVConfigElement& choices);
  int TabWidth() const;
  bool MenuFileNew();
  bool NewEmptyUnit(std::string extension);
  bool EditProperties(TORVConfigElement& file);

  Workbench& workbench_;
  Files& files_;
  Projects& projects_;
  MessageWindow& messages_;
};

}  // namespace vexlor
