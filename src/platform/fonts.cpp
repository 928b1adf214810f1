/*
 * Turns a stored font into one that the toolkit can draw with, and a toolkit font back into stored
 * style bits. A stored name is first resolved to a family that is installed, and the answer is
 * kept for the rest of the run. Separately, a font can be given the names under which the font
 * database lists it.
 */
#include "platform/fonts.h"

#include <QFontDatabase>
#include <QFontInfo>

#include "platform/text.h"

namespace vexlor {

QString InstalledFamily(const std::string& name, bool fixedPitch) {
  static std::map<std::pair<std::string, bool>, QString> known;
  // The place is made empty first, and each return below fills it. A font installed later isn't
  // noticed for a name already asked for.
  auto [place, isNew] = known.try_emplace({name, fixedPitch});
  if (!isNew) return place->second;

  const QString wanted = ToUnicode(name);
  if (!wanted.isEmpty() && QFontDatabase::hasFamily(wanted)) return place->second = wanted;
  static const QStringList fixed = {u"Ricty Diminished"_s, u"ＭＳ ゴシック"_s, u"MS Gothic"_s,
                                    u"IPAGothic"_s,        u"IPAゴシック"_s,   u"TakaoGothic"_s,
                                    u"VL Gothic"_s,        u"VL ゴシック"_s,   u"Noto Sans Mono CJK JP"_s};
  static const QStringList proportional = {u"Meiryo UI"_s,  u"BIZ UDPゴシック"_s, u"Noto Sans CJK JP"_s,
                                           u"IPAPGothic"_s, u"TakaoPGothic"_s,    u"VL PGothic"_s};
  // The order of the lists is the order of preference.
  for (const QString& family : fixedPitch ? fixed : proportional)
    if (QFontDatabase::hasFamily(family)) return place->second = family;
  return place->second =
             QFontDatabase::systemFont(fixedPitch ? QFontDatabase::FixedFont : QFontDatabase::GeneralFont).family();
}

QString ListedFamily(const QString& family) {
  return QFontInfo(QFont(family)).family();
}

QFont ToQFont(const TFont& font, bool fixedPitch) {
  // A size of 0 or less becomes 1 point.
  QFont result(InstalledFamily(font.Name, fixedPitch), std::max(font.Size, 1));
  if (fixedPitch) result.setStyleHint(QFont::Monospace);
  // Some Japanese fonts take "`" for an accent of the letter behind it.
  result.setStyleStrategy(QFont::PreferNoShaping);
  result.setBold(font.Style & fsBold);
  result.setItalic(font.Style & fsItalic);
  result.setUnderline(font.Style & fsUnderline);
  result.setStrikeOut(font.Style & fsStrikeOut);
  return result;
}

QFont WithListedNames(QFont font) {
  // The family comes first, since the styles are looked up under its listed name. If no style has
  // the same weight and slant, the style name stays as it was.
  font.setFamily(ListedFamily(font.family()));
  for (const QString& style : QFontDatabase::styles(font.family())) {
    const QFont named = QFontDatabase::font(font.family(), style, 12);
    if (named.weight() != font.weight() || named.style() != font.style()) continue;
    font.setStyleName(style);
    break;
  }
  return font;
}

TFontStyles StylesOf(const QFont& font) {
  return static_cast<TFontStyles>((font.bold() ? fsBold : 0) | (font.italic() ? fsItalic : 0) |
                                  (font.underline() ? fsUnderline : 0) | (font.strikeOut() ? fsStrikeOut : 0));
}

}  // namespace vexlor
