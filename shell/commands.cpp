#include "shell/main_window.h"

namespace vexlor {

// Calls the function of each subject that binds its commands. A command that isn't bound is shown disabled.
void TVexlorMainForm::BindCommands() {
  // BindEditCommands();
}

}  // namespace vexlor
