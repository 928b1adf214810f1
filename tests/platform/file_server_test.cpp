/*
 * Checks that a file on a mounted folder whose server has stopped is reported as not answering,
 * whichever links lead to it, while files beside it still answer. The same names are asked about
 * before the mount, during the standstill and after the server goes on.
 */
#include "platform/file_server.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <QProcess>
#include <filesystem>
#include <fstream>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

// A folder is mounted after files near it were asked about, and its server stops answering.
TEST(FileServer, IsFoundOnAnyWay) {
  namespace fs = std::filesystem;
  QTemporaryDir temporary;
  const fs::path folder = fs::canonical(temporary.path().toStdString());
  for (const char* name : {"disk/inner", "mounts/server", "mounts/here"}) fs::create_directories(folder / name);
  std::ofstream(folder / "disk/a.txt") << "there";
  std::ofstream(folder / "mounts/here/a.txt") << "here";
  // "file.txt" leads through "far" and "link" into "mounts/server", so the path has to be followed
  // link by link. "circle" leads to itself; that needs no server, so it counts as answering.
  const std::map<const char*, const char*> links = {{"link", "mounts/server"},
                                                    {"far", "mounts/../link/"},
                                                    {"above", "mounts"},
                                                    {"file.txt", "far/inner/../a.txt"},
                                                    {"circle", "circle/circle"}};
  for (const auto& [link, target] : links) fs::create_symlink(target, folder / link);
  const auto answers = [&](const char* name) { return FileAnswers(FromUtf8((folder / name).string())); };
  const std::vector<const char*> served = {
      "mounts/server", "mounts/server/a.txt", "mounts/server/inner/b.txt", "link/a.txt", "far/a.txt",
      "above/server",  "above/server/",       "above/server/a.txt",        "file.txt",   "link/."};
  const std::vector<const char*> here = {"mounts/here/a.txt", "above/a.txt", "disk/a.txt", "circle", "circle/a"};
  for (const char* name : here) EXPECT_TRUE(answers(name)) << name;
  for (const char* name : served) EXPECT_TRUE(answers(name)) << name;

  QProcess server;
  const auto name = [&](const char* file) { return QString::fromStdString(folder / file); };
  // No folder may stay that holds up who looks into it.
  server.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
  // With -f the program stays in the foreground, so the process id held here is the server's own
  // and can be stopped.
  server.start(u"bindfs"_s, {u"-f"_s, name("disk"), name("mounts/server")});
  server.waitForStarted();
  while (server.state() == QProcess::Running && !fs::exists(folder / "mounts/server/a.txt")) server.waitForFinished(20);
  if (server.state() != QProcess::Running) GTEST_SKIP() << "no file system can be mounted here";
  usleep(300'000);  // so long the mounted folders are remembered
  // The folder stays mounted, but nobody replies to requests for it; a plain look into it would
  // hang.
  kill(static_cast<pid_t>(server.processId()), SIGSTOP);
  for (const char* name : served) {
    // Asked again before each served name, so that one silent folder can't spoil the answers for
    // its neighbours.
    for (const char* near : here) EXPECT_TRUE(answers(near)) << near;
    EXPECT_FALSE(answers(name)) << name;
    EXPECT_THROW(OpenAnswering(FromUtf8((folder / "link/a.txt").string()), O_RDONLY), EFOpenError) << name;
  }
  kill(static_cast<pid_t>(server.processId()), SIGCONT);
  // Allows up to 500 times 10 ms, about 5 seconds, for the server to be noticed again.
  for (int i = 0; i < 500 && !answers(served[0]); ++i) usleep(10'000);
  for (const char* name : served) EXPECT_TRUE(answers(name)) << name;
  server.terminate();  // which takes the folder off again
  server.waitForFinished();
}

}  // namespace vexlor
