#pragma once

#include <atomic>
#include <chrono>
#include <string>

// Notices runs that go on for ever. From time to time while scripts run, a thread of its own raises `runsAreLong`; the
// machine, which looks at it at each turn of a loop, then asks whether the run may go on.
namespace vexlor::SessionInterpreter {

extern std::atomic<bool> runsAreLong;
// So many seconds may a macro take in which the program doesn't answer.
extern double longestSilence;

// Stands around whatever runs scripts; runs may stand inside one another.
class WatchedRun {
 public:
  // A macro may run for as long as the program goes on answering or the user wants it. A label runs while the editor
  // draws, when nobody can be asked: it ends with an error.
  enum class Kind : bool { Macro, Label };
  explicit WatchedRun(Kind kind = Kind::Macro);
  ~WatchedRun();
  WatchedRun(const WatchedRun&) = delete;

 private:
  const double outerSince_;
  const Kind outerKind_;
};

// Stands around each question that a script asks the user. One that comes back at once would never let him go: after
// some hasty answers he is asked whether the run may go on.
class WatchedQuestion {
 public:
  WatchedQuestion();
  ~WatchedQuestion();
  WatchedQuestion(const WatchedQuestion&) = delete;

 private:
  const std::chrono::steady_clock::time_point asked_;
};

// False when the user has had enough. `name` tells him of what.
bool MayRunOn(const std::string& name);
// The run has been ended in this way: until all is over, or the program has answered again, no other begins.
bool RunsAreEnding();

}  // namespace vexlor::SessionInterpreter
