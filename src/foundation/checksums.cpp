#include "foundation/checksums.h"

#include <zlib.h>

#include <cstdio>

namespace vexlor {

uint32_t Crc32Update(uint32_t crc, std::string_view bytes) {
  return crc32_z(crc, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
}

uint32_t Adler32Update(uint32_t adler, std::string_view bytes) {
  return adler32_z(adler, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
}

void MD5::init() {
  hash_.reset();
  digest_.clear();
}

void MD5::update(std::string_view bytes) {
  if (digest_.empty())
    hash_.addData(QByteArrayView(bytes.data(), bytes.size()));
  else
    std::fputs("MD5::update:  Can't update a finalized digest!\n", stderr);
}

void MD5::finalize() {
  if (digest_.empty())
    digest_ = hash_.result().toHex().toStdString();
  else
    std::fputs("MD5::finalize:  Already finalized this digest!\n", stderr);
}

std::string MD5::DigestString(std::string_view text) {
  MD5 digest;
  digest.update(text);
  digest.finalize();
  return digest.hex_digest();
}

std::string EncodeBase64(std::string_view bytes) {
  return QByteArray::fromRawData(bytes.data(), bytes.size()).toBase64().toStdString();
}

// Not Qt's decoder, which reads on over the padding of texts that were joined from several pieces.
std::string DecodeBase64(std::string_view text) {
  constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/=";
  constexpr auto values = [=] {
    std::array<uint8_t, 256> table = {};
    table.fill(0xFF);
    for (size_t value = 0; value < alphabet.size(); ++value) table[static_cast<unsigned char>(alphabet[value])] = value;
    return table;
  }();

  std::string result;
  result.reserve(text.size() / 4 * 3);
  uint8_t group[4];
  int count = 0;
  for (unsigned char character : text) {
    if (values[character] == 0xFF) continue;
    group[count++] = values[character];
    if (count < 4) continue;
    count = 0;
    result += static_cast<char>(group[0] << 2 | (group[1] >> 4 & 3));
    if (group[2] != 64) result += static_cast<char>(group[1] << 4 | group[2] >> 2);
    if (group[3] != 64) result += static_cast<char>(group[2] << 6 | group[3]);
  }
  return result;
}

}  // namespace vexlor
