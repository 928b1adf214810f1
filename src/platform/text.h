#pragma once

#include <QString>
#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// Text inside the program is bytes in code page 932 with CR LF line ends; the functions here lead to and from
// Unicode, and nothing else does. Every character survives the way there and back: one that the code page lacks
// borrows an unassigned double-byte pair for as long as the process runs, or is a long character of several pairs
// when all are borrowed. All of this is safe to call from any thread.
QString ToUnicode(std::string_view text);
std::string FromUnicode(QStringView text);

// The same in UTF-8, as in file names and most files. Bytes that are no valid UTF-8 come back as they were,
// which a way through QString and its own conversions would not give.
std::string ToUtf8(std::string_view text);
std::string FromUtf8(std::string_view bytes);

// The same in Shift-JIS as other programs know it. It is the text itself as long as that holds no borrowed
// pair. `lost` becomes true when Shift-JIS cannot hold a character, in whose place stands "?" (it is never set to
// false, so that one flag can serve several calls).
std::string ToShiftJis(std::string_view text, bool* lost = nullptr);
std::string FromShiftJis(std::string_view bytes);

// Settings, project files and messages to other instances mean the same in every process: there a character that
// Shift-JIS lacks is written as "〓{1F600}".
std::string ToStored(std::string_view text);
std::string FromStored(std::string_view stored);

// Single bytes: the first of a double-byte character, one that can follow it, half-width katakana.
constexpr bool IsLeadByte(unsigned char byte) {
  return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}
constexpr bool IsTrailByte(unsigned char byte) {
  return byte >= 0x40 && byte <= 0xFC && byte != 0x7F;
}
constexpr bool IsKanaByte(unsigned char byte) {
  return byte >= 0xA1 && byte <= 0xDF;
}

// Whether code page 932 itself has a character for the pair. All others can be borrowed.
bool IsAssignedPair(unsigned char lead, unsigned char trail);

// The pairs of a long character: three rows for the first, three for those that follow it. They are kept aside for
// this, so a part of one is never taken for another character.
constexpr unsigned char firstHalf = 0xF4, firstSecondHalf = 0xF7;
constexpr bool IsFirstHalf(unsigned char byte) {
  return byte >= firstHalf && byte < firstSecondHalf;
}
constexpr bool IsSecondHalf(unsigned char byte) {
  return byte >= firstSecondHalf && byte <= 0xF9;
}
constexpr bool IsHalf(unsigned char byte) {
  return byte >= firstHalf && byte <= 0xF9;
}
// The length of the character whose first pair, a first half, the text begins with.
size_t LongCharacterLength(std::string_view text);

// The bytes, and so the columns, of the character that starts at `at`: 1, 2, or for a long one 4 or 6, and 0 at the
// end of the text.
constexpr int kLongestCharacter = 6;
inline size_t CharacterLength(std::string_view text, size_t at) {
  if (at >= text.size()) return 0;
  if (!IsLeadByte(text[at]) || at + 1 >= text.size() || !IsTrailByte(text[at + 1])) return 1;
  return IsFirstHalf(text[at]) ? LongCharacterLength(text.substr(at)) : 2;
}

// Where the character begins that a byte of the text belongs to.
size_t CharacterStart(std::string_view text, size_t at);

// Letter case of ASCII alone, as names and keys are compared.
inline char UpperAscii(char letter) {
  return letter >= 'a' && letter <= 'z' ? letter - 0x20 : letter;
}
inline char LowerAscii(char letter) {
  return letter >= 'A' && letter <= 'Z' ? letter + 0x20 : letter;
}
std::string UpperAscii(std::string text);
std::string LowerAscii(std::string text);

// Letter case of full-width Latin, Greek and Cyrillic letters and Roman numerals as well. A pair is its first
// byte times 256 plus its second.
std::string AnsiUpperCase(std::string text);
std::string AnsiLowerCase(std::string text);
uint16_t UpperPair(uint16_t pair);
uint16_t LowerPair(uint16_t pair);

}  // namespace vexlor
