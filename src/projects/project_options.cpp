#include "projects/project_options.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor_options.h"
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
  CollectEditorSettings();
  workbench.settings.OnApply([this] {
    for (EditorSetting& setting : editorSettings_) setting.isProjects = false;
    ApplyProjectEditorOptions();
  });
  workbench.project.OnApplyOptions([this] { Apply(); });
  workbench.project.OnOptionsApplied = [&workbench] {
    workbench.documents.events.Raise(PluginEvent::ProjectOptionsUpdated, "UPDATE_PROJECT_OPTIONS");
  };
  workbench.commands.BindWhen(
      "ProjectOption1",
      // The menu that the command came from closes first.
      [this] { QTimer::singleShot(1, qApp, [this] { Guard([this] { MenuFileProjectOption(); }); }); },
      [&workbench] { return !workbench.running.Any(); });
  Apply();  // the defaults hold while no project is open
}

bool ProjectOptions::MenuFileProjectOption() {
  if (workbench_.running.project) return false;
  Settings& settings = workbench_.settings;
  const TORVConfigElement* desktop = workbench_.project.Desktop().GetElement("Desktop");
  const ProjectOptionsHost host{.editorProps = workbench_.documents.editorProps,
                                .environment = settings.Environment(),
                                .currentFormat = desktop ? desktop->ReadString("ExecuteFormat", "") : std::string(),
                                .clockText = ClockText};
  TProjectOptionDlg dialog(&workbench_.panels.Window(), host);
  const bool confirmed = dialog.Execute(workbench_.project.Options());
  if (confirmed) {
    workbench_.project.ApplyProjectOptions();
    if (dialog.EnvironmentChanged()) settings.ApplyAndShare();
  }
  workbench_.panels.SetFocusToMainWindow(true);
  return confirmed;
}

void ProjectOptions::CollectEditorSettings() {
  DocumentHost& host = workbench_.documents;
  auto add = [this](const char* name, auto& setting) {
    editorSettings_.push_back({name, [&] { return static_cast<int>(setting); }, [&](int value) { setting = value; }});
  };
  for (TEditorProp* prop : {&host.editorProps.CoderProp, &host.editorProps.DefProp}) {
    add("FreeCaret", prop->Caret->FreeCaret);
    add("KeepCaret", prop->Caret->KeepCaret);
    add("AutoIndent", prop->Caret->AutoIndent);
    if (prop == &host.editorProps.CoderProp) add("AutoIndent", prop->Caret->BackSpaceUnIndent);
    add("DisplayCRLF", prop->Marks->RetMark->Visible);
    add("DisplayEOF", prop->Marks->EofMark->Visible);
    add("DisplayUnderline", prop->Marks->Underline->Visible);
    add("DisplayRightMargin", prop->Marks->WrapMark->Visible);
    add("RightMarginLocation", prop->WrapOption->WrapByte);
    add("DisplayLineNumber", prop->Leftbar->Visible);
    add("DisplayIndicator", prop->Ruler->Visible);
    add("TabSize", prop->Caret->TabSpaceCount);
    add("TabIndent", prop->Caret->TabIndent);
    add("SoftTab", prop->Caret->SoftTab);
  }
  add("DisplayTab", host.environment.displayTab);
  add("DisplayKanjiSpace", host.environment.displayKanjiSpace);
  add("IndentWidth", host.environment.indentWidth);
  add("IndentUseTab", host.environment.indentUseTab);
}

// Puts what the project has over the environment's values, and these back where it has nothing. True when that changed
// any.
bool ProjectOptions::ApplyProjectEditorOptions() {
  const TORVConfigElement* editor = workbench_.project.Options().GetChildByCaption("Editor");
  bool changed = false;
  for (EditorSetting& setting : editorSettings_) {
    const TORVConfigValue* stored = editor ? editor->GetValueByName(setting.name) : nullptr;
    const int before = setting.get();
    if (!setting.isProjects) setting.environments = before;
    setting.isProjects = stored != nullptr;
    const int value = !stored                              ? setting.environments
                      : stored->Type() == ConfigType::Bool ? stored->GetBool()
                                                           : stored->GetInteger();
    if (value != before) setting.set(value);
    changed = changed || setting.get() != before;
  }
  const bool tabAsAbove = !(editor && editor->GetValueByName("SoftTab")) &&
                          !EditorOptions(workbench_.settings.Environment()).SoftTab.Stored();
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
