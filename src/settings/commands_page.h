#pragma once

#include "settings/options_page.h"
#include "workbench/workbench.h"

class QAction;
class QCheckBox;

namespace vexlor {

// A page about the program's commands. A box below it asks for what is built in; nothing can be edited meanwhile.
class CommandsPage : public OptionsPage {
 protected:
  explicit CommandsPage(Workbench& workbench) : workbench_(workbench) {}
  // `notice` says what the box leads to.
  void SetContents(QWidget* contents, QAction* filter, const QString& notice);
  bool WantsBuiltIn() const;

  Workbench& workbench_;

 private:
  QCheckBox* builtIn_ = nullptr;
};

}  // namespace vexlor
