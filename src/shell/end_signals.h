#pragma once

#include <QSocketNotifier>
#include <functional>

namespace vexlor {

// Hears that the program is to end: a signal from the system or another program, the end of the desktop session, that
// of the display, or a crash.
class EndSignals {
 public:
  // `close` is called from the event loop and returns whether the program ends. If it doesn't, the desktop session may
  // stay open. The others serve when nobody may be there to answer questions: `keep` writes down what belongs to the
  // project, `leave` the unsaved texts from number `next` on, which it counts up. After a crash only `leave` is called,
  // in a copy of the process. If a text crashes that copy too, another one goes on behind this text.
  EndSignals(std::function<bool()> close, std::function<void()> keep, std::function<void(int& next)> leave);
  ~EndSignals();

 private:
  QSocketNotifier notifier_;
};

}  // namespace vexlor
