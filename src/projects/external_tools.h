#pragma once

#include <QObject>

#include "workbench/workbench.h"

namespace vexlor {

class FileSaver;
class MessageWindow;

// The user's own programs in the tool menu.
class ExternalTools : public QObject {
 public:
  ExternalTools(Workbench& workbench, FileSaver& saver, MessageWindow& messages);

 private:
  struct Tool;
  void LoadTools();
  void RunTool(const Tool& tool);

  Workbench& workbench_;
  FileSaver& saver_;
  MessageWindow& messages_;
};

}  // namespace vexlor
