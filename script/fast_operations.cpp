// The operations that scripts spend their time in. Each handler tests for plain numbers and does the work in a few
// instructions; whatever else it meets goes the general way at the end of the file.

#include <limits>

#include "script/arrays.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/machine.h"

namespace vexlor::SessionInterpreter {

// Handlers leave by jumping to the next one. Clang does so in every build, GCC from -O2 on.
#ifdef __clang__
#define JUMP_TO [[clang::musttail]] return
#else
// Where the compiler makes a real call of this, each operation stays on the native stack until the
// whole run ends, so a long script loop could use it up.
#define JUMP_TO return
#endif
// One signature for all handlers, which a guaranteed tail call demands. `sp` points to the first
// free cell. The registers travel as arguments and run ahead of the machine's own copy, so a
// handler calls Leave before the machine works on the stack and Back after it.
#define HANDLER(name) static void name(const Op* pc, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m)
// The operation is evaluated once, into a local, because it is needed twice: to find the handler
// and as its argument.
#define GO(op)                                   \
  do {                                           \
    const Op* const to_ = (op);                  \
    JUMP_TO to_->run(to_, bp, sp, m);            \
  } while (false)
// The other handler starts the same operation over with the same registers. A fast handler must
// therefore turn here before it has changed a variable or taken an operand off the stack.
#define GENERAL(handler) JUMP_TO handler(pc, bp, sp, m)
#define LIKELY(condition) __builtin_expect(!!(condition), 1)
#define UNLIKELY(condition) __builtin_expect(!!(condition), 0)

namespace {

const INTTYPEDATA kNothing{};

// Relies on the type codes from TYPE_INTEGER to TYPE_CHAR lying together. Cells of these types can
// be copied and overwritten as they are, with no holder to count.
inline bool IsPlain(uint8_t type) {
  return type >= TYPE_INTEGER && type <= TYPE_CHAR;
}

// The operand's cell, or one that no fast way takes. `sp` points behind the operand when it lies on the stack.
template <From from>
inline const INTTYPEDATA* Cell(const Op* pc, int32_t field, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m) {
  if constexpr (from == From::Stack) return sp - 1;
  if constexpr (from == From::Cell) return pc->cell;
  if constexpr (from == From::Slot) {
    const INTTYPEDATA* cell = SlotAt(bp, field);
    // A slot may hold a reference to a variable elsewhere; it is followed one step, so handlers
    // work on the variable itself.
    return UNLIKELY(cell->Type == TYPE_VARIABLE) ? &cell->Variable->value : cell;
  }
  if constexpr (from == From::Instance) {
    // The cast lets one comparison catch both ends: -1 becomes 4294967295 and is out of range too.
    if (UNLIKELY(static_cast<uint32_t>(field) >= m->slotCount)) return &kNothing;
    const TPoolVariable* variable = m->slots[field].get();
    return LIKELY(variable) ? &variable->value : &kNothing;
  }
  return &kNothing;
}

// May return kNothing with its const cast away. That is harmless as long as callers compare types
// before they write, because no result has the type of that cell. Neither place reads the stack,
// hence the null for `sp`.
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
  // OP_LESS_EQUAL is what remains.
  return a <= b;
}

template <uint8_t opcode>
inline int32_t Compute(int32_t left, int32_t right) {
  // Signed overflow is undefined in C++, unsigned arithmetic wraps. So 2147483647 + 1 gives
  // -2147483648.
  const uint32_t a = left, b = right;
  if constexpr (opcode == OP_ADD) return a + b;
  if constexpr (opcode == OP_SUBTRACT) return a - b;
  if constexpr (opcode == OP_MULTIPLY) return a * b;
  if constexpr (opcode == OP_BIT_AND) return a & b;
  if constexpr (opcode == OP_BIT_OR) return a | b;
  if constexpr (opcode == OP_BIT_XOR) return a ^ b;
  // Only the low five bits of the count are used, as a shift by 32 or more is undefined: 1 shifted
  // left by 33 gives 2.
  if constexpr (opcode == OP_SHIFT_LEFT) return a << (b & 31);
  // Works on the signed operand to keep its sign: -8 shifted right by 1 is -4.
  if constexpr (opcode == OP_SHIFT_RIGHT) return left >> (b & 31);
  // The caller keeps divisors 0 and -1 away from this and from the remainder.
  if constexpr (opcode == OP_DIVIDE) return left / right;
  if constexpr (opcode == OP_REMAINDER) return left % right;
  return 0;
}

template <uint8_t opcode>
inline float Compute(float a, float b) {
  if constexpr (opcode == OP_ADD) return a + b;
  if constexpr (opcode == OP_SUBTRACT) return a - b;
  // Multiplication is what remains; Binary asks for no other operator on floats.
  return a * b;
}

// Relies on the six comparison codes forming one run between these two.
constexpr bool IsComparison(uint8_t opcode) {
  return opcode >= OP_EQUAL && opcode <= OP_NOT_EQUAL;
}

HANDLER(BinaryGeneral);
HANDLER(MoveGeneral);
HANDLER(StepHandler);
HANDLER(ElementGeneral);
HANDLER(AppendGeneral);

// The right operand lies above the left one. `under` is the stack without the right operand and
// `rest` without both. With both on the stack they are at sp - 2 and sp - 1, and the result goes
// to sp - 2. `sp` itself is moved after the last chance to turn to the general way.
template <uint8_t opcode, From left, From right, To to>
HANDLER(Binary) {
  INTTYPEDATA* under = right == From::Stack ? sp - 1 : sp;  // behind the left operand
  const INTTYPEDATA* a = Cell<left>(pc, pc->a, bp, under, m);
  INTTYPEDATA* rest = left == From::Stack ? under - 1 : under;
  // A number is in the operation itself and has no cell; each use of `b` is kept behind a test for
  // that.
  const INTTYPEDATA* b = right == From::Number ? nullptr : Cell<right>(pc, pc->b, bp, sp, m);
  const bool integers = a->Type == TYPE_INTEGER && (right == From::Number || b->Type == TYPE_INTEGER);
  if constexpr (IsComparison(opcode)) {
    bool holds;
    if (LIKELY(integers)) {
      holds = Compare<opcode>(a->Integer, right == From::Number ? pc->b : b->Integer);
    } else if (right != From::Number && a->Type == b->Type && a->Type == TYPE_CHAR) {
      // Characters compare as signed bytes, so those from 0x80 up come before the ASCII ones: 0xE0
      // counts as -32 and is less than 'A', 65.
      holds = Compare<opcode>(static_cast<int8_t>(a->Char), static_cast<int8_t>(b->Char));
    } else if (right != From::Number && a->Type == b->Type && a->Type == TYPE_FLOAT) {
      holds = Compare<opcode>(a->Float, b->Float);
    } else {
      GENERAL(BinaryGeneral);
    }
    sp = rest;
    // A comparison joined with a jump pushes nothing. It jumps when the outcome is the one asked
    // for: a false comparison with To::JumpFalse goes to pc + d, a true one to the next operation.
    if constexpr (to == To::JumpFalse || to == To::JumpTrue) GO(holds == (to == To::JumpTrue) ? pc + pc->d : pc + 1);
    *sp++ = INTTYPEDATA::OfInteger(holds);
    GO(pc + 1);
  } else {
    INTTYPEDATA result;
    if (LIKELY(integers)) {
      const int32_t y = right == From::Number ? pc->b : b->Integer;
      // Zero has no quotient, and -2147483648 / -1 doesn't fit into 32 bits; the processor may
      // trap on either. The general way takes both divisors.
      if constexpr (opcode == OP_DIVIDE || opcode == OP_REMAINDER)
        if (UNLIKELY(y == 0 || y == -1)) GENERAL(BinaryGeneral);
      result = INTTYPEDATA::OfInteger(Compute<opcode>(a->Integer, y));
    } else {
      if constexpr ((opcode == OP_ADD || opcode == OP_SUBTRACT || opcode == OP_MULTIPLY) && right != From::Number) {
        if (a->Type == TYPE_FLOAT && b->Type == TYPE_FLOAT) {
          result = INTTYPEDATA::OfFloat(Compute<opcode>(a->Float, b->Float));
        } else {
          GENERAL(BinaryGeneral);
        }
      } else {
        GENERAL(BinaryGeneral);
      }
    }
    if constexpr (to == To::Stack) {
      sp = rest;
      *sp++ = result;
    } else {
      INTTYPEDATA* target = Target<to>(pc, bp, m);
      // With equal types just the bits need to change. As the result is a plain number, so is the
      // old value, and nothing has to be released.
      if (UNLIKELY(target->Type != result.Type)) GENERAL(BinaryGeneral);
      sp = rest;
      target->Bits = result.Bits;
    }
    GO(pc + 1);
  }
}

// Copies one value to the stack or into a variable. Moving from the stack takes the value off, but
// not before the types have been found to fit.
template <From from, To to>
HANDLER(Move) {
  INTTYPEDATA value;
  if constexpr (from == From::Number) {
    value = INTTYPEDATA::OfInteger(pc->b);
  } else {
    value = *Cell<from>(pc, pc->a, bp, sp, m);
  }
  if constexpr (to == To::Stack) {
    if (LIKELY(IsPlain(value.Type))) {
      *sp++ = value;
    } else if (value.Type == TYPE_AUTOSTRING) {
      // The cell on the stack is one more holder of the same text, so it must be counted before it
      // exists; whoever pops it drops it again.
      value.String->Hold();
      *sp++ = value;
    } else if (value.Type == TYPE_STRING && from == From::Cell) {
      *sp++ = value;
    } else {
      GENERAL(MoveGeneral);
    }
  } else {
    INTTYPEDATA* target = Target<to>(pc, bp, m);
    // A variable is written directly when it already has the value's type and that type is plain.
    // Conversions and values with holders go the general way.
    if (UNLIKELY(value.Type != target->Type || !IsPlain(value.Type))) GENERAL(MoveGeneral);
    if constexpr (from == From::Stack) --sp;
    target->Bits = value.Bits;
  }
  GO(pc + 1);
}

// Tests a value and jumps when it is as `truth` demands. For an integer, anything but zero is
// true.
template <From from, bool truth>
HANDLER(JumpIf) {
  const INTTYPEDATA* value = Cell<from>(pc, pc->a, bp, sp, m);
  if (LIKELY(value->Type == TYPE_INTEGER)) {
    const bool jump = (value->Integer != 0) == truth;
    if constexpr (from == From::Stack) --sp;
    GO(jump ? pc + pc->d : pc + 1);
  }
  // Other types are tested by the machine. `sp` isn't lowered here as in the fast way, since Back
  // sets it to where the machine left it.
  m->Leave(pc, bp, sp);
  const bool jump = m->TestStep(*pc) == truth;
  m->Back(bp, sp);
  GO(jump ? pc + pc->d : pc + 1);
}

// Changes the variable in place and wraps like an addition. A cell that isn't an integer, kNothing
// among them, goes the general way before anything is written.
template <From from, bool up>
HANDLER(Increase) {
  INTTYPEDATA* value = const_cast<INTTYPEDATA*>(Cell<from>(pc, pc->a, bp, sp, m));
  if (UNLIKELY(value->Type != TYPE_INTEGER)) GENERAL(StepHandler);
  value->Integer = Compute<OP_ADD>(value->Integer, up ? 1 : -1);
  GO(pc + 1);
}

// Pushes an element. The index lies on the stack, in a slot or is a number.
template <From array, From index>
HANDLER(Element) {
  const INTTYPEDATA* variable = Cell<array>(pc, pc->a, bp, sp, m);
  const INTTYPEDATA* at = index == From::Number ? nullptr : Cell<index>(pc, pc->b, bp, sp, m);
  // As an unsigned number a negative index is huge, so the size tests below refuse it along with
  // those past the end. The cell is read before its type is known, but `i` isn't used until that
  // has been checked.
  const uint32_t i = index == From::Number ? pc->b : at->Integer;
  INTTYPEDATA result;
  if (UNLIKELY(index != From::Number && at->Type != TYPE_INTEGER)) GENERAL(ElementGeneral);
  if (variable->Type == TYPE_INTEGERARRAY && i < variable->Integers->items.size()) {
    result = INTTYPEDATA::OfInteger(variable->Integers->items[i]);
  } else if (variable->Type == TYPE_AUTOSTRING && i < variable->String->text.size()) {
    result = INTTYPEDATA::OfChar(variable->String->text[i]);
  } else if (variable->Type == TYPE_FLOATARRAY && i < variable->Floats->items.size()) {
    result = INTTYPEDATA::OfFloat(variable->Floats->items[i]);
  } else if (variable->Type == TYPE_STRINGARRAY && i < variable->Strings->items.size() &&
             variable->Strings->items[i]) {
    // The element isn't copied: array and stack share the text, and the new cell is counted as a
    // holder. An entry without a text fails the condition above and goes the general way.
    result.Type = TYPE_AUTOSTRING;
    result.String = variable->Strings->items[i].get();
    result.String->Hold();
  } else {
    GENERAL(ElementGeneral);
  }
  // Taken off last, so each turn to the general way still finds the index in its place.
  if constexpr (index == From::Stack) --sp;
  *sp++ = result;
  GO(pc + 1);
}

// Stores into an element; the index is taken first when both lie on the stack.
template <From array, From index, From value>
HANDLER(SetElement) {
  const INTTYPEDATA* variable = Cell<array>(pc, pc->a, bp, sp, m);
  const INTTYPEDATA* at = index == From::Number ? nullptr : Cell<index>(pc, pc->b, bp, sp, m);
  // With both on the stack the index is at sp - 1 and the value at sp - 2, and `sp` ends at sp - 2
  // with both gone.
  INTTYPEDATA* under = index == From::Stack ? sp - 1 : sp;
  const INTTYPEDATA* from = Cell<value>(pc, pc->d, bp, under, m);
  if (UNLIKELY(index != From::Number && at->Type != TYPE_INTEGER)) GENERAL(ElementGeneral);
  const uint32_t i = index == From::Number ? pc->b : at->Integer;
  // Stores numbers into arrays of their own type. An integer for an array of floats, texts and bad
  // indexes go the general way.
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
  // Distances count from the jumping operation itself, not from the one behind it.
  GO(pc + pc->d);
}

// Keeps the calling operation, not the place to go on at. ReturnFromFrame finds that by adding the
// distance `d` stored in the operation.
inline INTTYPEDATA ReturnPoint(const Op* call) {
  INTTYPEDATA label;
  label.Type = TYPE_LABEL;
  label.Return = call;
  return label;
}

HANDLER(Overflow) {
  // The registers are arguments of this handler and would be lost with the exception, so the
  // machine gets them first.
  m->Leave(pc, bp, sp);
  ThrowStackOverflow();
  GO(pc);
}

// Pushes the return point and jumps to a function of the same unit.
HANDLER(CallHandler) {
  // In this file the limit is tested where return points are pushed and not at other pushes, so
  // the stack needs room behind it for what a function pushes between two calls.
  if (UNLIKELY(sp >= m->limit)) GENERAL(Overflow);
  *sp++ = ReturnPoint(pc);
  // `a` leads to the function, while `d` is left for the way back.
  GO(pc + pc->a);
}

HANDLER(PushLabel) {
  if (UNLIKELY(sp >= m->limit)) GENERAL(Overflow);
  *sp++ = ReturnPoint(pc);
  GO(pc + 1);
}

HANDLER(ReturnGeneral) {
  m->Leave(pc, bp, sp);
  m->Return();
  m->Back(bp, sp);
  // Returning without GO ends the chain of jumps and gives control back to whoever started the
  // first handler.
  if (m->layer.stop) return;
  GO(m->next);
}

HANDLER(ReturnFromFrame) {
  // A return point is taken from above callMark alone. The mark is tested first, so that the cell
  // below it isn't even looked at; there the machine decides how to go on.
  if (UNLIKELY(sp == m->callMark || sp[-1].Type != TYPE_LABEL)) GENERAL(ReturnGeneral);
  const Op* call = static_cast<const Op*>((--sp)->Return);
  GO(call + call->d);
}

HANDLER(LeaveGeneral) {
  m->Leave(pc, bp, sp);
  // Takes the frame down when some cell in it owns something. Its return point is then on top, as
  // after the fast way, so both end in ReturnFromFrame.
  m->layer.BaseLeave();
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GENERAL(ReturnFromFrame);
}

// Discards the frame and returns.
HANDLER(LeaveAndReturn) {
  // All cells are checked before anything moves. One that owns something sends the whole frame the
  // general way, since dropping it by moving `sp` would lose a holder.
  for (const INTTYPEDATA* cell = bp; cell < sp; ++cell)
    if (UNLIKELY(OwnsSomething(cell->Type))) GENERAL(LeaveGeneral);
  // Undoes Enter: the cell below the frame holds the caller's `bp` as an index into the cells, and
  // the return point lies right below that.
  sp = bp - 1;
  bp = m->cells + sp->Integer;
  GENERAL(ReturnFromFrame);
}

template <From from>
HANDLER(ReturnValue) {
  INTTYPEDATA value;
  if constexpr (from == From::Number) {
    value = INTTYPEDATA::OfInteger(pc->b);
  } else {
    value = *Cell<from>(pc, pc->a, bp, sp, m);
  }
  INTTYPEDATA* ax = m->ax;
  // The old content of `ax` is simply overwritten, so it must own nothing, and the new one must be
  // plain. Everything else is stored by the machine.
  if (LIKELY(IsPlain(value.Type) && !OwnsSomething(ax->Type))) {
    *ax = value;
    if constexpr (from == From::Stack) --sp;
    GENERAL(LeaveAndReturn);
  }
  m->Leave(pc, bp, sp);
  m->StoreResult(*pc);
  m->Back(bp, sp);
  GENERAL(LeaveAndReturn);
}

// Begins a function: its variables, those of by-value parameters (bits of b) with the arguments.
HANDLER(Enter) {
  *sp++ = INTTYPEDATA::OfInteger(static_cast<int32_t>(bp - m->cells));
  // The frame is now: the caller's `bp` at bp[-1], the return point at bp[-2], the arguments from
  // bp[-3] downwards, the first one nearest, and the variables from bp[0] up.
  bp = sp;
  // Bit i tells whether variable i begins as a copy of argument i. With a = 3 and bits 101 in
  // binary, variables 0 and 2 are copied from bp[-3] and bp[-5], and variable 1 starts empty. From
  // the 65th variable on the bits have run out, so those start empty.
  uint64_t copies = pc->bits;
  for (int32_t i = 0; i < pc->a; ++i, copies >>= 1) {
    if (!(copies & 1)) {
      *sp++ = kNothing;
      continue;
    }
    const INTTYPEDATA& argument = bp[-3 - i];
    if (LIKELY(IsPlain(argument.Type))) {
      *sp++ = argument;
    } else if (argument.Type != TYPE_VARIABLE) {
      *sp++ = Owned(argument);
    } else {
      // An array comes as a reference and is copied.
      m->Leave(pc, bp, sp);
      m->PushCopy(argument);
      m->Back(bp, sp);
    }
  }
  GO(pc + 1);
}

HANDLER(Autos) {
  for (int32_t i = 0; i < pc->a; ++i) *sp++ = kNothing;
  GO(pc + 1);
}

HANDLER(PopGeneral) {
  m->Leave(pc, bp, sp);
  m->layer.Pop(pc->a);
  m->Back(bp, sp);
  if (m->layer.stop) return;
  GO(pc + 1);
}

HANDLER(Pop) {
  // Plain cells need no work and are dropped by moving `sp`. The check runs over all of them
  // first, so PopGeneral finds the stack whole.
  for (int32_t i = 1; i <= pc->a; ++i)
    if (UNLIKELY(OwnsSomething(sp[-i].Type))) GENERAL(PopGeneral);
  sp -= pc->a;
  GO(pc + 1);
}

HANDLER(PushAx) {
  const INTTYPEDATA value = *m->ax;
  *sp++ = LIKELY(IsPlain(value.Type)) ? value : Owned(value);
  GO(pc + 1);
}

// Takes off `a` cells and pushes `ax` in one operation. As `ax` lies outside the stack, popping
// doesn't disturb it. PushAx gets this same operation and so goes on at the one behind it.
HANDLER(PopPushAx) {
  for (int32_t i = 1; i <= pc->a; ++i) {
    if (LIKELY(!OwnsSomething(sp[-i].Type))) continue;
    m->Leave(pc, bp, sp);
    // Pops all the cells and not just the owning one, so the loop is left for good here.
    m->layer.Pop(pc->a);
    m->Back(bp, sp);
    if (m->layer.stop) return;
    GENERAL(PushAx);
  }
  sp -= pc->a;
  GENERAL(PushAx);
}

// `s += text`: the text's cell is on the stack or a constant, the variable in a slot or of the object.
HANDLER(AppendText) {
  const INTTYPEDATA* text = pc->right == From::Stack ? sp - 1 : pc->cell;
  INTTYPEDATA* target = const_cast<INTTYPEDATA*>(pc->left == From::Slot
                                                     ? Cell<From::Slot>(pc, pc->a, bp, sp, m)
                                                     : Cell<From::Instance>(pc, pc->a, bp, sp, m));
  if (UNLIKELY(target->Type != TYPE_AUTOSTRING || !text->IsString())) GENERAL(AppendGeneral);
  // A text with other holders is copied before it grows, or they would see the change. For `s +=
  // s` the operand on the stack is the second holder: `s` gets a copy, and the old text stays
  // alive to be appended.
  if (target->String->Holders() != 1) {
    INTTYPEDATA own(target->String->text);
    target->String->Drop();
    *target = own;
  }
  target->String->text += text->String->text;
  if (pc->right == From::Stack) {
    // The operand's hold is dropped after its text has been read, as it may be the last one.
    --sp;
    if (sp->Type == TYPE_AUTOSTRING) sp->String->Drop();
  }
  GO(pc + 1);
}

// Gives the variable in a slot the type b and an empty value of it.
HANDLER(SlotType) {
  INTTYPEDATA* cell = SlotAt(bp, pc->a);
  // The short way is for a slot that owns nothing now and won't after the change; zero bits are
  // then the empty value of integer, float and character alike. A slot with a reference is neither
  // plain nor empty and goes the general way.
  if (LIKELY(IsPlain(static_cast<uint8_t>(pc->b)) && (IsPlain(cell->Type) || cell->Type == TYPE_NONE))) {
    cell->Type = static_cast<uint8_t>(pc->b);
    cell->Bits = 0;
    GO(pc + 1);
  }
  m->Leave(pc, bp, sp);
  m->SetSlotType(pc->a, static_cast<uint8_t>(pc->b));
  m->Back(bp, sp);
  GO(pc + 1);
}

// Pushes the number of elements or characters and leaves the variable as it is. Kinds other than
// these two are left to the machine.
template <From from>
HANDLER(Count) {
  const INTTYPEDATA* variable = Cell<from>(pc, pc->a, bp, sp, m);
  int32_t count;
  if (variable->Type == TYPE_INTEGERARRAY) {
    count = variable->Integers->items.size();
  } else if (variable->Type == TYPE_AUTOSTRING) {
    count = static_cast<int32_t>(variable->String->text.size());
  } else {
    GENERAL(StepHandler);
  }
  *sp++ = INTTYPEDATA::OfInteger(count);
  GO(pc + 1);
}

HANDLER(Halt) {
  // There is no GO, so the run ends here, with the machine holding the final registers.
  m->Leave(pc, bp, sp);
}

// The general ways.

HANDLER(StepHandler) {
  m->Leave(pc, bp, sp);
  // Set before the step, which can put another operation here when it jumps; the next one is read
  // from the machine afterwards.
  m->next = pc + 1;
  m->Step(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop || m->ended)) return;
  GO(m->next);
}

HANDLER(BinaryGeneral) {
  m->Leave(pc, bp, sp);
  m->next = pc + 1;
  // Serves the joined comparisons too, which is why it goes on at m->next and not simply at the
  // next operation, as MoveGeneral does.
  m->BinaryStep(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(m->next);
}

HANDLER(MoveGeneral) {
  m->Leave(pc, bp, sp);
  m->MoveStep(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(pc + 1);
}

// An element operation whose index or value isn't on the stack yet, where the step looks for them.
HANDLER(ElementGeneral) {
  m->Leave(pc, bp, sp);
  // Puts the operands where the step expects them, so one step serves all the forms that the fast
  // handlers were made for.
  m->PushOperands(*pc);
  m->next = pc + 1;
  m->Step(*pc);
  m->Back(bp, sp);
  if (UNLIKELY(m->layer.stop)) return;
  GO(m->next);
}

HANDLER(AppendGeneral) {
  m->Leave(pc, bp, sp);
  m->AppendStep(*pc);
  m->Back(bp, sp);
  GO(pc + 1);
}

// Jumps are joined with comparisons alone, and variables are direct targets of addition,
// subtraction and multiplication alone. Null says that no single handler does the combination.
template <uint8_t opcode, From left, From right>
Handler PickTo(To to) {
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
    case From::Stack: return PickTo<opcode, left, From::Stack>(to);
    case From::Slot: return PickTo<opcode, left, From::Slot>(to);
    case From::Instance: return PickTo<opcode, left, From::Instance>(to);
    case From::Number: return PickTo<opcode, left, From::Number>(to);
    case From::Cell: return PickTo<opcode, left, From::Cell>(to);
  }
  return nullptr;
}

// A number or constant on the left has no handler and gives null.
template <uint8_t opcode>
Handler PickLeft(From left, From right, To to) {
  switch (left) {
    case From::Stack: return PickRight<opcode, From::Stack>(right, to);
    case From::Slot: return PickRight<opcode, From::Slot>(right, to);
    case From::Instance: return PickRight<opcode, From::Instance>(right, to);
    default: return nullptr;
  }
}

template <From from>
Handler PickMove(To to) {
  if (to == To::Slot) return Move<from, To::Slot>;
  if (to == To::Instance) return Move<from, To::Instance>;
  // From the stack to the stack there is nothing to move, so that pair isn't made and gives null.
  if constexpr (from != From::Stack)
    if (to == To::Stack) return Move<from, To::Stack>;
  return nullptr;
}

// The value may come from the stack or a slot; other places give null.
template <From array, From index>
Handler PickSetElement(From value) {
  if (value == From::Stack) return SetElement<array, index, From::Stack>;
  return value == From::Slot ? SetElement<array, index, From::Slot> : nullptr;
}

}  // namespace

Handler BinaryHandler(uint8_t opcode, From left, From right, To to) {
  switch (opcode) {
    case OP_EQUAL: return PickLeft<OP_EQUAL>(left, right, to);
    case OP_GREATER: return PickLeft<OP_GREATER>(left, right, to);
    case OP_GREATER_EQUAL: return PickLeft<OP_GREATER_EQUAL>(left, right, to);
    case OP_LESS: return PickLeft<OP_LESS>(left, right, to);
    case OP_LESS_EQUAL: return PickLeft<OP_LESS_EQUAL>(left, right, to);
    case OP_NOT_EQUAL: return PickLeft<OP_NOT_EQUAL>(left, right, to);
    case OP_BIT_AND: return PickLeft<OP_BIT_AND>(left, right, to);
    case OP_BIT_XOR: return PickLeft<OP_BIT_XOR>(left, right, to);
    case OP_BIT_OR: return PickLeft<OP_BIT_OR>(left, right, to);
    case OP_SHIFT_LEFT: return PickLeft<OP_SHIFT_LEFT>(left, right, to);
    case OP_SHIFT_RIGHT: return PickLeft<OP_SHIFT_RIGHT>(left, right, to);
    case OP_ADD: return PickLeft<OP_ADD>(left, right, to);
    case OP_SUBTRACT: return PickLeft<OP_SUBTRACT>(left, right, to);
    case OP_MULTIPLY: return PickLeft<OP_MULTIPLY>(left, right, to);
    case OP_DIVIDE: return PickLeft<OP_DIVIDE>(left, right, to);
    case OP_REMAINDER: return PickLeft<OP_REMAINDER>(left, right, to);
    // Operators without a fast handler of their own still work through the general one, with the
    // result on the stack and a left operand that is no constant.
    default: return to == To::Stack && left != From::Cell && left != From::Number ? BinaryGeneral : nullptr;
  }
}

Handler MoveHandler(From from, To to) {
  switch (from) {
    case From::Stack: return PickMove<From::Stack>(to);
    case From::Slot: return PickMove<From::Slot>(to);
    case From::Instance: return PickMove<From::Instance>(to);
    case From::Number: return PickMove<From::Number>(to);
    case From::Cell: return PickMove<From::Cell>(to);
  }
  return nullptr;
}

Handler JumpIfHandler(From from, bool truth) {
  switch (from) {
    case From::Stack: return truth ? JumpIf<From::Stack, true> : JumpIf<From::Stack, false>;
    case From::Slot: return truth ? JumpIf<From::Slot, true> : JumpIf<From::Slot, false>;
    case From::Instance: return truth ? JumpIf<From::Instance, true> : JumpIf<From::Instance, false>;
    default: return nullptr;
  }
}

// Anything but a slot is taken for a variable of the object, so callers must pass no other place.
// ElementHandler, SetElementHandler and CountHandler treat the array in the same way.
Handler IncreaseHandler(From from, bool up) {
  if (from == From::Slot) return up ? Increase<From::Slot, true> : Increase<From::Slot, false>;
  return up ? Increase<From::Instance, true> : Increase<From::Instance, false>;
}

template <From array>
static Handler PickElement(From index) {
  switch (index) {
    case From::Stack: return Element<array, From::Stack>;
    case From::Slot: return Element<array, From::Slot>;
    case From::Instance: return Element<array, From::Instance>;
    case From::Number: return Element<array, From::Number>;
    default: return nullptr;
  }
}

Handler ElementHandler(From array, From index) {
  return array == From::Slot ? PickElement<From::Slot>(index) : PickElement<From::Instance>(index);
}

template <From array>
static Handler PickSetElement(From index, From value) {
  switch (index) {
    case From::Stack: return PickSetElement<array, From::Stack>(value);
    case From::Slot: return PickSetElement<array, From::Slot>(value);
    case From::Number: return PickSetElement<array, From::Number>(value);
    default: return nullptr;
  }
}

Handler SetElementHandler(From array, From index, From value) {
  return array == From::Slot ? PickSetElement<From::Slot>(index, value)
                             : PickSetElement<From::Instance>(index, value);
}

Handler ReturnHandler(From value) {
  switch (value) {
    case From::Stack: return ReturnValue<From::Stack>;
    case From::Slot: return ReturnValue<From::Slot>;
    case From::Instance: return ReturnValue<From::Instance>;
    case From::Number: return ReturnValue<From::Number>;
    case From::Cell: return ReturnValue<From::Cell>;
  }
  return nullptr;
}

Handler CountHandler(From array) {
  return array == From::Slot ? Count<From::Slot> : Count<From::Instance>;
}

// The handlers that need no choice by operand, given out as pointers because the functions
// themselves can't be named outside this file.
const Handler kStep = StepHandler, kJump = Jump, kCall = CallHandler, kPushLabel = PushLabel,
              kReturn = ReturnFromFrame, kLeaveAndReturn = LeaveAndReturn, kEnter = Enter, kAutos = Autos, kPop = Pop,
              kPushAx = PushAx, kPopPushAx = PopPushAx, kAppendText = AppendText, kSlotType = SlotType, kHalt = Halt;

}  // namespace vexlor::SessionInterpreter
