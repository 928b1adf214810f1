#pragma once

#include <QDateTime>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace vexlor {

// Times of files as they are stored: units of 100 ns since 1601, UTC.
using FileTime = int64_t;
QDateTime FileTimeToDateTime(FileTime time);  // without change of the time zone
uint32_t FileTimeToDosTime(FileTime time);    // local; the date in the high 16 bits

enum FileAttribute : uint32_t {
  faReadOnly = 0x01,
  faHidden = 0x02,
  faSysFile = 0x04,
  faVolumeID = 0x08,
  faDirectory = 0x10,
  faArchive = 0x20,
  faAnyFile = 0x3F
};

bool FileExists(std::string_view path);  // and is no folder
bool DirectoryExists(std::string_view path);
bool FileIsGone(std::string_view path);  // for certain: its server answers
// The full name of a file whose parts may be divided by "\\", as scripts and stored lists do. "\\" may also belong to
// the name of a file that exists.
std::string FullFileName(std::string_view path);
bool ForceDirectoriesEx(std::string_view folder);  // with its missing parents; true when it exists afterwards

int64_t GetFileSize64(std::string_view path);  // -1 when it cannot be read
// Null times are left out, or left unchanged. There is no way to set the creation time.
bool GetFileTimes(std::string_view path, FileTime* creation, FileTime* lastAccess, FileTime* lastWrite);
// What a server has told of a file is believed for a second, or up to a minute, unless it is asked like this.
void AskServerAnew(std::string_view fileName);
bool SetFileTimes(std::string_view path, const FileTime* lastAccess, const FileTime* lastWrite);
// Read-only is the owner's write bit, hidden a name that begins with ".", a system file one that is no ordinary
// file. -1 when there is nothing of that name.
int64_t GetFileAttributes(std::string_view path);
bool SetReadOnly(std::string_view path, bool readOnly);
// A file that is read-only, or that belongs to others who don't let the user write to it.
bool IsWriteProtected(std::string_view path);

// The path against the folder: ".." for each step up, "." for the folder itself.
std::string MakeRelativePath(std::string_view path, std::string_view base);

// Name and extension are matched apart, letter case ignored: "*.*" is every name, "*" only those without extension,
// "abc*" asks for at least one character after the c.
bool MatchesFileMask(std::string_view fileName, std::string_view mask);
// "*" and "?" as a folder search takes them: anywhere, and for the whole name. "*.*" is every name here too.
bool MatchesWildcards(std::string_view name, std::string_view mask);

// One entry of a search for a path whose last part may hold "*" and "?".
struct TLongSearchRec {
  uint32_t Time = 0;  // last write, as FileTimeToDosTime gives it
  int64_t Size = 0;
  uint32_t Attr = 0;
  std::string Name;
  uint32_t ExcludeAttr = 0;

  struct Search;
  std::shared_ptr<Search> search;
};

// True while there is an entry; they come in the order of their names, without "." and "..". Hidden, system and folder
// entries are found only when `attributes` has their bit.
bool FindFirstLong(std::string_view path, uint32_t attributes, TLongSearchRec& record);
bool FindNextLong(TLongSearchRec& record);
void FindCloseLong(TLongSearchRec& record);

}  // namespace vexlor
