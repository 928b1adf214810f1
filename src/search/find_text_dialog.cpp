#include "search/find_text_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/messages.h"

namespace vexlor {

TFindTextDlg::TFindTextDlg() : SearchDialog(QStringLiteral("検索")) {
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  groups->addWidget(AddOptions({QStringLiteral("大/小文字区別(&C)"), QStringLiteral("ワード検索(&W)"),
                                QStringLiteral("正規表現検索(&X)"), QStringLiteral("拡張正規表現(&Z)")}),
                    0, 0, 2, 1);
  direction_ = new RadioGroup("DirectionRG", QStringLiteral("検索方向"),
                              {QStringLiteral("前方検索(&D)"), QStringLiteral("後方検索(&B)")}, 2);
  range_ = new RadioGroup("RangeRG", QStringLiteral("検索範囲"),
                          {QStringLiteral("ファイル全体(&G)"), QStringLiteral("選択範囲(&S)")}, 1);
  position_ = new RadioGroup("PositionRG", QStringLiteral("検索開始位置"),
                             {QStringLiteral("現在位置から(&F)"), QStringLiteral("最初から(&E)")}, 1);
  groups->addWidget(direction_, 0, 1, 1, 2);
  groups->addWidget(range_, 1, 1);
  groups->addWidget(position_, 1, 2);
  range_->OnClick = [this] {
    position_->setEnabled(!InSelection());
    if (InSelection()) position_->SetItemIndex(1);
  };

  AddButton("OkBtn", QStringLiteral("検索"), mrOk);
  all_ = AddButton("AllBtn", QStringLiteral("全て強調表示(&A)"), mrAll);
  AddButton("CancelBtn", QStringLiteral("ｷｬﾝｾﾙ"), mrCancel);
  all_->disconnect(this);
  connect(all_, &QPushButton::clicked, this,
          [this] { Answer(QGuiApplication::keyboardModifiers() & Qt::ControlModifier ? mrYesToAll : mrAll); });
  all_->setToolTip(QStringLiteral("全て強調表示\n<Ctrl>+<ｸﾘｯｸ> … 現行の強調表示結果に更に追加"));
  auto shortcut = [this](QKeyCombination key, int result, bool atOnce) {
    connect(new QShortcut(key, this), &QShortcut::activated, this, [=, this] {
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
  state.Set(soBackward, direction_->ItemIndex() == 1);
  return state.options;
}

}  // namespace vexlor
