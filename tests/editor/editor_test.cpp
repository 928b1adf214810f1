/*
 * Drives a TEditor by calls, keys, mouse events and input method events, and checks its text,
 * caret, selection and picture. Each test gets a fresh editor from the fixture, whose helpers turn
 * rows and columns into points and send events to the viewport. Several tests attach a second
 * editor to the same text with ExchangeList, since an edit in one must keep caret, selection and
 * picture of the other right. Text is held in bytes in which some characters take two, and a line
 * break counts as two in offsets. The painting tests compare what is on the screen after partial
 * repaints with a complete one.
 */
#include "editor/editor.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QPainter>
#include <QScreen>
#include <QVBoxLayout>
#include <random>

#include "editor/edit_messages.h"
#include "editor/editor_fountain.h"
#include "editor/editor_lines.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "editor/view_info.h"
#include "platform/input.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// An editor with a window of 20 rows or so.
class EditorTest : public testing::Test {
 protected:
  // A margin of 20 pixels leaves room to the left of column 0, where some tests click 10 pixels
  // beside the text to select whole lines.
  EditorTest() {
    editor.Margin().Left = 20;
    editor.resize(400, 300);
  }
  void SetText(const char* text) { editor.Lines().SetTextStr(text); }
  std::string GetText() { return editor.Lines().GetTextStr(); }
  // Goes straight to KeyDown, without a Qt event, so the editor needs neither the focus nor a
  // visible window.
  void Key(std::uint16_t key, Qt::KeyboardModifiers shift = {}) { editor.KeyDown(key, shift); }

  // The left edge of a cell, three pixels below its top, in the viewport's coordinates. It depends
  // on the present TopRow and TopCol, so a point is wrong once the editor has scrolled.
  QPoint Cell(int row, int column) const {
    return {editor.LeftMargin() + (column - editor.TopCol()) * editor.ColWidth(),
            editor.TopMargin() + (row - editor.TopRow()) * editor.GetRowHeight() + 3};
  }
  // Fills in the buttons as Qt does: a move names no button but has the left one held, a release
  // names it and has none held.
  void Mouse(QEvent::Type type, QPoint point, Qt::KeyboardModifiers shift = {}) {
    const bool move = type == QEvent::MouseMove, up = type == QEvent::MouseButtonRelease;
    QMouseEvent event(type, point, editor.viewport()->mapToGlobal(point), move ? Qt::NoButton : Qt::LeftButton,
                      up ? Qt::NoButton : Qt::LeftButton, shift);
    QApplication::sendEvent(editor.viewport(), &event);
  }
  // The stop halfway makes the drag more than one jump. With the same point twice it is a click in
  // which the mouse doesn't travel.
  void Drag(QPoint from, QPoint to, Qt::KeyboardModifiers shift = {}) {
    Mouse(QEvent::MouseButtonPress, from, shift);
    Mouse(QEvent::MouseMove, (from + to) / 2, shift);
    Mouse(QEvent::MouseMove, to, shift);
    Mouse(QEvent::MouseButtonRelease, to, shift);
  }

  TEditor editor;
};

TEST_F(EditorTest, EmptyText) {
  // Offsets and lengths beyond the end are cut to what there is, here nothing, and deleting it
  // must do no harm.
  editor.SetSelStart(5);
  editor.SetSelLength(3);
  editor.SelectAll();
  Key(VK_DELETE);
  EXPECT_EQ(editor.GetSelStart(), 0);
  EXPECT_EQ(editor.Row(), 0);
  editor.PutStringToLine("a");
  EXPECT_EQ(GetText(), "a");
}

TEST_F(EditorTest, CaretStaysOffImpossibleColumns) {
  SetText("\x93\xFA\x96{\tx\r\n");  // two double-byte characters, a tab from column 4 to 8
  // A column inside a character is left in the direction of the move: from 0 to 1 the caret goes
  // on to 2, from 2 to 1 back to 0. The tab does the same, 5 leading to 8 and then 6 to 4.
  editor.SetCol(1);
  EXPECT_EQ(editor.Col(), 2);
  editor.SetCol(1);
  EXPECT_EQ(editor.Col(), 0);
  editor.SetCol(5);
  EXPECT_EQ(editor.Col(), 8);
  editor.SetRowCol({0, 6});
  EXPECT_EQ(editor.Col(), 4);
  // The caret may stand behind the end of a line, but not beyond kMaxColumns. Rows end with the
  // text, whose final line break leaves an empty row 1.
  editor.SetCol(50000);
  EXPECT_EQ(editor.Col(), kMaxColumns);
  editor.SetRow(100);
  EXPECT_EQ(editor.Row(), 1);
  // Wider tabs put a character under it.
  SetText("\ta\x93\xFA\x96{\x93\xFA\x96{\t\tx");
  editor.Caret().TabSpaceCount = 2;
  // With tabs of 2, column 12 is the border between the last two tabs. With tabs of 8 the second
  // double-byte character covers 11 and 12, so the caret has to go to 11 before "-" is put in.
  editor.SetCol(12);
  editor.Caret().TabSpaceCount = 8;
  editor.PutStringToLine("-");
  EXPECT_EQ(GetText(), "\ta\x93\xFA-\x96{\x93\xFA\x96{\t\tx");
}

// Whoever answers keys hears of a whole character, not of a "\\" that is the end of one.
TEST_F(EditorTest, KeysAreCharacters) {
  SetText("");
  std::string heard;
  // The handler gets the first byte of a character by reference. What it leaves there is typed,
  // and 0 drops the whole character, second byte included. So the "\\" in the first string isn't
  // heard, and the one typed alone becomes "/".
  editor.OnKeyPress = [&](TEditor&, char& key) {
    heard += key;
    if (key == '\\') key = '/';
    if (key == '\x83') key = 0;
  };
  for (const char* typed : {"\x95\\", "\\", "\x83\\", "a"}) editor.KeyPress(std::string_view(typed));
  EXPECT_EQ(heard, "\x95\\\x83" "a");
  EXPECT_EQ(GetText(), "\x95\\/a");
}

// Columns end somewhere, but a text that goes on keeps its order when it is typed, deleted and searched there.
TEST_F(EditorTest, TypingBehindTheLastColumn) {
  const std::string row(kMaxColumns + 1500, 'a');
  SetText((row + "\r\nnext").c_str());
  // No column tells of this place, so typing has to go by the offset. "x", then "yz", then a
  // backspace leave "xy", in that order and in one spot.
  editor.SetSelStart(kMaxColumns + 1200);
  editor.PutStringToLine("x");
  editor.PutStringToLine("yz");
  editor.KeyPress('\b');
  EXPECT_EQ(GetText(), row.substr(0, kMaxColumns + 1200) + "xy" + row.substr(kMaxColumns + 1200) + "\r\nnext");
  editor.SetSelStart(kMaxColumns + 1200);
  editor.SetSelLength(2);
  EXPECT_EQ(editor.GetSelText(), "xy");
  editor.SetSelText("");
  EXPECT_EQ(GetText(), row + "\r\nnext");
  // End can't show a caret behind the last column, but "!" still has to land at the end of the
  // line and not at the last column.
  Key(VK_HOME);
  Key(VK_END);
  editor.PutStringToLine("!");
  EXPECT_EQ(GetText(), row + "!\r\nnext");
}

TEST_F(EditorTest, SelectionAsOffsets) {
  SetText("ab\r\ncd\r\nef");
  editor.SetSelStart(1);
  editor.SetSelLength(5);
  // The line break counts as two characters: 1 + 2 + 2 = 5.
  EXPECT_EQ(editor.GetSelText(), "b\r\ncd");
  EXPECT_EQ(editor.GetSelStart(), 1);
  EXPECT_EQ(editor.GetSelLength(), 5);
  editor.SetWordWrap(true);
  SetText("12345678901234567890123");
  editor.GetWrapOption().WrapByte = 20;
  editor.SelectAll();
  EXPECT_EQ(editor.GetListCount(), 2);
  // The rows hold 20 and 3 characters. The break between them comes from wrapping alone, so it
  // adds nothing to the length or the text.
  EXPECT_EQ(editor.GetSelLength(), 23);
  EXPECT_EQ(editor.GetSelText(), "12345678901234567890123");
}

TEST_F(EditorTest, WrappingLeavesTheCaretAtItsCharacter) {
  SetText(("ab\r\n" + std::string(50, 'x') + "\r\nend").c_str());
  editor.GetWrapOption().WrapByte = 20;
  editor.SetRowCol({1, 33});
  for (const bool wrap : {true, false}) {
    editor.SetWordWrap(wrap);
    // Column 33 is the 13th of the second piece of 20, which is row 2. Switching back restores row
    // and column.
    EXPECT_EQ(editor.RowCol(), wrap ? (RowPosition{2, 13}) : (RowPosition{1, 33}));
  }
}

// Whoever switches the wrapping and takes up his view again is where he was, at a line's end, too.
TEST_F(EditorTest, AViewOutlivesWrapping) {
  SetText((std::string(40, 'x') + "\r\n\r\n" + FromUnicode(u"日本語の折り返し、テスト。長い行です") + "\r\n" +
           std::string(19, 'y') + "\r\n" + std::string(20, 'z') + "\r\n")
              .c_str());
  editor.GetWrapOption().WrapByte = 20;
  for (const bool free : {false, true}) {
    editor.Caret().FreeCaret = free;
    for (int offset = 0; offset <= editor.GetTextLen(); ++offset) {
      editor.SetSelStart(offset);
      // Read back after the offset is set, so the comparison holds whatever place the caret
      // settles on for an offset inside a character or a line break.
      const LinePosition before = editor.LineCol();
      for (const bool wrap : {true, false}) {
        // The view is taken before the switch and restored after it. Line and offset have to be
        // right both without its help and with it.
        const EditorView view(editor);
        editor.SetWordWrap(wrap);
        EXPECT_EQ(editor.LineCol(), before) << offset << free << wrap;
        view.Restore(editor);
        EXPECT_EQ(editor.LineCol(), before) << offset << free << wrap;
      }
    }
  }
}

// Columns don't tell of all that is selected: they end before a very long line does, and a click on a line's number
// leaves the caret at the beginning of a row.
TEST_F(EditorTest, AViewBringsBackAllThatIsSelected) {
  SetText(("a\r\n" + std::string(kMaxColumns + 1500, 'b') + "\r\nc").c_str());
  editor.GetWrapOption().WrapByte = 100;
  for (const bool wrap : {false, true}) {
    editor.SetWordWrap(wrap);
    // The selections differ in length but end at the same offset, which lies behind the last
    // column.
    for (const int length : {0, 10, kMaxColumns + 1000}) {
      for (const bool clicked : {false, true}) {
        editor.SetSelStart(kMaxColumns + 1200 - length);
        editor.SetSelLength(length);
        // Moves the caret alone, so that it stands apart from the end of what is selected. The
        // view has to bring back both.
        if (clicked) editor.SetRowCol({wrap ? 2 : 1, 0});
        const LinePosition caret = editor.LineCol();
        const std::string selected = editor.GetSelText();
        EditorView(editor).Restore(editor);
        EXPECT_EQ(editor.LineCol(), caret) << length << wrap << clicked;
        EXPECT_EQ(editor.GetSelText(), selected) << length << wrap << clicked;
      }
    }
  }
}

// End goes behind the last character that is seen in a wrapped row. In the text that is where the next row begins, and
// whatever is done there gives the same as at that row's beginning.
TEST_F(EditorTest, TheEndOfAWrappedRowIsTheBeginningOfTheNext) {
  const Qt::KeyboardModifiers shift = Qt::ShiftModifier, control = Qt::ControlModifier;
  // Each step runs twice, from the end of row 2 and from the beginning of row 3, and both runs
  // must give the same text, caret offset and selection.
  const std::pair<const char*, std::function<void()>> steps[] = {
      {"type", [&] { editor.KeyPress('x'); }},
      {"input method", [&] { editor.PutImeText(FromUnicode(u"漢字")); }},
      {"delete", [&] { Key(VK_DELETE); }},
      {"backspace", [&] { editor.KeyPress('\b'); }},
      {"return", [&] { editor.KeyPress('\r'); }},
      {"tab", [&] { editor.KeyPress('\t'); }},
      {"left", [&] { Key(VK_LEFT); }},
      {"right", [&] { Key(VK_RIGHT); }},
      {"word left", [&] { Key(VK_LEFT, control); }},
      {"word right", [&] { Key(VK_RIGHT, control); }},
      {"select left", [&] { Key(VK_LEFT, shift); }},
      {"select right", [&] { Key(VK_RIGHT, shift); }},
      {"select nothing", [&] { Key(VK_RIGHT, shift), Key(VK_LEFT, shift), Key(VK_DELETE); }},
      {"search", [&] { editor.Search(FromUnicode(u"続"), sfrDown); }},
      {"search back", [&] { editor.Search(FromUnicode(u"で"), 0); }},
      {"undo", [&] { editor.KeyPress('x'), editor.Undo(), editor.KeyPress('y'); }},
      {"unwrap", [&] { editor.SetWordWrap(false), editor.SetWordWrap(true); }},
      {"overwrite",
       [&] {
         editor.SetOverWrite(true);
         // At the end of the row there is nothing left to overwrite, so the keys have to replace
         // the characters of the next one.
         for (const char key : {'x', '\t', 'y'}) editor.KeyPress(key);
         editor.SetOverWrite(false);
       }},
      {"replace rows by a line break",
       [&] {
         editor.InitSelection();
         editor.SetRowCol({1, 0});
         editor.SetSelection();
         editor.KeyPress('\r');
       }},
      {"type after another view",
       [&] {
         TEditor second;
         // The second editor shows the same text and types in it, while the first one's caret
         // stays at the end of its row.
         second.ExchangeList(editor);
         second.SetRowCol({2, 0});
         second.PutStringToLine("1");
         editor.KeyPress('x');
       }},
  };
  editor.GetWrapOption().WrapByte = 22;
  editor.SetWordWrap(true);
  editor.Caret().SoftTab = editor.Caret().PrevSpaceIndent = true;
  const std::string text =
      FromUnicode(u"    字下げ\r\n段落の一行目はここまで段落の二行目はここまで続きの words も三行目。\r\n次");
  for (const auto& [name, step] : steps) {
    std::string results[2];
    for (const bool end : {false, true}) {
      SetText(text.c_str());
      editor.SetRowCol({end ? 2 : 3, 0});
      // Row 2 holds eleven double-byte characters and so ends at column 22, the full width.
      // Pressing End once more must leave the caret there.
      if (end) Key(VK_END), Key(VK_END);
      EXPECT_EQ(editor.RowCol(), end ? (RowPosition{2, 22}) : (RowPosition{3, 0}));
      step();
      // Offset and selected text go into the result too, since two runs can agree in the text and
      // still leave the caret in different places.
      results[end] = GetText() + std::to_string(editor.GetSelStart()) + "|" + editor.GetSelText();
    }
    EXPECT_EQ(ToUtf8(results[true]), ToUtf8(results[false])) << name;
  }

  // The arrows stop there once.
  SetText(text.c_str());
  editor.SetRowCol({2, 20});
  Key(VK_RIGHT);
  // The last character of row 2 covers columns 20 and 21. From 20 the arrow goes to the next row's
  // beginning and not to column 22 first, which is the same place in the text; the way back skips
  // it as well.
  EXPECT_EQ(editor.RowCol(), (RowPosition{3, 0}));
  Key(VK_LEFT);
  EXPECT_EQ(editor.RowCol(), (RowPosition{2, 20}));
}

TEST_F(EditorTest, ShowsTheTextWhoseEndWasDeleted) {
  for (const int first : {5, 50, 70}) {
    std::string text;
    for (int i = 0; i < 100; ++i) text += "line\r\n";
    SetText(text.c_str());
    editor.SetTopRow(70);
    // Each line takes six characters, so first * 6 is where row first begins. All behind it is
    // deleted, and that row stays as the empty last one.
    editor.SetSelStart(first * 6);
    editor.SetSelLength(editor.GetTextLen() - first * 6);
    editor.DeleteSelection();
    // The last row should stand at the bottom of the window. With a RowCount of 20, 50 gives 31
    // and 70 gives 51, while 5 gives 0, because the text then fits.
    EXPECT_EQ(editor.TopRow(), std::max(0, first - editor.RowCount() + 1)) << first;
  }
}

// Edits and moves repaint only what they change. That must give the same picture as painting everything.
TEST_F(EditorTest, RepaintsAllThatChanges) {
  TEditor second;
  QWidget window;
  QVBoxLayout layout(&window);
  for (TEditor* each : {&editor, &second}) {
    each->Leftbar().Visible = each->Leftbar().ShowNumber = true;
    each->Imagebar().Visible = true;
    each->Marks().Underline->Visible = each->Marks().EofMark->Visible = each->Marks().RetMark->Visible = true;
    layout.addWidget(each);
  }
  TFountainBracketItem* comment = editor.View().Brackets->Add();
  comment->LeftBracket = "/*";
  comment->RightBracket = "*/";
  comment->ItemColor->Color = clRed;
  // The layout makes the editors children of the window, and a widget deletes its children. These
  // two aren't on the heap, so they have to be taken out before the window goes. The guard is
  // declared after the window and therefore runs first, also when an assertion leaves the test
  // early.
  const auto takeOut = qScopeGuard([&] {
    for (TEditor* each : {&editor, &second}) each->setParent(nullptr);
  });
  second.ExchangeList(editor);
  window.resize(420, 517);
  window.show();
  std::string text;
  for (int i = 0; i < 60; ++i)
    text += std::to_string(i) + FromUnicode(u"\t行 /* 文字 */ \"abc\"") + std::string(i % 9 * 9, 'x') + "\r\n";
  SetText(text.c_str());
  editor.GetWrapOption().WrapByte = 40;
  // Two colours in one tile make it visible when a part of the background was scrolled along or
  // left at the wrong height.
  QPixmap tile(50, 50);
  tile.fill(Qt::yellow);
  QPainter(&tile).fillRect(0, 0, 50, 25, Qt::cyan);

  const std::pair<const char*, std::function<void(TEditor&)>> steps[] = {
      {"type", [](TEditor& e) { e.KeyPress('a'); }},
      {"comment", [](TEditor& e) { e.SetSelText("/*"); }},
      {"return", [](TEditor& e) { e.KeyPress('\r'); }},
      {"backspace", [](TEditor& e) { e.KeyPress('\b'); }},
      {"delete", [](TEditor& e) { e.KeyDown(VK_DELETE, {}); }},
      {"down", [](TEditor& e) { e.KeyDown(VK_DOWN, {}); }},
      {"up", [](TEditor& e) { e.KeyDown(VK_UP, {}); }},
      {"select down", [](TEditor& e) { e.KeyDown(VK_DOWN, Qt::ShiftModifier); }},
      {"select up", [](TEditor& e) { e.KeyDown(VK_UP, Qt::ShiftModifier); }},
      {"select end", [](TEditor& e) { e.KeyDown(VK_END, Qt::ShiftModifier); }},
      {"page down", [](TEditor& e) { e.KeyDown(VK_NEXT, {}); }},
      {"page up", [](TEditor& e) { e.KeyDown(VK_PRIOR, Qt::ShiftModifier); }},
      {"far", [](TEditor& e) { e.KeyDown(VK_END, {}); }},
      {"scroll", [](TEditor& e) { e.SetTopRow(e.TopRow() + 3); }},
      {"scroll back", [](TEditor& e) { e.SetTopRow(e.TopRow() - 2); }},
      {"undo", [](TEditor& e) { e.Undo(); }},
      {"redo", [](TEditor& e) { e.Redo(); }},
      {"mark", [](TEditor& e) { e.PutRowMark(e.Row(), rm3); }},
      {"box", [](TEditor& e) { e.SetSelectionMode(e.SelectionMode() == smBox ? smLine : smBox); }},
      {"wrap", [](TEditor& e) { e.SetWordWrap(!e.GetWordWrap()); }},
      {"lines", [](TEditor& e) { e.SetSelText("1\r\n2\r\n3\r\n"); }},
      {"delete all",
       [](TEditor& e) {
         e.SelectAll();
         e.DeleteSelection();
       }},
      {"open", [&](TEditor& e) { e.Lines().SetTextStr(text); }},
      {"size", [&](TEditor&) { window.resize(420, 480 + window.height() * 7 % 40); }},
      {"picture behind",
       [&](TEditor& e) {
         // Switches the picture on and off in turn. The handler refers to tile, which outlives the
         // loop.
         e.OnTiling = e.OnTiling ? nullptr : std::function([&](TEditor&) { return tile; });
         e.viewport()->update();
       }},
      {"jump",
       [](TEditor& e) {
         e.SetRowCol({e.Row() * 7 % 50, 3});
       }},
  };
  // Reads the pixels from the screen. Rendering the widgets would paint everything anew and hide
  // what a partial repaint had left out.
  const auto picture = [&] {
    for (TEditor* each : {&editor, &second}) each->CaretBlinkUpdate();
    QCoreApplication::processEvents();
    return window.screen()->grabWindow(window.winId()).toImage();
  };
  static unsigned number = 0;  // so that repeating tries other steps
  // The seed counts the runs within one process, so the first run has the same steps each time and
  // a failure can be repeated.
  std::mt19937 random(++number);
  std::string before;
  for (int i = 0; i < 600; ++i) {
    // About one step in eight is made in the second editor, so that the first has to repaint for
    // changes that aren't its own.
    TEditor& used = random() % 8 ? editor : second;
    used.setFocus();
    const auto& [name, step] = steps[random() % std::size(steps)];
    step(used);
    before += std::string(name) + ", ";
    // Skips a third of the comparisons, so that several changes add up before they are painted.
    if (random() % 3 == 0) continue;
    const QImage changed = picture();
    // Marks everything for repainting; the picture after it is the measure for the partial one.
    // The message names the last steps, up to 200 characters of them.
    window.update();
    for (TEditor* each : {&editor, &second}) each->viewport()->update();
    const QImage whole = picture();
    ASSERT_TRUE(changed == whole) << i << ": " << before.substr(before.size() < 200 ? 0 : before.size() - 200);
  }
}

// Colours are only prepared some screens ahead.
TEST_F(EditorTest, RepaintsAViewFarBelowAnOpenedComment) {
  TFountainBracketItem* comment = editor.View().Brackets->Add();
  comment->LeftBracket = "/*";
  comment->RightBracket = "*/";
  comment->ItemColor->Color = clRed;
  // Puts an "a" into row 1900, which is the second one shown with the top row at 1899. It is the
  // one letter in view that can change its colour.
  SetText(std::string(2000, '\n').replace(1900, 1, "a\n").c_str());
  TEditor below;
  below.ExchangeList(editor);
  below.resize(400, 300);
  below.show();
  below.SetTopRow(1899);
  const auto picture = [&] {
    QCoreApplication::processEvents();
    return below.screen()->grabWindow(below.winId()).toImage();
  };
  const QImage before = picture();
  // The comment opened in row 0 has no end, so it reaches down to the other view, in which no text
  // has changed.
  editor.SetSelText("/*");
  const QImage changed = picture();
  EXPECT_TRUE(changed == below.grab().toImage().convertToFormat(changed.format()));
  // Without this the test would pass if the colour had changed in neither picture.
  EXPECT_FALSE(changed == before);
}

TEST_F(EditorTest, WrappingForgetsNoEdit) {
  SetText("ab\r\nlost\r\n");
  editor.SetRowCol({1, 0});
  editor.DeleteRow(1);
  editor.SetRowCol({0, 2});
  // Fifty characters behind "ab" take several rows once wrapping is on, so the row numbers differ
  // from those at the time of the edits. Both undos still have to find their places.
  editor.SetSelText(std::string(50, 'x'));
  editor.GetWrapOption().WrapByte = 20;
  editor.SetWordWrap(true);
  editor.Undo();
  EXPECT_EQ(editor.RowCol(), (RowPosition{0, 2}));
  editor.Undo();
  EXPECT_EQ(editor.Lines().GetTextStr(), "ab\r\nlost\r\n");
  EXPECT_FALSE(editor.Modified());
}

TEST_F(EditorTest, SearchHitIsNoSelection) {
  SetText("one two");
  editor.SetHitStyle(hsDraw);
  editor.SetSelStart(4);
  editor.SetHitSelLength(3);
  EXPECT_TRUE(editor.GetHitSelected());
  // A drawn hit is kept apart from the selection, whose length stays 0 until HitToSelected turns
  // one into the other.
  EXPECT_EQ(editor.GetSelLength(), 0);
  editor.HitToSelected();
  EXPECT_EQ(editor.GetSelText(), "two");
  editor.SetHitStyle(hsCaret);
  editor.SetSelStart(0);
  editor.SetHitSelLength(3);
  // With hsCaret the caret waits in front of the hit and goes behind it in HitToSelected, from 0
  // to 3.
  EXPECT_EQ(editor.Col(), 0);
  editor.HitToSelected();
  EXPECT_EQ(editor.Col(), 3);
  editor.SetHitStyle(hsDraw);
  editor.SetHitSelLength(3);
  // The hit reaches from 3 to 6. Shift and an arrow go on from its end, so two steps to the left
  // select 4 to 6, "tw".
  editor.KeyDown(VK_LEFT, Qt::ShiftModifier);
  editor.KeyDown(VK_LEFT, Qt::ShiftModifier);
  EXPECT_EQ(editor.GetSelText(), "tw");
}

TEST_F(EditorTest, SearchesOverRowsAndPieces) {
  std::string text = "ab ab\r\n";
  for (int i = 0; i < 3000; ++i) text += "row\r\n";
  SetText((text + "a\r\nb end").c_str());
  // Gives the offset of the hit, or -1. Each search goes on from the hit before, so the calls
  // below depend on their order.
  auto found = [&](TSearchOptions options) { return editor.Search("ab", options) ? editor.GetSelStart() : -1; };
  EXPECT_EQ(found(sfrDown), 0);
  EXPECT_EQ(found(sfrDown), 3);
  EXPECT_EQ(found(sfrDown), -1);
  // The last "a" and "b" are parted by a line break, which counts as a match just with
  // sfrIncludeCRLF. The failed search before must have left the caret where this one can go on.
  EXPECT_EQ(found(sfrDown | sfrIncludeCRLF), static_cast<int>(text.size()));
  EXPECT_EQ(found(0), 3);
  EXPECT_EQ(found(0), 0);
  // A hit that is shown as a caret counts as one too.
  editor.SetHitStyle(hsCaret);
  editor.SetSelStart(0);
  EXPECT_EQ(found(sfrDown), 0);
  EXPECT_EQ(found(sfrDown), 3);
}

TEST_F(EditorTest, MouseSelectsAndMoves) {
  SetText("abc\r\ndef\r\nghi");
  Drag(Cell(0, 1), Cell(1, 2));
  EXPECT_EQ(editor.GetSelText(), "bc\r\nde");
  // Dropped behind the end of a row it stands on blanks; the move is one step of undo.
  Drag(Cell(0, 2), Cell(2, 5));
  // "ghi" ends at column 3 and the drop is at 5, so two blanks fill the gap. One undo takes back
  // both the removal and the insertion.
  EXPECT_EQ(GetText(), "af\r\nghi  bc\r\nde");
  EXPECT_FALSE(editor.GetSelected());
  editor.Undo();
  EXPECT_EQ(GetText(), "abc\r\ndef\r\nghi");

  Drag(Cell(2, 0), Cell(2, 2));
  // With Control held the dragged "gh" is copied, so it stays in row 2 as well.
  Drag(Cell(2, 1), Cell(0, 0), Qt::ControlModifier);
  EXPECT_EQ(GetText(), "ghabc\r\ndef\r\nghi");
  // Dropped on itself it only loses the selection.
  Drag(Cell(1, 0), Cell(1, 3));
  Drag(Cell(1, 1), Cell(1, 2));
  EXPECT_EQ(GetText(), "ghabc\r\ndef\r\nghi");
  EXPECT_FALSE(editor.GetSelected());

  // Dropped outside it stays selected, and the caret is back at its end.
  Drag(Cell(1, 0), Cell(2, 2));
  Drag(Cell(1, 1), {Cell(0, 1).x(), editor.viewport()->height() + 20});
  EXPECT_EQ(GetText(), "ghabc\r\ndef\r\nghi");
  EXPECT_EQ(editor.GetSelText(), "def\r\ngh");
  // The selection ended at column 2 of row 2 before the drag. Shift and the arrow extend it to
  // "ghi", which shows that both its end and its anchor were kept.
  Key(VK_RIGHT, Qt::ShiftModifier);
  EXPECT_EQ(editor.GetSelText(), "def\r\nghi");
}

TEST_F(EditorTest, TabsInAMakefile) {
  const auto kind = MakeFountain<TEditorFountain>();
  kind->FileExtList.Add(".makefile");
  editor.SetFountain(kind.get());
  // One of the two settings is on in each round. Either would put blanks for the key, but a line
  // of a makefile gets a real tab.
  for (const bool decided : {false, true}) {
    editor.Caret().TabAsAbove = !decided;
    editor.Caret().SoftTab = decided;
    SetText("A = b \\\r\n    c\r\nall:\r\n");
    editor.SetRowCol({3, 0});
    QKeyEvent tab(QEvent::KeyPress, Qt::Key_Tab, {});
    QApplication::sendEvent(&editor, &tab);
    EXPECT_EQ(GetText(), "A = b \\\r\n    c\r\nall:\r\n\t");
  }
}

TEST_F(EditorTest, TheMenuActsWhereItIsOpened) {
  SetText("abc\r\ndef");
  const auto press = [this](QPoint place) {
    QMouseEvent event(QEvent::MouseButtonPress, place, editor.mapToGlobal(place), Qt::RightButton, Qt::RightButton, {});
    QApplication::sendEvent(editor.viewport(), &event);
  };
  // A press within the selection keeps it, and so does one behind the end of a selected row.
  // Elsewhere the selection goes and the caret moves to the place.
  for (auto [place, selected] :
       {std::pair(Cell(0, 1), "abc"), std::pair(Cell(0, 9), "abc"), std::pair(Cell(1, 2), "")}) {
    editor.CleanSelection();
    Drag(Cell(0, 0), Cell(0, 9));
    press(place);
    EXPECT_EQ(editor.GetSelText(), selected);
  }
  EXPECT_EQ(editor.RowCol(), (RowPosition{1, 2}));
  editor.SelectAll();
  // Row 5 is below the text, and all that is selected stays so.
  press(Cell(5, 0));
  EXPECT_EQ(editor.GetSelText(), GetText());
}

TEST_F(EditorTest, GoesThroughTheWordsOfOneToken) {
  editor.View().Quotation = "'";
  SetText("a 'one \x93\xfa\x96\x7b\x82\xc5, two' '- three' 1.5e3\r\n");
  std::vector<int> columns;
  for (int i = 0; i < 8; ++i) {
    Key(VK_RIGHT, Qt::ControlModifier);
    columns.push_back(editor.Col());
  }
  // The quoted strings are crossed word by word: 2 is the first quote, 7 and 11 are stops within
  // the double-byte characters, 15 is "two" and 23 "three". The number from 30 to 35 is passed in
  // one step, dots and letters included.
  EXPECT_EQ(columns, (std::vector{2, 7, 11, 15, 20, 23, 30, 35}));
}

TEST_F(EditorTest, DoubleClickSelectsAWord) {
  SetText("int count = \x93\xfa\x96\x7b;\r\n");
  const struct {
    int column;
    const char* word;
  } cases[] = {{0, "int"}, {2, "int"}, {3, ""}, {4, "count"}, {8, "count"}, {12, "\x93\xfa\x96\x7b"}, {30, ""}};
  for (const auto& [column, word] : cases)
    for (const int x : {1, editor.ColWidth() - 1}) {  // either half of the letter
      const QPoint point = Cell(0, column) + QPoint(x, 0);
      Mouse(QEvent::MouseButtonPress, point);
      Mouse(QEvent::MouseButtonRelease, point);
      Mouse(QEvent::MouseButtonDblClick, point);
      Mouse(QEvent::MouseButtonRelease, point);
      EXPECT_EQ(editor.GetSelText(), word) << column << ' ' << x;
    }
}

TEST_F(EditorTest, ForgetsTheOldestOfVeryLargeEditsOnly) {
  TEditorScreenStrings& text = editor.ScreenStrings();
  TEditorUndoObj& undo = text.UndoObj();
  // So many records are allowed that their number isn't what makes the list forget; the size of
  // the two large texts is.
  undo.SetListMax(32767);
  undo.Add({.Text = std::string(150 << 20, 'x')});
  undo.Add({.Text = std::string(150 << 20, 'x')});
  // The newest stay in any case.
  for (int i = 0; i < TEditorUndoObj::kSureRecords - 2; ++i) undo.Add({});
  undo.Undo();
  undo.Redo();
  undo.Add({});
  int count = 0;
  for (; undo.CanUndo(); ++count) undo.Undo();
  EXPECT_EQ(count, TEditorUndoObj::kSureRecords);
}

TEST_F(EditorTest, UndoneToWhatWasSavedIsUnmodified) {
  editor.PutStringToLine("a");
  editor.SetModified(false);
  editor.PutStringToLine("b");
  editor.PutStringToLine("c");
  editor.Undo();
  // The text was saved as "a". One undo gives "ab", two give "a" again, and three the empty text,
  // which differs from it too. Redo returns to the saved state.
  EXPECT_TRUE(editor.Modified());
  editor.Undo();
  EXPECT_FALSE(editor.Modified());
  editor.Undo();
  EXPECT_TRUE(editor.Modified());
  editor.Redo();
  EXPECT_FALSE(editor.Modified());
  editor.PutStringToLine("b");  // as before, but what was saved is still another state
  editor.Undo();
  EXPECT_FALSE(editor.Modified());
  // Now no state counts as saved, so undoing the next edit can't make the text unmodified.
  editor.SetModified(true);
  editor.PutStringToLine("b");
  editor.Undo();
  EXPECT_TRUE(editor.Modified());
}

TEST_F(EditorTest, LeftMarginSelectsWholeRows) {
  SetText("0\r\n1\r\n2\r\n3\r\n4");
  const QPoint left(-10, 0);
  // Both the first row and the last are taken whole, also when the drag goes up. The last row of
  // the text has no line break to take along.
  Drag(Cell(2, 0) + left, Cell(3, 0) + left);
  EXPECT_EQ(editor.GetSelText(), "2\r\n3\r\n");
  Drag(Cell(2, 0) + left, Cell(1, 0) + left);
  EXPECT_EQ(editor.GetSelText(), "1\r\n2\r\n");
  Drag(Cell(4, 0) + left, Cell(4, 0) + left);
  EXPECT_EQ(editor.GetSelText(), "4");
}

// A number stands for its line, in whichever of its rows the mouse is.
TEST_F(EditorTest, LeftMarginSelectsWholeLinesOfWrappedText) {
  const std::string b(50, 'b'), d(1000, 'd'), text = "a\r\n" + b + "\r\nc\r\n" + d + "\r\ne";
  editor.GetWrapOption().WrapByte = 20;  // b takes the rows from 1 on, c 4, and d 5 to 54
  editor.SetWordWrap(true);
  SetText(text.c_str());
  const Qt::KeyboardModifiers none, shift = Qt::ShiftModifier;
  editor.show();
  editor.activateWindow();
  QCoreApplication::processEvents();
  // Stops here when the window doesn't get the focus, as nothing below would be tested under the
  // right conditions.
  ASSERT_TRUE(editor.hasFocus());
  const struct {
    const char* what;
    int from, to;
    Qt::KeyboardModifiers shift;
    std::string selected;
  } steps[] = {
      {"click", 1, 1, none, b + "\r\n"},
      {"click below the number", 2, 2, none, b + "\r\n"},
      {"drag down", 2, 4, none, b + "\r\nc\r\n"},
      {"drag up", 4, 2, none, b + "\r\nc\r\n"},
      {"further up", 0, 0, shift, "a\r\n" + b + "\r\nc\r\n"},
      {"back over the first one", 5, 5, shift, "c\r\n" + d + "\r\n"},
      {"and up again", 3, 3, shift, b + "\r\nc\r\n"},
      {"longer than the view", 6, 7, none, d + "\r\n"},
  };
  // The steps build on one another: those with Shift move the end of the selection, while the line
  // where the last plain drag began stays in it. "drag up" begins at c, so each of the next three
  // includes c.
  for (const auto& [what, from, to, modifiers, selected] : steps) {
    Drag(Cell(from, 0) - QPoint(10, 0), Cell(to, 0) - QPoint(10, 0), modifiers);
    EXPECT_EQ(editor.GetSelText(), selected) << what;
    // The line d takes 50 rows, far more than the window shows. Selecting it must not scroll.
    EXPECT_EQ(editor.TopRow(), 0) << what;
  }
  editor.SetRowCol({2, 5});
  editor.CleanSelection();
  Mouse(QEvent::MouseButtonPress, Cell(4, 0) - QPoint(10, 0), shift);
  Mouse(QEvent::MouseButtonRelease, Cell(4, 0) - QPoint(10, 0), shift);
  EXPECT_EQ(editor.GetSelText(), b + "\r\nc\r\n") << "from the caret's line";
  Mouse(QEvent::MouseButtonPress, Cell(1, 0) - QPoint(10, 0));
  Mouse(QEvent::MouseButtonRelease, Cell(1, 0) - QPoint(10, 0));
  // The caret stands at the line's beginning while the selection reaches to its end. Shift and
  // Down have to extend from there, or the selection would end within b.
  EXPECT_EQ(editor.RowCol(), (RowPosition{1, 0}));
  Key(VK_DOWN, shift);
  EXPECT_EQ(editor.GetSelText(), b + "\r\nc\r\n") << "the keys go on from the line's end";
  for (const bool byKey : {false, true}) {
    Drag(Cell(4, 0) - QPoint(10, 0), Cell(4, 0) - QPoint(10, 0));
    // Two indents and one back leave one more. If the selection were lost on the way, the later
    // steps would miss the line.
    for (const bool back : {false, false, true})
      byKey ? editor.KeyPress('\t', back ? shift : none) : back ? editor.SelUnIndent() : editor.SelIndent();
    EXPECT_EQ(editor.ScreenStrings().Get(4), byKey ? "\t c" : " c") << "it stays selected for the next step";
  }
  // In box mode a drag from the margin selects columns and not lines, here 0 to 3 of rows 1 and 2.
  editor.SetSelectionMode(smBox);
  Drag(Cell(1, 0) - QPoint(10, 0), Cell(2, 3));
  EXPECT_EQ(editor.GetSelText(), "bbb\r\nbbb\r\n");
  editor.SetSelectionMode(smLine);
  editor.SetWordWrap(false);
  SetText(("a\r\n" + d).c_str());
  Drag(Cell(0, 0) - QPoint(10, 0), Cell(1, 0) - QPoint(10, 0));
  EXPECT_EQ(editor.GetSelText(), "a\r\n" + d);
  EXPECT_EQ(editor.TopCol(), 0) << "the last line has no line end";
  Drag(Cell(1, 0) - QPoint(10, 0), Cell(1, 0) - QPoint(10, 0));
  // The last line was selected without a line break behind it. It still counts as a whole line, so
  // the tab goes in front and doesn't replace it.
  editor.KeyPress('\t');
  EXPECT_EQ(GetText(), "a\r\n\t" + d);
}

TEST_F(EditorTest, TwoEditorsShowOneText) {
  SetText("a\r\nb\r\nc\r\nd");
  auto other = std::make_unique<TEditor>();
  // From here on both show one text, so what either types appears in the other, and each undoes
  // the other's edits.
  other->ExchangeList(editor);
  other->SetRow(3);
  int changes = 0;
  other->OnChange = [&](TEditor&) { ++changes; };
  editor.SetSelStart(0);
  editor.SetSelLength(6);
  editor.DeleteSelection();
  EXPECT_EQ(other->Lines().GetTextStr(), "c\r\nd");
  EXPECT_EQ(other->Row(), 1);  // its row is gone
  EXPECT_EQ(changes, 1);
  editor.SelectAll();
  other->PutStringToLine("x");
  EXPECT_EQ(GetText(), "c\r\nxd");
  EXPECT_FALSE(editor.GetSelected()) << "it would be other text now";
  editor.SelectAll();
  other->Undo();
  EXPECT_FALSE(editor.GetSelected());
  other->Redo();
  // A character that another editor put around the caret stays whole.
  other->SetRowCol({0, 0});
  SetText("abcd");
  other->SetCol(3);
  editor.SetSelStart(2);
  // The two characters at 2 and 3 give way to one double-byte character, and the other caret at 3
  // would be in the midst of it. It goes back to 2, so "x" lands in front.
  editor.SetSelLength(2);
  editor.SetSelTextBuf("\x93\xFA");
  other->PutStringToLine("x");
  // The text has to outlive the editor that leaves it.
  other.reset();
  EXPECT_EQ(GetText(), "abx\x93\xFA");
}

// Unless the caret is free, typing would else begin with blanks.
TEST_F(EditorTest, TheCaretStaysInALineThatAnotherEditorShortens) {
  TEditor other;
  other.ExchangeList(editor);
  for (const bool free : {false, true}) {
    other.Caret().FreeCaret = free;
    SetText("def name");
    other.SetCol(8);
    editor.SetSelStart(3);
    editor.SetSelLength(5);
    editor.DeleteSelection();
    other.PutStringToLine("y");
    // The line shrinks to "def" while the other caret is at 8. A free caret stays there, and five
    // blanks fill the gap; otherwise it goes back to the end at 3.
    EXPECT_EQ(GetText(), free ? "def     y" : "defy");
  }
  other.SetCol(3);
  editor.SetSelStart(0);
  editor.SetSelText("\t");
  // The new tab in front covers column 3, so the caret goes to the tab's beginning.
  EXPECT_EQ(other.Col(), 0) << "within a tab";
}

// Otherwise text would stand behind the edge, where the caret can't go.
TEST_F(EditorTest, WiderTabsWrapAnew) {
  editor.Caret().TabSpaceCount = 2;
  editor.SetWordWrap(true);
  SetText((std::string(60, '\t') + "x").c_str());
  // The tabs take 120 columns here and 480 with a width of 8. In rows of 80 that makes two rows,
  // and then six full ones with the "x" in a seventh.
  EXPECT_EQ(editor.GetListCount(), 2);
  editor.Caret().TabSpaceCount = 8;
  EXPECT_EQ(editor.GetListCount(), 7);
}

TEST_F(EditorTest, BookmarksStandOnOneRow) {
  SetText("a\r\nb\r\nc");
  editor.PutRowMark(0, rm3);
  editor.PutRowMark(2, rm3);
  editor.PutRowMark(0, rm12);
  editor.PutRowMark(1, rm12);
  // Putting rm3 on row 2 took it away from row 0. rm12 is treated otherwise: it stays on row 0
  // although it was put on row 1 afterwards.
  EXPECT_EQ(editor.GetListRowMarks(0), MarkBit(rm12));
  EXPECT_EQ(editor.GetRowMarkIndex(rm3), 2);
  editor.GotoRowMark(rm3);
  EXPECT_EQ(editor.Row(), 2);
  EXPECT_EQ(editor.GetRowMarkIndex(rm4), -1);
}

TEST_F(EditorTest, PagesKeepTheCaretsPlace) {
  std::string text;
  for (int i = 0; i < 200; ++i) text += "x\r\n";
  SetText(text.c_str());
  // A page is the largest even number below RowCount, 18 for 20 rows. Top row and caret move by
  // the same amount, so the caret keeps its distance of 3 from the top.
  const int page = (editor.RowCount() - 1) / 2 * 2;
  editor.SetRow(3);
  Key(VK_NEXT);
  EXPECT_EQ(editor.TopRow(), page);
  EXPECT_EQ(editor.Row(), page + 3);
  Key(VK_PRIOR);
  Key(VK_PRIOR);
  EXPECT_EQ(editor.Row(), 0);
}

TEST_F(EditorTest, BoxOnTheClipboard) {
  SetText("abc\r\ndef");
  editor.SetSelectionMode(smBox);
  editor.SetCol(1);
  Key(VK_RIGHT, Qt::ShiftModifier);
  Key(VK_DOWN, Qt::ShiftModifier);
  editor.CopyToClipboard();
  const QMimeData* data = QGuiApplication::clipboard()->mimeData();
  // Six characters and the zero that ends them. The plain text beside it has "\n" for its line
  // breaks.
  EXPECT_EQ(data->data(u"TEditor Box Type"_s), QByteArray("b\r\ne\r\n", 7));
  EXPECT_EQ(data->text(), u"b\ne\n"_s);
}

TEST_F(EditorTest, AnIndentedBoxBecomesTheLinesThatAreHighlighted) {
  editor.Caret().TabSpaceCount = 4;
  SetText(FromUnicode(u"a日本\r\na日本").c_str());
  editor.SetSelectionMode(smBox);
  // The box has its corners at column 5 of row 0 and column 1 of row 1. The indent moves 日 to
  // columns 4 and 5, so the first corner is then in the midst of it, and the line selection has to
  // begin with the whole character.
  editor.SetCol(5);
  editor.InitSelection();
  editor.SetRowCol({1, 1});
  editor.SetSelection();
  editor.SelTabIndent();
  editor.SetSelectionMode(smLine);
  EXPECT_EQ(ToUtf8(editor.GetSelText()), "日本\r\na") << "from the character under the corner on";
  EXPECT_TRUE(editor.IsSelectedArea({0, 4})) << "both halves are highlighted";
}

TEST_F(EditorTest, InputMethodCommitsAndComposes) {
  SetText("ab");
  editor.SetCol(1);
  QInputMethodEvent composing(u"にほ"_s, {});
  QApplication::sendEvent(&editor, &composing);
  EXPECT_EQ(GetText(), "ab");
  const QRect start = editor.inputMethodQuery(Qt::ImCursorRectangle).toRect();
  // The composed text is shown but not in the text yet; it takes four columns from 1 on, so the
  // cursor is at 5. The query answers in the editor's coordinates and Cell in the viewport's,
  // hence the difference.
  EXPECT_EQ(start.left() - editor.viewport()->x(), Cell(0, 5).x());
  QInputMethodEvent commit;
  commit.setCommitString(u"日本"_s);
  QApplication::sendEvent(&editor, &commit);
  EXPECT_EQ(ToUtf8(GetText()), "a日本b");
  EXPECT_EQ(editor.Col(), 5);
}

TEST_F(EditorTest, ComposedTextStaysInViewAndIsThereForAClickElsewhere) {
  SetText(std::string(300, '\n').c_str());
  editor.SetRow(200);
  // Row 200 is below the view, above it, and its last row. Sixty double-byte characters don't fit
  // into one row of the window, so the cursor needs a row more even in the last case.
  for (int top : {0, 250, 200 - editor.RowCount() + 1}) {
    editor.SetTopRow(top);
    QInputMethodEvent composing(QString(60, u'あ'), {});
    QApplication::sendEvent(&editor, &composing);
    const QRect cursor = editor.inputMethodQuery(Qt::ImCursorRectangle).toRect();
    EXPECT_TRUE(editor.viewport()->geometry().contains(cursor)) << top;
    EXPECT_GT(cursor.top(), Cell(200, 0).y()) << "it goes on in the next row";
  }
  QWidget button;
  QMouseEvent press(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, {});
  // The press goes to another widget. What was composed must be in the text by the time that
  // widget acts on it.
  QApplication::sendEvent(&button, &press);
  EXPECT_EQ(ToUnicode(editor.ListStr(200)), QString(60, u'あ'));
}

TEST_F(EditorTest, ComposedTextIsThereForAKeyThatTheMethodLeaves) {
  SetText("ab");
  QInputMethodEvent composing(u"にほ"_s, {});
  QApplication::sendEvent(&editor, &composing);
  const auto press = [&](int key, Qt::KeyboardModifiers modifiers) {
    // Qt sends this event before a shortcut is carried out, so the text is complete when the
    // shortcut acts.
    QKeyEvent event(QEvent::ShortcutOverride, key, modifiers);
    QApplication::sendEvent(&editor, &event);
  };
  press(Qt::Key_Control, {});
  // Neither a modifier alone nor a key for the input method ends the composing. Control and S do,
  // and the text gets what was composed.
  press(Qt::Key_Henkan, {});
  EXPECT_EQ(GetText(), "ab");
  press(Qt::Key_S, Qt::ControlModifier);
  EXPECT_EQ(ToUtf8(GetText()), "にほab");
}

TEST_F(EditorTest, TokensUnderAPoint) {
  editor.View().Brackets->Add("/*", "*/");
  SetText("x /* one\r\ntwo words */ y");
  const QPoint word = Cell(1, 5);
  EXPECT_EQ(editor.TokenStringFromPos(word), "words");
  // The comment begins in row 0, but just its part in the row of the point is given.
  EXPECT_EQ(editor.TokenStringBracketFromPos(word), "two words */");
  EXPECT_EQ(editor.TokenBracketFromPos(word), tokBracket);
  EXPECT_EQ(editor.WordFromPos(word), "words");
  // The first row and its break take ten characters, and column 5 makes 15. A point behind the end
  // of the row hits no character and gives -1.
  EXPECT_EQ(editor.CharFromPos(word), 15);
  EXPECT_EQ(editor.CharFromPos(Cell(1, 50)), -1);
  editor.SelectWordFromPos(word);
  EXPECT_EQ(editor.GetSelText(), "words");
}

TEST_F(EditorTest, AnswersEditMessages) {
  SetText("abc\r\ndefgh");
  EXPECT_EQ(editor.Perform(EM_LINEINDEX, 1), 5);
  EXPECT_EQ(editor.Perform(EM_LINEINDEX, 2), -1);
  EXPECT_EQ(editor.Perform(EM_LINEFROMCHAR, 6), 1);
  EXPECT_EQ(editor.Perform(EM_LINEFROMCHAR, 99), 1);
  // The message takes a character's offset and not a line number: 7 is in the second line, which
  // has five characters.
  EXPECT_EQ(editor.Perform(EM_LINELENGTH, 7), 5);
  // The first two bytes tell how much the buffer takes, 3 here. Three characters are copied
  // without a zero behind them, so the rest keeps its "x".
  char buffer[8] = {3, 0, 'x', 'x', 'x'};
  EXPECT_EQ(editor.Perform(EM_GETLINE, 1, reinterpret_cast<std::intptr_t>(buffer)), 3);
  EXPECT_EQ(std::string(buffer, 5), "defxx");
  editor.Perform(EM_SETSEL, 6, 1);
  // The ends were given in reverse order. The answer has the smaller one, 1, in the low half and 6
  // in the high half.
  EXPECT_EQ(editor.Perform(EM_GETSEL), 6 << 16 | 1);
  // In a read-only editor the selection isn't cleared, and the undo reports 0.
  editor.SetReadOnly(true);
  editor.Perform(WM_CLEAR);
  EXPECT_EQ(editor.Perform(EM_UNDO), 0);
  EXPECT_EQ(GetText(), "abc\r\ndefgh");
}

// What is on the screen: the colours of the selection, and each row piece told to those who draw over it.
TEST_F(EditorTest, DrawsSelection) {
  // Blanks alone, so that no letter covers the pixels that are compared.
  SetText("    \r\n    ");
  std::vector<std::pair<int, TEditorSelectionState>> pieces;
  editor.OnDrawLine = [&](TEditor&, const TDrawLine& line) { pieces.emplace_back(line.Index, line.Selected); };
  editor.SetSelStart(1);
  editor.SetSelLength(2);
  const QImage image = editor.viewport()->grab().toImage();
  EXPECT_EQ(image.pixelColor(Cell(0, 0) + QPoint(2, 0)), QColor(Qt::white));
  EXPECT_EQ(image.pixelColor(Cell(0, 1) + QPoint(2, 0)), QColor(0, 0, 128));
  EXPECT_EQ(image.pixelColor(Cell(0, 3) + QPoint(2, 0)), QColor(Qt::white));
  // The selection from 1 to 3 cuts row 0 into three pieces, while row 1 is drawn in one.
  const std::vector<std::pair<int, TEditorSelectionState>> expected = {
      {0, sstNone}, {0, sstSelected}, {0, sstNone}, {1, sstNone}};
  EXPECT_EQ(pieces, expected);
}

// Whether the font has wide ones or narrow ones.
TEST_F(EditorTest, DrawsQuotesBesideTheWordThatTheyEnclose) {
  SetText(FromUnicode(u"“”").c_str());
  const QImage image = editor.viewport()->grab().toImage();
  std::string drawn;
  for (int column = 0; column < 4; ++column) {
    const QRect cell(Cell(0, column) + QPoint(1, 0), Cell(1, column + 1) - QPoint(2, 1));
    const QImage part = image.copy(cell);
    QImage blank = part.copy();
    blank.fill(Qt::white);
    drawn += part == blank ? ' ' : 'x';
  }
  // Each quote is two columns wide. The opening one is drawn in its right half and the closing one
  // in its left, so the middle two cells have ink.
  EXPECT_EQ(drawn, " xx ");
}

// Changes draw only a part of the window again, after which all of it has to be right.
TEST_F(EditorTest, DrawsAgainWhateverAChangeMoves) {
  editor.Leftbar().Visible = editor.Leftbar().ShowNumber = true;
  SetText("a\r\nb\r\nc\r\nd");
  editor.show();
  auto expectWhole = [&](const char* change) {
    QCoreApplication::processEvents();
    // Takes the screen as it was left by the repaint of the changed part, while grab renders the
    // editor anew. Images of different formats aren't equal, hence the conversion.
    const QImage shown = editor.screen()->grabWindow(editor.winId()).toImage();
    EXPECT_TRUE(shown == editor.grab().toImage().convertToFormat(shown.format())) << change;
  };
  editor.SelectAll();
  Key(VK_DELETE);
  expectWhole("delete");
  editor.Undo();
  expectWhole("undo");
  editor.SelectAll();
  editor.KeyPress('x');
  expectWhole("type over all");
  // Until the end has left the window, whose last row is seen in part.
  for (int row = 0; row < editor.RowCount() + 2; ++row) {
    editor.SetRowCol({0, 0});
    editor.KeyPress('\r');
    expectWhole("new line");
  }
  while (editor.CanUndo()) {
    editor.Undo();
    expectWhole("undo new lines");
  }
  // All is undone by now, so the four rows are back. The lines put in behind "x" make "2" row 4.
  // Its mark has to vanish from the picture when the undo removes that row.
  editor.SetRowCol({3, 0});
  editor.KeyPress('x');
  editor.SetSelText("1\r\n2\r\n");
  editor.PutRowMark(4, rm3);
  expectWhole("mark");
  editor.Undo();
  expectWhole("undo marked lines");
}

}  // namespace
}  // namespace vexlor
