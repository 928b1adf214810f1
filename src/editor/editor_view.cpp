#include "editor/editor_view.h"

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"

namespace vexlor {

EditorView::Place::Place(const TEditor& editor, RowPosition position)
    : screen(position), text(RowColToLineCol(editor, position)) {}

EditorView::Widths::Widths(const TEditor& editor)
    : wrap(editor.ScreenStrings().GetColumnRules().wrapByte), tab(editor.GetColumnRules().tabWidth) {}

EditorView::EditorView(const TEditor& editor)
    : widths_(editor),
      top_(editor, editor.TopRowCol()),
      caret_(editor, editor.RowCol()),
      anchor_(editor, editor.SelAnchor()),
      selectionMode_(editor.SelectionMode()),
      selected_(editor.GetSelected()),
      start_(editor.GetSelStart()),
      hitLength_(editor.GetHitSelected() ? editor.HitSelLength() : 0),
      selectedLength_(selectionMode_ == smLine ? editor.GetSelLength() : 0) {}

RowPosition EditorView::Find(const TEditor& editor, const Place& place) const {
  if (Widths(editor) == widths_) return place.screen;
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
  if (selected_) {
    editor.SetRowCol(Find(editor, anchor_));
    editor.InitSelection();
  } else {
    editor.SetSelStart(start_);
    if (hitLength_ > 0) editor.SetHitSelLength(hitLength_);
  }
  ShowCaret(editor);
  if (selected_) editor.SetSelection();
  // It isn't what lies between these columns when the line goes on behind the last one, or when a click on its number
  // has selected it, which leaves the caret at the beginning of a row.
  if (selectedLength_ > 0 && (editor.GetSelStart() != start_ || editor.GetSelLength() != selectedLength_)) {
    editor.SetSelStart(start_);
    editor.SetSelLength(selectedLength_);
    ShowCaret(editor);
  }
  ShowTop(editor);
}

void EditorView::RestorePlace(TEditor& editor) const {
  editor.SetRowCol(Find(editor, caret_));
  ShowTop(editor);
}

}  // namespace vexlor
