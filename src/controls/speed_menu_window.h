#pragma once

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include "controls/speed_menu.h"

namespace vexlor {

// The window of one level of a speed menu. It draws its rows itself, and deletes itself when it closes.
class SpeedMenuWindow : public QWidget {
 public:
  // `from` is the window that the menu opens in, or the menu above it.
  SpeedMenuWindow(std::shared_ptr<TSpeedPopupMenu> menu, TSpeedMenuItem& parent, QWidget* from);
  ~SpeedMenuWindow() override;

  // Where the menu doesn't fit to the right, it ends at flipX, or at the position for a negative one.
  void ShowMenu(QPoint position, Qt::Alignment alignment, int flipX);
  // With all below it.
  void Close();

 protected:
  void paintEvent(QPaintEvent* event) override;
  bool event(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;

 private:
  const std::vector<std::unique_ptr<TSpeedMenuItem>>& Items() const { return parent_.Items(); }
  int Count() const { return static_cast<int>(Items().size()); }
  bool Scrolls() const { return !columns_ && visible_ < Count(); }
  QRect RowRect(int item) const;
  int ItemAt(QPoint position) const;   // -1 outside all rows
  int StripAt(QPoint position) const;  // -1 and 1 for the strips that scroll up and down, else 0
  void DrawRow(QPainter& painter, int item) const;
  void Hover(QPoint position);
  void Leave();
  void Scroll(int rows);
  void Click(int item);
  bool ClickByKey(int key);
  void OpenSubMenu(int item);
  void CloseSubMenu();
  void Drag(int item);

  std::shared_ptr<TSpeedPopupMenu> menu_;
  TSpeedMenuItem& parent_;
  SpeedMenuWindow* parentWindow_;
  QPointer<SpeedMenuWindow> subMenu_;

  int rowHeight_ = 0;
  int rowWidth_ = 0;
  int top_ = 0;      // the first item that shows
  int visible_ = 0;  // rows in a column
  bool columns_ = false;
  int strip_ = 0;  // height of the strips above and below the rows

  int hovered_ = -1;
  int opened_ = -1;  // the item whose menu is open
  int pressed_ = -1;
  int dragCountdown_ = 0;
  int wheel_ = 0;
  QTimer hoverTimer_;
  QTimer scrollTimer_;
};

}  // namespace vexlor
