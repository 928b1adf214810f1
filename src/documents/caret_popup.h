#pragma once

#include <QFrame>
#include <QRect>
#include <functional>
#include <string>
#include <vector>

class QEventLoop;
class QTreeView;

namespace vexlor {

class CandidateModel;
class TEditor;

// A list that opens under the caret and completes the word being typed, which the editor shows as a search hit.
class TCaretPopupForm : public QFrame {
 public:
  // Every change of the word goes through replaceHit: it puts a text in the hit's place and marks it as the hit.
  TCaretPopupForm(TEditor& editor, std::function<void(const std::string&)> replaceHit);

  // A name that comes twice keeps its last description.
  void SetItems(const std::vector<std::string>& names, const std::vector<std::string>& descriptions);
  // Opens beside the word, whose place on the screen is given, and returns when it has closed; true when a name was
  // put into the text, which is the hit then. A word that is a candidate as it stands is taken without showing the
  // list.
  bool Popup(QRect word);

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
  void hideEvent(QHideEvent* event) override;

 private:
  void Filter(const std::string& prefix);
  // Types on, or back, when a candidate is left.
  void ChangePrefix(const std::string& prefix);
  bool PressKey(const QKeyEvent& key);
  int SelectedRow() const;
  void Choose();
  void FitHeight();
  // Under the word, or above it where the screen ends.
  void Place();

  TEditor& editor_;
  std::function<void(const std::string&)> replaceHit_;
  CandidateModel* candidates_;
  QTreeView* listView_;
  QEventLoop* loop_ = nullptr;  // runs while the list is open
  QRect word_;
  std::string prefix_;
  bool chosen_ = false;
};

}  // namespace vexlor
