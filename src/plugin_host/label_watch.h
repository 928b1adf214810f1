#pragma once

#include <pthread.h>

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace vexlor {

// Ends labels that go on for ever. They run while the editor draws, when nobody could do it.
class LabelWatch {
 public:
  LabelWatch();
  ~LabelWatch();
  LabelWatch(const LabelWatch&) = delete;

  // Around each run, on the main thread; runs may stand inside one another. Whoever sets `stop` ends them.
  void Begin(bool& stop) {
    if (depth_++ > 0) return;
    stop_ = &stop;
    ++run_;
    if (!watching_) Wake();
  }
  // True when the run, the innermost one, has been ended.
  bool End() {
    const bool ended = ended_.exchange(false);
    if (--depth_ == 0) ++run_;
    return ended;
  }

 private:
  void Wake();
  void Watch();

  int depth_ = 0;
  bool* stop_ = nullptr;
  std::atomic<uint32_t> run_ = 0;  // odd while a label runs
  std::atomic<bool> watching_ = false;
  std::atomic<bool> ended_ = false;

  clockid_t clock_;  // the time that the main thread has worked
  std::mutex mutex_;
  std::condition_variable changed_;
  bool closing_ = false;
  std::thread thread_;
};

}  // namespace vexlor
