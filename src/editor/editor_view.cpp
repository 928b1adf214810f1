#include "editor/editor_view.h"

namespace vexlor {

EditorView::Place::Place(const TEditor& editor, RowPosition position)
    : screen(position), text(RowColToLineCol(editor, position)) {}

EditorView::EditorView(const TEditor& editor)
    : wrapped_(editor.GetWordWrap()),
      top_(editor, editor.TopRowCol()),
      caret_(editor, editor.RowCol()),
      anchor_(editor, editor.SelAnchor()),
      selectionMode_(editor.SelectionMode()),
      selected_(editor.GetSelected()),
      hitStart_(editor.GetSelStart()),
      hitLength_(editor.GetHitSelected() ? editor.HitSelLength() : 0) {}

RowPosition EditorView::Find(const TEditor& editor, const Place& place) const {
  return editor.GetWordWrap() == wrapped_ ? place.screen : LineColToRowCol(editor, place.text);
}

void EditorView::Restore(TEditor& editor) const {
  editor.CleanSelection();
  editor.SetSelectionMode(selectionMode_);
  if (selected_) {
    editor.SetRowCol(Find(editor, anchor_));
    editor.InitSelection();
  } else if (hitLength_ > 0) {
    editor.SetSelStart(hitStart_);
    editor.SetHitSelLength(hitLength_);
  }
  editor.SetRowCol(Find(editor, caret_));
  if (selected_) editor.SetSelection();
  editor.SetTopRowCol(Find(editor, top_));
}

void EditorView::RestorePlace(TEditor& editor) const {
  editor.SetRowCol(Find(editor, caret_));
  editor.SetTopRowCol(Find(editor, top_));
}

}  // namespace vexlor
