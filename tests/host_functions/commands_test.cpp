/*
 * Calls the script functions for commands, processes, environment and colours by name and checks
 * their results and output variables. The commands really run, through the shell and tools such as
 * sleep and make, so exit codes and the order of endings are genuine. Working directory and
 * environment belong to the whole process, and later checks build on what earlier ones left.
 */
#include "host_functions/program.h"
#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, Commands) {
  const auto output = New(KIND_STRINGARRAY), errors = List({"old"});
  // Lines run in turn until one fails: the second ends with 3, which becomes the result, and "echo
  // never" is not reached. The "old" line in errors is replaced.
  EXPECT_EQ(
      Number("ExecuteCommandsEx", "echo one\r\n/c echo two; echo bad >&2; exit 3\r\necho never", *output, *errors), 3);
  EXPECT_EQ(Items(*output), (Strings{"one", "two"}));
  EXPECT_EQ(Items(*errors), Strings{"bad"});
  EXPECT_EQ(Number("ExecuteCommandsEx", "# nothing\r\n\r\n", *output, *errors), 0);
  RunningProgram().macroLayer = &layer;
  // Fires while the call waits for sleep and breaks off the wait, which must give a result other
  // than 0.
  QTimer::singleShot(0, [&] { layer.leaveWait(); });
  EXPECT_NE(Number("ExecuteCommandsEx", "sleep 100", *output, *errors), 0);
  RunningProgram().macroLayer = nullptr;

  const auto status = New(KIND_INTEGER);
  const auto arguments = List({"sh", "-c", "exit $CODE"}), environment = List({"CODE=7"});
  EXPECT_EQ(Number("spawnve", 0, "/bin/sh", *arguments, *environment), 7);
  // Without the p in the name PATH is not searched, so a bare "sh" is not found.
  EXPECT_EQ(Number("spawnv", 0, "sh", *arguments), -1);
  const int process = Number("spawnvpe", 1, "sh", *arguments, *environment);
  EXPECT_GT(process, 0);
  // The refused cwait must not collect the process, because the next wait still has to deliver it.
  EXPECT_EQ(Number("cwait", *status, process, 2), -1);
  EXPECT_EQ(Number("wait", *status), process);
  EXPECT_EQ(status->value.Integer, 7);
  // Started first but ending last, so wait has to report in order of ending. Once both are
  // collected it gives -1.
  const int slow = Number("spawnvp", 1, "sleep", *List({"sleep", "1"}));
  const int fast = Number("spawnvp", 1, "true", *List({"true"}));
  EXPECT_EQ(Number("wait", *status), fast);
  EXPECT_EQ(Number("wait", *status), slow);
  EXPECT_EQ(Number("wait", *status), -1);
  EXPECT_EQ(Number("system", "exit 5"), 5);
  const std::string before = Text("GetCurrentDir");
  Call("SetCurrentDir", "/usr");
  // make takes $(PWD) from the environment, so this passes only if the child's PWD follows
  // SetCurrentDir, which a mere change of directory would not achieve.
  EXPECT_EQ(Number("spawnvp", 0, "make", *List({"make", "-f/dev/null", "--eval=all:; test $(PWD) = /usr"})), 0);
  Call("SetCurrentDir", before);
  // Only the program that takes the editor's place ends it.
  for (const auto& [mode, code] : {std::pair(3, 1), {2, 0}}) {
    QTimer::singleShot(0, [&, mode = mode] { EXPECT_EQ(Number("spawnv", mode, "/bin/sh", *arguments), 0); });
    QTimer end;
    QObject::connect(&end, &QTimer::timeout, [] { QCoreApplication::exit(1); });
    end.start(300);
    EXPECT_EQ(QCoreApplication::exec(), code) << mode;
  }

  EXPECT_EQ(Number("SetEnvironment", "Mine", "a b"), 1);
  // Names are found whatever their case, as the expansion and the removal below also show.
  EXPECT_EQ(Text("GetEnvironment", "MINE"), "a b");
  EXPECT_EQ(Text("ExpandEnvironmentText", "<%mine%>"), "<a b>");
  EXPECT_EQ(Number("RemoveEnvironment", "mINE"), 1);
  EXPECT_EQ(Number("RemoveEnvironment", "mINE"), 0);
  EXPECT_EQ(Number("SetEnvironment", "", "x"), 0);
}

TEST_F(HostFunctions, Colours) {
  const auto name = NewText("x"), colour = New(KIND_INTEGER);
  // Red sits in the lowest byte, so 0xFF is red and 0xFF0000 blue.
  EXPECT_EQ(Number("ColorToIdent", 0xFF, *name), 1);
  EXPECT_EQ(name->GetAsStrVar(), "clRed");
  EXPECT_EQ(Number("ColorToIdent", 0x123456, *name), 0);
  EXPECT_EQ(Number("IdentToColor", "clBlue", *colour), 1);
  EXPECT_EQ(colour->value.Integer, 0xFF0000);
  EXPECT_EQ(Number("IdentToColor", "$12", *colour), 0);
  EXPECT_EQ(Text("ColorToString", 0x123456), "$00123456");
  EXPECT_THROW(Call("StringToColor", "mauve"), EConvertError);
}

}  // namespace vexlor
