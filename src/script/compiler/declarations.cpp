#include "script/check.h"
#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/type_codes.h"

// dim, const and enum. Variables of a block get type and value by code that runs, those of the unit while compiling.
namespace vexlor::SessionInterpreter {
namespace {

constexpr int kMostInitialValues = 1'000'000;

uint8_t ConversionTo(FUNCPARAMTYPE type) {
  return type == PARAM_CHR   ? OP_TO_CHAR
         : type == PARAM_INT ? OP_TO_INTEGER
         : type == PARAM_FLT ? OP_TO_FLOAT
                             : OP_TO_STRING;
}

}  // namespace

// The variable that a declaration is about: one that is visible already, or a new one.
TPoolVariable* UnitCompiler::DeclaredName(const std::string& name) {
  if (TPoolVariable* variable = unit_.YYSearchAutoVariable(name)) return variable;
  if (unit_.YYGetAutoScopeLevel() > 0) return unit_.YYMakeAutoVariable(name, false);
  if (TPoolVariable* variable = layer_.SearchSharedVariable(name)) return variable;
  if (TPoolVariable* variable = SearchVariable(name)) return variable;
  return unit_.MakePoolVariable(name, true);
}

bool UnitCompiler::CheckUntyped(const TPoolVariable& variable) {
  if (!(variable.flags & VARIABLE_TYPED)) return true;
  Error(u"変数 `", variable.name, u"' は、既に初期化されている。");
  return false;
}

// The first assignment gives these their type.
void UnitCompiler::DeclareUntyped(VariableList* variables) {
  for (; variables; variables = variables->next) {
    TPoolVariable& variable = *variables->variable;
    if (variable.flags & VARIABLE_AUTO) {
      if (variable.flags & VARIABLE_TYPED) continue;
      untyped_[&variable] = code_.size();
      Write(Join({Op(OP_PUSH, int{TYPE_INTEGER}), Op(OP_SLOT_TYPE, unit_.YYGetAutoVariableStackLocation(&variable))}));
      continue;
    }
    Error(u"変数 `", variable.name, u"' は、自動変数ではない為、型無しの初期化形式を利用できない。");
    variable.flags |= VARIABLE_TYPED;
  }
  CheckNotInSwitch();
}

void UnitCompiler::DeclareVariables(VariableList* variables, FUNCPARAMTYPE type) {
  for (; variables; variables = variables->next) {
    TPoolVariable& variable = *variables->variable;
    if (!CheckUntyped(variable)) continue;
    SetType(variable, type);
    if (variable.flags & VARIABLE_AUTO) Write(TypeSlot(variable));
  }
  CheckNotInSwitch();
}

void UnitCompiler::InitialiseVariable(TPoolVariable* variable, Expression* value) {
  if (!CheckUntyped(*variable)) return;
  if (CheckFailed(*variable, *value, u"変数")) return;
  if (!(variable->flags & VARIABLE_AUTO)) {
    variable->Assign(ToValue(value->code.first->value));
    variable->flags = (variable->flags | VARIABLE_TYPED) & ~VARIABLE_CONSTANT;
    return;
  }
  SetType(*variable, CodeOfType(value->type.type, value->type.subtype));
  PathElement* path = Make<PathElement>({&variable->name});
  path->last = path;
  if (Expression* assignment = MakeVarOperatorExpr("=", path, value)) {
    Write(Join({TypeSlot(*variable), assignment->code, Pop(1)}));
  } else {
    // The variable takes the object of the value; it makes none of its own.
    int slot = unit_.YYGetAutoVariableStackLocation(variable);
    Write(Join({TypeSlot(*variable, false), value->code, Op(OP_ASSIGN_POP_S, slot)}));
  }
  CheckNotInSwitch();
}

// Without a value the variable has no type, but counts as having one: what uses it isn't wrong because of that.
bool UnitCompiler::CheckFailed(TPoolVariable& variable, const Expression& value, const char16_t* kind) {
  if (value.type.type != TYPE_NONE && value.type.type != TYPE_FAILED) return false;
  if (value.type.type == TYPE_NONE) Error(kind, u" `", variable.name, u"' は、不明の型で初期化されようとしている。");
  variable.flags |= VARIABLE_TYPED;
  return true;
}

// The element type, or none after an error.
FUNCPARAMTYPE UnitCompiler::ElementCode(TPoolVariable& variable, const ArrayInitialiser& initialiser,
                                        const char16_t* kind) {
  const Expression& first = *initialiser.last->next->value;
  if (!initialiser.type && CheckFailed(variable, first, kind)) return PARAM_NONE;
  FUNCPARAMTYPE type = initialiser.type ? initialiser.type : CodeOfType(first.type.type, first.type.subtype);
  if (type > PARAM_STR) {
    Error(kind, u" `", variable.name, u"' は、不明な型で初期化されようとしている。");
    return PARAM_NONE;
  }
  return type;
}

void UnitCompiler::InitialiseArray(TPoolVariable* variable, const ArrayInitialiser& initialiser) {
  if (!CheckUntyped(*variable)) return;
  FUNCPARAMTYPE type = ElementCode(*variable, initialiser, u"変数");
  if (type == PARAM_NONE) return;
  SetType(*variable, ArrayCode(type));
  if (!(variable->flags & VARIABLE_AUTO)) return FillArray(*variable, type, initialiser);

  int slot = unit_.YYGetAutoVariableStackLocation(variable);
  auto append = [&] { return Join({Op(ConversionTo(type)), Op(OP_APPEND_S, slot)}); };
  Write(TypeSlot(*variable));
  for (InitialValue* element = initialiser.last->next;; element = element->next) {
    if (!element->end) {
      Write(Join({element->value->code, append()}));
    } else {
      // The current value stays on the stack; the end is compared before it is passed, as nothing may lie behind it.
      auto copy = [&] { return Join({Op(OP_COPY_AX), Op(OP_PUSH_AX)}); };
      TPoolLabel* again = MakeLabel();
      TPoolLabel* done = MakeLabel();
      Write(Join({element->value->code, copy(), Copy(element->end->code), Op(OP_LESS_EQUAL), Op(OP_JUMP_FALSE, done),
                  Op(OP_END_MARK, again), copy(), append(), copy(), element->end->code, Op(OP_LESS),
                  Op(OP_JUMP_FALSE, done), Op(OP_POP_AX), Op(OP_INC_AX), Op(OP_PUSH_AX), Op(OP_JUMP, again),
                  Op(OP_END_MARK, done), Pop(1)}));
    }
    if (element == initialiser.last) break;
  }
  CheckNotInSwitch();
}

// Of a variable outside every block: the values are known.
void UnitCompiler::FillArray(TPoolVariable& variable, FUNCPARAMTYPE type, const ArrayInitialiser& initialiser) try {
  int count = 0;
  auto append = [&](INTTYPEDATA value) {
    INTTYPEDATA element = type == PARAM_CHR   ? value.ToChar()
                          : type == PARAM_INT ? value.ToInteger()
                          : type == PARAM_FLT ? value.ToFloat()
                                              : value.ToString();
    variable.ArrayPush(element);
    ReleaseCell(element);
    return ++count <= kMostInitialValues;
  };
  for (InitialValue* element = initialiser.last->next;; element = element->next) {
    if (!element->value->constant || (element->end && !element->end->constant)) {
      if (element->end && element->value->type.type != TYPE_FAILED && element->end->type.type != TYPE_FAILED)
        Error(u"大域配列変数に対して利用する範囲指定子の両端の数値は、即値でなければならない。");
      return;
    }
    INTTYPEDATA value = ToValue(element->value->code.first->value);
    if (!element->end) {
      append(value);
    } else {
      int64_t last = ToValue(element->end->code.first->value).ToInteger().Integer;
      for (int64_t current = value.ToInteger().Integer; current <= last; ++current) {
        INTTYPEDATA step = INTTYPEDATA::OfInteger(static_cast<int32_t>(current));
        if (!append(value.Type == TYPE_CHAR ? step.ToChar() : step)) break;
      }
    }
    if (count > kMostInitialValues) {
      variable.SetCount(0);
      return Error(u"配列の初期値が多すぎる。");
    }
    if (element == initialiser.last) return;
  }
} catch (const Exception& exception) {
  Error(ReasonOf(exception));
}

// Both ends of a range must be whole numbers or characters alike.
void UnitCompiler::CheckRange(InitialValue& range) {
  if (!SameType(range.value->type, range.end->type)) {
    Error(u"範囲指定子の双方の型が一致しない");
  } else if (!Is(*range.value, TYPE_INTEGER) && !Is(*range.value, TYPE_CHAR)) {
    Error(u"範囲指定子の型は、文字型か整数型以外は許されない。");
  } else {
    return;
  }
  range.end = nullptr;
}

void UnitCompiler::DeclareConstant(TPoolVariable* variable, Expression* value) {
  if (!CheckUntyped(*variable) || CheckFailed(*variable, *value, u"定数")) return;
  variable->Assign(ToValue(value->code.first->value));
  variable->flags |= VARIABLE_TYPED | VARIABLE_CONSTANT | VARIABLE_READONLY;
}

void UnitCompiler::DeclareConstantArray(TPoolVariable* variable, const ArrayInitialiser& initialiser) {
  if (!CheckUntyped(*variable)) return;
  FUNCPARAMTYPE type = ElementCode(*variable, initialiser, u"定数");
  if (type == PARAM_NONE) return;
  SetType(*variable, ArrayCode(type));
  FillArray(*variable, type, initialiser);
  variable->flags |= VARIABLE_CONSTANT | VARIABLE_READONLY;
}

void UnitCompiler::DeclareEnumerator(TPoolVariable* variable, Expression* value) {
  if (value && value->type.type == TYPE_FAILED) {
    variable->flags |= VARIABLE_TYPED;
    return;
  }
  if (value && value->type.type != TYPE_INTEGER)
    return Error(u"列挙定数 `", variable->name, u"' は、整数型でなければならない。");
  if (!CheckUntyped(*variable)) return;
  if (value) nextEnumerator_ = value->code.first->value.Integer;
  variable->Assign(INTTYPEDATA::OfInteger(nextEnumerator_));
  variable->flags |= VARIABLE_TYPED | VARIABLE_CONSTANT | VARIABLE_READONLY;
  nextEnumerator_ = static_cast<int32_t>(static_cast<uint32_t>(nextEnumerator_) + 1);
}

}  // namespace vexlor::SessionInterpreter
