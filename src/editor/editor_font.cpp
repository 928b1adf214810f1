#include "editor/editor_font.h"

#include "editor/editor.h"
#include "editor/editor_options.h"
#include "editor/settings_objects.h"
#include "platform/text.h"

namespace vexlor {

namespace {

struct Preferred {
  std::initializer_list<const char16_t*> names;
  const char* lastResort;
};

const Preferred& PreferredFonts(FontKind kind) {
  static const Preferred fonts[] = {
      {{u"Inconsolata-g", u"Consolas", u"Hack", u"Source Code Pro", u"Ubuntu Mono", u"Envy Code R", u"Anonymous Pro",
        u"Lucida Console", u"Courier New", u"Ricty Diminished", u"DejaVu Sans Mono", u"Noto Sans Mono",
        u"Liberation Mono"},
       "Courier"},
      {{u"UD デジタル 教科書体 N", u"MeiryoKe_Console", u"MeiryoKe_Gothic", u"BIZ UDゴシック",
        u"UD デジタル 教科書体 N-R", u"ＭＳ ゴシック", u"Ricty Diminished", u"Noto Sans Mono CJK JP", u"IPAGothic",
        u"TakaoGothic", u"VL Gothic"},
       "Terminal"},
      {{u"Meiryo UI", u"MeiryoKe_UIGothic", u"Yu Gothic UI", u"MS UI Gothic", u"MeiryoKe_PGothic", u"BIZ UDPゴシック",
        u"メイリオ", u"Noto Sans CJK JP", u"IPAPGothic", u"TakaoPGothic", u"VL PGothic"},
       "Sans Serif"},
  };
  return fonts[static_cast<int>(kind)];
}

bool IsOfKind(const QString& family, FontKind kind) {
  if (kind == FontKind::Latin && QFontDatabase::isFixedPitch(family)) return true;
  if (!QFontDatabase::writingSystems(family).contains(QFontDatabase::Japanese)) return false;
  if (kind == FontKind::Any) return true;
  // Fonts whose Japanese characters are twice as wide don't call themselves fixed. Only these are measured, which takes
  // longer than all the rest.
  const QFontMetricsF metrics{QFont(family, 12)};
  return metrics.horizontalAdvance(u'i') == metrics.horizontalAdvance(u'M');
}

}  // namespace

const QStringList& InstalledFonts(FontKind kind) {
  static std::map<FontKind, QStringList> found;
  const auto [known, isNew] = found.try_emplace(kind);
  if (isNew)
    for (const QString& family : QFontDatabase::families())
      if (!family.isEmpty() && !family.startsWith(u'@') && IsOfKind(family, kind)) known->second << family;
  return known->second;
}

QStringList UsualFonts(FontKind kind) {
  QStringList installed;
  for (const char16_t* name : PreferredFonts(kind).names)
    if (const QString family = QString::fromUtf16(name); QFontDatabase::hasFamily(family)) installed << family;
  return installed;
}

// Every new document asks, and looking takes longer than making its window.
std::string ValidFont(FontKind kind, const std::string& name) {
  static std::map<std::pair<std::string, FontKind>, std::string> found;
  const auto [known, isNew] = found.try_emplace({name, kind});
  if (!isNew) return known->second;
  const auto suits = [kind](const QString& family) {
    return !family.isEmpty() && QFontDatabase::hasFamily(family) && IsOfKind(ListedFamily(family), kind);
  };
  if (suits(ToUnicode(name))) return known->second = name;
  for (const char16_t* family : PreferredFonts(kind).names)
    if (suits(QString::fromUtf16(family))) return known->second = FromUnicode(family);
  return known->second = PreferredFonts(kind).lastResort;
}

EditorFont EditorFont::Load(TORVConfigFile& environment, bool big) {
  const EditorFontOptions settings(environment, big);
  EditorFont result{.kanjiName = settings.KanjiName,
                    .xPitch = settings.XPitch,
                    .yPitch = settings.YPitch,
                    .kanjiXMargin = settings.KanjiXMargin,
                    .kanjiYMargin = settings.KanjiYMargin,
                    .kanjiSizeMargin = settings.KanjiSizeMargin};
  const std::string& name = settings.Name;
  if (result.kanjiName.empty() && name.empty()) result.kanjiName = ValidKanjiFontName("");
  result.font = {.Name = result.kanjiName.empty() ? ValidKanjiFontName(name) : ValidFontName(name),
                 .Size = settings.Size,
                 .Charset = settings.Charset};
  return result;
}

void EditorFont::Store(TORVConfigFile& environment, bool big) const {
  EditorFontOptions settings(environment, big);
  settings.KanjiName = kanjiName;
  settings.Name = font.Name;
  settings.Charset = font.Charset;
  settings.Size = font.Size;
  settings.XPitch = xPitch;
  settings.YPitch = yPitch;
  settings.KanjiXMargin = kanjiXMargin;
  settings.KanjiYMargin = kanjiYMargin;
  settings.KanjiSizeMargin = kanjiSizeMargin;
}

void EditorFont::ApplyTo(TEditor& editor) const {
  TFont own = editor.Font();
  own.Name = font.Name;
  own.Charset = font.Charset;
  own.Size = font.Size;
  editor.SetFont(own);
  editor.SetKanjiFontName(kanjiName);
  editor.Margin().Character = xPitch;
  editor.Margin().Line = yPitch;
  editor.SetKanjiXMargin(kanjiXMargin);
  editor.SetKanjiYMargin(kanjiYMargin);
  editor.SetKanjiSizeMargin(kanjiSizeMargin);
}

void ApplyEditorFont(TEditor& editor, TORVConfigFile& environment, bool big) {
  EditorFont::Load(environment, big).ApplyTo(editor);
}

}  // namespace vexlor
