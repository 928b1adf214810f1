#pragma once

class QWidget;

namespace vexlor {

class Plugins;
class TORVConfigElement;

// Lists the plug-ins with what they say of themselves and the errors that they have reported. The user chooses which of
// them the next start leaves out, and opens their own settings. `settings` is the element of all plug-ins; true when
// something in it has changed.
bool ExecutePluginDlg(QWidget* owner, const Plugins& plugins, TORVConfigElement& settings);

}  // namespace vexlor
