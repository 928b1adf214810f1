#pragma once

#include <memory>

#include "editor/settings_set.h"
#include "workbench/workbench.h"

namespace vexlor {

// Gives the editors their colours and ways of working, and the kinds of files what the user has set for them.
class EditorSettings {
 public:
  explicit EditorSettings(Workbench& workbench);

 private:
  void ApplyColours();
  void ApplyFileKinds();
  void ApplyEditor();

  Workbench& workbench_;
  // The built-in values: a setting that is missing comes back to these, whatever held before.
  TEditorProp coder_, plain_;
};

}  // namespace vexlor
