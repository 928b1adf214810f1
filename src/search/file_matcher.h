#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "foundation/finder.h"
#include "foundation/reg_exp.h"
#include "search/byte_finder.h"

namespace vexlor {

// Line ends are CR LF, CR or LF.
int CountLines(std::string_view text);

// The lines in which places of a text stand, one place after the other. Line ends are CR LF.
class LinesAround {
 public:
  explicit LinesAround(std::string_view text);

  void MoveTo(std::size_t start, std::size_t length);
  int Line() const { return line_; }  // from 1
  std::size_t Start() const { return start_; }
  std::string_view Text() const { return text_.substr(start_, end_ - start_); }

 private:
  std::string_view text_;
  int line_ = 1;
  std::size_t start_ = 0;
  std::size_t next_;  // the end of the first of the lines
  std::size_t end_;   // and of the last one
};

// What a search or replacement in files looks for. It is prepared once, and then used by all threads.
class FileMatcher {
 public:
  // The text in its escaped form. The options are those of SearchOption. A search ends early once `stop` is set.
  FileMatcher(const std::string& searchText, std::uint8_t options, const std::atomic<bool>& stop);

  // The text that is really looked for, as the status line shows it.
  std::string ShownText() const;
  bool Stopped() const { return stop_; }

  // A hit in some lines of a text (one, unless line breaks are looked for), which begin at `offset` there. Lines count
  // from 1, all else from 0.
  struct Hit {
    int line = 0;
    std::string_view lines;
    std::size_t start = 0;
    std::size_t length = 0;
    std::size_t offset = 0;
    // The same with the groups of an expression, in the text that it has seen.
    const RegexMatch& match;
    std::string_view seen;
  };
  // Returns false to end the search.
  using Found = std::function<bool(const Hit& hit)>;

  // Both throw when the expression is too complicated for a line. What was found before counts.
  // Searches the program's text.
  void Search(std::string_view text, const Found& found) const;
  // Searches the bytes of a file in that character code (see JConvert), of which it converts no more than it has to, or
  // a part of them that begins with that line.
  void SearchFile(std::string_view bytes, std::uint8_t code, const Found& found, int firstLine = 1) const;
  // Whether parts of whole lines give all hits, in a code that has ASCII in it.
  bool SearchesLineByLine() const { return !overLines_; }
  static bool HasAscii(std::uint8_t code);
  // Every hit holds a certain text, a needle, in the bytes of a file whose code has ASCII in it: its greatest length,
  // 0 when there is none, and whether the bytes hold it in any such code.
  std::size_t LongestNeedle() const;
  bool HoldsNeedle(std::string_view bytes) const;

 private:
  // How to get from bytes to what may be a hit, and from the bytes of a line to the program's text.
  struct Bytes {
    std::string_view text;
    const ByteFinder* finder = nullptr;
    std::uint8_t code = 0;  // 0 for the program's own text
    int firstLine = 1;
  };
  void SearchLines(const Bytes& bytes, const Found& found) const;
  void SearchOverLines(std::string_view text, std::string_view searched, const Found& found) const;
  std::size_t NextChance(const Bytes& bytes, std::size_t from, bool& quick) const;
  // The next hit from a place on. An empty match at `notHere`, where the last one ends, is none; see SearchRange.
  bool FindIn(std::string_view lines, std::size_t from, std::size_t notHere, RegexMatch& match) const;

  const std::string plain_;
  const std::uint8_t options_;
  const std::atomic<bool>& stop_;
  bool overLines_;  // line breaks are looked for
  std::optional<Regex> regex_;
  // Finds the lines with a match in a text of many; only where that is sure to miss none.
  std::optional<Regex> quickRegex_;
  CBoyerMooreFinder finder_;
  ByteFinder ownBytes_;
  struct Encoded {
    std::uint8_t code;
    ByteFinder finder;
  };
  // What every hit holds, in each code; none when that can't be told.
  std::vector<Encoded> encoded_;
  bool sameInAll_ = false;
};

}  // namespace vexlor
