/*
 * Asks for a search text, its replacement and the options, and keeps them from one call to the
 * next. Execute loads the saved state into the controls, runs the dialog and writes the controls
 * back to the state. The getters read the controls directly, so they give the user's choice once
 * Execute has returned true.
 */
#include "search/replace_text_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/messages.h"
#include "search/document_search.h"

namespace vexlor {

TReplaceTextDlg::TReplaceTextDlg() : SearchDialog(u"置換"_s) {
  replaceText_ = AddCombo("ReplaceTextComboBox", u"置換文字列(&R):"_s);
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  QGroupBox* options =
      AddOptions({u"大/小文字区別(&C)"_s, u"ワード検索(&W)"_s, u"正規表現検索(&X)"_s, u"拡張正規表現(&Z)"_s});
  selFloating_ = AddOption(*options, "SelFloatingCBox", u"選択フローティング(&L)"_s);
  confirm_ = AddOption(*options, "ConfirmCBox", u"置き換え動作確認(&P)"_s);
  direction_ = new RadioGroup("DirectionRG", u"検索方向"_s, {u"前方検索(&D)"_s, u"後方検索(&B)"_s}, 2);
  range_ = new RadioGroup("RangeRG", u"検索範囲"_s, {u"ファイル全体(&G)"_s, u"選択範囲(&S)"_s}, 2);
  position_ = new RadioGroup("PositionRG", u"検索開始位置"_s, {u"現在位置から(&F)"_s, u"最初から(&E)"_s}, 2);
  groups->addWidget(options, 0, 0, 3, 1);
  groups->addWidget(direction_, 0, 1);
  groups->addWidget(range_, 1, 1);
  groups->addWidget(position_, 2, 1);
  range_->OnClick = [this] {
    // A selection is searched from its start, so the position is fixed to index 1, which
    // FromStart() tests, and can't be changed meanwhile.
    position_->setEnabled(!InSelection());
    if (InSelection()) position_->SetItemIndex(1);
    selFloating_->setEnabled(InSelection());
  };

  AddButton("OkBtn", u"置換"_s, mrOk);
  QPushButton* all = AddButton("AllBtn", u"全て置換(&A)"_s, mrAll);
  all->setToolTip(u"全て置換"_s);
  AddButton("CancelBtn", u"ｷｬﾝｾﾙ"_s, mrCancel);
  for (Qt::Key enter : {Qt::Key_Return, Qt::Key_Enter})
    connect(new QShortcut(Qt::ALT | enter, this), &QShortcut::activated, this, [this] { Answer(mrAll); });
}

bool TReplaceTextDlg::Execute(const std::string& searchText, const std::string& replaceText, bool hasSelection) {
  CTransitReplaceText state;
  state.Load();
  ShowOptions(state);
  ShowSearchText(state, searchText);
  ShowHistory(*replaceText_, state.replaceItems, CutSearchText(replaceText));
  selFloating_->setChecked(state.selFloating);
  confirm_->setChecked(state.Has(soConfirm));
  // The flag serves as the index: false gives 0, forward, and true gives 1, backward. GetOptions
  // reads it back the same way.
  direction_->SetItemIndex(state.Has(soBackward));
  ShowRange(*range_, *position_, hasSelection);
  selFloating_->setEnabled(InSelection());

  // Cancelling leaves before Save, so the stored options and histories stay as they were.
  if (Run(state) == mrCancel) return false;
  state.options = GetOptions();
  state.selFloating = selFloating_->isChecked();
  state.searchItems = UpdatedHistory(*searchText_);
  state.replaceItems = UpdatedHistory(*replaceText_);
  state.Save();
  // With an empty search text the options have been saved, yet the caller is told to replace
  // nothing.
  return !SearchText().empty();
}

std::string TReplaceTextDlg::ReplaceText() const {
  return replaceText_->Text();
}

SearchOptions TReplaceTextDlg::GetOptions() const {
  CTransitSearchBase state;
  ReadOptions(state);
  state.Set(soBackward, direction_->ItemIndex() == 1);
  state.Set(soConfirm, confirm_->isChecked());
  return state.options;
}

bool TReplaceTextDlg::SelFloating() const {
  return selFloating_->isChecked();
}

}  // namespace vexlor
