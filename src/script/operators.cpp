// The operators of the language, by the types of their operands alone: a character and an integer meet as integers, a
// float with either as floats. Integers and characters wrap.

#include <cmath>
#include <cstring>
#include <functional>

#include "platform/text.h"
#include "script/arrays.h"
#include "script/check.h"
#include "script/code.h"

namespace vexlor::SessionInterpreter {

namespace {

bool IsIntegral(INTTYPEDATA value) {
  return value.Type == TYPE_INTEGER || value.Type == TYPE_CHAR;
}

bool IsNumber(INTTYPEDATA value) {
  return IsIntegral(value) || value.Type == TYPE_FLOAT;
}

int8_t Small(INTTYPEDATA value) {
  return static_cast<int8_t>(value.Char);
}

[[noreturn]] void Refuse(const char* function, char16_t sign, bool doubled = false) {
  const std::u16string name(doubled ? 2 : 1, sign);
  SCRIPT_FAIL(function, u"このタイプの'" + name + u"'演算はサポートされていない。");
}

[[noreturn]] void DivideByZero() {
  throw Exception(FromUnicode(u"0 で除算しようとしている。"));
}

template <class Test>
bool Compare(INTTYPEDATA left, INTTYPEDATA right, const char* function, Test holds) {
  if (left.Type == TYPE_FUNC && right.Type == TYPE_FUNC)
    return holds(static_cast<uint32_t>(left.Func), static_cast<uint32_t>(right.Func));
  if (left.IsInterpreter() && right.IsInterpreter())
    return holds(reinterpret_cast<uintptr_t>(left.Interpreter), reinterpret_cast<uintptr_t>(right.Interpreter));
  if (left.IsString() && right.IsString()) return holds(std::strcmp(left.Text().c_str(), right.Text().c_str()), 0);
  if (IsIntegral(left) && IsIntegral(right)) return holds(left.ToInteger().Integer, right.ToInteger().Integer);
  if (IsNumber(left) && IsNumber(right)) return holds(left.ToFloat().Float, right.ToFloat().Float);
  SCRIPT_FAIL(function, u"この型の論理計算は、サポートされていない。");
}

template <class Test>
bool Combine(INTTYPEDATA left, INTTYPEDATA right, const char* function, Test holds) {
  if ((IsNumber(left) && IsNumber(right)) || (left.IsString() && right.IsString()))
    return holds(left.CheckBoolean(), right.CheckBoolean());
  SCRIPT_FAIL(function, u"この型の論理計算は、サポートされていない。");
}

// Two characters give a character, anything else an integer.
template <class Operation>
INTTYPEDATA Integral(INTTYPEDATA left, INTTYPEDATA right, Operation operation) {
  if (left.Type == TYPE_CHAR && right.Type == TYPE_CHAR)
    return INTTYPEDATA::OfChar(static_cast<char>(operation(Small(left), Small(right))));
  return INTTYPEDATA::OfInteger(operation(left.ToInteger().Integer, right.ToInteger().Integer));
}

template <class Operation>
INTTYPEDATA Arithmetic(INTTYPEDATA left, INTTYPEDATA right, const char* function, char16_t sign, Operation operation) {
  if (IsIntegral(left) && IsIntegral(right)) {
    return Integral(left, right, [&](int32_t a, int32_t b) {
      return static_cast<int32_t>(operation(static_cast<int64_t>(a), static_cast<int64_t>(b)));
    });
  }
  if (!IsNumber(left) || !IsNumber(right)) Refuse(function, sign);
  return INTTYPEDATA::OfFloat(operation(left.ToFloat().Float, right.ToFloat().Float));
}

INTTYPEDATA Join(std::string_view left, std::string_view right) {
  CheckGrowth(left.size() + right.size());
  std::string text;
  text.reserve(left.size() + right.size());
  text.append(left).append(right);
  return INTTYPEDATA(std::move(text));
}

}  // namespace

bool operator<(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator <", std::less());
}

bool operator<=(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator <=", std::less_equal());
}

bool operator==(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator ==", std::equal_to());
}

bool operator>=(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator >=", std::greater_equal());
}

bool operator!=(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator !=", std::not_equal_to());
}

bool operator>(INTTYPEDATA left, INTTYPEDATA right) {
  return Compare(left, right, "operator >", std::greater());
}

bool operator&&(INTTYPEDATA left, INTTYPEDATA right) {
  return Combine(left, right, "operator &&", std::logical_and());
}

bool operator||(INTTYPEDATA left, INTTYPEDATA right) {
  return Combine(left, right, "operator ||", std::logical_or());
}

INTTYPEDATA operator&(INTTYPEDATA left, INTTYPEDATA right) {
  if (!IsIntegral(left) || !IsIntegral(right)) Refuse("operator &", '&');
  return Integral(left, right, std::bit_and());
}

INTTYPEDATA operator^(INTTYPEDATA left, INTTYPEDATA right) {
  if (!IsIntegral(left) || !IsIntegral(right)) Refuse("operator ^", '^');
  return Integral(left, right, std::bit_xor());
}

INTTYPEDATA operator|(INTTYPEDATA left, INTTYPEDATA right) {
  if (!IsIntegral(left) || !IsIntegral(right)) Refuse("operator |", '|');
  return Integral(left, right, std::bit_or());
}

INTTYPEDATA operator<<(INTTYPEDATA left, INTTYPEDATA right) {
  if (right.Type != TYPE_INTEGER || !IsIntegral(left)) Refuse("operator <<", '<', true);
  const uint32_t result = static_cast<uint32_t>(left.ToInteger().Integer) << (right.Integer & 31);
  return left.Type == TYPE_CHAR ? INTTYPEDATA::OfChar(static_cast<char>(result)) : INTTYPEDATA::OfInteger(result);
}

INTTYPEDATA operator>>(INTTYPEDATA left, INTTYPEDATA right) {
  if (right.Type != TYPE_INTEGER || !IsIntegral(left)) Refuse("operator >>", '>', true);
  const int32_t result = left.ToInteger().Integer >> (right.Integer & 31);
  return left.Type == TYPE_CHAR ? INTTYPEDATA::OfChar(static_cast<char>(result)) : INTTYPEDATA::OfInteger(result);
}

INTTYPEDATA operator+(INTTYPEDATA left, INTTYPEDATA right) {
  if (left.IsString() && right.IsString()) return Join(left.Text(), right.Text());
  if (left.Type == TYPE_CHAR && right.IsString()) return Join({&left.Char, 1}, right.Text());
  if (left.IsString() && right.Type == TYPE_CHAR) return Join(left.Text(), {&right.Char, 1});
  return Arithmetic(left, right, "operator +", '+', std::plus());
}

INTTYPEDATA operator-(INTTYPEDATA left, INTTYPEDATA right) {
  return Arithmetic(left, right, "operator -", '-', std::minus());
}

INTTYPEDATA operator*(INTTYPEDATA left, INTTYPEDATA right) {
  return Arithmetic(left, right, "operator *", '*', std::multiplies());
}

INTTYPEDATA operator/(INTTYPEDATA left, INTTYPEDATA right) {
  return Arithmetic(left, right, "operator /", '/', [](auto a, auto b) {
    if (b == 0) DivideByZero();
    return a / b;
  });
}

INTTYPEDATA operator%(INTTYPEDATA left, INTTYPEDATA right) {
  if (left.IsString()) {
    const INTTYPEDATA* const argument = &right;
    return INTTYPEDATA(FormatValues(left.Text(), &argument, 1));
  }
  return Arithmetic(left, right, "operator %", '%', [](auto a, auto b) {
    if (b == 0) DivideByZero();
    if constexpr (std::is_same_v<decltype(a), float>) {
      return std::fmod(a, b);
    } else {
      return a % b;
    }
  });
}

INTTYPEDATA operator-(INTTYPEDATA value) {
  if (value.Type == TYPE_FLOAT) return INTTYPEDATA::OfFloat(-value.Float);
  if (value.Type == TYPE_CHAR) return INTTYPEDATA::OfChar(static_cast<char>(-Small(value)));
  if (value.Type != TYPE_INTEGER) Refuse("SessionInterpreter::operator -", '-');
  return INTTYPEDATA::OfInteger(0 - static_cast<uint32_t>(value.Integer));
}

INTTYPEDATA operator~(INTTYPEDATA value) {
  if (value.Type == TYPE_CHAR) return INTTYPEDATA::OfChar(static_cast<char>(~value.Char));
  if (value.Type != TYPE_INTEGER) Refuse("operator ~", '~');
  return INTTYPEDATA::OfInteger(~value.Integer);
}

INTTYPEDATA Operate(uint8_t opcode, INTTYPEDATA left, INTTYPEDATA right) {
  const auto truth = [](bool value) { return INTTYPEDATA::OfInteger(value); };
  switch (opcode) {
    case OP_EQUAL:
      return truth(left == right);
    case OP_GREATER:
      return truth(left > right);
    case OP_GREATER_EQUAL:
      return truth(left >= right);
    case OP_LESS:
      return truth(left < right);
    case OP_LESS_EQUAL:
      return truth(left <= right);
    case OP_NOT_EQUAL:
      return truth(left != right);
    case OP_AND:
      return truth(left && right);
    case OP_OR:
      return truth(left || right);
    case OP_BIT_AND:
      return left & right;
    case OP_BIT_XOR:
      return left ^ right;
    case OP_BIT_OR:
      return left | right;
    case OP_SHIFT_LEFT:
      return left << right;
    case OP_SHIFT_RIGHT:
      return left >> right;
    case OP_ADD:
      return left + right;
    case OP_SUBTRACT:
      return left - right;
    case OP_MULTIPLY:
      return left * right;
    case OP_DIVIDE:
      return left / right;
  }
  return left % right;
}

}  // namespace vexlor::SessionInterpreter
