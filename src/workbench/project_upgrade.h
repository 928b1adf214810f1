#pragma once

#include <string>

namespace vexlor {

class TORVConfigFile;

// The present forms, to which the last steps lead.
inline constexpr char kProjectVersion[] = "Talvern-2013.05.31";
inline constexpr char kDesktopVersion[] = "Talvern-2015.02.22";

// An empty tree in the present form, which is unchanged.
void MakeEmptyFile(TORVConfigFile& file, const char* caption, const char* version);

// Bring the files of older versions to the present form; true when they had to. Raise when they come from a version
// that isn't known. What the first projects held of their user's screen goes over to the desktop's tree.
bool UpgradeProject(TORVConfigFile& project, TORVConfigFile& desktop);
bool UpgradeDesktop(TORVConfigFile& desktop);

// What the dialogs for project files offer.
std::string ProjectFilter();

}  // namespace vexlor
