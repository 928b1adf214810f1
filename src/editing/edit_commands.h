#pragma once

#include <QObject>
#include <QPointer>

#include "workbench/workbench.h"

class QWidget;

namespace vexlor {

class TEditor;
class TMDIChild;

// The clipboard, undo and the ways of editing. Those that set a mode return false while their command cannot run.
class EditCommands : public QObject {
 public:
  explicit EditCommands(Workbench& workbench);

  bool MenuEditSetOverwriteMode(bool on);
  bool MenuEditSetReadOnlyMode(bool on);
  bool MenuEditSetBoxSelectMode(bool on);
  bool MenuEditSetWordWrapMode(bool on);
  bool MenuEditSetScratchMode(bool on);

 private:
  void BindEditCommands();
  void BindEditModes();
  // The editor that edit commands work on, and its window when it shows the current document.
  struct EditTarget {
    TEditor* editor = nullptr;
    TMDIChild* window = nullptr;
  };
  EditTarget FindEditTarget() const;

  Workbench& workbench_;
  TAppTabControl& tabs_;
  // The menu bar takes the focus for the time of choosing by keys and, without a signal, while one menu opens after
  // another.
  QPointer<QWidget> focusBeforeMenus_;
};

}  // namespace vexlor
