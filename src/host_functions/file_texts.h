#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// The text files of scripts and plug-ins are read in the code that they have, as the editor reads them, and keep it and
// their line ends when they are written again. New ones are in Shift-JIS with CR LF, as other programs know them. A
// character that Shift-JIS lacks is written in the form that settings use, so that reading the file brings it back.
uint16_t FindFileCodes(std::string_view bytes);
std::string FromFileText(std::string_view bytes, uint16_t codes);
std::string ToFileText(std::string_view text, uint16_t codes);

// A whole file; these raise the errors of ReadWholeFile and SafeFile.
std::string ReadFileText(std::string_view path);
void WriteFileText(std::string_view path, std::string_view text);

}  // namespace vexlor
