/*
 * Adds a function to the settings' pass that carries colours and scrolling options over to the tab
 * control. The colours go into the control first, and the look shared by the speed menus is then
 * read back from it, so both show the same ones.
 */
#include "workbench/tab_settings.h"

#include "controls/speed_menu.h"
#include "editor/editor_options.h"
#include "platform/text.h"
#include "workbench/colour_table.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

void ApplyColours(const ColourSet& colours, TAppTabControl& tabs) {
  for (auto [which, colour] :
       std::initializer_list<std::pair<TabColour, TColor>>{{TabFront, colours.Front("Tab")},
                                                           {ModifiedTabFront, colours.Front("ModifiedTab")},
                                                           {ScratchTabFront, colours.Front("ScratchTab")},
                                                           {TabBack, colours.Back("Tab")},
                                                           {TabGradation, colours.Gradation("Tab")},
                                                           {ActiveTabFront, colours.Front("ActiveTab")},
                                                           {ActiveTabBack, colours.Back("ActiveTab")},
                                                           {ActiveTabGradation, colours.Gradation("ActiveTab")},
                                                           {OldActiveTabBack, colours.Back("OldActiveTab")},
                                                           {OldActiveTabGradation, colours.Gradation("OldActiveTab")}})
    tabs.SetColour(which, colour);

  // This is a reference to the look that the menus share, so assigning here changes it for them
  // all. It must follow the loop above, or the menus would get the colours of the previous pass.
  TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  look.Normal = {.Color = tabs.Colour(TabGradation), .GradColor = tabs.Colour(TabBack), .Gradation = true};
  look.Active = {.Color = tabs.Colour(ActiveTabGradation), .GradColor = tabs.Colour(ActiveTabBack), .Gradation = true};
  look.Front = tabs.Colour(TabFront);
  look.ActiveFront = tabs.Colour(ActiveTabFront);
}

}  // namespace

void BindTabSettings(Settings& settings, TAppTabControl& tabs) {
  // The function is kept by the settings and holds both objects by reference, so the tabs must
  // live as long as passes can run.
  settings.OnApply([&] {
    settings.ShowProgress(u"タブ環境を初期化しています..."_s);
    ApplyColours(ColourSet(settings.Section("Colors")), tabs);
    // Built anew in each pass, so changed options take effect without a restart.
    const EditorOptions editor(settings.Environment());
    tabs.SetLineScrollEnabled(editor.LineScrollEnabled);
    tabs.SetLineScrollSize(editor.LineScrollSize);
  });
}

}  // namespace vexlor
