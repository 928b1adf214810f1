#include "workbench/project.h"

#include <QScopedValueRollback>

#include "controls/file_dialog.h"
#include "documents/project_file.h"
#include "foundation/backup.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/abort.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/project_upgrade.h"
#include "workbench/start_instance.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

void SetUpTree(TORVConfigFile& file, const char* caption, const char* version) {
  file.Top()->SetCaption(caption);
  file.Top()->WriteString("Version", version);
  file.PatchDisabled = true;
  file.SetModified(false);
}

}  // namespace

Project::Project(StatusLine& status, TAppTabControl& tabs) : status_(status), tabs_(tabs) {
  SetUpTree(config_, "Vexlor.ProjectFile", kProjectVersion);
  SetUpTree(desktop_, "Vexlor.DesktopFile", kDesktopVersion);
}

std::string Project::Name() const {
  return fileName_.empty() ? "Untitled" : ChangeFileExt(ExtractFileName(fileName_), "");
}

void Project::SetProjectFileName(const std::string& path) {
  fileName_ = path.empty() ? path : ExpandFileName(path);
  ChangeOwnInstance([&](Instance& own) { own.title = Name(); });
  OnName();
}

namespace {

// Calls the function with every node below the container, the inner ones too.
void ForEachNode(TORVConfigElement* container, const std::function<void(TORVConfigElement& node)>& visit) {
  for (int i = 0; container && i < container->GetChildCount(); ++i) {
    visit(*container->GetChild(i));
    ForEachNode(container->GetChild(i)->GetChildByCaption("nodes"), visit);
  }
}

// Gives the files and the remembered folders of all nodes another form of their names.
void RenameFiles(TORVConfigFile& project,
                 const std::function<std::string(const TORVConfigElement& node, const std::string& name)>& form) {
  ForEachNode(project.Top()->GetChildByCaption("Projects"), [&](TORVConfigElement& node) {
    if (const std::string folder = node.ReadString("LastImportedFolder", ""); !folder.empty())
      if (const std::string name = form(node, folder); name != folder) node.WriteString("LastImportedFolder", name);
    TORVConfigElement* files = node.GetChildByCaption("files");
    for (int i = 0; files && i < files->GetChildCount(); ++i) {
      TORVConfigElement& file = *files->GetChild(i);
      const std::string name = form(node, file.Caption());
      // Two stored names may mean one file.
      if (name == file.Caption()) continue;
      if (files->GetChildByCaption(name))
        files->DeleteChild(i--);
      else
        file.SetCaption(name);
    }
  });
}

// Boxes of the diagram name their sources and pictures as they are found from the project's folder.
void MoveDiagram(TORVConfigFile& project, const std::string& from, const std::string& to) {
  const auto move = [&](TORVConfigElement& box, const char* name) {
    const std::string path = FromProjectPath(box.ReadString(name, ""));
    if (path.empty() || IsAbsolutePath(path)) return;
    const std::string moved = MakeRelativePath(ExpandFileName(from + path), to);
    box.WriteString(name, IsAbsolutePath(moved) ? moved : ToStoredPath(moved));
  };
  const TORVConfigElement* sheets = project.GetElement("Diagram/Sheets");
  if (!sheets) return;
  for (TORVConfigElement* sheet : sheets->Children())
    if (const TORVConfigElement* boxes = sheet->GetChildByCaption("Objects"))
      for (TORVConfigElement* box : boxes->Children()) {
        const std::string absolute = box->ReadString("UnitJump.Absolute", "n");
        if (absolute == "n" || absolute == "0") move(*box, "UnitJump.Path");
        if (box->ReadString("GlyphMode", "") == "Relative") move(*box, "GlyphImage");
      }
}

}  // namespace

std::string Project::DesktopFileName() const {
  return fileName_.empty() ? UserStatePath() + "Untitled.qzd" : ChangeFileExt(fileName_, ".qzd");
}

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

// A damaged desktop costs no more than the layout that it holds.
bool Project::LoadDesktop(std::string* damage) {
  const std::string name = DesktopFileName();
  const auto clear = [this] {
    desktop_.Top()->Clear();
    SetUpTree(desktop_, "Vexlor.DesktopFile", kDesktopVersion);
  };
  const auto tell = [&](QStringView what, const std::string& reason) {
    status_.ShowStatus(FromUnicode(u"デスクトップファイル ") + name + FromUnicode(what) + reason + ")");
  };
  desktopTime_ = 0;
  if (!FileExists(name)) {
    clear();
    return false;
  }
  try {
    desktop_.LoadFromFile(name);
    desktop_.CheckWhole();
    GetFileTimes(name, nullptr, nullptr, &desktopTime_);
    const bool upgraded = UpgradeDesktop(desktop_);
    desktop_.SetModified(upgraded);
    desktop_.PatchDisabled = upgraded || desktop_.PatchCount() >= PatchRecordMaxCount;
    return upgraded;
  } catch (const EFOpenError&) {
    clear();
    tell(u" のロードをスキップしました. (", FromUnicode(u"ファイルが読み込めません"));
  } catch (const Exception& error) {
    clear();
    tell(u" のロードを停止しました. (", error.Message());
    const bool kept = KeepDamaged(name);
    if (damage)
      *damage = FromUnicode(u"デスクトップファイル『") + name +
                FromUnicode(u"』が読み込めないため、タブと画面の配置は元に戻りません。\n") + error.Message() +
                (kept ? FromUnicode(u"\n\n元の内容は『") + name + FromUnicode(u".damaged』に残しました。") : "");
  }
  return false;
}

// What is only taken over from there is no change: whoever just has a window open doesn't write over the others.
void Project::JoinDesktop() {
  const std::string name = DesktopFileName();
  FileTime time = 0;
  if (FileIsGone(name) || (GetFileTimes(name, nullptr, nullptr, &time) && time == desktopTime_)) return;
  TORVConfigFile others;
  try {
    others.LoadFromFile(name);
    others.CheckWhole();
  } catch (const EFOpenError&) {  // what can't be read now isn't written over
    throw;
  } catch (const Exception&) {
    KeepDamaged(name);
    return;
  }
  bool modified = desktop_.Modified();
  for (const auto& join : joiningDesktop_) modified |= join(others);
  desktop_.SetModified(modified);
  desktop_.PatchDisabled = true;
}

void Project::SaveDesktop() {
  if (!MayWriteDesktop()) return;
  TellPlugins(PluginEvent::ProjectSaving, &desktop_, nullptr);
  const bool written = WriteDesktop();
  TellPlugins(PluginEvent::ProjectSaved, written ? &desktop_ : nullptr, nullptr);
}

void Project::SaveDesktopQuietly() {
  if (MayWriteDesktop()) WriteDesktop(false);
}

bool Project::MayWriteDesktop() const {
  // Another project may stand in the memory while its file is gone.
  return KeepsDesktop && (fileName_.empty() || FileExists(fileName_));
}

bool Project::SaveDesktopToClose() {
  SaveDesktop();
  std::string reason;
  if (fileName_.empty())
    reason = FromUnicode(u"プロジェクトが保存されていないため、");
  else if (!KeepsTabs)
    reason = FromUnicode(u"タブ一覧リストを保存しない設定のため、");
  else if (desktop_.Modified() || !FileExists(fileName_))
    reason = FromUnicode(u"デスクトップファイル『") + DesktopFileName() + FromUnicode(u"』を保存できないため、");
  return reason.empty() || IsUnattended() || !tabs_.HasScratchInRange(-1, -1) ||
         ShowMessageBox(reason + FromUnicode(u"雑記モードの文章は失われます。\n続行しますか？"),
                        FromUnicode(u"デスクトップファイルの保存"), MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2,
                        MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
}

bool Project::WriteDesktop(bool tell) {
  if (changing_) return false;
  try {
    JoinDesktop();
    for (const auto& save : savingDesktop_) save();
    const std::string name = DesktopFileName();
    if (!FileExists(name)) desktop_.SetModified(true);
    if (!desktop_.Modified()) return false;
    RemoveLink(name);
    FileTime present = 0;
    GetFileTimes(name, nullptr, nullptr, &present);
    // The changes are written behind what is there, unless somebody else has written it.
    if (!desktop_.PatchDisabled && present != 0 && present == desktopTime_ && desktop_.FileName() == name)
      desktop_.PatchOverwrite();
    else
      desktop_.SaveToFile(name, true);
    desktop_.SetModified(false);
    desktop_.PatchDisabled = false;
    GetFileTimes(name, nullptr, nullptr, &desktopTime_);
    if (tell) status_.ShowStatus(FromUnicode(u"デスクトップファイル ") + name + FromUnicode(u" を保存しました."));
    return true;
  } catch (const Exception& error) {
    desktop_.SetModified(true);
    if (tell) status_.ShowStatus(FromUnicode(u"エラー: ") + error.Message());
    return false;
  }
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
  if (!trust.Given()) variables.merge(StoredVariables());
  return variables;
}

namespace {

std::string LeftChangesName(const std::string& project) {
  return UserStatePath() + "unsaved-" + (project.empty() ? "Untitled" : MakeInstanceKey(project)) + ".qzp";
}

void ForgetChanges(const std::string& project) {
  std::remove(ToUtf8(LeftChangesName(project)).c_str());
}

}  // namespace

void Project::LeaveChanges() {
  if (!config_.Modified() || changing_) return;
  try {
    TORVConfigFile left;
    left.Top()->Assign(*config_.Top(), false);
    left.Top()->SetCaption(config_.Top()->Caption());
    left.Top()->AddValue("Written", fileTime_);
    left.Top()->WriteInteger("Process", OwnInstance().process);
    left.SaveToFile(LeftChangesName(fileName_), true);
  } catch (const Exception&) {  // no room
  }
}

// True when an ended program has left some: they stand in the place of what the file holds. They wait for somebody who
// can save them.
bool Project::TakeUpChanges() {
  const std::string name = LeftChangesName(fileName_);
  if (IsUnattended() || !FileExists(name)) return false;
  TORVConfigFile left;
  try {
    left.LoadFromFile(name);
    left.CheckWhole();
  } catch (const Exception&) {
    return false;
  }
  // Who was told to end may have stayed, and has them still.
  const int process = left.Top()->ReadInteger("Process", 0);
  for (const Instance& other : OtherInstances(InstanceKind::Editor))
    if (other.process == process) return false;
  // So the user is asked before he writes over what others have changed since.
  if (const TORVConfigValue* written = left.Top()->GetValueByName("Written")) fileTime_ = written->GetInt64();
  for (const char* name : {"Written", "Process"}) left.Top()->RemoveValue(name);
  config_.Top()->Assign(*left.Top(), false);
  return true;
}

void Project::GoOnWithChanges() {
  config_.SetModified(true);
  ShowMessageDialog(FromUnicode(u"前回、プロジェクト『") + Name() +
                        FromUnicode(u"』の変更が保存されないまま Vexlor が終了しました。\n"
                                    u"変更後の未保存の状態で開きました。"),
                    mtWarning, mbOK);
  ForgetChanges(fileName_);  // only now: the program may have to end behind the message, too
}

void Project::Announce() {
  const QScopedValueRollback changing(changing_, true);
  FilesChanged();
  trust.ProjectLoaded();
  for (const auto& loaded : loaded_) Guard(loaded);
  ApplyProjectOptions();
  for (const auto& ready : ready_) Guard(ready);
  config_.SetModified(false);
  NotifySwitcher(scUpdate);
}

void Project::Start() {
  LoadDesktop();
  const bool goesOn = TakeUpChanges();
  Announce();
  status_.ShowStatus(FromUnicode(u"プロジェクトの初期化を完了しました."));
  if (goesOn) GoOnWithChanges();
}

// Lets the user save the present project, and everything that belongs to it end. This instance holds the next one then.
bool Project::ClosePresent(const std::string& next) {
  if (IsDialogOpen()) {  // a script's timer wants it
    status_.ShowStatus(FromUnicode(u"ダイアログかメニューが開いている間は、プロジェクトを閉じられません."));
    return false;
  }
  if (!QuerySaveProject(false) || !SaveDesktopToClose()) return false;
  const std::string present = fileName_;
  if (!ChangeInstanceKey(next)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + next +
                       FromUnicode(u" からの読み込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  const QScopedValueRollback changing(changing_, true);
  for (const auto& mayClose : closing_)
    if (!mayClose()) {
      ChangeInstanceKey(present);
      return false;
    }
  FilesChanged();
  if (tree) tree->Clear();
  return true;
}

bool Project::NewProject() {
  if (!ClosePresent({})) return false;
  config_.Top()->ClearChildren();
  SetProjectFileName({});
  LoadDesktop();  // the next saving would lose what it holds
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
  TORVConfigFile loaded, user;
  loaded.PatchDisabled = user.PatchDisabled = true;
  bool upgraded = false;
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
  TellPlugins(PluginEvent::ProjectLoading, &desktop_, &config_);
  if (!ClosePresent(path)) return false;
  config_.Top()->Assign(*loaded.Top(), false);
  config_.Top()->SetCaption(loaded.Top()->Caption());
  SetProjectFileName(path);
  GetFileTimes(path, nullptr, nullptr, &fileTime_);
  const bool goesOn = TakeUpChanges();
  const std::string folder = Folder();
  RenameFiles(config_, [&](const TORVConfigElement&, const std::string& stored) {
    const std::string name = FromProjectPath(stored);
    return ExpandFileName(IsAbsolutePath(name) ? name : folder + name);
  });
  std::string damage;
  const bool desktopUpgraded = LoadDesktop(&damage);
  for (int i = 0; i < user.Top()->GetChildCount(); ++i) {
    const TORVConfigElement& part = *user.Top()->GetChild(i);
    desktop_.Top()->GetElement(part.Caption(), true)->Assign(part, false);
  }
  Announce();
  TellPlugins(PluginEvent::ProjectLoaded, &desktop_, &config_);
  tell(u" の読み込みを完了しました.");
  showProgress(u"プロジェクトファイルの読み込みを完了しました.");
  if (goesOn) GoOnWithChanges();
  const auto tellUpgraded = [](QStringView kind, const std::string& file, const char* version) {
    ShowMessageBox(FromUnicode(kind) + FromUnicode(u"ファイル『") + file + FromUnicode(u"』は、") + version +
                       FromUnicode(u" にバージョンアップされました。"),
                   FromUnicode(kind) + FromUnicode(u"ファイル自動更新のお知らせ"), MB_ICONINFORMATION,
                   MB_TOPMOST | MB_SETFOREGROUND);
  };
  if (upgraded) {
    config_.SetModified(true);
    if (SaveProject(fileName_)) tellUpgraded(u"プロジェクト", fileName_, kProjectVersion);
  }
  if (desktopUpgraded) {
    SaveDesktop();
    tellUpgraded(u"プロジェクトデスクトップ", DesktopFileName(), kDesktopVersion);
  }
  if (!damage.empty())
    ShowMessageBox(damage, FromUnicode(u"プロジェクトを開く"), MB_ICONWARNING, MB_TOPMOST | MB_SETFOREGROUND);
  return true;
}

// What may have to be mended by hand is kept as it was.
bool Project::BackUp(const std::string& name) {
  try {
    if (backedUp_ != name && FileExists(name) && !MakeBackupFile(name)) return false;
  } catch (const EAbort&) {
    return false;
  }
  backedUp_ = name;
  return true;
}

bool Project::HasOutsideChange() const {
  FileTime time = 0;
  return config_.Modified() && FileExists(fileName_) && GetFileTimes(fileName_, nullptr, nullptr, &time) &&
         time != fileTime_;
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

bool Project::SaveProject(const std::string& path) {
  const std::string name = ExpandFileName(path), folder = ExtractFileDir(name), present = fileName_;
  if (name == present && HasOutsideChange() && !MayOverwrite()) return false;
  if (!ChangeInstanceKey(name)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + name +
                       FromUnicode(u" への書き込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  auto stay = qScopeGuard([&] { ChangeInstanceKey(present); });
  TellPlugins(PluginEvent::ProjectSaving, &desktop_, &config_);
  // Only the file holds names that are relative to its folder, so that both can move elsewhere together.
  TORVConfigFile stored;
  stored.PatchDisabled = true;
  stored.Top()->Assign(*config_.Top(), false);
  stored.Top()->SetCaption(config_.Top()->Caption());
  RenameFiles(stored, [&](const TORVConfigElement& node, const std::string& file) {
    if (ProjectFile::AbsolutePath(node)) return file;
    const std::string relative = MakeRelativePath(file, folder);
    return IsAbsolutePath(relative) ? relative : ToStoredPath(relative);
  });
  const std::string before = Folder();
  const bool moves = !present.empty() && ExtractFileDir(present) != folder;
  if (moves) MoveDiagram(stored, before, folder);
  // Always in the same order, so that a version control shows what has changed.
  const auto byPriority = [](TORVConfigElement* a, TORVConfigElement* b) {
    const int difference = a->ReadInteger("Priority", 0) - b->ReadInteger("Priority", 0);
    return difference != 0 ? difference : CompareMBCSNoCase(a->Caption(), b->Caption());
  };
  if (TORVConfigElement* nodes = stored.Top()->GetChildByCaption("Projects")) nodes->SortChildren(false, byPriority);
  ForEachNode(stored.Top()->GetChildByCaption("Projects"), [&](TORVConfigElement& node) {
    if (TORVConfigElement* nodes = node.GetChildByCaption("nodes")) nodes->SortChildren(false, byPriority);
    if (TORVConfigElement* files = node.GetChildByCaption("files")) files->SortChildren(false);
  });
  if (!BackUp(name)) return false;
  stored.SaveToFile(name, true);
  GetFileTimes(name, nullptr, nullptr, &fileTime_);
  if (moves) MoveDiagram(config_, before, folder);
  stay.dismiss();
  config_.SetModified(false);
  for (const std::string& saved : {present, name}) ForgetChanges(saved);
  if (name != fileName_) SetProjectFileName(name);
  TellPlugins(PluginEvent::ProjectSaved, KeepsDesktop && WriteDesktop() ? &desktop_ : nullptr, &config_);
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + name + FromUnicode(u" を保存しました."));
  NotifySwitcher(scUpdate);
  return true;
}

std::string Project::PlaceToSave() {
  if (!fileName_.empty()) return fileName_;
  std::string folder;
  for (const FileEntry& file : Files()) {
    if (folder.empty()) folder = ExtractFilePath(file.path);
    while (!file.path.starts_with(folder)) folder = ExtractFilePath(ExtractFileDir(folder));
  }
  return folder;
}

bool Project::QuerySaveProject(bool withoutAsking) {
  if (!config_.Modified() || (withoutAsking && fileName_.empty())) return true;
  int answer = withoutAsking ? IDYES
                             : ShowMessageBox(FromUnicode(u"プロジェクトファイル『") +
                                                  (fileName_.empty() ? FromUnicode(u"無題") : fileName_) +
                                                  FromUnicode(u"』は、変更されています。\n保存しますか？"),
                                              FromUnicode(u"プロジェクトファイル保存問い合わせ"),
                                              MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
  if (answer == IDNO) ForgetChanges(fileName_);
  if (answer != IDYES) return answer == IDNO;
  std::string name = fileName_;
  if (name.empty())
    name = SaveFileDialogBox(FromUnicode(u"プロジェクトに名前を付けて保存"), ProjectFilter(), PlaceToSave(), ".qzp",
                             nullptr);
  return !name.empty() && SaveProject(name);
}

void Project::OpenProject(const std::string& path) {
  if (!fileName_.empty()) return StartForProject(path);
  std::string key = MakeInstanceKey(path);
  for (const Instance& instance : OtherInstances(InstanceKind::Editor)) {
    if (instance.key != key) continue;
    ActivateInstance(instance);
    return;
  }
  LoadProject(path);
}

TORVConfigElement* Project::FindProjectFile(const std::string& fileName) {
  // Of a file that stands in two nodes the first one of the tree counts.
  if (index_.empty()) {
    inTwoNodes_ = false;
    ForEachFile([this](const File& file) {
      inTwoNodes_ |= !index_.emplace(FullName(file.element), &file.element).second;
      return false;
    });
  }
  const auto found = index_.find(fileName);
  return found == index_.end() ? nullptr : found->second;
}

void Project::FileAdded(TORVConfigElement& file) {
  if (!index_.empty()) inTwoNodes_ |= !index_.emplace(FullName(file), &file).second;
}

void Project::FileGoes(const TORVConfigElement& file) {
  if (inTwoNodes_)
    index_.clear();
  else
    index_.erase(FullName(file));
}

TORVConfigElement& Project::Options() {
  if (TORVConfigElement* options = config_.GetElement("Options")) return *options;
  // An empty element is nothing that the project has to be saved for.
  const bool modified = config_.Modified();
  TORVConfigElement& options = *config_.GetElement("Options", true);
  config_.SetModified(modified);
  return options;
}

void Project::ApplyProjectOptions() {
  ++optionsUpdateCount_;
  for (const auto& apply : appliers_) Guard(apply);
  if (OnOptionsApplied) OnOptionsApplied();
}

std::string Project::Folder() {
  return ExtractFilePath(fileName_);
}

std::string Project::FullName(const TORVConfigElement& file) {
  const std::string path = FromProjectPath(file.Caption());
  return IsAbsolutePath(path) ? path : ExpandFileName(Folder() + path);
}

TORVConfigElement* Project::ForEachFile(const std::function<bool(const File& file)>& visit, bool lastFirst) {
  const auto child = [=](TORVConfigElement& parent, int i) {
    return parent.GetChild(lastFirst ? parent.GetChildCount() - 1 - i : i);
  };
  const std::function<TORVConfigElement*(TORVConfigElement*, bool)> walk = [&](TORVConfigElement* nodes,
                                                                               bool shown) -> TORVConfigElement* {
    for (int i = 0; nodes && i < nodes->GetChildCount(); ++i) {
      TORVConfigElement& node = *child(*nodes, i);
      const bool inside = shown && tree && tree->IsExpanded(node);
      if (TORVConfigElement* found = walk(node.GetChildByCaption("nodes"), inside)) return found;
      TORVConfigElement* files = node.GetChildByCaption("files");
      for (int j = 0; files && j < files->GetChildCount(); ++j)
        if (TORVConfigElement* file = child(*files, j); visit({*file, inside})) return file;
    }
    return nullptr;
  };
  return walk(config_.Top()->GetChildByCaption("Projects"), true);
}

std::vector<Project::FileEntry> Project::Files() {
  std::vector<FileEntry> files;
  ForEachFile([&](const File& file) {
    files.push_back({FullName(file.element), file.shown});
    return false;
  });
  return files;
}

}  // namespace vexlor
