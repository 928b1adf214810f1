#include "editor/row_store.h"

#include <algorithm>
#include <atomic>
#include <cstring>

namespace vexlor {

RowStore RowStore::FromText(std::string text) {
  RowStore rows;
  auto kept = std::make_shared<const std::string>(std::move(text));
  TextOwner owner = kept;
  const char* start = kept->data();
  const char* end = start + kept->size();
  auto find = [end](const char* from, char byte) {
    auto found = static_cast<const char*>(std::memchr(from, byte, end - from));
    return found ? found : end;
  };
  // Most texts have only one kind of line end, so each is looked for again only when it was passed.
  const char* cr = find(start, '\r');
  const char* lf = find(start, '\n');
  while (start < end) {
    const char* lineEnd = std::min(cr, lf);
    int breakLength = lineEnd == end ? 0 : lineEnd == cr && cr + 1 == lf && lf < end ? 2 : 1;
    rows.Append(owner, {start, static_cast<std::size_t>(lineEnd - start)}, breakLength,
                breakLength == 0 ? raEof : raCrlf);
    start = lineEnd + breakLength;
    if (cr < start) cr = find(start, '\r');
    if (lf < start) lf = find(start, '\n');
  }
  return rows;
}

RowStore RowStore::FromLines(std::string text) {
  RowStore rows;
  auto kept = std::make_shared<const std::string>(std::move(text));
  const char* end = kept->data() + kept->size();
  for (const char* start = kept->data(); start < end;) {
    rows.blocks_.push_back(std::make_shared<RowBlock>(kept, start));
    start = rows.blocks_.back()->Fill(end);
    rows.Add(*rows.blocks_.back(), 1);
  }
  return rows;
}

void RowStore::Add(const RowBlock& block, int sign) {
  count_ += sign * block.Count();
  lines_ += sign * block.LineEnds();
  bytes_ += sign * block.Bytes();
}

RowStore::BlockStart RowStore::After(std::size_t block) const {
  BlockStart start = starts_[block];
  start.row += blocks_[block]->Count();
  start.line += blocks_[block]->LineEnds();
  start.byte += blocks_[block]->Bytes();
  return start;
}

std::size_t RowStore::FindBlock(std::int64_t BlockStart::*total, std::int64_t value) const {
  if (starts_.empty()) starts_.emplace_back();
  while (starts_.size() < blocks_.size() && starts_.back().*total <= value)
    starts_.push_back(After(starts_.size() - 1));
  auto next = std::upper_bound(starts_.begin(), starts_.end(), value,
                               [total](std::int64_t sought, const BlockStart& start) { return sought < start.*total; });
  return next - starts_.begin() - 1;
}

const RowBlock& RowStore::Find(int row) const {
  if (found_.block < starts_.size() && found_.block < blocks_.size()) {
    std::int64_t inBlock = row - starts_[found_.block].row;
    if (inBlock >= 0 && inBlock < blocks_[found_.block]->Count()) {
      found_.row = static_cast<int>(inBlock);
      return *blocks_[found_.block];
    }
  }
  // The end of the text is asked about after each edit, wherever that was.
  int lastBlock = count_ - blocks_.back()->Count();
  if (row >= lastBlock) {
    found_ = {blocks_.size() - 1, row - lastBlock};
  } else {
    found_.block = FindBlock(&BlockStart::row, row);
    found_.row = static_cast<int>(row - starts_[found_.block].row);
  }
  return *blocks_[found_.block];
}

RowBlock& RowStore::Own(std::size_t block) {
  std::shared_ptr<RowBlock>& shared = blocks_[block];
  if (shared.use_count() > 1) shared = std::make_shared<RowBlock>(*shared);
  // Another thread may have read the block until just now.
  std::atomic_thread_fence(std::memory_order_acquire);
  return *shared;
}

RowStore::BlockStart RowStore::FoundStart() const {
  if (found_.block < starts_.size()) return starts_[found_.block];
  const RowBlock& last = *blocks_.back();
  return {count_ - last.Count(), lines_ - last.LineEnds(), bytes_ - last.Bytes()};
}

template <class Change>
void RowStore::Edit(std::size_t block, Change change) {
  RowBlock& edited = Own(block);
  Add(edited, -1);
  change(edited);
  Add(edited, 1);
  if (starts_.size() > block + 1) starts_.resize(block + 1);
}

void RowStore::SetAttribute(int row, TRowAttribute value) {
  if (Attribute(row) == value) return;
  Edit(found_.block, [&](RowBlock& block) { block.SetAttribute(found_.row, value); });
}

int RowStore::LinesBefore(int row) const {
  if (row >= count_) return lines_;
  const RowBlock& block = Find(row);
  return static_cast<int>(FoundStart().line) + block.LineEndsBefore(found_.row);
}

int RowStore::RowOfLine(int line) const {
  if (line <= 0) return 0;
  if (line >= lines_) return count_;
  std::size_t block = FindBlock(&BlockStart::line, line - 1);
  int left = static_cast<int>(line - starts_[block].line);
  int row = 0;
  if (blocks_[block]->LineEnds() == blocks_[block]->Count()) {
    row = left;
  } else {
    while (left > 0) left -= blocks_[block]->Attribute(row++) != raWrapped;
  }
  return static_cast<int>(starts_[block].row) + row;
}

std::int64_t RowStore::BytesBefore(int row) const {
  if (row >= count_) return bytes_;
  const RowBlock& block = Find(row);
  return FoundStart().byte + block.BytesBefore(found_.row);
}

int RowStore::RowOfByte(std::int64_t offset) const {
  if (offset >= bytes_) return count_;
  if (offset <= 0) return 0;
  std::size_t block = FindBlock(&BlockStart::byte, offset);
  std::int64_t left = offset - starts_[block].byte;
  int row = 0;
  while (left >= blocks_[block]->BytesOf(row)) left -= blocks_[block]->BytesOf(row++);
  return static_cast<int>(starts_[block].row) + row;
}

RowStore::Common RowStore::CommonLines(const RowStore& other) const {
  const auto sameBlock = [](const RowBlock& a, const RowBlock& b) {
    return a.Memory().data() == b.Memory().data() && a.Memory().size() == b.Memory().size() && a.Count() == b.Count() &&
           a.LineEnds() == b.LineEnds();
  };
  const auto sameRow = [&](int a, int b) { return Attribute(a) == other.Attribute(b) && Text(a) == other.Text(b); };
  const int rows = std::min(count_, other.count_);
  const std::size_t blocks = std::min(blocks_.size(), other.blocks_.size());
  std::size_t block = 0;
  int start = 0, end = 0;
  for (; block < blocks && sameBlock(*blocks_[block], *other.blocks_[block]); ++block) start += blocks_[block]->Count();
  while (start < rows && sameRow(start, start)) ++start;

  for (std::size_t i = 1; i + block <= blocks; ++i) {
    const RowBlock& last = *blocks_[blocks_.size() - i];
    if (end + last.Count() > rows - start || !sameBlock(last, *other.blocks_[other.blocks_.size() - i])) break;
    end += last.Count();
  }
  while (end < rows - start && sameRow(count_ - 1 - end, other.count_ - 1 - end)) ++end;
  // A line that begins before these rows in either text is not the same one.
  const auto goesOn = [end](const RowStore& text) {
    const int row = text.count_ - end;
    return row > 0 && row < text.count_ && text.Attribute(row - 1) == raWrapped;
  };
  return {LinesBefore(start), lines_ - LinesBefore(count_ - end) - (goesOn(*this) || goesOn(other))};
}

bool RowStore::HasSameText(const RowStore& other) const {
  return LineCount() == other.LineCount() && Bytes() == other.Bytes() && CommonLines(other).start >= LineCount();
}

RowStore::Run RowStore::RunAt(int row) const {
  const RowBlock& block = Find(row);
  const int first = row - found_.row;
  return {first, first + block.Count(), block.HasWholeLines() ? block.Memory() : std::string_view()};
}

void RowStore::Append(const TextOwner& owner, std::string_view text, int breakLength, TRowAttribute attribute) {
  if (blocks_.empty() || !blocks_.back()->Extend(owner, text, breakLength, attribute)) {
    blocks_.push_back(std::make_shared<RowBlock>(owner, text.data()));
    blocks_.back()->Extend(owner, text, breakLength, attribute);
  }
  ++count_;
  lines_ += attribute != raWrapped;
  bytes_ += static_cast<std::int64_t>(text.size()) + (attribute == raCrlf ? 2 : 0);
}

void RowStore::Append(RowStore&& rows) {
  blocks_.insert(blocks_.end(), std::make_move_iterator(rows.blocks_.begin()),
                 std::make_move_iterator(rows.blocks_.end()));
  count_ += rows.count_;
  lines_ += rows.lines_;
  bytes_ += rows.bytes_;
  rows.Clear();
}

std::size_t RowStore::SplitAt(int row) {
  if (row >= count_) return blocks_.size();
  Find(row);
  Place place = found_;
  if (place.row == 0) return place.block;
  std::shared_ptr<RowBlock> rest;
  Edit(place.block, [&](RowBlock& block) { rest = block.SplitOff(place.row); });
  Add(*rest, 1);
  blocks_.insert(blocks_.begin() + place.block + 1, std::move(rest));
  return place.block + 1;
}

void RowStore::InsertBlock(int row, std::string_view text, TRowAttribute attribute) {
  const std::size_t block = SplitAt(row);
  blocks_.insert(blocks_.begin() + block, std::make_shared<RowBlock>());
  if (starts_.size() > block + 1) starts_.resize(block + 1);
  Edit(block, [&](RowBlock& added) { added.Insert(0, text, attribute); });
}

void RowStore::Insert(int row, std::string_view text, TRowAttribute attribute) {
  if (text.size() > RowBlock::kMaxBytes || blocks_.empty()) return InsertBlock(row, text, attribute);
  Place place{blocks_.size() - 1, blocks_.back()->Count()};
  if (row < count_) {
    Find(row);
    place = found_;
  }
  // A very long row stays alone: it would be copied each time, and whatever stood beside it would keep its memory.
  if (blocks_[place.block]->IsLongRow()) {
    if (place.row > 0 || place.block == 0 || blocks_[place.block - 1]->IsLongRow())
      return InsertBlock(row, text, attribute);
    --place.block;
    place.row = blocks_[place.block]->Count();
  }
  const RowBlock& full = *blocks_[place.block];
  if (full.Count() >= 2 * RowBlock::kMaxRows || (full.Count() > 1 && full.Size() > 2 * RowBlock::kMaxBytes)) {
    std::string kept(text);
    SplitAt(row - place.row + full.Count() / 2);
    Insert(row, kept, attribute);
    return;
  }
  Edit(place.block, [&](RowBlock& block) { block.Insert(place.row, text, attribute); });
}

void RowStore::Erase(int row, int count) {
  while (count > 0) {
    Find(row);
    Place place = found_;
    int here = std::min(count, blocks_[place.block]->Count() - place.row);
    if (here < blocks_[place.block]->Count()) {
      Edit(place.block, [&](RowBlock& block) { block.Erase(place.row, here); });
      count -= here;
      continue;
    }
    std::size_t end = place.block;
    while (end < blocks_.size() && blocks_[end]->Count() <= count) {
      count -= blocks_[end]->Count();
      Add(*blocks_[end++], -1);
    }
    blocks_.erase(blocks_.begin() + place.block, blocks_.begin() + end);
    if (starts_.size() > place.block + 1) starts_.resize(place.block + 1);
  }
}

void RowStore::Insert(int row, RowStore&& rows) {
  if (rows.count_ <= 64 && rows.bytes_ <= static_cast<std::int64_t>(RowBlock::kMaxBytes)) {
    for (int i = 0; i < rows.count_; ++i) Insert(row + i, rows.Text(i), rows.Attribute(i));
    return;
  }
  // Those beside a very long row would keep its memory, too.
  if (std::any_of(rows.blocks_.begin(), rows.blocks_.end(), [](const auto& added) { return added->IsLongRow(); }))
    for (std::size_t i = 0; i < rows.blocks_.size(); ++i)
      if (!rows.blocks_[i]->IsLongRow()) rows.Own(i).LeaveOwner();
  std::size_t block = SplitAt(row);
  for (const auto& added : rows.blocks_) Add(*added, 1);
  blocks_.insert(blocks_.begin() + block, rows.blocks_.begin(), rows.blocks_.end());
  if (starts_.size() > block) starts_.resize(block);
  rows.Clear();
}

void RowStore::ReplaceText(int row, std::size_t from, std::size_t length, std::string_view text) {
  Find(row);
  Edit(found_.block, [&](RowBlock& block) { block.Replace(found_.row, from, length, text); });
}

TRowAttributeData RowStore::State(int row) const {
  const RowBlock& block = Find(row);
  const RowState& state = block.State(found_.row);
  TRowAttributeData data{.Rows = block.Attribute(found_.row),
                         .PrevRows = static_cast<TRowAttribute>(state.prevRows),
                         .Brackets = state.brackets,
                         .Elements = state.elements,
                         .WrappedBytes = state.wrappedBytes,
                         .Remains = state.remains,
                         .Tokens = state.tokens,
                         .PrevTokens = state.prevTokens,
                         .DataStr = {}};
  if (const RowExtra* extra = block.Extra(found_.row)) data.DataStr = extra->dataStr;
  return data;
}

static RowState Pack(const TRowAttributeData& data) {
  return {.prevRows = data.PrevRows,
          .brackets = static_cast<std::int8_t>(data.Brackets),
          .elements = static_cast<std::uint8_t>(data.Elements),
          .wrappedBytes = static_cast<std::uint8_t>(data.WrappedBytes),
          .remains = static_cast<std::uint8_t>(data.Remains),
          .tokens = data.Tokens,
          .prevTokens = data.PrevTokens};
}

void RowStore::SetState(int row, const TRowAttributeData& state) {
  if (StateIs(row, state)) return;
  RowBlock& block = Own(found_.block);
  block.SetState(found_.row, Pack(state));
  if (!state.DataStr.empty() || block.Extra(found_.row)) {
    block.NeedExtra(found_.row).dataStr = state.DataStr;
    block.CleanExtra(found_.row);
  }
  if (found_.row == block.Count() - 1) block.CompactStates();
}

bool RowStore::StateIs(int row, const TRowAttributeData& state) const {
  const RowBlock& block = Find(row);
  if (!(block.State(found_.row) == Pack(state))) return false;
  const RowExtra* extra = block.Extra(found_.row);
  return extra ? extra->dataStr == state.DataStr : state.DataStr.empty();
}

void RowStore::ForgetStates(int row) {
  if (row >= count_) return;
  Find(row);
  int first = found_.row;
  for (std::size_t i = found_.block; i < blocks_.size(); ++i, first = 0) {
    if (!blocks_[i]->AllStatesAre(RowState())) Own(i).ForgetStates(first);
  }
}

int RowStore::LastComputed(int row) const {
  if (row < 0) return -1;
  Find(row);
  int inBlock = found_.row;
  for (std::size_t i = found_.block + 1; i-- > 0;) {
    const RowBlock& block = *blocks_[i];
    if (!block.AllStatesAre(RowState())) {
      for (; inBlock >= 0; --inBlock, --row) {
        if (block.State(inBlock).brackets != kNotComputed) return row;
      }
    } else {
      row -= inBlock + 1;
    }
    if (i > 0) inBlock = blocks_[i - 1]->Count() - 1;
  }
  return -1;
}

TRowMarks RowStore::Marks(int row) const {
  const RowExtra* extra = Find(row).Extra(found_.row);
  return extra ? extra->marks : 0;
}

void RowStore::SetMarks(int row, TRowMarks marks) {
  if (Marks(row) == marks) return;
  Edit(found_.block, [&](RowBlock& block) {
    block.NeedExtra(found_.row).marks = marks;
    block.CleanExtra(found_.row);
  });
}

TRowMarks RowStore::AllMarks() const {
  TRowMarks marks = 0;
  for (const auto& block : blocks_) {
    for (const RowExtra& extra : block->Extras()) marks |= extra.marks;
  }
  return marks;
}

int RowStore::FindMark(TRowMark mark) const {
  int first = 0;
  for (const auto& block : blocks_) {
    for (const RowExtra& extra : block->Extras()) {
      if (extra.marks & MarkBit(mark)) return first + extra.row;
    }
    first += block->Count();
  }
  return -1;
}

std::vector<std::pair<int, TRowMarks>> RowStore::MarksIn(int row, int count) const {
  std::vector<std::pair<int, TRowMarks>> marks;
  if (count <= 0) return marks;
  Find(row);
  int first = -found_.row;  // of the block, counted from the range's start
  for (std::size_t i = found_.block; i < blocks_.size() && first < count; ++i) {
    for (const RowExtra& extra : blocks_[i]->Extras()) {
      int place = first + extra.row;
      if (place >= 0 && place < count && extra.marks) marks.emplace_back(place, extra.marks);
    }
    first += blocks_[i]->Count();
  }
  return marks;
}

std::intptr_t RowStore::Data(int row) const {
  const RowExtra* extra = Find(row).Extra(found_.row);
  return extra ? extra->data : 0;
}

void RowStore::SetData(int row, std::intptr_t value) {
  if (Data(row) == value) return;
  Edit(found_.block, [&](RowBlock& block) {
    block.NeedExtra(found_.row).data = value;
    block.CleanExtra(found_.row);
  });
}

}  // namespace vexlor
