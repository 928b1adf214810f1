#pragma once

#include <string>

namespace vexlor {

class TORVConfigFile;

// Bring the files of older versions to the present form. Raise when they come from a version that isn't known.
void UpgradeProject(TORVConfigFile& project);
void UpgradeDesktop(TORVConfigFile& desktop);

// What the dialogs for project files offer.
std::string ProjectFilter();

}  // namespace vexlor
