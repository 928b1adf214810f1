/*
 * Writes data into files that belong to one run of the program: names are a new GUID inside one
 * folder, which is chosen at the first request and then kept, and the content goes in one write to
 * a file that must not exist yet.
 */
#include "projects/private_file.h"

#include <fcntl.h>
#include <unistd.h>

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/instances.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

std::string NewPrivateName(std::string_view ending) {
  static const std::string folder = [] {
    if (!InstanceFolder().empty()) return InstanceFolder();
    std::string made = ToUtf8(TempPath()) + "vexlor-XXXXXX";
    return mkdtemp(made.data()) ? made : std::string();
  }();
  if (folder.empty()) throw Exception(FromUnicode(u"一時フォルダを作成できません。"));
  return folder + "/" + NewGuidText() + std::string(ending);
}

void CreatePrivateFile(const std::string& name, std::string_view content) {
  const int file = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  const bool written = file >= 0 && write(file, content.data(), content.size()) == ssize_t(content.size());
  // Kept before close, which may set errno itself.
  const int error = errno;
  if (file >= 0) close(file);
  if (!written) throw Exception(FromUtf8(name + ": " + std::strerror(error)));
}

}  // namespace vexlor
