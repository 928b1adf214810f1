#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "script/code.h"
#include "script/native.h"
#include "script/signature.h"
#include "script/uses.h"
#include "script/variable.h"

// Everything that the source of a unit declares. The compiler fills it through TInterpreter's Make operations; the
// tables hold what they name, and so does code that refers to it.
namespace vexlor::SessionInterpreter {

struct Op;

enum : uint8_t {
  LABEL_DEFINED = 0x01,
  LABEL_KEEP = 0x04,  // stays after the jumps are resolved: functions, return points, sections
};

class TPoolLabel : public Shared<TPoolLabel> {
 public:
  TPoolLabel(std::string labelName, TInterpreter* owner) : name(std::move(labelName)), unit(owner) {}
  std::string name;
  TInterpreter* unit;  // null once the unit has given it up
  int32_t position = -1;
  uint8_t flags = 0;
};

class TEntriedFunc : public TBaseFunc, public Shared<TEntriedFunc> {
 public:
  TEntriedFunc(TInterpreter* owner, std::string functionName, Ref<TPoolLabel> entryLabel);

  TInterpreter* unit;     // null once the unit has given it up: calls then fail
  Ref<TPoolLabel> entry;  // null for a mere function type
  bool declaredOnly = false;
  bool globalSession = false;
  bool isVirtual = false;
  int32_t id = -1;

  // Where its code begins, as the machine found it when it had counted this many changes of code.
  const Op* operation = nullptr;
  uint32_t operationFound = 0;

  // Gives the function its number; a unit that is compiled again gives its functions the numbers they had.
  void RegisterFuncId();
  // The unit gives the function up: its number is remembered, and it can't be called any more.
  void Retire();
};

class TEntriedProperty : public TBaseFunc, public Shared<TEntriedProperty> {
 public:
  TEntriedProperty(TInterpreter* owner, std::string propertyName) : TBaseFunc(std::move(propertyName)), unit(owner) {}
  TInterpreter* unit;
  // A variable, a native or a script function, or none.
  HeldOperand read;
  HeldOperand write;
  std::vector<int32_t> readArguments;  // for each index of the property, the parameter that receives it
  std::vector<int32_t> writeArguments;
  int32_t valueParameter = -1;  // the parameter of the write function that receives the value
  int32_t readIndex = -1;       // of accessors written NAME[n]
  int32_t writeIndex = -1;
};

template <class T>
using NameMap = std::map<std::string, Ref<T>, std::less<>>;

// One of the two sessions of a unit. Other units reach the global one; the local one is the unit's and its friends'.
struct TParsingPackage {
  explicit TParsingPackage(TInterpreter* owner) : uses(owner) {}
  TUses uses;
  NameMap<TPoolVariable> variables;
  NameMap<TPoolLabel> labels;
  NameMap<TEntriedFunc> functions;
  NameMap<TEntriedFunc> functionDeclarations;
  NameMap<TEntriedDllFunc> dllFunctions;
  NameMap<TEntriedProperty> properties;
};

struct TPackages {
  explicit TPackages(TInterpreter* owner) : local(owner), global(owner), inlineUses(owner) {}
  std::vector<std::string> templateArgs;
  TParsingPackage local;
  TParsingPackage global;
  TUses inlineUses;  // units named by use<...>
  std::set<std::string, std::less<>> friends;
  std::map<std::string, Ref<ScriptString>, std::less<>> strings;
  std::vector<Ref<TPoolLabel>> labels;
  Ref<TPoolLabel> endLabel;
  // The sections that run when an object of the unit begins, ends and is copied; null when it has none.
  TPoolLabel* construct = nullptr;
  TPoolLabel* destruct = nullptr;
  TPoolLabel* duplicate = nullptr;
  std::vector<Ref<TEntriedDllFunc>> dllFunctions;
  std::vector<Ref<TEntriedFunc>> functions;
  std::vector<Ref<TEntriedFunc>> functionDeclarations;
  std::vector<Ref<TEntriedProperty>> properties;
  INTOPCODES code;
};

}  // namespace vexlor::SessionInterpreter
