#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "picking/message_block.h"
#include "platform/timer.h"

namespace vexlor {

class RowStore;
class TMDIChildWrapper;

// A document as it was when a run took it up. Its text may be read on any thread.
struct DocumentText {
  TMDIChildWrapper* document = nullptr;
  std::string fileName;
  bool readOnly = false;
  std::shared_ptr<const RowStore> rows;
};

// One of the files that a run goes through.
struct RunFile {
  std::string path;                              // as the system knows it
  std::string charCode;                          // by name, where the project says it
  std::shared_ptr<const DocumentText> document;  // in place of the file
};

// What a file gives: messages, and what remains to be done for it on the main thread.
struct RunResult {
  MessageBlocks messages;
  int hits = 0;
  TMDIChildWrapper* document = nullptr;  // that needs its lock no more
  std::string error;
  std::function<void()> finish;

  bool IsEmpty() const { return messages.empty() && error.empty() && !finish && !document; }
};

// Works through files on all processors, and hands the results to the main thread a few at a time, so that its window
// always answers. Everything but `work` and `feed` runs on the main thread.
class FileRun {
 public:
  using Files = std::vector<RunFile>;

  struct Steps {
    // Lists the files; `add` returns false once the run is to stop.
    std::function<void(const std::function<bool(Files files)>& add)> feed;
    std::function<RunResult(const RunFile& file)> work;
    std::function<void(std::vector<RunResult> results)> deliver;
    std::function<void(bool stopped)> end;  // may delete the run
  };
  // With `inOrder` results come in the order of the files, else as they are ready.
  FileRun(Steps steps, bool inOrder, int maxThreads);
  // Stops, and waits for the files that are being worked on. What has not been delivered is dropped.
  ~FileRun();

  void Stop();
  bool Stopped() const { return stopped_; }
  // It has ended without waiting for a file whose server went silent. Its threads may still use all that it works with,
  // so it is never deleted.
  bool IsStuck() const { return stuck_; }
  // For what `deliver` does: a file that comes up while others are worked on.
  void Add(RunFile file);
  // The file that was begun last, for the status line.
  std::string CurrentFile();

 private:
  bool AddFiles(Files files);
  void WorkOn();
  std::vector<RunResult> TakeResults(int& files);
  void Tick();

  Steps steps_;
  const bool inOrder_;
  std::atomic<bool> stopped_ = false;
  QElapsedTimer sinceStop_;
  bool stuck_ = false;

  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<std::pair<int, RunFile>> files_;  // by their number in the run
  int added_ = 0;
  int open_ = 0;  // files that wait, are worked on or are to be delivered
  bool feeding_ = true;
  std::string currentFile_;
  std::set<int> busy_;                // the numbers of those that are being worked on
  std::map<int, RunResult> results_;  // of those that have any
  std::size_t waiting_ = 0;           // hits in results_

  bool delivering_ = false;

  std::size_t workers_ = 1;
  std::vector<std::thread> threads_;
  Timer timer_;
};

}  // namespace vexlor
