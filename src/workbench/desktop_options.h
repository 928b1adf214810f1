#pragma once

#include "foundation/settings_section.h"
#include "platform/fonts.h"

namespace vexlor {

// How the main window and its panels look.
struct DesktopOptions : SettingsSection {
  explicit DesktopOptions(TORVConfigFile& environment) : SettingsSection(environment, "Desktop") {}

  Setting<bool> DisplayClock{this, "DisplayClock", true};
  Setting<bool> StandupMaximized{this, "StandupMaximized", false};
  Setting<bool> StandupFullScreen{this, "StandupFullScreen", false};
  Setting<bool> SingleDisplayMode{this, "SingleDisplayMode", false};
  Setting<bool> MessageBeep{this, "MessageBeep", false};
  Setting<bool> DisplayOldMenuPopup{this, "DisplayOldMenuPopup", false};

  Setting<int> NewTabOpenPlace{this, "NewTabOpenPlace", 0};  // 0 beside the active one, else the last
  Setting<bool> SmoothTabControl{this, "SmoothTabControl", false};
  Setting<bool> DisplayOldTabControl{this, "DisplayOldTabControl", false};
  Setting<bool> IgnoreOldTabColors{this, "IgnoreOldTabColors", false};
  Setting<int> OldTabFormat{this, "OldTabFormat", 2, Clamp<0, 2>};

  Setting<bool> DisplayOldProjectNode{this, "DisplayOldProjectNode", false};
  Setting<bool> ProjectNodeShowLines{this, "ProjectNodeShowLines", true};
  Setting<bool> ProjectCurrentNodeArrow{this, "ProjectCurrentNodeArrow", false};

  Setting<int> RecentProjectsHistoryMaxCount{this, "RecentProjectsHistoryMaxCount", 10, Clamp<1, 999>};
  Setting<int> SearchHistoryMaxCount{this, "SearchHistoryMaxCount", 100, Clamp<1, 999>};

  Setting<int> PullSideAnimationKind{this, "PullSideAnimationKind", 0, Clamp<0, 2>};
  Setting<int> PullSideAnimationTime{this, "PullSideAnimationTime", 200, Clamp<1, 1000>};  // milliseconds
  Setting<bool> FullScreenPullUp{this, "FullScreenPullUp", true};
  Setting<bool> FullScreenPullDown{this, "FullScreenPullDown", true};
  Setting<bool> FullScreenPullLeft{this, "FullScreenPullLeft", true};

  Setting<std::string> InitialPicking{this, "InitialPicking"};  // empty for that of the last time
  // The order of headings and marks, an AnchorOrder::Mode, until the user has chosen one.
  Setting<int> FirstTodoSortMode{this, "FirstTodoSortMode", 0, Clamp<0, 3>};
  Setting<int> PickingAutoCompleteMode{this, "PickingAutoCompleteMode", 0, Clamp<0, 4>};
  Setting<bool> DisplayPickingFilter{this, "DisplayPickingFilter", true};
  Setting<bool> DisplayPickingSwitcher{this, "DisplayPickingSwitcher", true};
  Setting<int> PickingButtonWidth{this, "PickingButtonWidth", 32, Clamp<8, 256>};
  Setting<int> ExHeaderMarkType{this, "ExHeaderMarkType", 0, Clamp<0, 2>};
};

// The font of a part of the main window.
struct DesktopFont : SettingsSection {
  DesktopFont(TORVConfigFile& environment, const std::string& part)
      : SettingsSection(environment, "Desktop/Font/" + part) {}

  Setting<std::string> Name{this, "Name"};
  Setting<int> Size{this, "Size", 9, Clamp<4, 72>};
  Setting<int> Charset{this, "Charset", 128};
  Setting<int> Style{this, "Style", 0};

  bool Chosen() const { return !Name.Get().empty() && Size.Stored(); }
  TFont Value() const { return {.Name = Name, .Size = Size, .Style = static_cast<TFontStyles>(Style & 15)}; }
  // That of the widget above where the user has chosen none.
  QFont Font() const { return Chosen() ? ToQFont(Value()) : QFont(); }
};

}  // namespace vexlor
