#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace vexlor {

// The files that SafeFile writes beside its target: ".name.p123.tmp", with the number of the writing process. They go
// when the writer has done its work. When it was killed they stay, and whoever next writes in that folder removes them.
//
// A target that can't be replaced as a whole is written over. Meanwhile ".name.p123.old" and ".name.p123.new" hold its
// two texts, and after a kill these stay for as long as the target is neither.
//
// All names are as the system knows them, with no link in the target's place.

inline std::string FolderOf(const std::string& path) {
  return path.substr(0, path.rfind('/') + 1);
}
inline std::string NameOf(const std::string& path) {
  return path.substr(path.rfind('/') + 1);
}

// Where the target's folder takes no new file, they stand in a folder of the user's own instead, beside this name. It
// holds the target's whole path.
std::string FileApart(std::string target);

// Makes a new file ".name.p123.tmp" in the folder and locks it. Returns its number, and its name in `path`; -1 when
// there can be none, with the reason in errno.
int CreateTemporary(const std::string& folder, std::string name, mode_t mode, std::string& path);
// The target is about to be written over: from now on these two hold its texts. Their names change.
void KeepTexts(std::string& oldText, std::string& newText);

// Removes what killed writers have left in the folder, but for texts that are still needed. Looks every ten seconds at
// most, since many files may be written there.
void RemoveLeftovers(const std::string& folder);
// The files that hold the texts of a target which a killed writer has left half written.
std::vector<std::string> FindKeptTexts(const std::string& target);

}  // namespace vexlor
