/*
 * Checks TBRegExp in matching, substituting, translating and splitting, and the helpers that read
 * modifiers and literals. Inner turns the readable texts into the inner code, in which a kanji
 * takes two bytes, and positions and lengths come back in bytes, counted from 1. Modifiers belong
 * to the object and are set before the call. A result of -1 stands for an expression or command
 * that is refused or given up, and for Match the message is then in LastError.
 */
#include "foundation/reg_exp.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {

namespace {

std::string Inner(const char16_t* text) {
  return FromUnicode(text);
}

}  // namespace

TEST(RegExp, FindsInDoubleByteTexts) {
  const struct {
    const char16_t* pattern;
    const char16_t* text;
    const char* modifiers;
    // In bytes: the second kana of three begins at 3 and is 2 long. A length of -1 marks an
    // expression that must be refused. In "foo", CR LF, "bar" the last word begins at 6.
    int position, length;  // 0: not found
  } cases[] = {
      {u"a+", u"xaaa", "k", 2, 3},
      {u"い", u"あいう", "k", 3, 2},
      // The second byte of ソ and 表 is a backslash, that of ポ a vertical bar.
      {u"\\\\", u"ソ表", "k", 0, 0},
      {u"\\\\", u"ソ\\", "k", 3, 1},
      {u"表示|x", u"ソ表示", "k", 3, 4},
      {u"ポ+", u"ポポ", "k", 1, 4},
      {u"[あ-ん]+", u"漢字かな交じり", "k", 5, 4},
      {u"[^a]", u"a表", "k", 2, 2},
      {u"ABC", u"abc", "i", 1, 3},
      {u"Ａ", u"ａ", "i", 0, 0},
      // Characters that the code page lacks are characters like others.
      {u"^.$", u"😀", "k", 1, 2},
      {u"[é한]", u"x한", "k", 2, 2},
      {u"caf\\w\\b", u"café", "k", 1, 5},
      {u"a # comment $\n b", u"ab", "x", 1, 2},
      // Line breaks are CR LF: no match ends or begins inside one.
      {u"o$", u"foo\r\nbar", "m", 3, 1},
      {u"^bar", u"foo\r\nbar", "m", 6, 3},
      {u"^bar", u"foo\r\nbar", "k", 0, 0},
      {u".*r$", u"foo\r\nbar", "m", 6, 3},
      {u"o.+", u"foo\r\nbar", "k", 2, 2},
      {u"o$", u"foo\r\n", "k", 3, 1},
      {u"o$", u"foo\r\nbar", "k", 0, 0},
      {u"o$\\r\\n^b", u"foo\r\nbar", "m", 3, 4},
      {u"(?m)o$", u"foo\nbar", "k", 3, 1},
      {u"(?s)f.*r", u"foo\r\nbar", "k", 1, 8},
      {u"[$^]\\^\\$", u"a^^$", "k", 2, 3},
      {u"\\b.+c", u"  abc", "k", 3, 3},
      {u"(?=\\w+:).*", u"- ab: c", "k", 3, 5},
      {u"(?<=^|,)b", u"ab,b", "k", 4, 1},
      {u"(", u"(", "k", 0, -1},
      {u"[", u"[", "k", 0, -1},
      {u"a\\", u"a", "k", 0, -1},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(QStringView(item.pattern).toUtf8().toStdString());
    TBRegExp regExp(2);
    regExp.SetModifier(StrToBRegExpModifiers(item.modifiers));
    // Neither number can be a result, so the checks below also show that a failed Match sets both
    // to 0.
    int position = -1, length = -1;
    const int result = regExp.Match(Inner(item.pattern), Inner(item.text), position, length);
    // The length column doubles as the expected result where there is no position: 0 for no match,
    // -1 for an error.
    EXPECT_EQ(result, item.position ? 1 : item.length) << regExp.LastError();
    EXPECT_EQ(position, item.position);
    EXPECT_EQ(length, std::max(item.length, 0));
    EXPECT_EQ(regExp.LastError().empty(), result >= 0);
  }
}

// In a process of its own, since they come only when all others are taken, and stay.
TEST(RegExp, KnowsLongCharacters) {
  // The exit code tells what failed: 1 if no long characters came up, 2 to 7 for the row of the
  // table, 9 for the translation.
  auto work = [] {
    // Converts 3072 different syllables, to use up the shorter codes.
    for (char32_t character = 0xAC00; character < 0xB800; ++character) FromUnicode(QString::fromUcs4(&character, 1));
    const std::string one = FromUnicode(u"𠮷"), other = FromUnicode(u"𡈽");
    // With shorter codes the cases below would pass without testing anything long.
    if (one.size() < 4 || other.size() < 4) return 1;
    const struct {
      std::string pattern, text;
      size_t position, length;
    } cases[] = {{"^.$", one, 1, one.size()},
                 {".$", one + other, one.size() + 1, other.size()},
                 {"[" + other + "]+", one + other + other + "x", one.size() + 1, 2 * other.size()},
                 {"[^" + one + "]", one + other, one.size() + 1, other.size()},
                 {"(?<=" + one + ")x", "x" + one + "x", one.size() + 2, 1},
                 {"\\w+", " " + one + "a", 2, one.size() + 1}};
    for (const auto& item : cases) {
      int position, length;
      if (TBRegExp(1).Match(item.pattern, item.text, position, length) != 1 ||
          position != static_cast<int>(item.position) || length != static_cast<int>(item.length))
        return 2 + static_cast<int>(&item - cases);
    }
    TBRegExp regExp(1);
    std::string text = one + other;
    // Only the first character is in the list, so the count is 1, and the text ends up as the
    // second one twice.
    return regExp.Trans(one, other, text) == 1 && text == other + other ? 0 : 9;
  };
  // No expression: those of the test's library and of the one under test have functions of the same names.
  EXPECT_EXIT(_exit(work()), testing::ExitedWithCode(0), testing::_);
}

TEST(RegExp, StartsWhereItIsTold) {
  TBRegExp regExp(1);
  int position, length;
  // The start counts from 1, and so does the position, which refers to the whole text and not to
  // the start: the "a" at 1 is skipped, the one at 3 found.
  EXPECT_EQ(regExp.MatchEx("a", "aXa", 2, position, length), 1);
  EXPECT_EQ(position, 3);
  // A start inside the text is no beginning of a line, so the anchor must not match there.
  EXPECT_EQ(regExp.MatchEx("^X", "aXa", 2, position, length), 0);
  // One past the last byte is still a valid start, where the end can match.
  EXPECT_EQ(regExp.MatchEx("$", "aXa", 4, position, length), 1);
  // The empty pattern matches anywhere, so a 0 here can only come from the start being out of
  // range.
  for (int start : {-1, 0, 5}) EXPECT_EQ(regExp.MatchEx("", "aXa", start, position, length), 0) << start;
}

TEST(RegExp, ReadsCompleteExpressions) {
  TBRegExp regExp(1);
  int position, length;
  EXPECT_EQ(regExp.MatchPattern("/abc/i", "xABC", position, length), 1);
  // The escaped slash belongs to the pattern and doesn't close it.
  EXPECT_EQ(regExp.MatchPattern("/a\\/b/", "a/b", position, length), 1);
  // The second byte of "表" is a backslash, too.
  for (const char16_t* pattern : {u"/表/", u"/表\\\\/"})
    EXPECT_EQ(regExp.MatchPattern(FromUnicode(pattern), FromUnicode(u"表\\"), position, length), 1);
  // Without a closing slash the whole string is the pattern, its first slash included, hence the
  // length of 4.
  EXPECT_EQ(regExp.MatchPattern("/abc", "/abc", position, length), 1);
  EXPECT_EQ(length, 4);
  // The last slash is escaped and closes nothing, so again all of it is the pattern.
  EXPECT_EQ(regExp.MatchPattern("/ab\\/", "/ab/", position, length), 1);
  EXPECT_EQ(length, 4);
}

TEST(RegExp, Substitutes) {
  const struct {
    const char16_t* command;
    const char16_t* text;
    const char16_t* expected;
    // The number of replacements, or -1 for a command that can't be read, which must leave the
    // text alone. With two groups "$12" is group 1 and a "2", while with ten groups "$10" is the
    // tenth. The pattern "x*" matches the empty places before, between and after "ab", which makes
    // 3, but never the place between CR and LF.
    int count;
  } cases[] = {
      {u"s/b/x/", u"abcabc", u"axcabc", 1},
      {u"s#b/#<$&>#g", u"ab/cab/", u"a<b/>ca<b/>", 2},
      {u"s/(.)(.)/$2\\t\\1\\\\$12/", u"あい", u"い\tあ\\あ2", 1},
      {u"s/(a)(b)(c)(d)(e)(f)(g)(h)(i)(j)/$10$1/", u"abcdefghij", u"ja", 1},
      {u"s/a/\\$1\\x41ソ/", u"a", u"$1Aソ", 1},
      {u"s/x*/-/g", u"ab", u"-a-b-", 3},
      {u"s/x*/-/g", u"あ\r\n", u"-あ-\r\n-", 3},
      {u"s/$/;/gm", u"a\r\nb", u"a;\r\nb;", 2},
      {u"s/^/> /gm", u"a\r\n\r\nb", u"> a\r\n> \r\n> b", 3},
      {u"s/b//", u"x", u"x", 0},
      {u"s/b", u"b", u"b", -1},
      {u"", u"b", u"b", -1},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(QStringView(item.command).toUtf8().toStdString());
    TBRegExp regExp(1);
    std::string text = Inner(item.text);
    EXPECT_EQ(regExp.SubstCommand(Inner(item.command), text), item.count);
    EXPECT_EQ(ToUnicode(text), QStringView(item.expected));
  }
  TBRegExp regExp(1);
  regExp.SetModifier(bmGlobal);
  std::string text = "abcabc";
  // The "b" at 2 lies before the start and stays, although the modifier asks for all of them.
  EXPECT_EQ(regExp.SubstEx("b", "x", text, 3), 1);
  EXPECT_EQ(text, "abcaxc");
  // Every kind of delimiter may stand in the parts.
  text = "/#!$%&@|=";
  EXPECT_EQ(regExp.Subst("/#!\\$%&@\\|=", "/#!%&@|=\x01", text), 1);
  EXPECT_EQ(text, "/#!%&@|=\x01");
}

TEST(RegExp, Translates) {
  const struct {
    const char16_t* from;
    const char16_t* to;
    const char* modifiers;
    const char16_t* text;
    const char16_t* expected;
    // Counts the characters found, changed or not: "a" with an empty second list gives 2 and the
    // same text. A short second list is filled up with its last character, unless "d" deletes what
    // has no partner: "abcd" becomes "xxxd" or "xd". With "s" a run of equal results shrinks to
    // one, with "c" the characters outside the list are meant. A range that runs backwards is an
    // error.
    int count;
  } cases[] = {
      {u"a-c", u"A-C", "", u"abcd", u"ABCd", 3},
      {u"ぁ-ん", u"ァ-ン", "", u"むら", u"ムラ", 2},
      {u"abc", u"x", "", u"abcd", u"xxxd", 3},
      {u"abc", u"x", "d", u"abcd", u"xd", 3},
      {u"a", u"b", "s", u"aaxaa", u"bxb", 4},
      {u"a", u"", "", u"aab", u"aab", 2},
      {u"a-z", u"_", "c", u"a b!", u"a_b_", 2},
      {u"\\t\\-", u" +", "", u"a\t-b", u"a +b", 2},
      {u"0-9", u"０-９", "", u"12ソ", u"１２ソ", 2},
      {u"a-z", u"", "cd", u"a b!", u"ab", 2},
      {u"z-a", u"", "", u"a", u"a", -1},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(QStringView(item.from).toUtf8().toStdString());
    TBRegExp regExp(1);
    regExp.SetModifier(StrToBRegExpModifiers(item.modifiers));
    std::string text = Inner(item.text);
    EXPECT_EQ(regExp.Trans(Inner(item.from), Inner(item.to), text), item.count);
    EXPECT_EQ(ToUnicode(text), QStringView(item.expected));
  }
}

TEST(RegExp, Splits) {
  const struct {
    const char* pattern;
    const char* text;
    // Empty pieces stay in the middle and at the front but are dropped at the end. What a group
    // caught comes as a piece of its own, empty if the group took no part: the comma in "a-b,c"
    // adds "" after "b".
    std::vector<std::string> pieces;
  } cases[] = {
      {",", "a,b,,c,,", {"a", "b", "", "c"}},       {",", ",a", {"", "a"}}, {"", "abc", {"a", "b", "c"}},
      {"(-)|,", "a-b,c", {"a", "-", "b", "", "c"}}, {",", "abc", {"abc"}},  {",", "", {}},
  };
  for (const auto& item : cases) {
    TBRegExp regExp(1);
    // Split has to append behind this entry and leave it out of its result; erasing it later would
    // otherwise remove a real piece.
    std::vector<std::string> pieces = {"first"};
    EXPECT_EQ(regExp.Split(item.pattern, item.text, pieces), static_cast<int>(item.pieces.size()));
    pieces.erase(pieces.begin());
    EXPECT_EQ(pieces, item.pieces) << item.pattern << " " << item.text;
  }
}

TEST(RegExp, EndsRunawayExpressions) {
  // The only digit and the only "b" stand in front, so the text does hold what the expressions ask
  // for, yet from no "a" can they be reached. Trying every way would take practically forever.
  const std::string text = "1b" + std::string(1'000'000, 'a');
  for (const char* pattern : {"(a|aa)+[bc]", "a[a-z ]*[0-9]", "a(?=a*[0-9])"}) {
    TBRegExp regExp(1);
    int position, length;
    EXPECT_EQ(regExp.Match(pattern, text, position, length), -1) << pattern;
    EXPECT_NE(regExp.LastError(), "");
  }
  // That a text has many lines doesn't make them difficult.
  std::string lines;
  // Each run of blanks ends at an "x", so a try that fails costs little, and 300,000 of them must
  // not count as runaway.
  for (int i = 0; i < 300'000; ++i) lines += "        x\r\n";
  int position, length;
  EXPECT_EQ(TBRegExp(1).Match("\\s+;", lines + ";", position, length), 1);
  // A match is found wherever a long text holds it.
  for (size_t at : {15, 16, 17, 47, 48, 99'999}) {
    // As many kanji as the loop says, at two bytes each, the second being a backslash.
    std::string kanji;
    while (kanji.size() < 2 * at) kanji += "\x95\x5C";
    TBRegExp regExp(1);
    int position, length;
    // If the "x" were passed over, the other branch would match at the end of the text, and the
    // position would show it.
    EXPECT_EQ(regExp.Match("x|$", kanji + "x" + std::string(5000, 'a'), position, length), 1);
    EXPECT_EQ(position, static_cast<int>(kanji.size()) + 1);
  }
}

TEST(RegExp, KnowsWhatEachMatchHolds) {
  const std::string katakana = Inner(u"ソ");
  // A literal is listed only if no match can do without it, and a piece ends where something
  // variable may follow. In "a[x]bc+d" at least one "c" comes right after the "b", but more may
  // come before the "d", which gives "a|bc|d". Alternatives, ignored case and unreadable
  // expressions promise nothing, so the list is empty.
  const std::pair<std::string, const char*> cases[] = {{"count.*strlen\\([a-z]+\\)", "count|strlen(|)"},
                                                       {"a[x]bc+d", "a|bc|d"},
                                                       {"ab?c", "a|c"},
                                                       {katakana + "\\.b+c", "\x83\x5C|.b|c"},
                                                       {"ab*", "a"},
                                                       {"one|two", ""},
                                                       {"(one|two)x", "x"},
                                                       {"(?i)a", ""},
                                                       {"[]a]b", "b"},
                                                       {"[a[:digit:]b]c", ""},
                                                       {"\\x41bc", ""},
                                                       {"a\\.b$", "a.b"},
                                                       {"ab{100}c", "a|c"},
                                                       {"\\", ""},
                                                       {"\\w+_x", "_x"}};
  for (const auto& [pattern, literals] : cases) {
    std::string joined;
    for (const std::string& literal : LiteralsOfRegExp(pattern)) joined += (joined.empty() ? "" : "|") + literal;
    EXPECT_EQ(joined, literals) << pattern;
  }
}

TEST(RegExp, Modifiers) {
  // Only the known letters come back, in a fixed order whatever the input's.
  EXPECT_EQ(BRegExpModifiersToStr(StrToBRegExpModifiers("xig?K")), "gix");
  // The second byte of this kana is a backslash, which must not pass for an operator.
  EXPECT_FALSE(HasRegExpOperators(Inner(u"ソabc")));
  EXPECT_TRUE(HasRegExpOperators("a.c"));
}

}  // namespace vexlor
