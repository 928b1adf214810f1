#pragma once

#include <QScrollBar>

namespace vexlor {

// A scroll bar whose thumb is as long as a page is in its range; the last page ends where the range does.
class TPageScrollBar : public QScrollBar {
 public:
  explicit TPageScrollBar(Qt::Orientation orientation, QWidget* parent = nullptr) : QScrollBar(orientation, parent) {
    SetRange(0, 100);
  }

  void SetRange(int min, int max) {
    min_ = min;
    max_ = max;
    SetPageSize(pageSize_);
  }
  // 0 lets the position reach the end of the range.
  void SetPageSize(int size) {
    pageSize_ = std::max(size, 0);
    setPageStep(std::max(pageSize_, 1));
    setRange(min_, std::max(min_, pageSize_ ? max_ - pageSize_ + 1 : max_));
  }

 private:
  int min_ = 0;
  int max_ = 100;
  int pageSize_ = 0;
};

}  // namespace vexlor
