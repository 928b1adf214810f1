/*
 * Checks the file layer: relative paths and masks, folder searches, file times, copying, moving
 * and deleting, and the registration of file types with the desktop. The fixture gives each of its
 * tests an empty folder, in which Make creates files and returns their names in the inner code
 * that the tested functions expect. The file type tests work on the user's configuration and data
 * folders instead, so they compare the state afterwards with the state before.
 */
#include "foundation/file_helpers.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "foundation/file_operations.h"
#include "platform/errors.h"
#include "platform/file_types.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "tests/dialog_answers.h"

namespace vexlor {

class Files : public testing::Test {
 protected:
  std::string Make(const std::string& name, std::string_view content = "") {
    std::filesystem::create_directories(std::filesystem::path(base + name).parent_path());
    std::ofstream(base + name) << content;
    return FromUtf8(base + name);
  }
  QTemporaryDir folder;
  // Built from folder, so it has to be declared after it.
  const std::string base = folder.path().toStdString() + "/";
};

TEST(FileHelpers, RelativePaths) {
  EXPECT_EQ(MakeRelativePath("/p/src/deep/a.c", "/p/include"), "../src/deep/a.c");
  EXPECT_EQ(MakeRelativePath("/p/src/a.c", "/p/src/"), "a.c");
  EXPECT_EQ(MakeRelativePath("/p/src", "/p/src/"), ".");
  // Whole folder names are compared, so /p/src is no parent of /p/srcs.
  EXPECT_EQ(MakeRelativePath("/p/srcs/a", "/p/src"), "../srcs/a");
  // Paths that share nothing but the root stay absolute.
  EXPECT_EQ(MakeRelativePath("/usr/a", "/home/b"), "/usr/a");
  EXPECT_EQ(MakeRelativePath("/a", "/"), "a");
}

// The masks follow rules of their own: "*.*" also fits names without a dot, while "*" alone fits
// only those. In "abc*.h" the star needs at least one character, so abcd.h fits and abc.h does
// not. Case and the folder part are ignored.
TEST(FileHelpers, Masks) {
  const struct {
    const char *name, *mask;
    bool matches;
  } cases[] = {
      {"a.c", "*.*", true},       {"makefile", "*.*", true},      {"makefile", "*", true},    {"a.c", "*", false},
      {"/x/A.CPP", "*.c*", true}, {"abc.h", "abc*.h", false},     {"abcd.h", "abc*.h", true}, {"a.h", "?.h", true},
      {"ab.h", "?.h", false},     {".profile", ".profile", true}, {"a.tar.gz", "*.gz", true}, {"a.", "a.", true},
      {"a.hh", "*.h", false},
  };
  for (const auto& entry : cases)
    EXPECT_EQ(MatchesFileMask(entry.name, entry.mask), entry.matches) << entry.name << ' ' << entry.mask;
  // The second byte of 表 in Shift-JIS is 0x5C, a backslash, and must not be taken for a path
  // separator.
  EXPECT_TRUE(MatchesFileMask(FromUnicode(u"表ab.txt"), FromUnicode(u"表*.txt")));
}

TEST_F(Files, SearchFindsWhatIsAskedForInOrder) {
  Make("b.txt", "12345");
  Make("A.txt");
  Make(".hidden.txt");
  Make("folder/x");
  // A pipe is neither file nor folder, and no search below lists it.
  mkfifo((base + "pipe").c_str(), 0600);
  const auto find = [&](uint32_t attributes, const char* mask) {
    std::string names;
    TLongSearchRec record;
    for (bool found = FindFirstLong(FromUtf8(base + mask), attributes, record); found; found = FindNextLong(record))
      names += record.Name + ' ';
    return names;
  };
  // Without attributes, hidden files and folders are left out. The order ignores case too, or
  // folder and b.txt could not be told from plain byte order by A.txt alone.
  EXPECT_EQ(find(0, "*"), "A.txt b.txt ");
  EXPECT_EQ(find(faDirectory | faHidden, "*.*"), ".hidden.txt A.txt b.txt folder ");
  EXPECT_EQ(find(0, "B.t?t"), "b.txt ");
  EXPECT_EQ(find(0, "missing"), "");
  TLongSearchRec record;
  ASSERT_TRUE(FindFirstLong(FromUtf8(base + "b.txt"), 0, record));
  EXPECT_EQ(record.Size, 5);
  EXPECT_EQ(record.Attr, faArchive);
}

TEST_F(Files, TimesComeBackAsTheyWereSet) {
  const std::string name = Make("a");
  // A FileTime counts units of 100 nanoseconds, so the final 7 is lost if the time is rounded to
  // microseconds on its way.
  const FileTime set = 133'000'000'000'000'007;  // 2022-06-18
  ASSERT_TRUE(SetFileTimes(name, nullptr, &set));
  FileTime read = 0;
  ASSERT_TRUE(GetFileTimes(name, nullptr, nullptr, &read));
  EXPECT_EQ(read, set);
  EXPECT_EQ(FileTimeToDateTime(set).date(), QDate(2022, 6, 18));
  EXPECT_EQ(GetFileSize64(name + "x"), -1);
}

TEST_F(Files, OperationsNeverLoseAFile) {
  const int quiet = FOF_SILENT | FOF_NOCONFIRMATION;
  // "a,b" exists as a file next to a, so splitting the name at its comma would delete the wrong
  // one.
  const std::string comma = Make("a,b", "1"), a = Make("a", "2"), deep = Make("from/sub/c", "3");
  const std::string from = FromUtf8(base + "from"), to = FromUtf8(base + "to");

  EXPECT_EQ(ShellFileOperation("", {comma}, FO_DELETE, quiet), 0);
  EXPECT_TRUE(FileExists(a)) << "a name with a comma is one file";
  EXPECT_EQ(ShellFileOperation(a, {""}, FO_COPY, quiet), -1);
  EXPECT_EQ(ShellFileOperation(a, {","}, FO_COPY, quiet), -1) << "an empty name is not the current folder";

  // Copying a folder into itself would keep finding the copies it has just made.
  EXPECT_NE(ShellFileOperationLists({from + "/sub/new"}, {from}, FO_COPY, quiet), 0) << "into itself";
  EXPECT_NE(ShellFileOperationLists({a}, {a}, FO_COPY, quiet), 0) << "onto itself";
  EXPECT_EQ(ReadWholeFile(a), "2");
  // With this flag a copy onto itself gets a new name, whereas a move onto itself leaves the file
  // in place.
  EXPECT_EQ(ShellFileOperationLists({a}, {a}, FO_COPY, quiet | FOF_RENAMEONCOLLISION), 0);
  EXPECT_EQ(ReadWholeFile(a + FromUnicode(u" - コピー")), "2");
  EXPECT_EQ(ShellFileOperationLists({a}, {a}, FO_MOVE, quiet | FOF_RENAMEONCOLLISION), 0);
  EXPECT_EQ(ReadWholeFile(a), "2") << "moved to where it is";
  std::filesystem::create_symlink(ToUtf8(a), base + "way");
  EXPECT_NE(ShellFileOperationLists({a}, {FromUtf8(base + "way")}, FO_MOVE, quiet), 0);
  EXPECT_EQ(ReadWholeFile(a), "2") << "a link must not take the place of its own file";

  // The folder to does not exist yet; the copy creates it and puts both sources inside.
  EXPECT_EQ(ShellFileOperationLists({to}, {from, a}, FO_COPY, quiet), 0);
  EXPECT_EQ(ReadWholeFile(to + "/from/sub/c"), "3");
  // Now to/from already exists from the copy, so the move has to merge into it and then remove the
  // source folder.
  EXPECT_EQ(ShellFileOperationLists({to}, {from}, FO_MOVE, quiet), 0) << "folders of one name are joined";
  EXPECT_FALSE(DirectoryExists(from));
  EXPECT_EQ(ReadWholeFile(to + "/from/sub/c"), "3");

  std::filesystem::create_directory_symlink("to", base + "link");
  EXPECT_EQ(ShellFileOperationLists({}, {FromUtf8(base + "link")}, FO_DELETE, quiet), 0);
  EXPECT_TRUE(DirectoryExists(to)) << "only the link goes";

  DialogAnswers dialogs;
  // Without the quiet flags each operation asks once. Enter takes the preset button, which has to
  // be the harmless one.
  dialogs.next = {u"Enter"_s, u"Enter"_s};
  EXPECT_NE(ShellFileOperationLists({a}, {to + "/from/sub/c"}, FO_COPY, 0), 0);
  EXPECT_NE(ShellFileOperationLists({}, {a}, FO_DELETE, 0), 0);
  EXPECT_EQ(ReadWholeFile(a), "2") << "Enter says no";
}

TEST_F(Files, SpecialFilesAreRefusedAtOnce) {
  // Opening a pipe without a writer waits, so a missing check would hang the test rather than fail
  // it.
  mkfifo((base + "pipe").c_str(), 0600);
  EXPECT_THROW(ReadWholeFile(FromUtf8(base + "pipe")), EFOpenError);
  EXPECT_NE(ShellFileOperationLists({FromUtf8(base + "x")}, {FromUtf8(base + "pipe")}, FO_COPY, FOF_NOCONFIRMATION), 0);
}

TEST(FileTypes, RegisteringTwiceKeepsTheEarlierProgram) {
  const QString list = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/mimeapps.list"_s;
  QFile file(list);
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  // Another program is already the default for plain text and must get its place back in the end.
  file.write("[Added Associations]\ntext/html=x.desktop;\n\n[Default Applications]\ntext/plain=other.desktop;\n");
  file.close();
  const auto Register = [] {
    return RegisterFileType(".txt", "/opt/a b/vexlor", "\"%1\" %*", "", "Vexlor - Document File",
                            "Vexlor.DocumentFile");
  };
  EXPECT_FALSE(IsFileTypeRegistered(".txt", "Vexlor.DocumentFile"));
  EXPECT_TRUE(Register());
  // The second call finds our own entry as the default. Remembering that as the earlier program
  // would lose other.desktop.
  EXPECT_TRUE(Register());
  EXPECT_TRUE(IsFileTypeRegistered(".txt", "Vexlor.DocumentFile"));
  const std::string entry =
      ReadWholeFile(FromUnicode(QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation)) +
                    "/Vexlor.DocumentFile.desktop");
  // The path is quoted for its space, and the Windows-style arguments become the single %F of
  // desktop entries.
  EXPECT_NE(entry.find("\nExec=\"/opt/a b/vexlor\" %F\n"), entry.npos) << entry;
  EXPECT_TRUE(UnregisterFileTypes({".txt"}, "Vexlor.DocumentFile"));
  EXPECT_FALSE(IsFileTypeRegistered(".txt", "Vexlor.DocumentFile"));
  // The whole file is compared, so unrelated entries and blank lines must survive as well.
  EXPECT_EQ(ReadWholeFile(FromUnicode(list)),
            "[Added Associations]\ntext/html=x.desktop;\n\n[Default Applications]\ntext/plain=other.desktop;\n");
}

TEST(FileTypes, ThoseOfOurOwnAreTextAndGoWithoutATrace) {
  const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
  const auto files = [&] {
    return QDir(data + u"/mime/packages"_s).entryList(QDir::Files) +
           QDir(data + u"/applications"_s).entryList(QDir::Files);
  };
  const auto Register = [](const Extensions& extensions) {
    return RegisterFileTypes(extensions, "/opt/vexlor", "%1", "", "Vexlor", "Vexlor.DocumentFile");
  };
  // Clears what earlier tests may have registered, so that the list taken next is a true starting
  // point.
  ForgetFileTypes({"Vexlor.DocumentFile"});
  const QStringList before = files();
  EXPECT_TRUE(Register({".qzx1", ".qzx2", ".c"}));
  // Only extensions that were asked for and are registered come back: .h is not registered, and
  // .qzx2 was not asked for.
  EXPECT_EQ(RegisteredFileTypes({".qzx1", ".h", ".c"}, "Vexlor.DocumentFile"), (Extensions{".qzx1", ".c"}));
  // An extension the system does not know gets a type of its own, derived from plain text so that
  // text programs still open it.
  QFile type(data + u"/mime/application/x-qzx1.xml"_s);
  ASSERT_TRUE(type.open(QIODevice::ReadOnly));
  EXPECT_TRUE(type.readAll().contains("<sub-class-of type=\"text/plain\"/>"));
  EXPECT_TRUE(UnregisterFileTypes({".qzx1"}, "Vexlor.DocumentFile"));
  EXPECT_FALSE(type.exists());
  // Removes the rest, .qzx2 and .c, without being given their extensions.
  EXPECT_TRUE(ForgetFileTypes({"Vexlor.DocumentFile"}));
  EXPECT_EQ(files(), before);
  EXPECT_TRUE(RegisteredFileTypes({".qzx2", ".c"}, "Vexlor.DocumentFile").empty());
}

}  // namespace vexlor
