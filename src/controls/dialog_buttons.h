#pragma once

#include <QString>
#include <functional>

class QDialog;
class QDialogButtonBox;
class QPushButton;

namespace vexlor {

// The two buttons below a dialog, which confirm and close it.
QDialogButtonBox* MakeDialogButtons(QDialog& dialog);
QDialogButtonBox* MakeDialogButtons(QDialog& dialog, const QString& confirm, const QString& cancel = u"キャンセル"_s);

// Any other button of a dialog: Enter in a field never presses it. An error in its work is shown.
QPushButton* MakeButton(const QString& caption, const char* name, std::function<void()> pressed);

}  // namespace vexlor
