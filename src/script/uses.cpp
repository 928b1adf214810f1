#include "script/uses.h"

#include <algorithm>

#include "script/check.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

void TUses::Entry(TInterpreter* Target) {
  SCRIPT_ASSERT("TUses::Entry", Target->DupSource() == NULL);
  if (Target == owner_ || std::find(units_.begin(), units_.end(), Target) != units_.end()) return;
  units_.push_back(Target);
}

TInterpreter* TUses::Use(const std::string& name) {
  for (TInterpreter* unit : units_)
    if (unit->GetUnitName() == name) return unit;
  if (HasUnresolved(name)) return nullptr;
  if (TCentralInterpretativeLayer* layer = owner_->GetLayer()) {
    for (TInterpreter* unit : layer->Units()) {
      if (unit->GetUnitName() != name) continue;
      Entry(unit);
      return unit;
    }
  }
  unresolved_.push_back(name);
  return nullptr;
}

bool TUses::HasUnit(std::string_view name) const {
  return std::any_of(units_.begin(), units_.end(), [&](TInterpreter* unit) { return unit->GetUnitName() == name; });
}

bool TUses::HasUnresolved(std::string_view name) const {
  return std::find(unresolved_.begin(), unresolved_.end(), name) != unresolved_.end();
}

void TUses::Clear() {
  references.clear();
  units_.clear();
  unresolved_.clear();
}

void TUses::Forget(const TInterpreter* unit, const std::string& name) {
  const auto found = std::find(units_.begin(), units_.end(), unit);
  if (found == units_.end()) return;
  units_.erase(found);
  unresolved_.push_back(name);
}

// Asks each used unit in order. `found` notes what it gives.
template <class T>
static T* SearchUnits(const TUses* uses, VisitedUses& visited,
                      T* (TInterpreter::*search)(std::string_view, bool, VisitedUses&), std::string_view name) {
  if (!visited.insert(uses).second) return nullptr;
  for (TInterpreter* unit : uses->Units())
    if (T* found = (unit->*search)(name, true, visited)) return found;
  return nullptr;
}

TPoolVariable* TUses::SearchVariable(std::string_view name, VisitedUses& visited) {
  TPoolVariable* found = SearchUnits(this, visited, &TInterpreter::SearchGlobalPoolVariable, name);
  if (found) EntryVariable(found);
  return found;
}

TEntriedFunc* TUses::SearchFunction(std::string_view name, VisitedUses& visited) {
  TEntriedFunc* found = SearchUnits(this, visited, &TInterpreter::SearchGlobalFunc, name);
  if (found) EntryFunc(found);
  return found;
}

TEntriedFunc* TUses::SearchFuncDef(std::string_view name, VisitedUses& visited) {
  return SearchUnits(this, visited, &TInterpreter::SearchGlobalFuncDef, name);
}

TEntriedDllFunc* TUses::SearchDllFunction(std::string_view name, VisitedUses& visited) {
  TEntriedDllFunc* found = SearchUnits(this, visited, &TInterpreter::SearchGlobalDllFunc, name);
  if (found) EntryDllFunc(found);
  return found;
}

TEntriedProperty* TUses::SearchProperty(std::string_view name, VisitedUses& visited) {
  TEntriedProperty* found = SearchUnits(this, visited, &TInterpreter::SearchGlobalProperty, name);
  if (found) EntryProperty(found);
  return found;
}

int TUses::PlaceIn(TInterpreter& unit, const Operand& object) {
  if (object.Type == TYPE_VARIABLE) return unit.IndexOfPoolVariable(object.Variable);
  if (object.Type != TYPE_FUNC || !object.Func->isVirtual) return -1;
  VisitedUses visited;
  const TPoolVariable* holder = unit.SearchPoolVariable(object.Func->name, false, visited);
  return holder ? unit.IndexOfPoolVariable(holder) : -1;
}

void TUses::Note(const Operand& object, std::string name, TInterpreter* unit) {
  // Searches go on through the lists of other units, whose code doesn't refer to what is found.
  if (!object.Object || !owner_->GetLayer() || owner_->GetLayer()->compilingUnit != owner_) return;
  Reference reference{object, std::move(name)};
  if (unit) {
    reference.unit = unit->GetUnitName();
    reference.place = PlaceIn(*unit, object);
  }
  references[object.Object] = std::move(reference);
}

void TUses::EntryVariable(TPoolVariable* variable, TInterpreter* unit) {
  Note(variable, variable->name, unit);
}

void TUses::EntryFunc(TEntriedFunc* function, TInterpreter* unit) {
  Note(function, function->name, unit);
}

void TUses::EntryDllFunc(TEntriedDllFunc* function, TInterpreter* unit) {
  Note(function, function->name, unit);
}

void TUses::EntryProperty(TEntriedProperty* property, TInterpreter* unit) {
  const auto note = [&](const Operand& accessor, const char* prefix) {
    if (accessor.Type == TYPE_VARIABLE || accessor.Type == TYPE_DLLFUNC || accessor.Type == TYPE_FUNC)
      Note(accessor, prefix + property->name, unit ? property->unit : nullptr);
  };
  note(*property->read, "@r:");
  note(*property->write, "@w:");
}

}  // namespace vexlor::SessionInterpreter
