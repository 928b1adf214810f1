/*
 * Puts a band on the bar between two widgets and folds one of them, the panel, to size 0 when the
 * band is clicked. Bar draws the band and tells a click from a drag; the splitter keeps the size
 * to return to in restoreSize_ and applies sizes through Resize. While the panel is taken out,
 * restoreSize_ and takenCollapsed_ stand in for it until PutPanel applies them. handle(1) is the
 * bar between the two and exists only when both are in.
 */
#include "controls/cute_splitter.h"

#include <QApplication>
#include <QSplitterHandle>

namespace vexlor {

class TCuteSplitter::Bar : public QSplitterHandle {
 public:
  explicit Bar(TCuteSplitter& splitter) : QSplitterHandle(splitter.orientation(), &splitter), splitter_(splitter) {
    // Without tracking, moves arrive only while a button is held, and SetInBand would not learn
    // that the mouse has come over the band.
    setMouseTracking(true);
    setAttribute(Qt::WA_Hover);
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    if (!splitter_.bandVisible_) return QSplitterHandle::paintEvent(event);
    // The band shows while the mouse is on the bar, and always while the panel is folded away.
    if (!underMouse() && !splitter_.Collapsed()) return;
    QPainter painter(this);
    const QRect band = Band();
    const QColor lit(0xCF, 0xC8, 0xFF);
    painter.fillRect(band, inBand_ && splitter_.bandType_ == cbtNetscape ? lit : palette().color(QPalette::Button));
    qDrawShadePanel(&painter, band, palette(), false, 1);

    // Arrows to where the panel goes.
    const bool upright = orientation() == Qt::Horizontal;
    // An open panel 0 folds towards the start and a folded one comes back towards the end; for
    // panel 1 both are reversed.
    const bool toStart = (splitter_.panel_ == 0) != splitter_.Collapsed();
    const int size = std::max((upright ? band.width() : band.height()) - 2, 2);
    const double way = toStart ? -size / 2.0 : size / 2.0;
    QPolygonF arrow({{-way / 2, -size * 0.8}, {way / 2, 0}, {-way / 2, size * 0.8}});
    // Swaps x and y, which turns the arrow for a horizontal bar.
    if (!upright) arrow = QTransform(0, 1, 1, 0, 0, 0).map(arrow);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(MarkColour());
    const QPointF centre = QRectF(band).center();
    const double step = (upright ? band.height() : band.width()) / 4.0;
    for (int i = -1; i <= 1; ++i)
      painter.drawPolygon(arrow.translated(centre + (upright ? QPointF(0, i * step) : QPointF(i * step, 0))));
  }

  void mousePressEvent(QMouseEvent* event) override {
    pressed_ = event->button() == Qt::LeftButton && splitter_.bandVisible_ && Band().contains(event->pos());
    pressedAt_ = event->pos();
    splitter_.restoreSize_ = splitter_.PanelSize();  // not what is left of it just before the drag folds it
    QSplitterHandle::mousePressEvent(event);
  }
  void mouseMoveEvent(QMouseEvent* event) override {
    // Most take a bar in its middle, where the band is: only without a move it is a click on the band.
    if ((event->pos() - pressedAt_).manhattanLength() >= QApplication::startDragDistance()) pressed_ = false;
    // The splitter sees no moves while this may still be a click, so a shaky hand doesn't shift
    // the bar.
    if (!pressed_) QSplitterHandle::mouseMoveEvent(event);
    if (event->buttons() == Qt::NoButton) SetInBand(splitter_.bandVisible_ && Band().contains(event->pos()));
  }
  void mouseReleaseEvent(QMouseEvent* event) override {
    // The base class ends its own handling before SetCollapsed changes the sizes.
    QSplitterHandle::mouseReleaseEvent(event);
    if (std::exchange(pressed_, false) && Band().contains(event->pos())) splitter_.SetCollapsed(!splitter_.Collapsed());
  }
  void leaveEvent(QEvent* event) override {
    SetInBand(false);
    QSplitterHandle::leaveEvent(event);
  }

 private:
  QRect Band() const {
    QRect band = rect();
    if (orientation() == Qt::Horizontal) {
      band.setHeight(std::min(height(), splitter_.bandWidth_));
      band.moveTop((height() - band.height()) / 2);
    } else {
      band.setWidth(std::min(width(), splitter_.bandWidth_));
      band.moveLeft((width() - band.width()) / 2);
    }
    return band;
  }

  void SetInBand(bool in) {
    if (in == inBand_) return;
    inBand_ = in;
    setCursor(in ? Qt::ArrowCursor : orientation() == Qt::Horizontal ? Qt::SplitHCursor : Qt::SplitVCursor);
    update();
  }

  QColor MarkColour() const {
    switch (splitter_.bandType_) {
      case cbtNormal:
        return palette().color(inBand_ ? QPalette::Highlight : QPalette::ButtonText);
      case cbtNetscape:
        return {0x2F, 0x30, 0x60};
      case cbtJust:
        return palette().color(QPalette::Dark);
      case cbtOrangeLED:
        return inBand_ ? QColor(0xFF, 0x80, 0x40) : QColor(0x9B, 0x67, 0x06);
      case cbtGreenLED:
        return inBand_ ? Qt::green : Qt::darkGreen;
      case cbtBlueLED:
        return inBand_ ? Qt::cyan : Qt::darkBlue;
    }
    return {};
  }

  TCuteSplitter& splitter_;
  bool inBand_ = false;
  bool pressed_ = false;
  QPoint pressedAt_;
};

TCuteSplitter::TCuteSplitter(Qt::Orientation orientation, int panel, QWidget* parent)
    : QSplitter(orientation, parent), panel_(panel) {
  setHandleWidth(7);
  // Dragging can fold or open the panel, which turns the arrows round.
  connect(this, &QSplitter::splitterMoved, this, [this] { handle(1)->update(); });
}

QSplitterHandle* TCuteSplitter::createHandle() {
  return new Bar(*this);
}

void TCuteSplitter::SetBandType(TCuteBandType type) {
  bandType_ = type;
  if (count() > 1) handle(1)->update();
}

void TCuteSplitter::SetBandVisible(bool visible) {
  bandVisible_ = visible;
  if (count() > 1) handle(1)->update();
}

void TCuteSplitter::SetBandWidth(int width) {
  bandWidth_ = width;
  if (count() > 1) handle(1)->update();
}

bool TCuteSplitter::Collapsed() const {
  return IsPanelTaken() ? takenCollapsed_ : sizes().value(panel_) == 0;
}

void TCuteSplitter::SetCollapsed(bool collapsed) {
  // With the panel out, this makes Collapsed() answer the new state, so the next line returns
  // before any size is touched.
  if (IsPanelTaken()) takenCollapsed_ = collapsed;
  if (collapsed == Collapsed()) return;
  if (collapsed) restoreSize_ = sizes().value(panel_);
  Resize(collapsed ? 0 : restoreSize_);
}

int TCuteSplitter::PanelSize() const {
  return IsPanelTaken() || Collapsed() ? restoreSize_ : sizes().value(panel_);
}

void TCuteSplitter::SetPanelSize(int size) {
  restoreSize_ = size;
  if (!Collapsed()) Resize(size);
}

void TCuteSplitter::SetPanelPlace(int place) {
  if (place == panel_) return;
  // TakePanel finds the panel by its old place and PutPanel inserts it by the new one, so panel_
  // changes between them. A panel that is already out only gets a new place for its return.
  QWidget* panel = count() > 1 ? TakePanel() : nullptr;
  panel_ = place;
  if (panel) PutPanel(panel);
}

QWidget* TCuteSplitter::TakePanel() {
  // Both are read before the panel leaves, since afterwards the getters only repeat the stored
  // values. The caller owns the panel until PutPanel hands it back.
  takenCollapsed_ = Collapsed();
  restoreSize_ = PanelSize();
  QWidget* panel = widget(panel_);
  panel->setParent(nullptr);
  return panel;
}

void TCuteSplitter::PutPanel(QWidget* panel) {
  const int size = restoreSize_;
  insertWidget(panel_, panel);
  Resize(takenCollapsed_ ? 0 : size);
  restoreSize_ = size;
}

// Moves room between the two and keeps their sum: with 160 and 640, a panel 0 set to 200 leaves
// 600. setSizes doesn't emit splitterMoved, so the bar is repainted here.
void TCuteSplitter::Resize(int size) {
  QList<int> all = sizes();
  if (all.size() < 2) return;
  const int whole = all[0] + all[1];
  all[panel_] = size;
  all[1 - panel_] = std::max(whole - size, 0);
  setSizes(all);
  handle(1)->update();
}

}  // namespace vexlor
