/*
 * Drives a FileWatcher on real files in a temporary folder and counts how often it calls OnChange.
 * The fixture makes a.txt and hooks up the counter. Each step hands a piece of work to Reports,
 * which does it and then runs the Qt event loop until a report arrives or the time is up. One
 * watcher serves a whole test, so what an earlier step left behind shows in the next count.
 */
#include "foundation/file_watcher.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/safe_file.h"

namespace vexlor {
namespace {

namespace fs = std::filesystem;

class FileWatcherTest : public testing::Test {
 protected:
  FileWatcherTest() {
    Put("a.txt");
    watcher_.OnChange = [this] { ++reports_; };
  }
  std::string Path(const std::string& name) const { return dir_.path().toStdString() + "/" + name; }
  void Put(const std::string& name) { std::ofstream(Path(name)) << "text"; }
  // The number of reports that the work leads to.
  int Reports(const std::function<void()>& work, int wait = 600) {
    reports_ = 0;
    work();
    QElapsedTimer time;
    // Ends after the pass that brought the first report, so two reports in one pass give 2. A
    // result of 0 costs the full wait.
    for (time.start(); !reports_ && time.elapsed() < wait;) QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    return reports_;
  }

  QTemporaryDir dir_;
  FileWatcher watcher_;
  int reports_ = 0;
};

TEST_F(FileWatcherTest, ReportsHoweverAProgramSaves) {
  ASSERT_TRUE(watcher_.Add(Path("a.txt")));
  // Opened before the cases that replace a.txt, since afterwards this stream would write to a file
  // that no longer has that name.
  std::ofstream stillOpen(Path("a.txt"), std::ios::app);
  const std::pair<const char*, std::function<void()>> saves[] = {
      {"written in place", [&] { Put("a.txt"); }},
      {"a line appended, never closed", [&] { stillOpen << "line" << std::endl; }},
      {"replaced", [&] { WriteFileSafely(Path("a.txt"), "new"); }},
      {"deleted and made again", [&] { fs::remove(Path("a.txt")), Put("a.txt"); }},
      {"moved away and another one linked here",
       [&] { fs::rename(Path("a.txt"), Path("b.txt")), fs::create_hard_link(Path("b.txt"), Path("a.txt")); }},
  };
  for (const auto& [how, save] : saves) EXPECT_EQ(Reports(save), 1) << how;
  EXPECT_EQ(Reports([&] { Put("other.txt"); }), 0);
}

TEST_F(FileWatcherTest, FollowsLinksAndFoldersThatComeBack) {
  fs::create_directory(Path("far"));
  Put("far/b.txt");
  fs::create_symlink("far/b.txt", Path("link"));
  ASSERT_TRUE(watcher_.Add(Path("link")));
  EXPECT_EQ(Reports([&] { Put("far/b.txt"); }), 1);

  auto again = [&] {
    fs::create_directory(Path("far"));
    Put("far/b.txt");
  };
  // Both steps run before the event loop does, so the loss and the return together must give one
  // report.
  EXPECT_EQ(Reports([&] { fs::remove_all(Path("far")), again(); }, 2500), 1);
  EXPECT_EQ(Reports([&] { fs::rename(Path("far"), Path("further")), again(); }, 2500), 1);
  EXPECT_EQ(Reports([&] { Put("far/b.txt"); }), 1);
}

TEST_F(FileWatcherTest, WatchesUntilRemovedAsOftenAsAdded) {
  EXPECT_FALSE(watcher_.Add(Path("none/a.txt")));
  // Two additions must still give one report per change, and the first Remove must not end the
  // watching.
  ASSERT_TRUE(watcher_.Add(Path("a.txt")) && watcher_.Add(Path("a.txt")));
  watcher_.Remove(Path("a.txt"));
  EXPECT_EQ(Reports([&] { Put("a.txt"); }), 1);
  watcher_.Remove(Path("a.txt"));
  EXPECT_EQ(Reports([&] { Put("a.txt"); }), 0);
}

}  // namespace
}  // namespace vexlor
