#pragma once

#include <QPointer>
#include <memory>
#include <vector>

#include "platform/actions.h"
#include "platform/handles.h"
#include "platform/known_by_number.h"
#include "platform/timer.h"
#include "script/unit.h"

namespace vexlor {

class TProgressor;

// Runs a label of its unit, one run at a time: a tick that comes meanwhile is left out.
class MacroTimer : public KnownByNumber {
 public:
  MacroTimer(SessionInterpreter::TInterpreter& unit, const std::string& label, int interval, bool isSubTimer);
  Timer Clock;
};

// An item that a macro or a plug-in makes. Its hot key is a command without a name.
class SubMenuItem : public TMenuItem {
 public:
  explicit SubMenuItem(TActionList& commands) : TMenuItem(u""_s), commands_(commands) {}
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
  const TAction* KeyAction() const override { return Action() ? Action() : key_.data(); }

 private:
  TActionList& commands_;
  QPointer<TAction> key_;
};

// Frees one of the items with those below it, whose keys would go on working. False when it isn't among them.
bool DestroySubMenu(std::vector<std::unique_ptr<TMenuItem>>& items, TMenuItem& item);

// What a macro has in the window: its command and place in the menu, and the menu items and timers that it makes. All
// of it goes with the macro.
class MacroEntry : public SessionInterpreter::TUnitAttachment {
 public:
  // Without a list the unit has no command, as objects and scripts that run at once.
  explicit MacroEntry(TActionList* list = nullptr)
      : Action(list ? &list->Add(std::make_unique<TAction>()) : nullptr), Item(Action.data()), list_(list) {}
  ~MacroEntry() override;

  void Reset() override;
  void DropTimer() override { UnitTimer.reset(); }
  // For a unit that only helps others.
  void DropCommand();

  const QPointer<TAction> Action;  // null without a command
  TMenuItem Item;

  std::string UnknownKey;                   // a hot key that it asks for, but that no key has as its name
  std::unique_ptr<TMenuItem> DropDownMenu;  // of the command's button
  std::unique_ptr<MacroTimer> UnitTimer;
  std::vector<std::unique_ptr<MacroTimer>> SubTimers;
  std::vector<std::unique_ptr<TMenuItem>> SubMenus;
  std::vector<int> Icons;  // those that it loaded
  std::vector<QPointer<TProgressor>> Windows;
  // Whether the label that looks after the command's state has never failed.
  const std::shared_ptr<bool> UpdateWorks = std::make_shared<bool>(true);

 private:
  TActionList* const list_;
};

// Of the unit whose code calls.
MacroEntry& EntryOf(SessionInterpreter::TCentralInterpretativeLayer& layer);

// The command that the unit's code shapes. Objects have none of their own: they are told so by the function's name.
// Where there is no command, what is asked for changes nothing.
TAction& ActionOf(SessionInterpreter::TCentralInterpretativeLayer& layer, const char* function);

// Settings name commands by it. An empty one is none. Throws for one that they can't store.
void CheckMenuTag(const std::string& tag);

// An empty label stands for none; one that is missing is an error.
void CheckLabel(SessionInterpreter::TInterpreter& unit, const std::string& label);

// Runs a label that the user has chosen: what it does to the text is one command to undo.
void RunAsCommand(SessionInterpreter::TInterpreter& unit, std::string_view label);

// Runs a label that looks after a menu item; the unit finds it as the item that was chosen last.
void RunForMenuItem(SessionInterpreter::TInterpreter& unit, std::string_view label, TMenuItem& item);

}  // namespace vexlor
