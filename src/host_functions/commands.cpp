// Programs and lists of commands. Whoever waits for one keeps the window alive.

#include <QEventLoop>
#include <QProcess>
#include <QProcessEnvironment>

#include "documents/host.h"
#include "foundation/file_helpers.h"
#include "foundation/string_list.h"
#include "foundation/tool_macros.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "platform/text.h"
#include "projects/executor.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// Until the loop is left. A program may never end, so that happens also when the user stops the macros.
void ServeWindow(QEventLoop& loop) {
  // Without a macro layer there is nobody who could stop the macros, so the loop runs until its
  // owner quits it.
  Layer* const macros = RunningProgram().macroLayer;
  if (!macros) return static_cast<void>(loop.exec());
  // Waits can nest, as the window is served meanwhile and may start another. What was set before
  // is kept, to be called from the new function and put back at the end.
  const std::function<void()> outer = macros->leaveWait;
  // Stopping has to end this loop and those around it. With two nested waits, one call quits the
  // inner loop and then, through `outer`, the outer one.
  macros->leaveWait = [&] {
    loop.quit();
    if (outer) outer();
  };
  loop.exec();
  // The function set above refers to `loop` and `outer` on this stack, so it must not stay there
  // after the return.
  macros->leaveWait = outer;
}

// Waits for the commands and returns their exit code, or -1 when the executor raises an exception.
// Either list may be null.
int32_t RunCommands(Text lines, bool x64, Strings* output, Strings* errors) {
  // This stands outside the try, so an exception while the lines are prepared reaches the caller
  // and doesn't become -1.
  const std::vector<ProjectCommand> commands = PrepareCommands(lines, &RunningProgram().Variables());
  try {
    TProjectExecutor executor(commands, environment_strings(&RunningProgram().Variables()).GetBlock(), x64);
    executor.SetOutputLists(output, errors);
    executor.OnMessages = [](const std::string& lines) { RunningProgram().ShowMessages(SplitLines(lines)); };
    QEventLoop loop;
    // Set before Resume, so that the end of very short commands finds its handler in place.
    executor.OnTerminate = [&] { loop.quit(); };
    executor.Resume();
    ServeWindow(loop);
    // The loop may also have been left because the user stopped the macros, with commands still
    // running. They are stopped before the exit code is asked for.
    executor.Stop();
    return executor.ExitCode();
  } catch (const Exception&) {
    return -1;
  }
}

int32_t ExecuteCommands(Text lines) {
  return RunCommands(lines, false, nullptr, nullptr);
}

int32_t ExecuteCommands64(Text lines) {
  return RunCommands(lines, true, nullptr, nullptr);
}

template <bool x64>
int32_t ExecuteCommandsEx(Text lines, Strings& output, Strings& errors) {
  // Cleared before the run, so that after a failure the script doesn't find lines of an earlier
  // call.
  output.clear();
  errors.clear();
  return RunCommands(lines, x64, &output, &errors);
}

// Plug-ins may leave out either list. What they have in them stays.
template <bool x64>
int32_t Capture(Text lines, TStrings* output, TStrings* errors) {
  // The lines are gathered here and added after the run. For a list that was left out, RunCommands
  // gets null and the local one stays empty, so the loops below never touch the null pointer.
  Strings written, complained;
  const int32_t code = RunCommands(lines, x64, output ? &written : nullptr, errors ? &complained : nullptr);
  for (const std::string& line : written) output->Add(line);
  for (const std::string& line : complained) errors->Add(line);
  return code;
}

bool ExecuteMacros(Text script) {
  MacroRunner* const macros = Needed(RunningProgram().documents).macros;
  return macros && macros->ExecuteMacros(FromUnicode(u"インラインマクロ"), std::string(script));
}

// The toolkit ends a program with the object that started it, unless the object takes it for ended.
class Child : public QProcess {
 public:
  // This has to happen here, as the destructor of QProcess runs afterwards and kills a process
  // that it still takes for running.
  ~Child() override { setProcessState(NotRunning); }
};

// Started without waiting, and not yet asked for. They live on when the editor ends.
std::map<int32_t, std::unique_ptr<Child>>& Children() {
  // The key is the process id that Spawn returned to the script.
  static std::map<int32_t, std::unique_ptr<Child>> children;
  return children;
}

int32_t WaitFor(QProcess& process) {
  // A process that has ended already won't send `finished` again, and a loop waiting for that
  // would not be left.
  if (process.state() != QProcess::NotRunning) {
    QEventLoop loop;
    QObject::connect(&process, &QProcess::finished, &loop, &QEventLoop::quit);
    ServeWindow(loop);
  }
  // After the user has stopped the macros the process may still be running. That gives -1, as a
  // crash does.
  const bool ended = process.state() == QProcess::NotRunning && process.exitStatus() == QProcess::NormalExit;
  return ended ? process.exitCode() : -1;
}

// Scripts pass these as the numbers 0, 1 and 2, and Spawn compares them by size, so the order
// matters.
enum SpawnMode { spawnWait, spawnNoWait, spawnOverlay };

// The first argument is the program's own name.
int32_t Spawn(int32_t mode, Text path, const Strings& arguments, const Strings* environment, bool searchPath) {
  auto process = std::make_unique<Child>();
  // With searchPath, a bare name such as "ls" stays as it is for the search, while "./ls" is made
  // a full path. Without searchPath both are made full.
  const bool bareName = ToUtf8(path).find_first_of("/\\") == std::string::npos;
  process->setProgram(ToUnicode(searchPath && bareName ? std::string(path) : FullFileName(path)));
  QStringList list;
  for (size_t i = 1; i < arguments.size(); ++i) list.append(ToUnicode(arguments[i]));
  process->setArguments(list);
  QProcessEnvironment variables;
  if (environment) {
    for (const std::string& variable : *environment) {
      // The first equals sign divides: "A=B=C" sets A to "B=C". Entries without one are passed
      // over.
      const size_t equals = variable.find('=');
      if (equals != variable.npos)
        variables.insert(ToUnicode(variable.substr(0, equals)), ToUnicode(variable.substr(equals + 1)));
    }
  } else {
    variables = QProcessEnvironment::systemEnvironment();
    variables.insert(u"PWD"_s, QDir::currentPath());  // make believes it
  }
  process->setProcessEnvironment(variables);
  process->setProcessChannelMode(QProcess::ForwardedChannels);
  process->setInputChannelMode(QProcess::ForwardedInputChannel);
  // The three low bits count, so 9 is taken as 1 and -1 as 7. Values from 2 to 7 start the program
  // detached, and 2 closes the editor as well.
  mode &= 7;
  if (mode > spawnNoWait) {
    // The editor makes room, but not without asking for what isn't saved, nor for a program that isn't there.
    if (mode == spawnOverlay) {
      if (QStandardPaths::findExecutable(process->program()).isEmpty()) return -1;
      if (!RunningProgram().Close)
        QCoreApplication::quit();
      else if (!RunningProgram().Close())
        return -1;
    }
    // The caller gets 0 here and not an id. Such a program isn't among Children(), so it can't be
    // waited for.
    return process->startDetached() ? 0 : -1;
  }
  process->start();
  if (!process->waitForStarted()) return -1;
  if (mode == spawnWait) return WaitFor(*process);
  // The id is known once the process has started. It is read before the pointer is moved away.
  const int32_t id = static_cast<int32_t>(process->processId());
  Children()[id] = std::move(process);
  return id;
}

// The shell gets the whole command as one argument and splits it itself. Spawn skips the "sh" in
// front, which is the program's own name.
int32_t System(Text command) {
  return Spawn(spawnWait, "/bin/sh", {"sh", "-c", std::string(command)}, nullptr, false);
}

// The first of all that ends when `id` is 0.
int32_t WaitForChild(int32_t& status, int32_t id) {
  status = 0;
  auto& children = Children();
  auto child = children.find(id);
  const auto ended = [&] {
    return std::ranges::find_if(children,
                                [](const auto& entry) { return entry.second->state() == QProcess::NotRunning; });
  };
  // A child that has already ended is taken at once, the one with the lowest id first. There is a
  // wait if none has ended, but not without children, as nothing would ever quit the loop.
  if (id == 0 && (child = ended()) == children.end() && !children.empty()) {
    QEventLoop loop;
    for (const auto& entry : children)
      QObject::connect(entry.second.get(), &QProcess::finished, &loop, &QEventLoop::quit);
    ServeWindow(loop);
    // Looked up again, since the map may have changed while the window was served. After a stop by
    // the user there may still be no ended child, and the result is -1.
    child = ended();
  }
  if (child == children.end()) return -1;
  // Taken out of the map before the wait, so that a macro started meanwhile can't take or remove
  // the same child. Its exit code can thus be fetched once.
  const auto taken = children.extract(child);
  status = WaitFor(*taken.mapped());
  return taken.key();
}

// A variable that doesn't exist gives the same empty text as an empty one. EnvironmentExists tells
// them apart.
std::string GetEnvironment(Text name) {
  return name.empty() ? std::string() : ExpandToolMacros(name, &RunningProgram().Variables()).value_or("");
}

bool SetEnvironment(Text name, Text value) {
  if (name.empty()) return false;
  RunningProgram().Variables().erase(std::string(name));  // it may stand there in other letters
  RunningProgram().Variables()[std::string(name)] = value;
  return true;
}

void AddSpawning() {
  Script<System>("system");
  Script("execv",
         [](Text path, const Strings& arguments) { return Spawn(spawnOverlay, path, arguments, nullptr, false); });
  Script("execve", [](Text path, const Strings& arguments, const Strings& environment) {
    return Spawn(spawnOverlay, path, arguments, &environment, false);
  });
  Script("execvp",
         [](Text path, const Strings& arguments) { return Spawn(spawnOverlay, path, arguments, nullptr, true); });
  Script("execvpe", [](Text path, const Strings& arguments, const Strings& environment) {
    return Spawn(spawnOverlay, path, arguments, &environment, true);
  });
  Script("spawnv", [](int32_t mode, Text path, const Strings& arguments) {
    return Spawn(mode, path, arguments, nullptr, false);
  });
  Script("spawnve", [](int32_t mode, Text path, const Strings& arguments, const Strings& environment) {
    return Spawn(mode, path, arguments, &environment, false);
  });
  Script("spawnvp",
         [](int32_t mode, Text path, const Strings& arguments) { return Spawn(mode, path, arguments, nullptr, true); });
  Script("spawnvpe", [](int32_t mode, Text path, const Strings& arguments, const Strings& environment) {
    return Spawn(mode, path, arguments, &environment, true);
  });
  Script("wait", [](int32_t& status) { return WaitForChild(status, 0); });
  // WaitForChild would take 0 for any child, so 0 is refused here. The actions 0 and 1 do the
  // same, and a refusal leaves the status untouched.
  Script("cwait", [](int32_t& status, int32_t process, int32_t action) {
    return process != 0 && (action == 0 || action == 1) ? WaitForChild(status, process) : -1;
  });
}

}  // namespace

// One list serves plug-ins, scripts and interfaces, so a name added here reaches all three.
#define COMMAND_NAMES(ONE)                  \
  ONE(ExecuteCommands, ExecuteCommands)     \
  ONE(ExecuteCommands64, ExecuteCommands64) \
  ONE(ExecuteMacros, ExecuteMacros)

COMMAND_NAMES(PLUGIN_FUNCTION)
PLUGIN_FUNCTION(ExecuteCommandsEx, Capture<false>)
PLUGIN_FUNCTION(ExecuteCommandsEx64, Capture<true>)

void AddCommands() {
  COMMAND_NAMES(SCRIPT_FUNCTION)
  COMMAND_NAMES(INTERFACE_FUNCTION)
  Script<ExecuteCommandsEx<false>>("ExecuteCommandsEx");
  Script<ExecuteCommandsEx<true>>("ExecuteCommandsEx64");
  AddSpawning();
  Script("EnvironmentExists",
         [](Text name) { return ExpandToolMacros(name, &RunningProgram().Variables()).has_value(); });
  Script<GetEnvironment>("GetEnvironment");
  Script<SetEnvironment>("SetEnvironment");
  Script("RemoveEnvironment", [](Text name) { return RunningProgram().Variables().erase(std::string(name)) > 0; });
  Script("ExpandEnvironmentText", [](Text text) { return ExpandForScript(text, &RunningProgram().Variables()); });
}

}  // namespace vexlor
