#include "foundation/double_byte.h"

#include "platform/text.h"

namespace vexlor {

namespace {

size_t RunEnd(std::string_view text, size_t from, std::string_view characters) {
  return std::min(text.find_first_not_of(characters, from), text.size());
}

}  // namespace

bool IsInclude(std::string_view part, std::string_view text) {
  if (part.empty()) return false;
  for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
    if (CharacterStart(text, at) == at) return true;
  return false;
}

CharSet StrToCharSet(std::string_view text) {
  CharSet set;
  for (size_t at = 0, length; (length = CharacterLength(text, at)); at += length)
    if (length == 1) set.set(static_cast<unsigned char>(text[at]));
  return set;
}

bool IsMail(std::string_view text, int& index, int& length) {
  index = length = 0;
  for (size_t at = text.find_first_of(MailChars); at != text.npos;) {
    size_t end = RunEnd(text, at, MailChars);
    // An address does not begin with its "@".
    size_t begin = std::min(text.find_first_not_of('@', at), end);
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
  char mark = at + 1 < text.size() ? text[at + 1] : '\0';
  bool ha = byte >= 0xCA && byte <= 0xCE;
  // The voiced letters follow their plain ones.
  if (mark == '\xDE' && byte == 0xB3) return {0x8394, 2};
  if (mark == '\xDE' && (ha || (byte >= 0xB6 && byte <= 0xC4))) return {static_cast<uint16_t>(character + 1), 2};
  if (mark == '\xDF' && ha) return {static_cast<uint16_t>(character + 2), 2};
  return {character, 1};
}

}  // namespace vexlor
