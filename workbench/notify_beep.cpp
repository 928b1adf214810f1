/*
 * Beeps only when the Desktop section's MessageBeep is true; without that value it stays silent.
 */
#include "workbench/notify_beep.h"

#include "workbench/settings.h"

namespace vexlor {

void NotifyBeep(Settings& settings) {
  if (settings.Section("Desktop").ReadBool("MessageBeep", false)) QApplication::beep();
}

}  // namespace vexlor
