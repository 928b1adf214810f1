#pragma once

#include <array>
#include <atomic>
#include <string>
#include <string_view>
#include <vector>

#include "editor/positions.h"
#include "editor/row_store.h"
#include "picking/mark_rules.h"

namespace vexlor {

class HeadingRun;

// How comments begin and end in a kind of file; without an end they last to the end of the line.
struct CommentBracket {
  std::string left;
  std::string right;

  bool operator==(const CommentBracket&) const = default;
};

// Which lines head a part of the text, such as a function.
struct HeadingRules {
  // One of these expressions matches, in a place where none of the others does.
  std::vector<std::string> patterns;
  std::vector<std::string> exclusions = {};
  // Comments are left out first.
  bool discardComments = false;
  // A heading may go on over lines, as long as more of it matches.
  bool freeFormat = false;

  bool operator==(const HeadingRules&) const = default;
};

struct ScanRules {
  std::vector<CommentBracket> comments;
  MarkRules marks;
  HeadingRules headings = {};

  bool operator==(const ScanRules&) const = default;
};

// A mark or a heading as it stands in the text.
struct FoundMark {
  AnchorKind kind = AnchorKind::None;
  bool done = false;
  MarkCode code = 0;
  std::array<char, 4> word = {};  // as it is written, perhaps in small letters
  std::string text;
  LinePosition place;      // of the mark word
  LinePosition textPlace;  // of what follows its colon

  bool operator==(const FoundMark&) const = default;
};

// A text that has been looked through. What is found when it has changed takes less time then.
struct ScannedText {
  RowStore rows;
  ScanRules rules;
  // Some lines that begin outside of comments and headings, where reading can begin.
  std::vector<int> starts;
};

// What takes the place of the marks in some lines of the earlier text. Those behind them have moved with their lines.
struct FoundMarks {
  int firstLine = 0;
  int endLine = std::numeric_limits<int>::max();
  int moved = 0;
  std::vector<FoundMark> marks;
};

// The headings of a text and the marks in its comments, in their order. `scanned` is the earlier text, or an empty one,
// and becomes this one. A plug-in may look for the headings; it is then told each line of the text, and tells where
// there are comments. Once told to stop it ends early, and what it gives is of no use.
FoundMarks FindMarks(ScannedText& scanned, RowStore rows, ScanRules rules, HeadingRun* plugin,
                     const std::atomic<bool>& stop);

// Whether a comment can begin at a place: in another one it would end that, in a string it would be none, and behind a
// backslash it would part joined lines. One on a line of its own stands above the line where all of this begins.
struct CommentPlace {
  bool free;
  int line;
};
CommentPlace FindCommentPlace(const RowStore& rows, std::vector<CommentBracket> comments, LinePosition place);

}  // namespace vexlor
