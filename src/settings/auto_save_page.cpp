#include "documents/document_options.h"
#include "settings/options_page.h"

namespace vexlor {

namespace {

// What is saved unasked, and how much is kept.
class AutoSavePage : public OptionsPage {
 public:
  AutoSavePage() {
    const AutoSaveOptions usual(NoSettings());
    auto* targets = new QGroupBox(QStringLiteral("暗黙的な自動保存の対象"));
    auto* switches = new QVBoxLayout(targets);
    switches->addWidget(fields.Switch(usual.ProjectTabList, QStringLiteral("プロジェクトのタブ一覧リスト")));
    switches->addWidget(fields.Switch(usual.ProjectDesktop, QStringLiteral("プロジェクトデスクトップ")));
    switches->addWidget(fields.Switch(usual.ProjectHistory, QStringLiteral("プロジェクトファイル閲覧履歴")));
    switches->addWidget(fields.Switch(usual.ProjectDiagram, QStringLiteral("プロジェクトダイアグラムの表示状態")));

    auto* timing = new QHBoxLayout;
    timing->addWidget(fields.Number(usual.AutoSaveTiming));
    timing->addWidget(new QLabel(QStringLiteral("分毎")));
    auto* rows = MakeRows(this);
    rows->addRow(targets);
    rows->addRow(QStringLiteral("デスクトップファイル(.qzd)の最大差分記録行数:"),
                 fields.Number(usual.PatchRecordMaxCount));
    rows->addRow(fields.Switch(usual.OriginalBackup, QStringLiteral("文章保存時のオリジナルをバックアップ")));
    rows->addRow(QStringLiteral("文章の自動保存間隔:"), timing);
    rows->addRow(QStringLiteral("ファイル閲覧履歴の最大項目数:"), fields.Number(usual.ProjectMaxHistoryCount));
    rows->addRow(QStringLiteral("メッセージバッファの最大項目数:"), fields.Number(usual.MessageMaxHistoryCount));
  }
};

}  // namespace

std::unique_ptr<OptionsPage> MakeAutoSavePage(Workbench&) {
  return std::make_unique<AutoSavePage>();
}

}  // namespace vexlor
