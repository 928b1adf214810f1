#pragma once

#include <QCryptographicHash>
#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// Running checksums: the value so far (0 or 1 to start) and the next bytes give the new value.
uint32_t Crc32Update(uint32_t crc, std::string_view bytes);
uint32_t Adler32Update(uint32_t adler, std::string_view bytes);

// A running MD5 digest. Once finalized it no longer changes.
class MD5 {
 public:
  void init();
  void update(std::string_view bytes);
  void finalize();
  // 32 lower-case hexadecimal digits; empty before finalize.
  const std::string& hex_digest() const { return digest_; }

  static std::string DigestString(std::string_view text);

 private:
  QCryptographicHash hash_{QCryptographicHash::Md5};
  std::string digest_;
};

// Decoding skips everything that is no Base64, line ends among it, and drops an incomplete last group.
std::string EncodeBase64(std::string_view bytes);
std::string DecodeBase64(std::string_view text);

}  // namespace vexlor
