#pragma once

#include "workbench/workbench.h"

namespace vexlor {

// The command that has the user edit the environment settings.
class Options {
 public:
  explicit Options(Workbench& workbench);

  // True when the user confirmed.
  bool FileEnvironment();

 private:
  Workbench& workbench_;
};

}  // namespace vexlor
