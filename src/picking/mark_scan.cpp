/*
 * Finds marks, UUIDs and headings in a copy of a document's rows. TextLines puts wrapped rows
 * together into logical lines, MarkScan walks from comment to comment and reads what stands at the
 * beginning of each, and HeadingScan gets the lines in order as they are passed. FindMarks keeps
 * rows, rules and restart lines in the ScannedText, so that a later pass with equal rules reads
 * only around the change. A plug-in can take the place of this walk and report through TellHeading
 * and TellComment. FindCommentPlace uses the same comment recognition for a single position.
 */
#include "picking/mark_scan.h"

#include <bitset>
#include <map>
#include <optional>

#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "picking/heading_plugins.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Limits the bytes gathered for one text. Each further line adds at least a blank, so a text also
// reaches at most this many lines below its mark; FindMarks relies on that when it decides how far
// to go back.
constexpr int longText = 1000;
// So far apart are the lines from which a text can be read again.
constexpr int startDistance = 256;
// 32 hexadecimal digits and four hyphens.
constexpr int guidLength = 36;

bool IsBlank(char c) {
  // The cast matters where char is signed: bytes from 0x80 on would be negative and count as
  // blanks.
  return static_cast<unsigned char>(c) <= ' ';
}

std::string_view TrimRight(std::string_view text) {
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

// The logical lines of a text, however it is wrapped.
class TextLines {
 public:
  // Equal counts mean that each row is a line, and Find can do without the search for rows.
  explicit TextLines(const RowStore& rows) : rows_(rows), wrapped_(rows.Count() != rows.LineCount()) {}

  int Count() const { return rows_.LineCount(); }
  std::string_view operator[](int line) const {
    if (line != line_) Find(line);
    return text_;
  }

 private:
  void Find(int line) const {
    const int row = !wrapped_ ? line : line == line_ + 1 ? nextRow_ : rows_.RowOfLine(line);
    line_ = line;
    text_ = rows_.Text(row);
    if (!wrapped_) return;
    bool together = true;
    for (nextRow_ = row + 1; rows_.Attribute(nextRow_ - 1) == raWrapped; ++nextRow_) {
      const std::string_view more = rows_.Text(nextRow_);
      // Rows that follow each other in memory need no copy; the view is simply made longer. A
      // single gap spoils it for the whole line.
      together = together && more.data() == text_.data() + text_.size();
      if (together) text_ = {text_.data(), text_.size() + more.size()};
    }
    if (together) return;
    // Joined once and then reused. Entries of a std::map stay in place, so views of earlier lines
    // remain valid while others are read, which ReadText needs when it compares lines.
    const auto [joined, isNew] = joined_.try_emplace(line);
    for (int next = row; isNew && next < nextRow_; ++next) joined->second += rows_.Text(next);
    text_ = joined->second;
  }

  const RowStore& rows_;
  const bool wrapped_;
  // The last line asked for.
  mutable int line_ = -1;
  mutable int nextRow_ = 0;
  mutable std::string_view text_;
  mutable std::map<int, std::string> joined_;  // lines whose rows stand apart in memory
};

// The bytes with which a match can begin at the start of a text: all, but for expressions such as "^[a-z_]+".
std::bitset<256> FirstBytes(std::string_view pattern) {
  // Used to skip the expressions for lines that cannot match. When in doubt the answer has to be
  // all bytes, since one missing byte would hide headings.
  const std::bitset<256> any = ~std::bitset<256>();
  const std::size_t end = pattern.find(']');
  if (!pattern.starts_with("^[") || end == pattern.npos || pattern.find('|') != pattern.npos) return any;
  // With these behind the bracket the set may match nothing at all, and then any byte can come
  // first.
  if (end + 1 < pattern.size() && std::strchr("*?{", pattern[end + 1])) return any;
  std::bitset<256> bytes;
  const std::string_view list = pattern.substr(2, end - 2);
  for (std::size_t i = 0; i < list.size(); ++i) {
    const bool range = i + 2 < list.size() && list[i + 1] == '-';
    const char last = list[range ? i + 2 : i];
    // Other signs, such as "^" for a negated set or a backslash, have meanings that are not worked
    // out here.
    if (!std::isalnum(static_cast<unsigned char>(list[i])) && list[i] != '_') return any;
    if (range && !std::isalnum(static_cast<unsigned char>(last))) return any;
    // "^[a-z_]+" sets 27 bits: the letters a to z and the underscore.
    for (int c = list[i]; c <= last; ++c) bytes.set(c);
    if (range) i += 2;
  }
  return bytes;
}

// Is given the lines of a text one after the other.
class HeadingScan {
 public:
  explicit HeadingScan(const HeadingRules& rules)
      : rules_(rules), regExp_(static_cast<int>(rules.patterns.size() + rules.exclusions.size())) {
    // A single expression without a known beginning sets all bits and so turns the shortcut off.
    for (const std::string& pattern : rules.patterns) firstBytes_ |= FirstBytes(pattern);
  }

  // The text is what the expressions see, perhaps without comments; the whole line is what the
  // list shows. In free format, the gathered text serves as both.
  void Line(int line, std::string_view text, std::string_view wholeLine) {
    if (rules_.freeFormat)
      Gather(line, text);
    else if (!wholeLine.empty() && Match(text) > 0)
      Add(line, std::string(wholeLine));
  }
  // A heading may go on with the next line.
  bool IsOpen() const { return start_ >= 0; }
  void Add(int line, std::string text) {
    found_.push_back({.kind = AnchorKind::Header, .text = std::move(text), .place = {line, 0}, .textPlace = {line, 0}});
  }
  std::vector<FoundMark> Take() {
    // The text may end while a heading is still open. Moves the findings out, so it is for one
    // call at the end.
    if (IsOpen()) Add(start_, std::move(gathered_));
    return std::move(found_);
  }

 private:
  // The length of the longest match.
  int Match(std::string_view text) {
    int longest = 0, at = 0, length = 0;
    if (!text.empty() && !firstBytes_[static_cast<unsigned char>(text[0])]) return 0;
    for (const std::string& pattern : rules_.patterns) {
      // Matches no longer than the best so far are skipped, so the first of equal length wins and
      // exclusions are tried only where they matter.
      if (regExp_.MatchPattern(pattern, text, at, length) <= 0 || length <= longest) continue;
      // Positions from the expression count from 1.
      const std::string_view match = text.substr(at - 1, length);
      int excludedAt = 0, excludedLength = 0;
      if (std::ranges::none_of(rules_.exclusions, [&](const std::string& exclusion) {
            return regExp_.MatchPattern(exclusion, match, excludedAt, excludedLength) > 0;
          }))
        longest = length;
    }
    return longest;
  }

  // A heading grows as long as another line makes the match longer. If the first line matches 12
  // bytes, and 20 with the second, but still 20 with the third, the first two become the heading,
  // and the third is tried as the beginning of a new one.
  void Gather(int line, std::string_view text) {
    if (start_ >= 0) {
      // Kept because the new line may turn out not to belong to the heading.
      const std::string before = gathered_;
      (gathered_ += ' ') += Trim(text);
      // A length of 0 closes a heading that has grown too long.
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
  std::bitset<256> firstBytes_;
  TBRegExp regExp_;
  std::vector<FoundMark> found_;
  // A heading that may go on.
  std::string gathered_;
  int start_ = -1;
  int matched_ = 0;
};

class MarkScan {
 public:
  // Keeps references to the lines, the rules and the stop flag, so these must outlive the scan.
  MarkScan(const TextLines& lines, const ScanRules& rules, const std::atomic<bool>& stop)
      : lines_(lines), comments_(rules.comments), rules_(rules.marks), stop_(stop), headings_(rules.headings) {
    wantsHeadings_ = !rules.headings.patterns.empty();
    discardComments_ = wantsHeadings_ && rules.headings.discardComments;
    // An empty left bracket would match everywhere, and the code below reads its first byte.
    std::erase_if(comments_, [](const CommentBracket& comment) { return comment.left.empty(); });
    std::bitset<256> first;
    for (const CommentBracket& comment : comments_) first.set(static_cast<unsigned char>(comment.left[0]));
    if (first.count() == 1) onlyFirst_ = comments_[0].left[0];
    // The second byte of a character may look like a letter or a bracket, but not like most signs.
    for (int c = 0; c < 256; ++c) stops_[c] = first[c] || IsLeadByte(static_cast<char>(c));
    // The search could hit the second half of a character, so such a byte needs the slower walk
    // through the line.
    if (IsTrailByte(onlyFirst_)) onlyFirst_ = 0;
    // In a text, apostrophes and quotation marks stand alone.
    quotes_ = std::ranges::none_of(comments_, [](const CommentBracket& comment) { return comment.left[0] == '<'; });
    // CodeOfMark ignores case, so both forms of the first letter are let through. This is only a
    // quick test; KindOf decides, also about built-in words that are switched off.
    const auto addWord = [this](MarkCode code) {
      const char letter = WordOfMark(code)[0];
      firstLetters_.set(static_cast<unsigned char>(letter));
      firstLetters_.set(static_cast<unsigned char>(std::tolower(static_cast<unsigned char>(letter))));
    };
    for (const MarkCode code : {TodoCode, DoneCode, TermCode}) addWord(code);
    for (const auto& marker : rules_.markers) addWord(marker.first);
  }

  // Reads from the start of a line that `isEnd` doesn't take for the end. Gives that line.
  template <class IsEnd>
  int Read(int from, IsEnd isEnd, std::vector<int>& starts) {
    // The position moves past one comment, or to the next line, in each round; codeLine follows
    // behind it, up to the lines whose code is complete.
    LinePosition at{from, 0};
    int codeLine = from;
    while (at.line < lines_.Count() && !stop_) {
      // Only here is nothing carried over from above, neither a comment nor a heading. That is
      // what makes a line fit to start from, or to stop at, in a later pass.
      if (at.byte == 0 && !headings_.IsOpen()) {
        if (isEnd(at.line)) break;
        if (starts.empty() || at.line >= starts.back() + startDistance) starts.push_back(at.line);
      }
      const std::string_view line = lines_[at.line];
      const int begin = at.byte;
      const CommentBracket* comment = NextComment(line, at.byte);
      if (discardComments_) code_ += line.substr(begin, comment ? at.byte - begin : line.size());
      if (discardComments_ && comment) code_ += ' ';
      if (!comment) {
        at = {at.line + 1, 0};
      } else {
        at.byte += static_cast<int>(comment->left.size());
        // ReadMark gets a copy of the position, so the end is looked for from the comment's
        // beginning whatever was read.
        if (auto mark = ReadMark(at, *comment)) found_.push_back(std::move(*mark));
        at = EndOfComment(at, *comment);
      }
      // Hands over each line that has been left behind. After a comment of several lines, the
      // lines within it have empty code, and what follows its end is gathered for the last line.
      for (; codeLine < at.line; ++codeLine) {
        if (!wantsHeadings_) continue;
        const std::string_view whole = lines_[codeLine];
        headings_.Line(codeLine, discardComments_ ? std::string_view(code_) : whole, whole);
        code_.clear();
      }
    }
    return at.line;
  }

  // Leaves headings and comments to a plug-in.
  void Tell(HeadingRun& plugin) {
    telling_ = this;
    run_ = plugin.Id;
    // Also resets the pointer when the plug-in throws, so it can't outlive this scan.
    const auto done = qScopeGuard([] { telling_ = nullptr; });
    std::string text;
    for (int line = 0; line < lines_.Count() && !stop_; ++line) plugin.Line(line, text = lines_[line]);
  }
  // Gives null for the number of any other run, or when no plug-in is being run on this thread.
  static MarkScan* Telling(std::uint32_t run) { return telling_ && telling_->run_ == run ? telling_ : nullptr; }
  void AddHeading(int line, std::string text) {
    if (line >= 0 && line < lines_.Count()) headings_.Add(line, std::move(text));
  }
  bool AddComment(LinePosition at) {
    if (at.line < 0 || at.line >= lines_.Count()) return false;
    const std::string_view line = lines_[at.line];
    if (at.byte < 0) {
      if (!line.empty()) headings_.Add(at.line, std::string(line));
      return !line.empty();
    }
    while (at.byte < static_cast<int>(line.size()) && IsBlank(line[at.byte])) ++at.byte;
    // The byte comes from the plug-in and may lie beyond the line, where substr would throw.
    const CommentBracket* comment = CommentAt(line.substr(std::min<std::size_t>(at.byte, line.size())));
    if (!comment) return false;
    at.byte += static_cast<int>(comment->left.size());
    auto mark = ReadMark(at, *comment);
    if (mark) found_.push_back(std::move(*mark));
    return mark.has_value();
  }

  // The line in which the comment or the string around a place begins.
  std::optional<int> Around(LinePosition place) const {
    // Whether a place is in a comment depends on all the text above, so this reads from the top.
    for (LinePosition at; at < place && at.line < lines_.Count();) {
      const std::string_view line = lines_[at.line];
      const LinePosition from = at;
      const CommentBracket* comment = NextComment(line, at.byte);
      // The next comment begins at or behind the place, so only a string on this same line can
      // still enclose it.
      if (at.line == place.line && (!comment || at.byte >= place.byte)) {
        if (quotes_ && EndOfString(line, from.byte, place.byte)) return at.line;
        break;
      }
      if (!comment) {
        at = {at.line + 1, 0};
        continue;
      }
      at.byte += static_cast<int>(comment->left.size());
      at = EndOfComment(at, *comment);
      // A place exactly at the comment's end is already outside. A comment without a right bracket
      // ends at the start of the next line, so the rest of its line is inside.
      if (place < at) return from.line;
    }
    return {};
  }

  std::vector<FoundMark> Take() {
    std::vector<FoundMark> all = headings_.Take();
    all.insert(all.end(), std::make_move_iterator(found_.begin()), std::make_move_iterator(found_.end()));
    const auto before = [](const FoundMark& a, const FoundMark& b) { return a.place < b.place; };
    // Headings were put in first, and the stable sort keeps them before marks of the same place.
    // Often the order is right already, as with headings alone.
    if (!std::ranges::is_sorted(all, before)) std::ranges::stable_sort(all, before);
    return all;
  }

 private:
  const CommentBracket* CommentAt(std::string_view text) const {
    // The first bracket that fits wins, so the order matters where one is the beginning of
    // another.
    for (const CommentBracket& comment : comments_)
      if (text.starts_with(comment.left)) return &comment;
    return nullptr;
  }

  // Moves on to the next comment in the line.
  const CommentBracket* NextComment(std::string_view line, int& byte) const {
    // The given byte must lie outside strings, as quotation marks are paired from there. It stays
    // unchanged when no comment follows.
    for (std::size_t i = byte; i < line.size(); ++i) {
      if (onlyFirst_) {
        i = line.find(onlyFirst_, i);
        if (i == line.npos) return nullptr;
      } else if (!stops_[static_cast<unsigned char>(line[i])]) {
        continue;
      }
      if (const CommentBracket* comment = CommentAt(line.substr(i))) {
        // In the line "a//b" // c, quotes included, the signs at byte 2 are in a string that ends
        // before byte 6; the search goes on there and finds the comment at byte 7.
        if (const std::size_t end = quotes_ ? EndOfString(line, byte, i) : 0) {
          byte = static_cast<int>(end);
          i = end - 1;
          continue;
        }
        byte = static_cast<int>(i);
        return comment;
      }
      // The second byte of a character must not be taken for a sign.
      if (IsLeadByte(line[i])) ++i;
    }
    return nullptr;
  }

  // The end of the string in which a place of the line stands, or 0. A mark without another one is no string.
  static std::size_t EndOfString(std::string_view line, std::size_t from, std::size_t place) {
    for (std::size_t i = from; i < place; i += CharacterLength(line, i)) {
      if (line[i] != '"' && line[i] != '\'') continue;
      std::size_t end = i + 1;
      while (end < line.size() && line[end] != line[i]) end += line[end] == '\\' ? 2 : CharacterLength(line, end);
      // Without a partner in the line it is just a sign, as the apostrophe in "don't", and must
      // not hide a comment behind it.
      if (end >= line.size()) continue;
      if (end >= place) return end + 1;
      // This string ended before the place; the loop goes on behind its closing mark.
      i = end;
    }
    return 0;
  }

  // Where the comment's end stands in the line, from a byte on.
  static std::size_t FindEnd(std::string_view line, const std::string& end, std::size_t from) {
    std::size_t found = line.find(end, from);
    // The plain search is enough unless the end's first byte can also be the second half of a
    // character. Then the line is walked character by character.
    if (found == line.npos || !IsTrailByte(end[0])) return found;
    for (std::size_t i = from; i < line.size(); i += CharacterLength(line, i))
      if (line.substr(i).starts_with(end)) return i;
    return line.npos;
  }

  LinePosition EndOfComment(LinePosition at, const CommentBracket& comment) const {
    if (comment.right.empty()) return {at.line + 1, 0};
    for (; at.line < lines_.Count() && !stop_; at = {at.line + 1, 0}) {
      const std::size_t end = FindEnd(lines_[at.line], comment.right, at.byte);
      if (end != std::string_view::npos) return {at.line, static_cast<int>(end + comment.right.size())};
    }
    return at;
  }

  std::optional<FoundMark> ReadMark(LinePosition at, const CommentBracket& comment) const {
    std::string_view line = lines_[at.line];
    const auto skipBlanks = [&] {
      while (at.byte < static_cast<int>(line.size()) && IsBlank(line[at.byte])) ++at.byte;
    };
    // In a bracketed comment the mark may stand on a later line, below blank ones. A comment that
    // ends with its line has no mark if nothing is in it.
    for (skipBlanks(); at.byte == static_cast<int>(line.size()); skipBlanks()) {
      if (comment.right.empty() || at.line + 1 >= lines_.Count()) return {};
      at = {at.line + 1, 0};
      line = lines_[at.line];
    }
    // ReadGuidText counts bytes from 1.
    if (rules_.uuid && ReadGuidText(line, at.byte + 1)) {
      const LinePosition text{at.line, at.byte + guidLength};
      return FoundMark{.kind = AnchorKind::Uuid,
                       .text = Trim(std::string(line.substr(at.byte, guidLength)) + " " + ReadText(at, text, comment)),
                       .place = at,
                       .textPlace = at};
    }
    // Rejects most comments before a code is made, and makes sure that four bytes can be read.
    if (!firstLetters_[static_cast<unsigned char>(line[at.byte])] || line.size() < at.byte + 4u) return {};
    const LinePosition place = at;
    const std::string_view word = line.substr(at.byte, 4);
    const MarkCode code = CodeOfMark(word);
    const AnchorKind kind = rules_.KindOf(code);
    if (kind == AnchorKind::None) return {};
    at.byte += 4;
    skipBlanks();
    if (at.byte == static_cast<int>(line.size()) || line[at.byte] != ':') return {};
    ++at.byte;
    // Read before the blanks are skipped; afterwards the position points at the text itself, for
    // textPlace.
    std::string text = Trim(ReadText(place, at, comment));
    skipBlanks();
    return FoundMark{.kind = kind,
                     .done = code == DoneCode,
                     .code = code,
                     .word = {word[0], word[1], word[2], word[3]},
                     .text = std::move(text),
                     .place = place,
                     .textPlace = at};
  }

  // Behind the colon, or a UUID.
  std::string ReadText(LinePosition mark, LinePosition at, const CommentBracket& comment) const {
    std::string text;
    if (!comment.right.empty()) {
      // Lines are trimmed and joined by blanks, up to the right bracket or the length limit. The
      // text begins with a blank, which the callers trim away.
      for (; at.line < lines_.Count() && text.size() < longText; at = {at.line + 1, 0}) {
        const std::string_view line = lines_[at.line];
        const std::size_t end = FindEnd(line, comment.right, at.byte);
        (text += ' ') += Trim(line.substr(at.byte, end == line.npos ? end : end - at.byte));
        if (end != line.npos) break;
      }
      return text;
    }
    // Comments right below, in the same column, go on with the text.
    const std::string_view line = lines_[mark.line], before = TrimRight(line.substr(0, mark.byte));
    text = line.substr(at.byte);
    for (int next = mark.line + 1; next < lines_.Count() && text.size() < longText; ++next) {
      const std::string_view below = lines_[next];
      if (TrimRight(below.substr(0, mark.byte)) != before) break;
      const std::string more = below.size() > static_cast<std::size_t>(mark.byte) ? Trim(below.substr(mark.byte)) : "";
      // A colon or a UUID suggests an entry of its own, so the text ends above it.
      if (more.find(':') != std::string::npos || ReadGuidText(more, 1)) break;
      (text += ' ') += more;
    }
    return text;
  }

  // One for each thread, so that recognitions running at the same time don't get each other's
  // findings.
  static thread_local MarkScan* telling_;

  const TextLines& lines_;
  std::vector<CommentBracket> comments_;
  const MarkRules& rules_;
  const std::atomic<bool>& stop_;
  std::bitset<256> stops_;         // bytes that may begin a comment, or a character of two bytes
  bool quotes_ = false;            // comments don't begin in strings
  char onlyFirst_ = 0;             // the one byte with which all comments begin, when no character ends in it
  std::bitset<256> firstLetters_;  // of mark words
  std::vector<FoundMark> found_;
  std::uint32_t run_ = 0;

  HeadingScan headings_;
  bool wantsHeadings_;
  bool discardComments_;
  std::string code_;  // what the present line holds apart from its comments
};

thread_local MarkScan* MarkScan::telling_ = nullptr;

}  // namespace

FoundMarks FindMarks(ScannedText& scanned, RowStore rows, ScanRules rules, HeadingRun* plugin,
                     const std::atomic<bool>& stop) {
  // From here on the ScannedText holds the new rows and rules, with no restart lines yet; the old
  // state serves for comparison only.
  const ScannedText before = std::exchange(scanned, {std::move(rows), std::move(rules), {}});
  const TextLines lines(scanned.rows);
  MarkScan scan(lines, scanned.rules, stop);
  FoundMarks found;
  if (plugin) {
    scan.Tell(*plugin);
  } else if (scanned.rules.comments.empty() && scanned.rules.headings.patterns.empty()) {
    // Plain text has nothing to look for, however long it is.
  } else if (before.starts.empty() || !(before.rules == scanned.rules)) {
    // No usable earlier pass, or other rules: everything is read, and the restart lines are
    // collected on the way.
    scan.Read(
        0, [](int) { return false; }, scanned.starts);
  } else {
    // A mark has at most so many lines below it that belong to its text.
    const auto [same, sameEnd] = scanned.rows.CommonLines(before.rows);
    // Lines added, or removed when negative. An unchanged line near the end has its old number
    // plus this.
    const int oldCount = before.rows.LineCount(), moved = lines.Count() - oldCount;
    const auto& starts = before.starts;
    const auto first = std::ranges::upper_bound(starts, std::max(same - longText - 1, 0)) - 1;
    // Without the line at which reading begins, as Read enters that one itself.
    scanned.starts.assign(starts.begin(), first);
    found.firstLine = *first;
    auto next = std::ranges::lower_bound(starts, oldCount - sameEnd);
    const int end = scan.Read(
        *first,
        [&](int line) {
          while (next != starts.end() && *next + moved < line) ++next;
          // Here the old pass was outside any comment or heading, too, and the lines from here on
          // are the same, so its findings still hold.
          return next != starts.end() && *next + moved == line;
        },
        scanned.starts);
    if (end < lines.Count()) {
      // In the old numbering, 1536 in the example: earlier findings from there on remain and only
      // move by three lines.
      found.endLine = end - moved;
      found.moved = moved;
      for (; next != starts.end(); ++next) scanned.starts.push_back(*next + moved);
    }
  }
  found.marks = scan.Take();
  // A text that will be read anew in any case need not be kept.
  if (scanned.starts.empty()) scanned.rows.Clear();
  return found;
}

CommentPlace FindCommentPlace(const RowStore& rows, std::vector<CommentBracket> comments, LinePosition place) {
  const TextLines lines(rows);
  const ScanRules rules{.comments = std::move(comments), .marks = {}};
  const std::atomic<bool> stop = false;
  const std::optional<int> around = MarkScan(lines, rules, stop).Around(place);
  // A backslash at the end continues a line in the next one.
  const auto isJoined = [&](int line) {  // with the next one
    return line >= 0 && line < lines.Count() && !EndingBackslashes(lines[line]).empty();
  };
  // Behind the last backslash, new text would come between it and the line's end.
  const bool atEnd = isJoined(place.line) && place.byte >= static_cast<int>(lines[place.line].size());
  // Begins at the comment or string around the place, if there is one, then goes up to the first
  // of the lines joined by backslashes.
  int line = around.value_or(place.line);
  while (isJoined(line - 1)) --line;
  return {!around && !atEnd, line};
}

void TellHeading(std::uint32_t run, int line, std::string text) {
  // Without a matching run on this thread the heading is dropped silently.
  if (MarkScan* scan = MarkScan::Telling(run)) scan->AddHeading(line, std::move(text));
}

bool TellComment(std::uint32_t run, int line, int byte) {
  MarkScan* scan = MarkScan::Telling(run);
  return scan && scan->AddComment({line, byte});
}

}  // namespace vexlor
