/*
 * Builds the options page for automatic saving: a group of four switches for what is saved
 * unasked, then rows for intervals, limits and the backup. The page keeps no state and overrides
 * nothing, so loading and storing are left to the base class and to the fields that make each
 * control.
 */
#include "documents/document_options.h"
#include "settings/options_page.h"

namespace vexlor {

namespace {

// What is saved unasked, and how much is kept.
class AutoSavePage : public OptionsPage {
 public:
  AutoSavePage() {
    // Read from no settings, so these are the defaults and not the user's values.
    const AutoSaveOptions usual(NoSettings());
    auto* targets = new QGroupBox(u"暗黙的な自動保存の対象"_s);
    auto* switches = new QVBoxLayout(targets);
    switches->addWidget(fields.Switch(usual.ProjectTabList, u"プロジェクトのタブ一覧リスト"_s));
    switches->addWidget(fields.Switch(usual.ProjectDesktop, u"プロジェクトデスクトップ"_s));
    switches->addWidget(fields.Switch(usual.ProjectHistory, u"プロジェクトファイル閲覧履歴"_s));
    switches->addWidget(fields.Switch(usual.ProjectDiagram, u"プロジェクトダイアグラムの表示状態"_s));

    // A form row takes one field, so the number and its unit share a layout.
    auto* timing = new QHBoxLayout;
    timing->addWidget(fields.Number(usual.AutoSaveTiming));
    timing->addWidget(new QLabel(u"分毎"_s));
    auto* rows = MakeRows(this);
    rows->addRow(targets);
    rows->addRow(u"デスクトップファイル(.qzd)の最大差分記録行数:"_s, fields.Number(usual.PatchRecordMaxCount));
    rows->addRow(fields.Switch(usual.OriginalBackup, u"文章保存時のオリジナルをバックアップ"_s));
    rows->addRow(u"文章の自動保存間隔:"_s, timing);
    rows->addRow(u"ファイル閲覧履歴の最大項目数:"_s, fields.Number(usual.ProjectMaxHistoryCount));
    rows->addRow(u"メッセージバッファの最大項目数:"_s, fields.Number(usual.MessageMaxHistoryCount));
  }
};

}  // namespace

std::unique_ptr<OptionsPage> MakeAutoSavePage(Workbench&) {
  return std::make_unique<AutoSavePage>();
}

}  // namespace vexlor
