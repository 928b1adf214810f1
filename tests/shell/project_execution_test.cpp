/*
 * Runs real shell commands and scripts through ProjectExecution inside a whole main window, then
 * checks the results, the messages and the files that come of it. A recipe is a child of
 * ExecuteFormats in the project's options; ProjectExecute with a name waits for the end and
 * returns the exit code, or -1 where the recipe couldn't be carried out. Without a name it starts
 * the current recipe, or stops the running one, and only tells whether it could. Output goes to
 * the shared message list, so a test clears that list before it looks for the same text again. The
 * last tests feed the list by hand and follow the jumps from error to error.
 */
#include <filesystem>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/settings_set.h"
#include "foundation/file_helpers.h"
#include "picking/message_window.h"
#include "projects/execute_format.h"
#include "projects/executor.h"
#include "tests/dialog_answers.h"
#include "tests/shell/main_window_fixture.h"

namespace vexlor {
namespace {

class ProjectExecutionTest : public MainWindowTest {
 protected:
  // Creates ExecuteFormats where the project has none yet and returns the new recipe, so that a
  // test can add keys such as Kind or ViaBatch. AutoTagJumpWord is a pattern between slashes; its
  // i lets "Error C1" count as well as "error".
  TORVConfigElement& Add(const char* name, const std::string& commands) {
    TORVConfigElement& format = *program.project.Options().GetElement("ExecuteFormats", true)->AddChild(name);
    format.WriteString("Commands", commands);
    format.WriteString("AutoTagJumpWord", "/error/i");
    return format;
  }
  std::string Messages() { return program.messages.Live.List().GetAllText(); }

  ProjectExecution& execution = program.projects.execution;
};

// The runs follow each other in one program on purpose: what one kind of ending left behind, such
// as a flag that is still set, would show up in the next run.
TEST_F(ProjectExecutionTest, EveryRunEndsAndLeavesTheNextOneFree) {
  // Without the recipes that are there from the start, "fails" is the first. ProjectExecuteAll
  // further down relies on that when it expects 3.
  program.project.Options().GetElement("ExecuteFormats")->Clear();
  Add("fails", "/c exit 3");
  Add("odd", "").WriteString("Kind", "Other");
  Add("long", "sleep 60");
  Add("works", "echo works").WriteBool("ViaBatch", true);
  EXPECT_EQ(execution.ProjectExecute("fails"), 3);
  // A kind that isn't known must give -1 and also release running.project, although no command was
  // ever started.
  EXPECT_EQ(execution.ProjectExecute("odd"), -1);
  EXPECT_FALSE(program.host.running.project);

  // The timer strikes inside the event loop in which the named call waits for "long". If that call
  // blocked without handling events, the test would take the full 60 seconds.
  QTimer::singleShot(200, [&] { EXPECT_TRUE(execution.ProjectExecute()); });  // the second call stops it
  EXPECT_NE(execution.ProjectExecute("long"), 0);
  // An abort that stayed set would reach beyond the run it was meant for; "works" right below has
  // to end with 0.
  EXPECT_FALSE(ProjectAborting);
  EXPECT_EQ(execution.ProjectExecute("works"), 0);
  // The line ends on both sides make sure that this is the output, since the command "echo works"
  // has a blank before the word.
  EXPECT_NE(Messages().find("\r\nworks\r\n"), std::string::npos) << Messages();

  // The shell writes あ and then the bytes E3 81 (octal 343 201), the first two of a UTF-8
  // character of three bytes. Output that ends within a character must neither hang nor spoil what
  // came before: the line holds just あ.
  Add("half", FromUnicode(u"/c printf 'あ\\343\\201'"));
  EXPECT_EQ(execution.ProjectExecute("half"), 0);
  EXPECT_NE(Messages().find("\r\n" + FromUnicode(u"あ") + "\r\n"), std::string::npos) << Messages();

  // Scripts as recipes.
  TORVConfigElement& script = Add("script", "");
  // A recipe of this kind runs the text in Macros instead of Commands. Its exit code is what the
  // script sets, here 5; a script that can't be compiled or that calls error ends with -1.
  script.WriteString("Kind", "Macro");
  script.WriteString("Macros", "dllimport(\"\") reserved SetLastResultCode(code as int);\r\n{ SetLastResultCode(5); }");
  EXPECT_EQ(execution.ProjectExecute("script"), 5) << Messages();
  script.WriteString("Macros", "{ nonsense");
  EXPECT_EQ(execution.ProjectExecute("script"), -1);
  script.WriteString("Macros", "dllimport(\"\") reserved error(message as str);\r\n{ error(\"oops\"); }");
  EXPECT_EQ(execution.ProjectExecute("script"), -1);
  EXPECT_NE(Messages().find("oops"), std::string::npos);

  // A run and a search in files exclude each other. The flag is set by hand here and has to be
  // taken back, or the series below couldn't start.
  program.host.running.fileSearch = true;
  EXPECT_FALSE(execution.ProjectExecute());
  program.host.running.fileSearch = false;

  // The first failure ends a series, and the recipe that was current before is so again.
  program.messages.Live.ClearMessages();
  execution.ProjectExecuteAll();
  // The 3 comes from "fails", the first recipe, so neither "odd" nor "long" has had its turn; the
  // latter would have taken a minute.
  EXPECT_EQ(execution.lastExitCode, 3);
  // A run by name makes its recipe the current one, and "script" was the last of these before the
  // series.
  EXPECT_EQ(program.project.Desktop().GetElement("Desktop")->ReadString("ExecuteFormat"), "script");
  // It stays so where the window's layout isn't stored.
  program.settings.Environment().GetElement("AutoSave", true)->WriteBool("ProjectDesktop", false);
  program.project.SaveDesktop();
  EXPECT_EQ(execution.CurrentFormat(), "script");
}

TEST_F(ProjectExecutionTest, ItRunsInTheProjectsFolderOnly) {
  // The byte 0x83 can't begin a character in UTF-8, and 0x5C is a backslash. Such a folder name
  // has to reach the shell unchanged, neither repaired nor split at the backslash.
  const std::string place = FromUnicode(folder.path()) + FromUtf8("/\x83\x5C/");  // as old archives name folders
  ASSERT_TRUE(ForceDirectoriesEx(place));
  Add("x", "touch here");
  ASSERT_TRUE(program.project.SaveProject(place + "p.qzp"));
  EXPECT_EQ(execution.ProjectExecute("x"), 0);
  EXPECT_TRUE(FileExists(place + "here"));

  // The current folder is one that exists. If a run whose project folder is gone fell back to it,
  // "here" would turn up there, which the last check would notice.
  QDir::setCurrent(folder.path());
  std::filesystem::remove_all(ToUtf8(place));
  EXPECT_EQ(execution.ProjectExecute("x"), -1);
  EXPECT_FALSE(FileExists("here"));
}

// Another start of the program may bring another project meanwhile.
TEST_F(ProjectExecutionTest, ASeriesEndsWithItsProject) {
  // Gives the open project two recipes and saves it under the name. The second recipe would print
  // that name, so any second step leaves a trace, whichever project it comes from.
  const auto save = [&](const char* name, const char* first) {
    program.project.Options().GetElement("ExecuteFormats", true)->Clear();
    Add("1", first);
    Add("2", std::string("echo this is ") + name);
    EXPECT_TRUE(program.project.SaveProject(FromUnicode(folder.filePath(QLatin1String(name)))));
  };
  save("other.qzp", "true");
  // Saved last, this is the open project when the series starts. Its first step lasts 500 ms and
  // the timer strikes after 100, so the other project arrives in the middle of that step.
  save("work.qzp", "sleep 0.5");
  QTimer::singleShot(100, [&] { program.project.LoadProject(FromUnicode(folder.filePath(u"other.qzp"_s))); });
  execution.ProjectExecuteAll();
  EXPECT_EQ(program.project.Name(), "other");
  // Neither the rest of the old series nor the second recipe of the new project may run.
  EXPECT_EQ(Messages().find("this is"), std::string::npos) << Messages();
}

TEST_F(ProjectExecutionTest, ANewProjectIsBuiltByTheMakefileThatIsThere) {
  ASSERT_TRUE(program.project.SaveProject(FromUnicode(folder.filePath(u"demo.qzp"_s))));
  // The first name on offer is the usual recipe, which is there although the test has added none.
  const std::string usual = execution.ExecuteFormatNames()[0];
  const auto run = [&] {
    program.messages.Live.ClearMessages();
    return execution.ProjectExecute(usual);
  };
  // Without a makefile the run ends with -1, and the message has to say what was looked for.
  EXPECT_EQ(run(), -1);
  EXPECT_NE(Messages().find("Makefile"), std::string::npos) << Messages();
  Write("Makefile", "all:\n\t@echo by Makefile\n");
  EXPECT_EQ(run(), 0) << Messages();
  EXPECT_NE(Messages().find("\r\nby Makefile\r\n"), std::string::npos) << Messages();
  // Also with more commands after the usual ones.
  Add("more", DefaultExecFormat().Commands + "\r\necho and more");
  EXPECT_EQ(execution.ProjectExecute("more"), 0) << Messages();
  EXPECT_NE(Messages().find("\r\nand more\r\n"), std::string::npos) << Messages();
  // The project's own comes first, and what it has built is started.
  Write("demo.mak", "all:\n\t@printf '#!/bin/sh\\nexit 9\\n' > demo; chmod +x demo\n");
  // Makefile is still there, but demo.mak, named after the project, wins. It writes a small shell
  // script "demo" that ends with 9; as make itself succeeds, the 9 shows that demo was started
  // afterwards and that its code is the one returned.
  EXPECT_EQ(run(), 9) << Messages();
}

TEST_F(ProjectExecutionTest, WithoutAProjectCommandsRunBesideTheFileInFront) {
  std::filesystem::create_directory(folder.filePath(u"sub"_s).toStdString());
  const std::string above = Write("a.txt"), below = Write("sub/b.txt");
  // The last file opened is in front, so "ls" must run in sub, where it finds b.txt and not a.txt.
  for (const std::string& name : {above, below}) program.files.opener.TabOpenFile(name, true);
  Add("list", "ls");
  EXPECT_EQ(execution.ProjectExecute("list"), 0);
  EXPECT_NE(Messages().find("\r\nb.txt\r\n"), std::string::npos) << Messages();
  EXPECT_EQ(program.project.PlaceToSave(), FromUnicode(folder.filePath(u"sub/"_s)))
      << "there they run the next day, too";

  // An error may lead from the makefile into a folder below, and a look elsewhere changes nothing.
  std::filesystem::create_directory(folder.filePath(u"sub/deep"_s).toStdString());
  Write("sub/Makefile");
  // In the third case c.txt lies in sub/deep, which has no makefile, but sub above it has one, so
  // "ls" runs in sub and shows b.txt. a.txt lies outside sub and gets its own folder. The files of
  // the list are written before the first turn of the loop.
  for (const auto& [name, seen] :
       {std::pair(below, "\r\nb.txt\r\n"), {above, "\r\na.txt\r\n"}, {Write("sub/deep/c.txt"), "\r\nb.txt\r\n"}}) {
    program.files.opener.TabOpenFile(name, true);
    program.messages.Live.ClearMessages();
    EXPECT_EQ(execution.ProjectExecute("list"), 0);
    EXPECT_NE(Messages().find(seen), std::string::npos) << name << Messages();
  }
}

TEST_F(ProjectExecutionTest, AsksAboutOpenFilesThatARunHasChanged) {
  ASSERT_TRUE(program.project.SaveProject(FromUnicode(folder.filePath(u"demo.qzp"_s))));
  program.files.opener.TabOpenFile(Write("a.txt", "before\n"), true);
  Add("formats", "echo formatted > a.txt");
  DialogAnswers dialogs;
  // Whoever waits for the end looks at the files himself.
  EXPECT_EQ(execution.ProjectExecute("formats"), 0) << Messages();
  RunEvents();
  EXPECT_TRUE(dialogs.texts.empty());
  // The answer is "yes" to reading the changed file again. The unnamed call returns at once, so
  // the question comes only later, from the event loop.
  dialogs.next = {u"はい"_s};
  EXPECT_TRUE(execution.ProjectExecute());
  // The limit counts rounds of the event loop, not time; each round sleeps until something
  // happens.
  for (int i = 0; i < 2000 && dialogs.texts.empty(); ++i)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  // The file ends its line with a bare line feed, but the text of an editor is always handed out
  // with CR LF.
  EXPECT_EQ(program.tabs.CurrentDocument()->Lines().GetTextStr(), "formatted\r\n");
}

TEST_F(ProjectExecutionTest, TellsThatItHasNotSeenWhatIsUnsaved) {
  program.files.opener.TabOpenFile(Write("a.txt"), true);
  GetDocumentEditor(*program.tabs.CurrentDocument()).SetSelText("new");
  Add("x", "echo x");
  Add("saves", "%SAVEALL%\r\necho x");
  EXPECT_EQ(execution.ProjectExecute("x"), 0);
  // Only the file's name with the characters around it is looked for, so the wording of the notice
  // may change.
  EXPECT_NE(Messages().find(": a.txt ("), std::string::npos) << Messages();
  program.messages.Live.ClearMessages();
  EXPECT_EQ(execution.ProjectExecute("saves"), 0);
  EXPECT_EQ(Messages().find("a.txt"), std::string::npos) << Messages();
  // No command reads a text without a file.
  program.files.opener.TabNewFile("notes", -1, {}, true);
  GetDocumentEditor(*program.tabs.CurrentDocument()).SetSelText("new");
  EXPECT_EQ(execution.ProjectExecute("x"), 0);
  EXPECT_EQ(Messages().find("notes"), std::string::npos) << Messages();
  // So it may stay unsaved behind the file that is built.
  QTimer cancel;
  // Strikes every 10 ms and closes whatever dialog is open, which cancels the question for a file
  // name. With "notes" in front the run then ends with -1; with a.txt in front "notes" isn't asked
  // about at all.
  QObject::connect(&cancel, &QTimer::timeout, [] {
    if (QWidget* const dialog = QApplication::activeModalWidget()) dialog->close();
  });
  cancel.start(10);
  EXPECT_EQ(execution.ProjectExecute("saves"), -1);
  program.tabs.ActivateDocument(0);
  EXPECT_EQ(execution.ProjectExecute("saves"), 0);
}

TEST_F(ProjectExecutionTest, AScriptMayAnswerTheEndWithTheNextRun) {
  struct Answer : ScriptEvents {
    void ExecuteMacroEvent(const char* label) override {
      // The label is compared first, so other events don't count. The first and second end start
      // another run each and the third doesn't, which makes three runs in total.
      if (label == std::string("PROJECT_EXECUTED") && ++runs < 3) execution->ProjectExecute();
    }
    void FireScriptEvent(const char*) override {}
    ProjectExecution* execution;
    int runs = 0;
  } answer;
  answer.execution = &execution;
  // The program keeps only a pointer to the local object, so the old receiver has to be back
  // before the test ends.
  ScriptEvents* const before = std::exchange(program.host.events.scripts, &answer);
  Add("x", "echo x");
  execution.ProjectExecute("x");
  program.host.events.scripts = before;
  EXPECT_EQ(answer.runs, 3);
  // The program ends while this one runs.
  Add("long", "sleep 60");
  // Writing the name to the desktop makes the recipe current without running it. The call below
  // doesn't wait, so the window is taken down while the command still sleeps.
  program.project.Desktop().GetElement("Desktop", true)->WriteString("ExecuteFormat", "long");
  EXPECT_TRUE(execution.ProjectExecute());
}

TEST_F(ProjectExecutionTest, TheNextErrorNamesAPlace) {
  Write("a.c");
  Write("b b.c");
  QDir::setCurrent(folder.path());
  TORVConfigElement& format = Add("x", "");
  program.project.Desktop().GetElement("Desktop", true)->WriteString("ExecuteFormat", "x");
  program.messages.Live.AppendMessage(
      "cc a.c\na.c:1:5: warning: w\na.c:1:5: error: e\nmake: *** [Makefile:3: a.o] Error 1\n"
      "b b.c(1): Error C1: x\ncollect2: error: ld returned 1 exit status\n");
  TMessageList& list = program.messages.Live.List();
  int row = 0;
  // Rows 2 and 4 are errors with a place. Row 3 has the word and something like a place, but there
  // is no file Makefile in the folder; row 5 has the word and no place.
  for (int expected : {2, 4}) {
    EXPECT_TRUE(execution.TagJumpAtError(row, "", false));
    EXPECT_EQ(list.GetSelectedIndex(), expected);
    row = list.GetSelectedIndex() + 1;
  }
  EXPECT_EQ(Tabs(), "(a.c) [b b.c] ");
  EXPECT_FALSE(execution.TagJumpAtError(row, "", false));
  // A word that is given replaces the recipe's pattern, so the warning in row 1 is found.
  EXPECT_TRUE(execution.TagJumpAtError(0, "warning", true));
  EXPECT_EQ(list.GetSelectedIndex(), 1);
  // Not all that leads to a place calls it an error, and some say it above.
  program.messages.Live.AppendMessage(
      "  File \"a.c\", line 1, in f\nNameError: x\nwarning: unused\n --> a.c:1:1\nerror[E1]: x\n --> a.c:1:2\n");
  // The new rows are 6 to 11. Row 6 names a place and its error follows in row 7. Row 9 is passed
  // over, because row 8 above it says "warning"; row 11 counts, because row 10 says "error".
  for (int expected : {6, 11}) {
    EXPECT_TRUE(execution.TagJumpAtError(row, "", false));
    EXPECT_EQ(list.GetSelectedIndex(), expected);
    row = expected + 1;
  }
  // Whatever of them a filter shows.
  list.SetFilterEnabled(true);
  list.SetFilterText("-->");
  // The filter leaves the former rows 9 and 11 as 0 and 1. The first still belongs to the warning
  // and the second to the error, although the lines that say so are hidden.
  EXPECT_TRUE(execution.TagJumpAtError(0, "", false));
  EXPECT_EQ(list.GetSelectedIndex(), 1);
  list.SetFilterText("");

  // One that was given up isn't "none".
  format.WriteString("AutoTagJumpWord", "/(a+)+b/");
  // Sixty times "a" without a "b" lets this pattern try a number of ways that doubles with every
  // letter. The search gives up, and the dialog must say that the pattern is too complicated
  // instead of reporting no error.
  program.messages.Live.AppendMessage(std::string(60, 'a') + "\n");
  DialogAnswers dialogs;
  dialogs.next = {u"OK"_s};
  EXPECT_FALSE(program.messages.JumpToNextError());
  ASSERT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"複雑"_s));
}

// Who looks something up between two errors goes on with the second.
TEST_F(ProjectExecutionTest, ASearchLeavesTheErrorsToTheUser) {
  DialogAnswers dialogs;
  const std::string file = Write("a.c", "1\n2\n3\n");
  MessageWindow& messages = program.messages;
  TMessageList& list = messages.Live.List();
  // Adds three rows: two hits that name places but have no "error" in them, and a line that sums
  // up. After two searches the errors are rows 0 to 2 and the hits 3 to 8.
  const auto search = [&] {
    messages.BeginSearch();
    for (const char* line : {"2", "3"}) messages.Live.AppendMessage(file + "(" + line + "): x");
    messages.Live.AppendMessage("2 found");
  };
  const auto nextError = [&] { return messages.JumpToNextError() ? list.GetSelectedIndex() : -1; };
  messages.BeginRun();
  messages.Live.AppendMessage(file + ":1: error\n" + file + ":2: error\n" + file + ":3: error\n");
  EXPECT_EQ(nextError(), 0);
  // A filter that hides the other errors may be gone when they are looked for.
  program.picking.ShowFilterBar();
  list.SetFilterText(":1:");
  search();
  list.SetFilterText("");
  search();
  list.SetSelectedIndex(3);  // a hit of the first search
  EXPECT_TRUE(messages.JumpToNextTag());
  // Row 0 was the last error visited, so the next one is 1, although the selection has moved on to
  // the hits in the meantime.
  EXPECT_EQ(nextError(), 1);
  list.SetSelectedIndex(8);  // "2 found"
  EXPECT_EQ(nextError(), 2);
  list.SetSelectedIndex(6);
  EXPECT_EQ(nextError(), -1);
  messages.BeginRun();
  // A new run makes the old errors obsolete, even though their rows are still in the list.
  EXPECT_EQ(nextError(), -1);
}

// Hits with the word are found as well, from the selected one on, and never before the errors of the newest build.
TEST_F(ProjectExecutionTest, TheNextErrorMayBeAHit) {
  DialogAnswers dialogs;
  const std::string file = Write("a.c", "1\n2\n3\n");
  MessageWindow& messages = program.messages;
  TMessageList& list = messages.Live.List();
  const auto search = [&] {
    messages.BeginSearch();
    for (const char* line : {"1", "2", "3"}) messages.Live.AppendMessage(file + "(" + line + "): error");
  };
  const auto nextErrorFrom = [&](int row) {
    list.SetSelectedIndex(row);
    return messages.JumpToNextError() ? list.GetSelectedIndex() : -1;
  };
  messages.BeginRun();
  messages.Live.AppendMessage("built");
  search();
  // Rows 1 to 3 are the hits. The search goes on behind the selected row, so 2 leads to 3 and 1
  // leads to 2.
  EXPECT_EQ(nextErrorFrom(2), 3);
  EXPECT_EQ(nextErrorFrom(1), 2);
  search();
  // With nothing selected the newest search counts, whose first hit is row 4.
  EXPECT_EQ(nextErrorFrom(-1), 4);
  messages.BeginRun();
  messages.Live.AppendMessage(file + ":1: error");
  // Row 6 would be the next hit after the selected one, but the error of the new build in row 7
  // goes first.
  EXPECT_EQ(nextErrorFrom(5), 7);
  // The only message that was pasted is selected.
  messages.BeginRun();
  messages.Live.AppendMessage(file + ":1: error");
  EXPECT_EQ(nextErrorFrom(8), 8);
  EXPECT_EQ(list.NextErrorRow(), 9);
}

TEST_F(ProjectExecutionTest, AMessageLeadsToTheFolderOfItsRun) {
  Add("compile", "/c echo main.c:1: error");
  std::vector<std::string> files;
  for (const char* name : {"one/main.c", "two/main.c"}) {
    std::filesystem::create_directory(folder.filePath(QString::fromLatin1(name, 3)).toStdString());
    program.files.opener.TabOpenFile(files.emplace_back(Write(name)), true);
    // The program's hook for the next message begins a new run, so the messages of the two runs
    // are kept apart while both stay in the list.
    program.messages.Live.OnNext = [this] { program.messages.BeginRun(); };  // as during a macro
    EXPECT_EQ(execution.ProjectExecute("compile"), 0);
  }
  const TMessageList& list = program.messages.Live.List();
  int row = 0;
  while (row < list.Count() && !list.GetText(row).starts_with("main.c:1")) ++row;
  ASSERT_LT(row, list.Count()) << Messages();
  // Both messages read "main.c:1", and two/main.c is in front by now. The older one still has to
  // lead to the folder in which its command ran.
  EXPECT_EQ(GetDocumentFileName(*program.messages.Jumps.TagJumpMessage(*list.GetItem(row))), files[0]);
}

TEST_F(ProjectExecutionTest, AProjectsOwnEditorSettingsLeaveWithIt) {
  const auto& caret = program.editorProps.CoderProp.Caret;
  const bool before = caret->FreeCaret;
  int index = 0;
  program.files.opener.OpenFileList({Write("blanks.txt")}, index);
  // A reference to the live value, which is read again after each change below. Its sense is the
  // reverse of SaveTerminalSpaces: with that set, nothing is trimmed.
  const bool& trims = program.tabs.Document(0)->Window()->Group().trimTrailingSpaces;
  program.project.Options().GetElement("Editor", true)->WriteBool("FreeCaret", !before);
  program.project.Options().GetElement("Editor", true)->WriteBool("SaveTerminalSpaces", true);
  program.project.Options().GetElement("AdditionalEnvironments", true)->WriteString("OUT", "/out");
  program.project.ApplyProjectOptions();
  EXPECT_EQ(caret->FreeCaret, !before);
  // Written as "OUT" and found as "out", so the case of a variable's name doesn't matter here.
  EXPECT_EQ(program.project.AdditionalEnvironmentVariables["out"], "/out");
  // Applying the program's own settings again must not push aside what the open project has set.
  program.settings.ApplyEnvironment();
  EXPECT_EQ(caret->FreeCaret, !before);
  EXPECT_FALSE(trims);
  program.project.Options().Clear();
  program.project.ApplyProjectOptions();
  EXPECT_TRUE(trims);
  EXPECT_EQ(caret->FreeCaret, before);
  EXPECT_TRUE(program.project.AdditionalEnvironmentVariables.empty());
}

}  // namespace
}  // namespace vexlor
