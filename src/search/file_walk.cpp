#include "search/file_walk.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <set>

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

FolderTarget FolderTarget::Parse(std::string_view text, bool subfolders) {
  FolderTarget target;
  target.subfolders = subfolders;
  std::string path = ExpandHome(std::string(text));
  if (!DirectoryExists(path)) path = FromStoredPath(path);
  if (!DirectoryExists(path)) {
    // Only the first mask can stand behind a folder.
    const std::size_t firstMask = path.find(';');
    const std::string folder = ExtractFilePath(path.substr(0, firstMask));
    target.masks = SplitText(path.substr(folder.size()), ';');
    std::erase(target.masks, std::string());
    path = folder;
  }
  if (std::ranges::count(target.masks, "*.*") > 0) target.masks.clear();
  target.folder = IncludeTrailingSlash(ExpandFileName(path.empty() ? "." : path));
  return target;
}

std::string ExpandHome(std::string path) {
  if (path == "~" || path.starts_with("~/")) path.replace(0, 1, FromUnicode(QDir::homePath()));
  return path;
}

bool FolderTarget::MatchesMask(std::string_view name) const {
  return masks.empty() ||
         std::ranges::any_of(masks, [&](const std::string& mask) { return MatchesWildcards(name, mask); });
}

bool FolderTarget::Holds(std::string_view fileName) const {
  if (!fileName.starts_with(folder)) return false;
  const std::string_view below = fileName.substr(folder.size());
  if (below.starts_with('.') || below.find("/.") != below.npos) return false;
  return (subfolders || below.find('/') == below.npos) && MatchesMask(ExtractFileName(fileName));
}

namespace {

class Walk {
 public:
  Walk(const FolderTarget& target, const std::function<bool(std::vector<std::string>)>& take)
      : target_(target), take_(take) {}

  bool Visit(const std::string& path) {
    DIR* folder = opendir(path.c_str());
    if (!folder) return true;
    std::vector<std::string> files, folders;
    struct stat status;
    const bool first = fstat(dirfd(folder), &status) == 0 && seen_.emplace(status.st_dev, status.st_ino).second;
    while (const dirent* entry = first ? readdir(folder) : nullptr) {
      if (entry->d_name[0] == '.') continue;
      int type = entry->d_type;
      if (type == DT_LNK || type == DT_UNKNOWN) {
        if (fstatat(dirfd(folder), entry->d_name, &status, 0) != 0) continue;
        type = S_ISREG(status.st_mode) ? DT_REG : S_ISDIR(status.st_mode) ? DT_DIR : DT_UNKNOWN;
      }
      if (type == DT_REG && (target_.masks.empty() || target_.MatchesMask(FromUtf8(entry->d_name))))
        files.push_back(path + entry->d_name);
      if (type == DT_DIR && target_.subfolders) folders.push_back(path + entry->d_name + "/");
    }
    closedir(folder);
    std::ranges::sort(files);
    std::ranges::sort(folders);
    if (!files.empty() && !take_(std::move(files))) return false;
    return std::ranges::all_of(folders, [this](const std::string& path) { return Visit(path); });
  }

 private:
  const FolderTarget& target_;
  const std::function<bool(std::vector<std::string>)>& take_;
  std::set<std::pair<dev_t, ino_t>> seen_;
};

}  // namespace

void WalkFiles(const FolderTarget& target, const std::function<bool(std::vector<std::string> files)>& take) {
  Walk(target, take).Visit(ToUtf8(target.folder));
}

}  // namespace vexlor
