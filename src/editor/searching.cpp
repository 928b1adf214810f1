#include "editor/edit_messages.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"

namespace vexlor {

// The text is searched in pieces of whole rows. Each begins with the last row of the one before, so that a match
// over their border is found.
bool TEditor::Search(const std::string& text, TSearchOptions options) {
  constexpr std::size_t pieceSize = 8192;
  const int count = text_->GetCount();
  if (count == 0) return false;
  const bool down = options & sfrDown;
  const TextPosition start = !GetSelectedData() ? CaretPosition() : down ? selEnd_ : selBegin_;

  int first = start.row, last = start.row;  // the rows of the piece
  auto offset = static_cast<std::int64_t>(start.byte);
  if (start.row >= count) {
    if (down) return false;
    first = last = count - 1;
    offset = text_->RowToOffset(count) - text_->RowToOffset(first);
  }
  while (true) {
    std::string piece = text_->GetText(first, 1);
    if (down) {
      for (last = first; piece.size() < pieceSize && last + 1 < count;) piece += text_->GetText(++last, 1);
    } else {
      for (first = last; piece.size() < pieceSize && first > 0;) {
        const std::string row = text_->GetText(--first, 1);
        piece.insert(0, row);
        offset += static_cast<std::int64_t>(row.size());
      }
    }
    TSearchInfo found{offset, 0};
    if (SearchText(piece, found, text, options)) {
      {
        const CaretUpdate update(*this);
        CleanSelection();
        SetSelIndex(first, found.Start);
        SetHitSelLength(static_cast<int>(found.Length));
      }
      Perform(EM_SCROLLCARET);
      return true;
    }
    if (down) {
      if (last + 1 >= count) return false;
      first = last > first ? last : last + 1;
      offset = 0;
    } else {
      if (first == 0) return false;
      last = last > first ? first : first - 1;
      first = last;
      offset = static_cast<std::int64_t>(text_->GetText(last, 1).size());
    }
  }
}

}  // namespace vexlor
