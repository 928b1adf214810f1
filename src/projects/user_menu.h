#pragma once

#include <functional>

#include "platform/errors.h"
#include "workbench/commands.h"
#include "workbench/panels.h"
#include "workbench/settings.h"
#include "workbench/workbench.h"

namespace vexlor {

// A menu whose first entries are the user's own: a settings element with a child for each.
struct UserMenu {
  const char* section;
  const char* menu;
  const char* end;  // the name of the item before which they stand
};

// Makes a command and a menu item for each entry with a file, in the user's order. `prepare` gives the command what it
// does and shows.
void LoadUserMenu(Workbench& workbench, const UserMenu& menu, TActionList& commands,
                  const std::function<void(const TORVConfigElement& entry, TAction& action)>& prepare);

// The command that edits such a section in a dialog.
void BindCustomize(Workbench& workbench, const char* command, const char* section,
                   std::function<bool(QWidget& window, TORVConfigElement& entries)> edit);
template <class Dialog>
void BindCustomize(Workbench& workbench, const char* command, const char* section) {
  BindCustomize(workbench, command, section,
                [](QWidget& window, TORVConfigElement& entries) { return Dialog(&window).Execute(entries); });
}

}  // namespace vexlor
