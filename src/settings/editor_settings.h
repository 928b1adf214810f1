#pragma once

#include <string_view>

#include "editor/settings_set.h"
#include "workbench/workbench.h"

namespace vexlor {

// The front of the colours that kinds of files usually have, where the settings name none: on a light or a dark page. A
// name that isn't known takes that of the text, clNone.
TColor UsualFront(std::string_view name, bool onDark);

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
