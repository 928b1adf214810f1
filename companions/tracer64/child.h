#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace tracer {

struct ChildFiles {
  int input, output, error;
};

// Starts the command in a session of its own, so that it can be stopped with all that it starts. 0 when that fails;
// `error` then says why. When it is to be traced, it stands still at its first instruction, unless the system
// doesn't allow it: `traced` becomes false.
pid_t StartChild(const std::vector<std::string>& command, const ChildFiles& files, bool& traced, std::string& error);

// All that this process has started, directly or not, until the system has buried them.
std::vector<pid_t> Descendants();
void SignalDescendants(int signal);

}  // namespace tracer
