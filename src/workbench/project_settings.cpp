#include "workbench/project_settings.h"

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"

namespace vexlor {

std::vector<std::string> SourceFolders(TORVConfigElement& projectOptions, const ToolVariables& variables,
                                       const std::string& projectFolder) {
  std::vector<std::string> folders;
  for (const std::string& item : SplitText(ProjectSettings(projectOptions).SourcePath.Get(), ';')) {
    // A folder that exists is meant as it stands, though its name holds "^", "%" or, behind a variable, ";".
    const std::string expanded = DirectoryExists(item) ? item : PreviewFileTagMacros(item, &variables);
    for (const std::string& folder : DirectoryExists(expanded) ? std::vector{expanded} : SplitText(expanded, ';'))
      if (!folder.empty())
        folders.push_back(IsAbsolutePath(folder) || folder.starts_with('~') ? folder : projectFolder + folder);
  }
  return folders;
}

}  // namespace vexlor
