#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

enum FileOperation { FO_MOVE = 1, FO_COPY = 2, FO_DELETE = 3, FO_RENAME = 4 };
enum FileOperationFlags {
  FOF_SILENT = 0x04,
  FOF_RENAMEONCOLLISION = 0x08,
  FOF_NOCONFIRMATION = 0x10,
  FOF_ALLOWUNDO = 0x40,
  FOF_FILESONLY = 0x80,
  FOF_NOERRORUI = 0x400
};

// Moves, copies, deletes or renames files and whole folders. One destination takes all sources, several take one
// each. 0 on success, -1 without sources, else the system's error number; 0x4C7 when the user said no.
int ShellFileOperationLists(const std::vector<std::string>& destinations, const std::vector<std::string>& sources,
                            int operation, int flags);

// The same over texts from scripts, whose items are divided by ",". A text that names an existing file is one item.
int ShellFileOperation(std::string_view destinations, const std::vector<std::string>& sources, int operation,
                       int flags);

}  // namespace vexlor
