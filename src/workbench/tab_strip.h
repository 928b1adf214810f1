#pragma once

#include <QBasicTimer>
#include <QColor>
#include <QWidget>
#include <functional>
#include <vector>

class QToolButton;

namespace vexlor {

// A face, and what it runs into at the bottom.
struct TabFace {
  QColor top;
  QColor bottom;
};

struct TabColours {
  TabFace tab;
  TabFace active;
  TabFace oldActive;
  QColor hovered;
};

// The row of tabs above the documents. It draws and moves them and says what the user does with them; what a
// tab stands for is not its business. When they don't all fit, whole tabs scroll off to the left.
class TabStrip : public QWidget {
 public:
  struct Tab {
    QString caption;
    QString hint;
    QColor front;
    int width = 0;
  };

  explicit TabStrip(QWidget* parent = nullptr);

  std::function<void(int index)> OnActivate;
  std::function<void(int index)> OnMiddleClick;
  std::function<void(int index, QPoint position)> OnMenu;
  std::function<void(int from, int to)> OnMove;
  // The tab was dragged off the strip; the strip has let go of it.
  std::function<void(int index)> OnDragOut;

  // What the strip shows has changed.
  std::function<void()> OnChanged;

  int Count() const { return static_cast<int>(tabs_.size()); }
  const Tab& At(int index) const { return tabs_[index]; }
  void Insert(int index, Tab tab);
  void Remove(int index);
  void Move(int from, int to);
  void Change(int index, const QString& caption, const QString& hint, const QColor& front);
  void SetActive(int active, int oldActive);
  int Active() const { return active_; }
  int OldActive() const { return oldActive_; }
  void SetColours(const TabColours& colours);
  const TabColours& Colours() const { return colours_; }
  void SetSmoothScrolling(bool on) { smooth_ = on; }

  // Changes between these two are laid out once.
  void BeginUpdate() { ++updates_; }
  void EndUpdate();

  int FirstVisible() const { return firstVisible_; }
  void SetFirstVisible(int index);
  // How many tabs fit from the first visible one on.
  int VisibleCount() const { return visibleCount_; }
  void KeepVisible(int index);
  // One press of an arrow: a tab, or with `page` a strip full of them.
  void Scroll(bool right, bool page);
  QRect TabRect(int index) const;
  int TabAt(QPoint position) const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void changeEvent(QEvent* event) override;
  bool event(QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  void Changed();
  void Measure(Tab& tab) const;
  void LayOut();
  void ScrollTo(int offset);
  int Width(int first, int end) const;
  void DrawTab(QPainter& painter, int index) const;
  void DragTo(QPoint position);
  void EndDragging();

  std::vector<Tab> tabs_;
  TabColours colours_;
  int active_ = -1;
  int oldActive_ = -1;
  int firstVisible_ = 0;
  int visibleCount_ = 0;
  int keepVisible_ = -1;
  int updates_ = 0;
  bool layOutDue_ = false;

  QWidget* arrows_;
  QToolButton* left_;
  QToolButton* right_;

  int offset_ = 0;         // of the tabs, 0 or less
  int pendingScroll_ = 0;  // how much of the way to that offset is still to be shown
  bool smooth_ = false;
  QBasicTimer scrollTimer_;

  int hovered_ = -1;
  int pressed_ = -1;
  QPoint pressPoint_;
  bool dragging_ = false;
  int wheel_ = 0;
  QBasicTimer dragScrollTimer_;
};

}  // namespace vexlor
