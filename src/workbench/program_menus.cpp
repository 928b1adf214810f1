/*
 * Builds the main menu and the editors' popup menu from two text tables, then lets entries from
 * the settings take the place of built-in ones. The constructor builds both menus, and
 * LoadMainMenu later finds the menus by the names that BuildMainMenu gave them. A command that
 * stands for a submenu has its entries made by a function kept in fill_, which is called anew
 * whenever the submenu opens. ShowIn copies the top row into a Qt menu bar, and MainMenuChanged
 * brings that bar up to date afterwards.
 */
#include "workbench/program_menus.h"

#include "controls/menu_view.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// In each line commands, "-" for a dividing line, or the caption of a menu, whose entries stand indented below it.
constexpr char16_t mainMenu[] =
    uR"(
ファイル(&F)
  FileNew1 FileOpen1 FileReopen1 FileFindOpen1 FileChangeSourceAndHeader1 FileSelectActive1 - FileClose1 FileCloseAll1
  FileCloseNoProjectFiles1 FileCloseBetweenTabsFromActiveToOldActive1 - FileSave1 FileSaveAs1 FileSaveAll1
  FileAutoSave1 CodeConvert1 - FileNewProject1 FileOpenProject1 FileSaveProject1 FileRecentProjects1 ProjectExecute1
  プロジェクトの管理(&M)
    ProjectExecuteAll1 ProjectExecuteFormat1 - AddToProject1 RemoveFromProject1 - ProjectOption1
  - FilePrint1 - FileEnvironment1 FileReadEnvironmentSetting1 FileWriteEnvironmentSetting1 - FileRestart1 FileExit1
編集(&E)
  EditUndo1 EditRedo1 - EditCut1 EditCopy1 EditPaste1 EditBoxPaste1 EditDelete1 - EditSelectAll1 EditSelectScratch1
  EditFloating1 -
  整形(&F)
    EditIndent1 EditUnIndent1 - EditUpperCase1 EditLowerCase1 - EditArtisticStyle1 EditArtisticStyleGo1
    EditTabConvert1
  並べ替え(&O)
    EditUpperSort1 EditLowerSort1 EditReverseSort1
  挿入(&I)
    InsertSeparator1 InsertSubSeparator1 - InsertTODO1 InsertMARK1 SelectMARK1 - InsertDate1 InsertChartObject1
  編集モード(&E)
    EditBoxSelection1 EditScratch1 EditOverWrite1 EditReadOnly1 - EditWordWrap1 EditToggleFont1
検索(&S)
  FindText1 FindNext1 FindInverse1 IncrementalSearch1 ReplaceText1 ClearBoldHitResults1 - FindFile1 ReplaceFile1 -
  JumpToLineNumber1 TagJump1 JumpToNextTag1 JumpToNextError1 FindPicking1 - SetShioris1 GotoShioris1 ShioriMoveToFile1
  -
  カーソル位置(&K)
    CursorFileOpen1 CursorKeywordEntry1 CursorCodeTemplate1 - CursorWordMessagePicking1 CursorWordTodoPicking1
    CursorWordMarkPicking1 CursorWordHeaderPicking1 CursorWordUuidPicking1
ウィンドウ(&W)
  MDIWindow1 WindowSplit1 WindowSplitVertical1 WindowChangeSplitFocus1 WindowOpenFromNewOtherWindow1 WindowFullScreen1
  -
  ピッキングウィンドウ(&P)
    WindowMessage1 WindowTodo1 WindowMark1 WindowHeader1 - WindowMinimizePickingSplitter1 WindowTagMessage1
    MessageHistoryMode1 - WindowSortPickingDescriptionAscend1 WindowSortPickingDescriptionDescend1
    WindowSortPickingModuleAscend1 WindowSortPickingModuleDescend1
  プロジェクト／履歴ウィンドウ(&J)
    WindowProject1 WindowHistory1 - WindowMinimizeProjectSplitter1 WindowToggleProjectAlign1
  WindowProjectDiagram1 WindowEditor1 -
  スクロール(&Y)
    LineUp1 LineDown1 SetCenterCursor1
  タブ(&A)
    MoveToLeftTab1 MoveToRightTab1 MoveTabToLeft1 MoveTabToRight1 WindowToggleTab1
  HistoryRollBack1 HistoryRollForward1 - ToggleVexlor1 ShowVXSwitcher1
マクロ(&M)
  MacroKeyRecord1 MacroKeyExecute1 MacroKeySave1 MacroKeyLoad1 -
  マクロの整理・編集(&A)
  MacroReload1 -
ツール(&T)
  - ToolCustomize1 ToolBarShowing1
ヘルプ(&H)
  - HelpCustomize1 PluginAbout1 HelpAbout1
)";

// None of these lines is indented or holds a caption, so AddEntries puts everything directly into
// the popup menu. A line break is no dividing line here.
constexpr char16_t editorMenu[] =
    uR"(
EditUndo1 EditRedo1 - EditCut1 EditCopy1 EditPaste1 EditBoxPaste1 EditDelete1 - EditSelectAll1 EditBoxSelection1
EditFloating1 - InsertTODO1 InsertMARK1 - SetShioris1 GotoShioris1 - TagJump1 CursorFileOpen1 CursorKeywordEntry1
CursorCodeTemplate1 CursorWordHeaderPicking1
)";

}  // namespace

ProgramMenus::ProgramMenus(Commands& commands, Settings& settings) : commands_(commands), settings_(settings) {
  FillFixedMenus();
  BuildMainMenu();
  BuildEditorPopupMenu();
}

// A later call for the same command replaces the earlier function. The empty OnExecute is there to
// make the command usable; a handler that is already set stays.
void ProgramMenus::FillMenu(const std::string& command, std::function<void(TMenuItem& menu)> fill) {
  fill_[command] = std::move(fill);
  TAction* action = commands_.FindMenuTag(command);
  if (action && IsSubMenuAction(*action) && !action->OnExecute) action->OnExecute = [] {};
}

// A command without a function leaves the menu as it is, which means empty after HookSubMenu has
// cleared it.
void ProgramMenus::Fill(std::string_view command, TMenuItem& menu) const {
  if (auto fill = fill_.find(command); fill != fill_.end()) fill->second(menu);
}

// A snapshot of the top row, for comparison with shown_. The item's address is part of it, so
// another item at a different address counts as a change even under the same caption.
std::vector<ProgramMenus::BarEntry> ProgramMenus::BarEntries() const {
  std::vector<BarEntry> entries;
  for (const TMenuItem* item : MainMenu1.Items())
    entries.push_back({item, item->Caption(), item->Visible(), item->Enabled(), item->IsMenu()});
  return entries;
}

void ProgramMenus::ShowIn(QMenuBar& bar) {
  bar_ = &bar;
  shown_ = BarEntries();
  // clear() takes the entries out of the bar but doesn't delete the menus, which have the bar as
  // their parent and would pile up with each rebuild. deleteLater waits for the event loop, so a
  // menu isn't destroyed while its own code runs.
  for (QAction* entry : bar.actions())
    if (entry->menu()) entry->menu()->deleteLater();
  bar.clear();
  for (TMenuItem* item : MainMenu1.Items()) {
    QAction* const entry = item->IsMenu() ? bar.addMenu(new MenuView(*item, &bar)) : bar.addAction(QString());
    entry->setText(item->Caption());
    entry->setVisible(item->Visible());
    entry->setEnabled(item->Enabled());
    // An item without a menu is clicked directly. The bar holds it only weakly: when the item has
    // been removed and the bar hasn't caught up yet, the click does nothing.
    if (!item->IsMenu())
      QObject::connect(entry, &QAction::triggered, &bar, [watch = item->Watch()] {
        Guard([&] {
          if (const std::shared_ptr<TMenuItem> clicked = watch.lock()) clicked->Click();
        });
      });
  }
}

// The work waits for the event loop, so adding three menus in a row normally rebuilds the bar
// once: the first RefreshBar shows them and the next two find no difference. With no bar there is
// nothing to schedule, as ShowIn reads the current state.
void ProgramMenus::MainMenuChanged() {
  if (bar_) QTimer::singleShot(0, bar_, [this] { RefreshBar(); });
}

void ProgramMenus::RefreshBar() {
  // Only the top row is compared. Entries that change inside a menu cause no rebuild.
  if (shown_ == BarEntries()) return;
  // Not under an open menu.
  if (QApplication::activePopupWidget())
    QTimer::singleShot(200, bar_, [this] { RefreshBar(); });
  else
    ShowIn(*bar_);
}

// Reads the notation described at mainMenu. The vector menus is the path from the root to the menu
// now being filled.
void ProgramMenus::AddEntries(TMenuItem& menu, QStringView text) {
  std::vector<TMenuItem*> menus{&menu};  // the last one of each depth
  for (const QStringView line : text.split(u'\n', Qt::SkipEmptyParts)) {
    const QStringView entries = line.trimmed();
    // Two spaces make one depth: with an indent of 4 the path is cut to 4 / 2 + 1 = 3 menus, the
    // root and two captions. A line may go only one step deeper than the caption above it, or
    // resize would append a null menu. Trailing spaces would count as indent too.
    menus.resize((line.size() - entries.size()) / 2 + 1);
    // The whole line is the caption, and the new menu takes the lines indented below it.
    if (entries.contains(u"(&")) {
      menus.push_back(&menus.back()->Add(entries.toString()));
      continue;
    }
    // Exactly one space belongs between entries, since split keeps empty parts and would have an
    // empty name looked up as a command.
    for (const QStringView entry : entries.split(u' ')) {
      if (entry == u"-") {
        menus.back()->Add(entry.toString());
      } else {
        HookSubMenu(menus.back()->Add(commands_.FindMenuTag(entry.toLatin1().toStdString())));
      }
    }
  }
}

void ProgramMenus::FillFixedMenus() {
  FillMenu("MDIWindow1", [this](TMenuItem& menu) {
    AddEntries(menu,
               u"WindowCascade1 WindowTileHorizontal1 WindowTileVertical1 - WindowTileToggleHorizontal1 "
               u"WindowTileToggleVertical1 - WindowMinimizeAll1 WindowArrangeAll1");
  });
  FillMenu("CodeConvert1", [this](TMenuItem& menu) {
    // Gives six groups of three, with a dividing line before each group but the first. The command
    // names are put together, as in "CodeConvert" + "UTF8" + "CRLF1".
    for (const std::string code : {"SJIS", "JIS", "EUC", "UTF8", "UTF16", "UTF16BE"}) {
      if (!menu.Items().empty()) menu.Add(u"-"_s);
      for (const char* lineEnd : {"CRLF1", "CR1", "LF1"})
        menu.Add(commands_.FindMenuTag("CodeConvert" + code + lineEnd));
    }
  });
  // The menu's own command ends in "s1", its entries in a digit: "SetShioris1" opens "SetShiori0"
  // to "SetShiori9".
  for (const char* command : {"SetShiori", "GotoShiori"}) {
    FillMenu(command + std::string("s1"), [this, command](TMenuItem& menu) {
      for (char digit = '0'; digit <= '9'; ++digit) menu.Add(commands_.FindMenuTag(command + std::string(1, digit)));
    });
  }
}

void ProgramMenus::BuildMainMenu() {
  AddEntries(MainMenu1, mainMenu);
  // Names go by position, so this list must keep the order of the captions in mainMenu.
  // LoadMainMenu looks up the sections of the settings by these names.
  constexpr const char* names[] = {"File1", "Edit1", "Find1", "Window1", "Macro1", "Tool1", "Help1"};
  for (std::size_t i = 0; i < std::size(names); ++i) MainMenu1.Items()[i]->Name = names[i];
  const auto& macro = MainMenu1.Items()[4]->Items();
  macro[4]->Name = "MacroInsertEnd1";
  // Both wait for scripts, which have their entries behind the last line.
  macro[5]->Name = "MacroArrangeItem1";
  macro[5]->SetEnabled(false);
  macro[7]->Name = "MacroBorder1";
  // The user's tools and help files come before the line.
  MainMenu1.Items()[5]->Items()[0]->Name = "ToolInsert1";
  MainMenu1.Items()[6]->Items()[0]->Name = "HelpInsert1";
}

void ProgramMenus::BuildEditorPopupMenu() {
  AddEntries(EditorPopupMenu, editorMenu);
  // Only what can be used now.
  EditorPopupMenu.OnPopup = [](TMenuItem& menu) {
    // The lambda gets itself as an argument because it can't call itself by name.
    auto show = [](auto& self, TMenuItem& parent) -> void {
      for (TMenuItem* item : parent.Items()) {
        // Captions and dividing lines have no action. They stay visible, and what lies below a
        // caption is gone through as well. A command's submenu isn't, because it is filled only
        // when it opens.
        if (!item->Action()) {
          self(self, *item);
          continue;
        }
        // Update comes first, or Enabled could still tell the state of an earlier popup.
        item->Action()->Update();
        item->SetVisible(item->Action()->Enabled());
      }
    };
    show(show, menu);
  };
}

// Nothing is filled in here. The function in fill_ is looked up at popup time, so FillMenu may be
// called after the menus have been built.
bool ProgramMenus::HookSubMenu(TMenuItem& item) {
  if (!item.Action() || !IsSubMenuAction(*item.Action())) return false;
  item.OnPopup = [this](TMenuItem& menu) {
    // Without this the entries of the previous popup would stay and be doubled.
    menu.Clear();
    Fill(menu.Action()->Name(), menu);
  };
  return true;
}

// The reverse of HookSubMenu. The item itself stays in its parent, with neither action nor
// entries.
bool ProgramMenus::UnhookSubMenu(TMenuItem& item) {
  if (!item.Action() || !IsSubMenuAction(*item.Action())) return false;
  item.SetAction(nullptr);
  item.OnPopup = {};
  item.Clear();
  return true;
}

// An entry that is damaged or names a command that is gone is left out.
std::unique_ptr<TMenuItem> ProgramMenus::ReadItem(const TORVConfigElement& entry, bool editorMenu) {
  const std::string type = entry.ReadString("Type", "");
  const TORVConfigValue* caption = entry.GetValueByName("Caption");
  if (type == "Separator") return std::make_unique<TMenuItem>(u"-"_s);
  if (type == "Parent") {
    if (!caption) return nullptr;
    auto item = std::make_unique<TMenuItem>(ToUnicode(caption->GetText()));
    // Reads nested menus through ReadItems, which calls back here for each child.
    for (auto& child : ReadItems(entry, true)) item->Add(std::move(child));
    item->Add(u"(なし)"_s).SetEnabled(false);
    // The last entry stands in for all others while none of them shows.
    item->OnPopup = [](TMenuItem& menu) {
      bool any = false;
      for (TMenuItem* each : menu.Items()) {
        if (each == menu.Items().back()) continue;
        if (each->Action()) each->Action()->Update();
        any |= each->Visible();
      }
      menu.Items().back()->SetVisible(!any);
    };
    return item;
  }
  TAction* action = type == "Object" ? commands_.FindMenuTag(entry.ReadString("Action", "")) : nullptr;
  if (!action) return nullptr;
  auto item = std::make_unique<TMenuItem>(action);
  if (caption) item->SetCaption(ToUnicode(caption->GetText()));
  // OnRegister is called only for plain commands; an item that HookSubMenu has taken gets its
  // entries on opening.
  if (!HookSubMenu(*item) && action->OnRegister) action->OnRegister(*item, editorMenu);
  return item;
}

// Entries are children named "0", "1" and so on. With Count 3 and no child "1", the result holds
// entries 0 and 2 in that order. A negative count gives an empty list.
std::vector<std::unique_ptr<TMenuItem>> ProgramMenus::ReadItems(const TORVConfigElement& list, bool editorMenu) {
  std::vector<std::unique_ptr<TMenuItem>> items;
  // Some numbers may be missing, and a damaged count may be huge.
  const int count = std::min(list.ReadInteger("Count", 0), 10'000);
  for (int i = 0; i < count; ++i) {
    const TORVConfigElement* entry = list.GetChildByCaption(std::to_string(i));
    if (!entry) continue;
    if (auto item = ReadItem(*entry, editorMenu)) items.push_back(std::move(item));
  }
  return items;
}

void ProgramMenus::LoadMainMenu() {
  const TORVConfigElement& menus = settings_.Section("MainMenu");
  for (TMenuItem* menu : MainMenu1.Items()) {
    const TORVConfigElement* list = menus.GetChildByCaption(menu->Name);
    // A menu without a Count was not arranged by the settings and keeps its built-in entries.
    if (!list || !list->GetValueByName("Count")) continue;
    auto items = ReadItems(*list, false);
    // Count 0 is a wish for an empty menu. A higher count of which nothing could be read is
    // damage, and then the built-in entries stay.
    if (items.empty() && list->ReadInteger("Count", 0) != 0) continue;
    MainMenuClear(MainMenu1.IndexOf(menu));
    // After the clearing, the size is the place behind what was kept: 0 in the file menu, 1 in the
    // tool menu, where the line remains. In the macro menu the entries go to the front, before
    // MacroInsertEnd1.
    int at = menu->Name == "Macro1" ? 0 : static_cast<int>(menu->Items().size());
    for (auto& item : items) menu->Insert(at++, std::move(item));
  }
  MainMenuChanged();
}

void ProgramMenus::LoadEditorPopupMenu() {
  const TORVConfigElement& list = settings_.Section("EditorPopup");
  if (!list.GetValueByName("Count")) return;
  auto items = ReadItems(list, true);
  // The same rule as in LoadMainMenu: an intended empty list clears the menu, an unreadable one
  // leaves it.
  if (items.empty() && list.ReadInteger("Count", 0) != 0) return;
  EditorMenuClear();
  for (auto& item : items) EditorPopupMenu.Add(std::move(item));
}

std::pair<int, int> ProgramMenus::ArrangedItems(const TMenuItem& menu) {
  auto named = [&](std::string_view name) {
    const auto found = std::ranges::find(menu.Items(), name, &TMenuItem::Name);
    return found == menu.Items().end() ? -1 : static_cast<int>(found - menu.Items().begin());
  };
  // It comes before the line in the macro menu, and after it in the tool and help menus.
  const int end = named("MacroInsertEnd1");
  // A name that isn't found gives -1, so begin becomes 0 where neither line exists. The built-in
  // macro menu gives {0, 4}, and the tool menu {1, 3}.
  return {std::max(named("ToolInsert1"), named("HelpInsert1")) + 1,
          end >= 0 ? end : static_cast<int>(menu.Items().size())};
}

int ProgramMenus::MainMenuClear(int index) {
  const int count = static_cast<int>(MainMenu1.Items().size());
  for (int i = 0; i < count; ++i) {
    if (index >= 0 && index != i) continue;
    TMenuItem& menu = *MainMenu1.Items()[i];
    // Deletion runs from the back, so the places of the entries still to go don't shift.
    auto [begin, end] = ArrangedItems(menu);
    while (end > begin) menu.Delete(--end);
  }
  return count;
}

}  // namespace vexlor
