#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace vexlor {

// One entry of a folder.
struct TEnumeratedFileItem {
  std::string Name;
  std::string Folder;  // with its final "/"
  int64_t Size = 0;
  uint32_t Attributes = 0;
  uint32_t Time = 0;  // last write: the date in the high 16 bits, the time of day in the low ones

  std::string GetFullName() const { return Folder + Name; }
};

// The entries of a folder that match a mask: first its own, then those of each folder below it when asked. Hidden
// and system entries and folders are listed only when Attribute has their bit (see FileAttribute).
class TFileFinder {
 public:
  std::string Directory = ".";
  std::string Mask = "*.*";
  uint32_t Attribute = 0;
  bool SubDirectory = false;

  // Looks again. A folder that cannot be read has no entries.
  const std::vector<TEnumeratedFileItem>& Refresh();
  const std::vector<TEnumeratedFileItem>& Files() const { return files_; }

 private:
  void Find(const std::string& folder, std::vector<std::string>& above);

  std::vector<TEnumeratedFileItem> files_;
};

// The full names of the files in a folder, as when it is dropped on the program.
std::vector<std::string> FilesOfFolder(const std::string& folder);
// The same with these in the places of the folders among the names.
std::vector<std::string> WithFilesOfFolders(const std::vector<std::string>& names);

}  // namespace vexlor
