#include "platform/safe_file.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <regex>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string FolderOf(const std::string& path) {
  return path.substr(0, path.rfind('/') + 1);
}

std::string NameOf(const std::string& path) {
  return path.substr(path.rfind('/') + 1);
}

// In a folder where everybody may put files, only the user's own links are followed and those of the folder's owner:
// anybody else's may lead to a file that he wants to have overwritten.
bool MayFollow(const std::string& link) {
  struct stat folder, own;
  const std::string path = FolderOf(link);
  if (stat(path.empty() ? "." : path.c_str(), &folder) != 0 || lstat(link.c_str(), &own) != 0) return false;
  const bool shared = (folder.st_mode & (S_ISVTX | S_IWOTH)) == (S_ISVTX | S_IWOTH);
  return !shared || own.st_uid == geteuid() || own.st_uid == folder.st_uid;
}

// Also a link that leads to no file yet names the place where that file is to be. Empty when a link may not be
// followed.
std::string BehindLinks(std::string path) {
  char link[PATH_MAX];
  for (int step = 0; step < 40; ++step) {
    ssize_t length = readlink(path.c_str(), link, sizeof link);
    if (length <= 0) break;
    if (!MayFollow(path)) return {};
    path = (link[0] == '/' ? "" : FolderOf(path)) + std::string(link, length);
  }
  return path;
}

// Where the folder takes no new file, a text stands aside in one of the user's own, by its file's whole path.
std::string FileApart(std::string target) {
  std::ranges::replace(target, '/', '%');
  return ToUtf8(UserStatePath()) + target;
}

bool HoldSame(const std::string& path, const std::string& other) {
  QFile first(QFile::decodeName(path.c_str())), second(QFile::decodeName(other.c_str()));
  // A pipe or a device in the place of one would never end, nor would some of the system's files, whose size is 0.
  return QFileInfo(first).isFile() && QFileInfo(second).isFile() && first.open(QIODevice::ReadOnly) &&
         second.open(QIODevice::ReadOnly) && first.size() == second.size() &&
         first.read(first.size()) == second.read(second.size());
}

// One of the files that a killed writer has left beside its target, ".name.p123.tmp", or ".old" and ".new", which hold
// the two texts while the target holds half of each.
struct Leftover {
  std::string path, target;
  bool isText;

  // They are all that there is unless the target is whole.
  bool IsNeeded() const {
    const std::string start = path.substr(0, path.size() - 3);
    return isText && (target.ends_with('/') || (!HoldSame(target, start + "old") && !HoldSame(target, start + "new")));
  }
};

// After a restart of the machine another program may have the number.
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

// Each of many files that are opened asks for those of its folder, which is read again when it has changed.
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

// What killed writers have left in a folder. Whoever writes many files there looks once.
void RemoveLeftovers(const std::string& folder) {
  thread_local std::string seen;
  thread_local QElapsedTimer time;
  if (seen == folder && time.isValid() && !time.hasExpired(10'000)) return;
  seen = folder;
  time.start();
  for (const Leftover& leftover : FindLeftovers(folder)) RemoveLeftover(leftover);
}

// A new file that nobody else has made: a name that is taken, by a link too, is passed over.
int CreateTemporary(const std::string& folder, std::string name, mode_t mode, std::string& path) {
  for (int number = 0;; ++number) {
    const std::string suffix = ".p" + std::to_string(getpid()) + (number ? "." + std::to_string(number) : "") + ".";
    const std::string start = folder + "." + name + suffix;
    // The texts of a process that had the same number, before a restart of the machine, stay.
    if (access((start + "new").c_str(), F_OK) == 0 || access((start + "old").c_str(), F_OK) == 0) continue;
    path = start + "tmp";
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

int WriteAll(int file, const char* data, size_t size) {
  while (size) {
    ssize_t written = write(file, data, size);
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return errno;
    data += written;
    size -= written;
  }
  return 0;
}

// Makes the second file hold what the first one holds, down to the disk. Returns the error, or 0.
int CopyContent(int from, int to) {
  if (lseek(from, 0, SEEK_SET) < 0 || lseek(to, 0, SEEK_SET) < 0) return errno;
  std::vector<char> block(1 << 20);
  off_t size = 0;
  for (;;) {
    ssize_t count = read(from, block.data(), block.size());
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return errno;
    if (count == 0) break;
    if (int error = WriteAll(to, block.data(), count)) return error;
    size += count;
  }
  return ftruncate(to, size) || fsync(to) ? errno : 0;
}

QString Reason(int error) {
  switch (error) {
    case ENOSPC:
    case EDQUOT:
      return u"ディスクの空き容量が足りません。"_s;
    case EACCES:
    case EPERM:
    case EROFS:
      return u"書き込みが許可されていません。"_s;
    default:
      return qt_error_string(error);
  }
}

}  // namespace

SafeFile::SafeFile(std::string_view fileName) : name_(fileName) {
  if (!FileAnswers(fileName))
    throw EFCreateError(FromUnicode(u"ファイル 『") + name_ +
                        FromUnicode(u"』 のあるサーバーが応答しないため、保存できません。"));
  target_ = BehindLinks(ToUtf8(fileName));
  struct stat old;
  exists_ = !target_.empty() && stat(target_.c_str(), &old) == 0;
  int error = exists_ || target_.empty() ? 0 : errno;
  // The other names of the file are to hold the new text, too.
  inPlace_ = exists_ && old.st_nlink > 1;
  const bool possible = !target_.empty() && (exists_ ? S_ISREG(old.st_mode) : error == ENOENT);
  if (possible && exists_ && faccessat(AT_FDCWD, target_.c_str(), W_OK, AT_EACCESS) != 0) {
    error = errno;
  } else if (possible) {
    RemoveLeftovers(FolderOf(target_));
    // The text of a file that others may not read is never theirs to read, not even while it is written.
    file_ = CreateTemporary(FolderOf(target_), NameOf(target_), exists_ ? 0600 : 0666, written_);
    if (file_ < 0 && exists_ && (errno == EACCES || errno == EPERM || errno == EROFS)) CreateApart();
    error = errno;
  }
  if (file_ < 0)
    throw EFCreateError(FromUnicode(u"ファイル 『") + name_ +
                        FromUnicode(u"』 を作成できません。"_s + (error ? u"\n"_s + Reason(error) : QString())));
}

SafeFile::~SafeFile() {
  Discard();
}

void SafeFile::CreateApart() {
  inPlace_ = true;
  const std::string apart = FileApart(target_);
  file_ = CreateTemporary(FolderOf(apart), NameOf(apart), 0600, written_);
}

void SafeFile::Discard() {
  if (file_ >= 0) close(file_);
  file_ = -1;
  if (!written_.empty()) unlink(written_.c_str());
  written_.clear();
}

void SafeFile::Fail(int error, const QString& more) const {
  throw EWriteError(FromUnicode(u"ファイル 『") + name_ +
                    FromUnicode(u"』 に書き込めません。\n"_s + Reason(error) + more));
}

void SafeFile::Write(std::string_view bytes) {
  if (int error = WriteAll(file_, bytes.data(), bytes.size())) Fail(error);
}

void SafeFile::CopyFrom(std::string_view fileName) {
  copied_ = ToUtf8(fileName);
  // Until it is known who may read it.
  fchmod(file_, 0600);
  int from = open(copied_.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  struct stat status;
  int error = 0;
  if (from < 0 || fstat(from, &status) != 0)
    error = errno;
  else  // reading a pipe or a device may never end
    error = S_ISREG(status.st_mode) ? CopyContent(from, file_) : EINVAL;
  if (from >= 0) close(from);
  if (error) Fail(error);
}

// False when the owner cannot be kept.
bool SafeFile::TakeOverAttributes(const std::string& from) {
  struct stat old;
  if (stat(from.c_str(), &old) != 0) return true;
  // The copy of a colleague's file is the user's own, but everybody in the group goes on using it.
  if (fchown(file_, old.st_uid, old.st_gid) != 0 && (from != copied_ || fchown(file_, -1, old.st_gid) != 0))
    return false;
  // The folder may have given the new file an access list that the old one lacks.
  fremovexattr(file_, "system.posix_acl_access");
  // A changed program loses its special rights, as with any write to it.
  fchmod(file_, old.st_mode & 01777);
  std::vector<char> names(std::max<ssize_t>(listxattr(from.c_str(), nullptr, 0), 0));
  ssize_t length = listxattr(from.c_str(), names.data(), names.size());
  for (ssize_t at = 0; at < length; at += std::strlen(&names[at]) + 1) {
    const char* name = &names[at];
    if (std::strcmp(name, "security.capability") == 0) continue;
    std::vector<char> value(std::max<ssize_t>(getxattr(from.c_str(), name, nullptr, 0), 0));
    ssize_t size = getxattr(from.c_str(), name, value.data(), value.size());
    if (size >= 0) fsetxattr(file_, name, value.data(), size, 0);
  }
  if (from == copied_) {
    timespec times[] = {old.st_atim, old.st_mtim};
    futimens(file_, times);
  }
  return true;
}

void SafeFile::Finish() {
  if (finished_) return;
  if (!copied_.empty()) {
    if (!TakeOverAttributes(copied_)) fchmod(file_, 0600);
  } else if (exists_ && !inPlace_) {
    // Someone else's file stays theirs.
    inPlace_ = !TakeOverAttributes(target_);
  }
  if (!Lazy && fsync(file_) != 0) Fail(errno);
  NoteWriteTime(file_);
  finished_ = true;
}

void SafeFile::NoteWriteTime(int file) {
  constexpr std::int64_t kSecondsFrom1601To1970 = 11'644'473'600;
  struct stat written;
  if (fstat(file, &written) != 0) Fail(errno);
  writeTime_ = (written.st_mtim.tv_sec + kSecondsFrom1601To1970) * 10'000'000 + written.st_mtim.tv_nsec / 100;
}

void SafeFile::Commit() {
  Finish();
  // Some file systems write a file down when another one is renamed to its name, but not when the two are exchanged.
  if (Lazy && exists_ && !inPlace_ &&
      renameat2(AT_FDCWD, written_.c_str(), AT_FDCWD, target_.c_str(), RENAME_EXCHANGE) == 0)
    return Discard();
  if (!inPlace_ && rename(written_.c_str(), target_.c_str()) != 0) {
    // A file that is mounted by itself cannot be exchanged.
    if (!exists_ || errno == ENOENT) Fail(errno);
    inPlace_ = true;
  }
  if (inPlace_) {
    ReplaceInPlace();
  } else {
    written_.clear();
    if (Lazy) return Discard();
    std::string folder = FolderOf(target_);
    int entries = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (entries >= 0) {
      fsync(entries);
      close(entries);
    }
  }
  Discard();
}

void SafeFile::ReplaceInPlace() {
  struct File {
    int number;
    ~File() {
      if (number >= 0) close(number);
    }
  };
  File target{open(target_.c_str(), O_RDWR | O_CLOEXEC)};
  struct stat old, written;
  if (target.number < 0 || fstat(target.number, &old) != 0 || fstat(file_, &written) != 0) Fail(errno);

  std::string keptName;
  File kept{CreateTemporary(FolderOf(written_), NameOf(target_), 0600, keptName)};
  if (kept.number < 0) Fail(errno);
  int error = CopyContent(target.number, kept.number);
  // From here on, until the new text is complete, these two may be all that is left of the texts.
  const std::string start = written_.substr(0, written_.size() - 3);
  if (rename(keptName.c_str(), (start + "old").c_str()) == 0) keptName = start + "old";
  if (rename(written_.c_str(), (start + "new").c_str()) == 0) written_ = start + "new";
  // A disk without room for the new text shows it here, while the old one is untouched.
  if (!error && fallocate(target.number, FALLOC_FL_KEEP_SIZE, 0, std::max<off_t>(written.st_size, 1)) != 0 &&
      errno != EOPNOTSUPP) {
    error = errno;
    if (ftruncate(target.number, old.st_size) != 0) error = errno;
  } else if (!error) {
    error = CopyContent(file_, target.number);
    if (error && CopyContent(kept.number, target.number) != 0)
      Fail(error, u"\n元の内容は次のファイルにあります。\n"_s + ToUnicode(FromUtf8(keptName)));
  }
  unlink(keptName.c_str());
  if (error) Fail(error);
  NoteWriteTime(target.number);
}

std::vector<std::string> TextsOfKilledWriter(std::string_view fileName) {
  const std::string target = BehindLinks(ToUtf8(fileName));
  struct stat file;
  std::vector<std::string> texts;
  if (stat(target.c_str(), &file) != 0) return texts;
  const auto look = [&](const std::string& name) {
    for (Leftover leftover : KnownLeftovers(FolderOf(name)))
      if (std::exchange(leftover.target, target) == name && leftover.IsNeeded())
        texts.push_back(FromUtf8(leftover.path));
  };
  // A file that only its owner writes gets its new text at once, by another file.
  const bool shared = file.st_uid != geteuid() || file.st_mode & (S_IWGRP | S_IWOTH);
  if (file.st_nlink > 1 || shared) look(target);
  look(FileApart(target));
  std::ranges::sort(texts);
  return texts;
}

void RemoveLink(std::string_view fileName) {
  struct stat own;
  const std::string path = ToUtf8(fileName);
  if (lstat(path.c_str(), &own) == 0 && S_ISLNK(own.st_mode) && unlink(path.c_str()) != 0)
    throw EFCreateError(FromUnicode(u"ファイル 『") + std::string(fileName) + FromUnicode(u"』 を作成できません。"));
}

void WriteFileSafely(std::string_view fileName, std::string_view content) {
  SafeFile file(fileName);
  file.Write(content);
  file.Commit();
}

}  // namespace vexlor
