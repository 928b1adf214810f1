#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "script/shared.h"

// The one value type of scripts: cells of the value stack, constants, results. Everyone may read and make values;
// who takes a cell out of the stack or a variable follows the ownership rule at INTTYPEDATA.
namespace vexlor::SessionInterpreter {

class TInterpreter;
class TPoolVariable;

enum : uint8_t {
  TYPE_NONE = 0x8C,
  TYPE_INTEGER = 0x8D,
  TYPE_FLOAT = 0x8E,
  TYPE_CHAR = 0x8F,
  TYPE_STRING = 0x90,           // belongs to someone else: a constant of the code
  TYPE_AUTOSTRING = 0x91,       // this cell is one holder
  TYPE_LABEL = 0x92,            // where a call continues
  TYPE_VARIABLE = 0x93,         // a reference to a variable: this cell is one holder
  TYPE_DLLFUNC = 0x94,          // only as an operand of the code
  TYPE_FUNC = 0x95,             // the function's id + 1; 0 is nil
  TYPE_INTERPRETER = 0x96,      // an object or unit, not counted
  TYPE_AUTOINTERPRETER = 0x97,  // this cell holds one reference on the object; nil allowed
  // Only inside a variable:
  TYPE_INTEGERARRAY = 0x98,
  TYPE_FLOATARRAY = 0x99,
  TYPE_STRINGARRAY = 0x9A,
  TYPE_FUNCARRAY = 0x9B,
  TYPE_INTERPRETERARRAY = 0x9C,
};

// The text of string values and string variables. It is shared between them: change it only when Holders() is 1.
class ScriptString : public Shared<ScriptString> {
 public:
  explicit ScriptString(std::string value) : text(std::move(value)) {}
  std::string text;
};

struct IntegerArray;
struct FloatArray;
struct StringArray;
struct FuncArray;
struct InterpreterArray;

// A plain record, copied by value. Copying doesn't count and overwriting frees nothing: RetainCell and ReleaseCell do,
// by the tag. A cell of the value stack and the cell inside a variable own what their tag says.
struct INTTYPEDATA {
  uint8_t Type = TYPE_NONE;
  union {
    int64_t Bits = 0;
    int32_t Integer;
    float Float;
    char Char;
    int32_t Func;
    ScriptString* String;
    const void* Return;  // TYPE_LABEL on the value stack: known to the machine only
    TPoolVariable* Variable;
    TInterpreter* Interpreter;
    IntegerArray* Integers;
    FloatArray* Floats;
    StringArray* Strings;
    FuncArray* Funcs;
    InterpreterArray* Interpreters;
  };

  INTTYPEDATA() = default;
  // A new text under TYPE_AUTOSTRING; the cell is its one holder.
  explicit INTTYPEDATA(std::string text) : Type(TYPE_AUTOSTRING), String(new ScriptString(std::move(text))) {
    String->Hold();
  }

  static INTTYPEDATA OfInteger(int32_t value) {
    INTTYPEDATA cell;
    cell.Type = TYPE_INTEGER;
    cell.Integer = value;
    return cell;
  }
  static INTTYPEDATA OfFloat(float value) {
    INTTYPEDATA cell;
    cell.Type = TYPE_FLOAT;
    cell.Float = value;
    return cell;
  }
  static INTTYPEDATA OfChar(char value) {
    INTTYPEDATA cell;
    cell.Type = TYPE_CHAR;
    cell.Char = value;
    return cell;
  }
  static INTTYPEDATA OfFunc(int32_t idPlusOne) {
    INTTYPEDATA cell;
    cell.Type = TYPE_FUNC;
    cell.Func = idPlusOne;
    return cell;
  }
  static INTTYPEDATA OfInterpreter(TInterpreter* object) {
    INTTYPEDATA cell;
    cell.Type = TYPE_INTERPRETER;
    cell.Interpreter = object;
    return cell;
  }
  // Not counted yet: the stack or variable that takes it counts.
  static INTTYPEDATA OfVariable(TPoolVariable* variable) {
    INTTYPEDATA cell;
    cell.Type = TYPE_VARIABLE;
    cell.Variable = variable;
    return cell;
  }

  bool IsString() const { return Type == TYPE_STRING || Type == TYPE_AUTOSTRING; }
  bool IsInterpreter() const { return Type == TYPE_INTERPRETER || Type == TYPE_AUTOINTERPRETER; }
  // The text of a string cell ("" when it holds none).
  const std::string& Text() const;

  // A converted value; a new text comes as TYPE_AUTOSTRING with one holder, a string stays the same, not counted.
  INTTYPEDATA ToInteger() const;
  INTTYPEDATA ToFloat() const;
  INTTYPEDATA ToChar() const;
  INTTYPEDATA ToString() const;
  bool CheckBoolean() const;
};
static_assert(sizeof(INTTYPEDATA) == 16);

inline bool OwnsSomething(uint8_t type) {
  return type == TYPE_AUTOSTRING || type == TYPE_VARIABLE || type >= TYPE_AUTOINTERPRETER;
}
void ReleaseOwned(INTTYPEDATA cell);
// What the cell owns is counted once more, or once less.
void RetainCell(INTTYPEDATA cell);
inline void ReleaseCell(INTTYPEDATA cell) {
  if (OwnsSomething(cell.Type)) ReleaseOwned(cell);
}

bool operator<(INTTYPEDATA left, INTTYPEDATA right);
bool operator<=(INTTYPEDATA left, INTTYPEDATA right);
bool operator==(INTTYPEDATA left, INTTYPEDATA right);
bool operator>=(INTTYPEDATA left, INTTYPEDATA right);
bool operator!=(INTTYPEDATA left, INTTYPEDATA right);
bool operator>(INTTYPEDATA left, INTTYPEDATA right);
bool operator&&(INTTYPEDATA left, INTTYPEDATA right);
bool operator||(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator&(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator^(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator|(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator<<(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator>>(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator+(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator-(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator*(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator/(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator%(INTTYPEDATA left, INTTYPEDATA right);
INTTYPEDATA operator-(INTTYPEDATA value);
INTTYPEDATA operator~(INTTYPEDATA value);

// `format % a % b ...`: arguments[0] fills the first conversion. Gives the new text.
std::string FormatValues(std::string_view format, const INTTYPEDATA* const* arguments, int count);

}  // namespace vexlor::SessionInterpreter
