// How settings come into the running program.

#include "controls/virtual_list.h"
#include "editor/settings_set.h"
#include "main_window_fixture.h"
#include "platform/registry.h"
#include "workbench/tab_strip.h"

namespace vexlor {

// Each test writes values into the program's settings tree, has them applied and then looks at the
// live objects, so a value that is stored but not taken over fails.
class SettingsInWindow : public MainWindowTest {
 protected:
  // Settings are applied once before each test, so that a first State() can serve as the usual
  // state to compare with.
  SettingsInWindow() { program.settings.ApplyEnvironment(); }
  // What a test leaves in the registry doesn't go with the fixture's objects; without this the
  // next test would find it.
  ~SettingsInWindow() override { Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor"); }

  // Only the tree changes here; the running program follows at the next ApplyEnvironment. The type
  // of the argument picks the kind of value: 8 is written as an integer, false as a bool and
  // "Ctrl+F12" as a string.
  void Write(const char* section, const char* name, auto value) {
    TORVConfigElement& element = *program.settings.Environment().GetElement(section, true);
    if constexpr (std::is_same_v<decltype(value), bool>)
      element.WriteBool(name, value);
    else if constexpr (std::is_same_v<decltype(value), int>)
      element.WriteInteger(name, value);
    else
      element.WriteString(name, value);
  }
  // What the program has taken from its settings.
  std::string State() {
    const TEditorProp& text = program.editorProps.CoderProp;
    // The order matters to the first test, which compares the beginning of this text and expects
    // the underline colour at its end.
    return std::to_string(text.Caret->TabSpaceCount) + " " + std::to_string(text.Color) + " " +
           std::to_string(program.tabs.Colour(TabBack)) + " " + std::to_string(program.tabs.Colour(TabGradation)) +
           " " + std::to_string(program.commands.FindMenuTag("FileSave1")->ShortCut()) + " " +
           std::to_string(text.Marks->Underline->Color);
  }
};

TEST_F(SettingsInWindow, WhatAnImportLacksIsAsUsual) {
  const std::string usual = State();
  Write("Editor", "TabSize", 8);
  Write("Colors", "Color.Back", 0x203040);
  Write("Colors", "Underline.Front", 0x0000FF);
  Write("Colors", "Tab.Back", 0x405060);
  Write("ShortCut", "FileSave1", "Ctrl+F12");
  program.settings.ApplyEnvironment();
  // The first 26 characters stop before the shortcut's number. 0x203040 is 2109504 and 0x405060 is
  // 4214880, which comes twice because the gradation follows Tab.Back when the test writes none
  // for it.
  EXPECT_EQ(State().substr(0, 26), "8 2109504 4214880 4214880 ");
  EXPECT_TRUE(State().ends_with(" 255")) << State();
  EXPECT_NE(State(), usual);
  TORVConfigFile imported;
  imported.Top()->WriteString("Version", "Talvern-2015.03.03");
  // This applies the new settings by itself. Whatever the import lacks must fall back to its
  // default instead of keeping the value written above.
  program.settings.ReplaceEnvironment(imported);
  EXPECT_EQ(State(), usual);
}

TEST_F(SettingsInWindow, ListsOutOfUseGiveWayToTheMessages) {
  program.commands.Run("WindowTodo1");
  EXPECT_TRUE(program.picking.IsShown("WindowTodo1"));
  Write("Desktop", "RecognizeTodo", false);
  program.settings.ApplyEnvironment();
  EXPECT_TRUE(program.picking.IsShown("WindowMessage1"));
  EXPECT_TRUE(window.findChild<QWidget*>(u"TODOBtn"_s)->isHidden());
  EXPECT_FALSE(window.findChild<QWidget*>(u"MARKBtn"_s)->isHidden());
  Write("Desktop", "RecognizeTodo", true);
  // RecognizeTodo is on again, so it is the switcher's own setting that hides the button now.
  Write("Desktop", "DisplayPickingSwitcher", false);
  program.settings.ApplyEnvironment();
  EXPECT_TRUE(window.findChild<QWidget*>(u"MARKBtn"_s)->isHidden());
}

TEST_F(SettingsInWindow, ListsTakeTheColoursOfTheText) {
  const auto colour = [&](const char* list) {
    return window.findChild<VirtualList*>(QLatin1String(list))->palette().color(QPalette::Base);
  };
  const QColor usual = colour("TodoListView");
  Write("Colors", "Color.Back", 0x102030);
  program.settings.ApplyEnvironment();
  // Stored colours have red in the lowest byte, so 0x102030 becomes red 0x30, green 0x20 and blue
  // 0x10.
  EXPECT_EQ(colour("MessageListView"), QColor(0x30, 0x20, 0x10));
  // The to-do list keeps its usual colour until ForceWhiteSpace is set as well.
  EXPECT_EQ(colour("TodoListView"), usual);
  Write("Colors", "ForceWhiteSpace", true);
  program.settings.ApplyEnvironment();
  EXPECT_EQ(colour("TodoListView"), QColor(0x30, 0x20, 0x10));
}

TEST_F(SettingsInWindow, TabsHaveAFontOfTheirOwnOrThatOfTheWindow) {
  const QFont usual = program.tabs.Strip().font();
  Write("Desktop/Font/Tab", "Name", "IPAGothic");
  Write("Desktop/Font/Tab", "Size", 21);
  program.settings.ApplyEnvironment();
  EXPECT_EQ(program.tabs.Strip().font().pointSize(), 21);
  program.settings.Environment().GetElement("Desktop/Font/Tab")->Remove();
  program.settings.ApplyEnvironment();
  EXPECT_EQ(program.tabs.Strip().font(), usual);
}

// They hold parts of the settings.
TEST_F(SettingsInWindow, OthersWaitForOpenMenus) {
  // These values go straight to the registry, past the program's own tree, so that only a reload
  // can bring them in.
  Registry stored;
  stored.OpenKey("\\SOFTWARE\\Orvana\\Vexlor", true);
  stored.WriteString("Version", "Talvern-2015.03.03");
  stored.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\Editor", true);
  stored.WriteInteger("TabSize", 8);
  bool ran = false;
  QMenu menu;
  menu.addAction(u"x"_s);
  menu.popup({});
  program.settings.ReloadEnvironment();
  program.settings.WhenUnused([&] { ran = true; });
  const auto runFor = [](int milliseconds) {
    for (QDeadlineTimer limit(milliseconds); !limit.hasExpired();) RunEvents();
  };
  runFor(700);
  EXPECT_FALSE(ran);
  EXPECT_EQ(program.editorProps.CoderProp.Caret->TabSpaceCount, 4);
  menu.close();
  // Once the menu is closed the wait ends as soon as the callback has run; the five seconds are
  // just the limit for a failure.
  for (QDeadlineTimer limit(5000); !ran && !limit.hasExpired();) RunEvents();
  EXPECT_TRUE(ran);
  EXPECT_EQ(program.editorProps.CoderProp.Caret->TabSpaceCount, 8);
}

TEST_F(SettingsInWindow, ADialogLeavesWhatOthersHaveStoredMeanwhile) {
  program.settings.EditSection("Tool", [](TORVConfigElement& tools) {
    // This stands for another program instance that stores a tab width while the dialog is open.
    // Writing back the whole tree as it was before the dialog would lose it.
    Registry other;
    other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor", true);
    other.WriteString("Version", "Talvern-2015.03.03");
    other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\Editor", true);
    other.WriteInteger("TabSize", 8);
    tools.GetElement("Sort", true)->WriteString("FileName", "/usr/bin/sort");
    return true;
  });
  TORVConfigFile stored;
  stored.LoadFromRegistry("\\SOFTWARE\\Orvana\\Vexlor");
  EXPECT_TRUE(stored.GetElement("Tool/Sort"));
  ASSERT_TRUE(stored.GetElement("Editor"));
  EXPECT_EQ(stored.GetElement("Editor")->ReadInteger("TabSize", 0), 8);
  EXPECT_EQ(program.editorProps.CoderProp.Caret->TabSpaceCount, 8);
}

}  // namespace vexlor
