/*
 * Turns the text of scripts into numbers and numbers into text, without regard to the locale, by
 * way of from_chars and to_chars. Reading is strict: one leftover character or a value out of
 * range gives nothing. Writing first rounds the number to its significant digits in scientific
 * form, and the power of ten found there decides between exponent and plain notation. The plain
 * forms are then printed from the number itself, and the sign is put back last.
 */
#include "host_functions/number_texts.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "foundation/text_helpers.h"

namespace vexlor {

std::optional<int64_t> TextToInteger(std::string_view text) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  const bool minus = text.starts_with('-');
  if (minus || text.starts_with('+')) text.remove_prefix(1);
  int base = 10;
  if (text.starts_with('$')) {
    text.remove_prefix(1);
    base = 16;
  } else if (text.starts_with("0x") || text.starts_with("0X")) {
    text.remove_prefix(2);
    base = 16;
  }
  // The digits are read as unsigned, so a second sign, as in "--5", is refused, and a hexadecimal
  // number may use all 64 bits: "$FFFFFFFFFFFFFFFF" gives -1.
  uint64_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  // A decimal number must fit the signed type, and a minus allows one more: 9223372036854775808
  // passes only as a negative.
  if (base == 10 && value > static_cast<uint64_t>(INT64_MAX) + minus) return std::nullopt;
  // Subtracting while unsigned avoids the signed overflow that negating the lowest value would
  // cause.
  return static_cast<int64_t>(minus ? 0 - value : value);
}

std::optional<double> TextToFloat(std::string_view text) {
  const std::string trimmed = Trim(text);
  text = trimmed;
  // from_chars takes a leading minus but no plus.
  if (text.starts_with('+')) text.remove_prefix(1);
  // No "inf", "nan" or hexadecimal numbers.
  if (text.find_first_not_of("0123456789.eE+-") != text.npos) return std::nullopt;
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

namespace {

// The value must be finite and not negative, as FloatToText makes sure: the step to the next
// higher double then leads away from zero.
std::string Print(double value, std::chars_format format, int precision) {
  char text[512];
  const auto print = [&](int digits) {
    return std::string(text, std::to_chars(text, std::end(text), value, format, digits).ptr);
  };
  // Halves go up, where the library takes the even neighbour.
  const std::string exact = print(precision + 20);
  // Twenty further digits of a five and zeros mark a half. For 2.5 without decimals the library
  // would print 2; the nudge upwards makes it 3.
  if (exact.substr(exact.find('.') + 1 + precision, 20) == "50000000000000000000")
    value = std::nextafter(value, INFINITY);
  return print(precision);
}

// "1.500" becomes "1.5" and "2.000" becomes "2", but "100" has no point and keeps its zeros.
void CutZeros(std::string& digits) {
  if (digits.find('.') == digits.npos) return;
  digits.erase(digits.find_last_not_of('0') + 1);
  if (digits.ends_with('.')) digits.pop_back();
}

}  // namespace

std::string FloatToText(double value, uint8_t format, int precision, int digits) {
  if (std::isnan(value)) return "NAN";
  if (std::isinf(value)) return value < 0 ? "-INF" : "INF";
  precision = std::clamp(precision, 1, 18);
  digits = std::clamp(digits, 0, 18);
  const bool minus = value < 0;
  value = std::fabs(value);
  // 1.2345e+02: the digits that count, rounded, and their power of ten.
  std::string mantissa = Print(value, std::chars_format::scientific, precision - 1);
  const size_t e = mantissa.find('e');
  int power = 0;
  // The power is read after rounding, which can raise it: 999.96 with four digits is 1.000e+03. A
  // plus is stepped over because from_chars refuses it.
  std::from_chars(mantissa.data() + e + (mantissa[e + 1] == '+' ? 2 : 1), mantissa.data() + mantissa.size(), power);
  mantissa.resize(e);

  std::string text;
  const bool general = format == ffGeneral || format > ffCurrency;
  // A number with more whole digits than the precision can't be written plainly without made-up
  // digits, so even fixed formats switch here: 1234567 with precision 5 gives "1.2346E6".
  if (format == ffExponent || power >= precision || (general && value != 0 && value < 0.00001)) {
    if (format != ffExponent) CutZeros(mantissa);
    std::string exponent = std::to_string(std::abs(power));
    // The exponent is padded to at most four digits: 12345 as ffExponent with precision 3 and
    // digits 3 gives "1.23E+004".
    const size_t least = std::min(format == ffExponent || general ? digits : 0, 4);
    if (exponent.size() < least) exponent.insert(0, least - exponent.size(), '0');
    text = mantissa + 'E' + (power < 0 ? "-" : format == ffExponent ? "+" : "") + exponent;
  } else if (general) {
    text = Print(value, std::chars_format::fixed, std::max(precision - 1 - power, 0));
    CutZeros(text);
  } else {
    // Digits beyond the precision are zeros.
    const int counted = std::clamp(precision - 1 - power, 0, digits);
    text = Print(value, std::chars_format::fixed, counted);
    // For 1234.5678 with precision 6 and four decimals, two are counted, giving "1234.57", and two
    // zeros follow. With none counted the print has no point, so it is added here.
    if (digits > counted) text += (counted == 0 ? "." : "") + std::string(digits - counted, '0');
    if (format != ffFixed) {
      const size_t end = std::min(text.find('.'), text.size());
      // Working from the right keeps the positions still to come valid: 1234567 gets its commas at
      // 4 and then at 1. Stopping at 3 avoids a leading comma.
      for (size_t at = end; at > 3;) text.insert(at -= 3, ",");
    }
    if (format == ffCurrency) text = "\\" + text;  // the code page's yen sign
  }
  // A number that rounds to nothing loses its minus, so -0.001 with two decimals is "0.00".
  const bool zero = text.find_first_of("123456789") == text.npos;
  return minus && !zero ? "-" + text : text;
}

}  // namespace vexlor
