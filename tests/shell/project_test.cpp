/*
 * Takes projects through saving, loading, moving and closing in a whole main window, mostly with
 * real files in a temporary folder. A project consists of two files: the .qzp with its nodes,
 * files and options, and the .qzd with the desktop, that is tabs, carets, bookmarks, history and
 * scratch texts. The program reads and writes both, and the tests change them from outside as
 * another window, a version control or an older version would. Questions are answered from the
 * queue in dialogs.next and recorded in dialogs.texts, so the number of texts is part of what is
 * checked. Tests that leave the project modified reset the flag at the end.
 */
#include <filesystem>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "files/history_tree.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "main_window_fixture.h"
#include "platform/errors.h"
#include "platform/instances.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "projects/folder_import.h"
#include "projects/scratch_texts.h"
#include "tests/dialog_answers.h"
#include "workbench/tab_strip.h"

namespace vexlor {
namespace {

class ProjectTest : public MainWindowTest {
 protected:
  // "Node(Inner(file) file)" for the whole tree.
  std::string Tree(TORVConfigElement* node = nullptr) {
    // Inner nodes come first and the node's own files after them. Only the part from the last
    // slash on is taken, slash included, as in "ui(/b.c)/a.c". A caption without a slash would
    // make substr throw.
    std::string text;
    for (TORVConfigElement* inner : nodes.NodesOf(node)) text += inner->Caption() + "(" + Tree(inner) + ")";
    if (node)
      for (TORVConfigElement* file : nodes.FilesOf(*node)) text += file->Caption().substr(file->Caption().rfind('/'));
    return text;
  }
  std::string Path(const char* name) { return FromUnicode(folder.filePath(QString::fromUtf8(name))); }

  DialogAnswers dialogs;
  // Works directly on the project's data; a tree view that is to show such changes needs a
  // Rebuild.
  NodeTree nodes{program.project};
};

TEST_F(ProjectTest, AMovedProjectComesBackWithAllThatBelongsToIt) {
  program.files.opener.TabOpenFile(Write("p/src/a.c", "one\ntwo\nthree\n"), true);
  program.files.opener.TabOpenFile(Write("p/b.h"), true);
  program.tabs.ActivateDocument(0);
  GetDocumentEditor(*Find("a.c")).SetRowCol({1, 2});
  // Sets bookmark 3 in the row of the caret, which is row 1, "two". Rows are counted from 0.
  program.bookmarks.ShioriSet(3, true, true);
  TORVConfigElement& sources = *nodes.FindNode("Sources/Parser", true);
  nodes.AddFile(sources, Path("p/src/a.c"));
  // This file never exists on disk. It has to remain part of the project all the same and must
  // follow the folder.
  nodes.AddFile(*nodes.FindNode("Sources", false), Path("p/gone.c"));
  ASSERT_TRUE(program.project.SaveProject(Path("p/x.qzp")));
  EXPECT_EQ(ReadWholeFile(Path("p/x.qzp")).find("/p/"), std::string::npos);  // nothing names the folder
  EXPECT_TRUE(program.project.NewProject());
  EXPECT_EQ(Tabs(), "");

  // From here on no old path is valid. Whatever was stored with the full name would be lost or
  // would point to the old folder.
  std::filesystem::rename(ToUtf8(Path("p")), ToUtf8(Path("q")));
  ASSERT_TRUE(program.project.LoadProject(Path("q/x.qzp")));
  EXPECT_EQ(Tabs(), "[a.c] (b.h) ");
  EXPECT_EQ(GetDocumentFileName(*Find("a.c")), Path("q/src/a.c"));
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Row(), 1);
  EXPECT_EQ(Find("a.c")->GetRowMarkIndex(3), 1);
  EXPECT_NE(program.project.FindProjectFile(Path("q/src/a.c")), nullptr);
  EXPECT_NE(program.project.FindProjectFile(Path("q/gone.c")), nullptr);
  // New places of the files are no change to the project, so nothing would be asked on closing.
  EXPECT_FALSE(program.project.Config().Modified());
  EXPECT_TRUE(program.project.NewProject());
}

TEST_F(ProjectTest, StaysWhileAReplacementNeedsItsTexts) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  program.files.opener.TabOpenFile(Write("b.h"), true);
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  ASSERT_TRUE(program.project.NewProject());
  // Only the tab in front gets its text at once. a.c is still waiting for its own, and the refused
  // load must not cost that tab either.
  ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
  program.host.running.fileReplace = true;
  dialogs.next = {u"OK"_s};
  EXPECT_FALSE(program.project.LoadProject(Path("x.qzp")));
  program.host.running.fileReplace = false;
  EXPECT_EQ(Tabs(), "(a.c) [b.h] ") << "also the text that has not been shown yet";
}

TEST_F(ProjectTest, BookmarksStayWithTheirLinesWhenAFileHasChangedMeanwhile) {
  program.files.opener.TabOpenFile(Write("a.txt", "é one\n\ntwo\nthree\n"), true);
  program.files.opener.TabOpenFile(Write("b.txt"), true);
  for (const int line : {0, 2, 3}) Find("a.txt")->PutRowMark(line, line);
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  ASSERT_TRUE(program.project.NewProject());
  Write("a.txt", "\n\nthree\n\né one\nelse\ntwo\n");
  // The second round begins with what the first has stored. Marks that were moved already must not
  // be moved again.
  for (int start = 0; start < 2; ++start) {
    ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
    for (const auto& [mark, line] : {std::pair(0, 4), {2, 6}, {3, 2}})
      EXPECT_EQ(Find("a.txt")->GetRowMarkIndex(mark), line) << mark;
  }
  EXPECT_TRUE(program.project.NewProject());
}

TEST_F(ProjectTest, TabsOfFilesThatCannotBeReadComeBackLater) {
  // The third letter of the name tells the .txt files from the .c files. Only the former get
  // Japanese text, which can't be read without the recognition of character codes; plain ASCII
  // can.
  for (const char* name : {"a.c", "b.txt", "c.c", "d.txt"})
    program.files.opener.TabOpenFile(Write(name, name[2] == 't' ? "日本語\n" : "a\n"), true);
  GetDocumentEditor(*Find("b.txt")).SetRowCol({0, 2});
  program.project.Options().WriteBool("RecognizeCharCode", false);
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  dialogs.next = {u"OK"_s};
  // The second load shows the same tabs but must not repeat the message, hence the single text
  // below. d.txt was in front and can't be shown, so c.c takes its place.
  for (int start = 0; start < 2; ++start) {
    ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
    EXPECT_EQ(Tabs(), "a.c [c.c] ");
  }
  ASSERT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"「文字コードを自動認識する」"_s));
  program.project.Options().WriteBool("RecognizeCharCode", true);
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
  // The two tabs return to their old places between the others, and b.txt still has its caret
  // column 2, although the text wasn't available during two loads.
  EXPECT_EQ(Tabs(), "a.c b.txt [c.c] d.txt ");
  EXPECT_EQ(Find("b.txt")->Startup().caret.column, 2);
  EXPECT_TRUE(program.project.NewProject());
}

TEST_F(ProjectTest, WhatCannotBeLoadedChangesNothing) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  ASSERT_TRUE(program.project.SaveProject(Path("good.qzp")));
  // Four ways to be unreadable: no structure at all, a version later than the program's, a block
  // that isn't closed, and a block that occurs twice under one parent. The fifth name in the loop
  // belongs to no file.
  Write("damaged.qzp", "some text\n");
  Write("newer.qzp", "[Vexlor.ProjectFile]{\n<Version>\"Talvern-2099.01.01\"\n}\n");
  Write("half.qzp", "[Vexlor.ProjectFile]{\n[Files]{\n");
  Write("twice.qzp", "[Vexlor.ProjectFile]{\n[a]{\n[b]{}\n[b]{}\n}\n}\n");
  for (const char* name : {"damaged.qzp", "newer.qzp", "half.qzp", "missing.qzp", "twice.qzp"}) {
    EXPECT_FALSE(program.project.LoadProject(Path(name))) << name;
    EXPECT_EQ(program.project.FileName(), Path("good.qzp"));
    EXPECT_EQ(Tabs(), "[a.c] ");
  }
  EXPECT_TRUE(dialogs.texts.last().endsWith(u"(4 行目)"_s)) << dialogs.texts.last().toStdString();
  // A damaged desktop costs the layout only, and the texts in it can still be found.
  EXPECT_TRUE(program.project.NewProject());
  Write("good.qzd", "[");
  EXPECT_TRUE(program.project.LoadProject(Path("good.qzp")));
  // The broken desktop is moved aside under another name, so the new one that is saved next
  // doesn't overwrite it.
  EXPECT_TRUE(dialogs.texts.last().contains(u"good.qzd.damaged"_s));
  program.project.SaveDesktop();
  EXPECT_EQ(ReadWholeFile(Path("good.qzd.damaged")), "[");
  EXPECT_TRUE(program.project.NewProject());
}

TEST_F(ProjectTest, AsksBeforeAScratchTextIsLost) {
  TMDIChildWrapper* const document = program.files.opener.TabNewFile("note.txt", 0, "text", true);
  document->SetScratch(true);
  dialogs.next = {u"いいえ"_s};
  // Without a project file the scratch text would be lost on closing, so there is a question, and
  // "no" means to stay. Once the project is saved the desktop holds the text and nothing is asked.
  EXPECT_FALSE(program.project.SaveDesktopToClose());
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  EXPECT_TRUE(program.project.SaveDesktopToClose());
  // With this off the tabs aren't stored, so the text is in danger again despite the project file.
  program.project.KeepsTabs = false;
  dialogs.next = {u"いいえ"_s};
  EXPECT_FALSE(program.project.SaveDesktopToClose());
  EXPECT_EQ(dialogs.texts.size(), 2);
  // Nothing is lost when a desktop of an old version is brought up to date.
  program.project.KeepsTabs = true;
  EXPECT_TRUE(program.project.NewProject());
  // The version is an old one, so loading converts the desktop and reports it. That report must be
  // the only dialog, although KeepsTabs is off.
  Write("x.qzd", R"([Vexlor.DesktopFile] {
  <Version> "Talvern-2010.02.01"
  [Tabs] { [note.txt] { <Scratch> y <ScratchText> text } }
})");
  program.project.KeepsTabs = false;
  dialogs.texts.clear();
  dialogs.next = {u"OK"_s};
  EXPECT_TRUE(program.project.LoadProject(Path("x.qzp")));
  EXPECT_EQ(dialogs.texts.size(), 1);
}

TEST_F(ProjectTest, TheHistoryOutlivesAProjectThatIsNotSaved) {
  program.files.opener.TabOpenFile(Write("seen.c"), true);
  program.files.history.UpdateFileHistory(true, true);
  program.files.history.Tree().UseFile("never saved", false, true, 20);
  nodes.FindNode("Imported", true);
  EXPECT_TRUE(program.project.SaveDesktopToClose());
  EXPECT_NE(ReadWholeFile(UserStatePath() + "Untitled.qzd").find("seen.c"), std::string::npos);
  // The added node would lead to a question, which isn't the point here.
  program.project.Config().SetModified(false);
  EXPECT_TRUE(program.project.NewProject());
  // The history of the window without a project is only complete after pending events have been
  // handled.
  QApplication::processEvents();
  EXPECT_TRUE(program.files.history.Tree().FindFile(Path("seen.c")));
  EXPECT_FALSE(program.files.history.Tree().FindFile("never saved"));
  std::filesystem::remove(ToUtf8(UserStatePath() + "Untitled.qzd"));  // the next test begins without it
}

TEST_F(ProjectTest, WindowsWithoutAProjectShareTheirHistory) {
  HistoryTree& history = program.files.history.Tree();
  for (const char* name : {"/a", "/b", "/c"}) history.UseFile(name, false, true, 20);
  program.project.SaveDesktop();
  SafeFile file(UserStatePath() + "Untitled.qzd");
  // Written past the program, as a second window without a project would do it. It knows /a, but
  // neither /b nor /c.
  file.Write(R"([Vexlor.DesktopFile] { <Version> "Talvern-2015.02.22" [History] { [/new] {} [/a] {} [/old] {} } })");
  file.Commit();
  program.project.SaveDesktop();
  std::string names;
  for (const TORVConfigElement* entry : program.project.Desktop().GetElement("History")->Children())
    names += entry->Caption();
  // The entries that only this window has come first, newest in front: /c and /b. Then comes the
  // file's list in its own order, in which /a, known to both, keeps its place between /new and
  // /old.
  EXPECT_EQ(names, "/c/b/new/a/old");
  // The tree on the screen has to show the entry that came from the other window, too, not only
  // the file.
  EXPECT_EQ(history.topLevelItem(0)->child(2), history.FindFile("/new"));
}

// Another start would wait until it can have the project: the window came back after it was closed.
TEST_F(ProjectTest, TheOpenProjectIsNotStartedAgain) {
  const std::string path = Path("x.qzp");
  ASSERT_TRUE(program.project.SaveProject(path));
  QString said;
  // Catches the text of the status bar, as this answer comes without a dialog.
  program.status.OnText = [&](const QString& text) { said = text; };
  program.project.OpenProject(path);
  EXPECT_TRUE(said.endsWith(u"既に開いています."_s)) << said.toStdString();

  // Others may have added a file. What isn't saved here goes only when the user wants that.
  const std::string before = ReadWholeFile(path);
  nodes.AddFile(*nodes.FindNode("Mine", true), Path("a.c"));
  ASSERT_TRUE(program.project.SaveProject(path));
  const std::string theirs = ReadWholeFile(path);
  Write("x.qzp", before.c_str());
  // The first "yes" takes the outside version while nothing is unsaved. The "no" then keeps the
  // new node "Other", and the last "yes" gives it up for the version with a.c.
  dialogs.next = {u"はい"_s, u"いいえ"_s, u"はい"_s};
  program.project.OpenProject(path);
  EXPECT_EQ(program.project.files.All().size(), 0);
  Write("x.qzp", theirs.c_str());
  nodes.FindNode("Other", true);
  program.project.OpenProject(path);
  EXPECT_TRUE(program.project.Config().Modified());
  program.project.OpenProject(path);
  EXPECT_EQ(program.project.files.All().size(), 1);
  EXPECT_FALSE(program.project.Config().Modified());

  // A merge may have damaged the desktop, too.
  program.files.opener.TabOpenFile(Write("a.c"), true);
  program.project.SaveDesktop();
  // Loading the project again would normally restore the tabs from this file. As it is broken, the
  // layout of the moment has to survive instead.
  Write("x.qzd", "[");
  Write("x.qzp", before.c_str());
  dialogs.next = {u"はい"_s};
  program.project.OpenProject(path);
  EXPECT_EQ(Tabs(), "[a.c] ");
}

// A version control may have brought the work of others.
TEST_F(ProjectTest, AsksBeforeItWritesOverChangesFromOutside) {
  const std::string path = Path("x.qzp");
  ASSERT_TRUE(program.project.SaveProject(path));
  // The additional line end changes nothing in the content, but the file is no longer the one that
  // this window has written.
  const std::string theirs = ReadWholeFile(path) + "\r\n";
  Write("x.qzp", theirs.c_str());
  EXPECT_TRUE(program.project.QuerySaveProject(true));  // there is nothing to save
  nodes.FindNode("Mine", true);
  // Writes nothing here, since that would need a question: the file is still theirs afterwards.
  ExpandCommandLine("%SAVEALL%");  // a build doesn't ask
  dialogs.next = {u"いいえ"_s, u"はい"_s};
  EXPECT_FALSE(program.project.SaveProject(path));
  EXPECT_EQ(ReadWholeFile(path), theirs);
  EXPECT_TRUE(program.project.SaveProject(path));
  // Even after a "yes" the version of the others isn't gone, because the previous file is kept
  // under this name.
  EXPECT_EQ(ReadWholeFile(Path("x.~qzp")), theirs);
  nodes.FindNode("More", true);
  EXPECT_TRUE(program.project.SaveProject(path));
  // The last save asks nothing. What is on disk by then comes from this window.
  EXPECT_EQ(dialogs.texts.size(), 2);
  EXPECT_TRUE(program.project.NewProject());

  // It may do so while the present texts are asked about.
  program.files.opener.TabOpenFile(Write("a.c"), true);
  GetDocumentEditor(*Find("a.c")).SetSelText("new");
  // Changes the file while the load waits for the answer about a.c. The program must then remember
  // the state that it has really read; if it noted the state after the question, the change would
  // go unnoticed.
  QTimer::singleShot(0, [&] { Write("x.qzp", theirs.c_str()); });
  dialogs.next = {u"いいえ"_s};
  EXPECT_TRUE(program.project.LoadProject(path));
  nodes.FindNode("Another", true);
  EXPECT_TRUE(program.project.HasOutsideChange());
}

TEST_F(ProjectTest, GoesOnWithTheChangesThatAnEndedProgramHasLeft) {
  // Unsaved changes are kept in the user's folder, not beside the project. The name consists of a
  // key made from the project's path and the number of the process, so that two programs don't
  // overwrite each other's.
  const std::string path = Path("x.qzp"), place = UserStatePath() + "unsaved-" + MakeInstanceKey(path) + ".";
  const std::string left = place + std::to_string(OwnInstance().process) + ".qzp";
  ASSERT_TRUE(program.project.SaveProject(path));
  nodes.AddFile(*nodes.FindNode("Mine", true), Path("a.c"));
  // Writes the changes to that place without touching the project file, as if the program were
  // about to be ended.
  program.project.LeaveChanges();
  const std::string changes = ReadWholeFile(left);
  dialogs.next = {u"いいえ"_s};
  ASSERT_TRUE(program.project.NewProject());
  EXPECT_FALSE(FileExists(left)) << "the user didn't want them";
  // The same changes under another process number, as if another program had left them.
  WriteFileSafely(place + "1.qzp", changes);
  // Being in an optional, the object can be ended and begun again in the middle of the test. While
  // it exists, nobody is there to answer questions.
  std::optional<UnattendedMessages> nobodyThere{std::in_place};  // a run by the clock leaves them to the user
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_TRUE(program.project.SaveProject(path));
  EXPECT_EQ(program.project.FindProjectFile(Path("a.c")), nullptr);
  nobodyThere.reset();
  // The project file has changed since the changes were left. They must be found and taken over
  // all the same.
  Write("x.qzp", (ReadWholeFile(path) + "\r\n").c_str());
  ASSERT_TRUE(program.project.LoadProject(path));
  RunEvents();
  EXPECT_NE(program.project.FindProjectFile(Path("a.c")), nullptr);
  EXPECT_TRUE(program.project.Config().Modified());
  // The changes are now stored under the number of this process, until the user has saved or
  // rejected them.
  EXPECT_TRUE(FileExists(left)) << "this program may be killed, too";
  Write("x.qzp", "<<<<<<< HEAD\n");
  // In this order: "yes" to loading the file again, "OK" to the message that it is broken, "yes"
  // to writing over it.
  dialogs.next = {u"はい"_s, u"OK"_s, u"はい"_s};
  program.project.OpenProject(path);
  EXPECT_TRUE(FileExists(left)) << "the changes stay where the new file is broken";
  EXPECT_TRUE(program.project.SaveProject(path)) << "asks, since others have changed the file";
  EXPECT_FALSE(FileExists(left));
  EXPECT_EQ(dialogs.texts.size(), 5);
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_NE(program.project.FindProjectFile(Path("a.c")), nullptr);
  EXPECT_FALSE(program.project.Config().Modified());
  WriteFileSafely(place + "1.qzp", changes);  // of a project that was there before
  EXPECT_TRUE(program.project.SaveProject(path));
  EXPECT_FALSE(FileExists(place + "1.qzp"));
  nodes.FindNode("More", true);
  program.project.LeaveChanges();
  nobodyThere.emplace();  // as the automatic saving does
  // Closing with nobody there saves the project, after which there is nothing left that would have
  // to be kept.
  EXPECT_TRUE(program.project.QuerySaveProject(true));
  nobodyThere.reset();
  EXPECT_FALSE(FileExists(left));
  EXPECT_TRUE(program.project.NewProject());
}

// The tree shows a project without a name before the changes of the last one are found.
TEST_F(ProjectTest, StartsWithTheChangesThatAnEndedProgramHasLeft) {
  const std::string place = UserStatePath() + "unsaved-Untitled.";
  ShowActive();
  program.commands.Run("WindowToggleProjectAlign1");
  TORVConfigElement& usual = *program.settings.Environment().GetElement("ProjectDefault", true);
  // A default that every new project gets. It differs from the value in the changes, so the checks
  // below can tell which of the two has won.
  usual.WriteString("SourcePath", "usual");
  nodes.AddFile(*nodes.FindNode("Mine", true), Path("a.c"));
  program.project.Options().WriteString("SourcePath", "mine");
  program.project.LeaveChanges();
  const std::string changes = ReadWholeFile(place + std::to_string(OwnInstance().process) + ".qzp");
  dialogs.next = {u"いいえ"_s};
  ASSERT_TRUE(program.project.NewProject());
  WriteFileSafely(place + "1.qzp", changes);

  // With this key the program counts as started for x.qzp, and the changes belong to a project
  // without a name. They have to wait until the key is empty again.
  ASSERT_TRUE(ChangeInstanceKey(Path("x.qzp")));
  program.project.Start();
  EXPECT_FALSE(program.project.Config().Modified()) << "a program that is started for a project leaves them";
  ChangeInstanceKey({});

  program.commands.Run("WindowToggleProjectAlign1");  // so that the start moves the tree, which asks for its texts
  QTreeWidget& tree = *window.findChild<QTreeWidget*>(u"ProjectTreeView"_s);
  std::vector<bool> changed;
  const QObject watch;
  QObject::connect(tree.model(), &QAbstractItemModel::modelReset, &watch, [&] {
    // Notes, each time the tree has been emptied, whether the project has the changes already. The
    // tree's items point into the project's data, so the tree must be empty before that data is
    // replaced: the first entry has to be false.
    if (tree.topLevelItemCount() == 0) changed.push_back(program.project.FindProjectFile(Path("a.c")));
  });
  program.project.Start();
  EXPECT_FALSE(changed.at(0)) << "the tree has shown nodes that were gone";
  // The node that a project has from the start, and "Mine".
  EXPECT_EQ(tree.topLevelItemCount(), 2);
  EXPECT_TRUE(program.project.Config().Modified());
  // The options come from the changes and not from the default, which only the next new project
  // gets again.
  EXPECT_EQ(program.project.Options().ReadString("SourcePath", ""), "mine");
  dialogs.next = {u"いいえ"_s};
  EXPECT_TRUE(program.project.NewProject());
  EXPECT_EQ(program.project.Options().ReadString("SourcePath", ""), "usual");
  usual.Remove();
}

// A project that was downloaded may have links in the places of files that the program writes itself.
TEST_F(ProjectTest, NothingIsWrittenThroughAProjectsLinks) {
  namespace fs = std::filesystem;
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  EXPECT_TRUE(program.project.NewProject());
  const std::string mine = Write("mine", "mine\n");
  // In the first round the desktop itself is a link. In the second it is a real but broken file,
  // so that the program also has to write the copy of the damaged one.
  for (const bool damaged : {false, true}) {
    fs::remove(Path("x.qzd"));
    if (damaged) Write("x.qzd", "[");
    for (const char* name : {"x.qzd", "x.qzd.damaged", "x.~qzp", "x.works.bat"})
      if (!fs::exists(Path(name))) fs::create_symlink("mine", Path(name));
    ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
    // symlink_status looks at the link itself. status would follow it to "mine" and call both
    // cases a regular file.
    EXPECT_EQ(fs::is_regular_file(fs::symlink_status(Path("x.qzd.damaged"))), damaged);
    // Changes something in the desktop, a different value in each round, so that SaveDesktop has a
    // reason to write.
    program.tabs.SetBigFont(!damaged);
    program.project.SaveDesktop();
    TORVConfigElement& format = *program.project.Options().GetElement("ExecuteFormats/works", true);
    format.WriteString("Commands", "echo");
    // Makes the run write its commands to x.works.bat first, which is the last of the four places
    // with a link.
    format.WriteBool("ViaBatch", true);
    EXPECT_EQ(program.projects.execution.ProjectExecute("works"), 0);
    EXPECT_TRUE(program.project.SaveProject(Path("x.qzp")));
    EXPECT_EQ(ReadWholeFile(mine), "mine\n");
    EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(Path("x.qzd"))));
    EXPECT_TRUE(program.project.NewProject());
    // By now this is a real file. Without it the next round can put a link there again.
    fs::remove(Path("x.works.bat"));
  }
}

TEST_F(ProjectTest, WhoeverStaysKeepsHisProject) {
  ASSERT_TRUE(program.project.SaveProject(Path("other.qzp")));
  ASSERT_TRUE(program.project.SaveProject(Path("good.qzp")));
  program.files.opener.TabOpenFile(Write("a.c"), true);
  GetDocumentEditor(*Find("a.c")).SetSelText("new");
  // The key tells other starts of the program which project is open here. It must not change
  // before the new project or the new place has been accepted, else others would be sent to the
  // wrong window.
  const std::string key = OwnInstance().key;
  dialogs.next = {u"キャンセル"_s, u"キャンセル"_s};
  EXPECT_FALSE(program.project.LoadProject(Path("other.qzp")));
  EXPECT_FALSE(program.project.NewProject());
  // The folder doesn't exist, so the save throws. By then neither the name nor the key may have
  // changed.
  EXPECT_THROW(program.project.SaveProject(Path("missing/x.qzp")), Exception);
  EXPECT_EQ(program.project.FileName(), Path("good.qzp"));
  EXPECT_EQ(OwnInstance().key, key);
  EXPECT_EQ(Tabs(), "[a.c] ");
}

TEST_F(ProjectTest, ATextAtRestIsLeftAlone) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  const QTimer& timer = Find("a.c")->Timer();
  // The timer of a document is to stop once there is nothing left to follow, so that an idle
  // window uses no processor time. After three seconds without that the answer is no.
  const auto rests = [&] {
    QElapsedTimer waiting;
    for (waiting.start(); timer.isActive() && waiting.elapsed() < 3'000;) RunEvents();
    return !timer.isActive();
  };
  EXPECT_TRUE(rests());
  // A change that moves no caret is seen all the same.
  GetDocumentEditor(*Find("a.c")).ScreenStrings().ReplaceText({0, 0}, {0, 0}, "x");
  // The timer has to be started by the change itself and come to rest again; the asterisk below
  // shows that it has done its work in between.
  EXPECT_TRUE(rests());
  EXPECT_EQ(program.tabs.Strip().At(0).caption, u"a.c*"_s);
}

// Timers of scripts and other programs go on behind it, and whoever has opened it uses these afterwards.
TEST_F(ProjectTest, WhatADialogWorksOnStaysWhileItIsOpen) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  program.files.opener.TabOpenFile(Write("b.c"), true);
  // Becomes null when the timer is destroyed together with its document, which tells from outside
  // whether the closed document still exists.
  const QPointer<QTimer> closed = &Find("b.c")->Timer();
  QDialog dialog;
  QTimer::singleShot(0, &dialog, [&] {
    EXPECT_FALSE(program.project.NewProject());
    // The close is accepted at once, but the document is only destroyed after the dialog has
    // ended: the pointer is still valid right after exec.
    EXPECT_TRUE(program.files.closer.MenuFileClose());
    Write("a.c", "new\n");
    // Finds the new a.c, but the question about it has to wait, too. It comes when the dialog has
    // gone.
    program.files.saver.CheckFiles();
    QTimer::singleShot(100, &dialog, &QDialog::reject);
  });
  dialog.exec();
  EXPECT_TRUE(closed);
  EXPECT_TRUE(dialogs.texts.isEmpty());
  dialogs.next = {u"はい"_s};
  // Waits for both things that were put off, the question and the end of b.c, in whatever order
  // they come. The clock starts with the first round and stops the test after ten seconds.
  for (QElapsedTimer waiting; dialogs.texts.isEmpty() || closed;) {
    if (!waiting.isValid()) waiting.start();
    ASSERT_LT(waiting.elapsed(), 10'000);
    RunEvents();
  }
  EXPECT_EQ(Tabs(), "[a.c] ");
  EXPECT_EQ(Find("a.c")->Lines().GetTextStr(), "new\r\n");
}

TEST_F(ProjectTest, TextsWithoutAFileLiveInTheDesktop) {
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  TMDIChildWrapper& notes = *program.files.opener.TabNewFile("a.c", -1, "\tsketch", true);
  notes.SetScratch(true);
  notes.PutRowMark(0, 3);
  // Of which a part may be edited by itself.
  GetDocumentEditor(notes).SetSelStart(2);
  GetDocumentEditor(notes).SetSelLength(2);
  notes.Group()->SetFloating(*notes.Window(), true);
  GetDocumentEditor(notes).Lines().SetTextStr("cra");
  // The file has the same name as the scratch text. After the load the caption of the latter has
  // an apostrophe added, so that the two can be told apart.
  program.files.opener.TabOpenFile(Write("a.c", "file"), true);
  ASSERT_EQ(program.tabs.Count(), 2);
  // The clock that saves the desktop may strike while a script waits there.
  program.project.OnProgress = [this](const std::string&) { program.project.SaveDesktop(); };
  // The documents of before are still on their way out then.
  ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
  EXPECT_EQ(Tabs(), "(a.c') [a.c] ");
  std::string texts;
  for (int i = 0; i < 2; ++i)
    texts += program.tabs.Document(i)->Lines().GetTextStr() + (program.tabs.Document(i)->IsScratch() ? "! " : " ");
  EXPECT_EQ(texts, "\tscratch! file ");
  EXPECT_EQ(program.tabs.Document(0)->GetRowMarkIndex(3), 0);
  // Where the desktop can't be written, the user may stay and save them.
  std::filesystem::remove(ToUtf8(Path("x.qzd")));
  // A folder in the place of the file can't be written as one. "No" means that the user doesn't
  // want to go on without the desktop, so project and tabs stay.
  std::filesystem::create_directory(ToUtf8(Path("x.qzd")));
  dialogs.next = {u"いいえ"_s};
  EXPECT_FALSE(program.project.NewProject());
  EXPECT_EQ(Tabs(), "(a.c') [a.c] ");
}

// Colleagues, the same user elsewhere and older versions write the desktop's file, too.
class SharedScratchTexts : public ProjectTest {
 protected:
  // Begins with a saved project whose desktop contains one scratch text, "mine", in a tab named
  // "a".
  void SetUp() override {
    ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
    program.files.opener.TabNewFile("a", -1, "mine", true)->SetScratch(true);
    program.project.SaveDesktop();
  }
  // Another window writes the file.
  void Elsewhere(const std::function<void(TORVConfigElement& tabs)>& change) {
    // Reads the file afresh instead of using the program's data, so the program learns of the
    // change only from the disk.
    TORVConfigFile file;
    file.LoadFromFile(Path("x.qzd"));
    change(*file.GetElement("Tabs"));
    Put([&] { file.SaveToFile(Path("x.qzd"), true); });
  }
  // An older version knows only what it has read when it was started.
  void PutBack(const std::string& old) {
    Put([&] { Write("x.qzd", QByteArray::fromStdString(old)); });
  }
  // A text that another user has written. The entry under his name is what marks it as open on his
  // side.
  static void AddTheirs(TORVConfigElement& tabs) {
    TORVConfigElement& entry = *tabs.AddChild("b");
    entry.WriteBool("Scratch", true);
    entry.WriteBool("User.somebody", true);
    entry.WriteString("ScratchText", "theirs");
  }
  std::string Stored() { return ReadWholeFile(Path("x.qzd")); }
  void Type(const char* name, const char* text) { Find(name)->Lines().SetTextStr(text); }
  // Reads what the file contains, whereas Reopen returns what this user gets to see. Several
  // checks depend on the difference between the two.
  std::string InFile() {
    TORVConfigFile file;
    file.LoadFromFile(Path("x.qzd"));
    std::string texts;
    for (const TORVConfigElement* entry : file.GetElement("Tabs")->Children())
      texts += ScratchTexts::Text(*entry) + ";";
    return texts;
  }
  std::string Reopen() {
    EXPECT_TRUE(program.project.LoadProject(Path("x.qzp")));
    std::string texts;
    for (int i = 0; i < program.tabs.Count(); ++i) texts += program.tabs.Document(i)->Lines().GetTextStr() + ";";
    return texts;
  }

 private:
  // Also within the same tick of the clock.
  void Put(const std::function<void()>& write) {
    // Gives the file a time that is later than before by a growing number of whole seconds.
    // Otherwise two writes within one tick would leave the same time, and the program couldn't
    // notice the second.
    const auto before = std::filesystem::last_write_time(ToUtf8(Path("x.qzd")));
    write();
    std::filesystem::last_write_time(ToUtf8(Path("x.qzd")), before + std::chrono::seconds(++written_));
  }
  int written_ = 0;
};

TEST_F(SharedScratchTexts, OthersKeepTheirsWhateverTheUserDoes) {
  Elsewhere(AddTheirs);
  program.project.SaveDesktop();
  // The program merges: it saves its own text and keeps the entry that it has never shown.
  EXPECT_EQ(InFile(), "mine;theirs;");
  EXPECT_EQ(Reopen(), "mine;theirs;");
  // Who closes a text of somebody else doesn't want to see it, and that is all.
  program.tabs.CloseDocument(Find("b"), Asking::Changes);
  EXPECT_EQ(Reopen(), "mine;");
  EXPECT_EQ(InFile(), "mine;theirs;");
  // Now the list of tabs isn't stored. Closing a tab then says nothing about its text, which must
  // stay in the file even though it is the user's own.
  program.settings.Environment().GetElement("AutoSave", true)->WriteBool("ProjectTabList", false);
  program.tabs.CloseDocument(Find("a"), Asking::Changes);
  EXPECT_EQ(Reopen(), "");
  EXPECT_EQ(InFile(), "mine;theirs;");
}

TEST_F(SharedScratchTexts, AreClosedEverywhereAndChangedWhereSomebodyWrites) {
  Elsewhere([](TORVConfigElement& tabs) {
    // The way in which a window records that a text was closed: its sums are entered under Closed
    // and the entry is removed. Without that record this window would take its own text for one
    // that was lost, and put it back.
    tabs.WriteString("Closed", tabs.GetChild(0)->ReadString("Sums"));
    tabs.DeleteChild(0);
  });
  program.project.SaveDesktop();
  EXPECT_EQ(InFile(), "");
  // The user goes on with it all the same.
  Type("a", "more");
  program.project.SaveDesktop();
  // A change after the close counts as a wish to keep the text.
  EXPECT_EQ(InFile(), "more;");
  const auto goOn = [](TORVConfigElement& tabs) { tabs.GetChild(0)->WriteString("ScratchText", "more, newer"); };
  Elsewhere(goOn);
  program.project.SaveDesktop();
  // Nothing was typed here since the last save, so the newer text from outside wins and no second
  // copy arises.
  EXPECT_EQ(InFile(), "more, newer;");
  Type("a", "both");
  // Now both sides have written. Neither text replaces the other, and the user gets both to choose
  // from.
  EXPECT_EQ(Reopen(), "more, newer;both;");
}

TEST_F(SharedScratchTexts, OutliveOlderVersions) {
  const std::string old = Stored();
  Type("a", "next");
  // The length is given because the text has a zero in the middle, at which a plain literal would
  // end. The expected strings below need theirs for the same reason: "next;" has 5 characters and
  // "to\0day;" has 7, which makes 12.
  program.files.opener.TabNewFile("new", -1, {"to\0day", 6}, true)->SetScratch(true);
  program.project.SaveDesktop();
  PutBack(old);
  // The older version has put "mine" back and dropped the second text. The program has to
  // recognise "mine" as an earlier state of "next" and restore both.
  program.project.SaveDesktopQuietly();
  EXPECT_EQ(InFile(), std::string("next;to\0day;", 12));
  // It may end after this window, too.
  EXPECT_TRUE(program.project.NewProject());
  // This time the file is put back while the project is closed, so what was lost must come from
  // somewhere other than the open tabs.
  PutBack(old);
  EXPECT_EQ(Reopen(), std::string("next;to\0day;", 12));
  // Somebody else may have gone on with what it has put back, however far.
  PutBack(old);
  // Continues the old text by five more states. However long that history is, "other" is a new
  // text beside "next" and not an earlier state of it.
  Elsewhere([](TORVConfigElement& tabs) {
    tabs.GetChild(0)->WriteString("Sums", tabs.GetChild(0)->ReadString("Sums") + " 1 2 3 4 5");
    tabs.GetChild(0)->WriteString("ScratchText", "other");
  });
  program.project.SaveDesktop();
  EXPECT_EQ(InFile(), std::string("next;to\0day;other;", 18));
  // Where it was used to write, both texts stay, however often it saves.
  for (const char* text : {"old", "older", "oldest"}) {
    // Each round continues the old text in a different way. The older version's text is kept once,
    // in its last form "oldest", and doesn't pile up with every save.
    PutBack(QByteArray::fromStdString(old).replace("mine", text).toStdString());
    program.project.SaveDesktop();
  }
  EXPECT_EQ(Reopen(), std::string("next;to\0day;other;oldest;", 25));
}

TEST_F(ProjectTest, AnUnchangedProjectWritesNothing) {
  program.files.opener.TabOpenFile(Write("a.c"), true);
  nodes.AddFile(*nodes.NodesOf(nullptr).front(), Path("a.c"));
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
  // Lets everything that a load puts off happen first, so that the state compared below is a
  // settled one.
  RunEvents();
  program.project.SaveDesktop();
  const std::string project = ReadWholeFile(Path("x.qzp")), desktop = ReadWholeFile(Path("x.qzd"));
  EXPECT_TRUE(program.project.QuerySaveProject(false));
  program.project.SaveDesktop();
  EXPECT_EQ(ReadWholeFile(Path("x.qzp")), project);
  EXPECT_EQ(ReadWholeFile(Path("x.qzd")), desktop);
  // Then only the change goes behind what is there.
  program.tabs.SetBigFont(true);
  program.project.SaveDesktop();
  const std::string changed = ReadWholeFile(Path("x.qzd"));
  // The old content is still there byte for byte and the change follows it, so the file is added
  // to and not written anew.
  EXPECT_TRUE(changed.size() > desktop.size() && changed.starts_with(desktop));
}

TEST_F(ProjectTest, ProjectsOfOldVersionsAreBroughtUpToDate) {
  Write("src/a.c");
  // In this format the order comes from Priority and a name may contain a slash. The nodes
  // therefore come out as a/b (1), later (5) and a_b (6).
  Write("old.qzp", R"([Quillmate.ProjectFile] {
  <Version> "tamber-2004.07.25"
  [Projects] {
    [later] { <Priority> 5 }
    [a_b] { <Priority> 6 }
    [a/b] { <Priority> 1 <LastImportedFilter> "c; .h;*.*" [src\\a.c] { <CharCode> "EUC LF" } }
  }
})");
  dialogs.next = {u"OK"_s};
  ASSERT_TRUE(program.project.LoadProject(Path("old.qzp")));
  ASSERT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"Talvern-2013.05.31 にバージョンアップされました。"_s));
  // A slash now separates the levels of a path, so "a/b" can't keep its name. "a_b" is taken by
  // another node, which leaves "a_b_".
  EXPECT_EQ(Tree(), "a_b_(/a.c)later()a_b()");
  TORVConfigElement* file = program.project.FindProjectFile(Path("src/a.c"));
  ASSERT_TRUE(file);
  EXPECT_EQ(file->ReadString("CharCode", ""), "EUC LF");
  // The old filter was looser: "c" and ".h" become "*.c" and "*.h", and "*.*" stays as it is.
  EXPECT_EQ(nodes.FindNode("a_b_", false)->ReadString("LastImportedFilter", ""), "*.c;*.h;*.*");
  EXPECT_NE(ReadWholeFile(Path("old.qzp")).find("Talvern-2013.05.31"), std::string::npos);
  // The conversion is written back to the file at once, with the original kept beside it.
  EXPECT_NE(ReadWholeFile(Path("old.~qzp")).find("tamber-2004.07.25"), std::string::npos);

  // The first ones held the user's screen, too.
  Write("first.qzp", "[ProjectFile] { [Desktop] { <MessageSplitterPosition> 123 } [History] { [0] {} } }");
  dialogs.next = {u"OK"_s};
  ASSERT_TRUE(program.project.LoadProject(Path("first.qzp")));
  // The value moves from the project to the desktop and gets a new name on the way. The empty
  // history entry is dropped.
  EXPECT_EQ(program.project.Desktop().GetElement("Desktop")->ReadInteger("PickingSplitterPosition", 0), 123);
  EXPECT_FALSE(program.project.Desktop().GetElement("History/0"));
}

TEST_F(ProjectTest, AFolderComesInWithItsFoldersAsNodes) {
  // Only a.c and ui/b.c are to come in. The .o files don't match the filter, .git is passed over,
  // and "empty" has nothing that matches, so it gets no node.
  for (const char* name : {"src/a.c", "src/ui/b.c", "src/ui/b.o", "src/empty/c.o", "src/.git/d.c"}) Write(name);
  TORVConfigElement& node = *nodes.FindNode("Sources", true);
  // a.c is in the project already, with a character code of its own. The import moves it to the
  // other node and must not lose that value.
  nodes.AddFile(*nodes.FindNode("Other", true), Path("src/a.c"))->WriteString("CharCode", "EUC LF");
  nodes.AddFile(node, Path("src/gone.c"));
  const FolderImport import{.folder = Path("src"),
                            .filter = "*.c",
                            .files = {Path("src/a.c"), Path("src/ui/b.c")},
                            .below = true,
                            .makeNodes = true,
                            .dropMissing = true,
                            .dropEmpty = true};
  // Returns only what is new to the project; a.c was merely moved. gone.c isn't on disk and is
  // removed because of dropMissing.
  EXPECT_EQ(ImportFiles(nodes, node, import), std::vector{Path("src/ui/b.c")});
  EXPECT_EQ(Tree(&node), "ui(/b.c)/a.c");
  EXPECT_EQ(program.project.FindProjectFile(Path("src/a.c"))->ReadString("CharCode", ""), "EUC LF");
  EXPECT_TRUE(ImportFiles(nodes, node, import).empty());

  // The next time it goes by what was chosen now.
  dialogs.next = {u"はい"_s};
  // The dialog starts with the choices of the last import, which are stored at the node, so
  // accepting it gives the same files again.
  const auto again = AskFolderImport(nullptr, program.editorProps, {}, nodes, node);
  ASSERT_TRUE(again);
  EXPECT_EQ(again->files, import.files);
  EXPECT_TRUE(again->makeNodes && again->dropEmpty);
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, ScriptsMayComeInAsMacros) {
  // Yes to all holds for the rest. Enter, which has answered the questions before, allows none.
  dialogs.next = {u"Enter"_s, u"すべてはい"_s};
  // Only scripts are asked about. a.qzm gets the default answer, which is no; "yes to all" for
  // b.qzm also covers d.QZM, whose ending counts despite its capitals. c.c needs no question.
  EXPECT_EQ(program.projects.tree.AddFiles({Write("a.qzm"), Write("b.qzm"), Write("c.c"), Write("d.QZM")}), 4);
  EXPECT_EQ(dialogs.texts.size(), 2);
  for (const auto& [name, macro] : {std::pair("a.qzm", false), {"b.qzm", true}, {"c.c", false}, {"d.QZM", true}})
    EXPECT_EQ(program.project.FindProjectFile(Path(name))->ReadBool("MacroControl", false), macro) << name;
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, TheFilesThatAreSelectedLeaveIt) {
  for (const char* name : {"/f/x.c", "/f/y.c", "/f/z.c"}) nodes.AddFile(*nodes.FindNode("A", true), name);
  program.projects.tree.Rebuild({});
  // Runs inside the dialog that RemoveFiles opens. The list must have the focus from the start, so
  // that it can be used with the keyboard; its row 1 is y.c.
  QTimer::singleShot(0, [] {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    auto* list = dialog->findChild<QTreeWidget*>();
    EXPECT_EQ(dialog->focusWidget(), list);
    list->topLevelItem(1)->setSelected(true);
    dialog->accept();
  });
  EXPECT_TRUE(program.projects.tree.RemoveFiles());
  EXPECT_EQ(Tree(nodes.FindNode("A", false)), "/x.c/z.c");
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, FilesAreDroppedIntoTheNodeUnderTheMouse) {
  ProjectTreeView& tree = program.projects.tree;
  TORVConfigElement& node = *nodes.FindNode("A", true);
  tree.Rebuild({});
  window.OnFirstShow = nullptr;  // the program doesn't start up
  window.show();
  RunEvents();
  QMimeData data;
  data.setUrls({QUrl::fromLocalFile(ToUnicode(Write("日本 語.c")))});
  // Item 0 is the node that a project has from the start, so 1 is "A". The place is in coordinates
  // of the viewport, to which the events are therefore sent.
  const QPoint place = tree.TextRect(*tree.topLevelItem(1)).center();
  QDragEnterEvent enter(place, Qt::CopyAction, &data, Qt::LeftButton, {});
  QCoreApplication::sendEvent(tree.viewport(), &enter);
  QDropEvent drop(place, Qt::CopyAction, &data, Qt::LeftButton, {});
  QCoreApplication::sendEvent(tree.viewport(), &drop);
  RunEvents();
  EXPECT_EQ(Tree(), FromUnicode(u"(標準)()A(/日本 語.c)"));
  // The node has opened, so the user sees where his file has gone.
  EXPECT_TRUE(tree.IsExpanded(node));
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, TheSelectedNodeStaysSoWhileADialogAsksForItsFiles) {
  ProjectTreeView& tree = program.projects.tree;
  nodes.FindNode("A", true);
  tree.Rebuild({});
  tree.setCurrentItem(tree.topLevelItem(1));
  // A file that comes to the front may pull the selection of the tree along. While a dialog is
  // open it must not, since the files chosen there belong to the node that was selected before.
  QTimer::singleShot(0, [&] { program.files.opener.TabOpenFile(Write("opened by a macro"), true); });
  // Waits a quarter of a second so that the tree would have had time to follow the new file.
  QTimer::singleShot(250, [] { static_cast<QDialog*>(QApplication::activeModalWidget())->accept(); });
  QDialog().exec();
  EXPECT_EQ(tree.AddFiles({Write("chosen")}), 1);
  EXPECT_EQ(Tree(), FromUnicode(u"(標準)()A(/chosen)"));
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, TakesNoteOfTheCodeInWhichATextIsSavedWhenItCloses) {
  const std::string name = Write("a.txt", "\x93\xfa\x96\x7b\n");
  program.project.Options().WriteBool("RecognizeCharCode", true);
  // The entry says ShiftJIS, which is what the bytes above are. It is out of date as soon as the
  // text is saved in another code.
  nodes.AddFile(*nodes.FindNode("A", true), name)->WriteString("CharCode", "ShiftJIS LF");
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  TMDIChildWrapper& document = *program.files.opener.TabOpenFile(name, true);
  GetDocumentEditor(document).SetSelText("x");
  document.SetCharCode(JConvert::JCI_UTF8);
  // One "yes" is for the changed text and one for the project, whose entry changes only because of
  // that save. The project must therefore be asked about after the text.
  dialogs.next = {u"はい"_s, u"はい"_s};
  ASSERT_TRUE(program.project.NewProject());
  ASSERT_TRUE(program.project.LoadProject(Path("x.qzp")));
  TMDIChildWrapper& opened = *program.files.opener.TabOpenFile(name, true);
  // The text can only come out right if the file is read as UTF-8, although the project was last
  // saved by hand with ShiftJIS in it.
  EXPECT_EQ(opened.Lines().GetTextStr(), FromUnicode(u"x日本\r\n"));
  // Also when the program starts anew.
  GetDocumentEditor(opened).SetSelText("x");
  opened.SetCharCode(JConvert::JCI_EUC);
  dialogs.next = {u"はい"_s, u"はい"_s};
  // The command has to be given from within exec, as it ends the event loop that is started below.
  QTimer::singleShot(0, [&] { program.commands.Run("FileRestart1"); });
  QApplication::exec();
  EXPECT_NE(ReadWholeFile(Path("x.qzp")).find("EUC LF"), std::string::npos);
}

TEST_F(ProjectTest, TheTreeStaysOpenWhereItWas) {
  ProjectTreeView& tree = program.projects.tree;
  for (const char* name : {"A/Inner", "B", "C"}) nodes.FindNode(name, true);
  nodes.AddFile(*nodes.FindNode("A/Inner", false), "/f/x.c");
  // Builds the tree anew and opens the nodes with these paths.
  tree.Rebuild({"A", "A/Inner"});
  // Change runs the action and then rebuilds the tree; the node that the action returns becomes
  // the selected one. Open nodes can't be found again by their old paths here, since "A/Inner" is
  // "Z/Inner" afterwards.
  tree.Change({}, [&] {
    nodes.Rename(*nodes.FindNode("A", false), "Z");
    return nullptr;
  });
  EXPECT_EQ(tree.ExpandedPaths(), (std::vector<std::string>{"Z", "Z/Inner"}));
  // What can't be done changes nothing, and is told.
  tree.Change({}, [&] { return nodes.FindNode("C", false); });
  dialogs.next = {u"OK"_s};
  // AddNode throws because there is a "B" already. Change catches this and shows it, and the
  // selection stays on "C".
  tree.Change(u"caption"_s, [&] { return &nodes.AddNode(nullptr, "B"); });
  EXPECT_EQ(tree.currentItem()->text(0), u"C"_s);
  // What goes elsewhere leaves the selection; its own neighbour follows it.
  tree.Remove({nodes.FindNode("B", false)});
  EXPECT_EQ(tree.currentItem()->text(0), u"C"_s);
  tree.Remove({nodes.FindNode("C", false)});
  // "C" was selected and the last of its row, so the selection goes to the node before it.
  EXPECT_EQ(tree.currentItem()->text(0), u"Z"_s);
  EXPECT_EQ(dialogs.texts, QStringList(u"名前『B』は、すでに存在します。"_s));
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, NodesMoveWithTheirFilesAndKeepTheirOrder) {
  for (const char* name : {"A", "B", "C", "B/Inner"}) nodes.FindNode(name, true);
  nodes.AddFile(*nodes.FindNode("B", false), "/f/x.c");
  nodes.AddFile(*nodes.FindNode("B/Inner", false), "/f/y.c");
  // Removed only to keep the expected strings short.
  TORVConfigElement* usual = nodes.NodesOf(nullptr).front();  // which a new project has
  nodes.Remove(*usual);
  EXPECT_EQ(Tree(), "A()B(Inner(/y.c)/x.c)C()");
  // The last argument is the place among the new neighbours: 0 is the front, and -1 below means
  // the end.
  nodes.MoveNode(nullptr, *nodes.FindNode("C", false), 0);
  EXPECT_EQ(Tree(), "C()A()B(Inner(/y.c)/x.c)");
  nodes.MoveNode(nodes.FindNode("A", false), *nodes.FindNode("B", false), -1);
  EXPECT_EQ(Tree(), "C()A(B(Inner(/y.c)/x.c))");
  // A file that is added elsewhere moves there; in its own node it stays.
  nodes.AddFile(*nodes.FindNode("C", false), "/f/x.c");
  // Null means that the file was in this node already, so callers can tell an addition or a move
  // from nothing.
  EXPECT_EQ(nodes.AddFile(*nodes.FindNode("C", false), "/f/x.c"), nullptr);
  EXPECT_EQ(Tree(), "C(/x.c)A(B(Inner(/y.c)))");
  // "A" is the last at its level and can't go further down. The step is refused and doesn't wrap
  // around.
  EXPECT_FALSE(nodes.Step(*nodes.FindNode("A", false), 1));
  // Names must be unique among neighbours and free of slashes, since a node is found by its path.
  EXPECT_THROW(nodes.AddNode(nullptr, "A"), Exception);
  EXPECT_THROW(nodes.AddNode(nullptr, "a/b"), Exception);
  program.project.Config().SetModified(false);
}

TEST_F(ProjectTest, WithoutOneTheOptionsOfAllNewOnesAreNothingToSave) {
  // Opens the options, ticks the box that makes them the default for new projects and accepts. The
  // timer is needed because the command returns only when its dialog has closed.
  const auto isLeftToSave = [&](const QString& notes) {
    QTimer::singleShot(0, [&] {
      auto& dialog = static_cast<QDialog&>(*QApplication::activeModalWidget());
      dialog.findChild<QCheckBox*>(u"DefaultCBox"_s)->setChecked(true);
      dialog.findChild<QPlainTextEdit*>(u"DescriptionMemo"_s)->setPlainText(notes);
      dialog.accept();
    });
    EXPECT_TRUE(program.commands.Call("ProjectOption1"));
    return program.project.Config().Modified();
  };
  // The options are now what any new project gets, so a project without a file has nothing of its
  // own to lose. Notes belong to the one project and do count as a change.
  EXPECT_FALSE(isLeftToSave({}));
  EXPECT_TRUE(isLeftToSave(u"notes"_s)) << "these are not taken over";
}

}  // namespace
}  // namespace vexlor
