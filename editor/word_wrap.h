#pragma once

#include <string>
#include <string_view>

#include "editor/columns.h"
#include "editor/properties.h"

namespace vexlor {

// How long lines are cut into rows, by the rules of Japanese typesetting.
class TEditorWrapOption : public TNotifyPersistent {
 public:
  TEditorWrapOption();

  // A line break that just doesn't fit stays on its row.
  Property<bool> FollowRetMark{this, "FollowRetMark", false};
  // Characters of PunctuationStr may hang past the right edge.
  Property<bool> FollowPunctuation{this, "FollowPunctuation", false};
  // Characters that must not begin a row, and ones that must not end it, both by Leading.
  Property<std::string> FollowStr;
  Property<bool> Leading{this, "Leading", false};
  Property<std::string> LeadStr;
  Property<std::string> PunctuationStr;
  // Cut only between words.
  Property<bool> WordBreak{this, "WordBreak", false};
  Property<int> WrapByte;  // columns, 20 to 250
};

// The bytes of the next row, cut off the rest of a logical line; all of it when it fits. A line that fills its
// row exactly leaves an empty rest, which is a row too unless FollowRetMark is set.
std::size_t CutRow(std::string_view rest, const TEditorWrapOption& option, const ColumnRules& rules);

}  // namespace vexlor
