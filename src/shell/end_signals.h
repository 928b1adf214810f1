#pragma once

#include <QSocketNotifier>
#include <functional>

namespace vexlor {

// Hears that the program is to end: a signal from the system or another program, the end of the desktop session, that
// of the display, or a crash.
class EndSignals {
 public:
  // `close` is called from the event loop. Returns whether the program ends; a session may stay open for one that
  // doesn't. The others are for when nobody may be there to answer: `keep` what belongs to the project, and `leave` the
  // texts from that number on, which it counts. After a crash only that is called, in a copy of the process, and again
  // for those behind one that crashes it.
  EndSignals(std::function<bool()> close, std::function<void()> keep, std::function<void(int& next)> leave);
  ~EndSignals();

 private:
  QSocketNotifier notifier_;
};

}  // namespace vexlor
