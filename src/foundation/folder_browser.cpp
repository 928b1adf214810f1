/*
 * Lets the user pick a folder, starting from Folder, and stores the choice there without its
 * closing slash; after a cancelled dialog Folder keeps its old value.
 */
#include "foundation/folder_browser.h"

#include "foundation/file_dialog_look.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

bool TFolderBrowser::Execute(std::string_view title) {
  const FileDialogPointer dialog = MakeFileDialog(owner_, ToUnicode(title), ToUnicode(Folder));
  dialog->setFileMode(QFileDialog::Directory);
  dialog->setOption(QFileDialog::ShowDirsOnly);
  const QStringList chosen = ChooseFiles(*dialog);
  if (chosen.isEmpty()) return false;
  Folder = ExcludeTrailingSlash(FromUnicode(chosen.first()));
  return true;
}

}  // namespace vexlor
