#pragma once

#include <QLineEdit>

#include "platform/actions.h"

namespace vexlor {

// Takes the next key press as a hot key and shows its name, unless it is that of a character. Delete and Backspace take
// it away.
class HotKeyEdit : public QLineEdit {
  Q_OBJECT

 public:
  explicit HotKeyEdit(QWidget* parent = nullptr);

  TShortCut HotKey() const { return hotKey_; }
  void SetHotKey(TShortCut hotKey);

 protected:
  bool event(QEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  TShortCut hotKey_ = 0;
};

}  // namespace vexlor
