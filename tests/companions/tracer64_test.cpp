#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>

#include "places.h"

namespace {

struct Result {
  int exitCode;
  std::string output;  // standard output only
  bool operator==(const Result&) const = default;
};

void PrintTo(const Result& result, std::ostream* out) {
  *out << result.exitCode << " \"" << result.output << '"';
}

// Each test writes its files in a folder of its own. "$R" is the runner, by a name without blanks.
class Tracer : public testing::Test {
 protected:
  Tracer() {
    const QString runner = folder_.filePath(u"tracer64"_s);
    QFile::link(QStringLiteral(TESTS_FOLDER "tracer64"), runner);
    qputenv("R", runner.toUtf8());
    qputenv("LC_ALL", "C");  // what the system says is compared
    QDir::setCurrent(folder_.path());
  }

  ~Tracer() override { QDir::setCurrent(TESTS_FOLDER u""_s); }

  static Result Shell(const std::string& script) {
    FILE* pipe = popen(script.c_str(), "r");
    std::string output;
    for (int byte; (byte = fgetc(pipe)) != EOF;) output += static_cast<char>(byte);
    const int status = pclose(pipe);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, output};
  }
  static void Write(const char* name, const char* text) {
    QFile file(QString::fromUtf8(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text);
  }

  QTemporaryDir folder_;
};

TEST_F(Tracer, RunsCommands) {
  Write("in.txt", "from a file");
  Write("list", "/2 :1\n-- printf %s| \"a  b\" \"q\\\"r\" \"end\\\\\" @x");
  Write("shell", "/c -- printf '%s\"' \"a  b\" | tr ab xy");
  const struct {
    const char* script;
    Result expected;
  } cases[] = {
      {"$R printf '%s|' 'a  b' '\"c\"' /d/e @f", {0, "a  b|\"c\"|/d/e|@f|"}},
      {"$R -- /bin/echo /x", {0, "/x\n"}},
      {"$R /2 :1 -- sh -c 'echo a; echo b >&2; exit 7'", {7, "a\nb\n"}},
      {"$R sh -c 'echo a; echo b >&2' 2> /dev/null", {0, "a\n"}},
      {"$R /1 :2 echo a 2> /dev/null", {0, ""}},
      {"$R /3 log sh -c 'echo a; echo b >&2'; $R /1 log echo c; cat log", {0, "a\nb\nc\n"}},
      {"$R /c 'echo a | tr a b'", {0, "b\n"}},
      {"$R @list", {0, "a  b|q\"r|end\\|@x|"}},
      {"$R @shell", {0, "x  y\""}},
      {"$R cat", {0, ""}},
      {"echo typed | $R /0 :0 cat", {0, "typed\n"}},
      {"$R /0 in.txt cat", {0, "from a file"}},
      {"$R /2 :1 sh -c 'echo a; kill -9 $$'", {137, "a\nKilled\n"}},
      {"$R /2 :1 sh -c 'yes | head -400000; kill -9 $$' | (sleep 0.1; uniq)", {0, "y\nKilled\n"}},
      {"$R nosuchprogram 2>&1", {255, "tracer64: nosuchprogram: No such file or directory\n"}},
      {"$R @nosuchfile 2>&1", {255, "tracer64:: exception: nosuchfile: No such file or directory\n"}},
      {"$R /2 :1", {255, ""}},
      {"$R | grep -c usage", {0, "1\n"}},
      // A program to look at believes that it writes to a terminal, and everything arrives all the same.
      {"$R /w sh -c 'test -t 1 && printf \"a\\r\\n\"; head -c 99999 /dev/zero; sleep 3 &' | wc -c", {0, "100002\n"}},
      // What a run leaves in the background may keep its output open, unless all of it is to end.
      {"$R sh -c 'sleep 30 & echo $!' > pid; kill $(cat pid); echo $?", {0, "0\n"}},
      {"$R /t sh -c 'sleep 30 & echo $!' > pid; kill $(cat pid) 2> /dev/null || echo gone", {0, "gone\n"}},
      // The reader has had enough.
      {"$R yes | head -1", {0, "y\n"}},
      {"$R sh -c 'yes 123456789 | head -200000' | wc -c", {0, "2000000\n"}},
  };
  for (const auto& [script, expected] : cases) EXPECT_EQ(Shell(script), expected) << script;
}

TEST_F(Tracer, StopsEverythingItStarted) {
  // One ignores the polite way, another has left the session and its parent.
  const std::string stubborn =
      "sh -c 'trap \"\" TERM; (setsid sleep 30 & echo $! >> pids); sleep 31 & echo $! >> pids; echo $$ >> pids; "
      "while :; do sleep 1; done'";
  for (const std::string start : {"$R /x stop -- ", "touch keep; $R /k keep -- "}) {
    QElapsedTimer time;
    time.start();
    const Result result = Shell(
        "rm -f stop pids; (until [ \"$(wc -l < pids)\" = 3 ]; do sleep 0.02; done 2> /dev/null; "
        "touch stop; rm -f keep) & " +
        start + stubborn + "; echo $?; for p in $(cat pids); do kill -0 $p 2> /dev/null && echo alive; done; true");
    EXPECT_EQ(result, (Result{0, "3\n"})) << start;
    EXPECT_LT(time.elapsed(), 10000);
  }
  EXPECT_EQ(Shell("touch stop; $R /x stop echo a"), (Result{255, ""}));
}

// Neither does the caller wait for it, nor does it end by writing to nobody.
TEST_F(Tracer, LeavesAloneWhatGoesOnInTheBackground) {
  for (const std::string options : {"/2 :1", "/2 :2", "/w"}) {
    const std::string late = "(until [ -e go ]; do sleep 0.02; done; echo late; echo late >&2; echo lives > alive) & ";
    EXPECT_EQ(Shell("rm -f go alive; $R " + options + " -- sh -c '" + late + "echo now' 2> /dev/null"),
              (Result{0, "now\n"}))
        << options;
    EXPECT_EQ(Shell("touch go; for i in $(seq 200); do [ -s alive ] && break; sleep 0.02; done; cat alive"),
              (Result{0, "lives\n"}))
        << options;
  }
}

TEST_F(Tracer, TellsTheWholeExitCode) {
  EXPECT_EQ(Shell("touch stop; { VEXLOR_EXIT_CODE_TO=9 $R /k none -- sh -c 'echo $VEXLOR_EXIT_CODE_TO; sleep 30'; } "
                  "9>&1 > out; { VEXLOR_EXIT_CODE_TO=9 $R nosuch; } 9>&1 2> out; true"),
            (Result{0, "259\n-1\n"}));
}

TEST_F(Tracer, ReportsFaults) {
  // "-no-pie" loads it at the same address each time. Containers forbid "setarch -R", which does so, too.
  Write("fault.c",
        "#include <signal.h>\n#include <unistd.h>\n"
        "void on(int s) { _exit(5); }\n"
        "int main(int n, char** v) { if (n > 1) signal(SIGSEGV, on); *(volatile int*)0 = 1; }\n");
  if (Shell("for c in cc c++ clang; do $c -no-pie -o fault fault.c 2> /dev/null && exit; done; exit 1").exitCode)
    GTEST_SKIP() << "no C compiler";
  const Result result = Shell("$R /D /2 :1 ./fault");
  const size_t end = result.output.find("h で");
  ASSERT_TRUE(result.output.starts_with(" - ｱﾄﾞﾚｽ:") && end != std::string::npos) << result.output;
  EXPECT_EQ(result.exitCode, 139);
  const std::string address = result.output.substr(end - 16, 16);
  const std::string place = "(Access Violation C0000005h@" + address + "h)\r\n";

  EXPECT_EQ(result.output, " - ｱﾄﾞﾚｽ:" + address + "h で \"Access Violation\" レベルの例外が発生しました。\r\n");
  // The program deals with it itself. Skipping can't go on for ever.
  EXPECT_EQ(Shell("$R /f /2 :1 ./fault x"), (Result{5, ""}));
  EXPECT_EQ(Shell("$R /2 :1 /i " + address + " ./fault x"),
            (Result{5, " - 例外が発生した為、スキップします。" + place}));
  // It is run again until someone stops it.
  const Result again = Shell("$R /2 :1 /x stop /r " + address +
                             " ./fault > out & for i in $(seq 500); do [ $(wc -l < out) -ge 2 ] && break; sleep 0.02; "
                             "done; touch stop; wait; cat out");
  const std::string report = " - 例外が発生した為、再起動します。" + place;
  EXPECT_TRUE(again.output.starts_with(report + report)) << again.output;
}

}  // namespace
