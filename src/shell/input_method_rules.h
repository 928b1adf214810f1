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
  bool ComesAgain(QInputMethodEvent& event);

  QString composed_;        // what the input method shows
  QString last_;            // what it has shown last
  bool isSettled_ = false;  // that is in the text, or the user has gone on without it
};

}  // namespace vexlor
