#pragma once

#include <string>

namespace vexlor {

// An empty text with room for so many bytes. A large one asks the system for huge pages, so that filling it is not
// held up at every 4 KB; it is several times faster that way.
std::string ReserveText(size_t size);

}  // namespace vexlor
