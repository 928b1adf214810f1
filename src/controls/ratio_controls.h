#pragma once

#include <QWidget>
#include <functional>

#include "platform/colours.h"

namespace vexlor {

// A track bar for any number between two others, set by clicking and dragging, or with the keys.
class TRatioTrackBar : public QWidget {
 public:
  explicit TRatioTrackBar(QWidget* parent = nullptr);

  float Min() const { return min_; }
  float Max() const { return max_; }
  float Position() const { return position_; }
  void SetMin(float min) { SetRange(min, max_); }
  void SetMax(float max) { SetRange(min_, max); }
  void SetRange(float min, float max);  // in either order
  void SetPosition(float position);

  std::function<void()> OnChanging;  // just before the position is another one
  std::function<void()> OnChange;

  QSize sizeHint() const override { return {200, 17}; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  float min_ = 0;
  float max_ = 100;
  float position_ = 0;
};

enum TFuncDirection { fdHorizon, fdHorizonReverse, fdVertical, fdVerticalReverse };

// Shows a share, or the curve of a function, in two colours. Call update() after changing it while it shows.
class TRatioGraph : public QWidget {
 public:
  explicit TRatioGraph(QWidget* parent = nullptr) : QWidget(parent) {}

  TColor ForeColor = clLime;
  TColor BackColor = clBlack;
  TFuncDirection FuncDirection = fdHorizon;
  // The share at a place from 0 to 1: of ForeColor, which stands at the bottom, or at the top when reversed; in the
  // vertical directions that of BackColor from the left, or from the right.
  std::function<double(double at)> OnFunction;

  QSize sizeHint() const override { return {64, 64}; }

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexlor
