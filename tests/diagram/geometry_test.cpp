/*
 * Checks the geometry of chart boxes and lines: where a line leaves a box, what a point hits, how
 * a drag changes a rectangle, and whether segments meet a box or pass near a point. The tests
 * share nothing but one constant box, so their order doesn't matter.
 */
#include "diagram/geometry.h"

#include <gtest/gtest.h>

namespace vexlor {
namespace {

// Its pixels are 100 to 179 across and 100 to 119 down, so 180 and 120 are already outside.
const QRect box(100, 100, 80, 20);

// From the centre (140, 110), the point (240, 135) is 100 across and 25 down; scaled by 0.4 that
// is 40 and 10, which is the corner (180, 120). The centre itself gives no direction and yields
// the right side.
TEST(ChartGeometry, FindsWhereALineLeavesABox) {
  const struct {
    QPoint towards, border;
  } cases[] = {{{400, 110}, {180, 110}}, {{0, 110}, {100, 110}},   {{140, 0}, {140, 100}},  {{140, 400}, {140, 120}},
               {{140, 110}, {180, 110}}, {{240, 135}, {180, 120}}, {{150, 60}, {142, 100}}, {{141, 111}, {150, 120}}};
  for (const auto& [towards, border] : cases)
    EXPECT_EQ(BorderPoint(box, towards), border) << towards.x() << "," << towards.y();
}

// Handles reach two pixels beyond the box: 98 and 181 still hit, 97 and 182 don't.
TEST(ChartGeometry, TakesHandlesOfSelectedBoxesOnly) {
  using enum TChartObjectHit;
  const struct {
    QPoint point;
    TChartObjectHit selected, other;
  } cases[] = {{{100, 100}, TopLeft, Inside},   {{98, 98}, TopLeft, None}, {{97, 98}, None, None},
               {{179, 110}, Right, Inside},     {{181, 110}, Right, None}, {{182, 110}, None, None},
               {{181, 121}, BottomRight, None}, {{140, 98}, Top, None},    {{120, 110}, Inside, Inside},
               {{140, 119}, Bottom, Inside},    {{100, 110}, Left, Inside}};
  for (const auto& [point, selected, other] : cases) {
    EXPECT_EQ(HitBox(box, true, point), selected) << point.x() << "," << point.y();
    EXPECT_EQ(HitBox(box, false, point), other) << point.x() << "," << point.y();
  }
}

TEST(ChartGeometry, DragsOneSideAndKeepsTheOther) {
  using enum TChartObjectHit;
  EXPECT_EQ(DragBox(box, Inside, {5, -3}), QRect(105, 97, 80, 20));
  EXPECT_EQ(DragBox(box, Left, {10, 9}), QRect(110, 100, 70, 20));
  EXPECT_EQ(DragBox(box, BottomRight, {10, 5}), QRect(100, 100, 90, 25));
  // A side dragged past the opposite one stops there, leaving one pixel: 179 and 119 are the last
  // column and row.
  EXPECT_EQ(DragBox(box, TopLeft, {500, 500}), QRect(179, 119, 1, 1));
  EXPECT_EQ(DragBox(box, BottomRight, {-500, -500}), QRect(100, 100, 1, 1));
}

TEST(ChartGeometry, TellsLinesThatMeetARectangle) {
  const struct {
    QPoint from, to;
    bool meets;
  } cases[] = {{{0, 0}, {300, 300}, true},     {{0, 110}, {300, 110}, true},  {{0, 120}, {300, 120}, false},
               {{0, 119}, {300, 119}, true},   {{180, 0}, {180, 300}, false}, {{179, 0}, {179, 300}, true},
               {{150, 110}, {150, 110}, true}, {{0, 0}, {0, 0}, false},       {{90, 130}, {70, 90}, false},
               {{60, 110}, {120, 60}, false},  {{95, 130}, {110, 90}, true}};
  for (const auto& [from, to, meets] : cases) {
    EXPECT_EQ(ClipSegmentToRect(from, to, box), meets) << from.x() << "," << from.y();
    // The direction of a segment must not change the answer. From (60, 110) to (120, 60) it misses
    // although its bounding rectangle overlaps the box: at x = 100 it is already at about y = 77.
    EXPECT_EQ(ClipSegmentToRect(to, from, box), meets) << from.x() << "," << from.y();
  }
  EXPECT_FALSE(ClipSegmentToRect({0, 0}, {300, 300}, QRect()));
}

TEST(ChartGeometry, TakesPointsNextToALine) {
  EXPECT_TRUE(IsOnSegment({50, 4}, {0, 0}, {100, 0}));
  EXPECT_FALSE(IsOnSegment({50, 5}, {0, 0}, {100, 0}));
  EXPECT_TRUE(IsOnSegment({-4, 0}, {0, 0}, {100, 0}));
  EXPECT_FALSE(IsOnSegment({105, 0}, {0, 0}, {100, 0}));
  EXPECT_TRUE(IsOnSegment({52, 48}, {0, 0}, {100, 100}));
  // For a line without length, (3, -4) counts although it is 5 away, since neither offset is more
  // than 4.
  EXPECT_TRUE(IsOnSegment({3, -4}, {0, 0}, {0, 0}));
  // Snapping rounds down also below zero: -3 becomes -8, not 0.
  EXPECT_EQ(SnapToGrid(QPoint(21, -3), 8), QPoint(16, -8));
}

}  // namespace
}  // namespace vexlor
