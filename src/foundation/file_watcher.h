#pragma once

#include <QSocketNotifier>
#include <QTimer>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace vexlor {

// Tells when a file is written, replaced or made by anyone. It watches folders, since most programs save by
// renaming, and costs nothing while nothing happens. Lives on the main thread.
class FileWatcher {
 public:
  FileWatcher();
  ~FileWatcher();
  FileWatcher(const FileWatcher&) = delete;
  FileWatcher& operator=(const FileWatcher&) = delete;

  // A file may be added several times and is watched until it was removed as often. False when its folder cannot be
  // watched.
  bool Add(const std::string& fileName);
  void Remove(const std::string& fileName);

  // Called a moment after the first change, so that a file written in many pieces is reported once.
  std::function<void()> OnChange;

 private:
  struct Folder {
    int watch = -1;
    std::multiset<std::string> names;
  };
  struct File {
    int count = 0;
    // The file itself, and each link on the way to it.
    std::vector<std::string> places;
  };

  bool Watch(const std::string& path, Folder& folder);
  void Unwatch(const std::string& path, Folder& folder);
  void ReadEvents();

  int queue_;
  QSocketNotifier notifier_;
  QTimer timer_;
  std::map<std::string, File> files_;
  std::map<std::string, Folder> folders_;
  // One folder can be known under several paths; the system then gives them one number.
  std::multimap<int, std::string> watches_;
};

}  // namespace vexlor
