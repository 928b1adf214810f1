#include "script/code.h"

#include "platform/text.h"
#include "script/check.h"
#include "script/symbols.h"

namespace vexlor::SessionInterpreter {

void Operand::Hold() const {
  if (!Object) return;
  switch (Type) {
    case TYPE_STRING:
      return String->Hold();
    case TYPE_LABEL:
      return Label->Hold();
    case TYPE_VARIABLE:
      return Variable->Hold();
    case TYPE_DLLFUNC:
      return DllFunc->Hold();
    case TYPE_FUNC:
      return Func->Hold();
  }
}

void Operand::Drop() const {
  if (!Object) return;
  switch (Type) {
    case TYPE_STRING:
      return String->Drop();
    case TYPE_LABEL:
      return Label->Drop();
    case TYPE_VARIABLE:
      return Variable->Drop();
    case TYPE_DLLFUNC:
      return DllFunc->Drop();
    case TYPE_FUNC:
      return Func->Drop();
  }
}

bool HasOperand(uint8_t opcode) {
  switch (opcode) {
    case OP_ENTER_SELF:
    case OP_PUSH_AX:
    case OP_POP_AX:
    case OP_EMPTY_AX:
    case OP_COPY_AX:
    case OP_ADD_REFERENCE:
    case OP_RELEASE_REFERENCE:
    case OP_ENTER_FRAME:
    case OP_LEAVE_FRAME:
    case OP_INC_AX:
    case OP_DEC_AX:
      return false;
    case OP_FORMAT:
    case OP_IS:
      return true;
  }
  return opcode < OP_EQUAL || (opcode >= OP_CAST && opcode <= OP_CALL_HERE);
}

INTOPCODES::INTOPCODES() = default;

INTOPCODES::~INTOPCODES() {
  Clear();
}

void INTOPCODES::Clear() {
  Resize(0);
  compacted_ = false;
}

void INTOPCODES::Emit(uint8_t opcode, const Operand& operand, int32_t line) {
  if (opcode == 0) return;
  if (compacted_)
    throw Exception(FromUnicode(u"INTOPCODES::GrowUpCheck(): Compact()を呼び出した後はサイズ変更できない。"));
  Instruction instruction{opcode, line, HasOperand(opcode) ? operand : Operand()};
  code_.push_back(instruction);
  instruction.operand.Hold();
  lastOpcode = opcode;
  RetireLinked();
}

void INTOPCODES::SetOperand(uint32_t position, const Operand& operand) {
  const HeldOperand old(code_[position].operand);
  old->Drop();
  code_[position].operand = operand;
  operand.Hold();
  RetireLinked();
}

void INTOPCODES::SetOpcode(uint32_t position, uint8_t opcode) {
  code_[position].opcode = opcode;
  RetireLinked();
}

void INTOPCODES::Resize(uint32_t size) {
  if (size > code_.size())
    throw Exception(FromUnicode(u"INTOPCODES::Resize(): 現在のコードサイズよりも大きいサイズへは指定できない。"));
  while (code_.size() > size) {
    const Operand operand = code_.back().operand;
    code_.pop_back();
    operand.Drop();
  }
  lastOpcode = 0;
  RetireLinked();
}

void INTOPCODES::Compact() {
  code_.shrink_to_fit();
  compacted_ = true;
}

}  // namespace vexlor::SessionInterpreter
