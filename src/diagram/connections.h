#pragma once

#include "diagram/boxes.h"

namespace vexlor {

class TChartConnections;

// What of an arrow a point is on. Bend points count from 0.
struct ConnectionHit {
  enum Kind { None, Segment, Source, Dest, Bend } kind = None;
  int index = 0;  // of the segment or the bend point

  explicit operator bool() const { return kind != None; }
};

// An arrow from one box to another, with bend points between. One that lacks an end is kept and never shown.
class TChartConnection : public ChartItem {
 public:
  TChartConnection(TChartConnections& owner, TORVConfigElement& element);

  TChartConnections& Owner() const { return owner_; }
  TChartObject* Source() const { return source_; }
  TChartObject* Dest() const { return dest_; }
  void SetSourceObject(TChartObject* box) { SetEnd(source_, "SourceUuid", box); }
  void SetDestObject(TChartObject* box) { SetEnd(dest_, "DestUuid", box); }
  // The IDs of the boxes may have changed.
  void StoreEnds();

  int GetShape() const { return Number("Shape", 0); }  // of the head: 0 arrow, 1 rhombus, 2 circle, else none
  void SetShape(int shape) { SetValue("Shape", shape, 0); }
  bool GetLink() const { return Number("Link", 0) == 1; }  // both ways
  void SetLink(bool bothWays) { SetValue("Link", bothWays ? 1 : 0, 0); }
  // Hides the boxes that are reached only through this arrow.
  bool GetHidden() const { return Flag("Hidden", false); }
  void SetHidden(bool hidden);
  TColor GetColor() const { return Number("Color", clNone); }  // clNone for the diagram's own
  void SetColor(TColor colour) { SetValue("Color", colour, clNone); }

  // The bend points.
  const std::vector<QPoint>& Points() const { return points_; }
  void SetPoints(std::vector<QPoint> points);
  // Removes those that lie on the straight line between their neighbours.
  void RemoveInvalidPoints();
  void Translate(QPoint offset);
  void Reverse();

  bool IsShown() const { return IsVisible() && source_ && dest_; }
  // From border to border.
  std::vector<QPoint> Line() const;
  bool IntersectsRect(const QRect& rect) const;
  ConnectionHit HitTest(QPoint point) const;
  void SelectHierarchy(bool selected);

 private:
  void SetEnd(TChartObject*& end, const char* name, TChartObject* box);

  TChartConnections& owner_;
  TChartObject* source_ = nullptr;
  TChartObject* dest_ = nullptr;
  std::vector<QPoint> points_;
};

class TChartConnections : public ChartItems<TChartConnection> {
 public:
  TChartConnections(TChartSheet& sheet, TORVConfigElement& element);

  TChartSheet& Sheet() const { return sheet_; }
  // Raises when an arrow has that ID.
  TChartConnection* Create(TChartObject* source, TChartObject* dest, const std::string& id = {},
                           const TORVConfigElement* like = nullptr);
  void Remove(TChartConnection* arrow) { Destroy(arrow); }

  TChartConnection* Between(const TChartObject* source, const TChartObject* dest) const;
  // The arrows that one can follow from the box, and those that lead to it.
  std::vector<TChartConnection*> EnumSource(const TChartObject& box) const;
  std::vector<TChartConnection*> EnumDest(const TChartObject& box) const;
  std::vector<TChartConnection*> EnumHidden() const;  // from the topmost down
  // Ends and bend points of selected arrows win over what lies above them.
  std::pair<ConnectionHit, TChartConnection*> HitTest(QPoint point) const;
  void TranslateSelected(QPoint offset) const;

 private:
  TChartSheet& sheet_;
};

}  // namespace vexlor
