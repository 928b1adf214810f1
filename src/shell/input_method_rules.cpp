#include "shell/input_method_rules.h"

#include <xcb/xcb.h>

#include <QAbstractItemView>
#include <QWindow>
#include <cstdlib>
#include <memory>

namespace vexlor {

InputMethodRules::InputMethodRules(QObject* owner) : QObject(owner) {
  qApp->installEventFilter(this);
  qApp->installNativeEventFilter(this);
  // A dialog that goes tells that nothing in it has the keyboard any more. The toolkit takes that for the window in
  // front, where the input method would miss the next key.
  connect(qApp, &QGuiApplication::focusObjectChanged, this, [](const QObject* object) {
    QWindow* front = QGuiApplication::focusWindow();
    if (front && front->focusObject() != object) Q_EMIT front->focusObjectChanged(front->focusObject());
  });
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

// Whoever goes elsewhere while he composes a text is to find it in the field, once. Three things go wrong there:
// - Within the program the toolkit puts the text in and lets the input method begin anew. Some versions of ibus then send
//   it once more. That event is dropped: the result is true.
// - A text that the user has cancelled is put in by the toolkit as soon as he goes elsewhere. That is dropped, too.
// - When another program gets the keyboard, ibus takes the text away before the toolkit could put it in. That event gets
//   the text.
bool InputMethodRules::ComesAgain(QInputMethodEvent& event) {
  const QString before = std::exchange(composed_, event.preeditString());
  if (event.commitString().isEmpty() && composed_.isEmpty()) {
    if (before.isEmpty()) return false;
    if (!HasOtherProgramKeyboard()) {
      last_ = before;
      isSettled_ = false;  // some methods take it away before they send it
      return false;
    }
    event.setCommitString(before);
  }
  const QString text = event.commitString();
  const bool again = before.isEmpty() && !text.isEmpty() && text == last_ && isSettled_;
  last_ = text == before ? text : QString();
  isSettled_ = true;
  return again;
}

// Read-only fields and those that want no input method would say that they take its text, and would take it. So would
// lists in which nothing can be typed, and where letters lead to an entry.
static bool TakesText(const QObject& object) {
  const auto* widget = qobject_cast<const QWidget*>(&object);
  const auto* list = qobject_cast<const QAbstractItemView*>(widget);
  if (list && list->editTriggers() == QAbstractItemView::NoEditTriggers) return false;
  return !widget || widget->testAttribute(Qt::WA_InputMethodEnabled);
}

bool InputMethodRules::eventFilter(QObject* object, QEvent* event) {
  switch (event->type()) {
    case QEvent::InputMethod:
      return ComesAgain(*static_cast<QInputMethodEvent*>(event));
    case QEvent::InputMethodQuery:
      if (TakesText(*object)) return false;
      static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
      return true;
    case QEvent::ShortcutOverride:
    case QEvent::MouseButtonPress:
    case QEvent::FocusAboutToChange:
      isSettled_ = true;
      return false;
    default:
      return false;
  }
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
