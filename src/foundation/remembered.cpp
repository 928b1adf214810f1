#include "foundation/remembered.h"

#include "platform/errors.h"
#include "platform/threads.h"

namespace vexlor {

void StoreRemembered(const std::function<void()>& store) {
  static bool told = false;
  try {
    store();
  } catch (const Exception&) {
    if (std::exchange(told, true)) return;
    // Not in the middle of what the user has asked for.
    PostToMainThread([error = std::current_exception()] { std::rethrow_exception(error); });
  }
}

}  // namespace vexlor
