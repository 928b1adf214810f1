#pragma once

#include <QLabel>
#include <functional>

namespace vexlor {

struct Workbench;

// The strip above the side panel, in line with the tabs. It names the project and is a short way to a few commands.
class MenuPanel : public QLabel {
 public:
  MenuPanel();
  void Attach(Workbench& workbench) { workbench_ = &workbench; }

  // The right mouse button, for the menu of the project's macros.
  std::function<void()> OnProjectMacros;

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  Workbench* workbench_ = nullptr;
};

}  // namespace vexlor
