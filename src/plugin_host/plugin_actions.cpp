// Commands and menu items of plug-ins. What they do are procedures of the plug-in.

#include "platform/actions.h"

#include <algorithm>

#include "documents/host.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "platform/text.h"
#include "plugin_host/plugins.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

using Text = std::string_view;

class TPluginAction;
using ActionProc = void (*)(TPluginAction* action);
using ActionMenuProc = void (*)(TPluginAction* action, TMenuItem* item);
using MenuItemProc = void (*)(TMenuItem* item);

// A procedure that a plug-in has handed over. It fails as the plug-in's other functions do.
template <class... A>
void CallBack(void (*procedure)(A*...), A*... arguments) {
  // A missing procedure is a normal case, since a plug-in need not set each of them, and is passed
  // over in silence. So is a call made while there is no document host or while the program is
  // taking its documents down.
  const DocumentHost* const documents = RunningProgram().documents;
  if (!procedure || !documents || documents->phase == ProgramPhase::TakingDown) return;
  // The owner is looked up from the procedure's own address at each call, so an address that
  // belongs to no loaded plug-in is never called.
  TPluginBase* const plugin =
      Plugins::Running() ? Plugins::Running()->FindByAddress(reinterpret_cast<void*>(procedure)) : nullptr;
  if (plugin) plugin->Call(procedure, arguments...);
}

// A command whose hooks lead to procedures of the plug-in. The lambdas read the procedure fields
// only when they run, so a procedure set after creation takes effect without binding anything
// again. They capture `this`, so the object must stay where it was made; Create sees to that by
// making it on the heap.
class TPluginAction : public TAction, public KnownByNumber {
 public:
  explicit TPluginAction(std::string name) : TAction(std::move(name)) {
    SetCategory(u"プラグイン"_s);
    // Without one the command would be updated as one that nobody carries out.
    OnUpdate = [this](TAction&) { CallBack(UpdateProc, this); };
    OnExecute = [this] { CallBack(ExecuteProc, this); };
    // One hook serves both kinds of menu, and `editorMenu` picks the procedure. The plug-in gets
    // the address of the item that was registered, besides the command.
    OnRegister = [this](TMenuItem& item, bool editorMenu) {
      CallBack(editorMenu ? EditorMenuRegisterProc : MainMenuRegisterProc, this, &item);
    };
  }

  ActionProc UpdateProc = nullptr, ExecuteProc = nullptr, DropdownProc = nullptr;
  ActionMenuProc EditorMenuRegisterProc = nullptr, MainMenuRegisterProc = nullptr;
  // Null until MakeDropdown is called for the first time. The command owns the menu because the
  // menu's popup hook refers back to the command.
  std::unique_ptr<TMenuItem> Dropdown;
};

Commands& AllCommands() {
  return Needed(RunningProgram().workbench).commands;
}

// A null name counts as an empty one. Only a name that is not empty has to be new, so there may be
// several commands without a name, while a tag that FindMenuTag already knows throws before
// anything is added. The plain pointer is taken before the move, because `action` is null
// afterwards.
TPluginAction* Create(const char* name) {
  const std::string tag = name ? name : "";
  CheckMenuTag(tag);
  if (!tag.empty() && AllCommands().FindMenuTag(tag))
    throw Exception(FromUnicode(u"『") + tag + FromUnicode(u"』という名前のメニュータグは、既に存在します。"));
  auto action = std::make_unique<TPluginAction>(tag);
  TPluginAction* const created = action.get();
  AllCommands().PluginActionList.Add(std::move(action));
  return created;
}

void Destroy(TPluginAction* action) {
  // Null does nothing. Otherwise the list that took ownership in Create is asked to remove the
  // command.
  if (action) AllCommands().PluginActionList.Remove(action);
}

void SetCaption(TPluginAction& action, Text caption) {
  action.SetCaption(ToUnicode(caption));
}

std::string GetHint(TPluginAction& action) {
  return FromUnicode(action.Hint());
}

void SetHint(TPluginAction& action, Text hint) {
  action.SetHint(ToUnicode(hint));
}

// The getter is a template argument, so each use in ACTION_NAMES becomes a function of its own
// with the same plain signature. Set below does the same for the setters.
template <auto state>
bool Is(TPluginAction& action) {
  return (action.*state)();
}

template <auto state>
void Set(TPluginAction& action, bool on) {
  (action.*state)(on);
}

void SetIcon(TPluginAction& action, int32_t icon) {
  // Every negative number becomes -1: an icon of -5 is set as -1, while 3 stays 3.
  action.SetImageIndex(std::max(icon, -1));
}

void SetKeys(TPluginAction& action, Text keys) {
  action.SetShortCut(TextToShortCut(keys));
}

void SetUpdateProc(TPluginAction& action, ActionProc procedure) {
  // The exchange stores the new procedure and yields the old one, so setting the same procedure
  // again causes no update. The field is already replaced when Update runs, so an update that
  // reaches OnUpdate calls the new procedure.
  if (std::exchange(action.UpdateProc, procedure) != procedure) action.Update();
}

// The parameter takes its type from the field: ActionProc for ExecuteProc, ActionMenuProc for the
// two that register menu items. Unlike SetUpdateProc, this only stores the procedure and updates
// nothing.
template <auto which>
void SetProc(TPluginAction& action, std::remove_reference_t<decltype(std::declval<TPluginAction>().*which)> procedure) {
  action.*which = procedure;
}

bool Update(TPluginAction& action) {
  return action.Update();
}

bool Execute(TPluginAction& action) {
  return action.Execute();
}

// Only the first call makes the menu and sets its procedure. After a call with (p, false), a
// second one with (q, true) keeps the menu and p, passes on the new click behaviour, and then
// throws.
TMenuItem* MakeDropdown(TPluginAction& action, ActionProc procedure, bool opensOnClick) {
  const bool isNew = !action.Dropdown;
  if (isNew) {
    action.Dropdown = std::make_unique<TMenuItem>();
    action.DropdownProc = procedure;
    // The reference to the command stays good because the command owns this menu. DropdownProc is
    // read at each popup.
    action.Dropdown->OnPopup = [&action](TMenuItem&) { CallBack(action.DropdownProc, &action); };
  }
  // What a click does can still be changed.
  action.SetDropDownMenu(action.Dropdown.get(), opensOnClick);
  if (!isNew)
    throw Exception(FromUnicode(u"プラグインアクション『") + action.Name() +
                    FromUnicode(u"』のツールボタン用ドロップダウンメニューは、既に実装済みです。"));
  return action.Dropdown.get();
}

// Menus only borrow them: they are there until the plug-in destroys them, or the program ends.
std::vector<std::unique_ptr<TMenuItem>>& Items() {
  // Built at the first use. DropPluginItems empties it when the plug-ins are unloaded, without
  // waiting for the end of the program.
  static std::vector<std::unique_ptr<TMenuItem>> items;
  return items;
}

// With three items in the parent, an index of 3 is still accepted, 4 throws before an item is
// made, and -7 is passed on as -1.
TMenuItem* Insert(TMenuItem& parent, MenuItemProc procedure, int32_t index) {
  if (index > static_cast<int32_t>(parent.Items().size()))
    throw ERangeError(FromUnicode(u"メニューの位置が範囲を超えています。"));
  // The list owns the item and the parent gets a mere reference. When the vector grows it moves
  // the owning pointers, not the items, so addresses given out earlier stay good.
  TMenuItem* const item = Items().emplace_back(std::make_unique<SubMenuItem>(AllCommands().PluginActionList)).get();
  // Without a procedure the click hook stays unset. The plug-in is given the item that was
  // clicked, so one procedure can serve several items.
  if (procedure) item->OnClick = [procedure](TMenuItem& clicked) { CallBack(procedure, &clicked); };
  parent.Insert(std::max(index, -1), *item);
  RunningProgram().MenuChanged();
  return item;
}

TMenuItem* Append(TMenuItem& parent, MenuItemProc procedure) {
  // The index -1 is never above the number of items, so the range check in Insert cannot fail
  // here.
  return Insert(parent, procedure, -1);
}

void DestroyItem(TMenuItem& item) {
  // The item is looked for among those that Insert made. Any other menu item gives false and an
  // error, and the menu change is then not announced.
  if (!DestroySubMenu(Items(), item))
    throw Exception(FromUnicode(u"このメニューは、プラグインが作成したものではありません。"));
  RunningProgram().MenuChanged();
}

}  // namespace

// Pairs each published name with the function above that carries it out. ONE is the macro applied
// to each pair. A template argument list with a comma in it would be split into two macro
// arguments, so the entries here have one template argument each.
#define ACTION_NAMES(ONE)                                                                 \
  ONE(ActionCreate, Create)                                                               \
  ONE(ActionDestroy, Destroy)                                                             \
  ONE(ActionEntryCaption, SetCaption)                                                     \
  ONE(ActionGetHint, GetHint)                                                             \
  ONE(ActionSetHint, SetHint)                                                             \
  ONE(ActionGetChecked, Is<&TAction::Checked>)                                            \
  ONE(ActionSetChecked, Set<&TAction::SetChecked>)                                        \
  ONE(ActionGetVisible, Is<&TAction::Visible>)                                            \
  ONE(ActionSetVisible, Set<&TAction::SetVisible>)                                        \
  ONE(ActionGetEnabled, Is<&TAction::Enabled>)                                            \
  ONE(ActionSetEnabled, Set<&TAction::SetEnabled>)                                        \
  ONE(ActionEntryMenuIcon, SetIcon)                                                       \
  ONE(ActionEntryShortCut, SetKeys)                                                       \
  ONE(ActionEntryUpdateProc, SetUpdateProc)                                               \
  ONE(ActionEntryExecuteProc, SetProc<&TPluginAction::ExecuteProc>)                       \
  ONE(ActionEntryEditorMenuRegisterProc, SetProc<&TPluginAction::EditorMenuRegisterProc>) \
  ONE(ActionEntryMainMenuRegisterProc, SetProc<&TPluginAction::MainMenuRegisterProc>)     \
  ONE(ActionUpdate, Update)                                                               \
  ONE(ActionExecute, Execute)                                                             \
  ONE(ActionMakeToolBarDropdown, MakeDropdown)                                            \
  ONE(SubMenuCreate, Append)                                                              \
  ONE(SubMenuCreateInsert, Insert)                                                        \
  ONE(SubMenuDestroy, DestroyItem)

ACTION_NAMES(PLUGIN_FUNCTION)

void KeepPluginActions() {}

// UnloadPlugins calls this before it lets go of the plug-ins, so that no item is left whose click
// procedure lies in code that is gone.
void DropPluginItems() {
  Items().clear();
}

}  // namespace vexlor
