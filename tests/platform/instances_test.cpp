/*
 * Runs the instance functions against real processes and sockets: who holds a project, which paths
 * share a key, and how orders travel. Forked processes play the other holder and keep it until
 * they are killed. The listener tests send to their own process instead, so the main thread has to
 * process Qt events before anything is received. Keys belong to the process and would outlast a
 * test, which is why the fixture releases them after each one.
 */
#include "platform/instances.h"
#include "platform/instance_channel.h"
#include "platform/text.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

namespace vexlor {
namespace {

// Another process that runs the work, says so by a byte, and stays until it is told to end.
class OtherProcess {
 public:
  // Returns only after the work has finished in the child, so what it took is already held. A
  // child that exits early, as by _exit(1) in the work, closes the pipe without a byte, and the
  // read reports a failure.
  explicit OtherProcess(const std::function<void()>& work) {
    int ready[2], end[2];
    if (pipe(ready) || pipe(end)) return;
    process_ = fork();
    if (process_ == 0) {
      // With its own copy of the write end open, the child would never see the pipe end when the
      // parent goes away.
      close(end[1]);
      work();
      char byte = 1;
      if (write(ready[1], &byte, 1) == 1 && read(end[0], &byte, 1) >= 0) _exit(0);
      _exit(1);
    }
    close(end[0]);
    // Has to come before the read, which would otherwise wait for ever if the child died without
    // sending its byte.
    close(ready[1]);
    char byte;
    if (read(ready[0], &byte, 1) != 1) ADD_FAILURE();
    close(ready[0]);
    end_ = end[1];
  }
  ~OtherProcess() { Kill(); }
  void Kill() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    // Once this returns, the kernel has freed what the process held, so a test can check that at
    // once. The zero set below makes the destructor's second call do nothing.
    waitpid(process_, nullptr, 0);
    close(end_);
    process_ = 0;
  }
  int Process() const { return process_; }

 private:
  int process_ = 0, end_ = -1;
};

class InstancesTest : public testing::Test {
 protected:
  void TearDown() override { ReleaseInstanceKeys(); }
};

TEST_F(InstancesTest, AProjectHasOneHolderUntilItsProcessEnds) {
  QTemporaryDir folder;
  std::string project = FromUnicode(folder.filePath(u"仕事.qzp"_s));
  OtherProcess other([&] { ChangeInstanceKey(project); });
  EXPECT_FALSE(ChangeInstanceKey(project));
  EXPECT_EQ(OwnInstance().key, "");
  std::vector<Instance> others = OtherInstances(InstanceKind::Editor);
  ASSERT_EQ(others.size(), 1u);
  EXPECT_EQ(others[0].project, project);
  EXPECT_TRUE(others[0].starting);
  other.Kill();
  EXPECT_TRUE(OtherInstances(InstanceKind::Editor).empty());
  EXPECT_TRUE(ChangeInstanceKey(project));
  EXPECT_TRUE(ChangeInstanceKey(""));
}

TEST_F(InstancesTest, AStartedToolDoesNotKeepTheProject) {
  ASSERT_TRUE(ChangeInstanceKey("/tmp/held.qzp"));
  QProcess tool;
  tool.start(u"sleep"_s, {u"20"_s});
  ASSERT_TRUE(tool.waitForStarted());
  ReleaseInstanceKeys();
  // The tool still runs here. A lock it had inherited would outlive the release, and the other
  // process would exit with 1.
  OtherProcess other([] {
    if (!ChangeInstanceKey("/tmp/held.qzp")) _exit(1);
  });
  tool.kill();
  tool.waitForFinished();
}

TEST_F(InstancesTest, LinksAndSpellingsOfAPathShareItsKey) {
  QTemporaryDir folder;
  QString name = folder.filePath(u"a.qzp"_s);
  // Taken before the file exists, so creating it must not change the key.
  std::string unsaved = MakeInstanceKey(FromUnicode(name));
  (void)QFile(name).open(QIODevice::WriteOnly);
  QFile::link(folder.path(), folder.filePath(u"link"_s));
  EXPECT_EQ(MakeInstanceKey(FromUnicode(name)), unsaved);
  EXPECT_EQ(MakeInstanceKey(FromUnicode(folder.filePath(u"link/../link/a.qzp"_s))), unsaved);
  EXPECT_NE(MakeInstanceKey(FromUnicode(folder.filePath(u"A.qzp"_s))), unsaved);
}

TEST_F(InstancesTest, OrdersAreAnsweredPostedAndLimitedInTime) {
  std::vector<std::pair<quint32, QByteArray>> received;
  ChangeOwnInstance([](Instance& own) { own.kind = InstanceKind::Editor; });
  InstanceListener listener([&](quint32 order, const QByteArray& data, int) {
    received.emplace_back(order, data);
    return data + " answered";
  });
  Instance self = OwnInstance();
  QByteArray large(5000000, 'x');
  QByteArray answer;
  // The call blocks until it is answered, so it needs its own thread while the main one processes
  // events. Posting after it has returned fixes the order that received[1] relies on.
  auto caller = std::thread([&] {
    answer = CallInstance(self, cdMoveDocument, large).value_or("none");
    PostToInstance(self, OrderRebuildMacros, "2");
  });
  while (received.size() < 2) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 100);
  caller.join();
  EXPECT_EQ(answer, large + " answered");
  EXPECT_EQ(received[1].second, "2");

  // Nobody serves the socket now: the call ends in time, and the order is not carried out afterwards.
  received.clear();
  // Nothing processes events during these 50 ms. Were the late call still carried out, received[0]
  // below would be cdMoveDocument.
  EXPECT_FALSE(CallInstance(self, cdMoveDocument, "late", 50));
  PostToInstance(self, OrderLoadEnvironment);
  while (received.empty()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 100);
  EXPECT_EQ(received[0].first, OrderLoadEnvironment);
  while (PostToInstance(self, OrderLoadEnvironment)) {
  }  // no more room, but no endless wait either

  Instance gone = self;
  gone.startTime++;  // another program that got the number of an ended one
  EXPECT_FALSE(PostToInstance(gone, OrderLoadEnvironment));
}

TEST_F(InstancesTest, GarbageClosesItsConnectionOnly) {
  int received = 0;
  ChangeOwnInstance([](Instance&) {});
  InstanceListener listener([&](quint32, const QByteArray&, int) {
    received++;
    return QByteArray();
  });
  sockaddr_un address{};
  address.sun_family = AF_UNIX;
  strcpy(address.sun_path, (InstanceFolder() + "/" + std::to_string(getpid()) + ".socket").c_str());
  // Returns the open connection, which the caller closes. MSG_DONTWAIT sends only what fits, for
  // this same thread would have to read the rest.
  auto send = [&](const QByteArray& bytes) {
    int connection = socket(AF_UNIX, SOCK_STREAM, 0);
    EXPECT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    ::send(connection, bytes.constData(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    return connection;
  };
  QByteArray noise(1000000, '\0');
  QRandomGenerator random(1);
  random.fillRange(reinterpret_cast<quint32*>(noise.data()), noise.size() / 4);
  QByteArray half("1MXV\0\0\0\0", 8);
  std::vector<int> connections = {send(noise), send("x"), send(half)};
  close(connections[1]);
  PostToInstance(OwnInstance(), OrderLoadEnvironment);
  while (received == 0) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 100);
  // Objects given to deleteLater are not destroyed by processEvents called outside an event loop,
  // so this is done by hand before the blocking recv asks whether the noisy connection is closed.
  // Zero means closed and -1 a reset; both will do.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  char byte;
  EXPECT_LE(recv(connections[0], &byte, 1, 0), 0);
  close(connections[0]);
  close(connections[2]);
  EXPECT_EQ(received, 1);
}

}  // namespace
}  // namespace vexlor
