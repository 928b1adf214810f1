#pragma once

#include <QDialog>
#include <string>
#include <utility>
#include <vector>

#include "projects/options_page.h"

class QCheckBox;
class QComboBox;
class QPushButton;
class QTabWidget;

namespace vexlor {

// Edits the options of the open project. They can be kept as named schemes for other projects, and as what new
// projects begin with.
class TProjectOptionDlg : public QDialog {
 public:
  TProjectOptionDlg(QWidget* owner, const ProjectOptionsHost& host);

  // True when the user confirmed; only then the options have changed.
  bool Execute(TORVConfigElement& options);
  // Schemes or the options of new projects have changed, which belong to the environment settings.
  bool EnvironmentChanged() const { return environmentChanged_; }
  // New projects take over all that was confirmed but the notes.
  bool IsDefault() const { return asDefault_->isChecked(); }

 private:
  void AddPage(const QString& caption, std::unique_ptr<ProjectOptionsPage> page);
  void UpdateCaption();
  void Load(TORVConfigElement& options, bool isScheme);
  void Save(TORVConfigElement& options, unsigned sections);
  TORVConfigElement& Schemes();
  void LoadScheme();
  void EntryScheme();
  void RemoveScheme();
  void SaveAsDefault();

  const ProjectOptionsHost& host_;
  std::vector<ProjectOptionsPage*> pages_;
  QTabWidget* tabs_;
  QComboBox* schemes_;
  QPushButton *loadScheme_, *removeScheme_;
  QCheckBox* asDefault_;
  bool environmentChanged_ = false;
};

}  // namespace vexlor
