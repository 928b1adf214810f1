#pragma once

#include <QImage>

class QColor;
class QPainter;
class QRegion;

namespace vexlor {

class TChartObject;
class TChartSheet;

// These draw in the sheet's own places: whoever shows a part of it moves the painter.

// The part of a sheet that needs it, with its grid, and what is selected with its handles.
void PaintSheet(QPainter& painter, const TChartSheet& sheet, const QRegion& region);
// A box as it is, whether or not its sheet shows it.
void PaintBox(QPainter& painter, const TChartObject& box);
// The colour of its text on a background.
QColor InkOf(const TChartObject& box, const QColor& back);

// The whole sheet, or what is selected of it, without grid and handles. Raises when it is too large for a picture.
QImage PaintToBitmap(const TChartSheet& sheet);

}  // namespace vexlor
