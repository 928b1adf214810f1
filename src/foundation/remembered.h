#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace vexlor {

// The registry key of what the program remembers by itself: histories, the options of searches, sizes of dialogs. It is
// no setting, and all instances see each change at once. A part of it has a key below.
inline std::string RememberedKey(std::string_view part = {}) {
  std::string key = "\\SOFTWARE\\Orvana\\VexlorTransition";
  if (!part.empty()) key.append("\\").append(part);
  return key;
}

// Whoever writes there does it in here: when it can't be kept, as on a full disk, the user's work goes on. He is told
// once.
void StoreRemembered(const std::function<void()>& store);

}  // namespace vexlor
