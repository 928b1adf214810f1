#include "workbench/project.h"

#include "documents/document.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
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

bool Project::NewProject(bool ask) {
  if (ask && !QuerySaveProject(false)) return false;
  if (fileName_.empty()) return true;
  ChangeInstanceKey({});
  config_.Top()->ClearChildren();
  config_.SetModified(false);
  SetProjectFileName({});
  ApplyProjectOptions();
  NotifySwitcher(scUpdate);
  return true;
}

bool Project::LoadProject(const std::string& path) {
  auto stop = [&](const std::string& reason) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを停止しました. (") +
                       reason + ")");
    return false;
  };
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" をロード中..."));
  std::string before = fileName_;
  if (!ChangeInstanceKey(path)) return stop(FromUnicode(u"他の Vexlor で使用中のため"));
  try {
    config_.LoadFromFile(path);
  } catch (const Exception& error) {
    ChangeInstanceKey(before);
    return stop(error.Message());
  }
  config_.SetModified(false);
  SetProjectFileName(path);
  ApplyProjectOptions();
  status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを完了しました."));
  NotifySwitcher(scUpdate);
  return true;
}

bool Project::SaveProject(const std::string& path) {
  if (!ChangeInstanceKey(path)) {
    status_.ShowStatus(FromUnicode(u"プロジェクトファイル ") + path +
                       FromUnicode(u" への書き込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  config_.SaveToFile(path, true);
  SetProjectFileName(path);
  NotifySwitcher(scUpdate);
  return true;
}

bool Project::QuerySaveProject(bool withoutAsking) {
  if (!config_.Modified() || fileName_.empty()) return true;
  int answer = withoutAsking ? IDYES
                             : ShowMessageBox(FromUnicode(u"プロジェクトファイル『") + fileName_ +
                                                  FromUnicode(u"』は、変更されています。\n保存しますか？"),
                                              FromUnicode(u"プロジェクトファイル保存問い合わせ"),
                                              MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
  if (answer == IDYES) return SaveProject(fileName_);
  return answer == IDNO;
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

TORVConfigElement* Project::FindProjectFile(const std::string&) {
  return nullptr;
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

std::string Project::FullName(const TORVConfigElement& file) {
  const std::string path = FromStoredPath(file.Caption());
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
