#pragma once

#include <QDialog>
#include <cstdint>

class QListWidget;

namespace vexlor {

// Lets the user choose the control characters that make a file a binary one.
class TControlCodeDlg : public QDialog {
 public:
  explicit TControlCodeDlg(QWidget* owner);

  // Bit n of the set stands for a code n that may stand in a text. True when the user confirmed.
  bool Execute(std::uint32_t& readable);

 private:
  QListWidget* list_;
};

}  // namespace vexlor
