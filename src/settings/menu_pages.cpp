/*
 * Makes the options pages on which the user arranges the editor's popup menu and the menus of the
 * main menu. Each menu has a MenuTree of its own, the combo box picks the one that the view shows,
 * and all share one list of offered entries. Load fills the trees first, then the offered list,
 * and then Settle takes out of the offer what already has a place. A change in the view marks the
 * shown menu and settles again, and Store writes the marked menus only.
 */
#include "foundation/settings_store.h"
#include "platform/text.h"
#include "settings/arrange_view.h"
#include "settings/command_list.h"
#include "settings/commands_page.h"
#include "settings/menu_tree.h"
#include "workbench/commands.h"
#include "workbench/program_menus.h"

namespace vexlor {

namespace {

// These fill the menu below them: where one stands, its commands need no place of their own.
constexpr const char* menuCommands[] = {"CodeConvert1", "SetShioris1", "GotoShioris1", "MDIWindow1"};

// Arranges menus: that of the editors, or those of the main menu, one at a time.
class TOptionPopupEditFrame : public CommandsPage {
 public:
  // A menu with a name has a part of the section to itself.
  TOptionPopupEditFrame(Workbench& workbench, const char* section,
                        const std::vector<std::pair<QString, const TMenuItem*>>& menus)
      : CommandsPage(workbench), section_(section) {
    // A single menu needs no choice, but the box is made and filled all the same, because shown()
    // takes its index from it.
    choice_ = new QComboBox(this);
    choice_->setObjectName(u"EdPopupComboBox"_s);
    choice_->setVisible(menus.size() > 1);
    for (const auto& [caption, item] : menus) {
      menus_.push_back({item, std::make_unique<MenuTree>(workbench.commands)});
      choice_->addItem(caption);
    }
    view_ = new ArrangeView(offered_, menus.size() > 1 ? static_cast<QWidget*>(choice_) : new QLabel(menus[0].first),
                            u"に登録されている項目(&P):"_s, u"ポップアップから削除"_s, true);
    view_->OnChange = [this] {
      shown().touched = true;
      Settle();
    };
    // Connected after the box is filled: its first item becomes current at once, when there was no
    // view yet to take the tree.
    connect(choice_, &QComboBox::currentIndexChanged, this, [this] { view_->SetTree(*shown().tree); });
    SetContents(view_, view_->Offered().FilterAction(), u"メニュー情報は、再起動後に規定値へ初期化されます…"_s);
  }

  void Load(TORVConfigFile& settings) override {
    const ArrangeView::Place place = view_->GetPlace();
    for (Menu& menu : menus_) {
      const TORVConfigElement* stored = settings.GetElement(PathOf(menu));
      // A stored menu has a count even when the user emptied it, so 0 keeps it empty. Without a
      // count the menu's present items are written to temporary settings and read back, so that
      // both cases go through MenuTree::Load.
      if (stored && stored->GetValueByName("Count")) {
        menu.tree->Load(*stored);
        continue;
      }
      TORVConfigFile present;
      const auto [begin, end] = ProgramMenus::ArrangedItems(*menu.item);
      WriteMenu(*menu.item, begin, end, *present.Top());
      menu.tree->Load(*present.Top());
    }
    view_->SetTree(*shown().tree);
    // This needs the loaded trees, as it also offers commands that only they name.
    LoadOffered();
    Settle();
    // Settle can mark a menu when it removes commands from it. Loading is no edit, so the marks
    // are cleared after it.
    for (Menu& menu : menus_) menu.touched = false;
    view_->SetPlace(place);
  }

  void Store(TORVConfigFile& settings) override {
    if (WantsBuiltIn()) {
      // The parts of all menus lie in this section, so clearing it covers untouched menus too.
      if (TORVConfigElement* section = settings.GetElement(section_)) section->Clear();
      return;
    }
    for (const Menu& menu : menus_)
      if (menu.touched) menu.tree->Save(*settings.GetElement(PathOf(menu), true));
  }

 private:
  struct Menu {
    const TMenuItem* item;
    std::unique_ptr<MenuTree> tree;
    bool touched = false;
  };
  Menu& shown() { return menus_[choice_->currentIndex()]; }
  std::string PathOf(const Menu& menu) const {
    // The menu File1 in the section MainMenu is kept at MainMenu/File1.
    return menu.item->Name.empty() ? section_ : std::string(section_) + '/' + menu.item->Name;
  }

  void LoadOffered() {
    offered_.clear();
    QStandardItem* submenu = NewMenuEntry(MenuEntry::Submenu);
    // The end mark belongs to menus being arranged. In the offered list the entry has nothing
    // below it.
    submenu->removeRow(0);
    submenu->setText(u"<サブメニュー追加>"_s);
    offered_.appendRow(submenu);
    offered_.appendRow(NewMenuEntry(MenuEntry::Separator));
    // Keeps a command from being offered twice: insert fails for a name that the catalogue or an
    // earlier menu has brought already.
    std::set<QString> names;
    for (const TAction* command : workbench_.commands.ActionCatalogue()) {
      offered_.appendRow(NewCommandRow(*command));
      names.insert(ToUnicode(command->Name()));
    }
    // What the catalogue lacks can be taken out and put back, too.
    for (const Menu& menu : menus_)
      for (const QString& name : menu.tree->CommandNames())
        if (names.insert(name).second) offered_.appendRow(menu.tree->NewRow(FromUnicode(name)));
    // The submenu entry got its text after NewMenuEntry had set an empty filter text, so the
    // filter texts are set again from what the rows show.
    for (int row = 0; row < offered_.rowCount(); ++row)
      offered_.item(row)->setData(offered_.item(row)->text(), FilterTextRole);
  }

  std::set<QString> CommandsBelow(const char* command) const {
    TMenuItem menu;
    // The commands are found by filling a menu that is thrown away afterwards. Only its top level
    // is looked at.
    workbench_.menus.Fill(command, menu);
    std::set<QString> names;
    for (const TMenuItem* item : menu.Items())
      if (item->Action()) names.insert(ToUnicode(item->Action()->Name()));
    return names;
  }

  // What stands in one of the menus isn't offered a second time.
  void Settle() {
    std::set<QString> taken{u"MacroReload1"_s, u"ProjectMacroReload1"_s};  // in the fixed part of their menu
    for (const Menu& menu : menus_) taken.merge(menu.tree->CommandNames());
    for (const char* command : menuCommands) {
      // If MDIWindow1 stands in one of the trees, the commands that it fills in are removed from
      // all trees and count as taken. The removal comes before the merge, which moves names out of
      // the set.
      if (!taken.contains(QString::fromLatin1(command))) continue;
      std::set<QString> below = CommandsBelow(command);
      for (Menu& menu : menus_) menu.touched |= menu.tree->RemoveCommands(below);
      taken.merge(below);
    }
    view_->Offered().Commands().SetTaken(std::move(taken));
  }

  const char* section_;
  std::vector<Menu> menus_;
  QStandardItemModel offered_;
  ArrangeView* view_;
  QComboBox* choice_;
};

}  // namespace

std::unique_ptr<OptionsPage> MakeEditorPopupPage(Workbench& workbench) {
  return std::make_unique<TOptionPopupEditFrame>(workbench, "EditorPopup",
                                                 std::vector<std::pair<QString, const TMenuItem*>>{
                                                     {u"エディタのポップアップ"_s, &workbench.menus.EditorPopupMenu}});
}

std::unique_ptr<OptionsPage> MakeMainMenuPage(Workbench& workbench) {
  std::vector<std::pair<QString, const TMenuItem*>> menus;
  // The order here is that of the combo box. Each name has to be among the main menu's items, as
  // the result of the search is used at once.
  for (auto [name, caption] :
       {std::pair("File1", u"ファイル"_s), std::pair("Edit1", u"編集"_s), std::pair("Find1", u"検索"_s),
        std::pair("Window1", u"ウィンドウ"_s), std::pair("Macro1", u"マクロ"_s), std::pair("Tool1", u"ツール"_s),
        std::pair("Help1", u"ヘルプ"_s)})
    menus.emplace_back(caption, *std::ranges::find(workbench.menus.MainMenu1.Items(), name, &TMenuItem::Name));
  return std::make_unique<TOptionPopupEditFrame>(workbench, "MainMenu", menus);
}

}  // namespace vexlor
