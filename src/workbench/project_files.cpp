/*
 * Looks up the project's files by full name and walks the tree in which they stand. ForEach does
 * the walking and the lookup rests on it: Find fills an index from it when that is empty, and
 * Added and Goes keep the index in step with the tree. Added leaves an empty index alone, since
 * the next Find reads the whole tree anyway.
 */
#include "workbench/project_files.h"

#include "foundation/file_helpers.h"
#include "platform/paths.h"
#include "workbench/project.h"

namespace vexlor {

TORVConfigElement* ProjectFiles::Find(const std::string& fileName) {
  // Of a file that stands in two nodes the first one of the tree counts.
  if (index_.empty()) {
    inTwoNodes_ = false;
    ForEach([this](const File& file) {
      inTwoNodes_ |= !index_.emplace(FullName(file.element), &file.element).second;
      return false;
    });
  }
  const auto found = index_.find(fileName);
  return found == index_.end() ? nullptr : found->second;
}

void ProjectFiles::Added(TORVConfigElement& file) {
  if (!index_.empty()) inTwoNodes_ |= !index_.emplace(FullName(file), &file).second;
}

// Call it while the element still has its caption, from which the key is made. When some name
// stands in two nodes the whole index goes, because erasing the one entry would hide the file in
// the other node.
void ProjectFiles::Goes(const TORVConfigElement& file) {
  if (inTwoNodes_)
    index_.clear();
  else
    index_.erase(FullName(file));
}

std::string ProjectFiles::FullName(const TORVConfigElement& file) {
  const std::string path = FromProjectPath(file.Caption());
  return IsAbsolutePath(path) ? path : ExpandFileName(project_.Folder() + path);
}

TORVConfigElement* ProjectFiles::ForEach(const std::function<bool(const File& file)>& visit, bool lastFirst) {
  const auto child = [=](TORVConfigElement& parent, int i) {
    return parent.GetChild(lastFirst ? parent.GetChildCount() - 1 - i : i);
  };
  const std::function<TORVConfigElement*(TORVConfigElement*, bool)> walk = [&](TORVConfigElement* nodes,
                                                                               bool shown) -> TORVConfigElement* {
    for (int i = 0; nodes && i < nodes->GetChildCount(); ++i) {
      TORVConfigElement& node = *child(*nodes, i);
      // A node counts as open only if all nodes above it are open too; without a tree on the
      // screen none is.
      const bool inside = shown && project_.tree && project_.tree->IsExpanded(node);
      if (TORVConfigElement* found = walk(node.GetChildByCaption("nodes"), inside)) return found;
      TORVConfigElement* files = node.GetChildByCaption("files");
      for (int j = 0; files && j < files->GetChildCount(); ++j)
        if (TORVConfigElement* file = child(*files, j); visit({*file, inside})) return file;
    }
    return nullptr;
  };
  return walk(project_.Config().Top()->GetChildByCaption("Projects"), true);
}

std::vector<ProjectFiles::Entry> ProjectFiles::All() {
  std::vector<Entry> files;
  ForEach([&](const File& file) {
    files.push_back({FullName(file.element), file.shown});
    return false;
  });
  return files;
}

}  // namespace vexlor
