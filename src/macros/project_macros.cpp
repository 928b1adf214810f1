/*
 * Loads, lists and unloads the macros of the open project. Changes to the project only start a
 * timer, so that the work is done later and not in the middle of the change. projectUnits_ is the
 * common record: a file has an entry there once its loading was attempted, even if it was refused
 * or missing, and the menu and the test for new files both go by it. Loading asks for permission
 * first, then compiles, makes commands, and assigns keys.
 */
#include <algorithm>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "host_functions/macro_entry.h"
#include "macros/macro_loader.h"
#include "macros/macros.h"
#include "picking/message_window.h"
#include "platform/text.h"
#include "script/unit.h"
#include "workbench/commands.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

constexpr unsigned InFront = MB_TOPMOST | MB_SETFOREGROUND;

}  // namespace

void Macros::BindProject() {
  workbench_.commands.BindWhen(
      "ProjectMacroReload1",
      [this] {
        messages_.Live.ClearMessages();
        RebuildProjectMacros();
      },
      [this] { return !workbench_.running.Any() && workbench_.project.trust.Concerns(); });
  // They hear that their project goes while it is still there. If it stays after all, they come back.
  workbench_.project.OnClosing([this] {
    // Units can't be taken away under a macro that runs, so in that case they stay for now.
    if (layer_.runDepth == 0) DisposeProjectMacros();
    later_.start(0);
    return true;
  });
  workbench_.project.files.OnChanged.Add(&later_, [this] { later_.start(0); });
  workbench_.project.OnLoaded([this] {
    projectIsNew_ = true;
    later_.start(0);
  });
  // Those that run now may run the next time, too, whatever the project is called then.
  workbench_.project.desktopFile.OnSaving([this] { workbench_.project.trust.ProjectSaved(); });
  ProjectMacroPopupMenu_.OnPopup = [this](TMenuItem& menu) { UpdateOthers(menu); };
}

bool Macros::MayRunProjectMacros(bool askAgain) {
  if (workbench_.project.trust.Ask(askAgain)) return true;
  workbench_.status.ShowStatus(FromUnicode(u"プロジェクトのマクロと環境変数は、許可されていないため、使用しません。"));
  return false;
}

// Compares the project's files with those on record. With a and b loaded and b and c wanted, one
// is known, which is fewer than the two loaded, so all go and b and c are loaded. With a loaded
// and a and c wanted, nothing is gone and only c is compiled. A new project goes on to the loading
// even when nothing differs, since it may have variables to ask about.
void Macros::TakeUpProjectFiles() {
  const std::vector<std::string> files = workbench_.project.trust.MacroFiles();
  const auto isLoaded = [this](const std::string& file) { return projectUnits_.contains(file); };
  const size_t known = std::ranges::count_if(files, isLoaded);
  if (known < projectUnits_.size())
    DisposeProjectMacros();
  else if (known == files.size() && !projectIsNew_)
    return;
  LoadProjectMacros(false);
}

// Looks through the units of the files only; instances of templates are kept apart and give false.
bool Macros::IsProjectScript(const TInterpreter* unit) const {
  return std::ranges::any_of(projectUnits_,
                             [&](const auto& file) { return std::ranges::count(file.second, unit) > 0; });
}

bool Macros::RebuildProjectMacros() {
  if (RefuseWhileRunning()) return false;
  // Empties the record, without which the loading would skip every file as known.
  DisposeProjectMacros();
  return LoadProjectMacros(true);
}

// The order matters. Finalize gets the units while they are still on record. The record and the
// menu are cleared before Forget, because the menu's items come from entries attached to the
// units. ListenToEvents comes last and drops the listeners that pointed to them.
void Macros::DisposeProjectMacros() {
  Units units;
  for (const auto& [file, each] : projectUnits_) units.insert(units.end(), each.begin(), each.end());
  units.insert(units.end(), projectInstances_.begin(), projectInstances_.end());
  Finalize(projectMacros_, units);
  projectUnits_.clear();
  projectInstances_.clear();
  workbench_.commands.DefaultHotKeys().Capture(DefaultShortCuts::ProjectMacros, {});
  ShowProjectMenu();
  Forget(std::move(units));
  ListenToEvents();
}

bool Macros::LoadProjectMacros(bool askAgain) {
  projectIsNew_ = false;
  std::vector<std::string> files = workbench_.project.trust.MacroFiles();
  std::ranges::sort(files, FileNameOrder());
  std::erase_if(files, [this](const std::string& file) { return projectUnits_.contains(file); });
  // Stored variables need permission as well. A project that has them but no new files still leads
  // to the question, yet nothing is compiled and the result is true.
  const bool concerned = !files.empty() || !workbench_.project.StoredVariables().empty();
  const bool allowed = concerned && MayRunProjectMacros(askAgain) && !files.empty();
  // None of them is tried again before the next loading.
  for (const std::string& file : files) projectUnits_[file];
  // A refusal is no error: the result stays true, and the reload event is raised all the same.
  const bool good = !allowed || CompileProjectFiles(std::move(files));
  ShowProjectMenu();
  ExecuteMacroEvent("PROJECT_MACRO_RELOADED");
  if (PluginEvents* plugins = workbench_.documents.events.plugins) plugins->Raise(PluginEvent::ProjectMacrosReloaded);
  if (allowed) ShowResult(projectMacros_, good);
  return good;
}

bool Macros::CompileProjectFiles(std::vector<std::string> files) {
  // A missing file is reported and dropped here, but its empty entry stays on record, so the
  // message doesn't come again with each change of the project.
  std::erase_if(files, [](const std::string& file) {
    if (FileExists(file)) return false;
    ShowMessageBox(FromUnicode(u"ファイル『") + file + FromUnicode(u"』は、存在しません。"),
                   FromUnicode(u"プロジェクトマクロの登録"), MB_OK | MB_ICONERROR, InFront);
    return true;
  });
  Units units;
  const bool good = Compile(
      projectMacros_,
      [&](MacroLoader& loader) {
        for (const std::string& file : files) {
          ShowProgress(projectMacros_, u"登録処理実行中", file);
          // A reference into the map stays valid while other files are added, so the loader can
          // append to it directly.
          Units& made = projectUnits_[file];
          loader.Compile(file, made);
          units.insert(units.end(), made.begin(), made.end());
        }
      },
      &projectInstances_);
  Enter(projectMacros_, units);
  // Keys can be assigned only once Enter has made the commands, and only after that can it be told
  // which macros went without.
  workbench_.commands.LoadShortCuts(workbench_.settings.Section("ShortCut"));
  TellMissedKeys(units);
  return good;
}

void Macros::ShowProjectMenu() {
  ProjectMacroPopupMenu_.Clear();
  for (const auto& [file, units] : projectUnits_) {
    for (TInterpreter* unit : units) {
      // A script may have ended the unit since, so Exists comes before any access. The cast holds
      // because MacroLoader attaches a MacroEntry to each unit of a file.
      auto* const entry = Exists(unit) ? static_cast<MacroEntry*>(unit->attachment.get()) : nullptr;
      if (entry && entry->Action) ProjectMacroPopupMenu_.Insert(-1, entry->Item);
    }
  }
  if (!ProjectMacroPopupMenu_.Items().empty()) ProjectMacroPopupMenu_.Add(u"-"_s);
  // Who has refused them, or has a mistake in them, finds them here all the same.
  if (!projectUnits_.empty() || !workbench_.project.trust.Given())
    ProjectMacroPopupMenu_.Add(workbench_.commands.FindMenuTag("ProjectMacroReload1"));
  workbench_.panels.ShowProjectMenu(ProjectMacroPopupMenu_);
}

}  // namespace vexlor
