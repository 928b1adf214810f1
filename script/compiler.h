#pragma once

#include <string>
#include <string_view>
#include <vector>

// The way from source text to code. TInterpreter::YYParse prepares and finishes a unit; the parse driver reads it.
namespace vexlor::SessionInterpreter {

class TInterpreter;

// Parses one unit through TInterpreter::YYInput. Errors are compile messages of the unit, never thrown.
void parseunit(TInterpreter& unit, const std::string& inlineUses);

// The lines of a script file, whatever character code it is in.
std::vector<std::string> SourceLines(std::string_view bytes);

}  // namespace vexlor::SessionInterpreter
