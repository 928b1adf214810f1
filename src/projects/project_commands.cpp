/*
 * Ties the project commands of the menu to the project, the file dialogs and the project tree, and
 * keeps the list of recent projects. The constructor does the wiring; after that, control comes in
 * through commands, the filling of menus, and the project's OnEmpty and OnName. The list has no
 * copy in memory: whoever needs it reads it from the remembered key, and whoever changes it writes
 * it back as a whole. Remember puts the present project in front, FillRecentProjects shows the
 * list and AskToForget takes one path out.
 */
#include "projects/project_commands.h"

#include "controls/file_dialog.h"
#include "controls/speed_menu.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/text.h"
#include "projects/project_tree.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/panels.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/project_upgrade.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

constexpr char kRecent[] = "RecentProjects";
// Bounds the reading only; how many are kept is a setting that Remember applies.
constexpr int kMost = 1000;

}  // namespace

ProjectCommands::ProjectCommands(Workbench& workbench, Files& files, ProjectTreeView& tree)
    : workbench_(workbench), files_(files), tree_(tree) {
  Commands& commands = workbench.commands;
  // Guards the commands that replace the project or change its files. Saving is bound without it.
  const auto idle = [this] { return !workbench_.running.Any(); };
  commands.BindLater(
      "FileNewProject1", [this] { return workbench_.project.NewProject(); }, idle);
  commands.BindLater(
      "FileOpenProject1", [this] { return MenuFileOpenProject(); }, idle);
  commands.BindWhen("FileSaveProject1", [this] { return MenuFileSaveProject(); });
  commands.BindWhen(
      "AddToProject1", [this] { return MenuFileAddToProject(); }, idle);
  commands.BindWhen(
      "RemoveFromProject1", [this] { return tree_.RemoveFiles(); }, idle);
  workbench.menus.FillMenu("FileRecentProjects1", [this](TMenuItem& menu) { FillRecentProjects(menu); });
  workbench.project.OnEmpty = [this] { GiveUsualOptions(); };
  workbench.project.OnName.Add(&tree_, [this] { Remember(); });
}

// What the user wants every new project to begin with.
void ProjectCommands::GiveUsualOptions() {
  TORVConfigElement& options = workbench_.project.Options();
  // Copied first: a RecognizeCharCode that is stored here, even as false, keeps the fallback below
  // from writing true.
  if (const TORVConfigElement* usual = workbench_.settings.Environment().GetElement("ProjectDefault")) {
    options.Assign(*usual, true);
    if (const TORVConfigElement* formats = usual->GetChildByCaption("ExecuteFormats"))
      options.GetElement("ExecuteFormats", true)->Assign(*formats, false);
  }
  // Most files here are no Shift-JIS.
  if (!options.GetValueByName("RecognizeCharCode")) options.WriteBool("RecognizeCharCode", true);
}

bool ProjectCommands::MenuFileOpenProject() {
  const std::string name = OpenFileDialogBox(FromUnicode(u"プロジェクトを開く"), ProjectFilter(),
                                             workbench_.project.FileName(), &workbench_.panels.Window());
  if (name.empty()) return false;
  workbench_.project.OpenProject(name);
  return true;
}

bool ProjectCommands::MenuFileSaveProject() {
  const std::string present = workbench_.project.FileName();
  const std::string name =
      SaveFileDialogBox(ExtractFileName(present) + FromUnicode(u" プロジェクトに名前を付けて保存"), ProjectFilter(),
                        workbench_.project.PlaceToSave(), ".qzp", &workbench_.panels.Window());
  return !name.empty() && workbench_.project.SaveProject(name);
}

bool ProjectCommands::MenuFileAddToProject() {
  TBriskMultiOpenDialog dialog(&workbench_.panels.Window());
  dialog.Title = FromUnicode(u"プロジェクトに追加");
  files_.opener.SetFileTypeFilters(dialog);
  // 0 means that no dialog has been accepted yet, so the dialog keeps its own filter. One that is
  // cancelled leaves the remembered filter alone.
  if (addFilter_ != 0) dialog.FilterIndex = addFilter_;
  if (!dialog.Execute()) return false;
  addFilter_ = dialog.FilterIndex;
  tree_.AddFiles(dialog.Files);
  return true;
}

// The project that was opened last comes first.
void ProjectCommands::Remember() {
  const std::string& path = workbench_.project.FileName();
  if (path.empty()) return;
  RegistryIniFile file(RememberedKey());
  std::vector<std::string> list = ReadHistoryList(file, kRecent, kMost);
  // Erased before it is inserted, so that a path stands here once: A, B, C becomes C, A, B when C
  // is opened, and C, A where the setting allows two. A setting of 0 empties the list.
  std::erase(list, path);
  list.insert(list.begin(), path);
  const std::size_t most = DesktopOptions(workbench_.settings.Environment()).RecentProjectsHistoryMaxCount;
  list.resize(std::min(list.size(), most));
  StoreRemembered([&] { WriteHistoryList(list, file, kRecent); });
}

void ProjectCommands::FillRecentProjects(TMenuItem& menu) {
  constexpr std::string_view keys = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  std::size_t shown = 0;
  for (const std::string& path : ReadHistoryList(RegistryIniFile(RememberedKey()), kRecent, kMost)) {
    // Passed over but not erased: a project on a drive that is away now is shown again when the
    // drive is back.
    if (!FileExists(path)) continue;
    // A single ampersand would mark a shortcut key. They are doubled before the item's own key is
    // put in front, whose ampersand has to stay single.
    QString caption = ToUnicode(ExtractFileName(path) + " <" + ExtractFileDir(path) + ">").replace(u'&', u"&&"_s);
    // Only files that exist use up a key: the first ten get 0 to 9, the eleventh A, and from the
    // 37th on there is none.
    if (shown < keys.size()) caption.prepend(u"&%1: "_s.arg(QLatin1Char(keys[shown])));
    ++shown;
    TMenuItem& item = menu.Add(caption);
    item.SetHint(ToUnicode(path));
    item.RadioItem = true;
    item.SetChecked(path == workbench_.project.FileName());
    item.Default = item.Checked();
    // The path is captured as a copy, since the list it comes from is gone by the time of the
    // click.
    item.OnClick = [this, path](TMenuItem&) { workbench_.project.OpenProject(path); };
  }
  if (shown == 0) menu.Add(u"(なし)"_s).SetEnabled(false);
}

void ProjectCommands::PopupRecentProjects(TMenuItem& recent, QPoint position, bool multiColumn) {
  auto menu = std::make_shared<TSpeedPopupMenu>(recent, multiColumn);
  // FillRecentProjects has put the full path into the hint and the opening into the click handler,
  // so both choices of the small menu are made from what the item already has.
  for (const auto& item : menu->Root.Items())
    item->OnPopupMenu = [=, this, path = FromUnicode(item->Hint), open = item->OnClick](QPoint at) {
      QMenu options;
      QAction* go = options.addAction(
          ToUnicode(ExtractFileName(path) + " <" + ExtractFileDir(path) + ">").replace(u'&', u"&&"_s) + u" を開く"_s);
      options.setDefaultAction(go);
      options.addSeparator();
      options.addAction(u"このプロジェクトを履歴から抹消(&D)"_s);
      const QAction* chosen = options.exec(at);
      // The small menu was dismissed: the list of projects isn't closed here, and another one can
      // be picked.
      if (!chosen) return;
      CloseAllSpeedMenus();
      chosen == go ? open() : AskToForget(path);
    };
  TSpeedPopupMenu::Popup(menu, position);
}

void ProjectCommands::AskToForget(const std::string& path) {
  // No is the default button below, so a hasty Enter forgets nothing.
  workbench_.panels.SetFocusToMainWindow(true);
  if (ShowMessageBox(FromUnicode(u"プロジェクト『") + path +
                         FromUnicode(u"』を履歴から抹消しようとしています。\nよろしいですか？"),
                     FromUnicode(u"最近使ったプロジェクトの登録抹消"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                     MB_SETFOREGROUND | MB_TOPMOST) != IDYES)
    return;
  RegistryIniFile file(RememberedKey());
  // Read only after the answer, so that what was stored while the question stood open isn't
  // overwritten. The project's file is left alone, and opening it puts it on the list again.
  std::vector<std::string> list = ReadHistoryList(file, kRecent, kMost);
  std::erase(list, path);
  WriteHistoryList(list, file, kRecent);
}

}  // namespace vexlor
