#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "script/operand.h"

// The program of a unit as the compiler writes it. The machine translates it once, when it first runs, into a form
// that runs faster (machine.cpp); any later change here makes it translate again.
namespace vexlor::SessionInterpreter {

class LinkedCode;

// Names for the instructions that come in one form only. Variables are reached in three ways: directly (the operand
// is the variable), in a slot of the frame, or by their index in the current object. Families of three members are
// named D, S and I for it.
enum Opcode : uint8_t {
  OP_NOTHING = 1,
  OP_USES_LOCAL = 2,  // the operand's unit stands in the uses list of the local session
  OP_USES_GLOBAL = 3,
  OP_LINE = 4,
  OP_ENTER_OBJECT = 5,  // pops an object and makes it the current one
  OP_ENTER_SELF = 6,
  OP_LEAVE_OBJECTS = 7,
  OP_PUSH = 8,  // an immediate value, or the value of a variable
  OP_ASSIGN_POP_D = 9,
  OP_REVERSE = 10,
  OP_ASSIGN_D = 11,
  OP_PUSH_AX = 12,
  OP_POP_AX = 13,
  OP_EMPTY_AX = 14,  // only when it holds an object
  OP_COPY_AX = 15,
  OP_SLOT_FROM_AX = 16,
  OP_AX_FROM_SLOT = 17,
  OP_SLOT_TYPE = 18,
  OP_SLOT_INSTANCE = 19,
  OP_SLOT_ARRAY = 20,
  OP_ASSIGN_S = 21,
  OP_PUSH_S = 22,
  OP_ASSIGN_POP_S = 23,
  OP_POP = 24,
  OP_ELEMENT_D = 25,
  OP_SET_ELEMENT_POP_D = 26,
  OP_SET_ELEMENT_D = 27,
  OP_ELEMENT_S = 28,
  OP_SET_ELEMENT_POP_S = 29,
  OP_SET_ELEMENT_S = 30,
  OP_COUNT_D = 31,
  OP_SET_COUNT_D = 32,
  OP_COUNT_S = 33,
  OP_SET_COUNT_S = 34,
  OP_REFERENCE_D = 35,
  OP_REFERENCE_S = 36,
  OP_ELEMENT_I = 37,
  OP_SET_ELEMENT_POP_I = 38,
  OP_SET_ELEMENT_I = 39,
  OP_INC_ELEMENT_I = 40,
  OP_DEC_ELEMENT_I = 41,
  OP_INSERT_I = 42,
  OP_ERASE_I = 43,
  OP_APPEND_I = 44,
  OP_TAKE_LAST_I = 45,
  OP_CAT_I = 46,
  OP_PUSH_I = 47,
  OP_REFERENCE_I = 48,
  OP_ASSIGN_I = 49,
  OP_INC_I = 50,
  OP_DEC_I = 51,
  OP_COUNT_I = 52,
  OP_SET_COUNT_I = 53,
  OP_ELEMENT_IS_NIL_D = 54,
  OP_ELEMENT_IS_NIL_S = 55,
  OP_NIL_ELEMENT_D = 56,
  OP_NIL_ELEMENT_S = 57,
  OP_IS_NIL_I = 58,
  OP_ELEMENT_IS_NIL_I = 59,
  OP_NIL_I = 60,
  OP_NIL_ELEMENT_I = 61,
  OP_INSERT_D = 62,
  OP_ERASE_D = 63,
  OP_APPEND_D = 64,
  OP_TAKE_LAST_D = 65,
  OP_CAT_D = 66,
  OP_INSERT_S = 67,
  OP_ERASE_S = 68,
  OP_APPEND_S = 69,
  OP_TAKE_LAST_S = 70,
  OP_CAT_S = 71,
  OP_SLICE_CAT_D = 72,
  OP_SLICE_MOVE_D = 73,
  OP_SLICE_CAT_I = 74,
  OP_SLICE_MOVE_I = 75,
  OP_SLICE_CAT_S = 76,
  OP_SLICE_MOVE_S = 77,
  OP_ADD_REFERENCE = 78,
  OP_RELEASE_REFERENCE = 79,
  OP_AUTOS = 80,
  OP_ENTER_FRAME = 81,
  OP_LEAVE_FRAME = 82,
  OP_INC_AX = 83,
  OP_DEC_AX = 84,
  OP_INC_D = 85,
  OP_DEC_D = 86,
  OP_INC_S = 87,
  OP_DEC_S = 88,
  OP_INC_ELEMENT_D = 89,
  OP_DEC_ELEMENT_D = 90,
  OP_INC_ELEMENT_S = 91,
  OP_DEC_ELEMENT_S = 92,
  OP_JUMP = 93,
  OP_JUMP_FALSE = 94,
  OP_JUMP_TRUE = 95,
  OP_END_MARK = 96,  // for the compiler: place a label, write nothing
  OP_EQUAL = 97,
  OP_GREATER = 98,
  OP_GREATER_EQUAL = 99,
  OP_LESS = 100,
  OP_LESS_EQUAL = 101,
  OP_NOT_EQUAL = 102,
  OP_AND = 103,
  OP_OR = 104,
  OP_NOT = 105,
  OP_TRUTH = 106,
  OP_BIT_AND = 107,
  OP_BIT_XOR = 108,
  OP_BIT_OR = 109,
  OP_SHIFT_LEFT = 110,
  OP_SHIFT_RIGHT = 111,
  OP_APPEND_TEXT = 112,
  OP_APPEND_TEXT_ELEMENT = 113,
  OP_ADD = 114,
  OP_SUBTRACT = 115,
  OP_MULTIPLY = 116,
  OP_DIVIDE = 117,
  OP_REMAINDER = 118,
  OP_FORMAT = 119,
  OP_NEGATE = 120,
  OP_COMPLEMENT = 121,
  OP_DUPLICATE = 122,
  OP_IS = 123,
  OP_FUNCTION_ID = 124,
  OP_TO_INTEGER = 125,
  OP_TO_STRING = 126,
  OP_TO_FLOAT = 127,
  OP_TO_CHAR = 128,
  OP_CAST = 129,
  OP_CALL_NATIVE = 130,
  OP_CALL = 131,
  OP_CALL_HERE = 132,
  OP_CALL_VALUE = 133,
  OP_CALL_VALUE_HERE = 134,
  OP_RETURN = 135,
  OP_EXIT = 136,
  OP_EXIT_WITH = 137,
  OP_ASSERT = 138,
  OP_HALT = 139,
};

// What instructions do with a variable.
enum class Do : uint8_t {
  None,
  Push,
  IsNil,
  Nil,
  Assign,
  AssignPop,
  Reference,
  Element,
  SetElementPop,
  SetElement,
  Count,
  SetCount,
  Inc,
  Dec,
  IncElement,
  DecElement,
  Insert,
  Erase,
  Append,
  TakeLast,
  Cat,
  SliceCat,
  SliceMove,
  ElementIsNil,
  NilElement,
};

// Each has an instruction for every way to reach the variable, or 0.
struct Forms {
  Do work;
  uint8_t direct, slot, instance;
};
constexpr Forms kForms[] = {
    {Do::None, 0, 0, 0},
    {Do::Push, OP_PUSH, OP_PUSH_S, OP_PUSH_I},
    {Do::IsNil, 0, 0, OP_IS_NIL_I},
    {Do::Nil, 0, 0, OP_NIL_I},
    {Do::Assign, OP_ASSIGN_D, OP_ASSIGN_S, OP_ASSIGN_I},
    {Do::AssignPop, 0, OP_ASSIGN_POP_S, 0},
    {Do::Reference, OP_REFERENCE_D, OP_REFERENCE_S, OP_REFERENCE_I},
    {Do::Element, OP_ELEMENT_D, OP_ELEMENT_S, OP_ELEMENT_I},
    {Do::SetElementPop, OP_SET_ELEMENT_POP_D, OP_SET_ELEMENT_POP_S, OP_SET_ELEMENT_POP_I},
    {Do::SetElement, OP_SET_ELEMENT_D, OP_SET_ELEMENT_S, OP_SET_ELEMENT_I},
    {Do::Count, OP_COUNT_D, OP_COUNT_S, OP_COUNT_I},
    {Do::SetCount, OP_SET_COUNT_D, OP_SET_COUNT_S, OP_SET_COUNT_I},
    {Do::Inc, OP_INC_D, OP_INC_S, OP_INC_I},
    {Do::Dec, OP_DEC_D, OP_DEC_S, OP_DEC_I},
    {Do::IncElement, OP_INC_ELEMENT_D, OP_INC_ELEMENT_S, OP_INC_ELEMENT_I},
    {Do::DecElement, OP_DEC_ELEMENT_D, OP_DEC_ELEMENT_S, OP_DEC_ELEMENT_I},
    {Do::Insert, OP_INSERT_D, OP_INSERT_S, OP_INSERT_I},
    {Do::Erase, OP_ERASE_D, OP_ERASE_S, OP_ERASE_I},
    {Do::Append, OP_APPEND_D, OP_APPEND_S, OP_APPEND_I},
    {Do::TakeLast, OP_TAKE_LAST_D, OP_TAKE_LAST_S, OP_TAKE_LAST_I},
    {Do::Cat, OP_CAT_D, OP_CAT_S, OP_CAT_I},
    {Do::SliceCat, OP_SLICE_CAT_D, OP_SLICE_CAT_S, OP_SLICE_CAT_I},
    {Do::SliceMove, OP_SLICE_MOVE_D, OP_SLICE_MOVE_S, OP_SLICE_MOVE_I},
    {Do::ElementIsNil, OP_ELEMENT_IS_NIL_D, OP_ELEMENT_IS_NIL_S, OP_ELEMENT_IS_NIL_I},
    {Do::NilElement, OP_NIL_ELEMENT_D, OP_NIL_ELEMENT_S, OP_NIL_ELEMENT_I},
};
constexpr const Forms& FormsOf(Do work) {
  return kForms[static_cast<int>(work)];
}

bool HasOperand(uint8_t opcode);
// What a binary operator makes of two values.
INTTYPEDATA Operate(uint8_t opcode, INTTYPEDATA left, INTTYPEDATA right);

struct Instruction {
  uint8_t opcode;
  int32_t line;
  Operand operand;
};

// A position is the index of an instruction. The buffer holds the objects in its operands.
class INTOPCODES {
 public:
  INTOPCODES();
  ~INTOPCODES();

  uint32_t size() const { return static_cast<uint32_t>(code_.size()); }
  const Instruction& operator[](uint32_t position) const { return code_[position]; }

  // Opcode 0 writes nothing. An operand is dropped for instructions that have none.
  void Emit(uint8_t opcode, const Operand& operand, int32_t line);
  void SetOperand(uint32_t position, const Operand& operand);
  void SetOpcode(uint32_t position, uint8_t opcode);
  // Cuts code off the end.
  void Resize(uint32_t size);
  // No growth from here on.
  void Compact();
  void Clear();

  // The last instruction written, 0 after Resize.
  uint8_t lastOpcode = 0;

  // What the machine made of this code; null after a change.
  std::shared_ptr<LinkedCode> linked;
  // Runs may be inside it, so it is kept until the last one has ended.
  void RetireLinked();

 private:
  std::vector<Instruction> code_;
  bool compacted_ = false;
};

}  // namespace vexlor::SessionInterpreter
