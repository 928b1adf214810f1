#include "companions/tracer64/run.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/ioctl.h>
#include <sys/signalfd.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <termios.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

#include "companions/tracer64/child.h"

namespace tracer {

namespace {

constexpr int ControlFileInterval = 100;
constexpr int PipeSize = 1 << 20;
// Long enough for a compiler to remove its half-written files, and on a busy machine for whatever was killed to go.
constexpr std::chrono::milliseconds TimeToEnd(300), TimeToVanish(3000), TimeToPassOn(200);

struct Pipe {
  File readEnd, writeEnd;
  Pipe() {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error(std::strerror(errno));
    fcntl(ends[0], F_SETPIPE_SZ, PipeSize);  // the child waits less; the system may refuse it
    readEnd = File(ends[0]);
    writeEnd = File(ends[1]);
  }
};

// What is written to a terminal comes at once, while programs gather what they write to a pipe. It changes no byte.
// Without a terminal, both ends stay closed.
struct Terminal {
  File readEnd, writeEnd;
  Terminal() {
    File master(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC));
    char name[64];
    if (!master || grantpt(master.Number()) != 0 || unlockpt(master.Number()) != 0 ||
        ptsname_r(master.Number(), name, sizeof name) != 0)
      return;
    writeEnd = File(open(name, O_RDWR | O_NOCTTY | O_CLOEXEC));
    termios modes;
    if (!writeEnd || tcgetattr(writeEnd.Number(), &modes) != 0) return;
    cfmakeraw(&modes);
    tcsetattr(writeEnd.Number(), TCSANOW, &modes);
    const winsize size{25, 80, 0, 0};
    ioctl(writeEnd.Number(), TIOCSWINSZ, &size);
    readEnd = std::move(master);
  }
};

File Duplicate(int file) {
  return File(fcntl(file, F_DUPFD_CLOEXEC, 3));
}

// A pipe that is opened anew takes as much as fits without waiting; other processes that write to it don't notice.
File OpenTarget(int file) {
  struct stat status;
  if (fstat(file, &status) == 0 && S_ISFIFO(status.st_mode)) {
    File opened(open(("/proc/self/fd/" + std::to_string(file)).c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC));
    if (opened) return opened;
  }
  return Duplicate(file);
}

// For a new process: reads what comes from these pipes, and drops it, until nobody can write there any more. It keeps
// nothing else of the process that it is a copy of.
[[noreturn]] void ReadUntilAllEnd(std::vector<pollfd> sources) {
  setsid();
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  // Above all it mustn't hold the editor's pipes open.
  std::ranges::sort(sources, {}, &pollfd::fd);
  unsigned first = 0;
  bool alone = chdir("/") == 0;
  for (const pollfd& source : sources) {
    const unsigned kept = source.fd;
    alone = alone && (kept == first || close_range(first, kept - 1, 0) == 0);
    first = kept + 1;
  }
  if (!alone || close_range(first, ~0u, 0) != 0) _exit(1);
  while (!sources.empty()) {
    if (poll(sources.data(), sources.size(), -1) < 0) continue;
    std::erase_if(sources, [](const pollfd& source) {
      static char unread[1 << 16];
      return source.revents && read(source.fd, unread, sizeof unread) <= 0;
    });
  }
  _exit(0);
}

bool Exists(const std::string& file) {
  return access(file.c_str(), F_OK) == 0;
}

}  // namespace

Signals::Signals() {
  sigset_t set;
  sigemptyset(&set);
  for (int signal : {SIGCHLD, SIGTERM, SIGINT, SIGHUP}) sigaddset(&set, signal);
  sigprocmask(SIG_BLOCK, &set, nullptr);
  file_ = File(signalfd(-1, &set, SFD_CLOEXEC | SFD_NONBLOCK));
}

bool Signals::TakeStop() {
  bool stop = false;
  for (signalfd_siginfo signal; read(file_.Number(), &signal, sizeof signal) == sizeof signal;)
    stop = stop || signal.ssi_signo != SIGCHLD;
  return stop;
}

Run::Run(const Options& options, const Targets& targets, Signals& signals, int caller)
    : options_(options), signals_(signals), caller_(caller), targets_(targets) {}

std::int32_t Run::Execute() {
  if (!options_.terminateFile.empty() && Exists(options_.terminateFile)) return NotStarted;
  if (!Start()) {
    PassOnRest();
    return NotStarted;
  }
  while (!exitCode_ && !StopAsked()) WaitForSomething(ControlFileInterval);
  if (!exitCode_) {
    Stop();
    exitCode_ = Stopped;
  } else if (options_.terminateAll || RestartAsked()) {
    StopDescendants();
  }
  PassOnRest();
  // As a terminal tells that a program has crashed, behind all that it has written.
  const bool told = options_.exceptions || RestartAsked() || StopAsked();
  if (endedBy_ && !told) dprintf(targets_.error, "%s\n", strsignal(endedBy_));
  return RestartAsked() ? NotStarted : *exitCode_;
}

bool Run::Start() {
  Terminal terminal;
  if (options_.window && terminal.readEnd) {
    // Nobody is there to turn pages, and colours would be codes among the text.
    for (const auto& [name, value] : {std::pair("TERM", "dumb"), {"PAGER", "cat"}, {"GIT_PAGER", "cat"}})
      setenv(name, value, 1);
    output_ = std::make_unique<Relay>(std::move(terminal.readEnd), OpenTarget(targets_.output));
    childOutput_ = std::move(terminal.writeEnd);
  } else {
    Pipe output;
    output_ = std::make_unique<Relay>(std::move(output.readEnd), OpenTarget(targets_.output));
    childOutput_ = std::move(output.writeEnd);
  }
  if (targets_.error != targets_.output) {
    Pipe error;
    error_ = std::make_unique<Relay>(std::move(error.readEnd), OpenTarget(targets_.error));
    childError_ = std::move(error.writeEnd);
  }
  File childInput(targets_.input < 0 ? open("/dev/null", O_RDONLY | O_CLOEXEC) : -1);
  if (targets_.input >= 0) {
    Pipe input;
    input_ = std::make_unique<Relay>(Duplicate(targets_.input), std::move(input.writeEnd));
    childInput = std::move(input.readEnd);
  }
  std::vector<std::string> command = options_.command;
  if (options_.shell) {
    // What users try in a terminal first is written for Bash, and "&>" and "{1..3}" do something else in other shells.
    const char* const shell = Exists("/bin/bash") ? "/bin/bash" : "/bin/sh";
    command = {shell, "-c", command[0], "sh"};  // $(dirname "$0") is this folder
  }
  const ChildFiles files{childInput.Number(), childOutput_.Number(), (error_ ? childError_ : childOutput_).Number()};
  bool traced = options_.debug;
  std::string error;
  child_ = StartChild(command, files, traced, error);
  if (!child_) {
    ErrorRelay().Insert("tracer64: " + command[0] + ": " + error + "\n");
    return false;
  }
  if (traced) {
    debugger_ =
        std::make_unique<Debugger>(options_, child_, [this](const std::string& text) { ErrorRelay().Insert(text); });
  } else if (options_.debug) {
    ErrorRelay().Insert(" -*- DEBUG FAILURE (ptrace) -*-\r\n");
  }
  return true;
}

bool Run::StopAsked() {
  return stopAsked_ || (!options_.terminateFile.empty() && Exists(options_.terminateFile)) ||
         (!options_.keepAliveFile.empty() && !Exists(options_.keepAliveFile));
}

// Copies what can be copied meanwhile.
void Run::WaitForSomething(int milliseconds) {
  std::vector<pollfd> files;
  std::vector<Relay*> relays;
  for (Relay* relay : {input_.get(), output_.get(), error_.get()}) {
    if (!relay) continue;
    relays.push_back(relay);
    files.push_back(relay->Wait());
  }
  files.insert(files.end(), {{signals_.Number(), POLLIN, 0}, {caller_, 0, 0}});
  if (poll(files.data(), files.size(), milliseconds) <= 0) return;
  for (std::size_t i = 0; i < relays.size(); ++i) relays[i]->Continue(files[i].revents);
  if (files[files.size() - 2].revents) {
    if (signals_.TakeStop()) stopAsked_ = true;
    TakeEnded();
  }
  if (files.back().revents) stopAsked_ = true;
}

// Whatever has lost its parent comes to this process, too.
void Run::TakeEnded() {
  int status;
  for (pid_t process; (process = waitpid(-1, &status, WNOHANG | __WALL)) > 0;) {
    if (WIFSTOPPED(status)) {
      if (debugger_) debugger_->Stopped(process, status);
    } else if (process == child_ && (WIFEXITED(status) || WIFSIGNALED(status))) {
      exitCode_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
      if (WIFSIGNALED(status)) endedBy_ = WTERMSIG(status);
    }
  }
}

void Run::Stop() {
  SignalDescendants(SIGTERM);
  SignalDescendants(SIGCONT);  // one that stands still could not end
  for (auto end = Clock::now() + TimeToEnd; Clock::now() < end && !Descendants().empty();) WaitForSomething(20);
  StopDescendants();
}

void Run::StopDescendants() {
  for (auto end = Clock::now() + TimeToVanish; Clock::now() < end && !Descendants().empty();) {
    SignalDescendants(SIGKILL);
    WaitForSomething(10);
  }
}

// What the child has written before it ended. After a stop the reader may be busy for long.
void Run::PassOnRest() {
  input_.reset();
  output_->Finish();
  if (error_) error_->Finish();
  const auto end = Clock::now() + TimeToPassOn;
  while (!output_->Finished() || (error_ && !error_->Finished())) {
    if (StopAsked() && Clock::now() > end) return;
    WaitForSomething(ControlFileInterval);
  }
  LeaveReader();
}

// A program that lives on in the background, such as a viewer, would end at its next message if nobody read it.
void Run::LeaveReader() {
  childOutput_.Close();
  childError_.Close();
  std::vector<pollfd> sources;
  for (Relay* relay : {output_.get(), error_.get()}) {
    if (!relay || !relay->Rest()) continue;
    pollfd source{relay->Rest().Number(), POLLIN, 0};
    const bool isOpen = poll(&source, 1, 0) == 0 || !(source.revents & (POLLHUP | POLLERR));
    if (isOpen) sources.push_back(source);
  }
  if (!sources.empty() && fork() == 0) ReadUntilAllEnd(sources);
}

}  // namespace tracer
