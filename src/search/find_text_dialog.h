#pragma once

#include "search/search_dialog.h"

namespace vexlor {

// Asks what to find in the active document.
class TFindTextDlg : public SearchDialog {
 public:
  TFindTextDlg();

  // Whether every hit can be highlighted now.
  void SetAllEnabled(bool enabled);
  // True when the user has confirmed a text. result() is then mrOk for the next hit, mrAll to highlight all hits or
  // mrYesToAll to add them to those highlighted.
  bool Execute(const std::string& searchText, bool hasSelection);
  SearchOptions GetOptions() const;
  bool InSelection() const { return range_->ItemIndex() == 1; }
  bool FromStart() const { return position_->ItemIndex() == 1; }

 private:
  RadioGroup* direction_;
  RadioGroup* range_;
  RadioGroup* position_;
  QPushButton* all_;
};

}  // namespace vexlor
