// Objects: instances that run the code of a unit on variables of their own. A variable comes to an object when it is
// first used, as a copy of its unit's.

#include <algorithm>

#include "platform/text.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

namespace {

// Objects whose copying has begun, with their copies.
std::vector<std::pair<TInterpreter*, TInterpreter*>> copying;
constexpr size_t kDeepestCopy = 2000;

// Lists of variables that objects have left, for the next ones.
std::vector<std::vector<Ref<TPoolVariable>>> spareLists;

}  // namespace

void TInterpreter::SetDupSrc(TInterpreter* source) {
  if (source == this) source = nullptr;
  if (source == dupSource_) return;
  if (source) source->AddRef();
  TInterpreter* old = std::exchange(dupSource_, source);
  if (FVariablesVector.size() > 1 && FVariablesVector[1])
    FVariablesVector[1]->value = INTTYPEDATA::OfInterpreter(source ? source : this);
  if (old) old->Release();
}

TInterpreter* TInterpreter::OriginalSource() {
  TInterpreter* unit = this;
  while (unit->dupSource_) unit = unit->dupSource_;
  return unit;
}

TInterpreter* TInterpreter::Duplicate(TInterpreter* source) {
  // A unit isn't copied: each time it gives a new object, also inside the constructor of another.
  const bool copies = source->IsInstance();
  if (copies) {
    for (const auto& [original, copy] : copying) {
      if (original != source) continue;
      copy->AddRef();
      return copy;
    }
    if (copying.size() >= kDeepestCopy) ThrowStackOverflow();
  }
  TInterpreter* copy = new TInterpreter(source->GetLayer(), true);
  if (copies) copying.emplace_back(source, copy);
  try {
    copy->DuplicateFrom(source);
  } catch (...) {
    if (copies) copying.pop_back();
    copy->Release();
    throw;
  }
  if (copies) copying.pop_back();
  return copy;
}

void TInterpreter::DuplicateFrom(TInterpreter* source) {
  TInterpreter* AInterpreter = source;
  SCRIPT_ASSERT("TInterpreter::DuplicateFrom", AInterpreter != this);
  if (!FVariablesVector.empty()) Clear();
  SetDupSrc(source);
  if (!source) return;
  state = (state & ~UNIT_OBJECTIFIED) | (source->state & UNIT_OBJECTIFIED);
  SetLayer(source->GetLayer());
  unitId = source->unitId;
  // All slots stay empty: constants are shared and everything else is copied at first use.
  TInterpreter* root = OriginalSource();
  if (!spareLists.empty()) {
    FVariablesVector = std::move(spareLists.back());
    spareLists.pop_back();
  }
  FVariablesVector.resize(root->FVariablesVector.size());

  const TPackages* packages = root->GetPackages();
  if (packages && packages->construct) RunLabel("CONSTRUCT");
  life &= ~LIFE_DESTRUCT_DUE;
  if (source->GetExecutableStrictly()) life |= LIFE_DESTRUCT_DUE;

  if (source->IsInstance()) {
    if (packages && packages->duplicate) {
      RunLabel("DUPLICATE");
    } else {
      for (size_t i = 2; i < source->FVariablesVector.size(); ++i) {
        const Ref<TPoolVariable> original = source->FVariablesVector[i];
        if (original && original->flags & (VARIABLE_CONSTANT | VARIABLE_FUNC)) continue;
        Ref<TPoolVariable> copy;
        if (original) {
          copy = new TPoolVariable(original->name);
          copy->Assign(INTTYPEDATA::OfVariable(original.get()), true);
        }
        if (FVariablesVector.size() <= i) FVariablesVector.resize(i + 1);
        std::swap(FVariablesVector[i], copy);
      }
    }
  }
  // From here on "dupsrc" is the unit, also for a copy of an object.
  SetDupSrc(root);
}

// An object has little more than its variables.
void TInterpreter::ClearObject() {
  const auto owned = std::move(owned_);
  auto slots = std::move(FVariablesVector);
  slots.clear();
  if (spareLists.size() < 64 && slots.capacity() <= 64) spareLists.push_back(std::move(slots));
}

void TInterpreter::SetPoolVariableNil(int index, bool force) {
  if (!force && !IsInstance()) throw Exception(FromUnicode(u"基底ユニットの変数には、nil を代入できません。"));
  if (IsPoolVariableNil(index)) return;
  const Ref<TPoolVariable> variable = FVariablesVector[index];
  if (variable->flags & VARIABLE_READONLY) throw Exception(FromUnicode(u"読み取り専用変数に nil は、代入できない。"));
  FVariablesVector[index] = nullptr;
  std::erase_if(owned_, [&](const auto& owned) { return owned == variable.get(); });
  // The names and the code of a unit hold its variables as well.
  if (!IsInstance()) variable->SetKind(KIND_NONE);
}

TPoolVariable* TInterpreter::MakeOwnVariable(int index) {
  SCRIPT_ASSERT("TInterpreter::GetPoolVariable", index >= 0);
  if (index < 2) {
    MakeOwnVariables();
    return FVariablesVector[index].get();
  }
  TInterpreter* root = OriginalSource();
  SCRIPT_ASSERT("TInterpreter::GetPoolVariable", root != this);
  SCRIPT_ASSERT("TInterpreter::GetPoolVariable", !root->IsPoolVariableNil(index));
  TPoolVariable* const original = root->FVariablesVector[index].get();
  Ref<TPoolVariable> variable;
  if (original->flags & VARIABLE_CONSTANT) {
    variable = original;
  } else {
    // Nobody asks an object's variable for its name.
    variable = new TPoolVariable();
    if (OwnsSomething(original->value.Type)) {
      const Ref<TPoolVariable> kept = original;  // copying may run scripts
      variable->Assign(INTTYPEDATA::OfVariable(original), true);
    } else {
      variable->value = original->value;
      variable->flags = original->flags & (VARIABLE_TYPED | VARIABLE_FUNC);
    }
  }
  if (FVariablesVector.size() <= static_cast<size_t>(index)) FVariablesVector.resize(index + 1);
  Ref<TPoolVariable>& place = FVariablesVector[index];
  place = std::move(variable);
  return place.get();
}

}  // namespace vexlor::SessionInterpreter
