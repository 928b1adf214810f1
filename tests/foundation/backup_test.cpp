/*
 * Checks how a backup copy is made while a file is being replaced: which name it gets, how a hook
 * can change that name, what a read-only backup leads to, and that a failed backup leaves the file
 * as it was. Every test has a temporary folder of its own. Replace writes the new text through a
 * SafeFile and hands that to MakeBackupFile, after which the test reads the files back. Questions
 * asked on the way are answered by DialogAnswers, which also records their texts.
 */
#include "foundation/backup.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "platform/abort.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

class BackupTest : public testing::Test {
 protected:
  // The hook outlives a test and captures its locals by reference, so it has to go before another
  // test makes a backup.
  ~BackupTest() override { CurrentBackup().OnFileBackup = nullptr; }

  std::string Path(const std::string& name) const { return FromUnicode(dir_.path()) + "/" + name; }
  void Put(const std::string& name, const std::string& text) { std::ofstream(Path(name)) << text; }
  std::string Read(const std::string& name) const {
    std::ifstream in(Path(name));
    return {std::istreambuf_iterator<char>(in), {}};
  }
  // Saves as the documents do.
  bool Replace(const std::string& name, const std::string& text, const std::string& backup = {}) {
    SafeFile file(Path(name));
    file.Write(text);
    // An abort becomes false, so tests see one result whether the call reports failure or gives up
    // by exception.
    try {
      return MakeBackupFile(Path(name), backup, &file);
    } catch (const EAbort&) {
      return false;
    }
  }

  QTemporaryDir dir_;
  DialogAnswers dialogs_;
};

TEST_F(BackupTest, NamesTheBackupAfterTheExtension) {
  const std::pair<std::string, std::string> cases[] = {
      {"a.txt", "a.~txt"}, {"a.b.c", "a.b.~c"}, {"Makefile", "Makefile.~"}, {"a\\b.txt", "a\\b.~txt"}};
  for (const auto& [name, backup] : cases) {
    // No file exists yet, so there is nothing to back up. The second save then leaves "first" in
    // the backup, and the third replaces that with "second".
    EXPECT_TRUE(Replace(name, "first"));
    EXPECT_FALSE(fs::exists(Path(backup)));
    // Set on the file holding "first" but checked on the backup of "second", so the mode must pass
    // from the old file to the new one and on to its backup.
    chmod(Path(name).c_str(), 0640);
    EXPECT_TRUE(Replace(name, "second"));
    EXPECT_TRUE(Replace(name, "third"));
    EXPECT_EQ(Read(name), "third");
    EXPECT_EQ(Read(backup), "second");
    EXPECT_EQ(fs::status(Path(backup)).permissions(), fs::perms(0640));
    // Without a SafeFile the call just copies the current text.
    EXPECT_TRUE(MakeBackupFile(Path(name)));
    EXPECT_EQ(Read(backup), "third");
  }
  EXPECT_TRUE(dialogs_.texts.empty());
}

TEST_F(BackupTest, TakesTheNameThatAPluginChoosesUnlessItIsTheFileItself) {
  Put("a.txt", "old");
  fs::create_symlink("a.txt", Path("link"));
  std::string chosen;
  CurrentBackup().OnFileBackup = [&] {
    EXPECT_EQ(CurrentBackup().original, Path("a.txt"));
    EXPECT_EQ(CurrentBackup().estimated, Path("a.~txt"));
    CurrentBackup().estimated = chosen;
  };
  // Only kept.txt is taken. The file itself, a link to it and an empty name all fall back to
  // a.~txt.
  for (const std::string& name : {Path("kept.txt"), Path("a.txt"), Path("link"), std::string()}) {
    fs::remove(Path("a.~txt"));
    Put("a.txt", "old");
    chosen = name;
    EXPECT_TRUE(Replace("a.txt", "new"));
    EXPECT_EQ(Read("a.txt"), "new") << name;
    EXPECT_EQ(Read(name == Path("kept.txt") ? "kept.txt" : "a.~txt"), "old") << name;
  }
}

TEST_F(BackupTest, AsksBeforeItReplacesAReadOnlyBackup) {
  const struct {
    // Yes overwrites the backup, no saves without touching it, and cancel stops the save as well.
    QString answer;
    bool goesOn;
    std::string file, backup;
  } cases[] = {
      {u"はい"_s, true, "new", "old"}, {u"いいえ"_s, true, "new", "older"}, {u"キャンセル"_s, false, "old", "older"}};
  for (const auto& each : cases) {
    // The backup of the round before may still be read-only, and Put could not open it for
    // writing.
    fs::remove(Path("a.~txt"));
    Put("a.txt", "old");
    Put("a.~txt", "older");
    chmod(Path("a.~txt").c_str(), 0444);
    dialogs_.next = {each.answer};
    EXPECT_EQ(Replace("a.txt", "new"), each.goesOn);
    EXPECT_EQ(Read("a.txt"), each.file);
    EXPECT_EQ(Read("a.~txt"), each.backup);
  }
}

TEST_F(BackupTest, WithoutABackupTheFileStays) {
  Put("a.txt", "old");
  // The first name treats a file as a folder, the second is the folder itself.
  for (const std::string& impossible : {Path("a.txt/b.txt"), Path("")})
    EXPECT_FALSE(Replace("a.txt", "new", impossible));
  EXPECT_EQ(dialogs_.texts.size(), 2);
  EXPECT_EQ(Read("a.txt"), "old");
  std::vector<std::string> names;
  for (const auto& entry : fs::directory_iterator(Path(""))) names.push_back(entry.path().filename());
  EXPECT_THAT(names, ElementsAre("a.txt"));
}

}  // namespace
}  // namespace vexlor
