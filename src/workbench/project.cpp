/*
 * Carries one project through its life in this instance: starting, loading, saving, asking before
 * it is closed, and opening another one here or in a second instance. config_ holds the project's
 * tree, and desktopFile the window state kept in a file of its own. The instance key tells other
 * instances which project is held here, so it is claimed before a file is taken over and given
 * back if that fails. NewProject and LoadProject both let ClosePresent settle the present project,
 * fill in the next one and then call Announce, which runs the registered handlers and clears the
 * modified mark.
 */
#include "workbench/project.h"

#include <QScopedValueRollback>

#include "controls/file_dialog.h"
#include "foundation/backup.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/abort.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/project_upgrade.h"
#include "workbench/start_instance.h"
#include "workbench/status_line.h"
#include "workbench/stored_project.h"
#include "workbench/unsaved_changes.h"

namespace vexlor {

Project::Project(StatusLine& status, TAppTabControl& tabs) : desktopFile(status), status_(status), tabs_(tabs) {
  MakeEmptyFile(config_, "Vexlor.ProjectFile", kProjectVersion);
}

std::string Project::Name() const {
  return fileName_.empty() ? "Untitled" : ChangeFileExt(ExtractFileName(fileName_), "");
}

// Keeps an absolute path, so a later change of the working directory doesn't matter. An empty path
// stands for a project without a file.
void Project::SetProjectFileName(const std::string& path) {
  fileName_ = path.empty() ? path : ExpandFileName(path);
  ChangeOwnInstance([&](Instance& own) { own.title = Name(); });
  OnName();
}

// The desktop lies beside its project, p.qzd for p.qzp. Windows without a project share one file
// in the user's state folder.
std::string Project::DesktopFileName() const {
  return fileName_.empty() ? UserStatePath() + "Untitled.qzd" : ChangeFileExt(fileName_, ".qzd");
}

// Plug-ins hear of the end even if writing failed; they then get no desktop. The last argument is
// null because the project itself isn't saved here.
void Project::SaveDesktop() {
  if (!MayWriteDesktop()) return;
  TellPlugins(PluginEvent::ProjectSaving, &Desktop(), nullptr);
  const bool written = WriteDesktop();
  TellPlugins(PluginEvent::ProjectSaved, written ? &Desktop() : nullptr, nullptr);
}

// Leaves the plug-ins out and passes false for tell.
void Project::SaveDesktopQuietly() {
  if (MayWriteDesktop()) WriteDesktop(false);
}

bool Project::MayWriteDesktop() const {
  // No desktop's file is made beside a project that has been deleted.
  return KeepsDesktop && (fileName_.empty() || FileExists(fileName_));
}

// Writes nothing while changing_ is set, that is while handlers run in ClosePresent or Announce,
// when the desktop may be half that of one project and half that of the next.
bool Project::WriteDesktop(bool tell) {
  return !changing_ && desktopFile.Write(DesktopFileName(), tell);
}

// Returns false only if the user wants to stay. The question comes up when the desktop can't keep
// the scratch texts, there are such texts, and someone is there to answer.
bool Project::SaveDesktopToClose() {
  SaveDesktop();
  std::string reason;
  if (fileName_.empty())
    reason = FromUnicode(u"プロジェクトが保存されていないため、");
  else if (!KeepsTabs)
    reason = FromUnicode(u"タブ一覧リストを保存しない設定のため、");
  else if (Desktop().Modified() || !FileExists(fileName_))
    reason = FromUnicode(u"デスクトップファイル『") + DesktopFileName() + FromUnicode(u"』を保存できないため、");
  const QStringView remedy = fileName_.empty() ? u"文章を残すには、『いいえ』を選択してから、「ファイル」メニューの\n"
                                                 u"「プロジェクトに名前を付けて保存」を実行してください。\n\n"
                                               : u"";
  // The tests run from left to right, so the box appears only after the first three have failed to
  // settle it. "No" is the default button, as "Yes" loses the texts.
  return reason.empty() || IsUnattended() || !tabs_.HasScratchInRange(-1, -1) ||
         ShowMessageBox(reason + FromUnicode(u"雑記モードの文章は失われます。\n") + FromUnicode(remedy) +
                            FromUnicode(u"続行しますか？"),
                        FromUnicode(u"デスクトップファイルの保存"), MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2,
                        MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
}

ToolVariables Project::StoredVariables() const {
  ToolVariables variables;
  const TORVConfigElement* const options = config_.Top()->GetChildByCaption("Options");
  if (const TORVConfigElement* stored = options ? options->GetChildByCaption("AdditionalEnvironments") : nullptr)
    for (const TORVConfigValue* value : stored->Values()) variables[value->Name()] = value->GetText();
  return variables;
}

ToolVariables Project::OwnVariables() const {
  ToolVariables variables = AdditionalEnvironmentVariables;
  // merge leaves names that are already there. With A=1 in AdditionalEnvironmentVariables and A=2,
  // B=3 stored, the result is A=1, B=3.
  if (!trust.Given()) variables.merge(StoredVariables());
  return variables;
}

// Puts unsaved changes aside under the file's name and time, for TakeUp to find at a later start
// or loading.
void Project::LeaveChanges() {
  if (config_.Modified() && !changing_) UnsavedChanges::Leave(config_, fileName_, fileTime_);
}

void Project::GoOnWithChanges() {
  // Has to come after Announce, which clears the mark; otherwise the changes taken up would count
  // as saved.
  config_.SetModified(true);
  ShowMessageDialog(FromUnicode(u"前回、プロジェクト『") + Name() +
                        FromUnicode(u"』の変更が保存されないまま Vexlor が終了しました。\n"
                                    u"変更後の未保存の状態で開きました。"),
                    mtWarning, mbOK);
}

void Project::Announce() {
  // Keeps WriteDesktop and LeaveChanges from storing a project that the handlers are still taking
  // in.
  const QScopedValueRollback changing(changing_, true);
  files.Changed();
  trust.ProjectLoaded();
  // The order is fixed: the loaded_ handlers run before the options are applied, and the ready_
  // handlers after that.
  for (const auto& loaded : loaded_) Guard(loaded);
  ApplyProjectOptions();
  for (const auto& ready : ready_) Guard(ready);
  // What the handlers changed in the tree while taking it in is no change by the user.
  config_.SetModified(false);
  NotifySwitcher(scUpdate);
}

void Project::Start() {
  desktopFile.Load(DesktopFileName());
  if (OnEmpty) Guard(OnEmpty);
  if (tree) tree->Clear();  // it shows nodes that the changes take the place of
  // What a window without a project has left waits for another one: this program may have been started for a project.
  const bool goesOn = OwnInstance().key.empty() && UnsavedChanges::TakeUp(config_, fileName_, fileTime_);
  Announce();
  status_.ShowStatus(FromUnicode(u"プロジェクトの初期化を完了しました."));
  if (goesOn) GoOnWithChanges();
}

// Asks whether the texts and the present project are to be saved, and closes them. Then no other instance can open
// the next one.
bool Project::ClosePresent(const std::string& next) {
  if (IsDialogOpen()) {  // a script's timer may have called this
    status_.ShowStatus(FromUnicode(u"ダイアログかメニューが開いている間は、プロジェクトを閉じられません."));
    return false;
  }
  // The texts come first: of one that is saved in another character code the project takes note. Macros go on while the
  // other questions stand.
  TAppTabControl::Answers saves;
  if (!tabs_.QueryApplyChanges({}, saves) || !QuerySaveProject(false) || !SaveDesktopToClose() ||
      !tabs_.QueryApplyChanges({}, saves))
    return false;
  const std::string present = fileName_;
  // From here on the next project's key is held. Up to this point a refusal leaves the instance as
  // it was known to others.
  if (!ChangeInstanceKey(next)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + next +
                       FromUnicode(u" からの読み込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  const QScopedValueRollback changing(changing_, true);
  // A handler may still refuse, and then the old key is claimed again. The old tree is still in
  // config_, so the present project simply goes on.
  for (const auto& mayClose : closing_)
    if (!mayClose()) {
      ChangeInstanceKey(present);
      return false;
    }
  files.Changed();
  if (tree) tree->Clear();
  return true;
}

// The empty key belongs to no file. After ClosePresent has agreed, nothing in here can refuse any
// more.
bool Project::NewProject() {
  if (!ClosePresent({})) return false;
  config_.Top()->ClearChildren();
  SetProjectFileName({});
  if (OnEmpty) Guard(OnEmpty);
  desktopFile.Load(DesktopFileName());  // windows without a project share it, so it must not be written over
  Announce();
  return true;
}

bool Project::LoadProject(const std::string& path) {
  const auto tell = [&](QStringView text, const std::string& more = {}) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(text) + more);
  };
  tell(u" をロード中...");
  const auto showProgress = [&](QStringView what) {
    if (OnProgress) OnProgress(FromUnicode(what) + "\n  " + ExtractFileName(path));
  };
  showProgress(u"プロジェクトファイルをロードしています...");
  // The file is read into trees of its own, so one that is missing, damaged or no project leaves
  // the present project untouched. user receives the parts that an upgrade moves over to the
  // desktop.
  TORVConfigFile loaded, user;
  loaded.PatchDisabled = user.PatchDisabled = true;
  bool upgraded = false;
  // What others write while the user is asked about the present project counts as a change.
  FileTime time = 0;
  GetFileTimes(path, nullptr, nullptr, &time);
  try {
    loaded.LoadFromFile(path);
    // Any other text reads as an empty tree, and the next saving would write over it.
    if (loaded.Top()->GetChildCount() == 0 && !loaded.Top()->Caption().ends_with(".ProjectFile"))
      throw Exception(FromUnicode(u"プロジェクトファイルではありません。"));
    loaded.CheckWhole();
    upgraded = UpgradeProject(loaded, user);
  } catch (const EFOpenError&) {
    tell(u" のロードを停止しました. (ファイルが読み込めません)");
    return false;
  } catch (const Exception& error) {
    tell(u" のロードを停止しました. (", error.Message() + ")");
    ShowMessageBox(error.Message(), FromUnicode(u"プロジェクトを開く"), MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  }
  // config_ still holds the present project here, and ClosePresent may yet refuse, so
  // ProjectLoading isn't always followed by ProjectLoaded.
  TellPlugins(PluginEvent::ProjectLoading, &Desktop(), &config_);
  if (!ClosePresent(path)) return false;
  config_.Top()->Assign(*loaded.Top(), false);
  config_.Top()->SetCaption(loaded.Top()->Caption());
  SetProjectFileName(path);
  fileTime_ = time;
  // Needs the new name and time set above, by which changes left earlier are found.
  const bool goesOn = UnsavedChanges::TakeUp(config_, fileName_, fileTime_);
  MakeOpenForm(config_, Folder());
  std::string damage;
  const bool desktopUpgraded = desktopFile.Load(DesktopFileName(), &damage);
  // These parts go in after the desktop has been loaded, which would otherwise replace them, and
  // before Announce, so that the handlers find them.
  for (int i = 0; i < user.Top()->GetChildCount(); ++i) {
    const TORVConfigElement& part = *user.Top()->GetChild(i);
    Desktop().Top()->GetElement(part.Caption(), true)->Assign(part, false);
  }
  Announce();
  TellPlugins(PluginEvent::ProjectLoaded, &Desktop(), &config_);
  tell(u" の読み込みを完了しました.");
  showProgress(u"プロジェクトファイルの読み込みを完了しました.");
  if (goesOn) GoOnWithChanges();
  const auto tellUpgraded = [](QStringView kind, const std::string& file, const char* version) {
    ShowMessageBox(FromUnicode(kind) + FromUnicode(u"ファイル『") + file + FromUnicode(u"』は、") + version +
                       FromUnicode(u" にバージョンアップされました。"),
                   FromUnicode(kind) + FromUnicode(u"ファイル自動更新のお知らせ"), MB_ICONINFORMATION,
                   MB_TOPMOST | MB_SETFOREGROUND);
  };
  // Announce has cleared the mark, so it is set again: if saving fails, the upgraded tree still
  // counts as unsaved. The message comes only after a successful save.
  if (upgraded) {
    config_.SetModified(true);
    if (SaveProject(fileName_)) tellUpgraded(u"プロジェクト", fileName_, kProjectVersion);
  }
  if (desktopUpgraded) {
    SaveDesktop();
    if (!Desktop().Modified()) tellUpgraded(u"プロジェクトデスクトップ", DesktopFileName(), kDesktopVersion);
  }
  if (!damage.empty())
    ShowMessageBox(damage, FromUnicode(u"プロジェクトを開く"), MB_ICONWARNING, MB_TOPMOST | MB_SETFOREGROUND);
  return true;
}

// Before this program first writes a project's file it keeps a copy: the user may have to mend something by hand.
bool Project::BackUp(const std::string& name) {
  try {
    // One copy is made per name in a row: saving p.qzp twice copies it once, but saving q.qzp in
    // between makes the next p.qzp count as new. Where no file exists there is nothing to copy.
    if (backedUp_ != name && FileExists(name) && !MakeBackupFile(name)) return false;
  } catch (const EAbort&) {
    return false;
  }
  backedUp_ = name;
  return true;
}

// Any other time counts, an earlier one too. A file that is gone doesn't count as changed, so
// saving writes it again without a question.
bool Project::IsFileChanged() const {
  FileTime time = 0;
  return FileExists(fileName_) && GetFileTimes(fileName_, nullptr, nullptr, &time) && time != fileTime_;
}

bool Project::MayOverwrite() {
  if (ShowMessageBox(FromUnicode(u"プロジェクトファイル『") + fileName_ +
                         FromUnicode(u"』は、Vexlor の外で変更されています。\n上書きしますか？"),
                     FromUnicode(u"プロジェクトファイルの保存"), MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2,
                     MB_TOPMOST | MB_SETFOREGROUND) != IDYES)
    return false;
  backedUp_.clear();  // a copy of it is kept
  return true;
}

// Returns true once the file is written. Work is done on a copy, so config_ keeps its paths and
// its modified mark if a step fails.
bool Project::SaveProject(const std::string& path) {
  const std::string name = ExpandFileName(path), present = fileName_;
  const std::string folder = ExtractFilePath(name), before = Folder();
  AskServerAnew(name);
  if (name == present && IsFileChanged() && !MayOverwrite()) return false;
  if (!ChangeInstanceKey(name)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + name +
                       FromUnicode(u" への書き込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  // Gives the old key back on an early return or an exception; dismiss() ends that once the file
  // is written.
  auto stay = qScopeGuard([&] { ChangeInstanceKey(present); });
  TellPlugins(PluginEvent::ProjectSaving, &Desktop(), &config_);
  TORVConfigFile stored;
  stored.PatchDisabled = true;
  stored.Top()->Assign(*config_.Top(), false);
  stored.Top()->SetCaption(config_.Top()->Caption());
  MakeStoredForm(stored, folder);
  // A project saved for the first time has no old folder, so nothing is moved.
  const bool moves = !present.empty() && before != folder;
  if (moves) MoveDiagram(stored, before, folder);
  if (!BackUp(name)) return false;
  stored.SaveToFile(name, true);
  // Takes over the time of this very write, or IsFileChanged would take it for someone else's.
  GetFileTimes(name, nullptr, nullptr, &fileTime_);
  // Only now does the tree in memory follow to the new folder, since the file there exists.
  if (moves) MoveDiagram(config_, before, folder);
  stay.dismiss();
  config_.SetModified(false);
  // Under a new name, changes left for the old one are dropped as well, as they are part of what
  // was saved.
  for (const std::string& saved : {present, name}) UnsavedChanges::Forget(saved);
  if (name != fileName_) SetProjectFileName(name);
  TellPlugins(PluginEvent::ProjectSaved, KeepsDesktop && WriteDesktop() ? &Desktop() : nullptr, &config_);
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + name + FromUnicode(u" を保存しました."));
  NotifySwitcher(scUpdate);
  return true;
}

std::string Project::PlaceToSave() {
  if (!fileName_.empty()) return fileName_;
  std::string folder;
  for (const ProjectFiles::Entry& file : files.All()) {
    // Starts with the first file's folder and goes up until each file lies below it: C:\a\b\x.c
    // and C:\a\c\y.c give C:\a\. Without files the folder of the front tab is used.
    if (folder.empty()) folder = ExtractFilePath(file.path);
    while (!file.path.starts_with(folder)) folder = ExtractFilePath(ExtractFileDir(folder));
  }
  return folder.empty() ? tabs_.FolderInFront() : folder;
}

// True means that the caller may go on: nothing was modified, saving worked, or the user declined
// it. Cancelling either dialog gives false. Without asking, a project that has no file yet is
// passed over unsaved.
bool Project::QuerySaveProject(bool withoutAsking) {
  if (!config_.Modified() || (withoutAsking && fileName_.empty())) return true;
  int answer = withoutAsking ? IDYES
                             : ShowMessageBox(FromUnicode(u"プロジェクトファイル『") +
                                                  (fileName_.empty() ? FromUnicode(u"無題") : fileName_) +
                                                  FromUnicode(u"』は、変更されています。\n保存しますか？"),
                                              FromUnicode(u"プロジェクトファイル保存問い合わせ"),
                                              MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
  // Changes the user has declined must not come back through TakeUp.
  if (answer == IDNO) UnsavedChanges::Forget(fileName_);
  if (answer != IDYES) return answer == IDNO;
  std::string name = fileName_;
  if (name.empty())
    name = SaveFileDialogBox(FromUnicode(u"プロジェクトに名前を付けて保存"), ProjectFilter(), PlaceToSave(), ".qzp",
                             nullptr);
  return !name.empty() && SaveProject(name);
}

void Project::Reopen() {
  const bool modified = config_.Modified();
  std::string question =
      FromUnicode(u"プロジェクトファイル『") + fileName_ +
      FromUnicode(u"』は、Vexlor の外で変更されています。\n更新されたプロジェクトを開き直しますか？");
  if (modified) question += FromUnicode(u"\n開き直すと、保存していないプロジェクトの変更は失われます。");
  if (ShowMessageBox(question, FromUnicode(u"プロジェクトを開く"),
                     MB_YESNO | MB_ICONQUESTION | (modified ? MB_DEFBUTTON2 : 0),
                     MB_TOPMOST | MB_SETFOREGROUND) != IDYES)
    return;
  // Both steps are needed: Forget keeps LoadProject from taking the discarded changes up again,
  // and the cleared mark keeps ClosePresent from asking about them.
  if (modified) UnsavedChanges::Forget(fileName_);
  config_.SetModified(false);
  // Passes a copy, because LoadProject takes a reference and sets fileName_ while it still uses
  // path.
  if (LoadProject(std::string(fileName_)) || !modified) return;
  config_.SetModified(true);
  LeaveChanges();  // they were forgotten, and this program may be killed
}

// Compares instance keys, not paths. A project held here is reopened if its file has changed, one
// held by another editor instance brings that to the front, and otherwise it loads here only if
// this window has no project yet.
void Project::OpenProject(const std::string& path) {
  const std::string key = MakeInstanceKey(path);
  if (key == OwnInstance().key && IsFileChanged()) return Reopen();
  if (key == OwnInstance().key)
    return status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" は、既に開いています."));
  for (const Instance& instance : OtherInstances(InstanceKind::Editor)) {
    if (instance.key != key) continue;
    ActivateInstance(instance);
    return;
  }
  if (fileName_.empty())
    LoadProject(path);
  else
    StartForProject(path);
}

TORVConfigElement* Project::FindProjectFile(const std::string& fileName) {
  return files.Find(fileName);
}

TORVConfigElement& Project::Options() {
  if (TORVConfigElement* options = config_.GetElement("Options")) return *options;
  // An empty element is nothing that the project has to be saved for.
  const bool modified = config_.Modified();
  // Creating the element may mark the tree as modified, so the mark from before is put back.
  TORVConfigElement& options = *config_.GetElement("Options", true);
  config_.SetModified(modified);
  return options;
}

void Project::ApplyProjectOptions() {
  // Counted up before the handlers run, so they already see the new number.
  ++optionsUpdateCount_;
  for (const auto& apply : appliers_) Guard(apply);
  if (OnOptionsApplied) OnOptionsApplied();
}

std::string Project::Folder() {
  return ExtractFilePath(fileName_);
}

}  // namespace vexlor
