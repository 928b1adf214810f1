#include <bit>

#include "script/check.h"
#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Literals, and the values that are worked out while the unit compiles: of constants, of variables outside every
// block, of template arguments.
namespace vexlor::SessionInterpreter {
namespace {

// One holder of what a value owns.
class Cell {
 public:
  explicit Cell(INTTYPEDATA value) : value_(value) {}
  Cell(Cell&& other) noexcept : value_(std::exchange(other.value_, INTTYPEDATA())) {}
  Cell& operator=(Cell&& other) noexcept {
    std::swap(value_, other.value_);
    return *this;
  }
  ~Cell() { ReleaseCell(value_); }
  const INTTYPEDATA& operator*() const { return value_; }
  // A conversion may give back the text that it was given.
  Cell Converted(INTTYPEDATA result) const {
    if (result.Type == TYPE_AUTOSTRING && value_.Type == TYPE_AUTOSTRING && result.String == value_.String)
      RetainCell(result);
    return Cell(result);
  }

 private:
  INTTYPEDATA value_;
};

bool IsBinary(uint8_t opcode) {
  return (opcode >= OP_EQUAL && opcode <= OP_NOT_EQUAL) || (opcode >= OP_BIT_AND && opcode <= OP_SHIFT_RIGHT) ||
         (opcode >= OP_ADD && opcode <= OP_REMAINDER);
}

bool IsWhole(uint8_t type) {
  return type == TYPE_INTEGER || type == TYPE_CHAR;
}

}  // namespace

Expression* ExpressionCompiler::Constant(const Operand& value) {
  TYPEINFO type{value.Type};
  if (value.Type == TYPE_FUNC) type.subtype = value.Func ? value.Func->id : -1;
  Expression* constant = Value(Op(OP_PUSH, value), type);
  constant->constant = true;
  return constant;
}

Expression* ExpressionCompiler::IntegerLiteral(int value) {
  return Constant(value);
}

Expression* ExpressionCompiler::FloatLiteral(float value) {
  return Constant(ToOperand(INTTYPEDATA::OfFloat(value)));
}

Expression* ExpressionCompiler::CharacterLiteral(char value) {
  return Constant(ToOperand(INTTYPEDATA::OfChar(value)));
}

// Texts aren't joined while compiling: a program may hold very many of them.
Expression* ExpressionCompiler::StringLiteral(ScriptString* value) {
  return Value(Op(OP_PUSH, value), {TYPE_STRING});
}

Operand ExpressionCompiler::ToOperand(INTTYPEDATA value) {
  if (value.IsString()) return unit_.MakePoolString(value.Text());
  if (value.IsInterpreter()) return value.Interpreter;
  if (value.Type == TYPE_FUNC) return layer_.GetFuncById(value.Func - 1);
  Operand operand;
  operand.Type = value.Type;
  operand.Bits = value.Bits;
  return operand;
}

INTTYPEDATA ExpressionCompiler::ToValue(const Operand& operand) {
  if (operand.Type == TYPE_FUNC) return INTTYPEDATA::OfFunc(operand.Func ? operand.Func->id + 1 : 0);
  INTTYPEDATA value;
  value.Type = operand.Type;
  value.Bits = operand.Bits;
  return value;
}

// An `always` evaluated value, or one outside every block, must be known now; in a block it is compiled as code.
void ExpressionCompiler::BeginEvaluation(bool always) {
  evaluations_.push_back({evaluating_, errors_});
  if (always || unit_.YYGetAutoScopeLevel() == 0) evaluating_ = true;
}

Expression* ExpressionCompiler::Evaluate(Expression* expression) {
  bool now = evaluating_;
  Evaluation evaluation = evaluations_.back();
  evaluations_.pop_back();
  evaluating_ = evaluation.outer;
  if (!now || expression->type.type == TYPE_NONE) return expression;
  Operand result;
  if (errors_ != evaluation.errors || expression->type.type == TYPE_FAILED || !Run(expression->code, result))
    return Empty();
  return Constant(result);
}

// Runs code that works on nothing but values.
bool ExpressionCompiler::Run(const CodeList& code, Operand& result) try {
  std::vector<Cell> stack;
  auto pop = [&] {
    Cell top = std::move(stack.back());
    stack.pop_back();
    return top;
  };
  for (const TParseNode* node = code.first; node; node = node->next) {
    uint8_t opcode = node->kind;
    if (opcode == OP_HALT) {
      return false;
    } else if (opcode == OP_PUSH) {
      stack.emplace_back(ToValue(node->value));
    } else if (IsBinary(opcode)) {
      Cell right = pop(), left = pop();
      stack.emplace_back(Operate(opcode, *left, *right));
    } else if (opcode == OP_JUMP || opcode == OP_JUMP_FALSE || opcode == OP_JUMP_TRUE) {
      if (opcode != OP_JUMP && (*pop()).CheckBoolean() != (opcode == OP_JUMP_TRUE)) continue;
      TPoolLabel* label = node->value.Label;
      while (node->next && !(node->kind == OP_END_MARK && node->value.Label == label)) node = node->next;
    } else if (opcode == OP_FORMAT) {
      size_t count = node->value.Integer;
      std::vector<const INTTYPEDATA*> arguments;
      for (size_t i = stack.size() - count; i < stack.size(); ++i) arguments.push_back(&*stack[i]);
      std::string text = FormatValues((*stack[stack.size() - count - 1]).Text(), arguments.data(), node->value.Integer);
      stack.erase(stack.end() - count - 1, stack.end());
      stack.emplace_back(INTTYPEDATA(std::move(text)));
    } else if (opcode != OP_END_MARK && opcode != 0) {
      Cell value = pop();
      switch (opcode) {
        case OP_NOT:
          stack.emplace_back(INTTYPEDATA::OfInteger(!(*value).CheckBoolean()));
          break;
        case OP_TRUTH:
          stack.emplace_back(INTTYPEDATA::OfInteger((*value).CheckBoolean()));
          break;
        case OP_NEGATE:
          stack.emplace_back(-*value);
          break;
        case OP_COMPLEMENT:
          stack.emplace_back(~*value);
          break;
        case OP_FUNCTION_ID:
          stack.emplace_back(INTTYPEDATA::OfInteger((*value).Func));
          break;
        case OP_TO_INTEGER:
          stack.push_back(value.Converted((*value).ToInteger()));
          break;
        case OP_TO_FLOAT:
          stack.push_back(value.Converted((*value).ToFloat()));
          break;
        case OP_TO_CHAR:
          stack.push_back(value.Converted((*value).ToChar()));
          break;
        case OP_TO_STRING:
          stack.push_back(value.Converted((*value).ToString()));
          break;
        case OP_IS: {
          int subtype = (*value).Type == TYPE_FUNC ? (*value).Func - 1 : -1;
          FUNCPARAMTYPE type = CodeOfType((*value).IsString() ? TYPE_STRING : (*value).Type, subtype);
          stack.emplace_back(INTTYPEDATA::OfInteger(static_cast<int32_t>(type) == node->value.Integer));
          break;
        }
        default:
          Error(u"演算の型情報が不明。");
          return false;
      }
    }
  }
  result = ToOperand(*pop());
  return true;
} catch (const Exception& exception) {
  Error(ReasonOf(exception));
  return false;
}

// An operator on two values: calculated now when both are constant, else with cheaper instructions where the right
// one is a power of two.
Expression* ExpressionCompiler::Binary(uint8_t opcode, Expression* left, Expression* right, const TYPEINFO& type) {
  if (left->constant && right->constant) {
    Operand result;
    if (Run(Join({Copy(left->code), Copy(right->code), Op(opcode)}), result)) return Constant(result);
  } else if (IsWhole(type.type)) {
    Expression* constant = right;
    Expression* value = left;
    if (opcode == OP_MULTIPLY && left->constant) std::swap(constant, value);
    if (constant->constant && IsWhole(constant->type.type) && value->type.type == type.type) {
      int number = ToValue(constant->code.first->value).ToInteger().Integer;
      uint32_t size = number < 0 ? 0u - number : number;
      int shift = std::countr_zero(size);
      if (std::has_single_bit(size) && (opcode == OP_MULTIPLY || opcode == OP_DIVIDE)) {
        CodeList code = number < 0 ? Join({value->code, Op(OP_NEGATE)}) : value->code;
        return Value(Join({code, Op(OP_PUSH, shift), Op(opcode == OP_MULTIPLY ? OP_SHIFT_LEFT : OP_SHIFT_RIGHT)}),
                     type);
      }
      if (std::has_single_bit(size) && opcode == OP_REMAINDER && number > 0) {
        Operand mask = number - 1;
        mask.Type = type.type;  // a character with an integer would give an integer
        return Value(Join({value->code, Op(OP_PUSH, mask), Op(OP_BIT_AND)}), type);
      }
    }
  } else if (opcode == OP_REMAINDER && left->type.type == TYPE_STRING) {
    // "s % a % b" formats once, with both.
    if (left->formatted) left->code.last->kind = 0;
    int arguments = left->formatted + 1;
    Expression* text = Value(Join({left->code, right->code, Op(OP_FORMAT, arguments)}), {TYPE_STRING});
    text->formatted = arguments;
    return text;
  }
  return Value(Join({left->code, right->code, Op(opcode)}), type);
}

Expression* ExpressionCompiler::Unary(uint8_t opcode, Expression* value, const TYPEINFO& type) {
  Operand result;
  if (value->constant && Run(Join({Copy(value->code), Op(opcode)}), result)) return Constant(result);
  return Value(Join({value->code, Op(opcode)}), type);
}

}  // namespace vexlor::SessionInterpreter
