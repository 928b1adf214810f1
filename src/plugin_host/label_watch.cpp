/*
 * Stops a label that has used more than a second of the main thread's processor time. Begin and
 * End count run_ up, so Watch knows a new run by its number and a pause by an even one. Its thread
 * starts with the first label and sleeps while none runs.
 */
#include "plugin_host/label_watch.h"

#include <ctime>

namespace vexlor {

namespace {

constexpr double kLongestRun = 1;  // seconds
constexpr std::chrono::milliseconds kLook(250);

double TimeOf(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

}  // namespace

// Takes the clock of the calling thread, so the object must be made on the thread that runs the
// labels.
LabelWatch::LabelWatch() {
  pthread_getcpuclockid(pthread_self(), &clock_);
}

LabelWatch::~LabelWatch() {
  {
    const std::lock_guard lock(mutex_);
    closing_ = true;
  }
  changed_.notify_one();
  if (thread_.joinable()) thread_.join();
}

void LabelWatch::Wake() {
  {
    const std::lock_guard lock(mutex_);
    watching_ = true;
  }
  if (!thread_.joinable()) thread_ = std::thread([this] { Watch(); });
  changed_.notify_one();
}

// Looks only as long as there are labels that run.
void LabelWatch::Watch() {
  std::unique_lock lock(mutex_);
  uint32_t seen = run_;
  double since = TimeOf(clock_);
  while (!closing_) {
    changed_.wait_for(lock, kLook, [&] { return closing_; });
    const uint32_t run = run_;
    if (run != seen) {
      seen = run;
      since = TimeOf(clock_);
    } else if (run % 2 == 0) {
      watching_ = false;
      // One that has begun at this moment may have taken us for awake.
      if (run_ != run) watching_ = true;
      changed_.wait(lock, [&] { return closing_ || watching_; });
    } else if (TimeOf(clock_) - since > kLongestRun) {
      ended_ = true;
      std::atomic_ref(*stop_).store(true);
      // Gives the label another second before the flag is set again.
      since = TimeOf(clock_);
    }
  }
}

}  // namespace vexlor
