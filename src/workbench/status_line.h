#pragma once

#include <QObject>
#include <functional>
#include <mutex>
#include <string>

#include "documents/host.h"

namespace vexlor {

class TVexlorDataModule;

// The texts at the foot of the main window. Each is also written to the status log, when there is one.
class StatusLine : public QObject, public DocumentStatus {
 public:
  explicit StatusLine(TVexlorDataModule& dataModule) : dataModule_(dataModule) {}

  // The text is shown at once.
  void ShowStatus(const std::string& text) override { SetText(text, false); }
  // May be called from any thread. Of many texts that come quickly the last one is shown.
  void ShowStatusFromThread(const std::string& text) { SetText(text, true); }
  void ShowActivity(const char* activity) override {
    if (OnActivity) OnActivity(activity);
  }
  // Shows the last text again, after something else has stood there.
  void Refresh();

  // The main window shows them.
  std::function<void(const QString& text)> OnText;
  std::function<void(const char* activity)> OnActivity;

 private:
  void SetText(const std::string& text, bool fromThread);

  TVexlorDataModule& dataModule_;
  std::mutex lock_;
  std::string text_;  // the last one, with its time
  bool posted_ = false;
};

}  // namespace vexlor
