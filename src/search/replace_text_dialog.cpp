#include "search/replace_text_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/messages.h"
#include "search/document_search.h"

namespace vexlor {

TReplaceTextDlg::TReplaceTextDlg() : SearchDialog(QStringLiteral("置換")) {
  replaceText_ = AddCombo("ReplaceTextComboBox", QStringLiteral("置換文字列(&R):"));
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  QGroupBox* options = AddOptions({QStringLiteral("大/小文字区別(&C)"), QStringLiteral("ワード検索(&W)"),
                                   QStringLiteral("正規表現検索(&X)"), QStringLiteral("拡張正規表現(&Z)")});
  selFloating_ = AddOption(*options, "SelFloatingCBox", QStringLiteral("選択フローティング(&L)"));
  confirm_ = AddOption(*options, "ConfirmCBox", QStringLiteral("置き換え動作確認(&P)"));
  direction_ = new RadioGroup("DirectionRG", QStringLiteral("検索方向"),
                              {QStringLiteral("前方検索(&D)"), QStringLiteral("後方検索(&B)")}, 2);
  range_ = new RadioGroup("RangeRG", QStringLiteral("検索範囲"),
                          {QStringLiteral("ファイル全体(&G)"), QStringLiteral("選択範囲(&S)")}, 2);
  position_ = new RadioGroup("PositionRG", QStringLiteral("検索開始位置"),
                             {QStringLiteral("現在位置から(&F)"), QStringLiteral("最初から(&E)")}, 2);
  groups->addWidget(options, 0, 0, 3, 1);
  groups->addWidget(direction_, 0, 1);
  groups->addWidget(range_, 1, 1);
  groups->addWidget(position_, 2, 1);
  range_->OnClick = [this] {
    position_->setEnabled(!InSelection());
    if (InSelection()) position_->SetItemIndex(1);
    selFloating_->setEnabled(InSelection());
  };

  AddButton("OkBtn", QStringLiteral("置換"), mrOk);
  QPushButton* all = AddButton("AllBtn", QStringLiteral("全て置換(&A)"), mrAll);
  all->setToolTip(QStringLiteral("全て置換"));
  AddButton("CancelBtn", QStringLiteral("ｷｬﾝｾﾙ"), mrCancel);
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
  direction_->SetItemIndex(state.Has(soBackward));
  ShowRange(*range_, *position_, hasSelection);
  selFloating_->setEnabled(InSelection());

  if (Run(state) == mrCancel) return false;
  state.options = GetOptions();
  state.selFloating = selFloating_->isChecked();
  state.searchItems = UpdatedHistory(*searchText_);
  state.replaceItems = UpdatedHistory(*replaceText_);
  state.Save();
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
