/*
 * Searches texts and draws the hits into them as brackets, so that a result can be compared as
 * text. One helper drives the finder over rows in memory, the other the matcher that works on
 * files; fixed cases, random texts and random expressions then compare the two with each other,
 * forwards with backwards, and both with the plain regular expression engine. Finding is a loop in
 * which each hit shortens the range that is left. The last tests check replacements, which refer
 * to the hit found last, and how they move the lines.
 */
#include "search/document_finder.h"

#include <gtest/gtest.h>

#include <random>

#include "editor/row_store.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "search/file_matcher.h"
#include "search/replace_hits.h"

namespace vexlor {

namespace {

// The place of a letter in "cwrxb" is the number of its bit, so "rb" gives 4 + 16 = 20. The order
// there has to follow the bits of SearchOptions, and a letter that is not in the list must not be
// passed.
SearchOptions ReadOptions(std::string_view letters) {
  SearchOptions options = 0;
  for (char letter : letters) options |= 1 << std::string_view("cwrxb").find(letter);
  return options;
}

// The hits of a text, each in brackets; the range is cut out with "{" and "}".
std::string Marked(std::string text, const std::string& sought, std::string_view options) {
  SearchRange range;
  const size_t start = text.find('{'), end = text.find('}');
  const bool selected = start != text.npos;
  if (selected) {
    // The closing brace goes first, as erasing the opening one moves everything behind it. That is
    // also why the range ends at end - 1 below.
    text.erase(end, 1).erase(start, 1);
    auto place = [&](size_t at) {
      // For the first line rfind gives npos, and adding 1 makes it 0. With at == 0 the argument
      // itself wraps around to npos and may find the last line feed of the text, so that result is
      // not used below.
      const size_t lineStart = text.rfind('\n', at - 1) + 1;
      return LinePosition{static_cast<int>(std::count(text.begin(), text.begin() + at, '\n')),
                          static_cast<int>(at - (at == 0 ? 0 : lineStart))};
    };
    range = {place(start), place(end - 1)};
  }
  const RowStore rows = RowStore::FromText(text);
  DocumentFinder finder(rows, sought, ReadOptions(options));
  if (!selected) range.end = finder.End();

  std::vector<SearchHit> hits;
  while (auto hit = finder.Find(range)) {
    hits.push_back(*hit);
    // An empty match that is found again and again would keep this loop running; no text here has
    // nearly so many hits.
    if (hits.size() > 100) return "endless";
    range = finder.RestOf(range, *hit);
  }
  // Searching backwards yields the last hit first. The brackets below are set from the back and
  // need the hits in the order of the text.
  if (finder.Backward()) std::ranges::reverse(hits);
  auto offset = [&](LinePosition place) {
    size_t at = 0;
    for (int line = 0; line < place.line; ++line) at = text.find('\n', at) + 1;
    return at + place.byte;
  };
  // From the last hit to the first, and its end before its start, so that no bracket moves a place
  // that is still to be looked up. Where two hits touch, the later "[" is in the text already and
  // "]" goes in front of it, which gives "][".
  for (auto hit = hits.rbegin(); hit != hits.rend(); ++hit) {
    text.insert(offset(hit->end), "]");
    text.insert(offset(hit->start), "[");
  }
  return text;
}

// The same by a search in files.
std::string MarkedInFile(const std::string& text, const std::string& sought) {
  const std::atomic<bool> stop = false;
  std::string inFile = text;
  std::size_t added = 0;
  const FileMatcher matcher(sought, soRegExp, stop);
  matcher.Search(text, [&](const FileMatcher::Hit& hit) {
    // For "^$" a search in files reports an empty line and the editor's finder does not, so such a
    // hit is passed over to make both comparable. Returning true lets the search go on.
    if (hit.lines.empty() && matcher.SearchesLineByLine()) return true;  // a text's empty lines are left out
    // Hits come in the order of the unchanged text, so each place moves by the brackets added
    // before it. A first hit at 2 of length 1 gets "[" at 2 and "]" at 4.
    inFile.insert(hit.offset + hit.start + added++, "[");
    inFile.insert(hit.offset + hit.start + hit.length + added++, "]");
    // Stops after 100 hits, as a guard against a search that does not end.
    return added < 200;
  });
  return inFile;
}

}  // namespace

TEST(DocumentFinder, FindsAllHits) {
  // A line break is matched as a whole: "\n" finds both bytes of "\r\n", and "(?!\n)\s" does not
  // find the "\r" alone. Hits do not overlap in either direction.
  const struct {
    // Escapes are read in a plain search as well: "\t" is a tab there, and a backslash that is
    // sought has to be written twice.
    const char16_t* sought;
    const char* options;  // c: match case, w: whole words, r: expression, x: with blanks that are skipped, b: backward
    // Braces limit the hits, but expressions still see the text outside: "ab$" finds nothing at
    // the end of "ab}c". Whole words differ: plain "abc" is found in "{abc}def", where the edge of
    // the range counts as the end of a word, while the expression "ab." is not.
    const char16_t* text;
    // An expression that is malformed, such as "a(", and an empty search text give no hits, so the
    // text is expected back unchanged.
    const char16_t* expected;
  } cases[] = {
      {u"ab", "", u"ab AB\r\nxab", u"[ab] [AB]\r\nx[ab]"},
      {u"ab", "cb", u"ab AB\r\nxab", u"[ab] AB\r\nx[ab]"},
      {u"ソ", "", u"ソ\\表示", u"[ソ]\\表示"},
      {u"\\\\", "", u"ソ\\表示", u"ソ[\\]表示"},
      {u"\\\\", "r", u"ソ\\表示", u"ソ[\\]表示"},
      {u"表示", "r", u"代表示す", u"代[表示]す"},
      {u"[あ-ん]+", "r", u"漢字かな\r\n交じり文", u"漢字[かな]\r\n交[じり]文"},
      {u"[あ-ん]+", "rb", u"漢字かな\r\n交じり文", u"漢字[かな]\r\n交[じり]文"},
      {u"\\t", "", u"a\tb", u"a[\t]b"},
      // Over line ends.
      {u"b\\r\\na", "", u"ab\r\nab\r\nab", u"a[b\r\na][b\r\na]b"},
      {u"b\\r\\na", "b", u"ab\r\nab\r\nab", u"a[b\r\na][b\r\na]b"},
      {u"b\\r\\n", "", u"ab\r\nb\r\n", u"a[b\r\n][b\r\n]"},
      {u"b\\r\\n", "b", u"ab\r\nb\r\n", u"a[b\r\n][b\r\n]"},
      {u".*b\\r\\n", "r", u"{ab\r\nb\r\n}", u"[ab\r\n][b\r\n]"},
      {u"b$\\r\\n^a", "r", u"ab\r\nab", u"a[b\r\na]b"},
      {u".\\r\\n.*", "r", u"x\r\na{b\r\nab\r\nc}d", u"x\r\na[b\r\nab]\r\ncd"},
      {u"^.*\\r\\n", "r", u"{a\r\nb\r\nc}", u"[a\r\n][b\r\n]c"},
      // "\\n" is a line end, however it is written and whatever stands around it.
      {u"\\n", "", u"ab\r\n\r\nc", u"ab[\r\n][\r\n]c"},
      {u"b\\x0aa", "b", u"ab\r\nab", u"a[b\r\na]b"},
      {u"\\\\n", "", u"a\\n\r\n", u"a[\\n]\r\n"},
      {u"\\\\n", "r", u"a\\n\r\n", u"a[\\n]\r\n"},
      {u"\\n", "r", u"ab\r\n\r\nc", u"ab[\r\n][\r\n]c"},
      {u"\\n", "rb", u"ab\r\n\r\nc", u"ab[\r\n][\r\n]c"},
      {u"\\n^$", "r", u"ab\r\n\r\nc", u"ab[\r\n]\r\nc"},
      {u"\\r?\\n", "r", u"a\r\nb", u"a[\r\n]b"},
      {u"\\r*\\n", "rb", u"a\r\nb", u"a[\r\n]b"},
      {u"(\\r\\n|\\n)b", "r", u"a\r\nb", u"a[\r\nb]"},
      {u"\\r\\n?|\\n", "r", u"a\r\nb", u"a[\r\n]b"},
      {u"(\\r\\n|\\r|\\n)(?! )", "r", u"a\r\n b\r\nc", u"a\r\n b[\r\n]c"},
      {u"(?<!\\r)\\n", "r", u"a\r\nb", u"a[\r\n]b"},
      {u"\\x0a\\012b", "r", u"a\r\n\r\nb", u"a[\r\n\r\nb]"},
      {u"^\\n", "r", u"a\r\n\r\n\r\nb", u"a\r\n[\r\n][\r\n]b"},
      {u"\\n$", "r", u"a\r\n\r\nb\r\n", u"a[\r\n]\r\nb[\r\n]"},
      {u"b[^\\n]+", "r", u"abc\r\nb", u"a[bc]\r\nb"},
      {u"a\\n([^\\n]*)", "r", u"a\r\nbc\r\nd", u"[a\r\nbc]\r\nd"},
      {u"[\\n\\t]", "r", u"a\tb\r\n\r\n", u"a[\t]b[\r\n][\r\n]"},
      {u"a[\\r\\n]+", "rb", u"a\r\n\r\nab", u"[a\r\n\r\n]ab"},
      {u"[\\r\\n]+", "rb", u"a\r\n\r\nab", u"a[\r\n\r\n]ab"},
      {u"\\n\\z", "r", u"a\r\n\r\nb\r\n", u"a\r\n\r\nb[\r\n]"},
      {u"(?<!\\n)\\z", "r", u"a\r\nb\r\n", u"a\r\nb\r\n"},
      {u"(\\n)+", "r", u"a\r\n\r\n\r\nb\r\nc", u"a[\r\n\r\n\r\n]b[\r\n]c"},
      {u"\\n{3,}", "rb", u"a\r\n\r\n\r\nb\r\nc", u"a[\r\n\r\n\r\n]b\r\nc"},
      {u"(\\n)b\\1", "r", u"a\r\nb\r\nb", u"a[\r\nb\r\n]b"},
      {u"\\s*\\n", "r", u"a \r\n \r\n\r\nb", u"a[ \r\n \r\n\r\n]b"},
      {u"[^;]\\n", "r", u"a;\r\n\r\nb", u"a;[\r\n\r\n]b"},
      {u"(?<=[\\n;])b", "r", u"b;b\r\nb", u"b;[b]\r\n[b]"},
      // Half a line break is none.
      {u"(?!\\n)\\s", "r", u"a \r\n b", u"a[ ]\r\n[ ]b"},
      {u"(?!\\r\\n)\\s", "rb", u"a \r\n b", u"a[ ]\r\n[ ]b"},
      {u"\\s(?<!\\n)", "r", u"a \r\n b", u"a[ ]\r\n[ ]b"},
      {u"(?<!;)[\\r\\n]+", "r", u"a;\r\nb\r\n\r\nc", u"a;\r\nb[\r\n\r\n]c"},
      {u"[^;]\\R", "r", u"a;\r\nb\r\nc", u"a;\r\n[b\r\n]c"},
      {u"[\\n]\\s+", "r", u"a\r\nb\r\n c", u"a\r\nb[\r\n ]c"},
      {u"b(?!\\n)", "r", u"b\r\nbc\r\nb", u"b\r\n[b]c\r\n[b]"},
      {u"^b.*\\n?", "r", u"a\r\nb\r\nbc", u"a\r\n[b\r\n][bc]"},
      {u"^b.*\\n?", "rb", u"a\r\nb\r\nbc", u"a\r\n[b\r\n][bc]"},
      {u"(\\n)+b$", "r", u"a{\r\n\r\nb\r\nb}c", u"a[\r\n\r\nb]\r\nbc"},
      {u"a+\\n*", "r", u"{ba\r}\na", u"b[a]\r\na"},
      {u"^(?!\\n)", "r", u"{a\r\nb\r\n}c", u"[]a\r\n[]b\r\nc"},
      {u"\\R", "r", u"a\r\nb", u"a[\r\n]b"},
      {u"[^\\r]*\\r\\n", "r", u"a\r\nb\r\nc", u"[a\r\n][b\r\n]c"},
      {u"b(?#or)|\\nc", "r", u"ab\r\nc", u"a[b][\r\nc]"},
      {u"(?-i)A|(?-i:B)", "r", u"aA bB", u"a[A] b[B]"},
      {u"\\p{^Alpha}\\n", "r", u"a\r\n\r\nb", u"a[\r\n\r\n]b"},
      {u"a \\n + b", "rx", u"a\r\n\r\nb", u"[a\r\n\r\nb]"},
      {u"a.*\r\nb", "r", u"ac\r\nb", u"[ac\r\nb]"},
      {u"\\x0D\\x0A", "r", u"a\r\nb", u"a[\r\n]b"},
      // Whole words.
      {u"cat", "w", u"cat concat cat_x 猫cat", u"[cat] concat cat_x 猫[cat]"},
      {u"c.t", "wr", u"cat concat cut_x 猫cot", u"[cat] concat cut_x 猫[cot]"},
      {u"c.t", "wrb", u"cat concat cut_x 猫cot", u"[cat] concat cut_x 猫[cot]"},
      {u"abc", "w", u"{abc}def", u"[abc]def"},
      {u"ab.", "wr", u"{abc}def", u"abcdef"},
      // Anchors.
      {u"^a.", "r", u"abab\r\nab", u"[ab]ab\r\n[ab]"},
      {u"^ab", "r", u"a{b ab\r\nab}", u"ab ab\r\n[ab]"},
      {u".b$", "r", u"abab\r\nab", u"ab[ab]\r\n[ab]"},
      {u"ab$", "r", u"{ab\r\nab}c", u"[ab]\r\nabc"},
      {u"表$", "r", u"{表\r\n表}示", u"[表]\r\n表示"},
      {u".b$", "rb", u"abab\r\nab", u"ab[ab]\r\n[ab]"},
      {u"^$", "r", u"a\r\n\r\nb", u"a\r\n\r\nb"},
      // Empty matches are found once, and none right behind another hit.
      {u"x*", "r", u"axb\r\nc", u"[]a[x]b[]\r\n[]c[]"},
      {u"x*", "rb", u"axb\r\nc", u"[]a[x]b[]\r\n[]c[]"},
      {u" *$", "r", u"ab  \r\nc", u"ab[  ]\r\nc[]"},
      {u" *$", "rb", u"ab  \r\nc", u"ab[  ]\r\nc[]"},
      {u"^ +| +$", "rb", u" a \r\n b ", u"[ ]a[ ]\r\n[ ]b[ ]"},
      {u"$", "r", u"ab\r\nc", u"ab[]\r\nc[]"},
      {u"^", "r", u"ab\r\nc", u"[]ab\r\n[]c"},
      {u"$", "rb", u"ab\r\nc", u"ab[]\r\nc[]"},
      {u"^\\s*\\n|\\s+$", "rb", u"a\r\n\r\n\r\nb", u"a[\r\n][\r\n\r\n]b"},
      {u"(?!\\n)", "r", u"ab\r\nc", u"[]a[]b\r\n[]c[]"},
      {u"a+", "rb", u"xaaa", u"x[aaa]"},
      // What follows counts also where it has been searched already.
      {u"s\\b", "rb", u"ss s", u"s[s] [s]"},
      {u"\\.?\\d\\d\\Z", "rb", u"1.00", u"1[.00]"},
      {u"\\d(?=(\\d{3})+$)", "rb", u"1234567", u"[1]23[4]567"},
      {u"\"[^\"]*\"", "r", u"\"a\" \"\r\nb\"", u"[\"a\"] \"\r\nb\""},
      {u"a(", "r", u"a(", u"a("},
      {u"", "", u"abc", u"abc"},
      {u"a", "", u"", u""},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(QStringView(item.sought).toUtf8().toStdString() + " " + item.options);
    // The table is in UTF-16 and the finder works on the inner code, in which characters like 表
    // and ソ take two bytes, the second being a backslash. Converting the result back shows a hit
    // that cuts such a character in half.
    EXPECT_EQ(ToUnicode(Marked(FromUnicode(item.text), FromUnicode(item.sought), item.options)),
              QStringView(item.expected));
  }
}

// Whichever way a text is searched, and in files, too. Expressions that can match nothing are where it differs easily.
TEST(DocumentFinder, FindsTheSameAsASearchInFiles) {
  const std::string parts[] = {"a", "b", "a", " ", "\r\n", FromUnicode(u"あ"), FromUnicode(u"ソ")};
  // The generator starts from its fixed default seed, so a failure comes back in the next run.
  std::minstd_rand random;
  for (const char* sought : {"a*", "a?", "^", "$", " *$", "^ *", "\\b", "a|", "(?=b)", "(a|b)*", "a*$|^b"})
    for (int round = 0; round < 50; ++round) {
      std::string text;
      for (int i = 0; i < 8; ++i) text += parts[random() % std::size(parts)];
      // The search in files gives the expected text here, so this test shows only that the ways
      // agree; the next one compares them with the engine.
      const std::string inFile = MarkedInFile(text, sought);
      EXPECT_EQ(Marked(text, sought, "r"), inFile) << sought;
      EXPECT_EQ(Marked(text, sought, "rb"), inFile) << sought;
    }
}

// Random expressions find in each way what the engine finds in the same text with line feeds alone.
TEST(DocumentFinder, FindsWhatRandomExpressionsSay) {
  static std::minstd_rand random;  // goes on when the test is repeated
  const auto any = [](const auto& list) { return FromUnicode(list[random() % std::size(list)]); };
  // Entries that stand twice are drawn twice as often, which makes runs of "a" and neighbouring
  // line breaks likelier.
  const char16_t* const letters[] = {u"a", u"a", u"b", u"B", u" ", u"\n", u"\n", u"あ", u"ソ", u"é"};
  const char16_t* const places[] = {u"^",      u"$",        u"\\b",      u"(?=b)", u"(?!\\n)",
                                    u"(?<!a)", u"(?=[^b])", u"(?<=\\s)", u"\\z"};
  const char16_t* const counted[] = {u"a",   u"b",   u"あ",   u"ソ",  u"[ab]",    u".",        u"[^\\n]",    u"[\\n ]",
                                     u"\\n", u"(b)", u"[^a]", u"\\s", u"(a|\\n)", u"(?:\\nb)", u"\\P{Alpha}"};
  const char16_t* const counts[] = {u"", u"", u"", u"+", u"*", u"?", u"{2}", u"*?"};
  for (int round = 0; round < 5000; ++round) {
    std::string text, sought;
    for (int i = random() % 12; i >= 0; --i) text += any(letters);
    // One to three pieces; two in three are something to match with a count that is often empty,
    // the others a condition on the place, which matches no text itself.
    for (int i = random() % 3; i >= 0; --i) sought += random() % 3 ? any(counted) + any(counts) : any(places);
    SCOPED_TRACE(ToUtf8(sought + " in " + EscapeControlChars(text)));

    const Regex regex(sought, {.ignoreCase = true, .lineAnchors = true});
    // The finder looks across lines only if the expression can match a line break, so the
    // reference has to split the text in the same way: otherwise each line is searched on its own,
    // and "^" or "\z" refers to that line.
    const bool overLines = LineExpression(sought).lineBreaks > 0;
    std::string expected;
    bool apart = true;  // else it matters from where one searches
    // With "<=" the part behind a final line feed is visited, too. It is empty, is not searched
    // and adds nothing, and the next start ends the loop.
    for (std::size_t start = 0; start <= text.size();) {
      const std::size_t end = overLines ? text.size() : std::min(text.find('\n', start), text.size());
      const std::string part = text.substr(start, end - start);
      RegexMatch match, other;
      std::size_t copied = 0;
      for (std::size_t at = 0; !part.empty() && at <= part.size() && regex.Search(part, at, match);) {
        const auto [begin, stop] = match[0];
        // An empty match has to be left by a whole character, or the same one would be found
        // again. Going on by one byte could land inside a character of two.
        at = stop > begin ? stop : NextCharacter(part, stop);
        // An empty match that touches the hit before it does not count: "b*" in "abc" matches
        // nothing at 0, "b" at 1, nothing at 2, which is dropped, and nothing at 3. The letters
        // contain no "]", so one at the end stems from a hit.
        if (begin == stop && expected.ends_with(']') && copied == std::size_t(begin)) continue;
        // Searches again from each later place in the hit. If that finds something that begins
        // before the hit ends, or that ends with it, a backward search may choose otherwise:
        // "[ab]{2}" in "aba" fits "ab" from the left and "ba" from the right.
        for (std::size_t i = NextCharacter(part, begin); i <= std::size_t(stop); i = NextCharacter(part, i))
          apart = apart && !(regex.Search(part, i, other) && (other[0].begin < stop || other[0].end == stop));
        expected += part.substr(copied, begin - copied) + "[" + part.substr(begin, stop - begin) + "]";
        copied = stop;
      }
      expected += part.substr(copied) + (end < text.size() ? "\n" : "");
      start = end + 1;
    }
    // The reference was made with line feeds alone, where a break is a single character to the
    // engine. Only now do text and result get the ends that the searches have to treat as one.
    expected = WithCrlf(expected);
    const std::string whole = WithCrlf(text);
    EXPECT_EQ(Marked(whole, sought, "r"), expected);
    EXPECT_EQ(MarkedInFile(whole, sought), expected);
    if (apart) EXPECT_EQ(Marked(whole, sought, "rb"), expected);
    const RowStore rows = RowStore::FromText(text);
    DocumentFinder finder(rows, sought, soRegExp);
    // Replacing each hit by itself in brackets must give the same marks as the reference. This
    // store was made from the text with line feeds, yet the replaced text is compared with "\r\n".
    const auto replaced = ReplaceHits(rows, finder, {{}, finder.End()}, "[$&]", true);
    // The replaced part reaches from the first hit to the end of the last. Without a hit first
    // becomes the size, and the substring taken there is empty, as is the text for a missing
    // result.
    const std::size_t first = std::min(expected.find('['), expected.size());
    EXPECT_EQ(replaced ? replaced->text : "", expected.substr(first, expected.rfind(']') + 1 - first));
  }
}

// Long texts are searched block by block, whatever their line ends in memory, wrapped or edited.
TEST(DocumentFinder, MissesNothingInLongTexts) {
  for (const char* lineEnd : {"\r\n", "\n"}) {
    std::string text;
    std::vector<int> lines;
    for (int line = 0; line < 2000; ++line) {
      text += "int value = " + std::to_string(line) + ";" + lineEnd;
      // The expected lines are those whose number contains 77, such as 77, 177 and 770 to 779.
      if (std::to_string(line).find("77") != std::string::npos) lines.push_back(line);
    }
    RowStore rows = RowStore::FromText(text), wrapped;
    for (int row = 0; row < rows.Count(); ++row) {
      const std::string_view whole = rows.Text(row);
      // Cuts in front of the last digit: "int value = 77;" becomes "int value = 7" and "7;", so
      // the hit lies across two rows.
      const size_t cut = whole.find(';') - 1;  // often in the middle of a hit
      wrapped.Append(rows.Owner(row), whole.substr(0, cut), 0, raWrapped);
      wrapped.Append(rows.Owner(row), whole.substr(cut), static_cast<int>(std::strlen(lineEnd)), raCrlf);
    }
    RowStore edited = rows, editedWrapped = wrapped;
    // Each row chosen is replaced by its own text. The content stays as it was, so the edited
    // stores must give the same hits.
    for (int row = 0; row < rows.Count(); row += 300) {
      edited.Erase(row, 1);
      edited.Insert(row, rows.Text(row), raCrlf);
      // Each line takes two rows in the wrapped store, so the line begins at row 2 * row.
      const std::string first(wrapped.Text(2 * row));
      editedWrapped.Erase(2 * row, 1);
      editedWrapped.Insert(2 * row, first, raWrapped);
    }
    for (const RowStore* store : {&rows, &wrapped, &edited, &editedWrapped})
      for (const char* sought : {"77", "7{2}", "^int.*77.*;$"})
        for (const char* options : {"r", "rb"}) {
          SCOPED_TRACE(std::string(sought) + options);
          DocumentFinder finder(*store, sought, ReadOptions(options));
          std::vector<int> found;
          SearchRange range{{}, finder.End()};
          while (auto hit = finder.Find(range)) {
            // Leaves out the rest of the line after a hit, so that a line with several is listed
            // once. Backwards the range then ends at the start of that line, forwards it begins
            // with the next one.
            if (finder.Backward())
              range.end = {hit->start.line, 0};
            else
              range.start = {hit->start.line + 1, 0};
            found.push_back(hit->start.line);
          }
          if (finder.Backward()) std::ranges::reverse(found);
          // Places count lines, not rows, so the wrapped stores have to give the same numbers as
          // the others.
          EXPECT_EQ(found, lines);
        }
  }
}

TEST(DocumentFinder, ReplacesWithTheLineAround) {
  auto replaced = [](const char* sought, const char* replaceText, const char* options, const char* text) {
    const RowStore rows = RowStore::FromText(text);
    DocumentFinder finder(rows, sought, ReadOptions(options));
    // Replacement works on the hit of the preceding Find, so it is asked for only after one.
    return finder.Find({{}, finder.End()}) ? finder.Replacement(replaceText) : "none";
  };
  // The first "foo" is not followed by "bar". Making the replacement for the second must still
  // work although "bar" lies outside of the hit.
  EXPECT_EQ(replaced("(foo)(?=bar)", "<$1>", "r", "foo foobar"), "<foo>");
  EXPECT_EQ(replaced("foo", "<$&>\\t", "r", "xFoo"), "<Foo>\t");
  // In a plain search "$&" stays as it is written, but "\t" still becomes a tab.
  EXPECT_EQ(replaced("foo", "<$&>\\t", "", "foo"), "<$&>\t");
  // A blank alone does not make an expression: "f o" is sought as written here, although "x" skips
  // blanks in expressions such as "a \n + b".
  EXPECT_EQ(replaced("f o", "<$&>", "rx", "f o fo"), "<f o>");
  EXPECT_EQ(replaced("f(o+)", "", "r", "foo"), "");
  EXPECT_EQ(replaced("(o)$", "$1$1", "rb", "foo"), "oo");
  // What stands before "\K" is required but is not part of the hit, so "$&" is the "o" alone.
  EXPECT_EQ(replaced("f\\Ko", "<$&>", "r", "foo"), "<o>");
}

TEST(ReplaceHits, TellWhereTheLinesGo) {
  struct Case {
    const char *sought, *replacement;
    std::vector<int> lines;
  };
  const RowStore rows = RowStore::FromText("text\n  \n  in\nend");
  // Each list tells where the four old lines are afterwards. With "[te]" the first line gets three
  // breaks, so the second moves from 1 to 4 and the third to 5; the "e" of "end" is replaced as
  // well, and its line begins at 6. Lines joined to another, as with "\n" and "", get the number
  // of the line they end up in.
  for (const Case& each : {Case{"$", "\\n", {0, 2, 4, 6}},
                           {"^", "\\n", {1, 3, 5, 7}},
                           {"\\n", "\\n\\n", {0, 2, 4, 6}},
                           {"\\n", "", {0, 0, 0, 0}},
                           {"^ .*\\n", "", {0, 1, 1, 1}},
                           {"[te]", "\\n", {0, 4, 5, 6}}}) {
    DocumentFinder finder(rows, each.sought, ReadOptions("r"));
    const auto part = ReplaceHits(rows, finder, {{}, finder.End()}, each.replacement, true);
    ASSERT_TRUE(part) << each.sought;
    for (int line = 0; line < 4; ++line) EXPECT_EQ(part->lines.At(line), each.lines[line]) << each.sought << line;
  }
}

}  // namespace vexlor
