#pragma once

#include <QTimer>

#include "controls/scrolling_tabs.h"

namespace vexlor {

class TabStrip;

// The other look of the tabs that the user can choose: the desktop's own tab control. It shows what the strip holds,
// and passes on to the strip's owner what the user does.
class ClassicTabs : public ScrollingTabs {
 public:
  enum Format { Tabs, Buttons, FlatButtons };

  explicit ClassicTabs(TabStrip& strip, QWidget* parent = nullptr);

  // In place of the strip; with the strip's colours, or those of the desktop.
  void SetShown(bool shown);
  void SetLook(int format, bool ownColours);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  void Refresh();
  void DrawTab(QPainter& painter, int index) const;

  TabStrip& strip_;
  QTimer refreshTimer_;  // many changes are shown at once
  bool refreshing_ = false;
  bool pressed_ = false;  // on a tab
  bool dragging_ = false;
  int dragX_ = 0;  // where the mouse was last
  int format_ = FlatButtons;
  bool ownColours_ = true;
};

}  // namespace vexlor
