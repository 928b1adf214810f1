#pragma once

#include <string>

#include "workbench/workbench.h"

namespace vexlor {

class FileHistory;
class FileOpener;
class TMDIChild;
class TMDIChildWrapper;

// Documents become files. Each returns whether all was saved.
class FileSaver {
 public:
  FileSaver(Workbench& workbench, FileOpener& opener, FileHistory& history);

  bool MenuFileSave();
  bool MenuFileSaveAs();
  bool SaveWindowAs(TMDIChild& window);
  bool SaveWindowAs(TMDIChild& window, const std::string& path);
  bool MenuFileSaveAll();
  bool SaveAllTexts();
  void AutoSave();
  // Asks for another name for a text that has no file.
  void RenameDocument(TMDIChildWrapper& document);

  // Looks whether other programs have changed the open files.
  void CheckFiles();
  // The same, unless a notifier watches them anyway.
  void TabCheckFileUpdates();

 private:
  void RefreshGroup(TMDIChildWrapper& document);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  FileOpener& opener_;
  FileHistory& history_;
};

}  // namespace vexlor
