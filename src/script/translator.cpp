// Turns a unit's instructions into operations.
//
// A pushed variable or constant isn't pushed at once: it waits until an operation takes it from where it lies. Code
// that might change a variable meanwhile has the waiting values pushed first. Blocks are laid out in the order in which
// they run, and a loop's condition is repeated at its end, so that a turn of the loop needs no bare jump.

#include <algorithm>

#include "script/check.h"
#include "script/machine.h"

namespace vexlor::SessionInterpreter {

namespace {

class Translator {
 public:
  Translator(TInterpreter& unit, LinkedCode& out) : code_(unit.GetPackages()->code), out_(out) {}

  void Run(const std::vector<uint32_t>& starts) {
    begins_.resize(code_.size() + 1);
    place_.assign(code_.size() + 1, -1);
    for (uint32_t i = 0; i < code_.size(); ++i) {
      const Instruction& instruction = code_[i];
      if (instruction.opcode >= OP_JUMP && instruction.opcode <= OP_JUMP_TRUE) begins_[TargetOf(i)] = true;
      if (instruction.opcode == OP_PUSH && instruction.operand.Type == TYPE_LABEL) begins_[TargetOf(i)] = true;
      // The body of a loop: the condition at its end leads back to it.
      if (instruction.opcode == OP_JUMP_FALSE || instruction.opcode == OP_JUMP_TRUE) begins_[i + 1] = true;
    }
    for (const uint32_t start : starts) begins_[start] = true;
    // The stack is only tested for room where calls begin.
    int64_t growth = code_.size();
    for (uint32_t i = 0; i < code_.size(); ++i)
      if (code_[i].opcode == OP_AUTOS) growth += code_[i].operand.Integer;
    if (growth > kStackReserve) ThrowStackOverflow();
    // In the order of the source: a loop is laid out from its beginning.
    todo_ = starts;
    std::sort(todo_.rbegin(), todo_.rend());
    while (!todo_.empty()) {
      const uint32_t position = todo_.back();
      todo_.pop_back();
      if (place_[position] < 0) Block(position);
    }
    for (const Distance& distance : distances_)
      (distance.inA ? out_.ops[distance.op].a : out_.ops[distance.op].d) = place_[distance.target] - distance.op;
    for (uint32_t i = 0; i < place_.size(); ++i)
      if (place_[i] >= 0) out_.entries.emplace(i, place_[i]);
    // The second operation stays where it is, for whoever jumps there.
    for (size_t i = 0; i + 1 < out_.ops.size(); ++i)
      if (const Handler chain = ChainHandler(out_.ops[i], out_.ops[i + 1])) out_.ops[i++].run = chain;
    for (size_t i = 0; i + 2 < out_.ops.size(); ++i)
      if (const Handler field = FieldHandler(&out_.ops[i])) out_.ops[i].run = field;
  }

 private:
  // A value on the stack that operations can also find elsewhere.
  struct Waiting {
    From from = From::Stack;
    int32_t field = 0;
    const INTTYPEDATA* cell = nullptr;
  };
  struct Distance {
    int32_t op;
    uint32_t target;
    bool inA;
  };

  // Where a jump or return point leads; behind the code when it leads nowhere.
  uint32_t TargetOf(uint32_t position) const {
    const Operand& operand = code_[position].operand;
    const int32_t target = operand.Type == TYPE_LABEL ? operand.Label->position : operand.Integer;
    return std::min(static_cast<uint32_t>(target), code_.size());
  }

  // The instruction at this position when the flow only comes from the one before.
  uint8_t Next(uint32_t position) const {
    return position < code_.size() && !begins_[position] ? code_[position].opcode : 0;
  }

  Op& Emit(Handler run) {
    Op op;
    op.run = run;
    op.line = line_;
    out_.ops.push_back(op);
    return out_.ops.back();
  }

  void LeadTo(uint32_t target, bool inA = false) {
    distances_.push_back({static_cast<int32_t>(out_.ops.size()) - 1, target, inA});
    todo_.push_back(target);
  }

  const INTTYPEDATA* Constant(INTTYPEDATA value) {
    out_.constants.push_back(value);
    return &out_.constants.back();
  }

  // Values.

  Waiting Take() {
    if (waiting_.empty()) return {};
    const Waiting value = waiting_.back();
    waiting_.pop_back();
    return value;
  }

  // The operation just emitted has pushed its result.
  void Pushed() {
    if (!waiting_.empty()) waiting_.push_back({});
  }

  void PushNow(const Waiting& value) {
    Op& op = Emit(MoveHandler(value.from, To::Stack));
    op.left = value.from;
    SetOperand(op, value);
  }

  static void SetOperand(Op& op, const Waiting& value) {
    if (value.from == From::Number) {
      op.b = value.field;
    } else if (value.from == From::Cell) {
      op.cell = value.cell;
    } else {
      op.a = value.field;
    }
  }

  static void SetRight(Op& op, const Waiting& value) {
    op.right = value.from;
    if (value.from == From::Cell) {
      op.cell = value.cell;
    } else {
      op.b = value.field;
    }
  }

  // Everything that waits is pushed, in its order.
  void Flush() {
    for (size_t i = 0; i < waiting_.size(); ++i) {
      if (waiting_[i].from == From::Stack) continue;
      PushNow(waiting_[i]);
      const int32_t above =
          std::count_if(waiting_.begin() + i, waiting_.end(), [](const Waiting& w) { return w.from == From::Stack; });
      // Results that already lie above it: turn the stretch round, then those alone.
      if (above > 0) {
        Step(OP_REVERSE).a = above + 1;
        Step(OP_REVERSE).a = above;
      }
      waiting_[i].from = From::Stack;
      // What was pushed before this one is settled; the ones above stay countable.
    }
    waiting_.clear();
  }

  bool Waits() const {
    return std::any_of(waiting_.begin(), waiting_.end(), [](const Waiting& w) { return w.from != From::Stack; });
  }

  Op& Step(uint8_t opcode) {
    Op& op = Emit(kStep);
    op.opcode = opcode;
    return op;
  }

  // An instruction as it stands.
  void StepAsIs(const Instruction& instruction) {
    Flush();
    Op& op = Step(instruction.opcode);
    const Operand& operand = instruction.operand;
    switch (operand.Type) {
      case TYPE_VARIABLE:
      case TYPE_DLLFUNC:
      case TYPE_FUNC:
        out_.held.push_back(operand);
        op.object = operand.Object;
        break;
      case TYPE_INTERPRETER:
        op.a = operand.Interpreter ? operand.Interpreter->unitId : -1;
        break;
      default:
        op.a = UsesSlot(instruction.opcode) ? SlotOf(operand) : operand.Integer;
    }
  }

  // Also computed for operands that are something else: it may wrap.
  static int32_t SlotOf(const Operand& operand) {
    return static_cast<int32_t>(static_cast<uint32_t>(operand.Integer) * kSlotSize);
  }

  static bool UsesSlot(uint8_t opcode) {
    constexpr uint8_t others[] = {OP_SLOT_FROM_AX, OP_AX_FROM_SLOT, OP_SLOT_TYPE, OP_SLOT_INSTANCE, OP_SLOT_ARRAY};
    return std::ranges::count(others, opcode) > 0 || std::ranges::count(kForms, opcode, &Forms::slot) > 0;
  }

  // Blocks.

  // Follows bare jumps.
  uint32_t Follow(uint32_t position) const {
    for (int i = 0; i < 8 && position < code_.size() && code_[position].opcode == OP_JUMP; ++i)
      position = TargetOf(position);
    return position;
  }

  // Whether a few instructions without side effects lead from here to a conditional jump.
  bool IsShortCondition(uint32_t position) const {
    for (int i = 0; i < 8 && position < code_.size(); ++i, ++position) {
      if (i > 0 && begins_[position]) return false;
      switch (const uint8_t opcode = code_[position].opcode) {
        case OP_JUMP_FALSE:
        case OP_JUMP_TRUE:
          return true;
        case OP_PUSH:
          if (code_[position].operand.Type == TYPE_LABEL) return false;
          break;
        case OP_PUSH_S:
        case OP_PUSH_I:
        case OP_COUNT_S:
        case OP_COUNT_I:
        case OP_ELEMENT_S:
        case OP_ELEMENT_I:
        case OP_NOT:
        case OP_TRUTH:
          break;
        default:
          if (opcode < OP_EQUAL || opcode > OP_REMAINDER || opcode == OP_APPEND_TEXT ||
              opcode == OP_APPEND_TEXT_ELEMENT)
            return false;
      }
    }
    return false;
  }

  void Block(uint32_t position) {
    waiting_.clear();
    bool copying = false;  // of a condition that has its place already
    position_ = position;
    open_ = true;
    while (open_) {
      if (position_ >= code_.size()) {
        Flush();
        if (place_[code_.size()] < 0) place_[code_.size()] = static_cast<int32_t>(out_.ops.size());
        Emit(kHalt);
        return;
      }
      if (begins_[position_] && !copying) {
        Flush();
        if (place_[position_] >= 0) {
          if (!IsShortCondition(position_)) {
            Emit(kJump);
            return LeadTo(position_);
          }
          copying = true;
        } else {
          place_[position_] = placed_ = static_cast<int32_t>(out_.ops.size());
        }
        result_ = -1;
      } else {
        copying = false;
      }
      const uint32_t at = position_++;
      line_ = code_[at].line;
      Translate(code_[at]);
    }
  }

  // A jump when the test comes out as `truth`. `emit` writes the operation that tests for the truth it is given.
  template <class Test>
  void Branch(uint32_t taken, uint32_t otherwise, bool truth, Test emit) {
    taken = Follow(taken);
    otherwise = Follow(otherwise);
    // Back into a loop by the jump, out of it by going on.
    if (place_[otherwise] >= 0) {
      std::swap(taken, otherwise);
      truth = !truth;
    }
    emit(truth);
    JoinLoopEnd();
    LeadTo(taken);
    position_ = otherwise;
  }

  // "i++" and "i < n" after it are one operation.
  void JoinLoopEnd() {
    const size_t count = out_.ops.size();
    if (count < 2 || placed_ == static_cast<int32_t>(count) - 1) return;
    const Op& increase = out_.ops[count - 2];
    Op& test = out_.ops[count - 1];
    if (increase.opcode != OP_INC_S || test.left != From::Slot || increase.a != test.a) return;
    const Handler joined = IncreaseAndCompareHandler(test.opcode, test.right, test.to);
    if (!joined) return;
    test.run = joined;
    out_.ops[count - 2] = test;
    out_.ops.pop_back();
  }

  // Looks behind a test for the jump that depends on it, past "!" and "!!". `truth` is the outcome that jumps.
  bool FindJump(uint32_t& position, bool& truth) const {
    bool turned = false;
    uint32_t at = position_;
    while (Next(at) == OP_TRUTH || Next(at) == OP_NOT) turned ^= code_[at++].opcode == OP_NOT;
    if (Next(at) != OP_JUMP_FALSE && Next(at) != OP_JUMP_TRUE) return false;
    truth = (code_[at].opcode == OP_JUMP_TRUE) != turned;
    position = at;
    return true;
  }

  void Binary(uint8_t opcode) {
    Waiting right = Take();
    Waiting left = Take();
    if (left.from == From::Number || left.from == From::Cell) {
      if (right.from == From::Stack) {
        PushNow(left);
        Step(OP_REVERSE).a = 2;
        left = {};
      } else {
        PushNow(left);
        left = {};
      }
    }
    const bool comparison = opcode >= OP_EQUAL && opcode <= OP_NOT_EQUAL;
    const auto emit = [&](To to) {
      Op& op = Emit(BinaryHandler(opcode, left.from, right.from, to));
      op.opcode = opcode;
      op.left = left.from;
      op.a = left.field;
      op.to = to;
      SetRight(op, right);
    };
    uint32_t jump;
    bool truth;
    if (comparison && !Waits() && FindJump(jump, truth)) {
      waiting_.clear();
      return Branch(TargetOf(jump), jump + 1, truth,
                    [&](bool outcome) { emit(outcome ? To::JumpTrue : To::JumpFalse); });
    }
    emit(To::Stack);
    Pushed();
    result_ = static_cast<int32_t>(out_.ops.size());
  }

  void Jump(uint32_t position, bool truth) {
    Waiting value = Take();
    if (Waits() || value.from == From::Number || value.from == From::Cell) {
      waiting_.push_back(value);
      Flush();
      value = {};
    }
    waiting_.clear();
    Branch(TargetOf(position), position + 1, truth, [&](bool outcome) {
      Op& op = Emit(JumpIfHandler(value.from, outcome));
      op.to = outcome ? To::JumpTrue : To::JumpFalse;
      op.left = value.from;
      op.a = value.field;
    });
  }

  // Whether the value that the last instruction leaves is discarded next; passes over that.
  bool Discarded() {
    if (Next(position_) != OP_POP || code_[position_].operand.Integer != 1) return false;
    ++position_;
    return true;
  }

  void Assign(To to, int32_t field, bool keep) {
    const bool needed = keep && !Discarded();
    Waiting value = Take();
    if (Waits()) {
      waiting_.push_back(value);
      Flush();
      value = {};
    }
    // The operation that computed the value can store it as well.
    Op* last = out_.ops.empty() ? nullptr : &out_.ops.back();
    Handler direct = nullptr;
    if (value.from == From::Stack && result_ == static_cast<int32_t>(out_.ops.size()) && last->to == To::Stack)
      direct = BinaryHandler(last->opcode, last->left, last->right, to);
    if (direct) {
      last->run = direct;
      last->to = to;
      last->d = field;
    } else {
      Op& op = Emit(MoveHandler(value.from, to));
      op.left = value.from;
      op.to = to;
      SetOperand(op, value);
      op.d = field;
    }
    result_ = -1;
    if (needed) waiting_.push_back({to == To::Slot ? From::Slot : From::Instance, field});
  }

  void Increase(const Instruction& instruction, From from, int32_t field, bool up) {
    // The old value, when nobody wants it.
    if (!waiting_.empty() && waiting_.back().from != From::Stack && Discarded()) waiting_.pop_back();
    Flush();
    Op& op = Emit(IncreaseHandler(from, up));
    op.opcode = instruction.opcode;
    op.a = field;
    op.left = from;
  }

  void Element(const Instruction& instruction, From array, int32_t field) {
    Waiting index = Take();
    if (index.from == From::Cell ||
        std::any_of(waiting_.begin(), waiting_.end(), [](const Waiting& w) { return w.from == From::Instance; })) {
      waiting_.push_back(index);
      Flush();
      index = {};
    }
    Op& op = Emit(ElementHandler(array, index.from));
    op.opcode = instruction.opcode;
    op.left = array;
    op.a = field;
    SetRight(op, index);
    Pushed();
  }

  void SetElement(const Instruction& instruction, From array, int32_t field, bool keep) {
    if (keep && !Discarded()) return StepAsIs(instruction);
    Waiting index = Take();
    Waiting value = Take();
    const bool direct = (index.from == From::Stack || index.from == From::Slot || index.from == From::Number) &&
                        (value.from == From::Stack || value.from == From::Slot);
    if (!direct || Waits()) {
      // With a value on the stack both have to be there, in their order.
      waiting_.push_back(value);
      waiting_.push_back(index);
      Flush();
      value = index = {};
    }
    Op& op = Emit(SetElementHandler(array, index.from, value.from));
    op.opcode = array == From::Slot ? OP_SET_ELEMENT_POP_S : OP_SET_ELEMENT_POP_I;
    op.left = array;
    op.a = field;
    op.d = value.field;
    op.to = value.from == From::Slot ? To::Nowhere : To::Stack;
    SetRight(op, index);
  }

  void Count(const Instruction& instruction, From array, int32_t field) {
    Op& op = Emit(CountHandler(array));
    op.opcode = instruction.opcode;
    op.left = array;
    op.a = field;
    Pushed();
  }

  void Discard(int32_t count) {
    int32_t pushed = 0;
    for (int32_t i = 0; i < count; ++i) pushed += Take().from == From::Stack;
    if (pushed > 0) Emit(kPop).a = pushed;
    popped_ = pushed > 0 ? static_cast<int32_t>(out_.ops.size()) : -1;
  }

  // The beginning of a function or of a block outside of all functions.
  void EnterFrame() {
    Flush();
    if (Next(position_) != OP_AUTOS) {
      Step(OP_ENTER_FRAME);
      return;
    }
    const int32_t count = code_[position_++].operand.Integer;
    uint64_t copies = 0;
    while (Next(position_) == OP_AX_FROM_SLOT && Next(position_ + 1) == OP_SLOT_FROM_AX) {
      const int32_t slot = code_[position_ + 1].operand.Integer;
      if (slot < 0 || slot >= std::min(count, 64) || code_[position_].operand.Integer != -3 - slot) break;
      copies |= uint64_t(1) << slot;
      position_ += 2;
    }
    Op& op = Emit(EnterHandler(copies));
    op.a = count;
    op.bits = static_cast<int64_t>(copies);
  }

  void Push(const Operand& operand) {
    Waiting value{From::Cell};
    switch (operand.Type) {
      case TYPE_INTEGER:
        value = {From::Number, operand.Integer};
        break;
      case TYPE_FLOAT:
        value.cell = Constant(INTTYPEDATA::OfFloat(operand.Float));
        break;
      case TYPE_CHAR:
        value.cell = Constant(INTTYPEDATA::OfChar(operand.Char));
        break;
      case TYPE_STRING: {
        out_.held.push_back(operand);
        INTTYPEDATA text;
        text.Type = TYPE_STRING;
        text.String = operand.String;
        value.cell = Constant(text);
        break;
      }
      case TYPE_VARIABLE:
        out_.held.push_back(operand);
        value.cell = &operand.Variable->value;
        break;
      case TYPE_FUNC:
        if (operand.Func) operand.Func->RegisterFuncId();
        value.cell = Constant(INTTYPEDATA::OfFunc(operand.Func ? operand.Func->id + 1 : 0));
        break;
      default:
        value.cell = Constant(INTTYPEDATA());
    }
    waiting_.push_back(value);
  }

  void PushReturnPoint(uint32_t at) {
    Flush();
    const uint32_t target = TargetOf(at);
    if (Next(position_) == OP_JUMP && target == position_ + 1) {
      Emit(kCall);
      LeadTo(TargetOf(position_), true);
      LeadTo(target);
      open_ = false;
      return;
    }
    Emit(kPushLabel);
    LeadTo(target);
  }

  void Translate(const Instruction& instruction) {
    const Operand& operand = instruction.operand;
    const int32_t slot = SlotOf(operand);
    const int32_t index = operand.Integer;
    switch (instruction.opcode) {
      case OP_NOTHING:
      case OP_USES_LOCAL:
      case OP_USES_GLOBAL:
      case OP_LINE:
      case OP_END_MARK:
        return;
      case OP_PUSH:
        if (operand.Type == TYPE_LABEL) return PushReturnPoint(position_ - 1);
        if (operand.Type == TYPE_INTERPRETER) break;  // looked up by its id each time: the unit may be gone
        return Push(operand);
      case OP_PUSH_S:
        return waiting_.push_back({From::Slot, slot});
      case OP_PUSH_I:
        return waiting_.push_back({From::Instance, index});
      case OP_ASSIGN_S:
        return Assign(To::Slot, slot, true);
      case OP_ASSIGN_POP_S:
        return Assign(To::Slot, slot, false);
      case OP_ASSIGN_I:
        return Assign(To::Instance, index, true);
      case OP_INC_S:
        return Increase(instruction, From::Slot, slot, true);
      case OP_DEC_S:
        return Increase(instruction, From::Slot, slot, false);
      case OP_INC_I:
        return Increase(instruction, From::Instance, index, true);
      case OP_DEC_I:
        return Increase(instruction, From::Instance, index, false);
      case OP_ELEMENT_S:
        return Element(instruction, From::Slot, slot);
      case OP_ELEMENT_I:
        return Element(instruction, From::Instance, index);
      case OP_SET_ELEMENT_S:
        return SetElement(instruction, From::Slot, slot, true);
      case OP_SET_ELEMENT_POP_S:
        return SetElement(instruction, From::Slot, slot, false);
      case OP_SET_ELEMENT_I:
        return SetElement(instruction, From::Instance, index, true);
      case OP_SET_ELEMENT_POP_I:
        return SetElement(instruction, From::Instance, index, false);
      case OP_COUNT_S:
        return Count(instruction, From::Slot, slot);
      case OP_COUNT_I:
        return Count(instruction, From::Instance, index);
      case OP_POP:
        return Discard(index);
      case OP_PUSH_AX:
        if (Discarded()) return;  // a call as a statement
        if (popped_ == static_cast<int32_t>(out_.ops.size()) && !Waits()) {
          out_.ops.back().run = kPopPushAx;
        } else {
          Emit(kPushAx);
        }
        return Pushed();
      case OP_POP_AX:
        if (Next(position_) == OP_LEAVE_FRAME && Next(position_ + 1) == OP_RETURN) {
          const Waiting value = Take();
          Op& op = Emit(ReturnHandler(value.from));
          op.left = value.from;
          SetOperand(op, value);
          open_ = false;
          return;
        }
        break;
      case OP_SLOT_TYPE:
        if (!waiting_.empty() && waiting_.back().from == From::Number) {
          // As variables keep them: with a holder of their own.
          int32_t tag = Take().field & 0xFF;
          if (tag == TYPE_STRING) tag = TYPE_AUTOSTRING;
          if (tag == TYPE_INTERPRETER) tag = TYPE_AUTOINTERPRETER;
          Flush();
          if (tag < TYPE_INTEGER || tag > TYPE_AUTOINTERPRETER || tag == TYPE_LABEL || tag == TYPE_VARIABLE ||
              tag == TYPE_DLLFUNC)
            return;
          Op& op = Emit(kSlotType);
          op.a = slot;
          op.b = tag;
          return;
        }
        break;
      case OP_SLOT_INSTANCE:
        StepAsIs(instruction);
        if ((Next(position_) == OP_ASSIGN_S || Next(position_) == OP_ASSIGN_POP_S) &&
            code_[position_].operand.Integer == index)
          out_.ops.back().to = To::Nowhere;
        return;
      case OP_REFERENCE_S:
      case OP_REFERENCE_I:
        if (Next(position_) == OP_APPEND_TEXT) {
          ++position_;
          Waiting text = Take();
          if (Waits() || (text.from != From::Stack && text.from != From::Cell)) {
            waiting_.push_back(text);
            Flush();
            text = {};
          }
          Op& op = Emit(kAppendText);
          op.left = instruction.opcode == OP_REFERENCE_S ? From::Slot : From::Instance;
          op.a = op.left == From::Slot ? slot : index;
          SetRight(op, text);
          return;
        }
        break;
      case OP_REVERSE:
        if (index >= 0 && waiting_.size() >= static_cast<size_t>(index) &&
            std::none_of(waiting_.end() - index, waiting_.end(),
                         [](const Waiting& w) { return w.from == From::Stack; })) {
          std::reverse(waiting_.end() - index, waiting_.end());
          return;
        }
        break;
      case OP_ENTER_FRAME:
        return EnterFrame();
      case OP_LEAVE_FRAME:
        if (Next(position_) != OP_RETURN) break;
        Emit(kLeaveAndReturn);
        open_ = false;
        return;
      case OP_AUTOS:
        Flush();
        if (index > 0) Emit(kAutos).a = index;
        return;
      case OP_TRUTH:
      case OP_NOT: {
        --position_;
        uint32_t jump;
        bool truth;
        const bool found = begins_[position_] ? false : FindJump(jump, truth);
        ++position_;
        if (found) return Jump(jump, truth);
        break;
      }
      case OP_JUMP:
        Flush();
        position_ = Follow(position_ - 1);
        return;
      case OP_JUMP_FALSE:
      case OP_JUMP_TRUE:
        return Jump(position_ - 1, instruction.opcode == OP_JUMP_TRUE);
      case OP_RETURN:
        Flush();
        Emit(kReturn);
        open_ = false;
        return;
      case OP_ENTER_OBJECT: {
        Waiting object = Take();
        if (object.from == From::Cell || (object.from == From::Stack && Waits())) {
          waiting_.push_back(object);
          object = {};
        }
        if (Waits()) Flush();
        Op& op = Emit(EnterObjectHandler(object.from));
        op.opcode = OP_ENTER_OBJECT;
        op.left = object.from;
        op.a = object.field;
        return;
      }
      case OP_LEAVE_OBJECTS:
        if (index != 1) break;
        StepAsIs(instruction);
        out_.ops.back().run = kLeaveObject;
        return;
      case OP_CALL:
      case OP_CALL_HERE:
        StepAsIs(instruction);
        out_.ops.back().run = instruction.opcode == OP_CALL ? kCallOther : kCallHere;
        open_ = false;
        return;
      case OP_CALL_VALUE:
      case OP_CALL_VALUE_HERE:
      case OP_EXIT:
      case OP_EXIT_WITH:
      case OP_HALT:
        // The callee returns to the point that was pushed, not to here.
        StepAsIs(instruction);
        open_ = false;
        return;
    }
    const uint8_t opcode = instruction.opcode;
    if (opcode >= OP_EQUAL && opcode <= OP_REMAINDER && opcode != OP_NOT && opcode != OP_TRUTH &&
        opcode != OP_APPEND_TEXT && opcode != OP_APPEND_TEXT_ELEMENT)
      return Binary(opcode);
    if (opcode <= OP_HALT) StepAsIs(instruction);
  }

  const INTOPCODES& code_;
  LinkedCode& out_;
  std::vector<bool> begins_;    // positions that jumps lead to
  std::vector<int32_t> place_;  // the operation of such a position
  std::vector<uint32_t> todo_;
  std::vector<Distance> distances_;
  std::vector<Waiting> waiting_;  // the top of the stack, as far as this block knows it
  uint32_t position_ = 0;
  int32_t line_ = 0;
  bool open_ = false;
  // The number of operations right after one whose result can go elsewhere, and after a pop.
  int32_t result_ = -1;
  int32_t popped_ = -1;
  int32_t placed_ = -1;  // the last operation that jumps lead to
};

}  // namespace

std::shared_ptr<LinkedCode> Translate(TInterpreter& unit, uint32_t start) {
  const auto linked = std::make_shared<LinkedCode>();
  linked->fileName = unit.GetFileName();
  const TPackages& packages = *unit.GetPackages();
  std::vector<uint32_t> starts = {start};
  // A unit that is still being compiled runs a few instructions at its end, nothing else.
  if (!unit.FYYTransition) {
    starts.push_back(0);
    for (const auto& label : packages.labels)
      if (label->position >= 0 && static_cast<uint32_t>(label->position) <= packages.code.size())
        starts.push_back(label->position);
  }
  Translator(unit, *linked).Run(starts);
  return linked;
}

}  // namespace vexlor::SessionInterpreter
