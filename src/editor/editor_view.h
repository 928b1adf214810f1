#pragma once

#include "editor/positions.h"
#include "editor/styles.h"

namespace vexlor {

class TEditor;

// Where an editor stands in its text: caret, selection or search hit, and scroll position. To come back to them, also
// after the text was wrapped anew or its tabs were widened, or to give them to another editor on the same text.
class EditorView {
 public:
  explicit EditorView(const TEditor& editor);
  void Restore(TEditor& editor) const;
  // The same without the selection, for a text that may be another one by now.
  void RestorePlace(TEditor& editor) const;

  RowPosition Caret() const { return caret_.screen; }
  RowPosition Top() const { return top_.screen; }

 private:
  // The screen position alone tells of a caret behind the end of its row.
  struct Place {
    Place(const TEditor& editor, RowPosition position);
    RowPosition screen;
    LinePosition text;
  };
  // Rows and columns are those of a text with the same widths only.
  struct Widths {
    explicit Widths(const TEditor& editor);
    int wrap;
    int tab;
    bool operator==(const Widths&) const = default;
  };
  RowPosition Find(const TEditor& editor, const Place& place) const;
  void ShowCaret(TEditor& editor) const;
  void ShowTop(TEditor& editor) const;

  Widths widths_;
  Place top_;
  Place caret_;
  Place anchor_;
  TEditorSelectionMode selectionMode_;
  bool selected_;
  // In bytes of the text.
  int start_;
  int hitLength_;
  int selectedLength_;  // of a box 0
};

}  // namespace vexlor
