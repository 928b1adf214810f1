#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace vexlor {

class TTextConverter;

// Takes blanks and control characters off the line ends of a text with CR LF.
void TrimLineEnds(std::string& text);

// The program's text as the file's bytes, converted on several processors when it is large. `lost` as in
// TTextConverter::FromInternal.
std::string EncodeText(const TTextConverter& converter, std::string_view text, bool& lost);

// The first character that the file's code cannot hold, and its line counted from 1.
struct LostCharacter {
  std::string character;
  int line = 0;
};
LostCharacter FindLostCharacter(const TTextConverter& converter, std::string_view text);

// Whether the file's content has that digest; false when it cannot be read.
bool FileMatchesMD5(const std::string& fileName, const std::string& digest);

}  // namespace vexlor
