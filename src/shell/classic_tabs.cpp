/*
 * Mirrors the tabs of a TabStrip in a QTabBar. The strip stays the owner of captions, order and
 * active tab: its OnChanged starts a timer, and Refresh then copies its state. What the user does
 * goes the other way, through the strip's callbacks, while refreshing_ keeps the bar's own signals
 * during a copy from being taken for the user's.
 */
#include "shell/classic_tabs.h"

#include <QApplication>

#include "platform/errors.h"
#include "workbench/tab_strip.h"

namespace vexlor {

ClassicTabs::ClassicTabs(TabStrip& strip, QWidget* parent) : ScrollingTabs(parent), strip_(strip) {
  setFocusPolicy(Qt::NoFocus);
  setExpanding(false);
  setUsesScrollButtons(true);
  setElideMode(Qt::ElideNone);
  // Ignores the width that the tabs would like, so that many of them bring up the scroll buttons
  // instead of widening the window.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  hide();
  refreshTimer_.setSingleShot(true);
  connect(&refreshTimer_, &QTimer::timeout, this, [this] { Refresh(); });
  // QTabBar also reports -1, when its last tab is gone.
  connect(this, &QTabBar::currentChanged, this, [this](int index) {
    if (!refreshing_ && index >= 0) Guard([&] { strip_.OnActivate(index); });
  });
  connect(this, &QTabBar::tabMoved, this, [this](int from, int to) {
    if (!refreshing_) Guard([&] { strip_.OnMove(from, to); });
  });
}

void ClassicTabs::SetShown(bool shown) {
  strip_.OnChanged = shown ? [this] { refreshTimer_.start(); } : std::function<void()>();
  strip_.setVisible(!shown);
  // Catches up while still hidden, as the strip has told nothing since it was last replaced.
  if (shown) Refresh();
  setVisible(shown);
}

void ClassicTabs::SetLook(int format, bool ownColours) {
  format_ = format;
  ownColours_ = ownColours;
  update();
}

void ClassicTabs::Refresh() {
  refreshing_ = true;
  // Every new tab would have all others laid out again while they show.
  const bool many = isVisible() && std::abs(count() - strip_.Count()) > 1;
  if (many) hide();
  while (count() > strip_.Count()) removeTab(count() - 1);
  // Tabs are matched by position only. When A of A, B, C is closed, the last tab goes and the
  // other two are renamed to B and C.
  for (int i = 0; i < strip_.Count(); ++i) {
    const TabStrip::Tab& tab = strip_.At(i);
    // A single & would mark a shortcut key: "R&D" has to be passed as "R&&D".
    const QString text = QString(tab.caption).replace(u'&', u"&&"_s);
    if (i >= count())
      addTab(text);
    else if (tabText(i) != text)
      setTabText(i, text);
    setTabToolTip(i, tab.hint);
  }
  setCurrentIndex(strip_.Active());
  if (many) show();
  refreshing_ = false;
  // Colours may have changed where no caption has.
  update();
}

void ClassicTabs::DrawTab(QPainter& painter, int index) const {
  // Until the timer has run, the bar may hold more tabs than the strip.
  if (index >= strip_.Count()) return;
  const TabColours& colours = strip_.Colours();
  const bool active = index == currentIndex();
  const TabFace& face = active ? colours.active : index == strip_.OldActive() ? colours.oldActive : colours.tab;
  // In the Tabs format the others start 2 pixels lower, so the active one stands out. The outline
  // is drawn one pixel beyond the width and height, hence the -1.
  const QRect rect = tabRect(index).adjusted(0, format_ == Tabs && !active ? 2 : 0, -1, -1);
  if (ownColours_) {
    QLinearGradient gradient(rect.topLeft(), rect.bottomLeft());
    gradient.setColorAt(0, face.top);
    gradient.setColorAt(1, face.bottom);
    painter.fillRect(rect, gradient);
  }
  if (active && ownColours_) {
    painter.setPen(colours.hovered);
    painter.drawRect(rect);
  } else if (format_ != FlatButtons || active || (ownColours_ && face.top != palette().color(QPalette::Button))) {
    // Flat buttons are sunken whenever they get a frame; ordinary ones only when active, else
    // raised.
    qDrawShadePanel(&painter, rect, palette(), active || format_ == FlatButtons, 1);
  }
  painter.setPen(ownColours_ ? strip_.At(index).front : palette().color(QPalette::ButtonText));
  painter.drawText(rect, Qt::AlignCenter | Qt::TextShowMnemonic, tabText(index));
}

void ClassicTabs::paintEvent(QPaintEvent* event) {
  if (format_ == Tabs && !ownColours_) return QTabBar::paintEvent(event);
  QPainter painter(this);
  for (int i = 0; i < count(); ++i)
    if (tabRect(i).intersects(event->rect())) DrawTab(painter, i);
}

void ClassicTabs::mousePressEvent(QMouseEvent* event) {
  // mouseMoveEvent takes the current tab for the dragged one, so only a press on a tab may begin a
  // drag.
  pressed_ = event->button() == Qt::LeftButton && tabAt(event->pos()) >= 0;
  dragging_ = false;
  dragX_ = event->pos().x();
  QTabBar::mousePressEvent(event);
}

// The toolkit would drag a picture of the tab in its own look, and only where it paints the row itself. Beside the row,
// the tab can be dropped elsewhere.
void ClassicTabs::mouseMoveEvent(QMouseEvent* event) {
  constexpr int distance = 16;
  const int x = event->pos().x();
  if (!pressed_ || (!dragging_ && std::abs(x - dragX_) < QApplication::startDragDistance()))
    return QTabBar::mouseMoveEvent(event);
  dragging_ = true;
  if (x >= -distance && x < width() + distance) {
    // `moved` is the step since the last event: from 120 to 113 it is -7, and only a tab further
    // left is swapped.
    const int from = currentIndex(), to = tabAt(event->pos()), moved = x - std::exchange(dragX_, x);
    // Only in the direction of the mouse: else a narrow tab would jump to and fro over a wide one.
    if (to >= 0 && (moved < 0 ? to < from : moved > 0 && to > from)) moveTab(from, to);
    return;
  }
  pressed_ = false;
  // Lets QTabBar end its press before the tab is handed over, since this drag is finished here.
  QMouseEvent release(QEvent::MouseButtonRelease, event->position(), event->globalPosition(), Qt::LeftButton,
                      Qt::NoButton, event->modifiers());
  QTabBar::mouseReleaseEvent(&release);
  if (strip_.OnDragOut) Guard([&] { strip_.OnDragOut(currentIndex()); });
}

void ClassicTabs::mouseReleaseEvent(QMouseEvent* event) {
  pressed_ = false;
  QTabBar::mouseReleaseEvent(event);
  // A middle click counts for the tab where the button is let go.
  const int index = tabAt(event->pos());
  if (event->button() == Qt::MiddleButton && index >= 0 && strip_.OnMiddleClick)
    Guard([&] { strip_.OnMiddleClick(index); });
}

void ClassicTabs::contextMenuEvent(QContextMenuEvent* event) {
  const int index = tabAt(event->pos());
  if (index >= 0 && strip_.OnMenu) Guard([&] { strip_.OnMenu(index, event->globalPos()); });
}

}  // namespace vexlor
