/*
 * Searches texts and the bytes of files for one search text or expression and hands each hit to a
 * callback, which ends the search by returning false. The constructor prepares the finders once,
 * among them one for each character code that keeps ASCII as it is. SearchFile uses these to
 * convert only lines that may hold a hit, and converts the whole file where that isn't possible.
 * In SearchLines, NextChance proposes a place and FindIn decides within its line; SearchOverLines
 * searches the text as a whole and maps the places back. Both look at stop_ between their steps.
 */
#include "search/file_matcher.h"

#include "foundation/character_codes.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The character codes in which an ASCII character is that one byte.
constexpr std::uint8_t kAsciiCodes[] = {JConvert::JCI_SJIS, JConvert::JCI_EUC, JConvert::JCI_UTF8};

// The same values as soMatchCase, soWholeWord, soRegExp and soRegExpExtra in document_finder.h.
enum { MatchCase = 1, WholeWord = 2, RegExp = 4, Extended = 8 };

std::size_t LineEnd(std::string_view text, std::size_t from) {
  return std::min(text.find_first_of("\r\n", from), text.size());
}

// In "ab\r\ncd" the line end 2 gives 4, and the line end 6, where no break follows, stays 6.
std::size_t NextLine(std::string_view text, std::size_t lineEnd) {
  return std::min(lineEnd + (text.substr(lineEnd).starts_with("\r\n") ? 2 : 1), text.size());
}

std::size_t LineStart(std::string_view text, std::size_t at, std::size_t lowest) {
  // From the second half of a CRLF it steps onto the first, or the loop would stop at once and
  // take the line feed for a line of its own. In "ab\r\n" place 3 leads to 0.
  if (at > lowest && at < text.size() && text[at] == '\n' && text[at - 1] == '\r') --at;
  while (at > lowest && text[at - 1] != '\n' && text[at - 1] != '\r') --at;
  return at;
}

bool IsAscii(std::string_view text) {
  return !FindByteKinds(text).eightBit;
}

bool HasLoneCr(std::string_view text) {
  for (std::size_t at = 0; (at = text.find('\r', at)) != text.npos; ++at)
    if (at + 1 == text.size() || text[at + 1] != '\n') return true;
  return false;
}

// A text that stands in everything the expression matches: of several the one that is found quickest. Only ASCII, which
// has the same bytes in all of those codes. Empty when there is none for certain.
std::string RequiredText(std::string_view pattern) {
  std::vector<std::string> literals = LiteralsOfRegExp(pattern);
  // A literal with a line feed would be missed in files whose breaks are CRLF, so it can't serve
  // to rule a file out.
  std::erase_if(literals,
                [](const std::string& literal) { return !IsAscii(literal) || literal.find('\n') != literal.npos; });
  return literals.empty() ? std::string() : std::ranges::max(literals, {}, ByteFinder::Rarity);
}

}  // namespace

// Counts CRLF, a lone LF and a lone CR as one break each: "a\r\nb\rc\n" has two line feeds and one
// lone CR, which makes 3. A piece must not end between CR and LF, or that break is counted in both
// pieces.
int CountLines(std::string_view text) {
  int count = 0;
  std::size_t done = 0;
  // The compiler counts many at once when a byte is enough for their number.
  for (constexpr std::size_t many = 240; done + many <= text.size(); done += many) {
    // It gets to 240 at most, which fits into a byte; blocks of more than 255 could make it wrap
    // around.
    std::uint8_t some = 0;
    for (std::size_t i = 0; i < many; ++i) some += text[done + i] == '\n';
    count += some;
  }
  for (; done < text.size(); ++done) count += text[done] == '\n';
  for (std::size_t at = 0; (at = text.find('\r', at)) != text.npos; ++at)
    count += at + 1 == text.size() || text[at + 1] != '\n';
  return count;
}

LinesAround::LinesAround(std::string_view text)
    : text_(text), next_(text.find("\r\n")), end_(std::min(next_, text.size())) {}

// Goes forward only, so hits must come in ascending order. In "ab\r\ncd\r\nef" a hit at 4 of
// length 1 passes the break at 2, which sets start_ to 4 and end_ to 6. A hit over several lines
// moves end_ to the end of its last line.
void LinesAround::MoveTo(std::size_t start, std::size_t length) {
  for (; next_ != text_.npos && next_ + 2 <= start; ++line_) next_ = text_.find("\r\n", start_ = next_ + 2);
  if (end_ < start + length) end_ = std::min(text_.find("\r\n", start + length), text_.size());
}

FileMatcher::FileMatcher(const std::string& searchText, std::uint8_t options, const std::atomic<bool>& stop)
    : plain_(WithCrlf(UnescapeControlChars(searchText))),
      options_(options),
      stop_(stop),
      overLines_(plain_.find('\n') != plain_.npos),
      ownBytes_(plain_, options & MatchCase) {
  // An expression without operators is searched as plain text, which takes the path below.
  if (options & RegExp && HasRegExpOperators(searchText)) {
    BRegExpModifiers modifiers = TBRegExp(1).GetModifier();
    if (!(options & MatchCase)) modifiers |= bmIgnoreCase;
    if (options & Extended) modifiers |= bmExtended;
    const LineExpression expression(WithLineFeeds(searchText));
    const std::string& pattern = expression.pattern;
    overLines_ = expression.lineBreaks > 0;
    regex_ = CompileRegExp(pattern, overLines_ ? modifiers | bmMultiLine : modifiers);
    if (!overLines_ && SeesOnlyItsLine(pattern)) quickRegex_ = CompileRegExp(pattern, modifiers | bmMultiLine);
    // In an extended expression blanks and comments match nothing, so its literals aren't relied
    // on.
    const std::string required = options & Extended ? std::string() : RequiredText(pattern);
    if (!required.empty())
      for (const std::uint8_t code : kAsciiCodes) encoded_.push_back({code, ByteFinder(required, options & MatchCase)});
    sameInAll_ = true;
    if (!required.empty()) ownBytes_ = ByteFinder(required, options & MatchCase);
    return;
  }
  finder_.SetMatchCase(options & MatchCase);
  finder_.SetWholeWord(options & WholeWord);
  // Line feeds alone, as in the text that SearchOverLines hands to FindIn.
  finder_.SetPattern(WithLineFeeds(plain_));
  for (const std::uint8_t code : kAsciiCodes) {
    bool lost = false;
    std::string bytes = JConvert::InnerToFile(plain_, JConvert::JRPair(code, JConvert::JRI_CRLF), &lost);
    // A text with characters that this code lacks can't be in a file written in it.
    encoded_.push_back({code, ByteFinder(lost ? std::string() : std::move(bytes), options & MatchCase)});
  }
  // ASCII has the same bytes in each of these codes, so HoldsNeedle then needs to look for one of
  // them only.
  sameInAll_ = IsAscii(plain_);
}

std::string FileMatcher::ShownText() const {
  return EscapeControlChars(options_ & MatchCase ? plain_ : UpperAscii(plain_));
}

void FileMatcher::Search(std::string_view text, const Found& found) const {
  overLines_ ? SearchOverLines(text, WithLineFeeds(text), found) : SearchLines({text, &ownBytes_}, found);
}

bool FileMatcher::HasAscii(std::uint8_t code) {
  return std::ranges::count(kAsciiCodes, code) > 0;
}

// Tries the cheapest way first: ASCII bytes need no conversion, bytes in a code with a finder are
// converted line by line, and the rest is converted as a whole.
void FileMatcher::SearchFile(std::string_view bytes, std::uint8_t code, const Found& found, int firstLine) const {
  using namespace JConvert;
  if (CheckBOM(bytes) == bomUtf8) bytes.remove_prefix(BOMText(bomUtf8).size());
  if (SearchesLineByLine() && HasAscii(code)) {
    if (IsAscii(bytes)) return SearchLines({bytes, &ownBytes_, 0, firstLine}, found);
    for (const Encoded& encoded : encoded_)
      if (encoded.code == code) return SearchLines({bytes, &encoded.finder, code, firstLine}, found);
  }
  const std::string text = FileToInner(bytes, code);
  if (!overLines_) return SearchLines({text, &ownBytes_, 0, firstLine}, found);
  // Most files are as an expression wants them already.
  const bool asItIs = HasAscii(code) && IsAscii(bytes) && bytes.find('\r') == bytes.npos;
  SearchOverLines(text, asItIs ? bytes : WithLineFeeds(text), found);
}

// Gives 0 where no bytes can be looked for beforehand: for an expression without a required text
// and for a plain text with line breaks.
std::size_t FileMatcher::LongestNeedle() const {
  std::size_t longest = 0;
  if (!overLines_ || regex_)  // a plain text's line ends may be others in the file
    for (const Encoded& encoded : encoded_) longest = std::max(longest, encoded.finder.Length());
  return longest;
}

// Works on the file's own bytes, without converting them. It needs an entry in encoded_, which is
// empty for an expression without a required text; LongestNeedle gives 0 then.
bool FileMatcher::HoldsNeedle(std::string_view bytes) const {
  const auto holds = [&](const Encoded& encoded) { return encoded.finder.Find(bytes, 0) != bytes.npos; };
  return sameInAll_ ? holds(encoded_[0]) : std::ranges::any_of(encoded_, holds);
}

// The next place at which a hit may begin: certainly there is none before it.
std::size_t FileMatcher::NextChance(const Bytes& bytes, std::size_t from, bool& quick) const {
  // A required text may stand behind the beginning of its hit: if "kg" is required by "\d+kg",
  // "12kg" gives 2 though the hit begins at 0. The caller therefore goes back to the line's start.
  if (!regex_ || !encoded_.empty()) return bytes.finder->Find(bytes.text, from);
  if (quick) try {
      thread_local RegexMatch match;
      return quickRegex_->Search(bytes.text, from, match) ? match[0].begin : bytes.text.npos;
    } catch (const ERegexLimit&) {
      quick = false;  // too complicated for the whole text, but maybe not for single lines
    }
  // With nothing to go by, the place itself is the chance, and so each line is tried.
  return from < bytes.text.size() ? from : bytes.text.npos;
}

bool FileMatcher::FindIn(std::string_view lines, std::size_t from, std::size_t notHere, RegexMatch& match) const {
  if (!regex_) {
    // The finder counts from 1 and gives 0 for no hit, which becomes -1 here.
    const int start = finder_.Search(lines, from) - 1;
    match = {{start, start + static_cast<int>(finder_.Pattern().size())}};
    return start >= 0;
  }
  // A rejected match, empty at notHere or no whole word, sends the search on from the next
  // character. The end of the lines is included, since an empty match can stand there.
  while (from <= lines.size() && regex_->Search(lines, from, match)) {
    const std::size_t start = match[0].begin, length = match[0].end - start;
    const bool wholeWord = options_ & WholeWord;
    if ((length > 0 || start != notHere) &&
        (!wholeWord || IsWholeWordMatch(lines, static_cast<int>(start) + 1, static_cast<int>(length))))
      return true;
    from = NextCharacter(lines, start);
    // No whole word begins inside another, so the rest of this one is skipped. For "art" in
    // "cartart art" the match at 1 is rejected, and the search goes on at 7 and finds 8.
    if (wholeWord && start < lines.size() && IsWordByte(lines[start]))
      while (from < lines.size() && IsWordByte(lines[from])) ++from;
  }
  return false;
}

// What is searched is the text with line feeds alone: each place in it lies before that in the text by one for each
// line before.
void FileMatcher::SearchOverLines(std::string_view text, std::string_view searched, const Found& found) const {
  const auto breaks = [&](std::size_t from, std::size_t to) {
    return std::count(searched.begin() + from, searched.begin() + to, '\n');
  };
  // The breaks in this text have to be CRLF: LinesAround looks for no others, and the reckoning
  // below adds one byte for each.
  LinesAround around(text);
  RegexMatch match;
  // Here before is the number of line feeds in front of at. It grows by the stretch just passed,
  // so nothing is counted again from the beginning.
  std::size_t at = 0, before = 0;
  for (std::size_t last = searched.npos; !stop_ && FindIn(searched, at, last, match); last = at) {
    const std::size_t begin = match[0].begin, end = match[0].end;
    before += breaks(at, begin);
    // In "ab\r\ncd\r\nef" the hit "d\ne" lies at 4 to 7 of the searched text. One break before it
    // gives start 5, and one within it gives length 4.
    const std::size_t start = begin + before, length = end - begin + breaks(begin, end);
    around.MoveTo(start, length);
    if (!found({around.Line(), around.Text(), start - around.Start(), length, around.Start(), match, searched})) return;
    before += breaks(begin, end);
    at = end;
  }
}

void FileMatcher::SearchLines(const Bytes& bytes, const Found& found) const {
  const std::string_view text = bytes.text;
  bool quick = quickRegex_ && !HasLoneCr(text);
  std::string converted;
  RegexMatch match;
  int line = bytes.firstLine;
  std::size_t lineStart = 0;  // of that line
  std::size_t from = 0;       // the next hit begins there or later
  while (lineStart < text.size() && !stop_) {
    const std::size_t chance = NextChance(bytes, from, quick);
    if (chance == text.npos) return;
    // Lines before the chance can't hold a hit and are only counted. The line number stays right
    // because lineStart and line move together.
    if (const std::size_t start = LineStart(text, chance, lineStart); start > lineStart) {
      line += CountLines(text.substr(lineStart, start - lineStart));
      lineStart = from = start;
      // An empty match behind the last line break belongs to no line.
      if (start == text.size()) return;
    }
    const std::size_t end = LineEnd(text, lineStart), next = NextLine(text, end);
    std::string_view lines = text.substr(lineStart, end - lineStart);
    // Only this line is converted. Places within it then count in the converted line, while
    // lineStart still counts in the file's bytes.
    if (bytes.code) lines = converted = JConvert::PieceToInner(lines, bytes.code);

    std::size_t last = lines.npos;
    // Each hit's end becomes the place where an empty match is refused. With "x*" in "xa" the hits
    // are 0 to 1 and the empty one at 2, but not the empty one at 1.
    for (std::size_t at = bytes.code ? 0 : from - lineStart;; at = last = match[0].end) {
      try {
        if (!FindIn(lines, at, last, match)) break;
      } catch (const ERegexLimit& error) {
        // A limit met in a single line ends the whole search, with the line's number put in front
        // of the message. In NextChance it only turns the quick way off.
        throw ERegexLimit(FromUnicode(u"%1 行目で検索を中止しました。"_s.arg(line)) + error.Message());
      }
      const std::size_t start = match[0].begin;
      if (!found({line, lines, start, match[0].end - start, lineStart, match, lines})) return;
    }

    // Adds 1, or 0 for a last line without a break.
    line += CountLines(text.substr(lineStart, next - lineStart));
    lineStart = from = next;
  }
}

}  // namespace vexlor
