#pragma once

#include <QIcon>

namespace vexlor {

// A folder, shut or open, or a page, as the trees of the side panel show them. A page may stand for a file that runs as
// a macro, or for one that another program opens.
enum class TreePicture { Shut, Open, Page, MacroPage, ShellPage };
const QIcon& TreeIcon(TreePicture picture);

}  // namespace vexlor
