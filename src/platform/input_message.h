#pragma once

#include <QEvent>
#include <QPoint>
#include <cstdint>
#include <optional>

class QWidget;

namespace vexlor {

// The keys and buttons held during an event, added up as scripts and plug-ins know them.
enum ShiftState : uint8_t {
  ssShift = 1,
  ssAlt = 2,
  ssCtrl = 4,
  ssLeft = 8,
  ssRight = 16,
  ssMiddle = 32,
  ssDouble = 64
};
uint8_t ToShiftState(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons = Qt::NoButton);

// What plug-ins and scripts may see of an event, in the form that they know: the numbers of `kind` are fixed.
enum MessageKind : uint32_t {
  WM_SETFOCUS = 0x0007,
  WM_KILLFOCUS = 0x0008,
  WM_CLOSE = 0x0010,
  WM_KEYDOWN = 0x0100,
  WM_KEYUP = 0x0101,
  WM_SYSKEYDOWN = 0x0104,
  WM_SYSKEYUP = 0x0105,
  WM_MOUSEMOVE = 0x0200,
  WM_LBUTTONDOWN = 0x0201,
  WM_LBUTTONUP = 0x0202,
  WM_LBUTTONDBLCLK = 0x0203,
  WM_RBUTTONDOWN = 0x0204,
  WM_RBUTTONUP = 0x0205,
  WM_RBUTTONDBLCLK = 0x0206,
  WM_MBUTTONDOWN = 0x0207,
  WM_MBUTTONUP = 0x0208,
  WM_MBUTTONDBLCLK = 0x0209,
  WM_MOUSEWHEEL = 0x020A,
  WM_XBUTTONDOWN = 0x020B,
  WM_XBUTTONUP = 0x020C,
  WM_MOUSEHWHEEL = 0x020E,
  WM_APPCOMMAND = 0x0319
};
struct InputMessage {
  QWidget* window = nullptr;
  uint32_t kind = 0;
  uintptr_t wParam = 0;
  intptr_t lParam = 0;
  uint32_t time = 0;    // milliseconds
  QPoint point;         // of the mouse, on the screen
  intptr_t result = 0;  // free for those who handle it
};
std::optional<InputMessage> MessageFromEvent(QWidget* window, const QEvent& event);

}  // namespace vexlor
