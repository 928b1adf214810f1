// What the keys do that change the text: Delete, Backspace, Tab and Return.

#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "platform/text.h"

namespace vexlor {

void TEditor::DeleteKey() {
  if (!IsSelectionEmpty()) return DeleteSelection();
  CleanSelection();
  LeaveWrappedRow();
  if (row_ >= text_->GetCount()) return;
  const TextPosition at = CaretPosition();
  const int length = RowLength(row_);
  if (static_cast<int>(at.byte) < length) {
    Replace(at, {row_, at.byte + CharacterLength(ListStr(row_), at.byte)}, {});
  } else if (ListRows(row_) != raEof) {
    Replace(at, {row_ + 1, 0}, BlanksBeforeCaret());
  }
}

void TEditor::BackspaceKey() {
  if (!IsSelectionEmpty()) return DeleteSelection();
  if (text_->GetCount() == 0) return SetCol(col_ - 1);
  CleanSelection();
  if (col_ == 0) {
    if (row_ == 0) return;
    // A wrapped row goes on here and loses its last character, any other one its line break.
    const std::string_view above = ListStr(row_ - 1);
    std::size_t end = above.size();
    if (ListRows(row_ - 1) == raWrapped) end = CharacterStart(above, end - 1);
    return Replace({row_ - 1, end}, {row_, 0}, {});
  }
  if (caret_->BackSpaceUnIndent && UnIndentByBackspace()) return;
  if (col_ > RowColumns(row_)) return SetCol(col_ - 1);

  TextPosition from = CaretPosition(), to = from;
  if (farIndex_ < 0) {
    const std::string attributes = StrToAttributes(ListStr(row_));
    // Inside a tab the caret's byte is the tab itself.
    if (col_ < static_cast<int>(attributes.size()) && attributes[col_] == ckTabFill) {
      ++to.byte;
      return Replace(from, to, {});
    }
  }
  from.byte = CharacterStart(ListStr(row_), from.byte - 1);
  Replace(from, to, {});
}

// Among or right behind the blanks that the row begins with, Backspace goes back to the indentation of a row
// above. False when the caret stands elsewhere.
bool TEditor::UnIndentByBackspace() {
  const std::string_view text = ListStr(row_);
  const int blanks = std::max(0, TabbedTopSpace(text));
  if (farIndex_ >= 0 || (blanks != RowColumns(row_) && col_ != blanks)) return false;

  int target = 0;
  const int lineStart = row_ < text_->GetCount() ? text_->RowStart(row_) : row_;
  for (int row = row_ - 1; row >= 0; --row) {
    const int width = TabbedTopSpace(ListStr(row));
    if (width < 0 || width >= col_ || (row >= lineStart && width == 0)) continue;
    target = width;
    break;
  }

  const std::string attributes = StrToAttributes(text);
  const int columns = static_cast<int>(attributes.size());
  if (target >= columns) {
    SetCol(target);
    return true;
  }
  // Blanks take the place of a tab or full-width space that the new or the old place cuts.
  auto cuts = [&](int column) {
    return column < columns && (attributes[column] == ckTabFill || attributes[column] == ckTrail);
  };
  int from = target, to = std::min(col_, columns);
  while (cuts(from)) --from;
  while (cuts(to)) ++to;
  const std::string kept(target - from + to - std::min(col_, columns), ' ');
  const auto byteOf = [&](int column) {
    return column - static_cast<std::size_t>(std::count(attributes.begin(), attributes.begin() + column, ckTabFill));
  };
  const CaretUpdate update(*this);
  const int row = row_;
  Replace({row, byteOf(from)}, {row, byteOf(to)}, kept);
  SetRowCol({row, target});
  return true;
}

void TEditor::TabKey() {
  LeaveWrappedRow();
  const int width = caret_->TabSpaceCount;
  int count = width - col_ % width;
  if (GetWordWrap()) {
    const int wrap = text_->WrapOption().WrapByte;
    count = std::min(count, wrap - col_ % wrap);
  }
  if (overWrite_) {
    SetCol(col_ + count);
  } else {
    PutStringToLine(TabGivesBlanks(row_, true) ? std::string(count, ' ') : "\t");
  }
}

// `above` opens an empty line before the caret's line in place of breaking the line.
void TEditor::ReturnKey(bool above) {
  const CaretUpdate update(*this);
  const UndoStep step(*text_);
  if (GetSelected() && selectionMode_ == smLine && selBegin_.row != selEnd_.row && !above && !overWrite_) {
    // In one edit, which tells the line behind them from the one before.
    const TextPosition from = selBegin_, to = selEnd_;
    CleanSelection();
    PlaceCaret(from);
    const bool whole = from.byte == 0 && to.byte >= ListStr(to.row).size() && ListRows(to.row) != raWrapped;
    const std::string blanks = IndentForReturn(whole);
    return Replace(from, to, "\r\n" + blanks);
  }
  DeleteSelection();
  CleanSelection();
  const std::string blanks = IndentForReturn(ListStr(row_).empty());
  if (row_ >= text_->GetCount()) {
    Replace({row_, 0}, {row_, 0}, "\r\n");
  } else if (overWrite_) {
    SetRowCol({row_ + 1, 0});
  } else if (above) {
    const int first = text_->RowStart(row_);
    Replace({first, 0}, {first, 0}, blanks + "\r\n");
    SetSelIndex(first, static_cast<int>(blanks.size()));
  } else {
    Replace(CaretPosition(), CaretPosition(), "\r\n" + blanks);
  }
}

}  // namespace vexlor
