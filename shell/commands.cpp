/*
 * Ties the named commands to functions and makes them reachable from menus, tool bar and keys.
 * BuildCommands sets this up in a fixed order: the actions, their default keys, the bindings, then
 * the menus and the tool bar that show them. A name or a key is looked up through the same lists
 * in the same order, so an earlier list wins. LoadShortCuts later lays the user's keys over the
 * default ones.
 */
#include "controls/menu_view.h"
#include "controls/speed_menu.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/command_table.h"
#include "shell/key_preview.h"
#include "shell/main_window.h"
#include "shell/program_menus.h"
#include "shell/tool_bar.h"

namespace vexlor {

namespace {

// One command name to a line, with "-" between groups. The user's own "ActionList" setting goes
// through the same Load and so has the same form.
constexpr const char* builtInToolBar =
    "FileNew1\nFileOpen1\nFileSave1\nFileSaveAll1\nFilePrint1\n-\n"
    "FileRecentProjects1\nFileOpenProject1\nProjectOption1\nProjectExecute1\n-\n"
    "EditUndo1\nEditRedo1\nEditCut1\nEditCopy1\nEditPaste1\n-\n"
    "FindText1\nFindInverse1\nFindNext1\nReplaceText1\nFindFile1\nTagJump1\n-\n"
    "EditUnIndent1\nEditIndent1\nInsertTODO1\nInsertMARK1\n-\n"
    "SetShioris1\nGotoShioris1\nShioriMoveToFile1\n-\n"
    "HistoryRollBack1\nHistoryRollForward1\n-\n"
    "MDIWindow1\nWindowSplit1\nWindowFullScreen1\nWindowProjectDiagram1\n-\n"
    "MacroKeyRecord1\nMacroKeyExecute1\n-\nFileEnvironment1";

}  // namespace

// Calls the function of each subject that binds its commands. A command that isn't bound is shown disabled.
void TVexlorMainForm::BindCommands() {
  BindProgramCommands();
  BindWindowCommands();
  BindFileCommands();
  BindEditCommands();
  BindTextCommands();
  BindMoveCommands();
  BindBookmarks();
  BindKeyMacroCommands();
}

void TVexlorMainForm::BindProgramCommands() {
  // A binding consists of a name, the function to run and an update function that sets the
  // action's state. Commands without a condition share this one.
  auto always = [](TAction& action) { action.SetEnabled(true); };
  ActionList1.Bind(
      "FileExit1", [this] { close(); }, always);
  ActionList1.Bind(
      "FileRestart1", [this] { FileRestart1Execute(); }, always);
  ActionList1.Bind(
      "ToggleVexlor1", [this] { ToggleVexlor1Execute(); }, always);
  // The file is looked for at each update, so the command follows the switcher program being added
  // or removed.
  ActionList1.Bind(
      "ShowVXSwitcher1", [this] { ShowVXSwitcher1Execute(); },
      [](TAction& action) { action.SetEnabled(FileExists(GetProgramPath() + "switcher")); });
  // The function dereferences the current document without a test and relies on the update
  // function, which enables the command just while there is one.
  ActionList1.Bind(
      "WindowOpenFromNewOtherWindow1", [this] { OpenInNewWindow(*tabs_->CurrentDocument(), -1); },
      [this](TAction& action) { action.SetEnabled(tabs_->CurrentDocument() && !running.Any()); });
  // isHidden tells whether the panel itself was hidden. isVisible would also be false while the
  // main window isn't shown, and the check mark would then be wrong.
  ActionList1.Bind(
      "ToolBarShowing1", [this] { MenuToolBarShowing(topPanel_->isHidden()); },
      [this](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(!topPanel_->isHidden());
      });
  ActionList1.Bind(
      "HelpAbout1", [this] { HelpAbout1Execute(); }, always);
}

void TVexlorMainForm::BuildCommands() {
  AddCommands(ActionList1);
  // The defaults have to be captured before LoadShortCuts replaces them with the user's keys.
  defaultShortCuts_.Capture(DefaultShortCuts::Program, ActionCatalogue());
  menus_ = std::make_unique<ProgramMenus>(*this);
  BindCommands();
  menus_->ShowIn(*menuBar());
  // A command that only opens a menu can be used as soon as something fills the menu.
  for (const auto& [name, fill] : menus_->Fill)
    if (TAction* action = FindMenuTag(name); action && IsSubMenuAction(*action) && !action->OnExecute)
      action->OnExecute = [] {};
  toolBar_ = new ToolBar(*menus_, [this](std::string_view name) { return FindMenuTag(name); });
  toolBar_->OnSpeedMenu = [this](ToolButton& button, TMenuItem& menu, bool multiColumn) {
    // The lower left corner of the button in screen coordinates, so that the menu opens right
    // beneath it.
    const QPoint position = button.mapToGlobal(QPoint(0, button.height()));
    if (button.Action()->Name() == "ShioriMoveToFile1") return PopupBookmarks(position, multiColumn);
    TSpeedPopupMenu::Popup(std::make_shared<TSpeedPopupMenu>(menu, multiColumn), position);
  };
  // This layout holds until ApplyEnvironment finds one that the user has stored.
  toolBar_->Load(builtInToolBar);
  topPanel_->layout()->addWidget(toolBar_);
  editorPopupMenu_ = new MenuView(menus_->EditorPopupMenu, this);
  // A macro has key and modifiers apart, while the actions keep them in one number. Ctrl and Shift
  // with a key become key | scShift | scCtrl, which then matches as if it had been typed.
  keyMacro_->RunShortcut = [this](std::uint16_t key, Qt::KeyboardModifiers shift) {
    return RunShortCut(key | (shift & Qt::ShiftModifier ? scShift : 0) | (shift & Qt::ControlModifier ? scCtrl : 0) |
                       (shift & Qt::AltModifier ? scAlt : 0));
  };
}

// The order is that of precedence for names and keys alike.
std::vector<const TActionList*> TVexlorMainForm::CommandLists() const {
  return {&ActionList1, &ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList};
}

std::vector<TAction*> TVexlorMainForm::ActionCatalogue() const {
  // Names the lists of CommandLists once more, so a new list has to be added in both places, or
  // its commands are found but get no user key.
  return BuildActionCatalogue(ActionList1, {&ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList});
}

// Gives null for a name that is in none of the lists.
TAction* TVexlorMainForm::FindMenuTag(std::string_view name) const {
  for (const TActionList* list : CommandLists())
    if (TAction* action = list->Find(name)) return action;
  return nullptr;
}

TAction* TVexlorMainForm::CommandOf(TShortCut shortCut) const {
  // Without this test, 0 would match the first action that has no key.
  if (shortCut == 0) return nullptr;
  for (const TActionList* list : CommandLists()) {
    for (const auto& action : list->Actions()) {
      if (action->ShortCut() != shortCut) continue;
      // A command that cannot run now leaves the key to the next one, and at last to the focused control.
      action->Update();
      // If two commands share a key and the first is disabled, the second one is returned. The
      // list goes on owning the action.
      if (action->Enabled() && action->OnExecute) return action.get();
    }
  }
  return nullptr;
}

bool TVexlorMainForm::RunShortCut(TShortCut shortCut) {
  TAction* action = CommandOf(shortCut);
  return action && action->Execute();
}

bool TVexlorMainForm::MenuToolBarShowing(bool on) {
  TAction& action = *FindMenuTag("ToolBarShowing1");
  // Brings the state up to date before it is tested. The second update, after the panel has
  // changed, corrects the check mark.
  action.Update();
  if (!action.Enabled()) return false;
  topPanel_->setVisible(on);
  action.Update();
  return true;
}

void TVexlorMainForm::LoadShortCuts() {
  const TORVConfigElement& keys = EnvironmentSection("ShortCut");
  for (TAction* action : ActionCatalogue()) {
    // The default "(none)" tells a missing entry from a stored one: without an entry the action
    // keeps the key it has.
    const std::string text = keys.ReadString(action->Name(), "(none)");
    if (text != "(none)") action->SetShortCut(TextToShortCut(text));
  }
}

}  // namespace vexlor
