#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Operators and conversions. A unit may define any operator for its own types: that comes first.
namespace vexlor::SessionInterpreter {
namespace {

bool IsWhole(const TYPEINFO& type) {
  return type.type == TYPE_INTEGER || type.type == TYPE_CHAR || type.type == TYPE_FAILED;
}

}  // namespace

// The type codes by which an operator function may take an operand, the closest first.
void ExpressionCompiler::CandidateCodes(const TYPEINFO& type, std::vector<FUNCPARAMTYPE>& codes) const {
  codes.clear();
  if (type.type == TYPE_FUNC) {
    std::vector<TEntriedFunc*> functions;
    layer_.GetCompatibleFuncs(type.subtype, functions);
    for (TEntriedFunc* function : functions) codes.push_back(PARAM_FUNC + function->id);
  } else if (type.type == TYPE_INTERPRETER) {
    for (TInterpreter* unit = layer_.GetInterpreterById(type.subtype); unit; unit = unit->GetInheritance())
      codes.push_back(PARAM_USE + unit->unitId);
  } else if (type.type != TYPE_NONE && type.type != TYPE_FAILED) {
    codes.push_back(CodeOfType(type.type, -1));
  }
}

TInterpreter* ExpressionCompiler::UnitOf(const TYPEINFO& type) const {
  return type.type == TYPE_INTERPRETER ? layer_.GetInterpreterById(type.subtype) : nullptr;
}

// The function for the closest types, from this unit and what it uses or from the unit of an operand.
ExpressionCompiler::Operation ExpressionCompiler::FindOperator(std::string_view text,
                                                               const std::vector<FUNCPARAMTYPE>& left,
                                                               const std::vector<FUNCPARAMTYPE>& right,
                                                               TInterpreter* leftUnit, TInterpreter* rightUnit) {
  for (FUNCPARAMTYPE leftCode : left) {
    for (FUNCPARAMTYPE rightCode : right) {
      std::string name = OperatorSignature(text, leftCode, rightCode);
      if (TEntriedFunc* function = SearchFunc(name)) return {function, &unit_};
      for (TInterpreter* unit : {leftUnit, rightUnit}) {
        VisitedUses visited;
        TEntriedFunc* function = unit ? unit->SearchGlobalFunc(name, rightCode == PARAM_NONE, visited) : nullptr;
        if (!function) continue;
        unit_.GetUses()->EntryFunc(function, unit);
        return {function, unit, unit != leftUnit};
      }
    }
  }
  return {};
}

// The call of an operator function, or null when none fits.
Expression* ExpressionCompiler::MakeOperatorExpr(std::string_view text, Expression* left, Expression* right) {
  if (Evaluating() || !layer_.definedOperators.contains(text)) return nullptr;
  std::vector<FUNCPARAMTYPE> leftCodes, rightCodes{PARAM_NONE};
  CandidateCodes(left->type, leftCodes);
  if (right) CandidateCodes(right->type, rightCodes);
  Operation operation =
      FindOperator(text, leftCodes, rightCodes, UnitOf(left->type), right ? UnitOf(right->type) : nullptr);
  if (!operation.function) return nullptr;

  // A member of another unit runs inside the operand that it was found for; one that a base unit defines for plain
  // values runs on the current object.
  TEntriedFunc& function = *operation.function;
  Expression* object = operation.ofRight ? right : left;
  bool enters =
      function.unit != &unit_ && IsMember(function, operation.foundIn) && object->type.type == TYPE_INTERPRETER;
  CodeList enter = enters ? Join({Op(OP_COPY_AX), Op(OP_PUSH_AX), Op(OP_ENTER_OBJECT, operation.foundIn)}) : CodeList();
  CodeList arguments;
  if (operation.ofRight)
    arguments = Join({left->code, right->code, enter, Op(OP_REVERSE, 2)});
  else if (right)
    arguments = Join({left->code, right->code, Op(OP_REVERSE, 2), enter});
  else
    arguments = Join({left->code, enter});
  return CallScript(function, arguments, right ? 2 : 1, CallCode(function, operation.foundIn), enters ? 1 : 0);
}

// A value as a condition: an object may say itself whether it is true.
Expression* ExpressionCompiler::Boolean(Expression* value) {
  Expression* call = MakeOperatorExpr("!!", value, nullptr);
  return call ? call : value;
}

Expression* ExpressionCompiler::Compare(uint8_t opcode, std::string_view text, Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr(text, left, right)) return call;
  ArithmeticType(*left, *right, false, false);
  return Value(Join({left->code, right->code, Op(opcode)}), {TYPE_INTEGER});
}

Expression* ExpressionCompiler::Arithmetic(uint8_t opcode, std::string_view text, Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr(text, left, right)) return call;
  return Binary(opcode, left, right, ArithmeticType(*left, *right, opcode == OP_ADD, opcode == OP_REMAINDER));
}

Expression* ExpressionCompiler::Bitwise(uint8_t opcode, std::string_view text, Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr(text, left, right)) return call;
  if (!IsWhole(TypeOf(*left)) || !IsWhole(TypeOf(*right))) {
    const char16_t* names[] = {u"AND演算子(&)", u"XOR演算子(^)", u"OR演算子(|)"};
    return Refuse(names[opcode - OP_BIT_AND], u"は、整数型または文字型以外には使用できない。");
  }
  return Binary(opcode, left, right, ArithmeticType(*left, *right, false, false));
}

Expression* ExpressionCompiler::Shift(uint8_t opcode, std::string_view text, Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr(text, left, right)) return call;
  const char16_t* name = opcode == OP_SHIFT_LEFT ? u"左ｼﾌﾄ演算子(<<)" : u"右ｼﾌﾄ演算子(>>)";
  if (!IsWhole(TypeOf(*left))) return Refuse(name, u"の左辺は、整数型または文字型でなければならない。");
  if (!Is(*right, TYPE_INTEGER)) return Refuse(name, u"の右辺は、整数型でなければならない。");
  return Binary(opcode, left, right, {left->type.type});
}

Expression* ExpressionCompiler::Complement(Expression* value) {
  if (Expression* call = MakeOperatorExpr("~", value, nullptr)) return call;
  if (!IsWhole(TypeOf(*value))) Error(u"NOT演算子(~)の単項は、整数型または文字型でなければならない。");
  return Unary(OP_COMPLEMENT, value, {value->type.type});
}

Expression* ExpressionCompiler::Negate(Expression* value) {
  if (Expression* call = MakeOperatorExpr("-", value, nullptr)) return call;
  TYPEINFO type = TypeOf(*value);
  if (!IsWhole(type) && type.type != TYPE_FLOAT) Error(u"このタイプは、マイナス符号を付加できない。");
  return Unary(OP_NEGATE, value, type);
}

Expression* ExpressionCompiler::Plus(Expression* value) {
  if (Expression* call = MakeOperatorExpr("+", value, nullptr)) return call;
  TYPEINFO type = TypeOf(*value);
  if (!IsWhole(type) && type.type != TYPE_FLOAT) Error(u"このタイプは、プラス符号を付加できない。");
  return value;
}

Expression* ExpressionCompiler::Truth(Expression* value) {
  if (Expression* call = MakeOperatorExpr("!!", value, nullptr)) return call;
  return Value(Join({value->code, Op(OP_TRUTH)}), {TYPE_INTEGER});
}

Expression* ExpressionCompiler::Not(Expression* value) {
  if (Expression* call = MakeOperatorExpr("!", value, nullptr)) return call;
  return Value(Join({Boolean(value)->code, Op(OP_NOT)}), {TYPE_INTEGER});
}

Expression* ExpressionCompiler::AndThen(Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr("&&", left, right)) return call;
  return ShortCircuit(OP_JUMP_FALSE, left, right);
}

Expression* ExpressionCompiler::OrElse(Expression* left, Expression* right) {
  if (Expression* call = MakeOperatorExpr("||", left, right)) return call;
  return ShortCircuit(OP_JUMP_TRUE, left, right);
}

// The second operand runs only when the first one doesn't decide.
Expression* ExpressionCompiler::ShortCircuit(uint8_t jump, Expression* left, Expression* right) {
  TPoolLabel* decided = MakeLabel();
  TPoolLabel* end = MakeLabel();
  int decision = jump == OP_JUMP_TRUE;
  return Value(
      Join({Boolean(left)->code, Op(jump, decided), Boolean(right)->code, Op(jump, decided), Op(OP_PUSH, 1 - decision),
            Op(OP_JUMP, end), Op(OP_END_MARK, decided), Op(OP_PUSH, decision), Op(OP_END_MARK, end)}),
      {TYPE_INTEGER});
}

Expression* ExpressionCompiler::Convert(uint8_t opcode, Expression* value) {
  uint8_t type = opcode == OP_TO_INTEGER  ? TYPE_INTEGER
                 : opcode == OP_TO_STRING ? TYPE_STRING
                 : opcode == OP_TO_FLOAT  ? TYPE_FLOAT
                                          : TYPE_CHAR;
  return Value(Join({value->code, Op(opcode)}), {type});
}

Expression* ExpressionCompiler::Duplicate(Expression* value) {
  if (!Is(*value, TYPE_INTERPRETER)) return Refuse(u"dupfrom は、オブジェクト型以外には利用できない。");
  return Value(Join({value->code, Op(OP_DUPLICATE)}), value->type);
}

// "(s % a) % b" formats the result anew.
Expression* ExpressionCompiler::Parenthesise(Expression* value) {
  value->formatted = 0;
  return value;
}

Expression* ExpressionCompiler::Conditional(Expression* condition, Expression* left, Expression* right) {
  if (Evaluating()) Error(u"定数演算に、問合演算が含まれている。");
  if (!SameType(TypeOf(*left), TypeOf(*right))) Error(u"問合演算子(cond?a:b)の a,b 双方の型が合致しない。");
  return Choose(Boolean(condition)->code, left->code, right->code, left->type);
}

Expression* ExpressionCompiler::Choose(const CodeList& condition, const CodeList& whenTrue, const CodeList& whenFalse,
                                       const TYPEINFO& type) {
  TPoolLabel* otherwise = MakeLabel();
  TPoolLabel* end = MakeLabel();
  return Value(Join({condition, Op(OP_JUMP_FALSE, otherwise), whenTrue, Op(OP_JUMP, end), Op(OP_END_MARK, otherwise),
                     whenFalse, Op(OP_END_MARK, end)}),
               type);
}

Expression* ExpressionCompiler::OrNil(PathElement* path, Expression* other) {
  Target target = Resolve(path);
  const std::string& name = target.variable->name;
  if (!target.Typed()) return Refuse(u"変数 `", name, u"' は、初期化されていない。");
  if (target.subscripts) return Refuse(u"次元配列要素自体に nil合体演算子(?\?) は、使えない。");
  if (Evaluating()) return Refuse(u"定数演算に、動的演算子 `?\?' が含まれている。");
  if (target.Auto()) return Refuse(u"自動変数には、演算子 `?\?' は利用できない。");
  if (target.index < 0)
    return Refuse(u"外部変数(usesでインポートした外部unitの変数)には、演算子 `?\?' は利用できない。");
  const TYPEINFO type = TypeOf(*target.variable);
  if (target.variable->IsArray() && target.variable->GetKind() != KIND_STRING)
    return Refuse(u"配列変数 `", name, u"[]' は、インデックスを指定しないと演算ができない。");
  if (!SameType(type, TypeOf(*other))) Error(u"nil合体演算子(a?\?b)の a,b 双方の型が合致しない。");
  // The other value belongs outside the objects of the path.
  CodeList otherwise = target.contexts ? Join({Op(OP_ENTER_SELF), other->code, Leave(1)}) : other->code;
  Expression* value = Choose(Plain(target, Do::IsNil), otherwise, Plain(target, Do::Push), type);
  value->code = Join({target.enter, value->code, Leave(target.contexts)});
  return value;
}

Expression* ExpressionCompiler::FunctionId(PathElement* path) {
  if (Callee callee = FunctionOf(path)) {
    if (path->last->subscripts) Error(u"関数に配列は指定できない。");
    if (callee.dllFunction) return Refuse(u"DLL関数に対しての関数IDは存在しない。");
    if (callee.function->id < 0) callee.function->RegisterFuncId();
    return Value(Op(OP_PUSH, callee.function->id + 1), {TYPE_INTEGER});
  }
  Expression* value = MakeVariableExpr(path);
  if (value->type.type != TYPE_FUNC) return Refuse(u"関数ではないものに対して関数IDを参照しようとしている。");
  return Value(Join({value->code, Op(OP_FUNCTION_ID)}), {TYPE_INTEGER});
}

bool ExpressionCompiler::CheckCounted(const Target& target) {
  const std::string& name = target.variable->name;
  if (HasFailed(*target.variable)) return false;
  if (!target.Typed())
    Error(u"配列変数 `", name, u"[]' は、初期化されていない。");
  else if (!target.variable->IsArray())
    Error(u"変数 `", name, u"' は、配列型として扱えない。");
  else if (target.subscripts)
    Error(u"次元配列要素自体に countof は、使えない。");
  else
    return true;
  return false;
}

Expression* ExpressionCompiler::CountOf(PathElement* path) {
  Target target = Resolve(path);
  if (!CheckCounted(target)) return Empty();
  ReportDynamic(*target.variable);
  return Value(Access(target, Do::Count), {TYPE_INTEGER});
}

Expression* ExpressionCompiler::SetCountOf(PathElement* path, Expression* count) {
  Target target = Resolve(path);
  if (!CheckCounted(target)) return Empty();
  if (target.variable->flags & VARIABLE_READONLY)
    return Refuse(u"変数 `", target.variable->name, u"' は、定数であるため、値は代入できない。");
  if (!Is(*count, TYPE_INTEGER)) return Refuse(u"countof()代入演算子の右辺は、整数型でなければならない。");
  ReportDynamic(*target.variable);
  return Value(Join({count->code, Op(OP_COPY_AX), Op(OP_PUSH_AX), Access(target, Do::SetCount)}), {TYPE_INTEGER});
}

}  // namespace vexlor::SessionInterpreter
