/*
 * Puts the time before a status text, logs the text and hands the line to OnText, directly or
 * through the event queue for other threads.
 */
#include "workbench/status_line.h"

#include "documents/data_module.h"
#include "platform/text.h"

namespace vexlor {

void StatusLine::SetText(const std::string& text, bool fromThread) {
  QDateTime now = QDateTime::currentDateTime();
  std::string line;
  if (!text.empty()) {
    line = "[" + now.toString(u"HH:mm:ss"_s).toStdString() + "] " + text;
    std::replace_if(
        line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
    dataModule_.WriteStatusLog(text, now);
  }
  {
    std::lock_guard lock(lock_);
    text_ = line;
    // The queued Refresh reads text_ when it runs, so it shows this newer text too and no second
    // one is needed.
    if (fromThread && std::exchange(posted_, true)) return;
  }
  if (!fromThread) return Refresh();
  QMetaObject::invokeMethod(
      this, [this] { Refresh(); }, Qt::QueuedConnection);
}

void StatusLine::Refresh() {
  std::string line;
  {
    std::lock_guard lock(lock_);
    line = text_;
    posted_ = false;
  }
  if (OnText) OnText(ToUnicode(line));
}

}  // namespace vexlor
