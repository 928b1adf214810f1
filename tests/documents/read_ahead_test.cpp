#include "documents/read_ahead.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {
namespace {

class ReadAheadTest : public testing::Test {
 protected:
  std::string Path(const std::string& name) const { return FromUnicode(dir_.path()) + "/" + name; }
  void Put(const std::string& name, const std::string& text) { std::ofstream(Path(name), std::ios::binary) << text; }
  // The file when the reader has got it; a file that it has not come to yet is handed back to the caller.
  std::unique_ptr<ReadAheadFile> Fetch(const std::string& name, bool wait = true) {
    if (wait) QThread::msleep(200);
    return cache_.FindStream(Path(name));
  }

  QTemporaryDir dir_;
  TFileReadAheadCache cache_;
  std::shared_ptr<TFileReadAheadThread> reader_ = cache_.AddThread();
};

TEST_F(ReadAheadTest, HandsOverTheTextAndItsCode) {
  Put("a.txt", u"日本語\n"_s.toStdString());
  Put("binary", std::string("\0\1\2\0", 4));
  reader_->AddFile(Path("a.txt"));
  const auto raw = Fetch("a.txt");
  ASSERT_TRUE(raw);
  EXPECT_FALSE(raw->converted);
  EXPECT_FALSE(Fetch("a.txt", false));

  reader_->StartConversion();
  for (const char* name : {"a.txt", "binary", "missing"}) reader_->AddFile(Path(name));
  const auto text = Fetch("a.txt");
  ASSERT_TRUE(text);
  EXPECT_TRUE(text->converted);
  EXPECT_EQ(ToUnicode(text->text), u"日本語\r\n"_s);
  EXPECT_EQ(text->converter.Codes(), JConvert::JRPair(JConvert::JCI_UTF8, JConvert::JRI_LF));
  const auto binary = Fetch("binary");
  ASSERT_TRUE(binary);
  EXPECT_TRUE(binary->converter.WasBinary);
  EXPECT_FALSE(binary->converted);
  EXPECT_FALSE(Fetch("missing"));
}

TEST_F(ReadAheadTest, NeverHandsOverWhatHasChangedSince) {
  Put("a.txt", "old");
  Put("b.txt", "old");
  reader_->AddFile(Path("a.txt"));
  reader_->AddFile(Path("b.txt"));
  QThread::msleep(200);
  Put("a.txt", "new");
  WriteFileSafely(Path("b.txt"), "new");
  EXPECT_FALSE(Fetch("a.txt"));
  EXPECT_FALSE(Fetch("b.txt"));
  reader_->AddFile(Path("a.txt"));
  const auto again = Fetch("a.txt");
  ASSERT_TRUE(again);
  EXPECT_EQ(again->text, "new");
}

TEST_F(ReadAheadTest, APipeHoldsNobodyUp) {
  mkfifo(Path("pipe").c_str(), 0600);
  Put("a.txt", "text");
  reader_->AddFile(Path("pipe"));
  reader_->AddFile(Path("a.txt"));
  EXPECT_FALSE(Fetch("pipe", false));
  EXPECT_TRUE(Fetch("a.txt"));
  reader_.reset();
  EXPECT_FALSE(Fetch("a.txt", false));
}

}  // namespace
}  // namespace vexlor
