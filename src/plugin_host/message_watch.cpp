#include "plugin_host/message_watch.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

#include "platform/errors.h"
#include "platform/input_message.h"

namespace vexlor {

namespace {

// Where the window will send the event.
QWidget* Receiver(const QObject* window, const QEvent& event) {
  for (QWidget* top : QApplication::topLevelWidgets()) {
    if (top->windowHandle() != window) continue;
    QWidget* const inside = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease ? top->focusWidget()
                            : event.isSinglePointEvent()
                                ? top->childAt(static_cast<const QSinglePointEvent&>(event).position().toPoint())
                                : nullptr;
    return inside ? inside : top;
  }
  return nullptr;
}

}  // namespace

MessageWatch::MessageWatch() {
  qApp->installEventFilter(this);
  QAbstractEventDispatcher* const dispatcher = QAbstractEventDispatcher::instance();
  connect(dispatcher, &QAbstractEventDispatcher::aboutToBlock, this, [this, dispatcher] {
    Guard([&] {
      if (OnIdle && !OnIdle()) dispatcher->wakeUp();
    });
  });
}

// An event comes to a window of the screen first, which passes it on to one widget after another.
bool MessageWatch::eventFilter(QObject* object, QEvent* event) {
  if (!OnMessage || !object->isWindowType()) return false;
  QWidget* const receiver = Receiver(object, *event);
  std::optional<InputMessage> message = receiver ? MessageFromEvent(receiver, *event) : std::nullopt;
  bool taken = false;
  if (message) Guard([&] { taken = OnMessage(*message); });
  if (taken && event->type() == QEvent::Close) event->ignore();
  return taken;
}

}  // namespace vexlor
