// A library for scripts: 64-bit integers and doubles, which the language itself doesn't have. A script holds such a
// number in two integers, the low half first, and imports the functions from "_num64ops.dll".

#include <dlfcn.h>

#include <bit>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <string>

#include "plugins/vexlor_plugin.h"

namespace {

// The low half goes through uint32_t first, since widening a negative int32_t would fill the high
// half with ones. Low -1 with high 0 gives 4294967295, and low -1 with high -1 gives -1.
int64_t Whole(int32_t low, int32_t high) {
  return static_cast<int64_t>(static_cast<uint64_t>(static_cast<uint32_t>(high)) << 32 | static_cast<uint32_t>(low));
}

// Takes over the bits unchanged, with no conversion of the value: low 0 and high 0x3FF00000 give
// 1.0.
double Real(int32_t low, int32_t high) {
  return std::bit_cast<double>(Whole(low, high));
}

// The reverse of Whole: -2 is stored as low -2 and high -1, because the shift carries the sign
// down.
void Put(int64_t number, int32_t* low, int32_t* high) {
  *low = static_cast<int32_t>(number);
  *high = static_cast<int32_t>(number >> 32);
}

// The type of the argument alone decides between the two forms of Put. A plain int would fit both
// equally well and not compile, which is why callers write int64_t{0} or int64_t{number}.
void Put(double number, int32_t* low, int32_t* high) {
  Put(std::bit_cast<int64_t>(number), low, high);
}

// Whatever doesn't fit becomes the smallest number, as the processor has it.
template <class Integer>
Integer Truncate(double number) {
  // This is 2^31 or 2^63, which a double holds exactly. The largest int64_t isn't such a number
  // and would be rounded up to 2^63, so the test is "below end" and not "up to the maximum".
  constexpr double end = -static_cast<double>(std::numeric_limits<Integer>::min());
  const double whole = std::trunc(number);
  // NaN fails both comparisons and so gives the smallest number too. For int32_t, 2147483647.9 is
  // cut to 2147483647 and fits, while 2147483648.0 gives -2147483648.
  return whole >= -end && whole < end ? static_cast<Integer>(whole) : std::numeric_limits<Integer>::min();
}

// One conversion of a format text.
struct Conversion {
  std::string start;   // "%" with flags, width and precision
  std::string length;  // of the number: "I64", "ll", "h" ...
  char kind = 0;       // 0 when it is incomplete
  size_t size = 0;     // of all of it

  // The text must begin with "%", which is stepped over unread. "%-08I64d, x" gives start "%-08",
  // length "I64", kind 'd' and size 8.
  explicit Conversion(std::string_view text) {
    size_t at = 1;
    // Moves on over the wanted characters and returns them. strchr also finds the zero that ends
    // its string, so a zero character in the text needs the test of its own to stop the loop.
    const auto take = [&](const char* wanted) {
      const size_t from = at;
      while (at < text.size() && std::strchr(wanted, text[at]) && text[at]) ++at;
      return text.substr(from, at - from);
    };
    take("-+ #0");
    // More than four digits of width or precision leave the conversion incomplete, which bounds
    // how much text Print can be made to produce. A "*" isn't taken here; it ends up as the kind,
    // which no Format accepts, so snprintf never looks for a second argument.
    const bool sane =
        take("0123456789").size() <= 4 && (text.substr(at, 1) != "." || (++at, take("0123456789").size() <= 4));
    start = text.substr(0, at);
    // The longer lengths have to come before those they begin with: were "l" tried before "ll",
    // "%lld" would be read as length "l" and kind 'l'.
    for (const char* known : {"I64", "I32", "ll", "hh", "l", "h", "L", "q", "j", "z", "t"})
      if (length.empty() && text.substr(at).starts_with(known)) length = known;
    at += length.size();
    // Without a kind the size still covers what has been read, so Apply gets past an incomplete
    // conversion.
    if (at < text.size() && sane) kind = text[at++];
    size = at;
  }
};

// The first call only counts, the second writes. The added 1 is for the closing zero, which lands
// on the string's own. The format must hold a single conversion, of the type of the argument.
template <class... Number>
std::string Print(const std::string& format, Number... number) {
  std::string text(static_cast<size_t>(std::snprintf(nullptr, 0, format.c_str(), number...)), '\0');
  std::snprintf(text.data(), text.size() + 1, format.c_str(), number...);
  return text;
}

// Conversions for other things than the number stay as they stand.
std::string Format(const Conversion& conversion, std::string_view text, int64_t number) {
  // The length is dropped here, so "%lc" prints like "%c".
  if (conversion.kind == 'c') return Print(conversion.start + 'c', static_cast<int>(number));
  if (!conversion.kind || !std::strchr("diuoxX", conversion.kind)) return std::string(text);
  int64_t part = number;
  const bool isSigned = conversion.kind == 'd' || conversion.kind == 'i';
  // Cuts to the narrow type and widens again, by sign or by zeros, so that the one "ll" conversion
  // at the end suits each length. For 4294967295, "%d" prints -1 and "%u" prints 4294967295; for
  // -1, "%hu" prints 65535.
  const auto cut = [&](auto narrow) {
    using Signed = decltype(narrow);
    part = isSigned ? int64_t{static_cast<Signed>(number)}
                    : static_cast<int64_t>(static_cast<std::make_unsigned_t<Signed>>(number));
  };
  // A narrower conversion takes the low part.
  if (conversion.length == "hh") cut(int8_t{});
  if (conversion.length == "h") cut(int16_t{});
  // No length and "l" both mean 32 bits here, though a long is wider on 64-bit Linux. "I64", "ll"
  // and the remaining lengths keep the whole number.
  if (conversion.length.empty() || conversion.length == "l" || conversion.length == "I32") cut(int32_t{});
  return Print(conversion.start + "ll" + conversion.kind, static_cast<long long>(part));
}

// The length is left out of the printed format: with "%Lf" snprintf would expect a long double,
// but it is given a double.
std::string Format(const Conversion& conversion, std::string_view text, double number) {
  if (!conversion.kind || !std::strchr("eEfFgGaA", conversion.kind)) return std::string(text);
  return Print(conversion.start + conversion.kind, number);
}

// Puts the number in place of the first conversion. What follows is left for the next use of the operator, from the
// next conversion on.
template <class Number>
std::string Apply(std::string_view format, Number number) {
  std::string text;
  bool done = false;
  for (size_t at = 0; at < format.size();) {
    if (format[at] != '%') {
      text += format[at++];
    } else if (format.substr(at, 2) == "%%") {
      text += '%';
      at += 2;
    } else if (done) {
      // "%%" in the rest must stay double, as the next use will read it again. "%d of %d: 5%%"
      // with 3 gives "3 of %d: 5%%", and that with 7 gives "3 of 7: 5%".
      return text.append(format.substr(at));
    } else {
      const Conversion conversion(format.substr(at));
      text += Format(conversion, format.substr(at, conversion.size), number);
      at += conversion.size;
      // A conversion left as it stands counts as well: "%s %d" comes back unchanged.
      done = true;
    }
  }
  return text;
}

// Ten digits and 26 letters make 36, the length of the digit string in _i64_itos and the highest
// radix strtoll takes.
bool IsRadix(int radix) {
  return radix >= 2 && radix <= 36;
}

// The script passes the format first, then the low and the high half. The function given, Whole or
// Real, settles the type of the number and with it which Format is used.
template <class Number>
void FormatForScript(VXCall* call, Number (*number)(int32_t low, int32_t high)) {
  if (!_INTERFACE_GetStackAsStr || !_INTERFACE_GetStackAsInt || !_INTERFACE_SetResultAsStr) return;
  const int32_t low = _INTERFACE_GetStackAsInt(call, 1), high = _INTERFACE_GetStackAsInt(call, 2);
  _INTERFACE_SetResultAsStr(call, Apply(_INTERFACE_GetStackAsStr(call, 0), number(low, high)).c_str());
}

}  // namespace

#pragma GCC visibility push(default)
extern "C" {

// Tells which of the functions for scripts the editor lacks.
void _CALLBACK_EntryPoint(void* editorModule, void*) {
  constexpr char isMissing[] = " \202\252\221\266\215\335\202\265\202\310\202\242\201I\r\n";  // " が存在しない！"
  std::string missing;
  for (const char* name :
       {"GetCurrentScript", "GetScriptCount",    "GetScripts",    "GetScriptFileName", "GetScriptUnitName",
        "ExecuteScript",    "ScriptLabelExists", "GetStackVar",   "SetResultAsChr",    "SetResultAsInt",
        "SetResultAsFlt",   "SetResultAsStr",    "GetStackAsChr", "GetStackAsInt",     "GetStackAsFlt",
        "GetStackAsStr",    "GetAsChrVar",       "SetAsChrVar",   "GetAsIntVar",       "SetAsIntVar",
        "GetAsFltVar",      "SetAsFltVar",       "GetAsStrVar",   "SetAsStrVar",       "GetAsChrArray",
        "SetAsChrArray",    "GetAsIntArray",     "SetAsIntArray", "GetAsFltArray",     "SetAsFltArray",
        "GetAsStrArray",    "SetAsStrArray",     "GetCountOf",    "SetCountOf"}) {
    // The names are looked up in the editor's own module, under the prefix they are exported with.
    const std::string exported = std::string("_INTERFACE_") + name;
    if (!dlsym(editorModule, exported.c_str())) missing += exported + isMissing;
  }
  constexpr int32_t errorIcon = 0x10;
  if (!missing.empty() && _INTERFACE_VXMessageBox) _INTERFACE_VXMessageBox(missing.c_str(), "_num64ops", errorIcon);
}

// The text must come from malloc or its kin; null is accepted too.
void _CALLBACK_FreeResult(void* text) {
  std::free(text);
}

// Radix 10 shows a sign, the others show the 64 bits as an unsigned number: -1 is "-1" in radix 10
// and "ffffffffffffffff" in radix 16. An invalid radix gives an empty text.
void _RESERVED__i64_itos(VXCall* call) {
  if (!_INTERFACE_GetStackAsInt || !_INTERFACE_SetResultAsStr) return;
  const int64_t number = Whole(_INTERFACE_GetStackAsInt(call, 0), _INTERFACE_GetStackAsInt(call, 1));
  const int32_t radix = _INTERFACE_GetStackAsInt(call, 2);
  std::string text;
  if (radix == 10) {
    text = std::to_string(number);
  } else if (IsRadix(radix)) {
    auto rest = static_cast<uint64_t>(number);
    // The lowest digit comes out first, so each goes in at the front. The test stands at the end
    // so that 0 still gives "0".
    do {
      text.insert(text.begin(), "0123456789abcdefghijklmnopqrstuvwxyz"[rest % radix]);
      rest /= radix;
    } while (rest != 0);
  }
  _INTERFACE_SetResultAsStr(call, text.c_str());
}

// Radix 0 leaves the choice to the prefix: "0x1F" is 31 and "010" is 8. Text without a number
// gives 0, and a number out of range gives the nearest limit. An invalid radix stores 0, so both
// variables are set in any case.
void _RESERVED__i64_stoi(VXCall* call) {
  if (!_INTERFACE_GetStackAsStr || !_INTERFACE_GetStackAsInt || !_INTERFACE_GetStackVar || !_INTERFACE_SetAsIntVar)
    return;
  const int32_t radix = _INTERFACE_GetStackAsInt(call, 1);
  int32_t low = 0, high = 0;
  if (radix == 0 || IsRadix(radix))
    Put(int64_t{std::strtoll(_INTERFACE_GetStackAsStr(call, 0), nullptr, radix)}, &low, &high);
  _INTERFACE_SetAsIntVar(static_cast<VXVariable*>(_INTERFACE_GetStackVar(call, 2)), low);
  _INTERFACE_SetAsIntVar(static_cast<VXVariable*>(_INTERFACE_GetStackVar(call, 3)), high);
}

void _RESERVED__i64_op_str_mod(VXCall* call) {
  FormatForScript(call, Whole);
}

void _RESERVED__f64_op_str_mod(VXCall* call) {
  FormatForScript(call, Real);
}

// r = a OP b. Integers wrap around.
#define OPERATION(name, Number, expression)                                                          \
  void name(int32_t lowA, int32_t highA, int32_t lowB, int32_t highB, int32_t* low, int32_t* high) { \
    const auto a = Number(lowA, highA), b = Number(lowB, highB);                                     \
    Put(expression, low, high);                                                                      \
  }
// Gives 1 or 0. With a NaN on either side each of the comparisons below gives 0.
#define COMPARISON(name, Number, expression)                               \
  int32_t name(int32_t lowA, int32_t highA, int32_t lowB, int32_t highB) { \
    const auto a = Number(lowA, highA), b = Number(lowB, highB);           \
    return expression;                                                     \
  }
// Overflow of signed numbers is undefined in C++, that of unsigned ones wraps: 9223372036854775807
// + 1 becomes -9223372036854775808.
#define WRAPPING(a, operation, b) static_cast<int64_t>(static_cast<uint64_t>(a) operation static_cast<uint64_t>(b))

// Division and remainder below treat -1 apart, because the smallest number divided by -1 doesn't
// fit and can trap in the processor. Negated by WRAPPING it stays the smallest number. Otherwise
// quotients are cut toward 0: -7 / 2 is -3, with -1 left over.
OPERATION(_i64_add, Whole, WRAPPING(a, +, b))
OPERATION(_i64_sub, Whole, WRAPPING(a, -, b))
OPERATION(_i64_mul, Whole, WRAPPING(a, *, b))
// Dividing by 0 gives 0, with all of the dividend left over.
OPERATION(_i64_div, Whole, b == 0 ? int64_t{0} : b == -1 ? WRAPPING(0, -, a) : a / b)
OPERATION(_i64_mod, Whole, b == 0 ? a : b == -1 ? int64_t{0} : a % b)
COMPARISON(_i64_less, Whole, a < b)

OPERATION(_f64_add, Real, a + b)
OPERATION(_f64_sub, Real, a - b)
OPERATION(_f64_mul, Real, a* b)
OPERATION(_f64_div, Real, a / b)
OPERATION(_f64_mod, Real, std::fmod(a, b))
COMPARISON(_f64_less, Real, a < b)
COMPARISON(_f64_less_equal, Real, a <= b)
COMPARISON(_f64_equal_to, Real, a == b)

void _i64_shl(int32_t lowA, int32_t highA, int32_t count, int32_t* low, int32_t* high) {
  // A negative count turns into a huge one and gives 0, like 64 and above, for which C++ doesn't
  // define the shift.
  const auto bits = static_cast<uint32_t>(count);
  Put(bits >= 64 ? int64_t{0} : static_cast<int64_t>(static_cast<uint64_t>(Whole(lowA, highA)) << bits), low, high);
}

// Of the count only the low byte matters here.
void _i64_shr(int32_t lowA, int32_t highA, int32_t count, int32_t* low, int32_t* high) {
  // The sign moves in from the left: -8 by 1 is -4. From 63 on only the sign is left, 0 or -1. A
  // count of 256 shifts nothing, and -1 counts as 255.
  Put(Whole(lowA, highA) >> std::min(count & 0xFF, 63), low, high);
}

void _i64_from_int(int32_t number, int32_t* low, int32_t* high) {
  Put(int64_t{number}, low, high);
}

// Drops the high half without a check: 4294967297 gives 1.
int32_t _i64_to_int(int32_t low, int32_t high) {
  return low;
}

void _i64_from_flt(float number, int32_t* low, int32_t* high) {
  Put(Truncate<int64_t>(number), low, high);
}

float _i64_to_flt(int32_t low, int32_t high) {
  // Rounds first to the 53 bits of a double, then to the 24 of a float. Without the step between,
  // some large numbers would come out differently in the last bit.
  return static_cast<float>(static_cast<double>(Whole(low, high)));
}

void _i64_to_f64(int32_t lowA, int32_t highA, int32_t* low, int32_t* high) {
  // Exact up to 2^53; beyond that the number is rounded, so 9007199254740993 becomes
  // 9007199254740992.
  Put(static_cast<double>(Whole(lowA, highA)), low, high);
}

void _f64_from_int(int32_t number, int32_t* low, int32_t* high) {
  Put(double{static_cast<double>(number)}, low, high);
}

int32_t _f64_to_int(int32_t low, int32_t high) {
  // Cuts toward 0: -2.9 gives -2. NaN and numbers out of range give -2147483648.
  return Truncate<int32_t>(Real(low, high));
}

void _f64_from_flt(float number, int32_t* low, int32_t* high) {
  Put(double{number}, low, high);
}

float _f64_to_flt(int32_t low, int32_t high) {
  return static_cast<float>(Real(low, high));
}

void _f64_to_i64(int32_t lowA, int32_t highA, int32_t* low, int32_t* high) {
  Put(Truncate<int64_t>(Real(lowA, highA)), low, high);
}

void _f64_limit_min(int32_t* low, int32_t* high) {
  // This is the smallest positive normal number, about 2.2e-308, and not the lowest one, which is
  // the negative of _f64_limit_max.
  Put(std::numeric_limits<double>::min(), low, high);
}

void _f64_limit_max(int32_t* low, int32_t* high) {
  Put(std::numeric_limits<double>::max(), low, high);
}

void _f64_zero(int32_t* low, int32_t* high) {
  Put(0.0, low, high);
}

// A script can also tell a NaN by _f64_equal_to, which gives 0 for a NaN compared with itself.
int32_t _f64_isnan(int32_t low, int32_t high) {
  return std::isnan(Real(low, high));
}

}  // extern "C"
#pragma GCC visibility pop
