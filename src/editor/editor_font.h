#pragma once

#include <QStringList>
#include <string>

#include "platform/fonts.h"

namespace vexlor {

class TEditor;
class TORVConfigFile;

// What an editor draws its text with.
struct EditorFont {
  TFont font = {};        // its colour and style don't count
  std::string kanjiName;  // empty: one font for all characters
  int xPitch = 0, yPitch = 0;
  int kanjiXMargin = 0, kanjiYMargin = 0, kanjiSizeMargin = 0;

  static EditorFont Load(TORVConfigFile& environment, bool big);
  void Store(TORVConfigFile& environment, bool big) const;
  void ApplyTo(TEditor& editor) const;
};

// Gives the editor the fonts, pitches and margins of the environment settings, in their normal or their big variant.
void ApplyEditorFont(TEditor& editor, TORVConfigFile& environment, bool big);

// What the user can choose from: fonts whose letters all have one width, those of them with Japanese characters, and
// any with Japanese characters.
enum class FontKind { Latin, Kanji, Any };
const QStringList& InstalledFonts(FontKind kind);
// The installed ones of those that suit the program, best first.
QStringList UsualFonts(FontKind kind);

// The font itself where it is one of that kind; else the first installed of those that suit the program.
std::string ValidFont(FontKind kind, const std::string& name);
inline std::string ValidFontName(const std::string& name) {
  return ValidFont(FontKind::Latin, name);
}
inline std::string ValidKanjiFontName(const std::string& name) {
  return ValidFont(FontKind::Kanji, name);
}

}  // namespace vexlor
