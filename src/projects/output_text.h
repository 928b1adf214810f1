#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// What a command has written, as the program's text. Its lines may be in different codes: a compiler repeats those of
// the sources.
std::string DecodeOutput(std::string_view bytes);

// Colours and the like, as compilers write them for a terminal when a makefile says "always".
std::string WithoutColours(std::string text);

// Progress is written as one line again and again, each time after a lone CR: of every line the last state.
std::string LastStates(std::string_view lines);

}  // namespace vexlor
