#pragma once

#include <QObject>
#include <functional>

namespace vexlor {

struct InputMessage;

// Shows plug-ins what comes to any window of the program, and when there is nothing left to do. It exists only for
// those that want it.
class MessageWatch : public QObject {
 public:
  MessageWatch();

  // True keeps the message from the program.
  std::function<bool(InputMessage& message)> OnMessage;
  // False asks for the next call at once.
  std::function<bool()> OnIdle;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
};

}  // namespace vexlor
