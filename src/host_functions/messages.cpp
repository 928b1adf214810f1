// The message list, jumps to the places that messages name, the status line, input events, sounds and logs.

#include <QApplication>
#include <QKeyEvent>
#include <bitset>

#include "documents/document_window.h"
#include "documents/log_writer.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "foundation/file_helpers.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "picking/message_window.h"
#include "platform/input.h"
#include "platform/process.h"
#include "projects/projects.h"
#include "workbench/commands.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

using Text = std::string_view;

MessageWindow& Window() {
  return Needed(RunningProgram().messages);
}

// The live messages, and those in the view that the user sees: null when it shows none.
TMessageList* LiveList() {
  return &Window().Live.List();
}
TMessageList* ListInUse() {
  return Window().List();
}

// The index counts the whole list, filtered or not. A null list or an index outside 0 to
// TotalCount() - 1 gives an empty string, so a caller tells a bad index from an empty message only
// by asking for the count.
std::string TextOf(const TMessageList* list, int32_t index) {
  return list && index >= 0 && index < list->TotalCount() ? std::string(list->TextOf(index)) : std::string();
}
// Here the index is a position among the messages that the filter lets through, so the bound is
// Count(). With a filter on, the same number may name another message than in TextOf.
std::string ShownText(const TMessageList* list, int32_t index) {
  return list && index >= 0 && index < list->Count() ? std::string(list->GetText(index)) : std::string();
}

// The parameter is the function that finds the list, not the list itself. It is called anew each
// time, so a switch of the view takes effect at the next call, and a null list counts as empty.
template <auto list>
int32_t GetCount() {
  return list() ? list()->TotalCount() : 0;
}
template <auto list>
std::string GetText(int32_t index) {
  return TextOf(list(), index);
}
template <auto list>
int32_t GetShownCount() {
  return list() ? list()->Count() : 0;
}
template <auto list>
std::string GetShownText(int32_t index) {
  return ShownText(list(), index);
}
// With no list the answer is -1, which can't be taken for the first message, 0.
template <auto list>
int32_t GetSelected() {
  return list() ? list()->GetSelectedIndex() : -1;
}
template <auto list>
void SetSelected(int32_t index) {
  if (list()) list()->SetSelectedIndex(index);
}

// ONE is a macro that receives an outside name and the function behind it. With Message and
// LiveList, for example, the first row becomes ONE(GetMessageCount, GetCount<LiveList>).
#define LIST_NAMES(ONE, which, list)                  \
  ONE(Get##which##Count, GetCount<list>)              \
  ONE(Get##which##Text, GetText<list>)                \
  ONE(GetFiltered##which##Count, GetShownCount<list>) \
  ONE(GetFiltered##which##Text, GetShownText<list>)   \
  ONE(GetSelected##which##Index, GetSelected<list>)   \
  ONE(SetSelected##which##Index, SetSelected<list>)
// Plug-ins, scripts and interfaces all expand this one list, so a name added here reaches the
// three of them with the same function behind it.
#define MESSAGE_NAMES(ONE)           \
  LIST_NAMES(ONE, Message, LiveList) \
  LIST_NAMES(ONE, CurrentMessage, ListInUse)

// Whoever is typing goes on.
void ShowList() {
  // A QPointer turns null when its widget is destroyed, so the focus goes back only to a widget
  // that outlived the call to Show.
  const QPointer<QWidget> typing = QApplication::focusWidget();
  Window().Show();
  if (typing) typing->setFocus();
}

}  // namespace

MESSAGE_NAMES(PLUGIN_FUNCTION)

HOST_FUNCTION(std::string, GetMessageHint, ()) {
  return Window().Live.BufferName;
}

HOST_FUNCTION(void, SetMessageHint, (Text name)) {
  Window().Live.BufferName = name;
}

// This asks the window for the name that belongs to its present view, where GetMessageHint reads
// the live messages whatever is in view.
HOST_FUNCTION(std::string, GetCurrentMessageHint, ()) {
  return Window().BufferName();
}

HOST_FUNCTION(bool, GetCurrentMessageMode, ()) {
  return Window().IsHistoryMode();
}

// Shows the page when it is hidden, and the new message unless the user has selected another one.
HOST_FUNCTION(void, OutputMessage, (Text text)) {
  if (!Window().View().isVisible()) ShowList();
  Window().Live.AppendMessage(std::string(text));
  // The view is looked up after the append, so RowCount() below already covers the new message. A
  // negative selected row means that nothing is selected; otherwise the list stays where the user
  // is reading.
  VirtualList* const view = LiveList()->GetListView();
  if (view && view->SelectedRow() < 0) view->SetTopRow(view->RowCount());
}

// Unlike OutputMessage, this neither shows a hidden page nor scrolls to the new message.
HOST_FUNCTION(void, AppendMessage, (Text text)) {
  Window().Live.AppendMessage(std::string(text));
}

HOST_FUNCTION(void, AppendBoldTagMessage, (Text text, int32_t start, int32_t length, Text file, int32_t line)) {
  const int size = static_cast<int>(text.size());
  // The start is brought into range first, because the room left for the length depends on it.
  // Callers count from 0 and the list from 1: in a text of 10 characters, start 7 and length 5 go
  // on as 8 and 3.
  start = std::clamp(start, 0, size);
  Window().Live.AppendBoldTagMessage(std::string(text), start + 1, std::clamp(length, 0, size - start),
                                     std::string(file), line);
}

HOST_FUNCTION(void, AppendBoldMessage, (Text text, int32_t start, int32_t length)) {
  HostAppendBoldTagMessage(text, start, length, "", 0);
}

// A length of 0 leaves no character bold.
HOST_FUNCTION(void, AppendTagMessage, (Text text, Text file, int32_t line)) {
  HostAppendBoldTagMessage(text, 0, 0, file, line);
}

// The page is brought up even when there is nothing to clear, and the live messages go even while
// the view shows older ones.
HOST_FUNCTION(void, ClearMessage, ()) {
  ShowList();
  Window().Live.ClearMessages();
}

HOST_FUNCTION(void, HistoryMessage, ()) {
  Window().HistoryMessage();
}

HOST_FUNCTION(bool, TagJumpAtError, (int32_t startRow, Text words)) {
  return Needed(RunningProgram().projects).execution.TagJumpAtError(startRow, std::string(words), false);
}

HOST_FUNCTION(bool, ManualTagJump, (Text file, int32_t line)) {
  return Window().Jumps.ManualTagJump(std::string(file), line) != nullptr;
}

HOST_FUNCTION(bool, TagJump, (Text message)) {
  return Window().Jumps.TagJump(std::string(message)) != nullptr;
}

HOST_FUNCTION(void, SetStatusText, (Text text)) {
  Needed(RunningProgram().workbench).status.ShowStatus(std::string(text));
}

namespace {

// The command takes no wanted state, so it runs only when the mode differs. Without the
// comparison, asking twice for the same mode would run it twice.
void SetMode(bool history) {
  if (history != Window().IsHistoryMode()) Needed(RunningProgram().workbench).commands.Run("MessageHistoryMode1");
}

// Plug-ins name the mode by its number.
void SetModeByNumber(int32_t mode) {
  // Just 1 means history; 0 and other numbers mean the live messages.
  SetMode(mode == 1);
}

// What the event that the script handles carries; the program goes on with a changed key.
DocumentEvents& Events() {
  // The getters and setters below work on this one shared object, so a handler that sets a code
  // and reads it again gets its own value.
  return Needed(RunningProgram().documents).events;
}

void AddInputEvents() {
  Script("KeyPressGetCode", [] { return Events().keyPressCode; });
  Script("KeyPressSetCode", [](char code) { Events().keyPressCode = code; });
  Script("KeyUpDownGetCode", [] { return int32_t{Events().keyCode}; });
  // The field holds 16 bits and higher ones are dropped: 0x10041 is stored as 0x41.
  Script("KeyUpDownSetCode", [](int32_t code) { Events().keyCode = static_cast<uint16_t>(code); });
  Script("MouseUpDownGetButton", [] { return Events().mouseButton; });
  Script("MouseEventGetPos", [](int32_t& x, int32_t& y) {
    x = Events().mousePosition.x();
    y = Events().mousePosition.y();
  });
}

// The numbers that scripts know pointers by.
Qt::CursorShape PointerShape(int32_t number) {
  // Only the low 16 bits count, as a signed number, so a script that passes 65525 gets the same
  // pointer as one that passes -11.
  switch (static_cast<int16_t>(number)) {
    case -1:
      return Qt::BlankCursor;
    case -3:
      return Qt::CrossCursor;
    case -4:
      return Qt::IBeamCursor;
    case -5:
    case -22:
      return Qt::SizeAllCursor;
    case -6:
      return Qt::SizeBDiagCursor;
    case -7:
      return Qt::SizeVerCursor;
    case -8:
      return Qt::SizeFDiagCursor;
    case -9:
      return Qt::SizeHorCursor;
    case -10:
      return Qt::UpArrowCursor;
    case -11:
    case -17:
      return Qt::WaitCursor;
    case -12:
    case -16:
      return Qt::DragMoveCursor;
    case -13:
    case -18:
      return Qt::ForbiddenCursor;
    case -14:
      return Qt::SplitHCursor;
    case -15:
      return Qt::SplitVCursor;
    case -19:
      return Qt::BusyCursor;
    case -20:
      return Qt::WhatsThisCursor;
    case -21:
      return Qt::PointingHandCursor;
    // The arrow serves 0 and every number without a case above.
    default:
      return Qt::ArrowCursor;
  }
}

// The keys that are down, as far as the program's windows have heard.
class HeldKeys : public QObject {
 public:
  // The application is the parent and so deletes this object at its end. A filter on the
  // application sees events before the objects they are meant for, whichever window has the focus.
  HeldKeys() : QObject(qApp) { qApp->installEventFilter(this); }
  // The range check comes first because indexing a bitset beyond its size is undefined.
  bool Has(int32_t key) const { return key >= 0 && key < 256 && down_[key]; }

 protected:
  bool eventFilter(QObject*, QEvent* event) override {
    const QEvent::Type type = event->type();
    // Qt sends ShortcutOverride ahead of a key press, and a key that then triggers a shortcut may
    // bring no KeyPress at all. Counting both keeps such keys in the set.
    if (type == QEvent::KeyPress || type == QEvent::ShortcutOverride || type == QEvent::KeyRelease) {
      const auto& key = static_cast<const QKeyEvent&>(*event);
      // A held key can repeat as pairs of release and press, which would make it look released for
      // a moment, so repeats are passed over. The mask keeps the index within the 256 bits.
      if (!key.isAutoRepeat()) down_[ToVirtualKey(key) & 0xFF] = type != QEvent::KeyRelease;
    }
    // Another program hears their end.
    if (type == QEvent::ApplicationDeactivate) down_.reset();
    // False lets each event travel on to its receiver; this class only listens.
    return false;
  }

 private:
  std::bitset<256> down_;
};

// Shift, Ctrl, Alt and the three mouse buttons are read from Qt at the time of the call, and the
// other keys from what HeldKeys has gathered. The result for a key that is down is negative, with
// the top bit of its low byte set, so scripts can test either; whether a lock key is switched on
// isn't told.
int32_t KeyState(const HeldKeys& held, int32_t key) {
  const Qt::KeyboardModifiers keys = QGuiApplication::queryKeyboardModifiers();
  const Qt::MouseButtons buttons = QGuiApplication::mouseButtons();
  const bool down = key == 0x10   ? keys & Qt::ShiftModifier
                    : key == 0x11 ? keys & Qt::ControlModifier
                    : key == 0x12 ? keys & Qt::AltModifier
                    : key == 1    ? buttons & Qt::LeftButton
                    : key == 2    ? buttons & Qt::RightButton
                    : key == 4    ? buttons & Qt::MiddleButton
                                  : held.Has(key);
  return down ? -128 : 0;
}

void AddPointersAndKeys() {
  // The listener is made once, on the first call, and needs a living QApplication. The QPointer
  // turns null when the application deletes it, and GetKeyState then answers 0.
  static const QPointer<HeldKeys> held = new HeldKeys;
  Script("GetKeyState", [](int32_t key) { return held ? KeyState(*held, key) : 0; });
  Script("MouseEditorSetCursor", [](int32_t pointer) {
    if (CurrentEditor()) CurrentEditor()->viewport()->setCursor(PointerShape(pointer));
  });
  // The usual one is that of each window.
  Script("MouseScreenSetCursor", [](int32_t pointer) {
    while (QGuiApplication::overrideCursor()) QGuiApplication::restoreOverrideCursor();
    // Qt stacks override cursors, so the loop above empties the stack before a new one goes on.
    // Pointer 0 adds none and leaves each window its own.
    if (static_cast<int16_t>(pointer) != 0) QGuiApplication::setOverrideCursor(PointerShape(pointer));
  });
}

// False when nothing here can play it.
bool PlaySoundFile(Text file) {
  const std::string name = FullFileName(file);
  if (!FileExists(name)) return false;
  // The players are tried in this order and the first one installed decides the answer: if it
  // fails to start, the next isn't tried. True tells that a player was started, not that the sound
  // was heard.
  for (const char* player : {"pw-play", "paplay", "aplay"})
    if (!QStandardPaths::findExecutable(QLatin1String(player)).isEmpty()) return StartProgram({player, name}) != 0;
  return false;
}

using Log = TAsyncLogWriterThread;

// The unique_ptr frees the log if setting the name throws. After release() the caller owns it,
// until CloseLog.
Log* OpenLog(Text file) {
  auto log = std::make_unique<Log>();
  log->SetFileName(FullFileName(file));
  return log.release();
}

// The handle is removed while the pointer is still valid, so that no number leads to a deleted
// log.
void CloseLog(Log* log) {
  Handles().Remove(log);
  delete log;
}

void PutLine(Log& log, Text text) {
  log.PutLine(std::string(text));
}

void PutTimeLine(Log& log, Text text) {
  log.PutTimeLine(std::string(text));
}

void SetLineEnd(Log& log, Text lineEnd) {
  log.SetLineEnd(std::string(lineEnd));
}

#define LOG_NAMES(ONE)                  \
  ONE(AsyncLogOpen, OpenLog)            \
  ONE(AsyncLogClose, CloseLog)          \
  ONE(AsyncLogPutLine, PutLine)         \
  ONE(AsyncLogPutTimeLine, PutTimeLine) \
  ONE(AsyncLogSetReturnCode, SetLineEnd)

}  // namespace

LOG_NAMES(ANY_THREAD_FUNCTION)
PLUGIN_FUNCTION(SetCurrentMessageMode, SetModeByNumber)

void AddMessages() {
  // The lists are expanded once for scripts and once for interfaces. SetCurrentMessageMode stands
  // apart because scripts pass a bool, and interfaces a number as plug-ins do.
  MESSAGE_NAMES(SCRIPT_FUNCTION)
  MESSAGE_NAMES(INTERFACE_FUNCTION)
  LOG_NAMES(SCRIPT_FUNCTION)
  LOG_NAMES(INTERFACE_FUNCTION)
  INTERFACE_FUNCTION(SetCurrentMessageMode, SetModeByNumber)
  SCRIPT_FUNCTION(SetCurrentMessageMode, SetMode)
  AddInputEvents();
  AddPointersAndKeys();
  // The kind of beep asked for is ignored, and the answer is 1 each time.
  Script("MessageBeep", [](int32_t) {
    QApplication::beep();
    return 1;
  });
  Script("PlaySoundFile", [](Text file, int32_t) { return PlaySoundFile(file); });
  // The desktop has one sound for all of them.
  Script("PlaySoundAlias", [](Text, int32_t) {
    QApplication::beep();
    return 1;
  });
  // The exception leaves the host function at once, carrying the script's text as its message.
  Script("error", [](Text message) { throw Exception(std::string(message)); });
}

}  // namespace vexlor
