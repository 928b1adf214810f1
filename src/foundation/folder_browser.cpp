#include "foundation/folder_browser.h"

#include <QFileDialog>

#include "foundation/file_dialog_look.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

bool TFolderBrowser::Execute(std::string_view title) {
  QFileDialog dialog(owner_, ToUnicode(title), ToUnicode(Folder));
  dialog.setFileMode(QFileDialog::Directory);
  dialog.setOption(QFileDialog::ShowDirsOnly);
  FitFileDialog(dialog);
  if (dialog.exec() != QDialog::Accepted) return false;
  Folder = ExcludeTrailingSlash(FromUnicode(dialog.selectedFiles().value(0)));
  return !Folder.empty();
}

}  // namespace vexlor
