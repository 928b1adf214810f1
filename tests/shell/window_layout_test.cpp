/*
 * Checks the arrangement of the main window: document windows that are tiled, split or shown
 * singly, the panels around them, full screen, and where the keyboard focus goes. Most tests show
 * the window, open files through the command line, run menu commands by name and compare geometry,
 * focus and the order of the tabs. Events have to be processed after each such step, because
 * layouts and focus settle only then. A few tests need no documents and try the tiling functions
 * or a sliding panel on a bare area.
 */
#include <gmock/gmock.h>

#include "../dialog_answers.h"
#include "controls/cute_splitter.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "files/history_tree.h"
#include "main_window_fixture.h"
#include "platform/input.h"
#include "shell/pull_panel.h"
#include "shell/tile_windows.h"
#include "workbench/program_menus.h"

namespace vexlor {
namespace {

class WindowLayoutTest : public MainWindowTest {
 protected:
  // Call this first in tests that look at geometry or focus, since both need a window on screen.
  // The splash screen is switched off beforehand, and the fixed size makes the numbers repeatable.
  void Show() {
    program.settings.Environment().GetElement("About", true)->WriteBool("SplashVisible", false);
    window.resize(1000, 700);
    window.show();
    RunEvents();
  }
  // A command that refuses to run fails the test here, with its name. The events that follow let
  // the layout settle before the caller measures.
  void Run(const char* name) {
    EXPECT_TRUE(program.commands.FindMenuTag(name)->Execute()) << name;
    RunEvents();
  }
  // Enabled, Checked and Visible are brought up to date by Update, so reading them without it
  // could give an earlier state.
  TAction& Updated(const char* name) {
    TAction& action = *program.commands.FindMenuTag(name);
    action.Update();
    return action;
  }
  // Keeps the program running while it waits. Without a condition the full time passes; with one
  // it ends as soon as that holds, and the caller must still check the outcome, as running out of
  // time isn't reported.
  static void Wait(int milliseconds, const std::function<bool()>& done = {}) {
    for (QElapsedTimer time = Started(); time.elapsed() < milliseconds && !(done && done());) RunEvents();
  }
  static QElapsedTimer Started() {
    QElapsedTimer time;
    time.start();
    return time;
  }
  TMDIChild& WindowOf(const char* name) { return GetDocumentWindow(*Find(name)); }
  // Found by going up three parents from the history tree, so a change in how the panels are
  // nested has to be followed here.
  QWidget& SidePanel() { return *program.files.history.Tree().parentWidget()->parentWidget()->parentWidget(); }
};

TEST_F(WindowLayoutTest, TheActivePairSharesTheAreaWhateverElseIsOpen) {
  Show();
  program.ProcessCommandLine({Write("a")});
  // Tiling a pair needs two documents, and only one is open so far.
  EXPECT_FALSE(Updated("WindowTileToggleHorizontal1").Enabled());
  program.ProcessCommandLine({Write("b"), Write("never shown"), Write("d")});
  program.tabs.ActivateDocument(1);
  RunEvents();
  // Brackets mark the active tab and parentheses the one active before it. These two make the
  // pair, wherever they stand in the row.
  EXPECT_EQ(Tabs(), "a [b] never shown (d) ");
  const QSize area = window.MdiArea()->viewport()->size();
  Run("WindowTileToggleHorizontal1");
  EXPECT_EQ(WindowOf("b").geometry(), QRect(0, 0, area.width(), area.height() / 2));
  // The second window takes what is left after the division, so no line stays uncovered when the
  // height is odd: of 601 lines the first gets 300 and the second 301.
  EXPECT_EQ(WindowOf("d").geometry(), QRect(0, area.height() / 2, area.width(), area.height() - area.height() / 2));
  Run("WindowTileToggleVertical1");
  EXPECT_EQ(WindowOf("b").geometry(), QRect(0, 0, area.width() / 2, area.height()));
  EXPECT_EQ(Tabs(), "a [b] never shown (d) ");
  EXPECT_TRUE(WindowOf("b").ActiveEditor()->hasFocus());

  // The pair must be found again from windows that are minimised, and further down from one that
  // is maximised, with the tabs and the focus as before.
  Run("WindowMinimizeAll1");
  Run("WindowTileToggleVertical1");
  EXPECT_EQ(WindowOf("d").geometry(), QRect(area.width() / 2, 0, area.width() - area.width() / 2, area.height()));
  EXPECT_EQ(Tabs(), "a [b] never shown (d) ");
  WindowOf("b").showMaximized();
  RunEvents();
  Run("WindowTileToggleVertical1");
  EXPECT_EQ(WindowOf("b").geometry(), QRect(0, 0, area.width() / 2, area.height()));
  EXPECT_EQ(Tabs(), "a [b] never shown (d) ");
  EXPECT_TRUE(WindowOf("b").ActiveEditor()->hasFocus());
}

TEST_F(WindowLayoutTest, DocumentsThatWereNotVisitedAreArrangedToo) {
  Show();
  program.ProcessCommandLine({Write("a"), Write("b"), Write("c")});
  RunEvents();
  // Arranging may have to bring up windows for all documents, but the active tab and the one
  // before it must come out unchanged.
  const std::string tabs = Tabs();
  Run("WindowTileVertical1");
  RunEvents();
  const QRect area = window.MdiArea()->viewport()->rect();
  for (const char* name : {"a", "b", "c"}) {
    EXPECT_TRUE(WindowOf(name).isVisible());
    EXPECT_EQ(WindowOf(name).mdiArea(), window.MdiArea());
    // Three windows side by side leave each less than half of the width, which tells them from a
    // tiled pair.
    EXPECT_LT(WindowOf(name).width(), area.width() / 2);
  }
  EXPECT_EQ(Tabs(), tabs);
  // A later one stays inside the area, too.
  program.ProcessCommandLine({Write("d")});
  RunEvents();
  EXPECT_TRUE(area.contains(WindowOf("d").geometry()));
}

// Nothing of a document that is gone may be touched.
TEST_F(WindowLayoutTest, AScriptMayCloseDocumentsWhileTheyAreArranged) {
  Show();
  bool closes = false;
  program.tabs.OnChanging.Add(&window, [&](int) {
    // The flag is cleared before anything is closed, because closing the current document can
    // change the tab again and lead back into this handler. So one document at most is closed for
    // each command.
    if (!std::exchange(closes, false)) return;
    program.tabs.CloseDocument(program.tabs.CurrentDocument(), Asking::Changes);
    // Lets whatever the closing has put off happen now, while the command that caused the change
    // is still at work further up the call stack.
    RunEvents();
  });
  for (const char* command : {"WindowTileToggleHorizontal1", "WindowTileVertical1", "WindowCascade1"}) {
    program.tabs.CloseRange(true, 0, -1);
    program.ProcessCommandLine({Write("a"), Write("b"), Write("c")});
    RunEvents();
    // Gives the command for the pair a second document that differs from the active one.
    program.tabs.SetOldActiveIndex(program.tabs.ActiveIndex() == 0 ? 1 : 0);
    closes = true;
    Run(command);
    // Disarmed in case the command changed no tab, so that the cleanup of the next round doesn't
    // set it off.
    closes = false;
    // Three documents were opened and the handler closes no more than one, so two must be left.
    EXPECT_GE(program.tabs.Count(), 2) << command;
  }
}

// A script that is told of the new window may go to its document; that made a second window, which outlived it.
TEST_F(WindowLayoutTest, AScriptFindsTheWholeTextOfAWindowThatIsBeingShown) {
  Show();
  program.ProcessCommandLine({Write("a")});
  std::string found;
  program.tabs.OnChanging.Add(&window, [&](int index) {
    TMDIChildWrapper& next = *program.tabs.Document(index);
    // Goes back into the activation that is still under way for this very document. It must find
    // the window being made and not begin another.
    next.Activate();
    found = next.Lines().GetTextStr();
  });
  program.files.opener.TabOpenFile(Write("b"), false)->Activate();
  EXPECT_EQ(found, "text\r\n");
  // Two documents, so two windows; a third would be the one made twice.
  EXPECT_EQ(window.MdiArea()->subWindowList().size(), 2);
}

TEST_F(WindowLayoutTest, WindowsAreTiledInAGrid) {
  QMdiArea area;
  area.resize(600, 600);
  area.show();
  QList<QMdiSubWindow*> windows;
  for (int i = 0; i < 5; ++i) {
    windows.append(area.addSubWindow(new QWidget));
    windows.back()->show();
  }
  const int width = area.viewport()->width(), height = area.viewport()->height();
  // Five windows make two columns, the first with two windows and the last with three. So the
  // second window is the lower half of the left column and the fifth begins at two thirds of the
  // height.
  TileHorizontally(area, windows);
  EXPECT_EQ(windows[1]->geometry(), QRect(0, height / 2, width / 2, height - height / 2));
  // The last window has to end on the last pixel of the area, whatever the divisions leave over.
  EXPECT_EQ(windows[4]->geometry().bottomRight(), QPoint(width - 1, height - 1));
  EXPECT_EQ(windows[4]->y(), height * 2 / 3);
  TileVertically(area, windows);
  // Here the same order runs along rows, two windows in the upper one and three in the lower.
  EXPECT_EQ(windows[1]->geometry(), QRect(width / 2, 0, width - width / 2, height / 2));
}

TEST_F(WindowLayoutTest, AWindowSplitsUnsplitsAndChangesItsDirection) {
  Show();
  EXPECT_FALSE(Updated("WindowSplit1").Enabled());
  program.ProcessCommandLine({Write("a")});
  RunEvents();
  Run("WindowSplit1");
  EXPECT_EQ(WindowOf("a").Split(), SplitMode::Stacked);
  // Asking for the other direction turns the split around without closing it first; asking for the
  // same one again, as at the end of this test, takes the split away.
  Run("WindowSplitVertical1");
  EXPECT_EQ(WindowOf("a").Split(), SplitMode::SideBySide);
  EXPECT_TRUE(Updated("WindowSplitVertical1").Checked());
  EXPECT_FALSE(Updated("WindowSplit1").Checked());
  Run("WindowChangeSplitFocus1");
  EXPECT_TRUE(WindowOf("a").SecondPane()->hasFocus());
  Run("WindowChangeSplitFocus1");
  program.ProcessCommandLine({Write("b")});
  // Going to another tab and back must return to the pane that had the focus, in both display
  // modes. The rounds end on tab 0, which is the split document.
  for (const bool single : {false, true}) {
    program.tabs.SetSingleDisplayMode(single);
    for (int tab : {1, 0, 1, 0}) program.tabs.ActivateDocument(tab), RunEvents();
    EXPECT_TRUE(WindowOf("a").FirstPane()->hasFocus());
  }
  program.tabs.SetSingleDisplayMode(false);
  EXPECT_TRUE(WindowOf("a").FirstPane()->hasFocus());
  Run("WindowSplitVertical1");
  EXPECT_EQ(WindowOf("a").SecondPane(), nullptr);
  EXPECT_FALSE(Updated("WindowChangeSplitFocus1").Enabled());
}

TEST_F(WindowLayoutTest, TabAndEscapeLeadFromPaneToPane) {
  Show();
  program.ProcessCommandLine({Write("a")});
  RunEvents();
  // Each case runs a command that puts the focus somewhere, presses one key there and names the
  // place the focus must reach.
  const struct {
    const char* from;
    Qt::Key key;
    const char* to;
  } cases[] = {{"WindowHistory1", Qt::Key_Tab, "TEditor"},
               {"WindowTodo1", Qt::Key_Tab, "TEditor"},
               {"IncrementalSearch1", Qt::Key_Tab, "TEditor"},
               {"IncrementalSearch1", Qt::Key_Backtab, "PickingClientPanel"},
               {"WindowHistory1", Qt::Key_Backtab, "IncrementalSearchPanel"},
               {"WindowTodo1", Qt::Key_Backtab, "PickingFilterPanel"},
               {"FindPicking1", Qt::Key_Backtab, "HistoryTreeView"},
               {"WindowHistory1", Qt::Key_Escape, "TEditor"},
               {"WindowMessage1", Qt::Key_Escape, "TEditor"},
               {"WindowTodo1", Qt::Key_Escape, "TEditor"}};
  for (const auto& each : cases) {
    Run(each.from);
    QKeyEvent press(QEvent::KeyPress, each.key, each.key == Qt::Key_Backtab ? Qt::ShiftModifier : Qt::NoModifier);
    // Sent straight to the widget with the focus, so the command just run must really have moved
    // it.
    QCoreApplication::sendEvent(QApplication::focusWidget(), &press);
    std::string names;
    // The focus often sits in a child of the panel, so the names of all its parents are collected,
    // too. Editors are told by their type and added as TEditor.
    for (const QWidget* widget = QApplication::focusWidget(); widget; widget = widget->parentWidget())
      names += widget->objectName().toStdString() + (dynamic_cast<const TEditor*>(widget) ? "TEditor " : " ");
    EXPECT_THAT(names, testing::HasSubstr(each.to)) << each.from;
  }
}

TEST_F(WindowLayoutTest, KeysWriteNothingIntoTheTextBesideThePanels) {
  Show();
  program.ProcessCommandLine({Write("a")});
  RunEvents();
  const auto textAfterKey = [&](const char* place) {
    Run(place);
    // The key of a command that inserts text makes a good probe: if a panel passed it on, the
    // document would change.
    const TShortCut key = program.commands.FindMenuTag("InsertDate1")->ShortCut();
    QKeyEvent press(QEvent::KeyPress, FromVirtualKey(key), {});
    QCoreApplication::sendEvent(QApplication::focusWidget(), &press);
    return WindowOf("a").ActiveEditor()->Lines().GetTextStr();
  };
  const std::string before = WindowOf("a").ActiveEditor()->Lines().GetTextStr();
  for (const char* panel : {"WindowProject1", "WindowHistory1", "WindowTodo1", "FindPicking1"})
    EXPECT_EQ(textAfterKey(panel), before) << panel;
  // The counterpart: in the editor the same key does write, so the checks above don't pass merely
  // because it has no effect.
  EXPECT_NE(textAfterKey("WindowEditor1"), before);
}

TEST_F(WindowLayoutTest, AMaximizedWindowTakesTheLayoutOfAProject) {
  Show();
  window.showMaximized();
  RunEvents();
  const QSize full = window.size();
  TORVConfigElement& layout = *program.project.Options().GetElement("Layout", true);
  layout.WriteInteger("WindowWidth", 600);
  layout.WriteInteger("WindowHeight", 500);
  layout.WriteBool("WindowMaximized", true);
  window.RestoreLayout(layout);
  RunEvents();
  // The stored size of 600 by 500 is meant for the window when it isn't maximised, so a maximised
  // one keeps its full size.
  EXPECT_EQ(window.size(), full);
  layout.WriteBool("WindowMaximized", false);
  layout.WriteInteger("ProjectSplitterPosition", 3000);  // from a large screen
  window.RestoreLayout(layout);
  RunEvents();
  EXPECT_FALSE(window.isMaximized());
  EXPECT_EQ(window.size(), QSize(600, 500));
  // A position of 3000 can't fit into a window 600 wide; the panel has to be limited so that room
  // remains for the documents.
  EXPECT_EQ(SidePanel().width(), 350);
}

TEST_F(WindowLayoutTest, TheSidePanelComesBackInItsSizeAndChangesSides) {
  Show();
  auto& splitter = *dynamic_cast<TCuteSplitter*>(SidePanel().parentWidget());
  splitter.SetPanelSize(230);
  Run("WindowMinimizeProjectSplitter1");
  EXPECT_TRUE(splitter.Collapsed());
  // Asking for a list inside the collapsed panel brings the panel out as well, in the size it had
  // before.
  Run("WindowHistory1");
  EXPECT_EQ(SidePanel().width(), 230);
  EXPECT_TRUE(program.files.history.Tree().hasFocus());
  EXPECT_TRUE(window.MenuWindowChangeProjectAlign(true));
  RunEvents();
  // QRect::right() is the last column inside the rectangle, hence the 1 taken from the width.
  EXPECT_EQ(SidePanel().geometry().right(), splitter.width() - 1);
  EXPECT_EQ(SidePanel().width(), 230);
  // The argument names the side and doesn't toggle, so a repeated call succeeds and changes
  // nothing.
  EXPECT_TRUE(window.MenuWindowChangeProjectAlign(true));  // already there
  EXPECT_TRUE(Updated("WindowToggleProjectAlign1").Checked());
}

TEST_F(WindowLayoutTest, TheLastUsedWindowIsOnTopAfterSingleDisplay) {
  Show();
  program.ProcessCommandLine({Write("a"), Write("b"), Write("c")});
  RunEvents();
  program.tabs.SetSingleDisplayMode(true);
  EXPECT_FALSE(Updated("WindowTileHorizontal1").Visible());
  // The list names the documents by last use, latest first: c goes on top, a below it, and b,
  // which isn't listed, to the bottom.
  program.tabs.SetSingleDisplayMode(false, {Find("c"), Find("a")});
  RunEvents();
  std::string order;
  // Qt lists the stacking order from the bottom up, so the top window comes last in "bac".
  for (QMdiSubWindow* each : window.MdiArea()->subWindowList(QMdiArea::StackingOrder))
    order += QFileInfo(each->windowTitle()).fileName().toStdString();
  EXPECT_EQ(order, "bac");
  EXPECT_EQ(program.tabs.CurrentDocument(), Find("c"));
  EXPECT_EQ(WindowOf("c").size(), window.MdiArea()->viewport()->size());
  EXPECT_TRUE(WindowOf("c").ActiveEditor()->hasFocus());
}

TEST_F(WindowLayoutTest, FullScreenTakesThePanelsOutAndPutsThemBack) {
  Show();
  program.ProcessCommandLine({Write("a")});
  RunEvents();
  // Holds the widget itself, so the checks show that the very panel taken out for full screen is
  // put back.
  QWidget& side = SidePanel();
  const QRect before = side.geometry();
  EXPECT_TRUE(window.MenuWindowFullScreen(true));
  RunEvents();
  EXPECT_TRUE(window.isFullScreen());
  EXPECT_FALSE(side.isVisible());
  EXPECT_FALSE(Updated("WindowMinimizeProjectSplitter1").Visible());
  // In full screen a panel is out of sight until a command asks for it, and hiding it must hand
  // the focus back to the text.
  Run("WindowHistory1");
  EXPECT_TRUE(side.isVisible());
  EXPECT_TRUE(program.files.history.Tree().hasFocus());
  window.HideAllPullPanels();
  EXPECT_FALSE(side.isVisible());
  EXPECT_TRUE(WindowOf("a").ActiveEditor()->hasFocus());
  EXPECT_TRUE(window.MenuWindowFullScreen(false));
  RunEvents();
  EXPECT_FALSE(window.isFullScreen());
  EXPECT_TRUE(side.isVisible());
  EXPECT_EQ(side.width(), before.width());
}

TEST_F(WindowLayoutTest, WhatIsStoredInFullScreenIsTheStateBefore) {
  Show();
  TORVConfigFile file;
  TORVConfigElement &open = *file.GetElement("open", true), &folded = *file.GetElement("folded", true);
  window.SaveLayout(open);
  Run("WindowMinimizePickingSplitter1");
  Run("WindowMinimizeProjectSplitter1");
  window.MenuWindowFullScreen(true);
  RunEvents();
  // Full screen has taken the panels out of their splitters by now. What is saved must be the
  // folded state from before, along with the size each panel had when it was open.
  window.SaveLayout(folded);
  for (const char* panel : {"PickingSplitter", "ProjectSplitter"}) {
    // The default is true, so a value that was never written fails as well.
    EXPECT_FALSE(folded.ReadBool(std::string(panel) + "Visible", true)) << panel;
    EXPECT_EQ(folded.ReadInteger(std::string(panel) + "Position"), open.ReadInteger(std::string(panel) + "Position"));
  }
  // Another project is opened meanwhile.
  window.RestoreLayout(open);
  window.MenuWindowFullScreen(false);
  RunEvents();
  EXPECT_TRUE(SidePanel().isVisible());
  EXPECT_GT(SidePanel().width(), 0);
  EXPECT_FALSE(Updated("WindowMinimizePickingSplitter1").Checked());
}

TEST_F(WindowLayoutTest, APanelSlidesOutOfItsEdge) {
  QWidget area;
  area.resize(400, 300);
  PullPanel panel(area, Qt::RightEdge, PullPanel::Sliding, 60);
  QLabel contents;
  panel.Add(contents);
  panel.SetSize(100);
  area.show();
  panel.ComeOut();
  // Fully out, the panel would stand at x = 300, so beyond 350 less than half of it is visible.
  EXPECT_GT(panel.x(), 350);
  EXPECT_TRUE(panel.Step());
  Wait(70);
  // The wait is longer than the 60 given to the panel, so this step takes it to the end. It still
  // returns true because it moved something; the next one returns false.
  EXPECT_TRUE(panel.Step());
  EXPECT_EQ(panel.geometry(), QRect(300, 0, 100, 300));
  EXPECT_FALSE(panel.Step());
  area.resize(500, 300);
  // The panel stays at its edge when the area grows: 500 - 100 = 400.
  EXPECT_EQ(panel.x(), 400);
}

TEST_F(WindowLayoutTest, ToolsRunWithTheirArgumentsAndFailuresAreTold) {
  const std::string out = FromUnicode(folder.filePath(u"out"_s));
  const auto add = [&](const char* name, int priority, const std::string& file, const std::string& parameters) {
    TORVConfigElement& tool = *program.settings.Environment().GetElement("Tool", true)->AddChild(name);
    tool.WriteInteger("Priority", priority);
    tool.WriteString("FileName", file);
    tool.WriteString("Parameter", parameters);
    tool.WriteString("WorkDirectory", FromUnicode(folder.path()));
    tool.WriteString("MenuTag", name);
  };
  // The script prints its first argument, a variable and its directory, each followed by a bar,
  // into a file named relative to the work directory. So one line of output covers the arguments,
  // the environment and the directory.
  add("Second", 2, "sh", "-c \"printf '%s|' \\\"$0\\\" \\\"$WORD\\\" \\\"$PWD\\\" > out\" %ACTIVE_NAME%");
  // Names a file that doesn't exist, for the failure below.
  add("First", 1, FromUnicode(folder.filePath(u"none"_s)), "");
  // Writes 20 million bytes, far more than the message list is meant to keep.
  add("Third", 3, "sh", "-c \"yes 'a line of a tool that writes on and on' | head -c 20000000\"");
  program.project.AdditionalEnvironmentVariables["WORD"] = "two words";
  program.settings.ApplyEnvironment();
  // The blank and the semicolon in the name would split the command if it were pasted in unquoted;
  // it must arrive as one argument.
  program.ProcessCommandLine({Write("a; b.txt")});

  const TMenuItem& menu = **std::ranges::find(program.menus.MainMenu1.Items(), "Tool1", &TMenuItem::Name);
  // Sorted by Priority, not by the order in which the tools were added. The tool without a program
  // is hidden but still in the list.
  EXPECT_EQ(menu.Items()[0]->Caption(), u"First");
  EXPECT_FALSE(menu.Items()[0]->Visible());
  EXPECT_EQ(menu.Items()[1]->Caption(), u"Second");
  EXPECT_TRUE(menu.Items()[1]->Visible());

  Run("Second");
  QFile file(ToUnicode(out));
  Wait(5000, [&] { return file.size() > 0; });
  ASSERT_TRUE(file.open(QIODevice::ReadOnly));
  EXPECT_EQ(file.readAll(), "a; b.txt|two words|" + QFileInfo(folder.path()).canonicalFilePath().toUtf8() + "|");

  DialogAnswers answers;
  // The answer must be ready before the command runs, as the failure is told in a dialog that
  // waits for one.
  answers.next = QStringList{u"OK"_s};
  Run("First");
  EXPECT_EQ(answers.texts.size(), 1);

  Run("Third");
  const TMessageList& messages = program.messages.Live.List();
  const auto find = [&](const std::string& line) {
    // Gives Count() when the line isn't there. That is why the conditions below add 1: they hold
    // only if the notice was found and at least one line follows it.
    int row = 0;
    while (row < messages.Count() && messages.GetText(row) != line) ++row;
    return row;
  };
  const std::string leftOut = FromUnicode(u"出力が多いため、途中を省略しました。");
  Wait(20000, [&] { return find(leftOut) + 1 < messages.Count(); });
  EXPECT_LT(find(leftOut) + 1, messages.Count()) << "the newest lines are shown";
}

}  // namespace
}  // namespace vexlor
