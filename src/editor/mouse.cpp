// The mouse: placing the caret, selecting, and dragging the selection to move or copy it.

#include <QMenu>

#include "editor/cursors.h"
#include "editor/editor.h"
#include "editor/mouse_wheel.h"
#include "editor/screen_strings.h"
#include "platform/errors.h"

namespace vexlor {

RowPosition TEditor::PosToRowCol(QPoint point, bool nearest) const {
  const int left = LeftMargin();
  int x = point.x() - left;
  if (x < 0) x -= colWidth_ - 1;
  if (nearest) x += colWidth_ / 2 - 1;
  return {(point.y() - TopMargin()) / rowHeight_ + topRow_, std::max(0, x / colWidth_ + topCol_)};
}

// The gap between two characters that is nearest to the point.
RowPosition TEditor::GapAt(QPoint point) const {
  RowPosition place = PosToRowCol(point, false);
  const std::string attributes = StrToAttributes(ListStr(place.row));
  auto goesOn = [&](int column) {
    return column > 0 && column < static_cast<int>(attributes.size()) &&
           (attributes[column] == ckTrail || (attributes[column] == ckTabFill && !caret_->InTab));
  };
  int from = place.column, to = place.column + 1;
  while (goesOn(from)) --from;
  while (goesOn(to)) ++to;
  const int middle = LeftMargin() + (from + to - 2 * topCol_) * colWidth_ / 2;
  place.column = point.x() < middle ? from : to;
  return place;
}

std::optional<TextPosition> TEditor::ListInfoFromPos(QPoint point) const {
  if (text_->GetCount() == 0 || point.x() < LeftMargin() || point.y() < TopMargin()) return std::nullopt;
  const auto [row, column] = PosToRowCol(point, true);
  if (row < 0 || row > text_->GetCount() || column >= RowColumns(row)) return std::nullopt;
  return TextPosition{row, static_cast<std::size_t>(ByteAt(row, column))};
}

// The byte of the character that covers a column.
int TEditor::ByteAt(int row, int column) const {
  const std::string_view text = ListStr(row);
  const std::string attributes = StrToAttributes(text);
  const int columns = static_cast<int>(attributes.size());
  while (column < columns && attributes[column] == ckTrail) --column;
  while (column > 0 && column < columns && attributes[column] == ckTabFill) --column;
  return vexlor::ColumnToByte(attributes, column, text.size());
}

int TEditor::CharFromPos(QPoint point) const {
  const std::optional<TextPosition> place = ListInfoFromPos(point);
  return place ? static_cast<int>(text_->RowToOffset(place->row) + place->byte) : -1;
}

int TEditor::ColToChar(RowPosition position) const {
  const auto [row, column] = position;
  if (row < 0 || column < 0 || row > text_->GetCount()) return -1;
  const int byte = position == RowCol() ? CaretIndex() : ByteAt(row, column);
  if (!GetWordWrap() || row == text_->GetCount()) return byte;
  return byte + static_cast<int>(text_->RowToOffset(row) - text_->RowToOffset(text_->RowStart(row)));
}

std::optional<LinePosition> TEditor::StrInfoFromPos(QPoint point) const {
  const RowPosition place = PosToRowCol(point, true);
  if (text_->GetCount() == 0 || place.row < 0 || place.row > text_->GetCount()) return std::nullopt;
  return RowColToLineCol(*this, place);
}

void TEditor::mousePressEvent(QMouseEvent* event) {
  Guard([&] {
    if (event->button() == Qt::LeftButton) {
      Press(event->position().toPoint(), event->modifiers() & Qt::ShiftModifier);
      mouseDown_ = true;
    } else if (event->button() == Qt::RightButton) {
      // The menu's commands act where it is opened. So the caret goes there, unless that is on the selection.
      const QPoint point = event->position().toPoint();
      if (point.x() >= LeftMargin() && point.y() >= TopMargin() && !TouchesSelection(GapAt(point))) {
        if (GetSelected()) CleanSelection();
        SetRowCol(GapAt(point));
      }
    }
    middleClick_ = event->button() == Qt::MiddleButton;
    if (OnMouseDown) OnMouseDown(*this, *event);
  });
}

void TEditor::Press(QPoint point, bool extend) {
  const RowPosition place = GapAt(point);
  // A box has no lines: in the margin it begins at the first column.
  if (point.x() < LeftMargin() && caret_->RowSelect && selectionMode_ == smLine && text_->GetCount() > 0) {
    pressPoint_ = point;
    return PressNumber(std::clamp(place.row, 0, LastCaretRow()), extend);
  }
  const CaretUpdate update(*this);
  if (extend) {
    if (!GetSelected()) InitSelection();
    SetRowCol(place);
    SetSelection();
  } else {
    pressPoint_ = point;
    const RowPosition exact = PosToRowCol(point, false);
    if (CanSelDrag() && point.x() >= LeftMargin() && IsSelectedArea(exact)) {
      SetRowCol(exact);
      if (caret_->SelDragMode == dmAutomatic) selDragState_ = sdInit;
    } else {
      SetRowCol(place);
      InitSelection();
    }
  }
}

// A number stands for its line, however many rows that takes. With Shift lines are selected from the one in which the
// selection was begun.
void TEditor::PressNumber(int row, bool extend) {
  if (!extend || !GetSelected()) CleanSelection();
  lineSelectAnchor_ = extend ? row_ : row;
  if (GetSelected()) {
    // What was selected upwards in whole lines was begun behind the last of them.
    const bool behindLine = anchor_.byte == 0 && selBegin_ < anchor_;
    lineSelectAnchor_ = behindLine ? anchor_.row - 1 : anchor_.row;
  }
  if (extend) return SelectLines(lineSelectAnchor_, row);
  const CaretUpdate update(*this);
  SelectLines(row, row);
  PlaceCaret({row, 0});
}

// The last row that the caret can stand in.
int TEditor::LastCaretRow() const {
  const int count = text_->GetCount();
  return count > 0 && text_->GetRows(count - 1) == raEof ? count - 1 : count;
}

void TEditor::mouseMoveEvent(QMouseEvent* event) {
  Guard([&] {
    const QPoint point = event->position().toPoint();
    if (selDragState_ != sdNone) {
      FollowDrag(point, event->modifiers() & Qt::ControlModifier);
    } else if (mouseDown_ && event->buttons() & Qt::LeftButton) {
      ExtendTo(point);
    } else if (!event->buttons()) {
      SetCursorState(point.x() < LeftMargin()                                    ? mcLeftMargin
                     : point.y() < TopMargin()                                   ? mcTopMargin
                     : CanSelDrag() && IsSelectedArea(PosToRowCol(point, false)) ? mcInSel
                                                                                 : mcClient);
    }
    if (OnMouseMove) OnMouseMove(*this, *event);
  });
}

// Whether the mouse has moved far enough from where the button went down to mean it.
bool TEditor::HasMoved(QPoint point) const {
  const QPoint moved = point - pressPoint_;
  return std::max(std::abs(moved.x()), std::abs(moved.y())) >= std::max(1, colWidth_ / 2);
}

void TEditor::ExtendTo(QPoint point) {
  RowPosition place = GapAt(point);
  // Above the text the view scrolls up by a row.
  if (point.y() < TopMargin()) place.row = std::max(0, place.row - 1);
  if (lineSelectAnchor_ >= 0) return SelectLines(lineSelectAnchor_, std::clamp(place.row, 0, LastCaretRow()));
  const CaretUpdate update(*this);
  if (GetSelectedData() || HasMoved(point)) {
    SetRowCol(place);
    SetSelection();
  }
}

void TEditor::mouseReleaseEvent(QMouseEvent* event) {
  Guard([&] {
    const QPoint point = event->position().toPoint();
    const bool click = event->button() == Qt::LeftButton && std::exchange(mouseDown_, false);
    if (OnMouseUp) OnMouseUp(*this, *event);
    if (click && OnClick && viewport()->rect().contains(point)) OnClick(*this);
    if (event->button() == Qt::MiddleButton && std::exchange(middleClick_, false) && viewport()->rect().contains(point))
      OnMiddleClick ? OnMiddleClick(*this, point) : PasteSelectionAt(point);
    if (event->button() != Qt::LeftButton) return;
    OfferSelection();
    lineSelectAnchor_ = -1;
    if (GetSelDragging()) {
      EndSelDrag(point, event->modifiers() & Qt::ControlModifier);
    } else if (selDragState_ == sdInit) {
      CancelSelDrag();
    }
  });
}

void TEditor::mouseDoubleClickEvent(QMouseEvent* event) {
  Guard([&] {
    if (event->button() == Qt::LeftButton) OnDblClick ? OnDblClick(*this) : SelectClickedWord();
    if (OnMouseDown) OnMouseDown(*this, *event);
  });
}

void TEditor::wheelEvent(QWheelEvent* event) {
  Guard([&] {
    middleClick_ = false;  // the button was held to scroll sideways
    if (!OnMouseWheel || !OnMouseWheel(*this, *event)) HandleMouseWheel(*this, *event);
  });
}

void TEditor::contextMenuEvent(QContextMenuEvent* event) {
  Guard([&] {
    if (!popupMenu_) return event->ignore();
    const bool key = event->reason() == QContextMenuEvent::Keyboard;
    popupMenu_->popup(key ? viewport()->mapToGlobal(CaretPos() + QPoint(0, rowHeight_)) : event->globalPos());
  });
}

void TEditor::SetCursorState(TEditorMouseCursorState state) {
  if (state == cursorState_) return;
  cursorState_ = state;
  if (!caret_->AutoCursor) return;
  const TEditorCursors& cursors = *caret_->Cursors;
  const TCursor shapes[] = {cursors.DefaultCursor, cursors.LeftMarginCursor, cursors.TopMarginCursor,
                            cursors.InSelCursor,   cursors.DragSelCursor,    cursors.DragSelCopyCursor};
  viewport()->setCursor(ToQCursor(shapes[state]));
}

// Dragging the selection.

bool TEditor::CanSelDrag() const {
  return !readOnly_ && GetSelected() && selectionMode_ == smLine && caret_->SelMove;
}

// The caret shows where the text would go.
void TEditor::FollowDrag(QPoint point, bool copy) {
  if (selDragState_ == sdInit) {
    if ((point - pressPoint_).manhattanLength() < QApplication::startDragDistance()) return;
    selDragState_ = sdDragging;
    dragTop_ = TopRowCol();
  }
  SetCursorState(copy ? mcDraggingCopy : mcDragging);
  RowPosition place = PosToRowCol(point, false);
  if (point.y() < TopMargin()) place.row = std::max(0, place.row - 1);
  SetRowCol(place);
}

void TEditor::EndSelDrag(QPoint point, bool copy) {
  selDragState_ = sdNone;
  SetCursorState(mcClient);
  if (!CanSelDrag()) return CleanSelection();
  if (!viewport()->rect().contains(point)) {
    // Nothing takes it there. It stays selected, and caret and view come back from where they have followed the mouse.
    PlaceCaret(anchor_ == selBegin_ ? selEnd_ : selBegin_);
    return SetTopRowCol(dragTop_);
  }
  if (IsSelectedArea(RowCol())) return CleanSelection();

  const CaretUpdate update(*this);
  const TextPosition from = selBegin_, to = selEnd_, drop = CaretPosition();
  const std::string moved = GetSelText(), blanks = BlanksBeforeCaret();
  CleanSelection();
  if (copy) {
    Replace(drop, drop, blanks + moved);
  } else if (drop <= from) {
    // One replacement of everything between the two places is one step of undo.
    const std::string between = TextBetween(drop, from);
    const std::int64_t caret = text_->RowToOffset(drop.row) + static_cast<std::int64_t>(drop.byte + moved.size());
    Replace(drop, to, blanks + moved + between);
    PlaceCaret(text_->PositionAt(0, caret + static_cast<std::int64_t>(blanks.size())));
  } else {
    Replace(from, drop, TextBetween(to, drop) + blanks + moved);
  }
}

void TEditor::CancelSelDrag() {
  selDragState_ = sdNone;
  SetCursorState(mcClient);
  CleanSelection();
}

}  // namespace vexlor
