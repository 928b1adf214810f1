// Paths, files and folders. Scripts may divide the parts of a path by "\"; results always use "/".

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "foundation/double_byte.h"
#include "foundation/file_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// No name is not the current folder, which would be removed or moved.
std::string Full(Text path) {
  return path.empty() ? std::string() : FullFileName(path);
}

// The system calls below take UTF-8, so the conversion comes last. An empty path stays empty, and
// those calls refuse an empty name with ENOENT instead of acting on the current folder.
std::string Native(Text path) {
  return ToUtf8(Full(path));
}

// The index counts bytes from 0, and one outside the text is simply no delimiter. The second byte
// of a double-byte character can have the value of "\", so a backslash counts only where a
// character starts.
bool IsPathDelimiter(Text text, int32_t index) {
  if (index < 0 || static_cast<size_t>(index) >= text.size()) return false;
  return text[index] == '/' || (text[index] == '\\' && CharacterStart(text, index) == static_cast<size_t>(index));
}

// The second path as seen from the folder of the first: "../other/file". A "/" at its end stays: a name may follow.
std::string RelativePath(Text base, Text target) {
  // Converted before the test below, so that a "\" at the end of the target counts as a trailing
  // "/" too.
  const std::string path = FromStoredPath(target);
  const std::string relative = MakeRelativePath(path, ExtractFilePath(FromStoredPath(base)));
  return path.ends_with('/') ? IncludeTrailingSlash(relative) : relative;
}

// Splits a path, with or without square brackets around it, into an existing folder and a file
// name. If /data is a folder, "[/data/a.txt]" gives "/data" and "a.txt", while "/data" gives
// "/data" and an empty file name. The file itself need not exist.
void ProcessPath(Text text, char& drive, std::string& folder, std::string& file) {
  if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
  const std::string path = ExpandFileName(FromStoredPath(text));
  const bool isFolder = DirectoryExists(path);
  std::string place = isFolder ? path : ExtractFileDir(path);
  if (!DirectoryExists(place))
    throw Exception(FromUnicode(u"フォルダ 『") + place + FromUnicode(u"』 は、存在しません。"));
  // The results are set only after the folder has been found, so an exception leaves the caller's
  // values as they were.
  drive = 0;
  folder = std::move(place);
  file = isFolder ? std::string() : ExtractFileName(path);
}

bool CopyTo(Text from, Text to, bool mustBeNew) {
  const std::string source = Full(from), target = Full(to);
  // Everything that rules the copy out is tested before the target is opened. Two spellings of one
  // file are refused as well, since the copy would replace its own source.
  if (!FileExists(source) || DirectoryExists(target) || (mustBeNew && FileExists(target)) ||
      SameFile(CanonicalPath(source), CanonicalPath(target)))
    return false;
  try {
    SafeFile file(target);
    file.CopyFrom(source);
    // Reached only when the whole source has been copied. An Exception from any of these steps
    // becomes false, as scripts look at the result.
    file.Commit();
    return true;
  } catch (const Exception&) {
    return false;
  }
}

// Never over a file that is there.
bool MoveTo(Text from, Text to) {
  const std::string source = Native(from), target = Native(to);
  // With RENAME_NOREPLACE the system tests for the target and renames in one step, so no file can
  // appear in between. An existing target ends in false.
  if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, target.c_str(), RENAME_NOREPLACE) == 0) return true;
  // EXDEV means that the two names lie on different file systems, where a rename can't work. The
  // source is removed only after the copy has succeeded. CopyTo wants a file, so a folder isn't
  // moved this way.
  if (errno == EXDEV) return CopyTo(from, to, true) && unlink(source.c_str()) == 0;
  // Some file systems don't know that way.
  struct stat status;
  // errno has to be read first, because lstat sets it anew. lstat doesn't follow links, so even a
  // link that leads nowhere counts as a target that is there.
  return errno == EINVAL && lstat(target.c_str(), &status) != 0 && rename(source.c_str(), target.c_str()) == 0;
}

// Returns 0 or an error number, not a bool. Only the faReadOnly bit has an effect; other bits are
// ignored.
int32_t SetAttributes(Text path, int32_t attributes) {
  const std::string name = Full(path);
  if (!FileExists(name) && !DirectoryExists(name)) return ENOENT;
  return SetReadOnly(name, attributes & faReadOnly) ? 0 : EACCES;
}

// The time is packed in the DOS format, which counts in steps of two seconds. -1 stands for a
// missing file or a time that can't be read.
int32_t FileAge(Text path) {
  const std::string name = Full(path);
  FileTime time = 0;
  if (!FileExists(name) || !GetFileTimes(name, nullptr, nullptr, &time)) return -1;
  return static_cast<int32_t>(FileTimeToDosTime(time));
}

using Search = TLongSearchRec;

// The record belongs to the script from here on and lives until FindClose. When nothing matches,
// it is freed here and the script gets null, so there is nothing to close.
Search* FindFirst(Text path, int32_t attributes) {
  auto search = std::make_unique<Search>();
  return FindFirstLong(FromStoredPath(path), attributes, *search) ? search.release() : nullptr;
}

// Fills the same record again, so the script's handle stays the same and what it read before is
// overwritten. Null at the end doesn't free the record: FindClose is still needed.
Search* FindNext(Search& search) {
  return FindNextLong(search) ? &search : nullptr;
}

// The handle goes first, so that the table never holds a pointer to a freed record.
void FindClose(Search* search) {
  Handles().Remove(search);
  delete search;
}

// Functions that use only FromStoredPath work on the text as given, so a relative path stays
// relative. Those that call Full depend on the current folder.
void AddPathTexts() {
  Script("ExtractFileName", [](Text path) { return ExtractFileName(FromStoredPath(path)); });
  Script("ExtractFileDir", [](Text path) { return ExtractFileDir(FromStoredPath(path)); });
  Script("ExtractFilePath", [](Text path) { return ExtractFilePath(FromStoredPath(path)); });
  Script("ExtractFileExt", [](Text path) { return ExtractFileExt(FromStoredPath(path)); });
  Script("ChangeFileExt", [](Text path, Text extension) { return ChangeFileExt(FromStoredPath(path), extension); });
  for (const char* name : {"ExpandFileName", "ExpandUNCFileName", "ExtractLongPathName"})
    Script(name, [](Text path) { return Full(path); });
  // The full name serves as the short one, but only for something that exists; otherwise the
  // result is empty.
  Script("ExtractShortPathName", [](Text path) {
    const std::string name = Full(path);
    return FileExists(name) || DirectoryExists(name) ? name : std::string();
  });
  // There are no drives.
  Script("ExtractFileDrive", [](Text path) { return std::string(); });
  Script("getdisk", [] { return 0; });
  Script("setdisk", [](int32_t drive) { return 1; });
  Script<RelativePath>("ExtractRelativePath");
  Script<ProcessPath>("ProcessPath");
  Script("ResolveUnixPath", [](Text path) { return FromStoredPath(path); });
  Script<IsPathDelimiter>("IsPathDelimiter");
  Script("IncludeTrailingBackslash", [](Text path) { return IncludeTrailingSlash(FromStoredPath(path)); });
  Script("ExcludeTrailingBackslash", [](Text path) { return ExcludeTrailingSlash(FromStoredPath(path)); });
}

void AddFileOperations() {
  Script("GetCurrentDir", [] { return ExpandFileName("."); });
  // The current folder belongs to the whole process, so this changes what relative paths mean
  // everywhere, not just in this script.
  Script("SetCurrentDir", [](Text path) { return chdir(Native(path).c_str()) == 0; });
  // The umask of the process takes its bits away from 0777. mkdir makes one level only and fails
  // if the folder exists.
  Script("CreateDir", [](Text path) { return mkdir(Native(path).c_str(), 0777) == 0; });
  Script("ForceDirectories", [](Text path) { return ForceDirectoriesEx(Full(path)); });
  Script("RemoveDir", [](Text path) { return rmdir(Native(path).c_str()) == 0; });
  // unlink removes a symbolic link itself, not the file it leads to.
  Script("DeleteFile", [](Text path) { return unlink(Native(path).c_str()) == 0; });
  for (const char* name : {"RenameFile", "MoveFile"}) Script(name, [](Text from, Text to) { return MoveTo(from, to); });
  Script<CopyTo>("CopyFile");
  Script("DirectoryExists", [](Text path) { return DirectoryExists(Full(path)); });
  Script("FileExists", [](Text path) { return FileExists(Full(path)); });
  Script("MatchesMask", [](Text name, Text mask) { return MatchesFileMask(name, mask); });
  Script("FileGetAttr", [](Text path) { return static_cast<int32_t>(GetFileAttributes(Full(path))); });
  Script<SetAttributes>("FileSetAttr");
  Script<FileAge>("FileAge");
}

}  // namespace

// The functions whose names begin with "Found" read the record last filled by FindFirst or
// FindNext, so they are of use only until FindClose.
void AddPaths() {
  AddPathTexts();
  AddFileOperations();
  Script<FindFirst>("FindFirst");
  Script<FindNext>("FindNext");
  Script<FindClose>("FindClose");
  Script("FoundTime", [](Search& search) { return static_cast<int32_t>(search.Time); });
  Script("FoundSize", [](Search& search) { return static_cast<int32_t>(search.Size); });
  // The size is handed out in two halves. 5368709120 bytes give 1 here and 1073741824 from
  // FoundSize; a lower half from 2147483648 up appears there as a negative number.
  Script("FoundSizeHigh", [](Search& search) { return static_cast<int32_t>(search.Size >> 32); });
  Script("FoundAttr", [](Search& search) { return static_cast<int32_t>(search.Attr); });
  Script("FoundName", [](Search& search) { return search.Name; });
  Script("FoundExcludeAttr", [](Search& search) { return static_cast<int32_t>(search.ExcludeAttr); });
}

}  // namespace vexlor
