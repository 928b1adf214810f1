#pragma once

#include <functional>
#include <string>

namespace vexlor {

class TORVConfigElement;
struct Workbench;

// Shows the facts and checksums of one of the project's files, and lets the user change what the project keeps for it.
struct PropertiesAnswer {
  bool accepted = false;
  bool macroControlChanged = false;
};
// The clock's text is what Ctrl+F5 puts into the comment.
PropertiesAnswer EditFileProperties(const Workbench& workbench, TORVConfigElement& file,
                                    const std::function<std::string()>& clockText);

}  // namespace vexlor
