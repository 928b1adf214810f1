#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// A folder and the masks that its files' names are to match, as the user names them together: "src/*.c;*.h".
struct FolderTarget {
  std::string folder;              // with its final "/"
  std::vector<std::string> masks;  // one of them has to match; empty for any name
  bool subfolders = false;

  static FolderTarget Parse(std::string_view text, bool subfolders);
  // Whether the walk would come to this file, if it exists.
  bool Holds(std::string_view fileName) const;
  bool MatchesMask(std::string_view name) const;
};

// The folder at the beginning of such a text, as it stands there; empty when none exists.
std::string FolderWithMasks(const std::string& text);

// "~/src" is a folder of the user's own.
std::string ExpandHome(std::string path);

// Lists ordinary files, and none whose name or folder begins with a dot. The files of a folder come in the order of
// their names, before those of the folders in it. No folder comes twice, whatever links lead to it.
// Names are those of the system, not the program's text. `take` returns false to end the walk.
void WalkFiles(const FolderTarget& target, const std::function<bool(std::vector<std::string> files)>& take);

}  // namespace vexlor
