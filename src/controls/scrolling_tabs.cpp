#include "controls/scrolling_tabs.h"

namespace vexlor {

void ScrollingTabs::wheelEvent(QWheelEvent* event) {
  wheel_ += event->angleDelta().x() + event->angleDelta().y();
  for (; std::abs(wheel_) >= 120; wheel_ -= wheel_ > 0 ? 120 : -120) {
    auto* arrow = findChild<QToolButton*>(wheel_ > 0 ? u"ScrollLeftButton"_s : u"ScrollRightButton"_s);
    if (arrow && arrow->isVisible()) arrow->click();
  }
  event->accept();
}

}  // namespace vexlor
