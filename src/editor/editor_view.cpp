#include "editor/editor_view.h"

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"

namespace vexlor {

EditorView::Place::Place(const TEditor& editor, RowPosition position)
    : screen(position), text(RowColToLineCol(editor, position)), down(position.row - editor.LinesToRow(text.line)) {}

EditorView::Widths::Widths(const TEditor& editor)
    : wrap(editor.ScreenStrings().GetColumnRules().wrapByte), tab(editor.ScreenStrings().GetColumnRules().tabWidth) {}

EditorView::EditorView(const TEditor& editor)
    : widths_(editor),
      top_(editor, editor.TopRowCol()),
      caret_(editor, editor.RowCol()),
      anchor_(editor, editor.SelAnchor()),
      selectionMode_(editor.SelectionMode()),
      selected_(editor.GetSelected()),
      start_(PlaceAt(editor, editor.GetSelStart())),
      end_(selectionMode_ == smLine ? PlaceAt(editor, editor.GetSelStart() + editor.GetSelLength()) : start_),
      hitLength_(editor.GetHitSelected() ? editor.HitSelLength() : 0) {}

RowPosition EditorView::Find(const TEditor& editor, const Place& place) const {
  // A line that is shorter now may have no such row.
  const int row = editor.LinesToRow(place.text.line) + place.down;
  if (Widths(editor) == widths_ && editor.RowToLines(row) == place.text.line) return {row, place.screen.column};
  // Behind the last line break is a row, but no line.
  if (place.text.line >= editor.Lines().GetCount()) return {editor.GetListCount(), place.screen.column};
  return LineColToRowCol(editor, place.text);
}

// A caret that is there already may be further: columns end somewhere, and a line can go on.
void EditorView::ShowCaret(TEditor& editor) const {
  if (const RowPosition caret = Find(editor, caret_); caret != editor.RowCol()) editor.SetRowCol(caret);
}

void EditorView::ShowTop(TEditor& editor) const {
  RowPosition top = Find(editor, top_);
  if (Widths(editor).wrap != widths_.wrap) top.column = 0;
  editor.SetTopRowCol(top);
}

void EditorView::Restore(TEditor& editor) const {
  editor.CleanSelection();
  editor.SetSelectionMode(selectionMode_);
  const int start = OffsetOf(editor, start_), length = OffsetOf(editor, end_) - start;
  if (selected_) {
    editor.SetRowCol(Find(editor, anchor_));
    editor.InitSelection();
  } else {
    editor.SetSelStart(start);
    if (hitLength_ > 0) editor.SetHitSelLength(hitLength_);
  }
  ShowCaret(editor);
  if (selected_) editor.SetSelection();
  // It isn't what lies between these columns when the line goes on behind the last one, or when a click on its number
  // has selected it, which leaves the caret at the beginning of a row.
  if (length > 0 && (editor.GetSelStart() != start || editor.GetSelLength() != length)) {
    editor.SetSelStart(start);
    editor.SetSelLength(length);
    ShowCaret(editor);
  }
  ShowTop(editor);
}

void EditorView::RestorePlace(TEditor& editor) const {
  editor.SetRowCol(Find(editor, caret_));
  ShowTop(editor);
}

}  // namespace vexlor
