#pragma once

#include <cstdint>
#include <string>

namespace vexlor {

// How a row of the screen ends.
enum TRowAttribute : std::uint8_t {
  raCrlf,     // with the line break of its logical line
  raWrapped,  // cut by word wrap; the line goes on in the next row
  raEof,      // with the text, which has no line break there
  raInvalid,  // no such row
};

// The marks that a row can carry: rm0 to rm9 are the numbered bookmarks. Bit n of a set holds mark n.
enum TRowMark : std::uint8_t {
  rm0,
  rm1,
  rm2,
  rm3,
  rm4,
  rm5,
  rm6,
  rm7,
  rm8,
  rm9,
  rm10,
  rm11,
  rm12,
  rm13,
  rm14,
  rm15,
};
using TRowMarks = std::uint16_t;
constexpr TRowMarks MarkBit(TRowMark mark) {
  return static_cast<TRowMarks>(1u << mark);
}

// Values of Brackets that are no index of a bracket pair.
inline constexpr int kNotComputed = -2;
inline constexpr int kNoBracket = -1;

// What a parser knows at the start of a row: enough to colour the row without reading those before it.
struct TRowAttributeData {
  TRowAttribute Rows = raCrlf;      // of the row itself
  TRowAttribute PrevRows = raCrlf;  // of the row before it
  int Brackets = kNoBracket;        // the bracket pair that is open
  int Elements = 0;                 // the parser's own; a row keeps the low byte of this and the next two
  int WrappedBytes = 0;             // bytes that finish the token cut by word wrap
  int Remains = 0;
  std::uint8_t Tokens = 0;  // kind of the token that continues here, 0 for none
  std::uint8_t PrevTokens = 0;
  std::string DataStr = {};  // the parser's own

  bool operator==(const TRowAttributeData&) const = default;
};

}  // namespace vexlor
