/*
 * Loads the macros of the macro folders, fills the Macro1 menu with them and replaces the whole
 * set on a reload. The first application of the settings runs RebuildMacros; the MacroReload1
 * command gets there through Reload, which can also pass the order on to other running editors. A
 * rebuild ends the old units, compiles the files, enters the new units and only then fills the
 * menu, since entering is what gives a macro its OnExecute. The Folder tree merely points to units
 * held in layer_, so they are checked with Exists before use.
 */
#include <QDir>
#include <algorithm>
#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "host_functions/macro_entry.h"
#include "macros/macro_loader.h"
#include "macros/macros.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/instances.h"
#include "platform/text.h"
#include "script/unit.h"
#include "workbench/arrange_commands.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

// The item must be there: the result of the search is dereferenced without a test.
TMenuItem& Named(const TMenuItem& menu, std::string_view name) {
  return **std::ranges::find_if(menu.Items(), [&](const TMenuItem* item) { return item->Name == name; });
}

}  // namespace

void Macros::BindCommands() {
  workbench_.commands.BindWhen(
      "MacroReload1", [this] { Reload(); }, [this] { return !workbench_.running.Any(); });
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  TMenuItem& files = Named(menu, "MacroArrangeItem1");
  menu.OnPopup = [this, &files](TMenuItem& opened) {
    files.SetEnabled(!workbench_.running.Any());
    UpdateOthers(opened);
  };
  // The list is built anew each time it opens, so files added or removed meanwhile show correctly.
  files.OnPopup = [this](TMenuItem& list) {
    ListMacroFiles(list, [this](const std::vector<std::string>& names) {
      for (const std::string& name : names) workbench_.documents.files->TabOpenFile(name);
      workbench_.documents.frame.SetFocusToMainWindow(true);
    });
  };
  // When the program starts. Later settings leave the macros as they are.
  workbench_.settings.OnApply([this, started = false]() mutable {
    if (!std::exchange(started, true)) RebuildMacros();
  });
}

void Macros::Reload() {
  messages_.Live.ClearMessages();
  // Without OnReload this counts as true. A false doesn't stop the rebuild below, it only leaves
  // out the success message and the question about other instances.
  const bool coloured = !OnReload || OnReload();
  if (!RebuildMacros() || !coloured) return;
  if (OtherInstances(InstanceKind::Editor).empty()) {
    workbench_.status.ShowStatus(FromUnicode(u"マクロのリロードに成功しました."));
    return;
  }
  if (ShowMessageBox(FromUnicode(u"マクロのリロードに成功しました。\n現在の編集内容をファイルに適用し、"
                                 u"バックグラウンドで動作している他の Vexlor 上でもリロードしますか？"),
                     FromUnicode(u"マクロのリロード操作の完了"), MB_YESNO | MB_ICONQUESTION,
                     MB_TOPMOST | MB_SETFOREGROUND) != IDYES)
    return;
  // Several units may come from one file, and the set names it once.
  std::set<std::string> files;
  for (const TInterpreter* unit : layer_.Units()) files.insert(unit->GetFileName());
  for (const std::string& file : files) {
    TMDIChildWrapper* const document = workbench_.tabs.FindDocumentByName(file, true, true);
    // The other instances can only read what is on disk, so changed documents are saved before the
    // order goes out.
    if (document && document->Window() && document->Window()->GetModified()) document->Window()->Save();
  }
  BroadcastAppOrder(OrderRebuildMacros);
}

// Deletes from the end up to the border, which keeps the fixed items above it. The loop relies on
// MacroBorder1 being in the menu.
void Macros::ClearMenu() {
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  while (menu.Items().back()->Name != "MacroBorder1") menu.Delete(static_cast<int>(menu.Items().size()) - 1);
}

void Macros::FillMenu(TMenuItem& menu, const Folder& folder) {
  for (const Folder& each : folder.folders) {
    auto below = std::make_unique<TMenuItem>(ToUnicode(EscapeAmpersands(each.caption)));
    // The submenu is filled before it is added, so a folder whose macros all failed or only help
    // others leaves no empty submenu. This holds at each depth.
    FillMenu(*below, each);
    if (!below->Items().empty()) menu.Add(std::move(below));
  }
  for (TInterpreter* unit : folder.units) {
    if (!Exists(unit)) continue;
    auto& entry = static_cast<MacroEntry&>(*unit->attachment);
    // Templates for new files have given up their place.
    if (entry.Action && entry.Action->OnExecute) menu.Insert(-1, entry.Item);
  }
}

bool Macros::RebuildMacros() {
  // Macros still running mean no rebuild now; if the user agreed to stop them, one has been put on
  // the timer.
  if (RefuseWhileRunning()) return false;
  allDue_ = false;
  DisposeProjectMacros();
  // Last loaded, first finalized, while the menu and the other units are still in place.
  Finalize(folderMacros_, Units(layer_.Units().rbegin(), layer_.Units().rend()));
  listeners_.clear();
  // The menu shows items that are part of the units' entries, so they have to leave it before
  // layer_ is cleared.
  ClearMenu();
  layer_.Clear();
  haveFailed_ = false;
  // Empties the macros' default hot keys; Enter adds those of the new units.
  workbench_.commands.DefaultHotKeys().Capture(DefaultShortCuts::Macros, {});

  std::vector<Folder> folders;
  std::set<QString> seen;  // a link may lead back to a folder above it
  const std::string programFolder = MacroFolders().front(), userFolder = MacroFolders().back();
  // The user's own file takes the place of one beside the program.
  const auto isReplaced = [&](const std::string& path, const std::string& name) {
    // Holds only for files directly in the program's folder. With tidy.qzm in both folders the
    // user's is loaded, but one in a subfolder of the program's is loaded besides the user's.
    return path == programFolder && std::ranges::any_of(MacroFolder(userFolder).files,
                                                        [&](const std::string& own) { return SameText(own, name); });
  };
  const bool compiled = Compile(folderMacros_, [&](MacroLoader& loader) {
    const std::function<Folder(const std::string&, const std::string&)> load = [&](const std::string& path,
                                                                                   const std::string& caption) {
      Folder loaded{caption};
      // The canonical path is the same for a folder and a link to it, so a second visit returns an
      // empty Folder and the recursion ends.
      if (!seen.insert(QDir(ToUnicode(path)).canonicalPath()).second) return loaded;
      const MacroFolder folder(path);
      for (const std::string& name : folder.files) {
        if (isReplaced(path, name)) continue;
        ShowProgress(folderMacros_, u"読込中", path + "/" + name);
        loader.Compile(path + "/" + name, loaded.units);
      }
      for (const std::string& name : folder.folders)
        if (name[0] != '.') loaded.folders.push_back(load(path + "/" + name, name));
      return loaded;
    };
    for (const std::string& path : MacroFolders()) folders.push_back(load(path, {}));
  });
  Enter(folderMacros_, Units(layer_.Units()));
  TMenuItem& menu = Named(workbench_.menus.MainMenu1, "Macro1");
  for (const Folder& folder : folders) FillMenu(menu, folder);
  ArrangeCommands(workbench_);
  // Comes after ArrangeCommands, so the warnings go by the owners of names and keys as they then
  // stand.
  TellMissedKeys(Units(layer_.Units()));
  ExecuteMacroEvent("MACRO_RELOADED");
  if (PluginEvents* plugins = workbench_.documents.events.plugins) plugins->Raise(PluginEvent::MacrosReloaded);

  // LoadProjectMacros stands first so that && can't skip it: project macros load even when a
  // folder macro failed to compile. haveFailed_ is read last and so covers the steps before it.
  const bool good = LoadProjectMacros(false) && compiled && !haveFailed_;
  ShowResult(folderMacros_, good);
  return good;
}

}  // namespace vexlor
