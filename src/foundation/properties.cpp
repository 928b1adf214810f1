/*
 * Copies, walks and reports the values of objects that publish properties. Assign checks that both
 * tables match, then copies property by property; collections instead rebuild their items from the
 * other's. Changes end in Changed, which stays quiet while an update is open, so a successful
 * assignment is reported once, by the outermost EndUpdate.
 */
#include "foundation/properties.h"

#include <typeinfo>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

void RaiseAssignError() {
  throw EConvertError(FromUnicode(u"種類の異なる設定は代入できません"));
}

void TextProperty::SetValue(const PropertyValue& value) {
  auto text = std::get_if<std::string>(&value);
  if (!text) RaiseAssignError();
  set_(*text);
}

void TPersistent::Assign(const TPersistent& source) {
  // The exact type must match too, because Copy casts the other property to its own type without
  // checking. The whole table is compared before the first copy, so a mismatch here changes
  // nothing.
  auto same = [](const PropertyBase* a, const PropertyBase* b) {
    return typeid(*a) == typeid(*b) && std::string_view(a->Name()) == b->Name();
  };
  if (!std::equal(properties_.begin(), properties_.end(), source.properties_.begin(), source.properties_.end(), same)) {
    RaiseAssignError();
  }
  for (size_t i = 0; i < properties_.size(); ++i) properties_[i]->Copy(*source.properties_[i]);
}

void EnumProperties(TPersistent& object, const std::function<void(TPersistent&, PropertyBase&)>& visit) {
  std::vector<PropertyBase*> sorted = object.Properties();
  // Names that differ only in case keep the order of their declaration.
  std::stable_sort(sorted.begin(), sorted.end(),
                   [](const PropertyBase* a, const PropertyBase* b) { return qstricmp(a->Name(), b->Name()) < 0; });
  for (PropertyBase* property : sorted) {
    visit(object, *property);
    PropertyValue value = property->Value();
    auto inner = std::get_if<TPersistent*>(&value);
    if (!inner || !*inner) continue;
    EnumProperties(**inner, visit);
    for (TPersistent* item : (*inner)->Items()) EnumProperties(*item, visit);
  }
}

void TNotifyPersistent::Changed() {
  if (!Updating() && OnChange) OnChange(this);
}

void TNotifyPersistent::Assign(const TPersistent& source) {
  if (&source == this) return;
  BeginUpdate();
  try {
    TPersistent::Assign(source);
  } catch (...) {
    // Lowers the count without EndUpdate, so a failed copy isn't reported here.
    --updateCount_;
    throw;
  }
  EndUpdate();
}

std::vector<TPersistent*> TNotifyCollection::Items() const {
  std::vector<TPersistent*> items;
  for (auto& item : items_) items.push_back(item.get());
  return items;
}

TPersistent* TNotifyCollection::ItemAt(int index) const {
  if (index < 0 || index >= Count()) throw EListError(FromUnicode(u"リストのインデックスが範囲を超えています"));
  return items_[index].get();
}

TPersistent* TNotifyCollection::Add() {
  items_.push_back(CreateItem());
  TPersistent* item = items_.back().get();
  Changed();
  return item;
}

void TNotifyCollection::Delete(int index) {
  ItemAt(index);
  items_.erase(items_.begin() + index);
  Changed();
}

void TNotifyCollection::Clear() {
  if (items_.empty()) return;
  items_.clear();
  Changed();
}

void TNotifyCollection::Assign(const TPersistent& source) {
  auto other = dynamic_cast<const TNotifyCollection*>(&source);
  if (!other) RaiseAssignError();
  // Without this, Clear would empty the source before its items are copied.
  if (other == this) return;
  BeginUpdate();
  try {
    Clear();
    for (auto& item : other->items_) Add()->Assign(*item);
  } catch (...) {
    EndUpdate();  // what was copied before a full list refused more stays
    throw;
  }
  EndUpdate();
}

void TNotifyEventList::Remove(const void* listener) {
  auto last = std::find_if(events_.rbegin(), events_.rend(), [&](auto& entry) { return entry.first == listener; });
  // A reverse iterator's base() lies one place further on, so next() is needed to reach the entry
  // itself: with listeners A, B, A, removing A erases index 2.
  if (last != events_.rend()) events_.erase(std::next(last).base());
}

// An event removed during the round is still called from the copy; one added waits for the next
// round.
void TNotifyEventList::Changed() {
  if (Updating()) return;
  auto events = events_;  // a listener may come or go while it is told
  for (auto& [listener, event] : events) event(owner_);
}

}  // namespace vexlor
