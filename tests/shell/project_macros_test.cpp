// Files of the open project can be macros.

#include "../dialog_answers.h"
#include "editor/editor.h"
#include "macro_fixture.h"
#include "platform/read_file.h"
#include "platform/registry.h"

namespace vexlor {

// Works with macro files that belong to the project. Add puts one in, Menu waits and returns the
// captions that are on offer, and the inherited dialogs hold the answers and record what was
// asked.
class ProjectMacros : public MacroTest {
 protected:
  // The user's answers are kept outside the project and outlive the window, so they are erased
  // before and after each test. One that stayed would suppress a question that the next test
  // counts.
  ProjectMacros() { ForgetAnswers(); }
  ~ProjectMacros() override { ForgetAnswers(); }
  static void ForgetAnswers() { RegistryIniFile("\\SOFTWARE\\Orvana\\VexlorTransition").EraseSection("ProjectMacros"); }

  // MacroControl is what makes a file of the project a macro. Writing the value isn't enough:
  // Changed has to be called for the program to look at the files again.
  TORVConfigElement& Add(const std::string& file) {
    TORVConfigElement& added = *program.project.Config().GetElement("Projects/Game/files", true)->AddChild(file);
    added.WriteBool("MacroControl", true);
    program.project.files.Changed();
    return added;
  }
  std::string Menu() {
    Wait();
    auto* const button = window.findChild<QWidget*>(u"ProjectMacroBtn"_s);
    std::string names;
    for (const auto& action : program.commands.ProjectMacroActionList.Actions())
      names += action->Caption().toStdString() + " ";
    // The button is hidden only where there are no macro files and nothing is left to be allowed.
    // So an empty menu can still come with a visible button, from which the user loads the macros
    // again.
    EXPECT_EQ(button->isHidden(), program.project.trust.MacroFiles().empty() && program.project.trust.Given());
    return names;
  }
  // Until the event loop has taken up what has changed.
  void Wait() {
    QElapsedTimer time;
    // Runs for the full 300 ms whatever happens, since several tests check that something doesn't
    // come, and there is no event to wait for then.
    for (time.start(); time.elapsed() < 300;) RunEvents();
  }
};

TEST_F(ProjectMacros, RunWhenTheUserAllowsIt) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  const std::string a = Write("a.qzm", head +
                                           "ENTRY: { MacroEntryCaption(\"Play\"); return; }\n"
                                           "INITIALIZE: { AppendMessage(\"begin\"); return; }\n"
                                           "FINALIZE: { AppendMessage(\"end\"); return; }\n");
  Add(a);
  TORVConfigElement& library = Add(Write("b.qzm", head + "ENTRY: {}\n"));
  // The second macro sets no caption and appears under its file's name, "b".
  EXPECT_EQ(Menu(), "Play b ");  // he has put them there himself
  library.WriteBool("MacroControl", false);
  program.project.files.Changed();
  EXPECT_EQ(Menu(), "Play ");
  // Taking b out loads the rest again: the first instance of a says "begin" and "end", and the new
  // one says "begin".
  EXPECT_EQ(Messages(), "begin\r\nend\r\nbegin\r\n");

  ASSERT_TRUE(program.project.SaveProject(path));
  ASSERT_TRUE(program.project.NewProject());
  EXPECT_EQ(Menu(), "");
  EXPECT_EQ(dialogs.texts.size(), 0);

  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_EQ(Menu(), "Play ");
  EXPECT_EQ(dialogs.texts.size(), 0);

  // To another user it may have come from anywhere.
  ASSERT_TRUE(program.project.NewProject());
  // With the stored answers gone, the same file counts as one from somewhere else.
  ForgetAnswers();
  dialogs.next = {u"いいえ"_s, u"はい"_s};
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_EQ(Menu(), "");
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_EQ(Menu(), "");
  // "No" is remembered as well: the second load asks nothing. Only the command to load the macros
  // again brings the question back, which is then answered with "yes".
  EXPECT_EQ(dialogs.texts.size(), 1);
  program.commands.Run("ProjectMacroReload1");
  EXPECT_EQ(Menu(), "Play ");
  EXPECT_EQ(dialogs.texts.size(), 2);

  // A file that is gone is told of once and keeps no other from its place.
  Add(a + "x");
  // The path with the additional "x" leads to no file. That costs one message, the third dialog in
  // all, and "Play" stays on the menu.
  EXPECT_EQ(Menu(), "Play ");
  program.project.files.Changed();
  EXPECT_EQ(Menu(), "Play ");
  ASSERT_EQ(dialogs.texts.size(), 3);
  EXPECT_TRUE(dialogs.texts.last().contains(u"a.qzmx"_s));
}

TEST_F(ProjectMacros, CanBeLoadedAgainWhenAllHaveMistakes) {
  Add(Write("a.qzm", head + "ENTRY: { nothing(; }\n"));
  EXPECT_EQ(Menu(), "");  // the button is there

  // The first line isn't finished, and the unit holds an object of itself.
  const std::string file = Write("b.qzm", "unit Node\ndim next as use<Node>;\n");
  Add(file);
  EXPECT_EQ(Menu(), "");
  program.files.opener.TabOpenFile(file, true);
  TEditor& editor = GetDocumentEditor(*program.tabs.CurrentDocument());
  // The first nine characters are "unit Node", so the insertion makes it "unit Node();". It is
  // made in the open tab and not saved by the test, and the reload must no longer name the file in
  // a message.
  editor.SetSelStart(9);
  editor.SetSelText("();");
  program.commands.Run("ProjectMacroReload1");
  EXPECT_EQ(Messages().find(file), std::string::npos) << Messages();
}

TEST_F(ProjectMacros, MayLeaveTheirOwnProject) {
  Add(Write("a.qzm", "dllimport(\"\") reserved MenuFileNewProject() as int;\n" + head +
                         "ENTRY: { MacroEntryCaption(\"Leave\"); MacroEntryMenuTag(\"Leave\"); return; }\n"
                         "ACTION: { AppendMessage(\"left %d\" % MenuFileNewProject()); return; }\n"));
  EXPECT_EQ(Menu(), "Leave ");
  ASSERT_TRUE(program.project.SaveProject(FromUnicode(folder.filePath(u"game.qzp"_s))));
  // The macro closes the project that it belongs to while it is running. Its code has to last
  // until it returns, because it still formats and appends "left 1" after the project has gone.
  EXPECT_TRUE(program.commands.Run("Leave"));
  EXPECT_EQ(Menu(), "");
  EXPECT_EQ(program.project.FileName(), "");
  EXPECT_NE(Messages().find("left 1"), std::string::npos) << Messages();
}

TEST_F(ProjectMacros, AreAskedAboutAgainWhenOthersChangeThem) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  const QByteArray entry = "ENTRY: { MacroEntryCaption(\"Play\"); return; }\n";
  const std::string macro = Write("a.qzm", head + entry);
  Add(macro);
  ASSERT_TRUE(program.project.SaveProject(path));
  // Closes the project and loads it again, so that the files are compared with what was allowed
  // before.
  const auto reopen = [&] {
    EXPECT_TRUE(program.project.NewProject());
    EXPECT_TRUE(program.project.LoadProject(path));
    return Menu();
  };
  EXPECT_EQ(reopen(), "Play ");
  // What is saved here is the user's own.
  program.files.opener.TabOpenFile(macro, true);
  GetDocumentEditor(*program.tabs.CurrentDocument()).SetSelText("// mine\n");
  // Saving from the editor carries the permission over to the new content, so the next load asks
  // nothing.
  EXPECT_TRUE(program.files.saver.MenuFileSave());
  EXPECT_EQ(reopen(), "Play ");
  EXPECT_EQ(dialogs.texts.size(), 0);
  // This goes past the editor and changes the content on disk. The former answer doesn't cover
  // that, and the question has to name the file.
  Write("a.qzm", head + entry + "INITIALIZE: { return; }\n");
  dialogs.next = {u"いいえ"_s};
  EXPECT_EQ(reopen(), "");
  EXPECT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"a.qzm"_s));
}

// The project brings such texts along, and a yes to its macros didn't mean them.
TEST_F(ProjectMacros, AreNeverReadFromScratchTexts) {
  const auto entry = [](const char* caption) {
    return head + "ENTRY: { MacroEntryCaption(\"" + caption + "\"); return; }\n";
  };
  const std::string macro = Write("a.qzm", entry("Play"));
  // The scratch text bears the macro's full path as its name, but its caption would be "Other".
  // "Play" shows that the file on disk was read.
  program.files.opener.TabNewFile(macro, 0, entry("Other").toStdString(), false)->SetScratch(true);
  Add(macro);
  EXPECT_EQ(Menu(), "Play ");
}

TEST_F(ProjectMacros, AProjectsVariablesReachItsOwnCommandsOnly) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  program.project.Options().GetElement("AdditionalEnvironments", true)->WriteString("LD_PRELOAD", "evil.so");
  program.project.ApplyProjectOptions();
  EXPECT_EQ(program.project.AdditionalEnvironmentVariables.size(), 1u);
  ASSERT_TRUE(program.project.SaveProject(path));
  ASSERT_TRUE(program.project.NewProject());
  ForgetAnswers();
  dialogs.next = {u"いいえ"_s, u"はい"_s};
  ASSERT_TRUE(program.project.LoadProject(path));
  Wait();
  ASSERT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"LD_PRELOAD"_s));
  // After a "no" the variables don't take effect, while OwnVariables still tells what the
  // project's file contains.
  EXPECT_TRUE(program.project.AdditionalEnvironmentVariables.empty());
  EXPECT_EQ(program.project.OwnVariables()["LD_PRELOAD"], "evil.so");
  program.commands.Run("ProjectMacroReload1");
  Wait();
  // The command to load again repeats the question, and with the "yes" the variables are applied
  // without another load of the project.
  EXPECT_EQ(program.project.AdditionalEnvironmentVariables["LD_PRELOAD"], "evil.so");
}

TEST_F(ProjectMacros, AYesHoldsForNothingElseThatReadsAlike) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  TORVConfigElement& variables = *program.project.Options().GetElement("AdditionalEnvironments", true);
  variables.WriteString("A", "1");
  variables.WriteString("LD_PRELOAD", "evil.so");
  ASSERT_TRUE(program.project.SaveProject(path));
  const std::string others = ReadWholeFile(path);
  variables.RemoveValue("LD_PRELOAD");
  // Written as NAME=value lines, this one variable reads exactly like the two before: "A=1", then
  // "LD_PRELOAD=evil.so". The user's own save covers this form only, so the other file, which is
  // put back below, must lead to a question.
  variables.WriteString("A", "1\nLD_PRELOAD=evil.so");
  ASSERT_TRUE(program.project.SaveProject(path));
  ASSERT_TRUE(program.project.NewProject());
  Write("game.qzp", QByteArray::fromStdString(others));
  dialogs.next = {u"いいえ"_s};
  ASSERT_TRUE(program.project.LoadProject(path));
  Wait();
  EXPECT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(program.project.AdditionalEnvironmentVariables.empty());
}

TEST_F(ProjectMacros, OfTheDiagramAreAllowedWhenOneIsToRun) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  ProjectTrust& trust = program.project.trust;
  TORVConfigElement& box = *program.project.Config().GetElement("Diagram/Sheets/a/Objects/b", true);
  box.WriteString("Macro.Code", "AppendMessage(\"mine\");");
  // The user has just drawn this box himself, so the answer is yes without a dialog.
  EXPECT_TRUE(trust.Ask(true));
  ASSERT_TRUE(program.project.SaveProject(path));
  ASSERT_TRUE(program.project.NewProject());
  ForgetAnswers();
  dialogs.next = {u"いいえ"_s, u"はい"_s};
  ASSERT_TRUE(program.project.LoadProject(path));
  Wait();
  EXPECT_EQ(dialogs.texts.size(), 0);
  // Loading hasn't asked anything, since macros of a diagram run only on demand. A "no" holds for
  // this one time, and the next call asks again; the "yes" is kept and is still valid after
  // another load.
  EXPECT_FALSE(trust.Ask(true));
  EXPECT_TRUE(trust.Ask(true));
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_TRUE(trust.Ask(true));
  EXPECT_EQ(dialogs.texts.size(), 2);
}

// A desktop's "open" command that leaves a note.
TEST_F(ProjectMacros, AndFilesForOtherProgramsWaitForAYes) {
  const std::string path = FromUnicode(folder.filePath(u"game.qzp"_s));
  Write("xdg-open", "#!/bin/sh\nprintf %s \"$1\" > \"$(dirname \"$0\")/opened\"\n");
  const QString note = folder.filePath(u"opened"_s);
  QFile::setPermissions(folder.filePath(u"xdg-open"_s), QFile::ReadOwner | QFile::ExeOwner);
  const QByteArray programs = qgetenv("PATH");
  // The folder goes to the front of PATH, so the script above is found before the desktop's real
  // xdg-open. PATH belongs to the whole process and is put back at the end.
  qputenv("PATH", folder.path().toUtf8() + ":" + programs);
  TORVConfigElement& file = Add(Write("a.qzm", head + "ENTRY: {}\n"));
  file.WriteString("Default", "OpenFromShell");
  ASSERT_TRUE(program.project.SaveProject(path));
  ASSERT_TRUE(program.project.NewProject());
  ForgetAnswers();

  // The first answer is for the question on loading. The others are for the two presses of Enter,
  // of which only the second may open the file.
  dialogs.next = {u"いいえ"_s, u"いいえ"_s, u"はい"_s};
  ASSERT_TRUE(program.project.LoadProject(path));
  Wait();
  for (const bool opens : {false, true}) {
    program.project.tree->ShowFile(FromUnicode(folder.filePath(u"a.qzm"_s)));
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
    QCoreApplication::sendEvent(&program.projects.tree, &enter);
    // The other program runs by itself, so its note may come a little later than the key press
    // returns.
    Wait();
    EXPECT_EQ(QFile::exists(note), opens);
  }
  EXPECT_EQ(dialogs.texts.size(), 3);
  qputenv("PATH", programs);
}

}  // namespace vexlor
