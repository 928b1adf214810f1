#include "platform/text.h"

#include <gtest/gtest.h>

namespace vexlor {

TEST(Text, JapaneseReturnsUnchanged) {
  EXPECT_EQ(FromUnicode(u"日本語"), "\x93\xfa\x96\x7b\x8c\xea");
  EXPECT_EQ(ToUnicode("\x93\xfa\x96\x7b\x8c\xea"), u"日本語");
}

}  // namespace vexlor
