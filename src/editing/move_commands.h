#pragma once

#include "workbench/workbench.h"

namespace vexlor {

// To a line, and by lines.
class MoveCommands {
 public:
  explicit MoveCommands(Workbench& workbench);

 private:
  void JumpToLineNumber1Execute();

  Workbench& workbench_;
  TAppTabControl& tabs_;
};

}  // namespace vexlor
