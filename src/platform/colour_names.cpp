/*
 * Turns stored colours into text and back, with one table serving both directions. ColorToString
 * writes the name if the table has one for the value, else a hexadecimal number. StringToColor
 * tries the names first and then a number, so it reads whatever ColorToString writes back to the
 * same value.
 */
#include "platform/colours.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

struct NamedColour {
  const char* name;
  TColor colour;
};

// Searched from the top: if two entries had the same value, ColorToString would write only the
// upper one's name.
constexpr NamedColour namedColours[] = {
    {"clBlack", clBlack},
    {"clMaroon", clMaroon},
    {"clGreen", clGreen},
    {"clOlive", clOlive},
    {"clNavy", clNavy},
    {"clPurple", clPurple},
    {"clTeal", clTeal},
    {"clGray", clGray},
    {"clSilver", clSilver},
    {"clRed", clRed},
    {"clLime", clLime},
    {"clYellow", clYellow},
    {"clBlue", clBlue},
    {"clFuchsia", clFuchsia},
    {"clAqua", clAqua},
    {"clWhite", clWhite},
    {"clMoneyGreen", 0xC0DCC0},
    {"clSkyBlue", 0xF0CAA6},
    {"clCream", 0xF0FBFF},
    {"clMedGray", 0xA4A0A0},
    {"clScrollBar", clScrollBar},
    {"clBackground", clBackground},
    {"clActiveCaption", clActiveCaption},
    {"clInactiveCaption", clInactiveCaption},
    {"clMenu", clMenu},
    {"clWindow", clWindow},
    {"clWindowFrame", clWindowFrame},
    {"clMenuText", clMenuText},
    {"clWindowText", clWindowText},
    {"clCaptionText", clCaptionText},
    {"clActiveBorder", clActiveBorder},
    {"clInactiveBorder", clInactiveBorder},
    {"clAppWorkSpace", clAppWorkSpace},
    {"clHighlight", clHighlight},
    {"clHighlightText", clHighlightText},
    {"clBtnFace", clBtnFace},
    {"clBtnShadow", clBtnShadow},
    {"clGrayText", clGrayText},
    {"clBtnText", clBtnText},
    {"clInactiveCaptionText", clInactiveCaptionText},
    {"clBtnHighlight", clBtnHighlight},
    {"cl3DDkShadow", cl3DDkShadow},
    {"cl3DLight", cl3DLight},
    {"clInfoText", clInfoText},
    {"clInfoBk", clInfoBk},
    {"clNone", clNone},
    {"clDefault", clDefault},
};

}  // namespace

std::string ColorToString(TColor colour) {
  for (const NamedColour& named : namedColours)
    if (named.colour == colour) return named.name;
  char text[16];
  // The cast prints the bits without a sign: the system colour with index 30, which has no name,
  // becomes "$8000001E".
  std::snprintf(text, sizeof text, "$%08X", static_cast<unsigned>(colour));
  return text;
}

TColor StringToColor(std::string_view text) {
  // Both sides are put in upper case, so "CLRED" finds clRed. Spaces around a name are not
  // ignored; they are only around a number.
  const std::string wanted = UpperAscii(std::string(text));
  for (const NamedColour& named : namedColours)
    if (UpperAscii(std::string(named.name)) == wanted) return named.colour;
  QString number = ToUnicode(text).trimmed();
  int base = 10;
  if (number.startsWith(u'$')) {
    number.remove(0, 1);
    base = 16;
  } else if (number.startsWith(u"0x"_s, Qt::CaseInsensitive)) {
    // The prefix stays, as toLongLong skips "0x" itself in base 16; it doesn't know "$".
    base = 16;
  }
  bool valid;
  const qlonglong value = number.toLongLong(&valid, base);
  // 64 bits leave room for both ways to write a 32-bit value: "$80000005" and "-2147483643" both
  // become clWindow. Text without digits, also an empty one, ends here too.
  if (!valid || value < INT32_MIN || value > UINT32_MAX)
    throw EConvertError(FromUnicode(u"'") + std::string(text) + FromUnicode(u"' は、整数ではありません。"));
  return static_cast<TColor>(value);
}

}  // namespace vexlor
