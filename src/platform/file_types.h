#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Which program opens which files, kept where the user's desktop keeps it. Extensions have their dot; `progId` names
// the registration ("Vexlor.DocumentFile"). Extensions that the desktop takes as one type have one program.
using Extensions = std::vector<std::string>;

// The desktop's name of the type; those that it doesn't know get one.
std::string FileTypeOf(std::string_view extension);

// Describes the program and makes it the first choice for these types; the user's earlier programs stay next in line.
// The arguments are those of a DesktopEntry.
bool RegisterFileTypes(const Extensions& extensions, std::string_view program, std::string_view arguments,
                       std::string_view iconFile, std::string_view description, std::string_view progId);
inline bool RegisterFileType(std::string_view extension, std::string_view program, std::string_view arguments,
                             std::string_view iconFile, std::string_view description, std::string_view progId) {
  return RegisterFileTypes({std::string(extension)}, program, arguments, iconFile, description, progId);
}

// Those of the extensions that the program is the first choice for.
Extensions RegisteredFileTypes(const Extensions& extensions, std::string_view progId);
inline bool IsFileTypeRegistered(std::string_view extension, std::string_view progId) {
  return !RegisteredFileTypes({std::string(extension)}, progId).empty();
}

// Gives the types back to the earlier programs. False when it can't be written.
bool UnregisterFileTypes(const Extensions& extensions, std::string_view progId);
// Removes all that has ever been registered under these names, and nothing else.
bool ForgetFileTypes(const std::vector<std::string>& progIds);

}  // namespace vexlor
