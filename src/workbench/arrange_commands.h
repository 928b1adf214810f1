#pragma once

namespace vexlor {

struct Workbench;

// Gives the commands their hot keys, and their places in the menus and on the tool bar, as the settings have them.
// Whoever makes or removes commands calls it afterwards.
void ArrangeCommands(Workbench& workbench);

}  // namespace vexlor
