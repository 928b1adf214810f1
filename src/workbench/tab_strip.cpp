/*
 * Draws a row of tabs, scrolls it and turns mouse input into callbacks. Whatever changes the tabs'
 * number, order or widths, or the room for them, goes through LayOut, which settles the first
 * visible tab, the arrows and the offset. offset_ is where the row will come to rest and
 * pendingScroll_ the distance still to go, so drawing and hit tests use offset_ - pendingScroll_.
 * Clicks and drags don't activate or move a tab here: the owner is asked through OnActivate and
 * OnMove and answers with SetActive and Move.
 */
#include "workbench/tab_strip.h"

#include "foundation/dialog_look.h"

namespace vexlor {

namespace {

constexpr int Padding = 10;
constexpr int DragDistance = 4;
constexpr int DragOutDistance = 16;
constexpr int DragScrollEdge = 8;

int Brightness(const QColor& colour) {
  return qGray(colour.rgb());
}

// The colour itself, or as much lighter or darker as it takes to be read on the face: the colours are chosen for
// a light desktop.
QColor ReadableOn(const QColor& face, const QColor& colour) {
  int background = Brightness(face);
  QColor limit = background > 127 ? Qt::black : Qt::white;
  QColor result = colour;
  // Goes in quarters from the colour towards black or white until the brightness differs by 120. A
  // grey of 60 on a face of 40 becomes 108, then 157, then 206, where it stops. The fourth step is
  // the limit itself, which is at least 128 away from any face.
  for (int part = 1; part <= 4 && std::abs(Brightness(result) - background) < 120; ++part) {
    auto mix = [&](int from, int to) { return from + (to - from) * part / 4; };
    result =
        QColor(mix(colour.red(), limit.red()), mix(colour.green(), limit.green()), mix(colour.blue(), limit.blue()));
  }
  return result;
}

}  // namespace

TabStrip::TabStrip(QWidget* parent) : QWidget(parent) {
  setMouseTracking(true);
  // The tabs' total width must not force the window to be wide; what doesn't fit is scrolled.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  arrows_ = new QWidget(this);
  arrows_->setAutoFillBackground(true);  // tabs pass beneath
  auto* layout = new QHBoxLayout(arrows_);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(0);
  auto addArrow = [&](Qt::ArrowType type, bool right) {
    auto* button = new QToolButton(arrows_);
    button->setArrowType(type);
    button->setAutoRaise(true);
    button->setAutoRepeat(true);
    button->setAutoRepeatDelay(500);
    button->setAutoRepeatInterval(100);
    button->setFocusPolicy(Qt::NoFocus);
    button->setFixedWidth(18);
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    connect(button, &QToolButton::clicked, this,
            [this, right] { Scroll(right, QGuiApplication::keyboardModifiers() & Qt::ShiftModifier); });
    layout->addWidget(button);
    return button;
  };
  left_ = addArrow(Qt::LeftArrow, false);
  right_ = addArrow(Qt::RightArrow, true);
  arrows_->hide();
  setFixedHeight(fontMetrics().height() + 12);
}

void TabStrip::Changed() {
  update();
  if (OnChanged) OnChanged();
}

void TabStrip::Measure(Tab& tab) const {
  tab.width = fontMetrics().horizontalAdvance(tab.caption) + Padding;
}

void TabStrip::Insert(int index, Tab tab) {
  Measure(tab);
  tabs_.insert(tabs_.begin() + index, std::move(tab));
  LayOut();
}

void TabStrip::Remove(int index) {
  tabs_.erase(tabs_.begin() + index);
  // pressed_ is an index and has to follow its tab: removing the dragged one ends the drag,
  // removing one before it shifts it down.
  if (pressed_ == index)
    EndDragging();
  else if (pressed_ > index)
    --pressed_;
  hovered_ = -1;
  LayOut();
}

void TabStrip::Move(int from, int to) {
  auto first = tabs_.begin();
  // Moving 1 to 3 turns ABCDE into ACDBE, moving 3 to 1 into ADBCE; the tabs between shift by one.
  if (from < to)
    std::rotate(first + from, first + from + 1, first + to + 1);
  else
    std::rotate(first + to, first + from, first + from + 1);
  // The one that is dragged, also when somebody else moves tabs meanwhile.
  if (pressed_ == from) {
    pressed_ = to;
  } else if (pressed_ >= 0) {
    // First as if the tab were taken out, then as if it were put back. With 2 pressed, a move from
    // 1 to 3 gives 1, a move from 3 to 1 gives 3.
    pressed_ -= pressed_ > from;
    pressed_ += pressed_ >= to;
  }
  hovered_ = -1;
  LayOut();
}

void TabStrip::Change(int index, const QString& caption, const QString& hint, const QColor& front) {
  Tab& tab = tabs_[index];
  tab.hint = hint;
  // The hint isn't drawn, so a change of it alone needs neither a repaint nor OnChanged.
  if (tab.caption == caption && tab.front == front) return;
  tab.front = front;
  if (tab.caption != caption) {
    tab.caption = caption;
    Measure(tab);
    LayOut();
  }
  Changed();
}

void TabStrip::SetActive(int active, int oldActive) {
  active_ = active;
  oldActive_ = oldActive;
  Changed();
}

void TabStrip::SetColours(const TabColours& colours) {
  colours_ = colours;
  Changed();
}

void TabStrip::EndUpdate() {
  // Updates nest: the layout waits for the outermost end, and is done once, if it was asked for at
  // all.
  if (--updates_ == 0 && std::exchange(layOutDue_, false)) LayOut();
}

int TabStrip::Width(int first, int end) const {
  int width = 0;
  for (int i = first; i < end; ++i) width += tabs_[i].width;
  return width;
}

void TabStrip::LayOut() {
  // Leaves before keepVisible_ is used up, so that wish still holds for the delayed layout.
  if (updates_ > 0) {
    layOutDue_ = true;
    return;
  }
  int arrowsWidth = arrows_->sizeHint().width();
  // Tabs may have been removed since; with none left this gives 0.
  firstVisible_ = std::clamp(firstVisible_, 0, std::max(Count() - 1, 0));
  int target = std::min(std::exchange(keepVisible_, -1), Count() - 1);
  if (target >= 0) {
    // A target left of the view becomes the first tab. For one on the right, tabs are dropped from
    // the left until it fits: with a width of 300, arrows of 36 and five tabs of 100, target 3
    // needs 400, then 300, then 200 of the 264, so tab 2 comes first. The target itself is never
    // dropped, even when it is too wide.
    firstVisible_ = std::min(firstVisible_, target);
    bool all = firstVisible_ == 0 && Width(0, Count()) <= width();
    int room = width() - (all ? 0 : arrowsWidth);
    int run = Width(firstVisible_, target + 1);
    while (firstVisible_ < target && run > room) run -= tabs_[firstVisible_++].width;
  }
  bool left = firstVisible_ > 0;
  // Both arrows share one widget, so once the left one is needed, there is less room for the tabs
  // on the right.
  bool right = firstVisible_ < Count() - 1 && Width(firstVisible_, Count()) > width() - (left ? arrowsWidth : 0);
  left_->setEnabled(left);
  right_->setEnabled(right);
  arrows_->setGeometry(width() - arrowsWidth, 0, arrowsWidth, height());
  arrows_->setVisible(left || right);
  int room = width() - (left || right ? arrowsWidth : 0);
  visibleCount_ = 0;
  // Counts only tabs that fit entirely; a first tab wider than the room gives 0.
  for (int i = firstVisible_; i < Count() && (room -= tabs_[i].width) >= 0; ++i) ++visibleCount_;
  ScrollTo(-Width(0, firstVisible_));
  Changed();
}

void TabStrip::ScrollTo(int offset) {
  if (offset == offset_) return;
  hovered_ = -1;  // the mouse is over another one now
  if (smooth_) {
    // The row starts from where it is seen now: going from 0 to -100 makes this -100, and -100 -
    // (-100) is still 0. A scroll under way just gets the new distance added.
    pendingScroll_ += offset - offset_;
    scrollTimer_.start(33, this);
  }
  offset_ = offset;
}

void TabStrip::SetFirstVisible(int index) {
  if (index == firstVisible_) return;
  firstVisible_ = index;
  LayOut();
}

void TabStrip::KeepVisible(int index) {
  keepVisible_ = index;
  LayOut();
}

void TabStrip::Scroll(bool right, bool page) {
  int step = page ? (right ? visibleCount_ - 1 : -visibleCount_ - 1) : (right ? 1 : -1);
  // At either end the index stays the same and SetFirstVisible does nothing.
  SetFirstVisible(std::clamp(firstVisible_ + step, 0, std::max(Count() - 1, 0)));
}

QRect TabStrip::TabRect(int index) const {
  return QRect(offset_ - pendingScroll_ + Width(0, index), 0, tabs_[index].width, height());
}

int TabStrip::TabAt(QPoint position) const {
  if (!rect().contains(position)) return -1;
  int right = offset_ - pendingScroll_;
  for (int i = 0; i < Count(); ++i) {
    right += tabs_[i].width;
    if (position.x() < right) return i;
  }
  return -1;
}

void TabStrip::DrawTab(QPainter& painter, int index) const {
  const Tab& tab = tabs_[index];
  QRect rect = TabRect(index);
  bool down = index == active_;
  const TabFace& face = down ? colours_.active : index == oldActive_ ? colours_.oldActive : colours_.tab;
  if (face.top == face.bottom) {
    painter.fillRect(rect, face.top);
  } else {
    QLinearGradient gradient(rect.topLeft(), rect.bottomLeft());
    gradient.setColorAt(0, face.top);
    gradient.setColorAt(1, face.bottom);
    painter.fillRect(rect, gradient);
  }
  QColor light = palette().light().color(), dark = palette().dark().color();
  painter.setPen(down ? dark : light);
  painter.drawLine(rect.topLeft(), rect.topRight());
  painter.drawLine(rect.topLeft(), rect.bottomLeft());
  painter.setPen(down ? face.bottom : dark);  // the active one opens to its text
  painter.drawLine(rect.bottomLeft(), rect.bottomRight());
  painter.setPen(dark);
  painter.drawLine(rect.topRight(), rect.bottomRight());

  bool hovered = index == hovered_ && !dragging_;
  QFont font = this->font();
  font.setUnderline(hovered);
  painter.setFont(font);
  // Judged by the face's upper colour, also when it is a gradient.
  painter.setPen(ReadableOn(face.top, hovered ? colours_.hovered : tab.front));
  painter.drawText(rect, Qt::AlignCenter | Qt::TextSingleLine, tab.caption);
}

void TabStrip::paintEvent(QPaintEvent* event) {
  QPainter painter(this);
  int left = offset_ - pendingScroll_;
  for (int i = 0; i < Count() && left <= event->rect().right(); left += tabs_[i++].width)
    if (left + tabs_[i].width > event->rect().left()) DrawTab(painter, i);
}

// The active tab stays in view, unless the user has scrolled it away to look for another one.
void TabStrip::resizeEvent(QResizeEvent*) {
  // Uses the count from before the resize. At least 1, since a tab too wide to fit entirely is in
  // view all the same.
  if (active_ >= firstVisible_ && active_ < firstVisible_ + std::max(visibleCount_, 1)) keepVisible_ = active_;
  LayOut();
}

void TabStrip::changeEvent(QEvent* event) {
  if (event->type() == QEvent::FontChange) {
    setFixedHeight(fontMetrics().height() + 12);
    for (Tab& tab : tabs_) Measure(tab);
    LayOut();
  }
  QWidget::changeEvent(event);
}

bool TabStrip::event(QEvent* event) {
  if (event->type() == QEvent::ToolTip) {
    auto* help = static_cast<QHelpEvent*>(event);
    int index = TabAt(help->pos());
    // With the tab's rectangle given, the hint disappears once the mouse leaves that tab.
    if (index >= 0)
      QToolTip::showText(help->globalPos(), HintText(tabs_[index].hint), this, TabRect(index));
    else
      QToolTip::hideText();
    return true;
  }
  return QWidget::event(event);
}

void TabStrip::timerEvent(QTimerEvent* event) {
  if (event->timerId() == scrollTimer_.timerId()) {
    // A jump starts at most half a strip before its end and then slows down.
    int half = width() / 2;
    // Near the end a third is taken, rounded away from zero so that it doesn't stall: 10, 6, 4, 2,
    // 1, 0. Farther off, all but half a strip is skipped: 900 to go in a strip 400 wide leaves
    // 200.
    int step = std::abs(pendingScroll_) <= half ? (pendingScroll_ + (pendingScroll_ > 0 ? 2 : -2)) / 3
                                                : pendingScroll_ - (pendingScroll_ > 0 ? half : -half);
    pendingScroll_ -= step == 0 ? pendingScroll_ : step;
    if (pendingScroll_ == 0) scrollTimer_.stop();
    update();
  } else if (event->timerId() == dragScrollTimer_.timerId()) {
    // A resting mouse sends no move events, so its position is asked for. Beyond the strip's ends
    // it scrolls too, one tab every 100 ms.
    int x = mapFromGlobal(QCursor::pos()).x();
    if (x < DragScrollEdge && left_->isEnabled()) Scroll(false, false);
    if (x >= width() - DragScrollEdge && right_->isEnabled()) Scroll(true, false);
  }
}

void TabStrip::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  pressed_ = TabAt(event->pos());
  pressPoint_ = event->pos();
  dragging_ = false;
}

void TabStrip::mouseMoveEvent(QMouseEvent* event) {
  if (pressed_ >= 0 && event->buttons() & Qt::LeftButton) return DragTo(event->pos());
  int hovered = TabAt(event->pos());
  if (hovered == hovered_) return;
  hovered_ = hovered;
  update();
}

void TabStrip::DragTo(QPoint position) {
  if (!dragging_) {
    QPoint moved = position - pressPoint_;
    // Smaller movements still count as a click: (3, 3) doesn't start a drag, (4, 0) does.
    if (std::max(std::abs(moved.x()), std::abs(moved.y())) < DragDistance) return;
    dragging_ = true;
    dragScrollTimer_.start(100, this);
  }
  // Only leaving by the left or right end can drag a tab out; straight above or below, the drag
  // goes on without moving it. Up to 16 pixels outside, the cursor warns and the user can still
  // come back.
  if (position.x() < 0 || position.x() >= width()) {
    if (rect().adjusted(-DragOutDistance, -DragOutDistance, DragOutDistance, DragOutDistance).contains(position)) {
      setCursor(Qt::ForbiddenCursor);
      return;
    }
    // EndDragging forgets the index, and it must run first, since OnDragOut may remove the tab.
    int index = pressed_;
    EndDragging();
    if (OnDragOut) OnDragOut(index);
    return;
  }
  // From here on pressPoint_ is the previous mouse position, so this is the latest movement and
  // not the one since the press.
  int moved = position.x() - std::exchange(pressPoint_, position).x();
  setCursor(Qt::ClosedHandCursor);
  if (moved == 0 || position.y() < 0 || position.y() >= height()) return;
  int target = TabAt(position);
  // The mouse is inside the strip here, so no tab means the empty space behind the last one.
  if (target < 0) target = Count() - 1;
  // Only in the direction of the mouse: else a narrow tab would jump to and fro over a wide one.
  if (((moved < 0 && target < pressed_) || (moved > 0 && target > pressed_)) && OnMove) OnMove(pressed_, target);
}

void TabStrip::EndDragging() {
  pressed_ = -1;
  dragging_ = false;
  dragScrollTimer_.stop();
  unsetCursor();
  update();
}

void TabStrip::mouseReleaseEvent(QMouseEvent* event) {
  int index = TabAt(event->pos());
  if (event->button() == Qt::LeftButton) {
    // Decided before EndDragging clears both. Press and release must be on the same tab.
    bool clicked = !dragging_ && index >= 0 && index == pressed_;
    EndDragging();
    if (clicked && OnActivate) OnActivate(index);
  } else if (event->button() == Qt::MiddleButton && index >= 0 && OnMiddleClick) {
    OnMiddleClick(index);
  }
}

void TabStrip::leaveEvent(QEvent*) {
  hovered_ = -1;
  update();
}

void TabStrip::wheelEvent(QWheelEvent* event) {
  wheel_ += event->angleDelta().y();
  // Fine wheels send parts of a notch, which add up: three times 50 scrolls one tab and keeps 30.
  // Turning down scrolls to the right.
  for (; std::abs(wheel_) >= 120; wheel_ -= wheel_ > 0 ? 120 : -120)
    if ((wheel_ < 0 ? right_ : left_)->isEnabled()) Scroll(wheel_ < 0, false);
  event->accept();
}

void TabStrip::contextMenuEvent(QContextMenuEvent* event) {
  int index = TabAt(event->pos());
  if (index >= 0 && OnMenu) OnMenu(index, event->globalPos());
  // The mouse has gone elsewhere in the menu.
  hovered_ = -1;
  update();
}

}  // namespace vexlor
