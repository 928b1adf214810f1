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

// The whole content of such a file, with the same errors.
std::string ReadWholeFile(std::string_view path);

}  // namespace vexlor
