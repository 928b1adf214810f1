#include "platform/read_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/errors.h"
#include "platform/large_text.h"
#include "platform/text.h"

namespace vexlor {

std::string ReadWholeFile(std::string_view path) {
  auto message = [&](QStringView problem) {
    return FromUnicode(u"ファイル 『") + std::string(path) + FromUnicode(problem);
  };
  struct File {
    int number;
    ~File() {
      if (number >= 0) close(number);
    }
  } file{open(ToUtf8(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)};
  struct stat status;
  if (file.number < 0 || fstat(file.number, &status) != 0 || !S_ISREG(status.st_mode))
    throw EFOpenError(message(u"』 は、開けません。"));

  std::string content = ReserveText(status.st_size + 4096);
  content.resize(status.st_size);
  size_t size = 0;
  while (true) {
    if (size == content.size()) content.resize(size + 4096);  // it may have grown, and the end must be seen
    ssize_t count = read(file.number, content.data() + size, content.size() - size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) throw EReadError(message(u"』 を読み込めません。"));
    if (count == 0) break;
    size += count;
  }
  content.resize(size);
  return content;
}

}  // namespace vexlor
