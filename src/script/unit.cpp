/*
 * Governs the life of units and of the objects made from them: entering a layer, being emptied for
 * a new compilation, inheriting variables and ending. Clear is the centre: it finalizes first,
 * then takes variables and code away, and lets objects go last. BeforeDestruction runs an object's
 * DESTRUCT section and then calls Clear, while the destructor only cuts the links that remain.
 * Slots 0 and 1 of FVariablesVector are the unit's own read-only variables, and the code that
 * releases variables passes over them.
 */
#include "script/unit.h"

#include <algorithm>

#include "script/check.h"
#include "script/compiler/scopes.h"
#include "script/host.h"
#include "script/layer.h"

namespace vexlor::SessionInterpreter {

TInterpreter::TInterpreter(TCentralInterpretativeLayer* layer, bool instance) : FCIL(layer), instance_(instance) {
  if (layer) layer->Enter(this);
  // An object starts without slots; GetPoolVariable makes its variables when they are first used.
  if (!instance) MakeOwnVariables();
}

TInterpreter::~TInterpreter() {
  SetDupSrc(nullptr);
  if (FPackages) {
    ClearFuncs();
    ClearFuncDefs();
    ClearProperties();
    // A label may still be held elsewhere and mustn't point to a unit that is gone.
    for (const auto& label : FPackages->labels) label->unit = nullptr;
  }
  if (FCIL) FCIL->Leave(this);
}

// Slots 0 and 1. Neither holds a reference: a unit must not keep itself alive, and its source is counted by SetDupSrc.
void TInterpreter::MakeOwnVariables() {
  if (FVariablesVector.size() < 2) FVariablesVector.resize(2);
  for (int i = 0; i < 2; ++i) {
    if (!FVariablesVector[i]) FVariablesVector[i] = new TPoolVariable(i == 0 ? "this" : "dupsrc");
    TPoolVariable& variable = *FVariablesVector[i];
    // A unit without a source has itself in both slots.
    variable.value = INTTYPEDATA::OfInterpreter(i == 1 && dupSource_ ? dupSource_ : this);
    // VARIABLE_READONLY is also the mark by which Clear and ReleaseReferences leave these slots
    // alone.
    variable.flags = VARIABLE_TYPED | VARIABLE_READONLY;
  }
}

void TInterpreter::Clear() {
  // A plain object has no code or attachment of its own, so the short way is enough.
  if (instance_ && !FPackages && !attachment) return ClearObject();
  // Must come first, as the finalizing code still needs the variables and labels that go below.
  FinalizeListed();
  ClearTemplateArgs();
  if (attachment) attachment->Reset();
  if (FYYTransition) YYClearAutoVariables();

  // Objects that a unit made while running lets go last, after the code that names them.
  std::vector<Ref<TPoolVariable>> objects;
  if (life & LIFE_DYNAMIC)
    std::copy_if(owned_.begin(), owned_.end(), std::back_inserter(objects), [](const auto& variable) {
      // Objects made by running code sit in variables without a name.
      return variable->name.empty() && variable->GetKind() == KIND_INTERPRETER;
    });
  // The locals keep the variables alive until the end of this function, while the unit's own lists
  // are empty already.
  const auto owned = std::move(owned_);
  owned_.clear();
  const auto slots = std::move(FVariablesVector);
  FVariablesVector.clear();
  // The new slots must exist before the names "this" and "dupsrc" are bound to them below.
  if (!instance_) MakeOwnVariables();

  FInheritance = nullptr;
  life &= ~LIFE_GLOBAL_SESSION;
  if (FPackages) {
    ClearDllFuncs();
    ClearFuncs();
    ClearFuncDefs();
    ClearProperties();
    FPackages->code.Clear();
    for (const auto& label : FPackages->labels) label->unit = nullptr;
    FPackages->labels.clear();
    FPackages->endLabel = nullptr;
    // BeforeDestruction looks at destruct before it runs the section, so these mustn't outlast the
    // code.
    FPackages->construct = FPackages->destruct = FPackages->duplicate = nullptr;
    FPackages->strings.clear();
    FPackages->friends.clear();
    FPackages->inlineUses.Clear();
    for (TParsingPackage* package : {&FPackages->global, &FPackages->local}) {
      package->uses.Clear();
      package->labels.clear();
      package->variables.clear();
    }
    // The names were cleared with the package above; here they get the same variables as slots 0
    // and 1.
    FPackages->local.variables["this"] = FVariablesVector[0];
    FPackages->local.variables["dupsrc"] = FVariablesVector[1];
  }
  for (const auto& variable : objects) {
    TInterpreter* object = variable->value.Interpreter;
    // A count of 1 means that only this variable holds the object, so it ends with the unit. An
    // object held elsewhere goes on and isn't finalized here.
    if (object && object->RefCount() == 1) object->FinalizeListed();
  }
  // The code of other units may hold the variables until it is linked anew, but the objects in them end here: they
  // would hold their units.
  for (const auto* variables : {&owned, &slots}) {
    for (const auto& variable : *variables) {
      if (!variable || variable->flags & VARIABLE_READONLY) continue;
      const uint8_t kind = variable->GetKind();
      // Setting the kind that it already has drops the value and keeps the type.
      if (kind == KIND_INTERPRETER || kind == KIND_INTERPRETERARRAY) variable->SetKind(kind);
    }
  }
}

void TInterpreter::BeforeDestruction() {
  // DESTRUCT can take and drop references to the object; the flag keeps that from starting the
  // ending a second time.
  if (life & LIFE_ENDING) return;
  life |= LIFE_ENDING;
  if (IsInstance() && FCIL) {
    // Holds the object while its section runs. From 0 the count goes to 1; a reference taken and
    // dropped by the section makes it 2 and 1 again, and the decrement below brings it to 0. A
    // reference that was kept leaves 1.
    ++FRefCount;
    const TPackages* packages = OriginalSource()->GetPackages();
    if (life & LIFE_DESTRUCT_DUE && packages && packages->destruct) {
      try {
        ExecuteCodeAt("DESTRUCT");
      } catch (const Exception&) {
        // Listed by the run.
      }
    }
    // The section kept a reference: the object lives on for whoever holds it.
    if (--FRefCount != 0) {
      try {
        SCRIPT_ASSERT("TInterpreter::BeforeDestruction", FRefCount == 0);
      } catch (const Exception& error) {
        // The failed assertion is shown here, because an ending object has no caller that could
        // take the exception.
        Host().ShowRunTimeError({error.Message()});
      }
      return;
    }
  }
  if (attachment) attachment->DropTimer();
  Clear();
  SetDupSrc(nullptr);
}

void TInterpreter::ReleaseReferences() {
  // The index is signed so that the loop can end at -1; an unsigned one would wrap around at 0.
  for (int i = static_cast<int>(FVariablesVector.size()) - 1; i >= 0; --i) {
    // A reference of its own keeps the variable alive while its slot is emptied.
    const Ref<TPoolVariable> variable = FVariablesVector[i];
    if (variable && !(variable->flags & (VARIABLE_READONLY | VARIABLE_FUNC))) SetPoolVariableNil(i, true);
  }
}

void TInterpreter::SetLayer(TCentralInterpretativeLayer* layer) {
  if (layer == FCIL) return;
  if (FCIL) FCIL->Leave(this);
  // Done while FCIL still names the old layer.
  ClearDllFuncs();
  FCIL = layer;
  if (layer) layer->Enter(this);
}

void TInterpreter::SetInheritance(TInterpreter* base) {
  FInheritance = base;
  if (!base) return;
  SCRIPT_ASSERT("TInterpreter::SetInheritance", FPackages != NULL);
  SCRIPT_ASSERT("TInterpreter::SetInheritance", FInheritance->FPackages != NULL);
  // With exactly two slots here, the copies pushed below land at the same numbers as in the base.
  SCRIPT_ASSERT("TInterpreter::SetInheritance", FVariablesVector.size() == 2);
  // The name alone isn't enough: a package may have another variable under it, and only the one
  // that it really holds is carried over.
  const auto holds = [](const TParsingPackage& package, const TPoolVariable* variable) {
    const auto found = package.variables.find(variable->name);
    return found != package.variables.end() && found->second == variable;
  };
  // Inherited variables keep their slots; a slot that the base has given up stays empty here too.
  for (size_t i = 2; i < base->FVariablesVector.size(); ++i) {
    Ref<TPoolVariable> variable = base->FVariablesVector[i];
    const TPoolVariable* inherited = variable.get();
    // Constants are shared with the base. Other variables are copied with their value, so that a
    // change here doesn't reach the base.
    if (variable && !(variable->flags & VARIABLE_CONSTANT)) {
      variable = new TPoolVariable(inherited->name);
      variable->Assign(INTTYPEDATA::OfVariable(const_cast<TPoolVariable*>(inherited)));
      variable->flags = inherited->flags;
    }
    // Empty slots are pushed too; leaving one out would shift the numbers of those that follow.
    FVariablesVector.push_back(variable);
    if (!variable || variable->name.empty()) continue;
    if (holds(base->FPackages->local, inherited)) {
      FPackages->local.variables[variable->name] = variable;
    } else if (holds(base->FPackages->global, inherited)) {
      FPackages->global.variables[variable->name] = variable;
    }
  }
}

bool TInterpreter::InheritsFrom(const TInterpreter* unit) const {
  // Begins at the base, so a unit doesn't count as inheriting from itself.
  for (const TInterpreter* base = FInheritance; base; base = base->FInheritance)
    if (base == unit) return true;
  return false;
}

bool TInterpreter::InheritsFromUnit(std::string_view name) const {
  for (const TInterpreter* base = FInheritance; base; base = base->FInheritance)
    if (base->GetUnitName() == name) return true;
  return false;
}

int TInterpreter::GetTemplateArgCount() const {
  return FPackages ? static_cast<int>(FPackages->templateArgs.size()) : 0;
}

const std::string& TInterpreter::GetTemplateArgs(int index) const {
  SCRIPT_ASSERT("TInterpreter::GetTemplateArgs", FPackages != NULL);
  // An index out of range throws std::out_of_range.
  return FPackages->templateArgs.at(index);
}

void TInterpreter::AddTemplateArg(std::string name) {
  SCRIPT_ASSERT("TInterpreter::AddTemplateArg", FPackages != NULL);
  FPackages->templateArgs.push_back(std::move(name));
}

void TInterpreter::ClearTemplateArgs() {
  if (FPackages) FPackages->templateArgs.clear();
}

void TInterpreter::SetTemplateSource(const std::vector<std::string>* lines) {
  // Keeps a copy, so the caller's lines may go afterwards; null drops the stored source.
  templateSource = lines ? std::make_unique<std::vector<std::string>>(*lines) : nullptr;
}

}  // namespace vexlor::SessionInterpreter
