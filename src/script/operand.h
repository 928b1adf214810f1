#pragma once

#include <cstdint>

#include "script/value.h"

// What an instruction works on. The compiler's parse nodes carry plain ones.
namespace vexlor::SessionInterpreter {

class TEntriedDllFunc;
class TEntriedFunc;
class TPoolLabel;

struct Operand {
  uint8_t Type = TYPE_NONE;
  union {
    int64_t Bits = 0;
    int32_t Integer;
    float Float;
    char Char;
    ScriptString* String;  // of the unit's pool
    TPoolLabel* Label;
    TPoolVariable* Variable;
    TEntriedDllFunc* DllFunc;
    TEntriedFunc* Func;
    TInterpreter* Interpreter;
    const void* Object;  // any of the pointers above
  };

  Operand() = default;
  Operand(int32_t value) : Type(TYPE_INTEGER) { Integer = value; }  // the other half of Bits is 0
  Operand(TPoolLabel* label) : Type(TYPE_LABEL), Label(label) {}
  Operand(TPoolVariable* variable) : Type(TYPE_VARIABLE), Variable(variable) {}
  Operand(TEntriedDllFunc* function) : Type(TYPE_DLLFUNC), DllFunc(function) {}
  Operand(TEntriedFunc* function) : Type(TYPE_FUNC), Func(function) {}
  Operand(TInterpreter* unit) : Type(TYPE_INTERPRETER), Interpreter(unit) {}
  Operand(ScriptString* text) : Type(TYPE_STRING), String(text) {}

  // One holder more or less for the string, label, variable or function; units aren't counted.
  void Hold() const;
  void Drop() const;
};

// An operand that keeps its object alive, so that no other object ever gets the same address meanwhile.
class HeldOperand {
 public:
  HeldOperand() = default;
  HeldOperand(const Operand& operand) : operand_(operand) { operand_.Hold(); }
  HeldOperand(const HeldOperand& other) : HeldOperand(other.operand_) {}
  HeldOperand& operator=(HeldOperand other) {
    std::swap(operand_, other.operand_);
    return *this;
  }
  ~HeldOperand() { operand_.Drop(); }
  const Operand& operator*() const { return operand_; }
  const Operand* operator->() const { return &operand_; }

 private:
  Operand operand_;
};

}  // namespace vexlor::SessionInterpreter
