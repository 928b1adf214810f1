#include "controls/dialog_buttons.h"

#include "platform/errors.h"

namespace vexlor {

QDialogButtonBox* MakeDialogButtons(QDialog& dialog) {
  return MakeDialogButtons(dialog, QStringLiteral("OK"));
}

QDialogButtonBox* MakeDialogButtons(QDialog& dialog, const QString& confirm, const QString& cancel) {
  // In the dialog from the beginning: only there a button becomes the default for good.
  auto* buttons = new QDialogButtonBox(&dialog);
  QPushButton* ok = buttons->addButton(confirm, QDialogButtonBox::AcceptRole);
  ok->setDefault(true);
  ok->setFocus();  // unless the dialog has a better place; some desktops put the other button first
  ok->setObjectName(QStringLiteral("OkBtn"));
  buttons->addButton(cancel, QDialogButtonBox::RejectRole)->setObjectName(QStringLiteral("CancelBtn"));
  QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
  QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
  return buttons;
}

QPushButton* MakeButton(const QString& caption, const char* name, std::function<void()> pressed) {
  auto* button = new QPushButton(caption);
  button->setObjectName(QString::fromLatin1(name));
  button->setAutoDefault(false);
  QObject::connect(button, &QPushButton::clicked, button, [pressed = std::move(pressed)] { Guard(pressed); });
  return button;
}

}  // namespace vexlor
