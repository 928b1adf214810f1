#include "documents/todo_scheduler.h"

#include "documents/document.h"
#include "documents/host.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"

namespace vexlor {

void TTodoScheduler::Add(TMDIChildWrapper* document) {
  if (std::find(queue_.begin(), queue_.end(), document) == queue_.end()) queue_.push_back(document);
}

void TTodoScheduler::Remove(TMDIChildWrapper* document) {
  std::erase(queue_, document);
}

void TTodoScheduler::StartBatch() {
  // The last waiting document may end this object.
  const auto self = host_.todoScheduler;
  const int limit = host_.environment.recognizeMaxActive;
  size_t count = queue_.size();
  if (limit > 0) count = std::clamp<int>(limit - host_.runningRecognizers(), 0, count);
  std::stable_sort(queue_.begin(), queue_.end(), [](TMDIChildWrapper* a, TMDIChildWrapper* b) {
    return CompareMBCSNoCase(ExtractFileName(GetDocumentFileName(*a)), ExtractFileName(GetDocumentFileName(*b))) < 0;
  });
  for (; count && !queue_.empty(); --count) {
    TMDIChildWrapper* document = queue_.front();
    queue_.erase(queue_.begin());
    Guard([&] { document->TimerTick(true); });
  }
}

}  // namespace vexlor
