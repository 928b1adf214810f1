/*
 * Shows the active sheet in a scrolling view and turns mouse, wheel and key events into changes of
 * it. A left press starts a gesture or takes hold of the sheet, movements and the timer carry it
 * on, and EndGesture finishes or cancels it; until then keys do nothing but Escape. Changes end in
 * UpdateScreen, which settles the sheet's size and the scroll bars before it turns the damage into
 * repaints. Pixels of the view and places on the sheet differ by Top(), so positions are converted
 * on the way in and damage on the way out.
 */
#include "diagram/sheet_view.h"

#include <cmath>

#include "diagram/caption_editor.h"
#include "diagram/sheet_painter.h"
#include "editor/mouse_wheel.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

TChartPanel::TChartPanel(TChartSheets& sheets) : sheets_(sheets) {
  setObjectName(u"ChartPanel"_s);
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::StrongFocus);
  setAcceptDrops(true);
  // Movements must arrive without a button held, too, or the cursor could not follow what lies
  // below it.
  viewport()->setMouseTracking(true);
  // Qt does not clear the background before a paint event then, so painting has to cover the whole
  // region it is given.
  viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
  caption_ = new CaptionEditor(*this);
  dragTimer_.OnTimer = [this] { AutoScroll(); };
  // Comes last, as it already uses the caption editor and the timer.
  SheetChanged();
}

TChartPanel::~TChartPanel() {
  delete caption_;
}

// A running gesture is dropped here with neither Finish nor Cancel.
void TChartPanel::SheetChanged() {
  gesture_.reset();
  dragTimer_.SetEnabled(false);
  SetMode(EditMode::Select);
  // Copied before the bars change: a new range may clamp their values, and scrollContentsBy would
  // then overwrite the position the sheet remembers.
  const QPoint top = Sheet().Top;
  UpdateScrollBars();
  ScrollTo(top);
  UpdateScreen(false, false);
  Repaint();
}

void TChartPanel::SetMode(EditMode mode) {
  caption_->EndCaptionEdit();
  // The selection is dropped on a real change into one of these two modes. Choosing Connect while
  // already in Connect leaves it alone.
  if (std::exchange(mode_, mode) != mode && (mode == EditMode::PlaceObject || mode == EditMode::Connect)) {
    Sheet().ClearSelected();
    UpdateScreen(false, false);
  }
  ShowCursor();
}

void TChartPanel::UpdateScrollBars() {
  // A sheet that fits into the view without bars is measured against that full size, even while
  // bars are still shown. Otherwise bars that are no longer needed would keep each other alive.
  const QSize size(Sheet().GetScreenWidth(), Sheet().GetScreenHeight()), most = maximumViewportSize();
  // Each bar takes room, which alone may make the other one necessary.
  const QSize room = size.boundedTo(most) == size ? most : viewport()->size();
  // A sheet 1000 wide of which 800 are seen gets the range 0 to 200 and a page of 800. A sheet
  // smaller than the view gets the range 0 to 0, so it cannot be scrolled.
  const auto update = [&](QScrollBar& bar, int whole, int seen) {
    bar.setRange(0, std::max(whole - seen, 0));
    bar.setPageStep(std::max(seen, 1));
    bar.setSingleStep(sheets_.Options().ScrollSize);
  };
  update(*horizontalScrollBar(), size.width(), room.width());
  update(*verticalScrollBar(), size.height(), room.height());
  if (sheetSize_ == size) return;
  // What has become a part of the sheet, or is none any more.
  const QRect before(-Top(), sheetSize_), now(-Top(), size);
  // The exclusive or leaves just the difference: when the width grows from 1000 to 1200, the strip
  // of 200 is repainted and the rest is not.
  viewport()->update(QRegion(before) ^ QRegion(now));
  sheetSize_ = size;
}

void TChartPanel::UpdateScreen(bool fit, bool scroll) {
  Sheet().ScreenAutoResize();
  UpdateScrollBars();
  // Moving the selection back may change the size the sheet needs, so size and bars are settled a
  // second time. The fit itself relies on sheetSize_, which the first UpdateScrollBars has brought
  // up to date.
  if (fit && FitSelectionToSheet(scroll)) {
    Sheet().ScreenAutoResize();
    UpdateScrollBars();
  }
  Sheet().UpdateVisibility();
  // Taken after everything above that can still move or resize something, so that those places are
  // repainted in this same pass.
  const std::vector<QRect> damage = Sheet().TakeDamage();
  QRegion region;
  const QRect seen = VisiblePart();
  // Many places are quicker painted as one.
  if (damage.size() > 50)
    region = std::accumulate(damage.begin(), damage.end(), QRect(), std::bit_or());
  else
    for (const QRect& place : damage) region += place & seen;
  viewport()->update(region.translated(-Top()));
  caption_->Arrange();
}

bool TChartPanel::FitSelectionToSheet(bool scroll) {
  const QRect bounds = Sheet().SelectionBounds();
  if (bounds.isEmpty()) return false;
  // The shift along one axis; `last` is inclusive. On a size of 100, a selection from 90 to 109
  // gives -10 and one from -5 to 14 gives 5. One from 10 to 129 does not fit and gives -10, which
  // puts its start at 0: the near edge wins.
  const auto back = [](int first, int last, int size) {
    const int over = std::min(size - 1 - last, 0);
    return std::max(over, -first);
  };
  const QPoint offset(back(bounds.left(), bounds.right(), sheetSize_.width()),
                      back(bounds.top(), bounds.bottom(), sheetSize_.height()));
  Sheet().TranslateSelected(offset);
  if (scroll) {
    const QRect place = bounds.translated(offset), seen = VisiblePart();
    // Scrolls no further than needed. With 0 to 99 in view, a place from 150 to 179 gives 80, so
    // that it just ends at the far edge. For a place larger than the view its left and top edges
    // win.
    ScrollTo({std::min(place.left(), std::max(seen.left(), place.right() + 1 - seen.width())),
              std::min(place.top(), std::max(seen.top(), place.bottom() + 1 - seen.height()))});
  }
  return !offset.isNull();
}

// The bars clamp the values to their ranges, so callers may pass negative or huge ones, but the
// ranges must be up to date. A change of value comes back through scrollContentsBy.
void TChartPanel::ScrollTo(QPoint top) {
  horizontalScrollBar()->setValue(top.x());
  verticalScrollBar()->setValue(top.y());
}

// Null leaves nothing selected.
void TChartPanel::SelectOnly(TChartObject* box) {
  Sheet().ClearSelected();
  if (box) box->SetSelected(true);
  UpdateScreen(true, true);
}

void TChartPanel::paintEvent(QPaintEvent* event) {
  Guard([&] {
    QPainter painter(viewport());
    // From here on the painter works in places of the sheet; the gesture is painted last, over the
    // boxes and arrows.
    painter.translate(-Top());
    PaintSheet(painter, Sheet(), event->region().translated(Top()));
    if (gesture_) gesture_->Paint(painter);
  });
}

void TChartPanel::resizeEvent(QResizeEvent*) {
  Guard([this] {
    UpdateScrollBars();
    caption_->Arrange();
  });
}

void TChartPanel::scrollContentsBy(int dx, int dy) {
  // The sheet keeps its own position, which SheetChanged restores when it becomes active again.
  Sheet().Top = Top();
  // Moves the pixels already painted, so that Qt asks just for the uncovered strip.
  viewport()->scroll(dx, dy);
  caption_->Arrange();
}

// The plain wheel is left to the toolkit, which follows touchpads more closely. With a key or the middle button the
// wheel does what it does in texts.
void TChartPanel::wheelEvent(QWheelEvent* event) {
  if (event->modifiers() == Qt::NoModifier && !(event->buttons() & Qt::MiddleButton))
    QAbstractScrollArea::wheelEvent(event);
  else
    HandleMouseWheel(*this, *event);
}

// The mouse

void TChartPanel::ShowCursor() {
  const auto cursor = [this]() -> Qt::CursorShape {
    if (mode_ == EditMode::Scroll) return hand_ ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    if (mode_ == EditMode::PlaceObject) return Qt::UpArrowCursor;
    if (mode_ == EditMode::Connect) return Qt::CrossCursor;
    // The last known position serves here, as this also runs after key presses and mode changes,
    // which bring no position.
    const QPoint point = ToSheet(pointer_);
    const auto [arrowHit, arrow] = Sheet().Connections().HitTest(point);
    // Arrows are tried before boxes, as in BeginSelecting. A plain segment shows the hand only if
    // its arrow is selected.
    if (arrowHit.kind > ConnectionHit::Segment || (arrow && arrow->GetSelected())) return Qt::PointingHandCursor;
    const auto [hit, box] = Sheet().Objects().HitTest(point);
    switch (hit) {
      case TChartObjectHit::None:
        return Qt::ArrowCursor;
      case TChartObjectHit::Inside:
        return box->GetSelected() ? Qt::SizeAllCursor : Qt::ArrowCursor;
      case TChartObjectHit::TopLeft:
      case TChartObjectHit::BottomRight:
        return Qt::SizeFDiagCursor;
      case TChartObjectHit::TopRight:
      case TChartObjectHit::BottomLeft:
        return Qt::SizeBDiagCursor;
      case TChartObjectHit::Left:
      case TChartObjectHit::Right:
        return Qt::SizeHorCursor;
      default:
        return Qt::SizeVerCursor;
    }
  }();
  if (viewport()->cursor().shape() != cursor) viewport()->setCursor(cursor);
}

void TChartPanel::mousePressEvent(QMouseEvent* event) {
  Guard([&] {
    // Another button pressed during a drag cancels it and does nothing else. The flag then keeps
    // that click from opening the menu as well.
    const bool busy = gesture_ || hand_;
    menuSuppressed_ = busy;
    if (busy) return EndGesture(true);
    caption_->EndCaptionEdit();
    pointer_ = event->pos();
    const Qt::KeyboardModifiers modifiers = event->modifiers();
    const ChartPointer press{ToSheet(pointer_), (modifiers & Qt::ControlModifier) != 0};
    free_ = press.free;
    TChartSheet& sheet = Sheet();
    if (event->button() == Qt::RightButton && mode_ == EditMode::Select) {
      TChartObject* const box = sheet.Objects().ObjectAt(press.at);
      TChartConnection* const arrow = sheet.Connections().HitTest(press.at).second;
      // The menu is to act on the whole selection, so a right click on a selected item, or on an
      // empty place, changes nothing. After this line at least one of the two pointers is set, and
      // the arrow goes first.
      if ((box && box->GetSelected()) || (arrow && arrow->GetSelected()) || (!box && !arrow)) return;
      sheet.ClearSelected();
      arrow ? arrow->SetSelected(true) : box->SetSelected(true);
      UpdateScreen(false, false);
    }
    if (event->button() != Qt::LeftButton) return;
    switch (mode_) {
      case EditMode::Scroll:
        // Holds a place of the sheet, not a pixel; MoveGesture keeps that place below the pointer.
        hand_ = press.at;
        break;
      case EditMode::PlaceObject:
        gesture_ = PlaceBox(sheet, press, [this](TChartObject& box) {
          box.SetTransparent(Looks.transparent);
          // Both alignments are packed into one number: the default 5 is 1 * 4 + 1, so the low two
          // bits give 1 and the shift gives 1.
          box.SetHorizonAlignment(Looks.textAlign & 3);
          box.SetVerticalAlignment(Looks.textAlign >> 2);
          box.SetLayout(Looks.layout);
          box.SetEdge(Looks.edge);
        });
        break;
      case EditMode::Connect:
        gesture_ = ConnectBoxes(
            sheet, press,
            [this](TChartConnection& arrow) {
              arrow.SetShape(Looks.shape);
              arrow.SetLink(Looks.bothWays);
            },
            [this] {
              if (OnConnected) OnConnected();
            });
        break;
      case EditMode::Select:
        // May be null, when the press was a mere change of the selection; then the timer stays off
        // below.
        gesture_ = BeginSelecting(press, modifiers);
    }
    UpdateScreen(false, false);
    ShowCursor();
    dragTimer_.SetEnabled(gesture_ || hand_);
  });
}

// The order of the tests decides what a press means: a selected arrow, then an empty place or
// Ctrl, then an unselected arrow, then the box. Null means that the selection has changed and
// nothing is dragged.
std::unique_ptr<Gesture> TChartPanel::BeginSelecting(const ChartPointer& press, Qt::KeyboardModifiers modifiers) {
  TChartSheet& sheet = Sheet();
  const bool shift = modifiers & Qt::ShiftModifier, alt = modifiers & Qt::AltModifier;
  // Passes on the state the box has at that moment, so the box itself must be selected or
  // deselected first.
  const auto selectBranch = [&](TChartObject* box) {
    std::set<TChartObject*> visited;
    if (alt) box->SelectHierarchy(box->GetSelected(), visited);
  };
  TChartConnection* const arrow = sheet.Connections().HitTest(press.at).second;
  if (arrow && arrow->GetSelected() && !shift) {
    if (alt) arrow->SelectHierarchy(true);
    return DragArrow(sheet, press);
  }
  const auto [hit, box] = sheet.Objects().HitTest(press.at);
  // Ctrl starts a frame even on top of a box. Shift adds to what is selected already.
  if ((!box && !arrow) || press.free) {
    if (!shift) sheet.ClearSelected();
    return SelectInFrame(sheet, press);
  }
  // An unselected box yields to an arrow at the same place, a selected one does not.
  if (arrow && (!box || !box->GetSelected())) {
    // Read before the selection is cleared. It can be true only with Shift, since a selected arrow
    // without Shift has been taken above; so Shift toggles and a plain press selects.
    const bool selected = arrow->GetSelected();
    if (!shift) sheet.ClearSelected();
    arrow->SetSelected(!selected);
    if (alt) arrow->SelectHierarchy(!selected);
    return nullptr;
  }
  const bool wasSelected = box->GetSelected();
  if (wasSelected && shift && hit == TChartObjectHit::Inside) {
    box->SetSelected(false);
    selectBranch(box);
    return nullptr;
  }
  // A press on a box that is selected already keeps the others, so that they can be dragged
  // together.
  if (!wasSelected && !shift) sheet.ClearSelected();
  box->SetSelected(true);
  if (hit == TChartObjectHit::Inside) selectBranch(box);
  std::function<void()> clicked;
  // The box is remembered by its id and looked up again later, because a pointer might outlive it.
  if (wasSelected && hit == TChartObjectHit::Inside)
    clicked = [this, id = box->GetUuid()] {
      if (const TChartObject* clickedBox = Sheet().Objects().Find(id)) caption_->BeginLater(*clickedBox);
    };
  return DragBoxes(sheet, press, std::move(clicked));
}

void TChartPanel::MoveGesture() {
  // If place 300 is held and the pointer is at pixel 100, the top becomes 200, which puts 300
  // below the pointer again.
  if (hand_) return ScrollTo(*hand_ - pointer_);
  if (!gesture_) return;
  // The old extent has to be repainted along with the new one, or traces of the gesture would stay
  // behind.
  const QRect before = gesture_->Extent();
  gesture_->Move({ToSheet(pointer_), free_});
  UpdateScreen(false, false);
  viewport()->update((QRegion(before) + gesture_->Extent()).translated(-Top()));
}

void TChartPanel::mouseMoveEvent(QMouseEvent* event) {
  Guard([&] {
    pointer_ = event->pos();
    // Kept for AutoScroll, which moves the gesture without a mouse event to ask.
    free_ = event->modifiers() & Qt::ControlModifier;
    if (gesture_ || hand_)
      MoveGesture();
    else
      ShowCursor();
  });
}

void TChartPanel::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) Guard([this] { EndGesture(false); });
}

void TChartPanel::EndGesture(bool cancel) {
  dragTimer_.SetEnabled(false);
  hand_.reset();
  // It may show a message, and the mouse goes on meanwhile.
  const std::unique_ptr<Gesture> gesture = std::move(gesture_);
  if (gesture) {
    // The gesture is no longer in gesture_, so this repaint removes what it had drawn.
    viewport()->update(gesture->Extent().translated(-Top()));
    cancel ? gesture->Cancel() : gesture->Finish();
    // After a cancel the view also scrolls to the selection, from wherever the drag had led.
    UpdateScreen(true, cancel);
  }
  ShowCursor();
}

// While something is dragged to the edge of the view, or out of it. The sheet itself goes on as it was dragged.
void TChartPanel::AutoScroll() {
  // A held sheet scrolls the other way: at the right edge of the view its top must shrink for the
  // sheet to go on to the right.
  const int edge = sheets_.Options().GridSize, size = sheets_.Options().ScrollSize * (hand_ ? -1 : 1);
  // With a grid of 10 and a view 400 wide, pixels 10 to 389 are at rest; a pointer at 395 scrolls
  // on, and so does one outside the view.
  const QRect inside = viewport()->rect().adjusted(edge, edge, -edge, -edge);
  const auto step = [&](int at, int first, int last) { return at < first ? -size : at > last ? size : 0; };
  const QPoint top = Top();
  ScrollTo(top + QPoint(step(pointer_.x(), inside.left(), inside.right()),
                        step(pointer_.y(), inside.top(), inside.bottom())));
  // The held place is taken anew, or the next movement would jump back by what was scrolled here.
  // A gesture moves on only if the view really did, which it does not at the end of the sheet.
  if (hand_)
    hand_ = ToSheet(pointer_);
  else if (Top() != top)
    MoveGesture();
}

void TChartPanel::mouseDoubleClickEvent(QMouseEvent* event) {
  // Qt sends this instead of the second press, so other buttons must still be treated as pressed.
  if (event->button() != Qt::LeftButton) return mousePressEvent(event);
  Guard([this] {
    // The first click on a selected box may have begun an edit of its caption.
    caption_->EndCaptionEdit();
    if (mode_ == EditMode::Select && OnExecute) OnExecute();
  });
}

void TChartPanel::contextMenuEvent(QContextMenuEvent* event) {
  // The flag is used up by the first request, whatever its kind, but a menu asked for by key still
  // opens.
  if (std::exchange(menuSuppressed_, false) && event->reason() == QContextMenuEvent::Mouse) return;
  Guard([&] {
    caption_->EndCaptionEdit();
    QPoint position = event->globalPos();
    // The keyboard has no place of its own, so the menu opens at the lower left corner of the
    // visible part of the selection.
    if (event->reason() == QContextMenuEvent::Keyboard)
      if (const QRect selected = Sheet().SelectionBounds(); !selected.isEmpty())
        position = viewport()->mapToGlobal((selected & VisiblePart()).bottomLeft() - Top());
    if (OnPopupMenu) OnPopupMenu(position);
  });
}

// The data is judged once, on entry; the movements that follow are accepted without another test.
void TChartPanel::dragEnterEvent(QDragEnterEvent* event) {
  // What comes from another editor is not in the lists of this one.
  if (event->source() && OnTakesDrop && OnTakesDrop(*event->mimeData())) event->acceptProposedAction();
}

void TChartPanel::dropEvent(QDropEvent* event) {
  event->acceptProposedAction();
  // Worked out at once, since the view may have scrolled by the time the drop is handled.
  const QPoint place = SnapToGrid(ToSheet(event->position().toPoint()), sheets_.Options().GridSize);
  // It may ask the user, and the drag must be over then.
  QTimer::singleShot(0, this, [this, place] { Guard([&] { OnDrop(place); }); });
}

// Keys

void TChartPanel::keyPressEvent(QKeyEvent* event) {
  // Stays false for a key without meaning here, which Qt then offers to the parent widget.
  bool taken = false;
  Guard([&] { taken = KeyDown(*event); });
  event->setAccepted(taken);
}

bool TChartPanel::KeyDown(const QKeyEvent& event) {
  // The arrows of the number pad carry this modifier and would otherwise fail the exact
  // comparisons below.
  const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
  const int key = event.key();
  // All keys are swallowed during a drag, so that none can change the sheet under the gesture.
  if (gesture_ || hand_) {
    if (key == Qt::Key_Escape) EndGesture(true);
    return true;
  }
  caption_->EndCaptionEdit();
  const bool ctrl = modifiers == Qt::ControlModifier, plain = modifiers == Qt::NoModifier;
  switch (key) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (mode_ != EditMode::Select) return false;
      if (OnExecute) OnExecute();
      return true;
    // Tab arrives here because focusNextPrevChild refuses to move the focus.
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
      SelectNext(key == Qt::Key_Backtab);
      return true;
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
      return ArrowKey(key, modifiers);
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: {
      if (!plain && !ctrl) return false;
      const int turn = key == Qt::Key_PageUp ? -1 : 1;
      ScrollTo(Top() + (ctrl ? QPoint(viewport()->width() * turn, 0) : QPoint(0, viewport()->height() * turn)));
      return true;
    }
    case Qt::Key_Home:
    case Qt::Key_End: {
      if (!plain && !ctrl) return false;
      // ScrollTo clamps INT_MAX to the end of the bar.
      const int to = key == Qt::Key_Home ? 0 : INT_MAX;
      ScrollTo(ctrl ? QPoint(to, Top().y()) : QPoint(Top().x(), to));
      return true;
    }
    default:
      // With Ctrl and Alt they are those of the program.
      return key >= Qt::Key_A && key <= Qt::Key_Z && !(modifiers & ~Qt::ShiftModifier) && OnLetter &&
             OnLetter(static_cast<char>(key));
  }
}

// Ctrl moves the selection by a pixel, with Shift by a grid step. Shift alone resizes by a pixel,
// with Alt by a grid step. Ctrl is tested first, which is why Shift can mean two things. Alt alone
// is left to others.
bool TChartPanel::ArrowKey(int key, Qt::KeyboardModifiers modifiers) {
  const QPoint way = key == Qt::Key_Left    ? QPoint(-1, 0)
                     : key == Qt::Key_Right ? QPoint(1, 0)
                     : key == Qt::Key_Up    ? QPoint(0, -1)
                                            : QPoint(0, 1);
  const int grid = sheets_.Options().GridSize;
  if (modifiers & Qt::ControlModifier) {
    Sheet().TranslateSelected(way * (modifiers & Qt::ShiftModifier ? grid : 1));
  } else if (modifiers & Qt::ShiftModifier) {
    const QPoint more = way * (modifiers & Qt::AltModifier ? grid : 1);
    Sheet().Objects().ResizeSelected(more.x(), more.y());
  } else if (modifiers == Qt::NoModifier) {
    SelectTowards(key);
  } else {
    return false;
  }
  UpdateScreen(true, true);
  return true;
}

void TChartPanel::SelectNext(bool backward) {
  const TChartObjects& boxes = Sheet().Objects();
  // Going back is done as count - 1 steps forward, which avoids a negative remainder: with 5
  // boxes, index 0 leads to (0 + 4) % 5 = 4.
  const int count = boxes.Count(), step = backward ? count - 1 : 1;
  if (count == 0) return;
  const TChartObject* selected = boxes.GetFirstSelected();
  int index = selected ? (selected->GetIndex() + step) % count : backward ? count - 1 : 0;
  // Skips hidden boxes and gives up after one full round, with the selection still untouched.
  for (int tries = 0; !boxes.Get(index)->IsVisible(); index = (index + step) % count)
    if (++tries == count) return;
  boxes.ClearSelected();
  boxes.Get(index)->SetSelected(true);
  UpdateScreen(true, true);
}

// The nearest box in that direction.
void TChartPanel::SelectTowards(int key) {
  const TChartObjects& boxes = Sheet().Objects();
  const TChartObject* selected = boxes.GetFirstSelected();
  // Without a starting point the first box is taken, whatever the direction.
  if (!selected) {
    if (boxes.Count() > 0) boxes.Get(0)->SetSelected(true);
    return;
  }
  const QRect from = selected->Bounds();
  // Splits the plane into four quarters along the diagonals. As y grows downwards, Up has negative
  // angles: (10, -20) gives about -63 degrees, which lies between -135 and -45. An exact diagonal
  // belongs to one quarter only, so (10, 10) counts as Down. Left is the quarter where the angle
  // wraps round.
  const auto isTowards = [&](QPoint way) {
    constexpr double quarter = M_PI / 4;
    const double angle = std::atan2(way.y(), way.x());
    if (key == Qt::Key_Up) return angle >= -3 * quarter && angle < -quarter;
    if (key == Qt::Key_Right) return angle >= -quarter && angle < quarter;
    if (key == Qt::Key_Down) return angle >= quarter && angle < 3 * quarter;
    return angle < -3 * quarter || angle >= 3 * quarter;
  };
  TChartObject* nearest = nullptr;
  double least = INFINITY;
  for (int i = boxes.Count() - 1; i >= 0; --i) {
    TChartObject* box = boxes.Get(i);
    const QRect to = box->Bounds();
    const QPoint way = CentreOf(to) - CentreOf(from);
    // A null way rules out the selected box itself, and others with the same centre, which lie in
    // no direction.
    if (!box->IsVisible() || way.isNull() || !isTowards(way)) continue;
    // Measured from border to border, so that a large box close by is not beaten by a small one
    // farther away whose centre is nearer.
    const QPoint between = BorderPoint(from, CentreOf(to)) - BorderPoint(to, CentreOf(from));
    const double distance = std::hypot(between.x(), between.y());
    // Of two boxes equally far away the one with the higher index stays, because the loop runs
    // downwards.
    if (distance >= least) continue;
    least = distance;
    nearest = box;
  }
  // With nothing in that direction the selection stays as it is. ArrowKey updates the screen in
  // either case.
  if (!nearest) return;
  boxes.ClearSelected();
  nearest->SetSelected(true);
}

}  // namespace vexlor
