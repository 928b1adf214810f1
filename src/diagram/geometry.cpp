/*
 * Works out where a line leaves a box, what of a box a point hits, how a drag changes a box, and
 * whether a line meets a rectangle or a point. HitBox takes its places from HandlesOf and its
 * tolerance from IsNear; the hit it returns tells DragBox which sides to move. Nothing is kept
 * between calls.
 */
#include "diagram/geometry.h"

#include <cmath>

namespace vexlor {

namespace {

constexpr int nearHandle = 2, nearLine = 4;

}  // namespace

bool IsNear(QPoint a, QPoint b) {
  return std::abs(a.x() - b.x()) <= nearHandle && std::abs(a.y() - b.y()) <= nearHandle;
}

QPoint BorderPoint(const QRect& box, QPoint towards) {
  const QPoint centre = CentreOf(box), way = towards - centre;
  const double halfWidth = box.width() / 2.0, halfHeight = box.height() / 2.0;
  // Without a direction the length below would be 0 and divide; the middle of the right side is
  // the answer instead.
  if (way.isNull()) return {static_cast<int>(centre.x() + halfWidth), centre.y()};
  const int across = std::abs(way.x()), down = std::abs(way.y());
  // Compares the slopes without dividing. A box at (0, 0) of 100 by 50 has its centre at (50, 25);
  // towards (150, 45), 100 * 25 >= 20 * 50, so the line leaves at the right side, at (100, 35).
  const bool atSide = across * halfHeight >= down * halfWidth;
  const double half = atSide ? halfWidth : halfHeight, length = atSide ? across : down;
  return {static_cast<int>(centre.x() + way.x() * half / length),
          static_cast<int>(centre.y() + way.y() * half / length)};
}

std::array<QPoint, 8> HandlesOf(const QRect& box) {
  const int left = box.left(), top = box.top(), right = box.right(), bottom = box.bottom();
  const int middle = left + box.width() / 2, centre = top + box.height() / 2;
  return {QPoint{left, top},     {middle, top},    {right, top},   {right, centre},
          QPoint{right, bottom}, {middle, bottom}, {left, bottom}, {left, centre}};
}

TChartObjectHit HitBox(const QRect& box, bool selected, QPoint point) {
  using enum TChartObjectHit;
  // In the order of HandlesOf, since the index of the handle picks the kind.
  constexpr TChartObjectHit kinds[] = {TopLeft, Top, TopRight, Right, BottomRight, Bottom, BottomLeft, Left};
  if (selected) {
    const auto handles = HandlesOf(box);
    for (std::size_t i = 0; i < handles.size(); ++i)
      if (IsNear(point, handles[i])) return kinds[i];
  }
  return box.contains(point) ? Inside : None;
}

QRect DragBox(const QRect& box, TChartObjectHit hit, QPoint offset) {
  using enum TChartObjectHit;
  QRect dragged = box;
  switch (hit) {
    case None:
    case Inside:
      return box.translated(offset);
    case TopLeft:
    case Left:
    case BottomLeft:
      // A side stops at the opposite one, so the box can't turn over: left 10, right 19 and an
      // offset of 50 give left 19, a width of 1.
      dragged.setLeft(std::min(box.left() + offset.x(), box.right()));
      break;
    case TopRight:
    case Right:
    case BottomRight:
      dragged.setRight(std::max(box.right() + offset.x(), box.left()));
      break;
    default:
      break;
  }
  if (hit == TopLeft || hit == Top || hit == TopRight)
    dragged.setTop(std::min(box.top() + offset.y(), box.bottom()));
  else if (hit == BottomLeft || hit == Bottom || hit == BottomRight)
    dragged.setBottom(std::max(box.bottom() + offset.y(), box.top()));
  return dragged;
}

bool ClipSegmentToRect(QPoint from, QPoint to, const QRect& rect) {
  if (rect.isEmpty()) return false;
  if (rect.contains(from) || rect.contains(to)) return true;
  const QRect span = QRect(QPoint(std::min(from.x(), to.x()), std::min(from.y(), to.y())),
                           QPoint(std::max(from.x(), to.x()), std::max(from.y(), to.y())));
  // The corner test below takes the line as endless, so one that ends short of the rectangle must
  // be sorted out here.
  if (!span.intersects(rect)) return false;
  // It passes by when all four corners are on one side of it.
  const auto side = [&](QPoint corner) {
    const QPoint way = to - from, there = corner - from;
    return std::int64_t{way.x()} * there.y() - std::int64_t{way.y()} * there.x();
  };
  const std::int64_t sides[] = {side(rect.topLeft()), side(rect.topRight()), side(rect.bottomLeft()),
                                side(rect.bottomRight())};
  return !std::ranges::all_of(sides, [](std::int64_t s) { return s > 0; }) &&
         !std::ranges::all_of(sides, [](std::int64_t s) { return s < 0; });
}

bool IsOnSegment(QPoint point, QPoint from, QPoint to) {
  const QPoint way = to - from, there = point - from;
  const double length = std::hypot(way.x(), way.y());
  if (length == 0) return std::abs(there.x()) <= nearLine && std::abs(there.y()) <= nearLine;
  const double along = (double{1} * there.x() * way.x() + double{1} * there.y() * way.y()) / length;
  const double across = (double{1} * there.y() * way.x() - double{1} * there.x() * way.y()) / length;
  // On a line from (0, 0) to (100, 0), the point (103, -4) still counts, while (105, 0) is too far
  // past the end.
  return std::abs(across) < nearLine + 1 && along > -nearLine - 1 && along <= length + nearLine;
}

}  // namespace vexlor
