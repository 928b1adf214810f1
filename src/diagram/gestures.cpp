/*
 * Turns a press on a sheet and the pointer movement after it into one change: a new box, a new
 * arrow, a selection, or moved boxes and arrows. The functions at the end each make one gesture,
 * which takes in the press when constructed, follows the pointer in Move and is completed by
 * Finish or undone by Cancel. Most changes show on the sheet during Move; only a new arrow waits
 * for Finish. Drags start again from the state kept at the press on each Move, so steps don't add
 * up and Cancel can restore it. Boxes and arrows being changed are kept by ID and looked up each
 * time, so one that has gone is skipped.
 */
#include "diagram/gestures.h"

#include "diagram/sheets.h"

namespace vexlor {

namespace {

// With a grid of 8, (13, -3) becomes (8, -8): the grid line before a negative number is the one
// further from 0. The grid size must not be 0 unless the pointer is free.
QPoint Snapped(const TChartSheet& sheet, QPoint point, bool free) {
  return free ? point : SnapToGrid(point, sheet.Owner().Options().GridSize);
}

// How far the pointer has gone since the press, on the grid. A small movement is none, so that a click stays one.
class Drag {
 public:
  Drag(const TChartSheet& sheet, QPoint press) : sheet_(sheet), press_(press) {}

  bool HasMoved() const { return moved_; }
  bool Follow(const ChartPointer& pointer) {
    const int least = pointer.free ? 1 : sheet_.Owner().Options().GridSize;
    const QPoint way = pointer.at - press_;
    // Once set it stays set, so a box can be dragged back to where it started. With a grid of 8, 7
    // units are still a click and 8 are a drag; a free pointer needs 1.
    moved_ = moved_ || std::abs(way.x()) >= least || std::abs(way.y()) >= least;
    return moved_;
  }
  QPoint Offset(const ChartPointer& pointer) const {
    // Both ends are snapped before the subtraction, so the offset is a whole number of grid steps
    // and a box off the grid keeps its distance from it. With a grid of 8, a press at 13 and the
    // pointer at 23 give 16 - 8 = 8.
    return Snapped(sheet_, pointer.at, pointer.free) - Snapped(sheet_, press_, pointer.free);
  }

 private:
  const TChartSheet& sheet_;
  const QPoint press_;
  bool moved_ = false;
};

// The box exists on the sheet from the press on, with its top left corner at the pointer, so
// Cancel has to remove it.
class PlaceGesture : public Gesture {
 public:
  PlaceGesture(TChartSheet& sheet, const ChartPointer& press, const std::function<void(TChartObject& box)>& look)
      : sheet_(sheet) {
    TChartObject& box = *sheet.Objects().Create();
    id_ = box.GetUuid();
    box.AutoCaptioning();
    // Comes before Move, which keeps the size the box has by then.
    look(box);
    Move(press);
  }

  void Move(const ChartPointer& pointer) override {
    TChartObject* box = sheet_.Objects().Find(id_);
    if (box) box->SetBounds({Snapped(sheet_, pointer.at, pointer.free), box->Bounds().size()});
  }
  void Cancel() override {
    if (TChartObject* box = sheet_.Objects().Find(id_)) sheet_.Objects().Remove(box);
  }

 private:
  TChartSheet& sheet_;
  std::string id_;
};

class ConnectGesture : public Gesture {
 public:
  ConnectGesture(TChartSheet& sheet, QPoint press, std::function<void(TChartConnection& arrow)> look,
                 std::function<void()> refused)
      : sheet_(sheet), press_(press), now_(press), look_(std::move(look)), refused_(std::move(refused)) {}

  void Move(const ChartPointer& pointer) override { now_ = pointer.at; }
  void Finish() override {
    // The boxes are looked up only now, at the places of press and release. Empty ground or the
    // same box at both ends is dropped silently; only a pair already connected is refused aloud.
    // Both callbacks are called unchecked and must not be empty.
    TChartObject *source = sheet_.Objects().ObjectAt(press_), *dest = sheet_.Objects().ObjectAt(now_);
    if (!source || !dest || source == dest) return;
    if (sheet_.Connections().Between(source, dest)) return refused_();
    look_(*sheet_.Connections().Create(source, dest));
  }
  void Cancel() override {}

  void Paint(QPainter& painter) const override {
    const QColor colour = ToQColor(sheet_.Owner().Options().SelectionColor);
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(colour, 2));
    for (const QPoint end : {press_, now_})
      if (const TChartObject* box = sheet_.Objects().ObjectAt(end))
        painter.drawRect(box->Bounds().adjusted(-2, -2, 2, 2));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.drawLine(press_, now_);
  }
  QRect Extent() const override {
    // Qt leaves a null rectangle out of a union, so each point counts as 1 by 1. The margin of 5
    // covers the outlines, which Paint draws 2 outside the boxes with a pen 2 wide.
    QRect extent = QRect(press_, QSize(1, 1)) | QRect(now_, QSize(1, 1));
    for (const QPoint end : {press_, now_})
      if (const TChartObject* box = sheet_.Objects().ObjectAt(end)) extent |= box->Bounds();
    return extent.adjusted(-5, -5, 5, 5);
  }

 private:
  TChartSheet& sheet_;
  const QPoint press_;
  QPoint now_;
  std::function<void(TChartConnection& arrow)> look_;
  std::function<void()> refused_;
};

class FrameGesture : public Gesture {
 public:
  FrameGesture(TChartSheet& sheet, QPoint press) : sheet_(sheet), press_(press), now_(press) {
    for (const TChartObject* box : sheet.Objects().EnumSelected()) selected_.insert(box->GetUuid());
    for (const TChartConnection* arrow : sheet.Connections().EnumSelected()) selected_.insert(arrow->GetUuid());
  }

  void Move(const ChartPointer& pointer) override {
    now_ = pointer.at;
    Select(Frame());
  }
  void Cancel() override { Select({}); }

  void Paint(QPainter& painter) const override {
    QColor colour = ToQColor(sheet_.Owner().Options().SelectionColor);
    painter.setPen(colour);
    colour.setAlphaF(0.15F);
    painter.setBrush(colour);
    // One less each way, because drawRect with a thin pen covers one unit more than the
    // rectangle's width and height.
    painter.drawRect(Frame().adjusted(0, 0, -1, -1));
  }
  QRect Extent() const override { return Frame().adjusted(-1, -1, 1, 1); }

 private:
  QRect Frame() const { return QRect(press_, QSize(1, 1)) | QRect(now_, QSize(1, 1)); }
  // The frame inverts what was selected at the press: a box selected then is deselected while the
  // frame touches it, and selected again when the frame draws back. A null frame touches nothing,
  // which is how Cancel restores the selection. Hidden boxes and arrows are left alone.
  void Select(const QRect& frame) {
    for (TChartObject* box : sheet_.Objects().All())
      if (box->IsVisible())
        box->SetSelected(selected_.contains(box->GetUuid()) != (!frame.isNull() && frame.intersects(box->Bounds())));
    for (TChartConnection* arrow : sheet_.Connections().All())
      if (arrow->IsVisible())
        arrow->SetSelected(selected_.contains(arrow->GetUuid()) != (!frame.isNull() && arrow->IntersectsRect(frame)));
  }

  TChartSheet& sheet_;
  const QPoint press_;
  QPoint now_;
  std::set<std::string> selected_;
};

class BoxGesture : public Gesture {
 public:
  BoxGesture(TChartSheet& sheet, QPoint press, std::function<void()> clicked)
      : sheet_(sheet), drag_(sheet, press), clicked_(std::move(clicked)) {
    // Relies on the order of TChartObjectHit, where the handles all come after Inside.
    const bool resizes = sheet.Objects().HitTest(press).first > TChartObjectHit::Inside;
    for (const TChartObject* box : sheet.Objects().EnumSelected()) {
      const QRect bounds = box->Bounds();
      // Each selected box with a handle at the press is resized by its own handle, so two boxes
      // that meet there can change together, one at its right and the other at its left.
      const TChartObjectHit hit = resizes ? HitBox(bounds, true, press) : TChartObjectHit::Inside;
      if (!resizes || hit > TChartObjectHit::Inside) boxes_.push_back({box->GetUuid(), bounds, hit});
    }
    if (resizes) return;
    for (const TChartConnection* arrow : sheet.Connections().EnumSelected())
      arrows_.push_back({arrow->GetUuid(), arrow->Points()});
  }

  void Move(const ChartPointer& pointer) override {
    if (drag_.Follow(pointer)) Shift(drag_.Offset(pointer));
  }
  void Finish() override {
    if (!drag_.HasMoved() && clicked_) clicked_();
  }
  // An offset of 0 gives back the bounds and points kept at the press.
  void Cancel() override { Shift({}); }

 private:
  void Shift(QPoint offset) {
    for (const auto& [id, bounds, hit] : boxes_)
      if (TChartObject* box = sheet_.Objects().Find(id)) box->SetBounds(DragBox(bounds, hit, offset));
    for (const auto& [id, before] : arrows_) {
      // A copy, as the points from the press are needed for the next Move.
      std::vector<QPoint> points = before;
      for (QPoint& point : points) point += offset;
      if (TChartConnection* arrow = sheet_.Connections().Find(id)) arrow->SetPoints(std::move(points));
    }
  }

  struct Box {
    std::string id;
    QRect bounds;
    TChartObjectHit hit;
  };
  struct Arrow {
    std::string id;
    std::vector<QPoint> points;
  };
  TChartSheet& sheet_;
  Drag drag_;
  std::function<void()> clicked_;
  std::vector<Box> boxes_;
  std::vector<Arrow> arrows_;
};

class ArrowGesture : public Gesture {
 public:
  ArrowGesture(TChartSheet& sheet, QPoint press) : sheet_(sheet), drag_(sheet, press) {
    const auto [hit, hitArrow] = sheet.Connections().HitTest(press);
    for (const TChartConnection* arrow : sheet.Connections().EnumSelected()) {
      const ConnectionHit own = arrow->HitTest(press);
      // All selected arrows with an end or a bend point at this place move together. A press on a line bends only that
      // arrow.
      if (hit.kind == ConnectionHit::Segment ? arrow != hitArrow : own.kind <= ConnectionHit::Segment) continue;
      const auto idOf = [](const TChartObject* box) { return box ? box->GetUuid() : std::string(); };
      arrows_.push_back({arrow->GetUuid(), own, arrow->Points(), idOf(arrow->Source()), idOf(arrow->Dest())});
    }
  }

  void Move(const ChartPointer& pointer) override {
    if (!drag_.Follow(pointer)) return;
    // The box is looked up at the true place of the pointer, since snapping could move it off the
    // box: with a grid of 8 and a left edge at 10, a pointer at 12 snaps to 8.
    const QPoint to = Snapped(sheet_, pointer.at, pointer.free);
    TChartObject* const box = sheet_.Objects().ObjectAt(pointer.at);
    for (const Arrow& grip : arrows_) {
      TChartConnection* arrow = sheet_.Connections().Find(grip.id);
      if (!arrow) continue;
      if (grip.hit.kind == ConnectionHit::Source || grip.hit.kind == ConnectionHit::Dest) {
        Attach(*arrow, grip.hit.kind == ConnectionHit::Source, box);
        continue;
      }
      std::vector<QPoint> points = grip.points;
      const auto place = points.begin() + grip.hit.index;
      // A grip on a line adds one bend however often the pointer moves, because each Move inserts
      // into the points from the press: P, Q with index 1 becomes P, to, Q every time.
      if (grip.hit.kind == ConnectionHit::Segment)
        points.insert(place, to);
      else
        *place = to;
      arrow->SetPoints(std::move(points));
    }
  }
  void Finish() override {
    for (const Arrow& grip : arrows_)
      if (TChartConnection* arrow = sheet_.Connections().Find(grip.id); arrow && drag_.HasMoved())
        arrow->RemoveInvalidPoints();
  }
  void Cancel() override {
    // Puts back ends and points alike, so it needn't ask which of them the drag changed.
    for (const Arrow& grip : arrows_) {
      TChartConnection* arrow = sheet_.Connections().Find(grip.id);
      if (!arrow) continue;
      arrow->SetSourceObject(sheet_.Objects().Find(grip.source));
      arrow->SetDestObject(sheet_.Objects().Find(grip.dest));
      arrow->SetPoints(grip.points);
    }
  }

 private:
  // A place that can't be an end leaves the arrow where it is.
  void Attach(TChartConnection& arrow, bool source, TChartObject* box) const {
    // Keeps an arrow from joining a box to itself, and the test below keeps it from doubling
    // another arrow. Over empty ground the last box that was accepted stays attached.
    if (!box || box == arrow.Source() || box == arrow.Dest()) return;
    const TChartConnections& all = sheet_.Connections();
    if (source ? all.Between(box, arrow.Dest()) : all.Between(arrow.Source(), box)) return;
    source ? arrow.SetSourceObject(box) : arrow.SetDestObject(box);
  }

  struct Arrow {
    std::string id;
    ConnectionHit hit;
    std::vector<QPoint> points;
    std::string source, dest;
  };
  TChartSheet& sheet_;
  Drag drag_;
  std::vector<Arrow> arrows_;
};

}  // namespace

std::unique_ptr<Gesture> PlaceBox(TChartSheet& sheet, const ChartPointer& press,
                                  const std::function<void(TChartObject& box)>& look) {
  // Calls look before it returns and doesn't keep it, unlike the callbacks of the other gestures.
  return std::make_unique<PlaceGesture>(sheet, press, look);
}

std::unique_ptr<Gesture> ConnectBoxes(TChartSheet& sheet, const ChartPointer& press,
                                      std::function<void(TChartConnection& arrow)> look,
                                      std::function<void()> refused) {
  return std::make_unique<ConnectGesture>(sheet, press.at, std::move(look), std::move(refused));
}

std::unique_ptr<Gesture> SelectInFrame(TChartSheet& sheet, const ChartPointer& press) {
  return std::make_unique<FrameGesture>(sheet, press.at);
}

std::unique_ptr<Gesture> DragBoxes(TChartSheet& sheet, const ChartPointer& press, std::function<void()> clicked) {
  // Takes the boxes and arrows selected at this moment, so the selection must be settled first. An
  // empty clicked is allowed.
  return std::make_unique<BoxGesture>(sheet, press.at, std::move(clicked));
}

std::unique_ptr<Gesture> DragArrow(TChartSheet& sheet, const ChartPointer& press) {
  // Here too only selected arrows are taken; a press on one that isn't selected gives a gesture
  // without effect on it.
  return std::make_unique<ArrowGesture>(sheet, press.at);
}

}  // namespace vexlor
