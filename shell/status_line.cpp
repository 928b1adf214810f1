/*
 * Shows messages with their time in the status bar, from the main thread directly and from other
 * threads through its event loop. Both ways meet in SetStatusText, which keeps the newest line in
 * pendingStatus_ under statusLock_; statusPosted_ tells that a ShowPendingStatus is already on its
 * way.
 */
#include "documents/data_module.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/main_window.h"

namespace vexlor {

void TVexlorMainForm::ShowStatus(const std::string& text) {
  SetStatusText(text, false);
}

void TVexlorMainForm::ShowStatusFromThread(const std::string& text) {
  SetStatusText(text, true);
}

void TVexlorMainForm::SetStatusText(const std::string& text, bool fromThread) {
  QDateTime now = QDateTime::currentDateTime();
  std::string line;
  // An empty text clears the bar, without a time and without an entry in the log.
  if (!text.empty()) {
    line = "[" + now.toString(QStringLiteral("HH:mm:ss")).toStdString() + "] " + text;
    std::replace_if(
        line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
    dataModule_.WriteStatusLog(text, now);
  }
  {
    std::lock_guard lock(statusLock_);
    // The main thread stores its line too, so a call still queued shows this one and not an older
    // one.
    pendingStatus_ = line;
    // Of many texts that come quickly the main thread shows the last one.
    if (fromThread && std::exchange(statusPosted_, true)) return;
  }
  if (!fromThread) return bottomStatusBar_->setText(ToUnicode(line));
  QMetaObject::invokeMethod(
      this, [this] { ShowPendingStatus(); }, Qt::QueuedConnection);
}

void TVexlorMainForm::ShowPendingStatus() {
  std::string line;
  {
    std::lock_guard lock(statusLock_);
    line = pendingStatus_;
    // Cleared under the same lock as the reading: a text that comes later posts a new call.
    statusPosted_ = false;
  }
  bottomStatusBar_->setText(ToUnicode(line));
}

void TVexlorMainForm::ShowActivity(const char* activity) {
  timePanel_->ShowActivity(QString::fromLatin1(activity));
}

}  // namespace vexlor
