/*
 * Expands %NAME% macros into texts, argument lists, shell text and environment entries, and turns
 * control characters into escapes and back. The macros take their values from a host that answers
 * with fixed data and logs what it is asked to do, and from variables passed along with the call.
 * Each expansion test first creates that host, since the expanding functions reach it through a
 * global setting. The log then tells whether an expansion saved files or asked the user.
 */
#include "foundation/tool_macros.h"

#include <gmock/gmock.h>

#include "platform/abort.h"
#include "platform/text.h"

namespace vexlor {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// Registers itself on construction and takes itself away on destruction, so a test may have only
// one at a time and must keep it alive while it expands. Tests change active and cancels between
// calls.
class FakeProgram : public ToolMacroHost {
 public:
  FakeProgram() { SetToolMacroHost(this); }
  ~FakeProgram() override { SetToolMacroHost(nullptr); }

  std::string FileName(File file) override {
    return file == File::Active ? active : file == File::Project ? "/p/Game.qzp" : "";
  }
  std::optional<Caret> ActiveCaret() override {
    // Counted from 0: %COL0% gives 9 and %COL% gives 10. Without an active file there is no caret,
    // and both become 0.
    return active.empty() ? std::nullopt : std::optional(Caret{.row = 4, .col = 9});
  }
  std::string CaretToken(Token token, bool search) override {
    if (search) searched = true;
    // Looks like a shell substitution, so that a test can see it arrive as plain text.
    return token == Token::Word ? "$(rm x)" : "a.h";
  }
  bool SaveAll() override {
    done += "all ";
    return !cancels;
  }
  bool Save(File document) override {
    done += document == File::Active ? "active " : "old ";
    return true;
  }
  bool cancels = false;  // what the user says to the saving of all, and to a question
  std::optional<std::string> AskArguments() override {
    done += "ask ";
    return cancels ? std::nullopt : std::optional<std::string>("-x \"two words\"");
  }
  std::optional<std::string> TaggedFile(std::string_view tag) override {
    return tag == "Main" ? std::optional<std::string>("/p/src/main.pas") : std::nullopt;
  }

  // The blank tests splitting into arguments, and the two dots show that only ".c" counts as the
  // suffix.
  std::string active = "/w/my file.tar.c";
  std::string done;
  bool searched = false;
};

TEST(ToolMacros, ExpandInTexts) {
  FakeProgram program;
  // Variables may name macros and are found whatever the case. ROW hides the built-in macro, and
  // Loop names itself, where expansion has to stop.
  const ToolVariables variables = {{"Out", "%ACTIVE_PREFIX%.o"}, {"Loop", "<%loop%>"}, {"ROW", "mine"}};
  const struct {
    const char *text, *expanded;
  } cases[] = {
      {"%ACTIVE_NAME%|%active_dir%|%ACTIVE_PATH%|%ACTIVE_SUFFIX%", "my file.tar.c|/w|/w/|.c"},
      {"%PROJECT_FULLNAME% %OLDACTIVE_NAME%.", "/p/Game.qzp ."},
      {"%ACTIVE_SHORTNAME%", ""},  // no such file
      {"%COL% %COL0% %ROW0% %ROW%", "10 9 4 mine"},
      {"%OUT%", "my file.tar.o"},
      {"%Loop%", "<%loop%>"},
      {"100%", "100%"},
      {"50% off %%", "50% off %%"},
      {"^%COL%^^%COL%", "%COL%^10"},
      {"sed -i '/^$/d' a; git show HEAD^", "sed -i '/^$/d' a; git show HEAD^"},
      {"%COL", "%COL"},
      {"%NO_SUCH_NAME%%COL%", "%NO_SUCH_NAME%10"},
      {"%filetag_name:Main% %FILETAG:Main% %FILETAG_PATHPREFIX:Main%", "main.pas /p/src/main.pas /p/src/main"},
      {"%FILETAG:main% %COL:Main%", "%FILETAG:main% %COL:Main%"},
      {"\x83\x5E%COL%",
       "\x83\x5E"
       "10"},  // the character's second byte is "^"
  };
  // Unknown or unfinished names stay as they are. A caret before a percent sign makes it literal
  // and a doubled caret there gives one, as in "^%COL%^^%COL%", which becomes "%COL%^10", while
  // carets elsewhere are left alone.
  for (auto& [text, expanded] : cases) EXPECT_EQ(ExpandFileTagMacros(text, &variables), expanded) << text;
  EXPECT_EQ(ExpandFileTagMacros(EscapePercent("%COL% x^2 \x83\x5E")), "%COL% x^2 \x83\x5E");

  // Few that name each other often, and many that do so in a row.
  for (const auto& [count, times] : {std::pair(20, 10), std::pair(100'000, 1)}) {
    ToolVariables naming;
    for (int i = 0; i < count; ++i)
      for (int n = 0; n < times; ++n) naming["V" + std::to_string(i)] += "%V" + std::to_string(i + 1) + "%";
    EXPECT_LT(ExpandFileTagMacros("%V0%", &naming).size(), 100u << 20);
  }

  program.active.clear();
  EXPECT_EQ(ExpandFileTagMacros("%ACTIVE_NAME%|%COL%|%ROW0%"), "|0|0");
  // A bare unknown name gives nullopt here, whereas in a text it would stay standing.
  EXPECT_EQ(ExpandToolMacros("NO_SUCH_NAME"), std::nullopt);
}

TEST(ToolMacros, KeepNamesInsideOneArgument) {
  FakeProgram program;
  program.active = "/w/a b\" $(x);.c";
  const ToolVariables variables = {{"FLAGS", "-O2 -I%ACTIVE_DIR%"}};
  // The text of a variable is split into arguments, but a file name stays within one, whatever
  // blanks, quotes or signs it has. The unquoted macro for the missing old file leaves no empty
  // argument behind.
  EXPECT_THAT(ExpandCommandLine("cc %FLAGS% -c %ACTIVE_FULLNAME% \"-o %ACTIVE_PREFIX%.o\" %OLDACTIVE_NAME% %CURTOKEN%",
                                &variables),
              ElementsAre("cc", "-O2", "-I/w", "-c", "/w/a b\" $(x);.c", "-o a b\" $(x);.o", "$(rm x)"));
  // What the user types himself is part of his command line.
  EXPECT_THAT(ExpandCommandLine("run %INPUTQUERY%"), ElementsAre("run", "-x", "two words"));
}

TEST(ToolMacros, FileNamesAreNoOptions) {
  FakeProgram program;
  program.active = "/w/-rf";
  // A name that begins an argument with a dash gets "./" in front, so that rm cannot take it for
  // options. Inside "a-rf" it is harmless, and the 10 is no file name.
  EXPECT_THAT(ExpandCommandLine("%ACTIVE_NAME% a%ACTIVE_NAME% %COL%", nullptr, "rm"),
              ElementsAre("./-rf", "a-rf", "10"));
  // With sh -c the argument is itself a command line, so the rule applies to the words within it.
  EXPECT_THAT(ExpandCommandLine(R"(-c "rm %ACTIVE_NAME%")", nullptr, "/bin/sh"), ElementsAre("-c", "rm ./-rf"));
  std::vector<std::string> environment;
  EXPECT_EQ(ExpandedCommandLine("rm %ACTIVE_NAME% \"%ACTIVE_NAME%\" x%ACTIVE_NAME% | cat").ShellText(environment),
            "rm ./-rf \"./-rf\" x-rf | cat");
}

TEST(ToolMacros, FillTheEnvironmentQuietly) {
  FakeProgram program;
  // Environment names differ by case, so both spellings have to reach the block. These settings
  // last for the rest of the test process.
  qputenv("http_proxy", "small");
  qputenv("HTTP_PROXY", "capital");
  qputenv("ACTIVE_NAME", "inherited");
  const ToolVariables variables = {
      {"Target", "%ACTIVE_NAME%"}, {"Ask", "%INPUTQUERY%%SAVEALL%"}, {"Kana", FromUnicode(u"かな")}};
  // Filling the block evaluates the variables but must neither ask nor save, so Ask comes out
  // empty. The program's own ACTIVE_NAME replaces the inherited one, and PWD loses the closing
  // slash.
  const std::vector<std::string> block = environment_strings(&variables, "/usr/").GetBlock();
  for (const char* entry : {"http_proxy=small", "HTTP_PROXY=capital", "ACTIVE_NAME=my file.tar.c", "COL=10",
                            "CURTOKEN=$(rm x)", "Target=my file.tar.c", "Ask=", "Kana=かな", "PWD=/usr"}) {
    EXPECT_THAT(block, Contains(entry));
  }
  EXPECT_THAT(block, Not(Contains("ACTIVE_NAME=inherited")));
  EXPECT_EQ(program.done, "");
  EXPECT_FALSE(program.searched);
  // Expanding a text does carry out the saving and searching that the block left undone.
  ExpandFileTagMacros("%SAVE%%SAVEOLD%%CURTOKEN%");
  EXPECT_EQ(program.done, "active old ");
  EXPECT_TRUE(program.searched);
  program.cancels = true;
  EXPECT_THROW(ExpandCommandLine("%SAVEALL% make"), EAbort);
  // Cancelling must abort the whole line. An empty answer would leave "rm -r out/", which deletes
  // far more than was meant.
  EXPECT_THROW(ExpandCommandLine("rm -r out/%INPUTQUERY%"), EAbort);
  // For a script the cancelled question becomes empty text instead of an abort.
  EXPECT_EQ(ExpandForScript("<%INPUTQUERY%>"), "<>");
}

TEST(ToolMacros, EscapeControlCharacters) {
  std::string all;
  for (int byte = 0; byte < 128; ++byte) all += static_cast<char>(byte);
  all += "\x83\x5C\\n";  // a character whose second byte is a backslash
  EXPECT_EQ(UnescapeControlChars(EscapeControlChars(all)), all);
  EXPECT_EQ(EscapeControlChars("a\tb\x1B\\"), "a\\tb\\x1B\\\\");
  const struct {
    const char *text, *plain;
  } cases[] = {{"\\101\\60", "A0"}, {"\\x4a\\x4Ag", "JJg"}, {"\\x@", "x@"}, {"\\x", ""}, {"\\q\\", "q"}};
  // "\101" is octal for 65, "A". Hexadecimal takes two digits at most, so the "g" stays. A
  // backslash before an unknown letter is dropped, as is one at the end.
  for (auto& [text, plain] : cases) EXPECT_EQ(UnescapeControlChars(text), plain) << text;
}

}  // namespace
}  // namespace vexlor
