#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/type_codes.h"

// Functions, operators, constructors, function types and imports: their declarations, and the code around a body.
namespace vexlor::SessionInterpreter {

OperatorName* UnitCompiler::MakeOperatorName(std::string_view text, OperatorName::Form form) {
  return Make<OperatorName>({layer_.InternName(text), form});
}

// Null when the name is taken by something that a function can't stand beside.
const std::string* UnitCompiler::FreeEntityName(const std::string* name) {
  VisitedUses dllFunctions, definitions;
  bool taken = unit_.SearchDllFunc(*name, true, dllFunctions) || SearchProperty(*name) ||
               unit_.SearchFuncDef(*name, true, definitions);
  return taken ? nullptr : name;
}

void UnitCompiler::CheckVirtualAllowed() {
  if (!(unit_.state & UNIT_OBJECTIFIED))
    Error(u"現行ユニットは、オブジェクト化されていない為、virtual は利用できない。");
}

std::string UnitCompiler::UsageName(const Parameter* parameters) const {
  std::string name = unit_.unitName + ".usage";
  for (; parameters; parameters = parameters->next) name += "#" + std::to_string(parameters->type);
  return name;
}

// Checks what an operator function takes and gives. "" after an error.
std::string UnitCompiler::OperatorFunctionName(const FunctionHead& head) {
  std::string text = head.name->name ? *head.name->name : FromUnicode(u"<不明>");
  const Parameter* first = head.parameters;
  const Parameter* second = first ? first->next : nullptr;
  int count = 0;
  for (const Parameter* parameter = first; parameter; parameter = parameter->next) ++count;
  auto refuse = [&](auto... pieces) {
    Error(u"演算子 `", text, u"' 定義関数", pieces...);
    return std::string();
  };
  auto refuseType = [&](int number, const Parameter& parameter, const char16_t* reason) {
    return refuse(u"の ", number, u"番目の引数 `", *parameter.name, u"' の", reason);
  };
  constexpr const char16_t* kNotScalar = u"型は、演算に利用できない。";
  constexpr const char16_t* kNotReference = u"型は、変数参照型でなければならない。";

  if (head.returnType == PARAM_NONE) return refuse(u"は、値を返さなければならない。");
  if (!first) return refuse(u"は、引数の定義が必要。");
  switch (head.name->form) {
    case OperatorName::Unary:
    case OperatorName::Truth:
      if (count != 1) return refuse(u"は、引数が1つである必要がある。");
      break;
    case OperatorName::Binary:
    case OperatorName::Assignment:
      if (count != 2) return refuse(u"は、引数が2つである必要がある。");
      break;
    case OperatorName::Sign:
      if (count > 2) return refuse(u"は、引数が1つ(符号)か2つ(加減算)である必要がある。");
      break;
    case OperatorName::Step:
      if (count > 2) return refuse(u"は、引数が1つ(前置)か2つ(後置)である必要がある。");
      break;
    case OperatorName::Identifier:
      return refuse(u"は、サポートされていない。");
  }
  bool changes = head.name->form == OperatorName::Assignment || head.name->form == OperatorName::Step;
  if (changes && !IsReferenceCode(first->type)) return refuseType(1, *first, kNotReference);
  if (!changes && !IsScalarCode(first->type)) return refuseType(1, *first, kNotScalar);
  if (second && head.name->form == OperatorName::Step && second->type != PARAM_INT)
    return refuseType(2, *second, u"型は、整数型(後置型のダミー)でなければならない。");
  if (second && !IsScalarCode(second->type)) return refuseType(2, *second, kNotScalar);
  if (head.name->form == OperatorName::Truth && head.returnType != PARAM_INT)
    return refuse(u"の 戻り値は、 整数型でなければならない。");
  return OperatorSignature(text, first->type, second ? second->type : PARAM_NONE);
}

// The name that a declaration or definition enters; "" when it is refused.
std::string UnitCompiler::DeclaredFunctionName(const FunctionHead& head, bool definition) {
  auto refuse = [&](const char16_t* declared, const char16_t* defined) {
    Error(definition ? defined : declared);
    return std::string();
  };
  // A definition may follow its own declaration.
  auto isOwnPrototype = [&](const TEntriedFunc& function) {
    return definition && function.unit == &unit_ && function.declaredOnly;
  };
  if (head.form == FunctionHead::Usage) {
    if (!(unit_.state & UNIT_OBJECTIFIED))
      refuse(u"使用形式(usage)は、オブジェクト化されていないユニットには宣言できない。",
             u"使用形式(usage)は、オブジェクト化されていないユニットには定義できない。");
    if (head.isVirtual) Error(u"使用形式(usage)に、virtual は、指定できない。");
    std::string name = UsageName(head.parameters);
    VisitedUses visited;
    TEntriedFunc* known = unit_.SearchFunc(name, false, visited);
    if (!known || isOwnPrototype(*known)) return name;
    return refuse(u"このタイプの使用形式(usage)は、既に宣言されている。",
                  u"このタイプの使用形式(usage)は、既に定義されている。");
  }
  if (head.form == FunctionHead::Operator) {
    std::string name = OperatorFunctionName(head);
    TEntriedFunc* known = name.empty() ? nullptr : SearchFunc(name);
    bool overrides = known && head.isVirtual && known->isVirtual && unit_.InheritsFrom(known->unit);
    if (!known || overrides || isOwnPrototype(*known)) return name;
    return refuse(u"この演算定義関数は、既に宣言されている。", u"この演算定義関数は、既に定義されている。");
  }
  if (head.name->form != OperatorName::Identifier)
    return refuse(u"関数以外のもの宣言しようとしている。", u"関数以外のもの定義しようとしている。");
  if (!head.name->name) return refuse(u"この関数は、既に宣言されている。", u"この関数は、既に定義されている。");
  return *head.name->name;
}

void UnitCompiler::DeclareFunction(const FunctionHead& head) {
  std::string name = DeclaredFunctionName(head, false);
  if (name.empty()) return;
  if (SearchFunc(name)) return Error(u"この関数は、既に宣言、または、定義されている。");
  TEntriedFunc* function = MakeFunction(name, head);
  for (const Parameter* parameter = head.parameters; parameter; parameter = parameter->next)
    function->AddParam(*parameter->name, parameter->type);
  function->declaredOnly = true;
  function->globalSession = unit_.life & LIFE_GLOBAL_SESSION;
  if (head.isVirtual) MakeVirtualVariable(*function);
}

TEntriedFunc* UnitCompiler::MakeFunction(const std::string& name, const FunctionHead& head) {
  TEntriedFunc* function = unit_.MakeFunc(name, unit_.MakePoolLabel("@" + name + ".Begin"));
  function->isVirtual = head.isVirtual;
  function->returnType = head.returnType;
  if (head.form == FunctionHead::Operator) layer_.definedOperators.insert(*head.name->name);
  return function;
}

// Calls of a virtual function go through a variable of its name, which every derived unit may fill anew.
void UnitCompiler::MakeVirtualVariable(TEntriedFunc& function) {
  VisitedUses visited;
  TPoolVariable* variable = unit_.SearchPoolVariable(function.name, false, visited);
  if (!variable) variable = unit_.MakePoolVariable(function.name, true);
  if (function.id < 0) function.RegisterFuncId();
  variable->Assign(INTTYPEDATA::OfFunc(function.id + 1));
  variable->flags |= VARIABLE_TYPED | VARIABLE_FUNC;
}

// An override must look like the function of the base unit. One with fewer parameters is let pass.
void UnitCompiler::CompareWithBase(const TEntriedFunc& base, const FunctionHead& head) {
  const std::string& name = base.name;
  size_t position = 0;
  for (const Parameter* parameter = head.parameters; parameter; parameter = parameter->next) {
    if (position == base.params.size()) {
      Error(u"仮想関数 `", name, u"' の引数の数が継承元で宣言されているものよりも多すぎる。");
      break;
    }
    const auto& [baseName, baseType] = base.params[position++];
    int number = static_cast<int>(position);
    if (*parameter->name != baseName)
      Error(u"仮想関数 `", name, u"' の", number, u"番目の引数 `", *parameter->name,
            u"' の名前が継承元で宣言されているものと異なる。");
    if (parameter->type != baseType)
      Error(u"仮想関数 `", name, u"' の", number, u"番目の引数 `", *parameter->name,
            u"' の型が継承元で宣言されているものと異なる。");
  }
  if (head.returnType != base.returnType)
    Error(u"仮想関数 `", name, u"' の継承元で宣言されている戻り値の型が一致しない。");
}

void UnitCompiler::CompareWithPrototype(const TEntriedFunc& prototype, const FunctionHead& head) {
  const std::string& name = prototype.name;
  if (prototype.isVirtual && !head.isVirtual)
    Error(u"関数 `", name, u"' の事前宣言されているものには、virtual が使用されている。");
  if (!prototype.isVirtual && head.isVirtual)
    Error(u"関数 `", name, u"' の事前宣言されているものには、virtual が使用されていない。");
  if (prototype.returnType != head.returnType)
    Error(u"関数 `", name, u"' の事前宣言されている戻り値の型が一致しない。");
  size_t position = 0;
  for (const Parameter* parameter = head.parameters; parameter; parameter = parameter->next) {
    if (position == prototype.params.size())
      return Error(u"関数 `", name, u"' の引数の数が宣言されているものよりも多すぎる。");
    const auto& [declaredName, declaredType] = prototype.params[position++];
    int number = static_cast<int>(position);
    if (*parameter->name != declaredName)
      Error(u"関数 `", name, u"' の", number, u"番目の引数 `", *parameter->name,
            u"' の名前が宣言されているものと異なる。");
    if (parameter->type != declaredType)
      Error(u"関数 `", name, u"' の", number, u"番目の引数 `", *parameter->name,
            u"' の型が宣言されているものと異なる。");
  }
  if (position < prototype.params.size()) Error(u"関数 `", name, u"' の引数の数が宣言されているものよりも少ない。");
}

// The function that the definition fills: the declared one, or a new one.
TEntriedFunc* UnitCompiler::DefineFunction(const std::string& name, const FunctionHead& head) {
  TEntriedFunc* known = SearchFunc(name);
  if (known && known->unit == &unit_ && known->declaredOnly) {
    bool global = unit_.life & LIFE_GLOBAL_SESSION;
    if (known->globalSession != global)
      Error(u"関数の宣言されている場所が、", known->globalSession ? u"@global" : u"@local", u" であるが、",
            global ? u"@global" : u"@local", u" に関数を定義しようとしている。");
    CompareWithPrototype(*known, head);
    return known;
  }
  if (known && known->isVirtual && head.isVirtual && known->unit != &unit_) {
    if (unit_.InheritsFrom(known->unit)) CompareWithBase(*known, head);
  } else if (known && head.isVirtual && !known->isVirtual) {
    Error(u"新規仮想関数 `", name, u"' は、既に登録済みの関数と参照が衝突している。");
  } else if (known) {
    Error(u"新規関数 `", name, u"' は、既に登録済みである。");
  }
  TEntriedFunc* function = MakeFunction(name, head);
  for (const Parameter* parameter = head.parameters; parameter; parameter = parameter->next)
    function->AddParam(*parameter->name, parameter->type);
  return function;
}

// Code that runs through the unit jumps over the body.
void UnitCompiler::BeginFunction(const FunctionHead& head) {
  functionEnd_ = MakeLabel();
  Emit(OP_JUMP, functionEnd_);
  // A refused function still has a body to check.
  std::string name = DeclaredFunctionName(head, true);
  TEntriedFunc* function = DefineFunction(name.empty() ? "@Refused." + std::to_string(errors_) : name, head);
  function->declaredOnly = false;
  Place(function->entry.get());
  OpenScope();
  // What is passed by value is copied into variables of the function; the rest stays where the caller put it.
  for (size_t i = 0; i < function->params.size(); ++i) {
    const auto& [parameterName, type] = function->params[i];
    int slot = static_cast<int>(i);
    if (!IsReferenceCode(type)) {
      Emit(OP_AX_FROM_SLOT, -slot - 3);
      Emit(OP_SLOT_FROM_AX, slot);
    }
    SetType(*unit_.YYMakeAutoVariable(parameterName, IsReferenceCode(type)), type);
  }
  if (function->isVirtual) MakeVirtualVariable(*function);
  unit_.YYCurrentFuncBegin(function);
}

void UnitCompiler::EndFunction() {
  CloseScope();
  // Without a "return" the result is empty, not what the last call gave.
  if (const TYPEINFO type = CodeToTypeInfo(unit_.YYGetCurrentFunc()->returnType); type.type != TYPE_NONE) {
    Operand empty;
    if (type.type == TYPE_STRING) empty = unit_.MakePoolString("");
    empty.Type = type.type;
    Emit(OP_PUSH, empty);
    Emit(OP_POP_AX);
  }
  Emit(OP_LEAVE_FRAME);
  Emit(OP_RETURN);
  unit_.YYCurrentFuncEnd();
  Place(functionEnd_);
}

void UnitCompiler::DeclareFunctionType(const std::string* name, Parameter* parameters, FUNCPARAMTYPE returnType) {
  if (!name) return Error(u"この関数は、既に定義されている。");
  TEntriedFunc* function = unit_.MakeFuncDef(*name);
  function->returnType = returnType;
  for (; parameters; parameters = parameters->next) function->AddParam(*parameters->name, parameters->type);
}

void UnitCompiler::ImportDllFunction(Expression* library, int convention, const std::string* name,
                                     Parameter* parameters, FUNCPARAMTYPE returnType) {
  if (!library->constant || library->type.type != TYPE_STRING)
    return Error(u"dllimport に指定する DLL ファイル名は、文字列型でなければならない。");
  if (!name) return Error(u"この関数は、既に定義されている。");
  const std::string& libraryName = library->code.first->value.String->text;
  TEntriedDllFunc* function = unit_.MakeDllFunc(libraryName, static_cast<TCallingConvention>(convention), *name);
  function->returnType = returnType;
  for (; parameters; parameters = parameters->next)
    function->AddParam(parameters->name ? *parameters->name : std::string(), parameters->type);
  // A library that isn't there is named once.
  if (!function->Resolved() && (function->Loaded() || missingLibraries_.insert(libraryName).second))
    Error(u"DLL `", libraryName, u"' の `", *name, u"' 関数が解決できない。");
}

}  // namespace vexlor::SessionInterpreter
