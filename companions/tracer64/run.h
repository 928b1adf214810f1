#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "companions/tracer64/command_line.h"
#include "companions/tracer64/debugger.h"
#include "companions/tracer64/file.h"
#include "companions/tracer64/relay.h"

namespace tracer {

// Exit codes of the runner itself.
constexpr std::int32_t UsageShown = 1;
constexpr std::int32_t NotStarted = -1;
constexpr std::int32_t Stopped = 259;

// Where the child's files lead, as descriptors that stay open for all runs.
struct Targets {
  int input = -1;  // none
  int output = 1;
  int error = 2;
};

// The signals that a run waits for beside the child's output: the end of processes, and a request to stop.
class Signals {
 public:
  Signals();
  int Number() const { return file_.Number(); }
  // Takes what has arrived; true when a stop is among it.
  bool TakeStop();

 private:
  File file_;
};

// Runs the command once, from its start until its end or a stop.
class Run {
 public:
  Run(const Options& options, const Targets& targets, Signals& signals, int caller);

  std::int32_t Execute();
  bool RestartAsked() const { return debugger_ && debugger_->RestartAsked(); }

 private:
  using Clock = std::chrono::steady_clock;

  bool Start();
  bool StopAsked();
  void WaitForSomething(int milliseconds);
  void TakeEnded();
  void Stop();
  void StopDescendants();
  void PassOnRest();
  void LeaveReader();
  Relay& ErrorRelay() { return *(error_ ? error_ : output_); }

  const Options& options_;
  Signals& signals_;
  const int caller_;  // its other end is gone when nobody waits for the command any more; -1 for none
  Targets targets_;

  // The child's ends of the pipes stay open here, so that a relay doesn't end before the child does.
  File childOutput_, childError_;
  std::unique_ptr<Relay> input_, output_, error_;
  std::unique_ptr<Debugger> debugger_;
  pid_t child_ = 0;
  std::optional<std::int32_t> exitCode_;
  int endedBy_ = 0;  // the signal
  bool stopAsked_ = false;
};

}  // namespace tracer
