#pragma once

#include <QString>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Replaces the content of a file so that the file always holds the old text or the new one, whole. The new text
// is written beside it and takes its place only when all of it is on the disk. Links are followed; mode, owner,
// extended attributes and other names stay. A writer that ends without Commit leaves the file as it was. By hand, since
// QSaveFile loses owner, attributes and hard links, and gives up in a folder that takes no new file.
class SafeFile {
 public:
  // Throws EFCreateError when the file cannot be written.
  explicit SafeFile(std::string_view fileName);
  ~SafeFile();
  SafeFile(const SafeFile&) = delete;
  SafeFile& operator=(const SafeFile&) = delete;

  // These throw EWriteError; the file then still holds its old text.
  void Write(std::string_view bytes);
  // Takes the content of that file, and its attributes and times too.
  void CopyFrom(std::string_view fileName);
  // Waits until everything written is on the disk.
  void Finish();
  void Commit();

  // Don't wait for the disk: whoever sets it does so later.
  bool Lazy = false;

  // The last-write time that the file has after Commit, in units of 100 ns since 1601.
  std::int64_t WriteTime() const { return writeTime_; }

 private:
  void CreateApart();
  bool TakeOverAttributes(const std::string& from);
  void NoteWriteTime(int file);
  void ReplaceInPlace();
  void Discard();
  [[noreturn]] void Fail(int error, const QString& more = {}) const;

  std::string name_;
  // As the system knows them: the file behind all links, and the one that is being written.
  std::string target_;
  std::string written_;
  std::string copied_;
  int file_ = -1;
  bool exists_ = false;
  // The folder takes no new file, the owner would change, or the file has other names: the content is exchanged inside
  // the old file.
  bool inPlace_ = false;
  bool finished_ = false;
  std::int64_t writeTime_ = 0;
};

// The same for a text that is at hand.
void WriteFileSafely(std::string_view fileName, std::string_view content);

// A file with other names, or of another owner, or in a folder that takes no new file, holds half of the old and half
// of the new text when the writer is killed at the wrong moment. These are the files that hold the two; none for a file
// that is whole.
std::vector<std::string> TextsOfKilledWriter(std::string_view fileName);

// For a file whose name the program has made itself, beside one that may have come from anywhere: a link in its place
// leads to a file that nobody has named. It goes, and the file takes its place.
void RemoveLink(std::string_view fileName);

}  // namespace vexlor
