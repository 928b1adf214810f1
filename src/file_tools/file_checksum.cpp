/*
 * Computes several checksums of a file side by side. FileChecksums starts a Worker for each name;
 * the worker reads the file in blocks, feeds them to its algorithm and hands the hexadecimal
 * result to the report through Synchronize. A failure gives an empty text, whereas a worker that
 * has been told to terminate reports nothing.
 */
#include "file_tools/file_checksum.h"

#include <openssl/evp.h>

#include <array>

#include "foundation/checksums.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/threads.h"

namespace vexlor {

namespace {

using TakeBlock = std::function<void(std::string_view block)>;

std::string Hexadecimal(std::string_view bytes) {
  return QByteArray::fromRawData(bytes.data(), bytes.size()).toHex().toStdString();
}

// Pads to eight digits: 0x1a2b becomes 00001a2b.
std::string Hexadecimal(uint32_t number) {
  return QByteArray::number(number, 16).rightJustified(8, '0').toStdString();
}

}  // namespace

class FileChecksums::Worker : public WorkerThread {
 public:
  Worker(const std::string& fileName, const char* name, std::function<void(const std::string& result)> report)
      : fileName_(fileName), name_(name), report_(std::move(report)) {}
  // The thread has to stop here and not in the base class: Execute uses the members below, which
  // are gone once this destructor has ended.
  ~Worker() override { Stop(); }

 protected:
  void Execute() override {
    std::string result;
    try {
      result = Compute();
    } catch (const Exception&) {  // the file can't be read
    }
    if (!Terminated()) Synchronize([&] { report_(result); });
  }

 private:
  std::string Compute() const {
    if (name_ == "CRC-32") {
      uint32_t crc = 0;
      return Read([&](std::string_view block) { crc = Crc32Update(crc, block); }) ? Hexadecimal(crc) : "";
    }
    if (name_ == "Adler-32") {
      // Adler-32 starts at 1, so an empty file gives 00000001.
      uint32_t adler = 1;
      return Read([&](std::string_view block) { adler = Adler32Update(adler, block); }) ? Hexadecimal(adler) : "";
    }
    // A MAC needs a key, and there is none.
    const EVP_MD* method = EVP_get_digestbyname(name_.c_str());
    if (!method) return {};
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    if (!EVP_DigestInit_ex(digest.get(), method, nullptr)) return {};
    if (!Read([&](std::string_view block) { EVP_DigestUpdate(digest.get(), block.data(), block.size()); })) return {};
    std::array<unsigned char, EVP_MAX_MD_SIZE> bytes;
    unsigned size = 0;
    if (!EVP_DigestFinal_ex(digest.get(), bytes.data(), &size)) return {};
    return Hexadecimal(std::string_view(reinterpret_cast<const char*>(bytes.data()), size));
  }

  // False when the work is to end.
  bool Read(const TakeBlock& take) const {
    const FileReader file(fileName_);
    std::string block(1 << 16, 0);
    // Asks before each block of 64 KiB whether to go on, so that a large file doesn't have to be
    // read to its end first. Only a read of 0 bytes counts as complete.
    for (int64_t at = 0; !Terminated();) {
      const size_t count = file.Read(block.data(), block.size(), at);
      if (count == 0) return true;
      take(std::string_view(block).substr(0, count));
      at += count;
    }
    return false;
  }

  const std::string fileName_, name_;
  const std::function<void(const std::string& result)> report_;
};

FileChecksums::FileChecksums(const std::string& fileName, Report report) {
  int index = 0;
  for (const char* name : names) {
    // The lambda copies report and index, since the constructor may have returned by the time a
    // worker calls it.
    workers_.push_back(std::make_unique<Worker>(fileName, name,
                                                [report, index](const std::string& result) { report(index, result); }));
    workers_.back()->Resume();
    ++index;
  }
}

FileChecksums::~FileChecksums() {
  // Without this, the later workers would read on until their own destructors ran, one after
  // another.
  for (const auto& worker : workers_) worker->Terminate();  // all at once
}

}  // namespace vexlor
