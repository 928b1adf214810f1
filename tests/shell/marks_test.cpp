// The lists of marks in the main window, with the kinds of files that come with the program.

#include "../dialog_answers.h"
#include "controls/virtual_list.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "main_window_fixture.h"
#include "places.h"

namespace vexlor {

// Loads the kinds of files from the source tree and shows the window without the steps of the
// start. Page() opens a list and keeps it in view, and Press() sends keys to that list, so a test
// has to call Page() first.
class MarksInWindow : public MainWindowTest {
 protected:
  MarksInWindow() {
    EXPECT_TRUE(program.parserMacros.Load({FromUtf8(SOURCE_FOLDER "/share/parser/")}));
    program.settings.ApplyEnvironment();
    window.OnFirstShow = {};  // the start would load the kinds anew, from the program's folder
    window.show();
  }
  // Shows a page and waits until its list says this.
  std::vector<std::string> Page(const char* command, const char* list, std::vector<std::string> expected) {
    program.commands.Run(command);
    view = window.findChild<VirtualList*>(QLatin1String(list));
    std::vector<std::string> rows;
    QElapsedTimer time;
    // The list fills while events run, so it is read again until it matches or 20 seconds have
    // passed. The last rows are returned either way, for the caller to compare. The expected rows
    // must not be empty, or the loop would end before reading any.
    for (time.start(); rows != expected && time.elapsed() < 20000;) {
      QApplication::processEvents(QEventLoop::WaitForMoreEvents, 50);
      rows.clear();
      for (int row = 0; row < view->RowCount(); ++row) rows.push_back(view->Rows()->RowText(row));
    }
    return rows;
  }
  void Press(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
    QKeyEvent press(QEvent::KeyPress, key, modifiers);
    QApplication::sendEvent(view, &press);
  }

  VirtualList* view = nullptr;
};

TEST_F(MarksInWindow, ListsThoseOfEveryKindOfFile) {
  int index = 0;
  program.files.opener.OpenFileList(
      {Write("a.c", "// TODO: c\n/* NOTE: n */\nint main()\n{\n}\n"), Write("b.py", "# TODO: p\ns = '// TODO: none'\n"),
       Write("c.html", "<!--\n  TODO: h\n-->\n"), Write("d.txt", "// TODO: none\n")},
      index);
  program.tabs.ActivateDocument(0);
  std::vector<std::string> all = {"c", "h", "p"};
  EXPECT_EQ(Page("WindowTodo1", "TodoListView", all), all);
  EXPECT_EQ(Page("WindowMark1", "MarkListView", {"n"}), std::vector<std::string>{"n"});
  EXPECT_EQ(Page("WindowHeader1", "HeaderListView", {"int main()"}), std::vector<std::string>{"int main()"});

  // Ticked off in a text that was never shown, which stays behind. The list has the order of the documents in front.
  Page("WindowTodo1", "TodoListView", all);
  view->Select(2);
  const int before = program.tabs.OldActiveIndex();
  Press(Qt::Key_Space);
  EXPECT_EQ(program.tabs.OldActiveIndex(), before);
  TMDIChildWrapper& python = *program.tabs.Document(1);
  EXPECT_EQ(python.Lines().Get(0), "# DONE: p");
  // Qt keeps child widgets in stacking order, so the first one found is the one at the very back.
  EXPECT_EQ(python.Window()->parent()->findChild<QMdiSubWindow*>({}, Qt::FindDirectChildrenOnly), python.Window())
      << "it comes behind the others";
  EXPECT_EQ(program.tabs.ActiveIndex(), 0);
  // Delete turns DONE into TERM, and such a mark leaves the list, so p is taken from the expected
  // rows below.
  Press(Qt::Key_Delete);
  EXPECT_EQ(python.Lines().Get(0), "# TERM: p");
  all.pop_back();
  EXPECT_EQ(Page("WindowTodo1", "TodoListView", all), all);
  Press(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(python.Lines().Get(0), "# DONE: p");
  Press(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_EQ(python.Lines().Get(0), "# TERM: p");
  Press(Qt::Key_Z, Qt::ControlModifier);
  // What is typed since is taken back in the text only.
  python.Window()->SetSelText("x");
  Press(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(python.Lines().Get(0), "x# DONE: p");
  program.tabs.ActivateDocument(1);
  program.commands.Run("EditUndo1");
  program.commands.Run("EditUndo1");
  EXPECT_EQ(python.Lines().Get(0), "# TODO: p");
}

TEST_F(MarksInWindow, TicksOffInATextThatWasNeverShownAndHasBeenReadAnew) {
  int index = 0;
  program.files.opener.OpenFileList({Write("a.py", "# TODO: a\n"), Write("b.py")}, index);
  TMDIChildWrapper& hidden = *program.tabs.Document(0);
  EXPECT_EQ(Page("WindowTodo1", "TodoListView", {"a"}), std::vector<std::string>{"a"});
  ASSERT_FALSE(hidden.Window());
  hidden.Load(Write("a.py", "print(1)\n# TODO: a\n"));
  view->Select(0);
  Press(Qt::Key_Space);
  EXPECT_EQ(hidden.Lines().GetTextStr(), "print(1)\r\n# DONE: a\r\n");
  hidden.Group()->SetModified(false);
  // Enter leads there, also when the file has changed and is read anew on the way.
  Write("a.py", "print(1)\nprint(2)\n# DONE: a\n");
  DialogAnswers answers;
  // Yes has the changed file read anew. Its extra line moves the mark from index 1 to 2, and the
  // caret must end up there.
  answers.next = {u"はい"_s};
  Press(Qt::Key_Return);
  EXPECT_EQ(answers.texts.size(), 1);
  EXPECT_EQ(GetDocumentEditor(hidden).LineCol().line, 2);
}

TEST_F(MarksInWindow, MarksAHeadingAboveIt) {
  program.settings.Environment().GetElement("Fountain/Python", true)->WriteString("WordHeaders", "^ *def ");
  TMDIChildWrapper& document =
      *program.files.opener.TabOpenFile(Write("a.py", "class A:\n\n  def f():\n    pass\n"), true);
  const std::vector<std::string> headings = {"  def f():"};
  EXPECT_EQ(Page("WindowHeader1", "HeaderListView", headings), headings);
  view->Select(0);
  // The menu holds up OnPopupMenu() until it closes, so the choice is queued beforehand and made
  // from within the menu's own event loop.
  QTimer::singleShot(0, [] {
    auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    for (QAction* action : menu->actions())
      if (action->text().startsWith(u"マークする"_s)) action->trigger();
    menu->close();
  });
  view->OnPopupMenu({});
  EXPECT_EQ(document.Lines().Get(2), "  # MARK : def f(): ");
  EXPECT_EQ(document.Lines().Get(3), "  def f():");
  document.Group()->SetModified(false);
}

TEST_F(MarksInWindow, InsertsAMarkThatHidesNoCode) {
  // A line comment fits where no code follows the caret, as in a.c and d.py. Before code, C gets a
  // block comment, while Python has none and gets a line above with the same indent. In e.c text
  // after the backslash would break the continuation of the line, so the mark goes above as well.
  const struct {
    const char *name, *before, *after;
    int caret;
  } cases[] = {{"a.c", "int a;", "int a;// TODO :  ", 6},
               {"b.c", "  int a;", "  /* TODO :  */int a;", 2},
               {"c.py", "  a = 1", "  # TODO :  \r\n  a = 1", 2},
               {"d.py", "a = 1  ", "a = 1 # TODO :   ", 6},
               {"e.c", "f(a) \\", "// TODO :  \r\nf(a) \\", 6}};
  for (const auto& each : cases) {
    TMDIChildWrapper& document = *program.files.opener.TabOpenFile(Write(each.name, each.before), true);
    GetDocumentEditor(document).SetRowCol({0, each.caret});
    program.commands.Run("InsertTODO1");
    EXPECT_EQ(document.Lines().GetTextStr(), each.after) << each.name;
    document.Group()->SetModified(false);
  }
  TMDIChildWrapper& script = *program.files.opener.TabOpenFile(Write("e.sh", "true\n"), true);
  program.commands.Run("InsertSeparator1");
  EXPECT_EQ(script.Lines().Get(0), "#" + std::string(75, '='));
  script.Group()->SetModified(false);
}

TEST_F(MarksInWindow, ComeAlsoWhenAScriptFindsNothingToChange) {
  program.files.opener.TabOpenFile(Write("a.c", "// TODO: a\n"), true);
  EXPECT_EQ(Page("WindowTodo1", "TodoListView", {"a"}), std::vector<std::string>{"a"});
  TEditor& editor = GetDocumentEditor(*program.tabs.CurrentDocument());
  editor.SetSelText("// TODO: new\r\n");
  // An update that changes nothing, right after a real change, must not cancel the search for
  // marks which that change calls for.
  editor.Lines().BeginUpdate();
  editor.Lines().EndUpdate();
  const std::vector<std::string> both = {"a", "new"};
  EXPECT_EQ(Page("WindowTodo1", "TodoListView", both), both);
  // What a plug-in has looked for between its changes is out of date.
  DocumentAnchors& marks = program.tabs.CurrentDocument()->Anchors();
  editor.Lines().BeginUpdate();
  // This search begins before the insertion, which moves the lines down by one, so ending the
  // update must not leave it running.
  marks.StartRecognize();
  editor.Lines().Insert(0, "");
  editor.Lines().EndUpdate();
  EXPECT_FALSE(marks.IsRecognizing());
}

}  // namespace vexlor
