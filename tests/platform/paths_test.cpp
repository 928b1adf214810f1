/*
 * Checks the functions that only work on the text of a path, those that ask the file system, and
 * the starting of programs. Started programs are judged by the files they write, which the tests
 * look for every 10 ms and at most 500 times, since nothing here waits for the programs to end.
 */
#include "platform/paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "platform/process.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

TEST(Paths, PartsOfAPath) {
  EXPECT_EQ(ExtractFileName("/a.b/c"), "c");
  EXPECT_EQ(ExtractFilePath("/a.b/c"), "/a.b/");
  EXPECT_EQ(ExtractFileDir("/c"), "/");
  // The dot belongs to the folder a.b and not to the name c, so there is no extension, and
  // ChangeFileExt below appends one.
  EXPECT_EQ(ExtractFileExt("/a.b/c"), "");
  EXPECT_EQ(ExtractFileExt("x.tar.gz"), ".gz");
  EXPECT_EQ(ChangeFileExt("/a.b/c", ".h"), "/a.b/c.h");
  EXPECT_EQ(ExpandFileName("/a/./b/../c//d/"), "/a/c/d/");
  EXPECT_EQ(ExpandFileName("/../.."), "/");
}

TEST(Paths, ARelativeNameNeverLeadsBelowTheRoot) {
  QTemporaryDir folder;
  const std::filesystem::path before = std::filesystem::current_path();
  std::filesystem::current_path(folder.path().toStdString());
  // Linux can't name a current folder that has been deleted, and a name built on an empty answer
  // would start at the root.
  ASSERT_TRUE(folder.remove());
  const std::string name = ExpandFileName("a");
  std::filesystem::current_path(before);
  EXPECT_TRUE(name.starts_with(FromUnicode(folder.path()))) << name;
}

// The second byte of 表 is a backslash.
TEST(Paths, StoredNamesUseBackslashes) {
  const std::string name = FromUnicode(u"表/表.c");
  EXPECT_EQ(ToStoredPath(name), FromUnicode(u"表\\表.c"));
  // The slash put in front makes each name absolute, so ExpandFileName adds no current folder and
  // the round trip can be compared directly.
  for (const std::string& each : {name, FromUtf8("src/\x83\x5C.c"), std::string("a\\b.c")})
    EXPECT_EQ(ExpandFileName("/" + FromProjectPath(ToStoredPath(each))), "/" + each);
}

TEST(Paths, TheCanonicalFormFollowsLinksAsFarAsThePathExists) {
  QTemporaryDir folder;
  const std::string base = std::filesystem::canonical(folder.path().toStdString());
  std::filesystem::create_directory(base + "/real");
  std::filesystem::create_directory_symlink("real", base + "/link");
  // link becomes real, and new/file, which doesn't exist, is appended as it stands.
  EXPECT_EQ(CanonicalPath(FromUtf8(base + "/link/new/file")), FromUtf8(base + "/real/new/file"));
}

TEST(Process, CommandLinesAreDividedAsUsersQuoteThem) {
  // Quoted and bare parts that touch form one argument, and an empty pair still counts as one. The
  // quote after 表 opens a quotation, although the byte before it is a backslash.
  EXPECT_EQ(SplitCommandLine("  gcc -o \"a b\"c \"\" \\\"x\\\" " + FromUnicode(u"表\"  \"")),
            (std::vector<std::string>{"gcc", "-o", "a bc", "", "\"x\"", FromUnicode(u"表  ")}));
}

// Arguments reach the program byte for byte, also those that are no valid text, and no shell looks at them.
TEST(Process, StartsProgramsWithExactArguments) {
  QTemporaryDir folder;
  const std::string base = folder.path().toStdString(), argument = "$(x) \xFF*\xE3\x81\x82";
  // mv gives the file its final name in one step, so the loop below can't find it half written.
  EXPECT_GT(StartProgram({"sh", "-c", "printf %s \"$1\" > new; mv new out", "sh", FromUtf8(argument)}, FromUtf8(base)),
            1);
  for (int i = 0; i < 500 && !std::filesystem::exists(base + "/out"); ++i) usleep(10000);
  EXPECT_EQ(ReadWholeFile(FromUtf8(base + "/out")), argument);
  EXPECT_EQ(StartProgram({"/no/such/program"}), 0);
  QFile output(folder.filePath(u"place"_s));
  ASSERT_TRUE(output.open(QIODevice::ReadWrite));
  StartProgram({"printenv", "PWD"}, "/usr/", nullptr, output.handle());
  for (int i = 0; i < 500 && output.size() == 0; ++i) usleep(10000);
  EXPECT_EQ(ReadWholeFile(FromUtf8(base + "/place")), "/usr\n");
  // Also while another thread has the environment's lock.
  setenv("BUSY", "", 1);
  std::atomic<bool> done = false;
  std::thread other([&] {
    while (!done) setenv("BUSY", "", 1);
  });
  // A forked child inherits the lock as it stands, but not the thread that would release it, so a
  // child that called setenv could hang.
  for (int i = 0; i < 50; ++i) EXPECT_NE(StartProgram({"true"}, "/"), 0);
  done = true;
  other.join();
}

}  // namespace vexlor
