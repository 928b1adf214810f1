#pragma once

class QFileDialog;

namespace vexlor {

// Makes up for what the toolkit's own dialog lacks for Japanese users. A desktop's dialog stays as it is.
void FitFileDialog(QFileDialog& dialog);
// What the user chose, nothing when he cancelled. Keys that come while the dialog closes don't change it.
QStringList ChooseFiles(QFileDialog& dialog);

}  // namespace vexlor
