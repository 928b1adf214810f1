/*
 * Builds the desktop page of the settings: tabs for general options, extras, picking and fonts.
 * The Make...Tab methods create most widgets through the inherited fields, starting from options
 * read without settings; Load then brings in the user's values and Store takes them back through
 * OptionsPage. What that doesn't cover is handled here: the box that shows the extras tab, the
 * marker list's form and the fonts tab. The buttons that erase histories work on the registry at
 * once and don't wait for Store.
 */
#include "controls/dialog_buttons.h"
#include "controls/ex_header.h"
#include "controls/file_dialog.h"
#include "controls/path_edit_dialog.h"
#include "documents/document_options.h"
#include "foundation/file_helpers.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "foundation/tool_macros.h"
#include "picking/mark_rules.h"
#include "picking/marker_dialog.h"
#include "picking/recognition_options.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "settings/desktop_fonts.h"
#include "settings/options_page.h"
#include "workbench/desktop_options.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// No is the default button, so pressing Enter by habit erases nothing. Any answer but Yes counts
// as a refusal.
bool Asks(const std::string& text, const char16_t* caption) {
  return ShowMessageBox(text, FromUnicode(caption), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                        MB_SETFOREGROUND | MB_TOPMOST) == IDYES;
}

void ForgetSearches() {
  constexpr char16_t caption[] = u"検索/置換履歴の抹消";
  if (!Asks(FromUnicode(u"検索/置換の全ての履歴を抹消しようとしています。\n続行しますか？"), caption)) return;
  Registry state;
  if (!state.OpenKey(RememberedKey("SearchAndReplace"), false)) return;
  state.DeleteSubKey("SearchItems");
  state.DeleteSubKey("ReplaceItems");
  // The file masks have a question of their own. It comes after the other two lists are deleted,
  // so a No here keeps just the masks.
  if (Asks(FromUnicode(u"ファイルマスクの履歴情報も抹消しますか？"), caption)) state.DeleteSubKey("FileMaskItems");
}

// The user can also choose to forget only those projects whose files are gone.
void ForgetRecentProjects() {
  constexpr char16_t caption[] = u"最近開いたプロジェクトの履歴抹消";
  constexpr char section[] = "RecentProjects";
  RegistryIniFile state(RememberedKey());
  // The history is read without a limit, so that entries beyond the configured maximum are checked
  // and written back as well.
  std::vector<std::string> kept = ReadHistoryList(state, section, std::numeric_limits<int>::max());
  // Existing files move to the front and missing ones behind them, each group in its old order.
  // The history thus keeps its order when the tail from gone onwards is erased.
  const auto gone =
      std::stable_partition(kept.begin(), kept.end(), [](const std::string& name) { return FileExists(name); });
  if (gone != kept.end()) {
    std::string text = FromUnicode(u"履歴に登録されている以下のプロジェクトファイルが存在しません。\n");
    // At most ten names are listed, to keep the message box to a bearable height. With 12 missing
    // files ten are shown and the line about omitted ones follows; with exactly 10 it doesn't.
    for (auto name = gone; name != kept.end() && name - gone < 10; ++name)
      text += "  " + ExtractFileName(*name) + " <" + ExtractFileDir(*name) + ">\n";
    if (kept.end() - gone > 10) text += FromUnicode(u"  (以下省略)\n");
    text += FromUnicode(u"\nこの存在しないファイルの履歴のみを削除しますか？");
    const int answer = ShowMessageBox(text, FromUnicode(caption), MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2,
                                      MB_SETFOREGROUND | MB_TOPMOST);
    if (answer == IDYES) {
      kept.erase(gone, kept.end());
      WriteHistoryList(kept, state, section);
    }
    // Yes has done its work and Cancel wants none. No goes on to the question about the whole
    // history, which is also where the function starts when no file is missing.
    if (answer != IDNO) return;
  }
  if (Asks(FromUnicode(u"最近開いたプロジェクトの全ての履歴を抹消しようとしています。\n続行しますか？"), caption))
    WriteHistoryList({}, state, section);
}

// The tabs are all built in the constructor, so the field pointers set by the Make...Tab methods
// are valid by the time Load or Store runs.
class DesktopPage : public OptionsPage {
 public:
  explicit DesktopPage(Workbench& workbench)
      : workbench_(workbench), tabs_(new QTabWidget), fonts_(new DesktopFonts(workbench)) {
    tabs_->setObjectName(u"PageControl1"_s);
    // MakeGeneralTab creates extra_, so it has to run before the connections below. The order of
    // the tabs matters too: the extras tab is addressed by its index 1.
    tabs_->addTab(MakeGeneralTab(), u"全般"_s);
    tabs_->addTab(MakeExtraTab(), u"拡張"_s);
    tabs_->addTab(MakePickingTab(), u"ピッキング"_s);
    tabs_->addTab(fonts_, u"フォント"_s);
    // A new check box is unticked and toggled comes only with a change, so the tab has to be
    // hidden here to match it.
    tabs_->setTabVisible(1, false);
    connect(extra_, &QCheckBox::toggled, this, [this](bool on) { tabs_->setTabVisible(1, on); });
    // toggled also comes from Load, while clicked comes from the user alone. So the first keeps
    // the tab's visibility right and the second marks a real choice.
    connect(extra_, &QCheckBox::clicked, this, [this] { extraTouched_ = true; });
    connect(tabs_, &QTabWidget::currentChanged, this, [this] {
      if (OnSubItemChanged) OnSubItemChanged();
    });
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(tabs_);
  }

  QString SubItem() const override { return tabs_->tabText(tabs_->currentIndex()); }

  void Load(TORVConfigFile& settings) override {
    OptionsPage::Load(settings);
    // The presence of the element is the setting itself; its values don't matter for the box.
    extra_->setChecked(settings.GetElement("Desktop/Extra"));
    extraTouched_ = false;
    fonts_->Load(settings);
  }

  void Store(TORVConfigFile& settings) override {
    // The text is normalised before the base class stores the fields, so that a list typed by hand
    // is saved in the same form as one from EditMarkers.
    markers_->setText(ToUnicode(NormalMarkers(FromUnicode(markers_->text()))));
    OptionsPage::Store(settings);
    fonts_->Store(settings);
    // The element is created only if the user has ticked the box and removed only if the user has
    // unticked it; an untouched box leaves the settings as they are. Removal comes after the
    // fields are stored, so that anything they wrote below the element goes with it.
    TORVConfigElement* extra = settings.GetElement("Desktop/Extra", extraTouched_ && extra_->isChecked());
    if (extra && extraTouched_ && !extra_->isChecked()) extra->Remove();
  }

 private:
  // Puts widgets side by side in a single widget, for places that take just one. The layout gives
  // them their parent, and the stretch at the end keeps them to the left.
  static QWidget* Line(std::initializer_list<QWidget*> widgets) {
    auto* line = new QWidget;
    auto* layout = new QHBoxLayout(line);
    layout->setContentsMargins(0, 0, 0, 0);
    for (QWidget* widget : widgets) layout->addWidget(widget);
    layout->addStretch();
    return line;
  }

  QWidget* MakeGeneralTab() {
    const DesktopOptions usual(NoSettings());
    auto* left = new QVBoxLayout;
    // The elements of the braced list must have one type for the loop to compile, so a setting of
    // another type needs a line of its own.
    for (auto [setting, caption] :
         {std::pair(&usual.DisplayClock, u"時計を表示"), std::pair(&usual.StandupMaximized, u"常に全画面表示で起動"),
          std::pair(&usual.StandupFullScreen, u"常にフルスクリーンで起動"),
          std::pair(&usual.SingleDisplayMode, u"一画面モード ( SDI )"),
          std::pair(&usual.MessageBeep, u"BG処理完了時に音を再生"),
          std::pair(&usual.DisplayOldMenuPopup, u"旧メニューポップアップ"),
          std::pair(&usual.DisplayOldProjectNode, u"旧プロジェクトノード表示形式"),
          std::pair(&usual.ProjectNodeShowLines, u"プロジェクトノードにツリーラインを表示"),
          std::pair(&usual.ProjectCurrentNodeArrow, u"プロジェクトの現行ノードに赤色矢印を表示")})
      left->addWidget(fields.Switch(*setting, QString::fromUtf16(caption)));
    extra_ = new QCheckBox(u"拡張機能"_s);
    extra_->setObjectName(u"ExtraCBox"_s);
    left->addWidget(extra_);
    left->addStretch();

    auto* right = new QVBoxLayout;
    right->addWidget(fields.Switch(usual.SmoothTabControl, u"スムースタブコントロール"_s));
    QCheckBox* oldTabs = fields.Switch(usual.DisplayOldTabControl, u"旧タブコントロール"_s);
    right->addWidget(oldTabs);
    auto* ofOldTabs = new QWidget;
    auto* oldRows = MakeRows(ofOldTabs);
    // The left margin sets these rows in under the box that they depend on.
    oldRows->setContentsMargins(18, 0, 0, 0);
    oldRows->addRow(fields.Switch(usual.IgnoreOldTabColors, u"旧タブの配色を無効化"_s));
    oldRows->addRow(u"旧タブの形状(&O):"_s, fields.Choice(usual.OldTabFormat, {u"タブ"_s, u"ボタン"_s, u"フラット"_s}));
    EnableWith(*oldTabs, {ofOldTabs});
    right->addWidget(ofOldTabs);

    auto* pull = new QGroupBox(u"フルスクリーンプルサイド"_s);
    auto* pullRows = new QVBoxLayout(pull);
    pullRows->addWidget(Line({new QLabel(u"効果:"_s),
                              fields.Choice(usual.PullSideAnimationKind, {u"なし"_s, u"フェード"_s, u"ｽｸﾛｰﾙ"_s}),
                              fields.Number(usual.PullSideAnimationTime), new QLabel(u"ms"_s)}));
    pullRows->addWidget(
        Line({fields.Switch(usual.FullScreenPullUp, u"上"_s), fields.Switch(usual.FullScreenPullDown, u"下"_s),
              fields.Switch(usual.FullScreenPullLeft, u"左右"_s)}));
    right->addWidget(pull);
    right->addStretch();

    // This layout has no widget of its own; adding it to the grid below gives its widgets their
    // parent.
    auto* rows = MakeRows(nullptr);
    QSpinBox* projects = fields.Number(usual.RecentProjectsHistoryMaxCount);
    projects->setToolTip(u"\"最近開いたプロジェクト\"に登録されるファイルの最大履歴数"_s);
    AddRow(*rows, u"プロジェクト閲覧の最大履歴数(&P):"_s, projects,
           MakeButton(u"抹消..."_s, "RemoveRecentProjectsHistoryBtn", ForgetRecentProjects));
    AddRow(*rows, u"検索/置換の最大履歴数(&S):"_s, fields.Number(usual.SearchHistoryMaxCount),
           MakeButton(u"抹消..."_s, "RemoveSearchHistoryBtn", ForgetSearches));
    rows->addRow(u"新規タブを開く場所(&T):"_s,
                 fields.Choice(usual.NewTabOpenPlace, {u"アクティブの右隣"_s, u"最後尾"_s}));

    auto* tab = new QWidget;
    auto* layout = new QGridLayout(tab);
    layout->addLayout(left, 0, 0);
    layout->addLayout(right, 0, 1);
    layout->addLayout(rows, 1, 0, 1, 2);
    // Row 2 is empty and takes the spare height, so the rows above stay together at the top.
    layout->setRowStretch(2, 1);
    return tab;
  }

  // The caption's key leads to the field, which has something beside it.
  static void AddRow(QFormLayout& rows, const QString& caption, QWidget* field, QWidget* beside) {
    // A form row would make a buddy of the whole line, which holds the button as well. An explicit
    // label lets the key in the caption, such as &P, go to the field itself.
    auto* label = new QLabel(caption);
    label->setBuddy(field);
    rows.addRow(label, Line({field, beside}));
  }

  QWidget* MakeExtraTab() {
    const ExtraOptions usual(NoSettings());
    auto* tab = new QWidget;
    auto* rows = MakeRows(tab);
    auto* note = new QLabel(
        u"※新しめの拡張機能です。機能がまだ万全ではない可能性があります。そのため、問題が見られる場合は、"
        "各チェックボックスをオフにしておいてください。"_s);
    note->setWordWrap(true);
    rows->addRow(note);
    for (auto [setting, caption] :
         {std::pair(&usual.FileReadAheadCaching, u"複数文章読込時にファイル先読キャッシュを有効にする"),
          std::pair(&usual.ExtColorPickerAsMaster, u"拡張色選択ダイアログをメインで使用する"),
          std::pair(&usual.NotifyFilesBackground, u"文章ファイルの更新確認処理をバックグラウンドで行う")})
      rows->addRow(fields.Switch(*setting, QString::fromUtf16(caption)));

    QCheckBox* parallel = fields.Switch(usual.FileSearchMultiThreading, u"ファイル検索を並列化する"_s);
    rows->addRow(parallel);
    QSpinBox* threads = fields.Number(usual.FileSearchNumMultiThreads);
    threads->setToolTip(u"ファイル検索を同時に行うスレッドの最大数（0で無制限)"_s);
    rows->addRow(u"最大同時検索ファイル数:"_s, threads);
    // The label made by addRow is greyed together with the field. labelForField finds it only once
    // the row has been added.
    EnableWith(*parallel, {threads, rows->labelForField(threads)});

    QCheckBox* log = fields.Switch(usual.OutputStatusLog, u"ステータスログをファイルに出力"_s);
    rows->addRow(log);
    logFile_ = fields.Text(usual.StatusLogFileName);
    QPushButton* browse = MakeButton(u"..."_s, "BrowseStatusLogBtn", [this] { BrowseStatusLog(); });
    browse->setFixedWidth(28);
    auto* line = new QHBoxLayout;
    line->addWidget(logFile_);
    line->addWidget(browse);
    auto* label = new QLabel(u"ログの出力先:"_s);
    rows->addRow(label, line);
    EnableWith(*log, {label, logFile_, browse});
    // A file is proposed when the user ticks the box and has none yet. As clicked doesn't come
    // from Load, settings with an empty name aren't altered by being shown.
    connect(log, &QCheckBox::clicked, this, [this](bool on) {
      if (on && logFile_->text().isEmpty()) logFile_->setText(ToUnicode(UserStatePath() + "vexlor.log"));
    });
    return tab;
  }

  void BrowseStatusLog() {
    const std::string name = FromUnicode(logFile_->text());
    // With Ctrl held the button shows the present file in Explorer instead of asking for another.
    // The name may hold macros, which are expanded for this.
    if (QApplication::keyboardModifiers() & Qt::ControlModifier) {
      ShowFileInExplorer(ExpandFileTagMacros(name));
      return;
    }
    const std::string chosen = SaveFileDialogBox(
        FromUnicode(u"ステータスログの出力先"),
        FromUnicode(u"ログファイル(*.log;*.txt)|*.log;*.txt|すべてのファイル(*.*)|*.*"), name, ".log", window());
    // An empty result means that no file was chosen, and the field keeps its text.
    if (chosen.empty()) return;
    logFile_->setText(ToUnicode(chosen));
    logFile_->selectAll();
    logFile_->setFocus();
  }

  QWidget* MakePickingTab() {
    const RecognitionOptions recognition(NoSettings());
    const DesktopOptions usual(NoSettings());
    auto* tab = new QWidget;
    auto* rows = MakeRows(tab);
    rows->addRow(fields.Switch(recognition.RecognizeTodo, u"TODOを解析する"_s));
    rows->addRow(fields.Switch(recognition.RecognizeMarker, u"マーカーを解析する"_s));
    // Kept as a member because Store and EditMarkers rewrite its text.
    markers_ = fields.Text(recognition.Markers);
    markers_->setToolTip(u"４文字の単語を「;」で区切ります。「:」の後に色を付けられます (例: BUGS:clRed)"_s);
    QPushButton* edit = MakeButton(u"..."_s, "MarkersBtn", [this] { EditMarkers(); });
    edit->setFixedWidth(28);
    auto* markers = new QHBoxLayout;
    markers->addWidget(markers_);
    markers->addWidget(edit);
    rows->addRow(u"マーカーリスト:"_s, markers);

    QCheckBox* headers = fields.Switch(recognition.RecognizeWordHeader, u"ワードヘッダーを解析する"_s);
    rows->addRow(headers);
    auto* ofHeaders = new QWidget;
    auto* headerRows = new QVBoxLayout(ofHeaders);
    headerRows->setContentsMargins(18, 0, 0, 0);
    QCheckBox* currentOnly = fields.Switch(recognition.RecognizeWordHeaderCurrentOnly, u"現行のヘッダのみ解析する"_s);
    QCheckBox* stacking = fields.Switch(recognition.RecognizeWordHeaderCurrentOnlyStacking,
                                        u"現行が切り替わっても一度解析したヘッダは除去しない"_s);
    headerRows->addWidget(currentOnly);
    headerRows->addWidget(stacking);
    // The two conditions nest: without headers the whole group is off, and within it the stacking
    // box also needs the one for the current header.
    EnableWith(*headers, {ofHeaders});
    EnableWith(*currentOnly, {stacking});
    rows->addRow(ofHeaders);

    QComboBox* priority = fields.Choice(
        recognition.RecognizePriority,
        {u"アイドル"_s, u"低い"_s, u"通常以下"_s, u"通常"_s, u"通常以上"_s, u"高い"_s, u"リアルタイム"_s});
    priority->setToolTip(u"処理に遅延が生じる場合は、解析優先度を高くすると解決することがあります。"_s);
    rows->addRow(u"解析優先度:"_s, priority);
    QSpinBox* threads = fields.Number(recognition.RecognizeMaxActive);
    threads->setToolTip(u"解析スレッドを同時に立ち上げる最大数（0で無制限)"_s);
    rows->addRow(u"解析スレッド数:"_s, threads);

    QComboBox* marks = fields.Choice(usual.ExHeaderMarkType, {u"立体的な形状"_s, u"単色のフラット"_s, u"OS依存"_s});
    auto* sample = new TExHeader;
    sample->setObjectName(u"MarkHeader"_s);
    sample->Add({.Text = u"テスト"_s, .Width = 100, .Mark = mkAscend});
    sample->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    sample->setFixedWidth(102);
    // The sample sorts nothing. A click just turns its mark over, so that both directions can be
    // seen in the chosen style.
    sample->OnSectionClick = [sample](int index) {
      sample->SetMark(index, sample->Section(index).Mark == mkAscend ? mkDescend : mkAscend);
    };
    // The index is cast straight to TMarkType, so the captions above have to stand in the order of
    // that enumeration. currentIndexChanged also comes when code selects an entry, which keeps the
    // sample right after loading.
    connect(marks, &QComboBox::currentIndexChanged, this,
            [sample](int type) { sample->SetMarkType(static_cast<TMarkType>(type)); });
    rows->addRow(u"並替マークの選択:"_s, Line({marks, sample}));

    rows->addRow(u"初期ピッキング欄:"_s,
                 fields.Choice(usual.InitialPicking, {"", "Message", "Todo", "Mark", "Header"},
                               {u"(デフォルト)"_s, u"メッセージ"_s, u"TODO"_s, u"マーカー"_s, u"ワードヘッダ"_s}));
    rows->addRow(u"ピッキングフィルタの履歴と補完:"_s,
                 fields.Choice(usual.PickingAutoCompleteMode, {u"(なし)"_s, u"サジェスト"_s, u"自動追記"_s,
                                                               u"サジェスト+自動追記"_s, u"履歴記録参照のみ"_s}));
    rows->addRow(fields.Switch(usual.DisplayPickingFilter, u"ステータスバーにピッキングフィルタボタンを配置する"_s));
    rows->addRow(fields.Switch(usual.DisplayPickingSwitcher, u"ステータスバーにピッキング切替ボタンを配置する"_s));
    rows->addRow(u"ステータスバーに配置するボタンの間隔:"_s, fields.Number(usual.PickingButtonWidth));
    return tab;
  }

  void EditMarkers() {
    std::string markers = FromUnicode(markers_->text());
    // The list dialog calls this for a single entry. Only the entry's text is used, and the marker
    // dialog needs the data module, which is why the page holds the workbench.
    const auto edit = [this](const std::string&, const std::string& entry) {
      return EditMarkerEntry(entry, workbench_.dataModule, window());
    };
    // The dialog works on a copy of the text, so the field is unchanged when it is cancelled.
    if (!TPathEditDlg(window()).Execute(FromUnicode(u"マーカーリスト(４文字)"), markers, edit)) return;
    markers_->setText(ToUnicode(NormalMarkers(markers)));
    markers_->selectAll();
  }

  Workbench& workbench_;
  QTabWidget* tabs_;
  DesktopFonts* fonts_;
  QCheckBox* extra_;
  // Set by the user's click and cleared by Load; Store heeds the box only while this is true.
  bool extraTouched_ = false;
  QLineEdit *logFile_, *markers_;
};

}  // namespace

std::unique_ptr<OptionsPage> MakeDesktopPage(Workbench& workbench) {
  return std::make_unique<DesktopPage>(workbench);
}

}  // namespace vexlor
