#include "file_tools/new_templates.h"

#include <QDialogButtonBox>

#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/text.h"

namespace vexlor {

bool AskNewUnit(QWidget* owner, const std::string& title, NewUnit& unit) {
  QDialog dialog(owner);
  dialog.setObjectName(u"MakeUnitDlg"_s);
  dialog.setWindowTitle(u"ユニットの新規作成"_s);
  auto* heading = new QLabel(u"<b>"_s + ToUnicode(title).toHtmlEscaped() + u"</b>"_s);
  auto* prefix = new QLineEdit(ToUnicode(unit.prefix));
  auto* extension = new QLineEdit(ToUnicode(unit.extension));
  auto* useNamespace = new QCheckBox(u"Use &Namespace:"_s);
  auto* nameSpace = new QLineEdit(ToUnicode(unit.nameSpace.empty() ? unit.prefix + "Unit" : unit.nameSpace));
  auto* scratch = new QCheckBox(u"&Scratch"_s);
  useNamespace->setChecked(true);

  auto* form = new QGridLayout;
  auto* prefixLabel = new QLabel(u"Unit &Prefix:"_s);
  prefixLabel->setBuddy(prefix);
  form->addWidget(prefixLabel, 0, 0);
  auto* name = new QHBoxLayout;
  name->addWidget(prefix, 2);
  if (unit.asksExtension) {
    name->addWidget(new QLabel(u"."_s));
    name->addWidget(extension, 1);
  }
  form->addLayout(name, 0, 1);
  if (unit.asksNamespace) {
    form->addWidget(useNamespace, 1, 0);
    form->addWidget(nameSpace, 1, 1);
  }
  form->addWidget(scratch, 2, 0, 1, 2);
  auto* buttons = new QDialogButtonBox(&dialog);
  buttons->addButton(u"作成"_s, QDialogButtonBox::AcceptRole)->setDefault(true);
  buttons->addButton(u"キャンセル"_s, QDialogButtonBox::RejectRole);
  auto* rows = new QVBoxLayout(&dialog);
  rows->addWidget(heading);
  rows->addLayout(form);
  rows->addWidget(buttons);
  for (QWidget* child :
       {static_cast<QWidget*>(extension), static_cast<QWidget*>(useNamespace), static_cast<QWidget*>(nameSpace)})
    if (!child->parentWidget()) child->setParent(&dialog), child->hide();
  SetDialogFont(dialog);
  ApplyForceWhiteSpace(dialog);

  // The namespace follows the name until the user gives it one of its own.
  QObject::connect(prefix, &QLineEdit::textChanged, nameSpace,
                   [=, previous = prefix->text()](const QString& now) mutable {
                     if (nameSpace->text() == previous + u"Unit"_s) nameSpace->setText(now + u"Unit"_s);
                     previous = now;
                   });
  QObject::connect(useNamespace, &QCheckBox::toggled, nameSpace, [=](bool on) {
    nameSpace->setEnabled(on);
    if (!on) return;
    nameSpace->selectAll();
    nameSpace->setFocus();
  });
  QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
  QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, [&] {
    const auto refuse = [&](const QString& text) {
      ShowMessageBox(FromUnicode(text), FromUnicode(dialog.windowTitle()), MB_OK | MB_ICONERROR, MB_TOPMOST);
    };
    if (prefix->text().isEmpty()) return refuse(u"\"Unit Prefix\" 欄が空です。"_s);
    if (unit.asksNamespace && useNamespace->isChecked() && nameSpace->text().isEmpty())
      return refuse(u"\"Namespace\" 欄が空です。"_s);
    // The name is that of a document, not of a place.
    if ((prefix->text() + extension->text()).contains(u'/')) return refuse(u"\"/\" は使えません。"_s);
    dialog.accept();
  });
  prefix->selectAll();
  prefix->setFocus();
  const bool accepted = dialog.exec() == QDialog::Accepted;
  unit.prefix = FromUnicode(prefix->text());
  unit.extension = FromUnicode(extension->text());
  unit.nameSpace = unit.asksNamespace && useNamespace->isChecked() ? FromUnicode(nameSpace->text()) : "";
  unit.scratch = scratch->isChecked();
  return accepted;
}

}  // namespace vexlor
