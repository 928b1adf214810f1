/*
 * Runs command lines through a TProjectExecutor, with real shells and programs, and checks their
 * output, messages and exit codes. Lines take one of two ways: PrepareCommands makes them ready
 * for the executor, and TranslateBatchFile turns a batch file into a shell script, which the tests
 * run as one "/c" line. On both ways a variable's value has to arrive as plain data, or the
 * command is refused. RunCommands does a whole run and returns once it has ended. The environment
 * variables set here and ProjectAborting belong to the whole process, so they last beyond a single
 * run.
 */
#include "projects/executor.h"

#include <gmock/gmock.h>
#include <signal.h>

#include <QTemporaryDir>

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/output_text.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

// Runs the lines and gives what the message list would hold; "~" stands before what the status line showed.
struct Outcome {
  std::vector<std::string> messages;
  int exitCode;
};

Outcome RunCommands(const std::string& lines, const std::function<void(const std::string&)>& seen = {},
                    std::vector<std::string>* output = nullptr, std::vector<std::string>* errors = nullptr) {
  // CURTOKEN is given by way of VALUE, so a test that sets VALUE in the environment decides both.
  // The two blanks in FLAGS show where a value is split into words.
  const ToolVariables variables = {{"FLAGS", "-n  x"}, {"CURTOKEN", "%VALUE%"}};
  Outcome outcome;
  TProjectExecutor executor(PrepareCommands(lines, &variables), environment_strings(&variables).GetBlock(), false);
  executor.SetOutputLists(output, errors);
  executor.OnMessages = [&](const std::string& lines) {
    // One call may bring several lines, and the tests count and compare single ones.
    for (const std::string& line : SplitLines(lines)) {
      if (seen) seen(line);
      outcome.messages.push_back(line);
    }
  };
  executor.OnStatus = [&](const std::string& text) { outcome.messages.push_back("~" + text); };
  executor.Resume();
  // The callbacks write into outcome, so the run must be over before it is read or returned.
  executor.WaitFor();
  outcome.exitCode = executor.ExitCode();
  return outcome;
}

std::string Started(const char* command) {
  return FromUnicode(u"- ｺﾏﾝﾄﾞ: ") + command + FromUnicode(u" を実行中...");
}

TEST(Executor, RunsUntilOneFails) {
  // The empty line and the comment run nothing and leave no message. %FLAGS% stands outside
  // quotes, so its value becomes the words "-n" and "x": the message shows both blanks, the output
  // one. The third command ends with 3, which ends the run before "echo never".
  Outcome outcome = RunCommands("\r\n# comment\r\n  echo \"a  b\" %FLAGS%\r\n/c echo c >&2; exit 3\r\necho never");
  EXPECT_EQ(outcome.exitCode, 3);
  EXPECT_THAT(outcome.messages,
              ElementsAre(Started("echo \"a  b\" -n  x"), "a  b -n x", Started("/c echo c >&2; exit 3"), "c",
                          FromUnicode(u"- 終了ｺｰﾄﾞ: [3] 異常終了(00000003h).")));
  EXPECT_EQ(RunCommands("ulimit -s 1000").messages.size(), 3) << "the user is told that it has no effect";
  EXPECT_EQ(RunCommands("set -av; . /dev/null").messages.size(), 2) << "this one has, and shows nothing of ours";
  outcome = RunCommands("# nothing");
  EXPECT_EQ(outcome.exitCode, 0);
  // With nothing to run, the closing message is the only one and the code is 0.
  EXPECT_THAT(outcome.messages, ElementsAre(FromUnicode(u"- 終了ｺｰﾄﾞ: [0] 正常終了.")));
  // A program that can't be found gives -1 and not a code of its own.
  EXPECT_EQ(RunCommands("nosuchprogram").exitCode, -1);
}

TEST(Executor, PassesWordsUnchanged) {
  std::vector<std::string> output, errors;
  // The first round has nothing in it that calls for a shell; the second adds an escaped quote and
  // a lone dollar sign. Both must give the same words to the program.
  for (const auto& [forShell, written] : {std::pair("", ""), {"\"a\\\"b\" a$", "a\"b_a$_"}}) {
    // A long line takes another way.
    for (size_t length : {1, 2100}) {
      const std::string end(length, 'y');
      // printf repeats its format for each argument, so every word is followed by "_" and the
      // empty one shows as a "_" of its own: "x=y__". The second byte of the two-byte character is
      // a backslash, which must not escape anything.
      const std::string line = std::string("printf %s_ x=y \"\" /etc//x \x83\x5C\x83\x5C ") + forShell + " " + end;
      EXPECT_EQ(RunCommands(line, {}, &output, &errors).exitCode, 0);
      EXPECT_THAT(output, ElementsAre(std::string("x=y__/etc//x_\x83\x5C\x83\x5C_") + written + end + "_"));
      output.clear();
    }
  }
  EXPECT_THAT(errors, ElementsAre());
}

TEST(Executor, LinesForAShellGoThere) {
  // As a command this value would print a second line. It has to come out as text even on lines
  // that a shell reads: "echo %EVIL% $((1 + 1))" gives "a; echo b 2".
  qputenv("EVIL", "a; echo b");
  // The shell must know more than the POSIX one does: {1..3}, [[ and source are expected to work.
  for (const auto& [line, expected] :
       std::initializer_list<std::pair<const char*, const char*>>{{"cd / && echo \"$PWD\"", "/"},
                                                                  {"echo 'a  b'", "a  b"},
                                                                  {"echo ab | tr a A", "Ab"},
                                                                  {"echo /bin/s[h]", "/bin/sh"},
                                                                  {"A=1 sh -c \"echo \\$A\"", "1"},
                                                                  {"echo %EVIL% $((1 + 1))", "a; echo b 2"},
                                                                  {"echo %EVIL% \"x;y\"", "a; echo b x;y"},
                                                                  {"echo a\\ \\ b # c", "a  b"},
                                                                  {"echo {1..3}", "1 2 3"},
                                                                  {"source /dev/null; [[ a < b ]] && echo a", "a"}}) {
    std::vector<std::string> output, errors;
    RunCommands(line, {}, &output, &errors);
    EXPECT_THAT(output, ElementsAre(expected)) << line;
    EXPECT_THAT(errors, ElementsAre()) << line;
  }
}

TEST(Executor, CdCountsForTheNextLines) {
  std::vector<std::string> output, errors;
  // The folder goes from / to /usr/lib and up to /usr. Both pwd and the PWD that a program
  // inherits must say so.
  EXPECT_EQ(RunCommands("cd /\ncd \"usr/lib\"\ncd ../\npwd\nprintenv PWD", {}, &output, &errors).exitCode, 0);
  EXPECT_THAT(output, ElementsAre("/usr", "/usr"));
  // The second byte of "ー" is a "[".
  const QTemporaryDir folder;
  const std::string name = FromUnicode(u"データ");
  RunCommands("cd " + FromUnicode(folder.path()) + "\nmkdir " + name + "\ncd " + name + "\npwd", {}, &output, &errors);
  EXPECT_EQ(output.back(), FromUnicode(folder.path()) + "/" + name);
  ASSERT_TRUE(QDir(folder.path()).mkdir(u"R&D"_s));
  // The "&" isn't quoted, and is still taken as part of the folder's name and not as the shell's
  // operator.
  RunCommands("cd " + FromUnicode(folder.path()) + "/R&D\npwd", {}, &output, &errors);
  EXPECT_EQ(output.back(), FromUnicode(folder.path()) + "/R&D");
  output.clear();
  // A cd that fails ends the run. The lines behind it would otherwise work in the wrong folder.
  EXPECT_EQ(RunCommands("cd /nowhere\npwd", {}, &output, &errors).exitCode, 1);
  EXPECT_THAT(output, ElementsAre());
}

// As make does, so that F4 finds the files of its errors.
TEST(Executor, TellsTheFolderOfALine) {
  const std::string entered = FromUnicode(u"cd: ディレクトリ '/usr/lib' に入ります"),
                    left = FromUnicode(u"cd: ディレクトリ '/usr/lib' から出ます");
  for (const char* line : {"cd lib && echo a", "/w cd \"/usr/lib\"; echo a", "cd lib || exit 1; echo a"}) {
    // Three messages come before those of interest and the exit line comes last, which makes six
    // with the folder and the "a".
    const std::vector<std::string> messages = RunCommands(std::string("cd /usr\n") + line).messages;
    ASSERT_EQ(messages.size(), 6) << line;
    EXPECT_THAT(std::vector(messages.begin() + 3, messages.end() - 1), ElementsAre(entered, "a")) << line;
  }
  // A "/c" line doesn't move the lines behind it, so the folder is reported as left again.
  EXPECT_THAT(RunCommands("cd /usr\n/c cd lib && echo a").messages, testing::IsSupersetOf({entered, left}));
  // The second byte of "ポ" is a "|".
  const QTemporaryDir folder;
  const std::string name = FromUnicode(folder.path() + u"/レポート"_s);
  ASSERT_TRUE(QDir(folder.path()).mkdir(u"レポート"_s));
  EXPECT_THAT(RunCommands("cd " + name + " && echo a").messages,
              testing::Contains(FromUnicode(u"cd: ディレクトリ '") + name + FromUnicode(u"' に入ります")));
  // None of these may report leaving /usr/lib: they come back by themselves, fail, keep the cd in
  // a subshell or have no command behind it.
  for (const char* line : {"cd lib && cd .. && echo a", "cd nowhere; echo a", "(cd lib); echo a", "cd lib || exit 1"})
    EXPECT_THAT(RunCommands(std::string("cd /usr\n") + line).messages, testing::Not(testing::Contains(left))) << line;
}

// "rm" in a text for a file would run.
TEST(Executor, RefusesWhatNeedsSeveralLines) {
  // A here-document, and a backslash at the end of a line, need the line that follows. They are
  // refused while preparing, before even the "true" in front has run.
  for (const char* lines : {"true\ncat > /dev/null << 'E'\nfalse\nE", "echo a \\\n b"})
    EXPECT_THROW(PrepareCommands(lines, nullptr), Exception) << lines;
  // These only look alike: a here-string, a shift in arithmetic, "<<" in quotes or in a comment,
  // an escaped backslash at the end, a character whose second byte is a backslash, and an escaped
  // blank.
  for (const char* line :
       {"cat <<< a", "echo $((1 << 2)) \"<<E\" # <<E", "echo a\\\\", "ls \x83\x5C || true", "test \\ "})
    EXPECT_EQ(RunCommands(line).exitCode, 0) << line;
}

// As in a terminal. A line with "/c" leaves the next ones alone.
TEST(Executor, LinesGoOnWhereOthersEnded) {
  qputenv("OLDPWD", "/etc");  // the terminal's
  qputenv("VALUE", "it's");
  // A shell may set this one for itself. Below, printenv must not find it in a later line unless a
  // line has set it.
  qunsetenv("HOSTNAME");
  // Variables, functions and the folder pass from line to line. What a subshell, a "/c" line or an
  // assignment in front of a single command sets doesn't. A value of 200000 characters isn't
  // passed on either, so ${#A} gives 0, while B beside it arrives.
  for (const auto& [lines, expected] : std::initializer_list<std::pair<const char*, const char*>>{
           {"OUT=$(echo a b)\nexport B=1\necho \"$OUT\" $B", "a b 1"},
           {"cd /\ncd \"$PWD/usr\" || { echo no; exit 1; }\ncd lib\npwd", "/usr/lib"},
           {"cd /usr && cd lib || exit 1;\npwd", "/usr/lib"},
           {"cd /usr || (echo no; exit 1)\npwd", "/usr"},
           {"cd /usr || true\npwd", "/usr"},
           {"cd /usr > /dev/null 2>&1\npwd", "/usr"},
           {"cd /usr &> /dev/null\npwd", "/usr"},
           {"cd /usr\ncd /\ncd -\npwd", "/usr"},
           {"cd /\ncd /usr && cd lib\ncd -\npwd", "/usr"},
           {"cd - | grep /etc", ""},
           {"cd /usr\ncd \"$(dirname \"$0\")\"\npwd", "/usr"},
           {"cd /\nA=1; cd usr && true\necho $PWD$A", "/usr1"},
           {"cd /\n/c A=1; cd usr && true\necho $PWD$A", "/"},
           {"cd /\n(A=1; cd usr)\necho $PWD$A", "/"},
           {"OUT=/usr/lib; test -d $OUT\necho $OUT/", "/usr/lib/"},
           {"A=$(printf %200000d 0); B=it\\'s\necho ${#A}$B", "0it's"},
           {"set -eu; IFS=,; A=1,2\necho $A", "1,2"},
           {"cd /\nA=1 true\necho $PWD$A", "/"},
           {"trap true EXIT; A=1\nsh -c 'echo ${PATH:+set}'", "set"},
           {"deactivate() { A=2; }; A=1\ndeactivate\necho $A", "2"},
           {"hi() { echo %VALUE% \"$1\"; }; true\nhi \"b  %VALUE%\"", "it's b  it's"},
           {"HOSTNAME=www; true\necho $HOSTNAME", "www"},
           {"true; true\nprintenv HOSTNAME || echo none", "none"},
           {"cd /nowhere 2> /dev/null || exit 0\necho rm", ""},
           {" exit\necho rm", ""},
           {"cd /; cd $NOBODY\necho rm", ""},
           {"cd $(true)\necho rm", ""}}) {
    std::vector<std::string> output, errors;
    RunCommands(lines, {}, &output, &errors);
    // Only the first line of output is compared. Where a line ends the run, "echo rm" must not be
    // reached, and no output counts as "".
    EXPECT_EQ(output.empty() ? "" : output[0], expected) << lines;
  }
}

TEST(Executor, ReadsWhatCommandsWrite) {
  // Progress in one line, lines in four codes, one of them coloured, and no end at the end.
  const Outcome outcome = RunCommands(
      "/c printf '10%%\\r20%%\\r'; sleep 0.3; printf "
      "'30%%\\r\\n\\33[01;31m\\33[K\\343\\202\\250\\33$\\n\\203G\\203\\211\\201[\\n"
      "\\244\\250\\244\\351\\241\\274\\n\\33$B$(\\33(B\\nend'");
  // Without the message about the start and the one about the exit code.
  std::vector<std::string> seen(outcome.messages.begin() + 1, outcome.messages.end() - 1);
  EXPECT_EQ(std::erase(seen, "~"), 1);  // the line is done
  // The code is found line by line, as it changes from one to the next. Colour sequences are
  // dropped, but an escape that begins none stays. Of the progress only "10%" reaches the status
  // line; the line itself holds its last state, "30%".
  EXPECT_THAT(seen, ElementsAre("~10%", "30%", FromUnicode(u"エ\x1B$"), FromUnicode(u"エラー"), FromUnicode(u"えらー"),
                                FromUnicode(u"え"), "end"));
}

TEST(Executor, KeepsLinesWhole) {
  std::vector<std::string> output, errors;
  // The lines end with a break, so the one that printf writes first makes the empty element at
  // index 200000. The x padded to two million characters follows it.
  RunCommands("/c yes 'a line of some length' | head -200000; printf '\\n%2000000s' x", {}, &output, &errors);
  EXPECT_EQ(std::ranges::count(output, "a line of some length"), 200000);
  EXPECT_EQ(output[200000], "");
  EXPECT_LT(output.size(), 200010);  // one that is too long comes in pieces
  output.clear();
  RunCommands("/c yes " + FromUnicode(u"あ表い") + " | head -200000 | tr -d '\\n'", {}, &output, &errors);
  EXPECT_GT(output.size(), 1);
  std::string whole;
  // Each piece is converted by itself, so the count comes to 200000 only if no cut falls inside a
  // two-byte character.
  for (const std::string& piece : output) whole += ToUtf8(piece);
  EXPECT_EQ(QString::fromStdString(whole).count(u"あ表い"), 200000);
}

TEST(Executor, StopsWithEverythingItStarted) {
  pid_t left = 0;
  QElapsedTimer sinceStop;
  const Outcome outcome =
      RunCommands("/c trap '' TERM; sleep 60 & echo $!; wait; sleep 60\necho never", [&](const std::string& line) {
        // The shell prints the process number of the sleep it left in the background. The message
        // about the start gives 0 in atoi and is passed over; the first number found sets off the
        // stop. As TERM is ignored here, that signal alone wouldn't end them.
        if (!left && (left = std::atoi(line.c_str())) > 0) {
          sinceStop.start();
          ProjectAborting = true;
        }
      });
  // The flag is global and would stop the runs that follow.
  ProjectAborting = false;
  EXPECT_LT(sinceStop.elapsed(), 5000);
  EXPECT_EQ(outcome.exitCode, 259);
  EXPECT_EQ(outcome.messages.size(), 5);
  // Signal 0 is not delivered and only asks whether the process exists. It must be gone, although
  // it was the shell's child and not ours.
  EXPECT_NE(kill(left, 0), 0);
  // Also when the program ends meanwhile.
  TProjectExecutor executor(PrepareCommands("sleep 60", nullptr), environment_strings().GetBlock(), false);
  executor.Resume();
  // Nothing waits between the start and the stop, so the program may hardly have begun.
  executor.Stop();
  EXPECT_NE(executor.ExitCode(), 0);
}

// The value stays one word and runs nothing, wherever it stands, or the command is refused.
TEST(Commands, KeepValuesWholeAndUnread) {
  // Inside [[ ]], -gt evaluates its operands as arithmetic, and an array index in there may run a
  // command. Quotes don't help against that, so the line is refused.
  qputenv("VALUE", "a[$(echo b >&2)]");
  EXPECT_THROW(PrepareCommands("[[ %VALUE% -gt 5 ]]", nullptr), Exception);
  // Says who reads the value last. For Program it is one argument whatever it holds. For Shell it
  // is part of a text that a further shell reads, and for Unknown it passes through eval, trap or
  // several shells, where fewer values are accepted.
  enum Reader { Program, Shell, Unknown };
  static constexpr std::pair<const char*, Reader> lines[] = {
      {"printf _%s_ %VALUE%", Program},
      {"printf _%s_ %VALUE% | cat", Program},
      {"printf _%s_ \"%VALUE%\"", Program},
      {"printf _%s_ '%VALUE%'", Program},
      {"printf _%s_ \"$(printf %s \"%VALUE%\")\"", Program},
      {"printf _%s_ \"$(printf %s '%VALUE%')\"", Program},
      {"printf _%s_ \"`printf %s %VALUE%`\"", Program},
      {"(echo it\\'s > /dev/null); printf _%s_ '%VALUE%' # it's", Program},
      {"sh -c 'printf _%s_ \"$1\"' sh %VALUE%", Program},
      {"printf %.0s_%s_ eval %VALUE%", Program},
      {"cd / && printf %.0s_%s_ ssh %VALUE%", Program},
      {"sh -c \"printf _%s_ %VALUE%\"", Shell},
      {"sh -c \"printf _%s_ \\\"%VALUE%\\\"\"", Shell},
      {"sh -c 'printf _%s_ %VALUE%'", Shell},
      {"cd / && env X=1 sh -o noglob -ec 'printf _%s_ \"%VALUE%\"'", Shell},
      {"cd / && sh -c \"printf _%s_ %VALUE%\"", Shell},
      {"if true; then X=1 eval printf _%s_ %VALUE%; fi", Unknown},
      {"sh -c \"sh -c 'printf _%s_ %VALUE%'\"", Unknown},
      {"cd / && sh -c 'eval \"printf _%s_ %VALUE%\"'", Unknown},
      {"eval 2>&1 <&0 printf _%s_ %VALUE%", Unknown},
      {"eval &> /dev/stdout printf _%s_ %VALUE%", Unknown},
      {"bash <<< \"printf _%s_ %VALUE%\"", Unknown},
      {"trap \"printf _%s_ %VALUE%\" EXIT", Unknown}};
  // The two flags say whether lines of the kinds Shell and Unknown accept the value. A plain "a.c"
  // passes in both, one with blanks, brackets and ";" only in Shell, and one with quotes,
  // substitutions or a line break in neither.
  static constexpr std::tuple<const char*, bool, bool> values[] = {{"a.c", true, true},
                                                                   {"a  (1) [b]*;echo c&.c", true, false},
                                                                   {"it's.c", false, false},
                                                                   {"$(echo b)`echo c`\\ \"d", false, false},
                                                                   {"a\necho b", false, false}};
  for (const auto& [value, shell, unknown] : values) {
    qputenv("VALUE", value);
    const std::string expected = std::string("_") + value + "_\n", entry = std::string("CURTOKEN=") + value;
    for (const auto& [line, reader] : lines) {
      // The same command as a batch file would have it: the percent sign of printf is doubled
      // there, and the value comes from CURTOKEN.
      const std::string batch =
          QString::fromLatin1(line).replace(u"%s"_s, u"%%s"_s).replace(u"%VALUE%"_s, u"%CURTOKEN%"_s).toStdString();
      std::string written;
      const auto run = [&written](const std::string& text) {
        std::vector<std::string> output;
        RunCommands(text, {}, &output);
        // The breaks are put back, so that a value with a line break in it can be compared whole.
        for (const std::string& part : output) written += part + "\n";
      };
      if (reader == Program || (reader == Shell ? shell : unknown)) {
        run(line);
        run("/c " + TranslateBatchFile(batch, {entry}));
        // Twice, for the line ran once as written and once as a translated script.
        EXPECT_EQ(written, expected + expected) << line;
      } else {
        EXPECT_THROW(run(line), Exception) << line << value;
        EXPECT_THROW(TranslateBatchFile(batch, {entry}), Exception) << line << value;
      }
    }
  }
}

TEST(Commands, TranslateBatchFiles) {
  // Names match without regard to case, but one with the same case wins: %http_proxy% becomes
  // ${http_proxy} though HTTP_PROXY is there too. "%%" gives one percent sign, and what is no
  // variable, such as "5%" or "%no name%", stays.
  EXPECT_EQ(
      TranslateBatchFile("make \"%project_name%\" %project_flags% %http_proxy%\r\necho 100%% \"%*\" 5% %no name%\r\n",
                         {"PROJECT_NAME=x", "PROJECT_FLAGS=-a -b", "http_proxy=a", "HTTP_PROXY=b"}),
      "make \"x\" ${PROJECT_FLAGS} ${http_proxy}\necho 100% \"$*\" 5% %no name%\n");
  // A project's own variable and an argument may hold a name, too.
  const std::vector<std::string> variables = {"ACTIVE_DIR=/`ls`", "FLAGS=-O2 -I/`ls`"};
  // Here the value is put in when the script runs and isn't read as code. Within sh -c a further
  // shell would read it, and the backquotes would run; so that is refused below, while the plain
  // arguments "sh x a" pass.
  EXPECT_EQ(TranslateBatchFile("cc %FLAGS%", variables), "cc ${FLAGS}\n");
  EXPECT_EQ(TranslateBatchFile("sh -c \"cc %*\"", variables, "sh x a"), "sh -c \"cc $*\"\n");
  for (const char* line : {"sh -c \"cc %FLAGS%\"", "sh -c \"cc %1\""})
    EXPECT_THROW(TranslateBatchFile(line, variables, "sh x /`ls`"), Exception) << line;
  // A here-document has no quotes, and may be read by a shell.
  const std::string name = "${ACTIVE_NAME:+\"$ACTIVE_NAME\"}";
  // The apostrophe in "it's" opens no quote, as it stands in the document's body. With "<<-" the
  // end mark may have a tab in front, and the line behind it is an ordinary command again.
  EXPECT_EQ(TranslateBatchFile("cat <<-'E'\nit's %active_name%\n\tE\ncat %active_name%", {"ACTIVE_NAME=a b"}),
            "cat <<-'E'\nit's " + name + "\n\tE\ncat " + name + "\n");
  for (const char* line : {"bash <<E\nls %active_name%\nE", "ssh host << E\nls %active_name%\nE"})
    EXPECT_THROW(TranslateBatchFile(line, {"ACTIVE_NAME=`ls`"}), Exception) << line;
  // An argument that fits the names of files stays one word, and none is no word.
  std::vector<std::string> output;
  // The empty ACTIVE_NAME and the missing second argument leave no word at all. The first argument
  // holds a blank and a pattern that fits a file, and must come out unchanged from %1, "%1" and
  // %*: three outputs.
  const std::string script = TranslateBatchFile("printf '<%%s>' %active_name% %1 \"%1\" %2 %*", {"ACTIVE_NAME="});
  RunCommands("/c set -- '/bin/[s]h a'; " + script, {}, &output);
  EXPECT_THAT(output, ElementsAre("</bin/[s]h a></bin/[s]h a></bin/[s]h a>"));
}

// "rm -rf %OUT%/*" would delete everything below /, and "rm *" behind "cd %OUT%" what is in the user's own folder.
TEST(Commands, EndWhereAFolderHasNoName) {
  qputenv("EMPTY", "");
  const std::vector<std::string> variables = {"EMPTY=", "ACTIVE_DIR="};
  // The translated script finds out only when it runs that the value is empty, so it is translated
  // without complaint and then ends with an error.
  for (const char* line : {"echo %EMPTY%/*", "echo \"%EMPTY%\"/*", "echo \"%EMPTY%/\"*", "echo %EMPTY%/",
                           "echo %NOBODY%/*", "echo %ACTIVE_DIR%/*", "echo %1/*", "echo \"%1\"/*", "cd %NOBODY%",
                           "true; cd \"%ACTIVE_DIR%\" && true", "cd %1"})
    EXPECT_NE(RunCommands("/c " + TranslateBatchFile(line, variables)).exitCode, 0) << line;
  // Here the values are known beforehand, so the same kind of line is refused before anything
  // runs.
  for (const char* line : {"echo %EMPTY%/*", "echo a %EMPTY%/", "echo a \"%EMPTY%/\"* | cat", "(cd %EMPTY%) && true"})
    EXPECT_THROW(PrepareCommands(line, nullptr), Exception) << line;
  // Variables of the shell itself are known only during the run. The check also covers braces,
  // array elements and text in quotes that holds a whole path.
  for (const char* line :
       {"echo $NOBODY/*", "echo \"${NOBODY}\"/*", "echo a $NOBODY/", "echo \"$NOBODY\"/; true",
        "OUT=$(true); echo \"$OUT\"/*", "A=(/); ls ${A[1]}/", "echo $NOBODY/{a,b}", "echo {a,$NOBODY}/*",
        "echo {\"$NOBODY\",a}/*", "echo \"ls $NOBODY/*\" > /dev/null", "ls \"$NOBODY/*\" ."})
    EXPECT_NE(RunCommands(line).exitCode, 0) << line;
  // An empty value does no harm where text stands in front of it, where no slash follows, or where
  // cd is given a folder behind the slash. Both ways must let these through.
  for (const char* line : {"echo -I%EMPTY%/usr", "echo /etc%EMPTY%/*", "echo %EMPTY%", "true && cd %EMPTY%/etc"}) {
    EXPECT_EQ(RunCommands(line).exitCode, 0) << line;
    EXPECT_EQ(RunCommands("/c " + TranslateBatchFile(line, variables)).exitCode, 0) << line;
  }
  std::vector<std::string> output;
  RunCommands("echo 'a $x/* b' \"c\"", {}, &output);
  EXPECT_THAT(output, ElementsAre("a $x/* b c"));
  // Near misses that must run: the variable has a value, the dollar sign is in single quotes or
  // belongs to $$, or other text stands beside the empty value. With echo and grep a path in
  // quotes is just text when more words follow.
  for (const char* line : {"DIR=/etc; echo \"$DIR\"/*", "for d in /etc; do echo $d/*; done", "echo '$x/*' /tmp/$$x/*",
                           "echo \"$NOBODY/*\" a", "echo src/{$NOBODY,b}.c ${NOBODY}{b,c} \x83\x7B$NOBODY/*",
                           "find /dev/null -exec true $NOBODY/{} {}$NOBODY \\;", "grep \"$NOBODY/*\" /etc/passwd"})
    EXPECT_EQ(RunCommands(line).exitCode, 0) << line;
}

}  // namespace
}  // namespace vexlor
