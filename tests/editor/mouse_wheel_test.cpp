/*
 * Sends made-up wheel events to HandleMouseWheel and checks how far a control scrolls. Turn builds
 * one event for each call, and the editor test takes a single editor through a chain of turns.
 * Each expected row therefore rests on the turns before it, so a step added or moved shifts the
 * ones that follow.
 */
#include "editor/mouse_wheel.h"

#include <gtest/gtest.h>

#include <QListWidget>

#include "editor/editor.h"
#include "editor/editor_lines.h"

namespace vexlor {
namespace {

bool Turn(QAbstractScrollArea& control, int delta, Qt::KeyboardModifiers shift = {}, int lines = 3,
          QPoint place = {20, 20}) {
  // With Alt the display reports the other direction.
  const QPoint angle = shift & Qt::AltModifier ? QPoint(delta, 0) : QPoint(0, delta);
  const QWheelEvent event(place, control.viewport()->mapToGlobal(place), {}, angle, Qt::NoButton, shift,
                          Qt::NoScrollPhase, false);
  return HandleMouseWheel(control, event, false, lines);
}

TEST(MouseWheel, ScrollsAnEditor) {
  TEditor editor;
  editor.SetScrollBars(ssBoth);
  editor.resize(300, 200);
  editor.show();
  std::string text;
  for (int i = 0; i < 500; ++i) text += "row\r\n";
  editor.Lines().SetTextStr(text);

  // Two notches of 120 at three lines each take the top row from 0 to 6. With Alt a notch moves
  // one row, whatever the line count says.
  EXPECT_TRUE(Turn(editor, -240));
  EXPECT_EQ(editor.TopRow(), 6);
  EXPECT_TRUE(Turn(editor, 120, Qt::AltModifier));
  EXPECT_EQ(editor.TopRow(), 5);
  // Two halves make a notch, and half a notch the other way makes nothing.
  Turn(editor, -60);
  EXPECT_EQ(editor.TopRow(), 5);
  Turn(editor, -60);
  EXPECT_EQ(editor.TopRow(), 8);
  Turn(editor, -60);
  Turn(editor, 60);
  EXPECT_EQ(editor.TopRow(), 8);
  // The place x = 900 is outside an editor 300 wide, so the turn is refused and scrolls nothing.
  EXPECT_FALSE(Turn(editor, -120, {}, 3, {900, 20}));
  EXPECT_EQ(editor.TopRow(), 8);

  Turn(editor, -120, Qt::ShiftModifier);
  EXPECT_EQ(editor.TopRow(), 8 + editor.RowCount());
  // A line count of -1 means a page for each notch, so this takes back the Shift turn.
  Turn(editor, 120, {}, -1);
  EXPECT_EQ(editor.TopRow(), 8);
  Turn(editor, -120, Qt::ControlModifier);
  EXPECT_EQ(editor.TopRow(), 8);
  EXPECT_EQ(editor.TopCol(), 0);  // nothing stands there
  // Ctrl pages sideways, and a line three pages wide gives it somewhere to go.
  editor.Lines().SetTextStr(std::string(editor.ColCount() * 3, 'a'));
  Turn(editor, -120, Qt::ControlModifier);
  EXPECT_EQ(editor.TopCol(), editor.ColCount());
}

TEST(MouseWheel, ScrollsAListByItems) {
  QListWidget list;
  for (int i = 0; i < 100; ++i) list.addItem(QString::number(i));
  list.resize(200, 100);
  list.show();
  // One notch at two lines: the bar of this list counts items, not pixels.
  Turn(list, -120, {}, 2);
  EXPECT_EQ(list.verticalScrollBar()->value(), 2);
}

}  // namespace
}  // namespace vexlor
