#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "foundation/streams.h"

namespace vexlor {

// Reads and writes single bytes of a stream through a small window. Copies share one cursor. Index 0 is where the
// stream stood at first; the last copy leaves the stream just behind the last byte read or written.
class StreamByteArray {
 public:
  explicit StreamByteArray(TStream& stream, int windowSize = 8192);

  // These raise ERangeError outside 0..Size().
  unsigned char ReadByte();
  void WriteByte(unsigned char byte);
  char& WritableAt(int64_t index);  // valid until the next call
  void SetIndex(int64_t index);

  int64_t GetIndex() const;
  int64_t Size() const;
  bool AtEnd() const { return GetIndex() >= Size(); }
  void Rewind();
  void Flush();
  int64_t CopyFrom(StreamByteArray& source, int64_t count);
  void ReadBytes(void* buffer, int64_t count);
  int64_t WriteBytes(std::string_view bytes);

  // The next bytes without moving: at least one, except at the end. Valid until the next call.
  std::string_view Peek();
  void Skip(int64_t count) { SetIndex(GetIndex() + count); }
  std::string ReadRest();

 private:
  struct Cursor;
  std::shared_ptr<Cursor> cursor_;
};

}  // namespace vexlor
