#pragma once

#include <QPoint>
#include <QPointer>

#include "platform/actions.h"
#include "workbench/workbench.h"

class QToolButton;

namespace vexlor {

class Files;

// What is done with one tab, and the list of all of them.
class TabMenu {
 public:
  TabMenu(Workbench& workbench, Files& files);

  void ShowTabMenu(int index, QPoint position);
  // The list of open files at its button, as a plain menu or in the program's own; false when none is open.
  bool PopupFileSelectActive(bool plain, bool columns);

 private:
  void FillTabMenu(TMenuItem& menu, int index);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  Files& files_;
  QPointer<QToolButton> button_;
  TMenuItem tabsPopupMenu_;
  TMenuItem fileListMenu_;
};

}  // namespace vexlor
