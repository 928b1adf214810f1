#include "documents/message_entry.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "editor/settings_set.h"
#include "foundation/messages.h"
#include "platform/read_file.h"
#include "test_host.h"
#include "tests/dialog_answers.h"

#include <gtest/gtest.h>

namespace vexlor {
namespace {

// Row n reads "n" until something is edited, so a row's text tells where it came from. The last
// line break leaves an empty row behind the last number.
std::string NumberedLines(int count) {
  std::string text;
  for (int i = 0; i < count; ++i) text += std::to_string(i) + "\r\n";
  return text;
}

// Two windows on one text of 200 lines, the second scrolled to row 100 with its caret in row 150.
class TwoWindows : public testing::Test {
 protected:
  void SetUp() override {
    first = test.NewDocument("a.txt", NumberedLines(200)).Window();
    second = test.NewDocument("b.txt", "").Window();
    // The second window opens with an empty text and gets the first one's here. Its caret and top
    // row can be set only afterwards, as its own text has no row 150.
    second->JoinGroup(*first);
    second->ActiveEditor()->SetRowCol({150, 0});
    second->ActiveEditor()->SetTopRow(100);
  }
  // Replaces removedLines rows from row on by text, through the first window; with 0 the text is
  // just inserted. The caret goes to the end of the rows before EditText runs, so the edit starts
  // from there and not from the place where the change begins.
  void Edit(int row, int removedLines, const std::string& text) {
    TEditor& editor = *first->ActiveEditor();
    editor.SetRowCol({row + removedLines, 0});
    first->EditText([&] {
      // Selections count characters while the callers count rows. The difference of two row
      // offsets takes in the line breaks between them, so whole rows go.
      editor.SetSelStart(static_cast<int>(editor.ScreenStrings().RowToOffset(row)));
      editor.SetSelLength(static_cast<int>(editor.ScreenStrings().RowToOffset(row + removedLines) -
                                           editor.ScreenStrings().RowToOffset(row)));
      editor.SetSelText(text);
    });
  }
  int TopRow() const { return second->ActiveEditor()->TopRow(); }
  int Row() const { return second->ActiveEditor()->Row(); }

  TestHost test;
  TMDIChild* first;
  TMDIChild* second;
};

TEST_F(TwoWindows, FollowEachOthersEdits) {
  Edit(10, 0, "\r\n\r\n\r\n\r\n\r\n");
  // The five new rows at row 10 lie above both places, which become 100 + 5 and 150 + 5. That row
  // 155 reads "150" shows that the caret stayed with its text.
  EXPECT_EQ(TopRow(), 105);
  EXPECT_EQ(Row(), 155);
  EXPECT_EQ(second->ActiveEditor()->Lines().Get(155), "150");
  // Row 180 is below the caret at 155, so neither place may move.
  Edit(180, 0, "\r\n");
  EXPECT_EQ(TopRow(), 105);
  EXPECT_EQ(Row(), 155);
  // Each Edit is one step of undo, so two of them lead back to the start.
  first->Undo();
  first->Undo();
  EXPECT_EQ(TopRow(), 100);
  EXPECT_EQ(Row(), 150);
  // The caret stands at the end of the removed lines.
  Edit(90, 20, "");
  // Rows 90 to 109 go. The top row, 100, was one of them and falls to where they began; the caret
  // was behind them, so 150 - 20 = 130.
  EXPECT_EQ(TopRow(), 90);
  EXPECT_EQ(Row(), 130);
}

TEST_F(TwoWindows, StayAboveAnUndoneEditWhereverItsCaretStood) {
  TBoldMessageObject* noted = new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", 155, false);
  TEditor& editor = *first->ActiveEditor();
  editor.SetRowCol({180, 0});
  editor.InitSelection();
  editor.SetRowCol({160, 0});  // upwards
  editor.SetSelection();
  first->SetSelText({});
  first->Undo();
  EXPECT_EQ(Row(), 150);
  EXPECT_EQ(noted->GetCurrentLine(), 155);
  // Redo begins with the caret far above the change, so a shift reckoned from the caret instead of
  // the changed rows would show.
  editor.SetRow(0);
  first->Redo();
  EXPECT_EQ(Row(), 150);
  EXPECT_EQ(noted->GetCurrentLine(), 155);
  Edit(144, 10, "");
  TBoldMessageObject* between = new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", 150, false);
  EXPECT_EQ(noted->GetCurrentLine(), 145);
  first->Undo();
  EXPECT_EQ(noted->GetCurrentLine(), 155);
  EXPECT_EQ(between->GetCurrentLine(), 160);
  between->Release();
  noted->Release();
}

TEST_F(TwoWindows, CarryNotedLinesForward) {
  const auto note = [this](int line) { return new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", line, false); };
  TBoldMessageObject* early = note(50);
  Edit(9, 0, "x\r\ny\r\nz\r\n");
  TBoldMessageObject* late = note(50);
  EXPECT_EQ(early->GetCurrentLine(), 53);
  EXPECT_EQ(late->GetCurrentLine(), 50);
  Edit(40, 20, "");
  EXPECT_EQ(early->GetCurrentLine(), 41);
  early->Release();
  late->Release();
}

TEST_F(TwoWindows, NotedLinesFollowTheirTextBehindWhatIsTypedInFront) {
  TEditor& editor = *first->ActiveEditor();
  struct Case {
    const char *typed, *line;
    int column;
  };
  for (const Case& each : {Case{"\r\n", "text", 0},
                           {"x\r\n", "text", 0},
                           {"\r\n", "  text", 2},
                           {"\r\n", "\x81\x40text", 2},
                           {"\r\n", "text", 2}}) {
    editor.Lines().Put(49, each.line);
    TBoldMessageObject* noted = new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", 50, false);
    const int below = each.column == 2 && each.line[0] == 't' ? 50 : 51;
    editor.SetRowCol({49, each.column});
    // A "\r" stands for the pair "\r\n", which is passed in one call and skipped as two
    // characters; the rest is typed one character at a time. The break comes last in each case, so
    // one undo takes it back.
    for (const char* key = each.typed; *key; key += *key == '\r' ? 2 : 1)
      first->SetSelText(*key == '\r' ? "\r\n" : std::string(1, *key));
    EXPECT_EQ(noted->GetCurrentLine(), below) << each.typed << each.line;
    first->Undo();
    EXPECT_EQ(noted->GetCurrentLine(), 50) << each.typed << each.line;
    first->Redo();
    EXPECT_EQ(noted->GetCurrentLine(), below) << each.typed << each.line;
    noted->Release();
  }
}

TEST_F(TwoWindows, NotedLinesComeBackWhenMoreLinesWerePastedOverSome) {
  const auto note = [this](int line) { return new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", line, false); };
  TBoldMessageObject *const replaced = note(49), *const behind = note(50);
  TEditor& editor = *first->ActiveEditor();
  const auto start = editor.ScreenStrings().RowToOffset(47), end = editor.ScreenStrings().RowToOffset(49);
  editor.SetSelStart(static_cast<int>(start));
  editor.SetSelLength(static_cast<int>(end - start));
  first->SetSelText("a\r\nb\r\nc\r\nd\r\n");
  // Four lines replace two, so the line behind goes from 50 to 52. Undo has to bring back the
  // inner note as well, although its line was gone in between.
  EXPECT_EQ(behind->GetCurrentLine(), 52);
  first->Undo();
  EXPECT_EQ(replaced->GetCurrentLine(), 49);
  EXPECT_EQ(behind->GetCurrentLine(), 50);
  replaced->Release();
  behind->Release();
}

TEST_F(TwoWindows, FollowTheInputMethodAndTheMouse) {
  TBoldMessageObject* noted = new TBoldMessageObject(test.host, "text", 1, 0, "a.txt", 151, false);
  TEditor& editor = *first->ActiveEditor();
  const auto select = [&] {
    editor.SetRowCol({0, 0});
    editor.InitSelection();
    editor.SetRowCol({3, 0});
    editor.SetSelection();
  };
  select();
  QInputMethodEvent typed;
  typed.setCommitString(u"日本"_s);
  QApplication::sendEvent(&editor, &typed);
  // The commit replaces rows 0 to 2 and the start of row 3, so "3" now follows the typed text in
  // row 0. Three rows fewer give 151 - 3 = 148 and 150 - 3 = 147.
  EXPECT_EQ(editor.Lines().Get(0), FromUnicode(u"日本3"_s));
  EXPECT_EQ(noted->GetCurrentLine(), 148);
  EXPECT_EQ(Row(), 147);

  select();
  const auto mouse = [&](QEvent::Type type, int row, Qt::MouseButtons buttons) {
    const QPointF point(editor.LeftMargin() + 1, editor.TopMargin() + row * editor.GetRowHeight() + 1);
    QMouseEvent event(type, point, point, Qt::LeftButton, buttons, Qt::ControlModifier);
    QApplication::sendEvent(editor.viewport(), &event);
  };
  editor.viewport()->resize(400, 400);
  // The press lands inside the selected rows, so the move drags them instead of selecting anew.
  // With Control held the drop copies, and the three lines added above lead back to 151 and 150.
  mouse(QEvent::MouseButtonPress, 1, Qt::LeftButton);
  mouse(QEvent::MouseMove, 5, Qt::LeftButton);
  mouse(QEvent::MouseButtonRelease, 5, {});  // copies three lines
  EXPECT_EQ(noted->GetCurrentLine(), 151);
  EXPECT_EQ(Row(), 150);
  noted->Release();
}

TEST_F(TwoWindows, AreNamedAfterTheirFile) {
  EXPECT_EQ(first->windowTitle(), u"a.txt:1"_s);
  EXPECT_EQ(second->windowTitle(), u"a.txt:2"_s);
  // The number behind the name is there just while the group has more than one window.
  delete &second->Document();
  EXPECT_EQ(first->windowTitle(), u"a.txt"_s);
}

TEST_F(TwoWindows, HighlightEachLineOfAHit) {
  TEditor& editor = *first->ActiveEditor();
  editor.SetRowCol({10, 1});
  editor.SetHitSelLength(7);  // "0", line break, "11", line break
  first->Group().AddBoldHits(editor, false);
  EXPECT_FALSE(editor.GetSelectedData());
  const TBoldMessageObject* one = first->Group().FindBoldHit(11);
  const TBoldMessageObject* two = first->Group().FindBoldHit(12);
  ASSERT_TRUE(one && two);
  EXPECT_EQ(one->Text(), "10\n");
  EXPECT_EQ(one->GetHitText(), "0\n");
  EXPECT_EQ(two->GetHitText(), "11\n");
  EXPECT_EQ(first->Group().FindBoldHit(13), nullptr);
  Edit(0, 0, "new\r\n");
  EXPECT_EQ(first->Group().FindBoldHit(12), one);
}

TEST(HighlightedHits, ColourNothingElseInWrappedText) {
  TestHost test;
  TMDIChild& window = *test.NewDocument("a.txt", "one two three four five\r\n1234567890123456\tx").Window();
  TEditor& editor = *window.ActiveEditor();
  editor.resize(600, 200);
  editor.Caret().TabSpaceCount = 8;
  editor.GetWrapOption().WrapByte = 20;
  editor.SetWordWrap(true);
  // The places are lines and offsets of the unwrapped text: "five" at 19 to 23, and the tab at 16.
  // Wrapped at 20, "five" is coloured at the start of row 1, and the second line becomes row 2.
  window.Group().AddBoldHits(editor, {{{0, 19}, {0, 23}}, {{1, 16}, {1, 17}}}, false);
  const QImage image = editor.viewport()->grab().toImage();
  const auto colourAt = [&](int row, int column) {
    return image.pixelColor(editor.LeftMargin() + column * editor.ColWidth(),
                            editor.TopMargin() + row * editor.GetRowHeight());
  };
  EXPECT_NE(colourAt(1, 0), colourAt(1, 5));
  EXPECT_EQ(colourAt(0, 25), colourAt(1, 5));
  EXPECT_NE(colourAt(2, 18), colourAt(1, 5));
  // With a width of 8 the tab would reach from column 16 to 24, but the row ends at 20, so column
  // 22 has the plain colour.
  EXPECT_EQ(colourAt(2, 22), colourAt(1, 5)) << "a tab ends with its row";
}

TEST(FloatingSelection, IsNeverLeftBehind) {
  TestHost test;
  DialogAnswers dialogs;
  const std::string file = test.WriteFile("a.txt", "one two\n");
  TMDIChildWrapper& document = test.OpenDocument(file);
  document.Activate();
  TMDIChild& window = *document.Window();
  // Takes the first three characters out and types in front of them, so "one" becomes "newone".
  // The file and the whole text still lack the change until the dialog is answered.
  const auto edit = [&] {
    window.ActiveEditor()->SetSelStart(0);
    window.ActiveEditor()->SetSelLength(3);
    window.Group().SetFloating(window, true);
    window.SetSelText("new");
    EXPECT_TRUE(window.GetModified());
  };
  edit();
  dialogs.next = {u"キャンセル"_s};
  // Cancel leaves everything as it was: nothing is written and the piece goes on floating. Yes,
  // further down, puts it back into the text first and then saves.
  EXPECT_EQ(document.QuerySave(false, 0), mrCancel);
  dialogs.next = {u"キャンセル"_s};
  EXPECT_FALSE(window.Save());
  EXPECT_TRUE(window.Group().Floating());
  EXPECT_EQ(ReadWholeFile(file), "one two\n");
  dialogs.next = {u"はい"_s};
  EXPECT_TRUE(window.Save());
  EXPECT_EQ(ReadWholeFile(file), "newone two\n");
  EXPECT_FALSE(window.GetModified());
  edit();
  // A script saves and loads at each change.
  test.onScript = [&](const std::string& label) {
    if (label != "EDITOR_CHANGING" && label != "EDITOR_CHANGED") return;
    EXPECT_FALSE(window.Save()) << label;
    EXPECT_THROW(document.Reload(), Exception) << label;
  };
  window.SetSelText("er");
  test.onScript = {};
  dialogs.next = {u"いいえ"_s};
  // No discards the change, yet the floating ends all the same.
  EXPECT_EQ(document.QuerySave(false, 0), 0);
  EXPECT_FALSE(window.Group().Floating());
}

TEST(FloatingSelection, GivesTheWholeTextBackWithItsHistory) {
  TestHost test;
  TMDIChild& window = *test.NewDocument("a.txt", "one two three\r\nfour\r\n").Window();
  TEditor& editor = *window.ActiveEditor();
  editor.PutRowMark(1, rm4);
  window.SetSelText("zero ");
  // The text counts as saved with "zero " in it, so floating and coming back without an edit must
  // leave it unmodified.
  window.Group().SetModified(false);
  editor.SetRowCol({0, 9});
  editor.SetSelLength(3);
  const int row = editor.Row(), column = editor.Col();

  window.Group().SetFloating(window, true);
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "two");
  EXPECT_EQ(window.Group().WholeTextEditor(window).Lines().GetTextStr(), "zero one two three\r\nfour\r\n");
  EXPECT_FALSE(window.GetModified());

  window.Group().SetFloating(window, false);
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "zero one two three\r\nfour\r\n");
  EXPECT_EQ(editor.GetSelText(), "two");
  EXPECT_EQ(editor.Row(), row);
  EXPECT_EQ(editor.Col(), column);
  EXPECT_EQ(editor.GetRowMarkIndex(rm4), 1);
  EXPECT_FALSE(window.GetModified());
  // The step undone here was made before the floating, so the history has to survive the exchange
  // of texts in both directions.
  window.Undo();
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "one two three\r\nfour\r\n");
}

TEST(FloatingSelection, ReplacesWhatItWasTakenFromWhicheverPaneIsInUse) {
  TestHost test;
  DialogAnswers dialogs;
  TMDIChild& window = *test.NewDocument("a.txt", "one two three").Window();
  window.SetSplit(SplitMode::Stacked);
  window.ActiveEditor()->SetSelStart(4);
  window.ActiveEditor()->SetSelLength(3);
  window.Group().SetFloating(window, true);
  window.SetSelText("twenty-");
  // The other pane comes into use while the piece floats. The edit still has to replace characters
  // 4 to 6 of the whole text.
  window.SecondPane()->OnEnter(*window.SecondPane());
  dialogs.next = {u"はい"_s};
  window.Group().SetFloating(window, false);
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "one twenty-two three");
}

TEST(FloatingSelection, IsTheLineThatAClickInTheMarginSelects) {
  TestHost test;
  DialogAnswers dialogs;
  TMDIChild& window = *test.NewDocument("a.txt", "one\r\ntwo\r\nthree\r\n").Window();
  const TEditor& editor = *window.ActiveEditor();
  // Two pixels from the left edge, in the margin, and two pixels into row 1, which reads "two".
  const QPoint second(2, editor.TopMargin() + editor.GetRowHeight() + 2);
  for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QMouseEvent event(type, second, editor.viewport()->mapToGlobal(second), Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(editor.viewport(), &event);
  }
  window.Group().SetFloating(window, true);
  window.SetSelText("1 + ");
  dialogs.next = {u"はい"_s};
  window.Group().SetFloating(window, false);
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "one\r\n1 + two\r\nthree\r\n");
}

TEST(FloatingSelection, ComesBackToItsPlaceWithAnotherTabWidth) {
  for (const bool box : {false, true}) {
    TestHost test;
    DialogAnswers dialogs;
    TMDIChild& window = *test.NewDocument("a.txt", "\tone\t<two>\r\none\t<two>").Window();
    TEditor& editor = *window.ActiveEditor();
    editor.SetSelStart(6);
    editor.SetSelLength(3);
    if (box) editor.SetSelectionMode(smBox);
    window.Group().SetFloating(window, true);
    EXPECT_EQ(window.Document().Lines().GetTextStr(), "two");
    window.SetSelText("2 x ");
    // The new width moves "two" to another column while it floats. Its place has to be kept by
    // characters; the same word in the second line would show a replacement that went astray.
    editor.Caret().TabSpaceCount = 2;
    dialogs.next = {u"はい"_s};
    window.Group().SetFloating(window, false);
    EXPECT_EQ(window.Document().Lines().GetTextStr(), "\tone\t<2 x two>\r\none\t<two>");
  }
}

TEST(FloatingSelection, ComesBackIntoTheRowsOfWrappedText) {
  TestHost test;
  DialogAnswers dialogs;
  TMDIChild& window = *test.NewDocument("a.txt", "one two three four five six seven\r\n\tone two three\tfour").Window();
  TEditorProp& settings = window.Document().GetCoderProp();
  settings.WrapOption->WrapByte = 20;
  window.ApplyEditorProp();
  TEditor& editor = *window.ActiveEditor();
  editor.SetWordWrap(true);
  // Joins the rows as they are shown, so that two ways of wrapping can be compared.
  const auto rows = [&] {
    std::string all;
    for (int row = 0; row < editor.GetListCount(); ++row) all += editor.GetListString(row) + "|";
    return all;
  };
  const auto begin = [&] {
    editor.SetSelectionMode(smBox);
    editor.SetRowCol({0, 4});
    editor.InitSelection();
    editor.SetRowCol({1, 8});
    editor.SetSelection();
    window.Group().SetFloating(window, true);
  };
  begin();
  // Wrapped at 20, the first line's rows are "one two three four " and "five six seven". Columns 4
  // to 8 of both give "two " and " six", so the box takes two pieces out of one line.
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "two \r\n six\r\n");
  window.SetSelText("2 x ");
  const std::string edited = "one 2 x two three four five six seven\r\n\tone two three\tfour";
  EXPECT_EQ(window.Document().WholeText(), edited);
  dialogs.next = {u"はい"_s};
  window.Group().SetFloating(window, false);
  EXPECT_EQ(window.Document().Lines().GetTextStr(), edited);
  window.Undo();

  begin();
  settings.Caret->TabSpaceCount = 16;
  window.ApplyEditorProp();
  // Nothing was typed this time, so no answer is queued. The box has to come back although the
  // tabs are wider now.
  window.Group().SetFloating(window, false);
  EXPECT_EQ(editor.GetSelText(), "two \r\n six\r\n");
  const std::string found = rows();
  // Wrapping off and on again lays out all rows anew. The rows found after the floating must be
  // the same, so none may be left from the old tab width.
  editor.SetWordWrap(false);
  editor.SetWordWrap(true);
  EXPECT_EQ(found, rows());
}

TEST_F(TwoWindows, CloseWithTheirDocuments) {
  test.events.clear();
  EXPECT_TRUE(second->close());
  EXPECT_EQ(first->Group().OpenWindowCount(), 1);
  EXPECT_TRUE(first->close());
  // Deferred deletions run when their events are sent, so the count of documents falls to 0 only
  // after this.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  EXPECT_EQ(test.Count(), 0);
  EXPECT_EQ(test.events, (std::vector<std::string>{"22", "EDITOR_CLOSED", "22", "EDITOR_CLOSED"}));
}

TEST(SplitWindow, KeepsThePaneInUse) {
  TestHost test;
  TMDIChild& window = *test.NewDocument("a.txt", NumberedLines(50)).Window();
  window.SetSplit(SplitMode::Stacked);
  ASSERT_TRUE(window.SecondPane());
  TEditor* second = window.SecondPane();
  second->SetRowCol({20, 1});
  // Tells the window that this pane is in use, as if it had got the focus. The splits below keep
  // it and make it the first pane, with its caret still in row 20.
  second->OnEnter(*second);
  second->SetSelText("x");
  EXPECT_EQ(window.FirstPane()->Lines().Get(20), "2x0");
  window.SetSplit(SplitMode::SideBySide);
  EXPECT_EQ(window.FirstPane(), second);
  window.SetSplit(SplitMode::None);
  EXPECT_EQ(window.FirstPane(), second);
  EXPECT_EQ(window.SecondPane(), nullptr);
  EXPECT_EQ(window.ActiveEditor()->Row(), 20);
}

}  // namespace
}  // namespace vexlor
