#include "editor/positions.h"

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"

namespace vexlor {

RowPosition LineColToRowCol(const TEditor& editor, LinePosition position) {
  const int lines = editor.Lines().GetCount();
  // The caret can stand behind the last line break, too.
  const int end = editor.LinesToRow(lines);
  if (position.line == lines && editor.ListRows(end - 1) == raCrlf) return {end, 0};
  int row = editor.LinesToRow(std::clamp(position.line, 0, std::max(lines - 1, 0)));
  size_t rest = std::max(position.byte, 0);
  while (editor.ListRows(row) == raWrapped && rest >= editor.ListStr(row).size()) rest -= editor.ListStr(row++).size();
  return {row, editor.ExpandTabLength(editor.ListStr(row).substr(0, rest))};
}

LinePosition RowColToLineCol(const TEditor& editor, RowPosition position) {
  return {editor.RowToLines(position.row), editor.ColToChar(position)};
}

int OffsetOf(const TEditor& editor, LinePosition place) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  return static_cast<int>(text.RowToOffset(text.LinesToRow(place.line))) + place.byte;
}

LinePosition PlaceAt(const TEditor& editor, int offset) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  const int line = text.RowToLines(text.PositionAt(0, offset).row);
  return {line, static_cast<int>(offset - text.RowToOffset(text.LinesToRow(line)))};
}

}  // namespace vexlor
