// The operations that scripts spend their time in. Each handler tests for plain numbers and does the work in a few
// instructions; whatever else it meets goes the general way at the end of the file.

#include <bit>

#include "script/arrays.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/machine.h"
#include "script/run_watch.h"

namespace vexlor::SessionInterpreter {

// Handlers leave by jumping to the next one. Clang does so in every build, GCC from -O2 on.
#ifdef __clang__
#define JUMP_TO [[clang::musttail]] return
#else
#define JUMP_TO return
#endif
// All handlers share these parameters, so one can jump to the next without a new stack frame. `pc`
// is the operation being run, `bp` the cell of slot 0 and `sp` the first free cell. They live in
// registers: before a call into the machine that needs them, Leave stores them in `m`, and Back
// fetches them again afterwards.
#define HANDLER(name) static void name(const Op* pc, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m)
// Evaluates `op` once, since it supplies both the handler and its new `pc`.
#define GO(op)                        \
  do {                                \
    const Op* const to_ = (op);       \
    JUMP_TO to_->run(to_, bp, sp, m); \
  } while (false)
// A loop looks at every turn whether it is to end.
#define JUMP                                                                                      \
  do {                                                                                            \
    if (UNLIKELY(m->layer.stop | runsAreLong.load(std::memory_order_relaxed))) GENERAL(LongJump); \
    GO(pc + pc->d);                                                                               \
  } while (false)
// The general ways stand apart: with a call in it a handler would have to save registers each time.
#define GENERAL(handler) JUMP_TO handler(pc, bp, sp, m)
// Takes the same parameters, so GENERAL can hand over the current state as it is.
#define GENERAL_HANDLER(name) \
  [[gnu::noinline]] static void name(const Op* pc, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m)
#define LIKELY(condition) __builtin_expect(!!(condition), 1)
#define UNLIKELY(condition) __builtin_expect(!!(condition), 0)

namespace {

// Stands for a variable that isn't there. It is shared and constant, yet Target gives it out as
// writable, so a handler has to test the type of its target before it writes.
const INTTYPEDATA kNothing{};

// Relies on the order of the type codes. Values in this range own nothing and can be copied by
// their bits alone.
inline bool IsPlain(uint8_t type) {
  return type >= TYPE_INTEGER && type <= TYPE_CHAR;
}

// Cells are written and read field by field: the processor can't pass on two small writes to one wide read.
inline void Put(INTTYPEDATA* cell, uint8_t type, int64_t bits) {
  // What the cell held isn't released, so it must not own anything when it is overwritten.
  cell->Type = type;
  cell->Bits = bits;
}
// A float with zeros behind it goes from its register to the cell as it is; as an integer it would go through another.
inline void PutFloatBits(INTTYPEDATA* cell, float value) {
  using Pair [[gnu::vector_size(8), gnu::may_alias]] = float;
  *reinterpret_cast<Pair*>(&cell->Bits) = Pair{value, 0};
}
inline void PutInteger(INTTYPEDATA* cell, int32_t value) {
  // The way through an unsigned number leaves the upper half zero: -1 is stored as
  // 0x00000000FFFFFFFF.
  Put(cell, TYPE_INTEGER, static_cast<uint32_t>(value));
}

// The operand's cell, or one that no fast way takes. `sp` points behind the operand when it lies on the stack.
template <From from>
inline const INTTYPEDATA* Cell(const Op* pc, int32_t field, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m) {
  if constexpr (from == From::Stack) return sp - 1;
  if constexpr (from == From::Cell) return pc->cell;
  if constexpr (from == From::Slot) {
    const INTTYPEDATA* cell = SlotAt(bp, field);
    // A variable passed by reference is followed to its value here. Handlers that call SlotAt
    // directly see the reference itself and take the general way.
    return UNLIKELY(cell->Type == TYPE_VARIABLE) ? &cell->Variable->value : cell;
  }
  if constexpr (from == From::Instance) {
    // A negative field becomes a huge unsigned number, so one comparison covers both ends of the
    // range.
    if (UNLIKELY(static_cast<uint32_t>(field) >= m->slotCount)) return &kNothing;
    const TPoolVariable* variable = m->slots[field].get();
    return LIKELY(variable) ? &variable->value : &kNothing;
  }
  // A number has no cell. Handlers for From::Number take it from the operation instead.
  return &kNothing;
}

// Every destination except a slot is treated as a variable of the object, so callers deal with the
// stack and with jumps themselves.
template <To to>
inline INTTYPEDATA* Target(const Op* pc, INTTYPEDATA* bp, Machine* m) {
  return const_cast<INTTYPEDATA*>(to == To::Slot ? Cell<From::Slot>(pc, pc->d, bp, nullptr, m)
                                                 : Cell<From::Instance>(pc, pc->d, bp, nullptr, m));
}

// The operators on numbers. Integer results wrap.
template <uint8_t opcode>
inline bool Compare(auto a, auto b) {
  if constexpr (opcode == OP_EQUAL) return a == b;
  if constexpr (opcode == OP_NOT_EQUAL) return a != b;
  if constexpr (opcode == OP_GREATER) return a > b;
  if constexpr (opcode == OP_GREATER_EQUAL) return a >= b;
  if constexpr (opcode == OP_LESS) return a < b;
  return a <= b;
}

template <uint8_t opcode>
inline int32_t Compute(int32_t left, int32_t right) {
  // Unsigned arithmetic wraps without undefined behaviour: 2147483647 + 1 gives -2147483648.
  const uint32_t a = left, b = right;
  if constexpr (opcode == OP_ADD) return a + b;
  if constexpr (opcode == OP_SUBTRACT) return a - b;
  if constexpr (opcode == OP_MULTIPLY) return a * b;
  if constexpr (opcode == OP_BIT_AND) return a & b;
  if constexpr (opcode == OP_BIT_OR) return a | b;
  if constexpr (opcode == OP_BIT_XOR) return a ^ b;
  // Only the low five bits of the count matter, so shifting 1 by 33 gives 2.
  if constexpr (opcode == OP_SHIFT_LEFT) return a << (b & 31);
  // Uses the signed operand to keep the sign: -8 shifted by 1 gives -4.
  if constexpr (opcode == OP_SHIFT_RIGHT) return left >> (b & 31);
  // Divisors 0 and -1 must have been sorted out by the caller, as Binary does.
  if constexpr (opcode == OP_DIVIDE) return left / right;
  if constexpr (opcode == OP_REMAINDER) return left % right;
  return 0;
}

// Whatever isn't an addition or a subtraction is a multiplication. Binary and Chain ask for no
// other operation on floats.
template <uint8_t opcode>
inline float Compute(float a, float b) {
  if constexpr (opcode == OP_ADD) return a + b;
  if constexpr (opcode == OP_SUBTRACT) return a - b;
  return a * b;
}

// Relies on the comparison opcodes lying side by side, from OP_EQUAL to OP_NOT_EQUAL.
constexpr bool IsComparison(uint8_t opcode) {
  return opcode >= OP_EQUAL && opcode <= OP_NOT_EQUAL;
}

GENERAL_HANDLER(BinaryGeneral);
GENERAL_HANDLER(MoveGeneral);
GENERAL_HANDLER(StepHandler);

GENERAL_HANDLER(ElementGeneral);
GENERAL_HANDLER(AppendGeneral);

GENERAL_HANDLER(LongJump) {
  m->Leave(pc, bp, sp);
  // LookAtTime may itself ask for a stop, so the flag is tested again below. Returning without GO
  // ends the run, with the state already stored by Leave.
  if (!m->layer.stop) m->LookAtTime();
  if (m->layer.stop) return;
  m->Back(bp, sp);
  GO(pc + pc->d);
}

// Whoever appends beyond this asks whether a text may get that long.
constexpr size_t kLongText = 1 << 20;

[[gnu::noinline]] void AppendTo(std::string& text, const std::string& more) {
  text += more;
}

// Operands, destination and operation are fixed when compiled, so only the types are left to test.
// Neither the cells nor `sp` are changed before the last of those tests: BinaryGeneral starts the
// same operation over and must find everything as it was.
template <uint8_t opcode, From left, From right, To to>
HANDLER(Binary) {
  // The right operand lies on top. With both on the stack and `sp` at 10, the right one is in cell
  // 9 and the left one in cell 8; `rest` is then 8, where the result goes.
  INTTYPEDATA* under = right == From::Stack ? sp - 1 : sp;  // behind the left operand
  const INTTYPEDATA* a = Cell<left>(pc, pc->a, bp, under, m);
  INTTYPEDATA* rest = left == From::Stack ? under - 1 : under;
  const INTTYPEDATA* b = right == From::Number ? nullptr : Cell<right>(pc, pc->b, bp, sp, m);
  const bool integers = a->Type == TYPE_INTEGER && (right == From::Number || b->Type == TYPE_INTEGER);
  if constexpr (IsComparison(opcode)) {
    bool holds;
    if (LIKELY(integers)) {
      holds = Compare<opcode>(a->Integer, right == From::Number ? pc->b : b->Integer);
    } else if (right != From::Number && a->Type == b->Type && a->Type == TYPE_CHAR) {
      // Characters compare as signed bytes, so 0x80 counts as -128 and comes before 'A'.
      holds = Compare<opcode>(static_cast<int8_t>(a->Char), static_cast<int8_t>(b->Char));
    } else if (right != From::Number && a->Type == b->Type && a->Type == TYPE_FLOAT) {
      holds = Compare<opcode>(a->Float, b->Float);
    } else {
      GENERAL(BinaryGeneral);
    }
    sp = rest;
    if constexpr (to == To::JumpFalse || to == To::JumpTrue) {
      // In a comparison that jumps, pc->d is the distance to go. In arithmetic the same field
      // names the variable that takes the result.
      if (holds == (to == To::JumpTrue)) JUMP;
      GO(pc + 1);
    }
    PutInteger(sp++, holds);
    GO(pc + 1);
  } else {
    INTTYPEDATA* target = to == To::Stack ? rest : Target<to>(pc, bp, m);
    if (LIKELY(integers)) {
      const int32_t y = right == From::Number ? pc->b : b->Integer;
      // Division by 0 has no result, and -2147483648 / -1 doesn't fit into 32 bits.
      if constexpr (opcode == OP_DIVIDE || opcode == OP_REMAINDER)
        if (UNLIKELY(y == 0 || y == -1)) GENERAL(BinaryGeneral);
      // The variable must have the result's type already. Anything else is left to BinaryStep.
      if (to != To::Stack && UNLIKELY(target->Type != TYPE_INTEGER)) GENERAL(BinaryGeneral);
      PutInteger(target, Compute<opcode>(a->Integer, y));
    } else {
      if constexpr ((opcode == OP_ADD || opcode == OP_SUBTRACT || opcode == OP_MULTIPLY) && right != From::Number) {
        if (UNLIKELY(a->Type != TYPE_FLOAT || b->Type != TYPE_FLOAT)) GENERAL(BinaryGeneral);
        if (to != To::Stack && UNLIKELY(target->Type != TYPE_FLOAT)) GENERAL(BinaryGeneral);
        const float result = Compute<opcode>(a->Float, b->Float);
        target->Type = TYPE_FLOAT;
        PutFloatBits(target, result);
      } else {
        GENERAL(BinaryGeneral);
      }
    }
    sp = to == To::Stack ? rest + 1 : rest;
    GO(pc + 1);
  }
}

// Two operations on numbers, the second on the result of the first, which needs no place of its own then. Whatever else
// there is goes the way of the two.
template <uint8_t first, From right, uint8_t second, From last, To to>
HANDLER(Chain) {
  // The second operation stays in the code behind the first and is read through `next`. When a
  // test fails, BinaryGeneral does the first one alone and goes on to the second, which still has
  // its own handler.
  const Op* const next = pc + 1;
  // Read without following a reference, so a variable passed by reference fails the type tests
  // below.
  const INTTYPEDATA* a = SlotAt(bp, pc->a);
  const INTTYPEDATA* b = Cell<right>(pc, pc->b, bp, sp, m);
  const INTTYPEDATA* c = Cell<last>(next, next->b, bp, sp, m);
  INTTYPEDATA* target = to == To::Stack ? sp : Target<to>(next, bp, m);
  const uint8_t type = a->Type;
  // All operands, and the variable that takes the result, must have one type. An integer mixed
  // with a float goes the general way.
  if (UNLIKELY(b->Type != type || c->Type != type || (to != To::Stack && target->Type != type))) GENERAL(BinaryGeneral);
  if (type == TYPE_FLOAT) {
    const float between = Compute<first>(a->Float, b->Float);
    const float result = Compute<second>(between, c->Float);
    if constexpr (to == To::Stack) target->Type = TYPE_FLOAT;
    PutFloatBits(target, result);
  } else if (type == TYPE_INTEGER) {
    // For `a * b + c` with 3, 4 and 5, the first step gives 12 and the second 17; the 12 isn't
    // written to any cell.
    PutInteger(target, Compute<second>(Compute<first>(a->Integer, b->Integer), c->Integer));
  } else {
    GENERAL(BinaryGeneral);
  }
  if constexpr (to == To::Stack) ++sp;
  // Skips both operations.
  GO(pc + 2);
}

template <From from, To to>
HANDLER(Move) {
  // A number in the operation counts as an integer and needs no cell.
  uint8_t type = TYPE_INTEGER;
  int64_t bits = static_cast<uint32_t>(pc->b);
  if constexpr (from != From::Number) {
    const INTTYPEDATA* cell = Cell<from>(pc, pc->a, bp, sp, m);
    type = cell->Type;
    bits = cell->Bits;
  }
  if constexpr (to == To::Stack) {
    // The pushed cell is a second owner, so a shared text or an object gets one more reference. A
    // null object has nothing to count, and a constant text is pushed without being owned.
    if (UNLIKELY(!IsPlain(type))) {
      if (type == TYPE_AUTOSTRING) {
        reinterpret_cast<ScriptString*>(bits)->Hold();
      } else if (type == TYPE_AUTOINTERPRETER && bits != 0) {
        reinterpret_cast<TInterpreter*>(bits)->AddRef();
      } else if (type != TYPE_STRING || from != From::Cell) {
        GENERAL(MoveGeneral);
      }
    }
    Put(sp++, type, bits);
  } else {
    INTTYPEDATA* target = Target<to>(pc, bp, m);
    // What a stack's cell holds moves into an empty object variable.
    const bool moves = from == From::Stack && type == TYPE_AUTOINTERPRETER && target->Bits == 0;
    // Equal types are enough for plain values. A moved object takes its reference along: nothing
    // is added, and the stack's cell is given up below without releasing it.
    if (UNLIKELY(type != target->Type || (!IsPlain(type) && !moves))) GENERAL(MoveGeneral);
    if constexpr (from == From::Stack) --sp;
    target->Bits = bits;
  }
  GO(pc + 1);
}

GENERAL_HANDLER(JumpIfGeneral) {
  m->Leave(pc, bp, sp);
  // The direction comes from the operation here, while JumpIf has it as a template parameter.
  const bool jump = m->TestStep(*pc) == (pc->to == To::JumpTrue);
  m->Back(bp, sp);
  if (jump) JUMP;
  GO(pc + 1);
}

template <From from, bool truth>
HANDLER(JumpIf) {
  const INTTYPEDATA* value = Cell<from>(pc, pc->a, bp, sp, m);
  if (UNLIKELY(value->Type != TYPE_INTEGER)) GENERAL(JumpIfGeneral);
  if constexpr (from == From::Stack) --sp;
  if ((value->Integer != 0) == truth) JUMP;
  GO(pc + 1);
}

template <From from, bool up>
HANDLER(Increase) {
  INTTYPEDATA* value = const_cast<INTTYPEDATA*>(Cell<from>(pc, pc->a, bp, sp, m));
  if (UNLIKELY(value->Type != TYPE_INTEGER)) GENERAL(StepHandler);
  // Wraps at the ends like any other addition.
  value->Integer = Compute<OP_ADD>(value->Integer, up ? 1 : -1);
  GO(pc + 1);
}

GENERAL_HANDLER(IncreaseAndCompareGeneral) {
  m->Leave(pc, bp, sp);
  // Only the increase is done here; BinaryGeneral then does the comparison and the jump of the
  // same operation. The counter must not be increased again on that way.
  m->IncreaseStep(*pc);
  m->Back(bp, sp);
  GENERAL(BinaryGeneral);
}

// The end of a loop's turn.
template <uint8_t opcode, From right, To to>
HANDLER(IncreaseAndCompare) {
  INTTYPEDATA* a = SlotAt(bp, pc->a);
  const INTTYPEDATA* b = right == From::Number ? nullptr : Cell<right>(pc, pc->b, bp, sp, m);
  if (UNLIKELY(a->Type != TYPE_INTEGER || (right != From::Number && b->Type != TYPE_INTEGER)))
    GENERAL(IncreaseAndCompareGeneral);
  // The comparison sees the new value. With a counter of 9, a limit of 10 and "less", the counter
  // becomes 10, the condition fails, and a loop that jumps on true ends.
  a->Integer = Compute<OP_ADD>(a->Integer, 1);
  if (Compare<opcode>(a->Integer, right == From::Number ? pc->b : b->Integer) == (to == To::JumpTrue)) JUMP;
  GO(pc + 1);
}

// Pushes an element. The index lies on the stack, in a slot or is a number.
template <From array, From index>
HANDLER(Element) {
  const INTTYPEDATA* variable = Cell<array>(pc, pc->a, bp, sp, m);
  const INTTYPEDATA* at = index == From::Number ? nullptr : Cell<index>(pc, pc->b, bp, sp, m);
  // As an unsigned number, index -1 becomes 4294967295 and fails each size test below, so negative
  // indexes reach ElementGeneral like those that are too large. The value isn't used before the
  // index is known to be an integer.
  const uint32_t i = index == From::Number ? pc->b : at->Integer;
  uint8_t type;
  int64_t bits;
  if (UNLIKELY(index != From::Number && at->Type != TYPE_INTEGER)) GENERAL(ElementGeneral);
  if (LIKELY(variable->Type == TYPE_INTEGERARRAY && i < variable->Integers->items.size())) {
    type = TYPE_INTEGER;
    bits = static_cast<uint32_t>(variable->Integers->items[i]);
  } else if (variable->Type == TYPE_AUTOSTRING && i < variable->String->text.size()) {
    type = TYPE_CHAR;
    // Through an unsigned byte, so that a character above 0x7F doesn't fill the upper bits with
    // ones.
    bits = static_cast<uint8_t>(variable->String->text[i]);
  } else if (variable->Type == TYPE_FLOATARRAY && i < variable->Floats->items.size()) {
    type = TYPE_FLOAT;
    bits = std::bit_cast<uint32_t>(variable->Floats->items[i]);
  } else if (variable->Type == TYPE_STRINGARRAY && i < variable->Strings->items.size() && variable->Strings->items[i]) {
    ScriptString* text = variable->Strings->items[i].get();
    // The pushed cell owns a reference of its own. An array item without a text fails the test
    // above and goes the general way.
    text->Hold();
    type = TYPE_AUTOSTRING;
    bits = reinterpret_cast<int64_t>(text);
  } else {
    GENERAL(ElementGeneral);
  }
  // The result takes the cell of the index, which has been read completely by now.
  if constexpr (index == From::Stack) --sp;
  Put(sp++, type, bits);
  GO(pc + 1);
}

// Stores into an element; the index is taken first when both lie on the stack.
template <From array, From index, From value>
HANDLER(SetElement) {
  const INTTYPEDATA* variable = Cell<array>(pc, pc->a, bp, sp, m);
  const INTTYPEDATA* at = index == From::Number ? nullptr : Cell<index>(pc, pc->b, bp, sp, m);
  // With both on the stack and `sp` at 10, the index is in cell 9 and the value in cell 8.
  INTTYPEDATA* under = index == From::Stack ? sp - 1 : sp;
  // A value that comes from a slot has its number in pc->d.
  const INTTYPEDATA* from = Cell<value>(pc, pc->d, bp, under, m);
  if (UNLIKELY(index != From::Number && at->Type != TYPE_INTEGER)) GENERAL(ElementGeneral);
  const uint32_t i = index == From::Number ? pc->b : at->Integer;
  // Integers and floats must fit their array exactly. Conversions, texts and indexes out of range
  // are left to ElementGeneral.
  if (LIKELY(variable->Type == TYPE_INTEGERARRAY && from->Type == TYPE_INTEGER &&
             i < variable->Integers->items.size())) {
    variable->Integers->items[i] = from->Integer;
  } else if (variable->Type == TYPE_FLOATARRAY && from->Type == TYPE_FLOAT && i < variable->Floats->items.size()) {
    variable->Floats->items[i] = from->Float;
  } else {
    GENERAL(ElementGeneral);
  }
  sp = value == From::Stack ? under - 1 : under;
  GO(pc + 1);
}

HANDLER(Jump) {
  JUMP;
}

GENERAL_HANDLER(Overflow) {
  m->Leave(pc, bp, sp);
  ThrowStackOverflow();
}

// Stores the calling operation itself and not the one behind it. The return adds that operation's
// own d to find where to go on.
inline void PushReturnPoint(const Op* call, INTTYPEDATA*& sp) {
  sp->Type = TYPE_LABEL;
  sp->Return = call;
  ++sp;
}

// Pushes the return point and jumps to a function of the same unit.
HANDLER(CallHandler) {
  // The stack's limit is tested where a return point is pushed; the handlers that push operands
  // don't test it.
  if (UNLIKELY(sp >= m->limit)) GENERAL(Overflow);
  PushReturnPoint(pc, sp);
  // For a call, a is the distance to the function and d the distance to the place where the caller
  // goes on.
  GO(pc + pc->a);
}

// Used ahead of a call that pushes no return point itself, as CallOther and CallHere don't. The
// return goes on at this operation plus its d.
HANDLER(PushLabel) {
  if (UNLIKELY(sp >= m->limit)) GENERAL(Overflow);
  PushReturnPoint(pc, sp);
  GO(pc + 1);
}

GENERAL_HANDLER(ReturnGeneral) {
  m->Leave(pc, bp, sp);
  m->Return();
  // Return has changed the stack and chosen the operation in m->next.
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GO(m->next);
}

// Back from a function that another unit or object than the caller's runs.
GENERAL_HANDLER(ReturnFromCall) {
  // LeaveContextQuickly comes last because it acts when it succeeds. If one of the other tests
  // fails, ReturnGeneral finds the context as it was.
  if (sp != m->callMark || sp[-1].Type != TYPE_LABEL || !m->LeaveContextQuickly()) GENERAL(ReturnGeneral);
  m->EndCall();
  const Op* call = static_cast<const Op*>((--sp)->Return);
  GO(call + call->d);
}

HANDLER(ReturnFromFrame) {
  // A stack that is back at callMark means that the call made through BeginCall ends here, so the
  // context has to be left as well. Otherwise the return point alone is enough.
  if (UNLIKELY(sp == m->callMark || sp[-1].Type != TYPE_LABEL)) GENERAL(ReturnFromCall);
  const Op* call = static_cast<const Op*>((--sp)->Return);
  GO(call + call->d);
}

HANDLER(CallOther) {
  TEntriedFunc* function = const_cast<TEntriedFunc*>(pc->function);
  if (UNLIKELY(!m->MayCallQuickly(function, sp))) GENERAL(StepHandler);
  // The function runs with its own unit as the context; CallHere keeps the current one.
  m->BeginCall(function->unit, sp);
  GO(function->operation);
}

HANDLER(CallHere) {
  const TEntriedFunc* function = pc->function;
  if (UNLIKELY(!m->MayCallQuickly(function, sp))) GENERAL(StepHandler);
  m->BeginCall(m->context, sp);
  GO(function->operation);
}

GENERAL_HANDLER(EnterObjectGeneral) {
  m->Leave(pc, bp, sp);
  // The step expects the object on the stack, so one from a variable is pushed first.
  if (pc->left != From::Stack) m->MoveStep(*pc);
  m->Step(*pc);
  m->Back(bp, sp);
  GO(pc + 1);
}

template <From from>
HANDLER(EnterObject) {
  const INTTYPEDATA* cell = Cell<from>(pc, pc->a, bp, sp, m);
  if (UNLIKELY(!cell->IsInterpreter() || !cell->Interpreter)) GENERAL(EnterObjectGeneral);
  // The context needs a reference of its own. A stack cell that owns the object hands its
  // reference over; in all other cases one is added.
  if (from != From::Stack || cell->Type == TYPE_INTERPRETER) cell->Interpreter->AddRef();
  if constexpr (from == From::Stack) --sp;
  // The cell has been popped but not overwritten, so it can still be read.
  m->EnterContext(cell->Interpreter);
  GO(pc + 1);
}

// "object.field": enters the object, pushes its variable and leaves it again, when that is a number.
template <From from>
HANDLER(Field) {
  const INTTYPEDATA* cell = Cell<from>(pc, pc->a, bp, sp, m);
  if (UNLIKELY(!cell->IsInterpreter() || !cell->Interpreter)) GENERAL(EnterObjectGeneral);
  // The variable is read straight from the object, without switching the context.
  const auto& variables = cell->Interpreter->FVariablesVector;
  const uint32_t index = pc[1].a;
  // EnterObject then does the first operation alone, and the two behind it follow as usual.
  if (UNLIKELY(index >= variables.size() || !variables[index])) GENERAL(EnterObject<from>);
  const INTTYPEDATA& value = variables[index]->value;
  if (UNLIKELY(!IsPlain(value.Type))) GENERAL(EnterObject<from>);
  Put(sp++, value.Type, value.Bits);
  // Skips the operations for entering, pushing and leaving.
  GO(pc + 3);
}

HANDLER(LeaveObject) {
  if (UNLIKELY(!m->LeaveContextQuickly())) GENERAL(StepHandler);
  GO(pc + 1);
}

GENERAL_HANDLER(LeaveGeneral) {
  m->Leave(pc, bp, sp);
  // Discards the frame only. The return is made by the handler at the end.
  m->layer.BaseLeave();
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GENERAL(ReturnFromFrame);
}

// Discards the frame and returns.
HANDLER(LeaveAndReturn) {
  // Covers the frame's variables and whatever still lies above them. Nothing has changed when an
  // owning cell is found, so LeaveGeneral starts with the whole frame.
  for (const INTTYPEDATA* cell = bp; cell < sp; ++cell)
    if (UNLIKELY(OwnsSomething(cell->Type))) GENERAL(LeaveGeneral);
  // The cell below the frame holds the caller's base, counted from m->cells. With `bp` at 21 the
  // saved base is in cell 20, and the return point in cell 19 is on top afterwards.
  sp = bp - 1;
  bp = m->cells + sp->Integer;
  GENERAL(ReturnFromFrame);
}

GENERAL_HANDLER(ReturnValueGeneral) {
  m->Leave(pc, bp, sp);
  m->StoreResult(*pc);
  m->Back(bp, sp);
  GENERAL(LeaveAndReturn);
}

template <From from>
HANDLER(ReturnValue) {
  uint8_t type = TYPE_INTEGER;
  int64_t bits = static_cast<uint32_t>(pc->b);
  if constexpr (from != From::Number) {
    const INTTYPEDATA* cell = Cell<from>(pc, pc->a, bp, sp, m);
    type = cell->Type;
    bits = cell->Bits;
  }
  // The result's cell is overwritten without a release, so it must not own anything either.
  if (UNLIKELY(!IsPlain(type) || OwnsSomething(m->ax->Type))) GENERAL(ReturnValueGeneral);
  Put(m->ax, type, bits);
  // The value is in the result's cell already, so the frame can be discarded with everything in
  // it.
  if constexpr (from == From::Stack) --sp;
  GENERAL(LeaveAndReturn);
}

// Begins a function: its variables, those of by-value parameters (bits of b) with the arguments.
GENERAL_HANDLER(EnterGeneral) {
  // From here on the frame is laid out as the compiler counts it: slot 0 at `bp`, the saved base
  // at bp - 1, the return point at bp - 2 and the first argument at bp - 3.
  PutInteger(sp++, static_cast<int32_t>(bp - m->cells));
  bp = sp;
  uint64_t copies = pc->bits;
  // The lowest bit belongs to the first slot. With bits 101 and four variables, slots 0 and 2 take
  // the arguments at bp[-3] and bp[-5], while slots 1 and 3 begin empty.
  for (int32_t i = 0; i < pc->a; ++i, copies >>= 1) {
    const INTTYPEDATA& argument = bp[-3 - i];
    if (!(copies & 1)) {
      *sp++ = kNothing;
    } else if (argument.Type != TYPE_VARIABLE) {
      *sp++ = Owned(argument);
    } else {
      // An array comes as a reference and is copied.
      m->Leave(pc, bp, sp);
      // Pushes onto the machine's own stack, so `sp` has to be stored before and fetched after.
      m->PushCopy(argument);
      m->Back(bp, sp);
    }
  }
  GO(pc + 1);
}

// The same when the first `count` parameters and no others are by value.
template <int count>
HANDLER(EnterWith) {
  // The frame is filled above `sp`, which stays where it is until every argument has proved plain.
  // EnterGeneral can therefore begin anew and overwrite what was copied.
  INTTYPEDATA* frame = sp + 1;
  for (int i = 0; i < count; ++i) {
    const INTTYPEDATA& argument = frame[-3 - i];
    if (UNLIKELY(!IsPlain(argument.Type))) GENERAL(EnterGeneral);
    Put(&frame[i], argument.Type, argument.Bits);
  }
  PutInteger(sp, static_cast<int32_t>(bp - m->cells));
  bp = frame;
  sp = frame + pc->a;
  // With two parameters and five variables, slots 2 to 4 are emptied here. Setting the type is
  // enough, since it decides whether the bits are looked at.
  for (INTTYPEDATA* cell = frame + count; cell < sp; ++cell) cell->Type = TYPE_NONE;
  GO(pc + 1);
}

HANDLER(Autos) {
  for (INTTYPEDATA* end = sp + pc->a; sp < end; ++sp) sp->Type = TYPE_NONE;
  GO(pc + 1);
}

GENERAL_HANDLER(PopGeneral) {
  m->Leave(pc, bp, sp);
  m->layer.Pop(pc->a);
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GO(pc + 1);
}

HANDLER(Pop) {
  // All cells are tested before any is dropped, so PopGeneral gets the full count.
  for (int32_t i = 1; i <= pc->a; ++i)
    if (UNLIKELY(OwnsSomething(sp[-i].Type))) GENERAL(PopGeneral);
  sp -= pc->a;
  GO(pc + 1);
}

GENERAL_HANDLER(PushAxGeneral) {
  *sp++ = Owned(*m->ax);
  GO(pc + 1);
}

HANDLER(PushAx) {
  const uint8_t type = m->ax->Type;
  if (UNLIKELY(!IsPlain(type))) GENERAL(PushAxGeneral);
  Put(sp++, type, m->ax->Bits);
  GO(pc + 1);
}

GENERAL_HANDLER(PopPushAxGeneral) {
  m->Leave(pc, bp, sp);
  m->layer.Pop(pc->a);
  m->Back(bp, sp);
  if (m->layer.stop) return;
  // The arguments are gone by now, and the result is pushed in their place.
  GENERAL(PushAx);
}

// Discards the arguments of a call and pushes its result.
HANDLER(PopPushAx) {
  for (int32_t i = 1; i <= pc->a; ++i)
    if (UNLIKELY(OwnsSomething(sp[-i].Type))) GENERAL(PopPushAxGeneral);
  sp -= pc->a;
  GENERAL(PushAx);
}

// `s += text`: the text's cell is on the stack or a constant, the variable in a slot or of the object.
HANDLER(AppendText) {
  const INTTYPEDATA* text = pc->right == From::Stack ? sp - 1 : pc->cell;
  const INTTYPEDATA* target =
      pc->left == From::Slot ? Cell<From::Slot>(pc, pc->a, bp, sp, m) : Cell<From::Instance>(pc, pc->a, bp, sp, m);
  // The text is changed in place, so nobody else may share it. In `s += s` the pushed copy is a
  // second holder, which sends the operation to AppendGeneral.
  if (UNLIKELY(target->Type != TYPE_AUTOSTRING || !text->IsString() || target->String->Holders() != 1 ||
               target->String->text.size() + text->String->text.size() > kLongText))
    GENERAL(AppendGeneral);
  AppendTo(target->String->text, text->String->text);
  if (pc->right == From::Stack) {
    --sp;
    // A constant's text isn't owned by the cell and must not be dropped.
    if (sp->Type == TYPE_AUTOSTRING) sp->String->Drop();
  }
  GO(pc + 1);
}

GENERAL_HANDLER(SlotTypeGeneral) {
  m->Leave(pc, bp, sp);
  m->SetSlotType(pc->a, static_cast<uint8_t>(pc->b));
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GO(pc + 1);
}

// Gives the variable in a slot the type b and an empty value of it.
HANDLER(SlotType) {
  INTTYPEDATA* cell = SlotAt(bp, pc->a);
  // An automatic string always needs a text behind it, because the handlers read it without
  // testing for null; zero bits wouldn't give one.
  if (UNLIKELY(pc->b == TYPE_AUTOSTRING || OwnsSomething(cell->Type))) GENERAL(SlotTypeGeneral);
  // Zero bits stand for 0, for 0.0 and for no object.
  Put(cell, static_cast<uint8_t>(pc->b), 0);
  GO(pc + 1);
}

template <From from>
HANDLER(Count) {
  const INTTYPEDATA* variable = Cell<from>(pc, pc->a, bp, sp, m);
  int32_t count;
  if (variable->Type == TYPE_INTEGERARRAY) {
    count = variable->Integers->items.size();
  } else if (variable->Type == TYPE_AUTOSTRING) {
    count = static_cast<int32_t>(variable->String->text.size());
  } else {
    // Other arrays, and whatever isn't an array or a text, are counted by the step.
    GENERAL(StepHandler);
  }
  PutInteger(sp++, count);
  GO(pc + 1);
}

HANDLER(Halt) {
  // No GO follows, so the run ends here with its state stored.
  m->Leave(pc, bp, sp);
}

// The general ways.

GENERAL_HANDLER(StepHandler) {
  m->Leave(pc, bp, sp);
  // Only the default: the step may set another operation to go on with.
  m->next = pc + 1;
  m->Step(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop || m->ended)) return;
  GO(m->next);
}

GENERAL_HANDLER(BinaryGeneral) {
  m->Leave(pc, bp, sp);
  m->next = pc + 1;
  m->BinaryStep(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(m->next);
}

GENERAL_HANDLER(MoveGeneral) {
  m->Leave(pc, bp, sp);
  // An object gets its variable with the first value. After that the quick way is open.
  if (pc->to == To::Instance && static_cast<uint32_t>(pc->d) < m->slotCount && !m->slots[pc->d]) {
    m->context->GetPoolVariable(pc->d);
    m->Back(bp, sp);
    // Runs the same operation again, now with the variable in its place. Should it still be
    // missing, MoveStep does the work, so this can't go round forever.
    if (LIKELY(static_cast<uint32_t>(pc->d) < m->slotCount && m->slots[pc->d])) GO(pc);
  }
  m->MoveStep(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(pc + 1);
}

// An element operation whose index or value isn't on the stack yet, where the step looks for them.
GENERAL_HANDLER(ElementGeneral) {
  m->Leave(pc, bp, sp);
  m->PushOperands(*pc);
  m->next = pc + 1;
  m->Step(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(m->next);
}

GENERAL_HANDLER(AppendGeneral) {
  m->Leave(pc, bp, sp);
  m->AppendStep(*pc);
  m->Back(bp, sp);
  GO(pc + 1);
}

template <uint8_t opcode, From left, From right>
Handler PickTo(To to) {
  // Only comparisons can jump, and only addition, subtraction and multiplication can write to a
  // variable. Other combinations give null, and no handler is built for them.
  if constexpr (IsComparison(opcode)) {
    if (to == To::JumpFalse) return Binary<opcode, left, right, To::JumpFalse>;
    if (to == To::JumpTrue) return Binary<opcode, left, right, To::JumpTrue>;
  }
  if constexpr (opcode == OP_ADD || opcode == OP_SUBTRACT || opcode == OP_MULTIPLY) {
    if (to == To::Slot) return Binary<opcode, left, right, To::Slot>;
    if (to == To::Instance) return Binary<opcode, left, right, To::Instance>;
  }
  return to == To::Stack ? Binary<opcode, left, right, To::Stack> : nullptr;
}

template <uint8_t opcode, From left>
Handler PickRight(From right, To to) {
  switch (right) {
    case From::Stack:
      return PickTo<opcode, left, From::Stack>(to);
    case From::Slot:
      return PickTo<opcode, left, From::Slot>(to);
    case From::Instance:
      return PickTo<opcode, left, From::Instance>(to);
    case From::Number:
      return PickTo<opcode, left, From::Number>(to);
    case From::Cell:
      return PickTo<opcode, left, From::Cell>(to);
  }
  return nullptr;
}

template <uint8_t opcode>
Handler PickLeft(From left, From right, To to) {
  // Values known at run time are turned into template arguments one after the other: the left
  // operand here, then the right one, then the destination. A constant on the left has no handler.
  switch (left) {
    case From::Stack:
      return PickRight<opcode, From::Stack>(right, to);
    case From::Slot:
      return PickRight<opcode, From::Slot>(right, to);
    case From::Instance:
      return PickRight<opcode, From::Instance>(right, to);
    default:
      return nullptr;
  }
}

template <From from>
Handler PickMove(To to) {
  if (to == To::Slot) return Move<from, To::Slot>;
  if (to == To::Instance) return Move<from, To::Instance>;
  // Moving from the stack to the stack would do nothing, so there is no handler for it.
  if constexpr (from != From::Stack)
    if (to == To::Stack) return Move<from, To::Stack>;
  return nullptr;
}

template <From array, From index>
Handler PickSetElement(From value) {
  if (value == From::Stack) return SetElement<array, index, From::Stack>;
  return value == From::Slot ? SetElement<array, index, From::Slot> : nullptr;
}

}  // namespace

Handler BinaryHandler(uint8_t opcode, From left, From right, To to) {
  switch (opcode) {
    case OP_EQUAL:
      return PickLeft<OP_EQUAL>(left, right, to);
    case OP_GREATER:
      return PickLeft<OP_GREATER>(left, right, to);
    case OP_GREATER_EQUAL:
      return PickLeft<OP_GREATER_EQUAL>(left, right, to);
    case OP_LESS:
      return PickLeft<OP_LESS>(left, right, to);
    case OP_LESS_EQUAL:
      return PickLeft<OP_LESS_EQUAL>(left, right, to);
    case OP_NOT_EQUAL:
      return PickLeft<OP_NOT_EQUAL>(left, right, to);
    case OP_BIT_AND:
      return PickLeft<OP_BIT_AND>(left, right, to);
    case OP_BIT_XOR:
      return PickLeft<OP_BIT_XOR>(left, right, to);
    case OP_BIT_OR:
      return PickLeft<OP_BIT_OR>(left, right, to);
    case OP_SHIFT_LEFT:
      return PickLeft<OP_SHIFT_LEFT>(left, right, to);
    case OP_SHIFT_RIGHT:
      return PickLeft<OP_SHIFT_RIGHT>(left, right, to);
    case OP_ADD:
      return PickLeft<OP_ADD>(left, right, to);
    case OP_SUBTRACT:
      return PickLeft<OP_SUBTRACT>(left, right, to);
    case OP_MULTIPLY:
      return PickLeft<OP_MULTIPLY>(left, right, to);
    case OP_DIVIDE:
      return PickLeft<OP_DIVIDE>(left, right, to);
    case OP_REMAINDER:
      return PickLeft<OP_REMAINDER>(left, right, to);
    default:
      // Operators without a quick way still get the general handler when their result goes to the
      // stack.
      return to == To::Stack && left != From::Cell && left != From::Number ? BinaryGeneral : nullptr;
  }
}

template <uint8_t first, From right, uint8_t second>
static Handler PickChain(From last, To to) {
  if (last == From::Slot)
    return to == To::Stack ? Chain<first, right, second, From::Slot, To::Stack>
                           : Chain<first, right, second, From::Slot, To::Slot>;
  // Any source other than a slot is taken for a constant's cell. ChainHandler has ruled out the
  // rest, as it has any third operation for the default below.
  return to == To::Stack ? Chain<first, right, second, From::Cell, To::Stack>
                         : Chain<first, right, second, From::Cell, To::Slot>;
}

template <uint8_t first, From right>
static Handler PickChain(const Op& second) {
  switch (second.opcode) {
    case OP_ADD:
      return PickChain<first, right, OP_ADD>(second.right, second.to);
    case OP_SUBTRACT:
      return PickChain<first, right, OP_SUBTRACT>(second.right, second.to);
    default:
      return PickChain<first, right, OP_MULTIPLY>(second.right, second.to);
  }
}

template <uint8_t first>
static Handler PickChain(From right, const Op& second) {
  return right == From::Slot ? PickChain<first, From::Slot>(second) : PickChain<first, From::Cell>(second);
}

// Gives null unless the second operation takes the first one's result from the stack as its left
// operand, as in `a * b + c`.
Handler ChainHandler(const Op& first, const Op& second) {
  const auto counts = [](uint8_t opcode) { return opcode == OP_ADD || opcode == OP_SUBTRACT || opcode == OP_MULTIPLY; };
  const auto isNear = [](From from) { return from == From::Slot || from == From::Cell; };
  // Each operation must still have its ordinary handler, so one that has been given another is
  // left alone.
  for (const Op* op : {&first, &second})
    if (!counts(op->opcode) || !isNear(op->right) || op->run != BinaryHandler(op->opcode, op->left, op->right, op->to))
      return nullptr;
  if (first.left != From::Slot || first.to != To::Stack || second.left != From::Stack) return nullptr;
  if (second.to != To::Stack && second.to != To::Slot) return nullptr;
  return first.opcode == OP_ADD        ? PickChain<OP_ADD>(first.right, second)
         : first.opcode == OP_SUBTRACT ? PickChain<OP_SUBTRACT>(first.right, second)
                                       : PickChain<OP_MULTIPLY>(first.right, second);
}

template <uint8_t opcode, From right>
static Handler PickLoopEnd(To to) {
  return to == To::JumpTrue ? IncreaseAndCompare<opcode, right, To::JumpTrue>
                            : IncreaseAndCompare<opcode, right, To::JumpFalse>;
}

// Covers loops that count up to a limit in a slot or a number, with "less" or "less or equal". Any
// destination except JumpTrue is taken for JumpFalse.
Handler IncreaseAndCompareHandler(uint8_t opcode, From right, To to) {
  if (opcode == OP_LESS && right == From::Slot) return PickLoopEnd<OP_LESS, From::Slot>(to);
  if (opcode == OP_LESS && right == From::Number) return PickLoopEnd<OP_LESS, From::Number>(to);
  if (opcode == OP_LESS_EQUAL && right == From::Slot) return PickLoopEnd<OP_LESS_EQUAL, From::Slot>(to);
  if (opcode == OP_LESS_EQUAL && right == From::Number) return PickLoopEnd<OP_LESS_EQUAL, From::Number>(to);
  return nullptr;
}

Handler MoveHandler(From from, To to) {
  switch (from) {
    case From::Stack:
      return PickMove<From::Stack>(to);
    case From::Slot:
      return PickMove<From::Slot>(to);
    case From::Instance:
      return PickMove<From::Instance>(to);
    case From::Number:
      return PickMove<From::Number>(to);
    case From::Cell:
      return PickMove<From::Cell>(to);
  }
  return nullptr;
}

Handler JumpIfHandler(From from, bool truth) {
  switch (from) {
    case From::Stack:
      return truth ? JumpIf<From::Stack, true> : JumpIf<From::Stack, false>;
    case From::Slot:
      return truth ? JumpIf<From::Slot, true> : JumpIf<From::Slot, false>;
    case From::Instance:
      return truth ? JumpIf<From::Instance, true> : JumpIf<From::Instance, false>;
    default:
      return nullptr;
  }
}

Handler IncreaseHandler(From from, bool up) {
  // Everything except a slot is taken for a variable of the object, as in ElementHandler,
  // SetElementHandler and CountHandler.
  if (from == From::Slot) return up ? Increase<From::Slot, true> : Increase<From::Slot, false>;
  return up ? Increase<From::Instance, true> : Increase<From::Instance, false>;
}

template <From array>
static Handler PickElement(From index) {
  switch (index) {
    case From::Stack:
      return Element<array, From::Stack>;
    case From::Slot:
      return Element<array, From::Slot>;
    case From::Instance:
      return Element<array, From::Instance>;
    case From::Number:
      return Element<array, From::Number>;
    default:
      return nullptr;
  }
}

Handler ElementHandler(From array, From index) {
  return array == From::Slot ? PickElement<From::Slot>(index) : PickElement<From::Instance>(index);
}

template <From array>
static Handler PickSetElement(From index, From value) {
  switch (index) {
    case From::Stack:
      return PickSetElement<array, From::Stack>(value);
    case From::Slot:
      return PickSetElement<array, From::Slot>(value);
    case From::Number:
      return PickSetElement<array, From::Number>(value);
    // An index from a variable of the object has no quick way here, although Element has one.
    default:
      return nullptr;
  }
}

Handler SetElementHandler(From array, From index, From value) {
  return array == From::Slot ? PickSetElement<From::Slot>(index, value) : PickSetElement<From::Instance>(index, value);
}

Handler ReturnHandler(From value) {
  switch (value) {
    case From::Stack:
      return ReturnValue<From::Stack>;
    case From::Slot:
      return ReturnValue<From::Slot>;
    case From::Instance:
      return ReturnValue<From::Instance>;
    case From::Number:
      return ReturnValue<From::Number>;
    case From::Cell:
      return ReturnValue<From::Cell>;
  }
  return nullptr;
}

Handler EnterHandler(uint64_t copies) {
  // 1, 3, 7 and 15 are the masks whose lowest one to four bits are set, so the first parameters
  // are by value without a gap. A mask such as 5 leaves out the second and needs EnterGeneral.
  switch (copies) {
    case 0:
      return EnterWith<0>;
    case 1:
      return EnterWith<1>;
    case 3:
      return EnterWith<2>;
    case 7:
      return EnterWith<3>;
    case 15:
      return EnterWith<4>;
    default:
      return EnterGeneral;
  }
}

Handler EnterObjectHandler(From from) {
  switch (from) {
    case From::Stack:
      return EnterObject<From::Stack>;
    case From::Slot:
      return EnterObject<From::Slot>;
    case From::Instance:
      return EnterObject<From::Instance>;
    default:
      return nullptr;
  }
}

// Looks at three operations, so at least two must follow `first`. All three must have their
// ordinary handlers.
Handler FieldHandler(const Op* first) {
  const bool fits = first[0].opcode == OP_ENTER_OBJECT && first[0].run == EnterObjectHandler(first[0].left) &&
                    first[1].run == MoveHandler(From::Instance, To::Stack) && first[2].run == kLeaveObject;
  // Field doesn't pop the object, so one that lies on the stack would stay there.
  if (!fits || first->left == From::Stack) return nullptr;
  return first->left == From::Slot ? Field<From::Slot> : Field<From::Instance>;
}

Handler CountHandler(From array) {
  return array == From::Slot ? Count<From::Slot> : Count<From::Instance>;
}

// These names give the handlers, which are local to their translation unit, to the code that fills
// in operations. They are addresses of functions, set before any code runs, so they can also be
// compared, as FieldHandler does.
const Handler kStep = StepHandler, kJump = Jump, kCall = CallHandler, kPushLabel = PushLabel, kReturn = ReturnFromFrame,
              kLeaveAndReturn = LeaveAndReturn, kAutos = Autos, kPop = Pop, kPushAx = PushAx, kPopPushAx = PopPushAx,
              kAppendText = AppendText, kSlotType = SlotType, kHalt = Halt, kCallOther = CallOther,
              kCallHere = CallHere, kLeaveObject = LeaveObject;

}  // namespace vexlor::SessionInterpreter
