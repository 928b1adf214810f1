#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/finder.h"

namespace vexlor {

class RowStore;

// The bits of the search options as they are stored and handed around.
enum SearchOption : uint8_t {
  soMatchCase = 0x01,
  soWholeWord = 0x02,
  soRegExp = 0x04,
  soRegExpExtra = 0x08,  // blanks and comments in the expression are skipped
  soBackward = 0x10,
  soConfirm = 0x20  // ask before each replacement
};
using SearchOptions = uint8_t;

// A logical line and a byte in it.
struct SearchPlace {
  int line = 0;
  int character = 0;
  auto operator<=>(const SearchPlace&) const = default;
};

struct SearchRange {
  SearchPlace start;
  SearchPlace end;
};

struct SearchHit {
  SearchPlace start;
  SearchPlace end;
  int length = 0;  // in bytes, a line break counting two
  bool operator==(const SearchHit&) const = default;
};

// Searches a text line by line, which must stay as it is meanwhile. The search text is in its escaped form; with line
// breaks in it that many lines are searched as one, and an expression for a selection sees all of that as one text.
class DocumentFinder {
 public:
  DocumentFinder(const RowStore& rows, std::string searchText, SearchOptions options, bool inSelection);

  // The first hit in the range, or the last one when searching backward. An empty match at `notHere`, where one was
  // found before, is none.
  std::optional<SearchHit> Find(SearchRange range, std::optional<SearchPlace> notHere = {});
  // What is to take the place of the hit just found.
  std::string Replacement(std::string_view replaceText);

  // The place behind the last character of the text.
  SearchPlace End() const;
  bool Backward() const { return options_ & soBackward; }

 private:
  bool IsRegExp() const { return options_ & soRegExp; }
  int RowOf(int line) const;
  int LineLength(int line) const;
  void AppendLine(std::string& text, int line) const;
  // Makes these lines the searched text, the last one up to a byte.
  void Load(int first, int last, int cut);
  SearchPlace PlaceAt(int offset) const;
  std::optional<SearchHit> HitAt(int offset, int length);

  std::optional<SearchHit> Forward(SearchRange range);
  std::optional<SearchHit> Backward(SearchRange range);
  std::optional<SearchHit> FindForward(int offset);
  std::optional<SearchHit> FindBackward(int limit);
  // Searches the text for the expression; false also when the engine gives up, which ends the whole search.
  bool Match(int offset, int& position, int& length);
  bool IsAccepted(int offset, int length) const;
  int NextStart(int offset) const;

  // The next line from this one on, up to the last, that may hold a hit: a quick search through whole blocks of lines.
  int SkipForward(int line, int last);
  int SkipBackward(int line, int first);
  bool MayHoldMatch(std::string_view block, int& position);

  const RowStore& rows_;
  std::string searchText_;
  SearchOptions options_;
  bool replacesByRegExp_;
  int lineBreaks_;
  bool joinsAll_;
  bool quick_;
  uint16_t modifiers_;
  CBoyerMooreFinder finder_;

  // The lines that are being searched.
  std::string_view text_;
  std::string joined_;
  int firstLine_ = -1;
  SearchPlace loadedEnd_;
  std::vector<int> lineStarts_;
  bool cutInWord_ = false;

  mutable int knownLine_ = -2;
  mutable int knownRow_ = 0;
  mutable int measuredLine_ = -1;
  mutable int measuredLength_ = 0;

  std::optional<SearchPlace> notHere_;
  int hitOffset_ = 0;
  int knownFrom_ = -1;  // no line from this one up to the present one needs a quick search
  bool failed_ = false;
};

}  // namespace vexlor
