#pragma once

#include "search/search_dialog.h"

namespace vexlor {

// Asks what to replace in the active document.
class TReplaceTextDlg : public SearchDialog {
 public:
  TReplaceTextDlg();

  // True when the user has confirmed a text. result() is then mrOk for one hit or mrAll for all.
  bool Execute(const std::string& searchText, const std::string& replaceText, bool hasSelection);
  std::string ReplaceText() const;
  SearchOptions GetOptions() const;
  bool InSelection() const { return range_->ItemIndex() == 1; }
  bool FromStart() const { return position_->ItemIndex() == 1; }
  // Replace in a floating copy of the selection.
  bool SelFloating() const;

 private:
  TAutoCompleteComboBox* replaceText_;
  QCheckBox* selFloating_;
  QCheckBox* confirm_;
  RadioGroup* direction_;
  RadioGroup* range_;
  RadioGroup* position_;
};

}  // namespace vexlor
