// tracer64 runs one command for the editor: it passes on what the command writes, stops it with everything it has
// started when the editor asks for that, and ends with its exit code.

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>

#include <cerrno>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "companions/tracer64/run.h"

namespace tracer {

namespace {

constexpr char Usage[] = R"(
VX Tracer v3.3 x64 for Vexlor Talvern
Runs a command, relays its output and returns its exit code.

<usage>
	tracer64 /flags [--] executable-commandline...

<flags>
	/e ... Record the exception events.
	/r ADDR ... Restart execution when the exception event at ADDR will be occured.
	/i ADDR ... Skip the exception event at ADDR.
	/c ... Run the commandline with bash -c, or sh -c where there is no bash.
	/n ... Debug the processes that the debugged process starts, too.
	/t ... Finally terminate all remained processes that launched from debugging process.
	/x FILENAME ... Terminate debugging process if the specified FILENAME was created.
	/k FILENAME ... Terminate debugging process if the specified FILENAME was removed.
	/0 :0 ... Input from stdin.
	/0 FILENAME ... Input from the specified FILENAME location instead of stdin.
	/1 FILE ... Output log to the specified FILE location instead of stdout.
	/2 FILE ... Output log to the specified FILE location instead of stderr.
	/3 FILE ... Output log to the specified FILE location instead of both stdout & stderr.
	/f ... Force enable debugging.
	/D /T ... These each flags mean /D=/deas /T=/nt flags.
	/w ... The program writes as to a terminal, so that its output comes at once.
	/a /d /s ... Enable debugging.

<ADDR> ... Address of hexical digits.

<FILENAME> ... Path of the file location.

<FILE>
	:1 ... stdout
	:2 ... stderr
	(other) ... Path of the file location.

)";

// The exit status holds 8 bits. The editor learns the whole code over a descriptor that it names in the environment.
class Caller {
 public:
  Caller() {
    const char* name = std::getenv("VEXLOR_EXIT_CODE_TO");
    const int number = name ? std::atoi(name) : 0;
    if (number > 2 && fcntl(number, F_SETFD, FD_CLOEXEC) == 0) file_ = File(number);
    unsetenv("VEXLOR_EXIT_CODE_TO");
  }
  int Number() const { return file_.Number(); }
  void Tell(std::int32_t exitCode) const {
    if (file_) dprintf(file_.Number(), "%d\n", exitCode);
  }

 private:
  File file_;
};

File OpenFile(const std::string& name, int flags, const char* handle) {
  File file(open(name.c_str(), flags | O_CREAT | O_CLOEXEC, 0666));
  if (!file) {
    std::fprintf(stderr, "Warning: Failed to open a file `%s'. The standard %s handle will not be redirected.\n",
                 name.c_str(), handle);
  }
  return file;
}

// ":1" and ":2" are the runner's own; any other text of that form changes nothing.
int FindOutput(const std::string& name, int own, File& file, const char* handle) {
  if (name.size() == 2 && name[0] == ':') return name == ":1" ? 1 : name == ":2" ? 2 : own;
  if (!name.empty()) file = OpenFile(name, O_WRONLY | O_APPEND, handle);
  return file ? file.Number() : own;
}

std::int32_t Trace(const std::vector<std::string>& arguments, const Caller& caller) {
  if (arguments.empty()) {
    std::fputs(Usage, stdout);
    return UsageShown;
  }
  const Options options = ParseArguments(arguments);
  if (options.command.empty() || options.command[0].empty()) return NotStarted;

  Targets targets;
  File output, error, input;
  targets.output = FindOutput(options.output, 1, output, "output");
  if (output && options.error == options.output) {
    targets.error = targets.output;
  } else {
    targets.error = FindOutput(options.error, 2, error, "error");
  }
  if (options.input == ":0") {
    targets.input = 0;
  } else if (!options.input.empty()) {
    input = OpenFile(options.input, O_RDONLY, "input");
    targets.input = input.Number();
  }

  Signals signals;
  while (true) {
    Run run(options, targets, signals, caller.Number());
    const std::int32_t exitCode = run.Execute();
    if (!run.RestartAsked()) return exitCode;
  }
}

}  // namespace

}  // namespace tracer

int main(int argc, char** argv) {
  std::setlocale(LC_ALL, "");  // the system says in the user's language what is wrong, as in a terminal
  // The numbers below 3 must not go to other files.
  while (true) {
    const int file = open("/dev/null", O_RDWR);
    if (file > 2) close(file);
    if (file < 0 || file > 2) break;
  }
  signal(SIGPIPE, SIG_IGN);
  // Processes whose parent ends stay below this one, where a stop finds them.
  prctl(PR_SET_CHILD_SUBREAPER, 1);
  const tracer::Caller caller;
  std::int32_t exitCode = tracer::NotStarted;
  try {
    exitCode = tracer::Trace({argv + 1, argv + argc}, caller);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "tracer64:: exception: %s\n", error.what());
  }
  std::fflush(nullptr);
  caller.Tell(exitCode);
  return exitCode & 0xFF;
}
