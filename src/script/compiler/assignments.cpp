#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Assignments, and the operators that change a variable. Each leaves its value on the stack.
namespace vexlor::SessionInterpreter {
namespace {

bool IsShift(uint8_t opcode) {
  return opcode == OP_SHIFT_LEFT || opcode == OP_SHIFT_RIGHT;
}

}  // namespace

const char* CompoundOperatorText(int opcode) {
  switch (opcode) {
    case OP_ADD:
      return "+=";
    case OP_SUBTRACT:
      return "-=";
    case OP_MULTIPLY:
      return "*=";
    case OP_DIVIDE:
      return "/=";
    case OP_REMAINDER:
      return "%=";
    case OP_BIT_AND:
      return "&=";
    case OP_BIT_XOR:
      return "^=";
    case OP_BIT_OR:
      return "|=";
    case OP_SHIFT_LEFT:
      return "<<=";
    default:
      return ">>=";
  }
}

bool ExpressionCompiler::CheckWritable(const Target& target) {
  if (!(target.variable->flags & VARIABLE_READONLY)) return true;
  Error(u"変数 `", target.variable->name, u"' は、定数であるため、値は代入できない。");
  return false;
}

// The call of a function that a unit defines for an operator that changes its first operand; null when none fits.
Expression* ExpressionCompiler::MakeVarOperatorExpr(std::string_view text, PathElement* path, Expression* value) {
  if (Evaluating() || unit_.YYGetAutoScopeLevel() == 0 || !layer_.definedOperators.contains(text)) return nullptr;
  Target target = Resolve(path);
  TPoolVariable& variable = *target.variable;
  if (!target.Typed() || variable.flags & VARIABLE_READONLY || (target.subscripts && !variable.IsArray()))
    return nullptr;

  TYPEINFO type = target.subscripts ? ElementTypeOf(variable) : TypeOf(variable);
  std::vector<FUNCPARAMTYPE> left, right;
  if (type.type == TYPE_FAILED) return nullptr;
  if (type.type != TYPE_NONE) {
    CandidateCodes(type, left);
    for (FUNCPARAMTYPE& code : left) code = ReferenceCode(code);
  } else {
    left.push_back(ReferenceCodeOfKind(variable.GetKind(), variable.GetReferenceId()));
  }
  if (value)
    CandidateCodes(value->type, right);
  else
    right.push_back(PARAM_NONE);
  Operation operation = FindOperator(text, left, right, UnitOf(type), value ? UnitOf(value->type) : nullptr);
  if (!operation.function) return nullptr;

  // A function of the object's unit runs on the object, which is entered for the call.
  TEntriedFunc& function = *operation.function;
  const bool member = function.unit != &unit_ && IsMember(function, operation.foundIn);
  const bool onRight = member && operation.ofRight;
  const bool onLeft = member && !onRight && type.type == TYPE_INTERPRETER;

  // An element is worked on in a variable of its own, whose value then goes back to its place. The objects on the way
  // there stay entered meanwhile.
  CodeList before, after, reference;
  if (target.subscripts) {
    if (!CheckElement(target, false)) return Empty();
    std::string suffix = std::to_string(unit_.YYGetTotalAutoCounters());
    TPoolVariable* index = unit_.YYMakeAutoVariable("@VarOperatorIndex." + suffix, false);
    TPoolVariable* element = unit_.YYMakeAutoVariable("@VarOperatorArray2AutoVar." + suffix, false);
    SetType(*index, PARAM_INT);
    SetType(*element, CodeOfType(type.type, type.subtype));
    int indexSlot = unit_.YYGetAutoVariableStackLocation(index);
    int slot = unit_.YYGetAutoVariableStackLocation(element);
    before = Join({TypeSlot(*index), target.subscripts->value->code, Op(OP_ASSIGN_POP_S, indexSlot),
                   TypeSlot(*element, false), target.enter, Op(OP_PUSH_S, indexSlot), Plain(target, Do::Element),
                   Op(OP_ASSIGN_POP_S, slot), Op(OP_ENTER_SELF)});
    after = Join({Leave(1), Op(OP_PUSH_S, slot), Op(OP_PUSH_S, indexSlot), Plain(target, Do::SetElementPop),
                  Leave(target.contexts)});
    reference = Join({Op(OP_REFERENCE_S, slot), onLeft ? Op(OP_PUSH_S, slot) : CodeList()});
  } else {
    reference = Join({target.enter, Plain(target, Do::Reference), onLeft ? Plain(target, Do::Push) : CodeList(),
                      Leave(target.contexts)});
  }
  CodeList enter;
  if (onRight)
    enter = Join(
        {Op(OP_REVERSE, 2), Op(OP_COPY_AX), Op(OP_PUSH_AX), Op(OP_ENTER_OBJECT, operation.foundIn), Op(OP_REVERSE, 2)});
  else if (onLeft)
    enter = Op(OP_ENTER_OBJECT, operation.foundIn);
  CodeList arguments = Join({before, value ? value->code : CodeList(), reference, enter});
  Expression* call =
      CallScript(function, arguments, value ? 2 : 1, CallCode(function, operation.foundIn), enter.first ? 1 : 0);
  call->code = Join({call->code, after});
  return call;
}

Expression* ExpressionCompiler::Assign(PathElement* path, Expression* value) {
  if (Expression* call = MakeVarOperatorExpr("=", path, value)) return call;
  Target target = Resolve(path);
  TPoolVariable& variable = *target.variable;
  if (target.Typed()) {
    if (!CheckWritable(target)) return Empty();
    if (target.subscripts) {
      if (!CheckElement(target, false)) return Empty();
      TYPEINFO type = ElementTypeOf(variable);
      if (!SameType(type, TypeOf(*value)))
        return Refuse(u"配列用変数 `", variable.name, u"[]' に代入する型が一致しない。");
      ReportDynamic(variable);
      return Value(Join({value->code, target.subscripts->value->code, Access(target, Do::SetElement)}), type);
    }
    TYPEINFO type = TypeOf(variable);
    if (!SameType(type, TypeOf(*value))) return Refuse(u"変数 `", variable.name, u"' に代入する値の型が一致しない。");
    ReportDynamic(variable);
    return Value(Join({value->code, Access(target, Do::Assign)}), type);
  }
  if (target.Auto() && !target.subscripts) {
    if (!CheckNotInSwitch()) return Empty();
    if (value->type.type == TYPE_FAILED) {
      variable.flags |= VARIABLE_TYPED;
      return value;
    }
    if (value->type.type == TYPE_NONE)
      return Refuse(u"変数 `", variable.name, u"' は、不明の型で初期化されようとしている。");
    ReportDynamic(variable);
    TypeByFirstUse(variable, CodeOfType(value->type.type, value->type.subtype));
    return Value(Join({value->code, TypeSlot(variable, false), Op(OP_ASSIGN_S, target.operand)}), value->type);
  }
  if (TEntriedProperty* property = PropertyOf(path)) return WriteProperty(path, *property, value);
  return Refuse(u"変数 `", variable.name, u"' は、初期化されていない。");
}

Expression* ExpressionCompiler::WriteProperty(PathElement* path, TEntriedProperty& property, Expression* value) {
  int contexts;
  CodeList enter = EnterObjects(path, contexts);
  if (property.write->Type == TYPE_VARIABLE) {
    // The variable behind it may have an "=" of its own.
    PathElement* first = nullptr;
    PathElement** link = &first;
    PathElement* last = nullptr;
    for (PathElement* element = path; element; element = element->next) {
      *link = last = Make<PathElement>(*element);
      link = &last->next;
    }
    *last = {&property.write->Variable->name, last->subscripts};
    first->last = last;
    if (property.writeIndex >= 0) last->subscripts = MakeArgument(IntegerLiteral(property.writeIndex));
    if (Expression* call = MakeVarOperatorExpr("=", first, value)) return call;
  }
  if (Evaluating()) return Refuse(u"定数演算に、プロパティ `", property.name, u"' が含まれている。");
  Expression* write = MakePropertyNode(property, path->last->subscripts, value, contexts > 0, Find(path).owner);
  if (!write) return Empty();
  return Value(Join({enter, write->code, Leave(contexts)}), write->type);
}

// Whether the operator can change a variable, or an array's element, of this type.
bool ExpressionCompiler::CheckCompound(const Target& target, uint8_t opcode, const TYPEINFO& type, Expression* value) {
  const std::string& name = target.variable->name;
  bool element = target.subscripts;
  const char16_t* end = element ? u"[]' には、" : u"' には、";
  bool formats = opcode == OP_REMAINDER && type.type == TYPE_STRING;
  TYPEINFO valueType = TypeOf(*value);
  auto refuse = [&](const char16_t* elementKind, const char16_t* kind, const char16_t* what) {
    Error(element ? elementKind : kind, u" `", name, end, what);
    return false;
  };
  constexpr const char16_t* kThis = u"この代入演算子を利用することができない。";
  constexpr const char16_t* kAny = u"代入演算子を利用することができない。";
  if (!formats && !IsShift(opcode) && !SameType(type, valueType)) {
    Error(element ? u"配列用変数 `" : u"変数 `", name, element ? u"[]' に" : u"' に", u"代入する型が一致しない。");
    return false;
  }
  switch (type.type) {
    case TYPE_STRING:
      if (opcode != OP_ADD && !formats) return refuse(u"文字列型参照配列", u"文字列変数", kThis);
      break;
    case TYPE_FLOAT:
      if (opcode >= OP_BIT_AND && opcode <= OP_SHIFT_RIGHT)
        return refuse(u"浮動小数点数型参照配列", u"浮動小数点数変数", kThis);
      break;
    case TYPE_INTERPRETER:
      return refuse(u"オブジェクト型参照配列用変数", u"オブジェクト型参照変数", kAny);
    case TYPE_FUNC:
      return refuse(u"関数型参照配列用変数", u"関数型参照変数", kAny);
  }
  if (!IsShift(opcode) || Is(*value, TYPE_INTEGER)) return true;
  Error(u"ｼﾌﾄ代入演算子の右辺は、整数型でなければならない。");
  return false;
}

Expression* ExpressionCompiler::CompoundAssign(PathElement* path, uint8_t opcode, Expression* value) {
  if (Expression* call = MakeVarOperatorExpr(CompoundOperatorText(opcode), path, value)) return call;
  Target target = Resolve(path);
  const std::string& name = target.variable->name;
  if (!CheckWritable(target)) return Empty();
  if (!target.Typed()) return Refuse(u"変数 `", name, u"' は、初期化されていない。");
  if (target.subscripts && !CheckElement(target, false)) return Empty();
  TYPEINFO type = target.subscripts ? ElementTypeOf(*target.variable) : TypeOf(*target.variable);
  if (!CheckCompound(target, opcode, type, value)) return Empty();
  ReportDynamic(*target.variable);

  // The value belongs outside the objects of the path.
  CodeList right = target.contexts ? Join({Op(OP_ENTER_SELF), value->code, Leave(1)}) : value->code;
  CodeList operation = type.type == TYPE_STRING ? Op(OP_FORMAT, 1) : Op(opcode);
  bool appends = type.type == TYPE_STRING && opcode == OP_ADD;
  CodeList code;
  if (!target.subscripts) {
    // A text grows in place.
    code = appends ? Join({right, Plain(target, Do::Reference), Op(OP_APPEND_TEXT), Plain(target, Do::Push)})
                   : Join({Plain(target, Do::Push), right, operation, Plain(target, Do::Assign)});
  } else {
    // The index is worked out once and then stands on the stack twice: for reading and for writing.
    code = appends
               ? Join({right, Plain(target, Do::Reference), Op(OP_APPEND_TEXT_ELEMENT), Plain(target, Do::Element)})
               : Join({Plain(target, Do::Element), right, operation, Op(OP_REVERSE, 2), Plain(target, Do::SetElement)});
  }
  CodeList index =
      target.subscripts ? Join({target.subscripts->value->code, Op(OP_COPY_AX), Op(OP_PUSH_AX)}) : CodeList();
  return Value(Join({index, target.enter, code, Leave(target.contexts)}), type);
}

// ++ and --, before or behind the variable.
Expression* ExpressionCompiler::Step(PathElement* path, bool up, bool prefix) {
  if (Expression* call = MakeVarOperatorExpr(up ? "++" : "--", path, prefix ? nullptr : IntegerLiteral(0))) return call;
  Target target = Resolve(path);
  const std::string& name = target.variable->name;
  auto refuse = [&](const char16_t* kind, const char16_t* end) {
    return Refuse(kind, u" `", name, end, up ? u"インクリメントできない。" : u"デクリメントできない。");
  };
  if (!CheckWritable(target)) return Empty();
  if (!target.Typed()) return Refuse(u"変数 `", name, u"' は、初期化されていない。");
  if (target.subscripts) {
    if (!CheckElement(target, false)) return Empty();
    TYPEINFO type = ElementTypeOf(*target.variable);
    if (type.type == TYPE_STRING) return refuse(u"文字列型参照配列", u"[]' は、");
    if (type.type == TYPE_INTERPRETER) return refuse(u"オブジェクト型参照配列", u"[]' は、");
    if (type.type == TYPE_FUNC) return refuse(u"関数型参照配列", u"[]' は、");
    ReportDynamic(*target.variable);
    CodeList step = Plain(target, up ? Do::IncElement : Do::DecElement);
    CodeList read = Plain(target, Do::Element);
    return Value(Join({target.subscripts->value->code, Op(OP_COPY_AX), Op(OP_PUSH_AX), target.enter,
                       prefix ? Join({step, read}) : Join({read, Op(OP_REVERSE, 2), step}), Leave(target.contexts)}),
                 type);
  }
  TYPEINFO type = TypeOf(*target.variable);
  if (target.variable->IsArray()) return refuse(u"配列変数", u"[]' は、");
  if (type.type == TYPE_INTERPRETER || type.type == TYPE_FUNC) {
    bool object = type.type == TYPE_INTERPRETER;
    if (up) return refuse(object ? u"オブジェクト型参照変数" : u"関数型参照変数", object ? u"' は、" : u"[]' は、");
    if (prefix)
      return Refuse(object ? u"オブジェクト型参照変数 `" : u"関数型参照変数 `", name,
                    u"' は、デンクリメントできない。");
    return Refuse(object ? u"オブジェクト型変数 '" : u"関数型変数 '", name, u"' は、デクリメントできない。");
  }
  ReportDynamic(*target.variable);
  CodeList step = Plain(target, up ? Do::Inc : Do::Dec);
  CodeList read = Plain(target, Do::Push);
  return Value(Join({target.enter, prefix ? Join({step, read}) : Join({read, step}), Leave(target.contexts)}), type);
}

}  // namespace vexlor::SessionInterpreter
