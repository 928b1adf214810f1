#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/errors.h"

struct re_pattern_buffer;

namespace vexlor {

// A broken expression.
VEXLOR_EXCEPTION(ERegexError, Exception);
// One that is too complicated for a text: the search would take too long.
VEXLOR_EXCEPTION(ERegexLimit, ERegexError);

struct RegexOptions {
  bool ignoreCase = false;     // of ASCII letters
  bool lineAnchors = false;    // "^" and "$" match at line breaks too
  bool dotMatchesAll = false;  // "." matches line breaks too
  bool extended = false;       // blanks and comments in the expression are skipped
};

// Bytes of a text; both -1 for a group that took no part in the match.
struct RegexRange {
  int begin = -1;
  int end = -1;
};
// The whole match, then its groups.
using RegexMatch = std::vector<RegexRange>;

// A regular expression in Perl's syntax for the program's texts: a double-byte character is one character, and a
// line break is CR LF or LF. It can be shared by threads.
class Regex {
 public:
  Regex(std::string_view pattern, RegexOptions options);

  // Finds the first match that begins at `start` or later; what stands before it is seen by "^" and look-behind. It
  // ends at `limit` or before, where the text goes on for "$" and "\\z".
  bool Search(std::string_view text, size_t start, RegexMatch& match, size_t limit = std::string_view::npos) const;

  static std::string Version();

 private:
  std::shared_ptr<re_pattern_buffer> compiled_;
};

// An expression for texts in which each line ends in LF. Its author may have written "\r\n" for that.
struct LineExpression {
  explicit LineExpression(std::string_view written);

  std::string pattern;
  // Each match holds exactly that many, unless their number varies or depends on more of the text. An expression
  // without any is for single lines.
  int lineBreaks = 0;
  bool varies = false;
};

}  // namespace vexlor
