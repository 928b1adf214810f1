#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/errors.h"
#include "script/code.h"
#include "script/layer.h"
#include "script/unit.h"

// The machine, for its own files only: translator.cpp turns a unit's instructions into operations, fast_operations.cpp
// runs the frequent ones, machine.cpp everything else.
//
// Instructions push their operands one by one. An operation names where its operands lie and where its result goes, so
// that "x = x + y" is one of them. Scripts know their types when they are compiled, yet operations test them: a test
// that always has the same outcome costs next to nothing, and nothing that the code does wrong can break the machine.
namespace vexlor::SessionInterpreter {

struct Op;
class Machine;

// Runs one operation and goes on with the next by a tail call. `bp` is the frame's first cell, `sp` the cell behind the
// topmost one.
using Handler = void (*)(const Op* pc, INTTYPEDATA* bp, INTTYPEDATA* sp, Machine* m);

// Cells behind the stack's limit, for what one unit's code can push without a call.
constexpr int64_t kStackReserve = 1'000'000;

// Where an operand lies.
enum class From : uint8_t {
  Stack,     // on top
  Slot,      // in the frame
  Instance,  // among the variables of the current object
  Number,    // an integer in the operation itself
  Cell,      // a constant, or the value of a variable of another unit
};

enum class To : uint8_t { Stack, Slot, Instance, JumpFalse, JumpTrue, Nowhere };

struct Op {
  Handler run = nullptr;
  int32_t a = 0;  // the left or only operand: a slot or an index
  int32_t d = 0;  // the destination: a slot, an index, or the distance to an operation
  union {
    int64_t bits = 0;
    int32_t b;  // the right operand
    const INTTYPEDATA* cell;
    const void* object;
    TPoolVariable* variable;
    TEntriedFunc* function;
    TEntriedDllFunc* native;
  };
  int32_t line = 0;
  uint8_t opcode = 0;
  From left = From::Stack;
  From right = From::Stack;
  To to = To::Stack;
};
static_assert(sizeof(Op) == 32);

// Operations keep the slots of a frame as distances in bytes.
constexpr int32_t kSlotSize = sizeof(INTTYPEDATA);
inline INTTYPEDATA* SlotAt(INTTYPEDATA* bp, int32_t slot) {
  return reinterpret_cast<INTTYPEDATA*>(reinterpret_cast<char*>(bp) + slot);
}

// The operations of one unit. Runs that are inside keep it alive.
class LinkedCode {
 public:
  // Null when nothing begins at this position.
  const Op* At(uint32_t position) const {
    const auto found = entries.find(position);
    return found == entries.end() ? nullptr : &ops[found->second];
  }
  bool Holds(const Op* op) const { return op >= ops.data() && op < ops.data() + ops.size(); }

  std::vector<Op> ops;
  std::unordered_map<uint32_t, int32_t> entries;
  std::deque<INTTYPEDATA> constants;
  std::vector<HeldOperand> held;
  std::string fileName;
};

// The whole unit, and the code from `start` on even when nothing else leads there.
std::shared_ptr<LinkedCode> Translate(TInterpreter& unit, uint32_t start);
// Counts the changes of translated code, so that what was found in it can be trusted.
extern uint32_t codeChanges;
// Its operation for that position, translated when needed; null when it lies outside the code.
const Op* FindOperation(TInterpreter& unit, uint32_t position);

// A script function in progress that another unit or object than the caller's runs.
struct TRecursive {
  INTTYPEDATA* mark;  // the stack's top when it returns
  int32_t baseIndex;
};

// So many of them, and the user is asked.
constexpr size_t kManyCalls = 1000;

// One run.
class Machine {
 public:
  Machine(TCentralInterpretativeLayer& scriptLayer, TInterpreter* context);
  ~Machine();

  void Run(const Op* start);
  // What the error says, with a line for each caller up to the frame at `entryBp`.
  std::string Report(const Exception& error, int entryBp) const;

  // Objects whose variables the code is working on.
  // Takes over one reference.
  void EnterContext(TInterpreter* object) {
    contexts_.push_back(object);
    UseContext(object);
  }
  void LeaveContext();
  // The same when nothing ends with it, else false.
  bool LeaveContextQuickly() {
    if (contexts_.size() < 2 || context->RefCount() < 2) return false;
    context->Release();
    contexts_.pop_back();
    UseContext(contexts_.back());
    return true;
  }

  TEntriedFunc* FunctionIn(const INTTYPEDATA& cell) const;
  bool IsTrue(const INTTYPEDATA& cell) const;

  // Calls of functions that may belong to other units, and the way back. The return point is on the stack already.
  void Call(TEntriedFunc* function, TInterpreter* object);
  bool MayCallQuickly(const TEntriedFunc* function, const INTTYPEDATA* sp) const {
    return function->operationFound == codeChanges && calls_.size() < kManyCalls && sp < limit;
  }
  void BeginCall(TInterpreter* object, INTTYPEDATA* sp) {
    // Field by field: the processor can't pass on two writes to the one read that copies them.
    TRecursive& call = calls_.emplace_back();
    call.mark = sp;
    call.baseIndex = baseIndex_;
    callMark = sp;
    baseIndex_ = static_cast<int32_t>(contexts_.size());
    object->AddRef();
    EnterContext(object);
  }
  void EndCall() {
    baseIndex_ = calls_.back().baseIndex;
    calls_.pop_back();
    callMark = calls_.empty() ? nullptr : calls_.back().mark;
  }
  void Return();
  // Ends the run when it takes too long for the user.
  void LookAtTime();
  // Anything but the frequent operations, with the stack as the layer knows it.
  void Step(const Op& op);

  // The general ways of the frequent operations.
  void BinaryStep(const Op& op);
  void MoveStep(const Op& op);
  bool TestStep(const Op& op);
  void AppendStep(const Op& op);
  void IncreaseStep(const Op& op);
  void StoreResult(const Op& op);       // into <ax>
  void PushOperands(const Op& op);      // of an element operation
  void PushCopy(INTTYPEDATA argument);  // of the array that it refers to
  void SetSlotType(int32_t slot, uint8_t tag);

  TPoolVariable& Variable(const Op& op, From mode);
  // The variable in a slot of the frame. Slots hold plain values until someone needs a variable there.
  TPoolVariable& SlotVariable(int32_t slot);
  INTTYPEDATA& Slot(int32_t slot) { return *SlotAt(cells + layer.bp_, slot); }

  void Reload() {
    slots = context->FVariablesVector.data();
    slotCount = static_cast<uint32_t>(context->FVariablesVector.size());
  }

  TCentralInterpretativeLayer& layer;
  INTTYPEDATA* const cells;
  INTTYPEDATA* const limit;
  INTTYPEDATA* const ax;
  // The current object's variables, known again after everything that may change them.
  TInterpreter* context = nullptr;
  const Ref<TPoolVariable>* slots = nullptr;
  uint32_t slotCount = 0;
  INTTYPEDATA* callMark = nullptr;  // of the newest TRecursive
  const Op* pc = nullptr;           // for reports
  const Op* next = nullptr;         // where a step goes on
  bool ended = false;

  // Before anything that the layer, a variable or a script may take part in, and after it.
  void Leave(const Op* op, INTTYPEDATA* bp, INTTYPEDATA* sp) {
    pc = op;
    layer.top_ = sp;
    layer.bp_ = static_cast<int>(bp - cells);
  }
  void Back(INTTYPEDATA*& bp, INTTYPEDATA*& sp) {
    bp = cells + layer.bp_;
    sp = layer.top_;
    Reload();
  }

 private:
  void UseContext(TInterpreter* object) {
    layer.currentInterpreter = context = object;
    Reload();
  }
  // What an operand stands for, not counted; one on the stack is left there, and `sp` goes below it.
  INTTYPEDATA Value(const Op& op, From from, int32_t field, INTTYPEDATA*& sp);
  // The same with a holder of its own, taken off the stack.
  INTTYPEDATA Take(const Op& op, From from, int32_t field);
  // Takes over what the cell owns.
  void Store(const Op& op, INTTYPEDATA value);
  INTTYPEDATA PopCell() { return *--layer.top_; }
  void PushCell(INTTYPEDATA cell) { *layer.top_++ = cell; }

  std::vector<TInterpreter*> contexts_;
  TInterpreter* const savedContext_;
  std::vector<TRecursive> calls_;
  int32_t baseIndex_ = 0;
  bool dontAsk_ = false;
};

// The cell as its own holder: what it borrowed is counted.
INTTYPEDATA Owned(INTTYPEDATA cell);

// The handlers. Null when no operation does this on these operands.
Handler BinaryHandler(uint8_t opcode, From left, From right, To to);
// For an operation and the next one, which takes its result; null when no operation does both.
Handler ChainHandler(const Op& first, const Op& second);
// For an operation and the next two, which read a variable of an object; else null.
Handler FieldHandler(const Op* first);
Handler MoveHandler(From from, To to);
Handler JumpIfHandler(From from, bool truth);
Handler IncreaseHandler(From from, bool up);
// Adds one to the slot on the left before it compares.
Handler IncreaseAndCompareHandler(uint8_t opcode, From right, To to);
Handler ElementHandler(From array, From index);
Handler SetElementHandler(From array, From index, From value);
Handler ReturnHandler(From value);
Handler EnterObjectHandler(From from);
Handler CountHandler(From array);
Handler EnterHandler(uint64_t copies);
extern const Handler kStep, kJump, kCall, kPushLabel, kReturn, kLeaveAndReturn, kAutos, kPop, kPushAx, kPopPushAx,
    kAppendText, kSlotType, kHalt, kCallOther, kCallHere, kLeaveObject;

}  // namespace vexlor::SessionInterpreter
