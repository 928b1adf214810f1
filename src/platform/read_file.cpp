#include "platform/read_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string Message(std::string_view path, QStringView problem) {
  return FromUnicode(u"ファイル 『") + std::string(path) + FromUnicode(problem);
}

}  // namespace

FileReader::FileReader(std::string_view path) : path_(path), number_(-1) {
  number_ = OpenAnswering(path, O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  struct stat status;
  if (number_ >= 0 && fstat(number_, &status) == 0 && S_ISREG(status.st_mode)) {
    size_ = status.st_size;
    number_ = ReadableAnywhere(number_);
    if (number_ >= 0) return;
  }
  if (number_ >= 0) close(number_);
  throw EFOpenError(Message(path, u"』 は、開けません。"));
}

FileReader::~FileReader() {
  close(number_);
}

std::size_t FileReader::Read(char* room, std::size_t size, std::int64_t at) const {
  std::size_t done = 0;
  while (done < size) {
    ssize_t count = pread(number_, room + done, size - done, at + done);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) throw EReadError(Message(path_, u"』 を読み込めません。"));
    if (count == 0) break;
    done += count;
  }
  return done;
}

int ReadableAnywhere(int file) {
  if (lseek(file, 0, SEEK_CUR) >= 0 || errno != ESPIPE) return file;
  struct stat status = {};
  fstat(file, &status);
  const int copy = memfd_create("copy", MFD_CLOEXEC);
  char block[1 << 16];
  ssize_t count;
  while ((count = read(file, block, sizeof block)) > 0 || (count < 0 && errno == EINTR))
    if (count > 0 && write(copy, block, count) != count) break;
  close(file);
  // Where the connection breaks the file seems to end.
  const bool whole = count == 0 && lseek(copy, 0, SEEK_CUR) >= status.st_size;
  if (whole && lseek(copy, 0, SEEK_SET) == 0) return copy;
  if (copy >= 0) close(copy);
  return -1;
}

std::string ReadWholeFile(std::string_view path) {
  const FileReader file(path);
  std::string content;
  content.resize(file.Size());
  std::size_t size = file.Read(content.data(), content.size(), 0);
  // It may have grown. Some of the system's own files never end, though they count as ordinary and empty ones.
  constexpr std::size_t mostOfEmpty = 64 << 20;
  while (size == content.size()) {
    if (file.Size() == 0 && size > mostOfEmpty) throw EReadError(Message(path, u"』 を読み込めません。"));
    content.resize(size + 4096);
    size += file.Read(content.data() + size, content.size() - size, size);
  }
  content.resize(size);
  return content;
}

}  // namespace vexlor
