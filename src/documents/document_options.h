#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// What is saved unasked, and how much is kept.
struct AutoSaveOptions : SettingsSection {
  explicit AutoSaveOptions(TORVConfigFile& environment) : SettingsSection(environment, "AutoSave") {}

  Setting<int> AutoSaveTiming{this, "AutoSaveTiming", 10, Clamp<1, 1000>};  // minutes
  Setting<bool> OriginalBackup{this, "OriginalBackup", false};
  Setting<bool> ProjectTabList{this, "ProjectTabList", true};
  Setting<bool> ProjectDesktop{this, "ProjectDesktop", true};
  Setting<bool> ProjectHistory{this, "ProjectHistory", true};
  Setting<bool> ProjectDiagram{this, "ProjectDiagram", true};
  Setting<int> PatchRecordMaxCount{this, "PatchRecordMaxCount", 1000, Clamp<0, 32767>};  // changes to a desktop file
  Setting<int> ProjectMaxHistoryCount{this, "ProjectMaxHistoryCount", 20, Clamp<1, 10000>};
  Setting<int> MessageMaxHistoryCount{this, "MessageMaxHistoryCount", 20, Clamp<1, 10000>};
};

// How the headings of one kind of files are found.
struct HeadingOptions : SettingsSection {
  explicit HeadingOptions(TORVConfigElement& kind) : SettingsSection(kind, "") {}

  Setting<std::string> WordHeaderPlugin{this, "WordHeaderPlugin", "internal:RegExp"};  // or the name of a plug-in
  // Regular expressions, divided by ";"; "\\" keeps the next character.
  Setting<std::string> WordHeaders{this, "WordHeaders", "^[A-Za-z_][0-9A-Za-z_]*"};
  Setting<std::string> ExcludeWordHeaders{this, "ExcludeWordHeaders"};
  Setting<bool> WordHeaderDiscardComments{this, "WordHeaderDiscardComments", false};
  Setting<bool> WordHeaderFreeFormat{this, "WordHeaderFreeFormat", false};
};

// Services in the background.
struct ExtraOptions : SettingsSection {
  explicit ExtraOptions(TORVConfigFile& environment) : SettingsSection(environment, "Desktop/Extra") {}
  explicit ExtraOptions(TORVConfigElement& section) : SettingsSection(section, "") {}

  Setting<bool> FileReadAheadCaching{this, "FileReadAheadCaching", false};
  Setting<bool> NotifyFilesBackground{this, "NotifyFilesBackground", false};
  Setting<bool> ExtColorPickerAsMaster{this, "ExtColorPickerAsMaster", false};
  Setting<bool> FileSearchMultiThreading{this, "FileSearchMultiThreading", false};
  Setting<int> FileSearchNumMultiThreads{this, "FileSearchNumMultiThreads", 24, Clamp<0, 9999>};  // 0 for any number
  Setting<bool> OutputStatusLog{this, "OutputStatusLog", false};
  Setting<std::string> StatusLogFileName{this, "StatusLogFileName"};
};

}  // namespace vexlor
