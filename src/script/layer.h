#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "platform/known_by_number.h"
#include "script/variable.h"

// One group of units that are compiled, linked and run together.
//
// Native functions (built-ins, plug-ins, libraries) need three things: GetStackVar(k) is argument k, SetRegAx takes the
// result, currentInterpreter is the unit that calls. The compiler uses the tables of ids, names and templates.
namespace vexlor::SessionInterpreter {

class TDllEntryManager;
class TEntriedFunc;

class TCentralInterpretativeLayer : public KnownByNumber {
 public:
  TCentralInterpretativeLayer();
  ~TCentralInterpretativeLayer();
  TCentralInterpretativeLayer(const TCentralInterpretativeLayer&) = delete;

  void Clear();

  // Units and instances.
  TInterpreter* NewInterpreter();
  TInterpreter* SearchInterpreter(std::string_view name) const;
  TInterpreter* GetInterpreterById(int id) const {
    return static_cast<size_t>(id) < unitsById_.size() ? unitsById_[id] : nullptr;
  }
  void SortInterpreters();
  void InitializeAll();
  void RefreshDuplicates();
  void DestroyInterpreters(const std::set<TInterpreter*>& units);
  void DestroyAll();
  const std::vector<TInterpreter*>& Units() const { return units_; }

  // Functions by number.
  TEntriedFunc* GetFuncById(int id) const {
    return static_cast<size_t>(id) < functions_.size() ? functions_[id] : nullptr;
  }
  bool HadFunction(const TInterpreter* unit, const std::string& name) const {
    const auto known = rememberedIds_.find(unit);
    return known != rememberedIds_.end() && known->second.count(name) != 0;
  }
  bool FuncTypeMatches(int id1, int id2) const;
  void GetCompatibleFuncs(int id, std::vector<TEntriedFunc*>& list) const;

  // For the compiler.
  TPoolVariable* SearchSharedVariable(std::string_view name) const;
  TPoolVariable* MakeCompileVariable(const std::string& name);
  void ClearCompileVariables();
  const std::string* InternName(std::string_view name);
  void ClearNames();
  void YYSortFor2PassOrder(std::vector<TInterpreter*>* list, bool skipCompiled);
  // Binds references between units anew after some were compiled again. One that has lost its object costs the unit
  // its run, which `messages` tells.
  bool YYUpdateParsedAnkors(std::vector<std::string>& messages);
  bool HasDeferredUnits() const;
  void ClearDeferralMarks();

  // Template units.
  static std::string MakeTemplateUnitName(const std::string& name, const std::vector<std::string>& args);
  void AddTemplateRequest(const std::string& name, const std::vector<std::string>& args);
  TInterpreter* SearchTemplateInstance(const std::string& name, const std::vector<std::string>& args) const;
  void ClearTemplateRequests();
  bool InstantiateTemplates(std::vector<TInterpreter*>& created);

  // The value stack. Cells own what their tag says and never move.
  void Push(INTTYPEDATA cell, bool dereference = false);
  int Pop(int n);
  int StackCount() const { return static_cast<int>(top_ - cells_); }
  void ClearStack();
  INTTYPEDATA& GetStackVar(int i) { return top_[-1 - i]; }
  INTTYPEDATA& GetStackSlot(int offset) { return cells_[bp_ + offset]; }
  void SetStackSlot(int offset, INTTYPEDATA cell);
  void SetRegAx(INTTYPEDATA cell) { ax_.Assign(cell); }
  TPoolVariable& RegAx() { return ax_; }
  void BaseEnter();
  void BaseLeave();

  TDllEntryManager& DllEntries() { return *dllEntries_; }

  // The unit or object whose code runs, and the unit that is being compiled.
  TInterpreter* currentInterpreter = nullptr;
  TInterpreter* compilingUnit = nullptr;
  bool stop = false;             // every run in progress ends
  bool busy = false;             // units are recompiled or destroyed: nothing else may run
  bool ignoreRecursion = false;  // don't ask when calls nest deeply
  int runDepth = 0;
  std::function<void()> leaveWait;         // while a run waits for a program: ends that
  std::function<void()> OnRunEnd;          // of the outermost one, whether it has failed or not
  static constexpr int kDeepestRun = 200;  // runs inside runs take room on the program's own stack
  // Count it up after changing which units are compiled and resolved, or what they use.
  uint32_t changes = 1;

  // The machine (machine.cpp): runs code of `codeOwner` on the variables of `context`. Only TInterpreter::Execute calls
  // it.
  void ExecuteCodeSub(TInterpreter* context, TInterpreter* codeOwner, uint32_t position, bool frame);

  // The operators that some unit defines a function for; nobody looks for one of the others.
  std::set<std::string, std::less<>> definedOperators;

  // Things that a script opened; closed when the layer is cleared.
  std::map<const void*, std::function<void()>> openedByScripts;

 private:
  friend class TInterpreter;
  friend class TEntriedFunc;
  friend class Machine;

  void Enter(TInterpreter* unit);
  void Leave(TInterpreter* unit);
  void CutApart(std::set<TInterpreter*>& remaining);
  void ReserveStack();
  void FreeStack();
  void TrimStack();  // gives back what a deep recursion took

  INTTYPEDATA* cells_;
  INTTYPEDATA* top_;
  INTTYPEDATA* limit_;  // no call begins beyond it
  int bp_ = 0;
  TPoolVariable ax_;

  std::vector<TInterpreter*> units_;
  std::vector<TInterpreter*> unitsById_;
  TInterpreter* firstInstance_ = nullptr;
  TInterpreter* lastInstance_ = nullptr;
  std::deque<int> freeUnitIds_;
  std::multimap<std::string, std::vector<std::string>> templateRequests_;
  std::vector<TEntriedFunc*> functions_;
  std::map<const TInterpreter*, std::map<std::string, int>> rememberedIds_;
  std::deque<int> freeFuncIds_;  // of units that are gone
  std::map<std::string, Ref<TPoolVariable>, std::less<>> sharedVariables_;
  std::map<std::string, Ref<TPoolVariable>, std::less<>> compileVariables_;
  struct NameHash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::unordered_set<std::string, NameHash, std::equal_to<>> names_;
  std::unique_ptr<TDllEntryManager> dllEntries_;
};

}  // namespace vexlor::SessionInterpreter
