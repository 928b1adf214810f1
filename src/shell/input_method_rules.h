#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>

namespace vexlor {

// Corrects in the whole program what the toolkit does wrong while an input method is on.
class InputMethodRules : public QObject, public QAbstractNativeEventFilter {
 public:
  explicit InputMethodRules(QObject* owner);

  bool eventFilter(QObject* object, QEvent* event) override;
  bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
};

}  // namespace vexlor
