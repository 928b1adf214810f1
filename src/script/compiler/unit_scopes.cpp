// The compile-time scopes of a unit: automatic variables and their slots, loops, switches.

#include <algorithm>

#include "script/check.h"
#include "script/compiler/scopes.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// The name must be a string literal, because it is joined to "TInterpreter::" when compiled.
// Outside YYParse there is no transition and the assertion fails.
#define COMPILING(name) SCRIPT_ASSERT("TInterpreter::" name, FYYTransition != NULL)

TEntriedFunc* TInterpreter::YYGetCurrentFunc() const {
  COMPILING("YYGetCurrentFunc");
  return FYYTransition->currentFunc;
}

void TInterpreter::YYCurrentFuncBegin(TEntriedFunc* function) {
  COMPILING("YYCurrentFuncBegin");
  FYYTransition->currentFunc = function;
}

void TInterpreter::YYCurrentFuncEnd() {
  COMPILING("YYCurrentFuncEnd");
  FYYTransition->currentFunc = nullptr;
}

// The number of open scopes, so 0 means that none is open.
int TInterpreter::YYGetAutoScopeLevel() const {
  COMPILING("YYGetAutoScopeLevel");
  return static_cast<int>(FYYTransition->scopeCounters.size());
}

int TInterpreter::YYGetTotalAutoCounters() const {
  COMPILING("YYGetTotalAutoCounters");
  return static_cast<int>(FYYTransition->autoVariables.size());
}

void TInterpreter::YYIncAutoScope() {
  COMPILING("YYIncAutoScope");
  FYYTransition->scopeCounters.push_back(0);
}

// Returns how many variables the scope had. With counters 3 and 2 there are five variables; the
// last two are removed and 2 is returned. Without an open scope nothing happens and the result is
// 0.
int TInterpreter::YYDecAutoScope() {
  COMPILING("YYDecAutoScope");
  TYYTransition& state = *FYYTransition;
  if (state.scopeCounters.empty()) return 0;
  // Taken before the counter is popped, so it is the level of the scope that ends.
  const int level = YYGetAutoScopeLevel();
  // Types that variables got inside the scope are forgotten with it.
  while (!state.abstractVariables.empty() && state.abstractVariables.back().scopeLevel >= level) {
    // Holds the variable while its record is removed, as it is still changed afterwards.
    const Ref<TPoolVariable> variable = state.abstractVariables.back().variable;
    state.abstractVariables.pop_back();
    variable->SetKind(KIND_NONE);
    variable->flags &= ~VARIABLE_TYPED;
  }
  const int count = state.scopeCounters.back();
  state.autoVariables.resize(state.autoVariables.size() - count);
  state.scopeCounters.pop_back();
  return count;
}

TPoolVariable* TInterpreter::YYMakeAutoVariable(const std::string& name, bool parameter) {
  COMPILING("YYMakeAutoVariable");
  if (FYYTransition->scopeCounters.empty()) return nullptr;
  // The counter and the list have to grow together: YYDecAutoScope cuts the list by the counter.
  ++FYYTransition->scopeCounters.back();
  TPoolVariable* variable = new TPoolVariable(name);
  variable->flags = VARIABLE_AUTO | (parameter ? VARIABLE_PARAMETER : 0);
  FYYTransition->autoVariables.push_back(variable);
  return variable;
}

// Searches from the newest variable back, so an inner one hides an outer one of the same name.
TPoolVariable* TInterpreter::YYSearchAutoVariable(std::string_view name) const {
  COMPILING("YYSearchAutoVariable");
  const auto& variables = FYYTransition->autoVariables;
  const auto found =
      std::find_if(variables.rbegin(), variables.rend(), [&](const auto& variable) { return variable->name == name; });
  return found == variables.rend() ? nullptr : found->get();
}

// Slots are numbered through all open scopes. The variable at index 2 has location 2, while
// parameters at index 0 and 1 have -3 and -4, which keeps -1 free for "not found".
int TInterpreter::YYGetAutoVariableStackLocation(const TPoolVariable* variable) const {
  COMPILING("YYGetAutoVariableStackLocation");
  const auto& variables = FYYTransition->autoVariables;
  const auto found = std::find(variables.begin(), variables.end(), variable);
  if (found == variables.end()) return -1;
  const int index = static_cast<int>(found - variables.begin());
  // The frame's base lies above the saved base, the return point and the arguments, first one topmost.
  return variable->flags & VARIABLE_PARAMETER ? -index - 3 : index;
}

// A record made while no scope is open, at level 0, stays until YYClearAutoVariables.
void TInterpreter::YYRecordAbstractVariable(TPoolVariable* variable) {
  COMPILING("YYRecordAbstractVariable");
  FYYTransition->abstractVariables.push_back({variable, YYGetAutoScopeLevel()});
}

// Run by YYParse at the end of each compilation, also when the parser stopped with scopes still
// open. Types given during the compilation are taken back before the records go.
void TInterpreter::YYClearAutoVariables() {
  COMPILING("YYClearAutoVariables");
  for (const TAbstractVariableRecord& record : FYYTransition->abstractVariables) {
    record.variable->SetKind(KIND_NONE);
    record.variable->flags &= ~VARIABLE_TYPED;
  }
  FYYTransition->abstractVariables.clear();
  FYYTransition->autoVariables.clear();
  FYYTransition->scopeCounters.clear();
}

void TInterpreter::YYPushJumpStack(TPoolLabel* breakLabel, TPoolLabel* continueLabel) {
  COMPILING("YYPushJumpStack");
  FYYTransition->jumps.push_back({breakLabel, continueLabel});
}

// Needs an element on the stack, as does YYCurrentJumpStack; YYJumpStackExists tells whether there
// is one.
void TInterpreter::YYPopJumpStack() {
  COMPILING("YYPopJumpStack");
  FYYTransition->jumps.pop_back();
}

bool TInterpreter::YYJumpStackExists() const {
  COMPILING("YYJumpStackExists");
  return !FYYTransition->jumps.empty();
}

TJumpStackElement& TInterpreter::YYCurrentJumpStack() const {
  COMPILING("YYCurrentJumpStack");
  return FYYTransition->jumps.back();
}

void TInterpreter::YYPushSwitchStack(uint8_t kind) {
  COMPILING("YYPushSwitchStack");
  // The level is remembered for YYIsCurrentSwitchScope.
  FYYTransition->switches.push_back({kind, nullptr, nullptr, YYGetAutoScopeLevel()});
}

void TInterpreter::YYPopSwitchStack() {
  COMPILING("YYPopSwitchStack");
  FYYTransition->switches.pop_back();
}

TSwitchStackElement& TInterpreter::YYCurrentSwitchStack() const {
  COMPILING("YYCurrentSwitchStack");
  return FYYTransition->switches.back();
}

void TInterpreter::YYCurrentSwitchSetNext(TPoolLabel* label) {
  YYCurrentSwitchStack().next = label;
}

void TInterpreter::YYCurrentSwitchSetDefault(TPoolLabel* label) {
  YYCurrentSwitchStack().byDefault = label;
}

// True only directly in the innermost switch. If that was pushed at level 3, a block inside it has
// level 4 and gives false.
bool TInterpreter::YYIsCurrentSwitchScope() const {
  COMPILING("YYIsCurrentSwitchScope");
  return !FYYTransition->switches.empty() && FYYTransition->switches.back().scopeLevel == YYGetAutoScopeLevel();
}

}  // namespace vexlor::SessionInterpreter
