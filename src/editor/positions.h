#pragma once

#include <compare>

namespace vexlor {

class TEditor;

// A place on the screen: a row as it is wrapped, and a column, tabs expanded. It may lie behind the end of its row.
struct RowPosition {
  int row = 0;
  int column = 0;

  auto operator<=>(const RowPosition&) const = default;
};

// A place in the text itself: a line and a byte in it, both from 0. Wrapping doesn't move it.
struct LinePosition {
  int line = 0;
  int byte = 0;

  auto operator<=>(const LinePosition&) const = default;
};

// The line is kept within the text and the byte within the line; the end of a wrapped row is the start of the next one.
RowPosition LineColToRowCol(const TEditor& editor, LinePosition position);
// Behind the end of a row its end is meant.
LinePosition RowColToLineCol(const TEditor& editor, RowPosition position);
// A place counted in bytes of the text, a line break being two.
int OffsetOf(const TEditor& editor, LinePosition place);
LinePosition PlaceAt(const TEditor& editor, int offset);

}  // namespace vexlor
