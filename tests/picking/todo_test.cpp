#include "../dialog_answers.h"
#include "../documents/test_host.h"
#include "documents/data_module.h"
#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "picking/anchor_lists.h"
#include "picking/heading_plugins.h"
#include "picking/marker_dialog.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

namespace vexlor {
namespace {

using testing::ElementsAre;

// An empty right bracket means that the comment ends with its line. The scanner tests and the
// CLike documents share these brackets.
const std::vector<CommentBracket> c = {{"/*", "*/"}, {"//", ""}};

// Reads the whole text anew: the ScannedText is empty, so nothing known from an earlier scan can
// take part in the result.
std::vector<FoundMark> Find(const std::string& text, ScanRules rules) {
  ScannedText scanned;
  return FindMarks(scanned, RowStore::FromText(text), std::move(rules), nullptr, false).marks;
}

// A place is free when it lies in neither a comment nor a string; otherwise the answer names the
// line where that comment or string begins.
TEST(MarkScan, TellsCodeFromCommentsAndStrings) {
  const char* text =
      "/* a\r\n  b */ int c; // d\r\ns = \"/* e\"; f = 'g'; /* h */ i;\r\n"
      "#define F \\\r\n  1\r\n// \x95\\\r\nint j;\r\n";
  const struct {
    LinePosition place;
    std::optional<int> begin;
  } cases[] = {{{0, 0}, {}},  {{0, 4}, 0},  {{1, 0}, 0},  {{1, 5}, 0},   {{1, 6}, {}}, {{1, 17}, 1},
               {{2, 4}, {}},  {{2, 6}, 2},  {{2, 9}, 2},  {{2, 10}, {}}, {{2, 17}, 2}, {{2, 24}, 2},
               {{2, 30}, {}}, {{3, 0}, {}}, {{3, 11}, 3}, {{5, 5}, 5}};
  const auto find = [&](LinePosition place) { return FindCommentPlace(RowStore::FromText(text), c, place); };
  for (const auto& [place, begin] : cases) {
    EXPECT_EQ(find(place).free, !begin) << place.line << ":" << place.byte;
    EXPECT_EQ(find(place).line, begin.value_or(place.line)) << place.line << ":" << place.byte;
  }
  EXPECT_EQ(find({4, 0}).line, 3);  // joined by a backslash
  EXPECT_EQ(find({6, 0}).line, 6);  // below a character that ends in its byte
}

// Each mark is written as word, line, byte and text, so that one string shows a missing, an extra
// or a misplaced mark alike.
TEST(MarkScan, ReadsMarksInComments) {
  MarkRules rules;
  // Words are matched without regard to case, what follows a colon is not part of the word, and a
  // short word is filled up to four characters: "a:b" makes "a___" count, but not a plain "a".
  rules.SetMarkers("mark;NOTE:clRed;toolong;a:b;");
  rules.uuid = true;
  // Cases without brackets of their own use the shared ones; the case with braces replaces them.
  struct Case {
    const char *text, *marks;
    std::vector<CommentBracket> comments = c;
  };
  for (const Case& each : std::initializer_list<Case>{
           {"x = 1; // TODO: a", "TODO 0:10 a|"},
           {"// done : a\r\n// Todo:b", "DONE 0:3 a|TODO 1:3 b|"},
           {"// TODO a\r\n// TODOS: a\r\n//x TODO: a\r\nTODO: a\r\n// TERM: a\r\n// TODO", ""},
           {"/* NOTE : a\r\n   b */ // MARK:", "NOTE 0:3 a b|MARK 1:11 |"},
           {"/*\r\n\r\n TODO: x\r\n*/", "TODO 2:1 x|"},
           // A line comment ends with its line.
           {"//\r\nTODO: x", ""},
           // Comments below in the same column go on with the text.
           {"  // TODO: a\r\n  // b\r\n  // c: d\r\n", "TODO 0:5 a b|"},
           {"  // TODO: a\r\n// b", "TODO 0:5 a|"},
           // No comment begins in a string, and an apostrophe alone begins none.
           {"s = \"a\\\"/*\"; // TODO: b", "TODO 0:16 b|"},
           {"u = 'http://TODO: a'", ""},
           {"it's // TODO: a", "TODO 0:8 a|"},
           // Without an end it stops at the end of the text.
           {"/* TODO: a\r\nb", "TODO 0:3 a b|"},
           {"// 01234567-89ab-cdef-0123-456789ABCDEF box", " 0:3 01234567-89ab-cdef-0123-456789ABCDEF  box|"},
           {"// 01234567-89ab-cdef-0123-456789ABCDEFx", ""},
           // Some characters end with the byte of a bracket.
           {"{ TODO: マーク } マ{ NOTE: b", "TODO 0:2 マーク|NOTE 0:21 b|", {{"{", "}"}}},
           {"// a: short words are filled up\r\n// a___: b", "A___ 1:3 b|"},
       }) {
    std::string marks;
    // Byte columns count in the program's own encoding, hence the conversion from UTF-8. In the
    // case with braces the three kana take two bytes each: 8 bytes before them, 6 for them, 3 up
    // to the next kana, 2 for it and 2 for the bracket and blank put NOTE at byte 21.
    for (const FoundMark& mark : Find(FromUnicode(QString::fromUtf8(each.text)), {each.comments, rules}))
      marks += (mark.code ? WordOfMark(mark.code) : "") + " " + std::to_string(mark.place.line) + ":" +
               std::to_string(mark.place.byte) + " " + mark.text + "|";
    EXPECT_EQ(marks, FromUnicode(QString::fromUtf8(each.marks))) << each.text;
  }
}

// A word can count for several reasons, and KindOf has to settle on one list for it, or none.
TEST(MarkScan, KnowsWhichWordsCount) {
  MarkRules rules;
  rules.SetMarkers("MARK;TODO;TERM");
  rules.excluded = {CodeOfMark("MARK"), TodoCode, TermCode};
  const auto kinds = [&] {
    std::vector<AnchorKind> kinds;
    for (const char* word : {"MARK", "TODO", "DONE", "TERM"}) kinds.push_back(rules.KindOf(CodeOfMark(word)));
    return kinds;
  };
  // What is both a mark word and TODO is a mark, however it came to count.
  EXPECT_THAT(kinds(), ElementsAre(AnchorKind::None, AnchorKind::Marker, AnchorKind::Todo, AnchorKind::None));
  rules.term = true;
  rules.todo = false;
  EXPECT_THAT(kinds(), ElementsAre(AnchorKind::None, AnchorKind::None, AnchorKind::None, AnchorKind::Term));
}

// After any edit the marks are those that reading the whole text anew finds.
TEST(MarkScan, GoesOnFromWhatItKnows) {
  // The fixed seed repeats the same edits in every run, so that a failure can be reproduced by its
  // edit number.
  std::mt19937 random(3);
  // Gives 0 to limit - 1; the limit must not be 0.
  const auto below = [&](std::size_t limit) { return static_cast<int>(random() % limit); };
  const std::vector<std::string> pieces = {"int f() {", "  x;", "  // TODO: a", "  // b", "/* NOTE: c",
                                           "*/",        "",     "//",           "}"};
  MarkRules marks;
  marks.SetMarkers("NOTE");
  // Once with headings matched in the text as it is, once in free format with the comments
  // discarded, where a heading may span rows.
  for (const bool freeFormat : {false, true}) {
    const ScanRules rules{
        c, marks, {.patterns = {"^[a-z]+ .*"}, .discardComments = freeFormat, .freeFormat = freeFormat}};
    RowStore rows;
    // Most rows are plain code, and one in fifty is drawn from all the pieces. Brackets are thus
    // rare enough at first for an edit to have a limited reach.
    for (int i = 0; i < 3000; ++i) rows.Insert(i, i % 50 == 0 ? pieces[below(9)] : pieces[below(2)], raCrlf);
    ScannedText known;
    // This list is kept by the test as a caller would keep it: read in full once and from then on
    // patched with what the later scans report.
    std::vector<FoundMark> all = FindMarks(known, rows, rules, nullptr, false).marks;
    int read = 0;
    for (int edit = 0; edit < 100; ++edit) {
      // The last row stays, as it is never a wrapped one.
      const int row = below(rows.Count() - 1);
      // Usually takes away no row or one, and about once in sixty edits up to 599. The limit keeps
      // the last row: with 10 rows and row 7 at most 2 can go.
      rows.Erase(row, std::min(below(60) == 0 ? below(600) : below(2), rows.Count() - 1 - row));
      for (int i = below(3); i > 0; --i) rows.Insert(row, pieces[below(9)], below(8) == 0 ? raWrapped : raCrlf);
      // Leaves every third edit unread, so that the next scan has to catch up with two at once:
      // edit 4 is read together with edit 3.
      if (edit % 3 == 0) continue;
      FoundMarks found = FindMarks(known, rows, rules, nullptr, false);
      // Both bounds are looked up while the marks still carry their old line numbers, so this has
      // to come before the shift below. What lies between them is replaced by the new marks.
      const auto first = std::ranges::lower_bound(all, found.firstLine, {}, [](auto& each) { return each.place.line; });
      const auto end = std::ranges::lower_bound(all, found.endLine, {}, [](auto& each) { return each.place.line; });
      for (auto mark = end; mark != all.end(); ++mark)
        mark->place.line += found.moved, mark->textPlace.line += found.moved;
      // Inserting where the old ones were erased keeps the list in order of lines, on which the
      // searches of the next round rely.
      all.insert(all.erase(first, end), found.marks.begin(), found.marks.end());
      // An empty ScannedText forces a full reading, which serves as the measure for the patched
      // list.
      ScannedText nothing;
      ASSERT_TRUE(all == FindMarks(nothing, rows, rules, nullptr, false).marks) << edit;
      // The end can lie beyond the last line, so it is cut to the line count before the lines read
      // are added up.
      read += std::min(found.endLine, rows.LineCount()) - found.firstLine;
    }
    EXPECT_LT(read, 100 * 2000);
  }
}

TEST(MarkScan, FindsHeadings) {
  const std::string text =
      "int a(int b) {\r\n  x;\r\n}\r\nif (a)\r\n/* c\r\nlong */ d // TODO: e\r\nvoid f(\r\n int g) {\r\n";
  const auto headings = [&](const HeadingRules& rules) {
    std::vector<std::string> found;
    for (const FoundMark& mark : Find(text, {c, {}, rules}))
      found.push_back(std::to_string(mark.place.line) + " " + mark.text);
    return found;
  };
  // A pattern need not cover the line: "^[a-z]+" matches just "int", yet the heading is the whole
  // line. The exclusion drops "if (a)", and "long" counts although it stands in a comment.
  EXPECT_THAT(headings({.patterns = {"^[a-z]+", "^int.*"}, .exclusions = {"^if"}}),
              ElementsAre("0 int a(int b) {", "5 long */ d // TODO: e", "5 e", "6 void f("));
  EXPECT_THAT(headings({.patterns = {"^[a-z]+"}, .discardComments = true}),
              ElementsAre("0 int a(int b) {", "3 if (a)", "5 e", "6 void f("));
  // A heading goes on while more of it matches.
  EXPECT_THAT(headings({.patterns = {"^[a-z]+ [a-z]\\([a-z ]*\\)?"}, .freeFormat = true}),
              ElementsAre("0 int a(int b) {", "5 e", "6 void f( int g) {"));
}

// A document type that knows comment brackets and nothing else, with no parser, so that the
// results depend on the marks alone.
class CLike : public TVXFountain {
 public:
  using TVXFountain::TVXFountain;

 protected:
  void InitBracketItems() override {
    for (const CommentBracket& bracket : c) CommentBrackets.Add(bracket.left, bracket.right);
  }
  std::unique_ptr<TFountainParser> NewParser() override { return nullptr; }
};

class TodoTest : public testing::Test {
 protected:
  // The extensions must be set before a document is opened, as the tests open theirs as "a.c" and
  // "b.c". The view gets a size of its own because no layout gives it one.
  TodoTest() {
    kind = MakeFountain<CLike>(&test.editorProps);
    kind->SetFileExts("c", "h");
    view.resize(300, 200);
    todo.SetListView(&view);
  }
  // Documents go first, while the lists, the view and their type still exist. Deleting one takes
  // it out of the host, which is what ends the loop.
  ~TodoTest() override {
    while (test.Count() > 0) delete test.Document(0);
  }

  // On return the document has been read and its marks are in the lists.
  TMDIChildWrapper& Open(const std::string& name, const std::string& text) {
    TMDIChildWrapper& document = test.NewDocument(name, text);
    document.Anchors().StartRecognize();
    Wait();
    return document;
  }
  // Runs the event loop until no document is being read or has its timer running. The timer counts
  // as busy because after an edit the reading has yet to begin. After 20 seconds it gives up, so a
  // reading that hangs leads to a failed comparison instead of a test without end.
  void Wait() {
    QElapsedTimer time;
    time.start();
    const auto busy = [this] {
      return std::ranges::any_of(
          test.documents, [](auto* each) { return each->Anchors().IsRecognizing() || each->Timer().isActive(); });
    };
    while (busy() && time.elapsed() < 20000) QApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
  }
  // The texts of the rows, and which are selected.
  std::vector<std::string> Shown() {
    std::vector<std::string> shown;
    for (int row = 0; row < view.RowCount(); ++row)
      shown.push_back((view.IsSelected(row) ? "*" : "") + todo.GetItem(row)->mark.text);
    return shown;
  }

  TestHost test;
  std::unique_ptr<CLike> kind;
  VirtualList view;
  AnchorLists lists{test.host};
  // Refers into the lists and therefore has to be declared after them.
  TTodoAnchorList& todo = lists.List(AnchorKind::Todo);
};

TEST_F(TodoTest, FollowsWhatIsTyped) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: m\r\n\r\n// TODO: z\r\n");
  EXPECT_THAT(Shown(), ElementsAre("m", "z"));
  // Selects "z" so that the comparisons below show the selection staying with the mark and not
  // with the row number: it moves from row 1 to 2 and back.
  view.Select(1);

  TEditor& editor = GetDocumentEditor(document);
  editor.SetRowCol({1, 0});
  GetDocumentWindow(document).SetSelText("// TODO: b\r\n");
  Wait();
  EXPECT_THAT(Shown(), ElementsAre("b", "m", "*z"));
  GetDocumentWindow(document).Undo();
  Wait();
  EXPECT_THAT(Shown(), ElementsAre("m", "*z"));

  // Done ones come after the open ones, so "a" is last although its text sorts first.
  Open("b.c", "// DONE: a\r\n// TODO: y");
  EXPECT_THAT(Shown(), ElementsAre("m", "y", "*z", "a"));
  // The marks of a deleted document leave the list at once, and the selection that was on "z"
  // passes to no other row.
  delete &document;
  EXPECT_THAT(Shown(), ElementsAre("y", "a"));
}

// Lines that begin with "#" are its headings, and it knows the comments that begin in the first column.
class OutlineRun : public HeadingRun {
 public:
  // Notes its Id at the start and a 0 at its end, so the last entry tells whether the run is over.
  explicit OutlineRun(std::vector<std::uint32_t>& runs) : runs_(runs) { runs.push_back(Id); }
  ~OutlineRun() override { runs_.push_back(0); }
  void Line(int line, const std::string& text) override {
    // No run has this Id; the heading must not appear in any list.
    TellHeading(runs_[0] + 1000, line, "of nobody");
    if (text.starts_with("#")) TellHeading(Id, line, text.substr(1));
    if (text.starts_with("//")) EXPECT_EQ(TellComment(Id, line, 0), text.starts_with("// TODO:"));
    // With -1 as the byte the line itself becomes a heading: "all" has no "#" and is listed all
    // the same.
    if (text == "all") EXPECT_TRUE(TellComment(Id, line, -1));
    // A byte behind the end of the line and lines outside the text are refused.
    EXPECT_FALSE(TellComment(Id, line, 100) || TellComment(Id, -1, 0) || TellComment(Id, 100, 0));
    TellHeading(Id, 100, "nowhere");
  }

 private:
  std::vector<std::uint32_t>& runs_;
};

class Outline : public HeadingPlugins {
 public:
  std::unique_ptr<HeadingRun> Begin(TMDIChildWrapper& document) override {
    // Without a run the document is read by the usual rules, which is how "word" of b.c becomes a
    // heading while the same line in a.c does not.
    return GetDocumentFileName(document) == "a.c" ? std::make_unique<OutlineRun>(runs) : nullptr;
  }
  std::vector<std::uint32_t> runs;
};

TEST_F(TodoTest, LeavesHeadingsToPlugins) {
  Outline outline;
  lists.Plugins = &outline;
  // Headings of both documents are to be listed, not just those of the current one.
  test.host.environment.recognizeWordHeaderCurrentOnly = false;
  const auto headings = [&] {
    lists.List(AnchorKind::Todo).SetListView(nullptr);
    lists.List(AnchorKind::Header).SetListView(&view);
    std::vector<std::string> texts;
    for (int row = 0; row < view.RowCount(); ++row)
      texts.push_back(lists.List(AnchorKind::Header).GetItem(row)->mark.text);
    return texts;
  };
  Open("b.c", "word\r\n");
  test.events.clear();
  TMDIChildWrapper& document = Open("a.c", "word\r\n#2\r\n// TODO: x\r\n // TODO: y\r\n// z\r\nall\r\n#1");
  // "y" is missing because its comment begins in the second column, and the plugin told of none
  // there.
  EXPECT_THAT(Shown(), ElementsAre("x"));
  EXPECT_THAT(headings(), ElementsAre("1", "2", "all", "word"));
  EXPECT_EQ(outline.runs.back(), 0) << "the run has ended";
  EXPECT_THAT(std::vector(test.events.end() - 3, test.events.end()), ElementsAre("29", "28", "30"));
  // The run with this Id is over; "late" must not show up in the list compared below.
  TellHeading(outline.runs[0], 0, "late");

  // It hears of the whole text each time.
  document.Lines().Put(1, "#3");
  Wait();
  EXPECT_THAT(headings(), ElementsAre("1", "3", "all", "word"));
}

// Asks the main thread for something at each line.
class Asking : public HeadingPlugins {
 public:
  // Line is called on the reading thread. It counts first and then waits for the main thread, so a
  // count above 0 means that the run is at its request or about to make it.
  struct Run : HeadingRun {
    explicit Run(std::atomic<int>& lines) : lines(lines) {}
    void Line(int, const std::string&) override {
      ++lines;
      Synchronize([] {});
    }
    std::atomic<int>& lines;
  };
  std::unique_ptr<HeadingRun> Begin(TMDIChildWrapper&) override { return std::make_unique<Run>(lines); }
  // Atomic because the reading thread counts while the main thread looks.
  std::atomic<int> lines = 0;
};

TEST_F(TodoTest, EndsWhileAPluginWaitsForTheMainThread) {
  // Static because the reading still goes on when the test body ends, and a local plugin would be
  // gone by then.
  static Asking asking;
  lists.Plugins = &asking;
  test.host.environment.recognizeWordHeaderCurrentOnly = false;
  // Open would wait for the end of the reading, so the document is made directly. The main thread
  // then handles no events, and the destructor of the fixture deletes the document while the
  // request is pending. The test passes by coming to its end.
  test.NewDocument("a.c", "1\r\n2\r\n").Anchors().StartRecognize();
  while (asking.lines == 0) std::this_thread::yield();
}

// Wants the document read again while that is about to begin.
class Impatient : public HeadingPlugins {
 public:
  std::unique_ptr<HeadingRun> Begin(TMDIChildWrapper& document) override {
    // The flag is set before the call, so a Begin that comes out of this StartRecognize doesn't
    // ask again.
    if (!std::exchange(asked, true)) document.Anchors().StartRecognize();
    return nullptr;
  }
  bool asked = false;
};

// Two readings that both delivered would list "x" twice.
TEST_F(TodoTest, ReadsADocumentOnceThoughAPluginAsksMeanwhile) {
  Impatient impatient;
  lists.Plugins = &impatient;
  test.host.environment.recognizeWordHeaderCurrentOnly = false;
  Open("a.c", "// TODO: x\r\n");
  EXPECT_TRUE(impatient.asked);
  EXPECT_THAT(Shown(), ElementsAre("x"));
}

TEST_F(TodoTest, SelectsByKeys) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: a\r\n// TODO: b\r\n// TODO: c\r\n");
  // Sends the key to the view directly, so it needs neither focus nor a window in front.
  const auto press = [this](int key, Qt::KeyboardModifiers modifiers) {
    QKeyEvent event(QEvent::KeyPress, key, modifiers);
    QApplication::sendEvent(&view, &event);
  };
  // The range starts here and keeps this end: Up with Shift reaches row 1, Home with Shift row 0,
  // and row 2 stays in both.
  view.Select(2);
  press(Qt::Key_Up, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("a", "*b", "*c"));
  press(Qt::Key_Home, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("*a", "*b", "*c"));
  press(Qt::Key_Home, Qt::NoModifier);
  EXPECT_THAT(Shown(), ElementsAre("*a", "b", "c"));

  // "A" sorts before "a" and pushes it down to row 1. The start of the range has to move along, or
  // the next key would extend from row 0.
  GetDocumentEditor(document).SetRowCol({0, 0});
  GetDocumentWindow(document).SetSelText("// TODO: A\r\n");
  Wait();
  press(Qt::Key_Down, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("A", "*a", "*b", "c"));
  // Also from one of several that were chosen one by one, and from one that a command has selected by a key with Shift.
  view.SetPlace({.focused = 2, .selected = {0, 2}});
  // The range starts at the focused row 2 and reaches row 3; row 0, chosen on its own, is given
  // up.
  press(Qt::Key_Down, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("A", "a", "*b", "*c"));
  view.Select(1);
  press(Qt::Key_Up, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("*A", "*a", "b", "c"));
}

TEST_F(TodoTest, SelectsByMouse) {
  Open("a.c", "// TODO: a\r\n// TODO: b\r\n// TODO: c\r\n// TODO: d\r\n");
  QWidget& rows = *view.viewport();
  // Aims at the middle of a row, also of one that doesn't exist. As Qt reports it, a move names no
  // button while the left one is held, and a release names the left one with none held any more.
  const auto send = [&](QEvent::Type type, int row, Qt::KeyboardModifiers modifiers = {}) {
    const QPointF at(20, (row + 0.5) * view.RowHeight());
    QMouseEvent event(type, at, rows.mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, modifiers);
    QApplication::sendEvent(&rows, &event);
  };
  send(QEvent::MouseButtonPress, 0);
  send(QEvent::MouseButtonRelease, 0);
  // The range must start at this row, not at row 0, where the mouse was last pressed.
  view.Select(1);
  send(QEvent::MouseButtonPress, 3, Qt::ShiftModifier);
  send(QEvent::MouseMove, 3, Qt::ShiftModifier);  // no hand holds still
  send(QEvent::MouseButtonRelease, 3, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("a", "*b", "*c", "*d"));
  send(QEvent::MouseButtonPress, 5);  // below the rows
  // A drag that begins below the four rows takes in all from the last one up to the pointer, here
  // rows 3 and 2.
  send(QEvent::MouseMove, 2);
  send(QEvent::MouseButtonRelease, 2);
  EXPECT_THAT(Shown(), ElementsAre("a", "b", "*c", "*d"));
  // A click in the empty part must leave no start behind: after Select(0) the range runs from row
  // 0 to row 1.
  send(QEvent::MouseButtonPress, 5);
  send(QEvent::MouseButtonRelease, 5);
  view.Select(0);
  send(QEvent::MouseButtonPress, 1, Qt::ShiftModifier);
  send(QEvent::MouseMove, 1, Qt::ShiftModifier);
  send(QEvent::MouseButtonRelease, 1, Qt::ShiftModifier);
  EXPECT_THAT(Shown(), ElementsAre("*a", "*b", "c", "d"));
}

TEST_F(TodoTest, JumpsWhereTheTextIsNow) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: one\r\n  // TODO:  two\r\n");
  view.Select(1);
  TEditor& editor = GetDocumentEditor(document);
  editor.SetRowCol({0, 0});
  GetDocumentWindow(document).SetSelText("\r\n\r\n");
  // Before the list has followed.
  const auto selected = lists.Selected(AnchorKind::Todo);
  ASSERT_EQ(selected.size(), 1u);
  lists.GoTo(*selected[0]);
  EXPECT_EQ(editor.RowCol(), (RowPosition{3, 12}));
}

TEST_F(TodoTest, TogglesInTheTextWithOneStepToUndo) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: one\r\n/* todo: two */\r\n// DONE: x\r\n");
  view.SelectRange(0, 2);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(document.Lines().GetTextStr(), "// DONE: one\r\n/* done: two */\r\n// TODO: x\r\n");
  EXPECT_THAT(Shown(), ElementsAre("*x", "*one", "*two"));
  GetDocumentWindow(document).Undo();
  EXPECT_EQ(document.Lines().GetTextStr(), "// TODO: one\r\n/* todo: two */\r\n// DONE: x\r\n");

  // The mark has gone since: nothing else may change in its place.
  Wait();
  view.Select(0);
  document.Lines().Put(0, "// other");
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(document.Lines().GetTextStr(), "// other\r\n/* todo: two */\r\n// DONE: x\r\n");
}

TEST_F(TodoTest, TogglesInTheRightLineWhenASelectionFloatsAndComesBack) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: a\r\nint value = 1;\r\n// TODO: b");
  TMDIChild& window = GetDocumentWindow(document);
  // The first line takes 10 characters and its break 2, so the selection starts at 12. The 26
  // characters are 14 of the second line, 2 of its break and 10 of the last line.
  GetDocumentEditor(document).SetSelStart(12);
  GetDocumentEditor(document).SetSelLength(26);
  window.Group().SetFloating(window, true);
  view.Select(0);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  ASSERT_EQ(document.Lines().GetTextStr(), "int value = 1;\r\n// TODO: b") << "the other one isn't in this part";
  EXPECT_THAT(Shown(), ElementsAre("*b"));
  window.Group().SetFloating(window, false);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(document.Lines().GetTextStr(), "// TODO: a\r\nint value = 1;\r\n// DONE: b");
}

TEST_F(TodoTest, TogglesNothingInATextThatHasTakenThePlaceOfItsOwn) {
  TMDIChildWrapper& document = Open("a.c", "int value = 1;\r\n// TODO: a\r\n");
  TMDIChildWrapper& other = Open("b.c", "// TODO: b\r\n");
  view.Select(0);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  // Both marks stay listed after the join. Ticking off "b" must then leave the text of a.c as it
  // is.
  GetDocumentWindow(other).JoinGroup(GetDocumentWindow(document));
  EXPECT_THAT(Shown(), ElementsAre("b", "*a"));
  view.Select(0);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(document.Lines().GetTextStr(), "int value = 1;\r\n// DONE: a\r\n");
  // The text that stays keeps its steps.
  lists.UndoEdit();
  EXPECT_EQ(document.Lines().GetTextStr(), "int value = 1;\r\n// TODO: a\r\n");
}

TEST_F(TodoTest, KeepsChangedOnesSelectedAmongOthersOfTheSameText) {
  Open("a.c", "// TODO: b\r\n// TODO: b\r\n// TODO: b\r\n// TODO: c\r\n// TODO: b\r\n");
  view.SelectRows({0, 2, 3});
  const auto marks = lists.Selected(AnchorKind::Todo);
  lists.EditLines({marks[0], marks[2]},
                  [](const FoundMark& mark, std::string& line) { line.insert(mark.textPlace.byte, "a "); });
  EXPECT_THAT(Shown(), ElementsAre("*a b", "*a b", "b", "*b", "c"));
}

TEST_F(TodoTest, SortsAndFilters) {
  Open("b.c", "// TODO: b 2\r\n// TODO: a 1\r\n");
  TMDIChildWrapper& second = Open("a.c", "// TODO: c 1\r\n");
  EXPECT_THAT(Shown(), ElementsAre("a 1", "b 2", "c 1"));
  todo.Sort({.mode = AnchorOrder::TextDown});
  EXPECT_THAT(Shown(), ElementsAre("c 1", "b 2", "a 1"));
  // Groups by document, a.c before b.c, and keeps the order of lines within one: "b 2" stands
  // above "a 1".
  todo.Sort({.mode = AnchorOrder::Module});
  EXPECT_THAT(Shown(), ElementsAre("c 1", "b 2", "a 1"));
  // The active document comes first here, so b.c moves ahead of a.c.
  todo.Sort({.mode = AnchorOrder::Module, .active = test.Document(0), .previous = &second});
  EXPECT_THAT(Shown(), ElementsAre("b 2", "a 1", "c 1"));

  view.Select(2);
  todo.SetFilterEnabled(true);
  todo.SetFilterText("1");
  EXPECT_THAT(Shown(), ElementsAre("a 1", "*c 1"));
  // The changed text doesn't pass the filter any more, so the row goes and its selection with it.
  second.Lines().Put(0, "// TODO: c 3");
  Wait();
  EXPECT_THAT(Shown(), ElementsAre("a 1"));
  // An empty filter text lets everything pass, even while the filter is enabled.
  todo.SetFilterText("");
  EXPECT_THAT(Shown(), ElementsAre("b 2", "a 1", "c 3"));
  // Nothing else is selected in place of what doesn't pass.
  view.Select(0);
  todo.SetFilterText("3");
  EXPECT_THAT(Shown(), ElementsAre("c 3"));
}

// They come from their thread in order, whatever is alike in them.
TEST_F(TodoTest, ListsTheHeadingsOfTheDocumentInFront) {
  std::mt19937 random(1);
  // Pieces that differ just in case or kind of blank, and some beyond ASCII, make many texts that
  // are alike or nearly so.
  const std::string parts[] = {"a", "A", " ", "\t", "b", "z", "\xb1", FromUnicode(u"あ"), FromUnicode(u"ソ"), "ab  cd"};
  std::string text = "// TODO: x\r\n";
  for (int i = 0; i < 300; ++i) {
    text += 'a';
    // Adds 0 to 11 pieces. About one line in twelve is a plain "a", some 25 of the 300, so the
    // order of equal texts is put to the test.
    for (int length = random() % 12; length > 0; --length) text += parts[random() % std::size(parts)];
    text += "\r\n";
  }
  const TTodoAnchorList& headings = lists.List(AnchorKind::Header);
  const auto openInFront = [this](const std::string& name, const std::string& text) -> TMDIChildWrapper& {
    // Set before the opening: a new document gets the present count as its index and so is the one
    // in front from the start.
    test.active = test.Count();
    TMDIChildWrapper& document = Open(name, text);
    lists.KeepHeadingsOf(document);
    return document;
  };
  for (const AnchorOrder::Mode mode : {AnchorOrder::Text, AnchorOrder::Module}) {
    lists.List(AnchorKind::Header).Sort({.mode = mode});
    const TMDIChildWrapper& document = openInFront("a.c", text);
    ASSERT_EQ(headings.Count(), 300);
    for (int row = 1; row < headings.Count(); ++row) {
      const FoundMark &above = headings.GetItem(row - 1)->mark, &mark = headings.GetItem(row)->mark;
      // Sorted by text, equal texts must be in order of place. Sorted by module the texts don't
      // matter, and place alone decides.
      const int texts = mode == AnchorOrder::Text ? CompareAnchorTexts(above.text, mark.text) : 0;
      EXPECT_TRUE(texts < 0 || (texts == 0 && above.place < mark.place)) << above.text << "|" << mark.text;
    }
    openInFront("b.c", "word\r\n");
    ASSERT_EQ(headings.Count(), 1);
    EXPECT_EQ(headings.GetItem(0)->mark.text, "word");
    // The mark of a.c stays, as only headings depend on which document is in front.
    EXPECT_EQ(todo.Count(), 1);
    // Both documents go, so that the next order starts with empty lists.
    delete &document;
    delete test.Document(0);
  }

  // Those of documents that were in front before stay if the user wants it, also when one is looked through again.
  test.host.environment.recognizeWordHeaderCurrentOnlyStacking = true;
  TMDIChildWrapper& before = openInFront("a.c", "one\r\n");
  test.active = test.Count();
  Open("b.c", "two\r\n");
  // This document is no longer in front when it is read again; its new heading must replace the
  // old one and stay listed.
  before.Lines().Put(0, "more");
  Wait();
  ASSERT_EQ(headings.Count(), 2);
  EXPECT_EQ(headings.GetItem(0)->mark.text, "more");
}

TEST_F(TodoTest, SortsUuidsByTheirCaptionsAndGivesThemWords) {
  MarkRules rules = lists.Rules();
  rules.uuid = true;
  lists.SetRules(rules);
  const std::string guid = "-0000-0000-0000-000000000000";
  TMDIChildWrapper& document = Open("a.c", "// 0000000c" + guid + " b\r\n// 0000000b" + guid + "\r\n// 0000000d" +
                                               guid + " a\r\n/* 0000000a" + guid + " */\r\n");
  todo.SetListView(nullptr);
  lists.List(AnchorKind::Uuid).SetListView(&view);
  std::string order;
  for (int row = 0; row < 4; ++row) order += lists.List(AnchorKind::Uuid).GetItem(row)->mark.text[7];
  // "d" and "c" come first by their captions "a" and "b". The two without a caption follow, in
  // order of their digits.
  EXPECT_EQ(order, "dcab");
  view.Select(2);
  lists.ChangeMarkWords(lists.Selected(AnchorKind::Uuid), [](const FoundMark&) { return TermCode; });
  EXPECT_EQ(document.Lines().Get(3), "/* TERM : 0000000a" + guid + " */");
}

// Ticking something off must not take the user to the text that it stands in.
TEST_F(TodoTest, LeavesTheUserWhereHeIs) {
  TMDIChildWrapper& here = Open("a.c", "// TODO: a\r\n");
  TMDIChildWrapper& there = test.NewDocument("b.c", "// TODO: b\r\n", false);
  there.Anchors().StartRecognize();
  Wait();
  test.ActivateDocument(0);
  // Row 1 is "b", which belongs to the document that isn't the current one.
  view.SelectRange(1, 1);
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(there.Lines().GetTextStr(), "// DONE: b\r\n");
  EXPECT_EQ(test.host.CurrentDocument(), &here);
}

TEST_F(TodoTest, LeavesCaretAndSelectionAtTheirTextBelowALineThatGrows) {
  TMDIChildWrapper& document = Open("a.c", "// TODO: a\r\nint alpha;\r\nint gamma;\r\n");
  TEditor& editor = GetDocumentEditor(document);
  editor.SetWordWrap(true);
  for (const auto& [mode, selected] : {std::pair(smLine, "alpha;\r\nint ga"), {smBox, "al\r\nga\r\n"}}) {
    // Taken anew in each round, because the line above has grown and wraps into more rows than
    // before.
    const int row = editor.LinesToRow(1);
    editor.SetSelectionMode(mode);
    editor.SetRowCol({row, 4});
    editor.InitSelection();
    editor.SetRowCol({row + 1, 6});
    editor.SetSelection();
    ASSERT_EQ(editor.GetSelText(), selected);
    view.Select(0);
    lists.EditLines(lists.Selected(AnchorKind::Todo),
                    [](const FoundMark&, std::string& line) { line += std::string(300, 'b'); });
    // Shows that the text below did move down, without which the two checks after it would prove
    // little.
    EXPECT_GT(editor.LinesToRow(1), row);
    EXPECT_EQ(editor.GetSelText(), selected);
    EXPECT_EQ(editor.LineCol(), (LinePosition{2, 6}));
  }

  // What was selected has gone from its line: nothing of the next one comes in its place.
  editor.SetSelStart(400);
  editor.SetSelLength(5);
  lists.EditLines(lists.Selected(AnchorKind::Todo), [](const FoundMark&, std::string& line) { line.resize(390); });
  EXPECT_EQ(editor.GetSelText(), "");
  EXPECT_EQ(editor.LineCol().line, 0);

  // Characters 5 to 7 are "DO:". With a letter put in at 3 the same places hold "ODO", so the
  // selection must not be kept there.
  editor.SetSelStart(5);
  editor.SetSelLength(3);
  lists.EditLines(lists.Selected(AnchorKind::Todo), [](const FoundMark&, std::string& line) { line.insert(3, "c"); });
  EXPECT_EQ(editor.GetSelText(), "") << "other letters stand there now";
}

TEST_F(TodoTest, LeavesProtectedTextsAlone) {
  TMDIChildWrapper& first = Open("a.c", "// TODO: one\r\n");
  TMDIChildWrapper& second = Open("b.c", "// TODO: two\r\n");
  GetDocumentEditor(first).SetReadOnly(true);
  view.SelectRange(0, 1);
  // Must exist before the toggle, as it collects the text of the message shown for the protected
  // file. The other file is changed all the same.
  DialogAnswers answers;
  lists.ToggleDone(lists.Selected(AnchorKind::Todo));
  EXPECT_EQ(answers.texts, QStringList{u"ファイル \"a.c\" は、書き込み禁止です。"_s});
  EXPECT_EQ(first.Lines().GetTextStr() + second.Lines().GetTextStr(), "// TODO: one\r\n// DONE: two\r\n");
}

TEST(MarkerDialog, EditsAWordWithItsColour) {
  TVexlorDataModule dataModule;
  struct Case {
    const char *entry, *keys, *result;
  };
  for (const Case& each : std::initializer_list<Case>{
           {"NOTE:clRed", "\r", "NOTE:clRed"},
           {"ab", "\r", "AB__"},
           // What divides the stored words is no letter.
           {"MARK", "t;o:d o\r", "TODO"},
           {"MARK", "x\x1b", "MARK"},
           // A letter takes the place of the one that is there, also where nothing is selected.
           {"MARK", ">x\r", "XARK"},
       }) {
    // Queued before the dialog exists and run by the dialog's own event loop, as EditMarkerEntry
    // returns only when the dialog is closed. Each list of keys therefore has to end with Return
    // or Escape.
    QTimer::singleShot(0, [&] {
      QWidget* dialog = QApplication::activeModalWidget();
      for (const char* key = each.keys; *key; ++key) {
        // ">" stands for the End key and so can't be typed as a character in these cases.
        const int code = *key == '\r'     ? Qt::Key_Return
                         : *key == '\x1b' ? Qt::Key_Escape
                         : *key == '>'    ? Qt::Key_End
                                          : *key;
        QKeyEvent event(QEvent::KeyPress, code, Qt::NoModifier, QString(QLatin1Char(*key)));
        QApplication::sendEvent(dialog->focusWidget(), &event);
      }
    });
    EXPECT_EQ(EditMarkerEntry(each.entry, dataModule, nullptr), each.result) << each.entry;
  }
}

}  // namespace
}  // namespace vexlor
