#include "platform/file_server.h"

#include <fcntl.h>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <climits>
#include <filesystem>
#include <future>
#include <set>
#include <unordered_set>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Where file systems are mounted that another machine or another program answers for.
std::set<std::string> ServedFolders() {
  static const std::set<std::string_view> kinds = {"9p",   "afs", "autofs", "beegfs", "ceph", "cifs",    "coda",
                                                   "gpfs", "nfs", "nfs4",   "lustre", "smb3", "virtiofs"};
  std::set<std::string> folders;
  FILE* table = setmntent("/proc/self/mounts", "re");
  if (!table) return folders;
  while (const mntent* entry = getmntent(table)) {
    const std::string_view kind = entry->mnt_type;
    if (kinds.contains(kind) || (kind.starts_with("fuse") && kind != "fuseblk")) folders.insert(entry->mnt_dir);
  }
  endmntent(table);
  return folders;
}

struct Place {
  std::string server;  // the mounted folder; empty for a file on this machine
  std::string path;    // behind all links; on a server the folder in it: an automounter has one for each machine
};

// Follows the path, also by links, up to the first of these folders, without touching it.
Place FindPlace(std::string path, const std::set<std::string>& served) {
  for (int links = 0; links <= 40; ++links) {  // the system follows 40
    char target[PATH_MAX];
    ssize_t length = -1;
    std::size_t end = 0;
    while (length < 0 && end < path.size()) {
      const auto endOfNext = [&] { return std::min(path.find('/', end + 1), path.size()); };
      end = endOfNext();
      const std::string part = path.substr(0, end);
      if (served.contains(part)) return {part, path.substr(0, endOfNext())};
      length = readlink(part.c_str(), target, sizeof target);
    }
    if (length < 0) break;
    const std::filesystem::path link = path.substr(0, end);
    path = (link.parent_path() / (std::string(target, length) + path.substr(end))).lexically_normal();
  }
  return {{}, path};
}

bool IsLink(const std::string& path) {
  char first;
  return readlink(path.c_str(), &first, 1) >= 0;
}

using Clock = std::chrono::steady_clock;

// The folders that are mounted from servers. They are read again at most every 200 ms, since hundreds of tabs or files
// may be asked about in a row.
struct Mounts {
  std::shared_ptr<const std::set<std::string>> folders;
  Clock::time_point until;
};

class Servers {
 public:
  Mounts Mounted() {
    std::lock_guard lock(mutex_);
    if (const auto now = Clock::now(); now > mounts_.until) {
      mounts_ = {std::make_shared<const std::set<std::string>>(ServedFolders()), now + std::chrono::milliseconds(200)};
      answering_.clear();
      here_.clear();
    }
    return mounts_;
  }

  // Whether a folder is on this machine with each file and folder in it, unless that is a link.
  bool IsHere(const std::string& folder, const std::set<std::string>& served) {
    std::unique_lock lock(mutex_);
    if (here_.contains(folder)) return true;
    lock.unlock();
    Place place = FindPlace(folder, served);
    while (place.path.ends_with('/')) place.path.pop_back();
    const auto isInIt = [&](const std::string& mounted) {
      return mounted.rfind('/') == place.path.size() && mounted.starts_with(place.path);
    };
    if (!place.server.empty() || std::ranges::any_of(served, isInIt)) return false;
    lock.lock();
    here_.insert(folder);
    return true;
  }

  bool Answers(const Place& place, const std::string& path, std::chrono::milliseconds patience, int flags = 0) {
    std::unique_lock lock(mutex_);
    if (answering_.contains(place.path)) return true;
    Question& question = questions_[place.server];
    if (!question.answer.valid() || question.answer.wait_for(Clock::duration()) == std::future_status::ready)
      question = Ask(path, flags);
    const Question asked = question;
    lock.unlock();
    if (asked.answer.wait_until(asked.time + patience) != std::future_status::ready) return false;
    lock.lock();
    answering_.insert(place.path);
    return true;
  }

 private:
  struct Question {
    std::shared_future<void> answer;
    Clock::time_point time;
  };

  static Question Ask(const std::string& path, int flags) {
    std::promise<void> answered;
    Question question{answered.get_future().share(), Clock::now()};
    flags |= AT_STATX_FORCE_SYNC;  // ask the server, not the cache
    std::thread([answered = std::move(answered), path, flags]() mutable {
      struct statx status;
      statx(AT_FDCWD, path.c_str(), flags, STATX_BASIC_STATS, &status);
      answered.set_value();
    }).detach();
    return question;
  }

  std::mutex mutex_;
  Mounts mounts_;
  std::set<std::string> answering_;
  std::unordered_set<std::string> here_;  // tens of thousands in a search
  // At most one thread waits for each server, however long it is away.
  std::map<std::string, Question> questions_;
};

// Never destroyed: threads may use it to the end of the process. A copy of the process, as it is made after a crash,
// begins anew, since another thread may have held the lock.
Servers& TheServers() {
  static std::atomic<Servers*> servers = new Servers;
  static std::atomic<pid_t> process = getpid();
  if (process.exchange(getpid()) != getpid()) servers = new Servers;
  return *servers;
}

// The folder that a thread was asked about last, if all in it is on this machine: the threads of a search, which mostly
// come from one file to the next, needn't wait for one another then. A std::string would have to be registered by each
// thread, at which the copy of the process that is made after a crash could hang.
struct LastFolder {
  Clock::time_point until;
  std::size_t size;
  char path[PATH_MAX];

  bool Holds(std::string_view file) const {
    return file.rfind('/') == size && file.starts_with({path, size}) && Clock::now() <= until;
  }
};
constinit thread_local LastFolder lastFolder = {};

}  // namespace

bool FileAnswers(std::string_view name) {
  Servers& servers = TheServers();
  const Mounts mounts = servers.Mounted();
  if (mounts.folders->empty()) return true;
  const std::string path = ToUtf8(ExpandFileName(name)), folder = path.substr(0, path.rfind('/'));
  if (servers.IsHere(folder, *mounts.folders)) {
    lastFolder.until = mounts.until;
    lastFolder.size = folder.copy(lastFolder.path, sizeof lastFolder.path);
    if (!IsLink(path)) return true;
  }
  const Place place = FindPlace(path, *mounts.folders);
  return place.server.empty() || servers.Answers(place, path, std::chrono::seconds(5));
}

void RequireAnswer(std::string_view path) {
  if (!FileAnswers(path))
    throw EFOpenError(FromUnicode(u"ファイル 『") + std::string(path) +
                      FromUnicode(u"』 のあるサーバーが応答しないため、開けません。"));
}

int OpenAnswering(std::string_view name, int flags) {
  const std::string path = ToUtf8(name);
  // Nothing but a link can lead away from there.
  if (lastFolder.Holds(path)) {
    const int file = open(path.c_str(), flags | O_NOFOLLOW);
    if (file >= 0 || errno != ELOOP) return file;
  }
  RequireAnswer(name);
  return open(path.c_str(), flags);
}

bool AllServersAnswer() {
  Servers& servers = TheServers();
  const Mounts mounts = servers.Mounted();
  return std::ranges::all_of(*mounts.folders, [&](const std::string& folder) {
    // Asking must not make the automounter mount folders that the user hasn't opened.
    return servers.Answers({folder, folder}, folder, std::chrono::milliseconds(100), AT_NO_AUTOMOUNT);
  });
}

}  // namespace vexlor
