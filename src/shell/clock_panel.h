#pragma once

#include <QLabel>
#include <QTimer>
#include <functional>

namespace vexlor {

// The time at the right end of the status line. It also shows for a moment what a document does ("LOAD"), and with
// Ctrl its mouse buttons and wheel make the window transparent.
class ClockPanel : public QLabel {
 public:
  explicit ClockPanel(QWidget* parent = nullptr);

  void Start();
  void Stop() { timer_.stop(); }
  void ShowActivity(const QString& activity);
  // Ends the transparency of the window.
  void MakeOpaque();
  // Date and time in words.
  QString ClockText() const { return toolTip() + u' ' + text(); }

  // The text is to go into the document.
  std::function<void(const QString& text)> OnInsert;
  // Every time the clock moves on.
  std::function<void()> OnTick;

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;

 private:
  void Tick();
  void ChangeOpacity(int by);

  QTimer timer_;
  int opacity_ = 256;  // of 256
};

}  // namespace vexlor
