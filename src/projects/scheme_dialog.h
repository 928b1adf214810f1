#pragma once

#include <QDialog>
#include <string>
#include <utility>
#include <vector>

class QCheckBox;

namespace vexlor {

class TAutoCompleteComboBox;

// Asks under which name the project's options are to be kept as a scheme, and which sections of them.
class TProjectSchemeEntryDlg : public QDialog {
 public:
  TProjectSchemeEntryDlg(QWidget* owner, const std::vector<std::string>& names);

  // `sections` are OptionSections: those that are checked first, and what the user has left of them. True when he
  // confirmed; the name is no blank one then.
  bool Execute(std::string& name, unsigned& sections);

 private:
  void Confirm();
  void UpdateGroup();

  TAutoCompleteComboBox* name_;
  std::vector<std::pair<unsigned, QCheckBox*>> boxes_;
  QCheckBox* conditions_;  // for the last three
};

}  // namespace vexlor
