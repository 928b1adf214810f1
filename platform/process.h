#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Starts a program that lives on its own, from its arguments (the first is the program; no shell reads them).
// An empty folder means the current one. The result is its process number, 0 when it could not be started.
int64_t StartProgram(const std::vector<std::string>& arguments, std::string_view folder = {});

// A command line as users write it, in arguments: divided at blanks, quoted by '"', `\"` is a quote itself.
std::vector<std::string> SplitCommandLine(std::string_view commandLine);

bool IsProcessElevated();  // runs as the superuser

}  // namespace vexlor
