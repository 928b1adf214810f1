#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// Opens a file, folder or URL with the program the user has chosen for it.
bool OpenWithShell(std::string_view file);

// The same where that program can be started directly: its process number, else 0.
std::int64_t StartAssociatedProgram(std::string_view file);

// Opens the file manager on the file's folder with the file selected.
bool ShowInFileManager(std::string_view path);
// Opens the file manager's window about the file; false where there is no such file manager.
bool ShowFileProperties(std::string_view path);

// The folders that scripts know by these numbers (0 desktop, 5 documents, 9 "send to", 40 home ...). The path is
// empty for places that are no folder on disk; those can still be opened.
std::string GetSpecialFolderPath(int folder);
bool OpenSpecialFolder(int folder);

// Writes a desktop entry that starts the target.
bool CreateShortcut(std::string_view link, std::string_view target, std::string_view folder,
                    std::string_view arguments);

bool MoveToTrash(std::string_view path);

}  // namespace vexlor
