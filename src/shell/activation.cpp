#include <QDBusConnection>

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/file_notifier.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/program.h"
#include "shell/run_program.h"

namespace vexlor {

void Program::Activated() {
  // A dialog that closes leaves the program without the keyboard for a moment, too.
  constexpr int kElsewhere = 500;
  if (std::exchange(active_, true)) return;
  MarkOwnInstanceActive();
  // Closing a question makes the program active again. If that asked about changed files at once, a file that goes on
  // changing would never let the user go.
  const bool wasElsewhere = !inactive_.isValid() || inactive_.elapsed() > kElsewhere;
  if (wasElsewhere)
    for (int i = 0; i < tabs.Count(); ++i) tabs.Document(i)->AskAgain();
  if (TFileNotifier* notifier = dataModule.FileNotifier()) {
    if (wasElsewhere) notifier->Wake();
    notifier->Resume();
  } else if (wasElsewhere && host.phase >= ProgramPhase::Running) {
    files.saver.CheckFiles();
  }
  NotifySwitcher(scSetActive);
}

void Program::Deactivated() {
  if (!std::exchange(active_, false)) return;
  inactive_.start();
  if (host.phase < ProgramPhase::Ending) window.TellOthersPlace();
  if (TFileNotifier* notifier = dataModule.FileNotifier()) notifier->Suspend();
}

void Program::WatchForSleep() {
  QDBusConnection::systemBus().connect(u"org.freedesktop.login1"_s, u"/org/freedesktop/login1"_s,
                                       u"org.freedesktop.login1.Manager"_s, u"PrepareForSleep"_s, this,
                                       SLOT(PrepareForSleep(bool)));
}

// Files on other machines may have changed while this one slept, and no notifier tells of those. The timer of the
// clock has slept too.
void Program::PrepareForSleep(bool going) {
  if (going) return;
  window.Clock().Start();
  if (active_) Guard([this] { files.saver.CheckFiles(); });
}

}  // namespace vexlor
