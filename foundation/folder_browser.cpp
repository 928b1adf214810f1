/*
 * Lets the user choose an existing directory, starting at Folder, which changes only when a choice
 * is made and then loses a trailing slash.
 */
#include "foundation/folder_browser.h"

#include <QFileDialog>

#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

bool TFolderBrowser::Execute(std::string_view title) {
  const QString folder =
      QFileDialog::getExistingDirectory(owner_, ToUnicode(title), ToUnicode(Folder), QFileDialog::ShowDirsOnly);
  if (folder.isEmpty()) return false;
  Folder = ExcludeTrailingSlash(FromUnicode(folder));
  return true;
}

}  // namespace vexlor
