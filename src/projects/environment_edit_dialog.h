#pragma once

#include <QDialog>
#include <string>

#include "foundation/tool_macros.h"

class QLineEdit;

namespace vexlor {

// Edits one of the project's variables and shows what tools will see of it.
class TEnvironmentEditDlg : public QDialog {
 public:
  TEnvironmentEditDlg(QWidget* owner, const QString& caption);

  // The other variables may stand in the value; their names are taken. True when the user confirmed.
  bool Execute(const ToolVariables& others, std::string& name, std::string& value);

 private:
  void Confirm(const ToolVariables& others);

  QLineEdit *name_, *value_, *expanded_;
};

}  // namespace vexlor
