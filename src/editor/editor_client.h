#pragma once

#include <cstdint>

#include "editor/columns.h"
#include "editor/row_store.h"
#include "platform/errors.h"

namespace vexlor {

class TEditorScreenStrings;
class TFountain;

// What a text asks of the editors that show it, and tells them.
class EditorClient {
 public:
  virtual ~EditorClient() = default;

  virtual TEditorScreenStrings& ScreenStrings() const = 0;

  // Around every change of the text. What changed stands in the text's DrawInfo during DoChange.
  virtual void DoChanging() = 0;
  virtual void DoChange() = 0;

  virtual bool Focused() const = 0;
  virtual int GetRow() const = 0;
  virtual int GetCol() const = 0;
  virtual TextPosition CaretPosition() const = 0;
  virtual int GetTopRow() const = 0;
  virtual void SetRow(int row) = 0;
  virtual void SetCol(int col) = 0;
  virtual void SetTopRow(int row) = 0;
  virtual void SetTopCol(int column) = 0;
  // Puts the caret behind the given bytes of text counted from the start of a row.
  virtual void SetSelIndex(int fromRow, std::int64_t index) = 0;
  // Does nothing without a selection or a search hit.
  virtual void CleanSelection() = 0;
  virtual void CaretBeginUpdate() = 0;
  virtual void CaretEndUpdate() = 0;
  virtual bool InCaretUpdate() const = 0;
  // Keeps the editor from painting while its lines are inside BeginUpdate.
  virtual void SetUpdating(bool updating) = 0;

  virtual TFountain* GetActiveFountain() const = 0;
  // Tab width and word delimiters; the text adds the wrap width.
  virtual ColumnRules GetColumnRules() const = 0;
  // Whether all rows are coloured ahead instead of those that come into view.
  virtual bool InitBracketsFull() const = 0;
  // The rows that fit on the whole screen, and in the editor.
  virtual int ScreenRowCount() const = 0;
  virtual int GetRowCount() const = 0;

  // Repaint: one row's text; everything after a new measurement; the rows between two; the rows from one on,
  // which have moved by some; the line numbers between two rows.
  virtual void InvalidateLine(int row) = 0;
  virtual void InitView() = 0;
  virtual void InvalidateRow(int first, int last) = 0;
  virtual void LineScroll(int row, int count) = 0;
  virtual void InvalidateLeftbar(int first, int last) = 0;
  // Whether the left bar numbers logical lines, rows, or nothing.
  enum class Numbers { None, Rows, Lines };
  virtual Numbers ShownNumbers() const = 0;
};

// While one lives, the caret's moves are followed by one scroll into view and one event at its end, whatever
// happens between.
class CaretUpdate {
 public:
  explicit CaretUpdate(EditorClient& editor) : editor_(editor) { editor_.CaretBeginUpdate(); }
  ~CaretUpdate() {
    Guard([this] { editor_.CaretEndUpdate(); });
  }
  CaretUpdate(const CaretUpdate&) = delete;
  CaretUpdate& operator=(const CaretUpdate&) = delete;

 private:
  EditorClient& editor_;
};

}  // namespace vexlor
