/*
 * Connects the command for the environment settings with its dialog, and gives the data module its
 * way to ask for a colour.
 */
#include "settings/options.h"

#include "controls/colour_dialog.h"
#include "documents/data_module.h"
#include "documents/host.h"
#include "platform/errors.h"
#include "settings/options_dialog.h"
#include "workbench/commands.h"
#include "workbench/panels.h"

namespace vexlor {

Options::Options(Workbench& workbench) : workbench_(workbench) {
  workbench.commands.BindLater(
      "FileEnvironment1", [this] { return FileEnvironment(); }, [&workbench] { return !workbench.running.Any(); });
  // One dialog lives inside the function and serves all calls, which is why the lambda is mutable.
  // The caller's colour changes only when the user confirms.
  workbench.dataModule.ShowColorPicker = [dialog = TColorPickerDialog()](TColor& colour, QWidget* owner) mutable {
    dialog.Color = colour;
    if (!dialog.Execute(owner)) return false;
    colour = dialog.Color;
    return true;
  };
}

bool Options::FileEnvironment() {
  // Direct callers don't pass the command's own condition.
  if (workbench_.running.Any()) return false;
  workbench_.commands.Switch("WindowFullScreen1", false);  // what the dialog changes is seen beside it
  const bool confirmed = TOptionDlg(workbench_).exec() == QDialog::Accepted;
  workbench_.panels.SetFocusToMainWindow(true);
  return confirmed;
}

}  // namespace vexlor
