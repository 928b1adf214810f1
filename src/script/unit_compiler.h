/*
 * Turns what the parser reads into the instructions of one unit. NextToken supplies the tokens,
 * and each construct calls a method that gets and returns nodes from a shared arena. An expression
 * travels upwards as a node with a list of instructions and a type, until a statement writes the
 * list into the unit's code. Calls that begin a block, loop, switch or function must be matched by
 * those that end it, since the open ones are kept on a stack. Errors are counted and leave a node
 * of a failed type behind, so that the parser can go on.
 */
#pragma once

#include <initializer_list>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/errors.h"
#include "platform/text.h"
#include "script/lexer.h"
#include "script/node_arena.h"
#include "script/syntax.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// Compiles one unit. The grammar calls it for every construct that it has read; expressions come as lists of
// instructions with a type, statements and declarations are written into the unit at once. What is wrong is reported
// and compiling goes on; a unit with errors never runs.
class UnitCompiler : private Lexer::Listener {
 public:
  // Keeps a reference to the unit, which has to outlive the compiler.
  explicit UnitCompiler(TInterpreter& unit);
  void Compile(const std::string& inlineUses);

  // For the parser.
  int NextToken(SCRIPT_STYPE& value);
  void SyntaxError(const char* message);
  void Recover();
  template <class T>
  T* Make(const T& value) {
    return arena_.Make(value);
  }
  // Nodes that came from Make mustn't be used after this, so it belongs between constructs, when
  // the parser holds none.
  void ResetNodes() { arena_.Reset(); }

  // Units: unit_headers.cpp. The first two are false when the parse ends here.
  bool UnitHeader(const std::string& name, const ScriptString* suffix, const NameList* templateParameters,
                  UnitReference* base);
  bool SessionDirective(const std::string& name);
  void Uses(UnitReference* units);
  void Friends(UnitReference* units);
  FUNCPARAMTYPE ObjectTypeCode(const UnitReference& unit);
  FUNCPARAMTYPE FunctionTypeCode(const std::string& name);

  // Declarations: declarations.cpp
  TPoolVariable* DeclaredName(const std::string& name);
  void DeclareUntyped(VariableList* variables);
  void DeclareVariables(VariableList* variables, FUNCPARAMTYPE type);
  void InitialiseVariable(TPoolVariable* variable, Expression* value);
  void InitialiseArray(TPoolVariable* variable, const ArrayInitialiser& initialiser);
  void DeclareConstant(TPoolVariable* variable, Expression* value);
  void DeclareConstantArray(TPoolVariable* variable, const ArrayInitialiser& initialiser);
  // Each enumeration counts from 0 again; without this the numbers would go on from the one
  // before.
  void BeginEnumeration() { nextEnumerator_ = 0; }
  void DeclareEnumerator(TPoolVariable* variable, Expression* value);
  void CheckRange(InitialValue& range);

  // Values that are known while the unit compiles: constants.cpp
  void BeginEvaluation(bool always);
  // Closes what BeginEvaluation opened. The two calls nest, as the stack evaluations_ shows, and
  // have to be paired.
  Expression* Evaluate(Expression* expression);
  Expression* IntegerLiteral(int value);
  Expression* FloatLiteral(float value);
  Expression* StringLiteral(ScriptString* value);
  Expression* CharacterLiteral(char value);

  // Statements: statements.cpp
  void RefuseStatement();
  void BeginBlock();
  void EndBlock();
  // The label goes back to the parser, which hands it to BeginElse as `otherwise` when an else
  // part follows. BeginElse returns another label in its turn, and Place puts a label into the
  // code. A label that is never placed leaves its jumps without a target.
  TPoolLabel* BeginIf(Expression* condition);
  TPoolLabel* BeginElse(TPoolLabel* otherwise);
  void BeginDo();
  // "do" has an end of its own because its condition is read last; the other loops end with
  // EndLoop.
  void EndDo(Expression* condition);
  void BeginWhile();
  void WhileCondition(Expression* condition);
  // A "for" takes its calls in the order of the source: BeginFor, BeginForCondition, BeginForStep
  // with the condition just read, BeginForBody and, behind the body, EndLoop. The step is read
  // before the body but runs after it, so its instructions are set aside in the OpenBlock and
  // InsertStep brings them back.
  void BeginFor();
  void BeginForCondition();
  void BeginForStep(Expression* condition);
  void BeginForBody();
  void BeginForeach();
  void BeginForeachBody(bool reverse, VariableList* variables, const ForeachSource& source);
  void EndLoop();
  void BeginSwitch(Expression* value);
  void Case(Expression* first, Expression* last);
  void Default();
  void EndSwitch();
  void Break();
  void Continue();
  void DefineLabel(const std::string& name);
  void Goto(const std::string& name);
  void Gosub(const std::string& name);
  void Return(Expression* value);
  void Exit(Expression* value);
  void Assert(Expression* condition);
  void ExpressionStatement(Expression* expression);
  void Place(TPoolLabel* label);

  // Functions: functions.cpp
  Parameter* MakeParameter(FUNCPARAMTYPE type, const std::string* name, Parameter* next) {
    // The braces fill the fields by position, so their order must stay that of Parameter. The new
    // one goes in front of `next`: for (a, b) the parameter b is made first and then passed as the
    // `next` of a.
    return Make<Parameter>({type, name, next});
  }
  OperatorName* MakeOperatorName(std::string_view text, OperatorName::Form form);
  const std::string* FreeEntityName(const std::string* name);
  void CheckVirtualAllowed();
  void DeclareFunction(const FunctionHead& head);
  void BeginFunction(const FunctionHead& head);
  void EndFunction();
  void DeclareFunctionType(const std::string* name, Parameter* parameters, FUNCPARAMTYPE returnType);
  void ImportDllFunction(Expression* library, int convention, const std::string* name, Parameter* parameters,
                         FUNCPARAMTYPE returnType);

  // Properties: properties.cpp
  void AddAccessor(PropertySections& sections, const std::string& section, const std::string& accessor);
  void AddElementAccessor(PropertySections& sections, const std::string& section, const std::string& accessor,
                          Expression* index);
  // Comes after AddAccessor and AddElementAccessor have filled `sections`; here they are only
  // read.
  void DeclareProperty(const std::string* name, Parameter* indexes, FUNCPARAMTYPE type,
                       const PropertySections& sections);

  // Names: names.cpp
  Expression* MakeVariableExpr(PathElement* path);
  Argument* MakeArgumentExpr(PathElement* path);
  Argument* MakeArgument(Expression* value);

  // Operators: operator_expressions.cpp
  Expression* Compare(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  // `opcode` is the built-in instruction and `text` the operator as it is written, which the
  // search for an operator function needs. A caller must pass two that belong together, or
  // operands of different types would get different operators.
  Expression* Arithmetic(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* Bitwise(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  Expression* Shift(uint8_t opcode, std::string_view text, Expression* left, Expression* right);
  // The right operand has to come as a list that isn't written yet, because a jump over it must go
  // between the two.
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
  // Two flags cover four forms: ++x is up and prefix, x-- is neither. With x at 5, ++x has the
  // value 6 and x++ the value 5; both leave 6 in x.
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

 private:
  // One instruction in its three forms, by where the variable lives.
  struct Family {
    // Filled by position, so a new family must name its instructions in this order. Most carry the
    // endings _D, _S and _I; OP_PUSH is the direct form without an ending.
    uint8_t direct, slot, instance;
  };
  // How the variable of a path is reached.
  struct Target {
    TPoolVariable* variable = nullptr;
    Argument* subscripts = nullptr;
    TInterpreter* owner = nullptr;  // the unit that the last name was looked up in
    // A number in the owner's variables means nothing in those of another unit, so it is used
    // together with `owner` only.
    int index = -1;                 // in that unit's variables
    Operand operand;
    CodeList enter;    // enters the objects before the last name
    // For a.b.c the objects a and b are entered, which makes 2. The same number has to go to Leave
    // afterwards, or the code that follows would still run inside the objects.
    int contexts = 0;  // and how many they are
    // This and Auto read through `variable`, so they may be asked only once it is set.
    bool Typed() const { return variable->flags & VARIABLE_TYPED; }
    bool Auto() const { return variable->flags & VARIABLE_AUTO; }
  };
  // A name inside a unit: a variable or a property.
  struct Member {
    TPoolVariable* variable = nullptr;
    TEntriedProperty* property = nullptr;
  };
  // A function found for a name: a script's or a native one.
  struct Callee {
    TEntriedFunc* function = nullptr;
    TEntriedDllFunc* dllFunction = nullptr;
    // Either kind of function will do. Being explicit, it serves in conditions but doesn't turn a
    // Callee into a number by accident.
    explicit operator bool() const { return function || dllFunction; }
  };
  // The forms of reading and writing that several constructs share.
  static constexpr Family kPush{OP_PUSH, OP_PUSH_S, OP_PUSH_I};
  static constexpr Family kAssign{OP_ASSIGN_D, OP_ASSIGN_S, OP_ASSIGN_I};
  static constexpr Family kReference{OP_REFERENCE_D, OP_REFERENCE_S, OP_REFERENCE_I};
  static constexpr Family kElement{OP_ELEMENT_D, OP_ELEMENT_S, OP_ELEMENT_I};
  static constexpr Family kSetElement{OP_SET_ELEMENT_D, OP_SET_ELEMENT_S, OP_SET_ELEMENT_I};
  static constexpr Family kSetElementPop{OP_SET_ELEMENT_POP_D, OP_SET_ELEMENT_POP_S, OP_SET_ELEMENT_POP_I};
  static constexpr Family kCount{OP_COUNT_D, OP_COUNT_S, OP_COUNT_I};
  static constexpr Family kSetCount{OP_SET_COUNT_D, OP_SET_COUNT_S, OP_SET_COUNT_I};
  static constexpr Family kInc{OP_INC_D, OP_INC_S, OP_INC_I};
  static constexpr Family kDec{OP_DEC_D, OP_DEC_S, OP_DEC_I};
  static constexpr Family kIncElement{OP_INC_ELEMENT_D, OP_INC_ELEMENT_S, OP_INC_ELEMENT_I};
  static constexpr Family kDecElement{OP_DEC_ELEMENT_D, OP_DEC_ELEMENT_S, OP_DEC_ELEMENT_I};
  // How messages call the two sides of a property.
  static constexpr const char16_t* kRead = u"read";
  static constexpr const char16_t* kWrite = u"write";

  enum class Fit { None, Same, ByValue, GivesType };
  struct Operation {
    // Null while no operator function has been found.
    TEntriedFunc* function = nullptr;
    TInterpreter* foundIn = nullptr;
    bool ofRight = false;  // found in the unit of the right operand
  };
  struct Evaluation {
    bool outer;  // whether an enclosing value is evaluated too
    // Compared with errors_ afterwards, this tells whether the value itself went wrong: with 2
    // before and 3 after it did, while the 2 belong to earlier code.
    int errors;  // before this one
  };
  struct OpenBlock {
    struct KeptInstruction {
      uint8_t opcode;
      int32_t line;
      // The step is out of the unit's code while the body is compiled, so the copy has to hold its
      // operand by itself. The line is kept too, so that the instructions still belong to the
      // step's line and not to the end of the body.
      HeldOperand operand;
    };
    // How many variables a scope has is known only when it closes, so the position is remembered
    // until then.
    uint32_t autos = 0;           // the instruction that makes the variables of the scope
    TPoolLabel* again = nullptr;  // where "do" and "for" begin anew
    uint32_t step = 0;            // where the step of a "for" is read
    // Separates the step's own labels from older ones. With 7 labels before the step and 9 after
    // it, those at 7 and 8 belong to the step and have to move with its code.
    size_t labels = 0;            // of the unit before that
    std::vector<KeptInstruction> stepCode;
    std::vector<TPoolLabel*> stepLabels;
    // Separate from the loop's own labels, because a jump out of an inner block must first drop
    // the variables of that block or the stack would be left too high.
    TPoolLabel* breaks = nullptr;  // leave the block's variables behind on the way out of the loop around it
    TPoolLabel* continues = nullptr;
  };

  // Lexer::Listener
  const std::string* InternName(std::string_view name) override;
  ScriptString* InternText(std::string text) override;
  void LexicalError(const std::string& message) override;

  // Messages are made of Unicode literals and of names in internal text.
  static std::string Piece(const char16_t* text) { return FromUnicode(text); }
  // Names are in internal text already and pass through unchanged; only the literals need
  // converting.
  static const std::string& Piece(const std::string& text) { return text; }
  static std::string Piece(int number) { return std::to_string(number); }
  template <class... Pieces>
  void Error(const Pieces&... pieces) {
    // The fold starts from a std::string, so the pieces are appended from left to right: a
    // literal, a name and the number 3 become one text that ends in "3". The line is that of the
    // last token before the lookahead, since the lookahead may already be on the next one.
    Report((std::string() + ... + Piece(pieces)), line_);
  }
  // The same for a construct that then has no value.
  template <class... Pieces>
  Expression* Refuse(const Pieces&... pieces) {
    // The caller gets a node of type TYPE_FAILED instead of null and can return it as any other
    // expression. Checks further up can recognise the type and needn't report the same mistake
    // again.
    Error(pieces...);
    return Empty();
  }
  void Report(const std::string& message, int line);

  // Code: code_lists.cpp
  CodeList Op(uint8_t opcode, const Operand& operand = {});
  CodeList Join(std::initializer_list<CodeList> parts);
  CodeList Copy(const CodeList& code);
  // With nothing to remove the list is empty, so that callers can join it without a test: Pop(0)
  // adds no instruction, and Pop(2) adds one OP_POP with the operand 2. Leave works the same way
  // for entered objects.
  CodeList Pop(int count) { return count > 0 ? Op(OP_POP, count) : CodeList(); }
  CodeList Leave(int contexts) { return contexts > 0 ? Op(OP_LEAVE_OBJECTS, contexts) : CodeList(); }
  void Emit(uint8_t opcode, const Operand& operand = {});
  // Write and Emit add to the unit's code, whereas Op and Join only make lists. An expression
  // stays a list for as long as its place is open, because an operator may still put instructions
  // before or behind it.
  void Write(const CodeList& code);
  TPoolLabel* MakeLabel() { return unit_.MakePoolLabel(std::string()); }
  TPoolLabel* MakeReturnLabel();
  // The node lives in the arena, so it lasts only until ResetNodes.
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

  // Units
  void Defer();
  void AwaitUnit(const TInterpreter& other);
  // True for a unit that was never put off and for one that has just been put off, which still has
  // UNIT_SILENT. With UNIT_DEFERRED alone this is the repeated compilation, and the result is
  // false.
  bool FirstAttempt() const { return unit_.state & UNIT_SILENT || !(unit_.state & UNIT_DEFERRED); }
  void Inherit(const UnitReference& reference);
  std::string ConstantText(const Operand& value);
  std::string TemplateArgumentText(const TemplateArgument& argument);
  std::string FullUnitName(const UnitReference& unit);
  void CheckNotBase(const std::string& name);
  void KeepUsedUnit(TInterpreter* used);
  TInterpreter* ResolveUnit(const UnitReference& reference);

  // Names
  TPoolVariable* SearchVariable(const std::string& name);
  TPoolVariable* SearchSingleName(const std::string& name);
  TEntriedProperty* SearchProperty(const std::string& name);
  TEntriedFunc* SearchFunc(const std::string& name);
  Member FindMember(TInterpreter* context, const PathElement& element, bool first);
  TInterpreter* MemberUnit(const Member& member);
  TInterpreter* PathOwner(PathElement* path);
  TPoolVariable* FindPathVariable(PathElement* path);
  TEntriedProperty* FindPathProperty(PathElement* path);
  Callee FindPathFunction(PathElement* path);
  Callee FindFunction(TInterpreter* owner, const std::string& name);
  // `contexts` comes back with the number of objects that the code enters; the caller needs it for
  // Leave once the call is made.
  CodeList MakeOverloadExpr(PathElement* path, int& contexts);
  Target Resolve(PathElement* path);
  CodeList Plain(const Target& target, const Family& family);
  CodeList Access(const Target& target, const Family& family);
  Expression* MakeVariableRefExpr(PathElement* path);
  Expression* FunctionValue(PathElement* path, const Callee& callee, bool refuseVirtual);
  Expression* ReadProperty(PathElement* path, TEntriedProperty& property);
  bool Evaluating() const { return evaluating_; }
  static bool HasFailed(const TPoolVariable& variable) {
    // A declaration that went wrong is marked as typed but without a kind. An untyped variable
    // that waits for its first use has no kind either, so the flag is what tells the two apart.
    return variable.flags & VARIABLE_TYPED && variable.GetKind() == KIND_NONE;
  }
  bool CheckElement(const Target& target, bool read);
  void ReportDynamic(const TPoolVariable& variable);

  // Constants
  Operand ToOperand(INTTYPEDATA value);
  // Goes the opposite way to ToOperand: a constant passes between the operand of an instruction
  // and a value that can be computed with.
  static INTTYPEDATA ToValue(const Operand& operand);
  Expression* Constant(const Operand& value);
  // Executes code while the unit is still being compiled, so that 2 + 3 can become the constant 5.
  // `result` counts only when the return value is true.
  bool Run(const CodeList& code, Operand& result);
  void ReportFailure(const Exception& exception);
  Expression* Binary(uint8_t opcode, Expression* left, Expression* right, const TYPEINFO& type);
  Expression* Unary(uint8_t opcode, Expression* value, const TYPEINFO& type);

  // Declarations
  bool CheckFailed(TPoolVariable& variable, const Expression& value, const char16_t* kind);
  bool CheckUntyped(const TPoolVariable& variable);
  FUNCPARAMTYPE ElementCode(TPoolVariable& variable, const ArrayInitialiser& initialiser, const char16_t* kind);
  void FillArray(TPoolVariable& variable, FUNCPARAMTYPE type, const ArrayInitialiser& initialiser);

  // Statements
  void OpenScope();
  // Pairs with OpenScope. The number of variables that a scope leaves is what DropScope needs to
  // take them off the stack.
  int CloseScope();
  void DropScope(int variables);
  // Puts the kept step behind the body and moves its labels along. If the step was read at
  // position 10 and comes back at 21, a label from position 11 belongs at 22; left at 11, it would
  // send a jump into the body.
  void InsertStep(const OpenBlock& block);
  CodeList Condition(Expression* condition);
  bool DropValue();
  void TypeLoopVariable(TPoolVariable& variable, const TYPEINFO& type);
  void ForeachValue(bool reverse, TPoolVariable* element, TPoolVariable* index, const ForeachSource& range,
                    TPoolLabel* next, TPoolLabel* end);
  void ForeachElement(bool reverse, TPoolVariable* element, TPoolVariable* index, PathElement* path, TPoolLabel* next,
                      TPoolLabel* end);

  // Functions
  std::string OperatorFunctionName(const FunctionHead& head);
  std::string UsageName(const Parameter* parameters) const;
  std::string DeclaredFunctionName(const FunctionHead& head, bool definition);
  TEntriedFunc* MakeFunction(const std::string& name, const FunctionHead& head);
  TEntriedFunc* DefineFunction(const std::string& name, const FunctionHead& head);
  void MakeVirtualVariable(TEntriedFunc& function);
  void CompareWithBase(const TEntriedFunc& base, const FunctionHead& head);
  void CompareWithPrototype(const TEntriedFunc& prototype, const FunctionHead& head);

  // Calls
  Fit FitArgument(const Argument& argument, FUNCPARAMTYPE parameter, bool native) const;
  bool CheckArguments(const TBaseFunc& function, bool native, Argument* arguments, bool report);
  CodeList ArgumentCode(Argument* arguments);
  static bool IsMember(const TEntriedFunc& function, const TInterpreter* context);
  CodeList CallCode(TEntriedFunc& function, TInterpreter* context);
  // For arguments whose code is made already. `count` has to be passed along, because a list of
  // instructions doesn't tell how many values it leaves on the stack.
  Expression* CallScript(const TBaseFunc& signature, const CodeList& arguments, int count, const CodeList& call,
                         int contexts);
  Expression* CallScript(const TBaseFunc& signature, Argument* arguments, const CodeList& call, int contexts);
  Expression* FinishCall(const CodeList& call, const TBaseFunc& function, int arguments);
  TEntriedFunc* FindUsage(TInterpreter& unit, Argument* arguments);

  // Operators
  void CandidateCodes(const TYPEINFO& type, std::vector<FUNCPARAMTYPE>& codes) const;
  // A signature holds one code for each operand, so the candidates are combined: 2 codes on the
  // left and 3 on the right make up to 6 names to look for. The two units say where to look, and
  // the result tells which of them had the function.
  Operation FindOperator(std::string_view text, const std::vector<FUNCPARAMTYPE>& left,
                         const std::vector<FUNCPARAMTYPE>& right, TInterpreter* leftUnit, TInterpreter* rightUnit);
  Expression* MakeOperatorExpr(std::string_view text, Expression* left, Expression* right);
  Expression* MakeVarOperatorExpr(std::string_view text, PathElement* path, Expression* value);
  Expression* Boolean(Expression* value);
  // `jump` is the one thing in which "and" and "or" differ: it leaves out the right operand once
  // the left one has settled the result, which is a false value for "and" and a true one for "or".
  Expression* ShortCircuit(uint8_t jump, Expression* left, Expression* right);
  // Only one of the two branches runs, so both must leave a value of the same `type` for the code
  // that follows.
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

  // Properties
  PropertySection* SectionOf(PropertySections& sections, const std::string& name);
  bool BindVariable(const TEntriedProperty& property, const PropertySection& section, const char16_t* name,
                    std::vector<int32_t>& order, int32_t& fixedIndex);
  bool MatchIndexes(const TEntriedProperty& property, const TBaseFunc& function, const char16_t* name,
                    std::vector<int32_t>& order, std::vector<bool>& used);
  bool BindReader(TEntriedProperty& property, const PropertySection& section);
  bool BindWriter(TEntriedProperty& property, const PropertySection& section);
  Expression* MakePropertyNode(TEntriedProperty& property, Argument* subscripts, Expression* value, bool inContext,
                               TInterpreter* context);

  // References are bound once, in the constructor. If the unit got another layer while it
  // compiles, layer_ would still be the old one.
  TInterpreter& unit_;
  TCentralInterpretativeLayer& layer_;
  INTOPCODES& code_;
  Lexer lexer_;
  NodeArena arena_;
  int line_ = 0;  // where the last token before the parser's lookahead ended
  int nextLine_ = 0;
  int errors_ = 0;
  std::string lastMessage_;
  // One entry for each value under evaluation, the innermost last. evaluating_ holds the current
  // answer, and `outer` is what it goes back to when the entry is taken off.
  std::vector<Evaluation> evaluations_;
  bool evaluating_ = false;
  // The innermost block is at the back. Opening another one may move the elements, so a reference
  // to a block mustn't be kept across that.
  std::vector<OpenBlock> blocks_;
  TPoolLabel* functionEnd_ = nullptr;  // behind the code of the current function
  // Signed and wider than the positions, so that -1 can lie below every one of them while no label
  // is placed. A jump may arrive at a label, so instructions on its two sides can't be merged as
  // if they always ran together.
  int64_t lastLabel_ = -1;             // the highest position that a label was placed at
  int nextEnumerator_ = 0;
  // Being a set, it holds a library once, however many functions are imported from it.
  std::set<std::string> missingLibraries_;
};

// "+=" and its kin, by the instruction that they apply.
const char* CompoundOperatorText(int opcode);

}  // namespace vexlor::SessionInterpreter
