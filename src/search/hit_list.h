#pragma once

#include <string>
#include <string_view>

#include "picking/message_block.h"

namespace vexlor {

// Makes the messages for what was found in one file: "file(line): text", with the found part to be highlighted. Any
// thread may do so.
class HitList {
 public:
  // Edits after that time (see EditClock) move the places.
  HitList(std::string fileName, double timeStamp) : fileName_(std::move(fileName)), timeStamp_(timeStamp) {}

  // The line counts from 1, the place in it from 0. Hits in one text follow one another and share it.
  void Add(std::string_view lineText, int line, std::size_t start, std::size_t length);
  MessageBlocks Take();

 private:
  const std::string fileName_;
  const double timeStamp_;
  MessageBlocks blocks_;
  std::shared_ptr<MessageBlock> block_;  // the last one
  std::uint32_t prefix_ = 0;             // bytes before the line's own text
  std::string_view lineText_;            // of the last hit, only to be compared by its place in memory
};

}  // namespace vexlor
