#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/type_codes.h"

// What reading and writing a property comes to.
namespace vexlor::SessionInterpreter {

const TBaseFunc* FunctionOfAccessor(const Operand& accessor) {
  return accessor.Type == TYPE_DLLFUNC ? static_cast<const TBaseFunc*>(accessor.DllFunc)
         : accessor.Type == TYPE_FUNC  ? accessor.Func
                                       : nullptr;
}

// Reads the property, or writes the value to it. `context` is the unit of the current object, which the path before
// the property has entered when `inContext` is set. Null when the property can't be used like this.
Expression* ExpressionCompiler::MakePropertyNode(TEntriedProperty& property, Argument* subscripts, Expression* value,
                                                 bool inContext, TInterpreter* context) {
  const std::string& name = property.name;
  const Operand& accessor = value ? *property.write : *property.read;
  if (accessor.Type == TYPE_NONE) {
    Error(u"プロパティ `", name, u"' は、", value ? u"write" : u"read", u" セクションを実装していない。");
    return nullptr;
  }
  auto wrongCount = [&]() -> Expression* {
    Error(u"プロパティ `", name, u"' のパラメタの数が一致しない。");
    return nullptr;
  };
  // Indexes and values belong outside the object.
  auto outside = [&](const CodeList& code) {
    return inContext && code.first ? Join({Op(OP_ENTER_SELF), code, Leave(1)}) : code;
  };

  if (accessor.Type != TYPE_VARIABLE) {
    const TBaseFunc& function = *FunctionOfAccessor(accessor);
    const std::vector<int32_t>& order = value ? property.writeArguments : property.readArguments;
    std::vector<Argument*> places(function.params.size());
    size_t count = 0;
    for (Argument* next; subscripts; subscripts = next, ++count) {
      next = subscripts->next;
      if (count < order.size()) places[order[count]] = subscripts;
    }
    if (count != order.size()) return wrongCount();
    if (value) places[property.valueParameter] = MakeArgument(value);
    Argument* arguments = nullptr;
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
      (*place)->next = arguments;
      arguments = *place;
    }
    int argumentCount = static_cast<int>(places.size());
    CheckArguments(function, accessor.Type == TYPE_DLLFUNC, arguments, true);
    CodeList code = outside(ArgumentCode(arguments));
    if (accessor.Type == TYPE_DLLFUNC)
      return FinishCall(Join({code, Op(OP_CALL_NATIVE, accessor)}), function, argumentCount);
    if (accessor.Func->isVirtual && !IsMember(*accessor.Func, property.unit))
      Error(u"プロパティ `", name, u"' の外部ユニットの仮想関数に設定されている", value ? u"ライト" : u"リード",
            u"セクションは呼び出すことができない。");
    return CallScript(function, code, argumentCount, CallCode(*accessor.Func, context), 0);
  }

  // A variable of the object; one of a plain unit is reached directly.
  TPoolVariable& variable = *accessor.Variable;
  Target target;
  target.variable = &variable;
  if (context) target.index = context->IndexOfPoolVariable(&variable);
  if (target.index < 0 && context && (context == property.unit || context->InheritsFrom(property.unit)))
    target.index = property.unit->IndexOfPoolVariable(&variable);
  target.operand = target.index >= 0 ? Operand(target.index) : Operand(&variable);
  int fixedIndex = value ? property.writeIndex : property.readIndex;
  if (value && variable.flags & VARIABLE_READONLY) {
    Error(u"プロパティ `", name, u"' のwrite用変数 `", variable.name, u"' は、定数であるため、値は代入できない。");
    return nullptr;
  }

  bool whole = !subscripts && fixedIndex < 0 && (!variable.IsArray() || variable.GetKind() == KIND_STRING);
  if (whole) {
    TYPEINFO type = TypeOf(variable);
    if (!value) return Value(Plain(target, Do::Push), type);
    if (!SameType(TypeOf(*value), type))
      Error(u"プロパティ `", name, u"' のwrite用変数 `", variable.name, u"' に代入する型が一致しない。");
    return Value(Join({outside(value->code), Plain(target, Do::Assign)}), type);
  }
  bool element = variable.IsArray() && (subscripts ? !subscripts->next && fixedIndex < 0 : fixedIndex >= 0);
  if (!element) return wrongCount();
  Expression* index = subscripts ? subscripts->value : IntegerLiteral(fixedIndex);
  TYPEINFO type = ElementTypeOf(variable);
  if (!Is(*index, TYPE_INTEGER))
    Error(u"プロパティ `", name, u"' の配列パラメタは、整数型でなければならない。");
  else if (value && !SameType(TypeOf(*value), type))
    Error(u"プロパティ `", name, u"' のwrite用配列変数 `", variable.name, u"[]' に代入する型が一致しない。");
  if (!value) return Value(Join({outside(index->code), Plain(target, Do::Element)}), type);
  return Value(Join({outside(Join({value->code, index->code})), Plain(target, Do::SetElement)}), type);
}

}  // namespace vexlor::SessionInterpreter
