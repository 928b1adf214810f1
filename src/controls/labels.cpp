/*
 * Paints labels with shadows, gradients and shortened paths, and labels that act as links.
 * TShadowLabel draws everything itself in paintEvent, from the ground up to the text. TLightLabel
 * leaves the drawing to QLabel and only swaps palette and font through Take as the mouse enters,
 * leaves, presses and releases; a left click that ends on it leads to Jump and then OnClick.
 */
#include "controls/labels.h"

#include "platform/errors.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The text cut in its path's folders, so that the name at its end stays.
QString ElidedPath(const QFontMetrics& metrics, const QString& text, int width) {
  // Without a slash, or with one only at the start, there are no folders to cut. Otherwise the
  // name keeps its slash and its full width: if 200 are free and the name takes 70, the folders
  // get 130. If not even the dots fit in there, the name itself is cut.
  const qsizetype slash = text.lastIndexOf(u'/');
  if (slash <= 0 || metrics.horizontalAdvance(text) <= width) return metrics.elidedText(text, Qt::ElideRight, width);
  const QString name = text.mid(slash);
  const int rest = width - metrics.horizontalAdvance(name);
  if (rest < metrics.horizontalAdvance(u'…')) return metrics.elidedText(name, Qt::ElideRight, width);
  return metrics.elidedText(text.left(slash) + u' ', Qt::ElideRight, rest) + name;
}

}  // namespace

TShadowLabel::TShadowLabel(const QString& text, QWidget* parent) : QLabel(text, parent) {
  setTextFormat(Qt::PlainText);
  for (TShadow* shadow : {&Shadow, &Highlight}) shadow->OnChange = [this](TPersistent*) { update(); };
}

void TShadowLabel::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  if (!Transparent) {
    const QColor colour = ToQColor(Color);
    if (Gradation) {
      painter.drawImage(0, 0, GradBitmap(size(), ToQColor(GradationColor), colour, GradateVert));
    } else {
      painter.fillRect(rect(), colour);
    }
  }
  int flags = static_cast<int>(alignment()) | Qt::TextExpandTabs;
  if (wordWrap()) flags |= Qt::TextWordWrap;
  if (ShowAccelChar) flags |= Qt::TextShowMnemonic;
  QString shown = text();
  if (Ellipsis == elEnd) shown = fontMetrics().elidedText(shown, Qt::ElideRight, width(), flags);
  if (Ellipsis == elPath) shown = ElidedPath(fontMetrics(), shown, width());

  const auto draw = [&](int left, int top, const QColor& colour) {
    painter.setPen(colour);
    painter.drawText(rect().translated(left, top), flags, shown);
  };
  const bool enabled = isEnabled();
  // Shadow, highlight and text are drawn in this order, so that the text covers the other two
  // where they overlap.
  if (Shadow.Visible) draw(Shadow.OffsetLeft, Shadow.OffsetTop, ToQColor(enabled ? Shadow.Color.Get() : clGray));
  if (Highlight.Visible)
    draw(Highlight.OffsetLeft, Highlight.OffsetTop, ToQColor(enabled ? Highlight.Color.Get() : clBtnHighlight));
  draw(0, 0, enabled ? palette().color(foregroundRole()) : ToQColor(clBtnShadow));
}

QImage GradBitmap(QSize size, const QColor& from, const QColor& to, bool vertical) {
  if (size.isEmpty()) return {};
  const int count = vertical ? size.height() : size.width();
  // Only a line one pixel thick is computed and then stretched over the area. From 0 to 255 in
  // five pixels, the middle one has the share 2 / 4 and gets 127. A single pixel takes the first
  // colour, which avoids dividing by zero.
  QImage line(vertical ? QSize(1, count) : QSize(count, 1), QImage::Format_RGB32);
  for (int i = 0; i < count; ++i) {
    const double share = count > 1 ? i / (count - 1.0) : 0;
    const auto between = [&](int first, int last) { return static_cast<int>(first + (last - first) * share); };
    const QRgb colour =
        qRgb(between(from.red(), to.red()), between(from.green(), to.green()), between(from.blue(), to.blue()));
    line.setPixel(vertical ? 0 : i, vertical ? i : 0, colour);
  }
  return line.scaled(size);
}

TLightLabel::TLightLabel(const QString& text, QWidget* parent) : QLabel(text, parent) {
  setAutoFillBackground(true);
  setCursor(Qt::PointingHandCursor);
  // The looks start with the label's own font, copied once; a later setFont doesn't reach them.
  default_.Font = LightLook.Font = ClickLook.Font = font();
  LightLook.Font.setUnderline(true);
  ClickLook.FontColor = clRed;
  Take(default_);
}

void TLightLabel::SetDefaultLook(const Look& look) {
  default_ = look;
  Take(default_);
}

void TLightLabel::Take(const Look& look) {
  if (!look.Enabled) return;
  QPalette colours = palette();
  colours.setColor(backgroundRole(), ToQColor(look.Color));
  colours.setColor(foregroundRole(), ToQColor(look.FontColor));
  setPalette(colours);
  setFont(look.Font);
}

void TLightLabel::Jump() {
  // jtCaption opens the label's text, the other types JumpTo. Only jtMail adds a prefix; an empty
  // target opens nothing.
  const std::string target = JumpType == jtCaption ? FromUnicode(text()) : JumpTo;
  if (JumpType == jtNone || target.empty()) return;
  OpenWithShell(JumpType == jtMail ? "mailto:" + target : target);
}

void TLightLabel::enterEvent(QEnterEvent* event) {
  Take(LightLook);
  if (OnMouseEnter) Guard(OnMouseEnter);
}

void TLightLabel::leaveEvent(QEvent* event) {
  Take(default_);
  if (OnMouseLeave) Guard(OnMouseLeave);
}

void TLightLabel::mousePressEvent(QMouseEvent* event) {
  Take(ClickLook);
}

void TLightLabel::mouseReleaseEvent(QMouseEvent* event) {
  // The label keeps receiving the mouse while a button is down, so the release may lie outside it,
  // which calls the click off. Other buttons only restore the look.
  const bool over = rect().contains(event->pos());
  Take(over ? LightLook : default_);
  if (!over || event->button() != Qt::LeftButton) return;
  // An exception in Jump also skips OnClick.
  Guard([&] {
    Jump();
    if (OnClick) OnClick();
  });
}

}  // namespace vexlor
