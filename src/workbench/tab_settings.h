#pragma once

namespace vexlor {

class Settings;
class TAppTabControl;

// Gives the tabs their colours, which speed menus share, and tells how far the mouse wheel scrolls.
void BindTabSettings(Settings& settings, TAppTabControl& tabs);

}  // namespace vexlor
