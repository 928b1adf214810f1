#include "controls/ratio_controls.h"

#include "platform/errors.h"

namespace vexlor {

TRatioTrackBar::TRatioTrackBar(QWidget* parent) : QWidget(parent) {
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  setFocusPolicy(Qt::StrongFocus);
}

void TRatioTrackBar::SetRange(float min, float max) {
  std::tie(min_, max_) = std::minmax(min, max);
  SetPosition(position_);
  update();
}

void TRatioTrackBar::SetPosition(float position) {
  position = std::clamp(position, min_, max_);
  if (position == position_) return;
  if (OnChanging) OnChanging();
  position_ = position;
  update();
  if (OnChange) OnChange();
}

void TRatioTrackBar::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  painter.setPen(palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::WindowText));
  const int right = width() - 1;
  const int middle = height() / 2;
  painter.drawLine(0, middle - 8, 0, middle + 8);
  painter.drawLine(right, middle - 8, right, middle + 8);
  painter.drawLine(0, middle, right, middle);
  if (max_ <= min_) return;
  const int x = static_cast<int>((position_ - min_) * right / (max_ - min_));
  painter.drawLine(x, middle - 6, x, middle);
  const QPoint thumb[] = {{x, middle}, {x - 6, middle + 6}, {x + 6, middle + 6}};
  if (hasFocus()) painter.setBrush(palette().highlight());
  painter.drawPolygon(thumb, 3);
}

void TRatioTrackBar::mousePressEvent(QMouseEvent* event) {
  if (!(event->buttons() & Qt::LeftButton) || max_ <= min_ || width() < 2) return;
  Guard([&] { SetPosition(min_ + static_cast<float>(event->position().x()) * (max_ - min_) / (width() - 1)); });
}

void TRatioTrackBar::mouseMoveEvent(QMouseEvent* event) {
  mousePressEvent(event);
}

void TRatioTrackBar::keyPressEvent(QKeyEvent* event) {
  static const std::map<int, float> steps = {{Qt::Key_Left, -0.01F}, {Qt::Key_Down, -0.01F},    {Qt::Key_Right, 0.01F},
                                             {Qt::Key_Up, 0.01F},    {Qt::Key_PageDown, -0.1F}, {Qt::Key_PageUp, 0.1F},
                                             {Qt::Key_Home, -1.0F},  {Qt::Key_End, 1.0F}};
  const auto step = steps.find(event->key());
  if (step == steps.end()) return QWidget::keyPressEvent(event);
  Guard([&] { SetPosition(position_ + step->second * (max_ - min_)); });
}

void TRatioGraph::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(BackColor));
  if (!OnFunction) return;
  const bool upright = FuncDirection == fdHorizon || FuncDirection == fdHorizonReverse;
  const int count = upright ? width() : height();
  const int length = upright ? height() : width();
  if (count < 2) return;
  const QColor fore = ToQColor(ForeColor);
  Guard([&] {
    for (int i = 0; i < count; ++i) {
      const double share = std::clamp(OnFunction(i / (count - 1.0)), 0.0, 1.0);
      const bool countsBack = FuncDirection == fdHorizon || FuncDirection == fdVerticalReverse;
      const int edge = static_cast<int>((countsBack ? 1 - share : share) * length);
      const bool foreFirst = FuncDirection == fdHorizonReverse || FuncDirection == fdVerticalReverse;
      const int from = foreFirst ? 0 : edge;
      const int size = foreFirst ? edge : length - edge;
      painter.fillRect(upright ? QRect(i, from, 1, size) : QRect(from, i, size, 1), fore);
    }
  });
}

}  // namespace vexlor
