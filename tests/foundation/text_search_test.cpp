/*
 * Searches short texts for a piece of text, down and up, under combinations of options, and
 * compares the places found. A TSearchInfo goes in as the point to continue from and comes out as
 * the match, so passing the same one again walks from match to match. Starts and lengths are bytes
 * of the converted text, in which a full-width character takes two. The last test does the same
 * across a list of lines.
 */
#include "foundation/text_search.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {

TEST(TextSearch, FindsWhatTheOptionsAllow) {
  // The length is that of the match in the text, not of the text sought. "abc" found as "ＡＢＣ"
  // gives 6, and "ab" found in "a b" gives 3, because the skipped blank counts. For whole words an
  // underscore ends a word: in "xabc abcd abc_" only the place 10 qualifies.
  const struct {
    const char16_t* text;
    const char16_t* sought;
    int options;
    int start, length;  // -1: not found
  } cases[] = {
      {u"abcabc", u"bc", sfrMatchCase, 1, 2},
      {u"abcabc", u"BC", sfrMatchCase, -1, 0},
      {u"abcabc", u"BC", 0, 1, 2},
      {u"ａωяⅹ", u"ＡΩЯⅩ", 0, 0, 8},
      {u"ａωяⅹ", u"ＡΩЯⅩ", sfrMatchCase, -1, 0},
      // The second byte of ボ and the first of 本 make up another character.
      {u"ボ本", u"本", sfrMatchCase, 2, 2},
      {u"ボ本本", u"本本", sfrMatchCase, 2, 4},
      {u"ソ\\", u"\\", sfrMatchCase, 2, 1},
      {u"ソ\\", u"\\", 0, 2, 1},
      {u"x ＡＢＣ", u"abc", sfrNoMatchZenkaku, 2, 6},
      {u"x ＡＢＣ", u"abc", sfrNoMatchZenkaku | sfrMatchCase, -1, 0},
      {u"ｱｶﾞｶ", u"ガ", sfrNoMatchZenkaku | sfrMatchCase, 1, 2},
      {u"アガカ", u"ｶﾞ", sfrNoMatchZenkaku, 2, 2},
      {u"ウﾞ", u"ヴ", sfrNoMatchZenkaku, -1, 0},
      {u"xabc abcd abc", u"abc", sfrWholeWord | sfrMatchCase, 10, 3},
      {u"xabc abcd abc_", u"ABC", sfrWholeWord, 10, 3},
      // The second byte of ソ is a delimiter's.
      {u"ソabc", u"abc", sfrWholeWord | sfrMatchCase, -1, 0},
      {u"xabc", u"abc", sfrWholeWord, -1, 0},
      {u"a b", u"ab", sfrIncludeSpace | sfrMatchCase, 0, 3},
      {u"a\t　 b", u"AB", sfrIncludeSpace, 0, 6},
      {u"a\r\n b", u"ab", sfrIncludeCRLF, -1, 0},
      {u"aa\r\n b", u"ab", sfrIncludeCRLF | sfrIncludeSpace | sfrMatchCase, 1, 5},
      {u"a", u"", 0, -1, 0},
      {u"", u"a", 0, -1, 0},
      {u"ab", u"abc", 0, -1, 0},
  };
  for (const auto& item : cases) {
    std::string text = FromUnicode(item.text), sought = FromUnicode(item.sought);
    SCOPED_TRACE(QStringView(item.text).toUtf8().toStdString() + " / " +
                 QStringView(item.sought).toUtf8().toStdString());
    // The downward search begins at the front and the upward one at the end of the text, so both
    // must meet at the same match when there is only one.
    TSearchInfo down, up{static_cast<int64_t>(text.size()), 0};
    EXPECT_EQ(SearchText(text, down, sought, item.options | sfrDown), item.start >= 0);
    bool found = SearchText(text, up, sought, item.options);
    EXPECT_EQ(found, item.start >= 0);
    // "abcabc" contains "bc" at 1 and at 4, so the two directions rightly differ and only the fact
    // of finding is compared. A failed search has no place to compare.
    if (item.start < 0 || QStringView(item.text) == u"abcabc") continue;
    EXPECT_EQ(down.Start, item.start);
    EXPECT_EQ(down.Length, item.length);
    EXPECT_EQ(up.Start, item.start);
    EXPECT_EQ(up.Length, item.length);
  }
}

TEST(TextSearch, GoesOnFromTheLastMatch) {
  std::string text = FromUnicode(u"亜aa亜aa亜");
  // The braced list needs elements of one type, hence the conversion to int.
  for (int options : {0, int{sfrMatchCase}, int{sfrNoMatchZenkaku}}) {
    std::vector<int64_t> places;
    // The unchanged info carries the last match on, so neighbours such as 2 and 3 are found one
    // after the other, and the loop ends when nothing follows.
    for (TSearchInfo info; SearchText(text, info, "a", options | sfrDown);) places.push_back(info.Start);
    EXPECT_EQ(places, (std::vector<int64_t>{2, 3, 6, 7}));
    // Upwards the matches must come in reverse, 7, 6, 3, 2, each taking the last place off the
    // list.
    for (TSearchInfo info{static_cast<int64_t>(text.size()), 0}; SearchText(text, info, "a", options);) {
      EXPECT_EQ(info.Start, places.back());
      places.pop_back();
    }
    EXPECT_TRUE(places.empty());
  }
  // From inside a character the search begins with the next one.
  TSearchInfo inside{1, 0};
  EXPECT_TRUE(SearchText(text, inside, FromUnicode(u"亜"), sfrDown));
  EXPECT_EQ(inside.Start, 4);
  // A negative start or length, a start beyond the 10 bytes and a match that would end at 100 all
  // count as not found.
  for (TSearchInfo wrong : {TSearchInfo{-1, 0}, TSearchInfo{99, 0}, TSearchInfo{0, -1}, TSearchInfo{10, 90}})
    EXPECT_FALSE(SearchText(text, wrong, "a", sfrDown));
}

TEST(TextSearch, GoesThroughLines) {
  std::vector<std::string> lines = {"a b", "b a"};
  TStringsSearchInfo info{0, 1, 0};
  // The "a" that opens the first line is passed over and the one in the second line is found at
  // byte 2. The search moves forward here although the options lack sfrDown.
  EXPECT_TRUE(SearchStrings(
      2, [&](int index) { return lines[index]; }, info, "A", 0));
  EXPECT_EQ(info.Line, 1);
  EXPECT_EQ(info.Start, 2);
}

}  // namespace vexlor
