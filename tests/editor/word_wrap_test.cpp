/*
 * Checks where lines are cut into rows, and how columns relate to bytes once tabs and double-byte
 * characters are involved. Each wrapping case is run twice, once loaded and once typed, and both
 * ways must give the same rows. Unwrapping must then give back the original line, since a cut adds
 * nothing to the text. The column tests work without an editor, on a string and its attributes.
 */
#include "tests/editor/text_model.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {
namespace {

std::string Rep(int count, char letter = 'a') {
  return std::string(count, letter);
}

// How a line is cut. "\\" ends a wrapped row.
TEST(WordWrap, CutsByTheRules) {
  struct Case {
    const char* name;
    int width;
    std::function<void(TEditorWrapOption&)> set;
    std::string line;
    std::string rows;
  };
  auto jp = [](QStringView text) { return FromUnicode(text); };
  auto none = [](TEditorWrapOption&) {};
  auto word = [](TEditorWrapOption& option) { option.WordBreak = true; };
  auto punctuation = [](TEditorWrapOption& option) { option.FollowPunctuation = true; };
  auto leading = [](TEditorWrapOption& option) { option.Leading = true; };
  auto retMark = [](TEditorWrapOption& option) { option.FollowRetMark = true; };
  // Widths count bytes, and a double-byte character takes two. At width 20, 19 letters leave one
  // byte free, so the character goes down whole. With Leading, "「" would just fit behind 18
  // letters but may not end a row, and "」" may not begin one, so it takes the last letter along.
  // Punctuation may hang over the edge, but only one mark: the second "。" starts the next row. A
  // line that fits exactly is followed by an empty row unless FollowRetMark is set.
  const std::vector<Case> cases = {
      {"plain", 20, none, Rep(45), Rep(20) + "\\" + Rep(20) + "\\" + Rep(5)},
      {"double-byte character at the edge", 20, none, Rep(19) + jp(u"漢a"), Rep(19) + "\\" + jp(u"漢a")},
      {"word", 20, word, Rep(15) + " bcdefgh", Rep(15) + " \\bcdefgh"},
      {"word too long", 80, word, Rep(100), Rep(26) + "\\" + Rep(74)},
      {"hanging punctuation", 20, punctuation, Rep(20) + jp(u"。。b"), Rep(20) + jp(u"。\\。b")},
      {"opening bracket at the end", 20, leading, Rep(18) + jp(u"「か"), Rep(18) + jp(u"\\「か")},
      {"closing bracket at the start", 20, leading, Rep(20) + jp(u"」か"), Rep(19) + "\\a" + jp(u"」か")},
      {"only closing brackets", 20, leading, Rep(40, ')'), Rep(16, ')') + "\\" + Rep(16, ')') + "\\" + Rep(8, ')')},
      {"exact fit", 20, none, Rep(20), Rep(20) + "\\"},
      {"exact fit with its break", 20, retMark, Rep(40), Rep(20) + "\\" + Rep(20)},
      {"tab over the edge", 20, none, Rep(18) + "\tb", Rep(18) + "\t\\b"},
      {"half a character", 20, none, Rep(19) + "\x88", Rep(19) + "\x88\\"},
  };
  for (const Case& each : cases) {
    TestClient editor;
    TEditorWrapOption& option = editor.Text().WrapOption();
    option.WrapByte = each.width;
    // The options are set before wrapping is turned on, and the text comes last, so the line is
    // cut under the full set of rules.
    each.set(option);
    editor.Text().SetWordWrap(true);
    editor.Text().SetTextStr(each.line + "\r\nend");
    EXPECT_EQ(editor.Rows(), each.rows + "\nend") << each.name;
    // Typed, the same line is cut in the same way.
    editor.Text().SetTextStr("end");
    // The break belongs to the typed text, so "end" becomes the second line as in the loaded text.
    editor.Text().ReplaceText({0, 0}, {0, 0}, each.line + "\r\n");
    EXPECT_EQ(editor.Rows(), each.rows + "\nend") << each.name;
    editor.Text().SetWordWrap(false);
    EXPECT_EQ(editor.Rows(), each.line + "\nend") << each.name;
  }
}

// An empty row stands behind it, but not behind a line break.
TEST(WordWrap, EditsTheLastRowWhereItIsFull) {
  for (const auto& [from, to, text] : std::vector<std::tuple<TextPosition, TextPosition, std::string>>{
           {{2, 0}, {2, 0}, "\r\n"}, {{1, 0}, {1, 20}, ""}, {{1, 0}, {1, 20}, "b\r\n"}}) {
    TestClient editor;
    editor.Text().WrapOption().WrapByte = 20;
    editor.Text().SetWordWrap(true);
    // The second line fills its row of 20 exactly, so the text has an empty row 2 behind it. The
    // three edits add a break there, empty the full row, or replace it with a short line and a
    // break.
    editor.Text().SetTextStr("a\r\n" + Rep(20));
    editor.Text().ReplaceText(from, to, text);
    const int edited = editor.Text().GetCount();
    // Loading the edited text afresh cuts it from nothing and gives the row count that the edit
    // should have reached.
    editor.Text().SetTextStr(editor.Text().GetTextStr());
    EXPECT_EQ(edited, editor.Text().GetCount()) << text;
  }
}

TEST(WordWrap, LimitsItsWidth) {
  TEditorWrapOption option;
  int changes = 0;
  option.OnChange = [&](TPersistent*) { ++changes; };
  for (auto [given, kept] : {std::pair(10, 20), {300, 250}, {250, 250}}) {
    option.WrapByte = given;
    EXPECT_EQ(option.WrapByte, kept);
  }
  // The third value is already in place, so it is not reported.
  EXPECT_EQ(changes, 2);
}

TEST(Columns, ExpandsTabsAndFindsBytes) {
  std::bitset<256> delimiters;
  delimiters.set(' ').set('\t');
  ColumnRules rules{.tabWidth = 4, .delimiters = &delimiters};
  std::string text = "a\t" + FromUnicode(u"漢") + " \xE0";
  EXPECT_EQ(ExpandTab(text, rules), "a   " + text.substr(2));
  // The letter takes column 0, the tab columns 1 to 3, the character two more, and the space and
  // the lone lead byte one each: 8 columns for 6 bytes.
  EXPECT_EQ(ExpandTabLength(text, rules), 8);
  std::string attributes = StrToAttributes(text, rules);
  // One digit for each column. The tab is 2 and then 3 for the rest of its width, and the two
  // halves of the character are 4 and 5.
  EXPECT_EQ(attributes, "12334521");
  std::vector<int> bytes;
  for (int column = 0; column <= 9; ++column) bytes.push_back(ColumnToByte(attributes, column, text.size()));
  // The columns of the tab all lead to byte 1. Columns 8 and 9 lie behind the text and give its
  // length, 6.
  EXPECT_EQ(bytes, (std::vector{0, 1, 1, 1, 2, 3, 4, 5, 6, 6}));

  TEditorAttributeArray cursor(text, attributes);
  std::vector<std::string> forward, backward;
  for (; cursor.Attribute() != ckNone; cursor.Next()) forward.emplace_back(cursor.PositionString());
  // The cursor goes by columns and its positions start at 1, so the tab turns up three times and
  // the character twice. Each step back is put in front, which lets both lists be compared
  // directly.
  while (cursor.Position() > 1) {
    cursor.Prior();
    backward.insert(backward.begin(), std::string(cursor.PositionString()));
  }
  std::string kanji = FromUnicode(u"漢");
  EXPECT_EQ(forward, (std::vector<std::string>{"a", "\t", "\t", "\t", kanji, kanji, " ", "\xE0"}));
  EXPECT_EQ(backward, forward);
}

}  // namespace
}  // namespace vexlor
