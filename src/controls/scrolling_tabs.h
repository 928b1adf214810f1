#pragma once

#include <QTabBar>

namespace vexlor {

// The wheel brings tabs into view that have no room. With the toolkit's own row it would choose the next one.
class ScrollingTabs : public QTabBar {
 public:
  using QTabBar::QTabBar;

 protected:
  void wheelEvent(QWheelEvent* event) override;

 private:
  int wheel_ = 0;
};

}  // namespace vexlor
