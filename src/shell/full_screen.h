#pragma once

#include <QTimer>
#include <functional>
#include <memory>

#include "shell/pull_panel.h"

namespace vexlor {

// The panels of the full-screen display. Each comes out when the mouse reaches its edge of the window or when a command
// needs it, and goes when mouse and keyboard have left it.
class FullScreenPanels {
 public:
  FullScreenPanels(QWidget& area, PullPanel::Kind kind, int milliseconds);

  // Any of them may be missing. The tool bar comes out only while it is not hidden itself.
  std::unique_ptr<PullPanel> top, side, bottom;
  QWidget* toolBar = nullptr;
  std::unique_ptr<PullPanel> NewPanel(Qt::Edge edge);
  // The keyboard has to go somewhere else.
  std::function<void()> OnGone;

  void HideAll();

 private:
  void Poll();
  void Hide(PullPanel& panel);

  QWidget& area_;
  PullPanel::Kind kind_;
  int milliseconds_;
  QTimer timer_;
};

}  // namespace vexlor
