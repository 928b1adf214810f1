#pragma once

#include <sys/types.h>

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "companions/tracer64/command_line.h"

namespace tracer {

// Follows the child with ptrace: reports the signals that end programs, and lets the user's addresses decide what
// becomes of them.
class Debugger {
 public:
  Debugger(const Options& options, pid_t child, std::function<void(const std::string& text)> report)
      : options_(options), child_(child), report_(std::move(report)) {}

  // A process or thread has stopped with this status from waitpid.
  void Stopped(pid_t thread, int status);
  // The child was ended so that it can be run once more.
  bool RestartAsked() const { return restart_; }

 private:
  // The signal that the thread goes on with, 0 for none.
  int DecideSignal(pid_t thread, int signal);

  const Options& options_;
  pid_t child_;
  std::function<void(const std::string& text)> report_;
  bool started_ = false;
  bool restart_ = false;
  std::map<pid_t, std::uint64_t> skipped_;  // where each thread's last signal was skipped
};

}  // namespace tracer
