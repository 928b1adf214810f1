/*
 * Fills the front of the tools menu from the "Tool" section whenever the settings are applied, and
 * starts the program that the user picks there. LoadTools gives each action its own copy of the
 * entry, so that RunTool need not go back to the settings. The macros in the program's path are
 * expanded twice: at loading, to choose visibility and icon, and again at the start, when they may
 * give another path. When a started program ends, the open files are checked for changes.
 */
#include "files/external_tools.h"

#include "controls/menu_images.h"
#include "files/save_files.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/shell.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

// On the search path or by its own; empty when there is no such program.
QString FindProgram(const std::string& name) {
  return QStandardPaths::findExecutable(ToUnicode(name));
}

}  // namespace

// As the settings describe it, with its macros.
struct ExternalTools::Tool {
  std::string name, program, folder, parameters;
  bool runAs;
};

ExternalTools::ExternalTools(Workbench& workbench, FileSaver& saver) : workbench_(workbench), saver_(saver) {
  workbench.settings.OnApply([this] { LoadTools(); });
}

void ExternalTools::LoadTools() {
  TMenuItem& menu = **std::ranges::find(workbench_.menus.MainMenu1.Items(), "Tool1", &TMenuItem::Name);
  // What stands before ToolInsert1 comes from the last loading; the loop relies on that item being
  // there. The icon goes first, since its index is known only through the item.
  while (menu.Items().front()->Name != "ToolInsert1") {
    MenuImages::Get().FreeMenuIcon(menu.Items().front()->ImageIndex());
    menu.Delete(0);
  }
  // Only after the items that were built on these actions are gone.
  workbench_.commands.ToolActionList.Clear();

  const TORVConfigElement& section = workbench_.settings.Section("Tool");
  std::vector<const TORVConfigElement*> tools;
  for (int i = 0; i < section.GetChildCount(); ++i)
    if (section.GetChild(i)->GetValueByName("FileName")) tools.push_back(section.GetChild(i));
  // Entries of equal priority keep the order of the settings, and a missing priority is 0:
  // priorities 2, none, 0 give none, 0, 2.
  std::ranges::stable_sort(tools, {}, [](const auto* tool) { return tool->ReadInteger("Priority", 0); });
  int place = 0;
  for (const TORVConfigElement* entry : tools) {
    const Tool tool{entry->Caption(), entry->ReadString("FileName"), entry->ReadString("WorkDirectory", ""),
                    entry->ReadString("Parameter", ""), entry->ReadBool("RunAs", false)};
    TAction& action =
        workbench_.commands.ToolActionList.Add(std::make_unique<TAction>(entry->ReadString("MenuTag", "")));
    action.SetCaption(ToUnicode(tool.name));
    action.SetHint(ToUnicode(entry->ReadString("Hint", "")));
    action.SetShortCut(static_cast<TShortCut>(entry->ReadInteger("ShortCut", 0)));
    // The tool is captured by value, as the local one ends with this pass of the loop.
    action.OnExecute = [this, tool] { RunTool(tool); };
    const std::string file = ExpandFileTagMacros(tool.program);
    const QString found = FindProgram(file);
    action.SetVisible(!found.isEmpty() || FileExists(file));
    if (action.Visible())
      action.SetImageIndex(MenuImages::Get().LoadMenuIcon(found.isEmpty() ? file : FromUnicode(found), false));
    // A hidden tool gets an item and a place too, so the order holds whatever is visible.
    menu.Insert(place++, std::make_unique<TMenuItem>(&action));
  }
}

void ExternalTools::RunTool(const Tool& tool) {
  const ToolVariables& variables = workbench_.project.AdditionalEnvironmentVariables;
  const std::string program = ExpandFileTagMacros(tool.program);
  const std::string folder = ExpandFileTagMacros(tool.folder, &variables);
  std::vector<std::string> command = ExpandCommandLine(tool.parameters, &variables);
  command.insert(command.begin(), program);
  bool canStart = true;
  if (tool.runAs && !IsProcessElevated()) {
    // Tested beforehand, because sh itself would start even if pkexec or the program were missing,
    // and the failure would go unnoticed. The second "sh" becomes $0, so "$@" begins with the
    // program and keeps each parameter whole.
    canStart = !FindProgram(program).isEmpty() && !FindProgram("pkexec").isEmpty();
    // The shell only stays as its parent: it does nothing for a program whose parent has gone.
    command.insert(command.begin(), {"sh", "-c", "pkexec --keep-cwd \"$@\"; exit", "sh"});
  }
  const environment_strings environment(&variables);
  const int64_t process = canStart ? StartProgram(command, folder, &environment.GetBlock()) : 0;
  // A document is opened with the program that the user has chosen for it.
  const bool isDocument = !process && FileExists(program) && FindProgram(program).isEmpty();
  if (!process && !(isDocument && OpenWithShell(program))) {
    const std::string text = FromUnicode(u"ツールを実行できませんでした - ") + tool.name;
    workbench_.status.ShowStatus(text);
    ShowMessageBox(text + "\r\n" + program, FromUnicode(u"ツールの実行"), MB_OK | MB_ICONERROR);
    return;
  }
  // This holds for an opened document too, but there process is 0 and no end is awaited.
  workbench_.status.ShowStatus(FromUnicode(u"ツールを実行しました - ") + tool.name);
  // It may have changed the files that are open here.
  if (process) WhenProgramEnds(process, *this, [this] { saver_.TabCheckFileUpdates(); });
}

}  // namespace vexlor
