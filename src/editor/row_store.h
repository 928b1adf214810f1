#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "editor/row_attributes.h"
#include "editor/row_block.h"

namespace vexlor {

// A place in a text: a row and a byte in it.
struct TextPosition {
  int row = 0;
  std::size_t byte = 0;

  auto operator<=>(const TextPosition&) const = default;
};

// The rows of a text, made for texts of millions of rows: blocks of rows over a few large pieces of memory. An
// edit touches one or two blocks. A copy shares the blocks until one side changes them, so it costs next to
// nothing and may be read on another thread.
class RowStore {
 public:
  // Takes the text over and cuts it at CR, LF and CR LF. The last row is raEof when no line end follows it.
  static RowStore FromText(std::string text);

  // The same for a text in which every line ends in CR LF, but perhaps the last.
  static RowStore FromLines(std::string text);

  int Count() const { return count_; }
  // How many logical lines there are, and the length of the text with two bytes for each line break.
  int LineCount() const { return lines_; }
  std::int64_t Bytes() const { return bytes_; }

  std::string_view Text(int row) const { return Find(row).Text(found_.row); }
  TRowAttribute Attribute(int row) const { return Find(row).Attribute(found_.row); }
  void SetAttribute(int row, TRowAttribute value);

  // The logical lines that end before this row, and the first row of a line.
  int LinesBefore(int row) const;
  int RowOfLine(int line) const;
  // The bytes before this row, and the row that holds a byte; the row count past the end.
  std::int64_t BytesBefore(int row) const;
  int RowOfByte(std::int64_t offset) const;

  // How many lines at the start, and how many at the end, are the same in both. Lines in memory that they share are not
  // read.
  struct Common {
    int start = 0;
    int end = 0;
  };
  Common CommonLines(const RowStore& other) const;
  bool HasSameText(const RowStore& other) const;

  // The memory in which a row stands and the length of the line break behind it there.
  const TextOwner& Owner(int row) const { return Find(row).Owner(); }
  int BreakLength(int row) const { return Find(row).BreakLength(found_.row); }

  // Rows that stand behind one another in memory, with line breaks or NULs between their lines: the ones around a row.
  // The text is empty where the rows of a line are apart.
  struct Run {
    int first = 0;
    int end = 0;
    std::string_view text;
  };
  Run RunAt(int row) const;

  // Adds a row whose text stays where it is; its owner keeps it alive, a line break of that length follows it.
  void Append(const TextOwner& owner, std::string_view text, int breakLength, TRowAttribute attribute);
  // Adds the rows of another store, whose texts stay where they are.
  void Append(RowStore&& rows);
  // Adds a row with a copy of the text.
  void Insert(int row, std::string_view text, TRowAttribute attribute);
  void Erase(int row, int count);
  // Puts the rows of another store before this row.
  void Insert(int row, RowStore&& rows);
  void ReplaceText(int row, std::size_t from, std::size_t length, std::string_view text);
  void Clear() { *this = RowStore(); }

  // How each line ended in the file from which the text came (JConvert::LineBreak, a byte each), while not all did
  // alike; else empty. Edits leave this as it was: TEditorScreenStrings::LineEnds follows them.
  std::string_view FileLineEnds() const { return lineEnds_ ? std::string_view(*lineEnds_) : std::string_view(); }
  void SetFileLineEnds(std::string ends) {
    const bool mixed = !ends.empty() && ends.find_first_not_of(ends[0]) != std::string::npos;
    lineEnds_ = mixed ? std::make_shared<const std::string>(std::move(ends)) : nullptr;
  }

  int Brackets(int row) const { return Find(row).State(found_.row).brackets; }
  TRowAttributeData State(int row) const;
  void SetState(int row, const TRowAttributeData& state);
  bool StateIs(int row, const TRowAttributeData& state) const;
  // Makes the states from this row on "not computed".
  void ForgetStates(int row);
  // The nearest row up to this one whose state is computed, -1 for none.
  int LastComputed(int row) const;

  TRowMarks Marks(int row) const;
  void SetMarks(int row, TRowMarks marks);
  // The marks that stand on any row, and the first row with a mark, -1 for none.
  TRowMarks AllMarks() const;
  int FindMark(TRowMark mark) const;
  // The marked rows of a range, counted from its start.
  std::vector<std::pair<int, TRowMarks>> MarksIn(int row, int count) const;

  std::intptr_t Data(int row) const;
  void SetData(int row, std::intptr_t value);

 private:
  struct BlockStart {
    std::int64_t row = 0;
    std::int64_t line = 0;
    std::int64_t byte = 0;
  };
  struct Place {
    std::size_t block = 0;
    int row = 0;
  };

  const RowBlock& Find(int row) const;
  // The block in which the running total reaches beyond the value.
  std::size_t FindBlock(std::int64_t BlockStart::*total, std::int64_t value) const;
  BlockStart After(std::size_t block) const;
  // Where the block begins that Find has just found.
  BlockStart FoundStart() const;
  void Add(const RowBlock& block, int sign);
  // The block for changes: a copy of its own when another store shares it.
  RowBlock& Own(std::size_t block);
  // Changes the rows of a block and keeps the totals.
  template <class Change>
  void Edit(std::size_t block, Change change);
  // Cuts a block so that one begins at this row, and returns its index.
  std::size_t SplitAt(int row);
  // Inserts a row that gets a block of its own.
  void InsertBlock(int row, std::string_view text, TRowAttribute attribute);

  std::vector<std::shared_ptr<RowBlock>> blocks_;
  std::shared_ptr<const std::string> lineEnds_;
  int count_ = 0;
  int lines_ = 0;
  std::int64_t bytes_ = 0;
  // Where each block begins, worked out as far as it was asked for since the last change.
  mutable std::vector<BlockStart> starts_;
  mutable Place found_;  // of the last row looked for
};

}  // namespace vexlor
