#pragma once

#include "editor/editor.h"

namespace vexlor {

// Caret, selection or search hit, and scroll position of an editor: to come back to them, or to give them to another
// editor on the same text.
class EditorView {
 public:
  explicit EditorView(const TEditor& editor);
  void Restore(TEditor& editor) const;

 private:
  int topRow_;
  int topColumn_;
  int row_;
  int column_;
  TEditorSelectionMode selectionMode_;
  bool selected_;
  int anchorRow_;
  int anchorColumn_;
  int hitStart_;
  int hitLength_;
};

}  // namespace vexlor
