#include "script/layer.h"
#include "script/type_codes.h"
#include "script/unit_compiler.h"

// What a name, or a path of names through objects, stands for, and the code that reads it.
namespace vexlor::SessionInterpreter {

TPoolVariable* UnitCompiler::SearchVariable(const std::string& name) {
  VisitedUses visited;
  return unit_.SearchPoolVariable(name, true, visited);
}

TPoolVariable* UnitCompiler::SearchSingleName(const std::string& name) {
  if (TPoolVariable* variable = unit_.YYSearchAutoVariable(name)) return variable;
  if (TPoolVariable* variable = layer_.SearchSharedVariable(name)) return variable;
  return SearchVariable(name);
}

TEntriedProperty* UnitCompiler::SearchProperty(const std::string& name) {
  VisitedUses visited;
  return unit_.SearchProperty(name, true, visited);
}

TEntriedFunc* UnitCompiler::SearchFunc(const std::string& name) {
  VisitedUses visited;
  return unit_.SearchFunc(name, true, visited);
}

// `first`: the name begins a path; else it is looked up in the unit of the object before it.
UnitCompiler::Member UnitCompiler::FindMember(TInterpreter* context, const PathElement& element, bool first) {
  const std::string& name = *element.name;
  VisitedUses visited;
  if (first) {
    if (TPoolVariable* variable = SearchSingleName(name)) return {variable};
    return {nullptr, SearchProperty(name)};
  }
  if (context == &unit_) {
    if (TPoolVariable* variable = unit_.SearchPoolVariable(name, false, visited)) return {variable};
    return {nullptr, unit_.SearchProperty(name, false, visited)};
  }
  if (TPoolVariable* variable = context->SearchGlobalPoolVariable(name, true, visited)) {
    unit_.GetUses()->EntryVariable(variable, context);
    return {variable};
  }
  visited.clear();
  TEntriedProperty* property = context->SearchGlobalProperty(name, true, visited);
  if (property) unit_.GetUses()->EntryProperty(property, context);
  return {nullptr, property};
}

// The unit of the objects that the member holds.
TInterpreter* UnitCompiler::MemberUnit(const Member& member) {
  if (member.variable) {
    uint8_t kind = member.variable->GetKind();
    bool objects = kind == KIND_INTERPRETER || kind == KIND_INTERPRETERARRAY;
    return objects ? layer_.GetInterpreterById(member.variable->GetReferenceId()) : nullptr;
  }
  if (!member.property || ParamRange(member.property->returnType) != PARAM_USE) return nullptr;
  return layer_.GetInterpreterById(ReferenceId(member.property->returnType));
}

// The unit in which the last name of the path is looked up.
TInterpreter* UnitCompiler::PathOwner(PathElement* path) {
  TInterpreter* context = &unit_;
  for (PathElement* element = path; element->next && context; element = element->next)
    context = MemberUnit(FindMember(context, *element, element == path));
  return context;
}

// Never null: a name that nothing declares gives a variable without flags.
TPoolVariable* UnitCompiler::FindPathVariable(PathElement* path) {
  const std::string& name = *path->last->name;
  TPoolVariable* variable = nullptr;
  if (!path->next)
    variable = SearchSingleName(name);
  else if (TInterpreter* owner = PathOwner(path))
    variable = FindMember(owner, *path->last, false).variable;
  if (variable) return variable;
  // What is wrong with an object has been told; its members aren't to blame.
  const TPoolVariable* first = path->next ? SearchSingleName(*path->name) : nullptr;
  bool failed = first && HasFailed(*first);
  variable = layer_.MakeCompileVariable(failed ? std::string() : name);
  if (failed) variable->flags |= VARIABLE_TYPED;
  return variable;
}

TEntriedProperty* UnitCompiler::FindPathProperty(PathElement* path) {
  if (!path->next) return SearchProperty(*path->name);
  TInterpreter* owner = PathOwner(path);
  return owner ? FindMember(owner, *path->last, false).property : nullptr;
}

// A member function of a unit.
UnitCompiler::Callee UnitCompiler::FindFunction(TInterpreter* owner, const std::string& name) {
  VisitedUses visited;
  if (owner == &unit_) {
    if (TEntriedFunc* function = unit_.SearchFunc(name, false, visited)) return {function};
    return {nullptr, unit_.SearchDllFunc(name, false, visited)};
  }
  if (TEntriedFunc* function = owner->SearchGlobalFunc(name, false, visited)) {
    unit_.GetUses()->EntryFunc(function, owner);
    return {function};
  }
  TEntriedDllFunc* function = owner->SearchGlobalDllFunc(name, false, visited);
  if (function) unit_.GetUses()->EntryDllFunc(function, owner);
  return {nullptr, function};
}

UnitCompiler::Callee UnitCompiler::FindPathFunction(PathElement* path) {
  if (path->next) {
    TInterpreter* owner = PathOwner(path);
    return owner ? FindFunction(owner, *path->last->name) : Callee();
  }
  VisitedUses visited;
  if (TEntriedDllFunc* function = unit_.SearchDllFunc(*path->name, true, visited)) return {nullptr, function};
  return {SearchFunc(*path->name)};
}

// The code that enters the objects before the last name, one in the other; none for a single name.
CodeList UnitCompiler::MakeOverloadExpr(PathElement* path, int& contexts) {
  CodeList code;
  contexts = 0;
  TInterpreter* context = &unit_;
  for (PathElement* element = path; element->next; element = element->next) {
    const std::string& name = *element->name;
    auto notAnObject = [&] {
      Error(u"クラス指定子 '", name, u"' は、クラスではないものを指し示している。");
      return CodeList();
    };
    Member member = FindMember(context, *element, element == path);
    CodeList object;
    if (TPoolVariable* variable = member.variable) {
      if (HasFailed(*variable)) return {};
      int index = variable->flags & VARIABLE_AUTO ? -1 : context->IndexOfPoolVariable(variable);
      Operand place = variable->flags & VARIABLE_AUTO ? Operand(unit_.YYGetAutoVariableStackLocation(variable))
                      : index >= 0                    ? Operand(index)
                                                      : Operand(variable);
      auto choose = [&](const Family& family) {
        return Op(variable->flags & VARIABLE_AUTO ? family.slot : index >= 0 ? family.instance : family.direct, place);
      };
      if (Argument* subscript = element->subscripts) {
        if (!variable->IsArray()) {
          Error(u"クラス指定子 `", name, u"' は、配列型として扱えない。");
          return {};
        }
        if (subscript->next) Error(u"クラス指定子の配列に多次元配列は使用できない。");
        if (!Is(*subscript->value, TYPE_INTEGER))
          Error(u"クラス指定子の配列に使用するインデックスは、整数型でなければならない。");
        if (Evaluating()) Error(u"定数演算に、動的クラス指定子 `", name, u"' が含まれている。");
        if (variable->GetElementType() != TYPE_INTERPRETER) return notAnObject();
        // The index is the running unit's business, not that of the object entered before.
        object = subscript->value->code;
        if (contexts > 0) object = Join({Op(OP_ENTER_SELF), object, Leave(1)});
        object = Join({object, choose(kElement)});
      } else {
        if (variable->IsArray() && variable->GetKind() != KIND_STRING) {
          Error(u"クラス指定子 `", name, u"[]' は、インデックスを指定しないと演算ができない。");
          return {};
        }
        if (variable->GetKind() != KIND_INTERPRETER) return notAnObject();
        if (Evaluating()) {
          ReportDynamic(*variable);
          return {};
        }
        object = choose(kPush);
      }
    } else if (member.property) {
      if (ParamRange(member.property->returnType) != PARAM_USE) return notAnObject();
      Expression* read = MakePropertyNode(*member.property, element->subscripts, nullptr, contexts > 0, context);
      if (!read) return {};
      object = read->code;
    } else {
      Error(u"クラス指定子 '", name, u"' は、見つからない。");
      return {};
    }
    context = MemberUnit(member);
    if (!context) return notAnObject();
    code = Join({code, object, Op(OP_ENTER_OBJECT, context)});
    ++contexts;
  }
  return code;
}

UnitCompiler::Target UnitCompiler::Resolve(PathElement* path) {
  Target target;
  target.variable = FindPathVariable(path);
  target.subscripts = path->last->subscripts;
  if (target.Auto()) {
    target.operand = unit_.YYGetAutoVariableStackLocation(target.variable);
    return target;
  }
  if (!target.Typed()) return target;
  target.owner = PathOwner(path);
  if (target.owner) target.index = target.owner->IndexOfPoolVariable(target.variable);
  target.operand = target.index >= 0 ? Operand(target.index) : Operand(target.variable);
  target.enter = MakeOverloadExpr(path, target.contexts);
  return target;
}

CodeList UnitCompiler::Plain(const Target& target, const Family& family) {
  return Op(target.Auto() ? family.slot : target.index >= 0 ? family.instance : family.direct, target.operand);
}

// The instruction, inside the objects of the path.
CodeList UnitCompiler::Access(const Target& target, const Family& family) {
  return Join({Copy(target.enter), Plain(target, family), Leave(target.contexts)});
}

void UnitCompiler::ReportDynamic(const TPoolVariable& variable) {
  if (Evaluating()) Error(u"定数演算に、動的変数 `", variable.name, u"' が含まれている。");
}

// Whether the one subscript of the target is right.
bool UnitCompiler::CheckElement(const Target& target, bool read) {
  const std::string& name = target.variable->name;
  if (HasFailed(*target.variable)) return false;
  if (!target.variable->IsArray()) {
    Error(u"変数 `", name, u"' は、配列型として扱えない。");
  } else if (target.subscripts->next && read) {
    Error(u"配列用変数に多次元配列は使用できない。");
  } else if (target.subscripts->next) {
    Error(u"配列変数 '", name, u"' は、多次元配列をサポートしていない。");
  } else if (!Is(*target.subscripts->value, TYPE_INTEGER)) {
    Error(u"配列用変数に使用するインデックスは、整数型でなければならない。");
  } else {
    return true;
  }
  return false;
}

Expression* UnitCompiler::MakeVariableExpr(PathElement* path) {
  Target target = Resolve(path);
  TPoolVariable& variable = *target.variable;
  if (target.Typed() && target.subscripts) {
    if (!CheckElement(target, true)) return Empty();
    ReportDynamic(variable);
    return Value(Join({target.subscripts->value->code, Access(target, kElement)}), ElementTypeOf(variable));
  }
  if (target.Typed()) {
    if (variable.IsArray() && variable.GetKind() != KIND_STRING)
      return Refuse(u"配列変数 `", variable.name, u"[]' は、インデックスを指定しないと演算ができない。");
    if (variable.flags & VARIABLE_CONSTANT)
      return Value(Op(OP_PUSH, ToOperand(variable.ToINTTYPEDATA(&unit_))), TypeOf(variable));
    ReportDynamic(variable);
    return Value(Access(target, kPush), TypeOf(variable));
  }
  if (TEntriedProperty* property = FindPathProperty(path)) return ReadProperty(path, *property);
  if (Callee callee = FindPathFunction(path)) return FunctionValue(path, callee, true);
  return Refuse(u"変数 `", variable.name, u"' は、初期化されていない。");
}

Expression* UnitCompiler::ReadProperty(PathElement* path, TEntriedProperty& property) {
  if (Evaluating()) return Refuse(u"定数演算に、プロパティ `", property.name, u"' が含まれている。");
  int contexts;
  CodeList enter = MakeOverloadExpr(path, contexts);
  Expression* read = MakePropertyNode(property, path->last->subscripts, nullptr, contexts > 0, PathOwner(path));
  if (!read) return Empty();
  return Value(Join({enter, read->code, Leave(contexts)}), read->type);
}

// The name of a function without a call is a reference to it.
Expression* UnitCompiler::FunctionValue(PathElement* path, const Callee& callee, bool refuseVirtual) {
  if (path->last->subscripts) Error(u"関数に配列は指定できない。");
  if (path->next) return Refuse(u"オブジェクト内部の関数は、関数参照型に変換できない。");
  if (callee.dllFunction) return Refuse(u"DLL関数は、関数参照型に変換できない。");
  if (refuseVirtual && callee.function->isVirtual) return Refuse(u"仮想関数は、関数参照型に変換できない。");
  if (callee.function->id < 0) callee.function->RegisterFuncId();
  return Value(Op(OP_PUSH, callee.function), {TYPE_FUNC, callee.function->id});
}

// The variable itself rather than its value, where the path names one.
Expression* UnitCompiler::MakeVariableRefExpr(PathElement* path) {
  Target target = Resolve(path);
  if (!target.Typed() || target.subscripts || target.variable->flags & VARIABLE_CONSTANT) return MakeVariableExpr(path);
  ReportDynamic(*target.variable);
  return Value(Access(target, kReference), TypeOf(*target.variable));
}

Argument* UnitCompiler::MakeArgument(Expression* value) {
  TYPEINFO type = TypeOf(*value);
  return Make<Argument>({value, CodeOfType(type.type, type.subtype)});
}

// A variable goes to a call as a reference; a parameter that takes a value makes it one (CheckArguments).
Argument* UnitCompiler::MakeArgumentExpr(PathElement* path) {
  if (path->last->subscripts) return MakeArgument(MakeVariableExpr(path));
  Target target = Resolve(path);
  if (!target.Typed() && !target.Auto()) {
    if (TEntriedProperty* property = FindPathProperty(path)) return MakeArgument(ReadProperty(path, *property));
    if (Callee callee = FindPathFunction(path)) return MakeArgument(FunctionValue(path, callee, false));
    Error(u"変数 `", target.variable->name, u"' は、初期化されていない。");
    return Make<Argument>({Empty()});
  }
  ReportDynamic(*target.variable);
  CodeList reference = Plain(target, kReference);
  Expression* value = Value(Join({target.enter, reference, Leave(target.contexts)}), TypeOf(*target.variable));
  FUNCPARAMTYPE type = ReferenceCodeOfKind(target.variable->GetKind(), target.variable->GetReferenceId());
  return Make<Argument>({value, type, reference.first, target.variable});
}

}  // namespace vexlor::SessionInterpreter
