#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <QString>

class QInputMethodEvent;

namespace vexlor {

// Corrects in the whole program what the toolkit does wrong while an input method is on.
class InputMethodRules : public QObject, public QAbstractNativeEventFilter {
 public:
  explicit InputMethodRules(QObject* owner);

  bool eventFilter(QObject* object, QEvent* event) override;
  bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

 private:
  // Puts into the text what would be lost, and tells whether it is there already.
  bool KeepOnce(QInputMethodEvent& event);

  QString composed_;  // what the input method shows
  QString taken_;     // what it has shown and was put into the text then
};

}  // namespace vexlor
