#include "shell/input_method_rules.h"

#include <xcb/xcb.h>

#include <QAbstractItemView>

namespace vexlor {

InputMethodRules::InputMethodRules(QObject* owner) : QObject(owner) {
  qApp->installEventFilter(this);
  qApp->installNativeEventFilter(this);
}

// Who clicks elsewhere while something is composed finds it in the text: the toolkit puts it there and tells the input
// method to begin anew. Some versions of ibus then send the same text once more.
bool InputMethodRules::ComesAgain(const QInputMethodEvent& event) {
  const QString text = event.commitString(), before = std::exchange(composed_, event.preeditString());
  if (text.isEmpty() && composed_.isEmpty()) return false;
  const QString taken = std::exchange(taken_, text == before ? text : QString());
  return !text.isEmpty() && text == taken && before.isEmpty();
}

// Read-only fields and those that want no input method would say that they take its text, and would take it. So would
// lists in which nothing can be typed, and where letters lead to an entry.
bool InputMethodRules::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::InputMethod) return ComesAgain(*static_cast<QInputMethodEvent*>(event));
  if (event->type() != QEvent::InputMethodQuery || !object->isWidgetType()) return false;
  const auto* list = qobject_cast<QAbstractItemView*>(object);
  const bool readOnlyList = list && list->editTriggers() == QAbstractItemView::NoEditTriggers;
  if (!readOnlyList && static_cast<QWidget*>(object)->testAttribute(Qt::WA_InputMethodEnabled)) return false;
  static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
  return true;
}

// Alt alone leads into the menus when it is let go. The toolkit doesn't hear of a key that the input method takes in
// between, and would open them then, so that what is typed next runs commands. It forgets Alt at any event of this
// kind.
bool InputMethodRules::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
  if (type != "xcb_generic_event_t") return false;
  const auto* event = static_cast<xcb_generic_event_t*>(message);
  if ((event->response_type & 0x7F) != XCB_KEY_PRESS) return false;
  if (!(reinterpret_cast<const xcb_key_press_event_t*>(event)->state & XCB_MOD_MASK_1)) return false;
  QObject nobody;
  QEvent change(QEvent::ActivationChange);
  QApplication::sendEvent(&nobody, &change);
  return false;
}

}  // namespace vexlor
