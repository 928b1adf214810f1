#pragma once

#include <QDialog>
#include <functional>
#include <string>

#include "platform/known_by_number.h"

class QLabel;
class QPlainTextEdit;
class QProgressBar;
class QPushButton;

namespace vexlor {

// The window in which a long job of a plug-in or script shows how far it is. The job runs on the main thread and asks
// now and then whether the user wants it to stop; only the job's owner closes the window.
class TProgressor : public QDialog, public KnownByNumber {
 public:
  explicit TProgressor(QWidget* mainWindow);

  int GetMax() const;
  void SetMax(int max);
  int GetPosition() const;
  void SetPosition(int position);
  // In place of the text so far, or as a further line of it; the last 100 lines stay.
  void SetCaption(const std::string& text);
  void AddCaption(const std::string& text);
  // The job is over, and the window goes. What has been asked above it meanwhile belongs to it, and gets its answer
  // first.
  void End();

  QWidget* GaugePanel;
  QPushButton* CancelButton;
  bool Canceled = false;
  bool AllowClose = false;  // set just before the window is hidden
  // Whether the job still runs. Without one the user may close the window.
  std::function<bool()> IsWorking;

 protected:
  void closeEvent(QCloseEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void reject() override;

 private:
  void UpdateLabels();
  void ShowNow();

  QWidget* mainWindow_;
  QPlainTextEdit* memo_;
  QProgressBar* bar_;
  QLabel* positionLabel_;
  QLabel* percentLabel_;
};

}  // namespace vexlor
