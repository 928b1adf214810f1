/*
 * Keeps the user's environment: reads it at the start, writes it back if it was changed, and hands
 * its settings to the tabs, menus, timers and tool bar. Readers go through EnvironmentSection,
 * which also answers for sections that don't exist. ApplyEnvironment uses the menus and the tool
 * bar, so BuildCommands must have run before it.
 */
#include "controls/menu_view.h"
#include "controls/speed_menu.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "shell/classic_tabs.h"
#include "shell/main_window.h"
#include "shell/program_menus.h"
#include "shell/tab_strip.h"
#include "shell/tool_bar.h"

namespace vexlor {

namespace {

constexpr char EnvironmentKey[] = "\\SOFTWARE\\Orvana\\Vexlor";

}  // namespace

void TVexlorMainForm::LoadEnvironment() {
  try {
    environment_.LoadFromRegistry(EnvironmentKey);
  } catch (const ERegistryException&) {  // this user's first start
    // The file name is appended directly, so the program path has to end with a separator.
    std::string defaults = GetProgramPath() + "Default.qzs";
    if (FileExists(defaults)) environment_.LoadFromFile(defaults);
  }
  // What was just loaded counts as unchanged, the defaults from the file too, so these aren't
  // written to the registry until some setting changes.
  environment_.SetModified(false);
}

bool TVexlorMainForm::SaveEnvironment() {
  // Having nothing to write counts as success.
  if (!environment_.Modified()) return true;
  return Guard([this] {
    environment_.SaveToRegistry(EnvironmentKey);
    // Cleared after the write: if that throws, the environment stays modified and the next call
    // tries again.
    environment_.SetModified(false);
  });
}

const TORVConfigElement& TVexlorMainForm::EnvironmentSection(std::string_view path) {
  // Reading adds nothing: a run that changes no setting leaves none to write.
  static const TORVConfigFile none;
  // A missing path gives the empty element, on which each read returns its default. That element
  // is static, so the reference outlives the call.
  const TORVConfigElement* section = environment_.GetElement(path);
  return section ? *section : *none.Top();
}

void TVexlorMainForm::ApplyEnvironment() {
  const TORVConfigElement& colours = EnvironmentSection("Colors");
  // The order matters: a gradation colour that isn't set takes the colour at i - 1, which the
  // round before has just settled.
  for (int i = 0; i < TabColourCount; ++i) {
    auto which = static_cast<TabColour>(i);
    // The tab's present colour is the default, so a missing entry changes nothing.
    TColor colour = colours.ReadInteger(TabColourNames[i], tabs_->Colour(which));
    // Relies on the order of the enum: everything up to ScratchTabFront is a text colour, and
    // ActiveTabFront is the one further on.
    bool front = which <= ScratchTabFront || which == ActiveTabFront;
    if (colour == clNone)
      colour = front ? colours.ReadInteger("Color.Front", clWindowText)
               : which == TabGradation || which == ActiveTabGradation || which == OldActiveTabGradation
                   ? tabs_->Colour(static_cast<TabColour>(i - 1))
                   : colours.ReadInteger("Color.Back", clWindow);
    tabs_->SetColour(which, colour);
  }

  // Speed menus look like the tabs.
  TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  // Read back from the tabs after the loop, when clNone has been replaced by real colours.
  look.Normal = {.Color = tabs_->Colour(TabGradation), .GradColor = tabs_->Colour(TabBack), .Gradation = true};
  look.Active = {
      .Color = tabs_->Colour(ActiveTabGradation), .GradColor = tabs_->Colour(ActiveTabBack), .Gradation = true};
  look.Front = tabs_->Colour(TabFront);
  look.ActiveFront = tabs_->Colour(ActiveTabFront);

  const TORVConfigElement& desktop = EnvironmentSection("Desktop");
  tabStrip_->SetSmoothScrolling(desktop.ReadBool("SmoothTabControl", false));
  // The setting says to ignore the colours and the argument to use them, hence the negation.
  classicTabs_->SetLook(desktop.ReadInteger("OldTabFormat", 2), !desktop.ReadBool("IgnoreOldTabColors", false));
  classicTabs_->SetShown(desktop.ReadBool("DisplayOldTabControl", false));
  newTabAtEnd_ = desktop.ReadInteger("NewTabOpenPlace", 0) == 1;
  tabs_->SetSingleDisplayMode(desktop.ReadBool("SingleDisplayMode", false), LastUsedDocuments());

  const TORVConfigElement& extra = EnvironmentSection("Desktop/Extra");
  dataModule_.SetFileReadAheadCaching(extra.ReadBool("FileReadAheadCaching", false));
  dataModule_.SetNotifyFilesBackground(extra.ReadBool("NotifyFilesBackground", false));
  // With "OutputStatusLog" off an empty name is passed on, whatever name is stored.
  dataModule_.SetStatusLogFileName(
      extra.ReadBool("OutputStatusLog", false) ? ExpandFileTagMacros(extra.ReadString("StatusLogFileName", "")) : "");

  // Stored in minutes and set in milliseconds: the default 10 gives 600000.
  autoSaveTimer_.SetInterval(EnvironmentSection("AutoSave").ReadInteger("AutoSaveTiming", 10) * 60000);

  const TORVConfigElement& editor = EnvironmentSection("Editor");
  tabs_->SetLineScrollEnabled(editor.ReadBool("LineScrollEnabled", true));
  tabs_->SetLineScrollSize(editor.ReadInteger("LineScrollSize", 3));

  MenuView::OwnerDrawn = !desktop.ReadBool("DisplayOldMenuPopup", false);
  LoadTools();
  // Gives keys to the actions that are in the lists at this moment, so whatever adds commands has
  // to come before it.
  LoadShortCuts();
  menus_->LoadMainMenu();
  menus_->LoadEditorPopupMenu();
  const TORVConfigElement& toolBar = EnvironmentSection("ToolBar");
  // Without a stored list the tool bar stays as it is, which after the start means the built-in
  // layout.
  if (toolBar.GetValueByName("ActionList")) toolBar_->Load(toolBar.ReadString("ActionList"));

  // Comes last, so that the windows find everything above already applied. A document may be
  // listed without a window and is then passed over.
  for (int i = 0; i < tabs_->Count(); ++i)
    if (TMDIChild* window = tabs_->Document(i)->Window()) window->ApplyEnvironmentOptions();
}

}  // namespace vexlor
