/*
 * Draws pictures at their own size or smaller, both as icons of a list and straight onto a widget.
 * DrawInside does the fitting for both. The list renders its icons once when it is filled, so a
 * later change of the shared pictures needs another Show. The preview keeps what it was given and
 * draws it at each paint.
 */
#include "diagram/glyph_views.h"

#include "platform/colours.h"
#include "platform/errors.h"

namespace vexlor {

namespace {

constexpr int thumbnailSize = 64;

// Takes the smaller of the picture's own size and the size that fits, so nothing is enlarged: in a
// room of 64 x 64, 200 x 100 becomes 64 x 32, while 20 x 10 stays. A picture of 1000 x 4 would get
// the height 0, which is raised to 1.
void DrawInside(QPainter& painter, const ChartGraphic& graphic, const QRect& room, bool outline) {
  const QSize whole = graphic.Size();
  const QSize size = whole.boundedTo(whole.scaled(room.size(), Qt::KeepAspectRatio)).expandedTo({1, 1});
  graphic.Draw(painter, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, room), outline);
}

}  // namespace

QString GlyphFormatName(GlyphFormat format) {
  constexpr const char* names[] = {"", "United", "Bitmap", "GIF", "JPEG", "PNG"};
  // The format's value is the index, so the names must keep the order of the enumerators.
  return QLatin1String(names[static_cast<int>(format)]);
}

GlyphListView::GlyphListView() {
  setObjectName(u"GlyphListView"_s);
  setViewMode(IconMode);
  setMovement(Static);
  setResizeMode(Adjust);
  setUniformItemSizes(true);
  setIconSize({thumbnailSize, thumbnailSize});
  setGridSize({thumbnailSize + 16, thumbnailSize + 28});
}

void GlyphListView::Show(const TChartUnitedGlyphs& glyphs, int selected) {
  clear();
  const double scale = devicePixelRatioF();
  for (int i = 0; i < glyphs.Count(); ++i) {
    // The pixmap is sized in device pixels but painted in logical ones: at a ratio of 1.5 it has
    // 96 x 96 pixels, and the room is still 64 x 64.
    QPixmap picture(QSize(thumbnailSize, thumbnailSize) * scale);
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    const QRect room(0, 0, thumbnailSize, thumbnailSize);
    if (const ChartGraphic& graphic = glyphs.Get(i)->Graphic; !graphic.IsNull()) {
      DrawInside(painter, graphic, room, true);
    } else {
      painter.setPen(palette().color(QPalette::Disabled, QPalette::Text));
      // An index without a picture still gets a crossed frame, so that rows and picture numbers
      // stay equal. drawRect puts its right edge at x + width, here 8 + 47 = 55, where the
      // diagonals end too.
      painter.drawRect(room.adjusted(8, 8, -9, -9));
      painter.drawLine(8, 8, thumbnailSize - 9, thumbnailSize - 9);
      painter.drawLine(thumbnailSize - 9, 8, 8, thumbnailSize - 9);
    }
    painter.end();
    addItem(new QListWidgetItem(QIcon(picture), QString::number(i)));
  }
  // An index past the end selects the last row; -1, or an empty list, selects none.
  setCurrentRow(std::min(selected, count() - 1));
}

GlyphPreview::GlyphPreview() {
  setObjectName(u"GlyphPaintBox"_s);
  setMinimumSize(200, 140);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void GlyphPreview::Show(const ChartGraphic& graphic, bool outline, const QString& empty, const QString& info) {
  graphic_ = graphic;
  outline_ = outline;
  empty_ = empty;
  info_ = info;
  update();
}

void GlyphPreview::paintEvent(QPaintEvent*) {
  Guard([this] {
    QPainter painter(this);
    painter.fillRect(rect(), ToQColor(clAppWorkSpace));
    if (graphic_.IsNull()) return painter.drawText(rect(), Qt::AlignCenter, empty_);
    DrawInside(painter, graphic_, rect(), outline_);
    QFont font = this->font();
    font.setBold(true);
    QPainterPath text;
    // addText wants the start of the baseline, hence the ascent; the text ends 8 pixels from the
    // right edge.
    text.addText(width() - 8 - QFontMetrics(font).horizontalAdvance(info_), 8 + QFontMetrics(font).ascent(), font,
                 info_);
    painter.setRenderHint(QPainter::Antialiasing);
    // The black edge goes first, as the white filling must cover its inner half.
    painter.strokePath(text, QPen(Qt::black, 2.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.fillPath(text, Qt::white);
  });
}

}  // namespace vexlor
