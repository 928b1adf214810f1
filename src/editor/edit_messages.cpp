/*
 * Answers the numbered messages of an edit control by calling the editor's own methods. Offsets
 * count bytes through the whole text, and RowFromChar and RowToOffset lead from them to rows and
 * back. While the editor is read-only, messages that would change the text, the undo history or
 * the modified flag leave them alone. Unknown numbers give 0.
 */
#include "editor/edit_messages.h"

#include "editor/clipboard.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"

namespace vexlor {

namespace {

// 3 and 5 give 0x00050003. Just the low 16 bits of each survive, so -2 becomes 0xFFFE, which reads
// as -2 again when taken as signed.
std::intptr_t TwoWords(int low, int high) {
  return static_cast<std::intptr_t>(static_cast<std::uint32_t>(low & 0xFFFF) | static_cast<std::uint32_t>(high) << 16);
}

}  // namespace

// The row that holds a text offset; behind the text the last one, or the empty line after its line break.
int TEditor::RowFromChar(int offset) const {
  return std::min(text_->OffsetToRow(offset), LastCaretRow());
}

std::intptr_t TEditor::Perform(unsigned message, std::uintptr_t wParam, std::intptr_t lParam) {
  // Narrowed to int so that a -1 passed in the unsigned parameter compares as -1.
  const int number = static_cast<int>(wParam);
  switch (message) {
    case EM_CANUNDO:
      return !readOnly_ && CanUndo();
    case EM_UNDO:
    case WM_UNDO:
      if (readOnly_ || !CanUndo()) return 0;
      Undo();
      return 1;
    case EM_EMPTYUNDOBUFFER:
      if (!readOnly_) text_->UndoObj().Clear();
      return 0;
    case EM_GETFIRSTVISIBLELINE:
      return topRow_;
    case EM_GETLINECOUNT:
      return text_->GetCount();
    case EM_GETMODIFY:
      return Modified();
    case EM_SETMODIFY:
      if (!readOnly_) SetModified(wParam != 0);
      return 0;
    case EM_SETREADONLY:
      SetReadOnly(wParam != 0);
      return 1;
    case EM_GETSEL: {
      const int start = GetSelStart(), end = start + GetSelLength();
      // Offsets above 65535 arrive whole only through the pointers; the returned words cut them.
      if (wParam) *reinterpret_cast<std::uint32_t*>(wParam) = start;
      if (lParam) *reinterpret_cast<std::uint32_t*>(lParam) = end;
      return TwoWords(start, end);
    }
    case EM_SETSEL: {
      const int end = static_cast<int>(lParam);
      if (number == 0 && end == -1) {
        SelectAll();
      } else if (number == -1) {
        CleanSelection();
      } else {
        // The ends may come in either order: 8 and 3 give start 3 and length 5.
        SetSelStart(std::min(number, end));
        SetSelLength(std::abs(end - number));
      }
      return 0;
    }
    case EM_REPLACESEL:
      if (!readOnly_ && lParam) SetSelTextBuf(reinterpret_cast<const char*>(lParam));
      return 0;
    case EM_SCROLLCARET:
      // A caret out of view is brought to a third of the view: row 90 with 30 rows shown asks for
      // top row 80.
      if (row_ < topRow_ || row_ >= topRow_ + rowCount_) SetTopRow(row_ - rowCount_ / 3);
      if (col_ < topCol_ || col_ >= topCol_ + colCount_) SetTopCol(col_ - colCount_ / 3);
      return 0;
    case EM_LINEFROMCHAR:
      if (number == -1) return GetSelectedData() ? selBegin_.row : row_;
      return RowFromChar(number);
    case EM_LINEINDEX: {
      const int row = number == -1 ? row_ : number;
      return row < 0 || row >= text_->GetCount() ? -1 : static_cast<std::intptr_t>(text_->RowToOffset(row));
    }
    case EM_LINELENGTH:
      if (number != -1) return RowLength(RowFromChar(number));
      if (!GetSelectedData()) return RowLength(row_);
      // What isn't selected in the rows the selection touches at its ends: from byte 4 to byte 6
      // of a row of 10 leaves 8.
      return RowLength(selEnd_.row) + static_cast<int>(selBegin_.byte) - static_cast<int>(selEnd_.byte);
    case EM_GETLINE: {
      if (number < 0 || number >= text_->GetCount() || !lParam) return 0;
      char* buffer = reinterpret_cast<char*>(lParam);
      std::uint16_t size;
      // The caller puts the buffer's size into its first two bytes, so it must be read before the
      // line overwrites them. No NUL is added behind the line.
      std::memcpy(&size, buffer, sizeof size);
      return static_cast<std::intptr_t>(ListStr(number).copy(buffer, size));
    }
    case EM_CHARFROMPOS: {
      // The words are signed, so a point left of or above the view comes out negative and gives
      // -1.
      const QPoint point(static_cast<std::int16_t>(lParam & 0xFFFF), static_cast<std::int16_t>(lParam >> 16 & 0xFFFF));
      if (!viewport()->rect().contains(point)) return -1;
      auto [row, column] = PosToRowCol(point, true);
      row = std::clamp(row, 0, LastCaretRow());
      return TwoWords(static_cast<int>(text_->RowToOffset(row)) + ByteAt(row, column), row);
    }
    case EM_POSFROMCHAR: {
      const int row = RowFromChar(number), byte = number - static_cast<int>(text_->RowToOffset(row));
      return TwoWords((ByteToColumn(row, std::max(byte, 0)) - topCol_) * colWidth_ + LeftMargin(), RowTop(row));
    }
    case WM_GETTEXT: {
      if (wParam == 0 || !lParam) return 0;
      // One byte is kept back for the NUL, which copy() doesn't write.
      const std::size_t length = lines_->GetTextStr().copy(reinterpret_cast<char*>(lParam), wParam - 1);
      reinterpret_cast<char*>(lParam)[length] = 0;
      return static_cast<std::intptr_t>(length);
    }
    case WM_GETTEXTLENGTH:
      return GetTextLen();
    case WM_SETTEXT:
      if (!readOnly_) lines_->SetTextStr(lParam ? reinterpret_cast<const char*>(lParam) : "");
      return !readOnly_;
    case WM_CUT:
      if (GetSelected() && !readOnly_) {
        CutToClipboard();
      } else {
        CopyText({}, false);
      }
      return 0;
    case WM_COPY:
      if (GetSelected()) {
        CopyToClipboard();
      } else {
        CopyText({}, false);
      }
      return 0;
    case WM_PASTE:
      if (!readOnly_) PasteFromClipboard();
      return 0;
    case WM_CLEAR:
      if (!readOnly_) ClearSelection();
      return 0;
    default:
      return 0;
  }
}

}  // namespace vexlor
