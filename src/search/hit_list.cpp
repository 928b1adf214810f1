/*
 * Gathers hits as rows of finished text, kept in blocks. Each call adds one entry to the block's
 * lines and one to its hits, so that the two run side by side.
 */
#include "search/hit_list.h"

#include <charconv>

namespace vexlor {

void HitList::Add(std::string_view lineText, int line, std::size_t start, std::size_t length) {
  // The oldest messages go block by block when there are too many. The hits of a line share its text, however long.
  constexpr std::size_t most = 4'000'000;
  // A full block is left only when another line begins, so hits of one line can share its text.
  if (!block_ || (block_->text.size() > most && block_->hits.back().line != line)) {
    if (block_) block_->text.shrink_to_fit();
    blocks_.push_back(block_ = std::make_shared<MessageBlock>());
    block_->fileName = fileName_;
    block_->timeStamp = timeStamp_;
  }
  MessageBlock& block = *block_;
  const bool sameText = lineText.data() == lineText_.data() && lineText.size() == lineText_.size();
  lineText_ = lineText;
  if (block.hits.empty() || block.hits.back().line != line || !sameText) {
    const std::size_t lineStart = block.text.size();
    char number[16];
    (block.text += fileName_) += '(';
    block.text.append(number, std::to_chars(number, std::end(number), line).ptr) += "): ";
    const std::size_t own = block.text.size();
    prefix_ = static_cast<std::uint32_t>(own - lineStart);
    block.text += lineText;
    // One byte replaces one byte, so the places of the hits stay right.
    std::replace_if(
        block.text.begin() + static_cast<std::ptrdiff_t>(own), block.text.end(),
        [](char c) { return c >= 0 && c < ' '; }, ' ');
    block.lines.push_back(
        {static_cast<std::uint32_t>(lineStart), static_cast<std::uint32_t>(block.text.size() - lineStart)});
  } else {
    block.lines.push_back(MessageBlock::Line(block.lines.back()));
  }
  // Counted from the row's beginning: "a.c(12): " has 9 bytes, so a hit at 4 stands at 13.
  block.hits.push_back({prefix_ + static_cast<std::uint32_t>(start), static_cast<std::uint32_t>(length), line});
}

MessageBlocks HitList::Take() {
  // A later Add must not write into a block already handed over.
  block_ = nullptr;
  return std::move(blocks_);
}

}  // namespace vexlor
