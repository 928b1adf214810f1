#pragma once

#include <QIcon>

namespace vexlor {

// A folder, shut or open, or a page, as the trees of the side panel show them.
enum class TreePicture { Shut, Open, Page };
const QIcon& TreeIcon(TreePicture picture);

}  // namespace vexlor
