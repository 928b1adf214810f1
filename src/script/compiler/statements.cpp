#include "script/compiler/scopes.h"
#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Blocks, loops, switches and jumps. Each block has variables of its own on the value stack, which every way out of
// it drops; the outermost one also has a frame.
namespace vexlor::SessionInterpreter {

// Parsing goes on, so that everything wrong is told.
void UnitCompiler::RefuseStatement() {
  Error(u"スコープ {} で囲まれていない場所に、処理を記述することはできない。");
  quiet_ = !declares_;  // most likely a brace too many: more statements follow
}

void UnitCompiler::OpenScope() {
  if (unit_.YYGetAutoScopeLevel() == 0) Emit(OP_ENTER_FRAME);
  unit_.YYIncAutoScope();
  blocks_.emplace_back().autos = code_.size();
  Emit(OP_AUTOS, 0);
}

// The number of variables that the scope turned out to have.
int UnitCompiler::CloseScope() {
  const auto& open = unit_.FYYTransition->autoVariables;
  closedObjects_.clear();
  for (size_t i = open.size() - unit_.FYYTransition->scopeCounters.back(); i < open.size(); ++i) {
    untyped_.erase(open[i].get());
    const int kind = open[i]->GetKind();
    if (kind == KIND_INTERPRETER || kind == KIND_INTERPRETERARRAY) closedObjects_.push_back(static_cast<int>(i));
  }
  int variables = unit_.YYDecAutoScope();
  code_.SetOperand(blocks_.back().autos, variables);
  blocks_.pop_back();
  return variables;
}

// Variables that the scope around declares later take the places of those that end here, so objects are let go first.
void UnitCompiler::DropVariables(int variables) {
  for (int slot : closedObjects_) Write(Join({Op(OP_PUSH, int{TYPE_INTEGER}), Op(OP_SLOT_TYPE, slot)}));
  Write(Pop(variables));
}

void UnitCompiler::DropScope(int variables) {
  DropVariables(variables);
  if (unit_.YYGetAutoScopeLevel() == 0) Emit(OP_LEAVE_FRAME);
}

// In a loop or switch, "break" and "continue" first drop the variables of the block.
void UnitCompiler::BeginBlock() {
  OpenScope();
  if (!unit_.YYJumpStackExists()) return;
  OpenBlock& block = blocks_.back();
  block.breaks = MakeLabel();
  if (unit_.YYCurrentJumpStack().second) block.continues = MakeLabel();
  unit_.YYPushJumpStack(block.breaks, block.continues);
}

void UnitCompiler::EndBlock() {
  OpenBlock block = blocks_.back();
  int variables = CloseScope();
  if (block.breaks) {
    unit_.YYPopJumpStack();
    const TJumpStackElement around = unit_.YYCurrentJumpStack();
    TPoolLabel* end = MakeLabel();
    Emit(OP_JUMP, end);
    Place(block.breaks);
    DropVariables(variables);
    Emit(OP_JUMP, around.first);
    if (block.continues) {
      Place(block.continues);
      DropVariables(variables);
      Emit(OP_JUMP, around.second);
    }
    Place(end);
  }
  DropScope(variables);
}

CodeList UnitCompiler::Condition(Expression* condition) {
  return Boolean(condition)->code;
}

TPoolLabel* UnitCompiler::BeginIf(Expression* condition) {
  TPoolLabel* otherwise = MakeLabel();
  Write(Join({Condition(condition), Op(OP_JUMP_FALSE, otherwise)}));
  return otherwise;
}

TPoolLabel* UnitCompiler::BeginElse(TPoolLabel* otherwise) {
  TPoolLabel* end = MakeLabel();
  Emit(OP_JUMP, end);
  Place(otherwise);
  return end;
}

void UnitCompiler::BeginDo() {
  OpenScope();
  unit_.YYPushJumpStack(MakeLabel(), MakeLabel());
  Place(blocks_.back().again = MakeLabel());
}

void UnitCompiler::EndDo(Expression* condition) {
  TJumpStackElement jumps = unit_.YYCurrentJumpStack();
  Place(jumps.second);
  Write(Join({Condition(condition), Op(OP_JUMP_TRUE, blocks_.back().again)}));
  Place(jumps.first);
  unit_.YYPopJumpStack();
  DropScope(CloseScope());
}

void UnitCompiler::BeginWhile() {
  OpenScope();
  TPoolLabel* again = MakeLabel();
  Place(again);
  unit_.YYPushJumpStack(MakeLabel(), again);
}

void UnitCompiler::WhileCondition(Expression* condition) {
  Write(Join({Condition(condition), Op(OP_JUMP_FALSE, unit_.YYCurrentJumpStack().first)}));
}

// Also of "for" and "foreach": the continue target is what leads to the next round.
void UnitCompiler::EndLoop() {
  TJumpStackElement jumps = unit_.YYCurrentJumpStack();
  OpenBlock& block = blocks_.back();
  if (block.again) {
    Place(jumps.second);
    InsertStep(block);
    Emit(OP_JUMP, block.again);
  } else {
    Emit(OP_JUMP, jumps.second);
  }
  Place(jumps.first);
  unit_.YYPopJumpStack();
  DropScope(CloseScope());
}

void UnitCompiler::BeginFor() {
  OpenScope();
}

void UnitCompiler::BeginForCondition() {
  unit_.YYPushJumpStack(MakeLabel(), MakeLabel());
  Place(blocks_.back().again = MakeLabel());
}

void UnitCompiler::BeginForStep(Expression* condition) {
  if (condition) WhileCondition(condition);
  blocks_.back().step = code_.size();
  blocks_.back().labels = unit_.GetPackages()->labels.size();
}

// The step is read before the body but runs after it: its code is kept until the loop ends.
void UnitCompiler::BeginForBody() {
  OpenBlock& block = blocks_.back();
  for (uint32_t position = block.step; position < code_.size(); ++position)
    block.stepCode.push_back({code_[position].opcode, code_[position].line, code_[position].operand});
  const auto& labels = unit_.GetPackages()->labels;
  for (size_t i = block.labels; i < labels.size(); ++i) {
    labels[i]->position -= block.step;
    block.stepLabels.push_back(labels[i].get());
  }
  code_.Resize(block.step);
}

void UnitCompiler::InsertStep(const OpenBlock& block) {
  for (TPoolLabel* label : block.stepLabels) label->position += code_.size();
  for (const OpenBlock::KeptInstruction& kept : block.stepCode) code_.Emit(kept.opcode, *kept.operand, kept.line);
}

void UnitCompiler::BeginForeach() {
  OpenScope();
}

// Gives the variable of a "foreach" its type unless it has one.
void UnitCompiler::TypeLoopVariable(TPoolVariable& variable, const TYPEINFO& type) {
  if (variable.flags & VARIABLE_TYPED || !(variable.flags & VARIABLE_AUTO)) return;
  TypeByFirstUse(variable, CodeOfType(type.type, type.subtype));
  Write(TypeSlot(variable, false));
}

void UnitCompiler::BeginForeachBody(bool reverse, VariableList* variables, const ForeachSource& source) {
  TPoolLabel* end = MakeLabel();
  TPoolLabel* next = MakeLabel();
  TPoolVariable* element = variables->variable;
  TPoolVariable* index = nullptr;
  if (variables->next) {
    index = element;
    element = variables->next->variable;
    if (variables->next->next) Error(u"foreach 文の一番目のパラメタが多すぎる。");
  }
  if (source.collection)
    ForeachElement(reverse, element, index, source.collection, next, end);
  else
    ForeachValue(reverse, element, index, source, next, end);
  // After an error the loop still has its targets, and its variables aren't to blame.
  if (next->position < 0) Place(next);
  for (TPoolVariable* variable : {element, index})
    if (variable && variable->flags & VARIABLE_AUTO) variable->flags |= VARIABLE_TYPED;
  unit_.YYPushJumpStack(end, next);
}

void UnitCompiler::ForeachValue(bool reverse, TPoolVariable* element, TPoolVariable* index, const ForeachSource& range,
                                TPoolLabel* next, TPoolLabel* end) {
  TYPEINFO type = TypeOf(*range.begin);
  if (index) Error(u"範囲指定子の foreach 文にインデックス変数 `", index->name, u"' は指定できない。");
  if (!SameType(TypeOf(*range.end), type)) return Error(u"範囲指定子の 開始 と 終了 の型が一致しない。");
  if (!Is(*range.begin, TYPE_INTEGER) && !Is(*range.begin, TYPE_CHAR))
    return Error(u"範囲指定子の 開始 と 終了 に使う型は、整数型か文字型に限られている。");
  if (!(element->flags & VARIABLE_AUTO))
    return Error(u"要素変数 `", element->name, u"' は、自動変数でなければならない。");
  TypeLoopVariable(*element, type);
  if (!SameType(TypeOf(*element), type))
    return Error(u"要素変数 `", element->name, u"' は、範囲指定子の型と一致しない。");

  // The last value is compared before the step, since there may be none behind it. Afterwards the variable has the step
  // behind the last value all the same.
  int slot = unit_.YYGetAutoVariableStackLocation(element);
  const CodeList& first = reverse ? range.end->code : range.begin->code;
  const CodeList& last = reverse ? range.begin->code : range.end->code;
  const uint8_t step = reverse ? OP_DEC_S : OP_INC_S;
  TPoolLabel* done = MakeLabel();
  TPoolLabel* body = MakeLabel();
  Write(Join({first, Op(OP_ASSIGN_POP_S, slot), Op(OP_PUSH_S, slot), Copy(last),
              Op(reverse ? OP_GREATER_EQUAL : OP_LESS_EQUAL), Op(OP_JUMP_FALSE, end), Op(OP_JUMP, body),
              Op(OP_END_MARK, done), Op(step, slot), Op(OP_JUMP, end), Op(OP_END_MARK, next), Op(OP_PUSH_S, slot), last,
              Op(reverse ? OP_GREATER : OP_LESS), Op(OP_JUMP_FALSE, done), Op(step, slot), Op(OP_END_MARK, body)}));
}

// For loops, which come back to an array in each turn, but not by the way there: follows it now, and keeps the object
// at its end in a variable of the block. The result is the variable's place.
int UnitCompiler::KeepObject(const Target& target) {
  TPoolVariable* object = unit_.YYMakeAutoVariable("@Object." + std::to_string(unit_.YYGetAutoScopeLevel()), false);
  SetType(*object, PARAM_USE + target.enter.last->value.Interpreter->unitId);
  const int slot = unit_.YYGetAutoVariableStackLocation(object);
  *target.enter.last = *Op(OP_ASSIGN_POP_S, slot).first;  // instead of entering it
  Write(Join({TypeSlot(*object, false), target.enter, Leave(target.contexts - 1)}));
  return slot;
}

void UnitCompiler::ForeachElement(bool reverse, TPoolVariable* element, TPoolVariable* index, PathElement* path,
                                  TPoolLabel* next, TPoolLabel* end) {
  Target array = Resolve(path);
  const std::string& name = array.variable->name;
  if (!array.Typed()) return Error(u"変数 `", name, u"' は、初期化されていない。");
  if (HasFailed(*array.variable)) return;
  if (!array.variable->IsArray()) return Error(u"コレクション変数 `", name, u"' は、配列型として扱えない。");
  if (array.subscripts) return Error(u"コレクション変数 `", name, u"' の配列は指定できない。");
  if (!index) index = unit_.YYMakeAutoVariable("@Index." + std::to_string(unit_.YYGetAutoScopeLevel()), false);
  TypeLoopVariable(*index, {TYPE_INTEGER});
  if (!(element->flags & VARIABLE_AUTO))
    return Error(u"要素変数 `", element->name, u"' は、自動変数でなければならない。");
  TYPEINFO type = ElementTypeOf(*array.variable);
  TypeLoopVariable(*element, type);
  if (!SameType(TypeOf(*element), type))
    return Error(u"要素変数 `", element->name, u"' は、配列 `", name, u"' の要素型と一致しない。");
  if (!(index->flags & VARIABLE_TYPED)) return Error(u"インデックス変数 `", index->name, u"' は、初期化されていない。");
  if (index->GetKind() != KIND_INTEGER)
    return Error(u"インデックス変数 `", index->name, u"' は、整数型でなければならない。");
  if (!(index->flags & VARIABLE_AUTO))
    return Error(u"インデックス変数 `", index->name, u"' は、自動変数でなければならない。");

  const Operand unit = array.contexts > 0 ? array.enter.last->value : Operand();
  const int object = array.contexts > 0 ? KeepObject(array) : 0;
  const auto access = [&](Do work) {
    if (array.contexts == 0) return Plain(array, work);
    return Join({Op(OP_PUSH_S, object), Op(OP_ENTER_OBJECT, unit), Plain(array, work), Leave(1)});
  };

  int slot = unit_.YYGetAutoVariableStackLocation(index);
  CodeList count = access(Do::Count);
  if (reverse) {
    // The index before the step is the condition.
    Write(Join({count, Op(OP_ASSIGN_POP_S, slot), Op(OP_END_MARK, next), Op(OP_PUSH_S, slot), Op(OP_DEC_S, slot),
                Op(OP_JUMP_FALSE, end)}));
  } else {
    TPoolLabel* test = MakeLabel();
    Write(Join({Op(OP_PUSH, 0), Op(OP_ASSIGN_POP_S, slot), Op(OP_JUMP, test), Op(OP_END_MARK, next), Op(OP_INC_S, slot),
                Op(OP_END_MARK, test), Op(OP_PUSH_S, slot), count, Op(OP_LESS), Op(OP_JUMP_FALSE, end)}));
  }
  Write(Join(
      {Op(OP_PUSH_S, slot), access(Do::Element), Op(OP_ASSIGN_POP_S, unit_.YYGetAutoVariableStackLocation(element))}));
}

// The value stays on the stack while the cases are tested one after the other; the bodies run without it.
void UnitCompiler::BeginSwitch(Expression* value) {
  OpenScope();
  bool continues = unit_.YYJumpStackExists() && unit_.YYCurrentJumpStack().second;
  unit_.YYPushJumpStack(MakeLabel(), continues ? MakeLabel() : nullptr);
  TYPEINFO type = TypeOf(*value);
  TPoolLabel* test = MakeLabel();
  Write(Join({value->code, Op(OP_JUMP, test)}));
  unit_.YYPushSwitchStack(type.type);
  unit_.YYCurrentSwitchSetNext(test);
  if (type.subtype >= 0) Error(u"サブタイプを所持したオブジェクトは、switch 文には利用できない。");
}

void UnitCompiler::Case(Expression* first, Expression* last) {
  uint8_t type = unit_.YYCurrentSwitchStack().kind;
  TPoolLabel* body = MakeLabel();
  TPoolLabel* next = MakeLabel();
  Emit(OP_JUMP, body);  // from the case before
  if (!last && !Is(*first, type)) Error(u"case で利用されている型情報が間違っている。");
  if (last && !Is(*first, type)) Error(u"case で利用されている開始値の型情報が間違っている。");
  if (last && !Is(*last, type)) Error(u"case で利用されている終了値の型情報が間違っている。");
  Place(unit_.YYCurrentSwitchStack().next);
  unit_.YYCurrentSwitchSetNext(next);
  auto test = [&](Expression* value, uint8_t comparison) {
    return Join({Op(OP_COPY_AX), Op(OP_PUSH_AX), value->code, Op(comparison), Op(OP_JUMP_FALSE, next)});
  };
  Write(last ? Join({test(first, OP_GREATER_EQUAL), test(last, OP_LESS_EQUAL)}) : test(first, OP_EQUAL));
  Write(Pop(1));
  Place(body);
}

void UnitCompiler::Default() {
  TPoolLabel* body = MakeLabel();
  TPoolLabel* byDefault = MakeLabel();
  Emit(OP_JUMP, body);
  if (unit_.YYCurrentSwitchStack().byDefault) Error(u"default 定義が重複している。");
  Place(byDefault);
  unit_.YYCurrentSwitchSetDefault(byDefault);
  Write(Pop(1));
  Place(body);
}

void UnitCompiler::EndSwitch() {
  TJumpStackElement jumps = unit_.YYCurrentJumpStack();
  unit_.YYPopJumpStack();
  int variables = CloseScope();
  Emit(OP_JUMP, jumps.first);
  if (jumps.second) {
    Place(jumps.second);
    DropVariables(variables);
    Emit(OP_JUMP, unit_.YYCurrentJumpStack().second);
  }
  Place(unit_.YYCurrentSwitchStack().next);
  if (TPoolLabel* byDefault = unit_.YYCurrentSwitchStack().byDefault) Emit(OP_JUMP, byDefault);
  unit_.YYPopSwitchStack();
  Write(Pop(1));
  Place(jumps.first);
  DropScope(variables);
}

void UnitCompiler::Break() {
  if (!unit_.YYJumpStackExists()) return Error(u"この場所では、break できない。");
  Emit(OP_JUMP, unit_.YYCurrentJumpStack().first);
}

void UnitCompiler::Continue() {
  TPoolLabel* label = unit_.YYJumpStackExists() ? unit_.YYCurrentJumpStack().second : nullptr;
  if (!label) return Error(u"この場所では、continue できない。");
  Emit(OP_JUMP, label);
}

void UnitCompiler::DefineLabel(const std::string& name) {
  quiet_ = false;
  TPoolLabel* label = unit_.MakePoolLabel(name);
  if (label->flags & LABEL_DEFINED) Error(u"ラベル `", name, u"' が再定義されている。");
  Place(label);
  label->flags |= LABEL_KEEP | LABEL_DEFINED;
}

void UnitCompiler::Goto(const std::string& name) {
  if (unit_.YYGetCurrentFunc()) return Error(u"関数内部では goto 文を使用できない。");
  if (unit_.YYGetAutoScopeLevel() > 0) Emit(OP_LEAVE_FRAME);
  Emit(OP_JUMP, unit_.MakePoolLabel(name));
}

void UnitCompiler::Gosub(const std::string& name) {
  TPoolLabel* back = MakeReturnLabel();
  Emit(OP_PUSH, back);
  Emit(OP_JUMP, unit_.MakePoolLabel(name));
  Place(back);
}

void UnitCompiler::Return(Expression* value) {
  const TEntriedFunc* function = unit_.YYGetCurrentFunc();
  if (value) {
    if (!function) return Error(u"この場所で値を返す return 文は使用できない。");
    if (function->returnType == PARAM_NONE) return Error(u"関数は、値を返せない。");
    if (!SameType(TypeOf(*value), CodeToTypeInfo(function->returnType)))
      return Error(u"return 文の返す型情報がこの関数のものと一致しない。");
    Write(Join({value->code, Op(OP_POP_AX)}));
  } else if (function && function->returnType != PARAM_NONE) {
    return Error(u"関数は、値を返さなければならない。");
  }
  if (unit_.YYGetAutoScopeLevel() > 0) Emit(OP_LEAVE_FRAME);
  Emit(OP_RETURN);
}

void UnitCompiler::Exit(Expression* value) {
  Write(value ? Join({value->code, Op(OP_EXIT_WITH)}) : Op(OP_EXIT));
}

void UnitCompiler::Assert(Expression* condition) {
  Write(Join({Condition(condition), Op(OP_ASSERT)}));
}

void UnitCompiler::ExpressionStatement(Expression* expression) {
  Write(expression->code);
  if (expression->code.first && !DropValue()) Emit(OP_POP, 1);
}

// Takes the value away where the last instruction does nothing but leave it there. No other path may lead behind it.
bool UnitCompiler::DropValue() {
  uint32_t size = code_.size();
  if (lastLabel_ == size) return false;
  switch (code_.lastOpcode) {
    case OP_PUSH:
    case OP_PUSH_AX:
    case OP_PUSH_S:
    case OP_PUSH_I:
      code_.Resize(size - 1);
      return true;
    case OP_EMPTY_AX:  // behind the push of an object that a call gave
      code_.Resize(size - 2);
      Emit(OP_EMPTY_AX);
      return true;
    case OP_INC_D:
    case OP_DEC_D:
    case OP_INC_S:
    case OP_DEC_S:
    case OP_INC_I:
    case OP_DEC_I: {  // "x++" has pushed the old value before
      if (lastLabel_ == size - 1) return false;
      uint8_t opcode = code_.lastOpcode;
      Operand variable = code_[size - 1].operand;
      code_.Resize(size - 2);
      Emit(opcode, variable);
      return true;
    }
    case OP_ASSIGN_S:
      code_.SetOpcode(size - 1, OP_ASSIGN_POP_S);
      return true;
    case OP_SET_ELEMENT_D:
      code_.SetOpcode(size - 1, OP_SET_ELEMENT_POP_D);
      return true;
    case OP_SET_ELEMENT_S:
      code_.SetOpcode(size - 1, OP_SET_ELEMENT_POP_S);
      return true;
    case OP_SET_ELEMENT_I:
      code_.SetOpcode(size - 1, OP_SET_ELEMENT_POP_I);
      return true;
    default:
      return false;
  }
}

}  // namespace vexlor::SessionInterpreter
