#pragma once

#include <vector>

namespace vexlor {

// An arrow between two boxes, by their numbers.
struct ChartLink {
  int from = 0;
  int to = 0;
  bool bothWays = false;
  bool hidden = false;  // folds what is behind it
  bool wanted = false;  // shown all the same, with the way to it
};

struct ShownItems {
  std::vector<bool> boxes;
  std::vector<bool> links;
};

// What a sheet shows: everything that is reached without a hidden arrow from the boxes to which nothing leads, and of a
// ring that nothing leads to one box at least. Wanted boxes are shown with the ways to them and what comes next.
ShownItems FindShown(const std::vector<bool>& wantedBoxes, const std::vector<ChartLink>& links);

}  // namespace vexlor
