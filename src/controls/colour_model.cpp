/*
 * Keeps one colour as hue, saturation and brightness and as blue, green and red side by side in
 * parts_. A change goes into the parts of one model, and FollowHsb or FollowBgr then recomputes
 * those of the other. As the changed model stays as given, a hue set on a grey survives.
 */
#include "controls/colour_model.h"

#include <algorithm>

namespace vexlor {

void PickedColour::SetColour(TColor colour) {
  parts_[csBlue] = colour >> 16 & 255;
  parts_[csGreen] = colour >> 8 & 255;
  parts_[csRed] = colour & 255;
  FollowBgr();
}

// `first` alone picks the model that leads, so both parts must belong to the same one.
void PickedColour::Set(TColorSwitch first, int firstValue, TColorSwitch second, int secondValue) {
  parts_[first] = std::clamp(firstValue, 0, first == csHue ? 768 : 255);
  parts_[second] = std::clamp(secondValue, 0, second == csHue ? 768 : 255);
  first <= csBrightness ? FollowHsb() : FollowBgr();
}

void PickedColour::FollowHsb() {
  // A hue of 768 counts as 0 here but stays 768 in parts_, so the far end of the range isn't
  // thrown back to the near one.
  const int hue = parts_[csHue] % 768, saturation = parts_[csSaturation], brightness = parts_[csBrightness];
  // Each sixth of the circle has one full part, one that rises or falls, and one that is missing.
  const int rising = hue % 128 * 2, falling = 254 - rising;
  const std::array<int, 3> sixths[] = {{255, rising, 0},  {falling, 255, 0}, {0, 255, rising},
                                       {0, falling, 255}, {rising, 0, 255},  {255, 0, falling}};
  const auto mixed = [=](int pure) {
    return (brightness * ((255 - saturation) * 255 + pure * saturation) + 255 * 128) / (255 * 255);
  };
  const auto& [red, green, blue] = sixths[hue / 128];
  parts_[csRed] = mixed(red);
  parts_[csGreen] = mixed(green);
  parts_[csBlue] = mixed(blue);
}

void PickedColour::FollowBgr() {
  int red = parts_[csRed], green = parts_[csGreen], blue = parts_[csBlue];
  // At least 1, so that black doesn't divide by zero below.
  const int brightness = std::max({red, green, blue, 1});
  parts_[csBrightness] = brightness;
  parts_[csSaturation] = 255 - 255 * std::min({red, green, blue}) / brightness;
  // Scaling to full brightness and taking off the grey leaves at most two parts above 0: 200, 100,
  // 50 becomes 192, 64, 0, and the hue 64 * 128 / 192 = 42.
  for (int* part : {&red, &green, &blue}) *part = *part * 255 / brightness;
  const int least = std::min({red, green, blue});
  for (int* part : {&red, &green, &blue}) *part -= least;

  // How far between two of red, green and blue, which lie 256 apart.
  const auto between = [](int first, int second, int start) {
    return first > second ? start + second * 128 / first : start + 256 - first * 128 / second;
  };
  int& hue = parts_[csHue];
  if (red > 0 && green > 0) {
    hue = between(red, green, 0);
  } else if (green > 0 && blue > 0) {
    hue = between(green, blue, 256);
  } else if (blue > 0 && red > 0) {
    hue = between(blue, red, 512);
  } else {
    hue = green > 0 ? 256 : blue > 0 ? 512 : 0;
  }
}

}  // namespace vexlor
