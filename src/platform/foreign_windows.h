#pragma once

#include <cstdint>
#include <string>

namespace vexlor {

// What only X11 lets one do with windows; elsewhere nothing happens.

// A window of this program that is on the screen needs no button of its own on the task bar.
void KeepOffTaskBar(std::uint32_t window);

// The windows of programs that this one has started.

// The first window of the process, or of one that it has started; 0 when there is none.
std::uint32_t FindProcessMainWindow(std::int64_t process);
std::string ForeignWindowTitle(std::uint32_t window);
void ActivateForeignWindow(std::uint32_t window);
void CloseForeignWindow(std::uint32_t window);

}  // namespace vexlor
