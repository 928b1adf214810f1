#include "documents/data_module.h"
#include "documents/file_notifier.h"
#include "platform/text.h"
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
