#include "controls/shine_speed_button.h"

#include <QPainter>

#include "controls/menu_images.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"

namespace vexlor {

namespace {

constexpr int glyphSize = 16;

// Calls the function for the colour of every pixel that isn't transparent.
template <class Function>
void ForEachPixel(QImage& image, Function function) {
  for (int y = 0; y < image.height(); ++y) {
    auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < image.width(); ++x)
      if (qAlpha(row[x]) != 0) row[x] = function(row[x], x, y);
  }
}

template <class Mix>
QRgb MixChannels(QRgb pixel, QRgb with, Mix mix) {
  return qRgba(mix(qRed(pixel), qRed(with)), mix(qGreen(pixel), qGreen(with)), mix(qBlue(pixel), qBlue(with)),
               qAlpha(pixel));
}

QImage InOneColour(QImage shape, const QColor& colour) {
  ForEachPixel(shape, [rgb = colour.rgb()](QRgb pixel, int, int) { return (rgb & 0xFFFFFF) | (pixel & 0xFF000000); });
  return shape;
}

// The glyph with an outline of so many pixels behind it.
QImage Outlined(const QImage& glyph, const QColor& colour, int width) {
  const QImage shape = InOneColour(glyph, colour);
  QImage result(glyph.size(), glyph.format());
  result.setDevicePixelRatio(glyph.devicePixelRatio());
  result.fill(Qt::transparent);
  QPainter painter(&result);
  for (int x = -width; x <= width; ++x)
    for (int y = -width; y <= width; ++y)
      if (std::abs(x) + std::abs(y) <= width) painter.drawImage(x, y, shape);
  painter.drawImage(0, 0, glyph);
  return result;
}

void DrawEdges(QPainter& painter, const QRect& rect, const QColor& topLeft, const QColor& bottomRight) {
  painter.setPen(topLeft);
  painter.drawLine(rect.topLeft(), rect.topRight());
  painter.drawLine(rect.topLeft(), rect.bottomLeft());
  painter.setPen(bottomRight);
  painter.drawLine(rect.bottomLeft(), rect.bottomRight());
  painter.drawLine(rect.topRight(), rect.bottomRight());
}

}  // namespace

void TShineBtnColors::Fill(QPainter& painter, const QRect& rect) const {
  if (!Gradation) return painter.fillRect(rect, ToQColor(Color));
  QLinearGradient gradient(rect.topLeft(), GradVertical ? rect.bottomLeft() : rect.topRight());
  gradient.setColorAt(0, ToQColor(Color));
  gradient.setColorAt(1, ToQColor(GradColor));
  painter.fillRect(rect, gradient);
}

TShineSpeedButton::TShineSpeedButton(QWidget* parent) : QWidget(parent) {
  resize(sizeHint());
  setFocusPolicy(Qt::NoFocus);
}

void TShineSpeedButton::SetCaption(const QString& caption) {
  caption_ = caption;
  if (accessKey_) releaseShortcut(accessKey_);
  const QKeySequence keys = QKeySequence::mnemonic(caption);
  accessKey_ = keys.isEmpty() ? 0 : grabShortcut(keys);
  update();
}

void TShineSpeedButton::SetGlyph(const QIcon& glyph) {
  glyph_ = glyph;
  update();
}

void TShineSpeedButton::SetGlyph(const QPixmap& glyph) {
  QPixmap picture = glyph;
  if (!picture.isNull() && !picture.hasAlphaChannel()) {
    const QImage image = picture.toImage();
    picture.setMask(
        QBitmap::fromImage(image.createMaskFromColor(image.pixel(0, image.height() - 1), Qt::MaskOutColor)));
  }
  SetGlyph(QIcon(picture));
}

T_ShineButtonState TShineSpeedButton::State() const {
  if (!isEnabled()) return sbsDisableUp;
  if (pressed_) return sbsActiveDown;
  if (down_) return hovered_ ? sbsActiveDown : sbsDown;
  return hovered_ && !dragging_ ? sbsActiveUp : sbsUp;
}

void TShineSpeedButton::Change(bool& flag, bool value) {
  const T_ShineButtonState before = State();
  flag = value;
  if (State() == before) return;
  update();
  if (OnButtonStateChange) Guard(OnButtonStateChange);
}

void TShineSpeedButton::SetDown(bool down) {
  if (down == down_) return;
  if (ActionCheckedSync == asSync && action_) return Change(down_, down);
  if (group_ == 0 || (!down && !AllowAllUp)) return;
  if (down && parentWidget()) {
    for (QObject* other : parentWidget()->children()) {
      auto* button = dynamic_cast<TShineSpeedButton*>(other);
      if (button && button != this && button->group_ == group_) button->Change(button->down_, false);
    }
  }
  Change(down_, down);
}

void TShineSpeedButton::SetAction(TAction* action) {
  if (action_) action_->disconnect(this);
  action_ = action;
  if (action) connect(action, &TAction::Changed, this, [this] { Follow(); });
  Follow();
}

void TShineSpeedButton::Follow() {
  if (!action_) return;
  setEnabled(action_->Enabled());
  setVisible(action_->Visible());
  if (caption_ != action_->Caption()) SetCaption(action_->Caption());
  if (!action_->Hint().isEmpty()) setToolTip(HintText(action_->ShortHint()));
  if (ActionImageSync == asSync || (ActionImageSync == asReflect && glyph_.isNull()))
    SetGlyph(MenuImages::Get().Icon(action_->ImageIndex()));
  if (ActionCheckedSync != asAsync) SetDown(action_->Checked());
}

void TShineSpeedButton::Click() {
  QPointer<TShineSpeedButton> self = this;
  if (ClickDownHook) {
    Change(pressed_, true);
    repaint();
  }
  Guard([this] {
    if (auto click = OnClick)
      click();
    else if (action_)
      action_->Execute();
  });
  if (self && ClickDownHook) Change(pressed_, false);
}

bool TShineSpeedButton::event(QEvent* event) {
  if (event->type() == QEvent::Shortcut && ShowCaption && ShowAccelChar) {
    if (AccelCharDown && ActionCheckedSync != asSync && action_) SetDown(!down_);
    Click();
    return true;
  }
  return QWidget::event(event);
}

void TShineSpeedButton::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return QWidget::mousePressEvent(event);
  dragging_ = true;
  Change(pressed_, true);
}

void TShineSpeedButton::mouseMoveEvent(QMouseEvent* event) {
  if (dragging_) Change(pressed_, rect().contains(event->position().toPoint()));
}

void TShineSpeedButton::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !dragging_) return QWidget::mouseReleaseEvent(event);
  const bool inside = rect().contains(event->position().toPoint());
  dragging_ = false;
  Change(pressed_, false);
  if (!inside) return;
  if (group_ != 0 && !(ActionCheckedSync == asSync && action_)) SetDown(!down_);
  Click();
}

void TShineSpeedButton::mouseDoubleClickEvent(QMouseEvent* event) {
  mousePressEvent(event);
  if (event->button() == Qt::LeftButton && OnDblClick) Guard(OnDblClick);
}

void TShineSpeedButton::enterEvent(QEnterEvent*) {
  if (OnMouseEnter) Guard(OnMouseEnter);
  Change(hovered_, true);
}

void TShineSpeedButton::leaveEvent(QEvent*) {
  if (OnMouseLeave) Guard(OnMouseLeave);
  Change(hovered_, false);
}

void TShineSpeedButton::changeEvent(QEvent* event) {
  if (event->type() == QEvent::EnabledChange && !isEnabled()) down_ = dragging_ = pressed_ = false;
  update();
  QWidget::changeEvent(event);
}

const TShineBtnColors& TShineSpeedButton::StateColors() const {
  if (ActiveColorsEnabled && IsActive()) return ActiveColors;
  return IsDown() ? PressedColors : Colors;
}

void TShineSpeedButton::paintEvent(QPaintEvent*) {
  Guard([this] {
    QPainter painter(this);
    bool draw = true;
    auto stage = [&](TSSBCustomDrawStage which) {
      if (OnCustomDraw) OnCustomDraw(painter, which, draw);
      return draw;
    };
    if (stage(sbcdBackDraw) && !Transparent) StateColors().Fill(painter, rect());
    if (stage(sbcdImageDraw)) DrawImage(painter);
    if (stage(sbcdFrameDraw)) DrawFrame(painter);
    stage(sbcdDrawnAll);
  });
}

void TShineSpeedButton::DrawFrame(QPainter& painter) {
  if (!(IsActive() ? ActiveFrame : IsDown() ? DownFrame : UpFrame)) return;
  const TShineBtnColors& colours = StateColors();
  QColor light = ToQColor(colours.Highlight), dark = ToQColor(colours.Shadow), darkest = ToQColor(colours.DarkShadow);
  const QRect outer = rect(), inner = outer.adjusted(1, 1, -1, -1);
  const bool down = IsDown();
  switch (FrameType) {
    case ftFlatFrame:
      DrawEdges(painter, outer, down ? dark : light, down ? light : dark);
      break;
    case ftNormalFrame:
      if (down) {
        DrawEdges(painter, outer, darkest, light);
        painter.setPen(dark);
        painter.drawLine(inner.topLeft(), inner.topRight());
        painter.drawLine(inner.topLeft(), inner.bottomLeft());
      } else {
        DrawEdges(painter, outer, light, darkest);
        painter.setPen(dark);
        painter.drawLine(inner.bottomLeft(), inner.bottomRight());
        painter.drawLine(inner.topRight(), inner.bottomRight());
      }
      break;
    case ftEnclosedFrame:
      DrawEdges(painter, inner, down ? dark : light, down ? light : dark);
      darkest = ToQColor((ActiveColorsEnabled && IsActive() ? ActiveColors : Colors).DarkShadow);
      DrawEdges(painter, outer, darkest, darkest);
      break;
  }
}

// The glyph as the state wants it, in pixels of the screen.
QImage TShineSpeedButton::StateGlyph() const {
  const qreal scale = devicePixelRatioF();
  QImage image = glyph_.pixmap(QSize(glyphSize, glyphSize), scale).toImage().convertToFormat(QImage::Format_ARGB32);
  const QRgb shine = ToQColor(ShineColor).rgb();
  const int pixel = std::max(1, qRound(scale));
  if (IsActive()) {
    switch (ActiveImage) {
      case aiNoLight:
        break;
      case aiXorLight:
        ForEachPixel(image, [=](QRgb p, int, int) { return p ^ (shine & 0xFFFFFF); });
        break;
      case aiHalfLight:
        ForEachPixel(image,
                     [=](QRgb p, int, int) { return MixChannels(p, shine, [](int a, int s) { return (s + a) / 2; }); });
        break;
      case aiQuaterLight:
        ForEachPixel(image, [=](QRgb p, int, int) {
          return MixChannels(p, shine, [](int a, int s) { return (3 * s + a) / 4; });
        });
        break;
      case aiAddLight:
        ForEachPixel(image, [=](QRgb p, int, int) {
          return MixChannels(p, shine, [](int a, int s) { return std::min(s + a, 255); });
        });
        break;
      case aiFrameLight:
      case aiFrameLight2:
        return Outlined(image, QColor(shine), ActiveImage == aiFrameLight ? pixel : 2 * pixel);
      case aiMaskLight:
        ForEachPixel(image, [=](QRgb p, int x, int y) {
          return (x / pixel + y / pixel) % 2 ? (shine & 0xFFFFFF) | (p & 0xFF000000) : p;
        });
        break;
    }
    return image;
  }
  const QRgb face = ToQColor(Colors.Color).rgb();
  switch (isEnabled() ? (IsDown() ? DownImage : UpImage) : DisabledImage) {
    case diDefault:
      break;
    case diGrayscale:
      ForEachPixel(image, [](QRgb p, int, int) {
        const int grey = (qRed(p) + qGreen(p) + qBlue(p)) / 3;
        return qRgba(grey, grey, grey, qAlpha(p));
      });
      break;
    case diAlphaHalfTrans:
      ForEachPixel(image,
                   [=](QRgb p, int, int) { return MixChannels(p, face, [](int a, int f) { return (f + a) / 2; }); });
      break;
    case diAlphaQuaterTrans:
      ForEachPixel(
          image, [=](QRgb p, int, int) { return MixChannels(p, face, [](int a, int f) { return (3 * f + a) / 4; }); });
      break;
    case diMaskTrans:
      ForEachPixel(image, [=](QRgb p, int x, int y) { return (x / pixel + y / pixel) % 2 ? 0 : p; });
      break;
  }
  return image;
}

void TShineSpeedButton::DrawImage(QPainter& painter) {
  QRect glyph, text;
  Place(glyph, text);
  if (IsDown() && DownFrame) {
    glyph.translate(1, 1);
    text.translate(1, 1);
  }
  const bool enabled = isEnabled();
  const QColor high = ToQColor(DisabledHighlight), low = ToQColor(DisabledShadow);
  if (!glyph_.isNull()) {
    const QImage image = StateGlyph();
    if (!enabled && DisabledImage == diDefault) {
      painter.drawImage(glyph.translated(1, 1), InOneColour(image, high));
      painter.drawImage(glyph, InOneColour(image, low));
    } else {
      painter.drawImage(glyph, image);
    }
  }
  if (!ShowCaption || caption_.isEmpty()) return;
  const int flags = int(Alignment) | Qt::AlignVCenter | Qt::TextSingleLine | (ShowAccelChar ? Qt::TextShowMnemonic : 0);
  auto draw = [&](const QColor& colour, int offset) {
    painter.setPen(colour);
    painter.drawText(text.translated(offset, offset), flags, caption_);
  };
  if (!enabled) {
    draw(high, 1);
    return draw(low, 0);
  }
  if (FontShadow != clNone) draw(ToQColor(FontShadow), 1);
  if (FontHighlight != clNone) draw(ToQColor(FontHighlight), -1);
  draw(ToQColor(IsActive() ? ActiveFontColor : FontColor), 0);
}

void TShineSpeedButton::Place(QRect& glyph, QRect& text) const {
  const bool hasText = ShowCaption && !caption_.isEmpty(), hasGlyph = !glyph_.isNull();
  const bool sideways = Layout == blGlyphLeft || Layout == blGlyphRight;
  const int space = hasText && hasGlyph ? Spacing : 0;
  QSize glyphBox = hasGlyph ? QSize(glyphSize, glyphSize) : QSize(0, 0);
  QSize textBox = hasText ? fontMetrics().size(ShowAccelChar ? Qt::TextShowMnemonic : 0, caption_) : QSize(0, 0);
  if (hasText && AlMargin >= 0) {
    if (!sideways)
      textBox.setWidth(width() - 2 * AlMargin);
    else if (Margin > 0)
      textBox.setWidth(width() - (glyphBox.width() + Margin + space) - AlMargin);
  }
  const QSize all =
      sideways ? QSize(glyphBox.width() + space + textBox.width(), std::max(glyphBox.height(), textBox.height()))
               : QSize(std::max(glyphBox.width(), textBox.width()), glyphBox.height() + space + textBox.height());
  QRect contents(QPoint((width() - all.width()) / 2, (height() - all.height()) / 2), all);
  if (Margin >= 0) {
    if (Layout == blGlyphLeft) contents.moveLeft(Margin);
    if (Layout == blGlyphRight) contents.moveLeft(width() - all.width() - Margin);
    if (Layout == blGlyphTop) contents.moveTop(Margin);
    if (Layout == blGlyphBottom) contents.moveTop(height() - all.height() - Margin);
  }
  glyph = QRect(QPoint(), glyphBox);
  text = QRect(QPoint(), textBox);
  glyph.moveCenter(contents.center());
  text.moveCenter(contents.center());
  QRect& first = Layout == blGlyphLeft || Layout == blGlyphTop ? glyph : text;
  QRect& second = Layout == blGlyphLeft || Layout == blGlyphTop ? text : glyph;
  if (sideways) {
    first.moveLeft(contents.left());
    second.moveLeft(contents.left() + contents.width() - second.width());
  } else {
    first.moveTop(contents.top());
    second.moveTop(contents.top() + contents.height() - second.height());
  }
}

void MakeFlat(TShineSpeedButton& button) {
  button.UpFrame = button.DownFrame = button.ActiveFrame = false;
  button.ActiveImage = aiNoLight;
  button.ActiveFontColor = clBtnText;
  button.Transparent = true;
  button.OnCustomDraw = [&button](QPainter& painter, TSSBCustomDrawStage stage, bool&) {
    if (stage != sbcdBackDraw) return;
    const T_ShineButtonState state = button.State();
    QColor tint = button.palette().color(QPalette::Highlight);
    tint.setAlpha(state == sbsDown || state == sbsActiveDown ? 90 : state == sbsActiveUp ? 40 : 0);
    painter.fillRect(button.rect(), tint);
  };
}

}  // namespace vexlor
