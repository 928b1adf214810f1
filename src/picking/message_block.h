#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// Messages that come together: what a command writes at a time, or what is found in one file. There may be millions, so
// each is but a part of one text until somebody looks at it.
struct MessageBlock {
  struct Line {
    std::uint32_t start;
    std::uint32_t length;
  };
  // The highlighted part of a line, by its first byte and length there, and the line of the file that it leads to.
  struct Hit {
    std::uint32_t start;
    std::uint32_t length;
    int line;
  };

  std::string text;
  std::vector<Line> lines;
  std::vector<Hit> hits;  // one for each line, or none: then the texts tell where they lead
  std::string fileName;   // of the hits
  double timeStamp = 0;

  std::string_view Text(std::size_t line) const {
    return std::string_view(text).substr(lines[line].start, lines[line].length);
  }
  std::size_t Bytes() const {
    return text.capacity() + lines.capacity() * sizeof(Line) + hits.capacity() * sizeof(Hit) + sizeof *this;
  }
};
using MessageBlocks = std::vector<std::shared_ptr<const MessageBlock>>;

}  // namespace vexlor
