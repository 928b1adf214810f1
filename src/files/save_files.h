#pragma once

#include <string>

#include "files/left_texts.h"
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
  // For when the program may end before the user can say anything: writes the texts that aren't saved into files of
  // their own. It begins at the document with the number `next` and counts that up, so that another try after a crash
  // goes on behind the document that has caused it.
  void LeaveTexts(int& next);
  // Deletes these files again: their texts are saved, or the user has given them up.
  void ForgetLeftTexts();
  // The same once nothing is unsaved any more: after a power failure they would come back as new ones.
  void ForgetSafeTexts();
  // The user goes on with the texts that an ended program has left.
  void TakeUpTexts();
  // Asks for another name for a text that has no file.
  void RenameDocument(TMDIChildWrapper& document);

  // Looks whether other programs have changed the open files.
  void CheckFiles();
  // The same, unless a notifier watches them anyway.
  void TabCheckFileUpdates();

 private:
  bool GoOnWith(const LeftText& left);
  bool IsSafe(TMDIChildWrapper& document) const;
  bool AfterSaving(bool done);
  void RefreshGroup(TMDIChildWrapper& document);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  FileOpener& opener_;
  FileHistory& history_;
  std::vector<LeftFile> left_;
};

}  // namespace vexlor
