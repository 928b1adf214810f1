#pragma once

#include <string>

#include "script/operand.h"
#include "script/signature.h"

// What the rules of the grammar pass to each other. All of it is plain data that lives until the statement is done.
namespace vexlor::SessionInterpreter {

class TEntriedProperty;

// The type of what an error has been reported for. It goes with everything, so that one mistake is told once.
constexpr uint8_t TYPE_FAILED = 0;

// The type of an operand: a tag, and the id of the function or unit that a function or object type names, else -1.
struct TYPEINFO {
  uint8_t type = TYPE_NONE;
  int subtype = -1;
  bool operator==(const TYPEINFO&) const = default;
};

// One instruction that isn't written yet.
struct TParseNode {
  uint8_t kind;
  Operand value;
  TParseNode* next = nullptr;
  bool written = false;
};

// Instructions in the order in which they will run. Joining two lists uses them up, and each is written once: code that
// stood in two places would do its calls twice.
struct CodeList {
  TParseNode* first = nullptr;
  TParseNode* last = nullptr;
};

// The code leaves one value on the stack.
struct Expression {
  CodeList code;
  TYPEINFO type;
  bool constant = false;  // one push of a literal or of a folded value
  int formatted = 0;      // the code ends in a formatting of this many arguments
};

// Arguments of a call, subscripts, bounds of a slice.
struct Argument {
  Expression* value = nullptr;
  FUNCPARAMTYPE type = PARAM_NONE;
  TParseNode* reference = nullptr;  // the instruction that pushes a variable by reference
  TPoolVariable* variable = nullptr;
  Argument* next = nullptr;
};

struct PathElement {
  const std::string* name = nullptr;
  Argument* subscripts = nullptr;
  PathElement* next = nullptr;
  PathElement* last = nullptr;  // known to the first element

  // What the name stands for, once it has been looked up.
  bool found = false;
  TInterpreter* owner = nullptr;  // where; null behind something that is no object
  TPoolVariable* variable = nullptr;
  TEntriedProperty* property = nullptr;

  // Known to the first element once it has been asked for: the code that enters the objects before the last one, one in
  // the other, and how many they are.
  bool entered = false;
  CodeList enter = {};
  int contexts = 0;
};

struct TemplateArgument {
  FUNCPARAMTYPE type = PARAM_NONE;
  Expression* value = nullptr;
  TemplateArgument* next = nullptr;
};

struct UnitReference {
  const std::string* name = nullptr;  // null for the "( )" of an object unit without a base
  TemplateArgument* arguments = nullptr;
  UnitReference* next = nullptr;
};

struct Parameter {
  FUNCPARAMTYPE type = PARAM_NONE;
  const std::string* name = nullptr;
  Parameter* next = nullptr;
};

struct NameList {
  const std::string* name = nullptr;
  NameList* next = nullptr;
};

struct VariableList {
  TPoolVariable* variable = nullptr;
  VariableList* next = nullptr;
};

// One value, or a range when there is an end.
struct InitialValue {
  Expression* value = nullptr;
  Expression* end = nullptr;
  InitialValue* next = nullptr;
};

struct ArrayInitialiser {
  FUNCPARAMTYPE type = PARAM_NONE;  // as written before the list
  InitialValue* last = nullptr;     // of a ring
};

// What a "foreach" goes through.
struct ForeachSource {
  PathElement* collection = nullptr;
  Expression* begin = nullptr;
  Expression* end = nullptr;
};

struct OperatorName {
  enum Form {
    Identifier,
    Unary,
    Binary,
    Assignment,  // changes its first operand by its second
    Sign,        // one operand, or two
    Truth,
    Step,  // changes its operand; a second one marks the postfix form
  };
  const std::string* name = nullptr;  // null for an identifier that is taken
  Form form = Identifier;
};

struct FunctionHead {
  enum Form { Function, Operator, Usage };
  Form form = Function;
  bool isVirtual = false;
  OperatorName* name = nullptr;
  Parameter* parameters = nullptr;
  FUNCPARAMTYPE returnType = PARAM_NONE;
};

struct PropertySection {
  Operand accessor;
  int index = -1;
};

struct PropertySections {
  PropertySection read;
  PropertySection write;
};

enum class ArrayCopy { Append, Replace, Move, MoveAppend };

}  // namespace vexlor::SessionInterpreter
