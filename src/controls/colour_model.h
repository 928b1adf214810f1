#pragma once

#include <array>
#include <cstdint>

#include "platform/colours.h"

namespace vexlor {

// The parts of a colour in its two models. Hue runs from 0 to 768, and both are red; the others from 0 to 255.
enum TColorSwitch : std::uint8_t { csHue, csSaturation, csBrightness, csBlue, csGreen, csRed };

constexpr int PartSize(TColorSwitch part) {
  return part == csHue ? 768 : 256;
}

// A colour in both models at once: a grey has no hue, and one that the user has chosen must not get lost on the way.
class PickedColour {
 public:
  explicit PickedColour(TColor colour = clBlack) { SetColour(colour); }

  TColor Colour() const { return parts_[csBlue] << 16 | parts_[csGreen] << 8 | parts_[csRed]; }
  void SetColour(TColor colour);
  int operator[](TColorSwitch part) const { return parts_[part]; }
  // The other model follows.
  void Set(TColorSwitch part, int value) { Set(part, value, part, value); }
  void Set(TColorSwitch first, int firstValue, TColorSwitch second, int secondValue);

 private:
  void FollowHsb();
  void FollowBgr();

  std::array<int, 6> parts_{};
};

// What lies on the axes of the field beside the slider that changes one part.
struct FieldAxes {
  TColorSwitch x, y;
};
constexpr FieldAxes AxesBeside(TColorSwitch slider) {
  constexpr FieldAxes axes[] = {{csSaturation, csBrightness},
                                {csHue, csBrightness},
                                {csHue, csSaturation},
                                {csGreen, csRed},
                                {csRed, csBlue},
                                {csBlue, csGreen}};
  return axes[slider];
}

}  // namespace vexlor
