#pragma once

#include <optional>
#include <string>
#include <vector>

#include "projects/node_tree.h"

class QWidget;

namespace vexlor {

class TEditorProps;

// What comes into a node from a folder, and what goes from it at the same time.
struct FolderImport {
  std::string folder;
  std::string filter;
  std::vector<std::string> files;  // of all folders below it, too, as far as the filter lets them pass
  bool below = false;
  bool makeNodes = false;  // the folders below become nodes
  bool dropMissing = false;
  bool dropEmpty = false;
};

// Asks for all that, or whether it is to be as the last time. Nothing when the user cancels. The first time the user
// begins in the project's folder.
std::optional<FolderImport> AskFolderImport(QWidget* owner, TEditorProps& props, const std::string& projectFolder,
                                            const NodeTree& nodes, TORVConfigElement& node);
// Returns the files that are new in the project.
std::vector<std::string> ImportFiles(NodeTree& nodes, TORVConfigElement& node, const FolderImport& import);

}  // namespace vexlor
