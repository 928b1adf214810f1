/*
 * Recasts toolkit events as messages in the layout of Windows, with kind, wParam and lParam packed
 * the same way. Key events go through the key numbers, or become application commands for media
 * keys; mouse and wheel events pack their own position. The last pointer position seen is kept
 * between calls, so that keys, focus changes and closing can carry one too. Other events give no
 * message.
 */
#include "platform/input_message.h"

#include <QInputEvent>

#include "platform/input.h"

namespace vexlor {

namespace {

// The keys held, as mouse messages carry them.
unsigned HeldKeys(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons) {
  // Shift with the left button gives 4 | 1 = 5. Alt has no bit here.
  return (buttons & Qt::LeftButton ? 1 : 0) | (buttons & Qt::RightButton ? 2 : 0) |
         (modifiers & Qt::ShiftModifier ? 4 : 0) | (modifiers & Qt::ControlModifier ? 8 : 0) |
         (buttons & Qt::MiddleButton ? 0x10 : 0) | (buttons & Qt::BackButton ? 0x20 : 0) |
         (buttons & Qt::ForwardButton ? 0x40 : 0);
}

intptr_t Packed(int x, int y) {
  // x is in the low 16 bits and y in the high ones, each cut to 16 bits. Going through int32_t
  // keeps the sign of y in a wider result: (0, -1) gives -65536, and (-1, 2) gives 0x2FFFF.
  return static_cast<int32_t>(static_cast<uint32_t>(x & 0xFFFF) | static_cast<uint32_t>(y & 0xFFFF) << 16);
}

// The first of three kinds in a row: pressed, released, pressed twice.
uint32_t ButtonKind(Qt::MouseButton button) {
  switch (button) {
    case Qt::LeftButton:
      return WM_LBUTTONDOWN;
    case Qt::RightButton:
      return WM_RBUTTONDOWN;
    case Qt::MiddleButton:
      return WM_MBUTTONDOWN;
    // The side buttons share one kind; the high word of wParam tells them apart.
    default:
      return WM_XBUTTONDOWN;
  }
}

// The application command of a media key, 0 for any other key.
int ApplicationCommand(int key) {
  static constexpr std::pair<int, int> commands[] = {
      {Qt::Key_Back, 1},         {Qt::Key_Forward, 2},      {Qt::Key_Refresh, 3},
      {Qt::Key_Stop, 4},         {Qt::Key_Search, 5},       {Qt::Key_Favorites, 6},
      {Qt::Key_HomePage, 7},     {Qt::Key_VolumeMute, 8},   {Qt::Key_VolumeDown, 9},
      {Qt::Key_VolumeUp, 10},    {Qt::Key_MediaNext, 11},   {Qt::Key_MediaPrevious, 12},
      {Qt::Key_MediaStop, 13},   {Qt::Key_MediaPlay, 14},   {Qt::Key_MediaTogglePlayPause, 14},
      {Qt::Key_LaunchMail, 15},  {Qt::Key_LaunchMedia, 16}, {Qt::Key_Launch0, 17},
      {Qt::Key_Launch1, 18},     {Qt::Key_BassDown, 19},    {Qt::Key_BassBoost, 20},
      {Qt::Key_BassUp, 21},      {Qt::Key_TrebleDown, 22},  {Qt::Key_TrebleUp, 23},
      {Qt::Key_Help, 27},        {Qt::Key_Find, 28},        {Qt::Key_New, 29},
      {Qt::Key_Open, 30},        {Qt::Key_Close, 31},       {Qt::Key_Save, 32},
      {Qt::Key_Undo, 34},        {Qt::Key_Redo, 35},        {Qt::Key_Copy, 36},
      {Qt::Key_Cut, 37},         {Qt::Key_Paste, 38},       {Qt::Key_Reply, 39},
      {Qt::Key_MailForward, 40}, {Qt::Key_Send, 41},        {Qt::Key_Spell, 42},
  };
  for (auto [qt, command] : commands)
    if (qt == key) return command;
  return 0;
}

void FillKey(InputMessage& message, const QKeyEvent& event) {
  const bool released = event.type() == QEvent::KeyRelease;
  // Only the press becomes a command, with its number in the high word: Copy gives 36 << 16. The
  // release goes on below as an ordinary key, with number 0 unless the key has one.
  if (int command = ApplicationCommand(event.key()); command && !released) {
    message.kind = WM_APPCOMMAND;
    message.lParam = static_cast<intptr_t>(command) << 16;
    return;
  }
  // Ctrl with Alt counts as an ordinary key, not as a system one.
  const bool system = event.modifiers() & Qt::AltModifier && !(event.modifiers() & Qt::ControlModifier);
  // Each released kind is one above its pressed kind.
  message.kind = (system ? WM_SYSKEYDOWN : WM_KEYDOWN) + (released ? 1 : 0);
  message.wParam = ToVirtualKey(event);
  // Bit 0 is a repeat count of 1, bit 29 stands for Alt, bit 30 says that the key was down before,
  // and bit 31 that it is released. A plain release is 0xC0000001, which is negative as a signed
  // number. The scan code isn't filled in.
  message.lParam = static_cast<int32_t>(1 | (event.isAutoRepeat() || released ? 1u << 30 : 0) |
                                        (released ? 1u << 31 : 0) | (system ? 1u << 29 : 0));
}

}  // namespace

uint8_t ToShiftState(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons) {
  return (modifiers & Qt::ShiftModifier ? ssShift : 0) | (modifiers & Qt::AltModifier ? ssAlt : 0) |
         (modifiers & Qt::ControlModifier ? ssCtrl : 0) | (buttons & Qt::LeftButton ? ssLeft : 0) |
         (buttons & Qt::RightButton ? ssRight : 0) | (buttons & Qt::MiddleButton ? ssMiddle : 0);
}

std::optional<InputMessage> MessageFromEvent(QWidget* window, const QEvent& event) {
  // For events that don't tell: to ask the screen's server at each key would double its cost.
  static std::optional<QPoint> pointer;
  InputMessage message;
  message.window = window;
  // Focus and close events have no time stamp, so the message keeps its default time.
  if (event.isInputEvent()) message.time = static_cast<uint32_t>(static_cast<const QInputEvent&>(event).timestamp());

  switch (event.type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
      FillKey(message, static_cast<const QKeyEvent&>(event));
      break;
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick: {
      const auto& mouse = static_cast<const QMouseEvent&>(event);
      const QPoint place = mouse.position().toPoint();
      // The point is on the screen, while lParam holds the place within the window.
      pointer = message.point = mouse.globalPosition().toPoint();
      message.wParam = HeldKeys(mouse.modifiers(), mouse.buttons());
      message.lParam = Packed(place.x(), place.y());
      if (event.type() == QEvent::MouseMove)
        message.kind = WM_MOUSEMOVE;
      else
        message.kind = ButtonKind(mouse.button()) + (event.type() == QEvent::MouseButtonRelease    ? 1
                                                     : event.type() == QEvent::MouseButtonDblClick ? 2
                                                                                                   : 0);
      // The high word names the side button: Back pressed alone gives 0x20 | 0x10000 = 0x10020.
      // Moves have no button of their own and stay without it.
      if (mouse.button() == Qt::BackButton) message.wParam |= 1 << 16;
      if (mouse.button() == Qt::ForwardButton) message.wParam |= 2 << 16;
      return message;
    }
    case QEvent::Wheel: {
      const auto& wheel = static_cast<const QWheelEvent&>(event);
      // When the wheel turns both ways at once, only the vertical part is reported.
      const bool vertical = wheel.angleDelta().y() != 0;
      message.kind = vertical ? WM_MOUSEWHEEL : WM_MOUSEHWHEEL;
      pointer = message.point = wheel.globalPosition().toPoint();
      // The sideways sign is turned round, since Qt and Windows count opposite directions as
      // positive.
      const int delta = vertical ? wheel.angleDelta().y() : -wheel.angleDelta().x();
      // The turn is a signed 16-bit value in the high word: -120 becomes 0xFF88.
      message.wParam = HeldKeys(wheel.modifiers(), wheel.buttons()) | static_cast<uint32_t>(delta & 0xFFFF) << 16;
      // Unlike other mouse messages, the wheel's carry the screen position here.
      message.lParam = Packed(message.point.x(), message.point.y());
      return message;
    }
    case QEvent::FocusIn:
      message.kind = WM_SETFOCUS;
      break;
    case QEvent::FocusOut:
      message.kind = WM_KILLFOCUS;
      break;
    case QEvent::Close:
      message.kind = WM_CLOSE;
      break;
    default:
      return std::nullopt;
  }
  // Asked for only if no mouse or wheel event has come yet. Later messages reuse the last
  // position, which may lag behind the real pointer.
  if (!pointer) pointer = QCursor::pos();
  message.point = *pointer;
  return message;
}

}  // namespace vexlor
