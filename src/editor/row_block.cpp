#include "editor/row_block.h"

#include <algorithm>
#include <cstring>

namespace vexlor {

std::int64_t RowBlock::BytesOf(int row) const {
  return static_cast<std::int64_t>(Text(row).size()) + (Attribute(row) == raCrlf ? 2 : 0);
}

int RowBlock::LineEndsBefore(int row) const {
  if (wrappedRows_ == 0) return row;
  int lineEnds = 0;
  for (int i = 0; i < row; ++i) lineEnds += Attribute(i) != raWrapped;
  return lineEnds;
}

std::int64_t RowBlock::BytesBefore(int row) const {
  if (row == 0) return 0;
  if (shapes_.AllSame()) {
    const std::int64_t inMemory = BreakLength(0), counted = Attribute(0) == raCrlf ? 2 : 0;
    return ends_[row - 1] - inMemory * (row - 1) + counted * row;
  }
  std::int64_t bytes = 0;
  for (int i = 0; i < row; ++i) bytes += BytesOf(i);
  return bytes;
}

bool RowBlock::HasWholeLines() const {
  for (int row = 0; wrappedRows_ > 0 && row < (shapes_.AllSame() ? 1 : Count()); ++row)
    if (Attribute(row) == raWrapped && BreakLength(row) > 0) return false;
  return true;
}

void RowBlock::SetAttribute(int row, TRowAttribute value) {
  std::uint8_t shape = shapes_.Get(row);
  if ((shape & 3) == value) return;
  bytes_ -= BytesOf(row);
  wrappedRows_ += (value == raWrapped) - ((shape & 3) == raWrapped);
  shapes_.Set(row, (shape & ~3) | value, Count());
  bytes_ += BytesOf(row);
}

bool RowBlock::Extend(const TextOwner& owner, std::string_view text, int breakLength, TRowAttribute attribute) {
  if (room_ || owner != owner_ || text.data() != text_ + size_) return false;
  if (!ends_.empty() && (Count() >= kMaxRows || size_ + text.size() > kMaxBytes)) return false;
  if (ends_.empty()) ends_.reserve(16);
  int count = Count();
  shapes_.Insert(count, 1, static_cast<std::uint8_t>(attribute | breakLength << 2), count);
  states_.Insert(count, 1, RowState(), count);
  ends_.push_back(size_ + static_cast<std::uint32_t>(text.size()));
  size_ += static_cast<std::uint32_t>(text.size()) + breakLength;
  wrappedRows_ += attribute == raWrapped;
  bytes_ += static_cast<std::int64_t>(text.size()) + (attribute == raCrlf ? 2 : 0);
  return true;
}

const char* RowBlock::Fill(const char* end) {
  std::uint32_t ends[kMaxRows];
  int count = 0;
  const char* at = text_;
  while (count < kMaxRows && at < end && at <= text_ + kMaxBytes) {
    auto lineEnd = static_cast<const char*>(std::memchr(at, '\r', end - at));
    if (!lineEnd) break;
    ends[count++] = static_cast<std::uint32_t>(lineEnd - text_);
    at = lineEnd + 2;
  }
  ends_.assign(ends, ends + count);
  shapes_.SetAll(raCrlf | 2 << 2);
  size_ = static_cast<std::uint32_t>(at - text_);
  bytes_ = size_;
  if (count > 0) return at;
  Extend(owner_, {at, static_cast<std::size_t>(end - at)}, 0, raEof);
  return end;
}

void RowBlock::ReplaceBytes(std::size_t from, std::size_t length, std::string_view text, int firstMoved) {
  if (room_ && text.data() >= room_ && text.data() < room_ + capacity_) {
    ReplaceBytes(from, length, std::string(text), firstMoved);
    return;
  }
  std::size_t behind = size_ - from - length;
  std::size_t newSize = size_ - length + text.size();
  std::size_t front = room_ ? text_ - room_ : 0;
  const bool moveFront = from < behind;
  const bool fits = room_ && owner_.use_count() == 1 &&
                    (moveFront ? front + length >= text.size() : front + newSize + 1 <= capacity_);
  if (fits) {
    char* start = room_ + front;
    if (moveFront) {
      char* moved = start + length - text.size();
      std::memmove(moved, start, from);
      text_ = start = moved;
    } else {
      std::memmove(start + from + text.size(), start + from + length, behind);
    }
    text.copy(start + from, text.size());
  } else {
    std::size_t space = newSize / 8 + 64;
    std::size_t capacity = newSize + 2 * space + 1;
    std::shared_ptr<char[]> room(new char[capacity]);
    char* start = room.get() + space;
    std::memcpy(start, text_, from);
    text.copy(start + from, text.size());
    std::memcpy(start + from + text.size(), text_ + from + length, behind);
    room_ = room.get();
    capacity_ = capacity;
    text_ = start;
    owner_ = std::move(room);
  }
  size_ = static_cast<std::uint32_t>(newSize);
  const_cast<char*>(text_)[size_] = 0;
  std::uint32_t moved = static_cast<std::uint32_t>(text.size() - length);
  for (std::size_t row = firstMoved; row < ends_.size(); ++row) ends_[row] += moved;
}

void RowBlock::Insert(int row, std::string_view text, TRowAttribute attribute) {
  std::uint32_t start = row == Count() ? size_ : Start(row);
  // With a NUL behind it, where parsers stop, so that they need no copy of a long row.
  ReplaceBytes(start, 0, std::string(text).append(1, '\0'), row);
  int count = Count();
  ends_.insert(ends_.begin() + row, start + static_cast<std::uint32_t>(text.size()));
  shapes_.Insert(row, 1, static_cast<std::uint8_t>(attribute | 1 << 2), count);
  states_.Insert(row, 1, RowState(), count);
  for (RowExtra& extra : extras_) extra.row += extra.row >= row;
  wrappedRows_ += attribute == raWrapped;
  bytes_ += BytesOf(row);
}

void RowBlock::Erase(int row, int count) {
  for (int i = row; i < row + count; ++i) {
    bytes_ -= BytesOf(i);
    wrappedRows_ -= Attribute(i) == raWrapped;
  }
  std::uint32_t start = Start(row);
  bool last = row + count == Count();
  if (last) {
    size_ = start;
  } else {
    std::uint32_t length = Start(row + count) - start;
    if (row == 0) {
      text_ += length;
      size_ -= length;
      for (std::size_t i = count; i < ends_.size(); ++i) ends_[i] -= length;
    } else {
      ReplaceBytes(start, length, {}, row + count);
    }
  }
  ends_.erase(ends_.begin() + row, ends_.begin() + row + count);
  shapes_.Erase(row, count);
  states_.Erase(row, count);
  std::erase_if(extras_, [&](const RowExtra& extra) { return extra.row >= row && extra.row < row + count; });
  for (RowExtra& extra : extras_) extra.row -= extra.row >= row + count ? count : 0;
}

void RowBlock::Replace(int row, std::size_t from, std::size_t length, std::string_view text) {
  std::size_t start = Start(row) + from;
  ReplaceBytes(start, length, text, row);
  bytes_ += static_cast<std::int64_t>(text.size()) - static_cast<std::int64_t>(length);
}

std::shared_ptr<RowBlock> RowBlock::SplitOff(int row) {
  auto rest = std::make_shared<RowBlock>(*this);
  rest->Erase(0, row);
  Erase(row, Count() - row);
  return rest;
}

const RowExtra* RowBlock::Extra(int row) const {
  auto extra = std::lower_bound(extras_.begin(), extras_.end(), row,
                                [](const RowExtra& each, int value) { return each.row < value; });
  return extra != extras_.end() && extra->row == row ? &*extra : nullptr;
}

RowExtra& RowBlock::NeedExtra(int row) {
  auto extra = std::lower_bound(extras_.begin(), extras_.end(), row,
                                [](const RowExtra& each, int value) { return each.row < value; });
  if (extra == extras_.end() || extra->row != row) extra = extras_.insert(extra, RowExtra{.row = row, .dataStr = {}});
  return *extra;
}

void RowBlock::CleanExtra(int row) {
  std::erase_if(extras_, [&](const RowExtra& extra) {
    return extra.row == row && extra.marks == 0 && extra.data == 0 && extra.dataStr.empty();
  });
}

void RowBlock::ForgetStates(int row) {
  for (int i = row; i < Count(); ++i) states_.Set(i, RowState(), Count());
  states_.Compact();
  for (RowExtra& extra : extras_) {
    if (extra.row >= row) extra.dataStr.clear();
  }
  std::erase_if(extras_,
                [](const RowExtra& extra) { return extra.marks == 0 && extra.data == 0 && extra.dataStr.empty(); });
}

}  // namespace vexlor
