#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// The static types of expressions and variables.
namespace vexlor::SessionInterpreter {

TYPEINFO ExpressionCompiler::TypeOf(const Expression& value) {
  if (value.type.type == TYPE_NONE) Error(u"演算の型情報が不明。");
  return value.type;
}

TYPEINFO ExpressionCompiler::TypeOf(const TPoolVariable& variable) {
  switch (variable.GetKind()) {
    case KIND_CHAR:
      return {TYPE_CHAR};
    case KIND_INTEGER:
      return {TYPE_INTEGER};
    case KIND_FLOAT:
      return {TYPE_FLOAT};
    case KIND_STRING:
      return {TYPE_STRING};
    case KIND_FUNC:
      return {TYPE_FUNC, variable.GetReferenceId()};
    case KIND_INTERPRETER:
      return {TYPE_INTERPRETER, variable.GetReferenceId()};
    case KIND_NONE:
      return {HasFailed(variable) ? TYPE_FAILED : uint8_t{TYPE_NONE}};
    default:
      return {};
  }
}

bool ExpressionCompiler::Is(const Expression& value, uint8_t type) {
  TYPEINFO actual = TypeOf(value);
  return actual.type == type || actual.type == TYPE_FAILED || type == TYPE_FAILED;
}

TYPEINFO ExpressionCompiler::ElementTypeOf(const TPoolVariable& array) {
  return {array.GetElementType(), array.GetReferenceId()};
}

bool ExpressionCompiler::SameType(const TYPEINFO& a, const TYPEINFO& b) const {
  if (a.type == TYPE_FAILED || b.type == TYPE_FAILED) return true;
  return a == b || (a.type == TYPE_FUNC && b.type == TYPE_FUNC && layer_.FuncTypeMatches(a.subtype, b.subtype));
}

TYPEINFO ExpressionCompiler::CodeToTypeInfo(FUNCPARAMTYPE type) {
  switch (StripReference(type)) {
    case PARAM_CHR:
      return {TYPE_CHAR};
    case PARAM_INT:
      return {TYPE_INTEGER};
    case PARAM_FLT:
      return {TYPE_FLOAT};
    case PARAM_STR:
      return {TYPE_STRING};
  }
  switch (ParamRange(StripReference(type))) {
    case 0:
      return {};
    case PARAM_FUNC:
      return {TYPE_FUNC, ReferenceId(type)};
    case PARAM_USE:
      return {TYPE_INTERPRETER, ReferenceId(type)};
  }
  Error(u"演算の型情報に配列が含まれている。");
  return {};
}

// What + - * / % give for these operands. Only "+" joins `strings`; "%" `formats` whatever follows a string.
TYPEINFO ExpressionCompiler::ArithmeticType(const Expression& left, const Expression& right, bool strings,
                                            bool formats) {
  TYPEINFO a = TypeOf(left), b = TypeOf(right);
  if (SameType(a, b)) return a.type == TYPE_FAILED ? a : b;
  auto isWhole = [](uint8_t type) { return type == TYPE_INTEGER || type == TYPE_CHAR; };
  auto isNumber = [&](uint8_t type) { return isWhole(type) || type == TYPE_FLOAT; };
  auto isText = [](uint8_t type) { return type == TYPE_STRING || type == TYPE_CHAR; };
  if (isWhole(a.type) && isWhole(b.type)) return {TYPE_INTEGER};
  if (isNumber(a.type) && isNumber(b.type)) return {TYPE_FLOAT};
  if (strings && isText(a.type) && isText(b.type)) return {TYPE_STRING};
  if (formats && a.type == TYPE_STRING) return a;
  Error(u"演算の型情報が一致しない。");
  return {TYPE_FAILED};
}

// As messages call it.
std::string ExpressionCompiler::TypeName(FUNCPARAMTYPE type) const {
  static constexpr const char16_t* kNames[] = {
      u"",         u"文字",       u"整数",         u"実数",         u"文字列",
      u"整数配列", u"実数配列",   u"文字列配列",   u"文字変数",     u"整数変数",
      u"実数変数", u"文字列変数", u"整数配列変数", u"実数配列変数", u"文字列配列変数"};
  static constexpr const char16_t* kRangeNames[] = {
      u"関数参照型",         u"関数参照型配列",         u"関数参照型変数",         u"関数参照型配列変数",
      u"オブジェクト参照型", u"オブジェクト参照型配列", u"オブジェクト参照型変数", u"オブジェクト参照型配列変数"};
  FUNCPARAMTYPE range = ParamRange(type);
  if (!range) return FromUnicode(kNames[type]);
  std::string name = FromUnicode(kRangeNames[(range - PARAM_FUNC) / PARAM_RANGE]);
  if (range >= PARAM_USE) {
    if (TInterpreter* unit = layer_.GetInterpreterById(ReferenceId(type))) name += "(" + unit->GetUnitName() + ")";
  } else if (TEntriedFunc* function = layer_.GetFuncById(ReferenceId(type))) {
    name += "(" + function->name + ")";
  }
  return name;
}

// Gives a variable its type while the unit compiles; code does the same when it runs (TypeSlot).
void ExpressionCompiler::SetType(TPoolVariable& variable, FUNCPARAMTYPE type) {
  variable.SetKind(KindOfCode(type));
  if (ParamRange(type)) variable.CreateInstance(&layer_, ReferenceId(type), false);
  variable.flags |= VARIABLE_TYPED;
}

// Without `makeObject` the variable waits for the object that it is given next.
CodeList ExpressionCompiler::TypeSlot(const TPoolVariable& variable, bool makeObject) {
  int slot = unit_.YYGetAutoVariableStackLocation(&variable);
  bool array = variable.IsArray() && variable.GetKind() != KIND_STRING;
  TYPEINFO type = array ? ElementTypeOf(variable) : TypeOf(variable);
  CodeList code = Join({Op(OP_PUSH, int{type.type}), Op(OP_SLOT_TYPE, slot)});
  if (type.subtype >= 0 && (makeObject || array || type.type != TYPE_INTERPRETER))
    code = Join({code, Op(OP_PUSH, type.subtype), Op(OP_SLOT_INSTANCE, slot)});
  if (array) code = Join({code, Op(OP_SLOT_ARRAY, slot)});
  return code;
}

// A variable that was declared without a type takes that of its first value, until its scope ends.
void ExpressionCompiler::TypeByFirstUse(TPoolVariable& variable, FUNCPARAMTYPE type) {
  SetType(variable, type);
  // The value may come under a condition: without it the variable is empty, but of this type.
  const auto place = untyped_.find(&variable);
  if (place != untyped_.end() && (!variable.IsArray() || variable.GetKind() == KIND_STRING)) {
    const uint32_t tag = place->second;
    // The step of a "for" is moved behind its body.
    if (tag + 1 < code_.size() && code_[tag + 1].opcode == OP_SLOT_TYPE &&
        code_[tag + 1].operand.Integer == unit_.YYGetAutoVariableStackLocation(&variable))
      code_.SetOperand(tag, int{TypeOf(variable).type});
  }
  unit_.YYRecordAbstractVariable(&variable);
}

bool ExpressionCompiler::CheckNotInSwitch() {
  if (!unit_.YYIsCurrentSwitchScope()) return true;
  Error(u"switch文に属するスコープ{}には、変数を定義できない。");
  return false;
}

}  // namespace vexlor::SessionInterpreter
