#include "shell/end_signals.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <semaphore.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QSessionManager>
#include <atomic>
#include <csignal>
#include <cstring>
#include <span>
#include <thread>

#include "platform/threads.h"

namespace vexlor {

namespace {

constexpr int kSignals[] = {SIGTERM, SIGHUP, SIGINT};

// A signal comes in the middle of anything, so its handler only leaves a note here.
int notes[2] = {-1, -1};
constexpr int kSecondsToHear = 5;

int OpenNotes() {
  return pipe2(notes, O_CLOEXEC | O_NONBLOCK) == 0 ? notes[0] : -1;
}

constexpr int kSecondsToLeave = 15;  // it may hang
std::function<void()> keepAll;
QtMessageHandler usualHandler = nullptr;

void KeepAllOnce() {
  if (keepAll) std::exchange(keepAll, {})();
}

// Without its display the toolkit ends the program at once, and this warning is all that it says before. That is how a
// day ends under a plain window manager. Under Wayland a thread of the toolkit says it.
void HearWarning(QtMsgType type, const QMessageLogContext& context, const QString& text) {
  usualHandler(type, context, text);
  if (!text.contains(u"connection broke") && !text.contains(u"connection experienced a fatal error")) return;
  if (OnMainThread()) return KeepAllOnce();
  const auto kept = std::make_shared<event_object>();
  PostToMainThread([kept] {
    KeepAllOnce();
    kept->Set();
  });
  if (!kept->Wait(kSecondsToLeave * 1000)) std::abort();  // in an endless macro: at least the texts are left
}

// Some libraries end the program, too, when what they talk to is gone.
template <typename Result>
void HearBreak(const char* name, const char* setter) {
  using Handler = Result (*)(void* connection);
  static Handler usual = nullptr;
  void* const library = dlopen(name, RTLD_LAZY | RTLD_NOLOAD);
  const auto set = library ? reinterpret_cast<Handler (*)(Handler)>(dlsym(library, setter)) : nullptr;
  if (set && !usual)
    usual = set([](void* connection) {
      KeepAllOnce();
      return usual(connection);
    });
}

// So does GTK, where the desktop's theme is made with it, and without a Wayland compositor a message is all that it
// says before.
void HearMessagesOfGtk() {
  struct Field {
    const char *name, *text;
    ssize_t length;
  };
  using Writer = int (*)(int level, const Field* fields, size_t count, void*);
  using Setter = void (*)(Writer, void*, void (*)(void*));
  static Writer usual = nullptr;
  void* const library = dlopen("libgdk-3.so.0", RTLD_LAZY | RTLD_NOLOAD);  // it brings the functions with it
  if (!library || usual) return;                                           // it takes no second one
  usual = reinterpret_cast<Writer>(dlsym(library, "g_log_writer_default"));
  reinterpret_cast<Setter>(dlsym(library, "g_log_set_writer_func"))(
      [](int level, const Field* fields, size_t count, void* data) {
        // "Error reading events from display: Broken pipe", or flushing it
        for (const Field& field : std::span(fields, count))
          if (std::string_view(field.name) == "MESSAGE" && field.text && field.length < 0 &&
              std::string_view(field.text).starts_with("Error ") && std::strstr(field.text, " display") &&
              OnMainThread())
            KeepAllOnce();
        return usual(level, fields, count, data);
      },
      nullptr, nullptr);
}

// SIGALRM tells that nobody has heard another signal, as when the display no longer answers.
constexpr int kCrashes[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGALRM};
struct sigaction usualCrash[NSIG];
std::function<void(int&)> leaveTexts;
int* nextText = nullptr;                 // seen by the copies of the process, too
pid_t editor = 0;                        // not one that a plug-in has forked off
alignas(16) char crashStack[64 * 1024];  // the usual one may be full
std::atomic<bool> crashed = false;
sem_t crash, textsLeft;

// After a crash nothing in this process can be relied on any more, so a copy of it tries to leave the texts. What goes
// wrong there costs the text at which it did. Files that are there are never written. This thread makes the copy, since
// the one that crashed often holds the memory that it uses locked.
void LeaveAfterCrash() {
  while (sem_wait(&crash) != 0) {
  }
  const time_t end = time(nullptr) + kSecondsToLeave;
  for (bool done = false; !done && time(nullptr) < end;) {
    const int before = *nextText;
    const pid_t copy = _Fork();
    if (copy == 0) {
      for (int each : kCrashes) std::signal(each, SIG_DFL);
      sigset_t none;
      sigemptyset(&none);
      pthread_sigmask(SIG_SETMASK, &none, nullptr);  // the alarm was blocked in this thread
      prctl(PR_SET_DUMPABLE, 0);
      alarm((end - time(nullptr)) / 2 + 1);  // the other half is for the texts behind one at which it hangs
      leaveTexts(*nextText);
      _exit(0);
    }
    int status = 0;
    while (copy > 0 && waitpid(copy, &status, 0) < 0 && errno == EINTR) {
    }
    done = copy < 0 || status == 0 || *nextText == before;
  }
  sem_post(&textsLeft);
}

void HearCrash(int signal, siginfo_t* info, void*) {
  while (crashed.exchange(true)) pause();  // another thread's crash is being handled
  if (getpid() == editor) {
    timespec end;
    clock_gettime(CLOCK_REALTIME, &end);
    end.tv_sec += kSecondsToLeave;
    sem_post(&crash);
    while (sem_timedwait(&textsLeft, &end) != 0 && errno == EINTR) {
    }
  }
  // The signal comes once more, and its usual handler ends the program.
  sigaction(signal, &usualCrash[signal], nullptr);
  if (info->si_code <= 0 || signal == SIGALRM) raise(signal);
}

void HearCrashes() {
  void* const shared = mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (shared == MAP_FAILED) return;
  nextText = static_cast<int*>(shared);
  editor = getpid();
  sem_init(&crash, 0, 0);
  sem_init(&textsLeft, 0, 0);
  struct sigaction hear = {};
  hear.sa_sigaction = HearCrash;
  hear.sa_flags = SA_SIGINFO | SA_ONSTACK;
  for (int signal : kCrashes) sigaddset(&hear.sa_mask, signal);
  std::thread([mask = hear.sa_mask] {
    pthread_sigmask(SIG_BLOCK, &mask, nullptr);
    LeaveAfterCrash();
  }).detach();
  const stack_t stack = {.ss_sp = crashStack, .ss_flags = 0, .ss_size = sizeof crashStack};
  sigaltstack(&stack, nullptr);
  for (int signal : kCrashes) sigaction(signal, &hear, &usualCrash[signal]);
}

}  // namespace

EndSignals::EndSignals(std::function<bool()> close, std::function<void()> keep, std::function<void(int& next)> leave)
    : notifier_(OpenNotes(), QSocketNotifier::Read) {
  leaveTexts = leave;
  keepAll = [keep, leave] {
    int next = 0;
    keep();
    leave(next);
  };
  usualHandler = qInstallMessageHandler(HearWarning);
  HearBreak<void>("libICE.so.6", "IceSetIOErrorHandler");  // the session manager
  HearBreak<int>("libX11.so.6", "XSetIOErrorHandler");     // the display, where the desktop's theme is GTK's
  HearMessagesOfGtk();
  HearCrashes();
  // The session may end before anybody answers.
  QObject::connect(&notifier_, &QSocketNotifier::activated, [close, all = keepAll] {
    char note;
    while (read(notes[0], &note, 1) > 0) {
    }
    alarm(0);
    all();
    close();
  });
  QObject::connect(
      qApp, &QGuiApplication::commitDataRequest, &notifier_,
      [close, all = keepAll](QSessionManager& session) {
        all();
        if (session.allowsInteraction() && !close()) session.cancel();
      },
      Qt::DirectConnection);
  // Programs that are started from here get the usual handling back.
  struct sigaction leaveNote = {};
  leaveNote.sa_handler = [](int) {
    const int before = errno;
    alarm(kSecondsToHear);  // first, since another thread may hear the note at once
    [[maybe_unused]] const auto written = write(notes[1], "", 1);
    errno = before;
  };
  leaveNote.sa_flags = SA_RESTART;
  for (int signal : kSignals) sigaction(signal, &leaveNote, nullptr);
  // When a connection breaks by which the display came, often nobody reads the messages any more, either.
  leaveNote.sa_handler = [](int) {};
  sigaction(SIGPIPE, &leaveNote, nullptr);
}

EndSignals::~EndSignals() {
  alarm(0);
  for (int signal : kSignals) std::signal(signal, SIG_DFL);
  if (nextText)
    for (int signal : kCrashes) sigaction(signal, &usualCrash[signal], nullptr);
  notifier_.setEnabled(false);
  qInstallMessageHandler(usualHandler);
  keepAll = {};
  for (int& note : notes) ::close(std::exchange(note, -1));
}

}  // namespace vexlor
