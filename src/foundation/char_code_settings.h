#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// A project's options for the character codes of its files.
struct CharCodeSettings : SettingsSection {
  explicit CharCodeSettings(TORVConfigElement& projectOptions) : SettingsSection(projectOptions, "") {}

  Setting<bool> RecognizeCharCode{this, "RecognizeCharCode", true};
  Setting<bool> IncludeUTF16{this, "RecognizeCharCodeIncludeUTF16", true};
  Setting<bool> ForceEUC{this, "RecognizeCharCodeForceEUC", false};
  Setting<bool> ForceLF{this, "RecognizeCharCodeForceLF", true};
  Setting<std::string> NewFileDefault{this, "RecognizeCharCodeNewFileDefault", "UTF-8 LF"};
  Setting<std::string> UTF8WriteBOM{this, "RecognizeCharCodeUTF8WriteBOM", "OffButInherit"};
  Setting<std::string> UTF16WriteBOM{this, "RecognizeCharCodeUTF16WriteBOM", "OnButInherit"};
};

}  // namespace vexlor
