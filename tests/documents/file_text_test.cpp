/*
 * Writes editor text to a file through a converter and compares the bytes, with and without
 * trimming of line ends. It also checks whether characters lost to the target code are reported,
 * and where they stand in the text.
 */
#include "documents/file_text.h"

#include <gtest/gtest.h>

#include "editor/row_store.h"
#include "foundation/text_converter.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// What the file gets.
std::string Written(const std::string& text, TTextConverter converter, bool trim, bool* lost = nullptr) {
  QTemporaryDir folder;
  const std::string name = FromUnicode(folder.path()) + "/a.txt";
  SafeFile file(name);
  bool unused = false;
  const std::string digest = WriteText(file, converter, RowStore::FromText(text), trim, lost ? *lost : unused);
  // The commit has to come before the file is read back under its name. The digest from
  // WriteText() must match the finished file, so it covers the converted and trimmed bytes.
  file.Commit();
  EXPECT_TRUE(FileMatchesMD5(name, digest));
  return ReadWholeFile(name);
}

TEST(FileText, TrimsBlanksAtLineEnds) {
  // Blanks and tabs go at each line end and at the end of the text, so a line of blanks becomes
  // empty. Leading blanks stay, and so does the wide ideographic space.
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {"abc  \r\nx\t", "abc\r\nx"},
      {"  a b \t\r\n\r\n \r\n  ", "  a b\r\n\r\n\r\n"},
      {"a\r\nb\r\n", "a\r\nb\r\n"},
      {FromUnicode(u"表 \r\n　\r\n"), FromUnicode(u"表\r\n　\r\n")},
  };
  for (const auto& [text, trimmed] : cases) {
    EXPECT_EQ(Written(text, {}, true), trimmed);
    EXPECT_EQ(Written(text, {}, false), text);
  }
}

TEST(FileText, WritesLargeTextsAsSmallOnes) {
  std::string text;
  // The line ends in an emoji and not in a blank, so trimming changes nothing and a plain
  // conversion gives the expected bytes. EUC lacks the emoji, so that pass must report a loss.
  const std::string line = FromUnicode(u"日本語の行 é 😀\r\n");
  while (text.size() < (9 << 20)) text += line;
  for (int code : {JConvert::JCI_UTF8, JConvert::JCI_EUC}) {
    TTextConverter converter;
    converter.SetCodes(JConvert::JRPair(code, JConvert::JRI_LF));
    converter.UTF8BOMPolicy = AlwaysOn;
    bool lost = false;
    EXPECT_TRUE(Written(text, converter, true, &lost) ==
                (code == JConvert::JCI_UTF8 ? "\xEF\xBB\xBF" : "") + converter.FromInternal(text));
    EXPECT_EQ(lost, code == JConvert::JCI_EUC);
  }
}

TEST(FileText, FindsTheCharactersThatTheCodeLacks) {
  const RowStore text = RowStore::FromText(FromUnicode(u"表\r\n\r\nソ é 😀é\r\n™\r\né한\r\n"));
  QString found;
  for (const LostCharacter& each : FindLostCharacters({}, text, 3))
    found += QString::number(each.line) + ToUnicode(each.character);
  EXPECT_EQ(found, u"3é3😀4™"_s);
}

}  // namespace
}  // namespace vexlor
