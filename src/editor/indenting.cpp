#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/fountain.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

int TEditor::TabbedTopSpace(std::string_view text) const {
  return text.empty() ? -1 : ExpandTabLength(text.substr(0, LeadingBlanks(text)));
}

// What a new line begins with: the blanks of its neighbour as they are, so that a file keeps its own way.
// `emptyRow`: nothing stands in the row, but for what Return replaces.
std::string TEditor::IndentForReturn(bool emptyRow) const {
  if (!caret_->AutoIndent) return {};
  const int first = row_ < text_->GetCount() ? text_->RowStart(row_) : row_;
  int from = first;
  if (caret_->PrevSpaceIndent && row_ == first && emptyRow) {
    while (--from >= 0)
      if (!ListStr(from).empty() && IsLineStart(from)) break;
    if (from < 0) return {};
  }
  const std::string_view text = ListStr(from);
  const std::string_view blanks = text.substr(0, LeadingBlanks(text));
  if (from != first || row_ != first || col_ >= ExpandTabLength(blanks)) return std::string(blanks);
  if (const std::string_view left = text.substr(0, CaretPosition().byte); ExpandTabLength(left) == col_)
    return std::string(left);
  const int width = caret_->TabSpaceCount;  // inside a tab
  return caret_->TabIndent ? std::string(col_ / width, '\t') + std::string(col_ % width, ' ') : std::string(col_, ' ');
}

// Whether the row is indented by blanks rather than by a tab. Users who haven't chosen get what the nearest indented
// line above has, else the first one below. `typed`: the Tab key was pressed, which indents only at a line's start.
bool TEditor::TabGivesBlanks(int row, bool typed) const {
  constexpr int kReach = 2000;
  const bool begins = !typed || (IsLineStart(row) && col_ <= std::max(0, TabbedTopSpace(ListStr(row))));
  // A rule's commands have to begin with a tab, whatever other files have.
  if (begins && fountain_ && fountain_->HasExt(".makefile")) return false;
  if (!caret_->TabAsAbove || caret_->SoftTab) return caret_->SoftTab;
  if (!begins) return false;
  // A single blank doesn't count: the lines of a comment have one before their "*".
  const auto indented = [this](int at) {
    return IsLineStart(at) && (ListStr(at).starts_with("  ") || ListStr(at).starts_with('\t'));
  };
  for (int above = row; above >= std::max(0, row - kReach); --above)
    if (indented(above)) return ListStr(above)[0] == ' ';
  for (int below = row + 1; below < std::min(text_->GetCount(), row + kReach); ++below)
    if (indented(below)) return ListStr(below)[0] == ' ';
  return false;
}

bool TEditor::IsLineStart(int row) const {
  return ListRows(row - 1) != raWrapped;
}

// Changes the selected lines, or the rows of a selected box from its left edge on, as one step of undo. The ends
// of the selection and the caret stay before the characters that they stand before.
void TEditor::ChangeLines(const LineCommand& command, bool tabs) {
  if (!GetSelected()) return;
  const bool box = selectionMode_ == smBox;
  if (!box) GoToSelEnd();
  const int first = selBegin_.row;
  int last = std::min(selEnd_.row, text_->GetCount() - 1);
  if (!box && selEnd_.byte == 0 && selEnd_.row > first) last = std::min(last, selEnd_.row - 1);

  std::string replacement;
  TextPosition anchor = anchor_, caret = CaretPosition();
  bool changed = false;
  for (int row = first; row <= last; ++row) {
    std::string line = GetListString(row);
    int edge = -1;
    if (box) {
      edge = BoxPart(row).first;
      const int column = drawn_.startCol;
      const std::string attributes = StrToAttributes(line);
      // Blanks that the edge cuts belong to what is indented, unless tabs are put in.
      if (!tabs && column < static_cast<int>(attributes.size())) {
        if (attributes[column] == ckTabFill) --edge;
        if (attributes[column] == ckTrail && line.compare(edge - 2, 2, "\x81\x40") == 0) edge -= 2;
      }
    }
    const bool whole = ListRows(row) != raWrapped && IsLineStart(row);
    if (whole && edge < static_cast<int>(line.size())) {
      if (auto change = command(line, edge)) {
        line.replace(change->from, change->to - change->from, change->text);
        auto follow = [&](TextPosition& position) {
          if (position.row != row || position.byte < change->from) return;
          position.byte = change->from + change->text.size() + std::max(position.byte, change->to) - change->to;
        };
        if (!box) {
          follow(anchor);
          follow(caret);
        }
        changed = true;
      }
    }
    text_->CheckCrlf(row, line);
    replacement += line;
  }
  if (!changed) return;

  const CaretUpdate update(*this);
  text_->UpdateList(first, last - first + 1, replacement);
  if (box) {
    // Its corner keeps the column, where another character stands now.
    anchor_.byte = ColumnToByte(anchor_.row, anchorCol_);
    FitToText();
  } else {
    anchor_ = anchor;
    anchorCol_ = ByteToColumn(anchor.row, static_cast<int>(anchor.byte));
    PlaceCaret(caret);
    if (anchor == caret) {
      CleanSelection();
    } else {
      UpdateSelection();
    }
  }
}

// Whether Tab indents instead of replacing what is selected. A click on a line's number selects its line end, too, but
// the last line has none.
bool TEditor::SelectsLines() const {
  if (!GetSelected() || selectionMode_ != smLine) return false;
  const int first = selBegin_.row, last = selEnd_.row;
  return text_->RowStart(first) != text_->RowStart(last) ||
         (selBegin_.byte == 0 && IsLineStart(first) && ListRows(last) == raEof &&
          static_cast<int>(selEnd_.byte) == RowLength(last));
}

void TEditor::IndentSelectedLines(bool back) {
  GoToSelEnd();
  LinePosition anchor = RowColToLineCol(*this, SelAnchor()), caret = LineCol();
  const LinePosition end = std::max(anchor, caret);
  const int first = std::min(anchor, caret).line;
  const int last = std::min(end.byte == 0 && end.line > first ? end.line - 1 : end.line, lines_->GetCount() - 1);
  const std::size_t width = caret_->TabSpaceCount;
  const bool soft = TabGivesBlanks(text_->RowEnd(LinesToRow(last)), false);

  std::string replacement;
  for (int line = first; line <= last; ++line) {
    const std::string text = lines_->Get(line);
    int added = 0;
    if (!back) {
      if (!text.empty()) replacement += soft ? std::string(width, ' ') : "\t";
      added = text.empty() ? 0 : soft ? caret_->TabSpaceCount : 1;
      replacement += text;
    } else {
      const std::size_t blanks = std::min(text.find_first_not_of(' '), text.size());
      const std::size_t gone = blanks < width && text.substr(blanks, 1) == "\t" ? blanks + 1 : std::min(blanks, width);
      added = -static_cast<int>(gone);
      replacement += text.substr(gone);
    }
    text_->CheckCrlf(text_->RowEnd(LinesToRow(line)), replacement);
    // A line that is selected from its start stays so.
    for (LinePosition* each : {&anchor, &caret})
      if (each->line == line && each->byte > 0) each->byte = std::max(0, each->byte + added);
  }
  const int row = LinesToRow(first);
  const CaretUpdate update(*this);
  CleanSelection();
  text_->UpdateList(row, text_->RowEnd(LinesToRow(last)) - row + 1, replacement);
  SetRowCol(LineColToRowCol(*this, anchor));
  InitSelection();
  SetRowCol(LineColToRowCol(*this, caret));
  SetSelection();
}

// A line that wrapped then would move the rows below, and other text would be selected.
bool TEditor::StaysInRow(std::string_view line, const LineChange& change) const {
  if (!GetWordWrap()) return true;
  std::string changed(line);
  changed.replace(change.from, change.to - change.from, change.text);
  return ExpandTabLength(changed) < text_->WrapOption().WrapByte;
}

void TEditor::SelIndent() {
  ChangeLines(
      [this](std::string_view line, int edge) -> std::optional<LineChange> {
        const std::size_t from = std::max(edge, 0), to = from + LeadingBlanks(line.substr(from));
        const int width = ExpandTabLength(line.substr(0, to)) - ExpandTabLength(line.substr(0, from));
        const LineChange change{from, to, std::string(width + 1, ' ')};
        if (line.empty() || !StaysInRow(line, change)) return {};
        return change;
      },
      false);
}

void TEditor::SelUnIndent() {
  ChangeLines(
      [this](std::string_view line, int edge) -> std::optional<LineChange> {
        const std::size_t from = std::max(edge, 0), to = from + LeadingBlanks(line.substr(from));
        if (from == to) return {};
        const int width = ExpandTabLength(line.substr(0, to)) - ExpandTabLength(line.substr(0, from));
        return LineChange{from, to, std::string(width - 1, ' ')};
      },
      false);
}

void TEditor::SelTabIndent() {
  ChangeLines(
      [this](std::string_view line, int edge) -> std::optional<LineChange> {
        const std::size_t from = std::max(edge, 0), to = from + LeadingBlanks(line.substr(from));
        const LineChange change{from, to, '\t' + std::string(line.substr(from, to - from))};
        if (!StaysInRow(line, change)) return {};
        return change;
      },
      true);
}

void TEditor::SelTabUnIndent() {
  ChangeLines(
      [](std::string_view line, int edge) -> std::optional<LineChange> {
        const std::size_t from = std::max(edge, 0), to = from + LeadingBlanks(line.substr(from));
        if (from == to || line[from] != '\t') return {};
        return LineChange{from, to, std::string(line.substr(from + 1, to - from - 1))};
      },
      true);
}

}  // namespace vexlor
