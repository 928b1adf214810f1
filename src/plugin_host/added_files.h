#pragma once

#include <string>
#include <vector>

namespace vexlor {

// Where the program finds what can be added to it: the folder of this name beside it, and the one in the user's data
// folder.
std::vector<std::string> AddedFolders(const std::string& name);

// The files that match the mask, by their names. A file of the user's own, in a later folder, takes the place of one
// with the same name, whatever its letter case.
std::vector<std::string> AddedFiles(const std::vector<std::string>& folders, const std::string& mask);

}  // namespace vexlor
