#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "editor/view_info.h"
#include "platform/text.h"

namespace vexlor {

// Anchors a selection at the caret.
void TEditor::InitSelection() {
  CleanSelection();
  selectionState_ = sstNone;
  if (text_->GetCount() == 0) return;
  selectionState_ = sstInit;
  anchor_ = CaretPosition();
  anchorCol_ = selectionMode_ == smBox ? col_ : std::min(col_, RowColumns(row_));
  selBegin_ = selEnd_ = anchor_;
  drawn_ = {row_, row_, anchorCol_, anchorCol_};
}

void TEditor::StartSelection() {
  if (selectionState_ != sstInit) return;
  selectionState_ = selectingHit_ ? sstHitSelected : sstSelected;
  ShowCaretMarks();
  UpdateSelection();
}

// Extends the selection to the caret.
void TEditor::SetSelection() {
  if (selectionState_ == sstInit) {
    StartSelection();
  } else if (selectionState_ == sstSelected) {
    UpdateSelection();
  }
}

void TEditor::UpdateSelection() {
  if (!GetSelectedData()) return;
  const DrawnRange before = drawn_;
  const TextPosition caret = CaretPosition();
  selBegin_ = std::min(anchor_, caret);
  selEnd_ = std::max(anchor_, caret);
  if (selectionMode_ == smBox) {
    drawn_ = {selBegin_.row, selEnd_.row, std::min(anchorCol_, col_), std::max(anchorCol_, col_)};
  } else {
    const auto column = [this](TextPosition end) { return ByteToColumn(end.row, static_cast<int>(end.byte)); };
    drawn_ = {selBegin_.row, selEnd_.row, column(selBegin_), column(selEnd_)};
  }
  if (GetSelectedDraw()) InvalidateSelection(before);
  if (OnSelectionChange) OnSelectionChange(*this, true);
}

bool TEditor::IsSelectionEmpty() const {
  if (!GetSelected()) return true;
  if (selBegin_ == selEnd_) return drawn_.startCol == drawn_.endCol;
  // Between the end of a wrapped row and the beginning of the next is nothing.
  return selectionMode_ == smLine && GetSelLength() == 0;
}

// Updates the rows whose selected part is another one than before.
void TEditor::InvalidateSelection(const DrawnRange& before) {
  const DrawnRange& now = drawn_;
  if (before == now) return;
  if (selectionMode_ == smBox && (before.startCol != now.startCol || before.endCol != now.endCol)) {
    InvalidateRow(std::min(before.startRow, now.startRow), std::max(before.endRow, now.endRow));
    return;
  }
  if (before.startRow != now.startRow || before.startCol != now.startCol) InvalidateRow(before.startRow, now.startRow);
  if (before.endRow != now.endRow || before.endCol != now.endCol) InvalidateRow(before.endRow, now.endRow);
}

void TEditor::CleanSelection() {
  if (!GetSelectedData()) return;
  selectionState_ = sstNone;
  hitSelLength_ = 0;
  hitColumns_ = 0;
  rememberedCol_ = -1;
  InvalidateRow(drawn_.startRow, drawn_.endRow);
  ShowCaretMarks();
  if (OnSelectionChange) OnSelectionChange(*this, false);
}

bool TEditor::IsCaretAtHit() const {
  // The end of a wrapped row and the beginning of the next are one place.
  const auto offset = [this](TextPosition place) {
    return text_->RowToOffset(place.row) + static_cast<std::int64_t>(place.byte);
  };
  return GetHitSelected() && offset(CaretPosition()) == offset(hitStyle_ == hsCaret ? selBegin_ : selEnd_);
}

void TEditor::SelectHitAtCaret() {
  if (IsCaretAtHit())
    HitToSelected();
  else if (GetHitSelected())
    CleanSelection();
}

void TEditor::HitToSelected() {
  if (!GetHitSelected()) return;
  if (hitStyle_ == hsCaret) PlaceCaret(selEnd_);
  selectionState_ = sstSelected;
  hitColumns_ = 0;
  InvalidateRow(drawn_.startRow, drawn_.endRow);
  ShowCaretMarks();
}

// A click on a line's number selects the line, but leaves the caret at its beginning. What goes on from the selection
// needs it at the end.
void TEditor::GoToSelEnd() {
  const TextPosition end = anchor_ == selBegin_ ? selEnd_ : selBegin_;
  if (CaretPosition() != end) PlaceCaret(end);
}

void TEditor::SetSelectionMode(TEditorSelectionMode mode) {
  if (mode == selectionMode_ || GetSelDragging()) return;
  selectionMode_ = mode;
  if (!IsCaretFree()) AdjustColumn(false, -1);
  if (GetSelected()) {
    if (mode == smBox) SetCursorState(mcClient);
    UpdateSelection();
    Invalidate();
  }
  if (OnSelectionModeChange) OnSelectionModeChange(*this);
}

// A left edge inside a tab or a double-byte character leaves that out, a right edge takes it in. Both may lie
// behind the end of the row.
std::pair<int, int> TEditor::BoxPart(int row) const {
  const std::string_view text = ListStr(row);
  const std::string attributes = StrToAttributes(text);
  const int columns = static_cast<int>(attributes.size());
  auto kind = [&](int column) { return column >= 0 && column < columns ? attributes[column] : char(ckNone); };
  auto byteOf = [&](int column) {
    return column -
           static_cast<int>(std::count(attributes.begin(), attributes.begin() + std::min(column, columns), ckTabFill));
  };

  int left = drawn_.startCol;
  while (kind(left) == ckTrail) ++left;
  while (kind(left) == ckTabFill) ++left;
  int right = drawn_.endCol;
  while (kind(right) == ckTrail) ++right;
  while (kind(right) == ckTabFill) ++right;
  return {byteOf(left), std::max(byteOf(left), byteOf(right))};
}

bool TEditor::IsSelectedArea(RowPosition position) const {
  const auto [row, column] = position;
  if (!GetSelected() || row < drawn_.startRow || row > drawn_.endRow) return false;
  if (selectionMode_ == smBox) {
    const auto [first, last] = BoxPart(row);
    return column >= ByteToColumn(row, first) && column <= ByteToColumn(row, last);
  }
  return !(row == drawn_.startRow && column < drawn_.startCol) && !(row == drawn_.endRow && column >= drawn_.endCol);
}

// Whether a gap between two characters belongs to the selection: it lies within it, or at its end, where the mouse is
// left after selecting. Behind the end of a row or of the text, that end is meant.
bool TEditor::TouchesSelection(RowPosition gap) const {
  if (selectionMode_ == smLine) {
    gap.row = std::min(gap.row, LastCaretRow());
    gap.column = std::min(gap.column, RowColumns(gap.row));
  }
  return IsSelectedArea(gap) || (GetSelected() && gap == RowPosition{drawn_.endRow, drawn_.endCol});
}

// Text offsets.

int TEditor::GetSelStart() const {
  const TextPosition start = GetSelectedData() ? selBegin_ : CaretPosition();
  return static_cast<int>(text_->RowToOffset(start.row) + start.byte);
}

void TEditor::SetSelStart(int offset) {
  CleanSelection();
  if (text_->GetCount() > 0) PlaceCaret(text_->PositionAt(0, std::max(offset, 0)));
}

int TEditor::GetSelLength() const {
  if (!GetSelected()) return 0;
  if (selectionMode_ == smLine) {
    return static_cast<int>(text_->RowToOffset(selEnd_.row) + selEnd_.byte - text_->RowToOffset(selBegin_.row) -
                            selBegin_.byte);
  }
  return static_cast<int>(GetSelText().size());
}

void TEditor::SetSelLength(int length) {
  if (text_->GetCount() == 0) return;
  SetSelectionMode(smLine);
  const CaretUpdate update(*this);
  if (GetSelectedData()) PlaceCaret(selBegin_);
  if (length > 0) {
    InitSelection();
    // Whoever means all that follows may pass the largest number.
    const int start = CaretIndex();
    SetSelIndex(row_, start + std::min(length, std::numeric_limits<int>::max() - start));
    SetSelection();
  } else {
    CleanSelection();
  }
}

// An edit in another view can leave the caret and the selection where nothing is any more: behind the text or their
// line, or inside a character.
void TEditor::FitToText() {
  auto fit = [&](TextPosition& position) {
    position.row = std::min(position.row, text_->GetCount());
    const std::string_view text = ListStr(position.row);
    position.byte = position.byte < text.size() ? CharacterStart(text, position.byte) : text.size();
  };
  fit(anchor_);
  fit(selBegin_);
  fit(selEnd_);
  if (farIndex_ >= 0) {
    TextPosition far{row_, static_cast<std::size_t>(farIndex_)};
    fit(far);
    farIndex_ = static_cast<int>(far.byte);
  }
  const int column = col_;
  FitColumn(false, -1);
  if (col_ != column) ShowCaretMarks();
}

std::string TEditor::TextBetween(TextPosition from, TextPosition to) const {
  if (from.row == to.row) return std::string(ListStr(from.row).substr(from.byte, to.byte - from.byte));
  std::string text = text_->GetText(from.row, std::min(to.row, text_->GetCount()) - from.row);
  text.erase(0, from.byte);
  return text.append(ListStr(to.row).substr(0, to.byte));
}

std::string TEditor::GetSelText() const {
  if (!GetSelected()) return {};
  if (selectionMode_ == smLine) return TextBetween(selBegin_, selEnd_);
  std::string text;
  for (int row = selBegin_.row; row <= selEnd_.row; ++row) {
    const auto [first, last] = BoxPart(row);
    if (first < RowLength(row)) text.append(ListStr(row).substr(first, last - first));
    if (selBegin_.row != selEnd_.row) text += "\r\n";
  }
  return text;
}

void TEditor::SelectAll() {
  const CaretUpdate update(*this);
  SetSelStart(0);
  SetSelLength(GetTextLen());
}

// Marks so many bytes from the caret on as a search hit.
void TEditor::SetHitSelLength(int length) {
  length = std::min(length, GetTextLen());
  if (hitStyle_ == hsSelect || (hitStyle_ == hsCaret && length <= 0)) {
    SetSelLength(length);
  } else {
    const CaretUpdate update(*this);
    const TextPosition start = GetSelectedData() ? selBegin_ : CaretPosition();
    selectingHit_ = true;
    SetSelLength(length);
    selectingHit_ = false;
    if (hitStyle_ == hsCaret && GetHitSelected()) {
      PlaceCaret(start);
      const int end = drawn_.startRow == drawn_.endRow ? drawn_.endCol : RowColumns(row_);
      hitColumns_ = std::max(1, end - col_);
    }
  }
  hitSelLength_ = length;
}

// Selects whole lines: those of the two rows, whichever comes first, and all between them.
void TEditor::SelectLines(int anchor, int row) {
  const int count = text_->GetCount();
  const RowPosition top = {topRow_, topCol_};
  auto start = [&](int each) { return TextPosition{each < count ? text_->RowStart(each) : each, 0}; };
  auto behind = [&](int each) {
    const int last = each < count ? text_->RowEnd(each) : each;
    return ListRows(last) == raCrlf ? TextPosition{last + 1, 0}
                                    : TextPosition{last, static_cast<std::size_t>(RowLength(last))};
  };
  const bool down = start(row) >= start(anchor);
  {
    const CaretUpdate update(*this);
    anchor_ = down ? start(anchor) : behind(anchor);
    anchorCol_ = ByteToColumn(anchor_.row, static_cast<int>(anchor_.byte));
    if (!GetSelectedData()) {
      selectionState_ = sstInit;
      drawn_ = {anchor_.row, anchor_.row, 0, 0};
    }
    PlaceCaret(down ? behind(row) : start(row));
    SetSelection();
  }
  // The view stays with the mouse: the caret is at the line's end, which can be far from it.
  SetTopRowCol({std::clamp(top.row, row - rowCount_ + 1, row), top.column});
}

}  // namespace vexlor
