#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// What the environment settings and, for a few of them, a project's own options say about editing.
struct EditorOptions : SettingsSection {
  explicit EditorOptions(TORVConfigFile& environment) : SettingsSection(environment, "Editor") {}
  explicit EditorOptions(TORVConfigElement& projectOptions) : SettingsSection(projectOptions, "Editor") {}

  Setting<bool> SaveTerminalSpaces{this, "SaveTerminalSpaces", false};
  Setting<int> UndoBufferDepth{this, "UndoBufferDepth", 256, Clamp<1, 32767>};
  Setting<bool> LineScrollEnabled{this, "LineScrollEnabled", true};
  Setting<int> LineScrollSize{this, "LineScrollSize", 3, Clamp<-1, 100>};
  Setting<std::string> MainSeparator{this, "MainSeparator", "="};
  Setting<int> MainSeparatorDigits{this, "MainSeparatorDigits", 75, Clamp<1, 800>};
  Setting<std::string> SubSeparator{this, "SubSeparator", "-"};
  Setting<int> SubSeparatorDigits{this, "SubSeparatorDigits", 75, Clamp<1, 800>};
};

// The font of the text areas, or the big one in its place.
struct EditorFontOptions : SettingsSection {
  EditorFontOptions(TORVConfigFile& environment, bool big)
      : SettingsSection(environment, big ? "Colors/Font/Big" : "Colors/Font/Normal"),
        Size(this, "Size", big ? 14 : 11) {}

  Setting<std::string> KanjiName{this, "KanjiName"};  // empty: one font for all characters
  Setting<std::string> Name{this, "Name"};
  Setting<int> Charset{this, "Charset", 128};
  Setting<int> Size;
  Setting<int> XPitch{this, "XPitch", 0};
  Setting<int> YPitch{this, "YPitch", 0};
  Setting<int> KanjiXMargin{this, "KanjiXMargin", 0};
  Setting<int> KanjiYMargin{this, "KanjiYMargin", 0};
  Setting<int> KanjiSizeMargin{this, "KanjiSizeMargin", 0};
};

// Saving from time to time, copies of the old files, and the files used last.
struct AutoSaveOptions : SettingsSection {
  explicit AutoSaveOptions(TORVConfigFile& environment) : SettingsSection(environment, "AutoSave") {}

  Setting<int> AutoSaveTiming{this, "AutoSaveTiming", 10, Clamp<1, 1000>};  // minutes
  Setting<bool> OriginalBackup{this, "OriginalBackup", false};
  Setting<bool> ProjectHistory{this, "ProjectHistory", true};
  Setting<int> ProjectMaxHistoryCount{this, "ProjectMaxHistoryCount", 20};
};

}  // namespace vexlor
