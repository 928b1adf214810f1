/*
 * Lets scripts and plug-ins build and change menu items, and runs the macro code behind a click.
 * ITEM_NAMES lists the functions that work on one item, and OnItem wraps each of them twice, for
 * plug-ins and for scripts. Items that a script creates belong to its MacroEntry, where Destroy
 * looks for them again. A click stores the item's handle in currentItem before the macro runs, so
 * that the script can ask which item called it.
 */
#include "controls/menu_images.h"
#include "editor/undo.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "picking/message_window.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/workbench.h"

// Menu items of macros.
namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

using Text = std::string_view;

// A handle number, not a pointer. It is 0 until an item has been chosen, and scripts read it
// through SubMenuGetCallbackHandle.
int32_t currentItem = 0;  // the one that was chosen last

// No item stands for the macro's own.
TMenuItem& Chosen(Layer& layer, TMenuItem* item, const char* function) {
  if (item) {
    RunningProgram().MenuChanged();
    return *item;
  }
  // Without an item the entry's own one is used, but only if the entry has an Action. The error
  // names the script function that was called, which is why callers pass its name.
  MacroEntry& entry = EntryOf(layer);
  if (!entry.Action)
    throw Exception(FromUnicode(u"存在しないメニューに対して、予約済み関数 ") + function +
                    FromUnicode(u"() の実体をコールすることはできません。"));
  return entry.Item;
}

TMenuItem* Create(Layer& layer, TMenuItem& parent, Text text, int32_t index) {
  // The click handler runs long after this call, so it needs its own copy of the text that the
  // view refers to.
  const std::string label(text);
  TInterpreter& unit = *layer.currentInterpreter;
  CheckLabel(unit, label);
  // An index equal to the count is allowed: with 3 items, 3 puts the new one at the end and 4
  // throws. Negative values pass, and become -1 at the insertion.
  if (index > static_cast<int32_t>(parent.Items().size()))
    throw Exception(FromUnicode(u"メニューの位置が範囲を超えています。"));
  // The entry's SubMenus owns the item; the parent is only given a reference to it.
  TMenuItem* const item =
      EntryOf(layer)
          .SubMenus
          .emplace_back(std::make_unique<SubMenuItem>(Needed(RunningProgram().workbench).commands.MacroActionList))
          .get();
  const auto number = static_cast<int32_t>(Handles().Add(item));
  // The unit is captured by reference and must outlive the item. An empty label runs no code, but
  // the click is still recorded and the files are still checked.
  item->OnClick = [&unit, label, number](TMenuItem&) {
    currentItem = number;
    if (!label.empty()) RunAsCommand(unit, label);
    if (RunningProgram().files) RunningProgram().files->saver.CheckFiles();
  };
  parent.Insert(std::max(index, -1), *item);
  return item;
}

void Destroy(Layer& layer, TMenuItem* item) {
  if (!item) return;
  if (!layer.currentInterpreter || !layer.currentInterpreter->attachment)
    throw Exception(
        FromUnicode(u"サブメニューが存在しない。(ヒント： サブメニューの破棄は、"
                    u"作成したユニット内部で行う必要があります。)"));
  // Only the items of the calling unit are searched, so one that another unit created, or one of
  // the program's own, ends in the error.
  if (!DestroySubMenu(EntryOf(layer).SubMenus, *item))
    throw Exception(
        FromUnicode(u"サブメニューが見つからない。(ヒント： サブメニューの破棄は、"
                    u"作成したユニット内部で行う必要があります。)"));
  RunningProgram().MenuChanged();
}

bool HookMenuTag(TMenuItem& item, Text tag) {
  const Workbench& workbench = Needed(RunningProgram().workbench);
  // The old hook goes before the action changes, and the new one is made only when action, caption
  // and click handler are final. An empty tag leaves the item without an action.
  workbench.menus.UnhookSubMenu(item);
  item.SetAction(tag.empty() ? nullptr : workbench.commands.FindMenuTag(tag));
  // From now on it is the command's: its text, and what a click does.
  if (item.Action()) {
    item.SetCaption({});
    item.OnClick = {};
  }
  return workbench.menus.HookSubMenu(item);
}

void SetCaption(TMenuItem& item, Text caption) {
  item.SetCaption(ToUnicode(caption));
}

void SetIcon(TMenuItem& item, int32_t icon) {
  // Every negative number becomes -1, the same value that LoadIconIfThere returns for no picture.
  item.SetImageIndex(std::max(icon, -1));
}

void SetKeys(TMenuItem& item, Text keys) {
  item.SetShortCut(TextToShortCut(keys));
  // An item made by a macro also gets the key through its own SetKey; other menu items have only
  // the shortcut.
  if (auto* const made = dynamic_cast<SubMenuItem*>(&item)) made->SetKey(TextToShortCut(keys));
}

template <auto state>
bool Is(TMenuItem& item) {
  return (item.*state)();
}

template <auto state>
void Set(TMenuItem& item, bool on) {
  (item.*state)(on);
}

std::string GetHint(TMenuItem& item) {
  return FromUnicode(item.Hint());
}

void SetHint(TMenuItem& item, Text hint) {
  item.SetHint(ToUnicode(hint));
}

int32_t GetTag(TMenuItem& item) {
  // The tag is cut to 32 bits here, the size that scripts and plug-ins exchange.
  return static_cast<int32_t>(item.Tag);
}

void SetTag(TMenuItem& item, int32_t tag) {
  item.Tag = tag;
}

// The first column is the public name, the second the function above that does the work. A line
// added here reaches both plug-ins and scripts, since the list is expanded once for each.
#define ITEM_NAMES(ONE)                               \
  ONE(SubMenuEntryCaption, SetCaption)                \
  ONE(SubMenuEntryMenuIcon, SetIcon)                  \
  ONE(SubMenuEntryShortCut, SetKeys)                  \
  ONE(SubMenuGetEnabled, Is<&TMenuItem::Enabled>)     \
  ONE(SubMenuSetEnabled, Set<&TMenuItem::SetEnabled>) \
  ONE(SubMenuGetVisible, Is<&TMenuItem::Visible>)     \
  ONE(SubMenuSetVisible, Set<&TMenuItem::SetVisible>) \
  ONE(SubMenuGetChecked, Is<&TMenuItem::Checked>)     \
  ONE(SubMenuSetChecked, Set<&TMenuItem::SetChecked>) \
  ONE(SubMenuGetHint, GetHint)                        \
  ONE(SubMenuSetHint, SetHint)                        \
  ONE(SubMenuGetTag, GetTag)                          \
  ONE(SubMenuSetTag, SetTag)

// Carries a string literal as a template argument. The size includes the closing zero, so text can
// be used as a C string.
template <size_t size>
struct Name {
  consteval Name(const char (&name)[size]) { std::ranges::copy(name, text); }
  char text[size];
};

// Such a function for plug-ins, and for scripts, where no item stands for the macro's own.
template <auto function, Name name = "">
struct OnItem;
// Splits the function's type into result and further arguments, so that both wrappers get matching
// signatures without being written out for each function.
template <class R, class... A, R (*function)(TMenuItem&, A...), Name name>
struct OnItem<function, name> {
  static R OfPlugin(TMenuItem& item, A... arguments) {
    RunningProgram().MenuChanged();
    return function(item, std::forward<A>(arguments)...);
  }
  static R OfMacro(Layer& layer, TMenuItem* item, A... arguments) {
    return function(Chosen(layer, item, name.text), std::forward<A>(arguments)...);
  }
};

#define PLUGIN_ITEM_FUNCTION(name, function) PLUGIN_FUNCTION(name, OnItem<function>::OfPlugin)
#define MACRO_ITEM_FUNCTION(name, function) ::vexlor::Script<OnItem<function, #name>::OfMacro>(#name);

int32_t MainMenuClear(int32_t index) {
  return Needed(RunningProgram().workbench).menus.MainMenuClear(index);
}

int32_t LoadIcon(Text file) {
  return MenuImages::Get().LoadMenuIcon(std::string(file));
}

// Plug-ins go on without a picture.
int32_t LoadIconIfThere(Text file) {
  return FileExists(std::string(file)) ? LoadIcon(file) : -1;
}

}  // namespace

void RunForMenuItem(TInterpreter& unit, std::string_view label, TMenuItem& item) {
  // The former number is put back by the guard, even if the code throws, so a run nested in
  // another one doesn't change what the outer one sees.
  const int32_t before = std::exchange(currentItem, static_cast<int32_t>(Handles().Add(&item)));
  const auto done = qScopeGuard([=] { currentItem = before; });
  unit.ExecuteCodeAt(label);
}

void RunAsCommand(TInterpreter& unit, std::string_view label) {
  // One for each text that it comes to.
  std::map<const TEditorScreenStrings*, UndoStep> steps;
  // Only the first call for a text makes an undo step, as try_emplace leaves an existing one
  // alone. Going from text A to B and back to A therefore gives two steps, not three.
  const auto begin = [&steps] {
    if (TEditor* const editor = CurrentEditor()) steps.try_emplace(&editor->ScreenStrings(), editor->ScreenStrings());
  };
  begin();
  // Declared after steps, so it is destroyed before them; the listener added with it refers to
  // that map.
  QObject command;
  Workbench* const workbench = RunningProgram().workbench;
  if (workbench) workbench->tabs.OnChanged.Add(&command, begin);
  MessageWindow* const messages = RunningProgram().messages;
  // A build or a search that runs already goes on with its messages while the macro waits.
  const bool isAlone = !workbench || !workbench->running.Any();
  if (messages && isAlone) messages->Live.OnNext = [messages] { messages->BeginRun(); };
  const auto done = qScopeGuard([messages] {
    if (messages) messages->Live.OnNext = nullptr;
  });
  unit.ExecuteCodeAt(label);
}

ITEM_NAMES(PLUGIN_ITEM_FUNCTION)
PLUGIN_FUNCTION(SubMenuHookMenuTag, HookMenuTag)
PLUGIN_FUNCTION(MainMenuClear, MainMenuClear)
PLUGIN_FUNCTION(LoadMenuIcon, LoadIconIfThere)

// Menus of the program, to put items into.
HOST_FUNCTION(TMenuItem*, MainMenuGetHandle, (int32_t index)) {
  // A negative index gives the main menu itself. The count is cast to a signed type, as otherwise
  // -1 would compare as a huge number and throw.
  TMenuItem& menu = Needed(RunningProgram().workbench).menus.MainMenu1;
  if (index >= static_cast<int32_t>(menu.Items().size()))
    throw Exception(FromUnicode(u"メニューの位置が範囲を超えています。"));
  return index < 0 ? &menu : menu.Items()[index];
}

HOST_FUNCTION(TMenuItem*, EditorMenuGetHandle, ()) {
  return &Needed(RunningProgram().workbench).menus.EditorPopupMenu;
}

HOST_FUNCTION(void, EditorMenuClear, ()) {
  Needed(RunningProgram().workbench).menus.EditorMenuClear();
}

void AddMacroMenus() {
  ITEM_NAMES(MACRO_ITEM_FUNCTION)
  Script("SubMenuCreate", [](Layer& layer, TMenuItem* item, Text label) {
    return Create(layer, Chosen(layer, item, "SubMenuCreate"), label, -1);
  });
  Script("SubMenuCreateInsert", [](Layer& layer, TMenuItem* item, Text label, int32_t index) {
    return Create(layer, Chosen(layer, item, "SubMenuCreateInsert"), label, index);
  });
  Script<Destroy>("SubMenuDestroy");
  // Here a missing item is ignored and doesn't stand for the macro's own.
  Script("SubMenuHookMenuTag", [](TMenuItem* item, Text tag) {
    if (item) HookMenuTag(*item, tag);
  });
  Script("MainMenuClear", [](int32_t index) { MainMenuClear(index); });
  Script("SubMenuGetCallbackHandle", [] { return currentItem; });
  // The icon's number is also kept in the entry's Icons. Unlike the plug-in function, this one
  // tries to load the file without looking first whether it exists.
  Script("LoadMenuIcon", [](Layer& layer, Text file) { return EntryOf(layer).Icons.emplace_back(LoadIcon(file)); });
}

}  // namespace vexlor
