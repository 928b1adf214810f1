#include "platform/text.h"

#include <iconv.h>

namespace vexlor {

bool IsLeadByte(unsigned char byte) { return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC); }

bool IsTrailByte(unsigned char byte) { return byte >= 0x40 && byte <= 0xFC && byte != 0x7F; }

namespace {

std::string Convert(const char* to, const char* from, std::string_view text) {
  iconv_t converter = iconv_open(to, from);
  std::string result(text.size() * 4 + 4, '\0');
  char* in = const_cast<char*>(text.data());
  char* out = result.data();
  size_t inLeft = text.size(), outLeft = result.size();
  iconv(converter, &in, &inLeft, &out, &outLeft);
  iconv_close(converter);
  result.resize(result.size() - outLeft);
  return result;
}

}  // namespace

QString ToUnicode(std::string_view text) { return QString::fromUtf8(Convert("UTF-8", "CP932", text).c_str()); }

std::string FromUnicode(QStringView text) { return Convert("CP932", "UTF-8", text.toUtf8().toStdString()); }

}  // namespace vexlor
