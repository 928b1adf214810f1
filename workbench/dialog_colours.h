#pragma once

namespace vexlor {

class Settings;
class TAppTabControl;

// Gives dialogs the editors' and the tabs' colours, where the settings ask for it.
void BindDialogLook(Settings& settings, const TAppTabControl& documentTabs);

}  // namespace vexlor
