#include "script/referencer.h"

#include <vector>

#include "script/run_watch.h"

namespace vexlor {

// A long chain of objects, each the last holder of the next, must not end one inside the other: the program's stack has
// no room for that.
static int depth = 0;
static std::vector<TReferencer*> waiting;

bool TReferencer::End() {
  if (depth >= 100 && owned) {
    waiting.push_back(this);
    return true;
  }
  ++depth;
  const bool gone = EndNow();
  if (depth == 1 && !waiting.empty()) {
    // Their last sections run one after the other: they are one run for who waits for them.
    const SessionInterpreter::WatchedRun all;
    while (!waiting.empty()) {
      TReferencer* next = waiting.back();
      waiting.pop_back();
      next->EndNow();
    }
  }
  --depth;
  return gone;
}

bool TReferencer::EndNow() {
  BeforeDestruction();
  if (!owned || FRefCount > 0) return false;
  ReleaseReferences();
  delete this;
  return true;
}

}  // namespace vexlor
