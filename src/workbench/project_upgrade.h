#pragma once

#include <string>

namespace vexlor {

class TORVConfigFile;

// Bring the files of older versions to the present form; true when they had to. Raise when they come from a version
// that isn't known. What the first projects held of their user's screen goes over to the desktop's tree.
bool UpgradeProject(TORVConfigFile& project, TORVConfigFile& desktop);
bool UpgradeDesktop(TORVConfigFile& desktop);

// What the dialogs for project files offer.
std::string ProjectFilter();

}  // namespace vexlor
