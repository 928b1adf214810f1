#include "documents/editor_font.h"

#include "editor/editor.h"
#include "editor/editor_options.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool IsFixedPitch(const QString& family) {
  if (family.isEmpty() || !QFontDatabase::hasFamily(family)) return false;
  // Fonts whose Japanese characters are twice as wide don't call themselves fixed.
  const QFontMetricsF metrics{QFont(family, 12)};
  return metrics.horizontalAdvance(u'i') == metrics.horizontalAdvance(u'M');
}

std::string FindInstalled(const std::string& name, std::initializer_list<const char16_t*> preferred,
                          const char* lastResort, QFontDatabase::WritingSystem letters) {
  auto suits = [&](const QString& family) {
    return IsFixedPitch(family) && QFontDatabase::writingSystems(family).contains(letters);
  };
  if (suits(ToUnicode(name))) return name;
  for (const char16_t* family : preferred) {
    if (suits(QString::fromUtf16(family))) return FromUnicode(family);
  }
  return lastResort;
}

// Every new document asks, and looking takes longer than making its window.
std::string FirstInstalled(const std::string& name, std::initializer_list<const char16_t*> preferred,
                           const char* lastResort, QFontDatabase::WritingSystem letters) {
  static std::map<std::pair<std::string, int>, std::string> found;
  const auto [known, isNew] = found.try_emplace({name, letters});
  if (isNew) known->second = FindInstalled(name, preferred, lastResort, letters);
  return known->second;
}

}  // namespace

std::string ValidFontName(const std::string& name) {
  return FirstInstalled(name,
                        {u"Inconsolata-g", u"Consolas", u"Hack", u"Source Code Pro", u"Ubuntu Mono", u"Envy Code R",
                         u"Anonymous Pro", u"Lucida Console", u"Courier New"},
                        "Courier", QFontDatabase::Latin);
}

std::string ValidKanjiFontName(const std::string& name) {
  return FirstInstalled(name,
                        {u"UD デジタル 教科書体 N", u"MeiryoKe_Console", u"MeiryoKe_Gothic", u"BIZ UDゴシック",
                         u"UD デジタル 教科書体 N-R", u"ＭＳ ゴシック"},
                        "Terminal", QFontDatabase::Japanese);
}

void ApplyEditorFont(TEditor& editor, TORVConfigFile& environment, bool big) {
  const EditorFontOptions settings(environment, big);
  std::string kanjiName = settings.KanjiName;
  const std::string& name = settings.Name;
  if (kanjiName.empty() && name.empty()) kanjiName = ValidKanjiFontName("");
  TFont font = editor.Font();
  font.Name = kanjiName.empty() ? ValidKanjiFontName(name) : ValidFontName(name);
  font.Charset = settings.Charset;
  font.Size = settings.Size;
  editor.SetFont(font);
  editor.SetKanjiFontName(kanjiName);
  editor.Margin().Character = settings.XPitch;
  editor.Margin().Line = settings.YPitch;
  editor.SetKanjiXMargin(settings.KanjiXMargin);
  editor.SetKanjiYMargin(settings.KanjiYMargin);
  editor.SetKanjiSizeMargin(settings.KanjiSizeMargin);
}

}  // namespace vexlor
