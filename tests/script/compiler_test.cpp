// What the scripts in language/ can't show: files, units that are compiled again, and input that nobody would write.
#include "script/compiler/compile_scripts.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

#include "places.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {
namespace {

using Lines = std::vector<std::string>;

std::string Repeated(const std::string& text, int count) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

// The value that a unit's variable of the global session has.
int ValueOf(TCentralInterpretativeLayer& layer, const std::string& unit, const std::string& name) {
  // The lookup is unguarded: at() throws when the unit has no such variable, and SearchInterpreter
  // has to find the unit, since its result is used at once.
  return layer.SearchInterpreter(unit)->GetGlobalPackage()->variables.at(name)->value.Integer;
}

TEST(Compiler, FindsTheUnitsOfAText) {
  // The blank lines between the units and the comment after the last @end must not count as units,
  // so two come out of the text. Only B is at fault, with an assignment outside any function.
  Lines text = {"unit A;", "@end", "", "  ", "unit B;", "dim x as int;", "x = 1;", "@end", "// nothing more", ""};
  TCentralInterpretativeLayer layer;
  TCompiler compiler(layer);
  std::vector<TInterpreter*> units;
  EXPECT_FALSE(compiler.CompileStrings("a.qzm", text, &units));
  ASSERT_EQ(units.size(), 2u);
  EXPECT_EQ(units[1]->GetUnitName(), "B");
  ASSERT_EQ(compiler.messages.size(), 2u);
  EXPECT_EQ(ToUtf8(compiler.messages[0]), "a.qzm: ユニット B");
  // Lines count from 1 through the whole text, not within the unit: "x = 1;" is the third line of
  // B but the seventh of the text.
  EXPECT_EQ(ToUtf8(compiler.messages[1]).substr(0, 9), "a.qzm(7):");
}

TEST(Compiler, SaysWhichFileItCannotRead) {
  TCentralInterpretativeLayer layer;
  TCompiler compiler(layer);
  EXPECT_FALSE(compiler.CompileFile("/nowhere/a.qzm"));
  EXPECT_TRUE(compiler.CompileBytes("utf8.qzm", "const a = \"\xE8\xA1\xA8\";"));
  // The second byte, 5C, is a backslash in ASCII. Read byte by byte, it would escape the closing
  // quote and the constant would never end.
  EXPECT_TRUE(compiler.CompileBytes("sjis.qzm", "const a = \"\x95\x5C\";"));
  // The two texts that compile add no message, so the one for the unreadable file stands alone.
  ASSERT_EQ(compiler.messages.size(), 1u);
  EXPECT_EQ(ToUtf8(compiler.messages[0]), "/nowhere/a.qzm: エラー ファイルを読み込めない。");
}

// A unit is compiled again while another one goes on using it.
TEST(Compiler, BindsUnitsAnew) {
  // User reads a variable and calls a function of Tools, so both kinds of reference have to be
  // bound again whenever Tools changes.
  Lines user = {"unit User;", "uses Tools;", "@global", "dim result as int;", "ENTRY: { result = make() + extra; }"};
  Lines tools = {"unit Tools;", "@global", "dim extra = 1;", "function make() as int { return 10; }"};
  Lines changed = {"unit Tools;", "@global", "dim more = 5, extra = 2;", "function other() { }",
                   "function make() as int { return 20; }"};
  Lines without = {"unit Tools;", "@global", "dim extra = 1;"};
  TCentralInterpretativeLayer layer;
  {
    TCompiler compiler(layer);
    // Tools isn't in the layer yet, so User fails at first. Once Tools is there, Compile() takes
    // up what was left and Link() binds it, which gives 10 + 1 = 11.
    EXPECT_FALSE(compiler.CompileStrings("user", user));
    EXPECT_TRUE(compiler.CompileStrings("tools", tools));
    EXPECT_TRUE(compiler.Compile());
    EXPECT_TRUE(compiler.Link());
  }
  TInterpreter* unit = layer.SearchInterpreter("User");
  unit->ExecuteCodeAt("ENTRY");
  EXPECT_EQ(ValueOf(layer, "User", "result"), 11);

  TCompiler compiler(layer);
  // Tools is parsed anew in place, without compiling User. In the new text other declarations
  // stand before extra and make, so a reference kept by its old position would miss them. Right
  // binding gives 20 + 2 = 22.
  layer.SearchInterpreter("Tools")->YYParse(changed, compiler.messages, "");
  EXPECT_TRUE(compiler.Link());
  unit->ExecuteCodeAt("ENTRY");
  EXPECT_EQ(ValueOf(layer, "User", "result"), 22);

  layer.SearchInterpreter("Tools")->YYParse(without, compiler.messages, "");
  EXPECT_FALSE(compiler.Link());
  // The parse of the changed text wrote to this same list, so a count of one also shows that it
  // had nothing to report.
  ASSERT_EQ(compiler.messages.size(), 1u);
  EXPECT_EQ(ToUtf8(compiler.messages[0]), "user: エラー 参照 `make' が解決できない。");
  // A unit whose references no longer resolve refuses to run instead of calling the make it had
  // before.
  EXPECT_FALSE(unit->ExecuteCodeAt("ENTRY"));
}

TEST(Compiler, JudgesNewUnitsByThemselves) {
  Lines broken = {"unit Broken;", "oops"}, fine = {"unit Fine;", "uses Later;", "@end", "unit Later;"};
  TCentralInterpretativeLayer layer;
  TCompiler(layer).CompileStrings("broken", broken);
  TCompiler compiler(layer);
  // Fine uses a unit that comes later in the same text, so the first pass fails. The next Compile
  // has to succeed although Broken failed in the same layer.
  EXPECT_FALSE(compiler.CompileStrings("fine", fine));
  EXPECT_TRUE(compiler.Compile(nullptr, true));
}

TEST(Compiler, EndsWithVeryLongExpressions) {
  struct {
    std::string text;
    // Empty when the text must compile, otherwise what the last message says from the word
    // "parser" on.
    std::string message;
  } cases[] = {
      {"const a = 1" + Repeated(" + 1", 200'000) + ";", ""},
      {"{ dim s = \"a\"; s = s" + Repeated(" + s", 100'000) + "; }", ""},
      {"{ dim a = " + Repeated("(", 20'000), "parser stack overflow"},
      {"dim a" + Repeated(", a", 6'000) + " as int;", "parser stack overflow"},
      {"const a[] = {1" + Repeated(", 1", 100'000) + "};", ""},
  };
  for (const auto& [text, message] : cases) {
    TCentralInterpretativeLayer layer;
    TCompiler compiler(layer);
    Lines lines = {text};
    EXPECT_EQ(compiler.CompileStrings("long", lines), message.empty()) << text.substr(0, 40);
    std::string said = compiler.messages.empty() ? "" : compiler.messages.back();
    // Without "parser" in the message, find gives npos, which substr would answer with an
    // exception. The smaller of the two numbers is then the size, and the rest is empty.
    EXPECT_EQ(said.substr(std::min(said.size(), said.find("parser"))), message) << text.substr(0, 40);
  }
}

// Scripts with their words mixed up end in messages.
TEST(Compiler, SurvivesAnyText) {
  std::vector<Lines> scripts;
  for (const auto& entry : std::filesystem::directory_iterator(SOURCE_FOLDER "/tests/script/language"))
    scripts.push_back(SourceLines(ReadWholeFile(FromUtf8(entry.path().string()))));
  // With a fixed seed the same numbers come each time, so a failing round can be repeated while
  // the folder lists the same files in the same order.
  std::mt19937 random(1);
  for (int round = 0; round < 300; ++round) {
    Lines text = scripts[random() % scripts.size()];
    for (int change = 0; change < 4; ++change) {
      const Lines& other = scripts[random() % scripts.size()];
      const std::string& source = other[random() % other.size()];
      std::string& line = text[random() % text.size()];
      // One more than the size lets the end be chosen too, and keeps the modulo from dividing by
      // zero on an empty line.
      size_t from = random() % (source.size() + 1), at = random() % (line.size() + 1);
      // Cuts up to 9 bytes and puts in up to 19. Both counts are clipped at the end of their
      // strings, and the cut may fall inside a character of several bytes.
      line.replace(at, random() % 10, source.substr(from, random() % 20));
    }
    TCentralInterpretativeLayer layer;
    TCompiler compiler(layer);
    // No result is checked here: the test passes when each call returns. The second pass serves
    // units that need one declared after them.
    if (!compiler.CompileStrings("mixed", text)) compiler.Compile();
    compiler.Link();
  }
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
