#pragma once

#include <string_view>

#include "editor/columns.h"
#include "editor/wrap_option.h"

namespace vexlor {

// The bytes of the next row, cut off the rest of a logical line; all of it when it fits. A line that fills its
// row exactly leaves an empty rest, which is a row too unless FollowRetMark is set.
std::size_t CutRow(std::string_view rest, const TEditorWrapOption& option, const ColumnRules& rules);

}  // namespace vexlor
