#pragma once

#include <QPoint>
#include <QRect>
#include <cstdint>

namespace vexlor {

// All places on a sheet are counted in its own units, which are the units of the screen.

// Close enough to take hold of a handle, a bend point or the end of an arrow.
bool IsNear(QPoint a, QPoint b);

// What of a box a point is on. The handles are there while the box is selected.
enum class TChartObjectHit : std::uint8_t {
  None,
  Inside,
  Left,
  TopLeft,
  Top,
  TopRight,
  Right,
  BottomRight,
  Bottom,
  BottomLeft
};

inline QPoint CentreOf(const QRect& box) {
  return {box.x() + box.width() / 2, box.y() + box.height() / 2};
}

// Where the line from the middle of the box to the point leaves the box.
QPoint BorderPoint(const QRect& box, QPoint towards);

TChartObjectHit HitBox(const QRect& box, bool selected, QPoint point);
// The handles of a selected box, clockwise from the top left.
std::array<QPoint, 8> HandlesOf(const QRect& box);

// The box after its inside or one of its handles has been dragged that far. The side opposite stays where it is.
QRect DragBox(const QRect& box, TChartObjectHit hit, QPoint offset);

// Whether any point of the line lies in the rectangle.
bool ClipSegmentToRect(QPoint from, QPoint to, const QRect& rect);

// Whether the point is on the line, or next to it.
bool IsOnSegment(QPoint point, QPoint from, QPoint to);

// The grid line at the number or before it.
inline int SnapToGrid(int value, int grid) {
  const int over = value % grid;
  return value - (over < 0 ? over + grid : over);
}
inline QPoint SnapToGrid(QPoint point, int grid) {
  return {SnapToGrid(point.x(), grid), SnapToGrid(point.y(), grid)};
}

}  // namespace vexlor
