#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>

namespace vexlor {

// Finds a plain text in others, as search, file search and list filters do. A hit never begins inside a double-byte
// character; without matching case, ASCII letters of either case are equal.
class CBoyerMooreFinder {
 public:
  void SetPattern(std::string pattern);
  void SetMatchCase(bool on);
  // Searches from the end of the text to its start.
  void SetBackward(bool on);
  void SetWholeWord(bool on) { wholeWord_ = on; }
  const std::string& Pattern() const { return pattern_; }

  // The position of the first hit, counted from 1, or 0. Forward a hit begins at `start` (from 0) or later and ends
  // at `limit` or before, 0 standing for the end of the text. Backward it begins at `limit` or later.
  int Search(std::string_view text, size_t start = 0, size_t limit = 0) const;

 private:
  void Build();
  bool Matches(std::string_view text, size_t at) const;

  std::string pattern_;
  std::string otherCase_;  // the pattern with the case of its letters changed, where that is allowed
  // How far the next possible hit is when this byte stands at the hit's far end; 0 when it may be one. After a
  // failed comparison it is retry_.
  std::array<int, 256> skip_{};
  int retry_ = 1;
  bool backward_ = false;
  bool matchCase_ = true;
  bool wholeWord_ = false;
};

// Whether the bytes from a position (from 1) on are neither begun nor ended inside a word of ASCII letters, digits and
// underscores.
bool IsWholeWordMatch(std::string_view text, int position, int length);
bool IsWordByte(unsigned char byte);

}  // namespace vexlor
