#pragma once

#include <QFileDialog>
#include <memory>

namespace vexlor {

struct FileDialogEnd {
  void operator()(QFileDialog* dialog) const;
};
using FileDialogPointer = std::unique_ptr<QFileDialog, FileDialogEnd>;

// The toolkit's dialog, with what it lacks for Japanese users, and kept away from file servers that don't answer. A
// desktop's dialog stays as it is.
FileDialogPointer MakeFileDialog(QWidget* owner, const QString& title, const QString& folder = {});
// What the user chose, nothing when he cancelled. Keys that come while the dialog closes don't change it.
QStringList ChooseFiles(QFileDialog& dialog);

}  // namespace vexlor
