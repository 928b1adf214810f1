#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// The options of a project, but for those of its editors and character codes.
struct ProjectSettings : SettingsSection {
  explicit ProjectSettings(TORVConfigElement& projectOptions) : SettingsSection(projectOptions, "") {}

  Setting<std::string> SourcePath{this, "SourcePath", "%PROJECT_DIR%"};  // separated by ";"
  Setting<std::string> ReadableControlCodes{this, "ReadableControlCodes", "05,07,08,0B,0C,1A,1B"};
};

}  // namespace vexlor
