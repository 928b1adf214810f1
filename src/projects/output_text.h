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

// Where the last one begins of a text in UTF-8, which may not have come as a whole.
size_t LastCharacter(std::string_view text);
// A program that is stopped may leave half of one at the end: all of the line would pass for another code.
void RemoveHalfCharacter(std::string& text);

}  // namespace vexlor
