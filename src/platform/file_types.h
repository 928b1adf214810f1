#pragma once

#include <string_view>

namespace vexlor {

// Which program opens a file type, kept where the user's desktop keeps it. `extension` has its dot; `progId` names
// the registration ("Vexlor.DocumentFile"). Extensions that the desktop takes as one type have one program.

// Describes the program and, with an extension, makes it the first choice for that type; the user's earlier program
// stays next in line. "%1" in the arguments is the file.
bool RegisterFileType(std::string_view extension, std::string_view program, std::string_view arguments,
                      std::string_view iconFile, std::string_view description, std::string_view progId);
bool IsFileTypeRegistered(std::string_view extension, std::string_view progId);
// Gives the type back to the earlier program. False when another program has it.
bool UnregisterFileType(std::string_view extension, std::string_view progId);

}  // namespace vexlor
