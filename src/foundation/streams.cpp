#include "foundation/streams.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

int64_t TStream::Size() {
  int64_t position = Position();
  int64_t size = Seek(0, soEnd);
  Seek(position, soBeginning);
  return size;
}

void TStream::ReadBuffer(void* buffer, int64_t count) {
  for (int64_t done = 0; done < count;) {
    int64_t read = Read(static_cast<char*>(buffer) + done, count - done);
    if (read <= 0) throw EReadError(FromUnicode(u"ストリーム読み込みエラー"));
    done += read;
  }
}

void TStream::WriteBuffer(std::string_view bytes) {
  while (!bytes.empty()) {
    int64_t written = Write(bytes.data(), bytes.size());
    if (written <= 0) throw EWriteError(FromUnicode(u"ストリーム書き込みエラー"));
    bytes.remove_prefix(written);
  }
}

std::string TStream::ReadRest() {
  std::string rest(std::max<int64_t>(Size() - Position(), 0), '\0');
  rest.resize(std::max<int64_t>(Read(rest.data(), rest.size()), 0));
  return rest;
}

void THandleStream::SetSize(int64_t size) {
  if (ftruncate(handle_, size) != 0) throw EWriteError(FromUnicode(u"ストリーム書き込みエラー"));
  lseek(handle_, size, SEEK_SET);
}

int64_t THandleStream::Read(void* buffer, int64_t count) {
  int64_t done = 0;
  while (done < count) {
    ssize_t read = ::read(handle_, static_cast<char*>(buffer) + done, count - done);
    if (read < 0 && errno == EINTR) continue;
    if (read < 0 && !done) return -1;
    if (read <= 0) break;
    done += read;
  }
  return done;
}

int64_t THandleStream::Write(const void* data, int64_t count) {
  int64_t done = 0;
  while (done < count) {
    ssize_t written = ::write(handle_, static_cast<const char*>(data) + done, count - done);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) {
      failed_ = true;
      return done ? done : -1;
    }
    done += written;
  }
  return done;
}

int64_t THandleStream::Seek(int64_t offset, SeekOrigin origin) {
  return lseek(handle_, offset, origin == soBeginning ? SEEK_SET : origin == soCurrent ? SEEK_CUR : SEEK_END);
}

TBufferedHandleStream::~TBufferedHandleStream() {
  TBufferedHandleStream::FlushBuffer();
}

void TBufferedHandleStream::SetSize(int64_t size) {
  FlushBuffer();
  THandleStream::SetSize(size);
}

int64_t TBufferedHandleStream::Read(void* buffer, int64_t count) {
  if (writing_) FlushBuffer();
  int64_t done = 0;
  while (done < count) {
    if (offset_ == fill_) {
      offset_ = 0;
      fill_ = std::max<int64_t>(THandleStream::Read(buffer_.data(), buffer_.size()), 0);
      if (!fill_) break;
    }
    int64_t part = std::min(count - done, fill_ - offset_);
    std::memcpy(static_cast<char*>(buffer) + done, buffer_.data() + offset_, part);
    offset_ += part;
    done += part;
  }
  return done;
}

int64_t TBufferedHandleStream::Write(const void* data, int64_t count) {
  // Else the bytes would land behind the block that was read ahead.
  FlushBuffer();
  return THandleStream::Write(data, count);
}

int64_t TBufferedHandleStream::Seek(int64_t offset, SeekOrigin origin) {
  if (origin == soCurrent) {
    if (writing_ && !offset) return THandleStream::Seek(0, soCurrent) + offset_;
    if (!writing_ && offset_ + offset >= 0 && offset_ + offset <= fill_) {
      offset_ += offset;
      return THandleStream::Seek(0, soCurrent) - (fill_ - offset_);
    }
  }
  FlushBuffer();
  return THandleStream::Seek(offset, origin);
}

int64_t TBufferedHandleStream::WriteBuffered(const void* data, int64_t count) {
  if (!writing_) FlushBuffer();
  writing_ = true;
  for (int64_t done = 0; done < count;) {
    int64_t part = std::min<int64_t>(count - done, buffer_.size() - offset_);
    std::memcpy(buffer_.data() + offset_, static_cast<const char*>(data) + done, part);
    offset_ += part;
    done += part;
    if (offset_ < static_cast<int64_t>(buffer_.size())) continue;
    int64_t waiting = offset_;
    if (int64_t missing = waiting - FlushBuffer()) return std::max<int64_t>(done - missing, 0);
    writing_ = true;
  }
  return count;
}

int64_t TBufferedHandleStream::FlushBuffer() {
  int64_t written = 0;
  if (writing_)
    written = std::max<int64_t>(THandleStream::Write(buffer_.data(), offset_), 0);
  else if (offset_ < fill_)
    THandleStream::Seek(offset_ - fill_, soCurrent);
  offset_ = fill_ = 0;
  writing_ = false;
  return written;
}

template <class Base>
FileStreamOf<Base>::~FileStreamOf() {
  FileStreamOf::Close();
  if (DeleteOnDestroy) unlink(ToUtf8(FileName).c_str());
}

template <class Base>
int64_t FileStreamOf<Base>::Read(void* buffer, int64_t count) {
  int64_t read = Base::Read(buffer, count);
  if (KeepMD5 && read > 0) Digest.update({static_cast<char*>(buffer), static_cast<size_t>(read)});
  return read;
}

template <class Base>
int64_t FileStreamOf<Base>::Write(const void* data, int64_t count) {
  int64_t written = Base::Write(data, count);
  if (KeepMD5 && written > 0) Digest.update({static_cast<const char*>(data), static_cast<size_t>(written)});
  return written;
}

template <class Base>
bool FileStreamOf<Base>::Close() {
  if (closed_) return true;
  closed_ = true;
  if (this->handle_ < 0) return false;
  this->FlushBuffer();
  bool readOnly = (fcntl(this->handle_, F_GETFL) & O_ACCMODE) == O_RDONLY;
  bool written = !this->failed_ && (readOnly || fsync(this->handle_) == 0);
  written = close(this->handle_) == 0 && written;
  this->handle_ = -1;
  if (KeepMD5) Digest.finalize();
  return written;
}

template class FileStreamOf<THandleStream>;
template class FileStreamOf<TBufferedHandleStream>;

void TVectorStream::SetSize(int64_t size) {
  memory_.resize(size);
  position_ = std::min(position_, size);
}

int64_t TVectorStream::Read(void* buffer, int64_t count) {
  count = std::min<int64_t>(count, memory_.size() - position_);
  if (count < 1) return 0;
  std::memcpy(buffer, memory_.data() + position_, count);
  position_ += count;
  return count;
}

int64_t TVectorStream::Write(const void* data, int64_t count) {
  if (count <= 0) return 0;
  if (position_ > static_cast<int64_t>(memory_.size())) memory_.resize(position_);
  memory_.replace(position_, std::min<int64_t>(count, memory_.size() - position_), static_cast<const char*>(data),
                  count);
  position_ += count;
  return count;
}

int64_t TVectorStream::Seek(int64_t offset, SeekOrigin origin) {
  int64_t from = origin == soBeginning ? 0 : origin == soCurrent ? position_ : memory_.size();
  return position_ = std::max<int64_t>(from + offset, 0);
}

void TVectorStream::Reserve(int64_t size) {
  memory_.reserve(size);
}

void TVectorStream::Clear() {
  std::string().swap(memory_);
  position_ = 0;
}

void TVectorStream::LoadFromStream(TStream& source) {
  source.Seek(0, soBeginning);
  SetSize(source.Size());
  source.ReadBuffer(GetMemory().data(), Size());
}

void TVectorStream::LoadFromFile(std::string_view name) {
  LoadFromStream(*OpenFileStreamEx(name, fmOpenRead, true));
}

void TVectorStream::SaveToStream(TStream& target) {
  target.WriteBuffer(GetMemory());
}

void TVectorStream::SaveToFile(std::string_view name) {
  SaveToStream(*OpenFileStreamEx(name, fmCreate, true));
}

int OpenOrCreateFile(std::string_view name, int mode, bool raise) {
  bool create = (mode & 0xFFFF) == fmCreate;
  int access = create || (mode & 3) == fmOpenReadWrite ? O_RDWR : (mode & 3) == fmOpenWrite ? O_WRONLY : O_RDONLY;
  // A pipe without a partner must not hold us up.
  const int flags = access | (create ? O_CREAT : 0) | O_CLOEXEC | O_NONBLOCK;
  int handle = FileAnswers(name) ? open(ToUtf8(name).c_str(), flags, 0666) : -1;
  struct stat status;
  bool usable = handle >= 0 && fstat(handle, &status) == 0 && S_ISREG(status.st_mode);
  if (usable && access != O_RDONLY && (mode & 0x70) != fmShareDenyNone)
    usable = flock(handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
  if (usable && create) usable = ftruncate(handle, 0) == 0;
  if (usable && access == O_RDONLY) usable = (handle = ReadableAnywhere(handle)) >= 0;
  if (usable) return handle;

  if (handle >= 0) close(handle);
  if (raise && create)
    throw EFCreateError(FromUnicode(u"ファイル 『") + std::string(name) + FromUnicode(u"』 を作成できません。"));
  if (raise) throw EFOpenError(FromUnicode(u"ファイル 『") + std::string(name) + FromUnicode(u"』 は、開けません。"));
  return -1;
}

std::unique_ptr<TFileStreamEx> OpenFileStreamEx(std::string_view name, int mode, bool raise) {
  int handle = OpenOrCreateFile(name, mode, raise);
  return handle < 0 ? nullptr : std::make_unique<TFileStreamEx>(handle, std::string(name));
}

std::unique_ptr<TBufferedFileStreamEx> OpenBufferedFileStreamEx(std::string_view name, int mode, int bufferSize,
                                                                bool raise) {
  int handle = OpenOrCreateFile(name, mode, raise);
  return handle < 0 ? nullptr : std::make_unique<TBufferedFileStreamEx>(handle, std::string(name), bufferSize);
}

std::unique_ptr<TVectorStream> LoadFileToVectorStream(std::string_view name, int mode, bool raise) {
  auto file = OpenFileStreamEx(name, mode, raise);
  if (!file) return nullptr;
  auto memory = std::make_unique<TVectorStream>();
  memory->GetMemory() = file->ReadRest();
  return memory;
}

}  // namespace vexlor
