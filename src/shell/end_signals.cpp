#include "shell/end_signals.h"

#include <fcntl.h>
#include <unistd.h>

#include <QSessionManager>
#include <csignal>

namespace vexlor {

namespace {

constexpr int kSignals[] = {SIGTERM, SIGHUP, SIGINT};

// A signal comes in the middle of anything, so its handler only leaves a note here.
int notes[2] = {-1, -1};

int OpenNotes() {
  return pipe2(notes, O_CLOEXEC | O_NONBLOCK) == 0 ? notes[0] : -1;
}

std::function<void()> keepAll;
QtMessageHandler usualHandler = nullptr;

// Without its display the toolkit ends the program at once, and this warning is all that it says before. That is how a
// day ends under a plain window manager.
void HearWarning(QtMsgType type, const QMessageLogContext& context, const QString& text) {
  usualHandler(type, context, text);
  if (text.contains(u"connection broke") && keepAll && QThread::currentThread() == qApp->thread())
    std::exchange(keepAll, {})();
}

}  // namespace

EndSignals::EndSignals(std::function<bool()> close, std::function<void()> keep)
    : notifier_(OpenNotes(), QSocketNotifier::Read) {
  keepAll = keep;
  usualHandler = qInstallMessageHandler(HearWarning);
  QObject::connect(&notifier_, &QSocketNotifier::activated, [close] {
    char note;
    while (read(notes[0], &note, 1) > 0) {
    }
    close();
  });
  QObject::connect(
      qApp, &QGuiApplication::commitDataRequest, &notifier_,
      [close, keep](QSessionManager& session) {
        keep();  // the session may end before anybody answers
        if (session.allowsInteraction() && !close()) session.cancel();
      },
      Qt::DirectConnection);
  // Programs that are started from here get the usual handling back.
  struct sigaction leaveNote = {};
  leaveNote.sa_handler = [](int) {
    const int before = errno;
    [[maybe_unused]] const auto written = write(notes[1], "", 1);
    errno = before;
  };
  leaveNote.sa_flags = SA_RESTART;
  for (int signal : kSignals) sigaction(signal, &leaveNote, nullptr);
}

EndSignals::~EndSignals() {
  for (int signal : kSignals) std::signal(signal, SIG_DFL);
  notifier_.setEnabled(false);
  qInstallMessageHandler(usualHandler);
  keepAll = {};
  for (int& note : notes) ::close(std::exchange(note, -1));
}

}  // namespace vexlor
