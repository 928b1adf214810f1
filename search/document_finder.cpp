/*
 * Searches the lines of a row store for plain text or an expression, forward or backward within a
 * range, and works out the replacement of a hit. Mostly it goes line by line: blocks of rows that
 * can't hold a hit are skipped, the next line is loaded into text_, and a match there is turned
 * back into line and character. Replacement matches again in the loaded text, so it belongs right
 * after the hit. What is remembered of rows and lines holds only while they stay unchanged.
 */
#include "search/document_finder.h"

#include "editor/row_store.h"
#include "foundation/double_byte.h"
#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"

namespace vexlor {

namespace {

int CountLineBreaks(std::string_view text) {
  int count = 0;
  for (size_t at = 0; (at = text.find("\r\n", at)) != text.npos; at += 2) ++count;
  return count;
}

// Whether an expression that matches within a line also matches there when the lines around it are searched, too.
bool SeesOnlyItsLine(std::string_view pattern) {
  for (size_t at = 0; at + 1 < pattern.size(); at += std::max<size_t>(CharacterLength(pattern, at), 1)) {
    const char next = pattern[at + 1];
    switch (pattern[at]) {
      case '(':
        if (next == '?' && !pattern.substr(at).starts_with("(?:")) return false;
        break;
      case '\\':
        if (std::string_view("AzZGKB").find(next) != std::string_view::npos) return false;
        // The escaped character goes with its backslash, so that in "\(?" the bracket isn't taken
        // for the start of a group.
        ++at;
        break;
      case '*':
      case '+':
      case '?':
      case '}':
        if (next == '+') return false;
        break;
    }
  }
  return true;
}

// An even number of backslashes before the "$" leaves it an anchor: "a\$" has one and ends in a
// plain dollar sign, "a\\$" has two and ends in an anchor.
bool EndsWithAnchor(std::string_view pattern) {
  if (!pattern.ends_with('$')) return false;
  pattern.remove_suffix(1);
  size_t backslashes = 0;
  while (backslashes < pattern.size() && pattern[pattern.size() - 1 - backslashes] == '\\') ++backslashes;
  return backslashes % 2 == 0;
}

}  // namespace

DocumentFinder::DocumentFinder(const RowStore& rows, std::string searchText, SearchOptions options, bool inSelection)
    : rows_(rows), searchText_(std::move(searchText)), options_(options), replacesByRegExp_(options & soRegExp) {
  // Without operators the text is sought as plain text. replacesByRegExp_ was set from the options
  // before this, so the replacement is still worked out as that of an expression.
  if (!HasRegExpOperators(searchText_)) options_ &= ~soRegExp;
  const std::string plain = UnescapeControlChars(searchText_);
  lineBreaks_ = CountLineBreaks(plain);
  joinsAll_ = lineBreaks_ > 0 && inSelection && IsRegExp() && !Backward();
  quick_ = lineBreaks_ == 0 && (!IsRegExp() || SeesOnlyItsLine(searchText_));
  modifiers_ = TBRegExp(1).GetModifier();
  if (!(options_ & soMatchCase)) modifiers_ |= bmIgnoreCase;
  if (options_ & soRegExpExtra) modifiers_ |= bmExtended;
  if (lineBreaks_ > 0) modifiers_ |= bmMultiLine;
  finder_.SetMatchCase(options_ & soMatchCase);
  finder_.SetBackward(Backward());
  finder_.SetWholeWord(options_ & soWholeWord);
  finder_.SetPattern(plain);
}

// The first row of a line. Lines are mostly asked for one after another.
int DocumentFinder::RowOf(int line) const {
  if (line == knownLine_ + 1) {
    while (rows_.Attribute(knownRow_) == raWrapped) ++knownRow_;
    ++knownRow_;
  } else if (line != knownLine_) {
    knownRow_ = rows_.RowOfLine(line);
  }
  knownLine_ = line;
  return knownRow_;
}

int DocumentFinder::LineLength(int line) const {
  if (line == measuredLine_) return measuredLength_;
  int row = RowOf(line);
  measuredLine_ = line;
  measuredLength_ = static_cast<int>(rows_.Text(row).size());
  while (rows_.Attribute(row) == raWrapped) measuredLength_ += static_cast<int>(rows_.Text(++row).size());
  return measuredLength_;
}

void DocumentFinder::AppendLine(std::string& text, int line) const {
  int row = RowOf(line);
  text += rows_.Text(row);
  while (rows_.Attribute(row) == raWrapped) text += rows_.Text(++row);
}

SearchPlace DocumentFinder::End() const {
  const int last = rows_.LineCount() - 1;
  return last < 0 ? SearchPlace() : SearchPlace{last, LineLength(last)};
}

void DocumentFinder::Load(int first, int last, int cut) {
  if (first == firstLine_ && loadedEnd_ == SearchPlace{last, cut}) return;
  firstLine_ = first;
  loadedEnd_ = {last, cut};
  const int row = RowOf(first);
  // A line in a single row needs no joining. lineStarts_ is not filled then, so PlaceAt and
  // Forward do without it for a single line.
  if (first == last && rows_.Attribute(row) != raWrapped) {
    text_ = rows_.Text(row);
  } else {
    joined_.clear();
    lineStarts_.clear();
    for (int line = first; line <= last; ++line) {
      lineStarts_.push_back(static_cast<int>(joined_.size()));
      AppendLine(joined_, line);
      if (line < last) joined_ += "\r\n";
    }
    text_ = joined_;
    // Now cut counts from the start of the joined text: for "ab" and "cde" with a cut of 2,
    // lineStarts_ holds 0 and 4, cut becomes 6 and text_ ends as "ab\r\ncd".
    cut += lineStarts_.back();
  }
  // This has to come before the text is shortened, as it looks at the byte behind the cut. The
  // last condition keeps the second byte of a double-byte character from counting as a word byte.
  cutInWord_ = cut > 0 && cut < static_cast<int>(text_.size()) && IsWordByte(text_[cut]) &&
               IsWordByte(text_[cut - 1]) && CharacterStart(text_, cut - 1) == static_cast<size_t>(cut - 1);
  text_ = text_.substr(0, cut);
}

SearchPlace DocumentFinder::PlaceAt(int offset) const {
  if (firstLine_ == loadedEnd_.line) return {firstLine_, offset};
  // This finds the first line that starts after the offset; the one before it holds the offset.
  // With starts 0 and 4, offset 5 is character 1 of the second line.
  const auto next = std::upper_bound(lineStarts_.begin(), lineStarts_.end(), offset);
  const int index = static_cast<int>(next - lineStarts_.begin()) - 1;
  return {firstLine_ + index, offset - lineStarts_[index]};
}

std::optional<SearchHit> DocumentFinder::HitAt(int offset, int length) {
  hitOffset_ = offset;
  return SearchHit{PlaceAt(offset), PlaceAt(offset + length), length};
}

std::optional<SearchHit> DocumentFinder::Find(SearchRange range, std::optional<SearchPlace> notHere) {
  if (rows_.LineCount() == 0 || searchText_.empty()) return {};
  notHere_ = notHere;
  range.end = std::min(range.end, End());
  GlobalBRegExp().SetModifier(modifiers_);
  return Backward() ? Backward(range) : Forward(range);
}

std::optional<SearchHit> DocumentFinder::Forward(SearchRange range) {
  const auto [start, end] = range;
  if (joinsAll_) {
    // The text stays the same from one hit of a selection to the next.
    if (firstLine_ < 0 || firstLine_ > start.line || loadedEnd_ != end) Load(start.line, end.line, end.character);
    // The loaded text may begin some lines before the start, as after an earlier hit, so the
    // character is counted from its own line's start.
    const int lineStart = firstLine_ == end.line ? 0 : lineStarts_[start.line - firstLine_];
    return FindForward(lineStart + start.character);
  }
  for (int line = start.line; line <= end.line - lineBreaks_ && !failed_; ++line) {
    if (line > start.line) line = SkipForward(line, end.line);
    const int last = line + lineBreaks_, length = LineLength(last);
    const int cut = last == end.line ? std::min(end.character, length) : length;
    // An expression's "$" must not match where the range cuts a line.
    if (cut < length && IsRegExp() && EndsWithAnchor(searchText_)) return {};
    Load(line, last, cut);
    if (text_.empty()) continue;
    if (auto hit = FindForward(line == start.line ? start.character : 0)) return hit;
  }
  return {};
}

std::optional<SearchHit> DocumentFinder::Backward(SearchRange range) {
  const auto [low, from] = range;
  for (int line = from.line; line >= low.line + lineBreaks_ && !failed_; --line) {
    if (line < from.line) line = SkipBackward(line, low.line);
    const int first = line - lineBreaks_, length = LineLength(line);
    const int cut = line == from.line ? std::min(from.character, length) : length;
    // Only the line at the end of the range can be cut, so the search goes on with the lines
    // above. Forward gives up instead, because there it is the last line.
    if (cut < length && IsRegExp() && EndsWithAnchor(searchText_)) continue;
    Load(first, line, cut);
    if (text_.empty()) continue;
    if (auto hit = FindBackward(first == low.line ? low.character : 0)) return hit;
  }
  return {};
}

// The engine counts from 1, the offsets here from 0. A negative result sets failed_, which ends
// the loops over the lines.
bool DocumentFinder::Match(int offset, int& position, int& length) {
  const int result = GlobalBRegExp().MatchEx(searchText_, text_, offset + 1, position, length);
  if (result < 0) failed_ = true;
  --position;
  return result > 0;
}

bool DocumentFinder::IsAccepted(int offset, int length) const {
  if (length == 0 && notHere_ && PlaceAt(offset) == *notHere_) return false;
  if (!(options_ & soWholeWord)) return true;
  if (cutInWord_ && offset + length == static_cast<int>(text_.size())) return false;
  return IsWholeWordMatch(text_, offset + 1, length);
}

// Where the next match can begin after one that was not accepted.
int DocumentFinder::NextStart(int offset) const {
  auto next = [&](size_t at) {
    return at + (text_.substr(at).starts_with("\r\n") ? 2 : std::max<size_t>(CharacterLength(text_, at), 1));
  };
  // At least one byte is passed, even at the end of the text, or the calling loops would not end.
  size_t at = next(offset);
  // No whole word begins inside another. If "foo" is refused at 0 in "foobar foo", the next try
  // starts at 6 instead of 1.
  if (options_ & soWholeWord && static_cast<size_t>(offset) < text_.size() && IsWordByte(text_[offset]))
    while (at < text_.size() && IsWordByte(text_[at])) ++at;
  return static_cast<int>(at);
}

std::optional<SearchHit> DocumentFinder::FindForward(int offset) {
  if (!IsRegExp()) {
    const int position = finder_.Search(text_, offset);
    return position > 0 ? HitAt(position - 1, static_cast<int>(finder_.Pattern().size())) : std::nullopt;
  }
  int position, length;
  while (offset <= static_cast<int>(text_.size()) && Match(offset, position, length)) {
    if (IsAccepted(position, length)) return HitAt(position, length);
    offset = NextStart(position);
  }
  return {};
}

// Of the matches that begin last the one that can be begun earliest: the whole of "aaa" for "a+".
std::optional<SearchHit> DocumentFinder::FindBackward(int limit) {
  if (!IsRegExp()) {
    const int position = finder_.Search(text_, 0, limit);
    return position > 0 ? HitAt(position - 1, static_cast<int>(finder_.Pattern().size())) : std::nullopt;
  }
  const int size = static_cast<int>(text_.size());
  auto startOf = [&](int at) { return std::max(static_cast<int>(CharacterStart(text_, std::max(at, 0))), limit); };
  int found = -1, foundLength = 0;
  // Looked for in growing parts from the end.
  for (int part = 64, from = size; found < 0 && from > limit && !failed_; part *= 2) {
    const int before = from;
    from = startOf(size - part);
    int position, length;
    for (int at = from; at <= before && Match(at, position, length); at = NextStart(position)) {
      if (!IsAccepted(position, length)) continue;
      found = position;
      foundLength = length;
    }
  }
  if (found < 0) return {};
  QElapsedTimer timer;
  timer.start();
  constexpr int longest = 300;  // milliseconds, which only a very long match takes
  // Steps back by characters as long as an earlier match still covers the one found. For "a+" in
  // "aaa" the loop above leaves the last "a", and this one widens it to offset 1 and then 0. When
  // time runs out, the widest match so far is taken.
  for (int at = found; at > limit && timer.elapsed() < longest;) {
    at = startOf(at - 1);
    int position, length;
    if (!Match(at, position, length) || position >= found || position + length < found + foundLength) break;
    if (!IsAccepted(position, length)) continue;
    found = position;
    foundLength = length;
  }
  return HitAt(found, foundLength);
}

bool DocumentFinder::MayHoldMatch(std::string_view block, int& position) {
  if (!IsRegExp()) {
    position = finder_.Search(block) - 1;
    return position >= 0;
  }
  position = 0;
  // Edited rows have a NUL between them, which the engine doesn't take for a line break.
  if (block.find('\0') != block.npos) return true;
  int length;
  TBRegExp& regExp = GlobalBRegExp();
  QElapsedTimer timer;
  timer.start();
  // With bmMultiLine "^" and "$" also match at the line breaks inside the block. The usual
  // modifiers must be back before a line is searched.
  regExp.SetModifier(modifiers_ | bmMultiLine);
  const int result = regExp.Match(searchText_, block, position, length);
  regExp.SetModifier(modifiers_);
  position = std::max(position - 1, 0);
  // Some expressions get lost in a block and not in a line.
  if (result < 0 || timer.elapsed() > 20) quick_ = false;
  // A failure counts as a possible match, so that no hit is skipped.
  return result != 0;
}

// Gives the next line that may hold a hit. When the blocks rule out all before last, it gives
// last, which Forward still searches.
int DocumentFinder::SkipForward(int line, int last) {
  if (!quick_) return line;
  while (line < last) {
    const int row = RowOf(line);
    const RowStore::Run run = rows_.RunAt(row);
    int end = run.end;
    while (end > row && rows_.Attribute(end - 1) == raWrapped) --end;
    if (run.text.empty() || end == row) return line;

    // The rows of a run lie one behind the other in memory, so one view covers them all, and
    // comparing addresses tells which row a hit is in.
    const char* start = rows_.Text(row).data();
    const std::string_view lastRow = rows_.Text(end - 1);
    int position;
    if (MayHoldMatch({start, static_cast<size_t>(lastRow.data() + lastRow.size() - start)}, position)) {
      int found = row;
      while (found + 1 < end && rows_.Text(found + 1).data() <= start + position) ++found;
      return std::min(rows_.LinesBefore(found), last);
    }
    line = rows_.LinesBefore(end);
  }
  return last;
}

int DocumentFinder::SkipBackward(int line, int first) {
  if (!quick_) return line;
  while (line > first) {
    if (knownFrom_ >= 0 && line >= knownFrom_) return line;
    const int row = RowOf(line);
    const RowStore::Run run = rows_.RunAt(row);
    // Rows that continue a line begun before the run are left out, so that the block starts with a
    // whole line.
    int begin = run.first;
    while (begin > 0 && begin <= row && rows_.Attribute(begin - 1) == raWrapped) ++begin;
    // Here end is the last row of the line, not one past it as in SkipForward. If it reaches
    // run.end, the line goes on outside the run.
    int end = row;
    while (end < run.end && rows_.Attribute(end) == raWrapped) ++end;
    if (run.text.empty() || begin > row || end == run.end) return line;

    const char* start = rows_.Text(begin).data();
    const std::string_view lastRow = rows_.Text(end);
    int position;
    if (MayHoldMatch({start, static_cast<size_t>(lastRow.data() + lastRow.size() - start)}, position)) {
      if (IsRegExp()) {
        // The first match of the block tells only that there is one.
        knownFrom_ = rows_.LinesBefore(begin);
        return line;
      }
      int found = end;
      while (found > begin && rows_.Text(found).data() > start + position) --found;
      return std::max(rows_.LinesBefore(found), first);
    }
    line = rows_.LinesBefore(begin) - 1;
  }
  // A block can begin above first, which would take line out of the range.
  return std::max(line, first);
}

std::string DocumentFinder::Replacement(std::string_view replaceText) {
  if (replacesByRegExp_) {
    std::string result;
    // Matching again at hitOffset_ in the whole loaded text lets what stands around the hit count
    // as it did in the search. If that gives no match, the replacement is taken as plain text.
    GlobalBRegExp().SetModifier(modifiers_);
    if (GlobalBRegExp().Replacement(searchText_, replaceText, text_, hitOffset_ + 1, result) > 0)
      return WithCrlf(result);
  }
  return WithCrlf(UnescapeControlChars(replaceText));
}

}  // namespace vexlor
