#pragma once

#include <functional>
#include <string>
#include <vector>

namespace vexlor {

class TMenuItem;

// The folders that macros are loaded from, without a final "/": beside the program, and the user's own.
std::vector<std::string> MacroFolders();

// The file as it is called in its folder.
std::string ShortMacroName(const std::string& file);

// The order of macro files, and of what is in a menu.
struct FileNameOrder {
  bool operator()(const std::string& a, const std::string& b) const;
};

// What one of them holds, by name. Hidden files and folders are left out.
struct MacroFolder {
  explicit MacroFolder(const std::string& path);
  std::vector<std::string> folders;
  std::vector<std::string> files;
};

// Fills the menu that leads to the files themselves, each time it opens.
void ListMacroFiles(TMenuItem& menu, const std::function<void(const std::vector<std::string>& files)>& open);

}  // namespace vexlor
