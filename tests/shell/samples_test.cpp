// The samples do what they say.

#include <filesystem>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/settings_objects.h"
#include "macro_fixture.h"
#include "places.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "projects/execute_format.h"
#include "workbench/tool_bar.h"

namespace vexlor {

// Runs the sample and script macros against a live program and checks what they do to text, tabs,
// menus and status. The constructor copies both shared folders into the user's script folder and
// then rebuilds the macros, so each test starts with them compiled; the destructor deletes that
// folder again. Tests drive the program through command tags, menu items and editors, and Open and
// Text work on whichever document is current. The copy refuses to overwrite, so leftovers or equal
// file names in the two folders would make it throw.
class Samples : public MacroTest {
 protected:
  Samples() {
    std::filesystem::create_directories(folderOfMacros);
    for (const char* folder : {SOURCE_FOLDER "/share/samples", SOURCE_FOLDER "/share/scripts"})
      std::filesystem::copy(folder, folderOfMacros, std::filesystem::copy_options::recursive);
    EXPECT_TRUE(program.macros.RebuildMacros()) << Messages();
  }
  ~Samples() override { std::filesystem::remove_all(folderOfMacros); }

  void Open(const QByteArray& text) {
    program.files.opener.TabOpenFile(Write("a.c", text), true);
    RunEvents();
  }
  std::string Text() { return ToUtf8(program.tabs.CurrentDocument()->Lines().GetTextStr()); }
  TEditor& Editor() { return *program.tabs.CurrentDocument()->Window()->ActiveEditor(); }

  // Initialised before the constructor's body runs, which already needs it.
  const std::string folderOfMacros = ToUtf8(UserDataPath() + "scripts");
};

TEST_F(Samples, ChangeTheText) {
  Open("b\na\nb  \n");
  Editor().SelectAll();
  program.commands.Run("SampleUniqueLines");
  // Trailing blanks count in the comparison, so "b" and "b  " both stay; only saving strips them.
  EXPECT_EQ(Text(), "a\r\nb\r\nb  \r\n");
  program.files.saver.MenuFileSaveAll();
  EXPECT_EQ(Text(), "a\r\nb\r\nb\r\n");
  program.commands.Run("SampleHeader");
  // The 17 characters stop right after "20", so the check doesn't depend on what follows.
  EXPECT_EQ(Text().substr(0, 17), "/*\r\n * a.c\r\n * 20");
  program.commands.Run("EditUndo1");
  EXPECT_EQ(Text(), "a\r\nb\r\nb\r\n");
}

TEST_F(Samples, GiveOneLanguageItsOwnTabs) {
  program.files.opener.TabOpenFile(Write("a.py", "\tx\n"), true);
  RunEvents();
  // Taken before Open makes a.c the active editor. Settings are then applied with both documents
  // open, which shows that the width of 8 stays with the Python one.
  TEditor& python = Editor();
  Open("\tx\n");
  program.settings.ApplyEnvironment();
  EXPECT_EQ(python.Caret().TabSpaceCount, 8);
  EXPECT_EQ(Editor().Caret().TabSpaceCount, 4);
}

TEST_F(Samples, WrapTexts) {
  for (const auto& [name, wraps] : {std::pair("a.txt", true), {"b.MD", true}, {"c.c", false}}) {
    program.files.opener.TabOpenFile(Write(name), true);
    RunEvents();
    EXPECT_EQ(Editor().GetWordWrap(), wraps) << name;
  }
}

TEST_F(Samples, HaveMenus) {
  Open("");
  const auto click = [](TMenuItem& menu, size_t index) {
    menu.Prepare();
    menu.Items()[index]->Click();
  };
  TMenuItem* snippets = nullptr;
  for (TMenuItem* item : program.menus.MainMenu1.Items().at(4)->Items())
    if (item->Caption() == u"定型文") snippets = item;
  ASSERT_TRUE(snippets);
  click(*snippets, 1);
  EXPECT_EQ(Text(), ToUtf8(FromUnicode(u"よろしくお願いいたします。")));

  program.workbench.toolBar.ToolBarAddMenuTag("SampleInsertDate", true);
  const std::shared_ptr<TMenuItem> formats = program.commands.FindMenuTag("SampleInsertDate")->DropDownMenu();
  ASSERT_TRUE(formats);
  // With everything selected, the date replaces the greeting inserted above instead of joining it.
  Editor().SelectAll();
  click(*formats, 2);
  EXPECT_EQ(Text(), QDate::currentDate().toString(u"yyyy-MM-dd").toStdString());
}

// What the page for authors shows can be taken as it is; where it shows a label alone, that is put into a macro.
TEST_F(Samples, OfThePageForAuthorsWork) {
  const QString page = QString::fromStdString(ReadWholeFile(FromUtf8(SOURCE_FOLDER "/share/scripts/README.ja.md")));
  const QStringList parts = page.split(u"```"_s);
  EXPECT_GT(parts.size(), 8);
  // Splitting at the fences leaves the code blocks at odd indexes: "a```b```c" gives a, b, c, and
  // only b, at 1, is code.
  for (int i = 1; i < parts.size(); i += 2) {
    const QString text = parts[i].contains(u"@global"_s) ? parts[i] : u"uses Reserved;\n@global\n"_s + parts[i];
    QFile file(QString::fromStdString(folderOfMacros) + u"/page%1.qzm"_s.arg(i));
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(text.toUtf8());
  }
  EXPECT_TRUE(program.macros.RebuildMacros()) << Messages();
  Open("");
  program.commands.Run("MyGreeting");
  EXPECT_EQ(Text(), ToUtf8(FromUnicode(u"こんにちは。")));
  EXPECT_TRUE(program.workbench.toolBar.ToolBarMenuTagExists("MyGreeting"));
}

TEST_F(Samples, OfferNewFiles) {
  ASSERT_EQ(program.fileTools.templates.all.size(), 1u);
  QTimer answer;
  // The template's dialog is modal, so run() returns only once it is closed. The repeating timer
  // fires inside the dialog's own event loop and accepts it; ticks without a dialog do nothing.
  QObject::connect(&answer, &QTimer::timeout, [] {
    if (auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) dialog->accept();
  });
  answer.start(10);
  program.fileTools.templates.all[0].run();
  EXPECT_EQ(Tabs(), "(Unit1.h) [Unit1.cpp] ");
  EXPECT_EQ(Text().substr(0, 43), "#include \"Unit1.h\"\r\n\r\nnamespace Unit1Unit {");
  EXPECT_TRUE(program.macros.RebuildMacros());
  // A rebuild must replace the registered templates, not append them again.
  EXPECT_EQ(program.fileTools.templates.all.size(), 1u);
}

TEST_F(Samples, WatchTheSelection) {
  Open("some text\n");
  TAction& count = *program.commands.FindMenuTag("SampleSelectionCount");
  std::string shown;
  program.status.OnText = [&](const QString& text) { shown = text.toStdString(); };
  count.Execute();
  EXPECT_TRUE(count.Checked());
  Editor().SetSelLength(4);
  QElapsedTimer time;
  // Stops at the first status text or after two seconds; on a timeout the text is still empty and
  // the search for "4" fails.
  for (time.start(); time.elapsed() < 2000 && shown.empty();) RunEvents();
  EXPECT_NE(shown.find("4"), std::string::npos) << shown;
  count.Execute();
  EXPECT_FALSE(count.Checked());
}

// That of every new recipe.
TEST_F(Samples, ShareTheDeclarationsWithScriptsThatRunAtOnce) {
  std::string text = DefaultExecFormat().Macros;
  // Swaps the command for one with a recognisable exit code. If the default recipe lacked "make",
  // replace would throw out_of_range.
  text.replace(text.find("make"), 4, "/c exit 5 #");
  EXPECT_TRUE(program.macros.ExecuteMacros("recipe", text));
  EXPECT_EQ(program.projects.execution.lastExitCode, 5) << Messages();
}

}  // namespace vexlor
