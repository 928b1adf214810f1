/*
 * Keeps the open project as a tree of nodes and files, with a second tree for the desktop layout
 * that goes with it. Loading reads into a separate tree, claims the instance key and asks the
 * closing callbacks before it replaces anything; Announce then tells the rest of the program.
 * Loading turns stored file names into full ones, and saving writes a copy with names relative to
 * the project's folder. The desktop file, the title and the folder all derive from fileName_, so
 * it has to be set before they are asked for.
 */
#include "workbench/project.h"

#include "controls/file_dialog.h"
#include "documents/document.h"
#include "foundation/backup.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/project_upgrade.h"
#include "workbench/start_instance.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

void SetUpTree(TORVConfigFile& file, const char* caption, const char* version) {
  file.Top()->SetCaption(caption);
  file.Top()->WriteString("Version", version);
  file.PatchDisabled = true;
  // Cleared last, so that the caption and version just written don't count as a change.
  file.SetModified(false);
}

}  // namespace

Project::Project(StatusLine& status, DocumentTabs& tabs) : status_(status), tabs_(tabs) {
  SetUpTree(config_, "Vexlor.ProjectFile", "Talvern-2013.05.31");
  SetUpTree(desktop_, "Vexlor.DesktopFile", "Talvern-2015.02.22");
}

std::string Project::Name() const {
  return fileName_.empty() ? "Untitled" : ChangeFileExt(ExtractFileName(fileName_), "");
}

void Project::SetProjectFileName(const std::string& path) {
  fileName_ = path.empty() ? path : ExpandFileName(path);
  ChangeOwnInstance([&](Instance& own) { own.title = Name(); });
  if (OnName) OnName();
}

namespace {

constexpr int kMostPatches = 1000;  // a desktop file with more changes behind it is written anew

// Calls the function with every node below the container, the inner ones too.
void ForEachNode(TORVConfigElement* container, const std::function<void(TORVConfigElement& node)>& visit) {
  // An outer node comes before its inner ones. A node without "nodes" passes null down, which ends
  // the recursion.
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
      // Two stored names may mean one file: the second one keeps its own.
      if (name != file.Caption() && !files->GetChildByCaption(name)) file.SetCaption(name);
    }
  });
}

}  // namespace

// For D:\work\app.qzp this is D:\work\app.qzd; all projects without a name share one file in the
// user's state folder.
std::string Project::DesktopFileName() const {
  return fileName_.empty() ? UserStatePath() + "Untitled.qzd" : ChangeFileExt(fileName_, ".qzd");
}

// A damaged desktop costs no more than the layout that it holds.
void Project::LoadDesktop() {
  const std::string name = DesktopFileName();
  const auto clear = [this] {
    desktop_.Top()->Clear();
    SetUpTree(desktop_, "Vexlor.DesktopFile", "Talvern-2015.02.22");
  };
  // Zero stays when the file is absent or can't be read, and SaveDesktop then writes a whole file
  // instead of adding changes to one it doesn't know.
  desktopTime_ = 0;
  if (!FileExists(name)) return clear();
  try {
    desktop_.LoadFromFile(name);
    UpgradeDesktop(desktop_);
    GetFileTimes(name, nullptr, nullptr, &desktopTime_);
    desktop_.SetModified(false);
    // With 999 changes in the file the next saving may still add to it; from 1000 on it writes the
    // whole tree.
    desktop_.PatchDisabled = desktop_.PatchCount() >= kMostPatches;
  } catch (const Exception& error) {
    clear();
    status_.ShowStatus(FromUnicode(u"デスクトップファイル ") + name + FromUnicode(u" のロードをスキップしました. (") +
                       error.Message() + ")");
  }
}

void Project::SaveDesktop() {
  // Another project may stand in the memory while its file is gone.
  if (!fileName_.empty() && !FileExists(fileName_)) return;
  Guard([this] {
    // These come before the check of Modified, because they may still write into desktop_.
    for (const auto& save : savingDesktop_) save();
    const std::string name = DesktopFileName();
    if (!desktop_.Modified() && FileExists(name)) return;
    FileTime present = 0;
    if (FileExists(name)) GetFileTimes(name, nullptr, nullptr, &present);
    // The changes are written behind what is there, unless somebody else has written it.
    if (!desktop_.PatchDisabled && present != 0 && present == desktopTime_ && desktop_.FileName() == name)
      desktop_.PatchOverwrite();
    else
      desktop_.SaveToFile(name, true);
    desktop_.SetModified(false);
    // File and tree agree now, so the next saving may add its changes, provided the file still has
    // the time noted below.
    desktop_.PatchDisabled = false;
    GetFileTimes(name, nullptr, nullptr, &desktopTime_);
  });
}

void Project::Announce() {
  FilesChanged();
  for (const auto& loaded : loaded_) Guard(loaded);
  ApplyProjectOptions();
  // Comes after the callbacks, so that nothing they write into the tree makes a freshly loaded
  // project look changed.
  config_.SetModified(false);
  NotifySwitcher(scUpdate);
}

void Project::Start() {
  LoadDesktop();
  Announce();
}

bool Project::NewProject(bool ask) {
  if (ask && !QuerySaveProject(false)) return false;
  if (fileName_.empty() && !config_.Top()->GetChildByCaption("Projects")) return true;
  // Has to run before the name is dropped, since DesktopFileName follows fileName_. If a callback
  // refuses afterwards, the project stays open and only its desktop has been saved.
  SaveDesktop();
  for (const auto& mayClose : closing_)
    if (!mayClose()) return false;
  ChangeInstanceKey({});
  config_.Top()->ClearChildren();
  desktop_.Top()->ClearChildren();
  desktop_.PatchDisabled = true;
  SetProjectFileName({});
  Announce();
  return true;
}

// False means that the former project still stands: an unreadable file, a key in use or a refusing
// callback all end the loading before config_ is touched.
bool Project::LoadProject(const std::string& path) {
  auto stop = [&](const std::string& reason) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを停止しました. (") +
                       reason + ")");
    return false;
  };
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" をロード中..."));
  TORVConfigFile loaded;
  loaded.PatchDisabled = true;
  try {
    loaded.LoadFromFile(path);
    // Any other text reads as an empty tree, and the next saving would write over it.
    if (loaded.Top()->GetChildCount() == 0 && !loaded.Top()->Caption().ends_with(".ProjectFile"))
      throw Exception(FromUnicode(u"プロジェクトファイルではありません。"));
    UpgradeProject(loaded);
  } catch (const Exception& error) {
    return stop(error.Message());
  }
  const std::string before = fileName_;
  // Claimed before the callbacks run, so that nothing starts closing for a project that another
  // instance holds. A refusal puts the key of the former path back.
  if (!ChangeInstanceKey(path)) return stop(FromUnicode(u"他の Vexlor で使用中のため"));
  for (const auto& mayClose : closing_)
    if (!mayClose()) {
      ChangeInstanceKey(before);
      return false;
    }
  FilesChanged();
  config_.Top()->Assign(*loaded.Top(), false);
  backedUp_ = false;
  SetProjectFileName(path);
  // Folder reads fileName_, so this line has to follow SetProjectFileName. With the project in
  // D:\work, a stored a.cpp becomes D:\work\a.cpp.
  const std::string folder = Folder();
  RenameFiles(config_, [&](const TORVConfigElement&, const std::string& stored) {
    const std::string name = FromStoredPath(stored);
    return ExpandFileName(IsAbsolutePath(name) ? name : folder + name);
  });
  LoadDesktop();
  Announce();
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを完了しました."));
  return true;
}

bool Project::SaveProject(const std::string& path) {
  if (!ChangeInstanceKey(path)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path +
                       FromUnicode(u" への書き込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  const std::string name = ExpandFileName(path), folder = ExtractFileDir(name);
  // Only the file holds names that are relative to its folder, so that both can move elsewhere together.
  TORVConfigFile stored;
  stored.PatchDisabled = true;
  stored.Top()->Assign(*config_.Top(), false);
  // LoadProject knows a tree without children by its caption alone, so the copy must carry it for
  // an empty project to load again.
  stored.Top()->SetCaption(config_.Top()->Caption());
  RenameFiles(stored, [&](const TORVConfigElement& node, const std::string& file) {
    // Nodes with AbsolutePath keep their names as they are. Elsewhere D:\work\a.cpp, saved with a
    // project in D:\work, becomes a.cpp; a name that comes back absolute is stored that way.
    if (node.ReadBool("AbsolutePath", false)) return file;
    const std::string relative = MakeRelativePath(file, folder);
    return IsAbsolutePath(relative) ? relative : ToStoredPath(relative);
  });
  // What may have to be mended by hand is kept as it was.
  if (!backedUp_ && FileExists(name) && !MakeBackupFile(name)) return false;
  backedUp_ = true;
  stored.SaveToFile(name, true);
  config_.SetModified(false);
  if (name != fileName_) SetProjectFileName(name);
  // Follows the new name and the written file: the desktop goes beside the project, and
  // SaveDesktop does nothing while a named project has no file.
  SaveDesktop();
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + name + FromUnicode(u" を保存しました."));
  NotifySwitcher(scUpdate);
  return true;
}

// True means that the caller may go on: nothing was changed, the user answered No, or the saving
// succeeded. Cancel, an empty name from the dialog and a failed saving give false. Without asking,
// a changed project that has no name also gives true, and stays unsaved.
bool Project::QuerySaveProject(bool withoutAsking) {
  if (!config_.Modified() || (withoutAsking && fileName_.empty())) return true;
  int answer = withoutAsking ? IDYES
                             : ShowMessageBox(FromUnicode(u"プロジェクトファイル『") +
                                                  (fileName_.empty() ? FromUnicode(u"無題") : fileName_) +
                                                  FromUnicode(u"』は、変更されています。\n保存しますか？"),
                                              FromUnicode(u"プロジェクトファイル保存問い合わせ"),
                                              MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
  if (answer != IDYES) return answer == IDNO;
  std::string name = fileName_;
  if (name.empty())
    name = SaveFileDialogBox(FromUnicode(u"プロジェクトに名前を付けて保存"), ProjectFilter(), {}, ".qzp", nullptr);
  return !name.empty() && SaveProject(name);
}

// This instance loads the file only while its own project has no name. Otherwise StartForProject
// takes the path. An editor that already holds the same key is brought forward instead of loading
// the file twice.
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
  if (index_.empty())
    ForEachFile([this](const File& file) {
      index_.emplace(FullName(file.element), &file.element);
      return false;
    });
  const auto found = index_.find(fileName);
  return found == index_.end() ? nullptr : found->second;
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
  for (const auto& apply : appliers_) apply();
  if (OnOptionsApplied) OnOptionsApplied();
}

std::string Project::Folder() {
  return ExtractFilePath(fileName_);
}

// Needed even after loading, because RenameFiles leaves a caption in its stored form when the full
// name is already taken.
std::string Project::FullName(const TORVConfigElement& file) {
  const std::string path = FromStoredPath(file.Caption());
  return IsAbsolutePath(path) ? path : ExpandFileName(Folder() + path);
}

// Stops at the first file for which the visit returns true and returns it, or null when none does.
// Inner nodes come before a node's own files, and lastFirst only turns the order among siblings:
// of three files, index 2 comes first and index 0 last. Children are counted afresh at each step,
// so a visit that removes one can make the walk pass over another.
TORVConfigElement* Project::ForEachFile(const std::function<bool(const File& file)>& visit, bool lastFirst) {
  const auto child = [=](TORVConfigElement& parent, int i) {
    return parent.GetChild(lastFirst ? parent.GetChildCount() - 1 - i : i);
  };
  const std::function<TORVConfigElement*(TORVConfigElement*, bool)> walk = [&](TORVConfigElement* nodes,
                                                                               bool shown) -> TORVConfigElement* {
    for (int i = 0; nodes && i < nodes->GetChildCount(); ++i) {
      TORVConfigElement& node = *child(*nodes, i);
      // A file counts as shown only when its node and all nodes around it are expanded; without a
      // tree none does.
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
