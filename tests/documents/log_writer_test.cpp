#include "documents/log_writer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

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
  EXPECT_FALSE(log_.PutLine("nowhere"));
  log_.SetFileName(Path("a.log"));
  EXPECT_TRUE(log_.PutTimeLine("abc", false, QDateTime({2024, 1, 2}, {3, 4, 5, 6})));
  log_.SetLineEnd("\n");
  log_.PutLine("plain");
  log_.SetFileName(Path("b.log"));
  log_.PutLine("second file");
  EXPECT_TRUE(log_.Flush());
  EXPECT_EQ(Read("a.log"), "2024/01/02 03:04:05.006 abc\r\nplain\n");
  EXPECT_EQ(Read("b.log"), "second file\n");
}

TEST_F(LogWriterTest, TriesAgainAfterAFailure) {
  log_.SetFileName(Path("later/a.log"));
  log_.PutLine("lost");
  EXPECT_TRUE(log_.Flush());
  std::filesystem::create_directory(Path("later"));
  log_.PutLine("written");
  log_.Flush();
  std::filesystem::remove(Path("later/a.log"));
  log_.PutLine("new file");
  log_.Flush();
  EXPECT_EQ(Read("later/a.log"), "new file\r\n");
}

TEST_F(LogWriterTest, SeveralWritersShareAFile) {
  const std::string line(100, 'x');
  {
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
  for (int i = 0; i < 4000; ++i) all += line + "\r\n";
  EXPECT_EQ(Read("a.log"), all);
}

}  // namespace
}  // namespace vexlor
