#pragma once

#include <QDialog>

class QCheckBox;
class QTreeWidget;
class QTreeWidgetItem;

namespace vexlor {

class TEditorProps;

// Makes the program the one that the desktop opens kinds of files with.
class TVexlorFileTypesForm : public QDialog {
 public:
  TVexlorFileTypesForm(const TEditorProps& props, QWidget* owner);

  void accept() override;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void SetChecked(QTreeWidgetItem& item, bool on);

  QTreeWidget* list_;
  QCheckBox* projects_;
};

// Asks first, and takes back all that the program has ever registered.
void ForgetAllFileTypes();

}  // namespace vexlor
