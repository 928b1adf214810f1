#include "documents/log_writer.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "foundation/character_codes.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// How long a disk may take for one line before it counts as hanging.
constexpr auto kPatience = std::chrono::milliseconds(500);

std::string TimeStamp(const QDateTime& time) {
  const QDate date = time.date();
  const QTime clock = time.time();
  return QString::asprintf("%d/%02d/%02d %02d:%02d:%02d.%03d ", date.year(), date.month(), date.day(), clock.hour(),
                           clock.minute(), clock.second(), clock.msec())
      .toStdString();
}

// The code of the log that is open. What has been looked through isn't read again.
class LogCode {
 public:
  void Find(int file, const std::string& name) {
    struct stat now;
    if (fstat(file, &now) != 0) return;
    if (now.st_dev != device_ || now.st_ino != number_ || now.st_size < size_) *this = LogCode();
    device_ = now.st_dev;
    number_ = now.st_ino;
    size_ = now.st_size;
    if (code_ || read_ >= size_) return;
    try {
      code_ = JConvert::CodeOf(JConvert::DetectTextCodes(JConvert::ReadTellingPart(FileReader(name), read_)));
    } catch (const Exception&) {
      return;  // it may be written but not read
    }
    if (code_ == JConvert::JCI_ASCII) code_ = JConvert::JCI_BINARY;
  }

  std::string ToFile(const std::string& text) {
    using namespace JConvert;
    if (code_ == JCI_BINARY || code_ == JCI_SJIS || code_ == JCI_SJIS_EUC) {
      std::string bytes = ToStored(text);
      if (std::ranges::any_of(bytes, [](unsigned char byte) { return byte >= 0x80; })) code_ = JCI_SJIS;
      return bytes;
    }
    bool lost = false;
    std::string bytes = AdjustKanjiCodesText(text, code_, innerCodes, &lost);
    return lost ? AdjustKanjiCodesText(ToStored(text), code_, innerCodes) : bytes;
  }

 private:
  dev_t device_ = 0;
  ino_t number_ = 0;
  off_t size_ = 0;
  std::int64_t read_ = 0;
  std::uint8_t code_ = JConvert::JCI_BINARY;  // that while all is ASCII
};

}  // namespace

TAsyncLogWriterThread::TAsyncLogWriterThread(size_t maxQueue) : maxQueue_(maxQueue), thread_([this] { Execute(); }) {}

TAsyncLogWriterThread::~TAsyncLogWriterThread() {
  {
    std::lock_guard lock(mutex_);
    ending_ = true;
  }
  work_.notify_one();
  thread_.join();
}

void TAsyncLogWriterThread::SetFileName(const std::string& fileName) {
  std::lock_guard lock(mutex_);
  fileName_ = fileName.empty() ? nullptr : std::make_shared<const std::string>(fileName);
}

std::string TAsyncLogWriterThread::FileName() const {
  std::lock_guard lock(mutex_);
  return fileName_ ? *fileName_ : "";
}

void TAsyncLogWriterThread::SetLineEnd(const std::string& lineEnd) {
  std::lock_guard lock(mutex_);
  lineEnd_ = lineEnd;
}

bool TAsyncLogWriterThread::PutLine(const std::string& text, bool noWait) {
  return Put(text, noWait);
}

bool TAsyncLogWriterThread::PutTimeLine(const std::string& text, bool noWait, const QDateTime& time) {
  return Put(TimeStamp(time) + text, noWait);
}

bool TAsyncLogWriterThread::Put(const std::string& text, bool noWait) {
  std::unique_lock lock(mutex_);
  if (!fileName_ || (queue_.size() >= maxQueue_ && (noWait || !WaitUntilAtMost(maxQueue_ - 1, lock)))) return false;
  queue_.push_back({fileName_, text + lineEnd_});
  work_.notify_one();
  return true;
}

bool TAsyncLogWriterThread::Flush() {
  std::unique_lock lock(mutex_);
  return WaitUntilAtMost(0, lock);
}

bool TAsyncLogWriterThread::WaitUntilAtMost(size_t waiting, std::unique_lock<std::mutex>& lock) {
  while (queue_.size() > waiting) {
    // One caller has waited for nothing; the others need not.
    if (hanging_) return false;
    const std::uint64_t before = taken_;
    hanging_ = !written_.wait_for(lock, kPatience, [&] { return taken_ != before; });
  }
  return true;
}

void TAsyncLogWriterThread::Execute() {
  std::unique_lock lock(mutex_);
  std::shared_ptr<const std::string> openName;
  int file = -1;
  LogCode code;
  auto closeFile = [&] {
    if (file >= 0) close(file);
    file = -1;
    openName.reset();
  };
  for (;;) {
    if (queue_.empty()) {
      // Between the lines others may move or delete the file.
      closeFile();
      if (ending_) return;
      work_.wait(lock, [this] { return ending_ || !queue_.empty(); });
      continue;
    }
    // It stays in the queue until it is written, so that Flush can wait for it.
    const Line& line = queue_.front();
    lock.unlock();
    if (openName != line.fileName) {
      closeFile();
      file = open(ToUtf8(*line.fileName).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_NONBLOCK | O_CLOEXEC, 0666);
      openName = line.fileName;
      if (file >= 0) code.Find(file, *line.fileName);
    }
    // One write for a line, so that lines of several programs never mix.
    const std::string bytes = code.ToFile(line.text);
    if (file < 0 || write(file, bytes.data(), bytes.size()) < 0) closeFile();
    lock.lock();
    queue_.pop_front();
    ++taken_;
    hanging_ = false;
    written_.notify_all();
  }
}

}  // namespace vexlor
