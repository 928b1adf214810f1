/*
 * Converts between a bit mask of option sections and a column of check boxes, with a name beside
 * it. Execute fills the controls, runs the dialog and reads them back only after acceptance, which
 * has to pass Confirm. The sections from osSourcePath on form a group under one common box, and
 * UpdateGroup derives that box's state from theirs after each change.
 */
#include "projects/scheme_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/options_page.h"

namespace vexlor {

TProjectSchemeEntryDlg::TProjectSchemeEntryDlg(QWidget* owner, const std::vector<std::string>& names) : QDialog(owner) {
  setWindowTitle(u"プロジェクトスキームの登録"_s);
  name_ = new TAutoCompleteComboBox;
  name_->setObjectName(u"SchemeComboBox"_s);
  name_->SetEditable(true);
  for (const std::string& name : names) name_->addItem(ToUnicode(name));
  auto* label = new QLabel(u"登録するプロジェクトスキーム名(&S):"_s);
  label->setBuddy(name_);

  auto* layout = new QVBoxLayout(this);
  layout->addWidget(label);
  layout->addWidget(name_);
  layout->addWidget(new QLabel(u"登録する項目にチェックを付けてください:"_s));
  conditions_ = new QCheckBox(u"パス／条件"_s);
  // Order matters: osSourcePath has to come first among the grouped sections, as the common box is
  // put into the layout just before it.
  for (auto [section, text] : {std::pair(osDescription, u"注釈"),
                               {osKeywords, u"追加のキーワード"},
                               {osEnvironments, u"追加の環境変数"},
                               {osTagJumps, u"タグジャンプ"},
                               {osExecFormats, u"実行"},
                               {osEditor, u"エディタ"},
                               {osSourcePath, u"ソース検索パス"},
                               {osCharCodes, u"文字コードの設定"},
                               {osControlCodes, u"制御文字の設定"}}) {
    auto* box = new QCheckBox(QString::fromUtf16(text));
    boxes_.emplace_back(section, box);
    if (section < osSourcePath) {
      layout->addWidget(box);
      continue;
    }
    if (section == osSourcePath) layout->addWidget(conditions_);
    auto* indented = new QHBoxLayout;
    indented->addSpacing(18);
    indented->addWidget(box);
    layout->addLayout(indented);
    // Clicked comes from the user only, not from setChecked, so code that sets boxes calls
    // UpdateGroup itself and the two handlers can't set each other off.
    connect(box, &QCheckBox::clicked, this, [this] { UpdateGroup(); });
  }
  connect(conditions_, &QCheckBox::clicked, this, [this](bool on) {
    for (auto [section, box] : boxes_)
      if (section >= osSourcePath) box->setChecked(on);
    UpdateGroup();
  });
  QDialogButtonBox* buttons = MakeDialogButtons(*this, u"登録"_s);
  // Drops the connections the buttons already have to this dialog, so that none can accept it past
  // Confirm.
  buttons->disconnect(this);
  connect(buttons, &QDialogButtonBox::accepted, this, [this] { Guard([this] { Confirm(); }); });
  connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
  layout->addWidget(buttons);
  setMinimumWidth(320);  // for the title
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
}

bool TProjectSchemeEntryDlg::Execute(std::string& name, unsigned& sections) {
  name_->SetText(name);
  for (auto [section, box] : boxes_) box->setChecked(sections & section);
  UpdateGroup();
  if (exec() != Accepted) return false;
  name = name_->Text();
  // Built anew from the boxes: a bit that came in without a box of its own is gone afterwards. On
  // cancel both arguments stay as they were.
  sections = 0;
  for (auto [section, box] : boxes_)
    if (box->isChecked()) sections |= section;
  return true;
}

void TProjectSchemeEntryDlg::Confirm() {
  std::string fault;
  // Trimming serves the test only; the caller gets the name as typed.
  if (Trim(name_->Text()).empty()) fault = FromUnicode(u"プロジェクトスキーム名を入力してください。");
  if (PosMBCS(name_->Text(), "\\")) fault = FromUnicode(u"プロジェクトスキーム名に `\\' 記号は使用できません。");
  if (fault.empty()) return accept();
  ShowMessageBox(fault, FromUnicode(u"プロジェクトスキーム名が無効"), MB_OK | MB_ICONERROR,
                 MB_SETFOREGROUND | MB_TOPMOST);
}

void TProjectSchemeEntryDlg::UpdateGroup() {
  int checked = 0;
  // Each grouped box that is checked adds 1. The 3 below is the size of the group and must grow
  // with it.
  for (auto [section, box] : boxes_) checked += section >= osSourcePath && box->isChecked();
  conditions_->setCheckState(checked == 0 ? Qt::Unchecked : checked == 3 ? Qt::Checked : Qt::PartiallyChecked);
  conditions_->setTristate(false);
}

}  // namespace vexlor
