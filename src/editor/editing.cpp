// The operations that change the text. Each ends in one call of the shared text, which records one step of undo
// and tells every editor that shows it.

#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

void TEditor::Replace(TextPosition from, TextPosition to, std::string_view text, const LineMap* lines) {
  const std::int64_t end = text_->RowToOffset(from.row) + static_cast<std::int64_t>(from.byte + text.size());
  const CaretUpdate update(*this);
  text_->ReplaceText(from, to, text, lines);
  PlaceCaret(text_->PositionAt(0, end));
  UpdateCaret();
}

// A free caret behind the end of its row stands on blanks that aren't there yet.
std::string TEditor::BlanksBeforeCaret() const {
  return farIndex_ >= 0 ? std::string() : std::string(std::max(0, col_ - RowColumns(row_)), ' ');
}

// Where the text that so many columns cover ends. A part of a character leaves blanks.
TextPosition TEditor::OverWriteEnd(TextPosition from, int columns, std::string& text) const {
  int row = from.row, column = col_ + columns;
  while (column > RowColumns(row) && ListRows(row) == raWrapped) column -= RowColumns(row++);
  const std::string_view line = ListStr(row);
  // Behind the last column that can be shown each byte is one.
  std::size_t byte = farIndex_ >= 0 ? std::min(from.byte + columns, line.size()) : ColumnToByte(row, column);
  for (; byte < line.size() && CharacterStart(line, byte) != byte; ++byte) text += ' ';
  return std::max(from, TextPosition{row, byte});
}

void TEditor::InsertText(std::string text, bool overWrite) {
  const CaretUpdate update(*this);
  if (!IsSelectionEmpty()) {
    if (selectionMode_ == smBox) {
      ReplaceBox({text});
    } else {
      const TextPosition from = selBegin_, to = selEnd_;
      CleanSelection();
      Replace(from, to, text);
    }
  } else {
    CleanSelection();
    const TextPosition from = CaretPosition();
    const std::string blanks = BlanksBeforeCaret();
    TextPosition to = from;
    const std::size_t length = text.size();
    if (overWrite && blanks.empty()) to = OverWriteEnd(from, static_cast<int>(length), text);
    if (!blanks.empty()) text.insert(0, blanks);
    Replace(from, to, text);
    const std::size_t added = text.size() - length - blanks.size();
    if (added > 0) SetSelIndex(0, GetSelStart() - static_cast<int>(added));
  }
}

void TEditor::PutStringToLine(const std::string& text) {
  if (!text.empty()) InsertText(text, overWrite_);
}

void TEditor::SetSelTextBuf(std::string text) {
  if (readOnly_) return;
  if (text.empty()) {
    DeleteSelection();
    CleanSelection();
  } else {
    InsertText(WithCrlf(std::move(text)), false);
  }
}

void TEditor::DeleteSelection() {
  if (!GetSelected()) return;
  if (selectionMode_ == smBox) return ReplaceBox({});
  const TextPosition from = selBegin_, to = selEnd_;
  const CaretUpdate update(*this);
  CleanSelection();
  Replace(from, to, {});
}

// Takes the selected box out of its rows and puts the texts into them, from the first row on.
void TEditor::ReplaceBox(const std::vector<std::string>& texts) {
  const int first = selBegin_.row, last = selEnd_.row, left = drawn_.startCol;
  const std::size_t length = texts.empty() ? 0 : texts[0].size();
  std::string rows;
  std::int64_t caret = 0;
  for (int row = first; row <= last; ++row) {
    std::string line = GetListString(row);
    const auto [from, to] = BoxPart(row);
    if (from < static_cast<int>(line.size())) line.erase(from, to - from);
    const std::size_t index = row - first;
    if (index < texts.size() && !texts[index].empty()) {
      if (static_cast<int>(line.size()) < from) line.resize(from, ' ');
      line.insert(from, texts[index]);
    }
    if (row == first)
      caret = text_->RowToOffset(first) + static_cast<std::int64_t>(std::min<std::size_t>(from + length, line.size()));
    text_->CheckCrlf(row, line);
    rows += line;
  }
  const CaretUpdate update(*this);
  CleanSelection();
  text_->UpdateList(first, std::min(last + 1, text_->GetCount()) - first, rows);
  PlaceCaret(text_->PositionAt(0, caret));
  // What was cut comes back to the same columns also where the first row doesn't reach them.
  if (length == 0 && row_ == first && col_ < left && col_ == RowColumns(row_)) SetCol(left);
}

void TEditor::ChangeSelectedBox(const std::string& text) {
  if (readOnly_) return;
  std::vector<std::string> lines = SplitLines(text);
  while (!lines.empty() && lines.back().empty()) lines.pop_back();
  const int rows = std::min(selEnd_.row + 1, text_->GetCount()) - selBegin_.row;
  if (static_cast<int>(lines.size()) <= rows)
    ReplaceBox(lines);
  else
    SetSelTextBox(text);
}

// Inserts the lines of the text below one another, each from the same column on.
void TEditor::SetSelTextBox(const std::string& text) {
  if (readOnly_) return;
  const std::vector<std::string> lines = SplitLines(text);
  if (lines.empty()) return DeleteSelection();

  // The rows that are replaced, without what was selected in them, and where the line goes into each.
  struct BoxRow {
    std::string text;
    std::size_t place;
    bool wrapped;
  };
  std::vector<BoxRow> rows;
  const bool selected = !IsSelectionEmpty();
  const int count = text_->GetCount(), column = selected ? drawn_.startCol : col_;
  const int first = selected ? selBegin_.row : row_;
  int next = first;
  if (selected && selectionMode_ == smBox) {
    for (; next <= selEnd_.row && next < count; ++next) {
      std::string line = GetListString(next);
      const auto [from, to] = BoxPart(next);
      if (from < static_cast<int>(line.size())) line.erase(from, to - from);
      rows.push_back({std::move(line), static_cast<std::size_t>(from), ListRows(next) == raWrapped});
    }
  } else if (selected) {
    std::string line = GetListString(first).substr(0, selBegin_.byte);
    line += ListStr(selEnd_.row).substr(selEnd_.byte);
    rows.push_back({std::move(line), selBegin_.byte, ListRows(selEnd_.row) == raWrapped});
    next = std::min(selEnd_.row + 1, count);
  }
  for (; rows.size() < lines.size(); ++next) {
    if (next >= count) {
      rows.push_back({{}, static_cast<std::size_t>(column), false});
      continue;
    }
    const std::string attributes = StrToAttributes(ListStr(next));
    int at = column;
    while (at < static_cast<int>(attributes.size()) && (attributes[at] == ckTrail || attributes[at] == ckTabFill)) ++at;
    const auto fills =
        std::count(attributes.begin(), attributes.begin() + std::min<std::size_t>(at, attributes.size()), ckTabFill);
    rows.push_back({GetListString(next), static_cast<std::size_t>(at - fills), ListRows(next) == raWrapped});
  }

  std::string replacement;
  std::int64_t caret = text_->RowToOffset(first);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    BoxRow& row = rows[i];
    if (i < lines.size()) {
      if (row.text.size() < row.place) row.text.resize(row.place, ' ');
      row.text.insert(row.place, lines[i]);
      if (i + 1 == lines.size()) caret += replacement.size() + row.place + lines[i].size();
    }
    replacement += row.text;
    if (!row.wrapped) replacement += "\r\n";
  }
  const CaretUpdate update(*this);
  CleanSelection();
  text_->UpdateList(first, std::min(next, count) - first, replacement);
  PlaceCaret(text_->PositionAt(0, caret));
}

void TEditor::DeleteRow(int row) {
  if (row < 0 || row >= text_->GetCount()) return;
  const CaretUpdate update(*this);
  CleanSelection();
  text_->UpdateList(row, 1, {});
  const bool behindEnd = row > 0 && row == text_->GetCount() && text_->GetRows(row - 1) == raEof;
  PlaceCaret(behindEnd ? TextPosition{row - 1, static_cast<std::size_t>(RowLength(row - 1))} : TextPosition{row, 0});
}

}  // namespace vexlor
