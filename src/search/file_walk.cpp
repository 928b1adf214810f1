/*
 * Turns what the user typed into a folder with masks, and lists the matching files below it,
 * folder by folder. The walk itself runs on the caller's thread, which alone calls `take` and
 * keeps the set of folders already seen. Pool threads read folders ahead of it and hand each one
 * over by setting its atomic flag, after which they no longer change it. Links are left to the
 * walk, which first checks whether they lead to a folder it has seen.
 */
#include "search/file_walk.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <QThreadPool>
#include <algorithm>
#include <list>
#include <set>

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

FolderTarget FolderTarget::Parse(std::string_view text, bool subfolders) {
  FolderTarget target;
  target.subfolders = subfolders;
  std::string path = ExpandHome(std::string(text));
  if (!DirectoryExists(path)) path = FromStoredPath(path);
  if (!DirectoryExists(path) && FileAnswers(path)) {
    std::string folder = FolderWithMasks(path);
    if (folder.empty()) folder = ExtractFilePath(path.substr(0, path.find(';')));
    // The masks are cut off by the folder's length, so the folder must be a literal beginning of
    // the path, in the fallback above as well.
    target.masks = SplitText(path.substr(folder.size()), ';');
    std::erase(target.masks, std::string());
    path = folder;
  }
  // A single *.* lets every name through, even one without a dot, so the other masks no longer
  // matter.
  if (std::ranges::count(target.masks, "*.*") > 0) target.masks.clear();
  target.folder = IncludeTrailingSlash(ExpandFileName(path.empty() ? "." : path));
  return target;
}

std::string FolderWithMasks(const std::string& text) {
  if (DirectoryExists(text)) return text;
  // Behind the first mask there are no folders, but a folder's name may hold ";", too.
  for (const std::size_t end : {text.npos, text.find(';')})
    if (std::string folder = ExtractFilePath(text.substr(0, end)); DirectoryExists(folder)) return folder;
  return {};
}

std::string ExpandHome(std::string path) {
  // Only the tilde is replaced, so the slash behind it stays. A name such as "~other" is left
  // alone.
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
  // This looks only below the folder: the folder's own path may well contain names with a dot in
  // front.
  if (below.starts_with('.') || below.find("/.") != below.npos) return false;
  return (subfolders || below.find('/') == below.npos) && MatchesMask(ExtractFileName(fileName));
}

namespace {

// Reads folders on several threads ahead of the walk, since the system takes its time for each.
class Walk {
 public:
  Walk(const FolderTarget& target, const std::function<bool(std::vector<std::string>)>& take)
      : target_(target), take_(take), root_(ToUtf8(target.folder), true) {
    readers_.setMaxThreadCount(std::max(QThread::idealThreadCount() / 2, 1));
    Visit(root_);
    // Readers that start from now on open nothing, and those still queued are dropped, so that
    // ending the walk doesn't wait for folders nobody wants.
    stopped_ = true;
    readers_.clear();
  }

 private:
  struct Folder {
    Folder(std::string path, bool isLink) : path(std::move(path)), isLink(isLink) {}

    const std::string path;
    const bool isLink;
    std::pair<dev_t, ino_t> id;  // null for one that can't be read
    std::vector<std::string> files;
    // A list, because readers hold references to its elements while more are added.
    std::list<Folder> folders;
    // Set last by the reader. The walk must not touch files, folders or id before.
    std::atomic<bool> isRead = false;
  };

  void Read(Folder& folder, int depth) {
    const bool answers = stopped_ || FileAnswers(FromUtf8(folder.path));
    if (!answers) folder.files.push_back(folder.path);  // whoever reads that tells what is wrong
    DIR* const entries = stopped_ || !answers ? nullptr : opendir(folder.path.c_str());
    struct stat status;
    std::vector<std::pair<std::string, bool>> folders;
    while (const dirent* entry = entries ? readdir(entries) : nullptr) {
      if (entry->d_name[0] == '.') continue;
      int type = entry->d_type;
      const bool isLink = type == DT_LNK;
      if (isLink && !FileAnswers(FromUtf8(folder.path + entry->d_name))) {
        // It may lead to a file or to a folder. Whoever reads that tells what is wrong.
        type = target_.MatchesMask(FromUtf8(entry->d_name)) ? DT_REG : DT_DIR;
      } else if (isLink || type == DT_UNKNOWN) {
        // With no flags this follows links, so that a link counts as whatever it leads to.
        if (fstatat(dirfd(entries), entry->d_name, &status, 0) != 0) continue;
        type = S_ISREG(status.st_mode) ? DT_REG : S_ISDIR(status.st_mode) ? DT_DIR : DT_UNKNOWN;
      }
      if (type == DT_REG && (target_.masks.empty() || target_.MatchesMask(FromUtf8(entry->d_name))))
        folder.files.push_back(folder.path + entry->d_name);
      if (type == DT_DIR && target_.subfolders) folders.emplace_back(folder.path + entry->d_name + "/", isLink);
    }
    // Taken from the open folder, so that the id belongs to exactly what was listed.
    if (entries && fstat(dirfd(entries), &status) == 0) folder.id = {status.st_dev, status.st_ino};
    if (entries) closedir(entries);
    std::ranges::sort(folder.files);
    std::ranges::sort(folders);
    for (auto& [path, isLink] : folders) {
      Folder& inner = folder.folders.emplace_back(std::move(path), isLink);
      // Links may lead round in a circle. What lies deeper comes first in the walk, too.
      if (!isLink) readers_.start([this, &inner, depth] { Read(inner, depth + 1); }, depth);
    }
    folder.isRead = true;
    folder.isRead.notify_one();
  }

  bool Visit(Folder& folder, int depth = 0) {
    struct stat status;
    if (folder.isLink && FileAnswers(FromUtf8(folder.path)) && stat(folder.path.c_str(), &status) == 0 &&
        seen_.contains({status.st_dev, status.st_ino}))
      return true;
    // No reader is started for a link, and the root is marked as one, so both are read here.
    // Otherwise the wait below would never end.
    if (folder.isLink) Read(folder, depth);
    folder.isRead.wait(false);
    // An ordinary folder may have been visited through a link before. True only skips it, while
    // false would end the whole walk.
    if (folder.id.second != 0 && !seen_.insert(folder.id).second) return true;
    if (!folder.files.empty() && !take_(std::move(folder.files))) return false;
    return std::ranges::all_of(folder.folders, [&](Folder& inner) { return Visit(inner, depth + 1); });
  }

  const FolderTarget& target_;
  const std::function<bool(std::vector<std::string>)>& take_;
  std::set<std::pair<dev_t, ino_t>> seen_;
  Folder root_;
  std::atomic<bool> stopped_ = false;
  QThreadPool readers_;  // goes first, and waits for its threads
};

}  // namespace

void WalkFiles(const FolderTarget& target, const std::function<bool(std::vector<std::string> files)>& take) {
  Walk(target, take);
}

}  // namespace vexlor
