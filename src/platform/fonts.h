#pragma once

#include <QFont>
#include <cstdint>
#include <string>

#include "platform/colours.h"

namespace vexlor {

// Bits of a font style.
enum TFontStyle : std::uint8_t { fsBold = 1, fsItalic = 2, fsUnderline = 4, fsStrikeOut = 8 };
using TFontStyles = std::uint8_t;

// A font as settings store it. The name stays as stored, whether or not such a font is installed.
struct TFont {
  std::string Name = "FixedSys";
  int Size = 10;  // points
  TFontStyles Style = 0;
  TColor Color = clWindowText;
  int Charset = 128;  // Shift-JIS

  bool operator==(const TFont&) const = default;
};

// The family to draw with: the stored one where it is installed, else the first Japanese one that is.
QString InstalledFamily(const std::string& name, bool fixedPitch);

// The name by which the toolkit lists an installed family and knows what it can do: on a Japanese desktop the Japanese
// one, though it finds the font by the other, too.
QString ListedFamily(const QString& family);

QFont ToQFont(const TFont& font, bool fixedPitch = false);
TFontStyles StylesOf(const QFont& font);
// The toolkit's font dialog begins with a font only if it has the names of the family and the style as they are listed,
// else with the first one.
QFont WithListedNames(QFont font);

}  // namespace vexlor
