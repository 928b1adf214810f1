/*
 * Builds the folder names for additions to the program and gathers the files in them. A map keyed
 * by the lower-case name keeps one full name for each file and gives the result its order.
 */
#include "plugin_host/added_files.h"

#include <map>

#include "controls/file_finder.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

std::vector<std::string> AddedFolders(const std::string& name) {
  return {GetProgramPath() + name + "/", UserDataPath() + name + "/"};
}

std::vector<std::string> AddedFiles(const std::vector<std::string>& folders, const std::string& mask) {
  std::map<std::string, std::string> files;  // by their names in lower case
  // Later folders overwrite: foo.DLL here replaces an earlier Foo.dll, both under foo.dll.
  for (const std::string& folder : folders) {
    TFileFinder finder;
    finder.Directory = folder;
    finder.Mask = mask;
    for (const TEnumeratedFileItem& file : finder.Refresh())
      files[AnsiLowerCase(file.Name)] = ExpandFileName(file.GetFullName());
  }
  std::vector<std::string> names;
  for (const auto& [key, name] : files) names.push_back(name);
  return names;
}

}  // namespace vexlor
