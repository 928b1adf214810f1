#include "script/value.h"

#include <locale.h>

#include <charconv>
#include <cmath>

#include "script/arrays.h"
#include "script/check.h"
#include "script/unit.h"
#include "script/variable.h"

namespace vexlor::SessionInterpreter {

void ReleaseOwned(INTTYPEDATA cell) {
  switch (cell.Type) {
    case TYPE_AUTOSTRING:
      if (cell.String) cell.String->Drop();
      break;
    case TYPE_VARIABLE:
      if (cell.Variable) cell.Variable->Drop();
      break;
    case TYPE_AUTOINTERPRETER:
      if (cell.Interpreter) cell.Interpreter->Release();
      break;
    case TYPE_INTEGERARRAY:
      delete cell.Integers;
      break;
    case TYPE_FLOATARRAY:
      delete cell.Floats;
      break;
    case TYPE_STRINGARRAY:
      delete cell.Strings;
      break;
    case TYPE_FUNCARRAY:
      delete cell.Funcs;
      break;
    case TYPE_INTERPRETERARRAY:
      delete cell.Interpreters;
      break;
  }
}

void RetainCell(INTTYPEDATA cell) {
  if (cell.Type == TYPE_AUTOSTRING && cell.String) cell.String->Hold();
  if (cell.Type == TYPE_VARIABLE && cell.Variable) cell.Variable->Hold();
  if (cell.Type == TYPE_AUTOINTERPRETER && cell.Interpreter) cell.Interpreter->AddRef();
}

const std::string& INTTYPEDATA::Text() const {
  static const std::string empty;
  return String ? String->text : empty;
}

// Numbers in texts follow C: 0x1F, 0b101, 017. What follows the last digit is ignored.
static int32_t ParseInteger(const std::string& text) {
  const char* at = text.c_str();
  const auto skipBlanks = [&] {
    while ((*at > 0 && *at <= ' ') || *at == 0x7F) ++at;
  };
  skipBlanks();
  const bool minus = *at == '-';
  if (*at == '-' || *at == '+') ++at;
  skipBlanks();
  uint32_t base = 10;
  if (*at == '0') {
    ++at;
    const char kind = *at | 0x20;
    base = kind == 'x' ? 16 : kind == 'b' ? 2 : 8;
    if (base != 8) ++at;
  }
  uint32_t value = 0;
  for (;; ++at) {
    const char letter = *at | 0x20;
    uint32_t digit = 99;
    if (*at >= '0' && *at <= '9') digit = *at - '0';
    if (letter >= 'a' && letter <= 'f') digit = letter - 'a' + 10;
    if (digit >= base) break;
    value = value * base + digit;
  }
  return minus ? 0 - value : value;
}

// The low 32 bits of the 64-bit integer, 0 for what is beyond that.
static int32_t Truncate(float value) {
  return std::fabs(value) < 0x1p63f ? static_cast<int32_t>(static_cast<int64_t>(value)) : 0;
}

INTTYPEDATA INTTYPEDATA::ToInteger() const {
  switch (Type) {
    case TYPE_INTEGER:
      return *this;
    case TYPE_FLOAT:
      return OfInteger(Truncate(Float));
    case TYPE_CHAR:
      return OfInteger(static_cast<int8_t>(Char));
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return OfInteger(ParseInteger(Text()));
  }
  SCRIPT_FAIL("INTTYPEDATA::ToInteger", u"整数に変更できない。");
}

INTTYPEDATA INTTYPEDATA::ToFloat() const {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  switch (Type) {
    case TYPE_INTEGER:
      return OfFloat(static_cast<float>(Integer));
    case TYPE_FLOAT:
      return *this;
    case TYPE_CHAR:
      return OfFloat(static_cast<int8_t>(Char));
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return OfFloat(static_cast<float>(strtod_l(Text().c_str(), nullptr, plain)));
  }
  return OfFloat(0);
}

INTTYPEDATA INTTYPEDATA::ToChar() const {
  switch (Type) {
    case TYPE_INTEGER:
      return OfChar(static_cast<char>(Integer));
    case TYPE_FLOAT:
      return OfChar(static_cast<char>(Truncate(Float)));
    case TYPE_CHAR:
      return *this;
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return OfChar(Text().c_str()[0]);
  }
  return OfChar(0);
}

INTTYPEDATA INTTYPEDATA::ToString() const {
  char digits[64];
  switch (Type) {
    case TYPE_INTEGER:
      return INTTYPEDATA(std::string(digits, std::to_chars(digits, std::end(digits), Integer).ptr));
    case TYPE_FLOAT: {
      const double value = Float;
      const auto end = std::to_chars(digits, std::end(digits), value, std::chars_format::general, 6).ptr;
      return INTTYPEDATA(std::string(digits, end));
    }
    case TYPE_CHAR:
      return INTTYPEDATA(std::string(1, Char));
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return *this;
  }
  SCRIPT_FAIL("INTTYPEDATA::ToString", u"文字列に変更できない。");
}

bool INTTYPEDATA::CheckBoolean() const {
  switch (Type) {
    case TYPE_INTEGER:
      return Integer != 0;
    case TYPE_FLOAT:
      return Float != 0;
    case TYPE_CHAR:
      return Char != 0;
    case TYPE_FUNC:
      return Func != 0;
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      return !Text().empty();
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      return Interpreter != nullptr;
  }
  SCRIPT_FAIL("INTTYPEDATA::CheckBoolean", u"Boolean に変更できない。");
}

}  // namespace vexlor::SessionInterpreter
