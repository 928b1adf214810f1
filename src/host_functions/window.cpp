// The main window, and what scripts do while it waits.

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QEventLoop>
#include <QPointer>
#include <QThread>
#include <QTimer>
#include <QWidget>

#include "documents/host.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/host_functions.h"
#include "host_functions/program.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/threads.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/tool_bar.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// Lets the window live on until the user does something, and keeps that for whoever handles events next.
class InputWaiter : public QObject {
 public:
  // Installed on the application object, the filter sees each event of the main thread before its
  // receiver does.
  InputWaiter() { qApp->installEventFilter(this); }
  ~InputWaiter() override {
    qApp->removeEventFilter(this);
    // The filter is already gone here, so what is posted can't be caught again. Events go back in
    // the order they came, each to its first receiver unless that has been destroyed, and
    // postEvent takes ownership, hence the release.
    for (auto& [receiver, event] : held_)
      if (receiver) QCoreApplication::postEvent(receiver, event.release());
  }

  // False when the time is over.
  bool Wait(int milliseconds) {
    // A negative time counts as 0. The timer is tied to loop_, so one that is still pending when
    // input ends the wait goes away with it.
    QTimer::singleShot(std::max(milliseconds, 0), &loop_, &QEventLoop::quit);
    // exec() adds one level, so this is the level of loop_ itself. Called at level 1 it gives 2; a
    // dialog opened during the wait runs at 3, and eventFilter lets its events through.
    level_ = QThread::currentThread()->loopLevel() + 1;
    loop_.exec();
    return !held_.empty();
  }

 protected:
  // Returning true keeps the event from its receiver. Only input is kept back; painting, timers
  // and the rest go on as usual, so the window stays alive during the wait.
  bool eventFilter(QObject* receiver, QEvent* event) override {
    // A dialog or menu that has opened meanwhile waits for its answer.
    if (QThread::currentThread()->loopLevel() > level_) return false;
    switch (event->type()) {
      case QEvent::ShortcutOverride:
        // Else the key would be taken for a command at once.
        event->accept();
        return true;
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonRelease:
      case QEvent::MouseButtonDblClick:
      case QEvent::MouseMove:
      case QEvent::Wheel:
        // Qt destroys the original after delivery, so a copy is kept. quit() takes effect only
        // when control is back in the loop, so more than one event may gather here.
        held_.emplace_back(receiver, event->clone());
        loop_.quit();
        return true;
      default:
        return false;
    }
  }

 private:
  QEventLoop loop_;
  int level_ = 0;
  // Owns the copies in order of arrival. The receivers are only watched, as they may be destroyed
  // before the events are posted again.
  std::vector<std::pair<QPointer<QObject>, std::unique_ptr<QEvent>>> held_;
};

// The waiter lives until the end of the return statement: the result is settled first, then the
// destructor posts the held events. A script that gets true finds the input waiting in the queue.
// The first parameter has no effect.
bool MessageWait(int32_t unused, int32_t milliseconds) {
  return InputWaiter().Wait(milliseconds);
}

void ProcessMessages() {
  QCoreApplication::processEvents();
}

// Sleeps until there is an event when none is pending, where ProcessMessages would return at once.
void HandleMessage() {
  QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// Blocks the thread without handling events, unlike MessageWait. msleep takes an unsigned number,
// so a negative one would become a very long sleep if it weren't raised to 0.
void Sleep(int32_t milliseconds) {
  QThread::msleep(std::max(milliseconds, 0));
}

// Null while there is no workbench. Callers either test for that or go through Needed.
QWidget* Window() {
  return RunningProgram().workbench ? RunningProgram().workbench->panels.Window().window() : nullptr;
}

void* WindowHandle() {
  return Window();
}

// The jobs add up as bits: with project and fileReplace both set, the result is 1 + 4 = 5. It is 0
// when nothing runs or there is no workbench.
int32_t IsExclusiveWorking() {
  if (!RunningProgram().workbench) return 0;
  const RunningJobs& running = RunningProgram().workbench->running;
  return running.project * 1 + running.fileSearch * 2 + running.fileReplace * 4;
}

// Scripts and plug-ins see these as the plain numbers 0, 1 and 2, so the order must stay.
enum WindowState : int32_t { wsNormal, wsMinimized, wsMaximized };

// Minimized is asked first, because a window minimized from its maximized state carries both flags
// and has to report 1.
int32_t GetWindowState() {
  const QWidget* const window = Window();
  if (!window) return wsNormal;
  return window->isMinimized() ? wsMinimized : window->isMaximized() ? wsMaximized : wsNormal;
}

// Numbers other than the three states change nothing.
void SetWindowState(int32_t state) {
  QWidget* const window = Window();
  if (!window) return;
  if (state == wsNormal) window->showNormal();
  if (state == wsMinimized) window->showMinimized();
  if (state == wsMaximized) window->showMaximized();
}

// Takes away only the minimized flag, so a window that was maximized before comes back maximized.
// SetWindowState(wsNormal) would lose that.
void Restore() {
  if (QWidget* const window = Window()) window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
}

void Minimize() {
  SetWindowState(wsMinimized);
}

// As soon as the script has ended.
void Terminate() {
  if (QWidget* const window = Window())
    QTimer::singleShot(0, window, [] {
      // End is looked up when the timer fires, not when the script asks. With the window as
      // context, the call is dropped if the window is destroyed first.
      if (RunningProgram().End) Guard(RunningProgram().End);
    });
}

void SetFocusToMainWindow(bool bringToFront) {
  if (RunningProgram().workbench) RunningProgram().workbench->panels.SetFocusToMainWindow(bringToFront);
}

void SetFocusToSideWindow() {
  if (RunningProgram().workbench) RunningProgram().workbench->panels.SetFocusToSideWindow();
}

void SetFocusToBottomWindow() {
  if (RunningProgram().workbench) RunningProgram().workbench->panels.SetFocusToBottomWindow();
}

// Returns a reference, so there is no quiet way out without a workbench as in the focus functions
// above.
ToolBar& Bar() {
  return Needed(RunningProgram().workbench).toolBar;
}

// Parts of the main window by their names, as long as the settings aren't applied anew.
void SetPartFont(std::initializer_list<const char*> parts, std::string_view name, int32_t charset, int32_t size) {
  // Sizes outside 4 to 72 are brought to the nearer end: 0 becomes 4 and 200 becomes 72.
  const QFont font = ToQFont({.Name = std::string(name), .Size = std::clamp(size, 4, 72), .Charset = charset});
  // The strings must match the object names of the widgets, at whatever depth they sit. A name
  // that isn't found is passed over.
  for (const char* part : parts)
    if (auto* widget = Needed(Window()).findChild<QWidget*>(QLatin1String(part))) widget->setFont(font);
}

void SetProjectFont(std::string_view name, int32_t charset, int32_t size) {
  SetPartFont({"ProjectTreeView", "HistoryTreeView"}, name, charset, size);
}

void SetTabFont(std::string_view name, int32_t charset, int32_t size) {
  SetPartFont({"TabStrip", "TabControl"}, name, charset, size);
}

void SetPickingFont(std::string_view name, int32_t charset, int32_t size) {
  SetPartFont(
      {"MessageListView", "MessageHistoryListView", "TodoListView", "MarkListView", "HeaderListView", "UuidListView"},
      name, charset, size);
}

// Widths are held between 0 and 256, so 300 gives 256 and -5 gives 0. A fixed width sets minimum
// and maximum alike, which keeps layouts from changing it.
void SetPickingButtonWidth(int32_t width) {
  constexpr int widest = 256;
  for (const char* button : {"PickingFilterBtn", "MSGBtn", "TODOBtn", "MARKBtn", "HEADERBtn"})
    if (auto* widget = Needed(Window()).findChild<QWidget*>(QLatin1String(button)))
      widget->setFixedWidth(std::clamp(width, 0, widest));
}

// For threads of a plug-in's own. The answer comes when the main thread has found the time.
void* CallOnMainThread(void* (*procedure)(void*), void* parameter) {
  // Stays null when there is no procedure. The lambda writes to this local by reference, so
  // Synchronize must not return before the lambda has run.
  void* answer = nullptr;
  if (procedure)
    Synchronize([&] {
      const PluginRun run;
      answer = procedure(parameter);
    });
  return answer;
}

// Both numbers are written in each case, as 0 without a workbench, so the caller never reads stale
// values.
void GetOptionsUpdateCount(int32_t& environment, int32_t& project) {
  const Workbench* const workbench = RunningProgram().workbench;
  environment = workbench ? workbench->settings.UpdateCount() : 0;
  project = workbench ? workbench->project.OptionsUpdateCount() : 0;
}

}  // namespace

// One list for three audiences: it is expanded with PLUGIN_FUNCTION below and with SCRIPT_FUNCTION
// and INTERFACE_FUNCTION in AddWindow. A function added here reaches all of them.
#define WINDOW_NAMES(ONE)                               \
  ONE(VexlorIsExclusiveWorking, IsExclusiveWorking)     \
  ONE(VexlorGetWindowState, GetWindowState)             \
  ONE(VexlorSetWindowState, SetWindowState)             \
  ONE(VexlorRestore, Restore)                           \
  ONE(VexlorMinimize, Minimize)                         \
  ONE(VexlorTerminate, Terminate)                       \
  ONE(VexlorSetFocusToMainWindow, SetFocusToMainWindow) \
  ONE(VexlorSetFocusToSideWindow, SetFocusToSideWindow) \
  ONE(VexlorSetFocusToBottomWindow, SetFocusToBottomWindow)

WINDOW_NAMES(PLUGIN_FUNCTION)
PLUGIN_FUNCTION(VexlorProcessMessages, ProcessMessages)
PLUGIN_FUNCTION(VexlorHandleMessage, HandleMessage)
PLUGIN_FUNCTION(VexlorGetApplicationHandle, WindowHandle)
PLUGIN_FUNCTION(VexlorGetMainWindowHandle, WindowHandle)
ANY_THREAD_FUNCTION(VexlorSynchronize, CallOnMainThread)
PLUGIN_FUNCTION(VexlorGetOptionsUpdateCount, GetOptionsUpdateCount)

HOST_FUNCTION(void, ToolBarClear, ()) {
  Bar().ToolBarClear();
}

namespace {

// Adds without looking, so asking twice passes the command on twice. Scripts can check with
// ToolBarMenuTagExists first.
void AddToolButton(std::string_view command) {
  Bar().ToolBarAddMenuTag(std::string(command), true);
}

// Plug-ins can't ask. They add their buttons after each change of the settings, which may have left them there.
void AddToolButtonOnce(std::string_view command) {
  if (!Bar().ToolBarMenuTagExists(command)) AddToolButton(command);
}

}  // namespace

// Plug-ins get the careful variant under the same name that scripts use for the plain one.
PLUGIN_FUNCTION(ToolBarAddMenuTag, AddToolButtonOnce)

HOST_FUNCTION(void, ToolBarAddSeparator, ()) {
  Bar().ToolBarAddSeparator();
}

void AddWindow() {
  SCRIPT_FUNCTION(ToolBarAddMenuTag, AddToolButton)
  INTERFACE_FUNCTION(ToolBarAddMenuTag, AddToolButtonOnce)
  WINDOW_NAMES(SCRIPT_FUNCTION)
  WINDOW_NAMES(INTERFACE_FUNCTION)
  INTERFACE_FUNCTION(VexlorProcessMessages, ProcessMessages)
  INTERFACE_FUNCTION(VexlorHandleMessage, HandleMessage)
  INTERFACE_FUNCTION(VexlorGetOptionsUpdateCount, GetOptionsUpdateCount)
  SCRIPT_FUNCTION(VexlorGetOptionsUpdateCount, GetOptionsUpdateCount)
  Script<MessageWait>("MessageWait");
  Script<ProcessMessages>("ProcessMessages");
  Script<HandleMessage>("HandleMessage");
  Script<Sleep>("Sleep");
  Script<SetProjectFont>("SetProjectFont");
  Script<SetTabFont>("SetTabFont");
  Script<SetPickingFont>("SetPickingFont");
  Script<SetPickingButtonWidth>("SetPickingButtonWidth");
  // The second parameter has no effect. The answer is 0, as SleepEx on Windows gives when the time
  // has run out.
  Script("SleepEx", [](int32_t milliseconds, bool alertable) {
    Sleep(milliseconds);
    return 0;
  });
  Script("ToolBarMenuTagExists", [](std::string_view command) { return Bar().ToolBarMenuTagExists(command); });
  // Hands back the former setting, so that a script can restore it afterwards.
  Script("IgnoreRecursiveWarning",
         [](Layer& layer, bool ignore) { return std::exchange(layer.ignoreRecursion, ignore); });
}

}  // namespace vexlor
