#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// The whole content of a file. Raises EFOpenError for what cannot be opened or is no ordinary file (a pipe would
// never end), and EReadError when reading fails.
std::string ReadWholeFile(std::string_view path);

}  // namespace vexlor
