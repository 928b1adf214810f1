#pragma once

#include <functional>
#include <string>
#include <vector>

#include "workbench/workbench.h"

namespace vexlor {

class FileOpener;
class TMDIChildWrapper;

// What others know how to do with the lines of a source.
class SourceFormatter {
 public:
  virtual ~SourceFormatter() = default;
  // The formatter is an outside library; its commands show while it is there.
  virtual bool IsInstalled() = 0;
  virtual bool AskOptions() = 0;  // true when the user wants to format now
  virtual std::vector<std::string> Format(const std::vector<std::string>& lines, const std::string& options) = 0;
  // Asks how tabs are to change, and gives what changes a line; nothing when the user cancels.
  using LineConversion = std::function<std::string(const std::string& line)>;
  virtual LineConversion AskTabConversion() = 0;
};

// Lines are sorted, cased, indented, formatted and put in.
class TextCommands {
 public:
  TextCommands(Workbench& workbench, FileOpener& opener);

  // The selection of the current document, else the word at its caret; see TMDIChild::GetCaretWord.
  std::string GetActiveCaretWord(bool pathMode, bool restore);
  // Puts the text in place of the search hit or the selection, and marks it as a hit.
  void ReplaceSelectedText(const std::string& text);
  // These return false while their command cannot run, and when the user cancels.
  bool MenuEditCodeStyling();
  bool MenuEditTabConvert();

  SourceFormatter* formatter = nullptr;

 private:
  void BindTextCommands();
  void BindFormatter();
  // The selection, or the whole text, in a tab of its own.
  void OpenSelectionAsScratch(TMDIChildWrapper& source);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  FileOpener& opener_;
};

}  // namespace vexlor
