#pragma once

#include <QImage>
#include <cstdint>
#include <string_view>

namespace vexlor {

class TStream;

// The first picture of a GIF file: a colour number for each pixel, and the colours.
class TGifDecoder {
 public:
  // False when there is no such picture, or one of a size that no one wants to see.
  bool Decode(TStream& stream);
  // A file that can't be opened is told to the user.
  bool LoadFromFile(std::string_view path);

  int Width() const { return image_.width(); }
  int Height() const { return image_.height(); }
  int ColorMapLen() const { return image_.colorCount(); }
  const std::uint8_t* GetScanLine(int row) const { return image_.constScanLine(row); }
  // Component 0 is red, 1 green, 2 blue.
  std::uint8_t GetPaletteColor(int index, int component) const;
  const QImage& Image() const { return image_; }

 private:
  QImage image_;
};

}  // namespace vexlor
