/*
 * Checks that a line and an offset in it give the right row and column where lines wrap and tabs
 * widen, and that values beyond either end go to the nearest place.
 */
#include "editor/line_position.h"

#include <gtest/gtest.h>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/wrap_option.h"

namespace vexlor {

TEST(LinePosition, CountsWrappedRowsAndTabs) {
  TEditor editor;
  editor.Lines().SetTextStr("first\r\n\tabcdefghijklmnopqrstuvwxyz\r\nend");
  editor.SetWordWrap(true);
  editor.GetWrapOption().WrapByte = 20;
  const int start = editor.LinesToRow(1), next = static_cast<int>(editor.ListStr(start).size());
  // Offset next has to be the first of a second row of the same line; without wrapping, start + 1
  // would be the line "end".
  ASSERT_EQ(editor.ListRows(start), raWrapped);
  const struct {
    int line, offset, row, column;
  } cases[] = {
      {0, 2, 0, 2},
      {0, 99, 0, 5},
      {1, 1, start, editor.ExpandTabLength("\t")},
      {1, next, start + 1, 0},
      {1, next + 2, start + 1, 2},
      {99, 1, editor.LinesToRow(2), 1},
      {-1, -1, 0, 0},
  };
  for (const auto& entry : cases) {
    int row, column;
    LineColToRowCol(editor, entry.line, entry.offset, row, column);
    EXPECT_EQ(row, entry.row) << entry.line << ' ' << entry.offset;
    EXPECT_EQ(column, entry.column) << entry.line << ' ' << entry.offset;
  }
}

}  // namespace vexlor
