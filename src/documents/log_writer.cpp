#include "documents/log_writer.h"

#include <fcntl.h>
#include <unistd.h>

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
  queue_.push_back({fileName_, ToStored(text) + lineEnd_});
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
    }
    // One write for a line, so that lines of several programs never mix.
    if (file < 0 || write(file, line.text.data(), line.text.size()) < 0) closeFile();
    lock.lock();
    queue_.pop_front();
    ++taken_;
    hanging_ = false;
    written_.notify_all();
  }
}

}  // namespace vexlor
