#include <QScrollBar>

#include "editor/editor.h"
#include "editor/margins.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "platform/errors.h"

namespace vexlor {

void TEditor::SetTopRow(int row) {
  row = std::clamp(row, 0, text_->GetCount());
  if (row == topRow_) return;
  LiftCaretMarks();
  const int moved = topRow_ - row, top = TopMargin();
  topRow_ = row;
  const QRect area(0, top, viewport()->width(), viewport()->height() - top);
  // Moving pixels pays when many of them stay in view.
  if (!holdTilingMode_ && std::abs(moved) <= rowCount_ / 2) {
    viewport()->scroll(0, moved * rowHeight_, area);
  } else {
    viewport()->update(area);
  }
  {
    const QSignalBlocker blocker(verticalScrollBar()), across(horizontalScrollBar());
    verticalScrollBar()->setValue(topRow_);
    horizontalScrollBar()->setMaximum(std::max(topCol_, LastTopCol()));
  }
  ShowCaretMarks();
  if (hasFocus()) updateMicroFocus();
  if (OnTopRowChange) OnTopRowChange(*this);
}

void TEditor::SetTopRowCol(RowPosition position) {
  SetTopRow(position.row);
  SetTopCol(position.column);
}

void TEditor::SetTopCol(int column) {
  if (column == topCol_) return;
  const int last = LastTopCol();
  column = std::clamp(column, 0, last);
  if (column == topCol_) return;
  topCol_ = column;
  viewport()->update();
  {
    const QSignalBlocker blocker(horizontalScrollBar());
    horizontalScrollBar()->setMaximum(last);
    horizontalScrollBar()->setValue(topCol_);
  }
  ShowCaretMarks();
  if (hasFocus()) updateMicroFocus();
  if (OnTopColChange) OnTopColChange(*this);
}

// What the wheel does: the text never leaves the view.
void TEditor::ScrollSideways(int columns) {
  if (columns > 0) columns = std::min(columns, std::max(0, LongestRowInSight(0) - colCount_ + 2 - topCol_));
  SetTopCol(topCol_ + columns);
}

void TEditor::LineScroll(int row, int count) {
  const int from = std::max(row, topRow_), before = std::max(row - count, topRow_);
  const int top = RowTop(std::min(from, before)), height = viewport()->height() - top;
  if (height <= 0) return;
  // A picture behind the text doesn't move with single lines.
  if (std::abs(count) > rowCount_ / 2 || (OnTiling && !OnTiling(*this).isNull())) {
    viewport()->update(0, top, viewport()->width(), height);
    return;
  }
  LiftCaretMarks();
  // The line numbers between the marks and the text stay where they are.
  const int marks = margins_->ImagebarWidth(), left = LeftMargin();
  if (marks > 0) viewport()->scroll(0, count * rowHeight_, QRect(0, top, marks, height));
  viewport()->scroll(0, count * rowHeight_, QRect(left, top, viewport()->width() - left, height));
  ShowCaretMarks();
}

// The user has moved a scroll bar.
void TEditor::scrollContentsBy(int dx, int dy) {
  Guard([&] {
    const int row = verticalScrollBar()->value(), moved = row - topRow_;
    if (moved != 0) {
      SetTopRow(row);
      if (caret_->LockScroll) SetRow(row_ + moved);
    }
    SetTopCol(horizontalScrollBar()->value());
  });
}

void TEditor::resizeEvent(QResizeEvent*) {
  Guard([&] { InitView(); });
}

// Scrolls by rows while the caret keeps its place in the view.
void TEditor::PageVScroll(int delta) {
  if (topRow_ == 0 && delta < 0) return SetRow(0);
  if (ListRows(topRow_) == raEof && delta > 0) return;
  const CaretUpdate update(*this);
  const int top = topRow_;
  SetTopRow(topRow_ + delta);
  SetRow(row_ + topRow_ - top);
}

}  // namespace vexlor
