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

struct Served {
  std::string server;  // the mounted folder; empty for a file on this machine
  std::string folder;  // the one in it: an automounter has one for each machine
};

// Follows the path, also by links, up to the first of these folders, without touching it. The beginning of the path is
// known to be on this machine.
Served FindServer(std::string path, std::size_t beginning, const std::set<std::string>& served) {
  for (int links = 0; links < 40; ++links) {
    char target[PATH_MAX];
    ssize_t length = -1;
    std::size_t end = std::exchange(beginning, 0);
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
  return {};
}

using Clock = std::chrono::steady_clock;
using ServedFolderSet = std::shared_ptr<const std::set<std::string>>;

class Servers {
 public:
  // The folders that are mounted from servers. They are read again at most every 200 ms, since hundreds of tabs or
  // files may be asked about in a row.
  ServedFolderSet Folders() {
    std::lock_guard lock(mutex_);
    if (const auto now = Clock::now(); !folders_ || now - since_ > std::chrono::milliseconds(200)) {
      folders_ = std::make_shared<const std::set<std::string>>(ServedFolders());
      answering_.clear();
      here_.clear();
      since_ = now;
    }
    return folders_;
  }

  // Whether a folder is known to be on this machine. What is in it may be mounted or linked, though.
  bool IsHere(const std::string& folder) {
    std::lock_guard lock(mutex_);
    return here_.contains(folder);
  }
  void NoteHere(const std::string& folder) {
    std::lock_guard lock(mutex_);
    here_.insert(folder);
  }

  bool Answers(const Served& place, const std::string& path, std::chrono::milliseconds patience, int flags = 0) {
    std::unique_lock lock(mutex_);
    if (answering_.contains(place.folder)) return true;
    Question& question = questions_[place.server];
    if (!question.answer.valid() || question.answer.wait_for(Clock::duration()) == std::future_status::ready)
      question = Ask(path, flags);
    const Question asked = question;
    lock.unlock();
    if (asked.answer.wait_until(asked.time + patience) != std::future_status::ready) return false;
    lock.lock();
    answering_.insert(place.folder);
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
  ServedFolderSet folders_;
  Clock::time_point since_;
  std::set<std::string> answering_, here_;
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

}  // namespace

bool FileAnswers(std::string_view name) {
  Servers& servers = TheServers();
  const ServedFolderSet folders = servers.Folders();
  if (folders->empty()) return true;
  const std::string path = ToUtf8(ExpandFileName(name));
  const std::string parent = path.substr(0, path.rfind('/'));
  const bool here = servers.IsHere(parent);
  const Served place = FindServer(path, here ? parent.size() : 0, *folders);
  if (!place.server.empty()) return servers.Answers(place, path, std::chrono::seconds(5));
  if (!here) servers.NoteHere(parent);
  return true;
}

void RequireAnswer(std::string_view path) {
  if (!FileAnswers(path))
    throw EFOpenError(FromUnicode(u"ファイル 『") + std::string(path) +
                      FromUnicode(u"』 のあるサーバーが応答しないため、開けません。"));
}

bool AllServersAnswer() {
  Servers& servers = TheServers();
  const ServedFolderSet folders = servers.Folders();
  return std::ranges::all_of(*folders, [&](const std::string& folder) {
    // Asking must not make the automounter mount folders that the user hasn't opened.
    return servers.Answers({folder, folder}, folder, std::chrono::milliseconds(100), AT_NO_AUTOMOUNT);
  });
}

}  // namespace vexlor
