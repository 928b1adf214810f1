/*
 * Compares checksums and Base64 with known results, including input that comes in parts or is
 * oddly formed.
 */
#include "foundation/checksums.h"

#include <gtest/gtest.h>

namespace vexlor {

TEST(Checksums, PublishedValues) {
  // The second call continues from the first result. CRC-32 starts at 0, Adler-32 at 1.
  EXPECT_EQ(Crc32Update(Crc32Update(0, "1234"), "56789"), 0xCBF43926);
  EXPECT_EQ(Adler32Update(Adler32Update(1, "1234"), "56789"), 0x091E01DE);
  EXPECT_EQ(MD5::DigestString(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Checksums, FinalDigestStays) {
  MD5 digest;
  EXPECT_EQ(digest.hex_digest(), "");
  digest.update("123456789");
  digest.finalize();
  // Text added after finalize is ignored.
  digest.update("more");
  digest.finalize();
  EXPECT_EQ(digest.hex_digest(), "25f9e794323b453885f5181f1b624d0b");
}

TEST(Base64, DecodesWhatOthersWrote) {
  EXPECT_EQ(EncodeBase64("a"), "YQ==");
  EXPECT_EQ(EncodeBase64("ab\xff"), "YWL/");
  const struct {
    const char* text;
    const char* bytes;
  } cases[] = {{"", ""}, {"YWL/", "ab\xff"}, {" YW\r\nJj\tYQ==", "abca"}, {"YQ==YWI=", "aab"}, {"YWJjYW", "abc"}};
  // Decoding skips white space, goes on behind padding and drops an incomplete last group.
  for (const auto& item : cases) EXPECT_EQ(DecodeBase64(item.text), item.bytes) << item.text;
}

}  // namespace vexlor
