#pragma once

#include <QList>

class QMdiArea;
class QMdiSubWindow;

namespace vexlor {

// Fill the area with these windows: one above the other, or side by side. From four windows on they form a grid.
void TileHorizontally(const QMdiArea& area, const QList<QMdiSubWindow*>& windows);
void TileVertically(const QMdiArea& area, const QList<QMdiSubWindow*>& windows);

// One over the other, each a title bar further down and to the right; the last one is on top.
void Cascade(const QMdiArea& area, const QList<QMdiSubWindow*>& windows);

// Puts the minimized windows in rows along the lower edge.
void ArrangeMinimized(const QMdiArea& area);

}  // namespace vexlor
