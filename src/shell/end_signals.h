#pragma once

#include <QSocketNotifier>
#include <functional>

namespace vexlor {

// Hears that the program is to end: a signal from the system or another program, the end of the desktop session, or
// that of the display.
class EndSignals {
 public:
  // `close` is called from the event loop. Returns whether the program ends; a session may stay open for one that
  // doesn't. `keep` is for when nobody may be there to answer: before a session ends, and when the display is gone.
  EndSignals(std::function<bool()> close, std::function<void()> keep);
  ~EndSignals();

 private:
  QSocketNotifier notifier_;
};

}  // namespace vexlor
