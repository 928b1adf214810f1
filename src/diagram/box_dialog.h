#pragma once

#include <QWidget>
#include <functional>
#include <string>
#include <vector>

namespace vexlor {

class BoxActions;
class TChartObject;
struct Workbench;

// Lets the user change one or more boxes; false when he cancels. Of several boxes only that changes which he touches.
bool EditBoxes(const std::vector<TChartObject*>& boxes, Workbench& workbench, BoxActions& actions, QWidget* owner);

using Boxes = std::vector<TChartObject*>;

// A page of that dialog, made for the boxes that it edits.
class BoxPage : public QWidget {
 public:
  // False when the user has to correct something, which he has been told.
  virtual bool Check() { return true; }
  virtual void Store(TChartObject& box) = 0;
};
BoxPage* MakePicturePage(const Boxes& boxes);
// The IDs are those in the dialog: one that the user has typed is stored later.
BoxPage* MakeActionPage(const Boxes& boxes, Workbench& workbench, BoxActions& actions,
                        std::function<std::vector<std::string>()> ids);

}  // namespace vexlor
