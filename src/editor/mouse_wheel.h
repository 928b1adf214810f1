#pragma once

class QAbstractScrollArea;
class QWheelEvent;

namespace vexlor {

// Scrolls an editor, a list or any other scroll area by the wheel. Shift scrolls by pages, Ctrl by pages sideways,
// the held middle button sideways, Alt by single lines. `swap` exchanges the directions. `lines` are those for one
// notch: 0 for the system's number, -1 for whole pages. False when the mouse isn't over the control.
bool HandleMouseWheel(QAbstractScrollArea& control, const QWheelEvent& event, bool swap = false, int lines = 0);

}  // namespace vexlor
