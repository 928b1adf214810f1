/*
 * Runs named commands and the menus that offer them. A TActionList owns its actions, and Bind
 * gives an action its behaviour; Execute and Call first go through Update, so the enabled state is
 * fresh when it is tested. Menu items form a tree and pass shortcut and check mark on to their
 * action if they have one.
 */
#include "platform/actions.h"

#include <algorithm>

#include "platform/errors.h"

namespace vexlor {

// Returns whether OnUpdate ran. Without it, an action is enabled exactly when it has something to
// execute.
bool TAction::Update() {
  if (OnUpdate) {
    OnUpdate(*this);
    return true;
  }
  SetEnabled(static_cast<bool>(OnExecute));
  return false;
}

bool TAction::Execute() {
  // The update function may destroy this action, so it is watched before any member is read again.
  QPointer<TAction> self = this;
  Update();
  if (!self || !enabled_ || !OnExecute) return false;
  // A command may free itself, as one that reloads the scripts does.
  auto execute = OnExecute;
  execute();
  return true;
}

bool TAction::Call() {
  if (!OnCall) return Execute();
  const QPointer<TAction> self = this;
  Update();
  if (!self || !enabled_) return false;
  auto call = OnCall;
  return call();
}

TAction::TAction(std::string name, QObject* owner) : QObject(owner), name_(std::move(name)) {}

TAction& TActionList::Add(std::unique_ptr<TAction> action) {
  actions_.push_back(std::move(action));
  return *actions_.back();
}

void TActionList::Remove(const TAction* action) {
  std::erase_if(actions_, [&](const auto& each) { return each.get() == action; });
}

TAction* TActionList::Find(std::string_view name) const {
  auto found = std::ranges::find_if(actions_, [&](const auto& each) { return each->Name() == name; });
  return found == actions_.end() ? nullptr : found->get();
}

// The action must have been added before, or this throws. Both functions are replaced, and an
// empty update brings back the default in TAction::Update.
TAction& TActionList::Bind(std::string_view name, std::function<void()> execute, std::function<void(TAction&)> update) {
  TAction* action = Find(name);
  if (!action) throw Exception("No command is named " + std::string(name));
  action->OnExecute = std::move(execute);
  action->OnUpdate = std::move(update);
  return *action;
}

void TAction::SetDropDownMenu(TMenuItem* menu, bool menuOnly) {
  dropDownMenu_ = menu ? menu->Watch() : std::weak_ptr<TMenuItem>();
  menuOnly_ = menuOnly;
  Q_EMIT Changed();
}

TMenuItem::~TMenuItem() {
  Clear();
  // Unlinks itself, so the parent keeps no pointer to a destroyed item.
  if (parent_) std::erase(parent_->items_, this);
}

void TMenuItem::SetShortCut(TShortCut shortCut) {
  if (action_)
    action_->SetShortCut(shortCut);
  else
    shortCut_ = shortCut;
}

void TMenuItem::SetChecked(bool on) {
  if (action_)
    action_->SetChecked(on);
  else
    checked_ = on;
}

int TMenuItem::IndexOf(const TMenuItem* item) const {
  auto found = std::ranges::find(items_, item);
  return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
}

TMenuItem& TMenuItem::Insert(int index, std::unique_ptr<TMenuItem> item) {
  // Released only after attaching, so the item is still freed if the insertion throws.
  Attach(index, *item, true);
  return *item.release();
}

void TMenuItem::Insert(int index, TMenuItem& item) {
  Attach(index, item, false);
}

// A negative index appends. The index counts after the item has left its old parent: moving A to 2
// in A, B, C gives B, C, A.
void TMenuItem::Attach(int index, TMenuItem& item, bool owned) {
  if (item.parent_) std::erase(item.parent_->items_, &item);
  items_.insert(index < 0 ? items_.end() : items_.begin() + index, &item);
  item.parent_ = this;
  item.ownedByParent_ = owned;
}

void TMenuItem::Delete(int index) {
  TMenuItem* item = items_[index];
  items_.erase(items_.begin() + index);
  // Cleared first, so the destructor does not search the parent again. Items the parent does not
  // own are only detached.
  item->parent_ = nullptr;
  if (item->ownedByParent_) delete item;
}

void TMenuItem::Clear() {
  while (!items_.empty()) Delete(static_cast<int>(items_.size()) - 1);
}

void TMenuItem::Prepare() {
  if (OnPopup) OnPopup(*this);
  // Scripts may change the menu while they update their commands.
  std::vector<QPointer<TAction>> actions;
  for (const TMenuItem* item : items_) actions.emplace_back(item->Action());
  for (const auto& action : actions)
    if (action) action->Update();
}

// OnClick takes precedence over the action. It is copied because the handler may destroy this
// item.
bool TMenuItem::Click() {
  if (OnClick) {
    auto click = OnClick;
    click(*this);
    return true;
  }
  return action_ && action_->Execute();
}

}  // namespace vexlor
