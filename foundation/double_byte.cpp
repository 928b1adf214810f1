/*
 * Handles text in a double-byte encoding without splitting characters. The copying and deleting
 * functions differ only in the Ends they pass on: FitRange moves both ends of the range to
 * character boundaries, then Copy or Delete clips it to the text. Most positions count from 1, so
 * the searches for addresses can report 0 for nothing found, while FullWidthAt counts from 0.
 */
#include "foundation/double_byte.h"

#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// What becomes of a character that an end of the range cuts: Shrink drops it at both ends, Extend
// drops it at the start and takes it in at the end, Widen takes it in at both.
enum class Ends { Shrink, Extend, Widen };

// Corrects a range of bytes so that it holds whole characters; false when it lies outside the text.
bool FitRange(std::string_view text, int& index, int& count, Ends ends) {
  int length = text.size();
  int last = index + count - 1;
  // A range that is only partly outside passes: index -1 with count 3 reaches byte 1. Clipping is
  // left to the callers.
  if ((index < 1 && last < 1) || (index > length && last > length)) return false;
  // `place` (from 0) goes to the start or the end of the character that it stands in.
  auto fit = [text](int place, bool toStart) {
    // The edges of the text are boundaries already, and places beyond them are handed back
    // unchanged.
    if (place <= 0 || place >= static_cast<int>(text.size())) return place;
    const int start = CharacterStart(text, place);
    return start == place || toStart ? start : start + static_cast<int>(CharacterLength(text, start));
  };
  // The last byte counted from 1 is also the offset just behind the range counted from 0, so both
  // ends fit the same way. Take a single byte, a double-byte character and another single byte:
  // index 1 with count 2 becomes count 1 with Shrink and 3 with Extend.
  index = fit(index - 1, ends == Ends::Widen) + 1;
  last = fit(last, ends == Ends::Shrink);
  // Both ends may lie in one character. In the same text, index 3 with count 1 and Shrink moves
  // the start to 4 and leaves the end at 3, which gives 0.
  count = std::max(last - index + 1, 0);
  return true;
}

std::string Copy(std::string_view text, int& index, int& count, Ends ends) {
  if (!FitRange(text, index, count, ends)) return {};
  // With "abc", index -1 and count 3 this copies one byte; count becomes 1, while index stays -1.
  int from = std::max(index, 1), to = std::min<int>(index + count, text.size() + 1);
  std::string result(to > from ? text.substr(from - 1, to - from) : "");
  count = result.size();
  return result;
}

int Delete(std::string& text, int index, int count, Ends ends) {
  if (!FitRange(text, index, count, ends)) return 0;
  int from = std::max(index, 1), to = std::min<int>(index + count, text.size() + 1);
  if (to <= from) return 0;
  text.erase(from - 1, to - from);
  return to - from;
}

size_t RunEnd(std::string_view text, size_t from, std::string_view characters) {
  // A run that reaches the end of the text yields npos, which becomes the text's size.
  return std::min(text.find_first_not_of(characters, from), text.size());
}

}  // namespace

bool IsDBCS1(std::string_view text, int index) {
  if (index < 1 || index > static_cast<int>(text.size())) return false;
  size_t start = CharacterStart(text, index - 1);
  return start == index - size_t{1} && CharacterLength(text, start) > 1;
}

bool IsDBCS2(std::string_view text, int index) {
  return index >= 1 && index <= static_cast<int>(text.size()) && CharacterStart(text, index - 1) != index - size_t{1};
}

char IndexChar(std::string_view text, int index) {
  return index >= 1 && index <= static_cast<int>(text.size()) ? text[index - 1] : '\0';
}

std::string AnsiCopy(std::string_view text, int& index, int& count) {
  return Copy(text, index, count, Ends::Shrink);
}
std::string AnsiCopyE(std::string_view text, int& index, int& count) {
  return Copy(text, index, count, Ends::Extend);
}
std::string AnsiCopyW(std::string_view text, int& index, int& count) {
  return Copy(text, index, count, Ends::Widen);
}
int AnsiDelete(std::string& text, int index, int count) {
  return Delete(text, index, count, Ends::Shrink);
}
int AnsiDeleteE(std::string& text, int index, int count) {
  return Delete(text, index, count, Ends::Extend);
}
int AnsiDeleteW(std::string& text, int index, int count) {
  return Delete(text, index, count, Ends::Widen);
}

bool IsInclude(std::string_view part, std::string_view text) {
  if (part.empty()) return false;
  // The bytes can also match inside a character: the second byte of the blank 0x81 0x40 equals
  // "@". Such a match is skipped and the search goes on one byte later.
  for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
    if (CharacterStart(text, at) == at) return true;
  return false;
}

int IncludeCharCount(std::string_view text, char character, int index) {
  // A negative index counts nothing, and one beyond the end counts the whole text.
  text = text.substr(0, std::max(index, 0));
  return std::count(text.begin(), text.end(), character);
}

std::string CharSetToStr(const CharSet& set) {
  std::string text;
  for (int byte = 0; byte < 256; ++byte)
    if (set[byte]) text += static_cast<char>(byte);
  return text;
}

CharSet StrToCharSet(std::string_view text) {
  CharSet set;
  // The loop ends when CharacterLength gives 0 at the end of the text. Longer characters have no
  // place in a set of bytes and are passed over.
  for (size_t at = 0, length; (length = CharacterLength(text, at)); at += length)
    if (length == 1) set.set(static_cast<unsigned char>(text[at]));
  return set;
}

std::vector<std::string> StrToStrings(std::string_view text) {
  return SplitLines(text.substr(0, text.find('\0')));
}

std::string TabbedTrimRight(std::string_view text) {
  while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ' && text.back() != '\t') text.remove_suffix(1);
  return std::string(text);
}

std::string TrimLeftDBCS(std::string_view text) {
  // Whole characters are taken off the front, so the text always begins at a character's start and
  // a second byte is never mistaken for a blank.
  while (!text.empty()) {
    if (static_cast<unsigned char>(text[0]) <= ' ')
      text.remove_prefix(1);
    else if (text.starts_with("\x81\x40"))
      text.remove_prefix(2);
    else
      break;
  }
  return std::string(text);
}

int TopSpace(std::string_view text) {
  if (text.empty()) return -1;
  size_t at = 0;
  // A blank counts 1 and a full-width one 2, so a blank, a full-width blank and "a" give 3. A tab
  // ends the count.
  while (true) {
    if (text.substr(at).starts_with(' '))
      ++at;
    else if (text.substr(at).starts_with("\x81\x40"))
      at += 2;
    else
      return at;
  }
}

bool IsMail(std::string_view text, int& index, int& length) {
  index = length = 0;
  for (size_t at = text.find_first_of(MailChars); at != text.npos;) {
    size_t end = RunEnd(text, at, MailChars);
    // An address does not begin with its "@".
    size_t begin = std::min(text.find_first_not_of('@', at), end);
    // The text is cut at the end of the run, or an "@" from a later word would count.
    size_t sign = text.substr(0, end).find('@', begin);
    if (sign != text.npos && text.substr(0, end).find('.', sign) != text.npos) {
      index = begin + 1;
      length = end - begin;
      return true;
    }
    at = text.find_first_of(MailChars, end);
  }
  return false;
}

bool IsUrl(std::string_view text, int& index, int& length) {
  index = length = 0;
  for (size_t at = 0; at < text.size(); ++at) {
    for (std::string_view prefix : {"ftp:", "http:", "https:", "www."}) {
      if (!text.substr(at).starts_with(prefix)) continue;
      index = at + 1;
      length = RunEnd(text, at + prefix.size(), UrlChars) - at;
      return true;
    }
  }
  return false;
}

FullWidth FullWidthAt(std::string_view text, size_t at) {
  // Both tables are read by position, so each entry must take two bytes and keep its place. "A" is
  // 0x41, thus entry 33, at bytes 66 and 67.
  static const std::string ascii = FromUnicode(
      u"　！”＃＄％＆’（）＊＋，－．／０１２３４５６７８９：；＜＝＞？＠ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷ"
      u"ＸＹＺ［￥］＾＿"
      u"‘ａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ｛｜｝￣");
  static const std::string kana = FromUnicode(
      u"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラ"
      u"リルレロワン゛゜");

  auto pair = [](std::string_view pairs, int number) -> uint16_t {
    return static_cast<unsigned char>(pairs[number * 2]) << 8 | static_cast<unsigned char>(pairs[number * 2 + 1]);
  };
  unsigned char byte = text[at];
  if (CharacterLength(text, at) > 1) return {pair(text.substr(at), 0), 2};
  if (byte >= 0x20 && byte <= 0x7E) return {pair(ascii, byte - 0x20), 1};
  if (!IsKanaByte(byte)) return {byte, 1};

  uint16_t character = pair(kana, byte - 0xA1);
  // At the end of the text this is NUL, which matches neither sound mark.
  char mark = at + 1 < text.size() ? text[at + 1] : '\0';
  // These letters take both marks: 0xCA with 0xDE gives the plain character plus 1, with 0xDF plus
  // 2, each using two bytes. 0xB3 is answered apart, since its voiced form does not follow the
  // plain one.
  bool ha = byte >= 0xCA && byte <= 0xCE;
  // The voiced letters follow their plain ones.
  if (mark == '\xDE' && byte == 0xB3) return {0x8394, 2};
  if (mark == '\xDE' && (ha || (byte >= 0xB6 && byte <= 0xC4))) return {static_cast<uint16_t>(character + 1), 2};
  if (mark == '\xDF' && ha) return {static_cast<uint16_t>(character + 2), 2};
  return {character, 1};
}

}  // namespace vexlor
