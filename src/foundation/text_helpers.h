#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Compare at most n bytes, a double-byte character as one unit. NoCase takes ASCII letters of either case as equal;
// it is the program's equality of names, keys, extensions and macros.
int CompareMBCS(std::string_view a, std::string_view b, size_t n = 0x7FFFFFFF);
int CompareMBCSNoCase(std::string_view a, std::string_view b, size_t n = 0x7FFFFFFF);
inline bool SameText(std::string_view a, std::string_view b) {
  return a.size() == b.size() && CompareMBCSNoCase(a, b) == 0;
}

// Orders maps and sets by name without letter case.
struct LessNoCase {
  using is_transparent = void;
  bool operator()(std::string_view a, std::string_view b) const { return CompareMBCSNoCase(a, b) < 0; }
};

// The same order, for long lists.
void SortNoCase(std::vector<std::string>& texts);

// Positions count from 1; 0 means absent. A match never starts inside a double-byte character.
int PosMBCS(std::string_view text, std::string_view sought, bool caseSensitive = true);
int LastPos(std::string_view sought, std::string_view text);

// A file name as a menu or tab caption, and a caption as plain text.
std::string EscapeAmpersands(std::string_view text);
std::string RemoveAmpersands(std::string_view text);

// Appends the trimmed items between separators. The escape byte (0 for none) stays in its item with the byte after it.
void SplitText(std::string_view text, std::vector<std::string>& items, char separator, char escape = 0);
std::vector<std::string> SplitText(std::string_view text, char separator, char escape = 0);
// The lines of a text without their ends, which may be CR LF, CR or LF. An end at the very end begins no further line.
std::vector<std::string> SplitLines(std::string_view text);
// Calls back with each of them, as long as the text lives.
template <class Callback>
void ForEachLine(std::string_view text, Callback callback) {
  size_t lineFeed = 0;
  for (size_t at = 0, end; at < text.size(); at = end + (text.substr(end, 2) == "\r\n" ? 2 : 1)) {
    if (lineFeed <= at) lineFeed = std::min(text.find('\n', at), text.size());
    end = std::min(text.substr(0, lineFeed).find('\r', at), lineFeed);
    callback(text.substr(at, end - at));
  }
}
int CountLineBreaks(std::string_view text);
// The backslashes that a text ends with, but for one that belongs to a double-byte character.
std::string_view EndingBackslashes(std::string_view text);
// The bytes of the blanks that a text begins with: spaces, tabs and full-width spaces.
std::size_t LeadingBlanks(std::string_view text);
// The same before the first line's own text; none in a line of blanks.
std::size_t Indentation(std::string_view text);
// The text with its line ends, whichever they are, as those of all texts in the program.
std::string WithCrlf(std::string text);
// The same with line feeds alone, for expressions.
std::string WithLineFeeds(std::string_view text);
void RemoveDuplicateStrings(std::vector<std::string>& items);
std::string Trim(std::string_view text);  // of blanks and control characters

std::string NewGuidText();
// True when 36 characters from the position (counted from 1) are a GUID and nothing visible follows them.
bool ReadGuidText(std::string_view text, int position, std::string* guid = nullptr);

// A name for a file, cut to the length that fits. Signs that some system forbids become "_", or only those of this one.
std::string MakeSafeFileName(std::string_view text, bool everywhere = true);
std::string FormatThousands(int64_t number);
std::string GetNowText();  // "2024/01/31 09:05:00"

}  // namespace vexlor
