/*
 * Drives a chart panel with scripted mouse and key events and compares the sheet, written as text,
 * with what is expected. Check builds a new sheet and panel for each case, lets Do send the
 * events, and reads the sheet back through TestSheet, so a case is three strings: before, actions,
 * after. The last test works on the caption editor directly, because it needs to look at the sheet
 * while an edit is still open.
 */
#include "diagram/sheet_view.h"

#include <gtest/gtest.h>

#include "diagram/caption_editor.h"
#include "test_sheet.h"

namespace vexlor {
namespace {

// What a user does: "d20,30" presses the left button there, "m" moves the mouse, "u" lets go, "r" presses the right
// button, and a word in brackets is a key. "^", "+" and "!" stand for Ctrl, Shift and Alt.
void Do(TChartPanel& panel, const QString& actions) {
  // Position and pressed buttons outlive the call, so that a bare "u" lets go where the mouse was
  // last. A script that presses the left button must therefore also release it, or the next panel
  // starts with the button held.
  static QPoint at;
  static Qt::MouseButtons buttons;
  for (QString action : actions.split(u' ', Qt::SkipEmptyParts)) {
    Qt::KeyboardModifiers modifiers;
    // Prefixes add up: "^+[Down]" is Ctrl and Shift with the down key. They hold for this one
    // action, so a drag with Ctrl needs "^" on its moves as well.
    while (u"^+!"_s.contains(action[0])) {
      modifiers |= action[0] == u'^' ? Qt::ControlModifier : action[0] == u'+' ? Qt::ShiftModifier : Qt::AltModifier;
      action.remove(0, 1);
    }
    if (action[0] == u'[') {
      const QKeySequence key(action.mid(1, action.size() - 2));
      QKeyEvent press(QEvent::KeyPress, key[0].key(), modifiers);
      QApplication::sendEvent(&panel, &press);
      continue;
    }
    // An action without coordinates keeps the last position. The x starts after the letter, so
    // "m-60,-60" gives negative values too.
    if (action.size() > 1) at = {action.mid(1).section(u',', 0, 0).toInt(), action.section(u',', 1).toInt()};
    const Qt::MouseButton button = action[0] == u'm'   ? Qt::NoButton
                                   : action[0] == u'r' ? Qt::RightButton
                                                       : Qt::LeftButton;
    const bool up = action[0] == u'u';
    // The button state is changed before the event is built, since Qt reports the buttons as they
    // are after the event: a press includes its own button and a release no longer does.
    up ? buttons &= ~Qt::MouseButtons(Qt::LeftButton) : buttons |= button;
    QMouseEvent event(up                       ? QEvent::MouseButtonRelease
                      : button != Qt::NoButton ? QEvent::MouseButtonPress
                                               : QEvent::MouseMove,
                      at, panel.viewport()->mapToGlobal(at), button, buttons, modifiers);
    QApplication::sendEvent(panel.viewport(), &event);
    // Scripts have no release for the right button, so it must not stay pressed for the events
    // that follow.
    buttons &= ~Qt::MouseButtons(Qt::RightButton);
  }
}

struct Case {
  const char *sheet, *actions, *result;
};

// The mode is set before the events are sent, as it decides what a press on the sheet does.
void Check(std::initializer_list<Case> cases, EditMode mode = EditMode::Select) {
  for (const auto& [sheet, actions, result] : cases) {
    TestSheet test(sheet);
    TChartPanel panel(test.sheets);
    panel.resize(600, 400);
    panel.show();
    panel.SetMode(mode);
    Do(panel, QString::fromUtf8(actions));
    EXPECT_EQ(test.Text(), result) << sheet << " | " << actions;
  }
}

// Without Ctrl a box moves in steps of 8: a drag of 7 pixels leaves it at 16, one of 16 brings it
// to 32. With Ctrl the full distance counts, so from 21 to 38 the box goes from 16 to 33. A box of
// 81 by 25 at 16,16 has its last pixel at 96,40; dragging that corner by 16 gives 97 by 41. A bend
// point moves along when the boxes at both ends and the arrow are selected.
TEST(ChartPanel, MovesAndSizesBoxes) {
  Check({
      {"a 16,16 b 160,16", "d20,20 m36,20 u", "a* 32,16 b 160,16"},
      // On the grid, once the mouse has moved that far.
      {"a 16,16", "d20,20 m27,20 u", "a* 16,16"},
      {"a 16,16", "d20,20 ^m21,20 ^u", "a* 17,16"},
      // Ctrl pressed during a drag doesn't make the box jump.
      {"a 16,16", "d21,20 m37,20 ^m38,20 u", "a* 33,16"},
      {"a* 16,16 b* 160,16 a>b:100,100*", "d20,20 m20,36 u", "a* 16,32 b* 160,32 a>b:100,116*"},
      {"a* 16,16", "d96,40 m112,56 u", "a* 16,16 97x41"},
      {"a* 16,16", "d16,28 m32,28 u", "a* 32,16 65x25"},
      // The right button and Escape take it back.
      {"a* 16,16 b* 160,16 a>b:100,100*", "d20,20 m60,60 r60,60 u", "a* 16,16 b* 160,16 a>b:100,100*"},
      {"a* 16,16", "d96,40 m200,200 [Esc] u", "a* 16,16"},
      // Out of the sheet, it comes back.
      {"a 16,16", "d20,20 m-60,-60 u", "a* 0,0"},
  });
}

// A plain press replaces the selection, Shift toggles one box, and Alt also takes what the arrow
// leads to. The frame toggles against the selection at the time of the press, so shrinking it
// again restores what it had changed. With Ctrl a frame can start on a box, and touching is
// enough: from 20,20 to 170,20 it crosses both boxes without enclosing either. A right press on a
// box that is already selected keeps the whole selection.
TEST(ChartPanel, SelectsByMouse) {
  Check({
      {"a* 16,16 b 160,16", "d170,20 u", "a 16,16 b* 160,16"},
      {"a* 16,16 b 160,16", "+d170,20 u", "a* 16,16 b* 160,16"},
      {"a* 16,16 b* 160,16", "+d170,20 u", "a* 16,16 b 160,16"},
      {"a* 16,16 b 160,16", "d300,300 u", "a 16,16 b 160,16"},
      {"a 16,16 b 160,16 c 16,160 a>b", "!d20,20 u", "a* 16,16 b* 160,16 c 16,160 a>b*"},
      {"a 16,16 b 160,16 a>b", "d130,28 u", "a 16,16 b 160,16 a>b*"},
      // With a frame: what is inside changes.
      {"a* 16,16 b 160,16", "+d8,8 m300,100 u", "a 16,16 b* 160,16"},
      {"a* 16,16 b 160,16", "+d8,8 m300,100 m10,10 u", "a* 16,16 b 160,16"},
      {"a 16,16 b 160,16", "^d20,20 ^m170,20 u", "a* 16,16 b* 160,16"},
      {"a* 16,16 b 160,16", "+d8,8 m300,100 r300,100 u", "a* 16,16 b 160,16"},
      // The menu is for what it is opened on.
      {"a* 16,16 b 160,16", "r170,20", "a 16,16 b* 160,16"},
      {"a* 16,16 b* 160,16", "r170,20", "a* 16,16 b* 160,16"},
  });
}

// The arrow runs at y = 28 from the right side of a to x = 176, where b begins. Pressing it
// without moving adds no bend; a drag to 130,80 makes one at 128,80 on the grid, and a bend
// dropped back on the straight line disappears. Dragging the tip at 176,28 into another box
// changes the destination, unless an arrow between those two exists.
TEST(ChartPanel, BendsAndReattachesArrows) {
  Check({
      {"a 16,16 b 176,16 a>b*", "d130,28 u", "a 16,16 b 176,16 a>b*"},
      {"a 16,16 b 176,16 a>b*", "d130,28 m130,80 u", "a 16,16 b 176,16 a>b:128,80*"},
      {"a 16,16 b 176,16 a>b:128,80*", "d128,80 m136,28 u", "a 16,16 b 176,16 a>b*"},
      {"a 16,16 b 176,16 a>b*", "d130,28 m130,80 [Esc] u", "a 16,16 b 176,16 a>b*"},
      {"a 16,16 b 176,16 c 176,160 a>b*", "d176,28 m200,170 u", "a 16,16 b 176,16 c 176,160 a>c*"},
      // There is such an arrow already.
      {"a 16,16 b 176,16 c 176,160 a>c a>b*", "d176,28 m200,170 u", "a 16,16 b 176,16 c 176,160 a>c a>b*"},
  });
}

// A new box goes where the button is released, rounded down to the grid: 21,30 becomes 16,24. Two
// boxes can have one arrow in each direction, and letting go on the starting box or on empty
// ground makes none.
TEST(ChartPanel, MakesBoxesAndArrows) {
  Check(
      {
          {"", "d21,30 u", "Object1 16,24"},
          {"", "d21,30 m100,100 u", "Object1 96,96"},
          {"", "d21,30 [Esc] u", ""},
      },
      EditMode::PlaceObject);
  Check(
      {
          {"a 16,16 b 176,16", "d20,20 m180,20 u", "a 16,16 b 176,16 a>b"},
          {"a 16,16 b 176,16 a>b", "d20,20 m180,20 u", "a 16,16 b 176,16 a>b"},
          {"a 16,16 b 176,16 a>b", "d180,20 m20,20 u", "a 16,16 b 176,16 a>b b>a"},
          {"a 16,16 b 176,16", "d20,20 m30,20 u d20,20 m300,300 u", "a 16,16 b 176,16"},
      },
      EditMode::Connect);
}

// An arrow key leaves the selection alone if no box lies that way. Tab and Backtab follow the
// order of the boxes and wrap around; with nothing selected, Backtab starts at the last. Ctrl
// moves a box and Shift resizes it by one pixel; with both, or with Alt and Shift, the step is 8,
// so 16 becomes 24 and a height of 25 becomes 33.
TEST(ChartPanel, GoesFromBoxToBoxByKeyboard) {
  Check({
      {"a* 16,16 b 160,16 c 16,160", "[Right]", "a 16,16 b* 160,16 c 16,160"},
      {"a* 16,16 c 16,160", "[Right]", "a* 16,16 c 16,160"},
      {"a* 16,16 c 16,160", "[Down]", "a 16,16 c* 16,160"},
      {"a* 16,16 b 160,16 c 16,160", "[Tab] [Tab]", "a 16,16 b 160,16 c* 16,160"},
      {"a* 16,16 b 160,16 c 16,160", "[Backtab]", "a 16,16 b 160,16 c* 16,160"},
      {"a 16,16 b 160,16", "[Backtab]", "a 16,16 b* 160,16"},
      // The hidden one is left out; what comes next is shown then.
      {"a 16,16 b 160,16 c* 16,160 b-a", "[Tab]", "a 16,16 b* 160,16 c 16,160 b-a"},
      {"a* 16,16", "^[Right] ^+[Down]", "a* 17,24"},
      {"a* 16,16", "+[Right] !+[Down]", "a* 16,16 82x33"},
  });
}

TEST(CaptionEditor, ChangesTheBoxAtOnceAndCanTakeItBack) {
  TestSheet test("a 16,16 b 160,16");
  TChartPanel panel(test.sheets);
  panel.resize(600, 400);
  panel.show();
  CaptionEditor& editor = panel.Caption();
  editor.BeginCaptionEdit(test.Box(u"a"_s));
  editor.setPlainText(u"日本語\n😀"_s);
  // The caption is in the box before the edit has ended, with the line break stored as "\r\n".
  EXPECT_EQ(test.Box(u"a"_s)->GetCaption(), FromUnicode(u"日本語\r\n😀"));
  // Its menu belongs to the text, not to the sheet behind it.
  QMouseEvent press(QEvent::MouseButtonPress, QPointF(5, 5), editor.mapToGlobal(QPointF(5, 5)), Qt::RightButton,
                    Qt::RightButton, Qt::NoModifier);
  QApplication::sendEvent(editor.viewport(), &press);
  EXPECT_TRUE(editor.IsOpen());
  editor.CancelCaptionEdit();
  EXPECT_EQ(test.Box(u"a"_s)->GetCaption(), "a");
  // The box may go meanwhile.
  editor.BeginCaptionEdit(test.Box(u"b"_s));
  // The editor is still open on this box. Ending the edit afterwards must neither write to the
  // removed box nor bring it back.
  test.sheet.Objects().Remove(test.Box(u"b"_s));
  editor.setPlainText(u"x"_s);
  editor.EndCaptionEdit();
  EXPECT_FALSE(editor.IsOpen());
  EXPECT_EQ(test.Text(), "a 16,16");
}

}  // namespace
}  // namespace vexlor
