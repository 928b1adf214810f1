/*
 * Asks for a text to find in one document, along with direction, range and starting place. The
 * button that highlights all hits has two results, chosen by Ctrl, and its shortcuts give the same
 * two. Text and direction go into the stored state, while callers get range and position from the
 * controls.
 */
#include "search/find_text_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/messages.h"

namespace vexlor {

TFindTextDlg::TFindTextDlg() : SearchDialog(u"検索"_s) {
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  groups->addWidget(
      AddOptions({u"大/小文字区別(&C)"_s, u"ワード検索(&W)"_s, u"正規表現検索(&X)"_s, u"拡張正規表現(&Z)"_s}), 0, 0, 2,
      1);
  direction_ = new RadioGroup("DirectionRG", u"検索方向"_s, {u"前方検索(&D)"_s, u"後方検索(&B)"_s}, 2);
  range_ = new RadioGroup("RangeRG", u"検索範囲"_s, {u"ファイル全体(&G)"_s, u"選択範囲(&S)"_s}, 1);
  position_ = new RadioGroup("PositionRG", u"検索開始位置"_s, {u"現在位置から(&F)"_s, u"最初から(&E)"_s}, 1);
  groups->addWidget(direction_, 0, 1, 1, 2);
  groups->addWidget(range_, 1, 1);
  groups->addWidget(position_, 1, 2);
  // For a selection the position is set to the start and locked. It stays there when the whole
  // file is chosen again.
  range_->OnClick = [this] {
    position_->setEnabled(!InSelection());
    if (InSelection()) position_->SetItemIndex(1);
  };

  AddButton("OkBtn", u"検索"_s, mrOk);
  all_ = AddButton("AllBtn", u"全て強調表示(&A)"_s, mrAll);
  AddButton("CancelBtn", u"ｷｬﾝｾﾙ"_s, mrCancel);
  // Cuts the button's connections to this dialog, so that a click is answered only by the handler
  // below, which looks at Ctrl.
  all_->disconnect(this);
  connect(all_, &QPushButton::clicked, this,
          [this] { Answer(QGuiApplication::keyboardModifiers() & Qt::ControlModifier ? mrYesToAll : mrAll); });
  all_->setToolTip(u"全て強調表示\n<Ctrl>+<ｸﾘｯｸ> … 現行の強調表示結果に更に追加"_s);
  auto shortcut = [this](QKeyCombination key, int result, bool atOnce) {
    connect(new QShortcut(key, this), &QShortcut::activated, this, [=, this] {
      // The shortcuts belong to the dialog, so disabling the button doesn't stop them by itself.
      if (!all_->isEnabled()) return;
      if (atOnce)
        done(result);
      else
        Answer(result);
    });
  };
  for (Qt::Key enter : {Qt::Key_Return, Qt::Key_Enter}) {
    shortcut(Qt::ALT | enter, mrAll, false);
    shortcut(Qt::CTRL | Qt::ALT | enter, mrYesToAll, false);
  }
  shortcut(Qt::CTRL | Qt::ALT | Qt::Key_A, mrYesToAll, true);
}

void TFindTextDlg::SetAllEnabled(bool enabled) {
  all_->setEnabled(enabled);
}

bool TFindTextDlg::Execute(const std::string& searchText, bool hasSelection) {
  CTransitSearchText state;
  state.Load();
  ShowOptions(state);
  ShowSearchText(state, searchText);
  // False and true serve as the indexes: 0 is forward, 1 is backward.
  direction_->SetItemIndex(state.Has(soBackward));
  ShowRange(*range_, *position_, hasSelection);

  if (Run(state) == mrCancel) return false;
  ReadOptions(state);
  state.Set(soBackward, direction_->ItemIndex() == 1);
  state.searchItems = UpdatedHistory(*searchText_);
  state.Save();
  return !SearchText().empty();
}

SearchOptions TFindTextDlg::GetOptions() const {
  CTransitSearchBase state;
  ReadOptions(state);
  // These buttons are this class's own, so the direction is added after ReadOptions, as in
  // Execute.
  state.Set(soBackward, direction_->ItemIndex() == 1);
  return state.options;
}

}  // namespace vexlor
