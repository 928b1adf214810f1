#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "foundation/tool_macros.h"

namespace vexlor {

// One line of a list of commands, ready to be started.
struct ProjectCommand {
  std::string text;                    // as the user knows it
  std::vector<std::string> options;    // of the program that runs it
  std::vector<std::string> arguments;  // with `shell` one text
  bool shell = false;
  bool ifThere = false;                  // a program that is missing is passed over
  bool entersFolder = false;             // "cd FOLDER": the next commands run there
  bool isForNext = false;                // they go on with its folder, variables and functions, too
  std::vector<std::string> environment;  // beside that of all tools
};

// Expands the macros of all lines, which may save files and ask the user; empty lines and those with "#" are left out.
// A line may begin with options for the program that runs it, such as "/c" for a line that a shell of its own is to
// read. Those that are written for a shell get one by themselves, and what they do there counts for the next lines, as
// in a terminal.
std::vector<ProjectCommand> PrepareCommands(std::string_view lines, const ToolVariables* variables);

// The names that the macros of such lines have, for the user to read.
QString ToolMacroTip();

// A list of commands that the shell is to run as a whole. The batch file beside the project keeps them as they were
// written; the shell reads a translated copy. It finds a variable of the environment in any letter case. `arguments`
// are in the text that starts it.
std::string TranslateBatchFile(std::string_view commands, const std::vector<std::string>& environment,
                               const std::string& arguments = {});

}  // namespace vexlor
