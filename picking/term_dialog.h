#pragma once

#include <QDialog>
#include <QTimer>

#include "picking/anchor_lists.h"

class QCheckBox;
class QLineEdit;
class QPushButton;

namespace vexlor {

class TExHeader;

// Lists what the user has finished, the TERM comments of all documents, and brings it back as TODO comments or marks.
// Such comments are looked for from its first opening on.
class TermDialog : public QDialog {
 public:
  TermDialog(AnchorLists& lists, QWidget& parent);
  ~TermDialog() override;

  // While the search for comments is stopped, they can't be brought back.
  void EnableRestoreButtons(bool on);
  void OpenPickingFilter();

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void Restore(MarkCode code);
  void Open();

  AnchorLists& lists_;
  TTodoAnchorList& list_;
  TExHeader* header_;
  VirtualList* view_;
  QWidget* filterBar_;
  QLineEdit* filter_;
  QPushButton* todo_;
  QPushButton* mark_;
  QTimer filterTimer_;
};

}  // namespace vexlor
