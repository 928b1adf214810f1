#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/colours.h"

namespace vexlor {

// What a list entry stands for. Each kind has a list of its own.
enum class AnchorKind : std::uint8_t { None, Todo, Marker, Header, Term, Uuid };
inline constexpr int AnchorKindCount = 6;

// The four capital letters of a mark word, the first in the highest byte.
using MarkCode = std::uint32_t;
constexpr MarkCode CodeOfMark(std::string_view word) {
  MarkCode code = 0;
  for (int i = 0; i < 4; ++i) {
    const char c = word[i];
    code = code << 8 | static_cast<unsigned char>(c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c);
  }
  return code;
}
std::string WordOfMark(MarkCode code);

inline constexpr MarkCode TodoCode = CodeOfMark("TODO"), DoneCode = CodeOfMark("DONE"), TermCode = CodeOfMark("TERM");

// The user's list of mark words as the settings keep it: words of four characters, each once.
std::string NormalMarkers(std::string_view text);

// Which comments are marks. A plain value: each recognition works with a copy.
struct MarkRules {
  bool todo = true;
  bool marker = true;
  bool term = false;
  bool uuid = false;
  // The user's mark words with their colours, in the user's order.
  std::vector<std::pair<MarkCode, TColor>> markers;
  std::set<MarkCode> excluded;
  // The word that new markers get.
  MarkCode primary = CodeOfMark("MARK");

  bool operator==(const MarkRules&) const = default;

  // From the settings: "MARK;NOTE:clRed". Short words are filled with "_"; what else is no mark word is
  // left out.
  void SetMarkers(std::string_view text);
  // The word for new markers, or another one where the user wouldn't see them.
  MarkCode ShownPrimary() const;
  bool IsMarker(MarkCode code) const;
  TColor ColourOf(MarkCode code) const;
  AnchorKind KindOf(MarkCode code) const;
};

}  // namespace vexlor
