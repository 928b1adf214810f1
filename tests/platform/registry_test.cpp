/*
 * Checks how registry keys and values are stored, found, moved and shared between processes. The
 * registry is held in memory and in files, so forked children, which start with a copy of this
 * memory, show what really goes through the file. The tests keep to the key Test, except for one
 * that uses the Users root, and each starts with that key deleted.
 */
#include "platform/registry.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

class RegistryTest : public testing::Test {
 protected:
  // Deleting before a test and not after it also clears what an interrupted run has left.
  void SetUp() override { Registry().DeleteKey("\\Test"); }

  // What another running program does, while this one has the registry in memory.
  void InAnotherProcess(const std::function<void()>& work) {
    pid_t child = fork();
    if (child == 0) {
      bool done = Guard(work);
      // _exit skips the exit handlers inherited from the test program. An exception from the work
      // has become false in Guard and so ends as status 1.
      _exit(done ? 0 : 1);
    }
    int status;
    waitpid(child, &status, 0);
    ASSERT_EQ(status, 0);
  }
};

TEST_F(RegistryTest, NeverWritesOverWhatItCannotRead) {
  const std::filesystem::path file = ToUtf8(UserConfigPath() + "users.registry");
  // A folder in the place of the file can't be read as a file even by the administrator, whom
  // missing rights would not stop.
  std::filesystem::create_directory(file);
  EXPECT_THROW(Registry::Check(RegistryRoot::Users), EFOpenError);
  Registry users(RegistryRoot::Users);
  // Reading goes on as if the root were empty, but writing throws, since it would replace content
  // that nobody has seen.
  EXPECT_FALSE(users.KeyExists("\\Test"));
  EXPECT_EQ(users.ReadString("value"), "");
  EXPECT_THROW(users.WriteString("value", "x"), EFOpenError);
  EXPECT_TRUE(std::filesystem::is_directory(file));
  std::filesystem::remove(file);
  EXPECT_NO_THROW(Registry::Check(RegistryRoot::Users));
  // The Registry object made while the file was unreadable works again without being reopened.
  users.WriteString("value", "x");
  EXPECT_EQ(users.ReadString("value"), "x");
}

TEST_F(RegistryTest, KeepsEveryTypeAndCharacter) {
  const std::string name = FromUnicode(u"表\\名/é\t\n😀");
  const std::string text = FromUnicode(u"ソース\r\n\\end") + "\x81";
  Registry registry;
  ASSERT_TRUE(registry.OpenKey("\\Test", true));
  ASSERT_TRUE(registry.OpenSubKey(name, true));
  registry.WriteString(name, text);
  registry.WriteExpandString("expand", "%HOME%");
  registry.WriteInteger("integer", -5);
  registry.WriteInteger64("big", INT64_MIN);
  // The length is given because the first byte is zero, at which a plain C string would end.
  registry.WriteBinaryData("bytes", std::string_view("\0\xFF\n", 3));

  InAnotherProcess([&] {
    Registry other;
    // Another process may know é by another pair; here only its own writing must come through the file.
    if (!other.OpenKey("\\Test", false) || !other.OpenSubKey(name, false)) throw Exception("no key");
    if (other.ReadString(name) != text || other.ReadInteger("integer") != -5 ||
        other.ReadInteger64("big") != INT64_MIN || other.ReadBinaryData("bytes") != std::string_view("\0\xFF\n", 3) ||
        other.GetDataType("expand") != RegistryType::ExpandString)
      throw Exception("wrong value");
    other.WriteInteger("integer", 6);
  });
  // This process wrote -5 and still has it in memory; 6 can only come from reading the file again.
  EXPECT_EQ(registry.ReadInteger("integer"), 6) << "a change by another instance is seen";
}

TEST_F(RegistryTest, FindsNamesExactlyThenWithoutCase) {
  Registry registry;
  registry.OpenKey("\\Test\\Sub", true);
  registry.WriteString("Name", "first");
  EXPECT_EQ(registry.ReadString("NAME"), "first");
  EXPECT_TRUE(registry.KeyExists("\\test\\SUB"));
  EXPECT_FALSE(registry.OpenKey("\\Test\\Missing", false));
  EXPECT_EQ(registry.CurrentPath(), "Test\\Sub") << "a key that can't be opened leaves the open one";
  // ReadInteger throws for a value of another type as well as for a missing one, while GetDataSize
  // answers a missing one with -1.
  EXPECT_THROW(registry.ReadInteger("Name"), ERegistryException);
  EXPECT_THROW(registry.ReadInteger("Missing"), ERegistryException);
  EXPECT_EQ(registry.GetDataSize("Missing"), -1);
}

TEST_F(RegistryTest, InstancesWritingAtOnceLoseNothing) {
  std::vector<pid_t> children;
  for (int process = 0; process < 4; ++process) {
    children.push_back(fork());
    // Only the child, for which fork gives 0, goes on to the work, and its _exit keeps it from
    // forking children of its own.
    if (children.back()) continue;
    bool done = Guard([process] {
      Registry registry;
      registry.OpenKey("\\Test", true);
      for (int i = 0; i < 20; ++i) registry.WriteInteger(std::to_string(process) + "-" + std::to_string(i), i);
    });
    _exit(done ? 0 : 1);
  }
  for (pid_t child : children) waitpid(child, nullptr, 0);
  Registry registry;
  registry.OpenKey("\\Test", false);
  // Four processes with 20 names each, from 0-0 to 3-19. A writer that put back an older copy of
  // the file would drop values of the others.
  EXPECT_EQ(registry.GetValueNames().size(), 80u);
}

TEST_F(RegistryTest, ABatchIsWrittenWholeOrNotAtAll) {
  Registry registry;
  registry.OpenKey("\\Test", true);
  {
    // This process sees the batch's values at once, but they go when the batch ends without
    // Commit.
    Registry::Batch dropped;
    registry.WriteInteger("a", 1);
    EXPECT_EQ(registry.ReadInteger("a"), 1);
  }
  EXPECT_FALSE(registry.ValueExists("a"));
  Registry::Batch batch;
  registry.WriteInteger("a", 2);
  batch.Commit();
  // The batch object still lives here, so it is Commit that has written the value and not the
  // destructor.
  InAnotherProcess([] {
    Registry other;
    if (!other.OpenKey("\\Test", false) || other.ReadInteger("a") != 2) throw Exception("not written");
  });
}

TEST_F(RegistryTest, WhatTheDiskLosesIsAsItWasBeforeTheLazyWrites) {
  const auto inAnother = [this](int expected) {
    InAnotherProcess([=] {
      Registry other;
      if (!other.OpenKey("\\Test", false) || other.ReadInteger("a") != expected) throw Exception("another value");
    });
  };
  Registry registry;
  registry.OpenKey("\\Test", true);
  registry.WriteInteger("a", 1);
  // 1 is written before this and 2 and 3 after it, so the emptied file must bring back 1, not the
  // 2 that came just before the last write.
  registry.LazyWrite = true;
  registry.WriteInteger("a", 2);
  registry.WriteInteger("a", 3);
  inAnother(3);
  // The power fails: the new file is there without its content.
  std::filesystem::resize_file(ToUtf8(UserConfigPath() + "user.registry"), 0);
  inAnother(1);
  registry.WriteInteger("a", 4);
  Registry::Flush();
  // The kept copy serves only until the lazy writes are flushed; afterwards 4 has to come from
  // user.registry alone.
  EXPECT_FALSE(std::filesystem::exists(ToUtf8(UserConfigPath() + "user.registry.kept")));
  inAnother(4);
}

TEST_F(RegistryTest, MovesKeysBelowThemselves) {
  Registry registry;
  registry.OpenKey("\\Test\\A\\B", true);
  registry.WriteString("v", "x");
  // The target lies inside the source, so a move that copied while it walked the tree could meet
  // its own copies.
  EXPECT_TRUE(registry.MoveKey("\\Test\\A", "\\Test\\A\\New", true));
  EXPECT_TRUE(registry.OpenKey("\\Test\\A\\New\\B", false));
  EXPECT_EQ(registry.ReadString("v"), "x");
  EXPECT_FALSE(registry.KeyExists("\\Test\\A\\B"));
}

TEST_F(RegistryTest, IniFileReadsTextsAndNumbers) {
  RegistryIniFile file("Test");
  file.WriteInteger("S", "n", 12);
  file.WriteBool("S", "b", true);
  EXPECT_EQ(file.ReadString("S", "n", ""), "12");
  EXPECT_EQ(file.ReadInteger("S", "n", 0), 12);
  EXPECT_TRUE(file.ReadBool("S", "b", false));
  EXPECT_EQ(file.ReadInteger("S", "missing", 7), 7);
  // Names come in the order of writing, n before b, and are not sorted.
  EXPECT_EQ(file.ReadSection("S"), (std::vector<std::string>{"n", "b"}));
  file.EraseSection("S");
  EXPECT_FALSE(file.ValueExists("S", "n"));
}

}  // namespace vexlor
