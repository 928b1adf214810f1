/*
 * Keeps the register of one layer: its units, the objects made from them, and the names and
 * variables that the compiler shares. Units stand in units_ and also at their number in
 * unitsById_, while objects form a linked list and get no number here. Enter and Leave keep both
 * in step and hand the numbers of departed units on to new ones. Clear empties everything, but
 * leaves the stack alone while a run is still using it.
 */
#include "script/layer.h"

#include <algorithm>

#include "platform/paths.h"
#include "platform/text.h"
#include "script/check.h"
#include "script/host.h"
#include "script/native.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

TCentralInterpretativeLayer::TCentralInterpretativeLayer() : dllEntries_(std::make_unique<TDllEntryManager>()) {
  ReserveStack();
}

TCentralInterpretativeLayer::~TCentralInterpretativeLayer() {
  // Units end in here while the stack still exists; their last sections may need it.
  Clear();
  FreeStack();
}

void TCentralInterpretativeLayer::Clear() {
  ClearTemplateRequests();
  // Called from a script, it ends the script, whose run still has its values on the stack.
  if (runDepth > 0) {
    stop = true;
  } else {
    ClearStack();
  }
  DestroyAll();
  sharedVariables_.clear();
  compileVariables_.clear();
  dllEntries_->Clear();
  // Taken out first, so a closing function may change openedByScripts without upsetting the loop.
  const auto opened = std::move(openedByScripts);
  openedByScripts.clear();
  for (const auto& [handle, close] : opened) close();
}

void TCentralInterpretativeLayer::Enter(TInterpreter* unit) {
  if (unit->instance_) {
    unit->previous_ = lastInstance_;
    unit->next_ = nullptr;
    (lastInstance_ ? lastInstance_->next_ : firstInstance_) = unit;
    lastInstance_ = unit;
    return;
  }
  ++changes;
  if (freeUnitIds_.empty()) {
    unit->unitId = static_cast<int>(unitsById_.size());
    unitsById_.push_back(unit);
  } else {
    // The number freed longest ago goes out first: after units 2 and 0 left in that order, the
    // next gets 2.
    unit->unitId = freeUnitIds_.front();
    freeUnitIds_.pop_front();
    unitsById_[unit->unitId] = unit;
  }
  units_.push_back(unit);
}

void TCentralInterpretativeLayer::Leave(TInterpreter* unit) {
  if (unit->instance_) {
    (unit->previous_ ? unit->previous_->next_ : firstInstance_) = unit->next_;
    (unit->next_ ? unit->next_->previous_ : lastInstance_) = unit->previous_;
    return;
  }
  ++changes;
  std::erase(units_, unit);
  if (const auto ids = rememberedIds_.extract(unit))
    for (const auto& [name, id] : ids.mapped()) freeFuncIds_.push_back(id);
  // The place stays, empty, so the other units keep their numbers and a lookup by this one gives
  // null.
  unitsById_[unit->unitId] = nullptr;
  freeUnitIds_.push_back(unit->unitId);
  // Units that build on it can't run any more.
  for (TInterpreter* other : units_) {
    if (TPackages* packages = other->GetPackages())
      for (TUses* uses : {&packages->global.uses, &packages->local.uses, &packages->inlineUses})
        uses->Forget(unit, unit->GetUnitName());
    if (other->FInheritance != unit) continue;
    // Only direct heirs lose their base; one further down still points at its own, which is no
    // longer resolved.
    other->FInheritance = nullptr;
    other->state &= ~UNIT_RESOLVED;
  }
}

TInterpreter* TCentralInterpretativeLayer::NewInterpreter() {
  return new TInterpreter(this, false);
}

TInterpreter* TCentralInterpretativeLayer::SearchInterpreter(std::string_view name) const {
  for (TInterpreter* unit : units_)
    if (unit->GetUnitName() == name) return unit;
  for (TInterpreter* object = firstInstance_; object; object = object->next_)
    if (object->GetUnitName() == name) return object;
  return nullptr;
}

void TCentralInterpretativeLayer::SortInterpreters() {
  const auto place = [](TInterpreter* unit) {
    return std::pair(AnsiLowerCase(ExtractFilePath(unit->GetFileName())), AnsiLowerCase(unit->GetFileName()));
  };
  // The folder counts before the file name, so x/z comes before x/a/b. Units from the same file
  // keep their order, and nobody's number changes.
  std::stable_sort(units_.begin(), units_.end(), [&](TInterpreter* a, TInterpreter* b) { return place(a) < place(b); });
}

void TCentralInterpretativeLayer::InitializeAll() {
  ++changes;
  // By index: a section may make further units. One that fails doesn't keep the others from theirs.
  for (size_t i = 0; i < units_.size(); ++i) {
    if (units_[i]->state & UNIT_OBJECTIFIED) continue;
    try {
      units_[i]->Initialize();
    } catch (const Exception& error) {
      Host().ShowException(error.Message());
    }
  }
}

void TCentralInterpretativeLayer::RefreshDuplicates() {
  ++changes;
  // All objects are held before the first is refreshed, so that none in the list can vanish
  // meanwhile. One may still stop being an instance, hence the second question below.
  std::vector<TInterpreter*> objects;
  for (TInterpreter* object = firstInstance_; object; object = object->next_) {
    if (!object->IsInstance() || object->life & LIFE_DESTRUCT_DUE) continue;
    object->AddRef();
    objects.push_back(object);
  }
  for (TInterpreter* object : objects) {
    if (object->IsInstance()) object->DuplicateFrom(object->DupSource());
    object->Release();
  }
}

// Compares return types and the second half of each parameter pair, in order and number. An
// unknown id matches nothing, not even itself.
bool TCentralInterpretativeLayer::FuncTypeMatches(int id1, int id2) const {
  const TEntriedFunc* a = GetFuncById(id1);
  const TEntriedFunc* b = GetFuncById(id2);
  if (!a || !b) return false;
  return a == b || (a->returnType == b->returnType &&
                    std::equal(a->params.begin(), a->params.end(), b->params.begin(), b->params.end(),
                               [](const auto& one, const auto& other) { return one.second == other.second; }));
}

// Adds to the list without emptying it; the function itself is among the matches if it exists.
void TCentralInterpretativeLayer::GetCompatibleFuncs(int id, std::vector<TEntriedFunc*>& list) const {
  for (size_t other = 0; other < functions_.size(); ++other)
    if (FuncTypeMatches(id, static_cast<int>(other))) list.push_back(functions_[other]);
}

TPoolVariable* TCentralInterpretativeLayer::SearchSharedVariable(std::string_view name) const {
  const auto found = sharedVariables_.find(name);
  return found == sharedVariables_.end() ? nullptr : found->second.get();
}

TPoolVariable* TCentralInterpretativeLayer::MakeCompileVariable(const std::string& name) {
  // The map holds the variable; the caller's pointer is good until ClearCompileVariables or Clear.
  Ref<TPoolVariable>& variable = compileVariables_[name];
  if (!variable) variable = new TPoolVariable(name);
  return variable.get();
}

void TCentralInterpretativeLayer::ClearCompileVariables() {
  compileVariables_.clear();
}

const std::string* TCentralInterpretativeLayer::InternName(std::string_view name) {
  const auto known = names_.find(name);
  // Elements of an unordered_set keep their address when it grows, so equal names give the same
  // pointer until ClearNames.
  return known != names_.end() ? &*known : &*names_.emplace(name).first;
}

void TCentralInterpretativeLayer::ClearNames() {
  names_.clear();
}

}  // namespace vexlor::SessionInterpreter
