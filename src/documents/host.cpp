#include "documents/host.h"

namespace vexlor {

TMDIChildWrapper* DocumentHost::CurrentDocument() const {
  if (TMDIChildWrapper* document = events.EventDocument()) return document;
  const int active = tabs.ActiveIndex();
  return active >= 0 && active < tabs.Count() ? tabs.Document(active) : nullptr;
}

}  // namespace vexlor
