/*
 * Tests the editor commands that work on the text at the caret: picking a word or id, inserting
 * templates, indenting, completing, opening a named file and replacing a hit. A test opens a
 * document in a TestHost with a marked caret, runs a command on the window, and checks the text
 * and caret or what the host was asked to do. Positions count bytes of the encoded text, so
 * characters of two bytes are among the cases.
 */
#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "test_host.h"

#include <gtest/gtest.h>

namespace vexlor {
namespace {

// "|" marks the caret in a text.
TMDIChild& WindowAtCaret(TestHost& test, std::string text) {
  // The text must contain a "|", since erasing at a position that wasn't found throws. The first
  // one is the mark.
  const std::size_t caret = text.find('|');
  text.erase(caret, 1);
  TMDIChild& window = *test.NewDocument("/home/a.txt", text).Window();
  window.ActiveEditor()->SetSelStart(static_cast<int>(caret));
  return window;
}

// The reverse of WindowAtCaret. With a selection, the mark is at its start.
std::string WithCaret(const TMDIChild& window) {
  std::string text = window.ActiveEditor()->Lines().GetTextStr();
  return text.insert(window.ActiveEditor()->GetSelStart(), "|");
}

// Looking up a word must leave caret and selection alone. As a path, "c:\dir/sub/file.h" comes
// back with forward slashes, and a caret right after the last character still finds the word. The
// kana must not add their second bytes to "file.c", although a backslash can be part of a path.
TEST(CaretCommands, FindTheWord) {
  const std::string kana = FromUnicode(u"ソア");  // whose second bytes are "\" and "A"
  const struct {
    std::string text;
    bool path;
    std::string word;
  } cases[] = {
      {"a fo|o_1 b", false, "foo_1"},
      {"open c:\\dir/sub|/file.h now", true, "c:/dir/sub/file.h"},
      {"open |/usr/include/a.h", true, "/usr/include/a.h"},
      {"a  |  b", true, ""},
      {kana + "fi|le.c" + kana, true, "file.c"},
      {"", true, ""},
      {"file.c|", true, "file.c"},
  };
  for (const auto& each : cases) {
    TestHost test;
    TMDIChild& window = WindowAtCaret(test, each.text.empty() ? "|" : each.text);
    const std::string before = WithCaret(window);
    EXPECT_EQ(window.GetCaretWord(each.path, true), each.word) << each.text;
    EXPECT_EQ(WithCaret(window), before);
    EXPECT_EQ(window.ActiveEditor()->GetSelLength(), 0);
  }
}

TEST(CaretCommands, FindTheUuid) {
  const std::string uuid = "01234567-89AB-cdef-0123-456789abcdef";
  TestHost test;
  TMDIChild& window = WindowAtCaret(test, "id " + uuid.substr(0, 12) + "|" + uuid.substr(12) + " end");
  EXPECT_EQ(window.SelectUuid(false), uuid);
  EXPECT_EQ(window.GetSelText(), uuid);
  TMDIChild& other = WindowAtCaret(test, "run dead|beef");
  // Eight digits aren't a whole id: the word is returned, but nothing gets selected.
  EXPECT_EQ(other.SelectUuid(false), "deadbeef");
  EXPECT_EQ(other.GetSelText(), "");
  other.PickWordAtCursor(PickingList::Diagram);
  EXPECT_EQ(test.picked, "deadbeef");
  WindowAtCaret(test, "not an id, but one|").PickWordAtCursor(PickingList::Diagram);
  EXPECT_EQ(test.picked, "one");
  // As a message leads there.
  TMDIChild& reached = WindowAtCaret(test, "|wrong = 1;");
  reached.ActiveEditor()->SetHitStyle(hsDraw);
  // The hit covers the ten characters of "wrong = 1;", yet the word at its start is picked and not
  // the whole hit.
  reached.ActiveEditor()->SetHitSelLength(10);
  reached.ActiveEditor()->SetRowCol({0, 0});
  reached.PickWordAtCursor(PickingList::Diagram);
  EXPECT_EQ(test.picked, "wrong");
}

// Lines after the first get the indentation of the caret line, and text behind the caret ends up
// behind the template. The marker is removed and the caret put there; with "|" as marker, the "||"
// in the condition stays as it is. With no marker the caret stays in front of what was inserted.
TEST(CaretCommands, InsertCodeTemplates) {
  const struct {
    std::string text;
    std::vector<std::string> lines;
    char marker;
    std::string expected;
  } cases[] = {
      {"\tx|", {"if (@) {", "}"}, '@', "\txif (|) {\r\n\t}"},
      {"\t|x", {"{", "\t@", "}"}, '@', "\t{\r\n\t\t|\r\n\t}x"},
      {"|", {"if (a || b) {", "  |", "}"}, '|', "if (a || b) {\r\n  |\r\n}"},
      {"a|b", {"1", "2"}, 0, "a|1\r\n2b"},
      {"a|b", {}, '@', "a|b"},
  };
  for (const auto& each : cases) {
    TestHost test;
    TMDIChild& window = WindowAtCaret(test, each.text);
    window.InsertCodeTemplate(each.lines, each.marker);
    EXPECT_EQ(WithCaret(window), each.expected);
    // One undo takes back the whole template. An empty template has changed nothing, so there is
    // nothing to undo.
    if (!each.lines.empty()) window.Undo();
    std::string before = each.text;
    EXPECT_EQ(window.ActiveEditor()->Lines().GetTextStr(), before.erase(before.find('|'), 1));
  }
}

class PlainKind : public TVXFountain {
 public:
  using TVXFountain::TVXFountain;

 protected:
  // A file kind without a parser will do here, as the commands need its caption and its templates.
  std::unique_ptr<TFountainParser> NewParser() override { return nullptr; }
};

TEST(CaretCommands, UseTemplatesAndKeywordsOfTheFileKind) {
  TestHost test;
  TORVConfigElement& loop = *test.environment.GetElement("Templates/loop", true);
  loop.WriteString("Description", "");
  loop.WriteString("Code", "for (@;;) {\r\n}");
  loop.WriteString("CaretChar", "@");
  loop.WriteBool("IsMacro", false);
  auto kind = MakeFountain<PlainKind>(&test.editorProps);
  kind->Caption = "C";
  kind->CodeTemplates = test.environment.GetElement("Templates");
  TMDIChild& window = WindowAtCaret(test, "\tloop|\r\n");
  window.ActiveEditor()->SetFountain(kind.get());

  // The word in front of the caret is the name of the template and is replaced by its code, so
  // "loop" doesn't remain.
  window.InsertCodeTemplateFromList();
  EXPECT_EQ(WithCaret(window), "\tfor (|;;) {\r\n\t}\r\n");
  window.Undo();
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "\tloop\r\n");
  window.Redo();
  window.ActiveEditor()->SetSelText("loop");  // in front of the first ";"
  window.InsertCodeTemplateFromList();
  EXPECT_EQ(WithCaret(window), "\tfor (for (|;;) {\r\n\t};;) {\r\n\t}\r\n");

  // Where a message has led to the end of a line, the word there counts, and not the line that is marked.
  TEditor& editor = *window.ActiveEditor();
  editor.SetHitStyle(hsDraw);
  editor.SelectAll();
  editor.SetSelText("x loop\r\n");
  editor.SetSelStart(0);
  // The hit covers all 8 characters of the line with its break, but the caret is put at column 6,
  // right after "loop".
  editor.SetHitSelLength(8);
  editor.SetRowCol({0, 6});
  window.InsertCodeTemplateFromList();
  EXPECT_EQ(WithCaret(window), "x for (|;;) {\r\n}\r\n");

  window.ActiveEditor()->SelectAll();
  window.ActiveEditor()->SetSelText("\tfor ();\r\n");
  // The key begins with the caption of the file kind, "C" here.
  test.Options().WriteString("C.AdditionalKeywords", "while\r\nfor\r\ndo\r\n");
  window.ActiveEditor()->SetSelStart(2);
  window.AddKeywordAtCursor();
  // "for" was there already, so it isn't added twice, and the list is sorted.
  EXPECT_EQ(test.Options().ReadString("C.AdditionalKeywords"), "do\r\nfor\r\nwhile\r\n");
  // The window belongs to the host, which outlives the file kind at the end of the test, so the
  // editor has to let go of it first.
  window.ActiveEditor()->SetFountain(nullptr);
}

// A word in front of the caret is selected in any case. One that starts at the caret counts if a
// given name begins with it: "fo" can become "for", "x" can't. With nothing to select, the caret
// stays where it is.
TEST(CaretCommands, CompleteWhatIsTypedOrCanBecomeAName) {
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"fo|(x)", "fo"}, {u"|fo", "fo"}, {u"|(x)", ""}, {u"|値", ""}, {u"重|要", ""}, {u"|x();", ""},
  };
  for (const auto& [text, word] : cases) {
    TestHost test;
    TMDIChild& window = WindowAtCaret(test, FromUnicode(text));
    window.SelectTypedWord({"for"});
    EXPECT_EQ(window.GetSelText(), word) << ToUtf8(FromUnicode(text));
    if (!*word) EXPECT_EQ(WithCaret(window), FromUnicode(text));
  }
}

TEST(CaretCommands, IndentTheCaretLineOrTheSelection) {
  TestHost test;
  TMDIChild& window = WindowAtCaret(test, "a\r\n|b\r\nc\r\n");
  window.Group().indentWidth = 3;
  // Without a selection the whole caret line moves by the width of 3, and nothing is selected
  // afterwards.
  window.Indent();
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "a\r\n   b\r\nc\r\n");
  EXPECT_EQ(window.ActiveEditor()->GetSelLength(), 0);
  window.UnIndent();
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "a\r\nb\r\nc\r\n");
  window.Group().indentUseTab = true;
  window.Group().indentWidth = 1;
  window.ActiveEditor()->SelectAll();
  window.Indent();
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "\ta\r\n\tb\r\n\tc\r\n");

  // Selected blanks go into the new indentation, and nothing is selected any more.
  TMDIChild& blanks = WindowAtCaret(test, "  |  text");
  blanks.Group().indentWidth = 2;
  // Overwriting must not make the new blanks replace text. The line has four blanks, one of them
  // selected, and gets two more: six, with the caret behind them.
  blanks.ActiveEditor()->SetOverWrite(true);
  blanks.ActiveEditor()->SetSelLength(1);
  blanks.Indent();
  EXPECT_EQ(WithCaret(blanks), "      |text");
}

TEST(CaretCommands, OpenTheFileNamedThere) {
  TestHost test;
  const std::string target = test.WriteFile("there.h", "text\n");
  TMDIChild& window = WindowAtCaret(test, "#include \"the|re.h\"");
  window.OpenFileAtCursor();
  // There is no such file beside /home/a.txt, so the host is asked to look on the source path.
  // Once the window's own file is in the right folder, the name is found there.
  EXPECT_EQ(test.soughtOnSourcePath, "there.h");
  SetWindowFileName(window, test.Folder() + "a.txt");
  window.OpenFileAtCursor();
  ASSERT_TRUE(test.FindDocumentByName(target, false, false));
  EXPECT_EQ(test.documents[test.active], test.FindDocumentByName(target, false, false));

  const std::string lines = test.WriteFile("a-b.c", "1\n2\n3\n");
  TMDIChild& message = WindowAtCaret(test, "|a-b.c:3:1: error");
  SetWindowFileName(message, test.Folder() + "log.txt");
  message.OpenFileAtCursor();
  ASSERT_TRUE(test.FindDocumentByName(lines, false, false));
  EXPECT_EQ(GetDocumentEditor(*test.FindDocumentByName(lines, false, false)).Row(), 2);

  // This is the name that would be found if the quoted one were cut at the blank and the two-byte
  // character, so it exists as a wrong choice.
  test.WriteFile("2.h", "");
  const std::string longer = test.WriteFile("表 紙2.h", "");
  TMDIChild& quoted = WindowAtCaret(test, FromUnicode(u"#include \"表 紙2.|h\""));
  SetWindowFileName(quoted, test.Folder() + "b.c");
  quoted.OpenFileAtCursor();
  EXPECT_TRUE(test.FindDocumentByName(longer, false, false));
}

TEST(CaretCommands, ReplaceAHitAndJump) {
  TestHost test;
  TMDIChild& window = WindowAtCaret(test, "say |hello\r\n");
  window.ActiveEditor()->SetHitSelLength(5);
  window.ReplaceHit("good\nbye");
  EXPECT_EQ(window.Document().Lines().GetTextStr(), "say good\r\nbye\r\n");
  EXPECT_TRUE(window.ActiveEditor()->GetHitSelected());
  // The hit now covers the replacement with its stored line break: 4 + 2 + 3 = 9.
  EXPECT_EQ(window.ActiveEditor()->HitSelLength(), 9);
  window.TagJump();
  // The jump takes the word at the end of the replacement, not "good" at its start.
  EXPECT_EQ(test.jumpedTo, "bye");
}

}  // namespace
}  // namespace vexlor
