#include "foundation/double_byte.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {

TEST(DoubleByte, CharactersStayWhole) {
  const std::string text = "\x82\xa0\x41";
  EXPECT_TRUE(IsDBCS1(text, 1) && IsDBCS2(text, 2));
  EXPECT_FALSE(IsDBCS1(text, 3) || IsDBCS2(text, 3) || IsDBCS1(text, 0) || IsDBCS2(text, 4));

  const struct {
    std::string (*copy)(std::string_view, int&, int&);
    int (*remove)(std::string&, int, int);
    int index, count;
    const char* result;
    int newIndex, newCount;
  } cases[] = {{AnsiCopy, AnsiDelete, 2, 2, "A", 3, 1}, {AnsiCopyW, AnsiDeleteW, 2, 2, "\x82\xa0\x41", 1, 3},
               {AnsiCopy, AnsiDelete, 1, 1, "", 1, 0},  {AnsiCopyE, AnsiDeleteE, 1, 1, "\x82\xa0", 1, 2},
               {AnsiCopy, AnsiDelete, 4, 2, "", 4, 2},  {AnsiCopyE, AnsiDeleteE, 2, 9, "A", 3, 1}};
  for (const auto& item : cases) {
    int index = item.index, count = item.count;
    EXPECT_EQ(item.copy(text, index, count), item.result);
    EXPECT_EQ(index, item.newIndex);
    EXPECT_EQ(count, item.newCount);
    std::string rest = text;
    EXPECT_EQ(item.remove(rest, item.index, item.count), int(strlen(item.result)));
    EXPECT_EQ(rest.size() + strlen(item.result), text.size());
  }
}

TEST(DoubleByte, FindsPartsAtCharacterStarts) {
  // The second byte of ボ and the first of 本 make up another character.
  EXPECT_FALSE(IsInclude("\x7b\x96", "\x83\x7b\x96\x7b"));
  EXPECT_TRUE(IsInclude(FromUnicode(u"本"), FromUnicode(u"ボ本")));
  EXPECT_FALSE(IsInclude("", "a"));
}

TEST(DoubleByte, LinesOfAText) {
  using Lines = std::vector<std::string>;
  EXPECT_EQ(StrToStrings(""), Lines{});
  EXPECT_EQ(StrToStrings("a\r\n"), Lines{"a"});
  EXPECT_EQ(StrToStrings("a\r\rb\n\r\nc"), (Lines{"a", "", "b", "", "c"}));
}

TEST(DoubleByte, Blanks) {
  EXPECT_EQ(TopSpace("  \x81\x40x"), 4);
  EXPECT_EQ(TopSpace(""), -1);
  EXPECT_EQ(TrimLeftDBCS(" \t\x81\x40 a "), "a ");
  EXPECT_EQ(TabbedTrimRight("a\t \r\n"), "a\t");
}

TEST(DoubleByte, Addresses) {
  const struct {
    bool (*find)(std::string_view, int&, int&);
    const char* text;
    const char* found;
  } cases[] = {{IsMail, "(mail: taro.y@example.co.jp)", "taro.y@example.co.jp"},
               {IsMail, "@a.b", ""},
               {IsMail, "a@b x@y.z", "x@y.z"},
               {IsUrl, "see https://a.b/c?d=e(f", "https://a.b/c?d=e"},
               {IsUrl, "\x93\xfawww.a.jp\x93\xfa", "www.a.jp"},
               {IsUrl, "http", ""}};
  for (const auto& item : cases) {
    int index = 9, length = 9;
    EXPECT_EQ(item.find(item.text, index, length), *item.found != 0);
    EXPECT_EQ(index ? std::string(item.text).substr(index - 1, length) : "", item.found);
  }
}

}  // namespace vexlor
