/*
 * Searches and replaces in folders, projects and open documents, and compares the messages and the
 * bytes left on disk. A search runs beside the event loop: a test starts it and processes events
 * until the end callback sets a flag, which the fixture does for most tests, handing back the new
 * messages. The first tests go below that, to a run over files that can hang and to the matcher
 * for a single text. Hits are given as places in the inner code, whatever code the file has.
 */
#include "search/file_search.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "../documents/test_host.h"
#include "documents/message_entry.h"
#include "editor/editor_lines.h"
#include "foundation/file_helpers.h"
#include "picking/messages.h"
#include "platform/read_file.h"
#include "platform/threads.h"
#include "search/find_file_dialog.h"
#include "search/replace_in_files.h"

namespace vexlor {
namespace {

using namespace std::string_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

// Writes each hit as line:start+length, with lines counted from 1 and the start in bytes from 0.
// The text is in the code of the file, the search text is given in UTF-8 and converted.
std::string Hits(const char* sought, int options, std::string text, std::uint8_t code) {
  std::string hits;
  const auto found = [&](const FileMatcher::Hit& hit) {
    hits += std::to_string(hit.line) + ":" + std::to_string(hit.start) + "+" + std::to_string(hit.length) + " ";
    // Ends the search when the list gets long, in case it would never end by itself.
    return hits.size() < 200;
  };
  const std::atomic<bool> stop = false;
  const FileMatcher matcher(FromUtf8(sought), static_cast<std::uint8_t>(options), stop);
  matcher.SearchFile(text, code, found);
  return hits;
}

// The events and the flag are declared before the run, so they are destroyed after it; its worker
// and callbacks use them by reference.
TEST(FileRun, EndsWhenItIsStoppedThoughAFileNeverAnswers) {
  event_object begun, answer;
  bool ended = false;
  FileRun run({.feed = [](const auto& add) { add({{.path = "silent"}}); },
               .work =
                   [&](const RunFile&) {
                     begun.Set();
                     answer.Wait();
                     return RunResult();
                   },
               .deliver = [](std::vector<RunResult>) {},
               .end = [&](bool) { ended = true; }},
              true, 0);
  // Stop must meet a worker that is already inside the file. Without this wait the run could be
  // stopped before it hangs.
  begun.Wait();
  run.Stop();
  while (!ended) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
  EXPECT_TRUE(run.IsStuck());
  // Lets the worker return, which would otherwise stay blocked in its wait.
  answer.Set();
}

TEST(FileMatcher, FindsHits) {
  // These are the bits that the matcher takes as options, so RegExp | Word is passed on as 6.
  enum { Case = 1, Word = 2, RegExp = 4 };
  struct Row {
    const char* sought;
    int options;
    const char* text;
    // A line break counts two bytes in a length, whichever the file has: "a\nb" is a hit of 4 in a
    // file with "\n" alone, and "\n{2,}" over three breaks is one of 6. A single "\r" ends a line,
    // too.
    const char* hits;
  };
  // Hits do not overlap: "aa" in "aaaa" gives 1:0+2 and 1:2+2, not 1:1+2. Letter case is ignored
  // unless Case is set.
  for (const Row& row : std::initializer_list<Row>{
           {"aa", 0, "aaaa\r\nxAAx\n\n", "1:0+2 1:2+2 2:1+2 "},
           {"aa", Case, "AA\naa", "2:0+2 "},
           {"ab", Word, "xab ab", "1:4+2 "},
           {"o", RegExp, "foo", "1:1+1 1:2+1 "},
           {"^foo|o", RegExp, "foo o\r\nfoo", "1:0+3 1:4+1 2:0+3 "},
           {"ab.?", RegExp | Word, "xab ab", "1:4+2 "},
           {"[あ-ん]+", RegExp, "表あい示\nう", "1:2+4 2:0+2 "},
           {"(?<=x)y$", RegExp, "xy z\r\nxy", "2:1+1 "},
           {"x\\s", RegExp, "x\nx y", "2:0+2 "},
           {"a(b|x)?c+d*\\.e{0}", RegExp, "ac. abccd.", "1:0+3 1:4+6 "},
           {"表b+[^a]$", RegExp, "表bbc", "1:0+5 "},
           {"\\bab\\d*\\b", RegExp, "xab ab12", "1:4+4 "},
           {"x?y[z]*\\(", RegExp, "y( xyzz(", "1:0+2 1:3+5 "},
           // Empty hits come once, and end.
           {"^$", RegExp, "a\n\nb\n", "2:0+0 "},
           {"b*", RegExp, "abb", "1:0+0 1:1+2 "},
           {"b*", RegExp, "abc", "1:0+0 1:1+1 1:3+0 "},
           {" *$", RegExp, "ab  \nc", "1:2+2 2:1+0 "},
           // A line break in the search text joins lines; each hit counts once.
           {"a\\r\\nb", 0, "a\r\nb\r\na\r\nb", "1:0+4 3:0+4 "},
           {"\\r\\n", 0, "a\r\nb\r\n\r\n", "1:1+2 2:1+2 3:0+2 "},
           {"a\\r\\nb+", RegExp, "xa\r\nbb a\r\nb", "1:1+5 2:3+4 "},
           {"a\r\nb+", RegExp, "xa\r\nbb a\r\nb", "1:1+5 2:3+4 "},  // real ones, from a macro
           // However it is written, and whichever the file has.
           {"a\\nb", 0, "a\nb\ra\r\nb", "1:0+4 3:0+4 "},
           {"a\\nb+", RegExp, "xa\nbb a\r\nb", "1:1+5 2:3+4 "},
           {"\\n{2,}", RegExp, "a\n\n\nb\nc\n\n", "1:1+6 5:1+4 "},
           {"^$\\n?", RegExp, "a\n\nb", "2:0+2 "},
           {"b[^\\n]", RegExp, "b\nbc", "2:0+2 "},
           // The second byte of a character is no letter: 表 ends in a backslash, ソ too.
           {"\\\\", 0, "表ソ\\", "1:4+1 "},
       })
    EXPECT_EQ(Hits(row.sought, row.options, row.text, JConvert::JCI_UTF8), row.hits)
        << row.sought << " in " << row.text;
}

TEST(FileMatcher, FindsTextInAnyCode) {
  const std::string text = FromUtf8("x\n表示 ソ\nABC 表示\nシェルの前A");
  for (const std::uint8_t code :
       {JConvert::JCI_SJIS, JConvert::JCI_EUC, JConvert::JCI_UTF8, JConvert::JCI_JIS, JConvert::JCI_UTF16LE}) {
    const std::string bytes = JConvert::InnerToFile(text, JConvert::JRPair(code, JConvert::JRI_LF));
    // The numbers are the same for all codes, as they refer to the inner one: 表示 has the length 4
    // here also where the file needs six bytes for it.
    EXPECT_EQ(Hits("表示", 0, bytes, code), "2:0+4 3:4+4 ") << int{code};
    // "ABC " takes four bytes and 表 two, which makes 6.
    EXPECT_EQ(Hits("abc [表]", 4, bytes, code), "3:0+6 ") << int{code};
    // Some of these have letters as their second bytes.
    for (const auto& [sought, hit] :
         {std::pair("シェル", "4:0+6 "), {"前", "4:8+2 "}, {"の前A", "4:6+5 "}, {"前a", "4:8+3 "}})
      EXPECT_EQ(Hits(sought, 0, bytes, code), hit) << sought << " in " << int{code};
  }
}

class FileSearchTest : public testing::Test {
 protected:
  // Runs a search to its end and returns the messages it added, without those of earlier runs. The
  // kind of search is named by the caller, the kind of task follows from the argument.
  template <class Search, class Task>
  std::vector<std::string> Run(const Task& task) {
    const std::size_t before = messages.List().All().size();
    Search search({.documents = test.host, .messages = messages, .project = project}, task);
    bool ended = false;
    // Set before Start, so that the end cannot be missed.
    search.OnEnd = [&] { ended = true; };
    search.Start();
    while (!ended) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
    std::vector<std::string> lines;
    for (std::size_t i = before; i < messages.List().All().size(); ++i) {
      std::string line = ToUtf8(messages.List().All()[i]->Text());
      // The folder is a temporary one with a changing path, so it is cut out to leave names that
      // can be compared. Only its first occurrence in a line is removed.
      if (const std::size_t at = line.find(folder); at != line.npos) line.erase(at, folder.size());
      lines.push_back(line);
    }
    return lines;
  }
  std::string Bytes(const char* name) { return ReadWholeFile(FromUtf8(folder + name)); }

  // Has to stay the first member: the messages and the folder below are initialised from it.
  TestHost test;
  Messages messages{test.host};
  ProjectNodes project;
  // Ends in a slash, so that names are simply appended.
  const std::string folder = test.folder.path().toStdString() + "/";
};

TEST_F(FileSearchTest, SearchesTheFilesOfAProjectOpenOrNot) {
  TORVConfigFile config;
  project.projects = config.GetElement("Projects", true);
  for (const char* name : {"open.c", "closed.c", "excluded.c"})
    config.GetElement("Projects/A/files", true)->AddChild(FromUtf8(test.WriteFile(name, "one")));
  // Child 2 is "excluded.c", as the children were added in the order of the loop above. It
  // contains "one" like the others and must be missing from the result.
  config.GetElement("Projects/A/files")->GetChild(2)->WriteBool("ExcludeSearchAndReplace", true);
  TMDIChildWrapper& open = test.OpenDocument(FromUtf8(folder + "open.c"));
  open.Activate();
  // The edit is not saved, so "edited one" in the result proves that the open document was
  // searched and not its file.
  GetDocumentEditor(open).SetSelText("edited ");
  EXPECT_THAT(Run<FindInFiles>(FileTask{.searchText = "one", .target = FileSearchTarget::Project}),
              ElementsAre("open.c(1): edited one", "closed.c(1): one",
                          "- ファイル検索処理を完了しました.（合計 2 箇所を検出しました.）"));
}

TEST_F(FileSearchTest, SearchesAFolderAndSkipsWhatIsNoText) {
  // The order matters: mkdir makes one level only, so "sub" has to exist before the folders in it.
  for (const char* name : {"sub", "sub/.hidden", "sub/deep"}) mkdir((folder + name).c_str(), 0700);
  test.WriteFile("b.c", "one\ntwo one\n");
  test.WriteFile("a.H", "\tone");
  test.WriteFile("a.txt", "one");
  test.WriteFile(".c", "one");
  test.WriteFile("sub/.hidden/x.c", "one");
  test.WriteFile("sub/deep/z.c", "表示 one");
  test.WriteFile("sub/bin.c", "one\x01");
  // The link leads back to the folder itself. Following it would report the same files again, and
  // again below that.
  ASSERT_EQ(symlink(folder.c_str(), (folder + "sub/loop").c_str()), 0);
  ASSERT_EQ(symlink("missing", (folder + "gone.c").c_str()), 0);
  // Opening a pipe for reading normally waits for a writer, and none comes, so a search that tried
  // it would hang.
  ASSERT_EQ(mkfifo((folder + "pipe.c").c_str(), 0600), 0);
  // Exists only as a document, under a path that fits the mask, and still has to be found. "One"
  // fits as case is ignored, just as "a.H" fits "*.h".
  test.NewDocument(FromUtf8(folder + "open.c"), "x\r\nOne");

  FileTask task{.searchText = "one",
                .target = FileSearchTarget::Folder,
                .fileMask = FromUtf8(folder + "*.c;*.h"),
                .subfolders = true};
  EXPECT_THAT(Run<FindInFiles>(task), ElementsAre("open.c(2): One", "a.H(1):  one", "b.c(1): one", "b.c(2): two one",
                                                  "sub/deep/z.c(1): 表示 one",
                                                  "エラー: バイナリファイル `sub/bin.c' の検索処理をスキップしました.",
                                                  " - Binary control code: 1 [01h]",
                                                  "- ファイル検索処理を完了しました.（合計 5 箇所を検出しました.）"));
  task.searchText = "nothing";
  // A folder without a mask takes all files in it. As subfolders are off, the binary file in "sub"
  // is not even mentioned.
  task.fileMask = FromUtf8(folder);
  task.subfolders = false;
  EXPECT_THAT(Run<FindInFiles>(task),
              ElementsAre("- ファイル検索処理を完了しました.（検索条件が全くヒットしませんでした.）"));
  // The search must not leave the open document locked.
  EXPECT_FALSE(IsDocumentReadOnly(*test.documents[0]));
}

TEST_F(FileSearchTest, TakesAFolderAsItIsNamed) {
  mkdir((folder + "a^b;%PATH%").c_str(), 0700);
  test.WriteFile("a^b;%PATH%/x.c", "one");
  // A semicolon separates masks, but here it is part of a folder's name, and "%PATH%" must not be
  // replaced by the variable. The name has to work alone, with a slash, and in front of real
  // masks.
  for (const char* mask : {"a^b;%PATH%", "a^b;%PATH%/", "a^b;%PATH%/*.h;*.c"})
    EXPECT_THAT(Run<FindInFiles>(FileTask{
                    .searchText = "one", .target = FileSearchTarget::Folder, .fileMask = FromUtf8(folder + mask)}),
                Contains("a^b;%PATH%/x.c(1): one"))
        << mask;
}

// These are read in parts, which must not show.
TEST_F(FileSearchTest, FindsTheSameInLargeFiles) {
  std::string text;
  for (int i = 1; i <= 50'000; ++i) text += i % 20'000 == 1 ? "表示 one\r\n" : "表示 two\n";
  text += std::string(600'000, 'x') + "one\n表one";
  for (const std::uint8_t code : {JConvert::JCI_UTF8, JConvert::JCI_EUC, JConvert::JCI_UTF16LE}) {
    std::string bytes = JConvert::InnerToFile(FromUtf8(text), JConvert::JRPair(code, JConvert::JRI_LF));
    test.WriteFile("large", bytes);
    for (const char* sought : {"one", "(o)n[e]$"}) {
      std::string places;
      // The second search text is the expression, recognised by its bracket; the first is plain
      // text.
      const FileTask task{.searchText = sought,
                          .options = static_cast<std::uint8_t>(*sought == '(' ? 4 : 0),
                          .target = FileSearchTarget::Folder,
                          .fileMask = FromUtf8(folder + "large")};
      for (const std::string& line : Run<FindInFiles>(task)) places += line.substr(0, line.find(": ")) + " ";
      // Only the beginning is compared, as the closing message adds its own words.
      EXPECT_THAT(places, testing::StartsWith("large(1) large(20001) large(40001) large(50001) large(50002) "))
          << int{code} << sought;
    }
  }
}

// A thousand hits on a line of five megabytes would otherwise take five gigabytes.
TEST_F(FileSearchTest, HitsOnOneLineShareItsText) {
  std::string line;
  // Each of the thousand pieces has 5,001 bytes and one "x", so the line has 5,001,000 bytes and a
  // thousand hits.
  for (int i = 0; i < 1'000; ++i) line += "x" + std::string(5'000, '-');
  test.WriteFile("long", line);
  VirtualList view;
  messages.List().SetListView(&view);
  messages.List().SetFilterText("x-");
  FileTask task{.searchText = "x", .target = FileSearchTarget::Folder, .fileMask = FromUtf8(folder + "long")};
  FindInFiles search({.documents = test.host, .messages = messages}, task);
  bool ended = false;
  search.OnEnd = [&] { ended = true; };
  search.Start();
  while (!ended) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
  const auto& entries = messages.List().All();
  // A thousand hits and the closing message.
  ASSERT_EQ(entries.size(), 1'001u);
  // Equal addresses, not just equal texts: the first and the last hit point into the same copy of
  // the line.
  EXPECT_EQ(entries[0]->Text().data(), entries[999]->Text().data());
  // The list outlives the view, which is local to this test, so it has to let go of it here.
  messages.List().SetListView(nullptr);
}

TEST_F(FileSearchTest, StopsWithWhatWasFound) {
  for (int i = 0; i < 200; ++i) test.WriteFile(std::to_string(i), "x\n");
  FindInFiles search({.documents = test.host, .messages = messages},
                     {.searchText = "x", .target = FileSearchTarget::Folder, .fileMask = FromUtf8(folder)});
  bool ended = false;
  search.OnEnd = [&] { ended = true; };
  search.Start();
  // A search stopped right after its start still has to report its end, or the loop below would
  // not finish, and its last message has to say that it was interrupted.
  search.Stop();
  while (!ended) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
  EXPECT_THAT(ToUtf8(messages.List().All().back()->Text()), HasSubstr("中断されました"));
  // One that is deleted while it runs leaves nothing behind.
  FindInFiles another({.documents = test.host, .messages = messages},
                      {.searchText = "x", .target = FileSearchTarget::Folder, .fileMask = FromUtf8(folder)});
  // No events are processed after this, so the destructor meets a search whose end has not been
  // reported yet.
  another.Start();
}

TEST_F(FileSearchTest, ReplacesAndKeepsEverythingElse) {
  struct Row {
    const char *name, *sought, *replacement;
    // The same bits as in a search: 1 matches case, 4 is an expression, and 12 is an expression in
    // which blanks are skipped.
    int options;
    // Strings, as the UTF-16 rows contain zero bytes at which a plain pointer would end. Bytes
    // outside of a hit have to come back as they were, even the odd "z" that is only half a unit.
    std::string before, after;
  };
  // The file is written with "\n" and ends in "abc\n". Cutting off those four bytes and adding
  // "\n" gives the expected result for removing "abc".
  const std::string euc =
      JConvert::InnerToFile(FromUtf8("表示\r\nabc\r\n"), JConvert::JRPair(JConvert::JCI_EUC, JConvert::JRI_LF));
  // Lines keep their own ends, and a break that is inserted takes the end of the line it splits:
  // "1,2,3\r\n" becomes "1\r\n2\r\n3\r\n" between lines that end in "\n". Removing "b" from
  // "a\rb\nc\r\n" would put "\r" directly before "\n" and make one break out of two, so the
  // emptied line is ended with "\r\n".
  for (const Row& row : std::initializer_list<Row>{
           {"lf", "b", "BB", 1, "abba\nc\nb", "aBBBBa\nc\nBB"},
           {"mixed ends", "b", "x", 1, "a\nb\r\nc\r\n😀é\nb", "a\nx\r\nc\r\n😀é\nx"},
           {"mixed ends in UTF-16", "b", "x", 1, "\xFF\xFE\n\nb\0\n\0a\0\r\0\n\0b\0\r\0"s,
            "\xFF\xFE\n\nx\0\n\0a\0\r\0\n\0x\0\r\0"s},
           {"mixed ends in UTF-16BE", "b", "x", 1, "\xFE\xFF\0b\0\n\0a\0\r\0\n\0b"s, "\xFE\xFF\0x\0\n\0a\0\r\0\n\0x"s},
           {"joined mixed ends", "b\\n|,", "", 4, "a,,\n1b\r\nc\r\nd\r\n\nb\nb\nf", "a\n1c\r\nd\r\n\nf"},
           {"split mixed ends", ",", "\\n", 0, "a\n1,2,3\r\nc\nd,", "a\n1\r\n2\r\n3\r\nc\nd\n"},
           {"cut mixed ends", "\\n+", "\\n", 4, "a\n\r\nb\n\n\r\nc\r\nd\n", "a\nb\nc\r\nd\n"},
           {"cr before lf", "b", "", 1, "a\rb\nc\r\n", "a\r\r\nc\r\n"},
           {"mark", "b", "表", 1,
            "\xEF\xBB\xBF"
            "ab\n",
            "\xEF\xBB\xBF"
            "a表\n"},
           {"joined", "\\r\\n", "", 0, "a\nb\nc\n", "abc"},
           {"split", ",", "\\r\\n", 0, "a,b\nc", "a\nb\nc"},
           {"joined lf", "\\n", "", 0, "a\nb\nc\n", "abc"},
           {"lf in a lf file", "(?<=b\\n)(c)\\n", "$1\\n\\n", 4, "a\nb\nc\nd", "a\nb\nc\n\nd"},
           {"lf in a crlf file", "b(\\n)", "$1b\\n", 4, "a\r\nb\r\nc", "a\r\n\r\nb\r\nc"},
           {"plain lf in a crlf file", ",", "\\n", 0, "a,b\r\nc", "a\r\nb\r\nc"},
           {"empty lines", "\\n+", "\\n", 4, "a\n\n\nb\n", "a\nb\n"},
           {"empty hits at line ends", "(b\\n)?", "-", 4, "a\r\nb\r\n", "-a-\r\n-"},
           {"groups", "(foo)(?=bar)", "[$1]", 4, "foobar foo", "[foo]bar foo"},
           {"no operators", "foo", "[$&]", 4, "a Foo foo", "a [Foo] [foo]"},
           {"no operators but a blank", "a b", "[$&]", 12, "a b ab", "[a b] ab"},
           {"empty hits", "b*", "-", 4, "abb\n\n", "-a-\n\n"},
           {"empty hits in empty lines", "^(?=\\n)", "-", 4, "a\n\nb\n", "a\n-\nb\n"},
           {"euc", "abc", "", 0, euc, euc.substr(0, euc.size() - 4) + "\n"},
           {"euc with an accent", "b", "表", 1, "\x8f\xab\xb1 b\n", "\x8f\xab\xb1 \xc9\xbd\n"},
           {"half a unit of UTF-16", "b", "", 1,
            "\xFF\xFE"
            "a\0b\0z"s,
            "\xFF\xFE"
            "a\0z"s},
       }) {
    test.WriteFile(row.name, row.before);
    ReplaceTask task;
    task.searchText = row.sought;
    task.options = static_cast<std::uint8_t>(row.options);
    task.replaceText = FromUtf8(row.replacement);
    task.target = FileSearchTarget::Folder;
    // The mask is the full name of one file, so the rows written before are not changed again.
    task.fileMask = FromUtf8(folder + row.name);
    task.simulation = task.openEdited = true;  // then there is nothing to open
    Run<ReplaceInFiles>(task);
    // The simulation comes first and must leave the bytes alone; the same task then runs for real
    // on the untouched file.
    EXPECT_EQ(Bytes(row.name), row.before) << row.name;
    task.simulation = task.openEdited = false;
    Run<ReplaceInFiles>(task);
    EXPECT_EQ(Bytes(row.name), row.after) << row.name;
  }
}

TEST_F(FileSearchTest, LeavesFilesThatCannotHoldTheReplacement) {
  // The inner code is written as it is, which makes this a Shift JIS file. That code has no "é".
  const std::string sjis = FromUtf8("表示 a\r\n");
  test.WriteFile("sjis", sjis);
  ReplaceTask task;
  task.searchText = "a";
  task.target = FileSearchTarget::Folder;
  task.fileMask = FromUtf8(folder + "sjis");
  for (const std::string& text : {FromUtf8("é"), std::string("\1")}) {  // the file would be binary with it
    task.replaceText = text;
    EXPECT_THAT(Run<ReplaceInFiles>(task)[0], HasSubstr("エラー: "));
    // An error has to leave the file as it was, not partly replaced.
    EXPECT_EQ(Bytes("sjis"), sjis);
  }
}

TEST_F(FileSearchTest, ReplacesNothingOutsideOfTheFolderThroughALink) {
  mkdir((folder + "in").c_str(), 0700);
  test.WriteFile("out", "a");
  test.WriteFile("in/file", "a");
  // The target of a link is relative to the folder that holds it, so this leads to "out" beside
  // "in", and "up" leads to the folder above.
  ASSERT_EQ(symlink("../out", (folder + "in/link").c_str()), 0);
  ASSERT_EQ(symlink("..", (folder + "in/up").c_str()), 0);
  ReplaceTask task;
  task.searchText = "a";
  task.replaceText = "b";
  task.target = FileSearchTarget::Folder;
  task.fileMask = FromUtf8(folder + "in");
  task.subfolders = true;
  EXPECT_THAT(Run<ReplaceInFiles>(task), Contains(HasSubstr("in/link\" は、フォルダの外")));
  // "out" still holds "a" and only "in/file" has become "b".
  EXPECT_EQ(Bytes("out") + Bytes("in/file"), "ab");
}

// Such an expression takes for ever on some lines.
TEST_F(FileSearchTest, TellsWhereAnExpressionGetsLost) {
  test.WriteFile("file", "aab\naa\n" + std::string(60, 'a') + "b\naa\n");
  ReplaceTask task;
  task.searchText = "^(a+)+$";
  task.options = 4;
  task.replaceText = "x";
  task.target = FileSearchTarget::Folder;
  task.fileMask = FromUtf8(folder + "file");
  EXPECT_THAT(Run<FindInFiles>(task),
              ElementsAre("file(2): aa", "エラー: file: 3 行目で検索を中止しました。正規表現が複雑すぎます。",
                          HasSubstr("合計 1 箇所")));
  EXPECT_THAT(Run<ReplaceInFiles>(task),
              Contains(HasSubstr("1 個のファイルは、書き込み禁止かエラーのため置換できませんでした")));
  EXPECT_EQ(Bytes("file").size(), 72u);
}

TEST_F(FileSearchTest, ReplacesInOpenDocumentsAsOneStep) {
  const std::string name = test.WriteFile("a.txt", "a\nb a\nc\n");
  TMDIChildWrapper& document = test.OpenDocument(name);
  document.Activate();
  TMDIChildWrapper& locked = test.NewDocument(FromUtf8(folder + "locked.txt"), "a");
  // This document contains a hit, too, but it has to be skipped and counted in the closing
  // message.
  GetDocumentEditor(locked).SetReadOnly(true);
  ReplaceTask task;
  task.searchText = "a";
  task.replaceText = "x\\ny";
  task.target = FileSearchTarget::OpenFiles;
  // The places are those in the text that they lead to.
  task.simulation = true;
  EXPECT_THAT(Run<ReplaceInFiles>(task), IsSupersetOf({"a.txt(1): x  y", "a.txt(2): b x  y"}));
  task.simulation = false;
  // Starts the list afresh, so that item 1 below is the second hit of the real run.
  messages.ClearMessages();
  EXPECT_THAT(
      Run<ReplaceInFiles>(task),
      ElementsAre("a.txt(1): x  y", "a.txt(3): b x  y", "a.txt の計 2 箇所を置換しました.",
                  "locked.txt(1): ！書き込み禁止！ 置換せずにスキップしました.",
                  "- ファイル置換処理を完了しました.（1 個のファイルは、書き込み禁止かエラーのため置換できません"
                  "でした.）（合計 2 箇所を置換しました.）"));
  EXPECT_EQ(messages.List().GetItem(1)->GetCurrentLine(), 3);
  TEditor& editor = GetDocumentEditor(document);
  EXPECT_EQ(editor.Lines().GetTextStr(), "x\r\ny\r\nb x\r\ny\r\nc\r\n");
  // The document must be open for editing again after the run.
  EXPECT_FALSE(editor.ReadOnly());
  // Only the document is changed; the file keeps its text and its own line ends until it is saved.
  EXPECT_EQ(Bytes("a.txt"), "a\nb a\nc\n");
  // One undo has to take back both replacements.
  document.Window()->Undo();
  EXPECT_EQ(editor.Lines().GetTextStr(), "a\r\nb a\r\nc\r\n");
}

}  // namespace
}  // namespace vexlor
