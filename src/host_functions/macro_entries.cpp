/*
 * Ties a macro to its command in the window. The entry hangs on the macro's interpreter as its
 * attachment, and the script functions find it through the layer's current interpreter: EntryOf
 * gives the entry, ActionOf the command in it. What the macro makes while it runs is collected in
 * the entry, so that Reset can take it back without touching the command. The two checks throw
 * before a bad label or tag is stored.
 */
#include "host_functions/macro_entry.h"

#include <algorithm>

#include "controls/menu_images.h"
#include "controls/progressor.h"
#include "file_tools/file_tools.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "platform/text.h"

// What a macro makes of its own command.
namespace vexlor {

// Reset comes first because it still needs the command, to take the drop-down menu off its button.
MacroEntry::~MacroEntry() {
  Reset();
  DropCommand();
}

// Frees what the macro has made, but keeps its command, menu item and unknown key. It may run more
// than once, as each list is left empty and each pointer null.
void MacroEntry::Reset() {
  UnitTimer.reset();
  SubTimers.clear();
  // The list is emptied before the loop, so the loop runs over its own copy even if ending a
  // window leads back to this entry. Windows that are already gone have become null.
  for (const QPointer<TProgressor>& window : std::exchange(Windows, {}))
    if (window) window->End();
  while (!SubMenus.empty()) DestroySubMenu(SubMenus, *SubMenus.back());
  // The button must let go of the menu before the menu is freed on the next line, or it would
  // point to freed memory.
  if (DropDownMenu && Action) Action->SetDropDownMenu(nullptr, false);
  DropDownMenu.reset();
  if (RunningProgram().fileTools) RunningProgram().fileTools->templates.RemoveOf(this);
  for (const int icon : std::exchange(Icons, {})) MenuImages::Get().FreeMenuIcon(icon);
}

void MacroEntry::DropCommand() {
  // A command that is already destroyed has made Action null, so the destructor can call this
  // again after an earlier call.
  if (list_ && Action) list_->Remove(Action);
}

// Frees depth first: the item leaves the list at once but lives until the function returns, so its
// children are freed before it. With A and B below M, the order is A, B, M. Children that are not
// in the list are passed over. References and iterators into the list don't survive the call.
bool DestroySubMenu(std::vector<std::unique_ptr<TMenuItem>>& items, TMenuItem& item) {
  const auto found = std::ranges::find(items, &item, &std::unique_ptr<TMenuItem>::get);
  if (found == items.end()) return false;
  const std::unique_ptr<TMenuItem> gone = std::move(*found);
  items.erase(found);
  const std::vector<TMenuItem*> below = gone->Items();
  for (TMenuItem* each : below) DestroySubMenu(items, *each);
  return true;
}

// A unit without an attachment gets an entry on first use, made without a list and so without a
// command. The cast holds only as long as nothing but a MacroEntry is attached to a unit.
MacroEntry& EntryOf(Layer& layer) {
  SessionInterpreter::TInterpreter* const unit = layer.currentInterpreter;
  if (!unit) throw Exception(FromUnicode(u"マクロの外では、実行できません。"));
  if (!unit->attachment) unit->attachment = std::make_unique<MacroEntry>();
  return static_cast<MacroEntry&>(*unit->attachment);
}

TAction& ActionOf(Layer& layer, const char* function) {
  SessionInterpreter::TInterpreter* const unit = layer.currentInterpreter;
  if (unit && unit->IsInstance())
    throw Exception(FromUnicode(u"オブジェクト化ユニットの内部で予約済み関数 ") + function +
                    FromUnicode(u"() の実体をコールすることはできません。"));
  // Stands in for the missing command, so that callers can use the result without a test. It is in
  // no command list, so nothing done to it shows in a menu.
  static TAction none;
  const MacroEntry& entry = EntryOf(layer);
  return entry.Action ? *entry.Action : none;
}

void CheckLabel(SessionInterpreter::TInterpreter& unit, const std::string& label) {
  if (!label.empty() && !unit.LabelExists(label))
    throw Exception(FromUnicode(u"ラベル `") + label + FromUnicode(u"' が見つからない。"));
}

void CheckMenuTag(const std::string& tag) {
  const auto letter = [](char c) { return c == '_' || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  const auto allowed = [&](char c) { return letter(c) || (c >= '0' && c <= '9'); };
  // "Save_2" passes, while "2nd" and "a-b" throw. Letters are compared by hand, so the locale has
  // no say.
  if (tag.empty() || (letter(tag[0]) && std::ranges::all_of(tag, allowed))) return;
  throw Exception(FromUnicode(u"『") + tag +
                  FromUnicode(u"』は、メニュータグに使えません。数字以外で始まる A～Z, 0～9, _ に限られます。"));
}

namespace {

using Text = std::string_view;

TMenuItem* MakeToolBarDropdown(Layer& layer, Text text, bool opensOnClick) {
  // Asked for first, so that an object gets the error with the function's name before anything is
  // made.
  TAction& action = ActionOf(layer, "MacroMakeToolBarDropdown");
  MacroEntry& entry = EntryOf(layer);
  SessionInterpreter::TInterpreter& unit = *layer.currentInterpreter;
  const std::string label(text);
  CheckLabel(unit, label);
  const bool isNew = !entry.DropDownMenu;
  if (isNew) {
    entry.DropDownMenu = std::make_unique<TMenuItem>();
    // The label is copied, since the script's text need not outlive this call. Only the first call
    // sets it: a later one has its label checked, but not used.
    if (!label.empty()) entry.DropDownMenu->OnPopup = [&unit, label](TMenuItem&) { unit.ExecuteCodeAt(label); };
  }
  // What a click does can still be changed.
  action.SetDropDownMenu(entry.DropDownMenu.get(), opensOnClick);
  // By now a further call has already changed what a click does; the script still gets the error
  // instead of the menu.
  if (!isNew) throw Exception(FromUnicode(u"このマクロのツールボタン用ドロップダウンメニューは、既に実装済みです。"));
  return entry.DropDownMenu.get();
}

}  // namespace

void AddMacroEntries() {
  Script("MacroEntryCaption",
         [](Layer& layer, Text caption) { ActionOf(layer, "MacroEntryCaption").SetCaption(ToUnicode(caption)); });
  Script("MacroEntryMenuTag", [](Layer& layer, Text tag) {
    TAction& action = ActionOf(layer, "MacroEntryMenuTag");
    CheckMenuTag(std::string(tag));
    action.SetName(std::string(tag));
  });
  Script("MacroEntryShortCut", [](Layer& layer, Text keys) {
    const TShortCut shortCut = TextToShortCut(keys);
    ActionOf(layer, "MacroEntryShortCut").SetShortCut(shortCut);
    // A text that names no key is kept here, and a valid one clears what an earlier call left.
    // This runs after ActionOf, which throws for objects before anything is stored.
    EntryOf(layer).UnknownKey = shortCut ? Text() : keys;
  });
  // Everything below -1 becomes -1, so -7 and -1 mean the same.
  Script("MacroEntryMenuIcon",
         [](Layer& layer, int32_t index) { ActionOf(layer, "MacroEntryMenuIcon").SetImageIndex(std::max(index, -1)); });
  Script("MacroGetEnabled", [](Layer& layer) { return ActionOf(layer, "MacroGetEnabled").Enabled(); });
  Script("MacroSetEnabled", [](Layer& layer, bool on) { ActionOf(layer, "MacroSetEnabled").SetEnabled(on); });
  Script("MacroGetChecked", [](Layer& layer) { return ActionOf(layer, "MacroGetChecked").Checked(); });
  Script("MacroSetChecked", [](Layer& layer, bool on) { ActionOf(layer, "MacroSetChecked").SetChecked(on); });
  Script("MacroGetVisible", [](Layer& layer) { return ActionOf(layer, "MacroGetVisible").Visible(); });
  Script("MacroSetVisible", [](Layer& layer, bool on) {
    TAction& action = ActionOf(layer, "MacroSetVisible");
    // A command that has nothing to run keeps its visibility, whatever the script asks for.
    if (action.OnExecute) action.SetVisible(on);
  });
  Script("MacroGetHint", [](Layer& layer) { return FromUnicode(ActionOf(layer, "MacroGetHint").Hint()); });
  Script("MacroSetHint", [](Layer& layer, Text hint) { ActionOf(layer, "MacroSetHint").SetHint(ToUnicode(hint)); });
  Script<MakeToolBarDropdown>("MacroMakeToolBarDropdown");
  Script("MacroGetFileName", [](Layer& layer) {
    // Called only for its checks: it throws outside a macro and inside an object. The command
    // itself isn't needed.
    ActionOf(layer, "MacroGetFileName");
    return layer.currentInterpreter ? layer.currentInterpreter->GetFileName() : std::string();
  });
}

}  // namespace vexlor
