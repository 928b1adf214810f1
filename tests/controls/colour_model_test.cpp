/*
 * Splits colours into hue, saturation and brightness and changes single parts to see what the
 * object remembers. Red stands in the lowest byte, and hue is a circle of 768 steps with red at 0,
 * green at 256 and blue at 512.
 */
#include "controls/colour_model.h"

#include <gtest/gtest.h>

namespace vexlor {

// 0x123456 has red 86, green 52 and blue 18: brightness is 86, saturation 68 * 255 / 86, rounded
// to 202, and hue 128 * 34 / 68 = 64.
TEST(PickedColour, HasBothModels) {
  const struct {
    TColor colour;
    int hue, saturation, brightness;
  } cases[] = {{0x000000, 0, 255, 1},     {0xFFFFFF, 0, 0, 255},     {0x808080, 0, 0, 128},
               {0x0000FF, 0, 255, 255},   {0x00FF00, 256, 255, 255}, {0xFF0000, 512, 255, 255},
               {0x00FFFF, 128, 255, 255}, {0x123456, 64, 202, 86}};
  for (const auto& each : cases) {
    const PickedColour colour(each.colour);
    EXPECT_EQ(colour.Colour(), each.colour);
    EXPECT_EQ(colour[csHue], each.hue) << each.colour;
    EXPECT_EQ(colour[csSaturation], each.saturation) << each.colour;
    EXPECT_EQ(colour[csBrightness], each.brightness) << each.colour;
  }
}

TEST(PickedColour, KeepsAHueThatCannotBeSeen) {
  PickedColour colour(0xFF0000);
  // White has no hue of its own, so 512 must be remembered for blue to come back.
  colour.Set(csSaturation, 0);
  EXPECT_EQ(colour.Colour(), 0xFFFFFF);
  colour.Set(csSaturation, 255);
  EXPECT_EQ(colour.Colour(), 0xFF0000);
  colour.Set(csHue, 768);  // all the way round
  EXPECT_EQ(colour.Colour(), 0x0000FF);
  colour.Set(csHue, 383);
  EXPECT_EQ(colour.Colour(), 0xFEFF00);
  // Both parts change in one call, and 300 ends at 255.
  colour.Set(csBlue, 0, csRed, 300);
  EXPECT_EQ(colour.Colour(), 0x00FFFF);
}

}  // namespace vexlor
