#pragma once

#include <string>
#include <vector>

namespace vexlor {

void StartSwitcher(const std::vector<std::string>& arguments);
// Another instance with this project, or with none: through the switcher where it is installed.
void StartForProject(const std::string& project);

}  // namespace vexlor
