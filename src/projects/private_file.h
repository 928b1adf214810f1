#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// A name that no file has yet, in a folder that other users can't reach. Names here are as the system knows them.
std::string NewPrivateName(std::string_view ending);
// Creates the file for this user alone.
void CreatePrivateFile(const std::string& name, std::string_view content);

}  // namespace vexlor
