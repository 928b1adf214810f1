#pragma once

#include "documents/host.h"
#include "files/close_files.h"
#include "files/file_history.h"
#include "files/move_documents.h"
#include "files/open_files.h"
#include "files/save_files.h"
#include "files/tab_menu.h"
#include "platform/timer.h"

namespace vexlor {

// All that is done with files: one object for each subject, and their commands.
class Files : public DocumentFiles {
 public:
  explicit Files(Workbench& workbench);
  ~Files() override;

  FileOpener opener;
  FileHistory history;
  FileSaver saver;
  FileCloser closer;
  DocumentMover mover;
  TabMenu tabMenu;

  // The code and line end that the current document is saved in from now on.
  void ConvertDocument(int code, int lineEnd);

  // What documents ask of them.
  TMDIChildWrapper* TabOpenFile(const std::string& fileName, bool activate) override {
    return opener.TabOpenFile(fileName, activate);
  }
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName) override {
    return opener.OpenFileOnSourcePath(relativeName, true);
  }
  TMDIChildWrapper* OpenProjectFile(const std::string& pathEnd) override { return opener.OpenProjectFile(pathEnd); }
  bool SaveWindowAs(TMDIChild& window) override { return saver.SaveWindowAs(window); }
  void RemoveFromHistory(TMDIChildWrapper& document) override { history.Remove(document); }
  std::string FileTypeFilter() override { return opener.FileTypeFilter(); }

 private:
  void BindFileCommands();
  void BindTabCommands();
  void BindCodeCommands();
  void BindAutoSave();

  Workbench& workbench_;
  TAppTabControl& tabs_;
  Timer autoSaveTimer_{600000};
};

}  // namespace vexlor
