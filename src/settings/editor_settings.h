#pragma once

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
};

}  // namespace vexlor
