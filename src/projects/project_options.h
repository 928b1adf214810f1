#pragma once

#include <functional>
#include <string>
#include <vector>

#include "workbench/editor_places.h"
#include "workbench/workbench.h"

namespace vexlor {

// Gives the open project's options to the documents, and has the user edit them.
class ProjectOptions {
 public:
  explicit ProjectOptions(Workbench& workbench);

  // False when a command of the project runs, or the user cancels.
  bool MenuFileProjectOption();

  // Date and time as the main window shows them.
  std::function<std::string()> ClockText;

 private:
  // An editor setting that the project may have of its own.
  struct EditorSetting {
    EditorSettingPlace place;
    bool isProjects = false;
    int environments = 0;  // its value without this project
  };
  bool ApplyProjectEditorOptions();
  void Apply();

  Workbench& workbench_;
  std::vector<EditorSetting> editorSettings_;
};

}  // namespace vexlor
