/*
 * Puts the shared frame of editor options above a row of settings that the page owns. The two have
 * separate sets of fields, so Load and Store have to serve both. The scroll size has a second
 * role: while its box is unticked it is disabled and shows the system's value, and ownScrollSize_
 * keeps the user's number meanwhile.
 */
#include "controls/option_editor_frame.h"
#include "editor/editor_options.h"
#include "settings/options_page.h"

namespace vexlor {

namespace {

// How editors behave and what they show, with what no project can have otherwise below.
class EditorPage : public OptionsPage {
 public:
  EditorPage() : frame_(new TOptionEditorFrame) {
    const EditorOptions usual(NoSettings());
    scrolls_ = fields.Switch(usual.LineScrollEnabled, u"行間ｽｸﾛｰﾙ幅(&L):"_s);
    scrolls_->setToolTip(u"このチェックを外すとシステムのマウス設定のスクロール幅に準拠します。"_s);
    scrollSize_ = fields.Number(usual.LineScrollSize);
    scrollSize_->setToolTip(u"0 >= : 行数単位, -1 : ページ単位"_s);
    // clicked doesn't come from Load, so opening the page never moves the focus here.
    connect(scrolls_, &QCheckBox::clicked, this, [this](bool on) {
      ShowScrollSize(on);
      if (!on) return;
      scrollSize_->setFocus();
      scrollSize_->selectAll();
    });
    QSpinBox* undoDepth = fields.Number(usual.UndoBufferDepth);
    auto* undoLabel = new QLabel(u"取消バッファ深度(&U):"_s);
    undoLabel->setBuddy(undoDepth);

    auto* bottom = new QHBoxLayout;
    bottom->addWidget(fields.Switch(usual.BRIEFCursor, u"BRIEF互換カーソル"_s));
    bottom->addStretch();
    for (QWidget* each : std::initializer_list<QWidget*>{scrolls_, scrollSize_, undoLabel, undoDepth})
      bottom->addWidget(each);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(frame_);
    layout->addLayout(bottom);
    layout->addStretch();
  }

  void Load(TORVConfigFile& settings) override {
    frame_->fields.Load(*settings.Top());
    OptionsPage::Load(settings);
    // The loaded value has to be taken before ShowScrollSize may replace it with the system's.
    ownScrollSize_ = scrollSize_->value();
    ShowScrollSize(scrolls_->isChecked());
  }

  void Store(TORVConfigFile& settings) override {
    frame_->fields.Store(*settings.Top());
    OptionsPage::Store(settings);
  }

 private:
  // Without one of its own the field shows that of the system.
  void ShowScrollSize(bool own) {
    // This change isn't the user's, so listeners of the field aren't told.
    const QSignalBlocker quiet(scrollSize_);
    // Only an enabled field holds the user's number. With 5 of one's own and 3 from the system,
    // unticking keeps 5 and shows 3; a second call finds the field disabled and doesn't overwrite
    // the 5, which returns with the tick.
    if (!own && scrollSize_->isEnabled()) ownScrollSize_ = scrollSize_->value();
    scrollSize_->setEnabled(own);
    scrollSize_->setValue(own ? ownScrollSize_ : QApplication::wheelScrollLines());
  }

  TOptionEditorFrame* frame_;
  QCheckBox* scrolls_;
  QSpinBox* scrollSize_;
  int ownScrollSize_ = 0;
};

}  // namespace

std::unique_ptr<OptionsPage> MakeEditorSettingsPage(Workbench&) {
  return std::make_unique<EditorPage>();
}

}  // namespace vexlor
