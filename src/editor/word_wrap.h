#pragma once

#include <string_view>

#include "editor/columns.h"
#include "editor/wrap_option.h"

namespace vexlor {

// How many bytes of the rest of a logical line make its next row, 0 when all of it fits in the last one. A line
// that fills its rows exactly leaves an empty rest; that is a row too unless FollowRetMark is set. No more than the
// first kCutLookAhead bytes matter.
inline constexpr std::size_t kCutLookAhead = 256;
std::size_t CutRow(std::string_view rest, const TEditorWrapOption& option, const ColumnRules& rules);

}  // namespace vexlor
