#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "editor/row_attributes.h"

namespace vexlor {

// One value for each row of a block, kept once as long as all rows have the same.
template <class T>
class PerRow {
 public:
  const T& Get(int row) const { return values_.empty() ? common_ : values_[row]; }
  bool AllSame() const { return values_.empty(); }
  bool AllAre(const T& value) const { return values_.empty() && common_ == value; }
  void SetAll(const T& value) {
    common_ = value;
    values_ = {};
  }
  // The counts are those of the block before the call.
  void Set(int row, const T& value, int count) {
    if (values_.empty()) {
      if (value == common_) return;
      if (count == 1) {
        common_ = value;
        return;
      }
      values_.assign(count, common_);
    }
    values_[row] = value;
  }
  void Insert(int row, int added, const T& value, int count) {
    if (values_.empty()) {
      if (count == 0) common_ = value;
      if (value == common_) return;
      values_.assign(count, common_);
    }
    values_.insert(values_.begin() + row, added, value);
  }
  void Erase(int row, int removed) {
    if (!values_.empty()) values_.erase(values_.begin() + row, values_.begin() + row + removed);
  }
  // Gives the memory back when all rows have the same value again.
  void Compact() {
    for (const T& value : values_) {
      if (!(value == values_.front())) return;
    }
    if (!values_.empty()) SetAll(T(values_.front()));
  }

 private:
  T common_{};
  std::vector<T> values_;
};

// The parser's state at the start of a row without its text, which few parsers use.
struct RowState {
  std::uint8_t prevRows = raCrlf;
  std::int8_t brackets = kNotComputed;
  std::uint8_t elements = 0;
  std::uint8_t wrappedBytes = 0;
  std::uint8_t remains = 0;
  std::uint8_t tokens = 0;
  std::uint8_t prevTokens = 0;

  bool operator==(const RowState&) const = default;
};

// What few rows have.
struct RowExtra {
  int row;
  TRowMarks marks = 0;
  std::intptr_t data = 0;
  std::string dataStr;
};

// Memory that holds the text of rows and lives as long as a block refers to it.
using TextOwner = std::shared_ptr<const void>;

// Some hundred neighbouring rows whose texts stand one behind the other in memory, with line breaks or
// NULs between them. At first that is a piece of the loaded text; the first edit gives the block a copy of its own,
// with room on both sides so that typing moves only the shorter part.
class RowBlock {
 public:
  static constexpr int kMaxRows = 512;
  static constexpr std::size_t kMaxBytes = 1 << 15;

  RowBlock() = default;
  RowBlock(TextOwner owner, const char* text) : owner_(std::move(owner)), text_(text) {}

  int Count() const { return static_cast<int>(ends_.size()); }
  // Rows that end their logical line.
  int LineEnds() const { return Count() - wrappedRows_; }
  // The bytes of the rows, a line break counting two whatever stands in memory.
  std::int64_t Bytes() const { return bytes_; }
  std::int64_t BytesOf(int row) const;
  // The same for the rows before one.
  int LineEndsBefore(int row) const;
  std::int64_t BytesBefore(int row) const;
  std::size_t Size() const { return size_; }
  bool IsLongRow() const { return Count() == 1 && size_ > kMaxBytes; }
  const TextOwner& Owner() const { return owner_; }
  int BreakLength(int row) const { return shapes_.Get(row) >> 2; }
  std::string_view Text(int row) const {
    std::uint32_t start = Start(row);
    return {text_ + start, ends_[row] - start};
  }
  // All rows as they stand in memory. Whether those of each line stand right behind one another there.
  std::string_view Memory() const { return {text_, ends_.empty() ? 0 : ends_.back()}; }
  bool HasWholeLines() const;
  TRowAttribute Attribute(int row) const { return static_cast<TRowAttribute>(shapes_.Get(row) & 3); }
  void SetAttribute(int row, TRowAttribute value);

  // Takes in the row that stands in memory right behind the last one. False when the block is full or the row
  // stands elsewhere.
  bool Extend(const TextOwner& owner, std::string_view text, int breakLength, TRowAttribute attribute);

  // Fills a new block with the lines from its text on, which all end in CR LF, and returns where it is full.
  const char* Fill(const char* end);

  void Insert(int row, std::string_view text, TRowAttribute attribute);
  void Erase(int row, int count);
  // Copies the text into memory of the block's own.
  void LeaveOwner() { ReplaceBytes(0, 0, {}, Count()); }
  // Replaces a part of the row's text.
  void Replace(int row, std::size_t from, std::size_t length, std::string_view text);
  // Moves the rows from this one on into a new block.
  std::shared_ptr<RowBlock> SplitOff(int row);

  const RowState& State(int row) const { return states_.Get(row); }
  void SetState(int row, const RowState& state) { states_.Set(row, state, Count()); }
  bool AllStatesAre(const RowState& state) const { return states_.AllAre(state); }
  // Makes the states from this row on "not computed".
  void ForgetStates(int row);
  void CompactStates() { states_.Compact(); }

  const std::vector<RowExtra>& Extras() const { return extras_; }
  const RowExtra* Extra(int row) const;
  RowExtra& NeedExtra(int row);
  // Forgets what has become empty.
  void CleanExtra(int row);

 private:
  std::uint32_t Start(int row) const { return row == 0 ? 0 : ends_[row - 1] + (shapes_.Get(row - 1) >> 2); }
  // Puts the text in place of the bytes from .. from + length, and moves the ends of the rows from firstMoved on.
  void ReplaceBytes(std::size_t from, std::size_t length, std::string_view text, int firstMoved);

  TextOwner owner_;
  const char* text_ = "";
  std::uint32_t size_ = 0;  // with the line breaks
  char* room_ = nullptr;    // the block's own memory, in which text_ lies
  std::size_t capacity_ = 0;
  std::vector<std::uint32_t> ends_;  // of each row's text, counted from text_
  PerRow<std::uint8_t> shapes_;      // the row's attribute, and from bit 2 the length of its line break in memory
  PerRow<RowState> states_;
  std::vector<RowExtra> extras_;  // in the order of their rows
  int wrappedRows_ = 0;
  std::int64_t bytes_ = 0;
};

}  // namespace vexlor
