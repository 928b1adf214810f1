#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "foundation/checksums.h"

namespace vexlor {

enum SeekOrigin { soBeginning, soCurrent, soEnd };

// Bytes with a position: a file or memory. Read and Write may move fewer bytes than asked for.
class TStream {
 public:
  TStream() = default;
  virtual ~TStream() = default;
  TStream(const TStream&) = delete;
  TStream& operator=(const TStream&) = delete;

  virtual void SetSize(int64_t size) = 0;
  virtual int64_t Read(void* buffer, int64_t count) = 0;
  virtual int64_t Write(const void* data, int64_t count) = 0;
  virtual int64_t Seek(int64_t offset, SeekOrigin origin) = 0;

  int64_t Position() { return Seek(0, soCurrent); }
  int64_t Size();

  // These move all bytes or raise EReadError or EWriteError.
  void ReadBuffer(void* buffer, int64_t count);
  void WriteBuffer(std::string_view bytes);
  // Everything from the position on.
  std::string ReadRest();
};

// An open file by its descriptor, which its owner closes. -1 stands for none: nothing can be read or written.
class THandleStream : public TStream {
 public:
  explicit THandleStream(int handle) : handle_(handle) {}
  int Handle() const { return handle_; }

  void SetSize(int64_t size) override;
  int64_t Read(void* buffer, int64_t count) override;
  int64_t Write(const void* data, int64_t count) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  // Writes what still waits in a buffer, if there is one; how many bytes of it reached the file.
  virtual int64_t FlushBuffer() { return 0; }

 protected:
  int handle_;
  bool failed_ = false;  // some bytes never reached the file
};

// Reads a file in blocks, and collects what WriteBuffered is given. A plain Write goes straight to the file.
class TBufferedHandleStream : public THandleStream {
 public:
  TBufferedHandleStream(int handle, int bufferSize) : THandleStream(handle), buffer_(bufferSize, '\0') {}
  ~TBufferedHandleStream() override;

  void SetSize(int64_t size) override;
  int64_t Read(void* buffer, int64_t count) override;
  int64_t Write(const void* data, int64_t count) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  // The bytes accepted, less than count only when the file takes no more.
  int64_t WriteBuffered(const void* data, int64_t count);
  int64_t FlushBuffer() override;

 private:
  std::string buffer_;
  int64_t offset_ = 0;  // reading: the next byte to hand out; writing: the bytes that wait
  int64_t fill_ = 0;    // reading: the bytes in the buffer
  bool writing_ = false;
};

// What both kinds of file stream add to their handle: they know their name, close the file themselves, may
// delete it at the end, and can keep the digest of every byte that passes.
template <class Base>
class FileStreamOf : public Base {
 public:
  template <class... BufferSize>
  FileStreamOf(int handle, std::string fileName, BufferSize... bufferSize)
      : Base(handle, bufferSize...), FileName(std::move(fileName)) {}
  ~FileStreamOf() override;

  int64_t Read(void* buffer, int64_t count) override;
  int64_t Write(const void* data, int64_t count) override;
  // Puts everything on the disk and finalizes the digest; false when the disk did not take it. A second call
  // does nothing.
  virtual bool Close();

  const std::string FileName;
  bool DeleteOnDestroy = false;
  bool KeepMD5 = false;  // set before the first byte
  MD5 Digest;

 private:
  bool closed_ = false;
};

class TFileStreamEx : public FileStreamOf<THandleStream> {
 public:
  using FileStreamOf::FileStreamOf;
};

class TBufferedFileStreamEx : public FileStreamOf<TBufferedHandleStream> {
 public:
  using FileStreamOf::FileStreamOf;
};

// Memory that grows as it is written to.
class TVectorStream : public TStream {
 public:
  void SetSize(int64_t size) override;
  int64_t Read(void* buffer, int64_t count) override;
  int64_t Write(const void* data, int64_t count) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;

  virtual std::string& GetMemory() { return memory_; }
  virtual void Reserve(int64_t size);
  virtual void Clear();
  virtual void LoadFromStream(TStream& source);
  virtual void LoadFromFile(std::string_view name);
  virtual void SaveToStream(TStream& target);
  virtual void SaveToFile(std::string_view name);

 private:
  std::string memory_;
  int64_t position_ = 0;
};

// How a file is opened: the access, and what others may do meanwhile. Only our own instances keep to the latter,
// and only among writers; whoever reads is never shut out.
enum FileOpenMode {
  fmOpenRead = 0,
  fmOpenWrite = 1,
  fmOpenReadWrite = 2,
  fmShareExclusive = 0x10,
  fmShareDenyWrite = 0x20,
  fmShareDenyRead = 0x30,
  fmShareDenyNone = 0x40,
  fmCreate = 0xFFFF  // -1 means the same
};

// A file that cannot be opened or created, or is no ordinary file, raises EFOpenError or EFCreateError; without
// `raise` the result is -1 or null.
int OpenOrCreateFile(std::string_view name, int mode, bool raise);
std::unique_ptr<TFileStreamEx> OpenFileStreamEx(std::string_view name, int mode, bool raise);
std::unique_ptr<TBufferedFileStreamEx> OpenBufferedFileStreamEx(std::string_view name, int mode, int bufferSize,
                                                                bool raise);
std::unique_ptr<TVectorStream> LoadFileToVectorStream(std::string_view name, int mode, bool raise);

}  // namespace vexlor
