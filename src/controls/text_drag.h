#pragma once

#include <QDrag>

namespace vexlor {

// Drags an item that is known by its text, a tab or a file of the project, out of its control. The text hangs at
// the mouse; besides Escape the right mouse button calls the drag off.
class TTextDragControlObject : public QDrag {
 public:
  // The type of the documents' tabs. Its data is the name of the file, empty when there is none.
  static constexpr char Tab[] = "application/x-vexlor-tab";

  // Each kind of item has a type of its own, so that none is taken for another one. The data tells which item it is:
  // while it is dragged, others may come, go and move.
  TTextDragControlObject(QWidget* control, const char* type, const QByteArray& data, const QColor& back,
                         const QFont& font, const QString& text);
};

}  // namespace vexlor
