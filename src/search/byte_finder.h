#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// What stands in some bytes: any that are no ASCII, and any control codes besides tabs and line ends.
struct ByteKinds {
  bool eightBit = false;
  bool controls = false;
};
ByteKinds FindByteKinds(std::string_view bytes);

// Finds bytes in files as fast as memory gives them, whatever their character code. It knows of letter case only that
// of ASCII, and nothing of double-byte characters: what it finds is looked at again, what it doesn't find isn't there.
class ByteFinder {
 public:
  ByteFinder(std::string sought, bool matchCase);

  std::size_t Length() const { return sought_.size(); }
  // How seldom the text is in sources, for the choice between several; more is better.
  static int Rarity(std::string_view text);
  // The first place from `from` on; npos when there is none.
  std::size_t Find(std::string_view bytes, std::size_t from) const;

 private:
  bool IsAt(const char* place) const;

  std::string sought_;
  bool matchCase_;
  // Two bytes that are rare in texts, by which most places are ruled out.
  std::size_t first_ = 0, second_ = 0;
};

}  // namespace vexlor
