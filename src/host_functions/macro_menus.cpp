#include "controls/menu_images.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/undo.h"
#include "files/files.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "picking/message_window.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"
#include "workbench/workbench.h"

// Menu items of macros.
namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

using Text = std::string_view;

int32_t currentItem = 0;  // the one that was chosen last

// No item stands for the macro's own.
TMenuItem& Chosen(Layer& layer, TMenuItem* item, const char* function) {
  if (item) {
    // It may stand in the menu bar, which shows it otherwise then.
    if (RunningProgram().workbench) RunningProgram().workbench->menus.MainMenuChanged();
    return *item;
  }
  MacroEntry& entry = EntryOf(layer);
  if (!entry.Action)
    throw Exception(FromUnicode(u"存在しないメニューに対して、予約済み関数 ") + function +
                    FromUnicode(u"() の実体をコールすることはできません。"));
  return entry.Item;
}

// An item that a macro makes. Its hot key is a command without a name.
class SubMenuItem : public TMenuItem {
 public:
  explicit SubMenuItem(TActionList& commands) : TMenuItem(QStringLiteral("")), commands_(commands) {}
  ~SubMenuItem() override {
    if (key_) commands_.Remove(key_);
  }
  void SetKey(TShortCut shortCut) {
    if (!key_) {
      key_ = &commands_.Add(std::make_unique<TAction>());
      key_->OnUpdate = [this](TAction& action) { action.SetEnabled(!Action() && Enabled() && Visible()); };
      key_->OnExecute = [this] { Click(); };
    }
    key_->SetShortCut(shortCut);
  }

 private:
  TActionList& commands_;
  QPointer<TAction> key_;
};

TMenuItem* Create(Layer& layer, TMenuItem& parent, Text text, int32_t index) {
  const std::string label(text);
  TInterpreter& unit = *layer.currentInterpreter;
  CheckLabel(unit, label);
  if (index > static_cast<int32_t>(parent.Items().size()))
    throw Exception(FromUnicode(u"メニューの位置が範囲を超えています。"));
  TMenuItem* const item =
      EntryOf(layer)
          .SubMenus
          .emplace_back(std::make_unique<SubMenuItem>(Needed(RunningProgram().workbench).commands.MacroActionList))
          .get();
  const auto number = static_cast<int32_t>(Handles().Add(item));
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
  MacroEntry& entry = EntryOf(layer);
  if (std::ranges::count(entry.SubMenus, item, &std::unique_ptr<TMenuItem>::get) == 0)
    throw Exception(
        FromUnicode(u"サブメニューが見つからない。(ヒント： サブメニューの破棄は、"
                    u"作成したユニット内部で行う必要があります。)"));
  entry.DestroySubMenu(*item);
  if (RunningProgram().workbench) RunningProgram().workbench->menus.MainMenuChanged();
}

void HookMenuTag(TMenuItem* item, Text tag) {
  if (!item) return;
  const Workbench& workbench = Needed(RunningProgram().workbench);
  workbench.menus.UnhookSubMenu(*item);
  item->SetAction(tag.empty() ? nullptr : workbench.commands.FindMenuTag(tag));
  // From now on it is the command's: its text, and what a click does.
  if (item->Action()) {
    item->SetCaption({});
    item->OnClick = {};
  }
  workbench.menus.HookSubMenu(*item);
}

}  // namespace

void RunForMenuItem(TInterpreter& unit, std::string_view label, TMenuItem& item) {
  const int32_t before = std::exchange(currentItem, static_cast<int32_t>(Handles().Add(&item)));
  const auto done = qScopeGuard([=] { currentItem = before; });
  unit.ExecuteCodeAt(label);
}

void RunAsCommand(TInterpreter& unit, std::string_view label) {
  std::unique_ptr<UndoStep> step;
  TMDIChildWrapper* const document =
      RunningProgram().documents ? RunningProgram().documents->CurrentDocument() : nullptr;
  if (document && document->Window())
    step = std::make_unique<UndoStep>(document->Window()->ActiveEditor()->ScreenStrings());
  MessageWindow* const messages = RunningProgram().messages;
  if (messages) messages->Live.OnNext = [messages] { messages->BeginRun(); };
  const auto done = qScopeGuard([messages] {
    if (messages) messages->Live.OnNext = nullptr;
  });
  unit.ExecuteCodeAt(label);
}

#define CHOSEN(name) Chosen(layer, item, name)

void AddMacroMenus() {
  Script("SubMenuCreate",
         [](Layer& layer, TMenuItem* item, Text label) { return Create(layer, CHOSEN("SubMenuCreate"), label, -1); });
  Script("SubMenuCreateInsert", [](Layer& layer, TMenuItem* item, Text label, int32_t index) {
    return Create(layer, CHOSEN("SubMenuCreateInsert"), label, index);
  });
  Script<Destroy>("SubMenuDestroy");
  Script<HookMenuTag>("SubMenuHookMenuTag");
  Script("SubMenuEntryCaption", [](Layer& layer, TMenuItem* item, Text caption) {
    CHOSEN("SubMenuEntryCaption").SetCaption(ToUnicode(caption));
  });
  Script("SubMenuEntryMenuIcon", [](Layer& layer, TMenuItem* item, int32_t index) {
    CHOSEN("SubMenuEntryMenuIcon").SetImageIndex(std::max(index, -1));
  });
  Script("SubMenuEntryShortCut", [](Layer& layer, TMenuItem* item, Text keys) {
    TMenuItem& chosen = CHOSEN("SubMenuEntryShortCut");
    chosen.SetShortCut(TextToShortCut(keys));
    if (auto* const made = dynamic_cast<SubMenuItem*>(&chosen)) made->SetKey(TextToShortCut(keys));
  });
  Script("SubMenuGetEnabled", [](Layer& layer, TMenuItem* item) { return CHOSEN("SubMenuGetEnabled").Enabled(); });
  Script("SubMenuSetEnabled",
         [](Layer& layer, TMenuItem* item, bool on) { CHOSEN("SubMenuSetEnabled").SetEnabled(on); });
  Script("SubMenuGetVisible", [](Layer& layer, TMenuItem* item) { return CHOSEN("SubMenuGetVisible").Visible(); });
  Script("SubMenuSetVisible",
         [](Layer& layer, TMenuItem* item, bool on) { CHOSEN("SubMenuSetVisible").SetVisible(on); });
  Script("SubMenuGetChecked", [](Layer& layer, TMenuItem* item) { return CHOSEN("SubMenuGetChecked").Checked(); });
  Script("SubMenuSetChecked",
         [](Layer& layer, TMenuItem* item, bool on) { CHOSEN("SubMenuSetChecked").SetChecked(on); });
  Script("SubMenuGetHint", [](Layer& layer, TMenuItem* item) { return FromUnicode(CHOSEN("SubMenuGetHint").Hint()); });
  Script("SubMenuSetHint",
         [](Layer& layer, TMenuItem* item, Text hint) { CHOSEN("SubMenuSetHint").SetHint(ToUnicode(hint)); });
  Script("SubMenuGetTag",
         [](Layer& layer, TMenuItem* item) { return static_cast<int32_t>(CHOSEN("SubMenuGetTag").Tag); });
  Script("SubMenuSetTag", [](Layer& layer, TMenuItem* item, int32_t tag) { CHOSEN("SubMenuSetTag").Tag = tag; });
  // Menus of the program, to put items into.
  Script("MainMenuGetHandle", [](int32_t index) {
    TMenuItem& menu = Needed(RunningProgram().workbench).menus.MainMenu1;
    if (index >= static_cast<int32_t>(menu.Items().size()))
      throw Exception(FromUnicode(u"メニューの位置が範囲を超えています。"));
    return index < 0 ? &menu : menu.Items()[index];
  });
  Script("MainMenuClear", [](int32_t index) { Needed(RunningProgram().workbench).menus.MainMenuClear(index); });
  Script("EditorMenuGetHandle", [] { return &Needed(RunningProgram().workbench).menus.EditorPopupMenu; });
  Script("EditorMenuClear", [] { Needed(RunningProgram().workbench).menus.EditorMenuClear(); });
  Script("SubMenuGetCallbackHandle", [] { return currentItem; });
  Script("LoadMenuIcon", [](Layer& layer, Text file) {
    return int32_t{EntryOf(layer).Icons.emplace_back(MenuImages::Get().LoadMenuIcon(std::string(file)))};
  });
}

}  // namespace vexlor
