// `format % value`: conversions as in C, but each is checked against its value, and only what fits is converted.

#include <locale.h>

#include <cstdio>
#include <cstring>

#include "platform/text.h"
#include "script/check.h"
#include "script/value.h"

namespace vexlor::SessionInterpreter {

namespace {

constexpr int kWidest = 4096;

struct Conversion {
  std::string flags;
  int width = 0;
  int precision = -1;
  char letter = 0;
};

// Reads what follows a "%"; `at` then points behind it.
Conversion ReadConversion(const char*& at) {
  Conversion conversion;
  const auto readNumber = [&] {
    int64_t number = 0;
    for (; *at >= '0' && *at <= '9'; ++at) number = std::min<int64_t>(number * 10 + (*at - '0'), INT32_MAX);
    return static_cast<int>(number);
  };
  for (; *at && std::strchr("-+ #0", *at); ++at)
    if (conversion.flags.find(*at) == std::string::npos) conversion.flags += *at;
  conversion.width = std::min(readNumber(), kWidest);
  if (*at == '.') {
    ++at;
    conversion.precision = readNumber();
  }
  // Sizes of numbers as they are written for other systems.
  if (std::strncmp(at, "I64", 3) == 0 || std::strncmp(at, "I32", 3) == 0) at += 3;
  while (*at && std::strchr("hlLqjzt", *at)) ++at;
  conversion.letter = *at;
  if (*at) ++at;
  return conversion;
}

// Numbers look the same in every language of the desktop.
std::string Print(const Conversion& conversion, auto value) {
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  const std::string format = "%" + conversion.flags + "*.*" + conversion.letter;
  char text[2 * kWidest + 64];
  const locale_t before = uselocale(plain);
  const int length = std::snprintf(text, sizeof(text), format.c_str(), conversion.width,
                                   std::min(conversion.precision, kWidest), value);
  uselocale(before);
  return std::string(text, std::max(length, 0));
}

std::string Pad(const Conversion& conversion, std::string text) {
  if (static_cast<size_t>(conversion.width) <= text.size()) return text;
  const std::string blanks(conversion.width - text.size(), ' ');
  return conversion.flags.find('-') == std::string::npos ? blanks + text : text + blanks;
}

// False when the conversion isn't one for this value. Numbers fit all but "%n".
bool Convert(const Conversion& conversion, INTTYPEDATA value, std::string& result) {
  const char letter = conversion.letter;
  if (letter == 0) return false;
  if (letter == 's') {
    const INTTYPEDATA converted = value.ToString();
    // Up to the first NUL: scripts print buffers that a library has filled.
    std::string text = converted.Text().c_str();
    if (conversion.precision >= 0) {
      // No half characters.
      size_t end = 0;
      for (size_t next; end < text.size(); end = next)
        if ((next = end + CharacterLength(text, end)) > static_cast<size_t>(conversion.precision)) break;
      text.resize(end);
    }
    result += Pad(conversion, std::move(text));
    if (!value.IsString()) ReleaseCell(converted);
  } else if (value.IsString()) {
    return false;
  } else if (std::strchr("fFeEgGaA", letter)) {
    result += Print(conversion, value.Type == TYPE_FLOAT ? static_cast<double>(value.Float)
                                                         : static_cast<double>(value.ToInteger().Integer));
  } else if (letter == 'c') {
    result += Pad(conversion, std::string(1, value.ToChar().Char));
  } else {
    if (!std::strchr("diuoxX", letter)) return false;
    result += Print(conversion, value.ToInteger().Integer);
  }
  return true;
}

}  // namespace

std::string FormatValues(std::string_view format, const INTTYPEDATA* const* arguments, int count) {
  for (int i = 0; i < count; ++i)
    if (!arguments[i]->IsString() && (arguments[i]->Type < TYPE_INTEGER || arguments[i]->Type > TYPE_CHAR))
      SCRIPT_FAIL("operator %", u"このタイプの'%'演算はサポートされていない。");
  const std::string text(format);
  std::string result;
  int used = 0;
  for (size_t i = 0; i < text.size();) {
    if (text[i] != '%') {
      result += text[i++];
    } else if (text[i + 1] == '%') {
      result += '%';
      i += 2;
    } else if (used == count) {
      // The rest waits for values that are yet to come.
      return result.append(text, i);
    } else {
      const char* at = text.c_str() + i + 1;
      if (Convert(ReadConversion(at), *arguments[used++], result)) {
        i = at - text.c_str();
      } else {
        result += text[i++];
      }
    }
  }
  return result;
}

}  // namespace vexlor::SessionInterpreter
