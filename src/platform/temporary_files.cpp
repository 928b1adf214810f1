#include "platform/temporary_files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <regex>

#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool HoldSame(const std::string& path, const std::string& other) {
  QFile first(QFile::decodeName(path.c_str())), second(QFile::decodeName(other.c_str()));
  // A pipe or a device in the place of one would never end, nor would some of the system's files, whose size is 0.
  return QFileInfo(first).isFile() && QFileInfo(second).isFile() && first.open(QIODevice::ReadOnly) &&
         second.open(QIODevice::ReadOnly) && first.size() == second.size() &&
         first.read(first.size()) == second.read(second.size());
}

// One of the files that a killed writer has left.
struct Leftover {
  std::string path, target;
  bool isText;  // ".old" or ".new"

  // Unless the target is whole, holding one of the two texts, they are nowhere else.
  bool IsNeeded() const {
    const std::string start = path.substr(0, path.size() - 3);
    return isText && (target.ends_with('/') || (!HoldSame(target, start + "old") && !HoldSame(target, start + "new")));
  }
};

// After a restart of the machine another program may have the writer's number.
bool IsOtherProgram(pid_t process) {
  const auto name = [](const QString& of) {
    QFile file(u"/proc/%1/comm"_s.arg(of));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
  };
  const QByteArray other = name(QString::number(process));
  return !other.isEmpty() && other != name(u"self"_s);
}

std::vector<Leftover> FindLeftovers(const std::string& folder) {
  static const std::regex pattern(R"(\.(.*)\.p(\d{1,9})(?:\.\d+)?\.(tmp|old|new))");
  std::vector<Leftover> found;
  DIR* entries = opendir(folder.empty() ? "." : folder.c_str());
  if (!entries) return found;
  while (const dirent* entry = readdir(entries)) {
    const std::string name = entry->d_name;
    std::smatch parts;
    if (name[0] != '.' || !(name.ends_with(".tmp") || name.ends_with(".old") || name.ends_with(".new")) ||
        !std::regex_match(name, parts, pattern))
      continue;
    const pid_t process = std::stoi(parts[2]);
    struct stat file;
    // Whoever made the folder may have put a link or a pipe there.
    if (lstat((folder + name).c_str(), &file) != 0 || !S_ISREG(file.st_mode)) continue;
    const bool isText = parts[3] != "tmp", gone = kill(process, 0) != 0 && errno == ESRCH;
    if (process > 0 && (gone || (isText && IsOtherProgram(process))))
      found.push_back({folder + name, folder + parts[1].str(), isText});
  }
  closedir(entries);
  return found;
}

// Many files of one folder may be opened in a row, and each asks. The folder is read again only when it has changed.
const std::vector<Leftover>& KnownLeftovers(const std::string& folder) {
  struct Known {
    time_t changed = -1;
    std::vector<Leftover> found;
  };
  thread_local std::map<std::string, Known> folders;
  Known& known = folders[folder];
  struct stat now = {};
  if (stat(folder.c_str(), &now) != 0 || now.st_mtime != known.changed) {
    // The next change may come within the same second.
    known.changed = now.st_mtime < time(nullptr) - 1 ? now.st_mtime : -1;
    known.found = FindLeftovers(folder);
  }
  return known.found;
}

void RemoveLeftover(const Leftover& leftover) {
  const std::string& path = leftover.path;
  if (leftover.isText && leftover.IsNeeded()) return;
  // A file that someone still writes is locked, also from another machine, where process numbers mean nothing.
  const int file = open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
  if (file < 0) return;
  if (flock(file, LOCK_SH | LOCK_NB) == 0) {
    unlink(path.c_str());
    if (leftover.isText)
      for (const char* ending : {"old", "new"}) unlink((path.substr(0, path.size() - 3) + ending).c_str());
  }
  close(file);
}

}  // namespace

std::string FileApart(std::string target) {
  std::ranges::replace(target, '/', '%');
  return ToUtf8(UserStatePath()) + target;
}

int CreateTemporary(const std::string& folder, std::string name, mode_t mode, std::string& path) {
  for (int number = 0;; ++number) {
    const std::string suffix = ".p" + std::to_string(getpid()) + (number ? "." + std::to_string(number) : "") + ".";
    const std::string start = folder + "." + name + suffix;
    // The texts of a process that had the same number, before a restart of the machine, stay.
    if (access((start + "new").c_str(), F_OK) == 0 || access((start + "old").c_str(), F_OK) == 0) continue;
    path = start + "tmp";
    // Never one that somebody else has made, nor what a link leads to: a name that is taken is passed over.
    int file = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, mode);
    if (file >= 0) {
      flock(file, LOCK_EX | LOCK_NB);
      return file;
    }
    if (errno == ENAMETOOLONG && !name.empty())
      name.clear();
    else if (errno != EEXIST)
      return -1;
  }
}

void KeepTexts(std::string& oldText, std::string& newText) {
  const std::string start = newText.substr(0, newText.size() - 3);
  if (rename(oldText.c_str(), (start + "old").c_str()) == 0) oldText = start + "old";
  if (rename(newText.c_str(), (start + "new").c_str()) == 0) newText = start + "new";
}

void RemoveLeftovers(const std::string& folder) {
  thread_local std::string seen;
  thread_local QElapsedTimer time;
  if (seen == folder && time.isValid() && !time.hasExpired(10'000)) return;
  seen = folder;
  time.start();
  for (const Leftover& leftover : FindLeftovers(folder)) RemoveLeftover(leftover);
}

std::vector<std::string> FindKeptTexts(const std::string& target) {
  struct stat file;
  std::vector<std::string> texts;
  if (stat(target.c_str(), &file) != 0) return texts;
  const auto look = [&](const std::string& name) {
    for (Leftover leftover : KnownLeftovers(FolderOf(name)))
      if (std::exchange(leftover.target, target) == name && leftover.IsNeeded()) texts.push_back(leftover.path);
  };
  // A file that only its owner writes gets its new text at once, by another file.
  const bool shared = file.st_uid != geteuid() || file.st_mode & (S_IWGRP | S_IWOTH);
  if (file.st_nlink > 1 || shared) look(target);
  look(FileApart(target));
  std::ranges::sort(texts);
  return texts;
}

}  // namespace vexlor
