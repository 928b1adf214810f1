#include "platform/timer.h"

#include "platform/errors.h"

namespace vexlor {

Timer::Timer(int interval, bool enabled) : interval_(interval), enabled_(enabled) {
  QObject::connect(&timer_, &QTimer::timeout, &timer_, [this] {
    // A copy, because the call may replace it or end the timer's owner.
    if (auto call = OnTimer) Guard(call);
  });
  Update();
}

void Timer::SetInterval(int milliseconds) {
  interval_ = milliseconds;
  Update();
}

void Timer::SetEnabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  Update();
}

void Timer::Update() {
  if (enabled_ && interval_ > 0)
    timer_.start(interval_);
  else
    timer_.stop();
}

}  // namespace vexlor
