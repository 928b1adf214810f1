#include "controls/dialog_buttons.h"

#include "platform/errors.h"

namespace vexlor {

namespace {

// Some fields take Ctrl+Tab for themselves, and the user couldn't leave their page with it.
void TurnPagesByKey(QDialog& dialog) {
  const auto turn = [&dialog](int step) {
    // A page may have pages of its own.
    QTabWidget* pages = nullptr;
    for (QWidget* at = dialog.focusWidget(); at && at != &dialog; at = at->parentWidget())
      if (auto* around = qobject_cast<QTabWidget*>(at)) pages = around;
    for (QTabWidget* each : dialog.findChildren<QTabWidget*>())
      if (!pages && each->isVisible()) pages = each;
    if (!pages) return;
    int page = pages->currentIndex();
    do page = (page + pages->count() + step) % pages->count();
    while (!pages->isTabVisible(page) || !pages->isTabEnabled(page));
    pages->setCurrentIndex(page);
  };
  new QShortcut(Qt::CTRL | Qt::Key_Tab, &dialog, [=] { turn(1); });
  new QShortcut(Qt::CTRL | Qt::SHIFT | Qt::Key_Tab, &dialog, [=] { turn(-1); });
}

// The keyboard begins where there is something to type, else at the button that confirms (some desktops put the other
// one first), unless the dialog has chosen another place.
class FirstFocus : public QObject {
 public:
  FirstFocus(QDialog& dialog, QPushButton& ok) : QObject(&dialog), dialog_(dialog), ok_(ok) {
    dialog.installEventFilter(this);
  }

 protected:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::Show || dialog_.focusWidget()) return false;
    QWidget* first = &ok_;
    for (QLineEdit* field : dialog_.findChildren<QLineEdit*>())
      if (first == &ok_ && field->isVisibleTo(&dialog_) && field->isEnabled() && !field->isReadOnly()) first = field;
    first->setFocus(Qt::TabFocusReason);
    return false;
  }

 private:
  QDialog& dialog_;
  QPushButton& ok_;
};

}  // namespace

QDialogButtonBox* MakeDialogButtons(QDialog& dialog) {
  return MakeDialogButtons(dialog, u"OK"_s);
}

QDialogButtonBox* MakeDialogButtons(QDialog& dialog, const QString& confirm, const QString& cancel) {
  // In the dialog from the beginning: only there a button becomes the default for good.
  auto* buttons = new QDialogButtonBox(&dialog);
  TurnPagesByKey(dialog);
  QPushButton* ok = buttons->addButton(confirm, QDialogButtonBox::AcceptRole);
  ok->setDefault(true);
  new FirstFocus(dialog, *ok);
  ok->setObjectName(u"OkBtn"_s);
  buttons->addButton(cancel, QDialogButtonBox::RejectRole)->setObjectName(u"CancelBtn"_s);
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
