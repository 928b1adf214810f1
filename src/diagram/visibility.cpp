/*
 * Works out which boxes and arrows of a sheet are shown, using numbers alone. Ways lists the links
 * by the box they start from, and Spread follows such lists to mark what can be reached. FindShown
 * first picks the boxes to start from, then opens the ways to wanted items, and at last spreads
 * from all of these along links that aren't hidden.
 */
#include "diagram/visibility.h"

#include <span>

namespace vexlor {

namespace {

// For each box the links that one can follow from it, and where they lead.
struct Ways {
  struct Way {
    int link;
    int to;
  };
  // The ways of a box are all[first[box]] up to, but not including, all[first[box + 1]]; the extra
  // last entry closes the last box.
  std::vector<int> first;
  std::vector<Way> all;

  template <class Ends>
  Ways(int boxes, const std::vector<ChartLink>& links, Ends ends) : first(boxes + 1) {
    // Counts the ways of each box one place further on, so that adding up gives where each begins.
    // For links 0 to 1, 0 to 2 and 2 to 1 the counts 0, 2, 0, 1 become 0, 2, 2, 3.
    for (const ChartLink& link : links) ends(link, [&](int from, int) { ++first[from + 1]; });
    for (int i = 0; i < boxes; ++i) first[i + 1] += first[i];
    all.resize(first[boxes]);
    std::vector<int> next = first;
    for (int i = 0; i < static_cast<int>(links.size()); ++i)
      ends(links[i], [&](int from, int to) { all[next[from]++] = {i, to}; });
  }
  std::span<const Way> From(int box) const { return std::span(all).subspan(first[box], first[box + 1] - first[box]); }
};

// Marks all that can be reached from the boxes, which are marked already, by the links that count.
template <class Counts>
void Spread(std::vector<int> boxes, const Ways& ways, std::vector<bool>& marked, Counts counts) {
  while (!boxes.empty()) {
    const int box = boxes.back();
    boxes.pop_back();
    for (const auto& [link, to] : ways.From(box))
      if (!marked[to] && counts(link)) {
        // Marking before pushing lets each box in only once, so rings come to an end.
        marked[to] = true;
        boxes.push_back(to);
      }
  }
}

// So that each box comes before those that it leads to, unless they lead back to it.
std::vector<int> FromTheRoots(const Ways& ways) {
  // Goes depth first with a stack of its own, so long chains don't nest calls. A box is added when
  // its ways are used up: 0 to 1 to 2 gives 2, 1, 0, which is then reversed.
  const int boxes = static_cast<int>(ways.first.size()) - 1;
  std::vector<int> order, next = ways.first, open;
  std::vector<bool> seen(boxes);
  for (int start = 0; start < boxes; ++start) {
    if (seen[start]) continue;
    seen[start] = true;
    open.push_back(start);
    while (!open.empty()) {
      const int box = open.back();
      if (next[box] == ways.first[box + 1]) {
        order.push_back(box);
        open.pop_back();
      } else if (const int to = ways.all[next[box]++].to; !seen[to]) {
        seen[to] = true;
        open.push_back(to);
      }
    }
  }
  std::ranges::reverse(order);
  return order;
}

}  // namespace

ShownItems FindShown(const std::vector<bool>& wantedBoxes, const std::vector<ChartLink>& links) {
  const int boxes = static_cast<int>(wantedBoxes.size());
  const Ways arrows(boxes, links, [](const ChartLink& link, auto take) { take(link.from, link.to); });
  const Ways ways(boxes, links, [](const ChartLink& link, auto take) {
    take(link.from, link.to);
    if (link.bothWays) take(link.to, link.from);
  });
  const Ways back(boxes, links, [](const ChartLink& link, auto take) {
    take(link.to, link.from);
    if (link.bothWays) take(link.from, link.to);
  });
  const auto all = [](int) { return true; };

  ShownItems shown{.boxes = std::vector<bool>(boxes), .links = std::vector<bool>(links.size())};
  std::vector<int> start;
  std::vector<bool> reached(boxes);
  // A box not reached yet has nothing before it, or is the first met of a ring. Hidden links count
  // here, or what is folded behind them would pass for a start.
  for (const int box : FromTheRoots(arrows)) {
    if (reached[box]) continue;
    reached[box] = shown.boxes[box] = true;
    start.push_back(box);
    Spread({box}, arrows, reached, all);
  }

  std::vector<bool> open = wantedBoxes;  // everything that follows them is shown
  for (const ChartLink& link : links)
    if (link.wanted) open[link.from] = true;
  std::vector<int> wanted;
  for (int box = 0; box < boxes; ++box)
    if (open[box]) wanted.push_back(box);
  // Goes against the links, hidden ones too, and so opens every box on a way to a wanted one.
  Spread(std::move(wanted), back, open, all);
  const auto show = [&](int box) {
    // Only newly shown boxes join start; the others are in it already.
    if (shown.boxes[box]) return;
    shown.boxes[box] = true;
    start.push_back(box);
  };
  for (int box = 0; box < boxes; ++box) {
    if (!open[box]) continue;
    show(box);
    for (const auto& [link, to] : ways.From(box)) {
      shown.links[link] = true;
      show(to);
    }
  }

  Spread(std::move(start), ways, shown.boxes, [&](int link) { return !links[link].hidden; });
  for (std::size_t i = 0; i < links.size(); ++i) {
    const ChartLink& link = links[i];
    // The spreading has shown the other end of such a link by now, so no arrow leads to an
    // invisible box.
    if (!link.hidden && (shown.boxes[link.from] || (link.bothWays && shown.boxes[link.to]))) shown.links[i] = true;
  }
  return shown;
}

}  // namespace vexlor
