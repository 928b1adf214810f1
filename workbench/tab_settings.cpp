/*
 * Gives the tab control its colours and line scrolling on every settings pass, and the popup menus
 * the same colours as the tabs. The menus read them back from the control, so the loop over the
 * tabs has to finish first.
 */
#include "workbench/tab_settings.h"

#include "controls/speed_menu.h"
#include "documents/editor_options.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

void ApplyColours(const TORVConfigElement& colours, TAppTabControl& tabs) {
  for (int i = 0; i < TabColourCount; ++i) {
    auto which = static_cast<TabColour>(i);
    TColor colour = colours.ReadInteger(TabColourNames[i], tabs.Colour(which));
    bool front = which <= ScratchTabFront || which == ActiveTabFront;
    // clNone stands for a colour to be derived. A gradation takes the entry just before it, which
    // this loop has already settled, so the order of TabColour matters: with clNone for both, back
    // and gradation end up equal to Color.Back.
    if (colour == clNone)
      colour = front ? colours.ReadInteger("Color.Front", clWindowText)
               : which == TabGradation || which == ActiveTabGradation || which == OldActiveTabGradation
                   ? tabs.Colour(static_cast<TabColour>(i - 1))
                   : colours.ReadInteger("Color.Back", clWindow);
    tabs.SetColour(which, colour);
  }

  TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  look.Normal = {.Color = tabs.Colour(TabGradation), .GradColor = tabs.Colour(TabBack), .Gradation = true};
  look.Active = {.Color = tabs.Colour(ActiveTabGradation), .GradColor = tabs.Colour(ActiveTabBack), .Gradation = true};
  look.Front = tabs.Colour(TabFront);
  look.ActiveFront = tabs.Colour(ActiveTabFront);
}

}  // namespace

void BindTabSettings(Settings& settings, TAppTabControl& tabs) {
  // Captured by reference, so the tabs must live as long as passes can run.
  settings.OnApply([&] {
    ApplyColours(settings.Section("Colors"), tabs);
    const EditorOptions editor(settings.Environment());
    tabs.SetLineScrollEnabled(editor.LineScrollEnabled);
    tabs.SetLineScrollSize(editor.LineScrollSize);
  });
}

}  // namespace vexlor
