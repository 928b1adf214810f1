/*
 * Checks that FitOnMonitor keeps a rectangle that fits and brings others into the screen's free
 * area, with room for a title above.
 */
#include "foundation/monitors.h"

#include <gtest/gtest.h>

#include <QScreen>

namespace vexlor {

TEST(Monitors, AStoredWindowComesBackWithItsTitleInSight) {
  const QRect room = QGuiApplication::primaryScreen()->availableGeometry();
  const QRect fits = room.adjusted(10, 20, -10, -10);
  EXPECT_EQ(FitOnMonitor(fits), fits);
  for (const QRect& stored :
       {QRect(0, 0, 5000, 4000), QRect(9000, 9000, 300, 200), QRect(room.topLeft(), room.size())}) {
    const QRect now = FitOnMonitor(stored);
    EXPECT_TRUE(room.contains(now));
    EXPECT_GT(now.top(), room.top() + 20);
    // Holds only if neither side has grown.
    EXPECT_EQ(now.size(), stored.size().boundedTo(now.size()));
  }
}

}  // namespace vexlor
