#include "foundation/byte_cursor.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

struct StreamByteArray::Cursor {
  Cursor(TStream& stream, int windowSize)
      : stream(stream), base(stream.Position()), size(stream.Size() - base), windowSize(windowSize) {}

  ~Cursor() {
    // The stream may fail here; nobody is left to hear of it.
    try {
      Flush();
      stream.Seek(base + index, soBeginning);
    } catch (const Exception&) {
    }
  }

  bool InWindow() const { return index >= start && index < start + static_cast<int64_t>(window.size()); }

  void Flush() {
    if (!dirty) return;
    dirty = false;
    stream.Seek(base + start, soBeginning);
    stream.WriteBuffer(window);
  }

  void Drop() {
    Flush();
    window.clear();
  }

  // Makes the window hold the byte at the index.
  void Load() {
    if (InWindow()) return;
    Drop();
    start = index;
    window.resize(std::min<int64_t>(windowSize, size - index));
    stream.Seek(base + index, soBeginning);
    stream.ReadBuffer(window.data(), window.size());
  }

  TStream& stream;
  const int64_t base;
  int64_t size;
  const int windowSize;
  int64_t index = 0;
  std::string window;  // the bytes from `start` on
  int64_t start = 0;
  bool dirty = false;
};

namespace {

void CheckRange(bool inside) {
  if (!inside) throw ERangeError(FromUnicode(u"数値の値が許される範囲を超えています。"));
}

}  // namespace

StreamByteArray::StreamByteArray(TStream& stream, int windowSize)
    : cursor_(std::make_shared<Cursor>(stream, windowSize)) {}

unsigned char StreamByteArray::ReadByte() {
  CheckRange(cursor_->index < cursor_->size);
  cursor_->Load();
  return cursor_->window[cursor_->index++ - cursor_->start];
}

void StreamByteArray::WriteByte(unsigned char byte) {
  WritableAt(cursor_->index) = byte;
}

char& StreamByteArray::WritableAt(int64_t index) {
  Cursor& cursor = *cursor_;
  CheckRange(index >= 0 && index <= cursor.size);
  cursor.index = index;
  if (!cursor.InWindow()) {
    // The window goes on behind its last byte as long as there is room.
    int64_t length = cursor.window.size();
    if (index != cursor.start + length || length >= cursor.windowSize) {
      cursor.Drop();
      cursor.start = index;
    }
    cursor.window.push_back('\0');
    cursor.size = std::max(cursor.size, index + 1);
  }
  cursor.dirty = true;
  ++cursor.index;
  return cursor.window[index - cursor.start];
}

void StreamByteArray::SetIndex(int64_t index) {
  CheckRange(index >= 0 && index <= cursor_->size);
  cursor_->index = index;
}

int64_t StreamByteArray::GetIndex() const {
  return cursor_->index;
}

int64_t StreamByteArray::Size() const {
  return cursor_->size;
}

void StreamByteArray::Rewind() {
  cursor_->Flush();
  cursor_->index = 0;
  cursor_->stream.Seek(cursor_->base, soBeginning);
}

void StreamByteArray::Flush() {
  cursor_->Flush();
}

int64_t StreamByteArray::CopyFrom(StreamByteArray& source, int64_t count) {
  std::string bytes(count, '\0');
  source.ReadBytes(bytes.data(), count);
  return WriteBytes(bytes);
}

void StreamByteArray::ReadBytes(void* buffer, int64_t count) {
  CheckRange(count <= cursor_->size - cursor_->index);
  for (auto* to = static_cast<char*>(buffer); count > 0;) {
    std::string_view part = Peek().substr(0, count);
    to = std::copy(part.begin(), part.end(), to);
    cursor_->index += part.size();
    count -= part.size();
  }
}

int64_t StreamByteArray::WriteBytes(std::string_view bytes) {
  Cursor& cursor = *cursor_;
  if (bytes.size() < static_cast<size_t>(cursor.windowSize)) {
    for (char byte : bytes) WriteByte(byte);
  } else {
    cursor.Drop();
    cursor.stream.Seek(cursor.base + cursor.index, soBeginning);
    cursor.stream.WriteBuffer(bytes);
    cursor.index += bytes.size();
    cursor.size = std::max(cursor.size, cursor.index);
  }
  return bytes.size();
}

std::string_view StreamByteArray::Peek() {
  if (AtEnd()) return {};
  cursor_->Load();
  return std::string_view(cursor_->window).substr(cursor_->index - cursor_->start);
}

std::string StreamByteArray::ReadRest() {
  Cursor& cursor = *cursor_;
  cursor.Drop();
  if (cursor.index >= cursor.size) return {};  // the stream may stand behind its end
  std::string rest(cursor.size - cursor.index, '\0');
  cursor.stream.Seek(cursor.base + cursor.index, soBeginning);
  cursor.stream.ReadBuffer(rest.data(), rest.size());
  cursor.index = cursor.size;
  return rest;
}

}  // namespace vexlor
