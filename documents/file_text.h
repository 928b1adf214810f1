#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace vexlor {

class SafeFile;
class TTextConverter;

// Takes blanks and control characters off the line ends of a text with CR LF.
void TrimLineEnds(std::string& text);

// Writes the text in the file's code, with the mark that the converter's policy asks for, and returns the MD5 of all
// that. `lost` as in TTextConverter::FromInternal.
std::string WriteText(SafeFile& file, TTextConverter& converter, std::string_view text, bool& lost);

// The first character that the file's code cannot hold, and its line counted from 1.
struct LostCharacter {
  std::string character;
  int line = 0;
};
LostCharacter FindLostCharacter(const TTextConverter& converter, std::string_view text);

// Whether the file's content has that digest; false when it cannot be read.
bool FileMatchesMD5(const std::string& fileName, const std::string& digest);

}  // namespace vexlor
