/*
 * Puts the stored shortcuts, both menus and the tool bar into the workbench, reading the shortcuts
 * before the menus are loaded.
 */
#include "workbench/arrange_commands.h"

#include "foundation/settings_store.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"
#include "workbench/settings.h"
#include "workbench/tool_bar.h"
#include "workbench/workbench.h"

namespace vexlor {

void ArrangeCommands(Workbench& workbench) {
  workbench.commands.LoadShortCuts(workbench.settings.Section("ShortCut"));
  workbench.menus.LoadMainMenu();
  workbench.menus.LoadEditorPopupMenu();
  const TORVConfigElement& toolBar = workbench.settings.Section("ToolBar");
  // Without a stored list the tool bar is left as it is; an empty list that is stored still gets
  // loaded.
  if (toolBar.GetValueByName("ActionList")) workbench.toolBar.Load(toolBar.ReadString("ActionList"));
}

}  // namespace vexlor
