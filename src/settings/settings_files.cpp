/*
 * Lets the user write the environment settings to a file and take them back from one. The
 * constructor binds both directions to commands of the workbench. Each asks for a file name first
 * and ends without effect when the name comes back empty; the status line tells of a file that was
 * read or written.
 */
#include "settings/settings_files.h"

#include "controls/file_dialog.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/panels.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

std::string Filter() {
  return FromUnicode(u"Vexlor Setting (*.qzs)|*.qzs|すべてのファイル(*.*)|*.*");
}

}  // namespace

SettingsFiles::SettingsFiles(Workbench& workbench) : workbench_(workbench) {
  workbench.commands.BindWhen("FileReadEnvironmentSetting1", [this] { return FileReadEnvironmentSetting(); });
  workbench.commands.BindWhen("FileWriteEnvironmentSetting1", [this] { return FileWriteEnvironmentSetting(); });
}

void SettingsFiles::Read(const std::string& fileName) {
  // The file goes into a separate object first, and the environment is replaced only once loading
  // has gone through. An exception from the load therefore leaves the present settings as they
  // were.
  TORVConfigFile settings;
  settings.PatchDisabled = true;
  settings.LoadFromFile(fileName);
  workbench_.settings.ReplaceEnvironment(settings);
  workbench_.status.ShowStatus(FromUnicode(u"環境設定ファイル ") + fileName + FromUnicode(u" を読み込みました."));
  workbench_.panels.Window().update();
}

bool SettingsFiles::FileReadEnvironmentSetting() {
  const std::string name =
      OpenFileDialogBox(FromUnicode(u"環境設定ファイルの読み取り"), Filter(), {}, &workbench_.panels.Window());
  if (name.empty()) return false;
  Read(name);
  workbench_.settings.ShowNotice();
  return true;
}

bool SettingsFiles::FileWriteEnvironmentSetting() {
  const std::string name =
      SaveFileDialogBox(FromUnicode(u"環境設定ファイルの書き出し"), Filter(), {}, ".qzs", &workbench_.panels.Window());
  if (name.empty()) return false;
  // What isn't in the registry yet still has to go there.
  TORVConfigFile& settings = workbench_.settings.Environment();
  // Writing a copy to a file must not pass for storing the settings, so the flag is put back
  // whatever SaveToFile does to it.
  const bool modified = settings.Modified();
  settings.SaveToFile(name, true);
  settings.SetModified(modified);
  workbench_.status.ShowStatus(FromUnicode(u"環境設定ファイル ") + name + FromUnicode(u" を書き出しました."));
  return true;
}

}  // namespace vexlor
