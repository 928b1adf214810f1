#pragma once

#include <vector>

#include "projects/node_tree.h"

class QWidget;

namespace vexlor {

// Lists the files of all nodes and gives those that the user chooses to remove; none when he cancels. What is selected
// in the project's tree is so here, too.
std::vector<TORVConfigElement*> AskFilesToRemove(QWidget* owner, const NodeTree& nodes,
                                                 const TORVConfigElement* selected);

}  // namespace vexlor
