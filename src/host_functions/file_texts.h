#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// The text files of scripts are in Shift-JIS, as other programs know it. A character that it lacks is written in the
// form that settings use, so that reading the file brings it back.
std::string ToFileText(std::string_view text);
std::string FromFileText(std::string_view bytes);

}  // namespace vexlor
