/*
 * Opens, saves and closes the project, and keeps the window title, the menu panel and the
 * instance's entry in step with its file name. An empty projectFileName_ means that no project is
 * open. The instance key is changed before a project file is read or written, and a refusal stops
 * the operation, as another instance is using the project. After a success the new name goes
 * through SetProjectFileName and the switcher is notified.
 */
#include "documents/document.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/main_window.h"
#include "shell/menu_panel.h"
#include "shell/program.h"

namespace vexlor {

void TVexlorMainForm::SetProjectFileName(const std::string& path) {
  projectFileName_ = path.empty() ? path : ExpandFileName(path);
  // For "app.ext" the instance's title and the panel show "app" and the main caption is "Vexlor -
  // app". Without a project the title is "Untitled", while the panel and the main caption both
  // show "Vexlor".
  QString name = ToUnicode(path.empty() ? "Untitled" : ChangeFileExt(ExtractFileName(projectFileName_), ""));
  mainCaption_ = QStringLiteral("Vexlor");
  if (!path.empty()) mainCaption_ += QStringLiteral(" - ") + name;
  ChangeOwnInstance([&](Instance& own) { own.title = FromUnicode(name); });
  menuPanel_->setText(path.empty() ? mainCaption_ : name);
  tabs_->UpdateMainCaption();
}

bool TVexlorMainForm::NewProject(bool ask) {
  // With `ask` false, unsaved changes are dropped without a question.
  if (ask && !QuerySaveProject(false)) return false;
  if (projectFileName_.empty()) return true;
  ChangeInstanceKey({});
  project_.Top()->ClearChildren();
  // Follows the clearing, so that the emptied tree doesn't count as unsaved work.
  project_.SetModified(false);
  SetProjectFileName({});
  NotifySwitcher(scUpdate);
  return true;
}

bool TVexlorMainForm::LoadProject(const std::string& path) {
  auto stop = [&](const std::string& reason) {
    ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを停止しました. (") + reason +
               ")");
    return false;
  };
  ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" をロード中..."));
  std::string before = projectFileName_;
  if (!ChangeInstanceKey(path)) return stop(FromUnicode(u"他の Vexlor で使用中のため"));
  try {
    project_.LoadFromFile(path);
  } catch (const Exception& error) {
    // projectFileName_ still holds the former project here, so its key is taken back to match.
    ChangeInstanceKey(before);
    return stop(error.Message());
  }
  project_.SetModified(false);
  SetProjectFileName(path);
  ApplyProjectOptions();
  ShowStatus(FromUnicode(u"プロジェクトファイル ") + path + FromUnicode(u" の読み込みを完了しました."));
  NotifySwitcher(scUpdate);
  return true;
}

bool TVexlorMainForm::SaveProject(const std::string& path) {
  // Comes before the write, so a project in use elsewhere is not overwritten. On refusal the file
  // name stays as it was.
  if (!ChangeInstanceKey(path)) {
    ShowStatus(FromUnicode(u"プロジェクトファイル ") + path +
               FromUnicode(u" への書き込みを停止しました. (他の Vexlor で使用中のため)"));
    return false;
  }
  project_.SaveToFile(path, true);
  SetProjectFileName(path);
  NotifySwitcher(scUpdate);
  return true;
}

bool TVexlorMainForm::QuerySaveProject(bool withoutAsking) {
  // Changes made while no project file is open are never asked about.
  if (!project_.Modified() || projectFileName_.empty()) return true;
  int answer = withoutAsking ? IDYES
                             : ShowMessageBox(FromUnicode(u"プロジェクトファイル『") + projectFileName_ +
                                                  FromUnicode(u"』は、変更されています。\n保存しますか？"),
                                              FromUnicode(u"プロジェクトファイル保存問い合わせ"),
                                              MB_YESNOCANCEL | MB_ICONQUESTION, MB_TOPMOST | MB_SETFOREGROUND);
  // True tells the caller to go on: after No, or after Yes and a successful save. Cancel and a
  // refused save both give false, so whatever was to follow has to stop.
  if (answer == IDYES) return SaveProject(projectFileName_);
  return answer == IDNO;
}

void TVexlorMainForm::OpenProject(const std::string& path) {
  // A window keeps the project it has; a further one is handed to StartForProject.
  if (!projectFileName_.empty()) return StartForProject(path);
  std::string key = MakeInstanceKey(path);
  // Loading would be refused while another editor holds this key, so that editor is activated
  // instead.
  for (const Instance& instance : OtherInstances(InstanceKind::Editor)) {
    if (instance.key != key) continue;
    ActivateInstance(instance);
    return;
  }
  LoadProject(path);
}

TORVConfigElement* TVexlorMainForm::FindProjectFile(const std::string&) {
  return nullptr;
}

TORVConfigElement& TVexlorMainForm::Options() {
  if (TORVConfigElement* options = project_.GetElement("Options")) return *options;
  // An empty element is nothing that the project has to be saved for.
  const bool modified = project_.Modified();
  TORVConfigElement& options = *project_.GetElement("Options", true);
  project_.SetModified(modified);
  return options;
}

void TVexlorMainForm::ApplyProjectOptions() {}

std::string TVexlorMainForm::Folder() {
  // Empty while no project is open; OpenFileOnSourcePath relies on that.
  return ExtractFilePath(projectFileName_);
}

std::vector<TagJumpCandidate> TVexlorMainForm::ExtractTagJumpCandidates(const std::string&) {
  return {};
}

}  // namespace vexlor
