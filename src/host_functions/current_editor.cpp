/*
 * Finds the window that shows an editor by searching the open tabs for it in either pane, and
 * raises an exception when none has it.
 */
#include "host_functions/current_editor.h"

#include "platform/text.h"

namespace vexlor {

TMDIChild& WindowOf(const TEditor& editor) {
  const DocumentTabs& tabs = Needed(RunningProgram().documents).tabs;
  for (int i = 0; i < tabs.Count(); ++i) {
    TMDIChild* const window = tabs.Document(i)->Window();
    if (window && (window->FirstPane() == &editor || window->SecondPane() == &editor)) return *window;
  }
  throw Exception(FromUnicode(u"アクティベートされていない子ウィンドウを参照しようとしています。"));
}

}  // namespace vexlor
