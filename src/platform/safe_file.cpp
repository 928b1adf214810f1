#include "platform/safe_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/read_file.h"
#include "platform/temporary_files.h"
#include "platform/text.h"

namespace vexlor {

namespace {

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
  return (ftruncate(to, size) != 0 && lseek(to, 0, SEEK_END) != size) || fsync(to) != 0 ? errno : 0;
}

// An FTP server that a file manager has opened, whose files are given from start to end only, takes a text to its end
// only when the file is opened anew, and nobody is told when there was no room for it.
bool HasArrived(int file, const std::string& path) {
  const int reader = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (reader < 0) return true;
  struct statx arrived;
  const bool known =
      lseek(reader, 0, SEEK_CUR) < 0 && statx(file, "", AT_EMPTY_PATH | AT_STATX_FORCE_SYNC, STATX_SIZE, &arrived) == 0;
  close(reader);
  return !known || static_cast<off_t>(arrived.stx_size) == lseek(file, 0, SEEK_CUR);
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
    error = S_ISREG(status.st_mode) ? CopyContent(from = ReadableAnywhere(from), file_) : EINVAL;
  if (from >= 0) close(from);
  if (error) Fail(error);
}

// False when the owner cannot be kept.
bool SafeFile::TakeOverAttributes(const std::string& from) {
  struct stat old, own;
  if (stat(from.c_str(), &old) != 0 || fstat(file_, &own) != 0) return true;
  // Shares that a file manager has opened know no owners, and refuse to set even the same one.
  const bool owned = own.st_uid == old.st_uid && own.st_gid == old.st_gid;
  // The copy of a colleague's file is the user's own, but everybody in the group goes on using it.
  if (!owned && fchown(file_, old.st_uid, old.st_gid) != 0 && (from != copied_ || fchown(file_, -1, old.st_gid) != 0))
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
  if (!Lazy && !HasArrived(file_, written_)) Fail(EIO);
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
  KeepTexts(keptName, written_);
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
  std::vector<std::string> texts = FindKeptTexts(BehindLinks(ToUtf8(fileName)));
  for (std::string& text : texts) text = FromUtf8(text);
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
