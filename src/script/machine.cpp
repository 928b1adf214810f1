/*
 * Runs linked code. ExecuteCodeSub finds the operation for a position, sets up a Machine and
 * starts the chain of operations; values travel over the layer's cell stack, and the objects whose
 * variables are in use stand in contexts_, each held by one reference. Instructions that reach a
 * variable share the table kFamilies and the function Work; the others are cases of Step or small
 * steps of their own. Code that is replaced during a run waits in `retired`, because operations
 * and return labels are bare pointers. An error becomes a report with the callers found on the
 * stack and leaves as EScriptReport.
 */
#include "script/machine.h"

#include <algorithm>
#include <array>

#include "platform/text.h"
#include "script/check.h"
#include "script/host.h"
#include "script/layer.h"
#include "script/run_watch.h"
#include "script/type_codes.h"

namespace vexlor::SessionInterpreter {

#define MACHINE "TCentralInterpretativeLayer::ExecuteCodeSub"

namespace {

// Runs in progress, nested ones and those of other layers included; `retired` is emptied when it
// falls to 0.
int runs = 0;
std::vector<std::shared_ptr<LinkedCode>> retired;

// The return point of a run's outermost frame: what follows it ends the run.
const std::array<Op, 2> kRunEnd = [] {
  std::array<Op, 2> ops;
  ops[0].run = ops[1].run = kHalt;
  // Return goes on at label + d, so a label for the first operation leads to the second, which
  // halts.
  ops[0].d = 1;
  return ops;
}();

constexpr int kMostCallers = 1000;

[[noreturn]] void ThrowNoFunction() {
  throw Exception(FromUnicode(u"関数型参照変数の値が無効"));
}

}  // namespace

// Counts how often linked code was given up. Call uses the operation it remembered for a function
// only while this number is unchanged.
uint32_t codeChanges = 1;

void INTOPCODES::RetireLinked() {
  if (!linked) return;
  ++codeChanges;
  // A run may still stand in this code or have to return to it.
  if (runs > 0) retired.push_back(std::move(linked));
  linked.reset();
}

const Op* FindOperation(TInterpreter& unit, uint32_t position) {
  INTOPCODES& code = unit.GetPackages()->code;
  if (position >= code.size()) return nullptr;
  if (code.linked)
    if (const Op* op = code.linked->At(position)) return op;
  // Linked code without an operation at this position is replaced by a translation that begins
  // there. Other functions then look for their operations anew, as codeChanges has grown.
  code.RetireLinked();
  code.linked = Translate(unit, position);
  return code.linked->At(position);
}

static const LinkedCode* CodeOf(const Op* op, const std::vector<TInterpreter*>& units) {
  for (TInterpreter* unit : units)
    if (TPackages* packages = unit->GetPackages();
        packages && packages->code.linked && packages->code.linked->Holds(op))
      return packages->code.linked.get();
  for (const auto& code : retired)
    if (code->Holds(op)) return code.get();
  return nullptr;
}

// With `frame` the run gets its own end label, and the stack and bp_ are put back afterwards,
// error or not. Without it the code works in the caller's frame and leaves the stack as it is. A
// position with nothing to run returns at once.
void TCentralInterpretativeLayer::ExecuteCodeSub(TInterpreter* context, TInterpreter* CodeOwner, uint32_t position,
                                                 bool frame) {
  SCRIPT_ASSERT(MACHINE, CodeOwner->GetPackages() != NULL);
  const Op* start = FindOperation(*CodeOwner, position);
  if (!start) return;

  const int entryBp = bp_;
  const int entryCount = StackCount();
  struct RunCount {
    RunCount() { ++runs; }
    ~RunCount() {
      // Letting go of the code may let go of objects, whose last sections run.
      if (--runs > 0) return;
      // Emptied before the elements die: a last section may start a run that retires code or ends
      // and comes here itself.
      const auto done = std::exchange(retired, {});
    }
  } count;
  std::string report;
  {
    // The block ends the machine, and so leaves its contexts, before the stack is put back and the
    // report thrown.
    Machine machine(*this, context);
    if (frame) {
      INTTYPEDATA end;
      // Lies where a caller's label would, so the outermost Return needs no case of its own.
      end.Type = TYPE_LABEL;
      end.Return = kRunEnd.data();
      *top_++ = end;
    }
    try {
      machine.Run(start);
    } catch (const Exception& error) {
      // Made while the frames are still there. Without a frame of its own the run passes the
      // present bp_, so no callers are listed.
      report = machine.Report(error, frame ? entryBp : bp_);
    } catch (const std::exception&) {
      const LinkedCode* code = CodeOf(machine.pc, units_);
      report = (code ? code->fileName : std::string()) + "(" + std::to_string(machine.pc->line) +
               FromUnicode(u"): 実行時エラー (致命的な内部エラー)") + "\r\n";
    }
  }
  if (frame) {
    // After an error this also releases the values and labels of calls that never returned.
    Pop(StackCount() - entryCount);
    bp_ = entryBp;
  }
  if (report.empty()) return;
  TrimStack();
  throw EScriptReport(report);
}

Machine::Machine(TCentralInterpretativeLayer& scriptLayer, TInterpreter* start)
    : layer(scriptLayer),
      cells(layer.cells_),
      limit(layer.limit_),
      ax(&layer.ax_.value),
      savedContext_(layer.currentInterpreter) {
  start->AddRef();
  EnterContext(start);
}

// Runs after errors too, when calls have left several contexts behind; then the outer run's unit
// is current again.
Machine::~Machine() {
  while (!contexts_.empty()) LeaveContext();
  layer.currentInterpreter = savedContext_;
}

void Machine::Run(const Op* start) {
  pc = start;
  start->run(start, cells + layer.bp_, layer.top_, this);
}

std::string Machine::Report(const Exception& error, int entryBp) const {
  std::string text = ReasonOf(error);
  const bool composed = dynamic_cast<const EScriptReport*>(&error) != nullptr;
  const auto place = [&](const Op* op) {
    const LinkedCode* code = CodeOf(op, layer.units_);
    return (code ? code->fileName : std::string()) + "(" + std::to_string(op->line);
  };
  const std::string caller = FromUnicode(u"): 実行時エラー発生時の呼び出し元") + "\r\n";
  // An error out of an inner run has its places already, and this one is added as its caller; a
  // fresh error begins with its own place.
  text = composed ? text + place(pc) + caller : place(pc) + FromUnicode(u"): 実行時エラー ") + text + "\r\n";
  int count = 0;
  // Each frame keeps the previous bp at bp - 1 and its return label at bp - 2. The walk follows
  // these until the bp that the run began with or its end label.
  for (int bp = layer.bp_; bp != entryBp && bp >= 2; bp = cells[bp - 1].Integer) {
    const INTTYPEDATA& label = cells[bp - 2];
    if (label.Type != TYPE_LABEL || label.Return == kRunEnd.data()) break;
    if (++count > kMostCallers) {
      text += FromUnicode(u" ※ 実行時エラーが多すぎる為、これ以降のエラー情報を遮断しました。") + "\r\n";
      break;
    }
    text += place(static_cast<const Op*>(label.Return)) + caller;
  }
  return text;
}

void Machine::LookAtTime() {
  const LinkedCode* code = CodeOf(pc, layer.units_);
  const std::string file = code ? code->fileName : std::string();
  if (MayRunOn(file)) return;
  layer.stop = true;
  Host().ShowRunTimeError({file + "(" + std::to_string(pc->line) + FromUnicode(u"): マクロを中断しました。")});
}

void Machine::LeaveContext() {
  TInterpreter* left = contexts_.back();
  // The object is taken off and the outer one is in use before Release, which may end the object
  // and run its last section.
  contexts_.pop_back();
  if (!contexts_.empty()) UseContext(contexts_.back());
  left->Release();
}

// What a function reference leads to. One that nobody has set yet knows only its type, which has no code.
TEntriedFunc* Machine::FunctionIn(const INTTYPEDATA& cell) const {
  // Func counts from 1: 1 is function 0, and 0 leads to id -1, for which GetFuncById gives null.
  TEntriedFunc* function = cell.Type == TYPE_FUNC ? layer.GetFuncById(cell.Func - 1) : nullptr;
  return function && function->entry ? function : nullptr;
}

bool Machine::IsTrue(const INTTYPEDATA& cell) const {
  return cell.Type == TYPE_FUNC ? FunctionIn(cell) != nullptr : cell.CheckBoolean();
}

// Code comes from the function's unit, variables from `object`, which may be another one, such as
// an object of that unit. The checks come before BeginCall, so a refused call hasn't changed the
// contexts or the frame.
void Machine::Call(TEntriedFunc* function, TInterpreter* object) {
  if (!function || !function->unit || !function->entry) ThrowNoFunction();
  TInterpreter* unit = function->unit;
  if (calls_.size() >= kManyCalls && !dontAsk_ && !layer.ignoreRecursion) {
    const bool stop = Host().AskToStop(FromUnicode(u"スクリプト実行プロセスの異常再入"),
                                       FromUnicode(u"スクリプト実行プロセスの再入階層レベルが 1000 を超えました。\n"
                                                   u"スクリプト実行プロセスを中断しますか？\n"),
                                       true);
    if (stop) ThrowStackOverflow();
    dontAsk_ = true;
  }
  if (layer.top_ >= limit) ThrowStackOverflow();
  SCRIPT_ASSERT(MACHINE, unit->GetPackages() != NULL);
  if (function->operationFound != codeChanges) {
    function->operation = FindOperation(*unit, function->entry->position);
    if (!function->operation) ThrowNoFunction();
    // Noted after the search, which may raise codeChanges itself.
    function->operationFound = codeChanges;
  }
  BeginCall(object, layer.top_);
  next = function->operation;
}

void Machine::Return() {
  // At callMark the return ends the innermost call and leaves its object; elsewhere only the label
  // is taken and the context stays.
  if (layer.top_ == callMark) {
    EndCall();
    LeaveContext();
  }
  const INTTYPEDATA label = layer.top_[-1];
  SCRIPT_ASSERT(MACHINE, label.Type == TYPE_LABEL);
  --layer.top_;
  const Op* call = static_cast<const Op*>(label.Return);
  next = call + call->d;
}

// Makes a slot a full variable the first time one is needed: a slot with the integer 5 becomes a
// reference to a variable with value 5. What the cell owned moves along without a new count, and
// the slot keeps the one hold on the variable.
TPoolVariable& Machine::SlotVariable(int32_t slot) {
  INTTYPEDATA& cell = Slot(slot);
  if (cell.Type != TYPE_VARIABLE) {
    TPoolVariable* variable = new TPoolVariable();
    variable->value = cell;
    variable->flags = VARIABLE_AUTO | (cell.Type == TYPE_NONE ? 0 : VARIABLE_TYPED);
    variable->Hold();
    cell = INTTYPEDATA::OfVariable(variable);
  }
  return *cell.Variable;
}

TPoolVariable& Machine::Variable(const Op& op, From mode) {
  if (mode == From::Cell) return *op.variable;
  if (mode == From::Slot) return SlotVariable(op.a);
  return *context->GetPoolVariable(op.a);
}

// Turns a borrowed value into one whose cell has its own hold: the tags for text and objects
// become those that are released with the cell.
INTTYPEDATA Owned(INTTYPEDATA cell) {
  if (cell.Type == TYPE_STRING) cell.Type = TYPE_AUTOSTRING;
  if (cell.Type == TYPE_INTERPRETER) cell.Type = TYPE_AUTOINTERPRETER;
  RetainCell(cell);
  return cell;
}

// Reads without taking a hold. Only operands from the stack move sp, and callers that pass a copy
// of top_ keep the cells alive until they pop them.
INTTYPEDATA Machine::Value(const Op& op, From from, int32_t field, INTTYPEDATA*& sp) {
  switch (from) {
    case From::Stack:
      return *--sp;
    case From::Number:
      return INTTYPEDATA::OfInteger(op.b);
    case From::Cell:
      return *op.cell;
    case From::Slot: {
      const INTTYPEDATA& cell = Slot(field);
      return cell.Type == TYPE_VARIABLE ? cell.Variable->value : cell;
    }
    case From::Instance:
      return context->GetPoolVariable(field)->value;
  }
  return {};
}

INTTYPEDATA Machine::Take(const Op& op, From from, int32_t field) {
  INTTYPEDATA value = Value(op, from, field, layer.top_);
  // The stack's own holder comes along.
  if (from == From::Stack && OwnsSomething(value.Type)) return value;
  // An array has no value of its own.
  return value.Type >= TYPE_INTEGERARRAY ? INTTYPEDATA() : Owned(value);
}

void Machine::Store(const Op& op, INTTYPEDATA value) {
  // On the stack the value is safe whatever happens to the target.
  PushCell(value);
  if (op.to == To::Stack) return;
  if (value.Type < TYPE_INTEGER || value.Type == TYPE_LABEL || value.Type == TYPE_VARIABLE) {
    // References to whole variables are assigned as such; anything else raises the error.
    (op.to == To::Slot ? SlotVariable(op.d) : *context->GetPoolVariable(op.d)).Assign(value);
    layer.Pop(1);
    return;
  }
  INTTYPEDATA* target = nullptr;
  if (op.to == To::Slot) {
    target = &Slot(op.d);
    if (target->Type == TYPE_VARIABLE) target = &target->Variable->value;
  } else {
    target = &context->GetPoolVariable(op.d)->value;
  }
  --layer.top_;
  // The stack's hold goes over to the target. The old value is released last, since that may run a
  // script, which must find the new one in place.
  const INTTYPEDATA old = std::exchange(*target, value);
  ReleaseCell(old);
}

void Machine::BinaryStep(const Op& op) {
  INTTYPEDATA* below = layer.top_;
  // The right operand lies on top, so it is read first. With both on the stack `below` ends 2
  // cells down and Pop(2) follows, after Operate has used them.
  const INTTYPEDATA right = Value(op, op.right, op.b, below);
  const INTTYPEDATA left = Value(op, op.left, op.a, below);
  const INTTYPEDATA result = Operate(op.opcode, left, right);
  layer.Pop(static_cast<int>(layer.top_ - below));
  if (op.to == To::JumpFalse || op.to == To::JumpTrue) {
    if ((result.Integer != 0) == (op.to == To::JumpTrue)) next = &op + op.d;
  } else {
    Store(op, result);
  }
}

void Machine::MoveStep(const Op& op) {
  Store(op, Take(op, op.left, op.a));
}

bool Machine::TestStep(const Op& op) {
  INTTYPEDATA* below = layer.top_;
  const bool truth = IsTrue(Value(op, op.left, op.a, below));
  layer.Pop(static_cast<int>(layer.top_ - below));
  return truth;
}

void Machine::AppendStep(const Op& op) {
  // A copy, since the text may belong to the very variable that grows.
  const std::string text = (op.right == From::Stack ? layer.top_ - 1 : op.cell)->Text();
  Variable(op, op.left).AppendStrVar(text);
  if (op.right == From::Stack) layer.Pop(1);
}

void Machine::IncreaseStep(const Op& op) {
  SlotVariable(op.a).Inc();
}

void Machine::StoreResult(const Op& op) {
  const INTTYPEDATA value = Take(op, op.left, op.a);
  layer.ax_.Assign(value);
  ReleaseCell(value);
}

void Machine::PushOperands(const Op& op) {
  // From the stack they come in the order value, index.
  const bool storing = op.opcode == OP_SET_ELEMENT_POP_S || op.opcode == OP_SET_ELEMENT_POP_I;
  if (storing && op.to == To::Nowhere) {
    // The value lies in a slot (d), the index may be on the stack.
    const INTTYPEDATA index = Take(op, op.right, op.b);
    PushCell(Take(op, From::Slot, op.d));
    PushCell(index);
  } else if (op.right != From::Stack) {
    PushCell(Take(op, op.right, op.b));
  }
}

void Machine::PushCopy(INTTYPEDATA argument) {
  Ref<TPoolVariable> copy = new TPoolVariable();
  copy->Assign(argument);
  copy->flags |= VARIABLE_AUTO | VARIABLE_TYPED;
  // Give passes the hold of `copy` to the cell, so the variable lasts as long as the argument.
  PushCell(INTTYPEDATA::OfVariable(copy.Give()));
}

// Gives a slot the starting value of a type. Other tags leave it as it is; a slot that is already
// a variable changes its kind in place.
void Machine::SetSlotType(int32_t slot, uint8_t tag) {
  INTTYPEDATA& cell = Slot(slot);
  if (cell.Type == TYPE_VARIABLE) {
    cell.Variable->SetKindFromType(tag);
    return;
  }
  static const Ref<ScriptString> empty = new ScriptString("");
  INTTYPEDATA value;
  switch (tag) {
    case TYPE_INTEGER:
    case TYPE_FLOAT:
    case TYPE_CHAR:
    case TYPE_FUNC:
      value.Type = tag;
      break;
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      value.Type = TYPE_AUTOSTRING;
      value.String = empty.get();
      value.String->Hold();
      break;
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      value.Type = TYPE_AUTOINTERPRETER;
      break;
    default:
      return;
  }
  const INTTYPEDATA old = std::exchange(cell, value);
  ReleaseCell(old);
}

namespace {

// Which work an instruction stands for, and how it reaches its variable.
struct Family {
  Do work = Do::None;
  From mode = From::Stack;
};

// One entry for each opcode, so Step finds work and way in one lookup. Opcodes that keep Do::None
// go on to its switch.
constexpr auto kFamilies = [] {
  std::array<Family, 256> families{};
  for (const auto& [work, direct, slot, instance] : kForms) {
    if (work < Do::Assign) continue;  // these are steps of their own
    // A 0 in kForms means that the work has no such form.
    if (direct) families[direct] = {work, From::Cell};
    if (slot) families[slot] = {work, From::Slot};
    if (instance) families[instance] = {work, From::Instance};
  }
  return families;
}();

TPoolVariable& Referenced(const INTTYPEDATA& cell) {
  SCRIPT_ASSERT(MACHINE, cell.Type == TYPE_VARIABLE);
  return *cell.Variable;
}

// Operands lie on the stack, the last one on top. A case that breaks has exactly one cell popped
// at the end; one that returns has seen to the stack itself. So Assign leaves its value there, and
// AssignPop takes it.
void Work(TCentralInterpretativeLayer& layer, Do work, TPoolVariable& variable) {
  const auto top = [&](int i) -> INTTYPEDATA& { return layer.GetStackVar(i); };
  const auto push = [&](int value) { layer.Push(INTTYPEDATA::OfInteger(value)); };
  // Pushes what the cell owns without counting it again.
  const auto give = [&](INTTYPEDATA cell) {
    layer.Push(INTTYPEDATA());
    top(0) = cell;
  };
  switch (work) {
    default:
      break;
    case Do::Assign:
      return variable.Assign(top(0));
    case Do::AssignPop:
      variable.Assign(top(0));
      break;
    case Do::Reference:
      return layer.Push(INTTYPEDATA::OfVariable(&variable));
    case Do::Element: {
      const int index = top(0).Integer;
      layer.Pop(1);
      return give(variable.GetArray(index));
    }
    case Do::SetElementPop:
      variable.SetArray(top(0).Integer, top(1));
      layer.Pop(2);
      return;
    case Do::SetElement:
      variable.SetArray(top(0).Integer, top(1));
      // Only the index is popped; the value stays as the result of the assignment.
      break;
    case Do::Count:
      return push(variable.GetCount());
    case Do::SetCount:
      variable.SetCount(top(0).Integer);
      break;
    case Do::Inc:
      return variable.Inc();
    case Do::Dec:
      return variable.Dec();
    case Do::IncElement:
      variable.IncIndexed(top(0).Integer);
      break;
    case Do::DecElement:
      variable.DecIndexed(top(0).Integer);
      break;
    case Do::Insert:
      variable.ArrayInsert(top(0).Integer, top(1));
      layer.Pop(2);
      return;
    case Do::Erase:
      variable.ArrayErase(top(0).Integer, top(1).Integer);
      layer.Pop(2);
      return;
    case Do::Append:
      variable.ArrayPush(top(0));
      break;
    case Do::TakeLast: {
      const int count = variable.GetCount();
      // An empty array of objects yields nil rather than an element.
      if (count == 0 && variable.GetKind() == KIND_INTERPRETERARRAY) {
        INTTYPEDATA nil = INTTYPEDATA::OfInterpreter(nullptr);
        return layer.Push(nil);
      }
      give(variable.GetArray(count - 1));
      if (count > 0) variable.ArrayDelete(count - 1);
      return;
    }
    case Do::Cat:
      variable.Cat(Referenced(top(0)));
      break;
    case Do::SliceCat:
    case Do::SliceMove:
      variable.SliceCat(Referenced(top(0)), top(1).Integer, top(2).Integer, work == Do::SliceMove);
      layer.Pop(3);
      return;
    case Do::ElementIsNil: {
      const int index = top(0).Integer;
      layer.Pop(1);
      return push(variable.GetAsInterpreterArray(index) == nullptr);
    }
    case Do::NilElement:
      variable.SetAsInterpreterArray(top(0).Integer, nullptr);
      break;
  }
  layer.Pop(1);
}

// The type code of a value.
FUNCPARAMTYPE TypeOf(const INTTYPEDATA& cell) {
  // A reference type is its range plus an id, so unit 4 is PARAM_USE + 4; a negative id means that
  // no type is known.
  const auto withId = [](FUNCPARAMTYPE range, int id) { return id < 0 ? PARAM_NONE : range + id; };
  switch (cell.Type) {
    case TYPE_CHAR:
      return PARAM_CHR;
    case TYPE_INTEGER:
      return PARAM_INT;
    case TYPE_FLOAT:
      return PARAM_FLT;
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return PARAM_STR;
    case TYPE_FUNC:
      return withId(PARAM_FUNC, cell.Func - 1);
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      return withId(PARAM_USE, cell.Interpreter ? cell.Interpreter->unitId : -1);
    case TYPE_VARIABLE:
      break;
    default:
      return PARAM_NONE;
  }
  const TPoolVariable& variable = *cell.Variable;
  if (!(variable.flags & VARIABLE_TYPED)) return PARAM_NONE;
  const int id = variable.GetReferenceId();
  switch (variable.GetKind()) {
    case KIND_FUNC:
      return withId(PARAM_FUNC, id);
    case KIND_FUNCARRAY:
      return withId(PARAM_FUNCARRAY, id);
    case KIND_INTERPRETER:
      return withId(PARAM_USE, id);
    case KIND_INTERPRETERARRAY:
      return withId(PARAM_USEARRAY, id);
    case KIND_INTEGERARRAY:
      return PARAM_INTARRAY;
    case KIND_FLOATARRAY:
      return PARAM_FLTARRAY;
    case KIND_STRINGARRAY:
      return PARAM_STRARRAY;
    default:
      return variable.GetKind();
  }
}

// Types without a range must match exactly. Functions match by their types, and objects, like
// arrays of them, match the wanted unit or one that they inherit from, not the other way round.
bool Is(const TCentralInterpretativeLayer& layer, const INTTYPEDATA& cell, FUNCPARAMTYPE wanted) {
  const FUNCPARAMTYPE type = TypeOf(cell);
  if (type == PARAM_NONE) return false;
  if (type == wanted) return true;
  const FUNCPARAMTYPE range = ParamRange(type);
  if (range == PARAM_NONE || range != ParamRange(wanted)) return false;
  // Function types that agree in everything but their name are one.
  if (range < PARAM_USE) return layer.FuncTypeMatches(ReferenceId(type), ReferenceId(wanted));
  const TInterpreter* unit = layer.GetInterpreterById(ReferenceId(type));
  const TInterpreter* base = layer.GetInterpreterById(ReferenceId(wanted));
  return unit && base && unit->InheritsFrom(base);
}

// Checks the object itself, not the type of the variable: with B built on A, an object of B passes
// for A and B, one of A fails for B. The value stays as it is.
void CheckCast(const INTTYPEDATA& cell, const TInterpreter* target) {
  const INTTYPEDATA& value = cell.Type == TYPE_VARIABLE ? cell.Variable->value : cell;
  TInterpreter* object = value.IsInterpreter() ? value.Interpreter : nullptr;
  if (!object || !target) throw Exception(FromUnicode(u"オブジェクト参照型ではないものを型キャストしようとしている。"));
  TInterpreter* source = object->OriginalSource();
  if (object->unitId == target->unitId || source->InheritsFrom(target)) return;
  throw Exception("`" + source->GetUnitName() + FromUnicode(u"' から `") + target->GetUnitName() +
                  FromUnicode(u"' への型キャストは、互換性がないためキャストできない。"));
}

}  // namespace

// Does one instruction that has no step of its own. Control doesn't move in here: Call and Return
// only set `next`, and the end sets `ended`.
void Machine::Step(const Op& op) {
  const auto top = [&]() -> INTTYPEDATA& { return layer.top_[-1]; };
  // Puts a value in the place of the topmost one.
  const auto replace = [&](INTTYPEDATA value) {
    // The new value is worked out beforehand from the old one, which can be let go only now.
    const INTTYPEDATA old = std::exchange(top(), value);
    ReleaseCell(old);
  };
  if (const Family family = kFamilies[op.opcode]; family.work != Do::None) {
    // The work may run scripts, which may give the variable up.
    const Ref<TPoolVariable> variable = &Variable(op, family.mode);
    return Work(layer, family.work, *variable);
  }
  switch (op.opcode) {
    case OP_PUSH:
      return PushCell(Owned(INTTYPEDATA::OfInterpreter(layer.GetInterpreterById(op.a))));
    case OP_ENTER_OBJECT: {
      INTTYPEDATA cell = PopCell();
      if (!cell.IsInterpreter() || !cell.Interpreter) {
        ReleaseCell(cell);
        throw Exception(FromUnicode(u"オブジェクト型参照変数の値が無効"));
      }
      // The context needs one reference. An owning cell hands over its own; a plain one has none
      // to give.
      if (cell.Type == TYPE_INTERPRETER) cell.Interpreter->AddRef();
      return EnterContext(cell.Interpreter);
    }
    case OP_ENTER_SELF: {
      TInterpreter* self = contexts_[baseIndex_];
      self->AddRef();
      return EnterContext(self);
    }
    case OP_LEAVE_OBJECTS:
      // The last context stays, as the machine needs one to run on.
      for (int n = op.a; n > 0 && contexts_.size() > 1; --n) LeaveContext();
      return;
    case OP_ASSIGN_POP_D:
      layer.Pop(1);
      return;
    case OP_REVERSE:
      // With 3 cells one swap, of -3 and -1, is enough. Holds move with their cells.
      for (int low = op.a, high = 1; low > high; --low, ++high) std::swap(layer.top_[-low], layer.top_[-high]);
      return;
    case OP_PUSH_AX:
      return PushCell(Owned(*ax));
    case OP_POP_AX: {
      layer.ax_.Assign(top());
      layer.Pop(1);
      return;
    }
    case OP_COPY_AX:
      return layer.ax_.Assign(top());
    case OP_EMPTY_AX:
      // Only objects and arrays of them are let go, so that the register doesn't keep them alive;
      // numbers and text stay.
      if (ax->IsInterpreter() || ax->Type == TYPE_INTERPRETERARRAY) layer.ax_.SetKind(KIND_NONE);
      return;
    case OP_SLOT_FROM_AX:
      return SlotVariable(op.a).Assign(INTTYPEDATA::OfVariable(&layer.ax_));
    case OP_AX_FROM_SLOT:
      return layer.ax_.Assign(Slot(op.a));
    case OP_SLOT_TYPE: {
      const uint8_t tag = static_cast<uint8_t>(top().Integer);
      layer.Pop(1);
      return SetSlotType(op.a, tag);
    }
    case OP_SLOT_INSTANCE: {
      const int id = top().Integer;
      layer.Pop(1);
      if (Slot(op.a).Type == TYPE_AUTOINTERPRETER) {
        TInterpreter* unit = layer.GetInterpreterById(id);
        if (!unit) return;
        // Another object takes its place next; nobody can tell when this one has nothing to say at its beginning and
        // end.
        const TPackages* packages = unit->GetPackages();
        if (op.to == To::Nowhere && packages && !packages->construct && !packages->destruct) return;
        INTTYPEDATA object = INTTYPEDATA::OfInterpreter(TInterpreter::Duplicate(unit));
        object.Type = TYPE_AUTOINTERPRETER;
        // The new object is in place before the old one's last section may run.
        return ReleaseCell(std::exchange(Slot(op.a), object));
      }
      const Ref<TPoolVariable> variable = &SlotVariable(op.a);
      variable->CreateInstance(&layer, id, true);
      return;
    }
    case OP_SLOT_ARRAY:
      return SlotVariable(op.a).ToArray();
    case OP_IS_NIL_I:
      return PushCell(INTTYPEDATA::OfInteger(context->IsPoolVariableNil(op.a)));
    case OP_NIL_I:
      return context->SetPoolVariableNil(op.a);
    case OP_ADD_REFERENCE:
    case OP_RELEASE_REFERENCE: {
      const INTTYPEDATA cell = top();
      if (cell.IsInterpreter() && cell.Interpreter) {
        if (op.opcode == OP_ADD_REFERENCE) {
          cell.Interpreter->AddRef();
          // References added by scripts are counted apart, so a release without an earlier
          // addition does nothing.
          ++cell.Interpreter->addedByScripts;
        } else if (cell.Interpreter->addedByScripts > 0) {
          --cell.Interpreter->addedByScripts;
          cell.Interpreter->Release();
        }
      }
      layer.Pop(1);
      return;
    }
    case OP_ENTER_FRAME:
      return layer.BaseEnter();
    case OP_LEAVE_FRAME:
      return layer.BaseLeave();
    case OP_INC_AX:
      return layer.ax_.Inc();
    case OP_DEC_AX:
      return layer.ax_.Dec();
    case OP_NOT:
      return replace(INTTYPEDATA::OfInteger(!IsTrue(top())));
    case OP_TRUTH:
      return replace(INTTYPEDATA::OfInteger(IsTrue(top())));
    case OP_APPEND_TEXT:
      Referenced(top()).AppendStrVar(layer.GetStackVar(1).Text());
      layer.Pop(2);
      return;
    case OP_APPEND_TEXT_ELEMENT:
      Referenced(top()).AppendStrArray(layer.GetStackVar(2).Integer, layer.GetStackVar(1).Text());
      layer.Pop(3);
      return;
    case OP_FORMAT: {
      std::vector<const INTTYPEDATA*> arguments(op.a);
      // The format was pushed first. With 2 arguments it is at 2, and the arguments are at 1 and
      // 0.
      for (int k = 0; k < op.a; ++k) arguments[k] = &layer.GetStackVar(op.a - 1 - k);
      const INTTYPEDATA text(FormatValues(layer.GetStackVar(op.a).Text(), arguments.data(), op.a));
      layer.Pop(op.a + 1);
      return PushCell(text);
    }
    case OP_NEGATE:
      return replace(-top());
    case OP_COMPLEMENT:
      return replace(~top());
    case OP_DUPLICATE: {
      if (!top().IsInterpreter()) return;
      if (!top().Interpreter) throw Exception(FromUnicode(u"オブジェクト型参照変数の値が無効"));
      INTTYPEDATA copy = INTTYPEDATA::OfInterpreter(TInterpreter::Duplicate(top().Interpreter));
      copy.Type = TYPE_AUTOINTERPRETER;
      return replace(copy);
    }
    case OP_IS:
      return replace(INTTYPEDATA::OfInteger(Is(layer, top(), static_cast<FUNCPARAMTYPE>(op.a))));
    case OP_FUNCTION_ID: {
      const TEntriedFunc* function = FunctionIn(top());
      return replace(INTTYPEDATA::OfInteger(function ? function->id + 1 : 0));
    }
    case OP_TO_INTEGER:
      if (top().Type != TYPE_INTEGER) replace(top().ToInteger());
      return;
    case OP_TO_STRING:
      if (!top().IsString()) replace(top().ToString());
      return;
    case OP_TO_FLOAT:
      if (top().Type != TYPE_FLOAT) replace(top().ToFloat());
      return;
    case OP_TO_CHAR:
      if (top().Type != TYPE_CHAR) replace(top().ToChar());
      return;
    case OP_CAST:
      return CheckCast(top(), layer.GetInterpreterById(op.a));
    case OP_CALL_NATIVE:
      return const_cast<TEntriedDllFunc*>(op.native)->Execute(layer);
    case OP_CALL:
      return Call(op.function, op.function->unit);
    case OP_CALL_HERE:
      // Runs on the variables of the object in use, where OP_CALL uses those of the function's
      // unit.
      return Call(op.function, context);
    case OP_CALL_VALUE:
    case OP_CALL_VALUE_HERE: {
      TEntriedFunc* function = FunctionIn(top());
      layer.Pop(1);
      if (!function) ThrowNoFunction();
      return Call(function, op.opcode == OP_CALL_VALUE ? function->unit : context);
    }
    case OP_RETURN:
      return Return();
    case OP_EXIT:
      layer.stop = true;
      return;
    case OP_EXIT_WITH: {
      layer.stop = true;
      const INTTYPEDATA text = top().IsString() ? Owned(top()) : top().ToString();
      // Copied out, so that the cell can be released before the throw.
      const std::string message = text.Text();
      ReleaseCell(text);
      throw Exception(message);
    }
    case OP_ASSERT: {
      const bool holds = IsTrue(top());
      layer.Pop(1);
      if (holds) return;
      // A failed assertion ends the outer runs as well, not just this one.
      layer.stop = true;
      throw Exception("assertion failed.");
    }
    case OP_HALT:
      ended = true;
      return;
  }
}

}  // namespace vexlor::SessionInterpreter
