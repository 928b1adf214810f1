/*
 * Finds, runs and updates commands across six action lists, and decides which of them a hot key
 * reaches. Lookups by name take the first hit in the order of Lists(). WithKey() gathers the
 * holders of a key, those in chosenShortCuts_ first, and CommandOf() picks the first that is
 * enabled after an update. The constructor notes the built-in keys, on which LoadShortCuts() falls
 * back where the settings name none.
 */
#include "workbench/commands.h"

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "foundation/settings_store.h"
#include "platform/input.h"
#include "platform/paths.h"
#include "platform/registry.h"

namespace vexlor {

static constexpr char macroFiles[] = "MacroFiles";

Commands::Commands() {
  AddCommands(ActionList1);
  // This has to come before LoadShortCuts(): it takes the keys as they are now, and changed ones
  // would pass for defaults.
  defaultShortCuts_.Capture(DefaultShortCuts::Program, ActionCatalogue());
}

std::function<void(TAction& action)> Commands::UpdateBy(std::function<bool()> enabled) {
  return [enabled = std::move(enabled)](TAction& action) { action.SetEnabled(!enabled || enabled()); };
}

TAction& Commands::BindLater(std::string_view name, std::function<bool()> execute, std::function<bool()> enabled) {
  // Bind() also stores `execute` as OnCall, because it returns a bool. That one stays direct; only
  // OnExecute is replaced to go through RunBehindMenu().
  TAction& action = BindWhen(name, execute, std::move(enabled));
  action.OnExecute = [execute] { RunBehindMenu(execute); };
  return action;
}

std::vector<const TActionList*> Commands::Lists() const {
  return {&ActionList1, &ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList, &ProjectMacroActionList};
}

TAction* Commands::FindMenuTag(std::string_view name) const {
  if (name.empty()) return nullptr;  // as some of the user's tools are
  for (const TActionList* list : Lists())
    if (TAction* action = list->Find(name)) return action;
  return nullptr;
}

bool Commands::IsGone(const std::string& name) const {
  // An empty name counts as gone, one that is found as present.
  if (name.empty() || FindMenuTag(name)) return name.empty();
  // A name that was never remembered reads as an empty file and so is not gone.
  const std::string file = RegistryIniFile(RememberedKey()).ReadString(macroFiles, name, "");
  // Without its folder, perhaps just the disk isn't there.
  return !file.empty() && FileIsGone(file) && DirectoryExists(ExtractFileDir(file));
}

void Commands::RememberMacro(const std::string& name, const std::string& file) {
  RegistryIniFile macros(RememberedKey());
  if (macros.ReadString(macroFiles, name, "") != file)
    StoreRemembered([&] { macros.WriteString(macroFiles, name, file); });
}

bool Commands::Run(std::string_view name) const {
  TAction* action = FindMenuTag(name);
  return action && action->Execute();
}

bool Commands::Call(std::string_view name) const {
  TAction* action = FindMenuTag(name);
  return action && action->Call();
}

bool Commands::CanRun(std::string_view name) const {
  TAction* action = FindMenuTag(name);
  if (!action) return false;
  action->Update();
  return action->Enabled();
}

bool Commands::Switch(std::string_view name, bool wanted) const {
  TAction* action = FindMenuTag(name);
  if (!action) return false;
  action->Update();
  return action->Checked() == wanted ? action->Enabled() : action->Execute();
}

void Commands::RunChecked(std::initializer_list<const char*> names) const {
  // All states are refreshed before one command runs, and only one runs, since it may change which
  // of the others are checked. Each name has to stand in ActionList1.
  for (const char* name : names) ActionList1.Find(name)->Update();
  for (const char* name : names)
    if (TAction& action = *ActionList1.Find(name); action.Checked()) {
      action.Execute();
      return;
    }
}

std::vector<TAction*> Commands::ActionCatalogue() const {
  return BuildActionCatalogue(ActionList1, {&ToolActionList, &HelpActionList, &PluginActionList, &MacroActionList});
}

std::vector<TAction*> Commands::WithKey(TShortCut shortCut) const {
  std::vector<TAction*> actions;
  for (const TActionList* list : Lists())
    for (const auto& action : list->Actions())
      if (action->ShortCut() == shortCut && action->OnExecute) actions.push_back(action.get());
  // The order of the lists remains within both groups: a plug-in's chosen key beats a program
  // command's default one, but two chosen ones still go by list.
  std::stable_partition(actions.begin(), actions.end(), [&](const TAction* action) {
    const auto chosen = chosenShortCuts_.find(action->Name());
    return chosen != chosenShortCuts_.end() && chosen->second == shortCut;
  });
  // Who has taken one of these away doesn't want it. The others go on, such as Ctrl+Shift+Z for who has given Ctrl+Y to
  // another command.
  const auto takenAway = [&](const TAction& action) {
    const auto chosen = chosenShortCuts_.find(action.Name());
    // A stored 0 means that the command's key was cleared. It blocks the fallback only for Ctrl+W,
    // Ctrl+Y and Ctrl+Tab.
    const bool ownKey = shortCut == (scCtrl | 'W') || shortCut == (scCtrl | 'Y') || shortCut == (scCtrl | VK_TAB);
    return ownKey && chosen != chosenShortCuts_.end() && chosen->second == 0;
  };
  if (actions.empty())
    if (TAction* usual = ActionList1.Find(UsualCommand(shortCut)); usual && usual->OnExecute && !takenAway(*usual))
      actions.push_back(usual);
  // The keypad's digits have the names of the others. Without Ctrl or Alt they are typed.
  const int digit = (shortCut & 0xFF) - VK_NUMPAD0;
  // Ctrl with keypad 1 is Ctrl+0x61: digit is 1, and the search starts again with Ctrl+0x31. It
  // can't go round twice, as 0x31 - 0x60 is negative.
  if (actions.empty() && digit >= 0 && digit <= 9 && shortCut & (scCtrl | scAlt))
    return WithKey(shortCut - VK_NUMPAD0 + '0');
  return actions;
}

const TAction* Commands::OwnerOf(TShortCut shortCut) const {
  const std::vector<TAction*> actions = WithKey(shortCut);
  return actions.empty() ? nullptr : actions.front();
}

TAction* Commands::CommandOf(TShortCut shortCut) const {
  // Commands without a hot key hold 0, so WithKey(0) would gather them.
  if (shortCut == 0) return nullptr;
  // A command that cannot run now leaves the key to the next one, and at last to the focused control.
  for (TAction* action : WithKey(shortCut)) {
    action->Update();
    if (action->Enabled()) return action;
  }
  return nullptr;
}

bool Commands::RunShortCut(TShortCut shortCut) const {
  TAction* action = CommandOf(shortCut);
  return action && action->Execute();
}

void Commands::LoadShortCuts(const TORVConfigElement& keys) {
  // Otherwise choices from settings loaded earlier would still go first in WithKey().
  chosenShortCuts_.clear();
  std::vector<TAction*> actions = ActionCatalogue();
  for (const auto& action : ProjectMacroActionList.Actions())
    if (!action->Name().empty()) actions.push_back(action.get());
  for (TAction* action : actions) {
    // "(none)" stands for a missing entry; a stored empty text differs from it and counts as a
    // choice. A command with neither entry nor default keeps its present key.
    const std::string text = keys.ReadString(action->Name(), "(none)");
    if (text != "(none)")
      action->SetShortCut(chosenShortCuts_[action->Name()] = TextToShortCut(text));
    else if (const TShortCut* usual = defaultShortCuts_.Find(action->Name()))
      action->SetShortCut(*usual);
  }
}

}  // namespace vexlor
