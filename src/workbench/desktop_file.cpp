#include "workbench/desktop_file.h"

#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "workbench/project_upgrade.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

// Texts that a damaged desktop alone has kept may still be found in this copy. False when there is none.
bool KeepDamaged(const std::string& desktop) {
  // What a link leads to isn't the project's, and stays out of its folder.
  if (QFileInfo(ToUnicode(desktop)).isSymLink()) return false;
  try {
    RemoveLink(desktop + ".damaged");
    SafeFile copy(desktop + ".damaged");
    copy.CopyFrom(desktop);
    copy.Commit();
    return true;
  } catch (const EStreamError&) {
    return false;
  }
}

}  // namespace

DesktopFile::DesktopFile(StatusLine& status) : status_(status) {
  Clear();
}

void DesktopFile::Clear() {
  MakeEmptyFile(tree_, "Vexlor.DesktopFile", kDesktopVersion);
}

bool DesktopFile::Load(const std::string& name, std::string* damage) {
  const auto tell = [&](QStringView what, const std::string& reason) {
    status_.ShowStatus(FromUnicode(u"デスクトップファイル ") + name + FromUnicode(what) + reason + ")");
  };
  time_ = 0;
  if (!FileExists(name)) {
    Clear();
    return false;
  }
  try {
    tree_.LoadFromFile(name);
    tree_.CheckWhole();
    GetFileTimes(name, nullptr, nullptr, &time_);
    const bool upgraded = UpgradeDesktop(tree_);
    tree_.SetModified(upgraded);
    tree_.PatchDisabled = upgraded || tree_.PatchCount() >= PatchRecordMaxCount;
    return upgraded;
  } catch (const EFOpenError&) {
    Clear();
    tell(u" のロードをスキップしました. (", FromUnicode(u"ファイルが読み込めません"));
  } catch (const Exception& error) {
    Clear();
    tell(u" のロードを停止しました. (", error.Message());
    const bool kept = KeepDamaged(name);
    if (damage)
      *damage = FromUnicode(u"デスクトップファイル『") + name +
                FromUnicode(u"』が読み込めないため、タブと画面の配置は元に戻りません。\n") + error.Message() +
                (kept ? FromUnicode(u"\n\n元の内容は『") + name + FromUnicode(u".damaged』に残しました。") : "");
  }
  return false;
}

// Takes up what others have written since. That alone is no change that has to be saved: a window in which nobody works
// leaves the file to the others.
void DesktopFile::Join(const std::string& name) {
  FileTime time = 0;
  if (FileIsGone(name) || (GetFileTimes(name, nullptr, nullptr, &time) && time == time_)) return;
  TORVConfigFile others;
  try {
    others.LoadFromFile(name);
    others.CheckWhole();
  } catch (const EFOpenError&) {  // what can't be read now isn't written over
    throw;
  } catch (const Exception&) {
    if (KeepDamaged(name)) tree_.SetModified(true);  // what this window has takes its place
    return;
  }
  bool modified = tree_.Modified();
  for (const auto& join : joining_) modified |= join(others);
  tree_.SetModified(modified);
  tree_.PatchDisabled = true;
}

bool DesktopFile::Write(const std::string& name, bool tell) {
  try {
    Join(name);
    for (const auto& save : saving_) save();
    if (!FileExists(name)) tree_.SetModified(true);
    if (!tree_.Modified()) return false;
    RemoveLink(name);
    FileTime present = 0;
    GetFileTimes(name, nullptr, nullptr, &present);
    // The changes are written behind what is there, unless somebody else has written it.
    if (!tree_.PatchDisabled && present != 0 && present == time_ && tree_.FileName() == name)
      tree_.PatchOverwrite();
    else
      tree_.SaveToFile(name, true);
    tree_.SetModified(false);
    tree_.PatchDisabled = false;
    GetFileTimes(name, nullptr, nullptr, &time_);
    if (tell) status_.ShowStatus(FromUnicode(u"デスクトップファイル ") + name + FromUnicode(u" を保存しました."));
    return true;
  } catch (const Exception& error) {
    tree_.SetModified(true);
    if (tell) status_.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
    return false;
  }
}

}  // namespace vexlor
