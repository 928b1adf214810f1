#pragma once

class QDialog;
class QDialogButtonBox;
class QString;

namespace vexlor {

// The two buttons below a dialog, which confirm and close it.
QDialogButtonBox* MakeDialogButtons(QDialog& dialog);
QDialogButtonBox* MakeDialogButtons(QDialog& dialog, const QString& confirm);

}  // namespace vexlor
