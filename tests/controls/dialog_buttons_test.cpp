/*
 * Shows small dialogs and reads which widget has the keyboard focus once the buttons are in place.
 * An editable line gets it; where there is none, it goes to the OK button.
 */
#include "controls/dialog_buttons.h"

#include <gtest/gtest.h>

#include <QtWidgets>

namespace vexlor {

TEST(DialogButtons, TheKeyboardBeginsWhereThereIsSomethingToType) {
  const auto first = [](std::vector<QWidget*> widgets) {
    QDialog dialog;
    auto* rows = new QVBoxLayout(&dialog);
    for (QWidget* widget : widgets) rows->addWidget(widget);
    rows->addWidget(MakeDialogButtons(dialog));
    dialog.show();
    return std::string(dialog.focusWidget()->metaObject()->className()) + " " +
           dialog.focusWidget()->objectName().toStdString();
  };
  // A read-only line takes no typing, so neither it nor the check box before it may get the focus.
  auto* shown = new QLineEdit;
  shown->setReadOnly(true);
  EXPECT_EQ(first({new QCheckBox, shown}), "QPushButton OkBtn");
  EXPECT_EQ(first({new QCheckBox, new QLineEdit}), "QLineEdit ");
}

}  // namespace vexlor
