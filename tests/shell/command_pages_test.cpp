/*
 * Drives the option pages for menus, the tool bar and hot keys through their widgets, and compares
 * what they store. A test fills a settings tree, calls Show to create a page and load the tree
 * into it, presses buttons found by object name, and reads the result as text from Stored. Show
 * has to come first, since the other helpers use the current page. The pages write only what
 * departs from the defaults, so expected texts are short and an untouched page leaves no section
 * at all.
 */
#include <gmock/gmock.h>

#include "controls/hot_key_edit.h"
#include "main_window_fixture.h"
#include "platform/input.h"
#include "platform/paths.h"
#include "settings/options_page.h"
#include "workbench/tool_bar.h"

namespace vexlor {
namespace {

// The pages of the options dialog for menus, the tool bar and hot keys.
class CommandPagesTest : public MainWindowTest {
 protected:
  void Show(MakeOptionsPage& make) {
    // The assignment destroys the page shown before, so references to its widgets end here and
    // have to be fetched again.
    page = make(program.workbench);
    page->Load(settings);
  }
  QTreeView& View(const char* name) { return *page->findChild<QTreeView*>(QString::fromLatin1(name)); }
  // Finds a caption at any depth and makes its row current, so a successful check also selects the
  // row for the next button press. Without a match the selection stays as it was.
  static bool Choose(QTreeView& view, const QString& caption) {
    const QModelIndexList found = view.model()->match(view.model()->index(0, 0), Qt::DisplayRole, caption, 1,
                                                      Qt::MatchExactly | Qt::MatchRecursive);
    if (found.isEmpty()) return false;
    view.setCurrentIndex(found[0]);
    return true;
  }
  // Selects the entry as well, which makes it the one ItemAddBtn inserts.
  bool Offers(const QString& caption) { return Choose(View("SelectableListView"), caption); }
  void Press(const char* button) { page->findChild<QAbstractButton*>(QString::fromLatin1(button))->click(); }
  // Stores the page first, then writes the section as text: values as "Name=Text ", followed by
  // children as "Caption{...} ". A section with Count 1 and one separator gives "Count=1
  // 0{Type=Separator } ". A missing section gives the same empty text as one without contents.
  std::string Stored(const char* section) {
    page->Store(settings);
    std::string text;
    // A lambda can't name itself in its own initialiser, so it receives itself as an argument in
    // order to recurse.
    const auto show = [&](auto& self, const TORVConfigElement& element) -> void {
      for (int i = 0; i < element.GetValueCount(); ++i) {
        const TORVConfigValue& value = *element.GetValueAt(i);
        text += value.Name() + "=" + value.GetText() + " ";
      }
      for (int i = 0; i < element.GetChildCount(); ++i) {
        text += element.GetChild(i)->Caption() + "{";
        self(self, *element.GetChild(i));
        text += "} ";
      }
    };
    if (const TORVConfigElement* element = settings.GetElement(section)) show(show, *element);
    return text;
  }

  // The tree the page edits, separate from the program's own settings. Being declared before the
  // page, it is destroyed after it.
  TORVConfigFile settings;
  std::unique_ptr<OptionsPage> page;
};

TEST_F(CommandPagesTest, LookingChangesNothing) {
  for (MakeOptionsPage* make : {MakeEditorPopupPage, MakeMainMenuPage, MakeToolBarPage, MakeHotKeyPage}) {
    Show(*make);
    page->Store(settings);
  }
  EXPECT_EQ(settings.Top()->GetChildCount(), 0);
}

TEST_F(CommandPagesTest, ArrangesMenus) {
  Show(MakeMainMenuPage);
  auto& menus = *page->findChild<QComboBox*>(u"EdPopupComboBox"_s);
  QTreeView& tree = View("EdPopupTreeView");
  menus.setCurrentIndex(6);
  EXPECT_EQ(tree.model()->rowCount(), 4);  // three commands below the fixed part, and the end
  EXPECT_FALSE(Offers(u"マクロの再読み込み(U)"_s));
  EXPECT_FALSE(Offers(u"プラグイン情報(P)..."_s));  // a command stands in one menu only

  tree.setCurrentIndex(tree.model()->index(1, 0));
  Press("ItemDelBtn");
  ASSERT_TRUE(Offers(u"プラグイン情報(P)..."_s));
  // The separator is found last, so it is what gets added, not the command that was just removed.
  ASSERT_TRUE(Offers(u"─────────(区切り)─────────"_s));
  Press("ItemAddBtn");
  Press("ItemUpBtn");
  // One command went and a separator came, so Count is 3 again. Entries are numbered from 0 in the
  // order of the rows.
  EXPECT_EQ(Stored("MainMenu"),
            "Help1{Count=3 0{Type=Object Action=HelpCustomize1 } 1{Type=Object Action=HelpAbout1 } "
            "2{Type=Separator } } ");
}

TEST_F(CommandPagesTest, ApplyingLeavesMenusOpenAndTheSelectionWhereItIs) {
  Show(MakeMainMenuPage);
  page->findChild<QComboBox*>(u"EdPopupComboBox"_s)->setCurrentIndex(1);
  QTreeView& tree = View("EdPopupTreeView");
  // Returns the top-level row that is the given submenu, counting from 0 and passing over rows
  // without children. For 2, the first two submenus bring the number down to 0 and the third is
  // returned. It searches anew at each call because an index can't be kept across a Load.
  const auto menu = [&](int number) {
    for (int row = 0;; ++row)
      if (const QModelIndex entry = tree.model()->index(row, 0); tree.model()->hasChildren(entry) && number-- == 0)
        return entry;
  };
  tree.expand(menu(0));
  tree.expand(menu(2));
  tree.setCurrentIndex(tree.model()->index(1, 0, menu(2)));
  const QString selected = tree.currentIndex().data().toString();
  Press("ItemUpBtn");
  page->Store(settings);
  page->Load(settings);
  // Submenus 0 and 2 were expanded, 1 and 3 were not.
  for (int number = 0; number < 4; ++number) EXPECT_EQ(tree.isExpanded(menu(number)), number % 2 == 0) << number;
  EXPECT_EQ(tree.currentIndex().parent(), menu(2));
  // The entry moved from row 1 to row 0, so the selection is compared by its text and not by its
  // row.
  EXPECT_EQ(tree.currentIndex().data().toString(), selected);
}

TEST_F(CommandPagesTest, AMenuOfCommandsStandsForThem) {
  Show(MakeMainMenuPage);
  QTreeView& tree = View("EdPopupTreeView");
  page->findChild<QComboBox*>(u"EdPopupComboBox"_s)->setCurrentIndex(3);
  EXPECT_FALSE(Offers(u"重ねて表示(C)"_s));
  ASSERT_TRUE(Choose(tree, u"MDI操作(M)"_s));
  Press("ItemDelBtn");
  // Once the submenu is gone, its commands are offered one by one.
  ASSERT_TRUE(Offers(u"重ねて表示(C)"_s));
  Press("ItemAddBtn");
  EXPECT_TRUE(Choose(tree, u"重ねて表示(C)"_s));
  ASSERT_TRUE(Offers(u"MDI操作(M)"_s));
  Press("ItemAddBtn");
  // The search covers nested rows too: adding the submenu took out the single command, and the
  // submenu doesn't list it as a row of its own.
  EXPECT_FALSE(Choose(tree, u"重ねて表示(C)"_s));
  EXPECT_FALSE(Offers(u"重ねて表示(C)"_s));
}

TEST_F(CommandPagesTest, DamagedEntriesAreLeftOut) {
  program.commands.ToolActionList.Add(std::make_unique<TAction>());  // one without a name
  TORVConfigElement& menu = *settings.GetElement("EditorPopup", true);
  // Count covers the numbers 0 to 4. Number 1 is a submenu without entries and number 2 names no
  // action, so 3 and 4 remain and become rows 0 and 1.
  menu.WriteInteger("Count", 5);  // number 0 is missing
  menu.AddChild("1")->WriteString("Type", "Parent");
  menu.AddChild("2")->WriteString("Type", "Object");
  menu.AddChild("3")->WriteString("Type", "Object");
  menu.GetChildByCaption("3")->WriteString("Action", "EditCopy1");
  menu.GetChildByCaption("3")->WriteString("Caption", "Kopie(&K)");
  menu.AddChild("4")->WriteString("Type", "Separator");
  // The blank first line is dropped and "-" is a separator, which leaves two rows.
  settings.GetElement("ToolBar", true)->WriteString("ActionList", "\r\n-\r\nFileOpen1\r\n");
  Show(MakeEditorPopupPage);
  QTreeView& tree = View("EdPopupTreeView");
  // The row shows the caption without its "&", while the settings keep it, as the stored text
  // below shows.
  EXPECT_EQ(tree.model()->index(0, 0).data().toString(), u"Kopie(K)");
  tree.setCurrentIndex(tree.model()->index(1, 0));
  Press("ItemUpBtn");
  EXPECT_EQ(Stored("EditorPopup"), "Count=2 0{Type=Separator } 1{Type=Object Action=EditCopy1 Caption=Kopie(&K) } ");

  Show(MakeToolBarPage);
  QTreeView& bar = View("EdPopupTreeView");
  bar.setCurrentIndex(bar.model()->index(0, 0));
  Press("ItemDownBtn");
  EXPECT_EQ(Stored("ToolBar"), "ActionList=FileOpen1\r\n-\r\n ");

  page->findChild<QCheckBox*>(u"DefaultCBox"_s)->click();
  EXPECT_EQ(Stored("ToolBar"), "");
}

// A macro may have an error just now, or belong to another project.
TEST_F(CommandPagesTest, ACommandThatIsntThereKeepsItsPlaceUntilItsMacroIsDeleted) {
  const std::string macro = UserDataPath() + "away.qzm";
  // Opening the file for writing creates it. Its contents don't matter, only that it exists.
  QFile file(ToUnicode(macro));
  ASSERT_TRUE(file.open(QFile::WriteOnly));
  Commands::RememberMacro("Away", macro);
  settings.GetElement("ToolBar", true)->WriteString("ActionList", "Away\r\nFileOpen1\r\nUnknown\r\n");
  TORVConfigElement& menu = *settings.GetElement("EditorPopup", true);
  menu.WriteInteger("Count", 2);
  for (const char* number : {"0", "1"}) menu.AddChild(number)->WriteString("Type", "Object");
  menu.GetChildByCaption("0")->WriteString("Action", "Away");
  menu.GetChildByCaption("0")->WriteString("Caption", "Fort(&F)");
  menu.GetChildByCaption("1")->WriteString("Action", "EditCopy1");
  const auto moveFirst = [this] {
    QTreeView& tree = View("EdPopupTreeView");
    tree.setCurrentIndex(tree.model()->index(0, 0));
    Press("ItemDownBtn");
  };
  Show(MakeToolBarPage);
  moveFirst();
  // Both names without a command are kept, and "Away" can be moved like any other row.
  EXPECT_EQ(Stored("ToolBar"), "ActionList=FileOpen1\r\nAway\r\nUnknown\r\n ");
  Show(MakeEditorPopupPage);
  moveFirst();
  EXPECT_EQ(Stored("EditorPopup"),
            "Count=2 0{Type=Object Action=EditCopy1 } 1{Type=Object Action=Away Caption=Fort(&F) } ");

  // With its file gone the remembered macro counts as deleted, so "Away" is dropped from both
  // lists. "Unknown" was never tied to a file and stays.
  file.remove();
  Show(MakeToolBarPage);
  moveFirst();
  EXPECT_EQ(Stored("ToolBar"), "ActionList=Unknown\r\nFileOpen1\r\n ");
  Show(MakeEditorPopupPage);
  Choose(View("EdPopupTreeView"), u"コピー(C)"_s);
  Press("ItemDelBtn");
  // An emptied menu is stored as Count=0 and its section doesn't vanish.
  EXPECT_EQ(Stored("EditorPopup"), "Count=0 ");
}

TEST_F(CommandPagesTest, ButtonsOfTheToolBarBeforeArentSeenAsWindows) {
  // The second Load replaces the buttons of the first. A button that merely lost its parent would
  // become a top-level widget, and a window if visible.
  for (int i = 0; i < 2; ++i) program.workbench.toolBar.Load("FileOpen1\r\nSetShioris1\r\n");
  for (const QWidget* each : QApplication::topLevelWidgets())
    EXPECT_FALSE(each->isVisible() && qobject_cast<const QToolButton*>(each));
}

TEST_F(CommandPagesTest, HotKeysHoldWhatDiffers) {
  TORVConfigElement& keys = *settings.GetElement("ShortCut", true);
  keys.WriteString("FileNew1", "F24");
  keys.WriteString("SomeMacro", "F23");  // of another project
  keys.GetElement("Schemes/own", true)->WriteString("FileSave1", "");
  Show(MakeHotKeyPage);
  // Another window stores this meanwhile.
  keys.WriteString("FileOpen1", "Ctrl+L");

  auto& field = *page->findChild<HotKeyEdit*>(u"ShortCutHotKey"_s);
  QTreeView& list = View("ShortCutListView");
  // Also makes the row current, so the last call decides which command the field changes next. An
  // invalid colour means that no other command has the same hot key.
  const auto colour = [&](const QString& caption) {
    Choose(list, caption);
    return list.currentIndex().data(Qt::BackgroundRole).value<QColor>();
  };
  ASSERT_TRUE(Choose(list, u"新規作成(N)"_s));
  EXPECT_EQ(field.text(), u"F24");
  EXPECT_FALSE(colour(u"上書き保存(S)"_s).isValid());
  // A filter finds hot keys, and keeps the row that is being changed.
  page->findChild<QLineEdit*>(u"FilterEd"_s)->setText(u"f24"_s);
  ASSERT_EQ(list.model()->rowCount(), 1);
  ASSERT_TRUE(Choose(list, u"新規作成(N)"_s));
  field.SetHotKey(scCtrl | 'S');
  // Ctrl+S no longer matches the filter, yet the row has to stay while it is being edited.
  ASSERT_EQ(list.model()->rowCount(), 1);
  page->findChild<QLineEdit*>(u"FilterEd"_s)->clear();
  EXPECT_EQ(colour(u"上書き保存(S)"_s), QColor(Qt::red));
  EXPECT_EQ(colour(u"新規作成(N)"_s), QColor(Qt::red));
  // This clears the hot key of the "New" command, which the last colour check left selected, and
  // so ends the clash with "Save".
  field.SetHotKey(0);
  QKeyEvent letter(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, u"a"_s);
  QApplication::sendEvent(&field, &letter);  // which nobody could write any more
  EXPECT_FALSE(colour(u"上書き保存(S)"_s).isValid());
  // The unknown macro, the scheme and the value stored meanwhile are kept, because the page writes
  // only its own changes. FileNew1 has no hot key by default, so its cleared entry disappears.
  EXPECT_EQ(Stored("ShortCut"), "SomeMacro=F23 FileOpen1=Ctrl+L Schemes{own{FileSave1= } } ");
}

// In settings they have the same names.
TEST_F(CommandPagesTest, DigitsOfTheKeypadAreTheOthers) {
  Show(MakeHotKeyPage);
  QTreeView& list = View("ShortCutListView");
  ASSERT_TRUE(Choose(list, u"新規作成(N)"_s));
  auto& field = *page->findChild<HotKeyEdit*>(u"ShortCutHotKey"_s);
  const auto press = [&](Qt::KeyboardModifiers modifiers) {
    QKeyEvent key(QEvent::KeyPress, Qt::Key_5, modifiers | Qt::KeypadModifier, u"5"_s);
    QApplication::sendEvent(&field, &key);
    return field.text();
  };
  EXPECT_EQ(press(Qt::NoModifier), u"なし");  // nobody could write it any more
  EXPECT_EQ(press(Qt::ControlModifier), u"Ctrl+5");
  EXPECT_EQ(list.currentIndex().data(Qt::BackgroundRole).value<QColor>(), QColor(Qt::red));  // a bookmark has it
  const Commands& commands = program.commands;
  // The field shows the keypad digit as an ordinary one, and the lookup treats them alike: Ctrl
  // with keypad 5 finds the command that has Ctrl+5.
  EXPECT_EQ(commands.OwnerOf(scCtrl | (VK_NUMPAD0 + 5)), commands.FindMenuTag("GotoShiori5"));
  program.commands.FindMenuTag("FileNew1")->SetShortCut('5');  // as it may be stored: the keypad still types it
  EXPECT_EQ(commands.OwnerOf(VK_NUMPAD0 + 5), nullptr);
}

TEST_F(CommandPagesTest, HotKeysGoBackToThoseOfANewUser) {
  settings.GetElement("ShortCut", true)->WriteString("FileOpen1", "F24");
  QFile file(ToUnicode(UserDataPath() + "Default.qzs"));
  ASSERT_TRUE(file.open(QFile::WriteOnly));
  file.write("[TOP]{[ShortCut]{<FileNew1>\"Ctrl+N\"}}");
  // Closing writes out the buffered text before the page reads the file.
  file.close();
  Show(MakeHotKeyPage);
  page->findChild<QCheckBox*>(u"DefaultCBox"_s)->click();
  // The user's F24 is gone. The hot key from the defaults file is stored because it differs from
  // the built-in one.
  EXPECT_EQ(Stored("ShortCut"), "FileNew1=Ctrl+N ");
  file.remove();
}

TEST_F(CommandPagesTest, ASchemeReplacesAllHotKeys) {
  const auto scheme = [](TORVConfigFile& settings) {
    TORVConfigElement& keys = *settings.GetElement("ShortCut", true);
    keys.WriteString("FileNew1", "F24");
    keys.GetElement("Schemes/own", true)->WriteString("FileSave1", "");
  };
  scheme(settings);
  // The program's environment gets the same scheme as the page's tree.
  scheme(program.settings.Environment());
  Show(MakeHotKeyPage);
  auto& schemes = *page->findChild<QComboBox*>(u"SchemeComboBox"_s);
  EXPECT_EQ(schemes.currentIndex(), -1);
  schemes.setCurrentIndex(0);
  // Setting the index in code doesn't emit this signal, which Qt reserves for a choice by the
  // user.
  Q_EMIT schemes.activated(0);
  // The scheme doesn't mention FileNew1, so its F24 goes too: hot keys are replaced, not merged.
  EXPECT_EQ(Stored("ShortCut"), "FileSave1= Schemes{Current=own own{FileSave1= } } ");

  ASSERT_TRUE(Choose(View("ShortCutListView"), u"新規作成(N)"_s));
  // F1 plus 22 is F23. The hot keys now differ from the scheme, so none is current any more, but
  // the scheme itself remains stored.
  page->findChild<HotKeyEdit*>(u"ShortCutHotKey"_s)->SetHotKey(VK_F1 + 22);
  EXPECT_EQ(schemes.currentIndex(), -1);
  EXPECT_EQ(Stored("ShortCut"), "FileNew1=F23 FileSave1= Schemes{own{FileSave1= } } ");
}

TEST_F(CommandPagesTest, TheFirstSchemeIsTheChosenOne) {
  Show(MakeHotKeyPage);
  // The button opens a modal dialog and returns only when that closes, so the answer is queued
  // beforehand and runs in the dialog's event loop.
  QTimer::singleShot(0, [] {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    dialog->findChild<QComboBox*>()->setEditText(u"own"_s);
    dialog->accept();
  });
  Press("SchemeEntryBtn");
  EXPECT_EQ(Stored("ShortCut"), "Schemes{Current=own } ");
  Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor");
}

}  // namespace
}  // namespace vexlor
