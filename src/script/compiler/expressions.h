#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/errors.h"
#include "platform/text.h"
#include "script/compiler/node_arena.h"
#include "script/compiler/syntax.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// Compiles expressions: each becomes a list of instructions with a type. What is wrong is reported and compiling goes
// on; a unit with errors never runs.
class ExpressionCompiler {
 public:
  explicit ExpressionCompiler(TInterpreter& unit)
      : unit_(unit), layer_(*unit.GetLayer()), code_(unit.GetPackages()->code) {}

  template <class T>
  T* Make(const T& value) {
    return arena_.Make(value);
  }
  void ResetNodes() { arena_.Reset(); }

  // Types that name a unit or a function: unit_references.cpp
  FUNCPARAMTYPE ObjectTypeCode(const UnitReference& unit);
  FUNCPARAMTYPE FunctionTypeCode(const UnitReference* unit, const std::string& name);

  // Values that are known while the unit compiles: constants.cpp
  void BeginEvaluation(bool always);
  Expression* Evaluate(Expression* expression);
  Expression* IntegerLiteral(int value);
  Expression* FloatLiteral(float value);
  Expression* StringLiteral(ScriptString* value);
  Expression* CharacterLiteral(char value);

  // Names: names.cpp
  Expression* MakeVariableExpr(PathElement* path);
  Argument* MakeArgumentExpr(PathElement* path);
  Argument* MakeArgument(Expression* value);

  // Operators: operator_expressions.cpp
  Expression* Compare(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* Arithmetic(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* Bitwise(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* Shift(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* AndThen(Expression* left, Expression* right);
  Expression* OrElse(Expression* left, Expression* right);
  Expression* Truth(Expression* value);
  Expression* Not(Expression* value);
  Expression* Complement(Expression* value);
  Expression* Negate(Expression* value);
  Expression* Plus(Expression* value);
  Expression* Convert(uint8_t opcode, Expression* value);
  Expression* Duplicate(Expression* value);
  Expression* Parenthesise(Expression* value);
  Expression* Conditional(Expression* condition, Expression* left, Expression* right);
  Expression* OrNil(PathElement* path, Expression* other);
  Expression* FunctionId(PathElement* path);
  Expression* CountOf(PathElement* path);
  Expression* SetCountOf(PathElement* path, Expression* count);

  // Calls: calls.cpp
  Expression* MakeFunctionCallExpr(PathElement* path, Argument* arguments);
  Expression* CallInherited(UnitReference* unit, const std::string* name, Argument* arguments);
  Expression* CastFunction(UnitReference* unit, const std::string& type, Expression* value);
  Expression* CastOrCreateObject(UnitReference* unit, Argument* arguments);
  Expression* MakeUsageExpr(UnitReference* unit, Argument* arguments);

  // Assignments: assignments.cpp
  Expression* Assign(PathElement* path, Expression* value);
  Expression* CompoundAssign(PathElement* path, uint8_t opcode, Expression* value);
  Expression* Step(PathElement* path, bool up, bool prefix);

  // Arrays and references: array_statements.cpp
  void SetDefaultElement(PathElement* path, Expression* value);
  void SetNil(PathElement* path);
  void InsertInto(PathElement* path, Expression* index, Expression* value);
  void DeleteFrom(PathElement* path, Argument* slice);
  void PushTo(PathElement* path, Expression* value);
  void ChangeReferences(Expression* value, bool up);
  void CopyArray(ArrayCopy copy, PathElement* destination, PathElement* source, Argument* slice);
  Argument* DeleteArguments(Expression* index, Expression* count);
  Argument* SliceArguments(Expression* start, Expression* count);
  Expression* PopFrom(PathElement* path);
  Expression* IsNil(PathElement* path);
  Expression* IsType(PathElement* path, FUNCPARAMTYPE type);

 protected:
  // How the variable of a path is reached.
  struct Target {
    TPoolVariable* variable = nullptr;
    Argument* subscripts = nullptr;
    int index = -1;  // in the variables of the unit that the last name was looked up in
    Operand operand;
    CodeList enter;    // enters the objects before the last name: a statement does all its work on the target inside
    int contexts = 0;  // and how many they are
    bool Typed() const { return variable->flags & VARIABLE_TYPED; }
    bool Auto() const { return variable->flags & VARIABLE_AUTO; }
  };
  // A function found for a name: a script's or a native one.
  struct Callee {
    TEntriedFunc* function = nullptr;
    TEntriedDllFunc* dllFunction = nullptr;
    explicit operator bool() const { return function || dllFunction; }
  };
  struct Evaluation {
    bool outer;  // whether an enclosing value is evaluated too
    int errors;  // before this one
  };

  // Messages are made of Unicode literals and of names in internal text.
  static std::string Piece(const char16_t* text) { return FromUnicode(text); }
  static const std::string& Piece(const std::string& text) { return text; }
  static std::string Piece(int number) { return std::to_string(number); }
  template <class... Pieces>
  void Error(const Pieces&... pieces) {
    Report((std::string() + ... + Piece(pieces)), line_);
  }
  // The same for a construct that then has no value.
  template <class... Pieces>
  Expression* Refuse(const Pieces&... pieces) {
    Error(pieces...);
    return Empty();
  }
  void Report(const std::string& message, int line);
  bool quiet_ = false;     // while errors only follow from one that has been told
  bool baseless_ = false;  // the same up to the end of the unit
  // Where open variables that were declared without a type get one.
  std::map<const TPoolVariable*, uint32_t> untyped_;

  // Code: expressions.cpp
  CodeList Op(uint8_t opcode, const Operand& operand = {});
  CodeList Join(std::initializer_list<CodeList> parts);
  CodeList Copy(const CodeList& code);
  CodeList Pop(int count) { return count > 0 ? Op(OP_POP, count) : CodeList(); }
  CodeList Leave(int contexts) { return contexts > 0 ? Op(OP_LEAVE_OBJECTS, contexts) : CodeList(); }
  void Emit(uint8_t opcode, const Operand& operand = {});
  void Write(const CodeList& code);
  void Place(TPoolLabel* label);
  TPoolLabel* MakeLabel() { return unit_.MakePoolLabel(std::string()); }
  TPoolLabel* MakeReturnLabel();
  Expression* Value(const CodeList& code, const TYPEINFO& type) { return Make<Expression>({code, type}); }
  // Stands for what an error has been reported for.
  Expression* Empty() { return Value(Op(OP_HALT), {TYPE_FAILED}); }

  // Types: types.cpp
  TYPEINFO TypeOf(const Expression& value);
  static TYPEINFO TypeOf(const TPoolVariable& variable);
  static TYPEINFO ElementTypeOf(const TPoolVariable& array);
  bool Is(const Expression& value, uint8_t type);
  bool SameType(const TYPEINFO& a, const TYPEINFO& b) const;
  TYPEINFO CodeToTypeInfo(FUNCPARAMTYPE type);
  TInterpreter* UnitOf(const TYPEINFO& type) const;
  TYPEINFO ArithmeticType(const Expression& left, const Expression& right, bool strings, bool formats);
  std::string TypeName(FUNCPARAMTYPE type) const;
  void SetType(TPoolVariable& variable, FUNCPARAMTYPE type);
  CodeList TypeSlot(const TPoolVariable& variable, bool makeObject = true);
  void TypeByFirstUse(TPoolVariable& variable, FUNCPARAMTYPE type);
  bool CheckNotInSwitch();

  // Other units
  void Defer();
  void AwaitUnit(const TInterpreter& other);
  bool FirstAttempt() const { return unit_.state & UNIT_SILENT || !(unit_.state & UNIT_DEFERRED); }
  std::string ConstantText(const Operand& value);
  std::string TemplateArgumentText(const TemplateArgument& argument);
  std::string FullUnitName(const UnitReference& unit);
  void KeepUsedUnit(TInterpreter* used);
  TInterpreter* ResolveUnit(const UnitReference& reference);

  // Names
  TPoolVariable* SearchVariable(const std::string& name);
  TPoolVariable* SearchSingleName(const std::string& name);
  bool MayBeUsedByBase(const TInterpreter* owner) const;
  TEntriedProperty* SearchProperty(const std::string& name);
  TEntriedFunc* SearchFunc(const std::string& name);
  const PathElement& Find(PathElement* path);
  void FindMember(PathElement& element, bool first);
  TInterpreter* MemberUnit(const PathElement& element) const;
  TPoolVariable* VariableOf(PathElement* path);
  TEntriedProperty* PropertyOf(PathElement* path);
  Callee FunctionOf(PathElement* path);
  Callee FindFunction(TInterpreter* owner, const std::string& name);
  CodeList EnterObjects(PathElement* path, int& contexts);
  CodeList EnterObjects(PathElement* path);
  Target Resolve(PathElement* path);
  CodeList Plain(const Target& target, Do work);
  CodeList Access(const Target& target, Do work);
  Expression* MakeVariableRefExpr(PathElement* path);
  Expression* FunctionValue(PathElement* path, const Callee& callee, bool refuseVirtual);
  Expression* ReadProperty(PathElement* path, TEntriedProperty& property);
  Expression* MakePropertyNode(TEntriedProperty& property, Argument* subscripts, Expression* value, bool inContext,
                               TInterpreter* context);
  bool Evaluating() const { return evaluating_; }
  static bool HasFailed(const TPoolVariable& variable) {
    return variable.flags & VARIABLE_TYPED && variable.GetKind() == KIND_NONE;
  }
  bool CheckElement(const Target& target, bool read);
  void ReportDynamic(const TPoolVariable& variable);

  // Constants
  Operand ToOperand(INTTYPEDATA value);
  static INTTYPEDATA ToValue(const Operand& operand);
  Expression* Constant(const Operand& value);
  bool Run(const CodeList& code, Operand& result);
  Expression* Binary(uint8_t opcode, Expression* left, Expression* right, const TYPEINFO& type);
  Expression* Unary(uint8_t opcode, Expression* value, const TYPEINFO& type);

  // Calls
  enum class Fit { None, Same, ByValue, GivesType };
  Fit FitArgument(const Argument& argument, FUNCPARAMTYPE parameter, bool native) const;
  bool CheckArguments(const TBaseFunc& function, bool native, Argument* arguments, bool report);
  CodeList ArgumentCode(Argument* arguments);
  static bool IsMember(const TEntriedFunc& function, const TInterpreter* context);
  CodeList CallCode(TEntriedFunc& function, TInterpreter* context);
  Expression* CallScript(const TBaseFunc& signature, const CodeList& arguments, int count, const CodeList& call,
                         int contexts);
  Expression* CallScript(const TBaseFunc& signature, Argument* arguments, const CodeList& call, int contexts);
  Expression* FinishCall(const CodeList& call, const TBaseFunc& function, int arguments);
  TEntriedFunc* FindUsage(TInterpreter& unit, Argument* arguments);

  // Operators
  struct Operation {
    TEntriedFunc* function = nullptr;
    TInterpreter* foundIn = nullptr;
    bool ofRight = false;  // found in the unit of the right operand
  };
  void CandidateCodes(const TYPEINFO& type, std::vector<FUNCPARAMTYPE>& codes) const;
  Operation FindOperator(std::string_view text, const std::vector<FUNCPARAMTYPE>& left,
                         const std::vector<FUNCPARAMTYPE>& right, TInterpreter* leftUnit, TInterpreter* rightUnit);
  Expression* MakeOperatorExpr(std::string_view text, Expression* left, Expression* right);
  Expression* MakeVarOperatorExpr(std::string_view text, PathElement* path, Expression* value);
  Expression* Boolean(Expression* value);
  Expression* ShortCircuit(uint8_t jump, Expression* left, Expression* right);
  Expression* Choose(const CodeList& condition, const CodeList& whenTrue, const CodeList& whenFalse,
                     const TYPEINFO& type);
  bool CheckCounted(const Target& target);

  // Assignments and arrays
  bool CheckWritable(const Target& target);
  bool CheckCompound(const Target& target, uint8_t opcode, const TYPEINFO& type, Expression* value);
  Expression* WriteProperty(PathElement* path, TEntriedProperty& property, Expression* value);
  bool CheckArray(const Target& target, const char16_t* action, const char16_t* change);
  Argument* Slice(Expression* start, Expression* count, int otherwise, const char16_t* startError,
                  const char16_t* countError);

  TInterpreter& unit_;
  TCentralInterpretativeLayer& layer_;
  INTOPCODES& code_;
  int line_ = 0;  // where the last token before the parser's lookahead ended
  int errors_ = 0;
  int64_t lastLabel_ = -1;  // the highest position that a label was placed at
  std::vector<Evaluation> evaluations_;
  bool evaluating_ = false;

 private:
  NodeArena arena_;
  std::string lastMessage_;
};

// "+=" and its kin, by the instruction that they apply.
const char* CompoundOperatorText(int opcode);
// Native or a script's; null for a variable.
const TBaseFunc* FunctionOfAccessor(const Operand& accessor);

}  // namespace vexlor::SessionInterpreter
