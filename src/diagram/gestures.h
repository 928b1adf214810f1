#pragma once

#include <QRect>
#include <functional>
#include <memory>

namespace vexlor {

class TChartConnection;
class TChartObject;
class TChartSheet;

// The pointer on the sheet.
struct ChartPointer {
  QPoint at;
  bool free = false;  // Ctrl: the grid doesn't count
};

// What the mouse does from a press to the release. It records at the press what it will change, and puts that back when
// the user cancels. Boxes may go meanwhile, so they are known by their IDs.
class Gesture {
 public:
  virtual ~Gesture() = default;
  virtual void Move(const ChartPointer& pointer) = 0;
  virtual void Finish() {}
  virtual void Cancel() = 0;
  // What is drawn above the sheet, and where.
  virtual void Paint(QPainter& painter) const {}
  virtual QRect Extent() const { return {}; }
};

// Puts a new box under the pointer. `look` gives it the looks that the user has chosen.
std::unique_ptr<Gesture> PlaceBox(TChartSheet& sheet, const ChartPointer& press,
                                  const std::function<void(TChartObject& box)>& look);

// Draws an arrow from one box to another. `refused` tells the user that there is one already.
std::unique_ptr<Gesture> ConnectBoxes(TChartSheet& sheet, const ChartPointer& press,
                                      std::function<void(TChartConnection& arrow)> look, std::function<void()> refused);

// Selects with a frame: what is inside changes its state.
std::unique_ptr<Gesture> SelectInFrame(TChartSheet& sheet, const ChartPointer& press);

// Moves the selection, or the handles that lie at the point. `clicked` is called when nothing has moved.
std::unique_ptr<Gesture> DragBoxes(TChartSheet& sheet, const ChartPointer& press, std::function<void()> clicked);

// Bends the selected arrow, or moves the ends and bend points that lie at the point.
std::unique_ptr<Gesture> DragArrow(TChartSheet& sheet, const ChartPointer& press);

}  // namespace vexlor
