#include "controls/menu_view.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/command_table.h"
#include "shell/key_preview.h"
#include "shell/main_window.h"
#include "shell/program_menus.h"

namespace vexlor {

// Calls the function of each subject that binds its commands. A command that isn't bound is shown disabled.
void TVexlorMainForm::BindCommands() {
  BindProgramCommands();
}

void TVexlorMainForm::BindProgramCommands() {
  auto always = [](TAction& action) { action.SetEnabled(true); };
  ActionList1.Bind(
      "FileOpen1", [this] { MenuFileOpen(); }, always);
  ActionList1.Bind(
      "FileSave1", [this] { MenuFileSave(); }, always);
  ActionList1.Bind(
      "FileSaveAs1", [this] { MenuFileSaveAs(); }, always);
  ActionList1.Bind(
      "FileClose1", [this] { MenuFileClose(); }, always);
  ActionList1.Bind(
      "FileExit1", [this] { close(); }, always);
  ActionList1.Bind(
      "FileRestart1", [this] { FileRestart1Execute(); }, always);
  ActionList1.Bind(
      "ToggleVexlor1", [this] { ToggleVexlor1Execute(); }, always);
  ActionList1.Bind(
      "ShowVXSwitcher1", [this] { ShowVXSwitcher1Execute(); }, always);
}

void TVexlorMainForm::BuildCommands() {
  AddCommands(ActionList1);
  defaultShortCuts_.Capture(DefaultShortCuts::Program, ActionCatalogue());
  BindCommands();
  menus_ = std::make_unique<ProgramMenus>(*this);
  menus_->ShowIn(*menuBar());
  editorPopupMenu_ = new MenuView(menus_->EditorPopupMenu, this);
  MenuView::OnHint = [this](const QString& hint) { ShowHint(hint); };
  keyMacro_->RunShortcut = [this](std::uint16_t key, Qt::KeyboardModifiers shift) {
    return RunShortCut(key | (shift & Qt::ShiftModifier ? scShift : 0) | (shift & Qt::ControlModifier ? scCtrl : 0) |
                       (shift & Qt::AltModifier ? scAlt : 0));
  };
}

std::vector<const TActionList*> TVexlorMainForm::CommandLists() const {
  return {&ActionList1, &ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList};
}

std::vector<TAction*> TVexlorMainForm::ActionCatalogue() const {
  return BuildActionCatalogue(ActionList1, {&ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList});
}

TAction* TVexlorMainForm::FindMenuTag(std::string_view name) const {
  for (const TActionList* list : CommandLists())
    if (TAction* action = list->Find(name)) return action;
  return nullptr;
}

TAction* TVexlorMainForm::CommandOf(TShortCut shortCut) const {
  if (shortCut == 0) return nullptr;
  for (const TActionList* list : CommandLists()) {
    for (const auto& action : list->Actions()) {
      if (action->ShortCut() != shortCut) continue;
      // A command that cannot run now leaves the key to the next one, and at last to the focused control.
      action->Update();
      if (action->Enabled() && action->OnExecute) return action.get();
    }
  }
  return nullptr;
}

bool TVexlorMainForm::RunShortCut(TShortCut shortCut) {
  TAction* action = CommandOf(shortCut);
  return action && action->Execute();
}

void TVexlorMainForm::LoadShortCuts() {
  const TORVConfigElement& keys = EnvironmentSection("ShortCut");
  for (TAction* action : ActionCatalogue()) {
    const std::string text = keys.ReadString(action->Name(), "(none)");
    if (text != "(none)") action->SetShortCut(TextToShortCut(text));
  }
}

}  // namespace vexlor
