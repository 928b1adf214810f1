#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// An ordinary file that can be read at any place, on several threads at once. Raises EFOpenError for what cannot be
// opened or is no ordinary file (a pipe would never end).
class FileReader {
 public:
  explicit FileReader(std::string_view path);
  ~FileReader();
  FileReader(const FileReader&) = delete;
  FileReader& operator=(const FileReader&) = delete;

  std::int64_t Size() const { return size_; }
  // Fills the room from that place on; fewer bytes only at the end of the file. Raises EReadError.
  std::size_t Read(char* room, std::size_t size, std::int64_t at) const;

 private:
  std::string path_;
  int number_;
  std::int64_t size_ = 0;  // when it was opened
};

// Some servers that a file manager has opened give a file only from its start to its end. Such an open file is closed,
// and a copy in memory takes its place; -1 when it can't be read.
int ReadableAnywhere(int file);

// The whole content of an ordinary file, with the same errors.
std::string ReadWholeFile(std::string_view path);

}  // namespace vexlor
