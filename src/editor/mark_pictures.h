#pragma once

#include <QPoint>

class QPainter;

namespace vexlor {

// Draws a digit 4 pixels wide and 7 high in the painter's brush; answers the step to the next digit.
int DrawSmallDigit(QPainter& painter, QPoint topLeft, int digit);

// Draw the built-in pictures of row marks: bookmark 0 to 9 (8 x 11 pixels) and mark 10 to 15 (11 x 11).
void DrawBookmark(QPainter& painter, QPoint topLeft, int mark);
void DrawRowMark(QPainter& painter, QPoint topLeft, int mark);

}  // namespace vexlor
