/*
 * Sounds the Qt beep if the MessageBeep desktop option is on.
 */
#include "workbench/notify_beep.h"

#include "workbench/desktop_options.h"
#include "workbench/settings.h"

namespace vexlor {

void NotifyBeep(Settings& settings) {
  if (DesktopOptions(settings.Environment()).MessageBeep) QApplication::beep();
}

}  // namespace vexlor
