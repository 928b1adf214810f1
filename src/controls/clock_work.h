#pragma once

#include <QWidget>
#include <functional>

#include "platform/colours.h"

namespace vexlor {

enum TDigitsKind { dkNone, dk12, dk24 };

// A clock with hands that can be dragged. Call update() after changing its look while it shows.
class TClockWork : public QWidget {
 public:
  explicit TClockWork(QWidget* parent = nullptr);

  // In days; the fraction is the time of day.
  double Time() const { return time_; }
  void SetTime(double time);
  int GetHour() const { return Parts().hour; }
  int GetMinute() const { return Parts().minute; }
  int GetSecond() const { return Parts().second; }

  bool HourHand = true;
  bool MinuteHand = true;
  bool SecondHand = true;
  TDigitsKind Digits = dkNone;
  bool HourGauge = true;
  bool Gauge = true;
  bool ReadOnly = false;
  bool Transparent = false;
  TColor Color = clWindow;
  QBrush Brush;
  QPen Pen;
  std::function<void()> OnChange;

  QSize sizeHint() const override { return {100, 100}; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override { dragged_ = -1; }

 private:
  struct TimeOfDay {
    int hour, minute, second, millisecond;
  };
  TimeOfDay Parts() const;
  bool Shows(int hand) const;
  double Angle(int hand) const;  // 0 points to the right; clockwise
  double Scale() const;
  QPointF FromCentre(const QMouseEvent& event) const;
  void MoveHand(double angle);

  double time_ = 0;
  int dragged_ = -1;  // 0 hour, 1 minute, 2 second
};

}  // namespace vexlor
