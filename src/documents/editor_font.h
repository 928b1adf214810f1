#pragma once

#include <string>

namespace vexlor {

class TEditor;
class TORVConfigFile;

// Gives the editor the fonts, pitches and margins of the environment settings, in their normal or their big variant.
void ApplyEditorFont(TEditor& editor, TORVConfigFile& environment, bool big);

// The font itself where it is installed and all its letters have one width; else the first installed of those that
// suit programs. The second is for fonts with Japanese characters.
std::string ValidFontName(const std::string& name);
std::string ValidKanjiFontName(const std::string& name);

}  // namespace vexlor
