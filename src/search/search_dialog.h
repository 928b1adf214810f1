#pragma once

#include <QDialog>
#include <QGroupBox>
#include <QTimer>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "search/search_state.h"

class QButtonGroup;
class QCheckBox;
class QGridLayout;
class QPushButton;
class QVBoxLayout;

namespace vexlor {

class TAutoCompleteComboBox;

// A group of choices of which one is taken.
class RadioGroup : public QGroupBox {
 public:
  RadioGroup(const char* name, const QString& title, const QStringList& items, int columns);

  int ItemIndex() const;
  void SetItemIndex(int index);
  void SetItemVisible(int index, bool visible);
  std::function<void()> OnClick;
  // By the user.
  bool IsChosen() const { return chosen_; }

 private:
  QButtonGroup* buttons_;
  bool chosen_ = false;
};

// What the four dialogs for searching and replacing have in common: the search text with its history, the options, and
// the way they close.
class SearchDialog : public QDialog {
 public:
  std::string SearchText() const;
  // What the document offers, as it stands there. It is quoted for the mode that is on. Empty for the last search text.
  std::string TextFromDocument;
  // The user has left it as it was offered.
  bool IsFromDocument() const { return !offered_.empty() && SearchText() == offered_; }

 protected:
  explicit SearchDialog(const QString& caption);

  TAutoCompleteComboBox* AddCombo(const char* name, const QString& label);
  QGroupBox* AddOptions(const QStringList& captions);
  static QCheckBox* AddOption(QGroupBox& options, const char* name, const QString& caption);
  // The result is one of those that messages give (foundation/messages.h).
  QPushButton* AddButton(const char* name, const QString& caption, int result);
  // Shows the dialog. It stays for a moment after the answer, as long as the user has set.
  int Run(const CTransitSearchBase& state);
  void Answer(int result);

  // After the options.
  void ShowSearchText(const CTransitSearchText& state, const std::string& last);
  // The range is the selection, unless that itself is the text to search for.
  void ShowRange(RadioGroup& range, RadioGroup& position, bool hasSelection);
  void ShowOptions(const CTransitSearchBase& state);
  void ReadOptions(CTransitSearchBase& state) const;

  void keyPressEvent(QKeyEvent* event) override;

  QVBoxLayout* content_;
  TAutoCompleteComboBox* searchText_;

 private:
  std::string Quoted() const;
  std::string offered_;  // the text from the document as it was put into the box
  // What was pasted last into each box follows the mode, too, as long as it stands there.
  void RewritePasted(bool regExp);
  std::map<TAutoCompleteComboBox*, std::string> pasted_;

  QGridLayout* texts_;
  QVBoxLayout* buttons_;
  QPushButton* cancel_ = nullptr;
  std::vector<QCheckBox*> options_;
  QTimer closing_;
};

void ShowHistory(TAutoCompleteComboBox& box, const std::vector<std::string>& items, const std::string& text);
// Puts the box's text at the head of its history and gives that.
std::vector<std::string> UpdatedHistory(TAutoCompleteComboBox& box);

}  // namespace vexlor
