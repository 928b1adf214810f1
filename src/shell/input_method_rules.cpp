#include "shell/input_method_rules.h"

#include <xcb/xcb.h>

#include <QAbstractItemView>
#include <cstdlib>
#include <memory>

namespace vexlor {

InputMethodRules::InputMethodRules(QObject* owner) : QObject(owner) {
  qApp->installEventFilter(this);
  qApp->installNativeEventFilter(this);
}

// The toolkit hears of that some time later.
static bool HasOtherProgramKeyboard() {
  const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
  xcb_connection_t* connection = x11 ? x11->connection() : nullptr;
  if (!connection) return false;
  const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> reply(
      xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr), &std::free);
  const xcb_setup_t& setup = *xcb_get_setup(connection);
  return reply && (reply->focus & ~setup.resource_id_mask) != setup.resource_id_base;
}

// Who goes elsewhere while something is composed finds it in the text. Within the program the toolkit puts it there and
// tells the input method to begin anew; some versions of ibus then send the same text once more. When another program
// gets the keyboard, ibus drops the text before the toolkit could do so.
bool InputMethodRules::KeepOnce(QInputMethodEvent& event) {
  const QString before = std::exchange(composed_, event.preeditString());
  if (event.commitString().isEmpty() && composed_.isEmpty()) {
    if (before.isEmpty() || !HasOtherProgramKeyboard()) return false;
    event.setCommitString(before);
  }
  const QString text = event.commitString(), taken = std::exchange(taken_, text == before ? text : QString());
  return !text.isEmpty() && text == taken && before.isEmpty();
}

// Read-only fields and those that want no input method would say that they take its text, and would take it. So would
// lists in which nothing can be typed, and where letters lead to an entry.
bool InputMethodRules::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::InputMethod) return KeepOnce(*static_cast<QInputMethodEvent*>(event));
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
