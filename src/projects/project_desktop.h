#pragma once

#include "projects/scratch_texts.h"
#include "workbench/workbench.h"

namespace vexlor {

class Files;
class ProjectTreeView;

// What a project looked like when the user left it comes back with it: the open files with their carets and bookmarks,
// the main window's layout and the open nodes of the tree.
class ProjectDesktop {
 public:
  ProjectDesktop(Workbench& workbench, Files& files, ProjectTreeView& tree);

 private:
  void RestoreLayout();
  void Save();
  void RestoreTabs();
  void SaveTabs();

  Workbench& workbench_;
  Files& files_;
  ProjectTreeView& tree_;
  ScratchTexts scratch_;
};

}  // namespace vexlor
