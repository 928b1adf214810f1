#include "documents/file_text.h"

#include <gtest/gtest.h>

#include "foundation/text_converter.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {
namespace {

TEST(FileText, TrimsBlanksAtLineEnds) {
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {"abc  \r\nx\t", "abc\r\nx"},
      {"  a b \t\r\n\r\n \r\n  ", "  a b\r\n\r\n\r\n"},
      {"a\r\nb\r\n", "a\r\nb\r\n"},
      {FromUnicode(u"表 \r\n　\r\n"), FromUnicode(u"表\r\n　\r\n")},
  };
  for (const auto& [text, trimmed] : cases) {
    std::string changed = text;
    TrimLineEnds(changed);
    EXPECT_EQ(changed, trimmed);
  }
}

TEST(FileText, WritesLargeTextsAsSmallOnes) {
  std::string text;
  const std::string line = FromUnicode(u"日本語の行 é 😀\r\n");
  while (text.size() < (9 << 20)) text += line;
  QTemporaryDir folder;
  const std::string name = FromUnicode(folder.path()) + "/a.txt";
  for (int code : {JConvert::JCI_UTF8, JConvert::JCI_EUC}) {
    TTextConverter converter;
    converter.SetCodes(JConvert::JRPair(code, JConvert::JRI_LF));
    converter.UTF8BOMPolicy = AlwaysOn;
    SafeFile file(name);
    bool lost = false;
    const std::string digest = WriteText(file, converter, text, lost);
    file.Commit();
    EXPECT_TRUE(ReadWholeFile(name) ==
                (code == JConvert::JCI_UTF8 ? "\xEF\xBB\xBF" : "") + converter.FromInternal(text));
    EXPECT_TRUE(FileMatchesMD5(name, digest));
    EXPECT_EQ(lost, code == JConvert::JCI_EUC);
  }
}

TEST(FileText, FindsTheFirstCharacterThatTheCodeLacks) {
  TTextConverter converter;
  const LostCharacter first = FindLostCharacter(converter, FromUnicode(u"表\r\n\r\nソ é 😀\r\n"));
  EXPECT_EQ(ToUnicode(first.character), u"é"_qs);
  EXPECT_EQ(first.line, 3);
}

}  // namespace
}  // namespace vexlor
