/*
 * Goes through the logical lines of a text once and collects the marks at the start of comments
 * and the headings among the code. MarkScan jumps from comment to comment and passes each line it
 * has left behind to HeadingScan, in rising order. At the end the two results, each sorted
 * already, are merged by place. The scan works on views into TextLines, which must therefore
 * outlive it.
 */
#include "picking/mark_scan.h"

#include <array>
#include <optional>

#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// In bytes; from this length on, a heading or the text of a mark takes in no further lines. A
// single line may still be longer.
constexpr std::size_t longText = 1000;

// Unsigned, since bytes from 128 on would be negative as plain char and pass for blanks. Control
// characters and zero count as blank.
bool IsBlank(char c) {
  return static_cast<unsigned char>(c) <= ' ';
}

std::string_view TrimRight(std::string_view text) {
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

// Is given the lines of a text one after the other.
class HeadingScan {
 public:
  explicit HeadingScan(const HeadingRules& rules)
      : rules_(rules), regExp_(static_cast<int>(rules.patterns.size() + rules.exclusions.size())) {}

  // Matches against the text but records the whole line, comments included. In free format the
  // gathered text is recorded instead.
  void Line(int line, std::string_view text, std::string_view wholeLine) {
    if (rules_.patterns.empty()) return;
    if (rules_.freeFormat)
      Gather(line, text);
    else if (!wholeLine.empty() && Match(text) > 0)
      Add(line, std::string(wholeLine));
  }
  // A heading still open at the end of the text is added only here.
  std::vector<FoundMark> Take() {
    if (start_ >= 0) Add(start_, std::move(gathered_));
    return std::move(found_);
  }

 private:
  void Add(int line, std::string text) {
    found_.push_back({.kind = AnchorKind::Header, .text = std::move(text), .place = {line, 0}, .textPlace = {line, 0}});
  }

  // The length of the longest match.
  int Match(std::string_view text) {
    int longest = 0, at = 0, length = 0;
    for (const std::string& pattern : rules_.patterns) {
      // A match no longer than the best so far can't change the result, so the exclusions aren't
      // tried on it.
      if (regExp_.MatchPattern(pattern, text, at, length) <= 0 || length <= longest) continue;
      // Positions from the expression count from 1. The exclusions see only the part that matched,
      // not the rest of the line.
      const std::string_view match = text.substr(at - 1, length);
      int excludedAt = 0, excludedLength = 0;
      if (std::ranges::none_of(rules_.exclusions, [&](const std::string& exclusion) {
            return regExp_.MatchPattern(exclusion, match, excludedAt, excludedLength) > 0;
          }))
        longest = length;
    }
    return longest;
  }

  // A heading goes on while each added line makes the match longer. If "void f(int a," matches
  // with 13 characters and "void f(int a, int b)" with 20, the second line belongs to it. If "{"
  // then leaves it at 20, the heading is stored without "{" under its first line, and "{" is tried
  // as a new beginning.
  void Gather(int line, std::string_view text) {
    if (start_ >= 0) {
      const std::string before = gathered_;
      (gathered_ += ' ') += Trim(text);
      const int length = gathered_.size() < longText ? Match(gathered_) : 0;
      if (length > matched_) {
        matched_ = length;
        return;
      }
      Add(start_, before);
    }
    gathered_ = text;
    matched_ = Match(gathered_);
    start_ = matched_ > 0 ? line : -1;
  }

  const HeadingRules& rules_;
  TBRegExp regExp_;
  std::vector<FoundMark> found_;
  // A heading that may go on.
  std::string gathered_;
  // The line where the open heading began, or -1 when none is open.
  int start_ = -1;
  int matched_ = 0;
};

class MarkScan {
 public:
  MarkScan(const TextLines& lines, const std::vector<CommentBracket>& brackets, const MarkRules& rules,
           const HeadingRules& headings)
      : lines_(lines),
        brackets_(brackets),
        rules_(rules),
        discardComments_(headings.discardComments),
        headings_(headings) {
    // Lets NextComment dismiss most bytes with one look. Lead bytes are included because the
    // second byte of a character may look like the start of a comment and has to be skipped along
    // with the first.
    for (int c = 0; c < 256; ++c)
      if (IsLeadByte(static_cast<char>(c))) stops_[c] = true;
    for (const CommentBracket& bracket : brackets)
      if (!bracket.left.empty()) stops_[static_cast<unsigned char>(bracket.left[0])] = true;
  }

  std::vector<FoundMark> Run(const std::atomic<bool>& stop) {
    LinePosition at;
    while (at.line < lines_.Count() && !stop) {
      const std::string_view line = lines_[at.line];
      const int from = at.byte;
      const CommentBracket* bracket = NextComment(line, at.byte);
      if (discardComments_) code_ += line.substr(from, bracket ? at.byte - from : line.size());
      if (discardComments_ && bracket) code_ += ' ';
      if (!bracket) {
        at = {at.line + 1, 0};
      } else {
        at.byte += static_cast<int>(bracket->left.size());
        if (auto mark = ReadMark(at, *bracket)) found_.push_back(std::move(*mark));
        // Starts again right behind the opening bracket, as ReadMark moves only its own copy of
        // the position.
        at = EndOfComment(at, *bracket, stop);
      }
      for (; codeLine_ < at.line; ++codeLine_) {
        headings_.Line(codeLine_, discardComments_ ? std::string_view(code_) : lines_[codeLine_], lines_[codeLine_]);
        code_.clear();
      }
    }
    std::vector<FoundMark> headings = headings_.Take(), all;
    all.reserve(found_.size() + headings.size());
    // Both inputs must be sorted by place. A heading stands at byte 0 and comes before a mark at
    // the same place, as merge prefers its first input.
    std::merge(std::make_move_iterator(headings.begin()), std::make_move_iterator(headings.end()),
               std::make_move_iterator(found_.begin()), std::make_move_iterator(found_.end()), std::back_inserter(all),
               [](const FoundMark& a, const FoundMark& b) { return a.place < b.place; });
    return all;
  }

 private:
  // Moves on to the next comment in the line.
  const CommentBracket* NextComment(std::string_view line, int& byte) const {
    for (std::size_t i = byte; i < line.size(); ++i) {
      if (!stops_[static_cast<unsigned char>(line[i])]) continue;
      // The first bracket that fits wins, so the order of the brackets decides where one begins
      // with another. The byte stays as it was when no comment is found.
      for (const CommentBracket& bracket : brackets_)
        if (!bracket.left.empty() && line.substr(i).starts_with(bracket.left)) {
          byte = static_cast<int>(i);
          return &bracket;
        }
      if (IsLeadByte(line[i])) ++i;
    }
    return nullptr;
  }

  // Gives the position behind the closing bracket. A comment that is never closed runs to the line
  // after the last, which ends Run.
  LinePosition EndOfComment(LinePosition at, const CommentBracket& bracket, const std::atomic<bool>& stop) const {
    if (bracket.right.empty()) return {at.line + 1, 0};
    for (; at.line < lines_.Count() && !stop; at = {at.line + 1, 0}) {
      const std::size_t end = lines_[at.line].find(bracket.right, at.byte);
      if (end != std::string_view::npos) return {at.line, static_cast<int>(end + bracket.right.size())};
    }
    return at;
  }

  std::optional<FoundMark> ReadMark(LinePosition at, const CommentBracket& bracket) const {
    std::string_view line = lines_[at.line];
    const auto skipBlanks = [&] {
      while (at.byte < static_cast<int>(line.size()) && IsBlank(line[at.byte])) ++at.byte;
    };
    // A mark may stand on a later line than the opening bracket, but only in a comment with a
    // closing one. After the loop there is a character at the position, so line[at.byte] below is
    // valid.
    for (skipBlanks(); at.byte == static_cast<int>(line.size()); skipBlanks()) {
      if (bracket.right.empty() || at.line + 1 >= lines_.Count()) return {};
      at = {at.line + 1, 0};
      line = lines_[at.line];
    }
    FoundMark mark{.place = at};
    std::string guid;
    if (rules_.uuid && std::isxdigit(static_cast<unsigned char>(line[at.byte])) &&
        ReadGuidText(line, at.byte + 1, &guid)) {
      mark.kind = AnchorKind::Uuid;
      mark.textPlace = at;
      // The text form of a GUID: 32 hexadecimal digits and 4 hyphens.
      at.byte += 36;
      mark.text = guid + " " + ReadText(mark.place, at, bracket);
      return mark;
    }
    if (line.size() < at.byte + 4u) return {};
    mark.code = CodeOfMark(line.substr(at.byte, 4));
    mark.kind = rules_.KindOf(mark.code);
    if (mark.kind == AnchorKind::None) return {};
    mark.done = mark.code == DoneCode;
    at.byte += 4;
    skipBlanks();
    // Blanks may stand between the mark word and its colon; without a colon it is no mark.
    if (at.byte == static_cast<int>(line.size()) || line[at.byte] != ':') return {};
    ++at.byte;
    mark.text = ReadText(mark.place, at, bracket);
    skipBlanks();
    mark.textPlace = at;
    return mark;
  }

  std::string ReadText(LinePosition mark, LinePosition at, const CommentBracket& bracket) const {
    std::string text;
    if (!bracket.right.empty()) {
      // Lines are joined by one blank each up to the closing bracket; the blank in front of the
      // first goes with the last Trim.
      for (; at.line < lines_.Count() && text.size() < longText; at = {at.line + 1, 0}) {
        const std::string_view rest = lines_[at.line].substr(at.byte);
        const std::size_t end = rest.find(bracket.right);
        (text += ' ') += Trim(rest.substr(0, end));
        if (end != std::string_view::npos) break;
      }
      return Trim(text);
    }
    // Comments right below, in the same column, go on with the text.
    const std::string_view line = lines_[mark.line], before = TrimRight(line.substr(0, mark.byte));
    text = line.substr(at.byte);
    for (int next = mark.line + 1; next < lines_.Count() && text.size() < longText; ++next) {
      const std::string_view below = lines_[next];
      if (TrimRight(below.substr(0, mark.byte)) != before) break;
      const std::string more = below.size() > static_cast<std::size_t>(mark.byte) ? Trim(below.substr(mark.byte)) : "";
      // A colon or a GUID may begin a mark of its own, so the text ends before that line.
      if (more.find(':') != std::string::npos || ReadGuidText(more, 1)) break;
      (text += ' ') += more;
    }
    return Trim(text);
  }

  const TextLines& lines_;
  const std::vector<CommentBracket>& brackets_;
  const MarkRules& rules_;
  std::array<bool, 256> stops_{};  // bytes that may begin a comment, or a character of two bytes
  std::vector<FoundMark> found_;
  // What the present line holds apart from its comments.
  const bool discardComments_;
  std::string code_;
  // The first line not yet passed to the headings.
  int codeLine_ = 0;
  HeadingScan headings_;
};

}  // namespace

TextLines::TextLines(RowStore rows) : rows_(std::move(rows)) {
  lines_.reserve(rows_.LineCount() + 1);
  for (int row = 0; row < rows_.Count(); ++row) {
    if (rows_.Attribute(row) != raWrapped) {
      lines_.push_back(rows_.Text(row));
      continue;
    }
    // Rows "ab", wrapped, and "cd" become the line "abcd". The view is taken only when the string
    // is complete, as appending can move its characters. A deque leaves earlier strings where they
    // are when it grows; in a vector the short ones would move and their views dangle.
    std::string& line = joined_.emplace_back(rows_.Text(row));
    while (rows_.Attribute(row) == raWrapped && row + 1 < rows_.Count()) line += rows_.Text(++row);
    lines_.push_back(line);
  }
}

std::vector<FoundMark> FindMarks(const TextLines& lines, const std::vector<CommentBracket>& brackets,
                                 const MarkRules& rules, const HeadingRules& headings, const std::atomic<bool>& stop) {
  return MarkScan(lines, brackets, rules, headings).Run(stop);
}

}  // namespace vexlor
