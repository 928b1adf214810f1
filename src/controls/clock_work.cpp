/*
 * Paints a clock face and lets the user drag its hands. The time is one number of days, which
 * Parts splits and Angle turns into the direction of a hand, for painting as well as for finding
 * the hand under the mouse. A press picks the hand in dragged_, each move goes through MoveHand to
 * SetTime, which repaints and calls OnChange, and the release lets go.
 */
#include "controls/clock_work.h"

#include <cmath>
#include <numbers>

#include "platform/errors.h"

namespace vexlor {

namespace {

constexpr double pi = std::numbers::pi;
constexpr double turn = 2 * pi;
constexpr int millisecondsPerDay = 24 * 60 * 60 * 1000;

// In 1/256 of the clock's size; the sides stand at an angle from the hand.
struct Hand {
  // On a clock 256 pixels wide the hour hand reaches 5 pixels behind the centre and 70 in front,
  // with its corners 35 pixels out, 12.5 degrees to either side.
  int tail, side, tip;
  double sideAngle;
};
// In the order hour, minute, second, which Shows, Angle and dragged_ share.
constexpr Hand hands[] = {{5, 35, 70, 12.5 * pi / 180}, {10, 50, 90, 10 * pi / 180}, {15, 50, 110, 5 * pi / 180}};

// The shorter way from other to angle, with its sign: from 10 to 350 degrees it is -20, not 340.
double NextTo(double angle, double other) {
  return std::remainder(angle - other, turn);
}

}  // namespace

TClockWork::TClockWork(QWidget* parent) : QWidget(parent), Brush(ToQColor(clWindow)), Pen(ToQColor(clWindowText)) {}

void TClockWork::SetTime(double time) {
  // An unchanged time ends here, so an OnChange that sets the same time again doesn't go round in
  // circles.
  if (time == time_) return;
  time_ = time;
  update();
  if (OnChange) OnChange();
}

TClockWork::TimeOfDay TClockWork::Parts() const {
  // 1.75 gives 64,800,000 ms, which is 18:00. A fraction just below 1 can round up to a whole day;
  // the remainder turns that into 0:00.
  const int all = static_cast<int>(std::lround((time_ - std::floor(time_)) * millisecondsPerDay)) % millisecondsPerDay;
  return {all / 3'600'000, all / 60'000 % 60, all / 1000 % 60, all % 1000};
}

bool TClockWork::Shows(int hand) const {
  return hand == 0 ? HourHand : hand == 1 ? MinuteHand : SecondHand;
}

double TClockWork::Angle(int hand) const {
  const TimeOfDay now = Parts();
  const double seconds = now.second;
  const double minutes = now.minute + seconds / 60;
  const double part = hand == 0 ? (now.hour % 12 + minutes / 60) / 12 : hand == 1 ? minutes / 60 : seconds / 60;
  // Angle 0 points right, so a quarter turn is taken off to begin at the top. At 3:30 the hour
  // hand is at 3.5 / 12 of a turn, 105 degrees, and so 15 degrees below the right.
  return part * turn - pi / 2;
}

double TClockWork::Scale() const {
  return std::min(width(), height()) / 256.0;
}

void TClockWork::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  if (!Transparent) painter.fillRect(rect(), ToQColor(Color));
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Pen);
  const double scale = Scale();
  const auto point = [&](double angle, double length) {
    return QPointF(width() / 2 + length * scale * std::cos(angle), height() / 2 + length * scale * std::sin(angle));
  };
  for (int i = 0; i < 60; ++i) {
    const double angle = i * turn / 60;
    if (i % 5 == 0 && HourGauge) {
      // Without HourGauge these places get the short mark of the others, if Gauge is on.
      painter.drawLine(point(angle, 100), point(angle, 120));
    } else if (Gauge) {
      painter.drawLine(point(angle, 110), point(angle, 120));
    }
  }
  if (Digits != dkNone) {
    // In the afternoon dk24 counts from 12: the top stays 12 and the right reads 15 in place of 3.
    const int first = Digits == dk24 && GetHour() >= 12 ? 12 : 0;
    for (int i = 0; i < 12; ++i) {
      const QString digits = QString::number(i + first ? i + first : 12);
      const QSizeF size(fontMetrics().horizontalAdvance(digits), fontMetrics().height());
      // Half the diagonal of the text keeps it clear of the marks, which begin at 100, in whatever
      // direction it stands.
      const double inset = (std::hypot(size.width(), size.height()) / 2 + Pen.widthF()) / scale;
      const QPointF middle = point(i * turn / 12 - pi / 2, 100 - inset);
      painter.drawText(QRectF(middle - QPointF(size.width(), size.height()) / 2, size), Qt::AlignCenter, digits);
    }
  }
  painter.setBrush(Brush);
  for (int i = 0; i < 3; ++i) {
    if (!Shows(i)) continue;
    const Hand& hand = hands[i];
    const double angle = Angle(i);
    painter.drawPolygon(QPolygonF({point(angle, -hand.tail), point(angle - hand.sideAngle, hand.side),
                                   point(angle, hand.tip), point(angle + hand.sideAngle, hand.side)}));
  }
}

QPointF TClockWork::FromCentre(const QMouseEvent& event) const {
  return event.position() - QPointF(width() / 2, height() / 2);
}

void TClockWork::mousePressEvent(QMouseEvent* event) {
  const QPointF at = FromCentre(*event);
  // The exact centre has no direction.
  if (ReadOnly || event->buttons() != Qt::LeftButton || at.isNull()) return;
  double nearest = turn;
  for (int i = 0; i < 3; ++i) {
    // A hand shorter than the distance of the click is out: at 100 units only the second hand,
    // with its 110, can be taken.
    if (!Shows(i) || hands[i].tip * Scale() < std::hypot(at.x(), at.y())) continue;
    const double distance = std::abs(NextTo(std::atan2(at.y(), at.x()), Angle(i)));
    // On a tie the earlier hand stays, so the hour hand wins where hands lie on each other.
    if (distance >= nearest) continue;
    nearest = distance;
    dragged_ = i;
  }
}

void TClockWork::mouseMoveEvent(QMouseEvent* event) {
  const QPointF at = FromCentre(*event);
  if (ReadOnly || dragged_ < 0 || at.isNull()) return;
  Guard([&] { MoveHand(std::atan2(at.y(), at.x())); });
}

void TClockWork::MoveHand(double angle) {
  const int marks = dragged_ == 0 ? 12 : 60;
  // Goes to the mark at the mouse or the next one clockwise. With the second hand at 10, the mouse
  // at 12.3 gives 3 steps and at 7.6 gives -2. The small amount taken off keeps a rounding error
  // on a mark from adding a step.
  const int steps = static_cast<int>(std::ceil(NextTo(angle, Angle(dragged_)) / turn * marks - 1e-4));
  if (steps == 0) return;
  const int unit = dragged_ == 0 ? 3'600'000 : dragged_ == 1 ? 60'000 : 1000;
  const TimeOfDay now = Parts();
  std::int64_t time = ((now.hour * 60 + now.minute) * 60 + now.second) * 1000 + now.millisecond;
  time += std::int64_t{steps} * unit;
  // Midnight leads into the next or the last day; there is none before the first.
  double day = std::floor(time_);
  if (time >= millisecondsPerDay) day += 1;
  if (time < 0 && time_ > 1) day -= 1;
  // Adding a day first keeps the remainder positive: 0:10 less 30 minutes is -20 minutes and
  // becomes 23:40.
  time = (time + millisecondsPerDay) % millisecondsPerDay;
  SetTime(day + static_cast<double>(time) / millisecondsPerDay);
}

}  // namespace vexlor
