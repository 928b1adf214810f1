#pragma once

#include <cstdint>
#include <string>

namespace vexlor {

// The windows of programs that this one has started. Only X11 lets one see them; elsewhere there are none.

// The first window of the process, or of one that it has started; 0 when there is none.
std::uint32_t FindProcessMainWindow(std::int64_t process);
std::string ForeignWindowTitle(std::uint32_t window);
void ActivateForeignWindow(std::uint32_t window);
void CloseForeignWindow(std::uint32_t window);

}  // namespace vexlor
