/*
 * Opens, reads, writes and closes real files, in-memory streams, a windowed cursor and line
 * feeders, and checks results, positions and errors at each step. The stream tests share a fixture
 * that supplies paths in a temporary folder, so a test usually creates a file, works on it through
 * one stream and reads it back through a second. The cursor and the feeders sit on top of a stream
 * or a list and move its position. For that reason several checks depend on the order of the calls
 * before them.
 */
#include "foundation/streams.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "foundation/byte_cursor.h"
#include "foundation/line_feeders.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

using namespace std::string_literals;

// gtest builds a new fixture for each test, so each gets an empty folder of its own, and the name
// "a" can be used again without clashes.
class Streams : public testing::Test {
 protected:
  std::string Path(const char* name) { return FromUnicode(folder_.filePath(QString::fromUtf8(name))); }
  // The stream is a temporary that dies at the end of the statement, so the file is closed again
  // on return. With true as last argument a failed opening throws, so there is no null to
  // dereference.
  std::string Content(const std::string& path) { return OpenFileStreamEx(path, fmOpenRead, true)->ReadRest(); }
  void Create(const std::string& path, std::string_view content) {
    OpenFileStreamEx(path, fmCreate, true)->WriteBuffer(content);
  }

 private:
  QTemporaryDir folder_;
};

TEST_F(Streams, WhatCannotBeOpenedSaysSo) {
  std::string missing = Path("無い.txt"), pipe = Path("pipe"), folder = Path("folder");
  // A plain blocking open of a FIFO for reading waits for a writer. If the opening did not guard
  // against that, this test would hang rather than fail.
  ASSERT_EQ(mkfifo(ToUtf8(pipe).c_str(), 0600), 0);
  ASSERT_EQ(mkdir(ToUtf8(folder).c_str(), 0700), 0);
  // /dev/null exists and can be read, so its refusal, like that of the pipe and the folder, comes
  // from its not being a regular file.
  for (const std::string& name : {missing, pipe, folder, "/dev/null"s}) {
    EXPECT_EQ(OpenFileStreamEx(name, fmOpenRead, false), nullptr);
    try {
      OpenFileStreamEx(name, fmOpenRead, true);
      // Records the failure without leaving the test, so the remaining names are still tried.
      ADD_FAILURE();
    } catch (const EFOpenError& error) {
      EXPECT_EQ(ToUnicode(error.Message()),
                ToUnicode(FromUnicode(u"ファイル 『") + name + FromUnicode(u"』 は、開けません。")));
    }
  }
  EXPECT_THROW(OpenFileStreamEx(folder, fmCreate, true), EFCreateError);
  EXPECT_THROW(OpenFileStreamEx(pipe, -1, true), EFCreateError);
}

TEST_F(Streams, OneWriterAtATime) {
  std::string path = Path("a");
  Create(path, "old");
  auto writer = OpenFileStreamEx(path, fmOpenReadWrite | fmShareExclusive, true);
  // Nothing may happen to the file before it is known that nobody writes.
  EXPECT_THROW(OpenFileStreamEx(path, fmCreate, true), EFCreateError);
  // Reading stays possible beside the exclusive writer, and the old content shows that the refused
  // fmCreate did not truncate the file first.
  EXPECT_EQ(Content(path), "old");
  writer.reset();
  EXPECT_NE(OpenFileStreamEx(path, fmCreate, false), nullptr);
}

TEST_F(Streams, DigestFollowsTheBytes) {
  std::string path = Path("a");
  auto stream = OpenFileStreamEx(path, fmCreate, true);
  // Set before the first write, so that the digest covers both pieces as one text, "123456789".
  stream->KeepMD5 = true;
  stream->WriteBuffer("12345");
  stream->WriteBuffer("6789");
  EXPECT_TRUE(stream->Close());
  // Closing twice is allowed and repeats the result. Only after that is a write refused with -1.
  EXPECT_TRUE(stream->Close());
  EXPECT_EQ(stream->Digest.hex_digest(), "25f9e794323b453885f5181f1b624d0b");
  EXPECT_EQ(stream->Write("x", 1), -1);
  // The flag still counts after Close: the file goes when the object is destroyed, not when its
  // descriptor is closed.
  stream->DeleteOnDestroy = true;
  stream.reset();
  EXPECT_EQ(OpenFileStreamEx(path, fmOpenRead, false), nullptr);
}

TEST_F(Streams, ClosingTellsThatTheDiskWasFull) {
  TBufferedFileStreamEx stream(open("/dev/full", O_WRONLY), "/dev/full", 8);
  // Every write to /dev/full fails for want of space. The 4 bytes fit into the buffer of 8, so
  // this call still succeeds and the error can first appear when Close empties the buffer.
  EXPECT_EQ(stream.WriteBuffered("1234", 4), 4);
  EXPECT_FALSE(stream.Close());
  TFileStreamEx plain(open("/dev/full", O_WRONLY), "/dev/full");
  EXPECT_THROW(plain.WriteBuffer("1234"), EWriteError);
  // The error was already thrown by WriteBuffer, yet Close must report it too.
  EXPECT_FALSE(plain.Close());
}

TEST_F(Streams, BufferedReadingAndWritingMix) {
  std::string path = Path("a");
  Create(path, "0123456789");
  auto stream = OpenBufferedFileStreamEx(path, fmOpenReadWrite, 4, true);
  char bytes[10];
  EXPECT_EQ(stream->Read(bytes, 2), 2);
  EXPECT_EQ(stream->Position(), 2);
  // The plain write lands where reading stopped, not behind the block read ahead.
  EXPECT_EQ(stream->Write("ab", 2), 2);
  EXPECT_EQ(stream->Read(bytes, 1), 1);
  EXPECT_EQ(bytes[0], '4');
  EXPECT_EQ(stream->Seek(-1, soCurrent), 4);
  // The position is 4 after the seek, so the five bytes cover 4 to 8 and leave the position at 9.
  // The read that follows must see the file behind them, where only the "9" is left: 1 byte of the
  // 10 asked for.
  EXPECT_EQ(stream->WriteBuffered("cdefg", 5), 5);
  EXPECT_EQ(stream->Position(), 9);
  EXPECT_EQ(stream->Read(bytes, 10), 1);
  EXPECT_EQ(bytes[0], '9');
  stream.reset();
  EXPECT_EQ(Content(path), "01abcdefg9");
}

TEST_F(Streams, MemoryGrowsWithWrites) {
  TVectorStream stream;
  EXPECT_EQ(stream.Write("abc", 3), 3);
  stream.Seek(1, soBeginning);
  // Overwrites "bc" and grows the memory by one byte, as writing starts at 1 and ends at 4.
  stream.Write("XYZ", 3);
  EXPECT_EQ(stream.GetMemory(), "aXYZ");
  // Goes one past the end, to 5. The write there fills the gap at 4 with a zero byte, which the s
  // suffix keeps in the expected text.
  stream.Seek(1, soEnd);
  stream.Write("!", 1);
  EXPECT_EQ(stream.GetMemory(), "aXYZ\0!"s);
  stream.SetSize(2);
  // Shrinking pulls the position back from 6 to the new end, so that the next read finds nothing.
  EXPECT_EQ(stream.Position(), 2);
  char byte;
  EXPECT_EQ(stream.Read(&byte, 1), 0);
  stream.SaveToFile(Path("a"));
  TVectorStream copy;
  copy.LoadFromFile(Path("a"));
  EXPECT_EQ(copy.GetMemory(), "aX");
  EXPECT_EQ(LoadFileToVectorStream(Path("a"), fmOpenRead, true)->GetMemory(), "aX");
}

TEST_F(Streams, CursorReadsAndWritesThroughItsWindow) {
  TVectorStream stream;
  stream.GetMemory() = "..0123456789";
  stream.Seek(2, soBeginning);
  {
    StreamByteArray cursor(stream, 4);
    // Indexes count from where the stream stood when the cursor was made: 12 bytes less the 2
    // dots.
    EXPECT_EQ(cursor.Size(), 10);
    EXPECT_EQ(cursor.ReadByte(), '0');
    // Copies share one index. The write through the copy moves it from 1 to 2, and the next read
    // through the original gives "2".
    StreamByteArray copy = cursor;
    copy.WriteByte('a');
    EXPECT_EQ(cursor.ReadByte(), '2');
    // Going back before the window is written must not lose what was written.
    cursor.SetIndex(9);
    // A std::string is used because looping over the bare literal would write its closing zero
    // byte as well.
    for (char byte : "xyz"s) cursor.WriteByte(byte);
    cursor.Rewind();
    EXPECT_EQ(cursor.ReadByte(), '0');
    EXPECT_EQ(cursor.Size(), 12);
    // The index may stand at the end, 12, where reading fails, but not beyond it.
    EXPECT_THROW(cursor.SetIndex(13), ERangeError);
    cursor.SetIndex(12);
    EXPECT_THROW(cursor.ReadByte(), ERangeError);
    // Moves the index on to 4 as well, so "cdefgh" fills 4 to 9 and replaces the "x" written
    // before.
    cursor.WritableAt(3) = 'b';
    cursor.WriteBytes("cdefgh");
    cursor.SetIndex(3);
  }
  // Leaving the block destroys the cursors, which writes the window back and puts the stream at 2
  // + 3 = 5.
  EXPECT_EQ(stream.GetMemory(), "..0a2bcdefghyz");
  EXPECT_EQ(stream.Position(), 5);
}

TEST(LineFeeders, WindowSlidesOverAList) {
  std::vector<std::string> lines = {"0", "1", "2", "3", "4"};
  TStringsLineFeeder feeder([&] { return int(lines.size()); }, [&](int index) { return lines[index]; }, 3);
  feeder.Fill();
  EXPECT_EQ(feeder.GetText(), "0\r\n1\r\n2");
  feeder.Advance(1);
  EXPECT_EQ(feeder.GetText(), "1\r\n2\r\n3");
  feeder.Advance(3);
  EXPECT_EQ(feeder.GetTop(), 4);
  EXPECT_EQ(feeder.GetText(), "4");
  // Line numbers count from the top of the window, so 1 is outside although the list has five
  // lines.
  EXPECT_THROW(feeder.GetLine(1), ERangeError);
  feeder.Advance(1);
  EXPECT_EQ(feeder.GetFilledCount(), 0);
  EXPECT_EQ(feeder.GetTop(), 5);
}

TEST(LineFeeders, StreamsEndLinesInEveryWay) {
  TVectorStream stream;
  stream.GetMemory() = "a\r\nb\rc\n\nd";
  // So small a buffer parts CR from LF.
  for (int buffer : {2, 8192}) {
    // Both rounds read the same stream, which the first leaves at its end.
    stream.Seek(0, soBeginning);
    TStreamLineFeeder feeder(stream, 2, buffer);
    std::string all;
    for (feeder.Fill(); feeder.GetFilledCount() > 0; feeder.Advance(1)) all += feeder.GetLine(0) + "|";
    EXPECT_EQ(all, "a|b|c||d|");
    EXPECT_EQ(feeder.GetTop(), 5);
  }
}

TEST(LineFeeders, FilesArriveAsInnerText) {
  TVectorStream stream;
  stream.GetMemory() = "\xef\xbb\xbf\xe6\x97\xa5\r\n\xe6\x9c\xac\nx";
  TTextConverter converter;
  // The converter has to learn the encoding before the feeder uses it. It looks at the memory
  // directly, so the stream still stands at 0.
  converter.Recognize("", stream.GetMemory());
  TConvStreamLineFeeder feeder(stream, converter, 9);
  feeder.Fill();
  EXPECT_EQ(feeder.GetText(), FromUnicode(u"日\r\n本\r\nx"));
}

}  // namespace vexlor
