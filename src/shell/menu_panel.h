#pragma once

#include <QLabel>
#include <memory>

class QToolButton;

namespace vexlor {

class TMenuItem;
struct Workbench;

// The strip above the side panel, in line with the tabs. It names the project and is a short way to a few commands.
class MenuPanel : public QLabel {
 public:
  MenuPanel();
  void Attach(Workbench& workbench) { workbench_ = &workbench; }

  // Opened by a button, and by the right mouse button anywhere on the panel.
  void SetMacroMenu(TMenuItem& menu);

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void PopupMacros();

  Workbench* workbench_ = nullptr;
  QToolButton* macroButton_;
  std::weak_ptr<TMenuItem> macroMenu_;
};

}  // namespace vexlor
