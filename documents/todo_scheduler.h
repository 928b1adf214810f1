#pragma once

#include <vector>

namespace vexlor {

class TMDIChildWrapper;
struct DocumentHost;

// Documents that wait for their recognition because as many recognizers run as may run at once. They are started
// in the order of their file names. Lives on the main thread.
class TTodoScheduler {
 public:
  explicit TTodoScheduler(DocumentHost& host) : host_(host) {}

  void Add(TMDIChildWrapper* document);
  void Remove(TMDIChildWrapper* document);
  bool IsEmpty() const { return queue_.empty(); }

  // Starts as many documents as the limit allows. To be called when a recognizer has ended.
  void StartBatch();

 private:
  DocumentHost& host_;
  std::vector<TMDIChildWrapper*> queue_;
};

}  // namespace vexlor
