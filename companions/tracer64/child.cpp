/*
 * Starts a program in a session of its own and finds or signals everything that descends from this
 * process. StartChild forks, and Become sets up the child and reports failures through a pipe that
 * closes by itself once the program runs. Descendants builds the tree from one reading of /proc.
 */
#include "companions/tracer64/child.h"

#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>

#include "companions/tracer64/file.h"

namespace tracer {

namespace {

struct Report {
  int traceError;
  int startError;
};

[[noreturn]] void Become(char* const* arguments, const ChildFiles& files, bool traced, int reportTo) {
  setsid();
  dup2(files.input, STDIN_FILENO);
  dup2(files.output, STDOUT_FILENO);
  dup2(files.error, STDERR_FILENO);
  // Ignored signals and the signal mask outlive exec, so both are reset for the new program.
  signal(SIGPIPE, SIG_DFL);
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  Report report{traced && ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0 ? errno : 0, 0};
  bool told = !report.traceError || write(reportTo, &report, sizeof report) > 0;
  execvp(arguments[0], arguments);
  report.startError = errno;
  told = write(reportTo, &report, sizeof report) > 0 && told;
  // 127 says that the program couldn't be started, 126 that a report didn't get through either.
  _exit(told ? 127 : 126);
}

// Each process and its parent. The fields behind the name, which may hold anything, begin with the
// state and the parent.
std::vector<std::pair<pid_t, pid_t>> Parents() {
  std::vector<std::pair<pid_t, pid_t>> parents;
  DIR* folder = opendir("/proc");
  if (!folder) return parents;
  while (const dirent* entry = readdir(folder)) {
    const pid_t process = std::atoi(entry->d_name);
    if (process <= 0) continue;
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string text;
    std::getline(file, text, '\0');
    // The name may hold brackets itself, so the last one counts. In "7 (a) b) S 3" the state
    // stands 2 and the parent 4 places behind it.
    const std::size_t name = text.rfind(')');
    if (name == text.npos || name + 4 > text.size()) continue;
    parents.emplace_back(process, std::atoi(text.c_str() + name + 4));
  }
  closedir(folder);
  return parents;
}

}  // namespace

pid_t StartChild(const std::vector<std::string>& command, const ChildFiles& files, bool& traced, std::string& error) {
  std::vector<char*> arguments;
  for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
  arguments.push_back(nullptr);

  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) {
    error = std::strerror(errno);
    return 0;
  }
  const File readEnd(ends[0]);
  File writeEnd(ends[1]);
  const pid_t child = fork();
  if (child == 0) Become(arguments.data(), files, traced, ends[1]);
  if (child < 0) {
    error = std::strerror(errno);
    return 0;
  }
  // As long as this process held a writing end too, the read below would never see the end of the
  // pipe.
  writeEnd.Close();
  // The pipe closes when the program has started.
  for (Report report; read(ends[0], &report, sizeof report) == sizeof report;) {
    // Not an end: the program can still start untraced, so the loop reads on.
    if (report.traceError) traced = false;
    if (!report.startError) continue;
    waitpid(child, nullptr, 0);
    error = std::strerror(report.startError);
    return 0;
  }
  return child;
}

std::vector<pid_t> Descendants() {
  const std::vector<std::pair<pid_t, pid_t>> parents = Parents();
  std::vector<pid_t> found = {getpid()};
  // The list grows while it is walked, so children of children are found too. An index stays valid
  // when push_back moves the elements.
  for (std::size_t i = 0; i < found.size(); ++i) {
    for (auto [process, parent] : parents)
      if (parent == found[i]) found.push_back(process);
  }
  found.erase(found.begin());
  return found;
}

void SignalDescendants(int signal) {
  for (pid_t process : Descendants()) kill(process, signal);
}

}  // namespace tracer
