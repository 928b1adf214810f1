#pragma once

#include <QSocketNotifier>
#include <functional>

namespace vexlor {

// Hears that the program is to end: a signal from the system or another program, or the end of the desktop session.
class EndSignals {
 public:
  // Called from the event loop. Returns whether the program ends; a session may stay open for one that doesn't.
  explicit EndSignals(std::function<bool()> close);
  ~EndSignals();

 private:
  QSocketNotifier notifier_;
};

}  // namespace vexlor
