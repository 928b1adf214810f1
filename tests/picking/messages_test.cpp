/*
 * Checks the way of a message from a line of compiler output to a place in an open document. The
 * first tests scan text by formats. Those on MessagesTest join a message list to a small view and
 * follow rows, selection, filter and scrolling. Those on TagJumpTest take places out of text, jump
 * there and compare the editor's position. Both fixtures build on a TestHost, which supplies the
 * host, a folder for files and a record of events and status.
 */
#include "picking/messages.h"
#include "../documents/test_host.h"
#include "documents/message_entry.h"
#include "editor/settings_set.h"
#include "foundation/text_helpers.h"
#include "picking/message_forms.h"
#include "picking/message_jumps.h"
#include "picking/scan_format.h"
#include "platform/paths.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace vexlor {
namespace {

TEST(ScanFormat, TakesTextNumberAndText) {
  struct Case {
    const char *format, *text, *file;
    int line;
    const char* base = "";
  };
  for (const Case& c : std::initializer_list<Case>{
           {"%[^(](%d):%*s", "src/main.c(120): error C2065", "src/main.c", 120},
           {"%[^(](%d):%*s", "main.c(-3)", "main.c", -3},
           {"%[^(](%d):%*s", "no place here", "no place here", 0},
           {"%[^:]:%d:%[^:]", "b.h:5:src/a.c: from here", "b.h", 5, "src/a.c"},
           {"%3s%2d", "abcdef", "abc", 0},
           {"%s line %ld", "a.c   line 99999999999", "a.c", 2147483647},
           {"%[]a-c]%%%d", "a]b%7", "a]b", 7},
           // Formats that ask for something else, or never end.
           {"%d%s", "12abc", "", 0},
           {"%s%n", "abc", "", 0},
           {"%s%d%s%s", "a 1 b c", "", 0},
           {"%[abc", "abc", "", 0},
           {"%", "abc", "", 0},
       }) {
    const ScannedPlace place = ScanPlace(c.text, c.format);
    EXPECT_EQ(place.file, c.file) << c.format;
    EXPECT_EQ(place.line, c.line) << c.format;
    EXPECT_EQ(place.base, c.base) << c.format;
  }
}

class MessagesTest : public testing::Test {
 protected:
  MessagesTest() {
    // A fixed size, since several tests depend on how many rows fit and on what lies outside the
    // width.
    view.resize(300, 200);
    messages.List().SetListView(&view);
  }
  // The text of every row that is shown, and which are selected.
  std::string Shown() {
    // Rows are joined with spaces and a selected one gets a star, so "c x *d " means that the
    // second of two is selected.
    std::string shown;
    for (int row = 0; row < view.RowCount(); ++row)
      ((shown += view.IsSelected(row) ? "*" : "") += messages.List().GetItem(row)->Text()) += " ";
    return shown;
  }

  // Has to stay ahead of `messages`, which is built from its host and must be gone before it.
  TestHost test;
  VirtualList view;
  Messages messages{test.host};
};

TEST_F(MessagesTest, AppendLinesWithOneEvent) {
  messages.AppendMessage("one\r\ntwo\nthree\n");
  messages.AppendMessage("");
  messages.AppendMessageStrings({});
  // The line end behind "three" starts no row, the empty message makes one and the empty list
  // none: 3 + 1 = 4. Only the two calls that added rows raise events.
  EXPECT_EQ(view.RowCount(), 4);
  EXPECT_EQ(messages.List().GetAllText(), "one\r\ntwo\r\nthree\r\n\r\n");
  EXPECT_EQ(test.events, (std::vector<std::string>{"34", "MESSAGE_APPEND", "34", "MESSAGE_APPEND"}));
}

TEST_F(MessagesTest, LetAScriptAnswerAMessage) {
  // The answer is appended from inside the event of the question. One answer is expected, so that
  // inner append must not run the script again.
  test.onScript = [&](const std::string& label) {
    if (label == "MESSAGE_APPEND") messages.AppendMessage("answer");
  };
  messages.AppendMessage("question");
  EXPECT_EQ(Shown(), "question answer ");
  // The handler refers to `messages`, which is destroyed before `test`, so it is taken out first.
  test.onScript = {};
}

TEST_F(MessagesTest, KeepTheSelectionWhenTheOldestGo) {
  messages.AppendMessage("a x\nb\nc x\nd\ne x\n");
  TMessageList& list = messages.List();
  // Selects b and d. After the two oldest have gone, d has moved from row 3 to row 1 and has to be
  // selected still.
  view.SelectRows({1, 3});
  list.RemoveOldest(2);
  EXPECT_EQ(Shown(), "c x *d e x ");
  list.SetFilterText("x");
  list.SetFilterEnabled(true);
  list.RemoveOldest(1);
  EXPECT_EQ(Shown(), "e x ");
  // The filter shows only e, but d is kept behind it; c was the one removed.
  EXPECT_EQ(list.All().size(), 2);
}

TEST_F(MessagesTest, BeginEachRunAtTheTopAndFollowIt) {
  view.show();
  TMessageList& list = messages.List();
  for (int i = 0; i < 100; ++i) messages.AppendMessage("old");
  view.Select(50);
  list.BeginRun();
  messages.AppendMessage("first\nsecond");
  // The old messages fill rows 0 to 99, so the run starts at 100 and its first row stands at the
  // top, though two rows don't fill the view.
  EXPECT_EQ(view.TopRow(), 100);
  EXPECT_EQ(list.NextRow(), 100);
  for (int i = 0; i < 100; ++i) messages.AppendMessage("new");
  messages.AppendMessage(std::string(200, 'x'));  // which brings up a scroll bar
  QCoreApplication::processEvents();
  EXPECT_TRUE(view.IsAtEnd());
  EXPECT_EQ(list.NextRow(), 100);
  // A filter shows the run from its beginning, and its end leads back.
  list.SetFilterText("d");
  list.SetFilterEnabled(true);
  EXPECT_EQ(view.TopRow(), 100);
  list.SetFilterEnabled(false);
  EXPECT_TRUE(view.IsAtEnd());
  // Who looks at something is left there.
  view.Select(110);
  messages.AppendMessage("new");
  EXPECT_EQ(view.TopRow(), 110);
  // With one row selected the next is the one after it; with several, as below, it is the first of
  // them.
  EXPECT_EQ(list.NextRow(), 111);
  // Pasted ones are all selected.
  view.SelectRange(110, 120);
  EXPECT_EQ(list.NextRow(), 110);
  EXPECT_EQ(list.NextErrorRow(), 110);
  // What is said around an error is seen with it, but nothing of the run before.
  view.horizontalScrollBar()->setValue(50);
  list.SetSelectedIndex(105);
  // Three rows are kept above the selected one: 105 gives 102. For 101 that would be 98, in the
  // run before, so the top stops at 100. Below it is the same: 150 leaves 153 as the last row in
  // view.
  EXPECT_EQ(view.TopRow(), 102);
  EXPECT_EQ(view.horizontalScrollBar()->value(), 0);
  list.SetSelectedIndex(101);
  EXPECT_EQ(view.TopRow(), 100);
  list.SetSelectedIndex(150);
  EXPECT_EQ(view.TopRow() + view.VisibleRowCount(), 154);
}

TEST_F(MessagesTest, AScriptMaySelectARowThatAFilterHides) {
  TMessageList& list = messages.List();
  messages.AppendMessage("a");
  list.SetFilterEnabled(true);
  list.SetFilterText("none");
  list.SetSelectedIndex(0);
  // The row exists but isn't shown, so nothing is selected, and no other row takes its place.
  EXPECT_EQ(list.GetSelectedIndex(), -1);
}

TEST_F(MessagesTest, ShowTheSameRowsAfterAMomentWithMoreRoom) {
  view.show();
  for (int i = 0; i < 100; ++i) messages.AppendMessage("old");
  view.SetTopRow(80);
  // All 100 rows fit into this height, which leaves no room to scroll; the old top row has to be
  // remembered for when the view shrinks again.
  view.resize(300, 4000);
  view.resize(300, 200);
  EXPECT_EQ(view.TopRow(), 80);
}

TEST_F(MessagesTest, ShowAHitFarInItsLineUntilTheUserScrollsThere) {
  // An unusual background, so that a single pixel of it in the first row proves that the hit is
  // drawn.
  TFountainColor& colours = *test.host.editorProps.DefProp.View->Colors->Hit;
  colours.BkColor = 0x123456;
  const std::string before = "a.txt(1): " + std::string(1000, 'x');
  // The hit's position counts from 1, hence the size plus one. It lies behind 1000 letters, far
  // outside a view 300 wide.
  messages.List().Add(new TBoldMessageObject(test.host, before + "hit", int(before.size()) + 1, 3, "a.txt", 1, true),
                      true);
  const auto showsHit = [&] {
    const QImage picture = view.viewport()->grab().toImage();
    for (int x = 0; x < picture.width(); ++x)
      if (picture.pixelColor(x, 2) == ToQColor(colours.BkColor)) return true;
    return false;
  };
  EXPECT_TRUE(showsHit());
  view.horizontalScrollBar()->setValue(20);
  EXPECT_FALSE(showsHit());
}

TEST_F(MessagesTest, GiveTheFirstKeyWhatIsInSight) {
  view.show();
  for (int i = 0; i < 100; ++i) messages.AppendMessage("old");
  view.SetTopRow(50);
  // Without a current row, Down takes the top visible row, 50, and not the one after it. Home
  // still goes to the very first.
  for (const auto& [key, row] : std::vector<std::pair<int, int>>{{Qt::Key_Down, 50}, {Qt::Key_Home, 0}}) {
    view.setCurrentIndex({});
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier);
    QCoreApplication::sendEvent(&view, &press);
    EXPECT_EQ(view.FocusedRow(), row);
  }
}

TEST_F(MessagesTest, LoseTheOldestWhenTheyTakeTooMuchMemory) {
  for (const char letter : {'a', 'b', 'c', 'd'}) messages.AppendMessage(std::string(1000, letter) + "\n" + letter);
  TMessageList& list = messages.List();
  // Each letter fills two rows, a long one and a short one, so row 5 is the short c.
  view.Select(5);
  list.KeepBelow(5000);
  EXPECT_EQ(Shown(), std::string(1000, 'c') + " *c " + std::string(1000, 'd') + " d ");
  // Even a limit of 10 leaves both rows of the last message, though the long one alone has 1000
  // characters.
  list.KeepBelow(10);
  EXPECT_EQ(Shown(), std::string(1000, 'd') + " d ");
}

TEST_F(MessagesTest, KeepTheSelectionWhileTheyAreFiltered) {
  messages.AppendMessage("a err\nb\nc err x\nd x ERR");
  TMessageList& list = messages.List();
  view.SelectRows({1, 2});
  list.SetFilterText("err");
  // The text alone hides nothing until the filter is enabled.
  EXPECT_EQ(Shown(), "a err *b *c err x d x ERR ");
  list.SetFilterEnabled(true);
  EXPECT_EQ(Shown(), "a err *c err x d x ERR ");
  list.SetFilterText("err x");
  EXPECT_EQ(Shown(), "*c err x d x ERR ");
  // Without the condition the text is sought as one piece: "c err x" contains "err x", while "d x
  // ERR" has both words but in the other order.
  list.SetAndCondition(false);
  EXPECT_EQ(Shown(), "*c err x ");
  // New rows pass through the filter at once: only "an err x" has the text, and the selection of c
  // stays.
  messages.AppendMessageStrings({"new", "", "an err x"});
  EXPECT_EQ(Shown(), "*c err x an err x ");
  list.SetAndCondition(true);
  list.SetMatchCase(true);
  list.SetFilterText("ERR");
  EXPECT_EQ(Shown(), "d x ERR ");
  list.SetFilterText(" ");
  // A filter of blanks alone lets everything through: four messages at first and three later.
  EXPECT_EQ(view.RowCount(), 7);
  messages.ClearMessages();
  EXPECT_EQ(view.RowCount(), 0);
}

TEST_F(MessagesTest, ShowAmongTheOthersWhatAFilterHasFound) {
  view.show();
  for (int i = 0; i < 1000; ++i) messages.AppendMessage(i == 500 ? "found" : "other");
  messages.List().SetFilterEnabled(true);
  messages.List().SetFilterText("found");
  // Row 0 of the filtered list is message 500. With the filter gone it has to be selected under
  // its own number and lie within view.
  view.Select(0);
  messages.List().SetFilterText("");
  EXPECT_EQ(view.SelectedRow(), 500);
  EXPECT_TRUE(view.TopRow() <= 500 && 500 < view.TopRow() + view.VisibleRowCount()) << view.TopRow();
}

TEST_F(MessagesTest, ShareTheirFilterHistory) {
  TMessageList other(test.host);
  using Texts = std::vector<std::string>;
  for (const char* text : {"c", "b", "a", "d"}) messages.List().AddFilterCandidate(text, 3);
  // The newest comes first and only three are kept, so c falls out. Adding b again moves it to the
  // front instead of listing it twice.
  EXPECT_EQ(other.GetFilterCandidates(), (Texts{"d", "a", "b"}));
  other.AddFilterCandidate("b", 3);
  EXPECT_EQ(messages.List().GetFilterCandidates(), (Texts{"b", "d", "a"}));
}

class TagJumpTest : public testing::Test {
 protected:
  std::string Places(const std::string& text) {
    std::string places;
    for (const TagJumpCandidate& place : jumps.ExtractTagJumpCandidates(text))
      places += place.fileName + ":" + std::to_string(place.line) + " ";
    return places;
  }

  TestHost test;
  MessageJumps jumps{test.host};
};

TEST_F(TagJumpTest, FindThePlaceAndTheErrorInEachForm) {
  ErrorRecognizer errors("/error/i");
  for (const MessageForm& form : MessageForms()) {
    const std::vector<std::string> lines = SplitLines(form.example);
    const std::vector<TagJumpCandidate> places = jumps.ExtractTagJumpCandidates(lines.back());
    // The place stands in the last line of an example. Its first line goes to IsError as well,
    // because some tools name the severity there and the place further down.
    ASSERT_EQ(places.size(), 1) << form.tool;
    EXPECT_EQ(places[0].fileName, form.file);
    EXPECT_EQ(places[0].line, form.line) << form.tool;
    EXPECT_EQ(places[0].column, form.column) << form.tool;
    EXPECT_TRUE(errors.IsError(lines.back(), lines[0])) << form.tool;
  }
  for (const char* other :
       {"a.c:1:5: warning: w", "a.c(1):W0520177:x", "data.csv: 120: rows", "x.go:12: started", "a.tex (3 pages)"})
    EXPECT_FALSE(errors.IsError(other, "")) << other;
  // The line with the place doesn't say what it is; the warning above it decides.
  EXPECT_FALSE(errors.IsError(" --> src/main.rs:4:9", "warning: unused variable: `x`"));
}

TEST_F(TagJumpTest, FindPlacesByTheProjectsPatterns) {
  // Backslashes are tried as slashes first, then the name as it was written.
  EXPECT_EQ(Places("src\\main.c(120): error C2065"), "src/main.c:120 src\\main.c:120 ");
  EXPECT_EQ(Places("a (2).c(5): f(3): x"), "a (2).c:5 a:2 ");
  EXPECT_EQ(Places("C:/a.c(5): error: f(3): x"), "C:/a.c:5 ");
  EXPECT_EQ(Places("/usr/include/c++/12/vector:5:1: error: x"), "/usr/include/c++/12/vector:5 ");
  EXPECT_EQ(Places("main.c(0): note"), "");
  EXPECT_EQ(Places("In file included from a.h:3,"), "a.h:3 ");
  EXPECT_EQ(Places("\"a.csv\",5,\"error\""), "");
  EXPECT_EQ(Places("12:30:45 done"), "");
  test.host.project.Options().WriteString("TagJumpList", "%s %d %s\r\n\r\n%s %*d %*s %d\r\n%[^ ] %d");
  EXPECT_EQ(Places("a.c 5 lib/b.c 9"), "lib/a.c:5 a.c:9 a.c:5 ");
  test.host.project.Options().WriteString("TagJumpList", "");
  // The first character of a pattern is its delimiter, and the replacement yields file and line on
  // two lines. The pattern that doesn't compile and the lone x add nothing.
  test.host.project.Options().WriteString("RegExpTagJumpList", "#(\\w+)@(\\d+)#$1\\n$2\r\n/broken(/$1/\r\nx");
  EXPECT_EQ(Places("name@7"), "name:7 ");
}

TEST_F(TagJumpTest, ShowTheLineAndTheHitInIt) {
  const std::string file = test.WriteFile("a.txt", "one\r\ntwo two\r\nthree");
  TMDIChildWrapper* document = jumps.TagJump("a.txt(2): error");
  ASSERT_TRUE(document);
  TEditor& editor = GetDocumentEditor(*document);
  EXPECT_EQ(editor.Row(), 1);
  EXPECT_TRUE(editor.GetHitSelected());
  editor.HitToSelected();
  EXPECT_EQ(editor.GetSelText(), "two two\r\n");
  // The last line ends without a line end, and nothing lies behind it.
  EXPECT_EQ(jumps.ManualTagJump(file, 500), document);
  editor.HitToSelected();
  EXPECT_EQ(editor.GetSelText(), "three");
  EXPECT_THAT(ToUtf8(test.status), testing::HasSubstr("a.txt(3)"));

  // Behind the file name the second "two" is character 10, counted from 1. In the document it
  // starts at 9: five characters for "one" and its line end, four for "two ".
  auto* hit = new TBoldMessageObject(test.host, file + "(2): two two", int(file.size()) + 10, 3, file, 2, true);
  jumps.TagJumpMessage(*hit);
  EXPECT_EQ(editor.HitSelLength(), 3);
  EXPECT_EQ(editor.GetSelStart(), 9);
  // Once the line has changed, all of it is shown.
  editor.Lines().Put(1, "two");
  jumps.TagJumpMessage(*hit);
  // The text of the message no longer matches, so the whole line is hit: three letters and the two
  // characters of its line end.
  EXPECT_EQ(editor.HitSelLength(), 5);
  // In a file that was loaded anew the line may stand elsewhere.
  test.WriteFile("a.txt", "zero\r\none\r\ntwo two\r\nthree");
  document->Reload();
  jumps.TagJumpMessage(*hit);
  EXPECT_EQ(editor.LineCol().line, 2);
  EXPECT_EQ(editor.HitSelLength(), 3);
  // No list has taken this message, so the test gives up its own reference.
  hit->Release();
  // Compilers name a column, and Python writes its places its own way.
  editor.Lines().Put(0, "int x = y;");
  EXPECT_TRUE(jumps.TagJump(file + ":1:9: error: y"));
  EXPECT_EQ(editor.LineCol(), (LinePosition{0, 8}));
  // gcc counts tabs as a terminal shows them.
  jumps.TagJump(test.WriteFile("tab.c", "\treturn x + y") + ":1:20: error: y");
  EXPECT_EQ(GetDocumentEditor(*test.host.CurrentDocument()).LineCol(), (LinePosition{0, 12}));
  jumps.TagJump(test.WriteFile("tab.go", "\treturn x + y") + ":1:13: error: y");
  EXPECT_EQ(GetDocumentEditor(*test.host.CurrentDocument()).LineCol(), (LinePosition{0, 12}));
  EXPECT_TRUE(jumps.TagJump("  File \"" + file + "\", line 3, in <module>"));
  EXPECT_EQ(editor.LineCol().line, 2);
  // Beside the current document, and where make has gone.
  test.WriteFile("b.h", "x");
  QDir(test.folder.path()).mkdir(u"sub"_s);
  test.WriteFile("sub/a.txt", "x\ny");
  EXPECT_TRUE(jumps.TagJump("b.h:1:1: error"));
  TMessageList list(test.host);
  jumps.OnFolders = [&](const TBoldMessageObject& entry) { return list.FoldersOf(entry); };
  const auto folderOf = [](const TMessageList& messages, int row) {
    const std::vector<std::string> folders = messages.FoldersOf(*messages.GetItem(row));
    return folders.empty() ? "" : folders[0];
  };
  const std::string folder = ExtractFilePath(file);
  Messages said(test.host);
  // Others are built beside that one.
  for (const std::string& line :
       {"make[1]: Entering directory '" + folder + "sub'", "make[2]: Entering directory '" + folder + "other'",
        "make[2]: Leaving directory '" + folder + "other'", std::string("a.txt:2:1: error"),
        "make[1]: Entering directory '" + folder + "third'", std::string("a.txt:2:1: error"),
        "make[1]: Leaving directory '" + folder + "sub'", std::string("a.txt:2:1: error")})
    said.AppendMessage(line);
  list.Assign(said.List());
  for (const int row : {3, 5}) {
    jumps.TagJumpMessage(*list.GetItem(row));
    // Only sub has an a.txt, so row 5 ends up there too, though third was entered later. The jump
    // leaves the full path in the message.
    EXPECT_EQ(list.GetItem(row)->FileName(), folder + "sub/a.txt");
  }
  EXPECT_EQ(list.FoldersOf(*list.GetItem(7)), std::vector{folder + "third/"});
  // The line that leaves a folder still belongs to it, while the one that enters it doesn't.
  EXPECT_EQ(folderOf(list, 2), folder + "other/");
  EXPECT_EQ(folderOf(list, 0), "");
  // That run was stopped there; the next one begins anew.
  said.List().BeginRun();
  for (const char* line :
       {"b.txt:1:1: error", "make: nothing", "ninja: Entering directory `x/build'", "../a.txt:2:1: error"})
    said.AppendMessage(line);
  EXPECT_EQ(folderOf(said.List(), 8), "");
  EXPECT_EQ(folderOf(said.List(), 3), folder + "sub/");
  EXPECT_EQ(folderOf(said.List(), 9), "");
  EXPECT_EQ(folderOf(said.List(), 11), "x/build/");
  said.List().BeginRun(folder + "other");
  said.AppendMessage("b.txt:1:1: error");
  // A run can be given a folder to start in, which holds without any make line.
  EXPECT_EQ(folderOf(said.List(), 12), folder + "other/");
  EXPECT_FALSE(jumps.TagJump("missing.c(1): error"));
  EXPECT_EQ(test.soughtOnSourcePath, "missing.c");
}

TEST_F(TagJumpTest, CompilersSpeakOfTheTextAsItWasSaved) {
  const std::string file = test.WriteFile("a.c", "one\r\ntwo\r\n");
  TMDIChildWrapper& document = test.OpenDocument(file);
  document.Activate();
  // Each call puts a line at the top and so moves all the others down by one.
  const auto typeLine = [&] { document.Window()->EditText([&] { document.Lines().Insert(0, "new"); }); };
  typeLine();
  ASSERT_TRUE(document.Window()->Save());
  typeLine();  // while it compiles
  Messages messages(test.host);
  messages.AppendOutput(file + "(3): error");
  messages.AppendMessage(file + "(4): of a macro");
  EXPECT_EQ(messages.List().GetItem(0)->GetCurrentLine(), 4);
  EXPECT_EQ(messages.List().GetItem(1)->GetCurrentLine(), 4);
  typeLine();
  // From here on both follow the text, and one more line moves each of them to 5.
  EXPECT_EQ(messages.List().GetItem(0)->GetCurrentLine(), 5);
  EXPECT_EQ(messages.List().GetItem(1)->GetCurrentLine(), 5);
  test.WriteFile("a.c", "of\r\nanother\r\nprogram\r\none\r\ntwo\r\n");
  ASSERT_TRUE(document.Reload());
  messages.AppendOutput(file + "(5): error");
  // After the reload the saved text and the shown one are the same again, so earlier typing no
  // longer shifts the number.
  EXPECT_EQ(messages.List().GetItem(2)->GetCurrentLine(), 5);
}

}  // namespace
}  // namespace vexlor
