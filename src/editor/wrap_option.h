#pragma once

#include <string>

#include "foundation/properties.h"

namespace vexlor {

// How long lines are cut into rows, by the rules of Japanese typesetting.
class TEditorWrapOption : public TNotifyPersistent {
 public:
  // A line break that just doesn't fit stays on its row.
  Property<bool> FollowRetMark{this, "FollowRetMark", false};
  // Characters of PunctuationStr may hang past the right edge.
  Property<bool> FollowPunctuation{this, "FollowPunctuation", false};
  // By Leading, characters of FollowStr don't begin a row and those of LeadStr don't end one.
  Property<std::string> FollowStr{this, "FollowStr", DefaultFollowStr()};
  Property<bool> Leading{this, "Leading", false};
  Property<std::string> LeadStr{this, "LeadStr", DefaultLeadStr()};
  Property<std::string> PunctuationStr{this, "PunctuationStr", DefaultPunctuationStr()};
  // Cut only between words.
  Property<bool> WordBreak{this, "WordBreak", false};
  // The width of a row in columns.
  Property<int> WrapByte{this, "WrapByte", 80, [](int value) { return value < 20 ? 20 : value > 250 ? 250 : value; }};

 private:
  static std::string DefaultFollowStr();
  static std::string DefaultLeadStr();
  static std::string DefaultPunctuationStr();
};

}  // namespace vexlor
