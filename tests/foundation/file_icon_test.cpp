/*
 * Checks that an icon of the requested size comes back even for a missing file, and that pictures
 * are fitted into a list of fixed size.
 */
#include "foundation/file_icon.h"

#include <gtest/gtest.h>

namespace vexlor {
namespace {

TEST(FileIcon, ExistsForMissingFilesToo) {
  EXPECT_EQ(GetFileIcon("/no/such/file.txt", 16).deviceIndependentSize(), QSizeF(16, 16));
  EXPECT_EQ(GetFileIcon("/", 16).deviceIndependentSize(), QSizeF(16, 16));
}

TEST(FileIcon, FitsIntoTheListsPictures) {
  std::vector<QPixmap> list(2);
  QPixmap wide(40, 10);
  wide.fill(Qt::red);
  // The list already holds two pictures, so the new index is 2.
  EXPECT_EQ(AddScaledBitmapToImageList(list, QSize(16, 16), wide), 2);
  const QImage image = list[2].toImage();
  EXPECT_EQ(image.size(), QSize(16, 16));
  // Scaled to 16 by 4 and centred, the picture fills rows 6 to 9 and leaves row 3 transparent.
  EXPECT_EQ(image.pixelColor(0, 8), QColor(Qt::red));
  EXPECT_EQ(image.pixelColor(8, 3).alpha(), 0);
}

}  // namespace
}  // namespace vexlor
