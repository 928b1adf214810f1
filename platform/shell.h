#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// What the user's desktop does with files: open, show, move to the trash, remember programs for file types.

// Opens a file, folder or URL with the program the user has chosen for it.
bool OpenWithShell(std::string_view file);

// Opens the file manager on the file's folder with the file selected.
bool ShowInFileManager(std::string_view path);

// The folders that scripts know by these numbers (0 desktop, 5 documents, 9 "send to", 40 home ...). The path is
// empty for places that are no folder on disk; those can still be opened.
std::string GetSpecialFolderPath(int folder);
bool OpenSpecialFolder(int folder);

// Writes a desktop entry that starts the target.
void CreateShortcut(std::string_view link, std::string_view target, std::string_view folder,
                    std::string_view arguments);

bool MoveToTrash(std::string_view path);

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
int ShellFileOperation(std::string_view destinations, std::string_view sources, int operation, int flags);

// The program of a file type. `extension` has its dot; `progId` names the registration ("Vexlor.DocumentFile").
// Registering keeps the user's earlier program next in line, and unregistering gives it back.
bool RegisterFileType(std::string_view extension, std::string_view program, std::string_view arguments,
                      std::string_view iconFile, int iconIndex, std::string_view description, std::string_view progId);
bool IsFileTypeRegistered(std::string_view extension, std::string_view progId);
bool UnregisterFileType(std::string_view extension, std::string_view progId);

}  // namespace vexlor
