#pragma once

#include <QDrag>

namespace vexlor {

// Drags an item that is known by its text, a tab or a file of the project, out of its control. The text hangs at
// the mouse; besides Escape the right mouse button calls the drag off.
class TTextDragControlObject : public QDrag {
 public:
  // The type of the documents' tabs.
  static constexpr char Tab[] = "application/x-vexlor-tab";

  // The data of that type is the index of the item in its control. Each kind of item has a type of its own, so that
  // none is taken for another one.
  TTextDragControlObject(QWidget* control, const char* type, int index, const QColor& back, const QFont& font,
                         const QString& text);
};

}  // namespace vexlor
