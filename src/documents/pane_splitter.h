#pragma once

#include <QSplitter>

namespace vexlor {

// Holds the panes of a document window; two panes keep their shares of the space whatever its size.
class PaneSplitter : public QSplitter {
 public:
  explicit PaneSplitter(QWidget* parent) : QSplitter(parent) {
    setChildrenCollapsible(false);
    connect(this, &QSplitter::splitterMoved, this, [this] {
      const QList<int> present = sizes();
      ratio_ = static_cast<double>(present[0]) / (present[0] + present[1]);
    });
  }

  // The first pane's share.
  void SetRatio(double ratio) {
    ratio_ = ratio;
    KeepRatio();
  }

  void KeepRatio() {
    const int space = (orientation() == Qt::Horizontal ? width() : height()) - handleWidth();
    const int first = static_cast<int>(space * ratio_);
    if (count() > 1) setSizes({first, space - first});
  }

 protected:
  void resizeEvent(QResizeEvent* event) override {
    QSplitter::resizeEvent(event);
    KeepRatio();
  }

 private:
  double ratio_ = 0.5;
};

}  // namespace vexlor
