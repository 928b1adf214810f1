#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "script/compiler/expressions.h"
#include "script/compiler/lexer.h"

namespace vexlor::SessionInterpreter {

// Compiles one unit. The grammar calls it for every construct that it has read; statements and declarations are written
// into the unit at once.
class UnitCompiler : public ExpressionCompiler, private Lexer::Listener {
 public:
  explicit UnitCompiler(TInterpreter& unit);
  void Compile(const std::string& inlineUses);

  // For the parser.
  int NextToken(SCRIPT_STYPE& value);
  void SyntaxError(const char* message);
  void Recover();

  // Units: unit_headers.cpp. The first two are false when the parse ends here.
  bool UnitHeader(const std::string& name, const ScriptString* suffix, const NameList* templateParameters,
                  UnitReference* base);
  bool SessionDirective(const std::string& name);
  void Uses(UnitReference* units);
  void Friends(UnitReference* units);

  // Declarations: declarations.cpp
  TPoolVariable* DeclaredName(const std::string& name);
  void DeclareUntyped(VariableList* variables);
  void DeclareVariables(VariableList* variables, FUNCPARAMTYPE type);
  void InitialiseVariable(TPoolVariable* variable, Expression* value);
  void InitialiseArray(TPoolVariable* variable, const ArrayInitialiser& initialiser);
  void DeclareConstant(TPoolVariable* variable, Expression* value);
  void DeclareConstantArray(TPoolVariable* variable, const ArrayInitialiser& initialiser);
  void BeginEnumeration() { nextEnumerator_ = 0; }
  void DeclareEnumerator(TPoolVariable* variable, Expression* value);
  void CheckRange(InitialValue& range);

  // Statements: statements.cpp
  void RefuseStatement();
  void BeginBlock();
  void EndBlock();
  TPoolLabel* BeginIf(Expression* condition);
  TPoolLabel* BeginElse(TPoolLabel* otherwise);
  void EndIf(TPoolLabel* label) { Place(label); }
  void BeginDo();
  void EndDo(Expression* condition);
  void BeginWhile();
  void WhileCondition(Expression* condition);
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

  // Functions: functions.cpp
  Parameter* MakeParameter(FUNCPARAMTYPE type, const std::string* name, Parameter* next) {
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
  void DeclareProperty(const std::string* name, Parameter* indexes, FUNCPARAMTYPE type,
                       const PropertySections& sections);

 private:
  struct OpenBlock {
    struct KeptInstruction {
      uint8_t opcode;
      int32_t line;
      HeldOperand operand;
    };
    uint32_t autos = 0;           // the instruction that makes the variables of the scope
    TPoolLabel* again = nullptr;  // where "do" and "for" begin anew
    uint32_t step = 0;            // where the step of a "for" is read
    size_t labels = 0;            // of the unit before that
    std::vector<KeptInstruction> stepCode;
    std::vector<TPoolLabel*> stepLabels;
    TPoolLabel* breaks = nullptr;  // leave the block's variables behind on the way out of the loop around it
    TPoolLabel* continues = nullptr;
  };
  // How messages call the two sides of a property.
  static constexpr const char16_t* kRead = u"read";
  static constexpr const char16_t* kWrite = u"write";

  // Lexer::Listener
  const std::string* InternName(std::string_view name) override;
  ScriptString* InternText(std::string text) override;
  void LexicalError(const std::string& message) override;

  void Inherit(const UnitReference& reference);
  void CheckNotBase(const std::string& name);

  // Declarations
  bool CheckFailed(TPoolVariable& variable, const Expression& value, const char16_t* kind);
  bool CheckUntyped(const TPoolVariable& variable);
  FUNCPARAMTYPE ElementCode(TPoolVariable& variable, const ArrayInitialiser& initialiser, const char16_t* kind);
  void FillArray(TPoolVariable& variable, FUNCPARAMTYPE type, const ArrayInitialiser& initialiser);

  // Statements
  void OpenScope();
  int CloseScope();
  void DropVariables(int variables);
  void DropScope(int variables);
  void InsertStep(const OpenBlock& block);
  CodeList Condition(Expression* condition);
  bool DropValue();
  void TypeLoopVariable(TPoolVariable& variable, const TYPEINFO& type);
  int KeepObject(const Target& target);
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

  // Properties
  PropertySection* SectionOf(PropertySections& sections, const std::string& name);
  bool BindVariable(const TEntriedProperty& property, const PropertySection& section, const char16_t* name,
                    std::vector<int32_t>& order, int32_t& fixedIndex);
  bool MatchIndexes(const TEntriedProperty& property, const TBaseFunc& function, const char16_t* name,
                    std::vector<int32_t>& order, std::vector<bool>& used);
  bool BindReader(TEntriedProperty& property, const PropertySection& section);
  bool BindWriter(TEntriedProperty& property, const PropertySection& section);

  Lexer lexer_;
  int nextLine_ = 0;   // of the newest token
  int errorLine_ = 0;  // where a syntax error at it is: the line before when a ";" is missing there
  int openBraces_ = 0;
  bool skipping_ = false;   // behind a syntax error, up to the end of its block
  bool misread_ = false;    // what is wrong with the current statement has been told
  int outside_ = 0;         // the token that comes next: the blocks before it are being closed
  bool ended_ = false;      // the newest token ends a statement
  bool needsEnd_ = false;   // before another declaration there must be a ";"
  bool directive_ = false;  // it is "@"
  bool declares_ = false;   // it begins what stands outside blocks
  std::vector<OpenBlock> blocks_;
  std::vector<int> closedObjects_;     // the places of objects in the newest scope that was closed
  TPoolLabel* functionEnd_ = nullptr;  // behind the code of the current function
  int nextEnumerator_ = 0;
  std::set<std::string> missingLibraries_;
};

}  // namespace vexlor::SessionInterpreter
