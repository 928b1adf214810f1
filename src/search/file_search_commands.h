#pragma once

#include <memory>

#include "search/file_search.h"
#include "workbench/workbench.h"

namespace vexlor {

class DocumentSearch;
class FileSaver;
class FileSearchDialog;
class MessageWindow;

// The commands to search and replace in files. While one runs, it is the command that stops it.
class FileSearchCommands {
 public:
  FileSearchCommands(Workbench& workbench, FileSaver& saver, DocumentSearch& search, MessageWindow& messages);
  ~FileSearchCommands();

  // For plug-ins and scripts, too: true when a run has begun.
  bool MenuSearchFindFile();
  bool MenuSearchReplaceFile();
  // Nothing is lost with a search that ends early.
  void StopSearch();

 private:
  struct Command;
  static const Command kFind, kReplace;

  bool CanBegin(const Command& command);
  void Prepare(FileSearchDialog& dialog);
  FileSearchHost RunHost();
  bool AskAboutFilesOutside(RunFiles& files);
  void Fill(FileTask& task, const FileSearchDialog& dialog);
  void Begin(const Command& command, std::unique_ptr<FileSearch> run);
  void End(const Command& command);
  void ShowPulledMessages();

  Workbench& workbench_;
  FileSaver& saver_;
  DocumentSearch& search_;
  MessageWindow& messages_;
  std::unique_ptr<FileSearch> run_;
  bool stillToDo_ = false;  // the last replacement was called off, only simulated, or has found nothing
};

}  // namespace vexlor
