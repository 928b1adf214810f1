#pragma once

#include <QTimer>
#include <functional>

namespace vexlor {

// Calls OnTimer again and again on the main thread while it is enabled and its interval is not 0.
class Timer {
 public:
  explicit Timer(int interval = 1000, bool enabled = true);

  int Interval() const { return interval_; }
  void SetInterval(int milliseconds);
  bool Enabled() const { return enabled_; }
  void SetEnabled(bool enabled);

  std::function<void()> OnTimer;

 private:
  void Update();  // starts the interval anew

  QTimer timer_;
  int interval_;
  bool enabled_;
};

}  // namespace vexlor
