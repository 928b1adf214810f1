#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "script/variable.h"

// What a unit knows only while it is compiled. The compiler reaches it through TInterpreter's YY operations.
namespace vexlor::SessionInterpreter {

class TEntriedFunc;
class TPoolLabel;

// The break and the continue target of a loop or switch; continue may be null.
struct TJumpStackElement {
  TPoolLabel* first = nullptr;
  TPoolLabel* second = nullptr;
};

struct TSwitchStackElement {
  uint8_t kind = 0;
  TPoolLabel* next = nullptr;
  TPoolLabel* byDefault = nullptr;
  int scopeLevel = 0;
};

struct TAbstractVariableRecord {
  Ref<TPoolVariable> variable;
  int scopeLevel;
};

struct TYYTransition {
  // The text, one entry a line, without line ends; and where messages go.
  const std::vector<std::string>* source = nullptr;
  std::vector<std::string>* messages = nullptr;
  size_t line = 0;
  size_t column = 0;

  TEntriedFunc* currentFunc = nullptr;
  std::vector<TJumpStackElement> jumps;
  std::vector<TSwitchStackElement> switches;
  std::vector<int> scopeCounters;
  std::vector<Ref<TPoolVariable>> autoVariables;
  std::vector<TAbstractVariableRecord> abstractVariables;
};

}  // namespace vexlor::SessionInterpreter
