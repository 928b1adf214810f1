#include "projects/project_options.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/project_file.h"
#include "documents/vx_fountain.h"
#include "editor/editor_options.h"
#include "editor/settings_set.h"
#include "foundation/char_code_settings.h"
#include "foundation/character_codes.h"
#include "platform/errors.h"
#include "projects/options_dialog.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/project_settings.h"
#include "workbench/settings.h"

namespace vexlor {

ProjectOptions::ProjectOptions(Workbench& workbench) : workbench_(workbench) {
  for (EditorSettingPlace& place : EditorSettingPlaces(workbench.documents)) editorSettings_.push_back({place});
  workbench.settings.OnApply([this] {
    for (EditorSetting& setting : editorSettings_) setting.isProjects = false;
    ApplyProjectEditorOptions();
  });
  workbench.project.OnApplyOptions([this] { Apply(); });
  workbench.project.OnOptionsApplied = [&workbench] {
    workbench.documents.events.Raise(PluginEvent::ProjectOptionsUpdated, "UPDATE_PROJECT_OPTIONS");
  };
  workbench.commands.BindLater(
      "ProjectOption1", [this] { return MenuFileProjectOption(); }, [&workbench] { return !workbench.running.Any(); });
  Apply();  // the defaults hold while no project is open
}

bool ProjectOptions::MenuFileProjectOption() {
  if (workbench_.running.project) return false;
  Settings& settings = workbench_.settings;
  TORVConfigFile& desktop = workbench_.project.Desktop();
  const std::string before = DesktopLayout::ExecuteFormat(desktop.GetElement("Desktop"));
  std::string current = before;
  // Other windows may change the settings while it is open.
  TORVConfigFile environment;
  environment.PatchDisabled = true;
  environment.Top()->Assign(*settings.Environment().Top(), false);
  const ProjectOptionsHost host{.editorProps = workbench_.documents.editorProps,
                                .environment = environment,
                                .currentFormat = current,
                                .clockText = ClockText};
  TProjectOptionDlg dialog(&workbench_.panels.Window(), host);
  TORVConfigFile& project = workbench_.project.Config();
  const bool modified = project.Modified();
  const bool confirmed = dialog.Execute(workbench_.project.Options());
  // Whoever works without a project has saved them with that, and isn't asked about one at the end.
  if (confirmed && dialog.IsDefault() && !modified && workbench_.project.FileName().empty() &&
      workbench_.project.Options().ReadString("Description", "").empty())
    project.SetModified(false);
  if (confirmed && current != before) DesktopLayout::ExecuteFormat.Write(*desktop.GetElement("Desktop", true), current);
  if (confirmed) workbench_.project.ApplyProjectOptions();
  // A scheme stays also when the rest is cancelled.
  if (dialog.EnvironmentChanged())
    settings.Change([&](TORVConfigFile& stored) {
      stored.GetElement("ProjectDefault", true)->Assign(*environment.GetElement("ProjectDefault"), false);
    });
  workbench_.panels.SetFocusToMainWindow(true);
  return confirmed;
}

// Puts what the project has over the environment's values, and these back where it has nothing. True when that changed
// any.
bool ProjectOptions::ApplyProjectEditorOptions() {
  const EditorOptions options(workbench_.project.Options());
  bool changed = false;
  for (EditorSetting& setting : editorSettings_) {
    const int before = setting.place.get();
    if (!setting.isProjects) setting.environments = before;
    setting.isProjects = setting.place.isStored(options);
    const int value = setting.isProjects ? setting.place.read(options) : setting.environments;
    if (value != before) setting.place.set(value);
    changed = changed || setting.place.get() != before;
  }
  const bool tabAsAbove =
      !options.SoftTab.Stored() && !EditorOptions(workbench_.settings.Environment()).SoftTab.Stored();
  TEditorProps& props = workbench_.documents.editorProps;
  for (TEditorProp* prop : {&props.CoderProp, &props.DefProp}) {
    changed = changed || prop->Caret->TabAsAbove != tabAsAbove;
    prop->Caret->TabAsAbove = tabAsAbove;
  }
  return changed;
}

void ProjectOptions::Apply() {
  Project& project = workbench_.project;
  TORVConfigElement& options = project.Options();
  DocumentHost& documents = workbench_.documents;
  for (TVXFountain* kind : EnumerateFountains(documents.editorProps))
    if (!kind->Caption.empty())
      kind->SetAdditionalKeywords(options.ReadString(kind->Caption + ".AdditionalKeywords", ""));

  project.AdditionalEnvironmentVariables = project.trust.Given() ? project.StoredVariables() : ToolVariables();

  const bool editorChanged = ApplyProjectEditorOptions();
  JConvert::IncludeUTF16 = CharCodeSettings(options).IncludeUTF16;
  JConvert::ReadableControls = JConvert::HexListToCodeSet(ProjectSettings(options).ReadableControlCodes.Get());
  for (int i = 0; i < workbench_.tabs.Count(); ++i) {
    TMDIChild* window = workbench_.tabs.Document(i)->Window();
    if (!window) continue;
    if (editorChanged) window->ApplyEditorProp();
    window->ApplyProjectOptions();
  }
}

}  // namespace vexlor
