#pragma once

#include <bitset>
#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// Whether `part` stands in the text from the start of a character on.
bool IsInclude(std::string_view part, std::string_view text);

using CharSet = std::bitset<256>;
CharSet StrToCharSet(std::string_view text);

// What mail addresses and web addresses consist of.
inline constexpr std::string_view MailChars =
    "!$%&*,-./0123456789;=?@ABCDEFGHIJKLMNOPQRSTUVWXYZ^_abcdefghijklmnopqrstuvwxyz~";
inline constexpr std::string_view UrlChars =
    "#%&+-./0123456789:=?ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz~";

// The first mail address or web address in a text; its index counts from 1, 0 for none.
bool IsMail(std::string_view text, int& index, int& length);
bool IsUrl(std::string_view text, int& index, int& length);

// The character at `at` (from 0) in its full-width form, and how many bytes it takes in the text (a long character
// is given pair by pair): half-width katakana join with a sound mark that follows. Characters without such a form stay,
// a single byte as its number.
struct FullWidth {
  uint16_t character;
  int length;
};
FullWidth FullWidthAt(std::string_view text, size_t at);

}  // namespace vexlor
