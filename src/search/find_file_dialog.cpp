/*
 * Lets the user say where to search or replace in many files, and keeps the answers for the next
 * time. The base class builds, shows and reads the part with target, folder and masks, and the two
 * dialogs add their own options to it. Execute loads the stored state, shows it, runs the dialog
 * and saves the state unless the user cancels. The getters read the controls, not that state.
 * Radio buttons must stand in the order of FileSearchTarget, since their index is cast to it and
 * back.
 */
#include "search/find_file_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "controls/dialog_buttons.h"
#include "controls/path_edit_dialog.h"
#include "foundation/file_helpers.h"
#include "foundation/folder_browser.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "search/document_search.h"
#include "search/file_walk.h"

namespace vexlor {

namespace {

struct FolderAndMasks {
  std::string folder;
  std::string masks;
};

FolderAndMasks Split(const std::string& typed) {
  const std::string text = ExpandHome(typed), folder = FolderWithMasks(text);
  if (folder.empty()) return {ExtractFileDir(text), ""};
  return {ExcludeTrailingSlash(folder), text.substr(folder.size())};
}

}  // namespace

FileSearchDialog::FileSearchDialog(const QString& caption) : SearchDialog(caption) {}

std::string FileSearchDialog::FileMask() const {
  return fileMask_->Text();
}

bool FileSearchDialog::SubDirectories() const {
  return subDirectories_->isChecked();
}

void FileSearchDialog::AddTargets(QGridLayout& groups, QGroupBox* options, const QStringList& targets) {
  target_ = new RadioGroup("SearchTargetCBox", u"対象"_s, targets, 2);
  target_->OnClick = [this] { UpdateTarget(); };

  folderGroup_ = new QGroupBox(u"ディレクトリ検索オプション"_s);
  folderGroup_->setObjectName(u"DirectoryGroupBox"_s);
  auto* layout = new QGridLayout(folderGroup_);
  fileMask_ = new TAutoCompleteComboBox;
  fileMask_->setObjectName(u"FileMaskComboBox"_s);
  // Keeps a long path in the history from widening the dialog.
  fileMask_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  auto* caption = new QLabel(u"ファイルマスク(&M):"_s);
  caption->setBuddy(fileMask_);
  subDirectories_ = new QCheckBox(u"サブディレクトリを含める(&S)"_s);
  subDirectories_->setObjectName(u"SubDirectoryCBox"_s);
  layout->addWidget(caption, 0, 0);
  layout->addWidget(fileMask_, 0, 1, 1, 3);
  layout->addWidget(subDirectories_, 1, 1);
  layout->addWidget(MakeButton(u"..."_s, "FileMaskEditBtn", [this] { EditMasks(); }), 1, 2);
  layout->addWidget(MakeButton(u"参照(&B)..."_s, "DirectoryBrowseBtn", [this] { Browse(); }), 1, 3);
  layout->setColumnStretch(1, 1);

  groups.addWidget(options, 0, 0);
  groups.addWidget(target_, 0, 1);
  groups.addWidget(folderGroup_, 1, 0, 1, 2);
  // Has to come last, as it needs both the target buttons and the folder group.
  UpdateTarget();
}

// Folder and masks matter for one target only, so they are disabled for the others. A derived
// dialog adds its own rule through OnTarget.
void FileSearchDialog::UpdateTarget() {
  folderGroup_->setEnabled(GetTarget() == FileSearchTarget::Folder);
  if (OnTarget) OnTarget();
}

// Relies on Project and ExpandedNodes being the first two values of the enum.
bool FileSearchDialog::IsReplaced(int target) const {
  return !ProjectHasFiles && target <= static_cast<int>(FileSearchTarget::ExpandedNodes);
}

// Proposes the first entry of the history, or FirstFolder while the history is empty. A stored
// target of 0 or 1 is shown as OpenFiles when the project has no files.
void FileSearchDialog::ShowFiles(const CTransitSearchFileMask& files, int target) {
  ShowHistory(*fileMask_, files.fileMaskItems, files.fileMaskItems.empty() ? FirstFolder : files.fileMaskItems.front());
  subDirectories_->setChecked(files.subDirectories);
  SetTarget(IsReplaced(target) ? FileSearchTarget::OpenFiles : static_cast<FileSearchTarget>(target));
}

// `target` must come in as it was loaded. If it was 0, the project has no files and the user
// leaves OpenFiles chosen, it stays 0, so that the project is proposed again once it has files.
// Choosing Folder instead makes it 3.
void FileSearchDialog::ReadFiles(CTransitSearchFileMask& files, int& target) const {
  // A mask that plays no part in this search doesn't enter the history.
  if (GetTarget() == FileSearchTarget::Folder) files.fileMaskItems = UpdatedHistory(*fileMask_);
  files.subDirectories = subDirectories_->isChecked();
  if (!IsReplaced(target) || GetTarget() != FileSearchTarget::OpenFiles) target = static_cast<int>(GetTarget());
}

void FileSearchDialog::Browse() {
  const FolderAndMasks parts = Split(FileMask());
  TFolderBrowser browser(this);
  browser.Folder = parts.folder;
  // Only the folder is exchanged. The masks found behind the old one are put back.
  if (browser.Execute(FromUnicode(u"検索パスを選択してください。"))) SetFolderAndMasks(browser.Folder, parts.masks);
}

void FileSearchDialog::EditMasks() {
  FolderAndMasks parts = Split(FileMask());
  // Here the folder stays and the masks are edited in place. The text changes only when the user
  // confirms.
  if (TPathEditDlg(this).Execute(FromUnicode(u"マスク(ワイルドカード)"), parts.masks))
    SetFolderAndMasks(parts.folder, parts.masks);
}

void FileSearchDialog::SetFolderAndMasks(const std::string& folder, const std::string& masks) {
  // A folder such as "/" already ends with a slash and must not get a second one.
  fileMask_->SetText(masks.empty() ? folder : folder.ends_with('/') ? folder + masks : folder + '/' + masks);
  fileMask_->SelectAll();
  fileMask_->setFocus();
}

TFindFileDlg::TFindFileDlg() : FileSearchDialog(u"ファイル検索"_s) {
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  AddTargets(*groups,
             AddOptions({u"大/小文字区別(&C)"_s, u"ワード検索(&W)"_s, u"正規表現検索(&X)"_s, u"拡張正規表現(&Z)"_s}),
             {u"プロジェクトの全ファイル(&P)"_s, u"プロジェクトの展開ノード(&N)"_s, u"開いているファイル(&O)"_s,
              u"指定ディレクトリ内(&D)"_s, u"現在編集中のファイル(&E)"_s, u"プロジェクト検索パス(&G)"_s});
  AddButton("OkBtn", u"検索"_s, mrOk);
  AddButton("CancelBtn", u"ｷｬﾝｾﾙ"_s, mrCancel);
}

// Cancelling returns before the choices are read or saved. A confirmed but empty text is saved
// with the rest, yet still gives false, so that no search begins.
bool TFindFileDlg::Execute(const std::string& searchText) {
  CTransitSearchFile state;
  state.Load();
  ShowOptions(state);
  ShowSearchText(state, searchText);
  ShowFiles(state.files, state.target);
  if (Run(state) == mrCancel) return false;
  ReadOptions(state);
  state.searchItems = UpdatedHistory(*searchText_);
  ReadFiles(state.files, state.target);
  state.Save();
  return !SearchText().empty();
}

// Fills a fresh state from the check boxes and never saves it, so the answer is what the dialog
// shows now.
SearchOptions TFindFileDlg::GetOptions() const {
  CTransitSearchBase state;
  ReadOptions(state);
  return state.options;
}

// Offers only the first four targets, which keeps their indexes equal to the values of the enum.
TReplaceFileDlg::TReplaceFileDlg() : FileSearchDialog(u"ファイル置換"_s) {
  replaceText_ = AddCombo("ReplaceTextComboBox", u"置換文字列(&R):"_s);
  auto* groups = new QGridLayout;
  content_->addLayout(groups);
  QGroupBox* options =
      AddOptions({u"大/小文字区別(&C)"_s, u"ワード検索(&W)"_s, u"正規表現検索置換[Perl互換正規表現](&X)"_s,
                  u"正規表現検索に拡張正規表現を使用する(&Z)"_s});
  openReplacedFiles_ = AddOption(*options, "OpenReplacedFilesCBox", u"ファイルへ適用する前に編集した状態で開く(&A)"_s);
  // OnTarget is still empty during this call, so the first UpdateTarget concerns the folder group
  // only.
  AddTargets(*groups, options,
             {u"プロジェクトの全ファイル(&P)"_s, u"プロジェクトの展開ノード(&N)"_s, u"開いているファイル(&O)"_s,
              u"指定ディレクトリ内(&D)"_s});
  // Open files are edited documents already.
  OnTarget = [this] { openReplacedFiles_->setEnabled(GetTarget() != FileSearchTarget::OpenFiles); };
  simulation_ = new QCheckBox(u"実際の置換動作をシミュレートする(&L)"_s);
  simulation_->setObjectName(u"SimulationCBox"_s);
  content_->addWidget(simulation_);
  AddButton("BitBtn1", u"置換"_s, mrOk);
  AddButton("BitBtn2", u"ｷｬﾝｾﾙ"_s, mrCancel);
}

bool TReplaceFileDlg::Execute(const std::string& searchText, const std::string& replaceText) {
  CTransitReplaceFile state;
  state.Load();
  ShowOptions(state);
  ShowSearchText(state, searchText);
  ShowHistory(*replaceText_, state.replaceItems, CutSearchText(replaceText));
  ShowFiles(state.files, state.target);
  openReplacedFiles_->setChecked(state.openReplacedFiles);
  simulation_->setChecked(state.simulation);
  if (Run(state) == mrCancel) return false;
  ReadOptions(state);
  state.searchItems = UpdatedHistory(*searchText_);
  state.replaceItems = UpdatedHistory(*replaceText_);
  // Needs the target that Load has put into the state, because ReadFiles may decide to keep it.
  ReadFiles(state.files, state.target);
  state.openReplacedFiles = openReplacedFiles_->isChecked();
  state.simulation = simulation_->isChecked();
  state.Save();
  // Only the search text is required. An empty replacement is accepted, too.
  return !SearchText().empty();
}

std::string TReplaceFileDlg::ReplaceText() const {
  return replaceText_->Text();
}

SearchOptions TReplaceFileDlg::GetOptions() const {
  CTransitSearchBase state;
  ReadOptions(state);
  return state.options;
}

bool TReplaceFileDlg::OpenReplacedFiles() const {
  return openReplacedFiles_->isChecked();
}

bool TReplaceFileDlg::Simulation() const {
  return simulation_->isChecked();
}

}  // namespace vexlor
