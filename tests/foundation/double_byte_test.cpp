/*
 * Checks searches in Shift-JIS text, which must not start or end inside a two-byte character.
 */
#include "foundation/double_byte.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {

TEST(DoubleByte, FindsPartsAtCharacterStarts) {
  // The second byte of ボ and the first of 本 make up another character.
  EXPECT_FALSE(IsInclude("\x7b\x96", "\x83\x7b\x96\x7b"));
  EXPECT_TRUE(IsInclude(FromUnicode(u"本"), FromUnicode(u"ボ本")));
  EXPECT_FALSE(IsInclude("", "a"));
}

TEST(DoubleByte, Addresses) {
  const struct {
    // The two numbers receive the position, counted from 1, and the length; position 0 means
    // nothing was found.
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
    // Starting at 9 shows whether a failed search resets the position. "a@b" fails for lack of a
    // dot behind the @.
    int index = 9, length = 9;
    EXPECT_EQ(item.find(item.text, index, length), *item.found != 0);
    EXPECT_EQ(index ? std::string(item.text).substr(index - 1, length) : "", item.found);
  }
}

}  // namespace vexlor
