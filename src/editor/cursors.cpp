/*
 * Turns a stored cursor number into a Qt cursor. Two numbers get pictures that are painted on the
 * first call and kept for later ones, so that call needs a running GUI application. The others
 * index a table of Qt shapes by their negated value, and what falls outside it becomes a default
 * QCursor.
 */
#include "editor/cursors.h"

#include <QPainter>
#include <QPixmap>

namespace vexlor {

namespace {

// An arrow whose tip is at the top left, or mirrored at the top right.
QPixmap ArrowPicture(bool mirrored, bool plus) {
  QPixmap picture(32, 32);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setPen(Qt::black);
  painter.setBrush(Qt::white);
  if (mirrored) {
    // Column x lands on 31 - x, so the tip at 0 comes out at 31, the hot spot ToQCursor gives this
    // picture.
    painter.translate(31, 0);
    painter.scale(-1, 1);
  }
  painter.drawPolygon(QPolygon({{0, 0}, {0, 16}, {4, 13}, {6, 18}, {9, 17}, {7, 12}, {12, 12}}));
  if (plus) {
    painter.drawRect(14, 15, 10, 10);
    painter.drawLine(17, 20, 21, 20);
    painter.drawLine(19, 18, 19, 22);
  }
  return picture;
}

}  // namespace

QCursor ToQCursor(TCursor cursor) {
  static const QCursor rightArrow(ArrowPicture(true, false), 31, 0);
  static const QCursor dragSelCopy(ArrowPicture(false, true), 0, 0);
  if (cursor == crRightArrow) return rightArrow;
  if (cursor == crDragSelCopy) return dragSelCopy;
  static constexpr Qt::CursorShape shapes[] = {
      Qt::ArrowCursor,     Qt::BlankCursor,        Qt::ArrowCursor,    Qt::CrossCursor,     Qt::IBeamCursor,
      Qt::SizeAllCursor,   Qt::SizeBDiagCursor,    Qt::SizeVerCursor,  Qt::SizeFDiagCursor, Qt::SizeHorCursor,
      Qt::UpArrowCursor,   Qt::WaitCursor,         Qt::DragMoveCursor, Qt::ForbiddenCursor, Qt::SplitHCursor,
      Qt::SplitVCursor,    Qt::DragCopyCursor,     Qt::WaitCursor,     Qt::ForbiddenCursor, Qt::BusyCursor,
      Qt::WhatsThisCursor, Qt::PointingHandCursor, Qt::SizeAllCursor};
  // For example, -4 takes shapes[4], the I-beam.
  return cursor <= 0 && -cursor < static_cast<int>(std::size(shapes)) ? QCursor(shapes[-cursor]) : QCursor();
}

}  // namespace vexlor
