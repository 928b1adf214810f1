/*
 * Tests the row model behind the editor: loading, editing, undo, wrapping, row marks, colouring,
 * repainting and the line and row lists built around it. Most tests edit through a TestClient and
 * compare its Rows() string, which shows the text, the cuts and the line breaks at once. The
 * broadest one makes random edits beside a plain string that serves as the reference. Many steps
 * depend on the state left by the step before, above all in the tests of marks and colouring.
 */
#include "tests/editor/text_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {
namespace {

using testing::ElementsAre;
using testing::Pair;

// The lines of a text as the model must give them back.
std::string Normal(const std::string& text) {
  std::string normal;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // A pair counts as one break, so its first byte is skipped and the second one writes the
    // "\r\n". In "\n\r" the bytes are no pair and give two breaks.
    if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n') ++i;
    normal += text[i] == '\r' || text[i] == '\n' ? "\r\n" : std::string(1, text[i]);
  }
  return normal;
}

TEST(TextModel, LoadsEveryKindOfLineEndAndEveryByte) {
  using namespace std::string_literals;
  TestClient editor;
  // The literal with \x1A is split there because the letters c and d behind it would be read as
  // more hex digits. The s suffix keeps the zero byte, which would end a plain C string.
  for (const auto& [text, rows] : std::vector<std::pair<std::string, std::string>>{
           {"", ""},
           {"a\r\nb", "a\nb"},
           {"a\r\n", "a\n"},
           {"a\rb\nc\r\n\r\n", "a\nb\nc\n\n"},
           {"a\r", "a\n"},
           {"\n\r", "\n\n"},
           {"ab\x1A"s + "cd\0ef\ng"s, "ab\x1A"s + "cd\0ef\ng"s},
       }) {
    editor.Text().SetTextStr(text);
    EXPECT_EQ(editor.Rows(), rows);
    EXPECT_EQ(editor.Text().GetTextStr(), Normal(text));
  }
  EXPECT_FALSE(editor.info.Valid) << "loading is no edit";
}

// Random edits, undone and redone, against a plain string. Small blocks of text, wrapped and not.
TEST(TextModel, EditsLikeAStringAndUndoesExactly) {
  // A fixed seed makes each run the same, so a failing step can be reached again. Adding a piece
  // or another call of below changes all later edits.
  std::mt19937 random(7);
  auto below = [&](std::size_t limit) { return static_cast<std::size_t>(random() % limit); };
  // The sizes matter as well as the characters: 70 is wider than a wrapped row of 30, and the last
  // piece is one byte longer than RowBlock::kMaxBytes.
  const std::vector<std::string> pieces = {"a",
                                           "\r\n",
                                           "word ",
                                           "\t",
                                           "",
                                           "x\r\ny",
                                           "\r\n\r\n",
                                           FromUnicode(u"漢字。「か」な"),
                                           "\n",
                                           ".",
                                           std::string(70, 'w'),
                                           std::string(3000, 'q'),
                                           std::string(RowBlock::kMaxBytes + 1, 'l')};
  for (bool wrap : {false, true}) {
    TestClient editor;
    TEditorScreenStrings& rows = editor.Text();
    // Room for all 200 steps. With a shorter history the undo loop below could not get back to the
    // first state.
    rows.UndoObj().SetListMax(100000);
    TEditorWrapOption& option = rows.WrapOption();
    option.WordBreak = option.Leading = option.FollowPunctuation = true;
    option.WrapByte = 30;
    rows.SetWordWrap(wrap);
    std::string text;
    for (int i = 0; i < 1500; ++i) text += "line " + std::to_string(i) + (i % 7 ? "\r\n" : " and some more of it\r\n");
    rows.SetTextStr(text);

    std::vector<std::string> states = {editor.Rows()};
    for (int step = 0; step < 200; ++step) {
      // The + 1 lets an edit begin at the very end of the text.
      std::size_t from = below(text.size() + 1);
      // Steps 49, 99, 149 and 199 may remove up to 8999 bytes and so reach across many rows; the
      // others remove 39 at most.
      std::size_t length = step % 50 == 49 ? below(9000) : below(40);
      std::size_t to = std::min(text.size(), from + length);
      // Moves a place between "\r" and "\n" to before the pair. Half a line break cannot be
      // replaced in the model, while the plain string would allow it, and the two would part.
      auto whole = [&](std::size_t at) { return at > 0 && at < text.size() && text[at] == '\n' ? at - 1 : at; };
      from = whole(from);
      to = std::max(from, whole(to));
      const std::string& piece = pieces[below(pieces.size())];
      if (from == to && piece.empty()) continue;  // no edit, so nothing to undo
      rows.ReplaceText(rows.PositionAt(0, from), rows.PositionAt(0, to), piece);
      // The model stores each line end as "\r\n", so the reference must take the piece in that
      // form too.
      text.replace(from, to - from, Normal(piece));
      ASSERT_EQ(rows.GetTextStr(), text) << "step " << step;
      ASSERT_EQ(rows.TextLength(), static_cast<std::int64_t>(text.size()));
      states.push_back(editor.Rows());
    }
    // The decrement is part of the test, so the walk starts at the state before the last edit and
    // ends at 0: with three states it visits 1 and then 0.
    for (std::size_t i = states.size() - 1; i-- > 0;) {
      rows.Undo();
      ASSERT_EQ(editor.Rows(), states[i]) << "undo " << i;
    }
    EXPECT_FALSE(rows.UndoObj().CanUndo());
    for (std::size_t i = 1; i < states.size(); ++i) {
      rows.Redo();
      ASSERT_EQ(editor.Rows(), states[i]) << "redo " << i;
    }
    for (int row : {0, 1, 500, rows.GetCount() - 1}) {
      EXPECT_EQ(rows.OffsetToRow(rows.RowToOffset(row)), row);
      // Several rows can belong to one line, so the way back leads to the first row of the line
      // and not always to the row itself.
      EXPECT_EQ(rows.LinesToRow(rows.RowToLines(row)), rows.RowStart(row));
    }
  }
}

TEST(TextModel, RepaintsOnlyWhatAnEditChanged) {
  TestClient editor;
  std::string text;
  for (int i = 0; i < 100; ++i) text += "row\r\n";
  editor.Text().SetTextStr(text);
  editor.Text().UpdateBrackets(0);

  editor.Text().UpdateList(3, 1, "rows\r\n");
  EXPECT_THAT(editor.repainted, ElementsAre(Pair(3, 3)));
  EXPECT_TRUE(editor.scrolled.empty());

  editor.Text().ReplaceText({3, 0}, {3, 0}, "a\r\nb\r\n");
  // The two new lines push the old row 3 down to row 5, and what was already drawn is moved by 2
  // instead of painted again.
  EXPECT_THAT(editor.scrolled, ElementsAre(Pair(5, 2)));

  editor.changed = 0;
  // One row goes and one comes, and the client hears of both in a single change. It starts at row
  // 2, and its equal counts mean that the rows behind it have not moved.
  editor.Text().InUpdate([&] {
    editor.Text().UpdateList(2, 1, {});
    editor.Text().UpdateList(7, 0, "new\r\n");
  });
  EXPECT_EQ(editor.changed, 1);
  EXPECT_EQ(editor.info.StartRow, 2);
  EXPECT_EQ(editor.info.DeletedRows, editor.info.InsertedRows);
}

TEST(TextModel, MarksStayWithTheirText) {
  TestClient editor;
  TEditorScreenStrings& rows = editor.Text();
  // Four lines a to d, with the mark on the row given. SetRowMarks takes a set of bits, hence
  // MarkBit, while FindRowMark takes the mark itself.
  auto reset = [&](int marked) {
    rows.SetTextStr("a\r\nb\r\nc\r\nd\r\n");
    rows.SetRowMarks(marked, MarkBit(rm3));
  };
  reset(1);
  rows.ReplaceText({1, 0}, {1, 0}, "x\r\ny\r\n");  // before the marked text
  EXPECT_EQ(rows.FindRowMark(rm3), 3);
  reset(1);
  rows.ReplaceText({1, 1}, {1, 1}, "\r\nx");  // behind it
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  reset(1);
  rows.ReplaceText({1, 0}, {1, 0}, "new");  // typed in front of it, then a line break
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  // The break falls between "new" and "b", and the mark goes down with "b", the text it was set
  // on.
  rows.ReplaceText({1, 3}, {1, 3}, "\r\n");
  EXPECT_EQ(rows.FindRowMark(rm3), 2);
  rows.Undo();
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  rows.Redo();
  EXPECT_EQ(rows.FindRowMark(rm3), 2);
  reset(1);
  rows.ReplaceText({0, 1}, {1, 0}, {});  // joined to the line before
  EXPECT_EQ(rows.FindRowMark(rm3), 0);
  reset(1);
  rows.UpdateList(0, 2, {});  // deleted: the next row takes it
  EXPECT_EQ(rows.FindRowMark(rm3), 0);
  // Row 0, which took over the mark, is the only one painted again.
  EXPECT_EQ(editor.repainted, (std::vector<std::pair<int, int>>{{0, 0}}));
  rows.UpdateList(0, rows.GetCount(), {});
  EXPECT_EQ(rows.ValidRowMarks(), 0);
  rows.Undo();
  EXPECT_EQ(rows.Get(0), "c");
  EXPECT_EQ(rows.FindRowMark(rm3), 0);
  rows.Undo();
  EXPECT_EQ(rows.FindRowMark(rm3), 1) << "its own line is back";
  rows.Redo();
  // After the redo the mark is on c in row 0. It is moved to d in row 1, and the undo puts a and b
  // back above, so it must end in row 3 with d and not return to b.
  rows.SetRowMarks(0, 0);
  rows.SetRowMarks(1, MarkBit(rm3));  // put elsewhere
  rows.Undo();
  EXPECT_EQ(rows.FindRowMark(rm3), 3);
  reset(1);
  // The first two lines are the same before and after, so b stays in row 1 though the whole text
  // was replaced.
  rows.ReplaceText({0, 0}, {4, 0}, "a\r\nb\r\nx\r\nx\r\nc\r\nd\r\n");  // by a replacement further down
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  rows.Undo();
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  rows.ReplaceText({0, 0}, {3, 0}, "b\r\nc\r\na\r\n");  // sorted or dragged
  EXPECT_EQ(rows.FindRowMark(rm3), 0);
  rows.Undo();
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  rows.ReplaceText({0, 0}, {3, 0}, "b\r\nx\r\ny\r\n");  // others beside it
  EXPECT_EQ(rows.FindRowMark(rm3), 0);
  reset(1);
  // Here b now stands in row 0, yet the mark keeps row 1: UpdateList takes this as each row
  // changed in place. The same four lines in reverse order, below, make it follow b to row 2.
  rows.UpdateList(0, 4, "b\r\nc\r\nd\r\ne\r\n");  // each counted up, as in a box
  EXPECT_EQ(rows.FindRowMark(rm3), 1);
  reset(1);
  rows.UpdateList(0, 4, "d\r\nc\r\nb\r\na\r\n");  // sorted in a box that holds them whole
  EXPECT_EQ(rows.FindRowMark(rm3), 2);

  reset(2);
  rows.WrapOption().WrapByte = 20;
  // The first line becomes 51 bytes long and wraps into rows of 20, 20 and 11. Lines b and c then
  // start at rows 3 and 4, and the mark on c moves from 2 to 4 and back.
  rows.ReplaceText({0, 0}, {0, 0}, std::string(50, 'w'));
  rows.SetWordWrap(true);
  EXPECT_EQ(rows.FindRowMark(rm3), 4);
  rows.SetWordWrap(false);
  EXPECT_EQ(rows.FindRowMark(rm3), 2);
}

TEST(TextModel, ViewsShareTextAndHistory) {
  TestClient first;
  TestClient second(first);
  // The undo history keeps the caret of the focused view, even when the edit is made through the
  // other one.
  second.focused = true;
  first.Text().SetTextStr("one\r\ntwo\r\n");
  second.row = 1;
  second.col = 2;
  first.Text().ReplaceText({0, 0}, {0, 0}, "x");
  EXPECT_EQ(first.changed, second.changed);
  // The caret moves between the edit and the undo, so the two places can be told apart: undo
  // brings back (1, 2), and redo returns to (0, 1), where the undo was asked for.
  second.row = 0;
  second.col = 1;
  first.Text().Undo();
  EXPECT_EQ(first.Rows(), "one\ntwo\n");
  EXPECT_EQ(std::pair(second.row, second.col), std::pair(1, 2)) << "the caret before the edit";
  first.Text().Redo();
  EXPECT_EQ(std::pair(second.row, second.col), std::pair(0, 1)) << "the caret at the undo";

  // The empty row behind the last break. The edit leaves a single row, so both the caret and the
  // top row must be pulled back to 0.
  second.row = second.topRow = 2;
  first.Text().UpdateList(0, 2, "last");
  EXPECT_EQ(std::pair(second.row, second.topRow), std::pair(0, 0)) << "no caret behind the text";
  first.Text().SetWordWrap(true);
  EXPECT_TRUE(first.Text().UndoObj().CanUndo());
}

TEST(TextModel, KeepsTheLastEdits) {
  TestClient editor;
  editor.Text().UndoObj().SetListMax(10);
  // A limit below 64 is raised to 64. Of the 65 edits that follow, the oldest can no longer be
  // undone, which leaves one "x".
  EXPECT_EQ(editor.Text().UndoObj().GetListMax(), 64);
  for (int i = 0; i < 65; ++i) editor.Text().ReplaceText({0, 0}, {0, 0}, "x");
  while (editor.Text().UndoObj().CanUndo()) editor.Text().Undo();
  EXPECT_EQ(editor.Rows(), "x");
  editor.Text().ReplaceText({0, 0}, {0, 0}, "y");
  EXPECT_FALSE(editor.Text().UndoObj().CanRedo());
}

TEST(TextModel, SnapshotStaysAsItWas) {
  TestClient editor;
  editor.Text().SetTextStr("one\r\ntwo");
  editor.Text().ReplaceText({0, 0}, {0, 0}, "x");
  RowStore snapshot = editor.Text().Snapshot();
  // Both edits change rows that the snapshot holds, one in part and one whole, so a snapshot
  // sharing live rows would show it.
  editor.Text().ReplaceText({0, 0}, {0, 1}, "yy");
  editor.Text().ReplaceText({1, 0}, {1, 3}, {});
  EXPECT_EQ(snapshot.Text(0), "xone");
  EXPECT_EQ(snapshot.Text(1), "two");
}

// What was cut off a very long line must not keep the memory of it all.
TEST(TextModel, BreaksAVeryLongLineWithoutKeepingItTwice) {
  TestClient editor;
  editor.Text().SetTextStr(std::string(100000, 'x'));
  // The first break leaves rows of 10 and 99990 bytes. The next two put an empty row before the
  // long one, and the last cuts it again, now in row 3. Each time the rows on both sides of the
  // new break must have different owners, so that neither keeps the other's memory.
  for (const TextPosition at : {TextPosition{0, 10}, TextPosition{1, 0}, TextPosition{2, 0}, TextPosition{3, 10}}) {
    editor.Text().ReplaceText(at, at, "\r\n");
    const RowStore rows = editor.Text().Snapshot();
    EXPECT_NE(rows.Owner(at.row), rows.Owner(at.row + 1)) << "row " << at.row;
  }
}

// Colouring carries an open comment from row to row, but no further than it is looked at.
TEST(TextModel, ColoursAheadOfTheViewOnly) {
  TestClient editor;
  TEditorScreenStrings& rows = editor.Text();
  editor.fountain->Brackets->Add("/*", "*/");
  std::string text;
  for (int i = 0; i < 5000; ++i) text += i == 4000 ? "*/\r\n" : "x\r\n";
  rows.SetTextStr(text);
  rows.UpdateBrackets(0);
  // GetBrackets gives the state at the start of a row. Asked for row 0, colouring goes a little
  // ahead, to row 20, and leaves the other thousands of rows alone.
  EXPECT_EQ(rows.GetBrackets(20), kNoBracket);
  EXPECT_EQ(rows.GetBrackets(21), kNotComputed);

  rows.ReplaceText({0, 0}, {0, 0}, "/*");
  EXPECT_EQ(rows.GetBrackets(1), 0);
  EXPECT_EQ(rows.GetBrackets(21), kNotComputed);
  // Row 4000 still begins inside the comment, as bracket pair 0, and closes it, so row 4001 begins
  // outside.
  rows.UpdateBrackets(3999);
  EXPECT_EQ(rows.GetBrackets(4000), 0);
  EXPECT_EQ(rows.GetBrackets(4001), kNoBracket);

  editor.recoloured.clear();
  rows.ReplaceText({2000, 0}, {2000, 0}, "y");
  EXPECT_THAT(editor.recoloured, ElementsAre(2000)) << "the next row's state is still right";

  rows.InUpdate([&] {
    rows.ReplaceText({2000, 0}, {2000, 0}, "*/");
    // Drops what the first edit recoloured, so that the list shows only the two edits after it.
    // The one in row 3 must not make the text forget that the comment now ends in row 2000.
    editor.recoloured.clear();
    rows.ReplaceText({3000, 0}, {3000, 0}, "y");
    rows.ReplaceText({3, 0}, {3, 0}, "y");
  });
  EXPECT_THAT(editor.recoloured, ElementsAre(3)) << "each edit is coloured for itself";
  EXPECT_EQ(std::pair(rows.GetBrackets(2000), rows.GetBrackets(2001)), std::pair(0, kNoBracket));
}

TEST(TextModel, LinesAreLogical) {
  TestClient editor;
  TEditorStrings lines(editor);
  editor.Text().WrapOption().WrapByte = 20;
  editor.Text().SetWordWrap(true);
  lines.SetTextStr(std::string(45, 'a') + "\r\nb");
  // The 45 letters fill rows of 20, 20 and 5, and "b" makes the fourth, but to TEditorStrings they
  // are two lines.
  EXPECT_EQ(editor.Text().GetCount(), 4);
  EXPECT_EQ(lines.GetCount(), 2);
  EXPECT_EQ(lines.Get(0), std::string(45, 'a'));

  lines.Put(0, "c");
  EXPECT_EQ(lines.Add("d"), 2);
  lines.Insert(1, "e");
  // An index equal to the count appends. The last line had no break, so one is put before "f" and
  // none behind it.
  lines.Insert(4, "f");
  EXPECT_EQ(editor.Rows(), "c\ne\nb\nd\nf");
  EXPECT_EQ(std::pair(editor.row, editor.col), std::pair(4, 1));
  // The break before "f" stays and leaves an empty last row. Add fills that row and ends it with a
  // break, which is why the text now closes with one.
  lines.Delete(4);
  lines.Add("g");
  EXPECT_EQ(editor.Rows(), "c\ne\nb\nd\ng\n");
  lines.Move(0, 2);
  EXPECT_EQ(editor.Rows(), "e\nb\nc\nd\ng\n");
  // There are five lines, 0 to 4. The empty row behind the last break is not counted as a line.
  EXPECT_THROW(lines.Get(5), EListError);
  EXPECT_THROW(lines.LoadFromFile("/no/such/file"), EFOpenError);
}

TEST(RowList, KeepsAttributesWithTheirRows) {
  TEditorStringList list;
  int changing = 0, changed = 0;
  list.OnChanging = [&] { ++changing; };
  list.OnChange = [&] { ++changed; };
  list.Clear();
  EXPECT_EQ(changed, 0);
  list.Add("a");
  list.Add("b", raWrapped);
  EXPECT_EQ(list.GetBrackets(0), kNotComputed);
  // The numbers all differ, so a field stored in the place of another would be noticed.
  TRowAttributeData state{.Rows = raWrapped,
                          .PrevRows = raWrapped,
                          .Brackets = 13,
                          .Elements = 255,
                          .WrappedBytes = 254,
                          .Remains = 253,
                          .Tokens = 252,
                          .PrevTokens = 251,
                          .DataStr = "data"};
  list.SetState(1, state);
  list.SetRowMarks(1, 0x8001);
  list.PutData(1, -5);
  // Changing the text must leave the attributes alone. The insert then moves the row to 2 and the
  // exchange to 0, and state, marks and data have to go with it.
  list.Put(1, "changed");
  list.Insert(0, "first");
  list.Exchange(0, 2);
  EXPECT_EQ(list.Get(0), "changed");
  EXPECT_EQ(list.GetState(0), state);
  EXPECT_EQ(list.GetRowMarks(0), 0x8001);
  EXPECT_EQ(list.GetData(0), -5);
  EXPECT_EQ(list.GetBrackets(2), kNotComputed);
  changing = changed = 0;
  list.BeginUpdate();
  list.Delete(0);
  // OnChanging comes at once, but OnChange waits for the end of the update.
  EXPECT_EQ(std::pair(changing, changed), std::pair(1, 0));
  list.EndUpdate();
  EXPECT_EQ(std::pair(changing, changed), std::pair(1, 1));
  // Two rows are left, so these are the nearest wrong indexes on either side.
  for (int index : {-1, 2}) {
    try {
      list.Get(index);
      ADD_FAILURE();
    } catch (const EListError& error) {
      EXPECT_EQ(error.Message(),
                FromUnicode(u"リストのインデックスが範囲を超えています (") + std::to_string(index) + ")");
    }
  }
}

}  // namespace
}  // namespace vexlor
