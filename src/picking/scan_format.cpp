/*
 * Takes a file, a line number and a base file out of a message by a format in the manner of scanf.
 * ScanPlace has IsSafe check the whole format first and then walks format and text side by side;
 * both read a conversion with ReadConversion, which moves the position past it. A refused format
 * gives an empty place. Where the text stops fitting, the scan ends and keeps what it has assigned
 * so far.
 */
#include "picking/scan_format.h"

#include <bitset>
#include <charconv>
#include <limits>

namespace vexlor {

namespace {

bool IsSpace(char byte) {
  return byte == ' ' || (byte >= '\t' && byte <= '\r');
}
bool IsDigit(char byte) {
  return byte >= '0' && byte <= '9';
}

// One "%" of a format.
struct Conversion {
  bool assigns = true;
  std::size_t width = std::string_view::npos;
  char kind = 0;  // 's' for a word, '[' for bytes of a set, 'c', 'd', '%'; 0 for what there is no reading of
  std::bitset<256> set;
};

// Expects `at` just behind the "%" and leaves it behind the conversion.
Conversion ReadConversion(std::string_view format, std::size_t& at) {
  Conversion conversion;
  const auto next = [&] { return at < format.size() ? format[at++] : '\0'; };
  if (at < format.size() && format[at] == '*') {
    conversion.assigns = false;
    ++at;
  }
  const std::size_t digits = at;
  while (at < format.size() && IsDigit(format[at])) ++at;
  // A number too large for size_t leaves width at npos, which means no limit.
  if (at > digits) std::from_chars(format.data() + digits, format.data() + at, conversion.width);
  while (at < format.size() && (format[at] == 'l' || format[at] == 'h')) ++at;
  const char kind = next();
  if (kind == 's' || kind == 'c' || kind == 'd' || kind == '%') conversion.kind = kind;
  // All three are read as decimal, so "%i" takes just the 0 of "0x1F".
  if (kind == 'i' || kind == 'u') conversion.kind = 'd';
  if (kind != '[') return conversion;

  const bool without = at < format.size() && format[at] == '^';
  if (without) ++at;
  const std::size_t first = at;
  for (;;) {
    if (at >= format.size()) return conversion;  // the set has no end
    const char byte = format[at++];
    // A "]" in first place, also after "^", belongs to the set: "[]a]" holds "]" and "a".
    if (byte == ']' && at - 1 > first) break;
    if (byte == '-' && at - 1 > first && at < format.size() && format[at] != ']') {
      // The counter is an int because an unsigned char could never pass 255 and end the loop. In
      // "[a-c]" it starts at the byte before the "-".
      for (int c = static_cast<unsigned char>(format[at - 2]); c <= static_cast<unsigned char>(format[at]); ++c)
        conversion.set.set(c);
      ++at;
      continue;
    }
    conversion.set.set(static_cast<unsigned char>(byte));
  }
  if (without) conversion.set.flip();
  conversion.kind = '[';
  return conversion;
}

// Whether the format asks for no more than the three things.
bool IsSafe(std::string_view format) {
  int assigned = 0;
  for (std::size_t at = 0; at < format.size();) {
    if (format[at++] != '%') continue;
    const Conversion conversion = ReadConversion(format, at);
    if (conversion.kind == 0) return false;
    if (conversion.kind == '%' || !conversion.assigns) continue;
    // The second assigned value must be the number and the others must not be: "%s %d" passes,
    // "%d" alone fails. Conversions with "*" aren't counted.
    if (++assigned > 3 || (conversion.kind == 'd') != (assigned == 2)) return false;
  }
  return true;
}

}  // namespace

ScannedPlace ScanPlace(std::string_view text, std::string_view format) {
  ScannedPlace place;
  if (!IsSafe(format)) return place;
  std::size_t from = 0;
  int assigned = 0;
  const auto skipSpace = [&] {
    while (from < text.size() && IsSpace(text[from])) ++from;
  };
  for (std::size_t at = 0; at < format.size();) {
    const char byte = format[at++];
    if (IsSpace(byte)) {
      skipSpace();
      continue;
    }
    if (byte != '%') {
      if (from >= text.size() || text[from++] != byte) break;
      continue;
    }
    // With "%[^(](%d):%*s" and "a.c(12): error", the set stops at "(" and gives "a.c", "%d" gives
    // 12, and "%*s" passes over "error" without storing it.
    const Conversion conversion = ReadConversion(format, at);
    if (conversion.kind != '[' && conversion.kind != 'c') skipSpace();
    const std::size_t start = from;
    const std::size_t limit = conversion.kind == 'c' && conversion.width == text.npos ? 1 : conversion.width;
    // Compares with what is left of the text instead of adding first, since start + npos would
    // overflow.
    const std::size_t end = limit < text.size() - start ? start + limit : text.size();
    if (conversion.kind == 'd' && from < end && (text[from] == '-' || text[from] == '+')) ++from;
    // Behind the sign, so that a sign without digits counts as no match below.
    const std::size_t number = from;
    const auto belongs = [&](char c) {
      switch (conversion.kind) {
        case 's':
          return !IsSpace(c);
        case 'd':
          return IsDigit(c);
        case '[':
          return conversion.set.test(static_cast<unsigned char>(c));
        case '%':
          return c == '%' && from == start;
        default:
          return true;
      }
    };
    while (from < end && belongs(text[from])) ++from;
    if (from == number) break;
    if (conversion.kind == '%' || !conversion.assigns) continue;
    ++assigned;
    if (assigned == 2) {
      // Reads from behind the sign, as from_chars takes no "+". Too many digits give the largest
      // int, which a "-" then negates.
      const auto read = std::from_chars(text.data() + number, text.data() + from, place.line);
      if (read.ec != std::errc()) place.line = std::numeric_limits<int>::max();
      if (text[start] == '-') place.line = -place.line;
    } else {
      (assigned == 1 ? place.file : place.base) = text.substr(start, from - start);
    }
  }
  return place;
}

}  // namespace vexlor
