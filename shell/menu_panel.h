#pragma once

#include <QLabel>
#include <functional>

namespace vexlor {

class TVexlorMainForm;

// The strip above the side panel, in line with the tabs. It names the project and is a short way to a few commands.
class MenuPanel : public QLabel {
 public:
  explicit MenuPanel(TVexlorMainForm& program);

  // The right mouse button, for the menu of the project's macros.
  std::function<void()> OnProjectMacros;

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  TVexlorMainForm& program_;
};

}  // namespace vexlor
