#include "foundation/text_helpers.h"

#include <cctype>
#include <unordered_set>

#include "foundation/date_texts.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// A pair as first byte times 256 plus second, a byte by itself, 0 at the end of the text.
int UnitAt(std::string_view text, size_t at, bool noCase) {
  if (at >= text.size()) return 0;
  const auto byte = static_cast<unsigned char>(text[at]);
  if (CharacterLength(text, at) > 1) return byte * 256 + static_cast<unsigned char>(text[at + 1]);
  return noCase ? static_cast<unsigned char>(UpperAscii(byte)) : byte;
}

int Compare(std::string_view a, std::string_view b, size_t n, bool noCase) {
  for (size_t at = 0; at < n && (at < a.size() || at < b.size());) {
    const int unit = UnitAt(a, at, noCase), other = UnitAt(b, at, noCase);
    if (unit != other) return unit - other;
    at += unit > 255 ? 2 : 1;
  }
  // One that goes on with zero bytes differs too.
  return a.size() == b.size() || std::min(a.size(), b.size()) >= n ? 0 : a.size() < b.size() ? -1 : 1;
}

bool IsBlank(char byte) {
  return static_cast<unsigned char>(byte) <= ' ';
}

}  // namespace

int CompareMBCS(std::string_view a, std::string_view b, size_t n) {
  return Compare(a, b, n, false);
}

int CompareMBCSNoCase(std::string_view a, std::string_view b, size_t n) {
  return Compare(a, b, n, true);
}

void SortNoCase(std::vector<std::string>& texts) {
  // What is compared again and again is worked out once.
  std::vector<std::pair<std::u16string, std::string>> keyed;
  keyed.reserve(texts.size());
  for (std::string& text : texts) {
    std::u16string key;
    key.reserve(text.size());
    for (size_t at = 0; at < text.size(); at += CharacterLength(text, at))
      key += static_cast<char16_t>(UnitAt(text, at, true));
    keyed.emplace_back(std::move(key), std::move(text));
  }
  std::ranges::stable_sort(keyed, {}, &std::pair<std::u16string, std::string>::first);
  std::ranges::transform(keyed, texts.begin(), [](auto& each) { return std::move(each.second); });
}

int PosMBCS(std::string_view text, std::string_view sought, bool caseSensitive) {
  if (sought.empty()) return 0;
  const int first = UnitAt(sought, 0, !caseSensitive);
  for (size_t at = 0; at + sought.size() <= text.size(); at += CharacterLength(text, at)) {
    if (UnitAt(text, at, !caseSensitive) == first &&
        Compare(text.substr(at, sought.size()), sought, sought.size(), !caseSensitive) == 0)
      return static_cast<int>(at + 1);
  }
  return 0;
}

int LastPos(std::string_view sought, std::string_view text) {
  int last = 0;
  if (sought.empty()) return 0;
  for (size_t at = 0; at + sought.size() <= text.size(); at += CharacterLength(text, at))
    if (text.substr(at, sought.size()) == sought) last = static_cast<int>(at + 1);
  return last;
}

// "&" is never the second byte of a character.
std::string EscapeAmpersands(std::string_view text) {
  std::string result;
  for (char byte : text) result.append(byte == '&' ? 2 : 1, byte);
  return result;
}

std::string RemoveAmpersands(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '&' && ++at == text.size()) break;
    result += text[at];
  }
  return result;
}

void SplitText(std::string_view text, std::vector<std::string>& items, char separator, char escape) {
  bool separated = false;
  size_t start = 0;
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    if (length > 1) continue;
    if (escape && text[at] == escape) {
      length += CharacterLength(text, at + 1);
    } else if (text[at] == separator) {
      items.push_back(Trim(text.substr(start, at - start)));
      start = at + 1;
      separated = true;
    }
  }
  std::string last = Trim(text.substr(start));
  if (separated || !last.empty()) items.push_back(std::move(last));
}

std::vector<std::string> SplitText(std::string_view text, char separator, char escape) {
  std::vector<std::string> items;
  SplitText(text, items, separator, escape);
  return items;
}

std::vector<std::string> SplitLines(std::string_view text) {
  std::vector<std::string> lines;
  ForEachLine(text, [&](std::string_view line) { lines.emplace_back(line); });
  return lines;
}

int CountLineBreaks(std::string_view text) {
  auto count = std::ranges::count(text, '\n');
  for (std::size_t at = 0; (at = text.find('\r', at)) != text.npos;) count += !text.substr(++at).starts_with('\n');
  return static_cast<int>(count);
}

std::string_view EndingBackslashes(std::string_view text) {
  const std::size_t first = text.find_last_not_of('\\') + 1;
  return text.substr(CharacterStart(text, first) == first ? first : first + 1);
}

std::size_t LeadingBlanks(std::string_view text) {
  std::size_t at = 0;
  while (at < text.size()) {
    if (text[at] == ' ' || text[at] == '\t') {
      ++at;
    } else if (text.substr(at, 2) == "\x81\x40") {
      at += 2;
    } else {
      break;
    }
  }
  return at;
}

std::size_t Indentation(std::string_view text) {
  const std::size_t own = LeadingBlanks(text);
  return own == text.size() || text[own] == '\r' || text[own] == '\n' ? 0 : own;
}

std::string WithCrlf(std::string text) {
  // Most large texts have no others, and a copy of them takes time.
  bool others = std::count(text.begin(), text.end(), '\r') != std::count(text.begin(), text.end(), '\n');
  for (std::size_t at = text.find('\n'); !others && at != std::string::npos; at = text.find('\n', at + 1))
    others = at == 0 || text[at - 1] != '\r';
  if (!others) return text;

  std::string result;
  result.reserve(text.size());
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] != '\r' && text[at] != '\n') {
      result += text[at];
      continue;
    }
    if (text[at] == '\r' && at + 1 < text.size() && text[at + 1] == '\n') ++at;
    result += "\r\n";
  }
  return result;
}

std::string WithLineFeeds(std::string_view text) {
  std::string result(text);
  // Line ends are so frequent that the processor can't foresee them: nothing depends on them here.
  char* to = result.data();
  for (const char byte : text) {
    *to = byte;
    to += byte != '\r';
  }
  result.resize(to - result.data());
  return result;
}

void RemoveDuplicateStrings(std::vector<std::string>& items) {
  std::unordered_set<std::string> seen;
  std::erase_if(items, [&](const std::string& item) { return !seen.insert(item).second; });
}

std::string Trim(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return std::string(text);
}

std::string NewGuidText() {
  return QUuid::createUuid().toString(QUuid::WithoutBraces).toStdString();
}

bool ReadGuidText(std::string_view text, int position, std::string* guid) {
  constexpr std::string_view form = "hhhhhhhh-hhhh-hhhh-hhhh-hhhhhhhhhhhh";
  const size_t start = position - 1;
  if (position < 1 || text.size() < start + form.size()) return false;
  for (size_t i = 0; i < form.size(); ++i) {
    const char byte = text[start + i];
    if (form[i] == '-' ? byte != '-' : !std::isxdigit(static_cast<unsigned char>(byte))) return false;
  }
  if (text.size() > start + form.size() && !IsBlank(text[start + form.size()])) return false;
  if (guid) *guid = text.substr(start, form.size());
  return true;
}

std::string MakeSafeFileName(std::string_view text, bool everywhere) {
  std::string result;
  size_t size = 0;  // of the name as the system stores it, where 255 bytes are the most
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    std::string character(text.substr(at, length));
    const bool unsafe = everywhere
                            ? static_cast<unsigned char>(text[at]) < ' ' || std::strchr("\\/:;,*?\"<>|", text[at])
                            : !text[at] || text[at] == '/';
    if (length == 1 && unsafe) character = "_";
    size += ToUtf8(character).size();
    if (size > 255) break;
    result += character;
  }
  return result;
}

std::string FormatThousands(int64_t number) {
  return FromUnicode(QLocale(QLocale::English).toString(qlonglong{number}));
}

std::string GetNowText() {
  return FormatDateTime("ddddd tt", QDateTime::currentDateTime());
}

}  // namespace vexlor
