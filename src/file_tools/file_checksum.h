#pragma once

#include <QObject>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace vexlor {

// The checksums of one file, each computed by a thread of its own, since some take much longer than others. They stop
// with the object.
class FileChecksums {
 public:
  static constexpr const char* names[] = {"CRC-32", "Adler-32", "MD5",    "MAC3DES", "RIPEMD160",
                                          "SHA1",   "SHA256",   "SHA384", "SHA512"};

  // Gets each result, on the main thread, with its index in `names`; an empty text when it can't be computed.
  using Report = std::function<void(int index, const std::string& result)>;
  FileChecksums(const std::string& fileName, Report report);
  ~FileChecksums();

 private:
  class Worker;
  std::vector<std::unique_ptr<Worker>> workers_;
};

}  // namespace vexlor
