#pragma once

#include <QPoint>
#include <string>

#include "workbench/workbench.h"

namespace vexlor {

class Files;
class ProjectTreeView;
class TMenuItem;

// Projects are begun, opened, saved under a name and found again; files are put into them and taken out.
class ProjectCommands {
 public:
  ProjectCommands(Workbench& workbench, Files& files, ProjectTreeView& tree);

  // These return false when the user cancels.
  bool MenuFileOpenProject();
  bool MenuFileSaveProject();
  bool MenuFileAddToProject();
  // The recent projects as a menu in which each can also be forgotten.
  void PopupRecentProjects(TMenuItem& recent, QPoint position, bool multiColumn);

 private:
  void GiveUsualOptions();
  void Remember();
  void FillRecentProjects(TMenuItem& menu);
  void AskToForget(const std::string& path);

  Workbench& workbench_;
  Files& files_;
  ProjectTreeView& tree_;
  unsigned addFilter_ = 0;  // chosen in the dialog for files that come into the project
};

}  // namespace vexlor
