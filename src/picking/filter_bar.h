#pragma once

#include <QWidget>
#include <functional>
#include <string>

#include "platform/timer.h"

class QCheckBox;
class QPushButton;

namespace vexlor {

class TAutoCompleteComboBox;
class TFindPickingFilterBase;

// The bar below a picking list that narrows it. The list follows when the user pauses, and its keys work here, too.
class FilterBar : public QWidget {
 public:
  // The list may be another one each time, or null.
  using List = std::function<TFindPickingFilterBase*()>;
  explicit FilterBar(List list);
  ~FilterBar() override;

  // Shows the bar and goes there.
  void Open();
  void Close();
  // Shows what the list is filtered by; to be called when another one has come up.
  void Sync();
  // As if the user had typed it.
  void SetText(const std::string& text);
  // 0 for a plain field, else what a TAutoCompleteComboBox offers.
  void SetCompletion(int mode);
  // An entry of the list has been opened: its filter text was of use.
  void KeepText(TFindPickingFilterBase& list, int most);

  // Alt with the left or the right key.
  std::function<void(bool back)> OnCyclePage;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void ApplyText();
  void OpenSelected();
  void MoveSelection(int rows);
  bool KeyDown(QKeyEvent& event);
  void ShowCaptions();
  void ShowConditionMenu();
  void ToggleAndCondition();

  const List list_;
  TAutoCompleteComboBox* text_;
  QPushButton* condition_;
  QPushButton* confirm_;
  QCheckBox* matchCase_;
  Timer scanTimer_{250, false};
  int completion_ = 0;
  bool focused_ = false;  // the keyboard is here or in the list
};

}  // namespace vexlor
