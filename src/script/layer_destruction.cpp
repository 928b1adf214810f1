// How units end: each one's last section runs before the units that it builds on are gone, and objects that hold each
// other are cut apart.

#include <algorithm>

#include "script/check.h"
#include "script/host.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

using UnitSet = std::set<TInterpreter*>;

// The object that an ordinary variable holds when it belongs to one of the units.
static bool HoldsInstanceOf(const TPoolVariable* variable, const UnitSet& units, std::vector<TInterpreter*>* found) {
  if (!variable || variable->flags & (VARIABLE_READONLY | VARIABLE_FUNC)) return false;
  const auto test = [&](TInterpreter* object) {
    if (!object || !object->IsInstance() || !units.count(object->OriginalSource())) return false;
    if (found) found->push_back(object);
    return true;
  };
  if (variable->value.IsInterpreter()) return test(variable->value.Interpreter);
  if (variable->value.Type != TYPE_INTERPRETERARRAY) return false;
  bool any = false;
  for (const InterpreterRef& element : variable->value.Interpreters->items) any |= test(element.get());
  return any;
}

void TCentralInterpretativeLayer::DestroyInterpreters(const UnitSet& doomed) {
  std::vector<TInterpreter*> list;
  std::copy_if(units_.begin(), units_.end(), std::back_inserter(list),
               [&](TInterpreter* unit) { return doomed.count(unit) != 0; });
  if (list.empty()) return;
  YYSortFor2PassOrder(&list, false);

  for (size_t i = list.size(); i-- > 0;) list[i]->owned = false;
  for (size_t i = list.size(); i-- > 0;) list[i]->Release();
  std::vector<TInterpreter*> ended;
  for (size_t i = list.size(); i-- > 0;) {
    TInterpreter* unit = list[i];
    if (unit->RefCount() > 0) continue;
    unit->ReleaseReferences();
    unit->BeforeDestruction();
    ended.push_back(unit);
    list.erase(list.begin() + i);
    i = list.size();  // others may have lost their last holder
  }
  for (TInterpreter* unit : ended) delete unit;

  // Whatever is left is held by objects.
  UnitSet remaining(list.begin(), list.end());
  for (TInterpreter* unit : remaining) unit->owned = true;
  if (!remaining.empty()) CutApart(remaining);
}

void TCentralInterpretativeLayer::CutApart(UnitSet& remaining) {
  bool forced = false;
  const bool wasBusy = std::exchange(busy, true);
  // An object or unit may die at any of these steps: take stock anew after each.
  const auto alive = [&] {
    std::erase_if(remaining, [&](TInterpreter* unit) { return !std::count(units_.begin(), units_.end(), unit); });
  };
  const auto heldByUnits = [&] {
    std::vector<TInterpreter*> held;
    for (TInterpreter* unit : units_)
      for (size_t i = 2; i < unit->FVariablesVector.size(); ++i)
        HoldsInstanceOf(unit->FVariablesVector[i].get(), remaining, &held);
    return UnitSet(held.begin(), held.end());
  };
  const auto cut = [&](TInterpreter* holder) {
    bool any = false;
    holder->AddRef();
    for (size_t i = 2; i < holder->FVariablesVector.size(); ++i) {
      if (!HoldsInstanceOf(holder->FVariablesVector[i].get(), remaining, nullptr)) continue;
      holder->SetPoolVariableNil(static_cast<int>(i), true);
      any = true;
    }
    holder->Release();
    forced |= any;
    return any;
  };

  // Objects that nothing but each other holds.
  for (bool again = true; again;) {
    again = false;
    const UnitSet held = heldByUnits();
    for (TInterpreter* object = lastInstance_; object; object = object->previous_) {
      if (!object->IsInstance() || held.count(object) || !remaining.count(object->OriginalSource())) continue;
      // It may be gone with what it held.
      if ((again = cut(object))) break;
    }
    alive();
  }
  // Units whose variables hold objects of units that end with them. Others may still be running.
  for (bool again = true; again;) {
    again = false;
    const std::vector<TInterpreter*> units(remaining.rbegin(), remaining.rend());
    for (TInterpreter* unit : units) {
      if (!remaining.count(unit) || !(unit->state & (UNIT_OBJECTIFIED | UNIT_NOT_RUNNABLE))) continue;
      again |= cut(unit);
      alive();
    }
  }
  busy = wasBusy;
  if (forced) Host().Sound(ScriptHost::Beep::Warning);
}

void TCentralInterpretativeLayer::DestroyAll() {
  try {
    DestroyInterpreters(UnitSet(units_.begin(), units_.end()));
  } catch (const Exception&) {
    Host().Sound(ScriptHost::Beep::Error);
  }
  if (!units_.empty() || firstInstance_) {
    const bool wasBusy = std::exchange(busy, true);
    std::vector<TInterpreter*> rest = units_;
    for (TInterpreter* object = firstInstance_; object; object = object->next_) rest.push_back(object);
    for (TInterpreter* unit : rest) unit->AddRef();
    for (size_t i = rest.size(); i-- > 0;) rest[i]->ReleaseReferences();
    // What someone outside still holds lives on without a layer until he lets go.
    for (size_t i = rest.size(); i-- > 0;) {
      if (rest[i]->RefCount() > 1) rest[i]->SetLayer(nullptr);
      rest[i]->Release();
    }
    busy = wasBusy;
    Host().Sound(ScriptHost::Beep::Error);
  }
  unitsById_.clear();
  freeUnitIds_.clear();
  functions_.clear();
  freeFuncIds_.clear();
  rememberedIds_.clear();
}

}  // namespace vexlor::SessionInterpreter
