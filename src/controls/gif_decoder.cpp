/*
 * Reads the first picture of a GIF stream into an indexed image, from which callers take colour
 * numbers and palette entries; a failed Decode leaves that image null.
 */
#include "controls/gif_decoder.h"

#include "foundation/messages.h"
#include "foundation/streams.h"
#include "platform/errors.h"

namespace vexlor {

bool TGifDecoder::Decode(TStream& stream) {
  image_ = {};
  const std::string bytes = stream.ReadRest();
  // Doesn't copy, so bytes has to outlive the reader.
  QByteArray content = QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size()));
  QBuffer buffer(&content);
  QImageReader reader(&buffer, "gif");
  reader.setAutoDetectImageFormat(false);
  const QImage picture = reader.read();
  // At most 256 colours, so that none changes here.
  image_ = picture.convertToFormat(QImage::Format_Indexed8, Qt::ThresholdDither | Qt::AvoidDither);
  return !image_.isNull();
}

bool TGifDecoder::LoadFromFile(std::string_view path) {
  std::unique_ptr<TFileStreamEx> file;
  try {
    file = OpenFileStreamEx(path, fmOpenRead | fmShareDenyWrite, true);
  } catch (const EFOpenError& error) {
    ShowExceptionMessage(error.Message());
    return false;
  }
  return Decode(*file);
}

std::uint8_t TGifDecoder::GetPaletteColor(int index, int component) const {
  // An index past the palette gives black. Component 1 shifts by 16 - 8 = 8 bits, which brings
  // green to the lowest byte.
  const QRgb colour = index < image_.colorCount() ? image_.color(index) : 0;
  return static_cast<std::uint8_t>(colour >> (16 - 8 * component));
}

}  // namespace vexlor
