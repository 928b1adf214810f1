#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// What is looked for in the texts for the lists of marks, and by how many threads.
struct RecognitionOptions : SettingsSection {
  explicit RecognitionOptions(TORVConfigFile& environment) : SettingsSection(environment, "Desktop") {}

  Setting<bool> RecognizeTodo{this, "RecognizeTodo", true};
  Setting<bool> RecognizeMarker{this, "RecognizeMarker", true};
  Setting<std::string> Markers{this, "Markers", "MARK;NOTE:clRed"};
  Setting<bool> RecognizeWordHeader{this, "RecognizeWordHeader", true};
  Setting<bool> RecognizeWordHeaderCurrentOnly{this, "RecognizeWordHeaderCurrentOnly", true};
  Setting<bool> RecognizeWordHeaderCurrentOnlyStacking{this, "RecognizeWordHeaderCurrentOnlyStacking", false};
  Setting<int> RecognizePriority{this, "RecognizePriority", 0, Clamp<0, 6>};       // as in ThreadPriority
  Setting<int> RecognizeMaxActive{this, "RecognizeMaxActive", 8, Clamp<0, 9999>};  // 0 for any number
};

}  // namespace vexlor
