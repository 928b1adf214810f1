#pragma once

#include <string>
#include <string_view>

class QWidget;

namespace vexlor {

// The folder selection dialog.
class TFolderBrowser {
 public:
  explicit TFolderBrowser(QWidget* owner) : owner_(owner) {}
  bool Execute(std::string_view title);  // true when the user chose one

  std::string Folder;  // preselected, then the chosen one

 private:
  QWidget* owner_;
};

}  // namespace vexlor
