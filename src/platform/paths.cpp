#include "platform/paths.h"

#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <filesystem>

#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

namespace {

size_t NameStart(std::string_view path) {
  return path.rfind('/') + 1;  // npos + 1 is 0
}

size_t ExtensionStart(std::string_view path) {
  size_t dot = path.rfind('.');
  return dot == path.npos || dot < NameStart(path) ? path.size() : dot;
}

std::string UserPath(const char* variable, const char* standard) {
  const char* base = std::getenv(variable);
  std::string home = QFile::encodeName(QDir::homePath()).toStdString();
  const std::string parent = base && *base == '/' ? std::string(base) : home + standard, folder = parent + "/vexlor/";
  std::error_code ignored;
  std::filesystem::create_directories(parent, ignored);
  // Histories and macros hold what was typed: other users stay out. Older versions have let them read there.
  struct stat present;
  if (mkdir(folder.c_str(), 0700) != 0 && stat(folder.c_str(), &present) == 0 && (present.st_mode & 07777) == 0755)
    chmod(folder.c_str(), 0700);
  return FromUtf8(folder);
}

}  // namespace

std::string FromStoredPath(std::string_view path) {
  std::string result(path);
  for (size_t at = 0; at < result.size(); at += CharacterLength(result, at))
    if (result[at] == '\\') result[at] = '/';
  return result;
}

std::string ToStoredPath(std::string_view relativePath) {
  std::string result(relativePath);
  if (FromStoredPath(result) != result) return "./" + result;
  std::replace(result.begin(), result.end(), '/', '\\');
  return result;
}

std::string FromProjectPath(std::string_view stored) {
  return IsAbsolutePath(stored) || stored.starts_with("./") ? std::string(stored) : FromStoredPath(stored);
}

std::string ExtractFileName(std::string_view path) {
  return std::string(path.substr(NameStart(path)));
}

std::string ExtractFilePath(std::string_view path) {
  return std::string(path.substr(0, NameStart(path)));
}

std::string ExtractFileDir(std::string_view path) {
  return ExcludeTrailingSlash(path.substr(0, NameStart(path)));
}

std::string ExtractFileExt(std::string_view path) {
  return std::string(path.substr(ExtensionStart(path)));
}

std::string ChangeFileExt(std::string_view path, std::string_view extension) {
  return std::string(path.substr(0, ExtensionStart(path))).append(extension);
}

std::string IncludeTrailingSlash(std::string_view path) {
  std::string result(path);
  if (!result.ends_with('/')) result += '/';
  return result;
}

std::string ExcludeTrailingSlash(std::string_view path) {
  if (path.size() > 1 && path.ends_with('/')) path.remove_suffix(1);
  return std::string(path);
}

bool IsAbsolutePath(std::string_view path) {
  return path.starts_with('/');
}

std::string ExpandFileName(std::string_view path) {
  std::string full(path);
  if (!IsAbsolutePath(path)) {
    // When the folder is gone this still has its name, with a remark, and nothing is found there.
    char folder[PATH_MAX];
    const ssize_t length = readlink("/proc/self/cwd", folder, sizeof folder);
    if (length > 0) full = FromUtf8({folder, static_cast<size_t>(length)}) + "/" + full;
  }
  std::vector<std::string_view> parts;
  for (size_t at = 0; at < full.size();) {
    size_t end = std::min(full.find('/', at), full.size());
    std::string_view part(full.data() + at, end - at);
    if (part == "..") {
      if (!parts.empty()) parts.pop_back();
    } else if (!part.empty() && part != ".") {
      parts.push_back(part);
    }
    at = end + 1;
  }
  std::string result;
  for (std::string_view part : parts) result.append("/").append(part);
  if (result.empty() || path.ends_with('/')) result += '/';
  return result;
}

std::string CanonicalPath(std::string_view path) {
  const std::string full = ExcludeTrailingSlash(ExpandFileName(path));
  if (!FileAnswers(full)) return full;
  std::error_code error;
  const std::filesystem::path canonical = std::filesystem::weakly_canonical(ToUtf8(full), error);
  return error ? full : FromUtf8(canonical.string());
}

bool SameFile(std::string_view a, std::string_view b) {
  return a == b || (IsAbsolutePath(a) && IsAbsolutePath(b) && ExpandFileName(a) == ExpandFileName(b));
}

std::string GetProgramFileName() {
  // Kept, because a program that is replaced while it runs loses its name.
  static const std::string name = [] {
    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    return FromUtf8({path, static_cast<size_t>(std::max<ssize_t>(length, 0))});
  }();
  return name;
}

std::string GetProgramDir() {
  return ExtractFileDir(GetProgramFileName());
}

std::string GetProgramPath() {
  return IncludeTrailingSlash(GetProgramDir());
}

std::string UserConfigPath() {
  return UserPath("XDG_CONFIG_HOME", "/.config");
}

std::string UserDataPath() {
  return UserPath("XDG_DATA_HOME", "/.local/share");
}

std::string UserStatePath() {
  return UserPath("XDG_STATE_HOME", "/.local/state");
}

std::string TempPath() {
  return IncludeTrailingSlash(FromUnicode(QDir::tempPath()));
}

}  // namespace vexlor
