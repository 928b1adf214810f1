#include "projects/environment_edit_dialog.h"

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

TEnvironmentEditDlg::TEnvironmentEditDlg(QWidget* owner, const QString& caption) : QDialog(owner) {
  setWindowTitle(caption);
  name_ = new QLineEdit;
  name_->setObjectName(u"VariableEd"_s);
  value_ = new QLineEdit;
  value_->setObjectName(u"ValueEd"_s);
  expanded_ = new QLineEdit;
  expanded_->setObjectName(u"ExpandedEd"_s);
  expanded_->setReadOnly(true);
  expanded_->setFrame(false);
  QPalette plain = expanded_->palette();
  plain.setColor(QPalette::Base, plain.color(QPalette::Button));
  expanded_->setPalette(plain);

  auto* fields = new QFormLayout;
  fields->setLabelAlignment(Qt::AlignRight | Qt::AlignVCenter);
  fields->addRow(u"変数名(&N):"_s, name_);
  fields->addRow(u"変数値(&V):"_s, value_);
  fields->addRow(u"展開値(&E):"_s, expanded_);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(fields);
  layout->addWidget(MakeDialogButtons(*this));
  setMinimumWidth(460);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this, {expanded_});
}

bool TEnvironmentEditDlg::Execute(const ToolVariables& others, std::string& name, std::string& value) {
  auto expand = [&] {
    Guard([&] { expanded_->setText(ToUnicode(PreviewFileTagMacros(FromUnicode(value_->text()), &others))); });
  };
  name_->setText(ToUnicode(name));
  value_->setText(ToUnicode(value));
  name_->selectAll();
  value_->selectAll();
  expand();
  connect(value_, &QLineEdit::textChanged, this, expand);
  auto* buttons = findChild<QDialogButtonBox*>();
  buttons->disconnect(this);
  connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
  connect(buttons, &QDialogButtonBox::accepted, this, [&] { Guard([&] { Confirm(others); }); });
  (name.empty() ? name_ : value_)->setFocus();
  if (exec() != Accepted) return false;
  name = FromUnicode(name_->text());
  value = FromUnicode(value_->text());
  return true;
}

void TEnvironmentEditDlg::Confirm(const ToolVariables& others) {
  const std::string name = FromUnicode(name_->text());
  std::string fault;
  if (name.empty()) fault = FromUnicode(u"名前を入力してください。");
  if (others.contains(name)) fault = FromUnicode(u"名前『") + name + FromUnicode(u"』は、既に定義済みです。");
  if (fault.empty()) return accept();
  ShowMessageBox(fault, FromUnicode(windowTitle()), MB_OK | MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
}

}  // namespace vexlor
