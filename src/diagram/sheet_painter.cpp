/*
 * Paints a sheet with its boxes, arrows, grid and selection handles, or its contents alone into an
 * image. PaintSheet and PaintToBitmap share PaintBox and PaintArrow, and both put the arrows above
 * the boxes. Within a box a rectangle named room goes from step to step: the margin shrinks it,
 * PlacePicture takes the picture's part, and PaintCaption fills the rest with text. The caption is
 * measured before that, since the place of the picture depends on its size. Colours set to clNone
 * are taken from the diagram options.
 */
#include "diagram/sheet_painter.h"

#include <cmath>

#include "diagram/sheets.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

QColor Mix(const QColor& a, const QColor& b, double part) {
  return QColor::fromRgbF(a.redF() + (b.redF() - a.redF()) * part, a.greenF() + (b.greenF() - a.greenF()) * part,
                          a.blueF() + (b.blueF() - a.blueF()) * part);
}

// Black or white in place of an ink that can't be read on this background, for which nobody has chosen it.
QColor ReadableOn(const QColor& back, const QColor& ink) {
  // Greys run from 0 to 255. On a background of 200 an ink of 120 differs by just 80 and becomes
  // black. Either replacement differs from its background by at least 128.
  const auto light = [](const QColor& colour) { return qGray(colour.rgb()); };
  if (std::abs(light(back) - light(ink)) >= 90) return ink;
  return light(back) > 127 ? Qt::black : Qt::white;
}

struct CaptionText {
  QFontMetrics font;
  QStringList lines;
  QSize size{0, 0};

  CaptionText(const QFont& used, const std::string& text) : font(used) {
    for (const std::string& line : SplitLines(text)) {
      lines.push_back(ToUnicode(line));
      size.setWidth(std::max(size.width(), font.horizontalAdvance(lines.back())));
    }
    size.setHeight(font.height() * static_cast<int>(lines.size()));
  }

  // As much of the line as there is room for.
  QString Shortened(const QString& line, int width) const {
    const QString dots = u"..."_s;
    qsizetype fits = 0, tooLong = line.size();
    // Halves the range between a length that fits and one that doesn't. The line passed in has to
    // be too wide, as its full length is never measured here. With room for 5 of 8 characters it
    // tries 4, 6 and 5.
    while (fits + 1 < tooLong) {
      const qsizetype middle = (fits + tooLong) / 2;
      (font.horizontalAdvance(line.left(middle) + dots) <= width ? fits : tooLong) = middle;
    }
    // The cut must not separate a surrogate pair.
    if (fits > 0 && line[fits - 1].isHighSurrogate()) --fits;
    return fits > 0 ? line.left(fits) + dots : QString();
  }
};

// The size in which the picture is drawn; empty when there is no room for it.
QSize PictureSize(const TChartObject& box, QSize room, QSize text) {
  const TChartGlyphImage& glyph = box.Glyph();
  const QSize size = glyph.GetGraphic().Size();
  if (!glyph.ScalingMin && !glyph.ScalingMag) return size;
  const int spacing = std::max(box.GetSpacing(), 0);
  const bool beside = box.GetLayout() < 2;
  const int width = room.width() - (beside ? text.width() + spacing : 0);
  const int height = room.height() - (beside ? 0 : text.height() + spacing);
  if (width < 1 || height < 1 || size.isEmpty()) return {};
  // The smaller ratio keeps the proportions: 200 x 100 in a space of 100 x 100 gives 0.5 and so
  // 100 x 50. The clamp below keeps thin pictures visible, as 1000 x 2 at 0.1 would get a height
  // of 0.
  const double scale = std::min(double{1} * width / size.width(), double{1} * height / size.height());
  // Shrinking and enlarging need their own permission. Without it the picture keeps its size, and
  // PlacePicture leaves it out if that is too large.
  if (scale < 1 ? !glyph.ScalingMin : !glyph.ScalingMag) return size;
  return {std::clamp(static_cast<int>(size.width() * scale), 1, width),
          std::clamp(static_cast<int>(size.height() * scale), 1, height)};
}

// Puts the picture and the text one behind the other into the room, along one direction.
struct Row {
  int picture, text;  // where they begin
  int textSize;
};
Row Arrange(int room, int picture, int text, int spacing, bool pictureFirst, bool centred) {
  const int free = room - picture;
  if (spacing < 0) {
    // Negative spacing asks for three equal gaps. In a room of 100, a picture of 30 and a text of
    // 40 get gaps of 10, so the first begins at 10 and the second at 50.
    const int size = std::min(free, text), gap = (free - size) / 3;
    return pictureFirst ? Row{gap, picture + 2 * gap, size} : Row{size + 2 * gap, gap, size};
  }
  // With the same sizes and a spacing of 10, 60 are left for the text and 20 of them are over.
  // Centred, the picture begins at 10 and the text at 50; otherwise the picture stands at the edge
  // and the text gets the whole 60.
  const int rest = free - spacing, over = rest - text;
  if (centred && over > 0)
    return pictureFirst ? Row{over / 2, over / 2 + picture + spacing, text}
                        : Row{over / 2 + text + spacing, over / 2, text};
  return pictureFirst ? Row{0, picture + spacing, rest} : Row{room - picture, 0, rest};
}

// Draws the picture and leaves the room for the caption.
void PlacePicture(QPainter& painter, const TChartObject& box, QRect& room, QSize text) {
  const ChartGraphic& graphic = box.Glyph().GetGraphic();
  const QSize size = graphic.IsNull() ? QSize() : PictureSize(box, room.size(), text);
  const bool drawn = !size.isEmpty() && size.width() <= room.width() && size.height() <= room.height();
  // A negative margin means centring. Layouts 0 and 1 put the picture left and right of the text,
  // 2 and 3 above and below it.
  const bool centred = box.GetMargin() < 0, beside = box.GetLayout() < 2;
  if (drawn) {
    const bool first = box.GetLayout() == 0 || box.GetLayout() == 2;
    QPoint place;
    if (beside) {
      const Row row = Arrange(room.width(), size.width(), text.width(), box.GetSpacing(), first, centred);
      place = {room.x() + row.picture, room.y() + (room.height() - size.height()) / 2};
      room = {room.x() + row.text, room.y(), row.textSize, room.height()};
    } else {
      const Row row = Arrange(room.height(), size.height(), text.height(), box.GetSpacing(), first, centred);
      place = {room.x() + (room.width() - size.width()) / 2, room.y() + row.picture};
      room = {room.x(), room.y() + row.text, room.width(), row.textSize};
    }
    graphic.Draw(painter, QRect(place, size), box.Glyph().Outline);
  }
  if (!centred) return;
  // Arrange has centred along one direction. These two steps do it for the other, or for both when
  // no picture is drawn.
  if (const int over = room.width() - text.width(); over > 0 && (!drawn || !beside))
    room = {room.x() + over / 2, room.y(), text.width(), room.height()};
  if (const int over = room.height() - text.height(); over > 0 && (!drawn || beside))
    room = {room.x(), room.y() + over / 2, room.width(), text.height()};
}

void PaintCaption(QPainter& painter, const TChartObject& box, const CaptionText& text, const QRect& room) {
  const int lineHeight = text.font.height(), over = std::max(room.height() - text.size.height(), 0);
  // An alignment of 0, 1 or 2 puts none, half or all of the free height above the text: with 20
  // over, 0, 10 or 20.
  int top = room.y() + over * box.GetVerticalAlignment() / 2;
  const int end = room.bottom() + 1 + std::max(box.GetMargin(), 0);
  for (QString line : text.lines) {
    if (top + lineHeight > end) break;
    int width = text.font.horizontalAdvance(line);
    if (width > room.width()) {
      line = text.Shortened(line, room.width());
      if (line.isEmpty()) continue;
      width = text.font.horizontalAdvance(line);
    }
    const int left = room.x() + (room.width() - width) * box.GetHorizonAlignment() / 2;
    painter.drawText(left, top + text.font.ascent(), line);
    top += lineHeight;
    if (top > room.bottom()) break;  // the rest would stand in the margin
  }
}

// Arrows

QPolygonF Head(int shape, QPointF tip, double angle) {
  const auto at = [&](double length, double turn) {
    const double direction = angle + qDegreesToRadians(turn);
    return tip + length * QPointF(std::cos(direction), std::sin(direction));
  };
  if (shape == 0) return {{at(9, 30), tip, at(9, -30)}};
  constexpr double side = 6.75;
  // The fourth point completes a rhombus with sides of 6.75, whose far corner lies about 10.9
  // behind the tip.
  return {{at(side, 36), tip, at(side, -36), at(2 * side * std::cos(qDegreesToRadians(36.0)), 0)}};
}

// Draws the head at the end of the line, and lets the line end before it.
void PaintHead(QPainter& painter, int shape, QPointF from, QPointF& tip) {
  constexpr double lengths[] = {7, 9, 3};
  // Equal points have no direction and would divide by zero below.
  if (shape < 0 || shape > 2 || from == tip) return;
  const QPointF back = from - tip;
  if (shape == 2)
    painter.drawEllipse(tip, 4, 4);
  else
    painter.drawPolygon(Head(shape, tip, std::atan2(back.y(), back.x())));
  const double length = std::hypot(back.x(), back.y());
  // Shape 0 takes 7 off the line, so the tip of a line from 0 to 100 moves to 93. A line shorter
  // than that ends at `from` and not beyond it.
  tip += back * (std::min(lengths[shape], length) / length);
}

void PaintArrow(QPainter& painter, const TChartConnection& arrow, const QColor& back) {
  const TColor stored = arrow.GetColor();
  const QColor colour =
      stored != clNone ? ToQColor(stored)
                       : ReadableOn(back, ToQColor(arrow.Owner().Sheet().Owner().Options().DefaultConnectionColor));
  QPolygonF line;
  for (const QPoint point : arrow.Line()) line.push_back(QPointF(point) + QPointF(0.5, 0.5));
  painter.setPen(Qt::NoPen);
  painter.setBrush(colour);
  // Both are copied before PaintHead moves the ends. The line must have at least two points.
  const QPointF next = line[1], before = line[line.size() - 2];
  PaintHead(painter, arrow.GetShape(), before, line.back());
  // With two points the start is measured against the already shortened end. A line of 10 with
  // shape 0 loses 7 there and then the remaining 3, so the two cuts can't cross.
  if (arrow.GetLink()) PaintHead(painter, arrow.GetShape(), line.size() == 2 ? line.back() : next, line.front());
  QPen pen(colour, 2, Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin);
  if (arrow.GetHidden()) pen.setDashPattern({1, 2});
  painter.setPen(pen);
  painter.setBrush(Qt::NoBrush);
  painter.drawPolyline(line);
}

void PaintGrid(QPainter& painter, const TChartSheets& sheets, const QRect& area, const QColor& back) {
  const int grid = sheets.Options().GridSize;
  const QColor stored = ToQColor(sheets.Options().GridColor);
  // Filled with a pattern, which takes the same time for any number of dots.
  const double scale = painter.device()->devicePixelRatioF();
  // The cell is made for a whole ratio, such as 2 for a scale of 1.5, so that it has whole pixels
  // and still covers `grid` units.
  QPixmap cell(QSize(grid, grid) * std::ceil(scale));
  cell.setDevicePixelRatio(std::ceil(scale));
  cell.fill(Qt::transparent);
  QPainter dot(&cell);
  dot.fillRect(0, 0, 1, 1, sheets.Options().GridColor.Stored() ? stored : Mix(back, stored, 1.0 / 3));
  dot.end();
  painter.setBrushOrigin(0, 0);
  painter.fillRect(area, QBrush(cell));
}

void PaintHandles(QPainter& painter, const std::vector<QPoint>& handles, const QColor& colour) {
  // The white frames all come first, so that none covers the coloured middle of a handle close by.
  for (const QPoint handle : handles) painter.fillRect(QRect(handle - QPoint(3, 3), QSize(7, 7)), Qt::white);
  for (const QPoint handle : handles) painter.fillRect(QRect(handle - QPoint(2, 2), QSize(5, 5)), colour);
}

}  // namespace

QColor InkOf(const TChartObject& box, const QColor& back) {
  if (box.GetForeColor() != clNone) return ToQColor(box.GetForeColor());
  return ReadableOn(back, ToQColor(box.Owner().Sheet().Owner().Options().DefaultObjectFont().Color));
}

void PaintBox(QPainter& painter, const TChartObject& box) {
  const DiagramOptions& options = box.Owner().Sheet().Owner().Options();
  const QRect bounds = box.Bounds();
  const bool transparent = box.GetTransparent();
  const QColor face = ToQColor(box.GetColor() == clNone ? options.DefaultObjectColor.Get() : box.GetColor());
  // The face of a transparent box isn't drawn, so its ink has to be readable on the sheet.
  const QColor ink = InkOf(box, transparent ? ToQColor(options.BackColor) : face);
  painter.setPen(ink);
  painter.setBrush(face);
  if (!transparent && box.GetEdge() == 0) {
    painter.setRenderHint(QPainter::Antialiasing, true);
    painter.drawRoundedRect(QRectF(bounds).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    painter.setRenderHint(QPainter::Antialiasing, false);
  } else if (!transparent && box.GetEdge() == 1) {
    painter.drawRect(bounds.adjusted(0, 0, -1, -1));
  }
  const int inset = std::max(box.GetMargin(), 0) + (transparent ? 0 : 1);
  QRect room = bounds.adjusted(inset, inset, -inset, -inset);
  const QFont font = ToQFont(box.GetFont());
  const CaptionText text(font, box.GetCaption());
  PlacePicture(painter, box, room, text.size);
  painter.setFont(font);
  PaintCaption(painter, box, text, room);
}

void PaintSheet(QPainter& painter, const TChartSheet& sheet, const QRegion& region) {
  const TChartSheets& sheets = sheet.Owner();
  const QRect whole(0, 0, sheet.GetScreenWidth(), sheet.GetScreenHeight()), area = region.boundingRect();
  const QColor back = ToQColor(sheets.Options().BackColor);
  painter.fillRect(area, ToQColor(clAppWorkSpace));
  painter.fillRect(area & whole, back);
  if (sheets.GridVisible) PaintGrid(painter, sheets, area & whole, back);

  // Collected during both loops and painted last, so that no box or arrow covers them.
  std::vector<QPoint> handles;
  for (const TChartObject* box : sheet.Objects().All()) {
    const QRect bounds = box->Bounds();
    if (!box->IsVisible() || !region.intersects(bounds.adjusted(-4, -4, 4, 4))) continue;
    PaintBox(painter, *box);
    if (!box->GetSelected()) continue;
    if (box->GetTransparent()) {
      painter.setPen(QPen(ToQColor(sheets.Options().SelectionColor), 1, Qt::DotLine));
      painter.setBrush(Qt::NoBrush);
      painter.drawRect(bounds.adjusted(0, 0, -1, -1));
    }
    const auto corners = HandlesOf(bounds);
    handles.insert(handles.end(), corners.begin(), corners.end());
  }
  painter.setRenderHint(QPainter::Antialiasing, true);
  for (const TChartConnection* arrow : sheet.Connections().All()) {
    // Heads and handles stand out from the line, so the search area is wider than what is painted.
    if (!arrow->IsShown() || !arrow->IntersectsRect(area.adjusted(-14, -14, 14, 14))) continue;
    PaintArrow(painter, *arrow, back);
    if (!arrow->GetSelected()) continue;
    const std::vector<QPoint> line = arrow->Line();
    handles.insert(handles.end(), line.begin(), line.end());
  }
  painter.setRenderHint(QPainter::Antialiasing, false);
  PaintHandles(painter, handles, ToQColor(sheets.Options().SelectionColor));
}

QImage PaintToBitmap(const TChartSheet& sheet) {
  // At three bytes a pixel this allows about 400 MB. A sheet of 32767 x 32767 has over a thousand
  // million pixels and raises.
  constexpr std::int64_t mostPixels = 1 << 27;
  const QSize size(sheet.GetScreenWidth(), sheet.GetScreenHeight());
  QImage image;
  if (std::int64_t{size.width()} * size.height() <= mostPixels) image = QImage(size, QImage::Format_RGB888);
  if (image.isNull()) throw Exception(FromUnicode(u"シートが大きすぎるため、画像を作成できません。"));
  const QColor back = ToQColor(sheet.Owner().Options().BackColor);
  image.fill(back);
  QPainter painter(&image);
  // A selection limits the image to what is selected, be it boxes or arrows; the size stays that
  // of the sheet.
  const bool all = !sheet.Objects().GetFirstSelected() && !sheet.Connections().GetFirstSelected();
  for (const TChartObject* box : sheet.Objects().All())
    if (box->IsVisible() && (all || box->GetSelected())) PaintBox(painter, *box);
  painter.setRenderHint(QPainter::Antialiasing, true);
  for (const TChartConnection* arrow : sheet.Connections().All())
    if (arrow->IsShown() && (all || arrow->GetSelected())) PaintArrow(painter, *arrow, back);
  return image;
}

}  // namespace vexlor
