/*
 * Splits the source path option at ";", expands the macros in its parts and puts relative folders
 * behind the project's folder.
 */
#include "workbench/project_settings.h"

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"

namespace vexlor {

std::vector<std::string> SourceFolders(TORVConfigElement& projectOptions, const ToolVariables& variables,
                                       const std::string& projectFolder) {
  // The two are simply joined, so projectFolder has to end with its separator.
  const auto full = [&](const std::string& folder) {
    return IsAbsolutePath(folder) || folder.starts_with('~') ? folder : projectFolder + folder;
  };
  std::vector<std::string> folders;
  for (const std::string& item : SplitText(ProjectSettings(projectOptions).SourcePath.Get(), ';')) {
    // A folder that exists is meant as it stands, though its name holds "^", "%" or, behind a variable, ";".
    const std::string expanded = DirectoryExists(full(item)) ? item : PreviewFileTagMacros(item, &variables);
    // If %X% stands for "a;b", the item gives two folders, unless there is one folder with just
    // that name.
    for (const std::string& folder : DirectoryExists(full(expanded)) ? std::vector{expanded} : SplitText(expanded, ';'))
      if (!folder.empty()) folders.push_back(full(folder));
  }
  return folders;
}

}  // namespace vexlor
