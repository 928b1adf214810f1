#include "shell/end_signals.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QThread>
#include <csignal>

#include "platform/threads.h"

namespace vexlor {
namespace {

// Under Wayland a thread of the toolkit may be the first to say so, and ends the program right after.
TEST(EndSignals, KeepWhatIsOpenWhicheverThreadSaysThatTheDisplayIsGone) {
  int kept = 0, left = 0;
  const EndSignals end([] { return true; }, [&] { kept += OnMainThread(); }, [&](int&) { left += kept; });
  const std::unique_ptr<QThread> toolkit(QThread::create([] { qWarning("The Wayland connection broke."); }));
  toolkit->start();
  while (!toolkit->wait(1)) QCoreApplication::processEvents();
  EXPECT_EQ(kept, 1);
  EXPECT_EQ(left, 1);
}

TEST(EndSignals, LeaveTheOtherTextsAfterACrashWhenOneHangs) {
  const auto crash = [] {
    const EndSignals end([] { return true; }, [] {},
                         [](int& next) {
                           if (next++ == 0) pause();
                           [[maybe_unused]] const auto written = write(STDERR_FILENO, "left", 4);
                         });
    std::abort();
  };
  EXPECT_EXIT(crash(), testing::KilledBySignal(SIGABRT), "left");
}

}  // namespace
}  // namespace vexlor
