#pragma once

#include <QDateTime>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

namespace vexlor {

// Appends lines to a log file on a thread of its own, so that whoever logs never waits for the disk. Several
// programs may write to one file, which keeps its code; a new one is in Shift-JIS. A line that cannot be written is
// dropped; the next one tries again.
class TAsyncLogWriterThread {
 public:
  explicit TAsyncLogWriterThread(size_t maxQueue = 10000);
  // Writes what still waits.
  ~TAsyncLogWriterThread();
  TAsyncLogWriterThread(const TAsyncLogWriterThread&) = delete;
  TAsyncLogWriterThread& operator=(const TAsyncLogWriterThread&) = delete;

  // Lines that wait already still go to the file that was set when they came. Empty for none.
  void SetFileName(const std::string& fileName);
  std::string FileName() const;
  void SetLineEnd(const std::string& lineEnd);

  // False when the line was not taken: there is no file, or the queue is full and stays so.
  bool PutLine(const std::string& text, bool noWait = false);
  bool PutTimeLine(const std::string& text, bool noWait = false, const QDateTime& time = QDateTime::currentDateTime());

  // Waits until all lines are written; false when the disk hangs.
  bool Flush();

 private:
  struct Line {
    std::shared_ptr<const std::string> fileName;
    std::string text;
  };

  bool Put(const std::string& text, bool noWait);
  // False when the disk hangs.
  bool WaitUntilAtMost(size_t waiting, std::unique_lock<std::mutex>& lock);
  void Execute();

  const size_t maxQueue_;
  mutable std::mutex mutex_;
  std::condition_variable work_;
  std::condition_variable written_;
  std::deque<Line> queue_;
  std::shared_ptr<const std::string> fileName_;
  std::string lineEnd_ = "\r\n";
  std::uint64_t taken_ = 0;
  bool hanging_ = false;
  bool ending_ = false;
  std::thread thread_;
};

}  // namespace vexlor
