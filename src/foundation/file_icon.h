#pragma once

#include <QPixmap>
#include <string_view>
#include <vector>

namespace vexlor {

// The desktop's small picture for a file, in pixels of the screen's unit; a file that doesn't exist has that of its
// extension.
QPixmap GetFileIcon(std::string_view path, int size);

// Adds a picture to a list whose pictures have one size: scaled to fit, in its own proportions, centred. Returns its
// index.
int AddScaledBitmapToImageList(std::vector<QPixmap>& list, QSize size, const QPixmap& picture);

}  // namespace vexlor
