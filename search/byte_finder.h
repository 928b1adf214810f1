#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace vexlor {

// Finds bytes in files as fast as memory gives them, whatever their character code. It knows of letter case only that
// of ASCII, and nothing of double-byte characters: what it finds is looked at again, what it doesn't find isn't there.
class ByteFinder {
 public:
  ByteFinder(std::string sought, bool matchCase);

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
