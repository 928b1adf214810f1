#pragma once

#include <QMenu>
#include <array>

namespace vexlor {

class TEditor;

// The menu that an editor shows on the right mouse button unless its owner gives it another one.
class TEditorPopupMenu : public QMenu {
 public:
  explicit TEditorPopupMenu(TEditor* editor);

  // Enables and checks the items by the editor's present state; runs each time the menu opens.
  void SetMenu();

 private:
  TEditor* editor_;
  std::array<QAction*, 10> setMark_;
  std::array<QAction*, 10> gotoMark_;
  QAction* undo_;
  QAction* redo_;
  QAction* cut_;
  QAction* copy_;
  QAction* paste_;
  QAction* boxPaste_;
  QAction* delete_;
  QAction* selAll_;
  QAction* selMode_;
};

}  // namespace vexlor
