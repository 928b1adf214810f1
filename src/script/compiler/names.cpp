#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// What a name, or a path of names through objects, stands for, and the code that reads it.
namespace vexlor::SessionInterpreter {

TPoolVariable* ExpressionCompiler::SearchVariable(const std::string& name) {
  VisitedUses visited;
  return unit_.SearchPoolVariable(name, true, visited);
}

TPoolVariable* ExpressionCompiler::SearchSingleName(const std::string& name) {
  if (TPoolVariable* variable = unit_.YYSearchAutoVariable(name)) return variable;
  if (TPoolVariable* variable = layer_.SearchSharedVariable(name)) return variable;
  return SearchVariable(name);
}

// What a base unit uses is noted in the base alone, but this unit's code needs linking with it as well.
bool ExpressionCompiler::MayBeUsedByBase(const TInterpreter* owner) const {
  return unit_.GetInheritance() && owner != &unit_ && !unit_.InheritsFrom(owner);
}

TEntriedProperty* ExpressionCompiler::SearchProperty(const std::string& name) {
  VisitedUses visited;
  TEntriedProperty* property = unit_.SearchProperty(name, true, visited);
  if (property && MayBeUsedByBase(property->unit)) unit_.GetUses()->EntryProperty(property);
  return property;
}

TEntriedFunc* ExpressionCompiler::SearchFunc(const std::string& name) {
  VisitedUses visited;
  TEntriedFunc* function = unit_.SearchFunc(name, true, visited);
  if (function && MayBeUsedByBase(function->unit)) unit_.GetUses()->EntryFunc(function);
  return function;
}

// Looks up the names of a path, each in the unit of the object before it, and gives the last one. The path keeps what
// is found: it is looked up once, however many questions there are about it.
const PathElement& ExpressionCompiler::Find(PathElement* path) {
  PathElement& last = *path->last;
  if (last.found) return last;
  last.found = true;
  TInterpreter* owner = &unit_;
  for (PathElement* element = path; element && owner; element = element->next) {
    element->owner = owner;
    FindMember(*element, element == path);
    owner = MemberUnit(*element);
  }
  return last;
}

void ExpressionCompiler::FindMember(PathElement& element, bool first) {
  const std::string& name = *element.name;
  VisitedUses visited;
  if (first) {
    element.variable = SearchSingleName(name);
    if (!element.variable) element.property = SearchProperty(name);
    return;
  }
  if (element.owner == &unit_) {
    element.variable = unit_.SearchPoolVariable(name, false, visited);
    if (!element.variable) element.property = unit_.SearchProperty(name, false, visited);
    return;
  }
  element.variable = element.owner->SearchGlobalPoolVariable(name, true, visited);
  if (element.variable) return unit_.GetUses()->EntryVariable(element.variable, element.owner);
  visited.clear();
  element.property = element.owner->SearchGlobalProperty(name, true, visited);
  if (element.property) unit_.GetUses()->EntryProperty(element.property, element.owner);
}

// The unit of the objects that it holds.
TInterpreter* ExpressionCompiler::MemberUnit(const PathElement& element) const {
  if (const TPoolVariable* variable = element.variable) {
    const uint8_t kind = variable->GetKind();
    const bool objects = kind == KIND_INTERPRETER || kind == KIND_INTERPRETERARRAY;
    return objects ? layer_.GetInterpreterById(variable->GetReferenceId()) : nullptr;
  }
  if (!element.property || ParamRange(element.property->returnType) != PARAM_USE) return nullptr;
  return layer_.GetInterpreterById(ReferenceId(element.property->returnType));
}

// Never null: a name that nothing declares gives a variable without flags.
TPoolVariable* ExpressionCompiler::VariableOf(PathElement* path) {
  if (TPoolVariable* variable = Find(path).variable) return variable;
  // What is wrong with an object has been told; its members aren't to blame.
  const bool failed = path->next && path->variable && HasFailed(*path->variable);
  TPoolVariable* variable = layer_.MakeCompileVariable(failed ? std::string() : *path->last->name);
  if (failed) variable->flags |= VARIABLE_TYPED;
  return variable;
}

// A property may have the name of a variable that has no type yet.
TEntriedProperty* ExpressionCompiler::PropertyOf(PathElement* path) {
  return path->next ? Find(path).property : SearchProperty(*path->name);
}

// A member function of a unit.
ExpressionCompiler::Callee ExpressionCompiler::FindFunction(TInterpreter* owner, const std::string& name) {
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

ExpressionCompiler::Callee ExpressionCompiler::FunctionOf(PathElement* path) {
  if (path->next) {
    TInterpreter* owner = Find(path).owner;
    return owner ? FindFunction(owner, *path->last->name) : Callee();
  }
  VisitedUses visited;
  if (TEntriedDllFunc* function = unit_.SearchDllFunc(*path->name, true, visited)) return {nullptr, function};
  return {SearchFunc(*path->name)};
}

// The code that enters the objects before the last name; none for a single name. It is made once, however many
// operators are tried on the path.
CodeList ExpressionCompiler::EnterObjects(PathElement* path, int& contexts) {
  if (!std::exchange(path->entered, true)) {
    path->enter = EnterObjects(path);
    if (!path->enter.first) path->contexts = 0;  // something on the way is no object
  }
  contexts = path->contexts;
  return path->enter;
}

CodeList ExpressionCompiler::EnterObjects(PathElement* path) {
  CodeList code;
  int& contexts = path->contexts;
  Find(path);
  for (const PathElement* element = path; element->next; element = element->next) {
    const std::string& name = *element->name;
    auto notAnObject = [&] {
      Error(u"クラス指定子 '", name, u"' は、クラスではないものを指し示している。");
      return CodeList();
    };
    CodeList object;
    if (TPoolVariable* variable = element->variable) {
      if (HasFailed(*variable)) return {};
      int index = variable->flags & VARIABLE_AUTO ? -1 : element->owner->IndexOfPoolVariable(variable);
      Operand place = variable->flags & VARIABLE_AUTO ? Operand(unit_.YYGetAutoVariableStackLocation(variable))
                      : index >= 0                    ? Operand(index)
                                                      : Operand(variable);
      auto choose = [&](Do work) {
        const Forms& forms = FormsOf(work);
        return Op(variable->flags & VARIABLE_AUTO ? forms.slot : index >= 0 ? forms.instance : forms.direct, place);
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
        object = Join({object, choose(Do::Element)});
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
        object = choose(Do::Push);
      }
    } else if (element->property) {
      if (ParamRange(element->property->returnType) != PARAM_USE) return notAnObject();
      Expression* read =
          MakePropertyNode(*element->property, element->subscripts, nullptr, contexts > 0, element->owner);
      if (!read) return {};
      object = read->code;
    } else {
      Error(u"クラス指定子 '", name, u"' は、見つからない。");
      return {};
    }
    TInterpreter* unit = MemberUnit(*element);
    if (!unit) return notAnObject();
    code = Join({code, object, Op(OP_ENTER_OBJECT, unit)});
    ++contexts;
  }
  return code;
}

ExpressionCompiler::Target ExpressionCompiler::Resolve(PathElement* path) {
  Target target;
  target.variable = VariableOf(path);
  target.subscripts = path->last->subscripts;
  if (target.Auto()) {
    target.operand = unit_.YYGetAutoVariableStackLocation(target.variable);
    return target;
  }
  if (!target.Typed()) return target;
  if (const TInterpreter* owner = Find(path).owner) target.index = owner->IndexOfPoolVariable(target.variable);
  target.operand = target.index >= 0 ? Operand(target.index) : Operand(target.variable);
  target.enter = EnterObjects(path, target.contexts);
  return target;
}

CodeList ExpressionCompiler::Plain(const Target& target, Do work) {
  const Forms& forms = FormsOf(work);
  return Op(target.Auto() ? forms.slot : target.index >= 0 ? forms.instance : forms.direct, target.operand);
}

// The instruction, inside the objects of the path.
CodeList ExpressionCompiler::Access(const Target& target, Do work) {
  return Join({target.enter, Plain(target, work), Leave(target.contexts)});
}

void ExpressionCompiler::ReportDynamic(const TPoolVariable& variable) {
  if (Evaluating()) Error(u"定数演算に、動的変数 `", variable.name, u"' が含まれている。");
}

// Whether the one subscript of the target is right.
bool ExpressionCompiler::CheckElement(const Target& target, bool read) {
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

Expression* ExpressionCompiler::MakeVariableExpr(PathElement* path) {
  Target target = Resolve(path);
  TPoolVariable& variable = *target.variable;
  if (target.Typed() && target.subscripts) {
    if (!CheckElement(target, true)) return Empty();
    ReportDynamic(variable);
    return Value(Join({target.subscripts->value->code, Access(target, Do::Element)}), ElementTypeOf(variable));
  }
  if (target.Typed()) {
    if (variable.IsArray() && variable.GetKind() != KIND_STRING)
      return Refuse(u"配列変数 `", variable.name, u"[]' は、インデックスを指定しないと演算ができない。");
    if (variable.flags & VARIABLE_CONSTANT)
      return Value(Op(OP_PUSH, ToOperand(variable.ToINTTYPEDATA(&unit_))), TypeOf(variable));
    ReportDynamic(variable);
    return Value(Access(target, Do::Push), TypeOf(variable));
  }
  if (TEntriedProperty* property = PropertyOf(path)) return ReadProperty(path, *property);
  if (Callee callee = FunctionOf(path)) return FunctionValue(path, callee, true);
  return Refuse(u"変数 `", variable.name, u"' は、初期化されていない。");
}

Expression* ExpressionCompiler::ReadProperty(PathElement* path, TEntriedProperty& property) {
  if (Evaluating()) return Refuse(u"定数演算に、プロパティ `", property.name, u"' が含まれている。");
  int contexts;
  CodeList enter = EnterObjects(path, contexts);
  Expression* read = MakePropertyNode(property, path->last->subscripts, nullptr, contexts > 0, Find(path).owner);
  if (!read) return Empty();
  return Value(Join({enter, read->code, Leave(contexts)}), read->type);
}

// The name of a function without a call is a reference to it.
Expression* ExpressionCompiler::FunctionValue(PathElement* path, const Callee& callee, bool refuseVirtual) {
  if (path->last->subscripts) Error(u"関数に配列は指定できない。");
  if (path->next) return Refuse(u"オブジェクト内部の関数は、関数参照型に変換できない。");
  if (callee.dllFunction) return Refuse(u"DLL関数は、関数参照型に変換できない。");
  if (refuseVirtual && callee.function->isVirtual) return Refuse(u"仮想関数は、関数参照型に変換できない。");
  if (callee.function->id < 0) callee.function->RegisterFuncId();
  return Value(Op(OP_PUSH, callee.function), {TYPE_FUNC, callee.function->id});
}

// The variable itself rather than its value, where the path names one.
Expression* ExpressionCompiler::MakeVariableRefExpr(PathElement* path) {
  Target target = Resolve(path);
  if (!target.Typed() || target.subscripts || target.variable->flags & VARIABLE_CONSTANT) return MakeVariableExpr(path);
  ReportDynamic(*target.variable);
  return Value(Access(target, Do::Reference), TypeOf(*target.variable));
}

Argument* ExpressionCompiler::MakeArgument(Expression* value) {
  TYPEINFO type = TypeOf(*value);
  return Make<Argument>({value, CodeOfType(type.type, type.subtype)});
}

// A variable goes to a call as a reference; a parameter that takes a value makes it one (CheckArguments).
Argument* ExpressionCompiler::MakeArgumentExpr(PathElement* path) {
  if (path->last->subscripts) return MakeArgument(MakeVariableExpr(path));
  Target target = Resolve(path);
  if (!target.Typed() && !target.Auto()) {
    if (TEntriedProperty* property = PropertyOf(path)) return MakeArgument(ReadProperty(path, *property));
    if (Callee callee = FunctionOf(path)) return MakeArgument(FunctionValue(path, callee, false));
    Error(u"変数 `", target.variable->name, u"' は、初期化されていない。");
    return Make<Argument>({Empty()});
  }
  ReportDynamic(*target.variable);
  CodeList reference = Plain(target, Do::Reference);
  Expression* value = Value(Join({target.enter, reference, Leave(target.contexts)}), TypeOf(*target.variable));
  FUNCPARAMTYPE type = ReferenceCodeOfKind(target.variable->GetKind(), target.variable->GetReferenceId());
  return Make<Argument>({value, type, reference.first, target.variable});
}

}  // namespace vexlor::SessionInterpreter
