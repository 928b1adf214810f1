#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace vexlor {

enum TSearchOption : uint16_t {
  sfrDown = 1 << 0,  // else backward
  sfrMatchCase = 1 << 1,
  sfrWholeWord = 1 << 2,
  sfrNoMatchZenkaku = 1 << 3,  // half-width and full-width forms are the same
  sfrReplace = 1 << 4,         // for the caller, as are the next two
  sfrReplaceAll = 1 << 5,
  sfrReplaceConfirm = 1 << 6,
  sfrIncludeCRLF = 1 << 7,   // line ends may stand inside a match
  sfrIncludeSpace = 1 << 8,  // blanks may stand inside a match
  sfrWholeFile = 1 << 9      // for the caller
};
using TSearchOptions = uint16_t;

// A match by its place (from 0) and length in bytes. A search starts behind the one that it is given, or before it.
struct TSearchInfo {
  int64_t Start = 0;
  int64_t Length = 0;
};

// Finds text that starts and ends with whole characters. False, and an unchanged info, when there is none.
bool SearchText(std::string_view buffer, TSearchInfo& info, std::string_view text, TSearchOptions options);

struct TStringsSearchInfo {
  int Line = 0;
  int64_t Start = 0;
  int64_t Length = 0;
};

// The same, always downward, through the lines of a list from one line and place on.
bool SearchStrings(int count, const std::function<std::string(int)>& line, TStringsSearchInfo& info,
                   std::string_view text, TSearchOptions options);

}  // namespace vexlor
