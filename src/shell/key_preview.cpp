#include "shell/key_preview.h"

#include "platform/errors.h"
#include "platform/input.h"
#include "platform/input_message.h"
#include "platform/text.h"

namespace vexlor {

// The toolkit writes the letter of a disabled access key into the field that has the keyboard. Nothing is written into
// a read-only one, and one for hot keys wants the key.
static bool IsStrayAccessKey(const QWidget& target, const QKeyEvent& key) {
  const bool withAlt = key.modifiers() & Qt::AltModifier && !(key.modifiers() & Qt::ControlModifier);
  const auto* line = qobject_cast<const QLineEdit*>(&target);
  return key.type() == QEvent::KeyPress && withAlt && !key.text().isEmpty() && key.text()[0].isPrint() &&
         (line ? !line->isReadOnly() : qobject_cast<const QComboBox*>(&target) != nullptr);
}

KeyPreview::KeyPreview(QWidget& window) : QObject(&window), window_(window) {
  qApp->installEventFilter(this);
}

bool KeyPreview::eventFilter(QObject* object, QEvent* event) {
  const QEvent::Type type = event->type();
  const bool asking = type == QEvent::ShortcutOverride;
  if ((!asking && type != QEvent::KeyPress && type != QEvent::KeyRelease) || passing_) return false;
  // An event that a control leaves goes on to its parents; it has been shown then.
  QWidget* focus = QApplication::focusWidget();
  if (object != (focus ? focus : &window_)) return false;
  auto* target = static_cast<QWidget*>(object);
  auto& key = static_cast<QKeyEvent&>(*event);
  if (target->window() != &window_) return IsStrayAccessKey(*target, key);
  if (OnShortCut && type != QEvent::KeyRelease) {
    bool taken = false;
    const bool done = Guard([&] { taken = OnShortCut(key, !asking); });
    // Accepted, the key comes as an ordinary press instead of as an access key of the menus.
    if (asking && taken) event->accept();
    if (taken || !done) return true;
  }
  return !asking && (Preview(target, key) || IsStrayAccessKey(*target, key));
}

bool KeyPreview::Preview(QWidget* target, QKeyEvent& event) {
  bool down = event.type() == QEvent::KeyPress;
  const auto& onKey = down ? OnKeyDown : OnKeyUp;
  std::uint16_t number = ToVirtualKey(event), key = number;
  QString text = event.text();
  // Delete and keys with Alt type nothing, though they come with a text.
  const bool types = event.key() != Qt::Key_Delete && !(event.modifiers() & Qt::AltModifier);
  char character = types && text.size() == 1 && text[0] < QChar(0x80) ? text[0].toLatin1() : '\0', typed = character;
  QPointer<QWidget> alive = target;
  Guard([&] {
    if (onKey && key != 0) onKey(key, ToShiftState(event.modifiers()));
    if (down && key == number && typed != 0 && OnKeyPress) OnKeyPress(typed);
  });
  if (key == number && typed == character) return false;
  if (!alive || key == 0 || (character != 0 && typed == 0)) return true;

  int qtKey = key == number ? event.key() : FromVirtualKey(key);
  if (typed != character) {
    text = ToUnicode({&typed, 1});
    // Controls know Return, Tab and Backspace by the key, not by its text.
    qtKey = text[0] < u' ' ? FromVirtualKey(typed) : text[0].toUpper().unicode();
  } else if (key != number) {
    // The numbers of the arrows look like signs, but these keys write nothing.
    const bool writes = qtKey <= Qt::Key_AsciiTilde && !(event.modifiers() & Qt::ControlModifier);
    text = writes ? QString(QChar(qtKey)) : QString();
  }
  QKeyEvent changed(event.type(), qtKey, event.modifiers(), text, event.isAutoRepeat());
  passing_ = true;
  QApplication::sendEvent(target, &changed);
  passing_ = false;
  return true;
}

}  // namespace vexlor
