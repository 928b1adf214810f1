/*
 * Builds a drag whose data is one typed byte string and whose picture is the text on a coloured
 * ground.
 */
#include "controls/text_drag.h"

namespace vexlor {

TTextDragControlObject::TTextDragControlObject(QWidget* control, const char* type, const QByteArray& data,
                                               const QColor& back, const QFont& font, const QString& text)
    : QDrag(control) {
  auto* typed = new QMimeData;
  typed->setData(QLatin1String(type), data);
  setMimeData(typed);

  QSize size = QFontMetrics(font).size(Qt::TextSingleLine, text) + QSize(4, 4);
  // At a pixel ratio of 2, a text of 60 by 20 gets 120 by 40 pixels, while the painter goes on in
  // logical units.
  QPixmap image(size * control->devicePixelRatioF());
  image.setDevicePixelRatio(control->devicePixelRatioF());
  image.fill(back);
  QPainter painter(&image);
  painter.setFont(font);
  painter.setPen(control->palette().color(QPalette::Text));
  painter.drawText(QRect(QPoint(2, 2), size), Qt::TextSingleLine, text);
  setPixmap(image);
  setHotSpot(QPoint(size.width(), size.height()));

  // The button is polled ten times a second. As a child of the drag, the timer ends with it.
  auto* cancel = new QTimer(this);
  connect(cancel, &QTimer::timeout, this, [] {
    if (QGuiApplication::mouseButtons() & Qt::RightButton) QDrag::cancel();
  });
  cancel->start(100);
}

}  // namespace vexlor
