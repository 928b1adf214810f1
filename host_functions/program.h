#pragma once

#include <functional>
#include <string>

#include "foundation/tool_macros.h"

namespace vexlor {

class KeyboardMacros;
struct DocumentHost;
struct Workbench;

// The running program, for functions that ask something of it. Tests, and a program that is only starting, have none
// of this.
struct HostProgram {
  Workbench* workbench = nullptr;
  DocumentHost* documents = nullptr;
  KeyboardMacros* keyboardMacros = nullptr;
  // Where the output of commands goes: whole lines, and the line that a command writes again and again.
  std::function<void(const std::string& lines)> ShowMessages;
  std::function<void(const std::string& text)> ShowStatus;

  // The project's variables for the tools and commands that are started.
  ToolVariables& Variables();
};
HostProgram& Program();

}  // namespace vexlor
