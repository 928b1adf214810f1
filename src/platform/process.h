#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class QObject;

namespace vexlor {

// Starts a program that lives on its own, from its arguments (the first is the program; no shell reads them).
// An empty folder means the current one, no environment this process's own; it is "NAME=value" in the system's bytes.
// What it writes goes to the output, an open file's number, or else where this process's own goes.
// The result is its process number, 0 when it could not be started. By hand, since QProcess can neither hand an open
// file on to a detached program nor tell later how it ended.
int64_t StartProgram(const std::vector<std::string>& arguments, std::string_view folder = {},
                     const std::vector<std::string>* environment = nullptr, int output = -1);

// Calls back from the event loop once that process has ended, unless the owner has gone by then.
void WhenProgramEnds(int64_t process, QObject& owner, std::function<void()> ended);

// A command line as users write it, in arguments: divided at blanks, quoted by '"', `\"` is a quote itself, and of
// backslashes before a quote every two stand for one.
std::vector<std::string> SplitCommandLine(std::string_view commandLine);
// Takes off the first argument; false when there is none.
bool TakeArgument(std::string_view& commandLine, std::string& argument);
// The text so that it comes back from there as one argument.
std::string QuoteCommandLineArg(std::string_view text);

// The full name of a program that is given by its own, or on the search path; empty when there is none.
std::string FindProgram(std::string_view name);

bool IsProcessElevated();  // runs as the superuser

}  // namespace vexlor
