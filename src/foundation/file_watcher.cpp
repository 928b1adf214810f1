/*
 * Reports changes to files by watching their folders through inotify. Add records the file and
 * each link on its way, grouped by folder, and folders_ and watches_ tie those folders to the
 * system's watch numbers. A first event switches the notifier off and starts a timer; ReadEvents
 * then empties the queue, switches the notifier on again and calls OnChange at most once. Folders
 * that vanished are tried again until they return.
 */
#include "foundation/file_watcher.h"

#include <sys/inotify.h>
#include <unistd.h>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Both times are in milliseconds.
constexpr int kGather = 200;
constexpr int kRetry = 1000;

// Without a slash, rfind gives npos, and adding 1 wraps it to 0: the whole path is the name.
size_t NameStart(const std::string& path) {
  return path.rfind('/') + 1;
}

}  // namespace

// Non-blocking, because ReadEvents reads until nothing is left and would otherwise hang on the
// empty queue.
FileWatcher::FileWatcher() : queue_(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)), notifier_(QSocketNotifier::Read) {
  timer_.setSingleShot(true);
  QObject::connect(&timer_, &QTimer::timeout, [this] { Guard([this] { ReadEvents(); }); });
  // The events gather in the system's queue, so that a folder in which much is written wakes the program only a few
  // times a second.
  QObject::connect(&notifier_, &QSocketNotifier::activated, [this] {
    // The queue stays readable until it is read, so an enabled notifier would fire without pause
    // during the wait.
    notifier_.setEnabled(false);
    timer_.start(kGather);
  });
  if (queue_ < 0) return;
  notifier_.setSocket(queue_);
  notifier_.setEnabled(true);
}

FileWatcher::~FileWatcher() {
  notifier_.setEnabled(false);
  if (queue_ >= 0) close(queue_);
}

bool FileWatcher::Watch(const std::string& path, Folder& folder) {
  if (!FileAnswers(FromUtf8(path))) return false;
  // inotify gives the same number when a folder is added again under another path, which is why
  // watches_ may hold several paths for one number.
  folder.watch = inotify_add_watch(
      queue_, path.c_str(),
      IN_MODIFY | IN_CLOSE_WRITE | IN_CREATE | IN_MOVED_TO | IN_DELETE | IN_MOVED_FROM | IN_MOVE_SELF | IN_ONLYDIR);
  if (folder.watch >= 0) watches_.emplace(folder.watch, path);
  return folder.watch >= 0;
}

void FileWatcher::Unwatch(const std::string& path, Folder& folder) {
  auto [first, last] = watches_.equal_range(folder.watch);
  auto it = std::find_if(first, last, [&](const auto& watch) { return watch.second == path; });
  if (it != last) watches_.erase(it);
  // The system's watch ends only with the last path that shares its number.
  if (folder.watch >= 0 && !watches_.count(folder.watch)) inotify_rm_watch(queue_, folder.watch);
  folder.watch = -1;
}

bool FileWatcher::Add(const std::string& fileName) {
  if (!files_.contains(fileName) && !FileAnswers(fileName)) return false;
  File& file = files_[fileName];
  if (file.count++) return true;

  std::string path = ToUtf8(fileName);
  char link[PATH_MAX];
  // The limit ends a circle of links. readlink fails on what isn't a link or doesn't exist, which
  // closes the chain.
  for (int step = 0; step < 40; ++step) {
    file.places.push_back(path);
    ssize_t length = readlink(path.c_str(), link, sizeof link);
    if (length <= 0) break;
    // A relative link starts from its own folder: "/a/b.txt" leading to "../c.txt" gives
    // "/a/../c.txt".
    path = (link[0] == '/' ? "" : path.substr(0, NameStart(path))) + std::string(link, length);
  }
  bool watched = true;
  // The loop goes on after a failure, since Remove expects a folder and a name for each place.
  for (const std::string& place : file.places) {
    std::string folderPath = place.substr(0, NameStart(place));
    Folder& folder = folders_[folderPath];
    folder.names.insert(place.substr(NameStart(place)));
    if (folder.watch < 0) watched = Watch(folderPath, folder) && watched;
  }
  if (!watched) Remove(fileName);
  return watched;
}

void FileWatcher::Remove(const std::string& fileName) {
  auto file = files_.find(fileName);
  if (file == files_.end() || --file->second.count) return;
  for (const std::string& place : file->second.places) {
    auto folder = folders_.find(place.substr(0, NameStart(place)));
    // Erasing by iterator takes one entry; erasing by value would also drop equal names that other
    // files still need.
    folder->second.names.erase(folder->second.names.find(place.substr(NameStart(place))));
    if (!folder->second.names.empty()) continue;
    Unwatch(folder->first, folder->second);
    folders_.erase(folder);
  }
  files_.erase(file);
}

void FileWatcher::ReadEvents() {
  bool changed = false;
  alignas(inotify_event) char buffer[64 * 1024];
  for (ssize_t size; (size = read(queue_, buffer, sizeof buffer)) > 0;) {
    for (char* at = buffer; at < buffer + size;) {
      const auto& event = *reinterpret_cast<inotify_event*>(at);
      at += sizeof event + event.len;
      // The system has dropped events, so a change must be assumed.
      if (event.mask & IN_Q_OVERFLOW) changed = true;
      auto [first, last] = watches_.equal_range(event.wd);
      if (event.mask & (IN_MOVE_SELF | IN_IGNORED)) {
        // The folder is gone from its place.
        for (auto it = first; it != last; ++it) folders_[it->second].watch = -1;
        watches_.erase(first, last);
        // A moved folder would still be reported under its old path. After IN_IGNORED the system
        // has already ended the watch.
        if (event.mask & IN_MOVE_SELF) inotify_rm_watch(queue_, event.wd);
      } else if (event.len && !changed) {
        changed =
            std::any_of(first, last, [&](const auto& watch) { return folders_[watch.second].names.count(event.name); });
      }
    }
  }
  notifier_.setEnabled(queue_ >= 0);

  // A folder can come back, with other files in it.
  bool missing = false;
  for (auto& [path, folder] : folders_) {
    if (folder.watch >= 0) continue;
    (Watch(path, folder) ? changed : missing) = true;
  }
  if (missing) timer_.start(kRetry);
  // Called last, when no loop runs over the maps any more, so the handler may add and remove
  // files.
  if (changed && OnChange) OnChange();
}

}  // namespace vexlor
