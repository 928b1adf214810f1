#pragma once

#include <QDialog>
#include <string>
#include <utility>
#include <vector>

#include "foundation/settings_store.h"

class QCheckBox;
class QFormLayout;
class QLineEdit;
class QListWidget;
class QPushButton;

namespace vexlor {

class HotKeyEdit;

// Edits a list of entries that the user has put into a menu. The list is a settings element with a child for each.
class CustomizeDialog : public QDialog {
 public:
  // True when the user confirmed; only then the element has changed.
  bool Execute(TORVConfigElement& list);

 protected:
  CustomizeDialog(QWidget* owner, const QString& caption);
  // Called by the descendants' constructors in the order of the fields.
  QLineEdit* AddText(const char* value, const QString& label, bool browse = false);
  void AddSwitch(const char* value, const QString& label, const QString& hint = {});
  void AddCommonFields();  // hot key, hint and menu tag
  void Finish();

  // What the user picks for a field; empty when he cancels.
  virtual std::string Browse(const char* value, const std::string& present) = 0;
  // Whether the file that the entry names is there.
  virtual bool IsUsable(const std::string& fileName) const;
  virtual void FileChosen(const std::string& before, const std::string& fileName) {}
  QLineEdit* TextField(std::string_view value) const;

  void accept() override;

 private:
  TORVConfigElement* Selected() const;
  void Show();
  void UpdateButtons();
  bool IsMenuTagValid();
  QString Problem() const;
  void Write(TORVConfigElement& entry) const;
  void Add();
  void Update();
  void Delete();
  void Move(int step);
  void BrowseField(const char* value);

  TORVConfigFile edited_;  // its root holds copies of the entries, in the order of the list box
  QListWidget* list_;
  QLineEdit* title_;
  std::vector<std::pair<const char*, QLineEdit*>> texts_;
  std::vector<std::pair<const char*, QCheckBox*>> switches_;
  HotKeyEdit* hotKey_;
  QPushButton *add_, *update_, *delete_, *up_, *down_;
  QFormLayout* fields_;
};

// The programs in the tool menu.
class TCustomizeToolDlg : public CustomizeDialog {
 public:
  explicit TCustomizeToolDlg(QWidget* owner);

 private:
  std::string Browse(const char* value, const std::string& present) override;
  bool IsUsable(const std::string& fileName) const override;
  void FileChosen(const std::string& before, const std::string& fileName) override;
};

// The files in the help menu.
class TCustomizeHelpDlg : public CustomizeDialog {
 public:
  explicit TCustomizeHelpDlg(QWidget* owner);

 private:
  std::string Browse(const char* value, const std::string& present) override;
};

}  // namespace vexlor
