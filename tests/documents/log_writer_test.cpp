/*
 * Feeds lines to log writers that work on a thread of their own, then reads the files back. The
 * fixture's tests call Flush() before they read, or destroy the writers, because a queued line
 * need not be in the file yet.
 */
#include "documents/log_writer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/text.h"

namespace vexlor {
namespace {

class LogWriterTest : public testing::Test {
 protected:
  std::string Path(const std::string& name) const { return dir_.path().toStdString() + "/" + name; }
  std::string Read(const std::string& name) const {
    std::ifstream in(Path(name), std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }

  QTemporaryDir dir_;
  TAsyncLogWriterThread log_;
};

TEST_F(LogWriterTest, WritesLinesInOrderToTheFileOfTheirTime) {
  // Without a file name a line is refused.
  EXPECT_FALSE(log_.PutLine("nowhere"));
  log_.SetFileName(Path("a.log"));
  EXPECT_TRUE(log_.PutTimeLine("abc", false, QDateTime({2024, 1, 2}, {3, 4, 5, 6})));
  // File name and line end are those in force when a line is put in, not when it is written. So
  // "abc" keeps its CR LF, and the change to b.log leaves both earlier lines in a.log.
  log_.SetLineEnd("\n");
  log_.PutLine("plain");
  log_.SetFileName(Path("b.log"));
  log_.PutLine("second file");
  EXPECT_TRUE(log_.Flush());
  EXPECT_EQ(Read("a.log"), "2024/01/02 03:04:05.006 abc\r\nplain\n");
  EXPECT_EQ(Read("b.log"), "second file\n");
}

TEST_F(LogWriterTest, ALogKeepsItsCode) {
  // With this much ASCII on both sides, the one telling character lies far from either end of the
  // log.
  const std::string ascii(200000, 'a');
  const struct {
    const char* what;
    std::string before, added;
  } cases[] = {
      {"new", "", "\x93\xfa\x96\x7b\n\x93\xfa\x96\x7b\n"},
      {"UTF-8", "語\n", "日本\n日本\n"},
      {"UTF-8 behind much ASCII", ascii + "\n語\n" + ascii + "\n", "日本\n日本\n"},
      {"EUC", "\xa4\xf2\n", "\xc6\xfc\xcb\xdc\n\xc6\xfc\xcb\xdc\n"},
      {"Shift-JIS", "\x82\xf0\n", "\x93\xfa\x96\x7b\n\x93\xfa\x96\x7b\n"},
  };
  log_.SetLineEnd("\n");
  log_.SetFileName(Path("a.log"));
  for (const auto& item : cases) {
    std::ofstream(Path("a.log"), std::ios::binary) << item.before;
    // The second round meets a log that already holds the writer's own addition and has to keep to
    // the same code. A new log gets Shift-JIS.
    for (int i = 0; i < 2; ++i) {
      log_.PutLine(FromUnicode(u"日本"));
      log_.Flush();
    }
    EXPECT_EQ(Read("a.log").substr(item.before.size()), item.added) << item.what;
    std::filesystem::remove(Path("a.log"));
  }
  // A log that was ASCII takes the code of what others add.
  log_.PutLine("abc");
  log_.Flush();
  std::ofstream(Path("a.log"), std::ios::app) << "語\n";
  log_.PutLine(FromUnicode(u"日本"));
  log_.Flush();
  EXPECT_EQ(Read("a.log"), "abc\n語\n日本\n");
}

TEST_F(LogWriterTest, TriesAgainAfterAFailure) {
  log_.SetFileName(Path("later/a.log"));
  log_.PutLine("lost");
  // Flush() reports true although the folder does not exist and the line is lost.
  EXPECT_TRUE(log_.Flush());
  std::filesystem::create_directory(Path("later"));
  log_.PutLine("written");
  log_.Flush();
  // The next line has to create the file anew; a handle kept open would go on writing to the
  // removed one.
  std::filesystem::remove(Path("later/a.log"));
  log_.PutLine("new file");
  log_.Flush();
  EXPECT_EQ(Read("later/a.log"), "new file\r\n");
}

TEST_F(LogWriterTest, SeveralWritersShareAFile) {
  const std::string line(100, 'x');
  {
    // The writers are destroyed at the end of the block, which has to write out whatever is still
    // queued before the file is read.
    std::vector<std::unique_ptr<TAsyncLogWriterThread>> writers(4);
    for (auto& writer : writers) {
      // The queue is short, so that whoever logs has to wait for room.
      writer = std::make_unique<TAsyncLogWriterThread>(10);
      writer->SetFileName(Path("a.log"));
    }
    for (int i = 0; i < 1000; ++i)
      for (auto& writer : writers) ASSERT_TRUE(writer->PutLine(line));
  }
  std::string all;
  // All lines are equal, so the order among the writers does not matter, but a lost, doubled or
  // torn line shows.
  for (int i = 0; i < 4000; ++i) all += line + "\r\n";
  EXPECT_EQ(Read("a.log"), all);
}

}  // namespace
}  // namespace vexlor
