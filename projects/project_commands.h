#pragma once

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

 private:
  void GiveUsualOptions();
  void Remember();
  void FillRecentProjects(TMenuItem& menu);

  Workbench& workbench_;
  Files& files_;
  ProjectTreeView& tree_;
};

}  // namespace vexlor
