#pragma once

#include <bitset>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Positions here count bytes from 1, and one outside the text is no error.

bool IsDBCS1(std::string_view text, int index);  // the first byte of a double-byte character
bool IsDBCS2(std::string_view text, int index);  // a later one
char IndexChar(std::string_view text, int index);

// Copy and delete without splitting a character: the plain forms leave out a half one at either end, those with E
// take in one at the end, those with W one at both ends. The copies correct index and count, the others return
// how many bytes went.
std::string AnsiCopy(std::string_view text, int& index, int& count);
std::string AnsiCopyE(std::string_view text, int& index, int& count);
std::string AnsiCopyW(std::string_view text, int& index, int& count);
int AnsiDelete(std::string& text, int index, int count);
int AnsiDeleteE(std::string& text, int index, int count);
int AnsiDeleteW(std::string& text, int index, int count);

// Whether `part` stands in the text from the start of a character on.
bool IsInclude(std::string_view part, std::string_view text);
int IncludeCharCount(std::string_view text, char character, int index);  // in the first `index` bytes

using CharSet = std::bitset<256>;
std::string CharSetToStr(const CharSet& set);
CharSet StrToCharSet(std::string_view text);

// The lines of a text. A line end at the very end begins no further line; a NUL ends the text.
std::vector<std::string> StrToStrings(std::string_view text);

std::string TabbedTrimRight(std::string_view text);  // keeps tabs
std::string TrimLeftDBCS(std::string_view text);     // full-width blanks too
int TopSpace(std::string_view text);                 // the columns of the leading blanks, -1 for an empty text

// What mail addresses and web addresses consist of.
inline constexpr std::string_view MailChars =
    "!$%&*,-./0123456789;=?@ABCDEFGHIJKLMNOPQRSTUVWXYZ^_abcdefghijklmnopqrstuvwxyz~";
inline constexpr std::string_view UrlChars =
    "#%&+-./0123456789:=?ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz~";

// The first mail address or web address in a text.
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
