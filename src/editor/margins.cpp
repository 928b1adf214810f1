#include "editor/margins.h"

#include "editor/editor.h"
#include "editor/mark_pictures.h"
#include "editor/settings_objects.h"

namespace vexlor {

namespace {

constexpr int kEdge = 2;  // the width of a bar's raised edge

// The number of the lowest mark of a set, or -1.
int FirstMark(TRowMarks marks) {
  return marks ? qCountTrailingZeroBits(static_cast<quint16>(marks)) : -1;
}

}  // namespace

// The lit side of a raised edge; on a dark page a white line would outshine the text.
QColor EditorMargins::EdgeLight() const {
  const QColor page = ToQColor(editor_.Color());
  return page.lightness() < 128 ? page : QColor(Qt::white);
}

TColor EditorMargins::Background(TColor color) const {
  return color == clNone ? editor_.Color() : color;
}
TColor EditorMargins::Foreground(TColor color) const {
  return color == clNone ? editor_.Font().Color : color;
}

int EditorMargins::ImagebarWidth() const {
  const TEditorImagebar& bar = editor_.Imagebar();
  return bar.Visible ? bar.LeftMargin + bar.DigitWidth + bar.MarkWidth + bar.RightMargin : 0;
}

int EditorMargins::LeftbarWidth() const {
  const TEditorLeftbar& bar = editor_.Leftbar();
  return bar.Visible ? bar.LeftMargin + digits_ * editor_.ColWidth() + bar.RightMargin + kEdge : 0;
}

int EditorMargins::RulerHeight() const {
  const TEditorRuler& ruler = editor_.Ruler();
  return ruler.Visible ? (ruler.Edge ? 11 : 10) : 0;
}

int EditorMargins::LeftMargin() const {
  return editor_.Margin().Left + ImagebarWidth() + LeftbarWidth();
}
int EditorMargins::TopMargin() const {
  return editor_.Margin().Top + RulerHeight();
}

bool EditorMargins::AdjustLeftbarColumn() {
  const TEditorLeftbar& bar = editor_.Leftbar();
  int digits = bar.Column;
  if (bar.Visible && bar.ShowNumber) {
    int last = editor_.GetListCount() - 1;
    int largest = bar.ShowNumberMode == nmLine && last >= 0 ? editor_.RowToLines(last) : last;
    if (last < 0 || editor_.ListRows(last) != raEof) ++largest;  // the row behind the last one has a number too
    if (!bar.ZeroBase) ++largest;
    digits = std::min(8, std::max(digits, static_cast<int>(std::to_string(std::max(largest, 0)).size())));
  }
  return std::exchange(digits_, digits) != digits;
}

int EditorMargins::RowTop(int row) const {
  return TopMargin() + (row - editor_.TopRow()) * editor_.GetRowHeight();
}

QRect EditorMargins::RowsRect(int firstRow, int lastRow, int x, int width) const {
  if (firstRow > lastRow) std::swap(firstRow, lastRow);
  firstRow = std::max(firstRow, editor_.TopRow());
  lastRow = std::min(lastRow, editor_.LastRowInSight());
  if (width == 0 || firstRow > lastRow) return {};
  return QRect(x, RowTop(firstRow), width, (lastRow - firstRow + 1) * editor_.GetRowHeight());
}

QRect EditorMargins::LeftbarRect(int firstRow, int lastRow) const {
  return RowsRect(firstRow, lastRow, ImagebarWidth(), LeftbarWidth());
}

QRect EditorMargins::ImagebarRect(int firstRow, int lastRow) const {
  return RowsRect(firstRow, lastRow, 0, ImagebarWidth());
}

QRect EditorMargins::RulerMarkRect(int column) const {
  const TEditorRuler& ruler = editor_.Ruler();
  int place = column - editor_.TopCol();
  if (!ruler.Visible || place < 0 || place > editor_.ColCount()) return {};
  int width = editor_.ColWidth();
  return QRect(LeftMargin() + place * width + 1, 0, width - 1, RulerHeight() - (ruler.Edge ? 2 : 1));
}

void EditorMargins::Paint(QPainter& painter, const QRect& rect) const {
  const int width = editor_.viewport()->width(), height = editor_.viewport()->height();
  const int left = LeftMargin(), top = TopMargin(), bars = ImagebarWidth() + LeftbarWidth();
  const QColor background = ToQColor(editor_.Color());
  painter.save();

  if (rect.left() < left && rect.top() < top) PaintCorner(painter);
  if (rect.right() >= left && rect.top() < top) {
    QRect ruler = QRect(left, 0, width - left, RulerHeight()) & rect;
    if (!ruler.isEmpty()) PaintRuler(painter, ruler);
    painter.fillRect(left, RulerHeight(), width - left, top - RulerHeight(), background);
  }
  if (rect.left() < left && rect.bottom() >= top) {
    int firstRow = editor_.TopRow() + std::max(0, rect.top() - top) / editor_.GetRowHeight();
    int lastRow = editor_.TopRow() + (rect.bottom() - top) / editor_.GetRowHeight();
    if (rect.left() < ImagebarWidth()) PaintImagebar(painter, firstRow, lastRow);
    if (LeftbarWidth() > 0 && rect.left() < bars && rect.right() >= ImagebarWidth())
      PaintLeftbar(painter, firstRow, lastRow);
    painter.fillRect(bars, top, left - bars, height - top, background);
  }
  painter.restore();
}

void EditorMargins::PaintCorner(QPainter& painter) const {
  const TEditorLeftbar& bar = editor_.Leftbar();
  const TEditorRuler& ruler = editor_.Ruler();
  const int left = LeftMargin(), top = TopMargin();
  painter.fillRect(0, 0, left, top, ToQColor(editor_.Color()));
  int barEnd = 0;
  if (bar.Visible && bar.Edge) {
    barEnd = ImagebarWidth() + LeftbarWidth();
    painter.fillRect(0, 0, barEnd - kEdge, top, ToQColor(Background(bar.BkColor)));
    painter.fillRect(barEnd - 2, 0, 1, top, EdgeLight());
    painter.fillRect(barEnd - 1, 0, 1, top, ToQColor(clGray));
  }
  if (ruler.Visible && ruler.Edge) {
    const int height = RulerHeight(), start = std::max(0, barEnd - 1);
    painter.fillRect(barEnd, 0, left - barEnd, height, ToQColor(Background(ruler.BkColor)));
    painter.fillRect(start, height - 2, left - start, 1, EdgeLight());
    painter.fillRect(start, height - 1, left - start, 1, ToQColor(clGray));
  }
}

void EditorMargins::PaintImagebar(QPainter& painter, int firstRow, int lastRow) const {
  const TEditorImagebar& bar = editor_.Imagebar();
  const TEditorLeftbar& leftbar = editor_.Leftbar();
  const QRect strip(0, RowTop(firstRow), ImagebarWidth(), (lastRow - firstRow + 1) * editor_.GetRowHeight());
  painter.save();
  painter.setClipRect(strip, Qt::IntersectClip);
  painter.fillRect(strip, ToQColor(leftbar.Visible ? Background(leftbar.BkColor) : editor_.Color()));

  auto draw = [&](QPoint place, const TImageList& images, int index, auto drawBuiltIn, int mark) {
    if (index < static_cast<int>(images.size())) {
      painter.drawPixmap(place, images[index]);
    } else {
      drawBuiltIn(painter, place, mark);
    }
  };
  for (int row = firstRow; row <= std::min(lastRow, editor_.GetListCount() - 1); ++row) {
    const TRowMarks marks = editor_.GetListRowMarks(row);
    const QPoint place(bar.LeftMargin, RowTop(row) + 2);
    const int bookmark = FirstMark(marks & 0x03FF), mark = FirstMark(marks & 0xFC00);
    if (bookmark >= 0) draw(place, editor_.ImageDigits(), bookmark, DrawBookmark, bookmark);
    if (mark >= 0) draw(place + QPoint(bar.DigitWidth, 0), editor_.ImageMarks(), mark - 10, DrawRowMark, mark);
  }
  painter.restore();
}

void EditorMargins::PaintLeftbar(QPainter& painter, int firstRow, int lastRow) const {
  const TEditorLeftbar& bar = editor_.Leftbar();
  const int rowHeight = editor_.GetRowHeight(), x = ImagebarWidth(), width = LeftbarWidth() - kEdge;
  const TColor background = Background(bar.BkColor), color = Foreground(bar.Color);
  const QRect strip(x, RowTop(firstRow), width, (lastRow - firstRow + 1) * rowHeight);
  painter.fillRect(strip, ToQColor(background));
  painter.fillRect(strip.right() + 1, strip.top(), 1, strip.height(), bar.Edge ? EdgeLight() : ToQColor(background));
  painter.fillRect(strip.right() + 2, strip.top(), 1, strip.height(), ToQColor(bar.Edge ? clGray : color));
  if (!bar.ShowNumber) return;

  const TextLook look{.Color = color, .BkColor = background, .Style = editor_.Font().Style};
  int line = -1;
  for (int row = firstRow; row <= lastRow; ++row) {
    // Rows behind the text read as the end of one. In it, only a line's first row has the line's number.
    TRowAttribute previous = editor_.ListRows(row - 1);
    if (row > 0 && (bar.ShowNumberMode == nmLine ? previous != raCrlf : previous == raEof)) continue;
    int number = row;
    if (bar.ShowNumberMode == nmLine) number = line = line < 0 ? editor_.RowToLines(row) : line + 1;
    std::string text = std::to_string(bar.ZeroBase ? number : number + 1);
    if (static_cast<int>(text.size()) < digits_) text.insert(0, digits_ - text.size(), bar.ZeroLead ? '0' : ' ');
    const QRect cell(x, RowTop(row), width, rowHeight);
    editor_.DrawTextRect(painter, cell, x + bar.LeftMargin, cell.top(), text, look);
  }
}

void EditorMargins::PaintRuler(QPainter& painter, const QRect& rect) const {
  const TEditorRuler& ruler = editor_.Ruler();
  const int height = RulerHeight(), colWidth = editor_.ColWidth(), left = LeftMargin(), topCol = editor_.TopCol();
  const TColor background = Background(ruler.BkColor), color = Foreground(ruler.Color);
  painter.save();
  painter.setClipRect(rect, Qt::IntersectClip);
  painter.fillRect(rect, ToQColor(background));
  const int lastColumn = std::min(kMaxColumns, topCol + (rect.right() - left) / colWidth);
  for (int column = topCol + (rect.left() - left) / colWidth; column <= lastColumn; ++column) {
    int place = column % ruler.GaugeRange;
    int top = place == 0 ? 0 : place == ruler.GaugeRange / 2 ? 3 : 6;
    painter.fillRect(left + (column - topCol) * colWidth, top, 1, height - top, ToQColor(color));
  }
  if (ruler.Edge) {
    painter.fillRect(rect.left(), height - 2, rect.width(), 1, EdgeLight());
    painter.fillRect(rect.left(), height - 1, rect.width(), 1, ToQColor(clGray));
  } else {
    painter.fillRect(rect.left(), height - 1, rect.width(), 1, ToQColor(color));
  }
  PaintRulerNumbers(painter, rect, color, background);

  const QRect mark = RulerMarkRect(editor_.Col()) & rect;
  if (!mark.isEmpty()) {
    const TColor markColor = Foreground(ruler.MarkColor);
    painter.setClipRect(mark, Qt::IntersectClip);
    painter.fillRect(mark, ToQColor(markColor));
    PaintRulerNumbers(painter, mark, background, markColor);
  }
  painter.restore();
}

// Each number stands in a box of its own colour, so that no short tick runs through its digits.
void EditorMargins::PaintRulerNumbers(QPainter& painter, const QRect& rect, TColor color, TColor background) const {
  const int colWidth = editor_.ColWidth(), left = LeftMargin(), topCol = editor_.TopCol();
  const int range = editor_.Ruler().GaugeRange;
  painter.setBrush(ToQColor(color));
  // From the last number that can reach into the rectangle.
  const int first = topCol + std::max(0, (rect.left() - left) / colWidth - range);
  for (int column = first / range * range; column <= kMaxColumns; column += range) {
    int x = left + (column - topCol) * colWidth + 1;
    if (x > rect.right()) break;
    for (char digit : std::to_string(column)) {
      painter.fillRect(x, 0, digit == '1' ? 3 : 5, 9, ToQColor(background));
      x += DrawSmallDigit(painter, QPoint(x + 1, 1), digit - '0');
    }
  }
}

}  // namespace vexlor
