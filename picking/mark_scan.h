#pragma once

#include <atomic>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "editor/positions.h"
#include "editor/row_store.h"
#include "picking/mark_rules.h"

namespace vexlor {

// How comments begin and end in a kind of file; without an end they last to the end of the line.
struct CommentBracket {
  std::string left;
  std::string right;

  bool operator==(const CommentBracket&) const = default;
};

// The logical lines of a text, however it is wrapped. Keeps the rows, which other threads may go on changing.
class TextLines {
 public:
  explicit TextLines(RowStore rows);
  TextLines(const TextLines&) = delete;
  TextLines& operator=(const TextLines&) = delete;

  int Count() const { return static_cast<int>(lines_.size()); }
  std::string_view operator[](int line) const { return lines_[line]; }

 private:
  RowStore rows_;
  std::vector<std::string_view> lines_;
  std::deque<std::string> joined_;
};

// Which lines head a part of the text, such as a function.
struct HeadingRules {
  // One of these expressions matches, in a place where none of the others does.
  std::vector<std::string> patterns;
  std::vector<std::string> exclusions;
  // Comments are left out first.
  bool discardComments = false;
  // A heading may go on over lines, as long as more of it matches.
  bool freeFormat = false;
};

// A mark or a heading as it stands in the text.
struct FoundMark {
  AnchorKind kind = AnchorKind::None;
  MarkCode code = 0;
  bool done = false;
  std::string text;
  LinePosition place;      // of the mark word
  LinePosition textPlace;  // of what follows its colon
};

// The headings of a text and the marks in its comments, in their order. Ends early, with what it has, once it is told
// to stop.
std::vector<FoundMark> FindMarks(const TextLines& lines, const std::vector<CommentBracket>& brackets,
                                 const MarkRules& rules, const HeadingRules& headings, const std::atomic<bool>& stop);

}  // namespace vexlor
