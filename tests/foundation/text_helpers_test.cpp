/*
 * Checks text helpers on the program's inner encoding, where a character may take two bytes and
 * the second may equal an ASCII letter or sign, and then a list of pointers. Each text test calls
 * plain functions and shares nothing with the others. Positions in these calls count bytes from 1,
 * and 0 means that nothing was found. The list tests look at order, errors and the count after
 * changes.
 */
#include "foundation/text_helpers.h"

#include <gtest/gtest.h>

#include "foundation/fast_list.h"
#include "platform/text.h"

namespace vexlor {

// ア is 83 41, チ 83 60, a small ゃ 82 E1: their second bytes look like letters and signs.
TEST(TextHelpers, ComparisonTakesCharactersWhole) {
  EXPECT_EQ(CompareMBCSNoCase("ABC", "abc"), 0);
  EXPECT_NE(CompareMBCS("ABC", "abc"), 0);
  // The second bytes differ just as "A" and "a" do, so folding case byte by byte would make two
  // different characters equal.
  EXPECT_NE(CompareMBCSNoCase("\x83\x41", "\x83\x61"), 0);
  EXPECT_LT(CompareMBCSNoCase("ab", "abc"), 0);
  EXPECT_EQ(CompareMBCSNoCase("abX", "aby", 2), 0);
  // Bytes have to compare as unsigned: as a signed char 0x83 would be negative and sort before
  // "z".
  EXPECT_GT(CompareMBCS("\x83\x41", "z"), 0);
  // The byte 40 at place 2 belongs to the character, so the first real "@" is at 3.
  EXPECT_EQ(PosMBCS("\x83\x40@", "@"), 3);
  EXPECT_EQ(PosMBCS("xAbc", "aB", false), 2);
  EXPECT_EQ(PosMBCS("xAbc", "aB"), 0);
  EXPECT_EQ(PosMBCS("ab", "abc"), 0);
  EXPECT_EQ(LastPos("a", "abca"), 4);
}

TEST(TextHelpers, Ampersands) {
  EXPECT_EQ(EscapeAmpersands("a&b"), "a&&b");
  // A single ampersand goes, also at the end, and a doubled one leaves one.
  EXPECT_EQ(RemoveAmpersands("&File && &&x&"), "File & &x");
}

TEST(TextHelpers, SplittingText) {
  using Items = std::vector<std::string>;
  const struct {
    std::string text;
    char escape;
    Items items;
  } cases[] = {
      {"a, b ,,c", 0, {"a", "b", "", "c"}}, {"", 0, {}},         {"  ", 0, {}}, {"a,", 0, {"a", ""}},
      {"a^,b,c", '^', {"a^,b", "c"}},       {"a^", '^', {"a^"}},
  };
  // Empty or blank text gives no items at all, while "a," gives a second, empty one. An escaped
  // separator does not split, and its escape stays in the item.
  for (const auto& entry : cases) EXPECT_EQ(SplitText(entry.text, ',', entry.escape), entry.items) << entry.text;
  // The second byte of ポ is "|".
  EXPECT_EQ(SplitText(FromUnicode(u"ポ|b"), '|'), (Items{FromUnicode(u"ポ"), "b"}));
}

TEST(TextHelpers, Guids) {
  const std::string guid = "0123abcd-0123-ABCD-0123-0123456789ab";
  std::string read;
  EXPECT_TRUE(ReadGuidText("x" + guid, 2, &read));
  EXPECT_EQ(read, guid);
  EXPECT_TRUE(ReadGuidText(guid + " x", 1));
  // A GUID must not run on into a word. The letter "x" and a two-byte character right behind it
  // are refused, a blank is not.
  EXPECT_FALSE(ReadGuidText(guid + "x", 1));
  EXPECT_FALSE(ReadGuidText(guid + FromUnicode(u"表"), 1));
  EXPECT_FALSE(ReadGuidText(guid, 2));
  EXPECT_TRUE(ReadGuidText(NewGuidText(), 1));
}

TEST(TextHelpers, SafeFileNamesFitTheSystem) {
  // The second byte of 表 is that of a backslash and must survive, while the real backslash is
  // replaced.
  EXPECT_EQ(MakeSafeFileName(FromUnicode(u"表:a/b\\c\n")), FromUnicode(u"表_a_b_c_"));
  EXPECT_EQ(MakeSafeFileName("a:b/c?.d", false), "a:b_c?.d");
  // 300 characters of three UTF-8 bytes make 900, and the limit for a name on Linux is 255 bytes.
  // 85 whole characters fill it exactly.
  EXPECT_EQ(ToUtf8(MakeSafeFileName(FromUnicode(QString(300, u'表')))).size(), 255u);
}

TEST(TextHelpers, Thousands) {
  EXPECT_EQ(FormatThousands(-1234567), "-1,234,567");
  EXPECT_EQ(FormatThousands(-123), "-123");
  EXPECT_EQ(FormatThousands(0), "0");
  // The smallest value has no positive counterpart in 64 bits, so negating it before formatting
  // would overflow.
  EXPECT_EQ(FormatThousands(INT64_MIN), "-9,223,372,036,854,775,808");
}

TEST(FastList, ReordersAndReportsErrors) {
  int a = 1, b = 2, c = 3;
  TFastList<int> list;
  for (int* item : {&a, &b, &c}) list.Add(item);
  list.Move(2, 0);
  EXPECT_EQ(std::vector<int*>(list.begin(), list.end()), (std::vector<int*>{&c, &a, &b}));
  list.Move(0, 2);
  EXPECT_EQ(std::vector<int*>(list.begin(), list.end()), (std::vector<int*>{&a, &b, &c}));
  EXPECT_THROW(list.Get(3), EListError);
  EXPECT_THROW(list.Insert(4, &a), EListError);
  int other = 0;
  try {
    list.Remove(&other);
    FAIL();
  } catch (const EListError& error) {
    EXPECT_EQ(error.Message(), FromUnicode(u"TFastList:\n  インデックスが見つかりません。"));
  }
  // With this set, Delete leaves a null in place of the item, so the count stays 3 and later items
  // keep their index.
  list.NilOnDelete = true;
  list.Delete(1);
  EXPECT_EQ(list.Count(), 3);
  EXPECT_EQ(list.Get(1), nullptr);
}

TEST(FastList, SortsAlsoWithACompareThatContradictsItself) {
  std::vector<int> numbers;
  // 1009 is prime and does not divide 7919, so the 1000 numbers are all different and out of
  // order.
  for (int i = 0; i < 1000; ++i) numbers.push_back(i * 7919 % 1009);
  TFastList<int> list;
  for (int& number : numbers) list.Add(&number);
  list.Sort([](int* item, int* pivot) { return *item - *pivot; });
  EXPECT_TRUE(std::is_sorted(list.begin(), list.end(), [](int* x, int* y) { return *x < *y; }));
  // Such an answer breaks the ordering that std::sort demands, where the behaviour would be
  // undefined. Here Sort must still end and keep the number of items.
  list.Sort([](int*, int*) { return -1; });
  list.Sort([](int*, int*) { return 1; });
  EXPECT_EQ(list.Count(), 1000);
}

}  // namespace vexlor
