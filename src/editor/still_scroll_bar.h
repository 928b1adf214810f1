#pragma once

#include <QScrollBar>
#include <QStyleOptionSlider>

namespace vexlor {

// A scroll bar that is drawn anew only when its thumb has moved by a pixel. In a long text most steps don't, and
// drawing the bar costs as much as drawing a page of text.
class StillScrollBar : public QScrollBar {
 public:
  using QScrollBar::QScrollBar;

 protected:
  void sliderChange(SliderChange change) override {
    if (change == SliderValueChange || change == SliderRangeChange) {
      QStyleOptionSlider option;
      initStyleOption(&option);
      const QRect thumb = style()->subControlRect(QStyle::CC_ScrollBar, &option, QStyle::SC_ScrollBarSlider, this);
      if (thumb == std::exchange(thumb_, thumb)) return;
    }
    QScrollBar::sliderChange(change);
  }

 private:
  QRect thumb_;
};

}  // namespace vexlor
