#include "controls/hot_key_edit.h"

#include "platform/input.h"
#include "platform/text.h"

namespace vexlor {

HotKeyEdit::HotKeyEdit(QWidget* parent) : QLineEdit(parent) {
  setReadOnly(true);
  setContextMenuPolicy(Qt::NoContextMenu);
  SetHotKey(0);
}

void HotKeyEdit::SetHotKey(TShortCut hotKey) {
  hotKey_ = hotKey;
  setText(hotKey ? ToUnicode(ShortCutToText(hotKey)) : u"なし"_s);
}

// Window managers keep Alt+F4 to themselves and ask the window to close.
bool HotKeyEdit::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Close || !(QGuiApplication::queryKeyboardModifiers() & Qt::AltModifier)) return false;
  SetHotKey(scAlt | (VK_F1 + 3));
  event->ignore();
  return true;
}

bool HotKeyEdit::event(QEvent* event) {
  if (event->type() == QEvent::FocusIn) window()->installEventFilter(this);
  if (event->type() == QEvent::FocusOut) window()->removeEventFilter(this);
  // All keys belong to this field, also those that are hot keys already; Tab and what closes the dialog don't.
  if (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress) return QLineEdit::event(event);
  const auto& key = static_cast<const QKeyEvent&>(*event);
  const bool isPlain = !(key.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier));
  for (int others : {Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Escape, Qt::Key_Return, Qt::Key_Enter})
    if (isPlain && key.key() == others) return QLineEdit::event(event);
  event->accept();
  if (event->type() == QEvent::ShortcutOverride) return true;
  if (key.modifiers() & Qt::MetaModifier) return true;  // that of the desktop; hot keys have no place for it
  // A character that is a hot key could no longer be typed. Signs of the keypad can: another key types them, too. But
  // settings give its digits the names of the others.
  const bool typed = !key.text().isEmpty() && key.text()[0].isPrint();
  if (isPlain && typed && (!(key.modifiers() & Qt::KeypadModifier) || key.text()[0].isDigit())) return true;
  const TShortCut hotKey = ToShortCut(key);
  if (isPlain && (key.key() == Qt::Key_Delete || key.key() == Qt::Key_Backspace)) {
    SetHotKey(0);
  } else if (!ShortCutToText(hotKey).empty()) {
    SetHotKey(hotKey);
  }
  return true;
}

}  // namespace vexlor
