/*
 * Checks that writing a file leaves either its whole old text or its whole new one, and keeps its
 * mode, owner, attributes and links. Each test starts with a.txt holding "old" in a folder of its
 * own, and many also compare the names in that folder, since leftovers count as failures. Lost
 * rights, size limits and system call filters can't be taken back, so they are applied in forked
 * children. Some tests use SafeFile's Write, Finish and Commit directly in order to stop between
 * the steps.
 */
#include "platform/safe_file.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "platform/errors.h"
#include "platform/paths.h"

namespace vexlor {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

std::string Read(const fs::path& file) {
  QFile in(QFile::decodeName(file.c_str()));
  return in.open(QIODevice::ReadOnly) ? in.readAll().toStdString() : "";
}

class SafeFileTest : public testing::Test {
 protected:
  SafeFileTest() {
    // The folder is given away as well as the file, for the ordinary user has to create temporary
    // files in it.
    Own("");
    Put("a.txt", "old");
  }
  // One test takes the write right from the folder, and without it the temporary folder could not
  // be emptied.
  ~SafeFileTest() override { chmod(Path("").c_str(), 0777); }

  std::string Path(const std::string& name) const { return dir_.path().toStdString() + "/" + name; }
  void Put(const std::string& name, const std::string& text) {
    std::ofstream(Path(name), std::ios::binary) << text;
    Own(name);
  }
  // Where the tests run as the administrator, the files belong to the ordinary user of AsOrdinaryUser.
  void Own(const std::string& name) { owned_ = chown(Path(name).c_str(), 65534, 65534) == 0; }
  std::vector<std::string> Files() const {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(Path(""))) names.push_back(entry.path().filename());
    std::sort(names.begin(), names.end());
    return names;
  }

  // Rights and limits are tried in a process of its own, which is no administrator.
  bool AsOrdinaryUser(const std::function<bool()>& work) {
    pid_t child = fork();
    if (child == 0) {
      // The group has to go first, for after setuid the process may no longer change it.
      if (geteuid() == 0 && (setgid(65534) != 0 || setuid(65534) != 0)) _exit(2);
      // Keeps texts that are set aside in the user's state folder within the test's folder, where
      // a test can look for leftovers.
      setenv("XDG_STATE_HOME", Path("state").c_str(), 1);
      bool done = false;
      _exit(Guard([&] { done = work(); }) && done ? 0 : 1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return status == 0;
  }

  // Only EFCreateError counts as a refusal; other exceptions pass through and fail the test.
  static bool Refuses(const std::string& path) {
    try {
      WriteFileSafely(path, "new");
    } catch (const EFCreateError&) {
      return true;
    }
    return false;
  }

  static void LimitFileSize(rlim_t size) {
    // Writing beyond the limit would otherwise kill the process. With the signal ignored the write
    // fails with an error, much as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit{size, size};
    setrlimit(RLIMIT_FSIZE, &limit);
  }

  // As on a share that a file manager has opened.
  static void RefuseToSetOwners() {
    // Loads the number of the system call and compares it: fchown goes on to the step that answers
    // ENOSYS, and other calls jump over that step and are allowed.
    sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_fchown, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | ENOSYS),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog filter{std::size(steps), steps};
    // Without this an ordinary process may not install a filter.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter);
  }

  QTemporaryDir dir_;
  // Whether the last Own succeeded, which in practice tells that the tests run as the
  // administrator.
  bool owned_ = false;
};

TEST_F(SafeFileTest, KeepsModeAttributesAndLinks) {
  fs::create_directory(Path("far"));
  Put("far/b.txt", "old");
  chmod(Path("far/b.txt").c_str(), 0640);
  setxattr(Path("far/b.txt").c_str(), "user.note", "x", 1, 0);
  fs::create_symlink("far/b.txt", Path("link"));
  fs::create_symlink("link", Path("link to link"));
  fs::create_symlink("far/none yet", Path("link to nothing"));

  // The path leads over two links to far/b.txt. Renaming a new file onto the given path would
  // replace the link itself.
  WriteFileSafely(Path("link to link"), "new");
  WriteFileSafely(Path("link to nothing"), "made");

  EXPECT_TRUE(fs::is_symlink(Path("link")) && fs::is_symlink(Path("link to link")));
  EXPECT_EQ(Read(Path("far/b.txt")), "new");
  EXPECT_EQ(Read(Path("far/none yet")), "made");
  struct stat written;
  stat(Path("far/b.txt").c_str(), &written);
  EXPECT_EQ(written.st_mode & 07777, 0640u);
  EXPECT_EQ(written.st_uid, owned_ ? 65534 : getuid());
  char note = 0;
  EXPECT_EQ(getxattr(Path("far/b.txt").c_str(), "user.note", &note, 1), 1);
  EXPECT_EQ(note, 'x');
}

TEST_F(SafeFileTest, AllNamesOfAFileGetTheNewText) {
  fs::create_hard_link(Path("a.txt"), Path("b.txt"));
  // Renaming a new file onto b.txt would part the two names and leave the old text under a.txt.
  WriteFileSafely(Path("b.txt"), "new");
  EXPECT_EQ(Read(Path("a.txt")), "new");
  EXPECT_THAT(Files(), ElementsAre("a.txt", "b.txt"));
}

TEST_F(SafeFileTest, FollowsNoLinkThatAnotherUserHasPutIntoASharedFolder) {
  if (!owned_) GTEST_SKIP() << "needs the administrator";
  fs::create_directory(Path("shared"));
  // A folder like /tmp: everybody may add entries, but the sticky bit keeps users from removing
  // each other's.
  chmod(Path("shared").c_str(), 01777);
  fs::create_symlink(Path("a.txt"), Path("shared/link"));
  ASSERT_EQ(lchown(Path("shared/link").c_str(), 12345, 12345), 0);
  EXPECT_TRUE(Refuses(Path("shared/link")));
  EXPECT_EQ(Read(Path("a.txt")), "old");
  ASSERT_EQ(lchown(Path("shared/link").c_str(), 0, 0), 0);
  EXPECT_FALSE(Refuses(Path("shared/link")));
}

TEST_F(SafeFileTest, GivesTheCopyOfAColleaguesFileToTheirGroup) {
  if (!owned_) GTEST_SKIP() << "needs the administrator";
  // The ordinary user is not the owner, 0, but belongs to the group, 65534, whose rights the copy
  // must keep.
  ASSERT_EQ(chown(Path("a.txt").c_str(), 0, 65534), 0);
  chmod(Path("a.txt").c_str(), 0660);
  EXPECT_TRUE(AsOrdinaryUser([&] {
    SafeFile copy(Path("b.txt"));
    copy.CopyFrom(Path("a.txt"));
    copy.Commit();
    return true;
  }));
  EXPECT_EQ(fs::status(Path("b.txt")).permissions(), fs::perms(0660));
}

TEST_F(SafeFileTest, ReplacesAFileAlsoWhereOwnersCannotBeSet) {
  struct stat before, after;
  stat(Path("a.txt").c_str(), &before);
  EXPECT_TRUE(AsOrdinaryUser([&] {
    RefuseToSetOwners();
    WriteFileSafely(Path("a.txt"), "new");
    return true;
  }));
  stat(Path("a.txt").c_str(), &after);
  EXPECT_EQ(Read(Path("a.txt")), "new");
  // Another inode number shows that the file was replaced and not written in place.
  EXPECT_NE(after.st_ino, before.st_ino) << "such shares don't let a file be changed in place";
}

TEST_F(SafeFileTest, RemovesWhatAKilledWriterHasLeft) {
  const pid_t child = fork();
  if (child == 0) {
    SafeFile file(Path("a.txt"));
    file.Write("half");
    _exit(0);  // as after a kill
  }
  waitpid(child, nullptr, 0);
  // a.txt and the child's temporary file, which stays because _exit runs no destructor.
  ASSERT_EQ(Files().size(), 2u);
  // The names carry the writer's process number: this process stands for a living writer, and the
  // child, already waited for, for a dead one.
  const std::string living = ".a.txt.p" + std::to_string(getpid()) + ".tmp", dead = ".p" + std::to_string(child);
  Put(living, "of a living one");
  // Files with other names hold both texts aside for as long as they may be half written.
  Put("b.txt", "new text");
  Put(".b.txt" + dead + ".old", "old text");
  Put(".b.txt" + dead + ".new", "new text");
  Put("c.txt", "new ");
  Put(".c.txt" + dead + ".old", "old text");
  Put("d.txt", "");
  Put(".d.txt" + dead + ".old", "old text");
  // Whoever made the folder may have put a pipe there.
  ASSERT_EQ(mkfifo(Path(".d.txt" + dead + ".new").c_str(), 0600), 0);
  // A number says nothing about a program on another machine, but what it writes is locked.
  Put("e.txt", "old text");
  Put(".e.txt" + dead + ".old", "old text");
  const int writing = open(Path(".e.txt" + dead + ".old").c_str(), O_RDWR);
  // e.txt equals its .old text, so it is the lock that must keep this copy. flock counts by opened
  // file and so also holds against another open in this process.
  ASSERT_EQ(flock(writing, LOCK_EX), 0);
  // This one write tidies the whole folder, including what was left for other files.
  WriteFileSafely(Path("e.txt"), "old text");
  close(writing);
  EXPECT_THAT(Files(), ElementsAre(living, ".c.txt" + dead + ".old", ".d.txt" + dead + ".new", ".d.txt" + dead + ".old",
                                   ".e.txt" + dead + ".old", "a.txt", "b.txt", "c.txt", "d.txt", "e.txt"));
  fs::create_hard_link(Path("c.txt"), Path("f.txt"));
  EXPECT_THAT(TextsOfKilledWriter(Path("c.txt")), ElementsAre(Path(".c.txt" + dead + ".old")));
  // Another program has the writer's number since.
  Put("h.txt", "new ");
  chmod(Path("h.txt").c_str(), 0660);
  // Process 1 is always running, so by its number alone this writer would seem to be alive.
  Put(".h.txt.p1.new", "new text");
  EXPECT_THAT(TextsOfKilledWriter(Path("h.txt")), ElementsAre(Path(".h.txt.p1.new")));
  // A colleague's program may have been killed while it wrote the user's own file.
  ASSERT_EQ(chown(Path("d.txt").c_str(), geteuid(), -1), 0);
  chmod(Path("d.txt").c_str(), 0660);
  EXPECT_THAT(TextsOfKilledWriter(Path("d.txt")), ElementsAre(Path(".d.txt" + dead + ".old")));
  // Where the folder takes no new file, they are in the user's own.
  std::string apart = Path("g.txt");
  std::ranges::replace(apart, '/', '%');
  // The whole path becomes one name with % for each slash: /tmp/x/g.txt left by process 1234 gives
  // .%tmp%x%g.txt.p1234.new.
  apart = UserStatePath() + "." + apart + dead + ".new";
  Put("g.txt", "new ");
  std::ofstream(apart) << "new text";
  EXPECT_THAT(TextsOfKilledWriter(Path("g.txt")), ElementsAre(apart));
  fs::remove(apart);
}

TEST_F(SafeFileTest, LeavesTheOldTextWhenItIsNotCommitted) {
  {
    SafeFile file(Path("a.txt"));
    file.Write("new");
    // Even a finished text takes the old one's place only by Commit; without it the destructor
    // removes the temporary file.
    file.Finish();
  }
  EXPECT_EQ(Read(Path("a.txt")), "old");
  EXPECT_THAT(Files(), ElementsAre("a.txt"));
}

TEST_F(SafeFileTest, RefusesWhatIsNoWritableFile) {
  mkfifo(Path("pipe").c_str(), 0666);
  chmod(Path("a.txt").c_str(), 0444);
  // The administrator could write to the file in spite of its mode, so this needs the child.
  EXPECT_TRUE(AsOrdinaryUser([&] { return Refuses(Path("a.txt")); }));
  EXPECT_TRUE(Refuses(Path("vanished/a.txt")));
  EXPECT_TRUE(Refuses(Path("pipe")));
  EXPECT_TRUE(Refuses(Path("")));
  EXPECT_THROW(SafeFile(Path("b.txt")).CopyFrom(Path("pipe")), EWriteError);
  EXPECT_EQ(Read(Path("a.txt")), "old");
}

TEST_F(SafeFileTest, NeverWritesThroughALinkThatWaitsForIt) {
  // The name the writer would choose for its temporary file. Opening it plainly would follow the
  // link and overwrite victim.
  std::string expected = Path(".a.txt.p" + std::to_string(getpid()) + ".tmp");
  Put("victim", "precious");
  fs::create_symlink("victim", expected);
  WriteFileSafely(Path("a.txt"), "new");
  EXPECT_EQ(Read(Path("a.txt")), "new");
  EXPECT_EQ(Read(Path("victim")), "precious");
}

TEST_F(SafeFileTest, TakesNamesOfFullLength) {
  // 255 bytes is the usual limit for a name on Linux, so a temporary name that adds to it would
  // not fit.
  std::string name(255, 'n');
  Put(name, "old");
  WriteFileSafely(Path(name), "new");
  EXPECT_EQ(Read(Path(name)), "new");
}

TEST_F(SafeFileTest, AFullDiskLeavesTheOldText) {
  EXPECT_TRUE(AsOrdinaryUser([&] {
    LimitFileSize(100'000);
    try {
      WriteFileSafely(Path("a.txt"), std::string(200'000, 'n'));
    } catch (const EWriteError&) {
      return true;
    }
    return false;
  }));
  EXPECT_EQ(Read(Path("a.txt")), "old");
  EXPECT_THAT(Files(), ElementsAre("a.txt"));
}

TEST_F(SafeFileTest, WritesInPlaceWhereTheFolderTakesNoNewFile) {
  // The old text fits under the limit of 100,000 bytes and the new one doesn't, so the write fails
  // after it has covered the old text, which must then be put back.
  std::string old(50'000, 'o'), text(200'000, 'n');
  Put("a.txt", old);
  fs::create_directory(Path("state"));
  Own("state");
  chmod(Path("").c_str(), 0555);

  // The room for the text runs out in the middle of the file.
  EXPECT_TRUE(AsOrdinaryUser([&] {
    SafeFile file(Path("a.txt"));
    file.Write(text);
    file.Finish();
    // Set only after Finish, so the new text is already stored whole and it is Commit that fails.
    LimitFileSize(100'000);
    try {
      file.Commit();
    } catch (const EWriteError&) {
      return true;
    }
    return false;
  }));
  EXPECT_EQ(Read(Path("a.txt")), old);

  EXPECT_TRUE(AsOrdinaryUser([&] {
    WriteFileSafely(Path("a.txt"), text);
    // A shorter text over a longer one: unless the file is cut, 199,995 bytes of the longer one
    // would follow.
    WriteFileSafely(Path("a.txt"), "short");
    return true;
  }));
  EXPECT_EQ(Read(Path("a.txt")), "short");
  for (const auto& entry : fs::recursive_directory_iterator(Path("state"))) EXPECT_TRUE(entry.is_directory());
}

TEST_F(SafeFileTest, KilledAtAnyMomentItLeavesTheOldTextOrTheNewOne) {
  // Letters and lengths differ, so a mixed or shortened text equals neither.
  const std::string texts[] = {std::string(300'000, 'a'), std::string(500'000, 'b')};
  int killedInside = 0;
  for (int round = 0; round < 100; ++round) {
    int saved[2];
    ASSERT_EQ(pipe(saved), 0);
    pid_t child = fork();
    if (child == 0) {
      for (int i = 0;; ++i) {
        WriteFileSafely(Path("a.txt"), texts[i % 2]);
        if (write(saved[1], "", 1) != 1) _exit(1);
      }
    }
    char byte;
    // Waits for the first complete write, after which a.txt holds one of the two texts and no
    // longer "old".
    ASSERT_EQ(read(saved[0], &byte, 1), 1);
    // Moves the kill along the write: 0, 37, 74 microseconds and so on, starting over below 3000,
    // so that round 82 waits 34.
    usleep(round * 37 % 3000);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    close(saved[0]);
    close(saved[1]);

    const std::string now = Read(Path("a.txt"));
    ASSERT_TRUE(now == texts[0] || now == texts[1]) << "round " << round << ": " << now.size() << " bytes";
    for (const std::string& name : Files())
      if (name != "a.txt") killedInside += fs::remove(Path(name));
  }
  // Each file left over shows a kill in the middle of a write; with none, the rounds would have
  // proved nothing.
  EXPECT_GT(killedInside, 0);
}

}  // namespace
}  // namespace vexlor
