/*
 * Drives documents through a test host that stands in for the program around them: it makes files,
 * opens documents and records the events and the status text. Many tests run the same checks on a
 * document before and after Activate(), because text, marks, caret and code are first kept without
 * a window and then pass to the editor. Others cover reading again, failed loads, the choice of
 * character code and the transfer of a whole document to another instance.
 */
#include "editor/settings_objects.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "test_host.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace vexlor {
namespace {

using testing::ElementsAre;

TEST(StartupStrings, SplitsAtEveryKindOfLineEnd) {
  // A line end closes a line and a final one opens no further line, so "a\r\n" has one line. In
  // "a\r\r\n\nb" the lone CR ends "a", CR LF ends an empty line and LF another. The bytes 1A and 0
  // are plain text and do not cut the string, which is why its length is given.
  const std::pair<std::string, std::vector<std::string>> cases[] = {
      {"", {}},
      {"a\r\nb", {"a", "b"}},
      {"a\r\n", {"a"}},
      {"a\rb\nc", {"a", "b", "c"}},
      {"a\r\r\n\nb", {"a", "", "", "b"}},
      {std::string("ab\x1A\0cd", 6), {std::string("ab\x1A\0cd", 6)}},
  };
  for (const auto& [text, expected] : cases) {
    TMDIChildStartupStrings lines;
    lines.SetTextStr(text);
    std::vector<std::string> found;
    for (int i = 0; i < lines.GetCount(); ++i) found.push_back(lines.Get(i));
    EXPECT_EQ(found, expected) << text;
    EXPECT_EQ(lines.GetTextStr(), text);
    // Valid indexes run from 0 to the count less one, so the count itself must throw, also for the
    // empty text.
    EXPECT_THROW(lines.Get(lines.GetCount()), EStringListError);
    EXPECT_THROW(lines.Get(-1), EStringListError);
  }
}

TEST(Document, KeepsItsViewUntilItHasAWindow) {
  TestHost test;
  // The last argument leaves the document without a window: its lines can be read but not added
  // to, and asking for its editor throws.
  TMDIChildWrapper& document = test.NewDocument("a.txt", "one\r\ntwo\r\nthree\r\n", false);
  EXPECT_EQ(document.Lines().GetCount(), 3);
  EXPECT_THROW(document.Lines().Add("four"), EStringListError);
  EXPECT_THROW(GetDocumentEditor(document), Exception);
  // The arguments are row and mark number; GetRowMarkIndex() goes the other way, from the number
  // to the row, and gives -1 for a number not set.
  document.PutRowMark(0, 3);
  document.PutRowMark(2, 7);
  // Caret and write protection wait in the startup state, and activation applies them to the new
  // editor.
  document.Startup().caret = {1, 2};
  document.Startup().readOnly = true;
  const std::string code = document.CharCodeName();

  document.Activate();
  EXPECT_EQ(document.CharCodeName(), code);
  const TEditor& editor = GetDocumentEditor(document);
  EXPECT_EQ(document.Lines().GetTextStr(), "one\r\ntwo\r\nthree\r\n");
  EXPECT_EQ(document.GetRowMarkIndex(3), 0);
  EXPECT_EQ(document.GetRowMarkIndex(7), 2);
  EXPECT_EQ(document.GetRowMarkIndex(1), -1);
  EXPECT_EQ(editor.Row(), 1);
  EXPECT_EQ(editor.Col(), 2);
  EXPECT_TRUE(editor.ReadOnly());
  EXPECT_FALSE(document.Window()->GetModified());
  EXPECT_EQ(GetDocumentFileName(document), "a.txt");
}

TEST(Document, ScratchAndUntitledBelongTogether) {
  TestHost test;
  TMDIChildWrapper& document = test.NewDocument("a.txt", "text");
  TMDIChildWrapper& second = test.NewDocument("b.txt", "");
  // Untitled and scratch are shared by the group, so a change made through one document shows in
  // the other.
  second.Window()->JoinGroup(*document.Window());
  document.SetUntitled(false);
  EXPECT_FALSE(second.IsUntitled());
  second.SetScratch(true);
  EXPECT_TRUE(document.IsScratch());
  EXPECT_TRUE(document.IsUntitled());
  // An edit made in a scratch text does not count as modified. It does count once the untitled
  // state is cleared, which clears scratch as well, without a further edit.
  GetDocumentEditor(document).SetSelText("more");
  EXPECT_FALSE(document.Window()->GetModified());
  document.SetUntitled(false);
  EXPECT_FALSE(second.IsScratch());
  EXPECT_TRUE(document.Window()->GetModified());
}

TEST(Document, TellsPluginsBeforeScriptsAndTheScriptsWhichDocument) {
  TestHost test;
  const std::string name = test.WriteFile("a.txt", "text\n");
  TMDIChildWrapper* outer = nullptr;
  // The handler makes a new document while the first is still loading, so the events nest. The new
  // one must become the event document and the first must come back afterwards; once loading is
  // over there is none.
  test.onScript = [&](const std::string& label) {
    if (label == "EDITOR_LOADING" && !outer) {
      outer = test.host.events.EventDocument();
      test.NewDocument("inner", "", false);
      // Back from the event inside this one.
      EXPECT_EQ(test.host.events.EventDocument(), outer);
    } else if (label == "EDITOR_NEW") {
      EXPECT_EQ(GetDocumentFileName(*test.host.events.EventDocument()), "inner");
      // A script may delete the very document its event is about. The pointer then has to turn
      // null instead of dangling.
      delete test.host.events.EventDocument();
      EXPECT_EQ(test.host.events.EventDocument(), nullptr);
    }
  };
  TMDIChildWrapper& document = test.OpenDocument(name);
  EXPECT_EQ(outer, &document);
  EXPECT_EQ(test.host.events.EventDocument(), nullptr);
  // In each pair the number is what plugins get and the label what scripts get. The inner pair
  // stands between the loading and loaded pairs of the outer document.
  EXPECT_THAT(test.events, ElementsAre("24", "EDITOR_LOADING", "23", "EDITOR_NEW", "25", "EDITOR_LOADED"));
}

struct CodeCase {
  const char* name;
  std::string bytes;
  QString text;
  std::string code;
};

TEST(Document, OpensFilesInTheirOwnCode) {
  // In memory the lines end in CR LF whatever the file has; the line end of the file lives on in
  // the code name. So the EUC file with bare LF reads as CR LF text but is named "EUC LF".
  const CodeCase cases[] = {
      {"shift_jis", "\x93\xFA\x96\x7B\r\n", u"日本\r\n"_s, "ShiftJIS CRLF"},
      {"euc", "\xC6\xFC\xCB\xDC\xB8\xEC\xA4\xCE\xCA\xB8\xBE\xCF\n\xA4\xC7\xA4\xB9\n", u"日本語の文章\r\nです\r\n"_s,
       "EUC LF"},
      {"utf8", u"日本 é 😀\n"_s.toStdString(), u"日本 é 😀\r\n"_s, "UTF-8 LF"},
      {"control", std::string("a\x0C\x0D\x0A"), u"a\f\r\n"_s, "UTF-8 CRLF"},
  };
  for (const CodeCase& each : cases) {
    SCOPED_TRACE(each.name);
    TestHost test;
    TMDIChildWrapper& document = test.OpenDocument(test.WriteFile("file", each.bytes));
    EXPECT_EQ(ToUnicode(document.Lines().GetTextStr()), each.text);
    EXPECT_EQ(document.CharCodeName(), each.code);
    EXPECT_FALSE(document.IsUntitled());
    document.Activate();
    EXPECT_EQ(ToUnicode(document.Lines().GetTextStr()), each.text);
  }
}

TEST(Document, AFailedLoadChangesNothing) {
  TestHost test;
  const std::string name = test.WriteFile("a.txt", u"日本\n"_s.toStdString());
  for (const bool activate : {false, true}) {
    TMDIChildWrapper& document = test.OpenDocument(name);
    if (activate) document.Activate();
    const std::string binary = test.WriteFile("binary", std::string("a\0b\0\0\0", 6));
    // The pipe stays in the folder for the second round, where mkfifo fails with -1 because the
    // name is taken. Opening a pipe that has no writer can block, so Load() has to turn it down
    // without waiting.
    ASSERT_EQ(mkfifo((test.Folder() + "pipe").c_str(), 0600), activate ? -1 : 0);
    // Name, text, code and titled state have to survive each failed load, with and without a
    // window, and the status line has to report the error.
    for (const std::string& bad : {binary, test.Folder() + "pipe"}) {
      EXPECT_THROW(document.Load(bad), EFOpenError);
      EXPECT_EQ(GetDocumentFileName(document), name);
      EXPECT_EQ(ToUnicode(document.Lines().GetTextStr()), u"日本\r\n"_s);
      EXPECT_EQ(document.CharCodeName(), "UTF-8 LF");
      EXPECT_FALSE(document.IsUntitled());
      EXPECT_TRUE(test.status.starts_with(FromUnicode(u"エラー: "))) << test.status;
    }
  }
}

TEST(Document, KeepsItsBookmarksWhenItIsReadAgain) {
  TestHost test;
  TMDIChildWrapper& document = test.OpenDocument(test.WriteFile("a", "1\n2\n3\n4\n5\n6\n"));
  for (const bool activate : {false, true}) {
    if (activate) document.Activate();
    const int lines[] = {0, 2, 3, 5};
    // The line index serves as the mark number, so the marks 0, 2, 3 and 5 stand on the texts 1,
    // 3, 4 and 6.
    for (const int line : lines) document.PutRowMark(line, line);
    if (activate) document.Window()->Group().SetFloating(*document.Window(), true);
    // Lines come in at two places, and one with a mark goes.
    test.WriteFile("a", "1\nnew\nnew\n2\n3\n5\nnew\n6\n");
    EXPECT_TRUE(document.Reload());
    std::string marked;
    for (const int line : lines) marked += document.Lines().Get(document.GetRowMarkIndex(line)) + " ";
    EXPECT_EQ(marked, "1 3 5 6 ");
    // Puts the six old lines back, so that the round with a window starts from the same text.
    test.WriteFile("a", "1\n2\n3\n4\n5\n6\n");
    EXPECT_TRUE(document.Reload());
  }
}

TEST(Document, KeepsThePlaceOfEachPaneWhenItIsReadAgain) {
  TestHost test;
  TMDIChildWrapper& document = test.OpenDocument(test.WriteFile("a", "1\n2\n3\n4\n"));
  document.Activate();
  TMDIChild& window = *document.Window();
  window.SetSplit(SplitMode::Stacked);
  window.FirstPane()->SetRow(1);
  window.SecondPane()->SetRow(2);
  // Both panes have to keep their own row, in a docked window as well as in a floating one.
  for (const bool floating : {false, true}) {
    window.Group().SetFloating(window, floating);
    EXPECT_TRUE(document.Reload());
    EXPECT_EQ(window.FirstPane()->Row(), 1);
    EXPECT_EQ(window.SecondPane()->Row(), 2);
  }
}

TEST(Document, SwitchingRecognitionOffKeepsTheCodeOfAnOpenText) {
  TestHost test;
  TMDIChildWrapper& document = test.OpenDocument(test.WriteFile("a.txt", u"日本\n"_s.toStdString()));
  document.Activate();
  test.Options().WriteBool("RecognizeCharCode", false);
  document.Window()->ApplyProjectOptions();
  EXPECT_FALSE(document.RecognizeCharCode());
  // Converting back must give the bytes of the file, which shows that the open text kept both its
  // UTF-8 code and its LF.
  EXPECT_EQ(document.Converter().FromInternal(document.Lines().GetTextStr()), u"日本\n"_s.toStdString());
  // With recognition off, the line end of a newly opened file is still taken from the file.
  EXPECT_EQ(test.OpenDocument(test.WriteFile("b.txt", "b\n")).GetReturnCode(), JConvert::JRI_LF);
}

TEST(Document, OnlyAnEmptyTextTakesTheCodeOfNewFiles) {
  TestHost test;
  TMDIChildWrapper& document = test.NewDocument("a.txt", "a");
  for (const char* text : {"a", ""}) {
    document.Lines().SetTextStr(text);
    document.SetReturnCode(JConvert::JRI_CR);
    document.Window()->ApplyProjectOptions();
    // The text "a" has to keep CR, while the empty text has to lose it to the setting for new
    // files.
    EXPECT_EQ(document.GetReturnCode() == JConvert::JRI_CR, *text != 0);
  }
}

TEST(Document, TheProjectsCodeWinsOverDetection) {
  TestHost test;
  // The bytes are EUC text, so the Shift-JIS in the name can come only from the project entry.
  const std::string name = test.WriteFile("a.txt", "\xC6\xFC\xCB\xDC\n");
  test.project.Top()->AddChild(name)->WriteString("CharCode", "ShiftJIS CRLF");
  EXPECT_EQ(test.OpenDocument(name).CharCodeName(), "ShiftJIS LF") << "with the line ends that the file has";
  // The zero byte at the end is what would make the file count as binary if the project named no
  // code.
  const std::string bytes = u"日本"_s.toStdString() + '\0', log = test.WriteFile("log", bytes);
  test.project.Top()->AddChild(log)->WriteString("CharCode", "UTF-8 LF");
  EXPECT_EQ(ToUtf8(test.OpenDocument(log).Lines().GetTextStr()), bytes) << "also where it would count as binary";
}

TEST(Document, MovesToAnotherInstanceWhole) {
  TestHost from;
  TMDIChildWrapper& document = from.NewDocument("a.txt", FromUnicode(u"日本\r\n\tカナ ソ 😀\r\n"));
  TEditor& editor = GetDocumentEditor(document);
  editor.Caret().TabSpaceCount = 2;
  editor.SetRowCol({1, 7});
  document.Group()->indentWidth = 5;
  document.Group()->SetModified(true);
  document.SetCharCode(JConvert::JCI_UTF8);
  const std::string block = document.WriteTransferData();

  // Tries every cut of the block from 0 bytes up, then the block with one byte too many. Only the
  // exact length may be accepted; the others must throw and leave name and text as they were, so
  // data must be checked before any of it is applied.
  for (std::size_t length = 0; length <= block.size() + 1; ++length) {
    TestHost to;
    TMDIChildWrapper& received = to.NewDocument("old", "text");
    if (length != block.size()) {
      EXPECT_THROW(received.ReadTransferData((block + 'x').substr(0, length)), Exception) << length;
      EXPECT_EQ(GetDocumentFileName(received), "old");
      EXPECT_EQ(received.Lines().GetTextStr(), "text");
      continue;
    }
    received.ReadTransferData(block);
    EXPECT_EQ(GetDocumentFileName(received), "a.txt");
    EXPECT_EQ(received.Lines().GetTextStr(), document.Lines().GetTextStr());
    EXPECT_EQ(GetDocumentEditor(received).Row(), 1);
    EXPECT_EQ(GetDocumentEditor(received).Col(), 7);
    EXPECT_EQ(GetDocumentEditor(received).Caret().TabSpaceCount, 2);
    EXPECT_EQ(received.Group()->indentWidth, 5);
    EXPECT_EQ(received.GetCharCode(), JConvert::JCI_UTF8);
    EXPECT_TRUE(received.Window()->GetModified());
  }

  TMDIChildWrapper& hidden = from.NewDocument("b", "text", false);
  const std::string hiddenBlock = hidden.WriteTransferData();
  // The 1 and the 4 are the lengths of "b" and "text". A document without a window thus gives 60
  // bytes, and a field added or dropped changes that sum.
  EXPECT_EQ(hiddenBlock.size(), 8 + 1 + 4 + 47u);

  // The last byte of a file of odd length goes with it, too, and the sequences of older JIS.
  const std::string files[] = {{"\xFF\xFE"
                                "a\0\n\0z",
                                7},
                               "\x1B$@F|K\\\x1B(J\n\x1B(I1\x1B(J\n"};
  for (const std::string& bytes : files)
    for (const bool active : {false, true}) {
      TMDIChildWrapper& rare = from.OpenDocument(from.WriteFile("rare.txt", bytes));
      if (active) rare.Activate();
      TestHost to;
      TMDIChildWrapper& received = to.NewDocument("old", "text");
      // The receiver saves under the name it was given, so the file of the sender is written again
      // and has to come out byte for byte the same.
      received.ReadTransferData(rare.WriteTransferData());
      received.Window()->Save();
      EXPECT_EQ(ReadWholeFile(GetDocumentFileName(rare)), bytes) << active;
    }
}

}  // namespace
}  // namespace vexlor
