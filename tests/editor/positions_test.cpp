/*
 * Checks the way from a line and byte of the text to a row and column on the screen, and back, in
 * an editor whose second line is wrapped. Each case goes through LineColToRowCol, and those inside
 * the text also return through RowColToLineCol.
 */
#include "editor/positions.h"

#include <gtest/gtest.h>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/wrap_option.h"

namespace vexlor {

TEST(Positions, CountWrappedRowsAndTabs) {
  TEditor editor;
  editor.Lines().SetTextStr("first\r\n\tabcdefghijklmnopqrstuvwxyz\r\nend");
  editor.SetWordWrap(true);
  editor.GetWrapOption().WrapByte = 20;
  // The byte count of the wrapped line's first row. Byte number next is thus the first one of the
  // row below, and a place at the cut belongs to that later row.
  const int start = editor.LinesToRow(1), next = static_cast<int>(editor.ListStr(start).size());
  ASSERT_EQ(editor.ListRows(start), raWrapped);
  const struct {
    LinePosition text;
    RowPosition screen;
    // False for a place outside the text. It is pulled to the nearest real one, as byte 99 of
    // "first" goes to column 5, so the way back cannot give the input again.
    bool within = true;
  } cases[] = {
      {{0, 2}, {0, 2}},
      {{0, 99}, {0, 5}, false},
      {{1, 1}, {start, editor.ExpandTabLength("\t")}},
      {{1, next}, {start + 1, 0}},
      {{1, next + 2}, {start + 1, 2}},
      {{99, 1}, {editor.LinesToRow(2), 1}, false},
      {{-1, -1}, {0, 0}, false},
  };
  for (const auto& [text, screen, within] : cases) {
    EXPECT_EQ(LineColToRowCol(editor, text), screen) << text.line << ' ' << text.byte;
    if (within) EXPECT_EQ(RowColToLineCol(editor, screen), text) << text.line << ' ' << text.byte;
  }
}

}  // namespace vexlor
