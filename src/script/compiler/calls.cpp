#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Calls of functions, function references and constructors. The caller pushes the arguments, last one first, then the
// place to return to; the result comes in <ax>.
namespace vexlor::SessionInterpreter {
namespace {

int Count(const Argument* arguments) {
  int count = 0;
  for (; arguments; arguments = arguments->next) ++count;
  return count;
}

void PassByValue(TParseNode& reference) {
  reference.kind = reference.kind == OP_REFERENCE_D   ? OP_PUSH
                   : reference.kind == OP_REFERENCE_S ? OP_PUSH_S
                   : reference.kind == OP_REFERENCE_I ? OP_PUSH_I
                                                      : reference.kind;
}

}  // namespace

// How an argument fits a parameter.
ExpressionCompiler::Fit ExpressionCompiler::FitArgument(const Argument& argument, FUNCPARAMTYPE parameter,
                                                        bool native) const {
  FUNCPARAMTYPE type = argument.type;
  if (type == parameter || argument.value->type.type == TYPE_FAILED) return Fit::Same;
  if (type == PARAM_NONE) {
    bool untyped =
        !native && IsReferenceCode(parameter) && argument.variable && argument.variable->flags & VARIABLE_AUTO;
    return untyped ? Fit::GivesType : Fit::None;
  }
  // Function types that agree in everything but their name are one.
  FUNCPARAMTYPE range = ParamRange(type), parameterRange = ParamRange(parameter);
  if (range && range < PARAM_USE && parameterRange && parameterRange < PARAM_USE &&
      layer_.FuncTypeMatches(ReferenceId(type), ReferenceId(parameter)))
    type = range + ReferenceId(parameter);
  if (type == parameter) return Fit::Same;
  return StripReference(type) == parameter ? Fit::ByValue : Fit::None;
}

// With `report` what doesn't fit is told, and what fits is made to; else this only asks.
bool ExpressionCompiler::CheckArguments(const TBaseFunc& function, bool native, Argument* arguments, bool report) {
  bool good = true;
  auto fail = [&](auto... pieces) {
    if (report) Error(pieces...);
    good = false;
  };
  size_t position = 0;
  for (; position < function.params.size() && arguments; ++position, arguments = arguments->next) {
    FUNCPARAMTYPE parameter = function.params[position].second;
    int number = static_cast<int>(position) + 1;
    Fit fit = FitArgument(*arguments, parameter, native);
    if (parameter == PARAM_NONE) {
      fail(u"関数 `", function.name, u"' の ", number, u" 番目のパラメタの型が不明。");
    } else if (fit == Fit::None) {
      fail(u"関数 `", function.name, u"' の ", number, u" 番目のパラメタが一致しない(", TypeName(parameter),
           u"型でなければならない)。");
    } else if (report && fit == Fit::ByValue && IsScalarCode(parameter) && arguments->reference) {
      PassByValue(*arguments->reference);
    } else if (report && fit == Fit::GivesType) {
      CheckNotInSwitch();
      TypeByFirstUse(*arguments->variable, parameter);
      arguments->value->code = Join({TypeSlot(*arguments->variable), arguments->value->code});
    }
  }
  const char16_t* kind = native ? u"DLLインポート関数 `" : u"ユーザー関数 `";
  if (arguments) fail(kind, function.name, u"' のパラメタが多すぎる。");
  if (position < function.params.size()) fail(kind, function.name, u"' のパラメタが不足している。");
  return good;
}

// The first argument comes to lie on top.
CodeList ExpressionCompiler::ArgumentCode(Argument* arguments) {
  int count = Count(arguments);
  CodeList code;
  for (; arguments; arguments = arguments->next) code = Join({code, arguments->value->code});
  return count > 1 ? Join({code, Op(OP_REVERSE, count)}) : code;
}

// Drops the arguments and pushes the result.
Expression* ExpressionCompiler::FinishCall(const CodeList& call, const TBaseFunc& function, int arguments) {
  TYPEINFO type = CodeToTypeInfo(function.returnType);
  CodeList code = Join({call, Pop(arguments), Op(OP_PUSH_AX)});
  if (type.type == TYPE_INTERPRETER) code = Join({code, Op(OP_EMPTY_AX)});
  return Value(code, type);
}

// A call that returns to a label, after code that has pushed the arguments.
Expression* ExpressionCompiler::CallScript(const TBaseFunc& signature, const CodeList& arguments, int count,
                                           const CodeList& call, int contexts) {
  TPoolLabel* back = MakeReturnLabel();
  return FinishCall(Join({arguments, Op(OP_PUSH, back), call, Op(OP_END_MARK, back), Leave(contexts)}), signature,
                    count);
}

Expression* ExpressionCompiler::CallScript(const TBaseFunc& signature, Argument* arguments, const CodeList& call,
                                           int contexts) {
  CheckArguments(signature, false, arguments, true);
  return CallScript(signature, ArgumentCode(arguments), Count(arguments), call, contexts);
}

// The unit, or one that it inherits from, has the function: it then runs on the current object.
bool ExpressionCompiler::IsMember(const TEntriedFunc& function, const TInterpreter* context) {
  return context && (context == function.unit || context->InheritsFrom(function.unit));
}

// `context` is the unit of the current object. A virtual function is called through the object's variable that holds
// the one that counts.
CodeList ExpressionCompiler::CallCode(TEntriedFunc& function, TInterpreter* context) {
  bool member = IsMember(function, context);
  if (function.isVirtual && member) {
    VisitedUses visited;
    TPoolVariable* holder = context->SearchPoolVariable(function.name, false, visited);
    int index = holder ? context->IndexOfPoolVariable(holder) : -1;
    if (index >= 0) return Join({Op(OP_PUSH_I, index), Op(OP_CALL_VALUE_HERE)});
  }
  if (function.unit == &unit_) return Op(OP_JUMP, function.entry.get());
  return Op(member ? OP_CALL_HERE : OP_CALL, &function);
}

Expression* ExpressionCompiler::MakeFunctionCallExpr(PathElement* path, Argument* arguments) {
  if (Evaluating()) Error(u"定数演算に、関数が含まれている。");
  Callee callee = FunctionOf(path);
  if (callee && path->last->subscripts) Error(u"関数の呼び出しに配列は指定できない。");
  int contexts;
  CodeList enter = EnterObjects(path, contexts);

  if (TEntriedDllFunc* function = callee.dllFunction) {
    CheckArguments(*function, true, arguments, true);
    return FinishCall(Join({ArgumentCode(arguments), enter, Op(OP_CALL_NATIVE, function), Leave(contexts)}), *function,
                      Count(arguments));
  }
  if (TEntriedFunc* function = callee.function)
    return CallScript(*function, arguments, Join({enter, CallCode(*function, Find(path).owner)}), contexts);

  // A function reference, in a variable or a property.
  TPoolVariable* variable = VariableOf(path);
  bool typed = variable->flags & VARIABLE_TYPED;
  if (typed ? variable->GetKind() == KIND_FUNC || variable->GetKind() == KIND_FUNCARRAY : !!PropertyOf(path)) {
    Expression* value = MakeVariableExpr(path);
    TEntriedFunc* signature = value->type.type == TYPE_FUNC ? layer_.GetFuncById(value->type.subtype) : nullptr;
    if (signature) return CallScript(*signature, arguments, Join({value->code, Op(OP_CALL_VALUE)}), 0);
  }
  if (HasFailed(*variable)) return Empty();
  return Refuse(u"未定義の関数 `", *path->last->name, u"' を呼び出そうとしている。");
}

Expression* ExpressionCompiler::CallInherited(UnitReference* unit, const std::string* name, Argument* arguments) {
  TInterpreter* base = unit_.GetInheritance();
  std::string where;
  if (unit) {
    std::string unitName = *unit->name;
    base = ResolveUnit(*unit);
    if (!base) return Empty();
    if (base != &unit_ && !unit_.InheritsFrom(base))
      return Refuse(u"現行ユニットは、継承ユニット `", unitName, u"' を実装していない。");
    where = " `" + unitName + "'";
  }
  if (!base) return Refuse(u"現行ユニットは、継承ユニットを実装していない。");
  if (Evaluating()) return Refuse(u"定数演算に、関数が含まれている。");
  if (!name) {
    if (!unit_.YYGetCurrentFunc()) return Refuse(u"継承関数を呼び出す場合は、特化側の関数内部で呼び出す必要がある。");
    name = &unit_.YYGetCurrentFunc()->name;
  }
  VisitedUses visited;
  TEntriedFunc* function = base->SearchFunc(*name, false, visited);
  if (!function)
    return Refuse(u"現行ユニットは、継承ユニット", where, u"上に 継承関数 `", *name, u"' を実装していない。");
  if (function->unit != &unit_) unit_.GetUses()->EntryFunc(function, base);
  return CallScript(*function, arguments, Join({Op(OP_PUSH, function), Op(OP_CALL_VALUE_HERE)}), 0);
}

Expression* ExpressionCompiler::CastFunction(UnitReference* unit, const std::string& type, Expression* value) {
  if (!Is(*value, TYPE_FUNC))
    return Refuse(u"ソースの型が関数参照型ではないため、関数参照型 `", type, u"' へキャストできない。");
  TInterpreter* owner = &unit_;
  if (unit) {
    owner = ResolveUnit(*unit);
    if (!owner) return Empty();
  }
  VisitedUses visited;
  TEntriedFunc* target = owner->SearchFuncDef(type, true, visited);
  if (!target) return Refuse(u"未定義の関数参照型 `", type, u"' 。");
  if (!SameType(value->type, {TYPE_FUNC, target->id}))
    return Refuse(u"関数参照型 `", type, u"' へのキャストは、型が合致しないため、推奨されない。");
  return Value(value->code, {TYPE_FUNC, target->id});
}

// The constructor that takes these arguments.
TEntriedFunc* ExpressionCompiler::FindUsage(TInterpreter& unit, Argument* arguments) {
  std::string prefix = unit.GetUnitName() + ".usage";
  const auto& functions = unit.GetGlobalPackage()->functions;
  for (auto entry = functions.lower_bound(prefix); entry != functions.end() && entry->first.starts_with(prefix);
       ++entry)
    if (CheckArguments(*entry->second, false, arguments, false)) return entry->second.get();
  return nullptr;
}

// use<U>(object) turns an object into one of a base or derived unit; everything else makes a new one.
Expression* ExpressionCompiler::CastOrCreateObject(UnitReference* unit, Argument* arguments) {
  if (!arguments || arguments->next || arguments->value->type.type != TYPE_INTERPRETER)
    return MakeUsageExpr(unit, arguments);
  TInterpreter* source = layer_.GetInterpreterById(arguments->value->type.subtype);
  TInterpreter* target = ResolveUnit(*unit);
  if (!target || !source) return Empty();
  if (source == target || source->InheritsFrom(target) || target->InheritsFrom(source)) {
    if (arguments->reference) PassByValue(*arguments->reference);
    return Value(Join({arguments->value->code, Op(OP_CAST, target)}), {TYPE_INTERPRETER, target->unitId});
  }
  if (FindUsage(*target, arguments)) return MakeUsageExpr(unit, arguments);
  return Refuse(u"オブジェクト参照型 `", target->GetUnitName(),
                u"' へのキャストは、型が全く一致しないため、推奨されない。");
}

// A new object lives in a hidden variable of the block until it is assigned somewhere.
Expression* ExpressionCompiler::MakeUsageExpr(UnitReference* unit, Argument* arguments) {
  if (Evaluating()) return Refuse(u"定数演算に、オブジェクト参照型が含まれている。");
  if (unit_.YYGetAutoScopeLevel() == 0)
    return Refuse(u"このタイプのオブジェクト参照型の初期化形式は、スコープのあるプロセス空間上に限られる。");
  TInterpreter* target = ResolveUnit(*unit);
  if (!target) return Empty();
  std::string name = "@Use." + std::to_string(unit_.YYGetTotalAutoCounters());
  TPoolVariable* object = unit_.YYMakeAutoVariable(name, false);
  SetType(*object, PARAM_USE + target->unitId);
  CodeList code = TypeSlot(*object);
  if (TEntriedFunc* usage = FindUsage(*target, arguments)) {
    PathElement* member = Make<PathElement>({layer_.InternName(usage->name)});
    PathElement* path = Make<PathElement>({layer_.InternName(name), nullptr, member, member});
    code = Join({code, MakeFunctionCallExpr(path, arguments)->code, Pop(1)});
  } else if (arguments) {
    return Refuse(u"`", FullUnitName(*unit), u"' に対しての使用形式(usage)の引数に一致する候補が見つからない。");
  }
  return Value(Join({code, Op(OP_PUSH_S, unit_.YYGetAutoVariableStackLocation(object))}),
               {TYPE_INTERPRETER, target->unitId});
}

}  // namespace vexlor::SessionInterpreter
