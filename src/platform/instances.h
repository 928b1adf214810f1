#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace vexlor {

// The private folder of this user in which the running programs find one another: "" when there is none that
// other users can't reach. Then every program runs as if it were alone.
const std::string& InstanceFolder();

// A lock between the processes of this user, held for a scope. The kernel frees it when its process dies, and
// started programs don't inherit it.
class mutex_locker_t {
 public:
  explicit mutex_locker_t(const std::string& name, bool lock = false);
  ~mutex_locker_t();
  mutex_locker_t(const mutex_locker_t&) = delete;
  mutex_locker_t& operator=(const mutex_locker_t&) = delete;

  // True when the lock is held, at the latest after the given time; below 0 waits without limit.
  bool Wait(int milliseconds = -1);
  bool Release();

 private:
  int file_ = -1;
  bool held_ = false;
};

// Serialises the decision whether a starting program becomes an instance; held for moments only.
inline constexpr char StartLock[] = "start";

enum class InstanceKind : std::uint32_t { Editor, FileTypes, Switcher };

// What a running program tells the others about itself. Everyone may read it at any time, so a question never
// waits for a busy program.
struct Instance {
  int process = 0;
  std::uint64_t startTime = 0;  // of the process, because process numbers come again
  InstanceKind kind = InstanceKind::Editor;
  bool starting = true;
  std::uint64_t activated = 0;  // when it was last the active program; larger is later
  std::string key = {};         // of the project that it holds; empty: none
  std::string project;          // the project's path; empty: none
  std::string title = {};       // of its main window
  // The window's left and top, unless it fills the screen.
  std::optional<std::pair<int, int>> corner = {};
};

bool IsRunning(const Instance& instance);

// The other running programs of a kind, the one used last first.
std::vector<Instance> OtherInstances(InstanceKind kind);

// This process. Others see it from the first change on.
const Instance& OwnInstance();
void ChangeOwnInstance(const std::function<void(Instance&)>& change);
void MarkOwnInstanceActive();

// A project is open in one instance at most: its key is a lock that the instance holds.
std::string MakeInstanceKey(const std::string& path);
// Moves this instance's key to another project, or to none for an empty path; false, and nothing changes, when
// another instance holds that project.
bool ChangeInstanceKey(const std::string& path);
// At the end of the process: gives up the key and takes this process off the list.
void ReleaseInstanceKeys();

}  // namespace vexlor
