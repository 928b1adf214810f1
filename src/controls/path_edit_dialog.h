#pragma once

#include <QDialog>
#include <functional>
#include <string>

class QLabel;
class QLineEdit;
class QListWidget;
class QPushButton;
class QToolButton;

namespace vexlor {

// Edits a list that is kept in one line of text, such as search paths or file masks.
class TPathEditDlg : public QDialog {
 public:
  explicit TPathEditDlg(QWidget* owner);

  char Separator = ';';
  // The item keeps this character and the one behind it, which may be a separator; 0 for none.
  char EscapeChar = 0;

  // Lets the user look for an item: gets the list's name and the text so far, gives the new text.
  using BrowseFunction = std::function<std::string(const std::string& what, const std::string& text)>;
  // True when the user confirmed; the line then holds the new list.
  bool Execute(const std::string& what, std::string& line, BrowseFunction browse = {});

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void Clear();
  void SelectionChanged();
  void UpdateButtons();
  void Append();
  void Remove();
  void Move(int step);

  QLabel* title_;
  QListWidget* list_;
  QLineEdit* entry_;
  QToolButton* browseButton_;
  QPushButton *replace_, *append_, *remove_;
};

// Asks for a folder; the text so far when the user cancels.
std::string BrowsePathEditFolder(const std::string& what, const std::string& text);

}  // namespace vexlor
