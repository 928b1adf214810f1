/*
 * Builds a whole program for each test and checks the ways by which its commands reach the user:
 * menus arranged by settings, keys, key texts beside menu entries, and the tool bar. Commands are
 * looked up by name in all of them. The menu tests write settings first and load them afterwards,
 * then compare the menus as one line of text. Names that no command has are left out of menus and
 * refused by the tool bar.
 */
#include <gmock/gmock.h>

#include <set>

#include "controls/menu_view.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/program.h"
#include "workbench/program_menus.h"
#include "workbench/tool_bar.h"

namespace vexlor {
namespace {

class ProgramMenusTest : public testing::Test {
 protected:
  TVexlorDataModule dataModule;
  Program program{dataModule, {}};
  TVexlorMainForm& window = program.window;

  // Writes an entry as the name of its action, or as its caption if it has none, and puts a
  // submenu in brackets behind it. A separator shows as a minus sign.
  static std::string Shown(const TMenuItem& menu) {
    std::string text;
    for (const TMenuItem* item : menu.Items()) {
      text += item->Action() ? item->Action()->Name() : FromUnicode(item->Caption());
      if (!item->Items().empty()) text += "(" + Shown(*item) + ")";
      text += " ";
    }
    return text;
  }

  TMenuItem& Menu(std::string_view name) {
    for (TMenuItem* item : program.menus.MainMenu1.Items())
      if (item->Name == name) return *item;
    throw Exception("no such menu");
  }

  // Entries are stored as children named 0, 1, 2 and so on, with their number in Count. A null
  // action or caption is left out altogether, which is how damaged entries are made.
  static void Add(TORVConfigElement& list, const char* type, const char* action, const char* caption = nullptr) {
    const int count = list.ReadInteger("Count", 0);
    TORVConfigElement& entry = *list.AddChild(std::to_string(count));
    entry.WriteString("Type", type);
    if (action) entry.WriteString("Action", action);
    if (caption) entry.WriteString("Caption", caption);
    list.WriteInteger("Count", count + 1);
  }
};

TEST_F(ProgramMenusTest, CommandsHaveTheirNamesAndKeysToThemselves) {
  std::set<std::string> names;
  std::set<TShortCut> keys;
  for (const TAction* action : program.commands.ActionCatalogue()) {
    EXPECT_TRUE(names.insert(action->Name()).second) << action->Name();
    // Key 0 means that there is none, so many commands may have it.
    EXPECT_TRUE(action->ShortCut() == 0 || keys.insert(action->ShortCut()).second) << action->Name();
  }
  EXPECT_EQ(program.commands.DefaultHotKeys().Find("MDIWindow1"), nullptr);
  // FileNew1 has no key by default, so 0 is its default; FileSave1 has one, so 0 would be a
  // change.
  EXPECT_TRUE(program.commands.DefaultHotKeys().IsDefaultShortCut("FileNew1", 0));
  EXPECT_FALSE(program.commands.DefaultHotKeys().IsDefaultShortCut("FileSave1", 0));
}

TEST_F(ProgramMenusTest, SettingsArrangeTheMenus) {
  TORVConfigElement& menus = *program.settings.Environment().GetElement("MainMenu", true);
  TORVConfigElement& file = *menus.AddChild("File1");
  Add(file, "Object", "FileOpen1", "Load");
  Add(file, "Object", "NoSuchCommand");
  Add(file, "Separator", nullptr);
  Add(file, "Parent", nullptr, "More");
  // Counted from 0, entry 3 is the submenu More.
  Add(*file.GetChildByCaption("3"), "Object", "FileSave1");
  Add(file, "Parent", nullptr);   // damaged: it has no caption
  file.WriteInteger("Count", 7);  // and number 5 is missing
  file.AddChild("6")->WriteString("Type", "Object");
  file.GetChildByCaption("6")->WriteString("Action", "FileNew1");
  Add(*menus.AddChild("Macro1"), "Object", "MacroKeyExecute1");
  Add(*menus.AddChild("Tool1"), "Object", "ToolBarShowing1");
  Add(*menus.AddChild("Find1"), "Object", "NoSuchCommand");
  // Taken before loading: Find1 gets only an unknown command and Edit1 no settings at all, so both
  // must keep what they have now.
  const std::string find = Shown(Menu("Find1")), edit = Shown(Menu("Edit1"));

  const std::string fixedMacros = "- " + FromUnicode(u"マクロの整理・編集(&A)") + " MacroReload1 - ";

  program.menus.LoadMainMenu();
  // Of the entries 0 to 6, the unknown command, the submenu without caption and the gap at 5 leave
  // no trace, and loading goes on to entry 6.
  EXPECT_EQ(Shown(Menu("File1")), "FileOpen1 - More(FileSave1 " + FromUnicode(u"(なし)") + " ) FileNew1 ");
  EXPECT_EQ(Menu("File1").Items()[0]->Caption(), u"Load");
  EXPECT_EQ(Shown(Menu("Macro1")), "MacroKeyExecute1 " + fixedMacros);
  EXPECT_EQ(Shown(Menu("Tool1")), "- ToolBarShowing1 ");
  // Nothing usable, and nothing at all.
  EXPECT_EQ(Shown(Menu("Find1")), find);
  EXPECT_EQ(Shown(Menu("Edit1")), edit);

  EXPECT_EQ(program.menus.MainMenuClear(-1), 7);
  // Clearing takes the entries from the settings and leaves the fixed ones. In the next line File1
  // adds nothing to the minus sign of Tool1.
  EXPECT_EQ(Shown(Menu("Macro1")), fixedMacros);
  EXPECT_EQ(Shown(Menu("Tool1")) + Shown(Menu("File1")), "- ");
}

TEST_F(ProgramMenusTest, AKeyRunsTheFirstCommandThatCan) {
  std::string ran;
  auto command = [&](const char* name, bool able) {
    TAction& action = program.commands.ToolActionList.Add(std::make_unique<TAction>(name));
    action.SetShortCut(scCtrl | scAlt | 'K');
    action.OnExecute = [&ran, name] { ran += name; };
    // Whether a command can run is settled only here, so the shortcut has to update a command
    // before it chooses. The disabled one is passed over and the search ends at the first that is
    // able.
    action.OnUpdate = [able](TAction& self) { self.SetEnabled(able); };
  };
  EXPECT_FALSE(program.commands.RunShortCut(scCtrl | scAlt | 'K'));
  command("disabled", false);
  command("first", true);
  command("second", true);
  EXPECT_TRUE(program.commands.RunShortCut(scCtrl | scAlt | 'K'));
  EXPECT_EQ(ran, "first");
}

TEST_F(ProgramMenusTest, AKeyStandsOnlyBesideTheCommandThatItRuns) {
  const TShortCut saves = program.commands.FindMenuTag("FileSave1")->ShortCut();
  const auto make = [](TActionList& list, TShortCut key) {
    TAction& action = list.Add(std::make_unique<TAction>());
    action.SetShortCut(key);
    action.OnExecute = [] {};
    return &action;
  };
  TMenuItem menu;
  menu.Add(make(program.commands.ToolActionList, saves));
  menu.Add(make(program.commands.MacroActionList, scCtrl | scAlt | 'K'));
  menu.Add(make(program.commands.ProjectMacroActionList, scCtrl | scAlt | 'K'));
  menu.Add(program.commands.FindMenuTag("FileSave1"));
  MenuView view(menu);
  // Sent by hand because the view isn't opened.
  Q_EMIT view.aboutToShow();
  QStringList keys;
  for (const QAction* entry : view.actions()) keys.append(entry->text().section(u'\t', 1));
  // The first entry has the key of FileSave1, which runs instead, so its own text stays empty. Of
  // the two with Ctrl+Alt+K the macro goes before the project macro.
  EXPECT_EQ(keys, QStringList({{}, u"Ctrl+Alt+K"_s, {}, u"Ctrl+S"_s}));
}

TEST_F(ProgramMenusTest, TheToolBarTakesNames) {
  ToolBar& bar = program.workbench.toolBar;
  // The unknown name and the second FileOpen1 are skipped without an error, which leaves two
  // buttons. Adding them singly throws instead.
  bar.Load("FileOpen1\r\n-\r\nFileSave1\r\nNoSuchCommand\r\nFileOpen1\r\n");
  EXPECT_TRUE(bar.ToolBarMenuTagExists("FileOpen1"));
  EXPECT_EQ(bar.findChildren<ToolButton*>().size(), 2);
  EXPECT_THROW(bar.ToolBarAddMenuTag("FileSave1", true), Exception);
  EXPECT_THROW(bar.ToolBarAddMenuTag("NoSuchCommand", true), Exception);
  bar.Load("FileNew1\nFileOpen1\nFileSave1");
  EXPECT_EQ(bar.heightForWidth(200), 29);
  // Three buttons fit into one row at 200 but not at 60; with one hidden, the low height is enough
  // again.
  EXPECT_EQ(bar.heightForWidth(60), 60);
  // A command that isn't there takes its button along.
  program.commands.FindMenuTag("FileOpen1")->SetVisible(false);
  EXPECT_EQ(bar.heightForWidth(60), 29);
  // New settings may come while a button's menu is open.
  bar.Load("FileRecentProjects1");
  const TAction& recent = *program.commands.FindMenuTag("FileRecentProjects1");
  // This pointer keeps the open menu alive, while the action lets go of it when the bar is
  // cleared.
  const std::shared_ptr<TMenuItem> open = recent.DropDownMenu();
  bar.ToolBarClear();
  EXPECT_FALSE(recent.DropDownMenu());
}

}  // namespace
}  // namespace vexlor
