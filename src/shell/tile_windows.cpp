/*
 * Places MDI windows in tiles, in a cascade or, when minimized, along the lower edge. The two
 * tiling functions share Tile and differ only in whether its strips are columns or rows; tiles and
 * cascades go through Place. The order of the list decides who gets which place, and the room
 * comes from the viewport.
 */
#include "shell/tile_windows.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <cmath>

namespace vexlor {

namespace {

void Place(QMdiSubWindow& window, const QRect& bounds) {
  if (window.isMaximized() || window.isMinimized()) window.showNormal();
  window.setGeometry(bounds);
}

// Divides the area into columns or rows; the last ones take the windows that are left over.
void Tile(const QMdiArea& area, const QList<QMdiSubWindow*>& windows, bool columns) {
  const int count = static_cast<int>(windows.size());
  if (count == 0) return;
  const QSize room = area.viewport()->size();
  const int strips = static_cast<int>(std::sqrt(count));
  // Multiplying first lets neighbours share their borders and loses no pixel: 100 in 3 parts gives
  // 0, 33, 66, 100.
  const auto part = [](int whole, int index, int parts) { return whole * index / parts; };
  for (int strip = 0, at = 0; strip < strips; ++strip) {
    // Seven windows make two strips, of 3 and 4; two or three make one.
    const int inStrip = count / strips + (strip >= strips - count % strips ? 1 : 0);
    for (int i = 0; i < inStrip; ++i, ++at) {
      const int x = columns ? strip : i, xs = columns ? strips : inStrip;
      const int y = columns ? i : strip, ys = columns ? inStrip : strips;
      const QPoint from(part(room.width(), x, xs), part(room.height(), y, ys));
      const QPoint to(part(room.width(), x + 1, xs), part(room.height(), y + 1, ys));
      Place(*windows[at], QRect(from, to - QPoint(1, 1)));
    }
  }
}

}  // namespace

void TileHorizontally(const QMdiArea& area, const QList<QMdiSubWindow*>& windows) {
  Tile(area, windows, true);
}

void TileVertically(const QMdiArea& area, const QList<QMdiSubWindow*>& windows) {
  Tile(area, windows, false);
}

void Cascade(const QMdiArea& area, const QList<QMdiSubWindow*>& windows) {
  const QSize room = area.viewport()->size(), size = room * 3 / 4;
  const int step = area.style()->pixelMetric(QStyle::PM_TitleBarHeight);
  // A room of 1000 x 800 with a step of 25 has min(250, 200) / 25 + 1 = 9 places; the tenth window
  // starts again at the corner.
  const int places = std::max(std::min(room.width() - size.width(), room.height() - size.height()) / step + 1, 1);
  for (int i = 0; i < windows.size(); ++i) {
    Place(*windows[i], QRect(QPoint(step, step) * (i % places), size));
    windows[i]->raise();
  }
}

void ArrangeMinimized(const QMdiArea& area) {
  const QSize room = area.viewport()->size();
  // y is the lower edge of the row being filled.
  int x = 0, y = room.height();
  for (QMdiSubWindow* window : area.subWindowList()) {
    if (!window->isMinimized() || window->isHidden()) continue;
    if (x > 0 && x + window->width() > room.width()) {
      x = 0;
      y -= window->height();
    }
    window->move(x, y - window->height());
    x += window->width();
  }
}

}  // namespace vexlor
