#include "editor/mark_pictures.h"

namespace vexlor {

namespace {

// One digit after the other, rows from the top; the highest of four bits is the leftmost pixel.
constexpr unsigned char kDigits[10][7] = {
    {0b0110, 0b1001, 0b1001, 0b1001, 0b1001, 0b1001, 0b0110}, {0b0100, 0b1100, 0b0100, 0b0100, 0b0100, 0b0100, 0b0100},
    {0b0110, 0b1001, 0b0001, 0b0010, 0b0100, 0b1000, 0b1111}, {0b0110, 0b1001, 0b0001, 0b0010, 0b0001, 0b1001, 0b0110},
    {0b0010, 0b0110, 0b0110, 0b1010, 0b1111, 0b0010, 0b0010}, {0b1111, 0b1000, 0b1110, 0b1001, 0b0001, 0b1001, 0b0110},
    {0b0110, 0b1001, 0b1000, 0b1110, 0b1001, 0b1001, 0b0110}, {0b1111, 0b0001, 0b0010, 0b0010, 0b0100, 0b0100, 0b0100},
    {0b0110, 0b1001, 0b1001, 0b0110, 0b1001, 0b1001, 0b0110}, {0b0110, 0b1001, 0b1001, 0b0111, 0b0001, 0b1001, 0b0110},
};

}  // namespace

int DrawSmallDigit(QPainter& painter, QPoint topLeft, int digit) {
  QVarLengthArray<QRect, 28> pixels;
  for (int row = 0; row < 7; ++row) {
    for (int column = 0; column < 4; ++column) {
      if (kDigits[digit][row] & (8 >> column)) pixels.append(QRect(topLeft.x() + column, topLeft.y() + row, 1, 1));
    }
  }
  painter.setPen(Qt::NoPen);
  painter.drawRects(pixels.constData(), pixels.size());
  return digit == 1 ? 3 : 5;
}

void DrawBookmark(QPainter& painter, QPoint topLeft, int mark) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(0, 96, 160));
  painter.drawRoundedRect(QRectF(topLeft, QSizeF(8, 11)), 1.5, 1.5);
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.setBrush(Qt::white);
  DrawSmallDigit(painter, topLeft + QPoint(2, 2), mark);
  painter.restore();
}

void DrawRowMark(QPainter& painter, QPoint topLeft, int mark) {
  const QColor ink(48, 48, 48), red(208, 32, 32);
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(topLeft);
  auto circle = [&](qreal radius) { painter.drawEllipse(QPointF(5.5, 5.5), radius, radius); };
  switch (mark) {
    case 10:  // a dot
      painter.setPen(Qt::NoPen);
      painter.setBrush(ink);
      circle(2);
      break;
    case 11:  // a red circle with a cross
      painter.setPen(QPen(red, 1.3));
      circle(4.5);
      painter.drawLine(QPointF(3.5, 3.5), QPointF(7.5, 7.5));
      painter.drawLine(QPointF(7.5, 3.5), QPointF(3.5, 7.5));
      break;
    case 12:  // an arrow to the right
      painter.setPen(Qt::NoPen);
      painter.setBrush(QColor(0, 128, 64));
      painter.drawPolygon(QPolygonF({{1, 4}, {5.5, 4}, {5.5, 1}, {10.5, 5.5}, {5.5, 10}, {5.5, 7}, {1, 7}}));
      break;
    case 13:  // a red disc
      painter.setPen(Qt::NoPen);
      painter.setBrush(red);
      circle(5);
      break;
    case 14:  // a hollow circle
      painter.setPen(QPen(ink, 1.3));
      circle(4);
      break;
    case 15:  // a filled circle
      painter.setPen(Qt::NoPen);
      painter.setBrush(ink);
      circle(4.5);
      break;
  }
  painter.restore();
}

}  // namespace vexlor
