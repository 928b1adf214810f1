#pragma once

#include <string>

namespace vexlor {

// Offers everything in this folder to scripts. Call it once, before the first script is compiled.
void AddHostFunctions();

// Who hears of functions that fail when a plug-in calls them. `caller` is an address in its code.
using PluginErrorSink = void (*)(const void* caller, const std::string& message);
void SetPluginErrorSink(PluginErrorSink sink);

// While functions of plug-ins run on this thread, one inside another. When the last has returned, what they have left
// open is closed, else its editors would never be drawn again.
struct PluginRun {
  PluginRun();
  ~PluginRun();
};

}  // namespace vexlor
