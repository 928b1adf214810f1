#include "shell/pull_panel.h"

namespace vexlor {

// The bar between the panel and the rest, by which the user changes the panel's size.
class PullPanel::Handle : public QWidget {
 public:
  explicit Handle(PullPanel& panel) : QWidget(&panel), panel_(panel) {}

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    qDrawShadePanel(&painter, rect(), palette(), false, 1);
  }
  void mousePressEvent(QMouseEvent* event) override {
    start_ = Along(event);
    startSize_ = panel_.Upright() ? panel_.width() : panel_.height();
  }
  void mouseMoveEvent(QMouseEvent* event) override {
    if (!(event->buttons() & Qt::LeftButton)) return;
    const bool first = panel_.edge_ == Qt::LeftEdge || panel_.edge_ == Qt::TopEdge;
    panel_.SetSize(std::max(startSize_ + (first ? 1 : -1) * (Along(event) - start_), 1));
  }

 private:
  int Along(const QMouseEvent* event) const {
    const QPoint place = event->globalPosition().toPoint();
    return panel_.Upright() ? place.x() : place.y();
  }

  PullPanel& panel_;
  int start_ = 0;
  int startSize_ = 0;
};

PullPanel::PullPanel(QWidget& area, Qt::Edge edge, Kind kind, int milliseconds)
    : QWidget(&area),
      area_(area),
      edge_(edge),
      kind_(kind),
      milliseconds_(std::max(milliseconds, 1)),
      handle_(new Handle(*this)),
      layout_(new QBoxLayout(QBoxLayout::TopToBottom, this)),
      contents_(new QVBoxLayout) {
  setAutoFillBackground(true);
  hide();
  for (QLayout* layout : {static_cast<QLayout*>(layout_), static_cast<QLayout*>(contents_)}) {
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
  }
  layout_->addLayout(contents_, 1);
  layout_->addWidget(handle_);
  constexpr int thickness = 7;
  Upright() ? handle_->setFixedWidth(thickness) : handle_->setFixedHeight(thickness);
  handle_->setCursor(Upright() ? Qt::SplitHCursor : Qt::SplitVCursor);
  handle_->hide();
  SetEdge(edge);
  area.installEventFilter(this);
}

void PullPanel::Add(QWidget& contents, int stretch) {
  contents_->addWidget(&contents, stretch);
}

void PullPanel::SetSize(int size) {
  size_ = size;
  handle_->show();
  if (IsOut()) Place();
}

void PullPanel::SetEdge(Qt::Edge edge) {
  edge_ = edge;
  layout_->setDirection(edge == Qt::LeftEdge    ? QBoxLayout::LeftToRight
                        : edge == Qt::RightEdge ? QBoxLayout::RightToLeft
                        : edge == Qt::TopEdge   ? QBoxLayout::TopToBottom
                                                : QBoxLayout::BottomToTop);
  if (IsOut()) Place();
}

QRect PullPanel::Bounds() const {
  const QRect all = area_.rect();
  const QSize least = minimumSizeHint();
  if (Upright()) {
    const int width = std::min(std::max(size_ ? size_ : sizeHint().width(), least.width()), all.width());
    return {edge_ == Qt::LeftEdge ? 0 : all.width() - width, 0, width, all.height()};
  }
  const int wanted = size_                          ? std::max(size_, least.height())
                     : layout_->hasHeightForWidth() ? layout_->heightForWidth(all.width())
                                                    : sizeHint().height();
  const int height = std::min(wanted, all.height());
  return {0, edge_ == Qt::TopEdge ? 0 : all.height() - height, all.width(), height};
}

void PullPanel::Place() {
  const double out = since_.isValid() ? std::min(1.0, double(since_.elapsed()) / milliseconds_) : 1.0;
  QRect bounds = Bounds();
  if (kind_ == Fading) {
    auto* const veil = out < 1 ? new QGraphicsOpacityEffect : nullptr;
    if (veil) veil->setOpacity(out);
    setGraphicsEffect(veil);
  } else if (kind_ == Sliding) {
    const QPoint way = edge_ == Qt::LeftEdge    ? QPoint(-bounds.width(), 0)
                       : edge_ == Qt::RightEdge ? QPoint(bounds.width(), 0)
                       : edge_ == Qt::TopEdge   ? QPoint(0, -bounds.height())
                                                : QPoint(0, bounds.height());
    bounds.translate(way * (1 - out));
  }
  setGeometry(bounds);
}

void PullPanel::ComeOut() {
  if (IsOut()) return;
  if (kind_ != AtOnce) since_.start();
  Place();
  show();
  raise();
}

bool PullPanel::Step() {
  if (!IsOut() || !since_.isValid()) return false;
  if (since_.elapsed() >= milliseconds_) since_.invalidate();
  Place();
  return true;
}

bool PullPanel::Reaches(QPoint place) const {
  const QRect near = Bounds().adjusted(-1, -1, 1, 1);
  switch (edge_) {
    case Qt::LeftEdge:
      return place.x() <= near.right();
    case Qt::RightEdge:
      return place.x() >= near.left();
    case Qt::TopEdge:
      return place.y() <= near.bottom();
    default:
      return place.y() >= near.top();
  }
}

bool PullPanel::eventFilter(QObject* object, QEvent* event) {
  if (object == &area_ && event->type() == QEvent::Resize && IsOut()) Place();
  return QWidget::eventFilter(object, event);
}

}  // namespace vexlor
