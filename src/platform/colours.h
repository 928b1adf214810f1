#pragma once

#include <QColor>
#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// A stored colour: blue, green and red from the high byte down, a system colour, or clNone for "no colour".
using TColor = std::int32_t;

constexpr TColor SystemColour(int index) {
  return static_cast<TColor>(0x80000000u | static_cast<unsigned>(index));
}

inline constexpr TColor clScrollBar = SystemColour(0);
inline constexpr TColor clBackground = SystemColour(1);
inline constexpr TColor clActiveCaption = SystemColour(2);
inline constexpr TColor clInactiveCaption = SystemColour(3);
inline constexpr TColor clMenu = SystemColour(4);
inline constexpr TColor clWindow = SystemColour(5);
inline constexpr TColor clWindowFrame = SystemColour(6);
inline constexpr TColor clMenuText = SystemColour(7);
inline constexpr TColor clWindowText = SystemColour(8);
inline constexpr TColor clCaptionText = SystemColour(9);
inline constexpr TColor clActiveBorder = SystemColour(10);
inline constexpr TColor clInactiveBorder = SystemColour(11);
inline constexpr TColor clAppWorkSpace = SystemColour(12);
inline constexpr TColor clHighlight = SystemColour(13);
inline constexpr TColor clHighlightText = SystemColour(14);
inline constexpr TColor clBtnFace = SystemColour(15);
inline constexpr TColor clBtnShadow = SystemColour(16);
inline constexpr TColor clGrayText = SystemColour(17);
inline constexpr TColor clBtnText = SystemColour(18);
inline constexpr TColor clInactiveCaptionText = SystemColour(19);
inline constexpr TColor clBtnHighlight = SystemColour(20);
inline constexpr TColor cl3DDkShadow = SystemColour(21);
inline constexpr TColor cl3DLight = SystemColour(22);
inline constexpr TColor clInfoText = SystemColour(23);
inline constexpr TColor clInfoBk = SystemColour(24);

inline constexpr TColor clBlack = 0x000000;
inline constexpr TColor clMaroon = 0x000080;
inline constexpr TColor clGreen = 0x008000;
inline constexpr TColor clOlive = 0x008080;
inline constexpr TColor clNavy = 0x800000;
inline constexpr TColor clPurple = 0x800080;
inline constexpr TColor clTeal = 0x808000;
inline constexpr TColor clGray = 0x808080;
inline constexpr TColor clSilver = 0xC0C0C0;
inline constexpr TColor clRed = 0x0000FF;
inline constexpr TColor clLime = 0x00FF00;
inline constexpr TColor clYellow = 0x00FFFF;
inline constexpr TColor clBlue = 0xFF0000;
inline constexpr TColor clFuchsia = 0xFF00FF;
inline constexpr TColor clAqua = 0xFFFF00;
inline constexpr TColor clWhite = 0xFFFFFF;
inline constexpr TColor clNone = 0x1FFFFFFF;
inline constexpr TColor clDefault = 0x20000000;

// The colour on the screen; system colours come from the application's palette. clNone is fully transparent.
QColor ToQColor(TColor colour);
TColor FromQColor(const QColor& colour);

// "clRed", or "$" and eight hexadecimal digits. A text that is neither a name nor a number raises EConvertError.
std::string ColorToString(TColor colour);
TColor StringToColor(std::string_view text);

}  // namespace vexlor
