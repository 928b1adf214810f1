/*
 * Finds a plain text or a regular expression in the rows of a document, forward or backward. Find
 * clips the range and walks its lines, loading as many together as the line breaks of the text
 * demand, and turns a match back into line and byte. Searches that stay within one line first go
 * over whole blocks of memory, on several threads if there are many, to skip lines without a hit.
 * The last match and the loaded text stay in the object, so Replacement belongs right after a
 * successful Find. An error in the expression is kept and ends later searches too.
 */
#include "search/document_finder.h"

#include <QSemaphore>
#include <QThreadPool>

#include "editor/row_store.h"
#include "foundation/double_byte.h"
#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// So many bytes behind the part that is searched an expression may look at.
constexpr int seenBehind = 1000;

}  // namespace

DocumentFinder::DocumentFinder(const RowStore& rows, std::string searchText, SearchOptions options)
    : rows_(rows), searchText_(std::move(searchText)), options_(options), replacesByRegExp_(options & soRegExp) {
  // Without operators the plain search does, but replacesByRegExp_ keeps what was asked for, since
  // Replacement still has to treat its text that way.
  if (!HasRegExpOperators(searchText_)) options_ &= ~soRegExp;
  std::string plain = WithLineFeeds(WithCrlf(UnescapeControlChars(searchText_)));
  lineBreaks_ = CountLineBreaks(plain);
  if (replacesByRegExp_) {
    LineExpression expression(WithLineFeeds(searchText_));
    searchText_ = std::move(expression.pattern);
    lineBreaks_ = expression.lineBreaks;
    // Blanks that are skipped may stand before a count.
    joinsAll_ = lineBreaks_ > 0 && IsRegExp() && (expression.varies || options_ & soRegExpExtra);
  }
  finder_.SetMatchCase(options_ & soMatchCase);
  finder_.SetBackward(Backward());
  finder_.SetWholeWord(options_ & soWholeWord);
  finder_.SetPattern(std::move(plain));
  // Blocks hold many lines, so only a search that can't look past its own line may use them.
  quick_ = lineBreaks_ == 0 && (!IsRegExp() || SeesOnlyItsLine(searchText_));
  if (!IsRegExp()) return;
  BRegExpModifiers modifiers = TBRegExp(1).GetModifier() & ~bmSqueeze;
  if (!(options_ & soMatchCase)) modifiers |= bmIgnoreCase;
  if (options_ & soRegExpExtra) modifiers |= bmExtended;
  try {
    regex_ = CompileRegExp(searchText_, lineBreaks_ > 0 ? modifiers | bmMultiLine : modifiers);
    // Here many lines stand in one text, so ^ and $ have to work at each line break.
    if (quick_) blockRegex_ = CompileRegExp(searchText_, modifiers | bmMultiLine);
  } catch (const ERegexError& error) {
    Fail(error.Message(), false, 0);
  }
  if (!quick_) return;
  blockFinder_.SetMatchCase(options_ & soMatchCase);
  if (options_ & soRegExpExtra) return;
  const std::vector<std::string> literals = LiteralsOfRegExp(searchText_);
  if (!literals.empty()) blockFinder_.SetPattern(std::ranges::max(literals, {}, &std::string::size));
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
  // The line after the last one is the empty place behind a final line break; it has no rows to
  // ask for.
  if (line == rows_.LineCount()) return 0;
  if (line == measuredLine_) return measuredLength_;
  int row = RowOf(line);
  measuredLine_ = line;
  measuredLength_ = static_cast<int>(rows_.Text(row).size());
  while (rows_.Attribute(row) == raWrapped) measuredLength_ += static_cast<int>(rows_.Text(++row).size());
  return measuredLength_;
}

void DocumentFinder::AppendLine(std::string& text, int line) const {
  if (line == rows_.LineCount()) return;
  int row = RowOf(line);
  text += rows_.Text(row);
  while (rows_.Attribute(row) == raWrapped) text += rows_.Text(++row);
}

LinePosition DocumentFinder::End() const {
  if (rows_.Count() == 0) return {};
  // Three lines with a line break at the end give {3, 0}. When the last row is raEof, the end is
  // in the last line itself, at {2, its length}.
  const int last = rows_.LineCount() - (rows_.Attribute(rows_.Count() - 1) == raEof ? 1 : 0);
  return {last, LineLength(last)};
}

void DocumentFinder::Load(int first, int last, int cut) {
  if (first == firstLine_ && loadedEnd_ == LinePosition{last, cut}) return;
  // The lines may already be there from a longer Load that began at the same line; then only the
  // cut moves. FindInAll relies on this.
  const bool isJoined = first == firstLine_ && last < first + static_cast<int>(lineStarts_.size());
  firstLine_ = first;
  loadedEnd_ = {last, cut};
  const int row = RowOf(first);
  // A line in a single row is taken as it stands, and lineStarts_ stays empty.
  if (first == last && !isJoined && rows_.Attribute(row) != raWrapped) {
    lineStarts_.clear();
    text_ = rows_.Text(row);
  } else {
    if (!isJoined) {
      joined_.clear();
      lineStarts_.clear();
      for (int line = first; line <= last; ++line) {
        lineStarts_.push_back(static_cast<int>(joined_.size()));
        AppendLine(joined_, line);
        if (line < last) joined_ += '\n';
      }
    }
    text_ = joined_;
    cut += lineStarts_[last - first];
  }
  cutInWord_ = cut > 0 && cut < static_cast<int>(text_.size()) && IsWordByte(text_[cut]) &&
               IsWordByte(text_[cut - 1]) && CharacterStart(text_, cut - 1) == static_cast<size_t>(cut - 1);
  const size_t seen = cut + seenBehind;
  // seen_ holds up to 1000 bytes more than text_, for expressions that look ahead, and doesn't end
  // inside a character. Both begin at the same place, so an offset fits either.
  seen_ = seen < text_.size() ? text_.substr(0, CharacterStart(text_, seen)) : text_;
  text_ = text_.substr(0, cut);
}

LinePosition DocumentFinder::PlaceAt(int offset) const {
  if (firstLine_ == loadedEnd_.line) return {firstLine_, offset};
  // With starts at 0, 6 and 10 and offset 7, this finds the 10. The start before it is that of the
  // second line, so the place is byte 1 there.
  const auto next = std::upper_bound(lineStarts_.begin(), lineStarts_.end(), offset);
  const int index = static_cast<int>(next - lineStarts_.begin()) - 1;
  return {firstLine_ + index, offset - lineStarts_[index]};
}

SearchHit DocumentFinder::Hit() const {
  const auto [begin, end] = match_[0];
  const LinePosition start = PlaceAt(begin), stop = PlaceAt(end);
  // A line break is one byte in the joined text but counts as two in the length: an a, a line
  // break and a b are 3 bytes and give 4.
  return {start, stop, end - begin + stop.line - start.line};
}

SearchRange DocumentFinder::RestOf(const SearchRange& range, const SearchHit& hit) const {
  // The third member keeps the next search from stopping at an empty match in the same place
  // again.
  return Backward() ? SearchRange{range.start, hit.start, hit.start} : SearchRange{hit.end, range.end, hit.end};
}

std::optional<SearchHit> DocumentFinder::Find(SearchRange range) {
  if (rows_.LineCount() == 0 || searchText_.empty() || !problem_.empty()) return {};
  notHere_ = range.notHere;
  range.end = std::min(range.end, End());
  range.end.byte = std::min(range.end.byte, LineLength(range.end.line));  // not between CR and LF
  const int lines = rows_.LineCount();
  if (range.start.line == lines) return {};
  // Only a line break can be found before the empty line at the end.
  if (range.end.line == lines && lineBreaks_ == 0) range.end = {lines - 1, LineLength(lines - 1)};
  if (joinsAll_) return FindInAll(range);
  return Backward() ? Backward(range) : Forward(range);
}

std::optional<SearchHit> DocumentFinder::FindInAll(SearchRange range) {
  const LinePosition start = range.start, end = range.end;
  const int seen = std::min(End().line, end.line + seenBehind);  // each has a line break at least
  // The first Load joins lines behind the range as well and the second only moves the cut, so the
  // expression can look past the end of the range.
  Load(0, seen, LineLength(seen));
  Load(0, end.line, end.byte);
  // A single line may have left lineStarts_ empty, and there the byte is the offset.
  const int offset = start.byte + (end.line == 0 ? 0 : lineStarts_[start.line]);
  return Backward() ? FindBackward(offset) : FindForward(offset);
}

std::optional<SearchHit> DocumentFinder::Forward(SearchRange range) {
  const LinePosition start = range.start, end = range.end;
  for (int line = start.line; line <= end.line - lineBreaks_ && problem_.empty(); ++line) {
    if (line > start.line) line = Skip(line, end.line);
    const int last = line + lineBreaks_, length = LineLength(last);
    const int cut = last == end.line ? std::min(end.byte, length) : length;
    Load(line, last, cut);
    if (text_.empty()) continue;
    if (auto hit = FindForward(line == start.line ? start.byte : 0)) return hit;
  }
  return {};
}

std::optional<SearchHit> DocumentFinder::Backward(SearchRange range) {
  const LinePosition low = range.start, from = range.end;
  for (int line = from.line; line >= low.line + lineBreaks_ && problem_.empty(); --line) {
    if (line < from.line) line = Skip(line, low.line);
    const int first = line - lineBreaks_, length = LineLength(line);
    const int cut = line == from.line ? std::min(from.byte, length) : length;
    Load(first, line, cut);
    if (text_.empty()) continue;
    if (auto hit = FindBackward(first == low.line ? low.byte : 0)) return hit;
  }
  return {};
}

void DocumentFinder::Fail(const std::string& error, bool tooComplicated, int line) {
  problem_ = tooComplicated ? FromUnicode(u"正規表現が複雑すぎるため、%1 行目で中止しました。"_s.arg(line + 1))
                            : FromUnicode(u"正規表現に誤りがあります。\n") + error;
}

bool DocumentFinder::MatchUpTo(size_t end, int offset) {
  try {
    // A match may not go past end, yet the expression can look at all of seen_.
    return regex_->Search(seen_, offset, match_, end);
  } catch (const ERegexError& error) {
    Fail(error.Message(), dynamic_cast<const ERegexLimit*>(&error), PlaceAt(offset).line);
    return false;
  }
}

bool DocumentFinder::Match(int offset) {
  const int size = static_cast<int>(text_.size());
  // With "xab" in text_ and "xabbb" in seen_, ab+ first matches from 1 to 5, which is too far. The
  // search up to 3 then gives 1 to 3, with the same begin, and that counts. If it begins later
  // instead, all of seen_ is tried again from there.
  while (MatchUpTo(seen_.size(), offset) && match_[0].begin <= size) {
    if (match_[0].end <= size) return true;
    // It goes on behind the text, which may hold a shorter one.
    offset = match_[0].begin;
    if (!MatchUpTo(text_.size(), offset)) return false;
    if (match_[0].begin == offset) return true;
    offset = match_[0].begin;
  }
  return false;
}

bool DocumentFinder::IsAccepted() const {
  const auto [begin, end] = match_[0];
  const bool atEnd = end == static_cast<int>(text_.size());
  if (begin == end && notHere_ && PlaceAt(begin) == *notHere_) return false;
  // The place in front of a line that isn't searched belongs to that line.
  if (begin == end && atEnd && text_.ends_with('\n') && seen_.size() > text_.size()) return false;
  if (!(options_ & soWholeWord)) return true;
  // The word goes on behind text_, which the test below can't see.
  if (cutInWord_ && atEnd) return false;
  return IsWholeWordMatch(text_, begin + 1, end - begin);
}

// Where the next match can begin after one that was not accepted.
int DocumentFinder::NextStart(int offset) const {
  size_t at = NextCharacter(text_, offset);
  // A whole word can't begin inside another, so after a miss at the start of "foobar" the search
  // goes on at 6, not at 1.
  if (options_ & soWholeWord && static_cast<size_t>(offset) < text_.size() && IsWordByte(text_[offset]))
    while (at < text_.size() && IsWordByte(text_[at])) ++at;
  return static_cast<int>(at);
}

std::optional<SearchHit> DocumentFinder::FindPlain(int offset) {
  // The finder counts from 1 and gives 0 for none, which becomes -1 here. Going backward, the
  // limit is its last argument.
  const int start = finder_.Search(text_, Backward() ? 0 : offset, Backward() ? offset : 0) - 1;
  if (start < 0) return {};
  match_ = {{start, start + static_cast<int>(finder_.Pattern().size())}};
  return Hit();
}

std::optional<SearchHit> DocumentFinder::FindForward(int offset) {
  if (!IsRegExp()) return FindPlain(offset);
  while (offset <= static_cast<int>(text_.size()) && Match(offset)) {
    if (IsAccepted()) return Hit();
    offset = NextStart(match_[0].begin);
  }
  return {};
}

// Finds the match that begins last, and then lets it begin as early as it can: otherwise "a+" would find only the last
// letter of "aaa".
std::optional<SearchHit> DocumentFinder::FindBackward(int limit) {
  if (!IsRegExp()) return FindPlain(limit);
  const int size = static_cast<int>(text_.size());
  auto startOf = [&](int at) { return std::max(static_cast<int>(CharacterStart(text_, std::max(at, 0))), limit); };
  RegexMatch found;
  // At first only the end of the text is searched, then more and more of it.
  int part = 64, from = size;
  // In 1000 single-byte characters with limit 0, the parts begin at 936, 872, 744 and so on, each
  // reaching up to where the one before began. The last accepted match of a part wins, and the
  // first part that has one ends the loop.
  do {
    const int before = from;
    from = startOf(size - part);
    part *= 2;
    for (int at = from; at <= before && Match(at); at = NextStart(match_[0].begin))
      if (IsAccepted()) found = match_;
  } while (found.empty() && from > limit && problem_.empty());
  if (found.empty()) return {};
  QElapsedTimer timer;
  timer.start();
  constexpr int longest = 300;  // milliseconds, which only a very long match takes
  for (int at = found[0].begin; at > limit && timer.elapsed() < longest;) {
    at = startOf(at - 1);
    // For a+ in "aaa" the match grows from 2-3 to 1-3 and 0-3. It stops growing when an earlier
    // start finds only the same match or one that ends sooner.
    if (!Match(at) || match_[0].begin >= found[0].begin || match_[0].end < found[0].end) break;
    if (IsAccepted()) found = match_;
  }
  // The last attempt may have overwritten match_ with something worse, and Hit reads match_.
  match_ = std::move(found);
  return Hit();
}

int DocumentFinder::Skip(int line, int last) {
  auto isLeft = [&](int at) { return Backward() ? at > last : at < last; };
  size_t count = 4;  // the next hit is mostly near
  // Lines inside the block that had the last hit are handed out one by one, without asking again.
  while (quick_ && isLeft(line) && (line < knownFirst_ || line >= knownEnd_)) {
    // A deque leaves its strings in place while it grows, and the blocks point into them.
    std::deque<std::string> copies;
    std::vector<Block> blocks;
    int next = line;
    while (blocks.size() < count && isLeft(next)) {
      blocks.push_back(BlockAt(next, copies));
      next = Backward() ? blocks.back().first - 1 : blocks.back().end;
    }
    if (const size_t found = FirstWithHit(blocks); found < blocks.size()) {
      knownFirst_ = blocks[found].first;
      knownEnd_ = blocks[found].end;
      line = Backward() ? std::min(line, knownEnd_ - 1) : std::max(line, knownFirst_);
    } else {
      line = next;
      // Without a hit the batches grow from 4 to 32, 256, 2048 and then 4096 blocks.
      count = std::min<size_t>(count * 8, 4096);
    }
  }
  return isLeft(line) ? line : last;
}

// The lines around this one that stand together in memory.
DocumentFinder::Block DocumentFinder::BlockAt(int line, std::deque<std::string>& copies) const {
  const int row = RowOf(line);
  const RowStore::Run run = rows_.RunAt(row);
  // A line that is wrapped may begin before them or end behind them.
  int first = run.first, end = run.end;
  while (first > 0 && first < end && rows_.Attribute(first - 1) == raWrapped) ++first;
  while (end > first && rows_.Attribute(end - 1) == raWrapped) --end;
  if (row < first || row >= end) {
    AppendLine(copies.emplace_back(), line);
    return {line, line + 1, copies.back()};
  }
  Block block{rows_.LinesBefore(first), rows_.LinesBefore(end), {}};
  const std::string_view firstRow = rows_.Text(first), lastRow = rows_.Text(end - 1);
  if (!run.text.empty())
    block.text = {firstRow.data(), static_cast<size_t>(lastRow.data() + lastRow.size() - firstRow.data())};
  // Edited rows have a NUL between them, which the engine doesn't take for a line break.
  if (run.text.empty() || (IsRegExp() && block.text.find('\0') != std::string_view::npos)) {
    std::string& copy = copies.emplace_back();
    for (int each = block.first; each < block.end; ++each) {
      AppendLine(copy, each);
      copy += "\r\n";
    }
    block.text = copy;
  }
  return block;
}

// On all processors when that is worth the start of the threads.
size_t DocumentFinder::FirstWithHit(const std::vector<Block>& blocks) {
  std::atomic<size_t> next = 0, found = blocks.size();
  auto search = [&] {
    for (size_t at; (at = next++) < found;) {
      if (!MayHoldHit(blocks[at].text)) continue;
      // found only goes down: once it is 5, a thread that comes with 7 stops without writing. So
      // the result is the first block in search order, whichever thread is faster.
      for (size_t before = found; at < before && !found.compare_exchange_weak(before, at);) continue;
    }
  };
  const int others = blocks.size() < (IsRegExp() ? 32 : 1024) ? 0 : QThread::idealThreadCount() - 1;
  QSemaphore done;
  for (int i = 0; i < others; ++i)
    QThreadPool::globalInstance()->start([&] {
      search();
      done.release();
    });
  search();
  // The tasks use the locals of this function, so it may not return before they are done.
  done.acquire(others);
  return found;
}

bool DocumentFinder::MayHoldHit(std::string_view block) {
  if (!IsRegExp()) return finder_.Search(block) > 0;
  if (!blockFinder_.Pattern().empty() && blockFinder_.Search(block) == 0) return false;
  if (!quick_) return true;
  QElapsedTimer timer;
  timer.start();
  RegexMatch match;
  bool holds = true;
  try {
    holds = blockRegex_->Search(block, 0, match);
  } catch (const ERegexError&) {
    // What fails in a block needn't fail in a line, so holds stays true and the lines are tried
    // one by one.
    quick_ = false;
  }
  // Some expressions get lost in a block and not in a line.
  if (timer.elapsed() > 50) quick_ = false;
  return holds;
}

std::string DocumentFinder::Replacement(std::string_view replaceText) const {
  // An expression's replacement reads match_ and seen_, which the next search overwrites.
  return WithCrlf(replacesByRegExp_ ? ReplacementOf(match_, seen_, replaceText) : UnescapeControlChars(replaceText));
}

}  // namespace vexlor
