#include "documents/editor_view.h"

namespace vexlor {

EditorView::EditorView(const TEditor& editor)
    : topRow_(editor.TopRow()),
      topColumn_(editor.TopCol()),
      row_(editor.Row()),
      column_(editor.Col()),
      selectionMode_(editor.SelectionMode()),
      selected_(editor.GetSelected()),
      anchorRow_(editor.SelAnchorRow()),
      anchorColumn_(editor.SelAnchorCol()),
      hitStart_(editor.GetSelStart()),
      hitLength_(editor.GetHitSelected() ? editor.HitSelLength() : 0) {}

void EditorView::Restore(TEditor& editor) const {
  editor.CleanSelection();
  editor.SetSelectionMode(selectionMode_);
  if (selected_) {
    editor.SetRowCol(anchorRow_, anchorColumn_);
    editor.InitSelection();
  } else if (hitLength_ > 0) {
    editor.SetSelStart(hitStart_);
    editor.SetHitSelLength(hitLength_);
  }
  editor.SetRowCol(row_, column_);
  if (selected_) editor.SetSelection();
  editor.SetTopRow(topRow_);
  editor.SetTopCol(topColumn_);
}

}  // namespace vexlor
