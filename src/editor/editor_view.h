#pragma once

#include "editor/positions.h"
#include "editor/styles.h"

namespace vexlor {

class TEditor;

// Where an editor stands in its text: caret, selection or search hit, and scroll position. To come back to them, also
// after the text was wrapped anew, its tabs were widened or other lines have become longer, or to give them to another
// editor on the same text.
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
    int down;  // how many rows below the first one of its line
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
  LinePosition start_;
  LinePosition end_;  // of a box its start
  int hitLength_;     // in bytes
};

}  // namespace vexlor
