/*
 * Runs CBoyerMooreFinder forwards and backwards over a table of short texts, then within limits.
 * FromUnicode turns the patterns and texts into the inner code first, so positions count bytes
 * from 1 and a kanji takes two of them.
 */
#include "foundation/finder.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {

TEST(Finder, FindsBothWays) {
  const struct {
    const char16_t* pattern;
    const char16_t* text;
    const char* options;  // i: any case, w: whole words
    // What the forward and the backward search find. In "baaa" the pattern "aa" begins at 2 and,
    // overlapping, at 3.
    int first, last;      // positions; 0: not found
  } cases[] = {
      {u"ab", u"xxab", "", 3, 3},
      {u"ab", u"abxab", "", 1, 4},
      {u"aa", u"baaa", "", 2, 3},
      {u"abab", u"aababab", "", 2, 4},
      {u"abc", u"xABCaBc", "i", 2, 5},
      {u"abc", u"xABC", "", 0, 0},
      {u"Ａ", u"ａＡ", "i", 3, 3},
      // The second byte of ソ and 表 is a backslash, that of ア an "A".
      {u"\\", u"ソ表", "", 0, 0},
      {u"\\", u"ソ\\表", "", 3, 3},
      {u"a", u"ア", "i", 0, 0},
      {u"ア", u"xア", "i", 2, 2},
      {u"表示", u"代表表示板", "", 5, 5},
      {u"cat", u"cat_x", "w", 0, 0},
      {u"cat", u"xcat cat concat", "w", 6, 6},
      {u"cat", u"猫catアcat", "w", 3, 8},
      {u"(a)", u"x(a)x", "w", 2, 2},
      {u"", u"abc", "", 0, 0},
      {u"abc", u"", "", 0, 0},
  };
  for (const auto& item : cases) {
    SCOPED_TRACE(QStringView(item.pattern).toUtf8().toStdString());
    CBoyerMooreFinder finder;
    finder.SetPattern(FromUnicode(item.pattern));
    finder.SetMatchCase(std::string_view(item.options).find('i') == std::string_view::npos);
    finder.SetWholeWord(std::string_view(item.options).find('w') != std::string_view::npos);
    const std::string text = FromUnicode(item.text);
    EXPECT_EQ(finder.Search(text), item.first);
    finder.SetBackward(true);
    EXPECT_EQ(finder.Search(text), item.last);
  }
}

TEST(Finder, KeepsItsLimits) {
  CBoyerMooreFinder finder;
  finder.SetPattern("abc");
  // The match takes bytes 4 to 6, so an end of 5 cuts it off. The start is an offset from 0: 3
  // still finds it, 4 is past its first byte.
  EXPECT_EQ(finder.Search("xxxabc", 0, 5), 0);
  EXPECT_EQ(finder.Search("xxxabc", 3, 6), 4);
  EXPECT_EQ(finder.Search("xxxabc", 4), 0);
  EXPECT_EQ(finder.Search("xxxabc", 100), 0);
  finder.SetBackward(true);
  // Backwards the limit bounds where a match may begin: offset 3 is found with a limit of 3, but
  // not with 4.
  EXPECT_EQ(finder.Search("xxxabc", 0, 3), 4);
  EXPECT_EQ(finder.Search("xxxabc", 0, 4), 0);
}

}  // namespace vexlor
