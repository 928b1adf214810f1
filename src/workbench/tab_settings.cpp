#include "workbench/tab_settings.h"

#include "controls/speed_menu.h"
#include "editor/editor_options.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

using TabColours = std::array<TColor, TabColourCount>;

// The usual colours hold where the settings name none.
void ApplyColours(TORVConfigFile& environment, const TabColours& usual, TAppTabControl& tabs) {
  const ColourOptions base(environment);
  static const TORVConfigFile none;
  const TORVConfigElement& section = base.Element() ? *base.Element() : *none.Top();
  for (int i = 0; i < TabColourCount; ++i) {
    const auto which = static_cast<TabColour>(i);
    const bool front = which <= ScratchTabFront || which == ActiveTabFront;
    const bool gradation = which == TabGradation || which == ActiveTabGradation || which == OldActiveTabGradation;
    // One colour stays one colour.
    const bool follows = gradation && usual[i] == usual[i - 1];
    const TColor before = gradation ? tabs.Colour(static_cast<TabColour>(i - 1)) : clNone;
    const TColor colour = section.ReadInteger(TabColourNames[i], follows ? before : usual[i]);
    tabs.SetColour(which, colour != clNone ? colour : gradation ? before : front ? base.Front : base.Back);
  }

  TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  look.Normal = {.Color = tabs.Colour(TabGradation), .GradColor = tabs.Colour(TabBack), .Gradation = true};
  look.Active = {.Color = tabs.Colour(ActiveTabGradation), .GradColor = tabs.Colour(ActiveTabBack), .Gradation = true};
  look.Front = tabs.Colour(TabFront);
  look.ActiveFront = tabs.Colour(ActiveTabFront);
}

}  // namespace

void BindTabSettings(Settings& settings, TAppTabControl& tabs) {
  TabColours usual;
  for (int i = 0; i < TabColourCount; ++i) usual[i] = tabs.Colour(static_cast<TabColour>(i));
  settings.OnApply([&, usual] {
    settings.ShowProgress(u"タブ環境を初期化しています..."_qs);
    ApplyColours(settings.Environment(), usual, tabs);
    const EditorOptions editor(settings.Environment());
    tabs.SetLineScrollEnabled(editor.LineScrollEnabled);
    tabs.SetLineScrollSize(editor.LineScrollSize);
  });
}

}  // namespace vexlor
