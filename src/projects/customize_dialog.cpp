#include "projects/customize_dialog.h"

#include "controls/dialog_buttons.h"
#include "controls/file_dialog.h"
#include "controls/hot_key_edit.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/folder_browser.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"
#include "projects/commands.h"

namespace vexlor {

namespace {

void Refuse(QStringView text, QStringView caption) {
  ShowMessageBox(FromUnicode(text), FromUnicode(caption), MB_OK | MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
}

}  // namespace

CustomizeDialog::CustomizeDialog(QWidget* owner, const QString& caption) : QDialog(owner) {
  setWindowTitle(caption);
  edited_.PatchDisabled = true;
  list_ = new QListWidget;
  list_->setObjectName(u"CompositionListBox"_s);
  up_ = MakeButton(u"↑"_s, "", [this] { Move(-1); });
  down_ = MakeButton(u"↓"_s, "", [this] { Move(1); });
  add_ = MakeButton(u"追加(&A)"_s, "", [this] { Add(); });
  update_ = MakeButton(u"更新(&U)"_s, "", [this] { Update(); });
  delete_ = MakeButton(u"削除(&D)"_s, "", [this] { Delete(); });
  title_ = new QLineEdit;
  title_->setObjectName(u"TitleEd"_s);
  fields_ = new QFormLayout;
  fields_->addRow(u"タイトル(&T):"_s, title_);
}

QLineEdit* CustomizeDialog::AddText(const char* value, const QString& label, bool browse) {
  auto* field = new QLineEdit;
  field->setObjectName(QString::fromLatin1(value));
  texts_.emplace_back(value, field);
  if (!browse) {
    fields_->addRow(label, field);
    return field;
  }
  QPushButton* button = MakeButton(u"..."_s, "", [=, this] { BrowseField(value); });
  button->setFixedWidth(28);
  auto* row = new QHBoxLayout;
  row->addWidget(field);
  row->addWidget(button);
  fields_->addRow(label, row);
  static_cast<QLabel*>(fields_->labelForField(row))->setBuddy(field);
  return field;
}

void CustomizeDialog::AddSwitch(const char* value, const QString& label, const QString& hint) {
  auto* box = new QCheckBox(label);
  box->setToolTip(hint);
  switches_.emplace_back(value, box);
  fields_->addRow(QString(), box);
}

void CustomizeDialog::AddCommonFields() {
  hotKey_ = new HotKeyEdit;
  hotKey_->setObjectName(u"HotKey"_s);
  fields_->addRow(u"ショートカット(&S):"_s, hotKey_);
  AddText("Hint", u"ヒント(&H):"_s);
  AddText("MenuTag", u"メニュータグ(&M):"_s);
}

// The layout comes last: Tab goes through the fields in the order in which they get into the dialog.
void CustomizeDialog::Finish() {
  auto* arrows = new QHBoxLayout;
  arrows->addWidget(up_);
  arrows->addWidget(down_);
  auto* left = new QVBoxLayout;
  left->addWidget(list_);
  left->addLayout(arrows);
  auto* changes = new QHBoxLayout;
  changes->addStretch();
  for (QPushButton* change : {add_, update_, delete_}) changes->addWidget(change);
  auto* right = new QVBoxLayout;
  right->addLayout(fields_);
  right->addStretch();
  right->addLayout(changes);
  auto* top = new QHBoxLayout;
  top->addLayout(left, 2);
  top->addLayout(right, 3);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(top);
  layout->addWidget(MakeDialogButtons(*this));
  resize(640, 360);

  const auto changed = [this] { UpdateButtons(); };
  for (QLineEdit* field : findChildren<QLineEdit*>()) connect(field, &QLineEdit::textChanged, this, changed);
  for (auto& each : switches_) connect(each.second, &QCheckBox::clicked, this, changed);
  connect(list_, &QListWidget::currentRowChanged, this, [this] { Show(); });
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
}

QLineEdit* CustomizeDialog::TextField(std::string_view value) const {
  for (auto [name, field] : texts_)
    if (name == value) return field;
  return nullptr;
}

bool CustomizeDialog::Execute(TORVConfigElement& list) {
  edited_.Top()->Assign(list, false);
  // The stored entries are in the order in which they were made.
  edited_.Top()->SortChildren(false, [](const TORVConfigElement* a, const TORVConfigElement* b) {
    const int order = a->ReadInteger("Priority", 0) - b->ReadInteger("Priority", 0);
    return order ? order : CompareMBCSNoCase(a->Caption(), b->Caption());
  });
  for (int i = 0; i < edited_.Top()->GetChildCount(); ++i)
    list_->addItem(ToUnicode(edited_.Top()->GetChild(i)->Caption()));
  list_->setCurrentRow(-1);
  Show();
  findChild<QPushButton*>(u"OkBtn"_s)->setFocus();
  if (exec() != Accepted) return false;
  for (int i = 0; i < edited_.Top()->GetChildCount(); ++i) edited_.Top()->GetChild(i)->WriteInteger("Priority", i);
  list.Assign(*edited_.Top(), false);
  return true;
}

TORVConfigElement* CustomizeDialog::Selected() const {
  const int row = list_->currentRow();
  return row < 0 ? nullptr : edited_.Top()->GetChild(row);
}

void CustomizeDialog::Show() {
  const TORVConfigElement* entry = Selected();
  title_->setText(entry ? ToUnicode(entry->Caption()) : QString());
  for (auto [value, field] : texts_) field->setText(entry ? ToUnicode(entry->ReadString(value, "")) : QString());
  for (auto [value, box] : switches_) box->setChecked(entry && entry->ReadBool(value, false));
  hotKey_->SetHotKey(entry ? static_cast<TShortCut>(entry->ReadInteger("ShortCut", 0)) : 0);
  UpdateButtons();
  update_->setEnabled(false);
}

void CustomizeDialog::UpdateButtons() {
  const bool selected = list_->currentRow() >= 0;
  const QString title = title_->text();
  const std::string file = FromUnicode(TextField("FileName")->text());
  const bool usable = !title.isEmpty() && IsUsable(PreviewFileTagMacros(file));
  update_->setEnabled(usable && selected);
  add_->setEnabled(usable && list_->findItems(title, Qt::MatchExactly | Qt::MatchCaseSensitive).isEmpty());
  for (QPushButton* button : {delete_, up_, down_}) button->setEnabled(selected);
}

bool CustomizeDialog::IsUsable(const std::string& fileName) const {
  return FileExists(fileName);
}

// The tag names the command for scripts and settings.
bool CustomizeDialog::IsMenuTagValid() {
  static const QRegularExpression name(u"^([A-Za-z_][A-Za-z0-9_]*)?$"_s);
  if (name.match(TextField("MenuTag")->text()).hasMatch()) return true;
  Refuse(
      u"メニュータグに不正な文字が含まれています。\nメニュータグに利用できる文字は、数字以外で始まる A～Z, 0～9 ,_ "
      u"に限られます。",
      u"メニュータグが不正");
  return false;
}

void CustomizeDialog::Write(TORVConfigElement& entry) const {
  for (auto [value, field] : texts_) entry.WriteString(value, FromUnicode(field->text()));
  for (auto [value, box] : switches_) entry.WriteBool(value, box->isChecked());
  entry.WriteInteger("ShortCut", hotKey_->HotKey());
}

void CustomizeDialog::Add() {
  const std::string title = FromUnicode(title_->text());
  if (edited_.Top()->GetChildByCaption(title)) return Refuse(u"構成名が重複しています。", u"追加エラー");
  if (!IsMenuTagValid()) return;
  Write(*edited_.Top()->AddChild(title));
  list_->addItem(title_->text());
  list_->setCurrentRow(list_->count() - 1);
  add_->setEnabled(false);
}

void CustomizeDialog::Update() {
  TORVConfigElement& entry = *Selected();
  const std::string title = MakeSafeFileName(FromUnicode(title_->text()));
  if (title != entry.Caption() && edited_.Top()->GetChildByCaption(title))
    return Refuse(u"構成名が重複しています。", u"変更エラー");
  if (!IsMenuTagValid()) return;
  entry.SetCaption(title);
  Write(entry);
  list_->currentItem()->setText(ToUnicode(title));
  Show();
}

// Why nothing can be made of what the user has typed; empty when there is no such text.
QString CustomizeDialog::Problem() const {
  const QLineEdit& file = *TextField("FileName");
  const bool typed = std::ranges::any_of(findChildren<QLineEdit*>(), &QLineEdit::isModified);
  if (add_->isEnabled() || update_->isEnabled() || !typed) return {};
  if (title_->text().isEmpty()) return file.text().isEmpty() ? QString() : u"タイトルを入力してください。"_s;
  if (IsUsable(PreviewFileTagMacros(FromUnicode(file.text())))) return u"構成名が重複しています。"_s;
  return u"ファイル『%1』は、見つかりません。"_s.arg(file.text());
}

// What was typed, but not added, counts.
void CustomizeDialog::accept() {
  if (const QString problem = Problem(); !problem.isEmpty()) return Refuse(problem, u"追加エラー");
  Guard([this] {
    if (add_->isEnabled())
      Add();
    else if (update_->isEnabled())
      Update();
  });
  if (!add_->isEnabled() && !update_->isEnabled()) QDialog::accept();
}

void CustomizeDialog::Delete() {
  const int row = list_->currentRow();
  {
    const QSignalBlocker quiet(list_);
    edited_.Top()->DeleteChild(row);
    delete list_->takeItem(row);
    list_->setCurrentRow(std::min(row, list_->count() - 1));
  }
  Show();
}

void CustomizeDialog::Move(int step) {
  const int row = list_->currentRow(), to = row + step;
  if (row < 0 || to < 0 || to >= list_->count()) return;
  const QSignalBlocker quiet(list_);
  edited_.Top()->ExchangeChildren(row, to);
  list_->insertItem(to, list_->takeItem(row));
  list_->setCurrentRow(to);
}

void CustomizeDialog::BrowseField(const char* value) {
  QLineEdit& field = *TextField(value);
  const std::string before = PreviewFileTagMacros(FromUnicode(field.text()));
  const std::string chosen = Browse(value, before);
  if (chosen.empty()) return;
  // The text is expanded when it is used.
  field.setText(ToUnicode(EscapePercent(chosen)));
  field.selectAll();
  if (value == std::string_view("FileName")) FileChosen(before, chosen);
}

TCustomizeToolDlg::TCustomizeToolDlg(QWidget* owner) : CustomizeDialog(owner, u"ツールのカスタマイズ"_s) {
  AddText("FileName", u"ファイルの場所(&F):"_s, true);
  AddText("WorkDirectory", u"作業ディレクトリ(&W):"_s, true);
  AddText("Parameter", u"パラメータ(&P):"_s);
  for (const char* field : {"FileName", "WorkDirectory"}) TextField(field)->setToolTip(ToolMacroTip());
  TextField("Parameter")->setToolTip(ToolMacroTip() + u"空白を含む引数は、\"…\" で囲みます ('…' は使えません)。"_s);
  AddCommonFields();
  AddSwitch("ViaX64", u"&x64"_s, u"x64モード(64ビット)経由で実行"_s);
  AddSwitch("RunAs", u"管理者権限で実行(&R)"_s);
  Finish();
}

std::string TCustomizeToolDlg::Browse(const char* value, const std::string& present) {
  if (value == std::string_view("FileName")) {
    return OpenFileDialogBox("", FromUnicode(u"すべてファイル(*.*)|*.*|シェルスクリプト(*.sh)|*.sh"),
                             FileExists(present) ? present : "", this);
  }
  TFolderBrowser browser(this);
  browser.Folder = present;
  return browser.Execute(FromUnicode(u"作業ディレクトリの選択")) ? browser.Folder : "";
}

bool TCustomizeToolDlg::IsUsable(const std::string& fileName) const {
  return FileExists(fileName) || !FindProgram(fileName).empty();
}

// The tool works beside its file unless the user has chosen another folder.
void TCustomizeToolDlg::FileChosen(const std::string& before, const std::string& fileName) {
  QLineEdit& folder = *TextField("WorkDirectory");
  const std::string present = FromUnicode(folder.text());
  if (present.empty() || present == EscapePercent(ExtractFileDir(before)))
    folder.setText(ToUnicode(EscapePercent(ExtractFileDir(fileName))));
}

TCustomizeHelpDlg::TCustomizeHelpDlg(QWidget* owner) : CustomizeDialog(owner, u"ヘルプファイルのカスタマイズ"_s) {
  AddText("FileName", u"ファイルの場所(&F):"_s, true);
  AddCommonFields();
  Finish();
}

std::string TCustomizeHelpDlg::Browse(const char*, const std::string& present) {
  return OpenFileDialogBox(
      "",
      FromUnicode(u"すべてファイル(*.*)|*.*|ヘルプファイル(*.hlp,*.chm)|*.hlp;*.chm|テキスト(*.txt,*.doc,*.rtf)|"
                  u"*.txt;*.doc;*.rtf|HTML(*.htm,*.html,*.mht)|*.htm;*.html;*.mht|リンク(*.lnk,*.url)|*.lnk;*.url"),
      FileExists(present) ? present : "", this);
}

}  // namespace vexlor
