// The symbol tables of a unit: making, finding and giving up what its source declares.

#include <algorithm>

#include "foundation/tool_macros.h"
#include "platform/modules.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

TPackages& TInterpreter::MakePackages() {
  if (!FPackages) FPackages = std::make_unique<TPackages>(this);
  return *FPackages;
}

TParsingPackage* TInterpreter::GetGlobalPackage() const {
  return FPackages ? &FPackages->global : nullptr;
}

TParsingPackage* TInterpreter::GetLocalPackage() const {
  return FPackages ? &FPackages->local : nullptr;
}

TParsingPackage* TInterpreter::GetCurrentPackage() const {
  return life & LIFE_GLOBAL_SESSION ? GetGlobalPackage() : GetLocalPackage();
}

TUses* TInterpreter::GetUses() const {
  return FPackages ? &FPackages->inlineUses : nullptr;
}

TPoolVariable* TInterpreter::MakePoolVariable(const std::string& name, bool append) {
  Ref<TPoolVariable> variable = new TPoolVariable(name);
  owned_.push_back(variable);
  if (append) FVariablesVector.push_back(variable);
  if (TParsingPackage* package = GetCurrentPackage(); package && !name.empty()) package->variables[name] = variable;
  return variable.get();
}

TPoolLabel* TInterpreter::MakePoolLabel(const std::string& name) {
  SCRIPT_ASSERT("TInterpreter::MakePoolLabel", FPackages != NULL);
  if (!name.empty()) {
    for (TParsingPackage* package : {&FPackages->global, &FPackages->local}) {
      const auto known = package->labels.find(name);
      if (known != package->labels.end()) return known->second.get();
    }
  }
  Ref<TPoolLabel> label = new TPoolLabel(name, this);
  FPackages->labels.push_back(label);
  if (!name.empty()) GetCurrentPackage()->labels[name] = label;
  return label.get();
}

ScriptString* TInterpreter::MakePoolString(std::string_view text) {
  SCRIPT_ASSERT("TInterpreter::MakePoolString", FPackages != NULL);
  auto known = FPackages->strings.find(text);
  if (known == FPackages->strings.end())
    known = FPackages->strings.emplace(text, new ScriptString(std::string(text))).first;
  return known->second.get();
}

TEntriedDllFunc* TInterpreter::MakeDllFunc(const std::string& library, TCallingConvention convention,
                                           const std::string& name) {
  SCRIPT_ASSERT("TInterpreter::MakeDllFunc", FPackages != NULL);
  if (!FCIL) return nullptr;
  std::string file = library;
  if (!library.empty() && LowerAscii(library.substr(0, 7)) != "plugin:") {
    file = ExpandFileTagMacros(library);
    const std::string found = FindModuleFile(file, {ExtractFilePath(GetFileName()), GetProgramPath()});
    if (!found.empty()) file = found;
  }
  Ref<TEntriedDllFunc> function = new TEntriedDllFunc(FCIL->DllEntries(), file, convention, name);
  FPackages->dllFunctions.push_back(function);
  GetCurrentPackage()->dllFunctions[name] = function;
  return function.get();
}

TEntriedFunc* TInterpreter::MakeFunc(const std::string& name, TPoolLabel* entry) {
  SCRIPT_ASSERT("TInterpreter::MakeFunc", FPackages != NULL);
  Ref<TEntriedFunc> function = new TEntriedFunc(this, name, entry);
  // Values elsewhere may still refer to the function of this name from before the unit was compiled again.
  if (FCIL && FCIL->HadFunction(this, name)) function->RegisterFuncId();
  FPackages->functions.push_back(function);
  GetCurrentPackage()->functions[name] = function;
  return function.get();
}

TEntriedFunc* TInterpreter::MakeFuncDef(const std::string& name) {
  SCRIPT_ASSERT("TInterpreter::MakeFuncDef", FPackages != NULL);
  Ref<TEntriedFunc> function = new TEntriedFunc(this, name, nullptr);
  function->RegisterFuncId();
  FPackages->functionDeclarations.push_back(function);
  GetCurrentPackage()->functionDeclarations[name] = function;
  return function.get();
}

TEntriedProperty* TInterpreter::MakeProperty(const std::string& name) {
  SCRIPT_ASSERT("TInterpreter::MakeProperty", FPackages != NULL);
  Ref<TEntriedProperty> property = new TEntriedProperty(this, name);
  FPackages->properties.push_back(property);
  GetCurrentPackage()->properties[name] = property;
  return property.get();
}

template <class T>
static T* Find(const NameMap<T>& map, std::string_view name) {
  const auto found = map.find(name);
  return found == map.end() ? nullptr : found->second.get();
}

// What a unit can be searched for, and how far.
template <class T>
struct SymbolKind {
  const char* name;
  NameMap<T> TParsingPackage::*map;
  T* (TUses::*inUses)(std::string_view, VisitedUses&);
  bool inherited;          // from the base unit
  bool inheritedByOthers;  // also when another unit asks
};
static constexpr SymbolKind<TPoolVariable> kVariables{"PoolVariable", &TParsingPackage::variables,
                                                      &TUses::SearchVariable, false, false};
static constexpr SymbolKind<TEntriedDllFunc> kDllFunctions{"DllFunc", &TParsingPackage::dllFunctions,
                                                           &TUses::SearchDllFunction, true, false};
static constexpr SymbolKind<TEntriedFunc> kFunctions{"Func", &TParsingPackage::functions, &TUses::SearchFunction, true,
                                                     true};
static constexpr SymbolKind<TEntriedFunc> kFunctionTypes{"FuncDef", &TParsingPackage::functionDeclarations,
                                                         &TUses::SearchFuncDef, true, false};
static constexpr SymbolKind<TEntriedProperty> kProperties{"Property", &TParsingPackage::properties,
                                                          &TUses::SearchProperty, true, true};

// First the unit's sessions, then its base, then the units that each session uses. Another unit sees the global session
// alone.
template <class T>
static T* Search(const TInterpreter& unit, const SymbolKind<T>& kind, bool byOthers, std::string_view name,
                 bool throughUses, VisitedUses& visited) {
  TPackages* FPackages = unit.GetPackages();
  SCRIPT_ASSERT(std::string("TInterpreter::Search") + (byOthers ? "Global" : "") + kind.name, FPackages != NULL);
  byOthers = byOthers && !unit.LocalSessionVisible();
  if (T* found = Find(FPackages->global.*kind.map, name)) return found;
  if (!byOthers)
    if (T* found = Find(FPackages->local.*kind.map, name)) return found;
  if (const TInterpreter* base = unit.GetInheritance(); base && (byOthers ? kind.inheritedByOthers : kind.inherited))
    if (T* found = Search(*base, kind, byOthers, name, throughUses, visited)) return found;
  if (!throughUses) return nullptr;
  if (T* found = (FPackages->global.uses.*kind.inUses)(name, visited)) return found;
  return byOthers ? nullptr : (FPackages->local.uses.*kind.inUses)(name, visited);
}

TPoolVariable* TInterpreter::SearchPoolVariable(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kVariables, false, name, throughUses, visited);
}
TPoolVariable* TInterpreter::SearchGlobalPoolVariable(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kVariables, true, name, throughUses, visited);
}
TEntriedDllFunc* TInterpreter::SearchDllFunc(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kDllFunctions, false, name, throughUses, visited);
}
TEntriedDllFunc* TInterpreter::SearchGlobalDllFunc(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kDllFunctions, true, name, throughUses, visited);
}
TEntriedFunc* TInterpreter::SearchFunc(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kFunctions, false, name, throughUses, visited);
}
TEntriedFunc* TInterpreter::SearchGlobalFunc(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kFunctions, true, name, throughUses, visited);
}
TEntriedFunc* TInterpreter::SearchFuncDef(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kFunctionTypes, false, name, throughUses, visited);
}
TEntriedFunc* TInterpreter::SearchGlobalFuncDef(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kFunctionTypes, true, name, throughUses, visited);
}
TEntriedProperty* TInterpreter::SearchProperty(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kProperties, false, name, throughUses, visited);
}
TEntriedProperty* TInterpreter::SearchGlobalProperty(std::string_view name, bool throughUses, VisitedUses& visited) {
  return Search(*this, kProperties, true, name, throughUses, visited);
}

int TInterpreter::IndexOfPoolVariable(const TPoolVariable* variable) const {
  const auto found = std::find(FVariablesVector.begin(), FVariablesVector.end(), variable);
  return found == FVariablesVector.end() ? -1 : static_cast<int>(found - FVariablesVector.begin());
}

TPoolLabel* TInterpreter::GetEndLabel() {
  TInterpreter* unit = OriginalSource();
  return unit->FPackages ? unit->FPackages->endLabel.get() : nullptr;
}

void TInterpreter::GarbageCorrectPoolVariables() {
  SCRIPT_ASSERT("TInterpreter::GarbageCorrectPoolVariables", FPackages != NULL);
  for (TParsingPackage* package : {&FPackages->global, &FPackages->local}) {
    std::erase_if(package->variables, [&](const auto& entry) {
      TPoolVariable* variable = entry.second.get();
      if (variable->flags & VARIABLE_TYPED) return false;
      // The slots behind keep their numbers.
      if (const int slot = IndexOfPoolVariable(variable); slot >= 0) FVariablesVector[slot] = nullptr;
      std::erase_if(owned_, [&](const auto& owned) { return owned == variable; });
      return true;
    });
  }
}

TInterpreter* TInterpreter::EntryUses(const std::string& name) {
  TParsingPackage* Package = GetCurrentPackage();
  SCRIPT_ASSERT("TInterpreter::EntryUses", Package != NULL);
  return Package->uses.Use(name);
}

bool TInterpreter::UsesResolved(const std::string& name) {
  TParsingPackage* Package = GetCurrentPackage();
  SCRIPT_ASSERT("TInterpreter::UsesResolved", Package != NULL);
  return Package->uses.HasUnit(name);
}

bool TInterpreter::EntryInlineUse(const std::string& name) {
  TUses* Uses = GetUses();
  SCRIPT_ASSERT("TInterpreter::EntryInlineUse", Uses != NULL);
  return Uses->Use(name) != nullptr;
}

void TInterpreter::EntryFriend(const std::string& name) {
  SCRIPT_ASSERT("TInterpreter::EntryFriend", FPackages != NULL);
  FPackages->friends.insert(name);
}

void TInterpreter::ClearFriends() {
  if (FPackages) FPackages->friends.clear();
}

bool TInterpreter::LocalSessionVisible() const {
  if (!FPackages || !FCIL || !FCIL->compilingUnit) return false;
  return FCIL->compilingUnit == this || FPackages->friends.count(FCIL->compilingUnit->GetUnitName()) != 0;
}

void TInterpreter::ClearDllFuncs() {
  if (!FPackages) return;
  FPackages->global.dllFunctions.clear();
  FPackages->local.dllFunctions.clear();
  FPackages->dllFunctions.clear();
}

static void RetireAll(std::vector<Ref<TEntriedFunc>>& functions) {
  for (const auto& function : functions) function->Retire();
  functions.clear();
}

void TInterpreter::ClearFuncs() {
  if (!FPackages) return;
  FPackages->global.functions.clear();
  FPackages->local.functions.clear();
  RetireAll(FPackages->functions);
}

void TInterpreter::ClearFuncDefs() {
  if (!FPackages) return;
  FPackages->global.functionDeclarations.clear();
  FPackages->local.functionDeclarations.clear();
  RetireAll(FPackages->functionDeclarations);
}

void TInterpreter::ClearProperties() {
  if (!FPackages) return;
  FPackages->global.properties.clear();
  FPackages->local.properties.clear();
  for (const auto& property : FPackages->properties) property->unit = nullptr;
  FPackages->properties.clear();
}

}  // namespace vexlor::SessionInterpreter
