/*
 * Shows rows of one height by their numbers alone: the model holds just a count, and the owner's
 * VirtualRows paints a row or gives its text when asked. The vertical scroll bar counts rows, not
 * pixels, so its value is the top row, from which painting, hit testing and row rectangles are
 * worked out. Selection and focus live in the toolkit's selection model, while start_ remembers
 * where a selection with Shift began. A change of count, width or font has to go through
 * updateGeometries, whose new range may also move the top row.
 */
#include "controls/virtual_list.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

class VirtualList::Model : public QAbstractListModel {
 public:
  explicit Model(VirtualList& view) : QAbstractListModel(&view), view_(view) {}

  int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : count_; }
  QVariant data(const QModelIndex& index, int role) const override {
    QString text;
    // For the other roles the text stays null and an invalid QVariant goes back.
    if (role == Qt::AccessibleTextRole && view_.rows_)
      Guard([&] { text = ToUnicode(view_.rows_->RowText(index.row())); });
    return text.isNull() ? QVariant() : text;
  }

  // Rows come and go at the end only, so the indexes of those that stay hold, and with them their
  // selection. From 5 to 8, rows 5 to 7 are inserted; back to 5, the same ones are removed.
  // Emptying the list is a reset, which drops selection and focus as well.
  void SetCount(int count) {
    if (count > count_) {
      beginInsertRows({}, count_, count - 1);
      count_ = count;
      endInsertRows();
    } else if (count == 0 && count_ > 0) {
      beginResetModel();
      count_ = 0;
      endResetModel();
    } else if (count < count_) {
      beginRemoveRows({}, count, count_ - 1);
      count_ = count;
      endRemoveRows();
    }
  }

 private:
  VirtualList& view_;
  int count_ = 0;
};

// The model is a child of the view and is freed with it.
VirtualList::VirtualList(QWidget* parent) : QAbstractItemView(parent), model_(new Model(*this)) {
  setModel(model_);
  setSelectionMode(ExtendedSelection);
  setEditTriggers(NoEditTriggers);
  setHorizontalScrollMode(ScrollPerPixel);
  setTabKeyNavigation(false);
}

VirtualList::~VirtualList() = default;

void VirtualList::SetRows(VirtualRows* rows) {
  rows_ = rows;
  viewport()->update();
}

int VirtualList::RowCount() const {
  return model_->rowCount();
}

void VirtualList::SetRowCount(int count) {
  if (count == RowCount()) return;
  model_->SetCount(count);
  // The row where a selection began may be gone. With -1, setSelection starts anew at the next row
  // it is given.
  if (start_ >= count) start_ = -1;
  updateGeometries();
  // A resize may have left a wish for a row further down. It was meant for the old rows, so it is
  // dropped for the row that now stands at the top.
  wantedTopRow_ = TopRow();
  viewport()->update();
}

int VirtualList::RowHeight() const {
  return fontMetrics().height() + 2;
}

int VirtualList::VisibleRowCount() const {
  return viewport()->height() / RowHeight();
}

void VirtualList::SetContentWidth(int width) {
  if (std::exchange(contentWidth_, width) != width) updateGeometries();
}

void VirtualList::SetLastTopRow(int row) {
  lastTopRow_ = row;
  updateGeometries();
}

void VirtualList::SetFocusedRow(int row) {
  // NoUpdate moves the focus and leaves the selection as it is.
  selectionModel()->setCurrentIndex(row < 0 ? QModelIndex() : model_->index(row, 0), QItemSelectionModel::NoUpdate);
}

int VirtualList::SelectedRow() const {
  int first = -1;
  // The ranges stand in no order of rows, so all are searched for the smallest top.
  for (const QItemSelectionRange& range : selectionModel()->selection())
    if (range.isValid() && (first < 0 || range.top() < first)) first = range.top();
  return first;
}

std::vector<int> VirtualList::SelectedRows() const {
  std::vector<int> rows;
  for (const QItemSelectionRange& range : selectionModel()->selection())
    for (int row = range.top(); range.isValid() && row <= range.bottom(); ++row) rows.push_back(row);
  // Ascending order is what SelectRows needs to join neighbours, and SetPlace to walk along a run
  // of rows.
  std::ranges::sort(rows);
  return rows;
}

bool VirtualList::IsSelected(int row) const {
  return selectionModel()->isSelected(model_->index(row, 0));
}

void VirtualList::Select(int row) {
  if (row < 0 || row >= RowCount()) {
    selectionModel()->clear();
    return;
  }
  const QModelIndex index = model_->index(row, 0);
  selectionModel()->setCurrentIndex(index, QItemSelectionModel::ClearAndSelect);
  start_ = row;
  scrollTo(index);
}

// Joins neighbours, so that 2, 3, 4 and 8 become the ranges 2 to 4 and 8 to 8. The rows must exist
// and be in ascending order. An empty list clears the selection.
void VirtualList::SelectRows(const std::vector<int>& rows) {
  QItemSelection selection;
  for (std::size_t first = 0, last; first < rows.size(); first = last + 1) {
    last = first;
    while (last + 1 < rows.size() && rows[last + 1] == rows[last] + 1) ++last;
    selection.append(QItemSelectionRange(model_->index(rows[first], 0), model_->index(rows[last], 0)));
  }
  selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

void VirtualList::SelectRange(int first, int last) {
  if (first <= last)
    selectionModel()->select({model_->index(first, 0), model_->index(last, 0)}, QItemSelectionModel::Select);
}

// The place may be from a time when the list was longer, so rows that no longer exist are left
// out.
void VirtualList::SetPlace(const Place& place) {
  const auto exists = [this](int row) { return row >= 0 && row < RowCount(); };
  std::vector<int> selected;
  std::ranges::copy_if(place.selected, std::back_inserter(selected), exists);
  // Whoever selects on with Shift goes on with the rows around the focused one, and began at their other end.
  start_ = exists(place.focused) ? place.focused : -1;
  // With 3 to 6 selected and the focus on 6, the first loop walks back and start_ becomes 3. With
  // the focus on 3 it can't move, and the second loop walks on to 6. Where the focus is in the
  // middle, the upper end wins. If the focused row isn't selected, start_ stays on it.
  if (const auto focused = std::ranges::find(selected, start_); focused != selected.end()) {
    for (auto row = focused; row != selected.begin() && *--row == start_ - 1;) --start_;
    for (auto row = focused; start_ >= place.focused && ++row != selected.end() && *row == start_ + 1;) ++start_;
  }
  SelectRows(selected);
  SetFocusedRow(exists(place.focused) ? place.focused : -1);
  // Comes last, because focusing a row can scroll it into view.
  SetTopRow(place.top);
}

QRect VirtualList::visualRect(const QModelIndex& index) const {
  if (!index.isValid()) return {};
  const int width = std::max(contentWidth_, viewport()->width());
  // Rows above the view get a negative position: with rows 20 high and row 5 at the top, row 3 is
  // at -40.
  return {-horizontalOffset(), (index.row() - TopRow()) * RowHeight(), width, RowHeight()};
}

// Scrolls no further than needed, whatever the hint. With top row 10 and room for 5, row 17 makes
// 13 the top row, so that 17 is the last whole one.
void VirtualList::scrollTo(const QModelIndex& index, ScrollHint) {
  if (!index.isValid()) return;
  // In a view lower than one row, 0 would push the very row that is wanted out above the top.
  const int visible = std::max(VisibleRowCount(), 1);
  if (index.row() < TopRow())
    SetTopRow(index.row());
  else if (index.row() >= TopRow() + visible)
    SetTopRow(index.row() - visible + 1);
}

QModelIndex VirtualList::indexAt(const QPoint& point) const {
  const int row = TopRow() + point.y() / RowHeight();
  // Division rounds toward zero, so a point just above the view would count as the top row without
  // this check.
  return point.y() >= 0 && row < RowCount() ? model_->index(row, 0) : QModelIndex();
}

QModelIndex VirtualList::moveCursor(CursorAction action, Qt::KeyboardModifiers) {
  if (RowCount() == 0) return {};
  // One less than fits, so that a row of the old page stays in view.
  const int page = std::max(VisibleRowCount() - 1, 1);
  int row = FocusedRow();
  // Without a focused row, the first key focuses the top one. SetLastTopRow can let the list
  // scroll one past the last row, hence the minimum.
  if (row < 0 && action != MoveHome && action != MoveEnd) return model_->index(std::min(TopRow(), LastRow()), 0);
  switch (action) {
    case MoveUp:
    case MovePrevious:
      --row;
      break;
    case MoveDown:
    case MoveNext:
      ++row;
      break;
    case MovePageUp:
      // Goes to the edge of the view first and turns the page only from there. With top row 10 and
      // room for 5, Page Down leads from 12 to 14 and then to 18, Page Up from 12 to 10 and then
      // to 6.
      row = row > TopRow() ? TopRow() : row - page;
      break;
    case MovePageDown:
      row = row < TopRow() + page ? TopRow() + page : row + page;
      break;
    case MoveHome:
      row = 0;
      break;
    case MoveEnd:
      row = LastRow();
      break;
    default:
      break;
  }
  return model_->index(std::clamp(row, 0, LastRow()), 0);
}

void VirtualList::setSelection(const QRect& rect, QItemSelectionModel::SelectionFlags flags) {
  // Dragging above the view gives a negative y. Rounded down, -5 is the row above the top one;
  // plain division would give the top row itself.
  const auto rowAt = [this](int y) { return TopRow() + static_cast<int>(std::floor(double(y) / RowHeight())); };
  const int end = rowAt(rect.bottom());
  // Where the rectangle begins is the toolkit's choice, and newer versions let that go along with the focused row, so the
  // list knows by itself where the selection began. But who drags from below the rows, without Shift, begins there.
  if (flags & QItemSelectionModel::Clear && rowAt(rect.top()) > LastRow())
    start_ = LastRow();
  else if (!(flags & QItemSelectionModel::Current) || start_ < 0)
    start_ = end;
  // With start_ at 7 and the end at 4, rows 4 to 7 are selected. In an empty list the last row is
  // -1, so the selection stays empty, but the flags still apply and can clear the old one.
  const int top = std::max(std::min(start_, end), 0);
  const int bottom = std::min(std::max(start_, end), LastRow());
  QItemSelection selection;
  if (top <= bottom) selection.select(model_->index(top, 0), model_->index(bottom, 0));
  selectionModel()->select(selection, flags);
}

QRegion VirtualList::visualRegionForSelection(const QItemSelection& selection) const {
  QRegion region;
  for (const QItemSelectionRange& range : selection)
    if (range.isValid()) region += visualRect(range.topLeft()) | visualRect(range.bottomRight());
  return region;
}

// Repaints the whole view, which costs the same for a large selection, as only rows in view are
// drawn.
void VirtualList::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) {
  viewport()->update();
}

void VirtualList::updateGeometries() {
  // The scroll bar takes its room at once, not only when events are handled: who follows the last row needs to know.
  const bool wide = contentWidth_ > viewport()->width();
  setHorizontalScrollBarPolicy(wide ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
  // Must be read after the policy is set: a scroll bar that has just appeared takes height from
  // the viewport.
  const int visible = VisibleRowCount();
  verticalScrollBar()->setPageStep(std::max(visible, 1));
  // With 100 rows and room for 20, the top row can go up to 80. A lastTopRow_ of 95 raises that to
  // 95, and one of 500 to 100.
  verticalScrollBar()->setRange(0, std::max(RowCount() - visible, std::min(lastTopRow_, RowCount())));
  horizontalScrollBar()->setPageStep(viewport()->width());
  horizontalScrollBar()->setSingleStep(fontMetrics().averageCharWidth() * 2);
  horizontalScrollBar()->setRange(0, std::max(contentWidth_ - viewport()->width(), 0));
  QAbstractItemView::updateGeometries();
}

// While panels are put together anew, a list may be so high for a moment that all rows have room. It is scrolled back
// then, but should show the same rows as before in the end.
void VirtualList::resizeEvent(QResizeEvent* event) {
  // The base may move the scroll bar, and scrollContentsBy then overwrites wantedTopRow_. So it is
  // saved here and put back at the end, even if SetTopRow couldn't reach it. With row 30 of 50
  // wanted, the list shows row 0 while all rows fit, and row 30 again once there is room for just
  // 10.
  const int wanted = wantedTopRow_;
  QAbstractItemView::resizeEvent(event);
  SetTopRow(wanted);
  wantedTopRow_ = wanted;
}

// dy counts rows, as the scroll bar does, and becomes pixels only for the viewport. After a jump
// by more rows than fit, nothing on the screen can be reused, so all is painted.
void VirtualList::scrollContentsBy(int dx, int dy) {
  wantedTopRow_ = TopRow();
  // Rows may look different when they are scrolled to the side.
  if (dx != 0 || std::abs(dy) > viewport()->height() / RowHeight())
    viewport()->update();
  else
    viewport()->scroll(dx, dy * RowHeight());
}

void VirtualList::paintEvent(QPaintEvent* event) {
  Guard([&] {
    QPainter painter(viewport());
    painter.setFont(font());
    const int height = RowHeight();
    // Only rows that the exposed part touches are drawn. With rows 20 high and top row 10, the
    // stretch from 45 to 84 needs rows 12 to 14.
    const int first = TopRow() + event->rect().top() / height;
    const int last = std::min(TopRow() + event->rect().bottom() / height, LastRow());
    for (int row = first; rows_ && row <= last; ++row) {
      const QRect rect = visualRect(model_->index(row, 0));
      painter.save();
      // Keeps the owner's drawing inside its row; save and restore undo whatever it changes in the
      // painter.
      painter.setClipRect(rect & event->rect());
      rows_->DrawRow(painter, rect, row, IsSelected(row));
      painter.restore();
      if (row != FocusedRow() || !hasFocus()) continue;
      QStyleOptionFocusRect focus;
      focus.initFrom(this);
      // As wide as the view, not the content, so both sides of the frame show however far the list
      // is scrolled sideways.
      focus.rect = {0, rect.top(), viewport()->width(), height};
      focus.backgroundColor = palette().color(IsSelected(row) ? QPalette::Highlight : QPalette::Base);
      style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, this);
    }
  });
}

void VirtualList::keyPressEvent(QKeyEvent* event) {
  bool taken = false;
  if (OnKeyDown) Guard([&] { taken = OnKeyDown(*event); });
  if (taken) return event->accept();
  if ((event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) && event->modifiers() == Qt::NoModifier) {
    if (OnOpen) Guard(OnOpen);
    return event->accept();
  }
  // Typing searches nothing here, and what isn't needed is left to the program's hot keys.
  if (!event->text().isEmpty() && event->text()[0].isPrint() && event->key() != Qt::Key_Space) return event->ignore();
  // When Up is pressed on row 0 with all rows selected, the current index stays the same. That is
  // how the case is told below, and row 0 alone is selected.
  const QModelIndex before = currentIndex();
  QAbstractItemView::keyPressEvent(event);
  // The toolkit leaves all rows selected where there is no further one to go to.
  constexpr int moves[] = {Qt::Key_Home, Qt::Key_End, Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown};
  // Arrow keys may carry the keypad modifier, which doesn't count as one that the user holds.
  const bool alone = (event->modifiers() & ~Qt::KeypadModifier) == Qt::NoModifier;
  if (alone && std::ranges::count(moves, event->key()) && before.isValid() && currentIndex() == before)
    Select(before.row());
}

void VirtualList::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton && OnOpen) Guard(OnOpen);
}

void VirtualList::contextMenuEvent(QContextMenuEvent* event) {
  QPoint position = event->globalPos();
  if (event->reason() == QContextMenuEvent::Keyboard) {
    const QRect row = visualRect(currentIndex());
    // The keyboard gives no useful mouse position, so the menu opens below the focused row, or in
    // the view's corner when there is none.
    position = viewport()->mapToGlobal(row.isValid() ? QPoint(0, row.bottom()) : QPoint());
  }
  if (OnPopupMenu) Guard([&] { OnPopupMenu(position); });
}

void VirtualList::focusInEvent(QFocusEvent* event) {
  // The base would make the first row the current one.
  QAbstractScrollArea::focusInEvent(event);
  viewport()->update();
}

void VirtualList::focusOutEvent(QFocusEvent* event) {
  QAbstractScrollArea::focusOutEvent(event);
  viewport()->update();
}

void VirtualList::changeEvent(QEvent* event) {
  QAbstractItemView::changeEvent(event);
  // The row height follows the font, and with it the number of rows that fit and the scroll range.
  if (event->type() == QEvent::FontChange) updateGeometries();
}

}  // namespace vexlor
