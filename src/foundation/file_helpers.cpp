#include "foundation/file_helpers.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "foundation/text_helpers.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int64_t ticksPerSecond = 10'000'000;
constexpr int64_t secondsFrom1601To1970 = 11'644'473'600;

FileTime ToFileTime(int64_t seconds, int64_t nanoseconds) {
  return (seconds + secondsFrom1601To1970) * ticksPerSecond + nanoseconds / 100;
}

timespec ToTimespec(const FileTime* time) {
  if (!time) return {0, UTIME_OMIT};
  return {*time / ticksPerSecond - secondsFrom1601To1970, *time % ticksPerSecond * 100};
}

std::optional<struct stat> StatusOf(std::string_view path) {
  struct stat status;
  if (!FileAnswers(path) || stat(ToUtf8(path).c_str(), &status) != 0) return std::nullopt;
  return status;
}

uint32_t AttributesOf(std::string_view name, const struct stat& status) {
  uint32_t attributes = S_ISDIR(status.st_mode) ? faDirectory : S_ISREG(status.st_mode) ? faArchive : faSysFile;
  if (!(status.st_mode & S_IWUSR)) attributes |= faReadOnly;
  if (name.starts_with('.')) attributes |= faHidden;
  return attributes;
}

}  // namespace

QDateTime FileTimeToDateTime(FileTime time) {
  return QDateTime::fromMSecsSinceEpoch(time / 10'000 - secondsFrom1601To1970 * 1000, QTimeZone::utc());
}

uint32_t FileTimeToDosTime(FileTime time) {
  const QDateTime local = FileTimeToDateTime(time).toLocalTime();
  const QDate date = local.date();
  if (date.year() < 1980 || date.year() > 2107) return 0;
  return static_cast<uint32_t>((date.year() - 1980) << 9 | date.month() << 5 | date.day()) << 16 |
         (local.time().hour() << 11 | local.time().minute() << 5 | local.time().second() / 2);
}

bool FileExists(std::string_view path) {
  const auto status = StatusOf(path);
  return status && !S_ISDIR(status->st_mode);
}

bool FileIsGone(std::string_view path) {
  return FileAnswers(path) && !FileExists(path);
}

std::string FullFileName(std::string_view path) {
  return ExpandFileName(FileExists(path) ? std::string(path) : FromStoredPath(path));
}

bool DirectoryExists(std::string_view path) {
  const auto status = StatusOf(path);
  return status && S_ISDIR(status->st_mode);
}

bool ForceDirectoriesEx(std::string_view folder) {
  if (folder.empty()) return false;
  std::error_code ignored;
  if (FileAnswers(folder)) std::filesystem::create_directories(ToUtf8(folder), ignored);
  return DirectoryExists(folder);
}

int64_t GetFileSize64(std::string_view path) {
  const auto status = StatusOf(path);
  return status ? status->st_size : -1;
}

bool GetFileTimes(std::string_view path, FileTime* creation, FileTime* lastAccess, FileTime* lastWrite) {
  struct statx status;
  if (!FileAnswers(path) || statx(AT_FDCWD, ToUtf8(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0)
    return false;
  auto store = [](FileTime* target, const statx_timestamp& time) {
    if (target) *target = ToFileTime(time.tv_sec, time.tv_nsec);
  };
  store(creation, status.stx_mask & STATX_BTIME ? status.stx_btime : status.stx_mtime);
  store(lastAccess, status.stx_atime);
  store(lastWrite, status.stx_mtime);
  return true;
}

void AskServerAnew(std::string_view fileName) {
  if (!FileAnswers(fileName)) return;
  const std::string path = ToUtf8(fileName);
  const int file = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  char byte;
  [[maybe_unused]] const ssize_t read = pread(file, &byte, 1, 0);  // KDE looks at the server's file only then
  if (file >= 0) close(file);
  struct statx status;
  statx(AT_FDCWD, path.c_str(), AT_STATX_FORCE_SYNC, STATX_BASIC_STATS, &status);
}

bool SetFileTimes(std::string_view path, const FileTime* lastAccess, const FileTime* lastWrite) {
  const timespec times[] = {ToTimespec(lastAccess), ToTimespec(lastWrite)};
  return FileAnswers(path) && utimensat(AT_FDCWD, ToUtf8(path).c_str(), times, 0) == 0;
}

int64_t GetFileAttributes(std::string_view path) {
  const auto status = StatusOf(path);
  if (!status) return -1;
  return AttributesOf(ExtractFileName(ExcludeTrailingSlash(path)), *status);
}

bool SetReadOnly(std::string_view path, bool readOnly) {
  const auto status = StatusOf(path);
  if (!status) return false;
  const mode_t mode = readOnly ? status->st_mode & ~(S_IWUSR | S_IWGRP | S_IWOTH) : status->st_mode | S_IWUSR;
  return chmod(ToUtf8(path).c_str(), mode & 07777) == 0;
}

bool IsWriteProtected(std::string_view path) {
  return GetFileAttributes(path) & faReadOnly || faccessat(AT_FDCWD, ToUtf8(path).c_str(), W_OK, AT_EACCESS) != 0;
}

std::string MakeRelativePath(std::string_view path, std::string_view base) {
  const std::string full = ExpandFileName(path), folder = IncludeTrailingSlash(ExpandFileName(base));
  if (IncludeTrailingSlash(full) == folder) return ".";
  const auto difference = std::mismatch(full.begin(), full.end(), folder.begin(), folder.end()).first - full.begin();
  const size_t common = full.rfind('/', std::max<ptrdiff_t>(difference - 1, 0));
  if (common == 0 && folder != "/") return full;
  std::string result;
  for (auto steps = std::count(folder.begin() + common + 1, folder.end(), '/'); steps > 0; --steps) result += "../";
  return result + full.substr(common + 1);
}

namespace {

// Both are split in names and extensions at their last ".", by rules that are not quite the same.
std::pair<std::string_view, std::string_view> SplitMask(std::string_view mask) {
  const size_t dot = mask.rfind('.');
  if (dot == mask.npos) return {mask, ""};
  return {dot == 0 ? "*" : mask.substr(0, dot), dot + 1 == mask.size() ? "*" : mask.substr(dot + 1)};
}

std::pair<std::string_view, std::string_view> SplitName(std::string_view name) {
  const size_t dot = std::min(name.rfind('.'), name.size());
  return {name.substr(0, dot), name.substr(std::min(dot + 1, name.size()))};
}

bool MatchesPart(std::string_view name, std::string_view mask) {
  if (mask == "*") return true;
  size_t nameAt = 0, maskAt = 0;
  while (nameAt < name.size() && maskAt < mask.size()) {
    if (mask[maskAt] == '*') return true;
    const size_t nameLength = CharacterLength(name, nameAt), maskLength = CharacterLength(mask, maskAt);
    if (mask[maskAt] != '?' && !SameText(name.substr(nameAt, nameLength), mask.substr(maskAt, maskLength)))
      return false;
    nameAt += nameLength;
    maskAt += maskLength;
  }
  return nameAt == name.size() && maskAt == mask.size();
}

}  // namespace

bool MatchesWildcards(std::string_view name, std::string_view mask) {
  if (mask == "*.*") return true;
  size_t nameAt = 0, maskAt = 0, star = mask.npos, resume = 0;
  while (nameAt < name.size()) {
    const size_t nameLength = CharacterLength(name, nameAt), maskLength = CharacterLength(mask, maskAt);
    if (maskLength && mask[maskAt] == '*') {
      star = maskAt++;
      resume = nameAt;
    } else if (maskLength &&
               (mask[maskAt] == '?' || SameText(name.substr(nameAt, nameLength), mask.substr(maskAt, maskLength)))) {
      nameAt += nameLength;
      maskAt += maskLength;
    } else if (star != mask.npos) {
      resume += CharacterLength(name, resume);
      nameAt = resume;
      maskAt = star + 1;
    } else {
      return false;
    }
  }
  return mask.find_first_not_of('*', maskAt) == mask.npos;
}

bool MatchesFileMask(std::string_view fileName, std::string_view mask) {
  const std::string fullName = ExtractFileName(fileName);
  const auto [name, extension] = SplitName(fullName);
  const auto [nameMask, extensionMask] = SplitMask(mask);
  return MatchesPart(name, nameMask) && MatchesPart(extension, extensionMask);
}

static DIR* OpenFolder(const std::string& folder) {
  return FileAnswers(folder) ? opendir(folder.empty() ? "." : ToUtf8(folder).c_str()) : nullptr;
}

struct TLongSearchRec::Search {
  std::string folder;
  std::vector<std::string> names;
  size_t next = 0;
};

bool FindFirstLong(std::string_view path, uint32_t attributes, TLongSearchRec& record) {
  record = TLongSearchRec();
  record.ExcludeAttr = ~attributes & (faHidden | faSysFile | faVolumeID | faDirectory);
  auto search = std::make_shared<TLongSearchRec::Search>();
  search->folder = ExtractFilePath(path);
  std::string mask = ExtractFileName(path);
  if (mask.empty() && !path.empty()) mask = "*";  // "folder/" means what is in it
  if (mask.find_first_of("*?") == mask.npos) {
    search->names.push_back(mask);
  } else if (DIR* folder = OpenFolder(search->folder)) {
    while (const dirent* entry = readdir(folder)) {
      std::string name = FromUtf8(entry->d_name);
      if (name != "." && name != ".." && MatchesWildcards(name, mask)) search->names.push_back(std::move(name));
    }
    closedir(folder);
    std::sort(search->names.begin(), search->names.end(), LessNoCase());
  }
  record.search = std::move(search);
  if (FindNextLong(record)) return true;
  FindCloseLong(record);
  return false;
}

bool FindNextLong(TLongSearchRec& record) {
  if (!record.search) return false;
  TLongSearchRec::Search& search = *record.search;
  while (search.next < search.names.size()) {
    std::string& name = search.names[search.next++];
    const auto status = StatusOf(search.folder + name);
    if (!status || AttributesOf(name, *status) & record.ExcludeAttr) continue;
    record.Time = FileTimeToDosTime(ToFileTime(status->st_mtim.tv_sec, status->st_mtim.tv_nsec));
    record.Size = status->st_size;
    record.Attr = AttributesOf(name, *status);
    record.Name = std::move(name);
    return true;
  }
  return false;
}

void FindCloseLong(TLongSearchRec& record) {
  record.search.reset();
}

}  // namespace vexlor
