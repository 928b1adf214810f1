// Far more characters at once than the code page has pairs for.

#include <gtest/gtest.h>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/settings_objects.h"
#include "foundation/character_codes.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "test_host.h"

namespace vexlor {
namespace {

// Every character that Unicode has, but for control codes, in lines of 64.
QStringList EveryCharacter() {
  QStringList lines(1);
  for (char32_t character = ' '; character <= 0x10FFFF; ++character) {
    const QChar::Category kind = QChar::category(character);
    // The skip also passes over the line break below. Where the last character of a block of 64 is
    // left out, the line runs on: U+007F is a control code, so the second line holds U+0040 to
    // U+007E and then U+00A0 to U+00BF.
    if (kind == QChar::Other_NotAssigned || kind == QChar::Other_PrivateUse || kind == QChar::Other_Surrogate ||
        kind == QChar::Other_Control)
      continue;
    lines.back() += QString::fromUcs4(&character, 1);
    if (character % 64 == 63 && !lines.back().isEmpty()) lines.emplace_back();
  }
  return lines;
}

TEST(EveryCharacter, IsTypedUndonePastedMovedAndSaved) {
  const QStringList lines = EveryCharacter();
  const std::string bytes = lines.join(u'\n').toStdString();
  TestHost test;
  // The exit test runs in a process of its own, so the transfer block can reach this one only
  // through a file.
  const std::string file = test.WriteFile("all", bytes), moved = test.Folder() + "moved";

  // In another instance the characters come in another order and so have other bytes.
  EXPECT_EXIT(
      {
        for (char16_t hangul = 0xD7A3; hangul >= 0xAC00; --hangul) FromUnicode(QStringView(&hangul, 1));
        TestHost from;
        TMDIChildWrapper& document = from.OpenDocument(file);
        document.Activate();
        TEditor& editor = GetDocumentEditor(document);
        editor.SetSelIndex(1000, 0);
        editor.SetSelLength(editor.GetListString(1000).size());
        WriteFileSafely(moved, document.WriteTransferData());
        _exit(0);
      },
      testing::ExitedWithCode(0), ".*");

  // Sets code and line end first, so that the result can be compared with the UTF-8 bytes joined
  // by LF, whatever the document had before.
  auto saved = [&](TMDIChildWrapper& document) {
    document.SetCharCode(JConvert::JCI_UTF8);
    document.SetReturnCode(JConvert::JRI_LF);
    const std::string name = test.Folder() + "saved";
    EXPECT_TRUE(GetDocumentWindow(document).SaveToFile(name));
    return ReadWholeFile(name);
  };
  TMDIChildWrapper& other = test.NewDocument("other", "");
  TEditor& otherEditor = GetDocumentEditor(other);

  TMDIChildWrapper& typed = test.NewDocument("typed", "");
  TEditor& editor = GetDocumentEditor(typed);
  // The first line begins with a blank, and automatic indentation would add blanks to the next one
  // that the expected text lacks.
  editor.Caret().AutoIndent = false;
  // Each line brings a Return and an input, and all of them have to be undone again down to the
  // empty text.
  editor.SetUndoListMax(10000);
  for (const QString& line : lines) {
    // Comparing addresses finds the first line, which needs no Return before it.
    if (&line != &lines.front()) editor.KeyPress('\r');
    editor.PutImeText(FromUnicode(line));
    // Text goes into a second document in between, so that characters are used in two documents by
    // turns.
    if (line.size() % 7 == 0) otherEditor.PutImeText(FromUnicode(u"é한"));
  }
  // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both huge texts on failure.
  EXPECT_TRUE(saved(typed) == bytes);
  while (editor.CanUndo()) editor.Undo();
  EXPECT_EQ(editor.GetTextLen(), 0);
  while (editor.CanRedo()) editor.Redo();
  EXPECT_TRUE(saved(typed) == bytes);

  editor.SelectAll();
  editor.CopyToClipboard();
  TMDIChildWrapper& pasted = test.NewDocument("pasted", "");
  GetDocumentEditor(pasted).PasteFromClipboard();
  EXPECT_TRUE(saved(pasted) == bytes);

  TMDIChildWrapper& received = test.NewDocument("received", "");
  received.ReadTransferData(ReadWholeFile(moved));
  EXPECT_EQ(ToUnicode(GetDocumentEditor(received).GetSelText()), lines[1000]);
  EXPECT_TRUE(saved(received) == bytes);
  TMDIChildWrapper& opened = test.OpenDocument(file);
  opened.Activate();
  EXPECT_TRUE(saved(opened) == bytes);

  // "é한" takes 2 and 3 bytes in UTF-8. Cutting 5 bytes at a time from the end leaves nothing if
  // every copy survived; a damaged one stops the loop and stays in the rest.
  std::string rest = saved(other);
  while (rest.ends_with("é한")) rest.resize(rest.size() - 5);
  EXPECT_EQ(rest, "");
}

}  // namespace
}  // namespace vexlor
