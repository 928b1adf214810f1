/*
 * Lists the entries of a folder, and of those below it on request, into one flat list. Refresh
 * empties the list and starts Find, which adds the matches of one folder before it calls itself
 * for each subfolder. The two functions at the end use a finder with its default settings to
 * replace folders by their files.
 */
#include "controls/file_finder.h"

#include <algorithm>

#include "foundation/file_helpers.h"
#include "platform/paths.h"

namespace vexlor {

// The result refers to files_, so the next Refresh changes it under whoever still holds it.
const std::vector<TEnumeratedFileItem>& TFileFinder::Refresh() {
  files_.clear();
  std::vector<std::string> above;
  Find(IncludeTrailingSlash(ExpandFileName(Directory)), above);
  return files_;
}

// The folder must end in "/", as names and masks are simply appended. The list above holds the
// canonical paths of the folders that enclose this one, not of all that were visited, so a folder
// reached by two separate ways is listed twice.
void TFileFinder::Find(const std::string& folder, std::vector<std::string>& above) {
  // A link to a folder that is being listed would lead round in a circle.
  const std::string canonical = CanonicalPath(folder);
  if (std::find(above.begin(), above.end(), canonical) != above.end()) return;

  TLongSearchRec entry;
  for (bool found = FindFirstLong(folder + Mask, Attribute, entry); found; found = FindNextLong(entry))
    files_.push_back({entry.Name, folder, entry.Size, entry.Attr, entry.Time});
  FindCloseLong(entry);
  if (!SubDirectory) return;

  // Names are gathered first, so that this search is closed before the next level opens its own.
  std::vector<std::string> folders;
  // Mask is not used here: with "*.txt" a folder named "docs" would never be entered.
  for (bool found = FindFirstLong(folder + "*.*", Attribute | faDirectory, entry); found; found = FindNextLong(entry))
    if (entry.Attr & faDirectory) folders.push_back(entry.Name);
  FindCloseLong(entry);
  above.push_back(canonical);
  for (const std::string& name : folders) Find(folder + name + "/", above);
  // Taken off again, or a later link to this folder from beside it would be skipped.
  above.pop_back();
}

std::vector<std::string> FilesOfFolder(const std::string& folder) {
  TFileFinder finder;
  finder.Directory = folder;
  std::vector<std::string> names;
  for (const TEnumeratedFileItem& file : finder.Refresh()) names.push_back(file.GetFullName());
  return names;
}

// The order is kept: "a", a folder with x and y, "b" gives "a", the full names of x and y, "b".
// Folders inside a folder are not searched, and an empty one leaves nothing.
std::vector<std::string> WithFilesOfFolders(const std::vector<std::string>& names) {
  std::vector<std::string> files;
  for (const std::string& name : names)
    if (DirectoryExists(name))
      std::ranges::move(FilesOfFolder(name), std::back_inserter(files));
    else
      files.push_back(name);
  return files;
}

}  // namespace vexlor
