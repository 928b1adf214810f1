#pragma once

#include <QPalette>

namespace vexlor {

class Settings;
class TAppTabControl;
struct Workbench;

// The colours of lists and trees in the main window: those of the text where the user wants that.
QPalette ListPalette(const Workbench& workbench);

// Gives dialogs the editors' and the tabs' colours, where the settings ask for it.
void BindDialogLook(Settings& settings, const TAppTabControl& documentTabs);

}  // namespace vexlor
