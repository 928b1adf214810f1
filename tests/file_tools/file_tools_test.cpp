/*
 * Tests three tools that work on files and source lines: tab conversion, the source formatter and
 * the checksums. The conversion is checked on single lines. For the formatter, stored choices are
 * turned into options by FormatterOptions and passed to FormatSource, which gives back lines and
 * messages. The checksums arrive later through a callback, so that test has to run the event loop.
 */
#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "file_tools/file_checksum.h"
#include "file_tools/format_source.h"
#include "file_tools/tab_conversion.h"
#include "foundation/settings_store.h"
#include "platform/text.h"

namespace vexlor {
namespace {

TEST(TabConversionTest, RunsOfSpacesThatReachATabStopBecomeTabs) {
  using enum TabConversion;
  // The stops are 4 columns apart and a double-byte character takes 2, so a tab behind it becomes
  // two spaces. Six leading spaces become a tab and two spaces, while three reach no stop and
  // stay. In AllSpacesToTabs even the single space of "abc d" becomes a tab, as it ends at column
  // 4.
  const struct {
    TabConversion conversion;
    const char16_t *line, *converted;
  } cases[] = {
      {TabsToSpaces, u"\tx", u"    x"},
      {TabsToSpaces, u"ab\tc", u"ab  c"},
      {TabsToSpaces, u"表\tc", u"表  c"},
      {LeadingSpacesToTabs, u"        x    y", u"\t\tx    y"},
      {LeadingSpacesToTabs, u"      x", u"\t  x"},
      {LeadingSpacesToTabs, u"   ", u"   "},
      {LeadingSpacesToTabs, u"  \t    x", u"  \t    x"},
      {AllSpacesToTabs, u"abc d", u"abc\td"},
      {AllSpacesToTabs, u"\t    x", u"\t\tx"},
  };
  for (const auto& [conversion, line, converted] : cases)
    EXPECT_EQ(ToUnicode(ConvertTabs(FromUnicode(line), conversion, 4)), QString::fromUtf16(converted))
        << ToUtf8(FromUnicode(line));
}

// Gives each test a settings file of its own. Options reads the file anew at each call, so what a
// test writes into choices counts from the next call on. The field file must stay before choices,
// which refers into it.
class FormatSourceTest : public testing::Test {
 protected:
  std::vector<std::string> Options(const char* mode = "") { return FormatterOptions(*file.Top(), mode, 4); }
  TORVConfigFile file;
  TORVConfigElement& choices = *file.Top();
  using Lines = std::vector<std::string>;
};

TEST_F(FormatSourceTest, ChoicesBecomeOptionsInTheirOrder) {
  EXPECT_EQ(Options("c"), (Lines{"--mode=c", "--indent=tab=4"}));
  choices.WriteBool("UsePredefinedStyling", true);
  choices.WriteString("AdditionalCommandLine", " -A1 -s4 ");
  choices.WriteBool("BreakBlocksAll", true);  // nothing without the other
  // Without a number of its own this choice uses 40, and the predefined style without a name
  // becomes "kr". The additional command line is split at its spaces into separate options.
  choices.WriteBool("MaxInstatementIndent", true);
  choices.WriteString("Padding", "--pad=all");
  EXPECT_EQ(Options(),
            (Lines{"--style=kr", "-A1", "-s4", "--indent=tab=4", "--max-instatement-indent=40", "--pad=all"}));
}

TEST_F(FormatSourceTest, EveryChoiceIsTakenAndJapaneseStays) {
  // In Shift-JIS the second byte of 表, ソ and 能 is 0x5C, the backslash. Read byte by byte, ソ would
  // change the escape behind it, and 能 would join its comment to the next line.
  const Lines source = {FromUnicode(u"int f() { // 表示 é"), FromUnicode(u"return \"ソ\\n\"; // 能"), "}"};
  const Lines formatted = {source[0], "\t" + source[1], "}"};
  EXPECT_EQ(FormatSource(source, Options("c")).lines, formatted);
  for (const auto& options : {IndentOptions(), BraceOptions()})
    for (const FormatterOption& option : options) {
      choices.WriteBool(option.value, true);
      // A choice with a number keeps it under its own name with "Num" added.
      if (option.number) choices.WriteInteger(std::string(option.value) + "Num", 800);
    }
  for (const char* flag : {"UsePredefinedStyling", "IndentSpaces", "BracketsBreakClosingHeaders", "BreakBlocks",
                           "BreakBlocksAll", "BreakBlocksSeparator"})
    choices.WriteBool(flag, true);
  for (int i = 0; i < 4; ++i) {
    choices.WriteString("PredefinedStyling", predefinedStyles[i]);
    choices.WriteString("Brackets", bracketKinds[i]);
    choices.WriteString("Padding", paddings[i]);
    // There are only two kinds of indent, so they are used in turn with the four values of the
    // other choices.
    choices.WriteString("IndentTab", indentKinds[i % 2]);
    EXPECT_EQ(FormatSource(source, Options("c")).messages, "");
  }
}

TEST_F(FormatSourceTest, WhatFailsLeavesTheLinesAsTheyWere) {
  const FormattedSource refused = FormatSource({"if(a)", "b;"}, {"--no-such-option"});
  EXPECT_EQ(refused.lines, (Lines{"if(a)", "b;"}));
  EXPECT_NE(refused.messages.find("no-such-option"), std::string::npos);
  // The length is given because the literal holds a zero byte. The line must come back with all
  // three bytes.
  const Lines cut = {std::string("a\0b", 3), "c"};
  EXPECT_EQ(FormatSource(cut, {}).lines, cut);
}

TEST(FileChecksumsTest, EachIsGivenOrFailsAlone) {
  QTemporaryDir folder;
  QFile empty(folder.filePath(u"表.bin"_s));
  ASSERT_TRUE(empty.open(QIODevice::WriteOnly));
  std::map<std::string, std::string> results;
  const auto compute = [&](const QString& name) {
    // The wait below ends when each name has an entry, so results of an earlier file must go
    // first. The checksums object stays alive until then.
    results.clear();
    FileChecksums checksums(FromUnicode(name), [&](int index, const std::string& result) {
      results[FileChecksums::names[index]] = result;
    });
    while (results.size() < std::size(FileChecksums::names)) QCoreApplication::processEvents();
  };
  compute(empty.fileName());
  // The well-known values for a file of no bytes. An empty string is the sign of a checksum that
  // could not be given, and it leaves the others as they are.
  EXPECT_EQ(results["CRC-32"], "00000000");
  EXPECT_EQ(results["Adler-32"], "00000001");
  EXPECT_EQ(results["MD5"], "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(results["SHA1"], "da39a3ee5e6b4b0d3255bfef95601890afd80709");
  EXPECT_EQ(results["RIPEMD160"], "9c1185a5c5e9fc54612808977ee8f548b2258d31");
  EXPECT_EQ(results["MAC3DES"], "");
  compute(folder.filePath(u"gone"_s));
  for (const auto& [name, result] : results) EXPECT_EQ(result, "") << name;
}

}  // namespace
}  // namespace vexlor
