// Where the caret stands: between columns and bytes, the rules of its moves, and showing it.

#include <QInputMethod>

#include "editor/editor.h"
#include "editor/margins.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

std::string TEditor::ExpandTab(std::string_view text) const {
  return vexlor::ExpandTab(text, text_->GetColumnRules());
}

int TEditor::ExpandTabLength(std::string_view text) const {
  return vexlor::ExpandTabLength(text, text_->GetColumnRules());
}

std::string TEditor::ExpandListStr(int row) const {
  return ExpandTab(ListStr(row));
}
int TEditor::ExpandListLength(int row) const {
  return ExpandTabLength(ListStr(row));
}

std::string TEditor::StrToAttributes(std::string_view text) const {
  return vexlor::StrToAttributes(text, text_->GetColumnRules());
}

int TEditor::RowToLines(int row) const {
  return text_->RowToLines(row);
}
int TEditor::LinesToRow(int line) const {
  return text_->LinesToRow(line);
}

int TEditor::RowLength(int row) const {
  return static_cast<int>(ListStr(row).size());
}

int TEditor::RowColumns(int row) const {
  return static_cast<int>(StrToAttributes(ListStr(row)).size());
}

int TEditor::ColumnToByte(int row, int column) const {
  const std::string_view text = ListStr(row);
  return vexlor::ColumnToByte(StrToAttributes(text), column, text.size());
}

// Columns past the last one that can be shown are not told apart, so long rows cost no more than others.
int TEditor::ByteToColumn(int row, int byte) const {
  const std::string_view text = ListStr(row);
  return ExpandTabLength(text.substr(0, std::min(byte, kMaxColumns + 2)));
}

int TEditor::CaretIndex() const {
  return farIndex_ >= 0 ? std::min(farIndex_, RowLength(row_)) : ColumnToByte(row_, col_);
}

void TEditor::PlaceCaret(TextPosition position) {
  const CaretUpdate update(*this);
  const int byte = static_cast<int>(position.byte), column = ByteToColumn(position.row, byte);
  SetRow(position.row);
  SetCol(column);
  if (column >= kMaxColumns && !GetWordWrap()) farIndex_ = byte;
}

void TEditor::SetSelIndex(int fromRow, std::int64_t offset) {
  PlaceCaret(text_->PositionAt(fromRow, offset));
}

void TEditor::SetRow(int row) {
  if (row == row_ && row < text_->GetCount()) return;
  const int count = text_->GetCount();
  row_ = std::clamp(row, 0, count);
  if (row_ == count && count > 0 && text_->GetRows(count - 1) == raEof) row_ = count - 1;
  AdjustColumn(true, -1);
}

void TEditor::SetCol(int column) {
  column = std::clamp(column, 0, kMaxColumns + kLongestCharacter);
  const int direction = column > col_ ? 1 : -1;
  col_ = column;
  AdjustColumn(false, direction);
}

void TEditor::SetRowCol(RowPosition position) {
  if (position == RowCol() && farIndex_ < 0) return;
  const CaretUpdate update(*this);
  SetRow(position.row);
  int column = position.column;
  const std::string attributes = StrToAttributes(ListStr(row_));
  auto kind = [&](int at) {
    return at >= 0 && at < static_cast<int>(attributes.size()) ? attributes[at] : char(ckNone);
  };
  while (kind(column) == ckTrail) --column;
  if (!caret_->InTab)
    while (kind(column) == ckTabFill) --column;
  SetCol(column);
}

// The end of a wrapped row is the same place in the text as the beginning of the next one. Keys that act on the
// character behind the caret, or depend on its column, move it there first.
void TEditor::LeaveWrappedRow() {
  if (ListRows(row_) == raWrapped && col_ >= RowColumns(row_)) SetRowCol({row_ + 1, 0});
}

// A box reaches over the ends of short rows, and the caret is its corner.
bool TEditor::IsCaretFree() const {
  return caret_->FreeCaret || selectionMode_ == smBox;
}

// What every move of the caret ends in.
void TEditor::AdjustColumn(bool vertical, int direction) {
  farIndex_ = -1;
  if (!vertical) rememberedCol_ = -1;
  if (vertical && rememberedCol_ >= 0) col_ = rememberedCol_;
  FitColumn(vertical, direction);
  UpdateCaret();
}

// Keeps the caret off columns where it may not stand. A vertical move remembers the column that it had to leave.
void TEditor::FitColumn(bool vertical, int direction) {
  auto remember = [&](int column) {
    if (vertical && rememberedCol_ < 0) rememberedCol_ = column;
  };

  const std::string attributes = StrToAttributes(ListStr(row_));
  const int length = static_cast<int>(attributes.size());
  auto kind = [&](int at) { return at >= 0 && at < length ? attributes[at] : char(ckNone); };

  if (!IsCaretFree() && col_ > length) {
    if (caret_->KeepCaret) remember(mouseDown_ ? length : col_);
    if (!(caret_->FreeRow && vertical && !mouseDown_)) col_ = length;
  }
  if (kind(col_) == ckTrail) {
    remember(col_);
    while (kind(col_) == ckTrail) col_ += direction;
  }
  if (!caret_->InTab && kind(col_) == ckTabFill) {
    remember(col_);
    while (kind(col_) == ckTabFill) col_ += direction;
  }
  if (GetWordWrap() && col_ >= length) {
    const int width = text_->GetColumnRules().wrapByte;
    int column = col_;
    if (ListRows(row_) == raWrapped) {
      column = length;
    } else if (col_ >= width) {
      column = std::max(length, width - 1);
    }
    if (column != col_) {
      remember(col_);
      col_ = column;
      while (kind(col_) == ckTrail) --col_;
      if (!caret_->InTab)
        while (kind(col_) == ckTabFill) --col_;
    }
  }
  // A character on both sides of the limit is still reached.
  if (col_ > kMaxColumns) col_ = std::max(length, kMaxColumns);
}

void TEditor::UpdateCaret() {
  if (caretUpdates_ > 0) {
    caretMoved_ = true;
    return;
  }
  if (hasFocus()) ScrollCaret();
  MoveCaret();
}

void TEditor::CaretEndUpdate() {
  if (caretUpdates_ == 0 || --caretUpdates_ > 0 || !std::exchange(caretMoved_, false)) return;
  UpdateCaret();
}

void TEditor::ScrollCaret() {
  if (row_ < topRow_) {
    SetTopRow(row_);
  } else if (row_ >= topRow_ + rowCount_) {
    SetTopRow(row_ - rowCount_ + 1);
  }
  // Sideways the view jumps by a quarter at least, and what stands before the caret stays in it.
  if (col_ < topCol_) {
    SetTopCol(std::max(0, col_ - colCount_ / 4));
  } else if (col_ >= topCol_ + colCount_) {
    SetTopCol(std::max(col_ - colCount_ + 1, topCol_ + colCount_ / 4));
  }
}

void TEditor::MoveCaret() {
  ShowCaretMarks();
  if (!hasFocus()) return;
  CaretBlinkUpdate();
  updateMicroFocus();
  if (OnCaretMoved) OnCaretMoved(*this);
}

void TEditor::CaretBlinkUpdate() {
  if (!hasFocus()) return;
  if (!caretLit_) {
    caretLit_ = true;
    viewport()->update(shownCaret_);
  }
  const int flash = QApplication::cursorFlashTime() / 2;
  if (flash > 0) blink_.start(flash);
}

bool TEditor::IsCaretNoClient() const {
  return row_ < topRow_ || row_ > topRow_ + rowCount_ || col_ < topCol_ || col_ > topCol_ + colCount_;
}

QPoint TEditor::CaretPos() const {
  return {LeftMargin() + (col_ - topCol_) * colWidth_, RowTop(row_)};
}

QRect TEditor::CaretRect() const {
  const QPoint place = CaretPos();
  if (hitColumns_ > 0) return {place, QSize(std::max(2, hitColumns_ * colWidth_), charHeight_)};
  int width = colWidth_ - margin_->Character;
  if (overWrite_ || caret_->Style == csBrief) {
    const std::string attributes = StrToAttributes(ListStr(row_));
    for (std::size_t next = col_ + 1; next < attributes.size() && attributes[next] == ckTrail; ++next)
      width += colWidth_;
  }
  if (overWrite_) return {place, QSize(width, charHeight_)};
  if (caret_->Style == csBrief) return {place.x(), place.y() + charHeight_ - 2, width, 2};
  return {place, QSize(2, charHeight_)};
}

QRect TEditor::UnderlineRect(int row) const {
  const int y = RowTop(row) + charHeight_;
  if (y <= TopMargin() || y > viewport()->height()) return {};
  return {LeftMargin(), y, viewport()->width() - LeftMargin(), 1};
}

// Updates the places where the caret, the line under its row and its mark in the ruler were and are.
void TEditor::ShowCaretMarks() {
  const QRect caret = hasFocus() && !IsCaretNoClient() ? CaretRect() : QRect();
  if (caret != shownCaret_) {
    viewport()->update(shownCaret_);
    viewport()->update(caret);
    shownCaret_ = caret;
  }
  const int row = marks_->Underline->Visible && !GetSelectedData() ? row_ : -1;
  if (row != shownRow_) {
    if (shownRow_ >= 0) viewport()->update(UnderlineRect(shownRow_));
    if (row >= 0) viewport()->update(UnderlineRect(row));
    shownRow_ = row;
  }
  const int column = ruler_->Visible ? col_ : -1;
  if (column != shownCol_) {
    if (shownCol_ >= 0) viewport()->update(margins_->RulerMarkRect(shownCol_));
    if (column >= 0) viewport()->update(margins_->RulerMarkRect(column));
    shownCol_ = column;
  }
}

// Before pixels are moved: what is left of the caret and its marks is drawn over at its new place.
void TEditor::LiftCaretMarks() {
  viewport()->update(shownCaret_);
  shownCaret_ = {};
  if (shownRow_ >= 0) viewport()->update(UnderlineRect(shownRow_));
  shownRow_ = -1;
}

void TEditor::focusInEvent(QFocusEvent* event) {
  Guard([&] {
    caretLit_ = true;
    ShowCaretMarks();
    if (event->reason() != Qt::PopupFocusReason && OnEnter) OnEnter(*this);
    MoveCaret();
  });
}

void TEditor::focusOutEvent(QFocusEvent* event) {
  Guard([&] {
    blink_.stop();
    ShowCaretMarks();
    // The mouse button may come up where this editor doesn't hear of it.
    mouseDown_ = false;
    lineSelectAnchor_ = -1;
    if (selDragState_ != sdNone) CancelSelDrag();
    if (event->reason() != Qt::PopupFocusReason && OnExit) OnExit(*this);
  });
}

}  // namespace vexlor
