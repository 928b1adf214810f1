#include <QDBusConnection>

#include "documents/data_module.h"
#include "documents/file_notifier.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/main_window.h"

namespace vexlor {

void TVexlorMainForm::Activated() {
  if (std::exchange(active_, true)) return;
  MarkOwnInstanceActive();
  if (TFileNotifier* notifier = dataModule_.FileNotifier()) {
    notifier->Wake();
    notifier->Resume();
  } else if (IsStarted()) {
    CheckFiles();
  }
  NotifySwitcher(scSetActive);
}

void TVexlorMainForm::Deactivated() {
  if (!std::exchange(active_, false)) return;
  if (TFileNotifier* notifier = dataModule_.FileNotifier()) notifier->Suspend();
}

void TVexlorMainForm::WatchForSleep() {
  QDBusConnection::systemBus().connect(QStringLiteral("org.freedesktop.login1"),
                                       QStringLiteral("/org/freedesktop/login1"),
                                       QStringLiteral("org.freedesktop.login1.Manager"),
                                       QStringLiteral("PrepareForSleep"), this, SLOT(PrepareForSleep(bool)));
}

// Files on other machines may have changed while this one slept, and no notifier tells of those. The timer of the
// clock has slept too.
void TVexlorMainForm::PrepareForSleep(bool going) {
  if (going) return;
  timePanel_->Start();
  if (active_) Guard([this] { CheckFiles(); });
}

// Tab leads from the side panel to the text, and Shift with it to the lists at the bottom.
bool TVexlorMainForm::focusNextPrevChild(bool next) {
  const QWidget *focus = QApplication::focusWidget(), *page = leftPageControl_->currentWidget();
  if (!focus || !page || (focus != page && !page->isAncestorOf(focus))) return QMainWindow::focusNextPrevChild(next);
  Guard([&] {
    if (!next || !tabs_->CurrentDocument()) return SetFocusToBottomWindow();
    HideAllPullPanels();
    SetFocusToMainWindow(false);
  });
  return true;
}

bool TVexlorMainForm::event(QEvent* event) {
  // A menu's hint takes the place of the status text for as long as it shows.
  if (event->type() == QEvent::StatusTip) {
    QString tip = static_cast<QStatusTipEvent*>(event)->tip();
    if (tip.isEmpty())
      ShowPendingStatus();
    else
      bottomStatusBar_->setText(tip);
    return true;
  }
  return QMainWindow::event(event);
}

}  // namespace vexlor
