/*
 * Puts the stored hot keys on the commands first, then builds the editor popup, the main menu and
 * the tool bar, announcing each stage through the settings before it begins.
 */
#include "workbench/arrange_commands.h"

#include "foundation/settings_store.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"
#include "workbench/settings.h"
#include "workbench/tool_bar.h"
#include "workbench/workbench.h"

namespace vexlor {

void ArrangeCommands(Workbench& workbench) {
  const Settings& progress = workbench.settings;
  progress.ShowProgress(u"ホットキーを初期化しています..."_s);
  workbench.commands.LoadShortCuts(workbench.settings.Section("ShortCut"));
  progress.ShowProgress(u"エディタポップアップを構築しています..."_s);
  workbench.menus.LoadEditorPopupMenu();
  progress.ShowProgress(u"メインメニューを構築しています..."_s);
  workbench.menus.LoadMainMenu();
  progress.ShowProgress(u"ツールバーを構築しています..."_s);
  const TORVConfigElement& toolBar = workbench.settings.Section("ToolBar");
  // Where the settings hold no ActionList, Load is not called and the tool bar keeps what it has.
  if (toolBar.GetValueByName("ActionList")) workbench.toolBar.Load(toolBar.ReadString("ActionList"));
}

}  // namespace vexlor
