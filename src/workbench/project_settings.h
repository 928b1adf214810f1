#pragma once

#include "foundation/settings_section.h"
#include "foundation/tool_macros.h"

namespace vexlor {

// The options of a project, but for those of its editors and character codes.
struct ProjectSettings : SettingsSection {
  explicit ProjectSettings(TORVConfigElement& projectOptions) : SettingsSection(projectOptions, "") {}

  Setting<std::string> SourcePath{this, "SourcePath", "%PROJECT_DIR%"};  // separated by ";"
  Setting<std::string> ReadableControlCodes{this, "ReadableControlCodes", "05,07,08,0B,0C,1A,1B"};
};

// The folders of the source path. Those that aren't absolute count from the project's folder.
std::vector<std::string> SourceFolders(TORVConfigElement& projectOptions, const ToolVariables& variables,
                                       const std::string& projectFolder);

}  // namespace vexlor
