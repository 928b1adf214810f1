#pragma once

#include <functional>
#include <string_view>

class QWidget;
class QObject;

namespace vexlor {

// The window that messages belong to and are centred on; set by the main window.
void SetMainWindow(QWidget* window);
QWidget* MainWindow();

// The window of ours that the user is in, null when he is in another program.
QWidget* UsersWindow();
// Gives a window the keyboard. It counts as the one that the user is in before the window manager has answered.
void ReturnTo(QWidget& window);

enum MessageBoxFlags : unsigned {
  MB_OK = 0,
  MB_OKCANCEL = 1,
  MB_ABORTRETRYIGNORE = 2,
  MB_YESNOCANCEL = 3,
  MB_YESNO = 4,
  MB_RETRYCANCEL = 5,
  MB_ICONERROR = 0x10,
  MB_ICONQUESTION = 0x20,
  MB_ICONWARNING = 0x30,
  MB_ICONINFORMATION = 0x40,
  MB_DEFBUTTON2 = 0x100,
  MB_DEFBUTTON3 = 0x200,
  MB_SETFOREGROUND = 0x10000,
  MB_TOPMOST = 0x40000
};

// What a message gives back.
enum MessageResult {
  mrNone = 0,
  mrOk = 1,
  mrCancel = 2,
  mrAbort = 3,
  mrRetry = 4,
  mrIgnore = 5,
  mrYes = 6,
  mrNo = 7,
  mrAll = 8,
  mrNoToAll = 9,
  mrYesToAll = 10,
  IDOK = mrOk,
  IDCANCEL = mrCancel,
  IDABORT = mrAbort,
  IDRETRY = mrRetry,
  IDIGNORE = mrIgnore,
  IDYES = mrYes,
  IDNO = mrNo
};

enum MessageDialogType { mtWarning, mtError, mtInformation, mtConfirmation, mtCustom };
enum MessageDialogButtons : unsigned {
  mbYes = 1,
  mbNo = 2,
  mbOK = 4,
  mbCancel = 8,
  mbAbort = 0x10,
  mbRetry = 0x20,
  mbIgnore = 0x40,
  mbAll = 0x80,
  mbNoToAll = 0x100,
  mbYesToAll = 0x200
};

// The shared ways to tell the user something and to ask. Main thread only. A note stands below the text.
int ShowMessageBox(std::string_view text, std::string_view caption, unsigned type, unsigned extra = 0,
                   std::string_view note = {});
int ShowMessageDialog(std::string_view text, MessageDialogType type, unsigned buttons);
// For a question that may come up while the user types: keys are no answer until it can have been read, and `first`
// has the keyboard then.
int ShowUnexpectedQuestion(std::string_view text, unsigned buttons, MessageResult first, std::string_view caption = {});
// All messages are as unexpected while one of these exists, such as those of a macro's timer.
class UnexpectedMessages {
 public:
  UnexpectedMessages();
  ~UnexpectedMessages();
  UnexpectedMessages(const UnexpectedMessages&) = delete;
};
void ShowExceptionMessage(std::string_view text);
// Nobody is there to answer while one of these exists: the clock saves, or the program runs commands and ends. Messages
// would wait for ever, so they go to standard error, and questions are answered by the button that does least.
class UnattendedMessages {
 public:
  UnattendedMessages();
  ~UnattendedMessages();
  UnattendedMessages(const UnattendedMessages&) = delete;
};
bool IsUnattended();

// Whether a dialog or a menu is open. Timers, scripts and other programs go on behind it, and what it works on must
// stay.
bool IsDialogOpen();
// Does what was chosen from a menu when that has closed, so that it finds the focus where it was. When a dialog has
// come up meanwhile, because keys were typed ahead, it is no longer meant.
void RunBehindMenu(std::function<void()> work);

// Shows the file in the file manager; a failure is told to the user.
bool ShowFileInExplorer(std::string_view path);

void PlayMenuCommandSound();
void PlayMenuPopupSound();

// True when the object's class or one it derives from has exactly this name ("TEditor"), for code that must not
// know the class itself.
bool InheritsFromClassName(const QObject* object, std::string_view className);

}  // namespace vexlor
