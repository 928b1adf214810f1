// Streams, and the character codes and line ends of what they hold.

#include "foundation/streams.h"

#include "foundation/character_codes.h"
#include "foundation/file_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/script_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Has no limit on its growth, unlike OpenMemoryForScript. The caller owns the stream and ends it
// with StreamClose.
TStream* StreamOpenMemory() {
  return new TVectorStream;
}

// A script's stream grows no further than its variables do.
class ScriptMemory : public TVectorStream {
 public:
  // The check runs before the base class acts, so a size that it refuses by throwing leaves the
  // stream as it was.
  void SetSize(int64_t size) override {
    SessionInterpreter::CheckGrowth(size);
    TVectorStream::SetSize(size);
  }
  int64_t Write(const void* data, int64_t count) override {
    // Checks where the write would end: 50 bytes written at position 100 are checked as 150, even
    // if the stream is already longer.
    SessionInterpreter::CheckGrowth(Position() + count);
    return TVectorStream::Write(data, count);
  }
};

TStream* OpenMemoryForScript() {
  return new ScriptMemory;
}

TStream* StreamTemporaryFile() {
  std::string name;
  const int file = CreateTemporaryFile(name);
  // Null tells that no file could be made. Otherwise the stream takes over the descriptor and gets
  // the name, which it needs to delete the file at its end.
  if (file < 0) return nullptr;
  auto* const stream = new TFileStreamEx(file, name);
  stream->DeleteOnDestroy = true;
  return stream;
}

TStream* StreamOpenFile(std::string_view name, int32_t mode) {
  // release hands the stream to the caller, so it lives until StreamClose.
  return OpenFileStreamEx(FullFileName(name), mode, true).release();
}

void StreamClose(TStream* stream) {
  // The handle is removed first, so that it never stands for a deleted stream.
  Handles().Remove(stream);
  delete stream;
}

int32_t StreamGetPosition(TStream& stream) {
  // Positions and sizes pass through 32 bits here, so the results hold for streams of up to
  // 2147483647 bytes.
  return static_cast<int32_t>(stream.Position());
}

void StreamSetPosition(TStream& stream, int32_t position) {
  stream.Seek(position, soBeginning);
}

int32_t StreamGetSize(TStream& stream) {
  return static_cast<int32_t>(stream.Size());
}

void StreamSetSize(TStream& stream, int32_t size) {
  // A negative size counts as 0 and empties the stream.
  stream.SetSize(std::max(size, 0));
}

int32_t StreamSeek(TStream& stream, int32_t offset, int32_t origin) {
  // The origin is held between 0 and 2 before it becomes a SeekOrigin: 7 acts as 2, and -1 as 0.
  return static_cast<int32_t>(stream.Seek(offset, static_cast<SeekOrigin>(std::clamp<int32_t>(origin, 0, 2))));
}

// Zero means the whole source from its start.
int32_t StreamCopyFrom(TStream& target, TStream& source, int32_t count) {
  // Any count but zero starts at the source's present position. A negative one never enters the
  // loop and gives 0.
  int64_t left = count;
  if (count == 0) {
    source.Seek(0, soBeginning);
    left = source.Size();
  }
  // The block is as large as the copy but at most 1 MiB, so 3000000 bytes go in rounds of 1048576,
  // 1048576 and 902848 when each read is full. The lower bound of 1 keeps a negative count from
  // turning into a huge size.
  std::string block(static_cast<size_t>(std::clamp<int64_t>(left, 1, 1 << 20)), '\0');
  int64_t copied = 0;
  while (copied < left) {
    const int64_t read = source.Read(block.data(), std::min<int64_t>(left - copied, block.size()));
    // The source may end early, and then the result is less than the count asked for.
    if (read <= 0) break;
    // Only the bytes just read are written, as the rest of the block may be left from the round
    // before.
    target.WriteBuffer(std::string_view(block).substr(0, read));
    copied += read;
  }
  return static_cast<int32_t>(copied);
}

void StreamReadBuffer(TStream& stream, std::string& buffer, int32_t count) {
  // The buffer isn't enlarged, so the script must give it its size beforehand. The size is cast to
  // a signed type so that a negative count stays negative; it passes the check and then reads
  // nothing.
  if (count > static_cast<int64_t>(buffer.size()))
    throw ERangeError(
        FromUnicode(u"StreamReadBuffer の読み込みバイトサイズが配列変数のサイズをオーバーフローしています。"
                    u"事前に配列変数のバッファを確保してください。"));
  if (count > 0) stream.Read(buffer.data(), count);
}

void StreamWriteBuffer(TStream& stream, std::string_view buffer, int32_t count) {
  if (count > static_cast<int64_t>(buffer.size()))
    throw ERangeError(
        FromUnicode(u"StreamWriteBuffer の書き込みバイトサイズが配列変数のサイズをオーバーフローしています。"
                    u"バッファのサイズを超えない値を指定してください。"));
  // Writes the first count bytes of the buffer; zero or less writes nothing.
  if (count > 0) stream.WriteBuffer(buffer.substr(0, count));
}

// For plug-ins, which know their buffers. The result is the count.
int32_t ReadBuffer(TStream& stream, void* buffer, int32_t count) {
  // The position is kept so that a read that fails halfway can be undone and tried again with a
  // smaller count. A count of zero or less reads nothing and is returned unchanged.
  const int64_t position = stream.Position();
  try {
    if (count > 0) stream.ReadBuffer(buffer, count);
  } catch (...) {
    stream.Seek(position, soBeginning);  // what there is can still be read
    throw;
  }
  return count;
}

int32_t WriteBuffer(TStream& stream, void* buffer, int32_t count) {
  // The caller answers for the buffer holding count bytes, as the pointer brings no size with it.
  if (count > 0) stream.WriteBuffer({static_cast<const char*>(buffer), static_cast<size_t>(count)});
  return count;
}

using JConvert::JRPair;

// Keeps the lowest eight bits: 257 becomes 1, and -1 becomes 255.
uint8_t Byte(int32_t number) {
  return static_cast<uint8_t>(number);
}

// Packs a code and a line break into the one number that JConvert takes; CodeOf and BreakOf take
// it apart again.
uint16_t Pair(int32_t code, int32_t lineBreak) {
  return JRPair(Byte(code), Byte(lineBreak));
}

// Looking at a stream doesn't move it.
template <class Work>
auto Look(TStream& stream, Work work) {
  // The result is worked out before the stream goes back, and held by value, so it no longer
  // depends on the position.
  const int64_t position = stream.Position();
  const auto result = work(StreamByteArray(stream));
  stream.Seek(position, soBeginning);
  return result;
}

int32_t CheckJCode(TStream& stream, bool quick) {
  return Look(stream, [&](StreamByteArray input) { return JConvert::CheckJCode(quick, input); });
}

int32_t CheckRCode(TStream& stream, bool quick) {
  return Look(stream, [&](StreamByteArray input) { return JConvert::CheckRCode(quick, input); });
}

// Fills both results from a single look, so code and line break come from the same reading of the
// stream.
void CheckJRCode(TStream& stream, int32_t& code, int32_t& lineBreak, bool quick) {
  const uint16_t pair =
      Look(stream, [&](StreamByteArray input) { return JConvert::CheckJRCode(nullptr, quick, true, input); });
  code = JConvert::CodeOf(pair);
  lineBreak = JConvert::BreakOf(pair);
}

int32_t CheckBOM(TStream& stream) {
  return Look(stream, [](StreamByteArray input) { return JConvert::CheckBOM(input); });
}

// In the Strict functions the caller names the code and line break of the source; the others pass
// on only the target's and quick. JConvert wants the target's settings before the source's and the
// target stream before the source stream, the reverse of the order here, so take care when
// changing a call.
void StrictConvertJCode(TStream& source, TStream& target, int32_t code, int32_t lineBreak, int32_t targetCode) {
  JConvert::StrictConvertJCode(Byte(targetCode), Pair(code, lineBreak), StreamByteArray(target),
                               StreamByteArray(source));
}

void ConvertJCode(TStream& source, TStream& target, int32_t targetCode, bool quick) {
  JConvert::ConvertJCode(Byte(targetCode), quick, StreamByteArray(target), StreamByteArray(source));
}

void StrictConvertRCode(TStream& source, TStream& target, int32_t code, int32_t lineBreak, int32_t targetBreak) {
  JConvert::StrictConvertRCode(Byte(targetBreak), Pair(code, lineBreak), StreamByteArray(target),
                               StreamByteArray(source));
}

void ConvertRCode(TStream& source, TStream& target, int32_t targetBreak, bool quick) {
  JConvert::ConvertRCode(Byte(targetBreak), quick, StreamByteArray(target), StreamByteArray(source));
}

void StrictConvertJRCode(TStream& source, TStream& target, int32_t code, int32_t lineBreak, int32_t targetCode,
                         int32_t targetBreak) {
  // Both pairs have the same type, so the compiler wouldn't notice if they were swapped: the
  // target's comes first.
  JConvert::StrictConvertJRCode(Pair(targetCode, targetBreak), Pair(code, lineBreak), StreamByteArray(target),
                                StreamByteArray(source));
}

void ConvertJRCode(TStream& source, TStream& target, int32_t targetCode, int32_t targetBreak, bool quick) {
  JConvert::ConvertJRCode(quick, Pair(targetCode, targetBreak), StreamByteArray(target), StreamByteArray(source));
}

// Doesn't go through Look, so the source stays where the reading left it and the next call goes on
// from there.
void ReadLine(TStream& source, TStream& target, int32_t code, int32_t lineBreak, bool keepBreak) {
  JConvert::ReadLine(keepBreak, Pair(code, lineBreak), StreamByteArray(target), StreamByteArray(source));
}

void WriteBOM(TStream& stream, int32_t kind) {
  // A number outside the known marks writes nothing, and the check has to come before the cast.
  if (kind >= JConvert::bomUtf8 && kind <= JConvert::bomUtf16BE)
    JConvert::WriteBOM(static_cast<JConvert::ByteOrderMark>(kind), StreamByteArray(stream));
}

}  // namespace

// Holds the functions that are the same for plug-ins and the interface. Opening memory and the two
// buffer calls are left out, because they differ by caller.
#define STREAM_NAMES(ONE)                                \
  ONE(VXStreamTemporaryFile, StreamTemporaryFile)        \
  ONE(VXStreamOpenFile, StreamOpenFile)                  \
  ONE(VXStreamClose, StreamClose)                        \
  ONE(VXStreamGetPosition, StreamGetPosition)            \
  ONE(VXStreamSetPosition, StreamSetPosition)            \
  ONE(VXStreamGetSize, StreamGetSize)                    \
  ONE(VXStreamSetSize, StreamSetSize)                    \
  ONE(VXStreamSeek, StreamSeek)                          \
  ONE(VXStreamCopyFrom, StreamCopyFrom)                  \
  ONE(VXJStreamCheckJCode, CheckJCode)                   \
  ONE(VXJStreamCheckRCode, CheckRCode)                   \
  ONE(VXJStreamCheckJRCode, CheckJRCode)                 \
  ONE(VXJStreamCheckBOM, CheckBOM)                       \
  ONE(VXJStreamStrictConvertJCode, StrictConvertJCode)   \
  ONE(VXJStreamConvertJCode, ConvertJCode)               \
  ONE(VXJStreamStrictConvertRCode, StrictConvertRCode)   \
  ONE(VXJStreamConvertRCode, ConvertRCode)               \
  ONE(VXJStreamStrictConvertJRCode, StrictConvertJRCode) \
  ONE(VXJStreamConvertJRCode, ConvertJRCode)             \
  ONE(VXJStreamReadLine, ReadLine)                       \
  ONE(VXJStreamWriteBOM, WriteBOM)

// Plug-ins get memory without a limit and buffers as bare pointers. Scripts get ScriptMemory and
// the versions that check the buffer's size.
ANY_THREAD_FUNCTION(VXStreamOpenMemory, StreamOpenMemory)
ANY_THREAD_FUNCTION(VXStreamReadBuffer, ReadBuffer)
ANY_THREAD_FUNCTION(VXStreamWriteBuffer, WriteBuffer)
STREAM_NAMES(ANY_THREAD_FUNCTION)

void AddStreams() {
  INTERFACE_FUNCTION(VXStreamOpenMemory, OpenMemoryForScript)
  STREAM_NAMES(INTERFACE_FUNCTION)
  Script<OpenMemoryForScript>("StreamOpenMemory");
  // Scripts know these without the VX in front, so they are written out one by one. A function
  // added to STREAM_NAMES reaches scripts only if it gets a line here as well.
  Script<StreamTemporaryFile>("StreamTemporaryFile");
  Script<StreamOpenFile>("StreamOpenFile");
  Script<StreamClose>("StreamClose");
  Script<StreamGetPosition>("StreamGetPosition");
  Script<StreamSetPosition>("StreamSetPosition");
  Script<StreamGetSize>("StreamGetSize");
  Script<StreamSetSize>("StreamSetSize");
  Script<StreamSeek>("StreamSeek");
  Script<StreamCopyFrom>("StreamCopyFrom");
  // The two versions that work on a script's own variable are registered under this name and the
  // next, and nowhere else.
  Script<StreamReadBuffer>("StreamReadBuffer");
  Script<StreamWriteBuffer>("StreamWriteBuffer");
  Script<CheckJCode>("JStreamCheckJCode");
  Script<CheckRCode>("JStreamCheckRCode");
  Script<CheckJRCode>("JStreamCheckJRCode");
  Script<CheckBOM>("JStreamCheckBOM");
  Script<StrictConvertJCode>("JStreamStrictConvertJCode");
  Script<ConvertJCode>("JStreamConvertJCode");
  Script<StrictConvertRCode>("JStreamStrictConvertRCode");
  Script<ConvertRCode>("JStreamConvertRCode");
  Script<StrictConvertJRCode>("JStreamStrictConvertJRCode");
  Script<ConvertJRCode>("JStreamConvertJRCode");
  Script<ReadLine>("JStreamReadLine");
  Script<WriteBOM>("JStreamWriteBOM");
}

}  // namespace vexlor
