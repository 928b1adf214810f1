#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "editor/positions.h"
#include "foundation/finder.h"
#include "platform/regex.h"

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

struct SearchHit {
  LinePosition start;
  LinePosition end;
  int length = 0;  // in bytes, a line break counting two
  bool operator==(const SearchHit&) const = default;
};

struct SearchRange {
  LinePosition start;
  LinePosition end;
  // An empty match at this place is no hit, since the hit before has been there or ends there: "x*" finds "x" and not
  // once more the nothing behind it.
  std::optional<LinePosition> notHere = {};
};

// Searches a text line by line, which must stay as it is meanwhile. The search text is in its escaped form; with line
// breaks in it that many lines are searched as one, or all of them where an expression leaves their number open.
class DocumentFinder {
 public:
  DocumentFinder(const RowStore& rows, std::string searchText, SearchOptions options);

  // The first hit in the range, or the last one when searching backward.
  std::optional<SearchHit> Find(SearchRange range);
  // What is left of a range to be searched after a hit in it.
  SearchRange RestOf(const SearchRange& range, const SearchHit& hit) const;
  // What is to take the place of the hit just found.
  std::string Replacement(std::string_view replaceText) const;

  // Why the search has ended early, for the user: a broken expression, or one that got lost, and in which line.
  const std::string& Problem() const { return problem_; }

  // The place behind the last character of the text.
  LinePosition End() const;
  bool Backward() const { return options_ & soBackward; }

 private:
  bool IsRegExp() const { return options_ & soRegExp; }
  int RowOf(int line) const;
  int LineLength(int line) const;
  void AppendLine(std::string& text, int line) const;
  // Makes these lines the searched text, the last one up to a byte.
  void Load(int first, int last, int cut);
  LinePosition PlaceAt(int offset) const;
  // Of the match.
  SearchHit Hit() const;

  std::optional<SearchHit> FindInAll(SearchRange range);
  std::optional<SearchHit> Forward(SearchRange range);
  std::optional<SearchHit> Backward(SearchRange range);
  std::optional<SearchHit> FindForward(int offset);
  std::optional<SearchHit> FindBackward(int limit);
  void Fail(const std::string& error, bool tooComplicated, int line);
  std::optional<SearchHit> FindPlain(int offset);
  // The next match that lies in the text; false also when the engine gives up, which ends the whole search.
  bool Match(int offset);
  bool MatchUpTo(size_t end, int offset);
  bool IsAccepted() const;
  int NextStart(int offset) const;

  // Whole lines, searched quickly as one text.
  struct Block {
    int first;
    int end;
    std::string_view text;
  };
  // The next line from this one on towards the last that may hold a hit.
  int Skip(int line, int last);
  Block BlockAt(int line, std::deque<std::string>& copies) const;
  size_t FirstWithHit(const std::vector<Block>& blocks);
  bool MayHoldHit(std::string_view block);

  const RowStore& rows_;
  std::string searchText_;
  SearchOptions options_;
  bool replacesByRegExp_;
  int lineBreaks_;
  bool joinsAll_ = false;
  CBoyerMooreFinder finder_;
  std::optional<Regex> regex_;
  std::atomic<bool> quick_;  // blocks of lines can be searched
  std::optional<Regex> blockRegex_;
  CBoyerMooreFinder blockFinder_;  // for a text that each match holds

  // The lines that are being searched.
  std::string_view text_;
  std::string_view seen_;  // with what follows it, at which an expression may look
  std::string joined_;
  int firstLine_ = -1;
  LinePosition loadedEnd_;
  std::vector<int> lineStarts_;
  bool cutInWord_ = false;

  mutable int knownLine_ = -2;
  mutable int knownRow_ = 0;
  mutable int measuredLine_ = -1;
  mutable int measuredLength_ = 0;

  std::optional<LinePosition> notHere_;
  RegexMatch match_;  // the last one, in seen_
  // Lines of a block with a hit, which are searched one by one.
  int knownFirst_ = 0;
  int knownEnd_ = 0;
  std::string problem_;
};

}  // namespace vexlor
