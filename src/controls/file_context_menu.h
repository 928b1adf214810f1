#pragma once

#include <QPoint>
#include <string>
#include <vector>

class QWidget;

namespace vexlor {

enum TCmCmdType { ctLink, ctDelete, ctProperties, ctCut, ctCopy, ctPaste };

// What a file manager offers for files, in a menu or one by one. The files are those of one folder, up to 1024.
class TContextMenuEx {
 public:
  std::vector<std::string> CMFileName;

  // Shows the menu at a point of the window and carries out the choice; false when there was none or it failed.
  bool DoMenu(QWidget& window, const std::string& fileName, QPoint position);
  bool DoMenuEx(QWidget& window, QPoint position);
  // Without a menu. False when the file does not allow it.
  static bool quickCommand(const std::string& fileName, TCmCmdType type);
};

}  // namespace vexlor
