#pragma once

#include <QDialog>

#include "picking/mark_rules.h"

class QPushButton;

namespace vexlor {

class AnchorView;
class FilterBar;
class TodoWindow;

// Lists what the user has finished, the TERM comments of all documents, and brings it back as TODO comments or marks.
// Such comments are looked for from its first opening on.
class TermDialog : public QDialog {
 public:
  TermDialog(TodoWindow& window, QWidget& parent);
  ~TermDialog() override;

  // While the search for comments is stopped, they can't be brought back.
  void EnableRestoreButtons(bool on);
  void OpenPickingFilter();

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void Restore(MarkCode word);

  TodoWindow& window_;
  AnchorView* view_;
  FilterBar* filterBar_;
  QPushButton* todo_;
  QPushButton* mark_;
};

}  // namespace vexlor
