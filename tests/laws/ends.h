#pragma once

namespace vexlor {

// Random runs that are ended at any moment, also while the program starts, by SIGTERM or SIGKILL. Each goes on three
// times. What was typed before a SIGTERM must be there again, and no start may fail.
int RunEnds(unsigned first, unsigned count);

}  // namespace vexlor
