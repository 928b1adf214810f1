#pragma once

#include <QByteArray>
#include <QPointer>
#include <memory>
#include <string>
#include <vector>

#include "workbench/workbench.h"

namespace vexlor {

class PickingPanel;
class TDiagramForm;
class TMDIChildWrapper;
class TodoWindow;

// The project's diagram: the commands that lead to it, and its window while there is one.
class Diagram {
 public:
  Diagram(Workbench& workbench, PickingPanel& picking, TodoWindow& todo);
  ~Diagram();

  // Null while no diagram is open.
  TDiagramForm* Form() const { return form_.get(); }
  // In front, for which it is made if need be.
  TDiagramForm& Show();
  void Close();

  // What other instances ask, whose users wait. IDs stand in lines of their own.
  QByteArray KnownChartIds(const QByteArray& ids);
  QByteArray TakeObjects(const QByteArray& stream);

 private:
  TDiagramForm& Made();
  void InsertChartObject();
  // Marks the caret of the document, and makes a box that leads there.
  void MarkCaret(TMDIChildWrapper& document, const std::string& caption, bool aboveLine);

  Workbench& workbench_;
  PickingPanel& picking_;
  TodoWindow& todo_;
  std::unique_ptr<TDiagramForm> form_;
  std::vector<QPointer<QWidget>> closed_;  // windows that go as soon as nothing runs in them
};

}  // namespace vexlor
