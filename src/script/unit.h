#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/known_by_number.h"
#include "script/referencer.h"
#include "script/symbols.h"

namespace vexlor::SessionInterpreter {

class TCentralInterpretativeLayer;
struct TYYTransition;
struct TJumpStackElement;
struct TSwitchStackElement;

// What the program ties to a unit: menu items, buttons, timers. Made and kept by whoever binds them.
class TUnitAttachment {
 public:
  virtual ~TUnitAttachment() = default;
  virtual void Reset() {}      // the unit is compiled anew: its menus and timers go
  virtual void DropTimer() {}  // the unit ends
};

enum : uint8_t {             // TInterpreter::state
  UNIT_NOT_RUNNABLE = 0x01,  // it has errors, or its compilation was put off
  UNIT_RESOLVED = 0x02,      // compiled without errors, every used unit known
  UNIT_DEFERRED = 0x04,      // its compilation was put off: TCompiler::Compile does it again
  UNIT_SILENT = 0x10,        // it has just been put off: its errors aren't reported
  UNIT_OBJECTIFIED = 0x20,   // its code runs in objects, InitializeAll leaves it out
  UNIT_INITIALIZED = 0x40,
  UNIT_FINALIZED = 0x80,
};

enum : uint8_t {  // TInterpreter::life
  LIFE_DESTRUCT_DUE = 0x01,
  LIFE_ENDING = 0x02,
  LIFE_GLOBAL_SESSION = 0x04,  // the compiler is in the unit's global session
  LIFE_DYNAMIC = 0x08,         // compiled while the program runs
};

using VisitedUnits = std::vector<const TInterpreter*>;

// A compiled unit, or an object: an instance that runs the code of its unit on variables of its own. Held by
// counting; a layer lists all of its units and instances.
class TInterpreter : public TReferencer, public KnownByNumber, public Recycled<TInterpreter> {
 public:
  TInterpreter(TCentralInterpretativeLayer* layer, bool instance);
  ~TInterpreter() override;

  // Back to a unit without code and variables.
  void Clear();
  void BeforeDestruction() override;
  void ReleaseReferences() override;

  TCentralInterpretativeLayer* GetLayer() const { return FCIL; }
  void SetLayer(TCentralInterpretativeLayer* layer);
  const std::string& GetFileName() const { return fileName; }
  const std::string& GetUnitName() const { return unitName; }
  TPackages* GetPackages() const { return FPackages.get(); }
  TPackages& MakePackages();

  // Inheritance. The base isn't counted: when it goes, this unit can't run any more.
  TInterpreter* GetInheritance() const { return FInheritance; }
  void SetInheritance(TInterpreter* base);
  bool InheritsFrom(const TInterpreter* unit) const;
  bool InheritsFromUnit(std::string_view name) const;

  // Instances.
  TInterpreter* DupSource() const { return dupSource_; }  // null for a unit
  bool IsInstance() const { return dupSource_ != nullptr; }
  void SetDupSrc(TInterpreter* source);
  TInterpreter* OriginalSource();
  void DuplicateFrom(TInterpreter* source);
  // A copy of an object, held once for the caller. Inside the copying of an object, references to the object itself
  // become references to its copy.
  static TInterpreter* Duplicate(TInterpreter* source);
  bool IsPoolVariableNil(int index) const {
    return static_cast<size_t>(index) >= FVariablesVector.size() || !FVariablesVector[index];
  }
  void SetPoolVariableNil(int index, bool force = false);

  // Template units.
  int GetTemplateArgCount() const;
  const std::string& GetTemplateArgs(int index) const;
  void AddTemplateArg(std::string name);
  void ClearTemplateArgs();
  void SetTemplateSource(const std::vector<std::string>* lines);

  // Symbols: made in the session that is being compiled.
  TParsingPackage* GetGlobalPackage() const;
  TParsingPackage* GetLocalPackage() const;
  TParsingPackage* GetCurrentPackage() const;
  TUses* GetUses() const;
  TPoolVariable* MakePoolVariable(const std::string& name, bool append);
  TPoolLabel* MakePoolLabel(const std::string& name);
  ScriptString* MakePoolString(std::string_view text);
  TEntriedDllFunc* MakeDllFunc(const std::string& library, TCallingConvention convention, const std::string& name);
  TEntriedFunc* MakeFunc(const std::string& name, TPoolLabel* entry);
  TEntriedFunc* MakeFuncDef(const std::string& name);
  TEntriedProperty* MakeProperty(const std::string& name);

  TPoolVariable* SearchPoolVariable(std::string_view name, bool throughUses, VisitedUses& visited);
  TPoolVariable* SearchGlobalPoolVariable(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedDllFunc* SearchDllFunc(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedDllFunc* SearchGlobalDllFunc(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedFunc* SearchFunc(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedFunc* SearchGlobalFunc(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedFunc* SearchFuncDef(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedFunc* SearchGlobalFuncDef(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedProperty* SearchProperty(std::string_view name, bool throughUses, VisitedUses& visited);
  TEntriedProperty* SearchGlobalProperty(std::string_view name, bool throughUses, VisitedUses& visited);

  int IndexOfPoolVariable(const TPoolVariable* variable) const;
  // The variable of a slot; an object gets its own copy of its unit's variable at first use.
  TPoolVariable* GetPoolVariable(int index) {
    if (static_cast<size_t>(index) < FVariablesVector.size()) {
      if (TPoolVariable* variable = FVariablesVector[index].get()) return variable;
    }
    return MakeOwnVariable(index);
  }
  TPoolLabel* GetEndLabel();
  void GarbageCorrectPoolVariables();

  TInterpreter* EntryUses(const std::string& name);
  bool UsesResolved(const std::string& name);
  bool EntryInlineUse(const std::string& name);
  void EntryFriend(const std::string& name);
  void ClearFriends();
  bool LocalSessionVisible() const;
  void ClearDllFuncs();
  void ClearFuncs();
  void ClearFuncDefs();
  void ClearProperties();

  // Compiling. The outcome is the state UNIT_RESOLVED. The unit begins at its firstLine; the first entry of `source` is
  // the file's line `sourceLine`.
  void YYParse(const std::vector<std::string>& source, std::vector<std::string>& messages,
               const std::string& inlineUses, int sourceLine = 0);
  void YYParseFile(const std::string& name, std::vector<std::string>& messages, const std::string& inlineUses);
  void YYParseTemplate(std::vector<std::string>& messages, const std::string& inlineUses);
  // At most `capacity` characters of the source; every line ends in one '\n'. 0 at the end.
  size_t YYInput(char* buffer, size_t capacity);
  void CorrectLabels();
  void YYPrototypeFuncCheck();
  void AddCompileMessage(std::string_view text);

  // Scopes, while a unit is compiled.
  TEntriedFunc* YYGetCurrentFunc() const;
  void YYCurrentFuncBegin(TEntriedFunc* function);
  void YYCurrentFuncEnd();
  int YYGetAutoScopeLevel() const;
  int YYGetTotalAutoCounters() const;
  void YYIncAutoScope();
  int YYDecAutoScope();
  TPoolVariable* YYMakeAutoVariable(const std::string& name, bool parameter);
  TPoolVariable* YYSearchAutoVariable(std::string_view name) const;
  int YYGetAutoVariableStackLocation(const TPoolVariable* variable) const;
  void YYRecordAbstractVariable(TPoolVariable* variable);
  void YYClearAutoVariables();
  void YYPushJumpStack(TPoolLabel* breakLabel, TPoolLabel* continueLabel);
  void YYPopJumpStack();
  bool YYJumpStackExists() const;
  TJumpStackElement& YYCurrentJumpStack() const;
  void YYPushSwitchStack(uint8_t kind);
  void YYPopSwitchStack();
  TSwitchStackElement& YYCurrentSwitchStack() const;
  void YYCurrentSwitchSetNext(TPoolLabel* label);
  void YYCurrentSwitchSetDefault(TPoolLabel* label);
  bool YYIsCurrentSwitchScope() const;

  // Running.
  bool GetExecutableStrictly();
  bool GetExecutableStrictly(VisitedUnits& visited);
  bool LabelExists(std::string_view name);
  TPoolLabel* FindLabel(std::string_view name);
  // Runs from a position of the unit's code. Without `skipCheck` a unit that can't run does nothing.
  void Execute(uint32_t position, bool frame = true, bool skipCheck = false);
  // Runs an event section; <ax> stays as it was, errors are listed. False when the unit has no such label.
  bool ExecuteCodeAt(std::string_view label);
  // The same for what a run does itself: an error, whose report it is, ends that run.
  bool RunLabel(std::string_view label);
  void Initialize();
  void Finalize();
  // The same where nobody can take an error: it is listed and that is all.
  void FinalizeListed();

  int firstLine = 0;
  int lineOffset = 0;  // the line of the file that the source begins with: a template's instance has its part only
  int lastLine = -1;
  uint8_t state = 0;
  uint8_t life = 0;
  uint8_t templateKind = 0;
  int unitId = -1;
  int32_t addedByScripts = 0;  // references from incref, which decref takes back
  std::string fileName;
  std::string unitName;
  std::unique_ptr<std::vector<std::string>> templateSource;
  std::unique_ptr<TUnitAttachment> attachment;
  std::vector<Ref<TPoolVariable>> FVariablesVector;  // slot 0 is "this", slot 1 "dupsrc"
  std::unique_ptr<TYYTransition> FYYTransition;      // only while the unit is compiled

 private:
  friend class TCentralInterpretativeLayer;
  void ClearObject();
  TPoolVariable* MakeOwnVariable(int index);
  void MakeOwnVariables();

  TCentralInterpretativeLayer* FCIL = nullptr;
  TInterpreter* FInheritance = nullptr;
  TInterpreter* dupSource_ = nullptr;
  std::unique_ptr<TPackages> FPackages;
  std::vector<Ref<TPoolVariable>> owned_;
  const bool instance_;
  // Whether the unit can run, as found when the layer had counted this many changes.
  bool executable_ = false;
  uint32_t checked_ = 0;
  // Neighbours in the layer's list of instances.
  TInterpreter* previous_ = nullptr;
  TInterpreter* next_ = nullptr;
};

}  // namespace vexlor::SessionInterpreter
