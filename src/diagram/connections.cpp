/*
 * Keeps the arrows of a sheet: their ends, bend points and hit tests. Each arrow holds pointers to
 * its boxes and a list of bend points, and its setters write both through to the configuration
 * element, from which the constructor reads them back. The drawn line isn't stored; Line() works
 * it out from the current bounds of the boxes, so arrows follow boxes that move. The collection
 * builds on this to search, create and move arrows.
 */
#include "diagram/connections.h"

#include "diagram/sheets.h"
#include "foundation/text_helpers.h"

namespace vexlor {

// The boxes of the sheet must be loaded first, as the ends are looked up among them by ID. A line
// of "Points" that doesn't give two numbers is skipped: "10,20" and then "30,x" leave one bend
// point.
TChartConnection::TChartConnection(TChartConnections& owner, TORVConfigElement& element)
    : ChartItem(element), owner_(owner) {
  ForEachLine(element.ReadString("Points", ""), [this](std::string_view line) {
    int x = 0, y = 0;
    if (std::sscanf(std::string(line).c_str(), "%d,%d", &x, &y) == 2) points_.push_back(WithinReach({x, y}));
  });
  const TChartObjects& boxes = owner.Sheet().Objects();
  source_ = boxes.Find(element.ReadString("SourceUuid", ""));
  dest_ = boxes.Find(element.ReadString("DestUuid", ""));
  element.Data = this;
}

// Null detaches the end and stores an empty ID.
void TChartConnection::SetEnd(TChartObject*& end, const char* name, TChartObject* box) {
  if (box && &box->Owner() != &owner_.Sheet().Objects()) return;  // of another sheet
  end = box;
  SetValue(name, std::string_view(box ? box->GetUuid() : std::string()));
}

// An end whose box isn't there keeps what is stored.
void TChartConnection::StoreEnds() {
  if (source_) SetValue("SourceUuid", std::string_view(source_->GetUuid()));
  if (dest_) SetValue("DestUuid", std::string_view(dest_->GetUuid()));
}

void TChartConnection::SetHidden(bool hidden) {
  if (hidden != GetHidden()) Element().WriteInteger("Hidden", hidden);
  Changed();
}

// Memory and element change together here, in the form the constructor reads: the points (10,20)
// and (30,40) become two lines, "10,20" and "30,40".
void TChartConnection::SetPoints(std::vector<QPoint> points) {
  points_ = std::move(points);
  std::ranges::transform(points_, points_.begin(), WithinReach);
  std::string text;
  for (const QPoint point : points_) text += std::to_string(point.x()) + "," + std::to_string(point.y()) + "\r\n";
  SetValue("Points", std::string_view(text));
}

void TChartConnection::RemoveInvalidPoints() {
  if (!source_ || !dest_) return;
  std::vector<QPoint> line = points_;
  // The centres of the boxes serve as neighbours for the first and last bend point. The loop never
  // removes them.
  line.insert(line.begin(), CentreOf(source_->Bounds()));
  line.push_back(CentreOf(dest_->Bounds()));
  for (std::size_t i = 1; i + 1 < line.size();) {
    if (IsOnSegment(line[i], line[i - 1], line[i + 1])) {
      line.erase(line.begin() + static_cast<std::ptrdiff_t>(i));
      // A removal gives the points before it a new neighbour, so the check starts over. With
      // centres (0,0) and (100,0) and bends (30,0) and (60,0), the first goes, then the second.
      i = 1;
    } else {
      ++i;
    }
  }
  // Stores only when something was removed; the 2 stands for the added centres.
  if (line.size() < points_.size() + 2) SetPoints({line.begin() + 1, line.end() - 1});
}

void TChartConnection::Translate(QPoint offset) {
  if (offset.isNull() || points_.empty()) return;
  std::vector<QPoint> points = points_;
  for (QPoint& point : points) point += WithinReach(offset);
  SetPoints(std::move(points));
}

void TChartConnection::Reverse() {
  // Saved because the next call overwrites it. The bend points are turned round too, so the arrow
  // keeps its path.
  TChartObject* const source = source_;
  SetSourceObject(dest_);
  SetDestObject(source);
  SetPoints({points_.rbegin(), points_.rend()});
}

// Needs both ends, so callers check IsShown() first. The result has at least two points, and bend
// point i is at i + 1. Each end lies on the border of its box, towards the nearest bend point or,
// without any, the centre of the other box.
std::vector<QPoint> TChartConnection::Line() const {
  const QRect source = source_->Bounds(), dest = dest_->Bounds();
  std::vector<QPoint> line;
  line.reserve(points_.size() + 2);
  line.push_back(BorderPoint(source, points_.empty() ? CentreOf(dest) : points_.front()));
  line.insert(line.end(), points_.begin(), points_.end());
  line.push_back(BorderPoint(dest, points_.empty() ? CentreOf(source) : points_.back()));
  return line;
}

bool TChartConnection::IntersectsRect(const QRect& rect) const {
  if (!IsShown()) return false;
  const std::vector<QPoint> line = Line();
  for (std::size_t i = 1; i < line.size(); ++i)
    if (ClipSegmentToRect(line[i - 1], line[i], rect)) return true;
  return false;
}

ConnectionHit TChartConnection::HitTest(QPoint point) const {
  if (!IsShown()) return {};
  const std::vector<QPoint> line = Line();
  const int last = static_cast<int>(line.size()) - 1;
  // Only a selected arrow offers its ends and bend points. Ends are tested first and win over a
  // bend point close by.
  if (GetSelected()) {
    if (IsNear(point, line.front())) return {ConnectionHit::Source};
    if (IsNear(point, line.back())) return {ConnectionHit::Dest};
    for (int i = 1; i < last; ++i)
      if (IsNear(point, line[static_cast<std::size_t>(i)])) return {ConnectionHit::Bend, i - 1};
  }
  // Segment i runs from point i to i + 1 of the line, so a bend point added on it belongs at index
  // i of the bend points.
  for (int i = 0; i < last; ++i)
    if (IsOnSegment(point, line[static_cast<std::size_t>(i)], line[static_cast<std::size_t>(i) + 1]))
      return {ConnectionHit::Segment, i};
  return {};
}

void TChartConnection::SelectHierarchy(bool selected) {
  SetSelected(selected);
  std::set<TChartObject*> visited;
  if (dest_) dest_->SelectHierarchy(selected, visited);
  // The second walk starts with an empty set, so boxes recorded by the first don't cut it short.
  visited.clear();
  if (source_ && GetLink()) source_->SelectHierarchy(selected, visited);
}

// All arrows

TChartConnections::TChartConnections(TChartSheet& sheet, TORVConfigElement& element)
    : ChartItems<TChartConnection>(element), sheet_(sheet) {
  for (TORVConfigElement* arrow : element.Children()) new TChartConnection(*this, *arrow);
}

TChartConnection* TChartConnections::Create(TChartObject* source, TChartObject* dest, const std::string& id,
                                            const TORVConfigElement* like) {
  TChartConnection* arrow = Add(id.empty() ? NewGuidText() : ToChartId(id), like,
                                [this](TORVConfigElement& element) { return new TChartConnection(*this, element); });
  // Replaces ends that the element already has, except that SetEnd ignores a box of another sheet.
  arrow->SetSourceObject(source);
  arrow->SetDestObject(dest);
  return arrow;
}

TChartConnection* TChartConnections::Between(const TChartObject* source, const TChartObject* dest) const {
  // The direction counts, even for an arrow that goes both ways: one from A to B isn't found as B
  // to A.
  for (TChartConnection* arrow : All())
    if (arrow->Source() == source && arrow->Dest() == dest) return arrow;
  return nullptr;
}

std::vector<TChartConnection*> TChartConnections::EnumSource(const TChartObject& box) const {
  std::vector<TChartConnection*> arrows = All();
  // An arrow both ways counts from either end: if it runs from A to B, it can be followed from B
  // as well.
  std::erase_if(arrows, [&](const TChartConnection* arrow) {
    return arrow->Source() != &box && (arrow->Dest() != &box || !arrow->GetLink());
  });
  return arrows;
}

std::vector<TChartConnection*> TChartConnections::EnumDest(const TChartObject& box) const {
  std::vector<TChartConnection*> arrows = All();
  std::erase_if(arrows, [&](const TChartConnection* arrow) {
    return arrow->Dest() != &box && (arrow->Source() != &box || !arrow->GetLink());
  });
  return arrows;
}

std::vector<TChartConnection*> TChartConnections::EnumHidden() const {
  std::vector<TChartConnection*> arrows = All();
  std::erase_if(arrows, [](const TChartConnection* arrow) { return !arrow->GetHidden(); });
  std::ranges::reverse(arrows);
  return arrows;
}

std::pair<ConnectionHit, TChartConnection*> TChartConnections::HitTest(QPoint point) const {
  std::pair<ConnectionHit, TChartConnection*> segment{{}, nullptr};
  // From the topmost down. An end or bend point returns at once, while the first segment hit is
  // only remembered, in case an arrow further down offers one. This relies on Segment coming
  // before those kinds in the enum.
  for (int i = Count() - 1; i >= 0; --i) {
    TChartConnection* arrow = Get(i);
    const ConnectionHit hit = arrow->HitTest(point);
    if (hit.kind > ConnectionHit::Segment) return {hit, arrow};
    if (hit && !segment.second) segment = {hit, arrow};
  }
  return segment;
}

void TChartConnections::TranslateSelected(QPoint offset) const {
  // Moves bend points only; the ends follow from the boxes.
  for (TChartConnection* arrow : All())
    if (arrow->GetSelected()) arrow->Translate(offset);
}

}  // namespace vexlor
