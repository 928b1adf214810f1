/*
 * Drives the program object through its tabs, files, settings and project and compares what comes
 * of it. Files are written to the fixture's temporary folder, opened by command line or opener,
 * and read back from the tab strip, the editor or the project. Tabs() lets waiting events run
 * before it reads the strip, and tests that need the keyboard focus call ShowActive() first.
 * Answers for DialogAnswers must be set before the call that asks.
 */
#include "main_window_fixture.h"

#include <QMenuBar>
#include <thread>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/instance_channel.h"
#include "platform/registry.h"
#include "tests/dialog_answers.h"
#include "workbench/tab_strip.h"

namespace vexlor {
namespace {

// A file opened while a is active goes right behind it: with a b c and index 0 active, d lands at
// index 1. When the active tab closes, the one in () takes over, here d, still at index 1 as c
// stood after it.
TEST_F(MainWindowTest, FilesOpenBesideTheActiveTabAndCloseToTheOneBefore) {
  std::string third = Write("c");
  program.ProcessCommandLine({Write("a"), Write("b"), third});
  EXPECT_EQ(Tabs(), "a (b) [c] ");
  program.tabs.ActivateDocument(0);
  program.files.opener.TabOpenFile(Write("d"), true);
  EXPECT_EQ(Tabs(), "(a) [d] b c ");
  EXPECT_EQ(program.files.opener.TabOpenFile(third, true), Find("c"));  // once only
  EXPECT_EQ(Tabs(), "a (d) b [c] ");
  EXPECT_EQ(Find("a")->Window() != nullptr, true);
  EXPECT_EQ(Find("b")->Window(), nullptr);  // never shown

  std::string events;
  QObject listener;
  program.tabs.OnChanging.Add(&listener, [&](int index) { events += "to " + std::to_string(index) + " "; });
  program.tabs.OnChanged.Add(&listener, [&] { events += "done "; });
  EXPECT_TRUE(program.files.closer.MenuFileClose());
  EXPECT_EQ(Tabs(), "a [d] (b) ");
  EXPECT_EQ(events, "to 1 done ");
  program.tabs.CloseDocument(Find("b"), Asking::Changes);
  program.tabs.CloseDocument(Find("a"), Asking::Changes);
  EXPECT_EQ(Tabs(), "[d] ");
  EXPECT_TRUE(program.files.closer.MenuFileClose());
  EXPECT_EQ(Tabs(), "");
  EXPECT_EQ(program.tabs.ActiveIndex(), -1);
  EXPECT_FALSE(program.files.closer.MenuFileClose());
}

// The running flag is set by hand, so no process is needed. A command that has to wait answers its
// key with a message that names the shortcut of ProjectExecute1, which is why that one is set here
// too.
TEST_F(MainWindowTest, KeysThatWaitForTheEndOfARunSaySo) {
  QString said;
  program.status.OnText = [&](const QString& text) { said = text; };
  program.commands.FindMenuTag("FileOpen1")->SetShortCut(scCtrl | 'O');
  program.commands.FindMenuTag("ProjectExecute1")->SetShortCut(scCtrl | 'B');
  const auto press = [&](int key) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::ControlModifier);
    said.clear();
    QCoreApplication::sendEvent(&window, &event);
    return said;
  };
  program.host.running.project = true;
  EXPECT_TRUE(press(Qt::Key_O).endsWith(u"プロジェクトを実行中のため、終わるまで使用できません. (Ctrl+B で停止)"_s));
  EXPECT_EQ(press(Qt::Key_J), u""_s);  // it has no command
  EXPECT_TRUE(program.host.running.project);
  program.host.running.project = false;
}

TEST_F(MainWindowTest, AMenuKnowsWhatIsSelectedAlsoWhenAnotherWasOpenBefore) {
  program.files.opener.TabOpenFile(Write("a.txt"), true);
  ShowActive();
  GetDocumentEditor(*program.tabs.CurrentDocument()).SelectAll();
  // No events run between the two menus, so the second has to bring its commands up to date
  // although the first was open a moment ago.
  for (const int menu : {0, 1}) window.menuBar()->setActiveAction(window.menuBar()->actions()[menu]);
  EXPECT_TRUE(program.commands.FindMenuTag("EditCut1")->Enabled());
  QApplication::activePopupWidget()->close();
}

TEST_F(MainWindowTest, ShiftF10OpensTheContextMenu) {
  program.files.opener.TabOpenFile(Write("a.txt"), true);
  ShowActive();
  QKeyEvent key(QEvent::KeyPress, Qt::Key_F10, Qt::ShiftModifier);
  QCoreApplication::sendEvent(QApplication::focusWidget(), &key);
  RunEvents();
  ASSERT_EQ(QApplication::activePopupWidget(), window.EditorPopupMenu());
  window.EditorPopupMenu()->close();
}

// The toolkit would close a document by Ctrl+W also where that cuts, while nothing is selected.
TEST_F(MainWindowTest, OnlyCommandsHaveHotKeys) {
  // A document must be open first, since its window adds the toolkit's own actions, such as the
  // one for closing, to the children searched below.
  program.files.opener.TabOpenFile(Write("a.txt"), true);
  for (const QAction* action : window.findChildren<QAction*>())
    if (action->shortcutContext() == Qt::WindowShortcut)
      EXPECT_EQ(action->shortcut().toString().toStdString(), "") << action->text().toStdString();
}

TEST_F(MainWindowTest, ADocumentIsFoundByItsPathOrItsBareName) {
  std::string first = Write("one/x.h"), second = Write("two/x.h"), upper = Write("one/X.h");
  program.ProcessCommandLine({first, second, upper});
  program.tabs.ActivateDocument(0);
  auto nameOf = [&](const std::string& name, bool skipScratch = false, bool exact = false) {
    TMDIChildWrapper* found = program.tabs.FindDocumentByName(name, skipScratch, exact);
    return found ? GetDocumentFileName(*found) : "";
  };
  EXPECT_EQ(nameOf(second), second);
  EXPECT_EQ(nameOf(upper), upper);
  EXPECT_EQ(nameOf("x.h"), first);  // the active one
  EXPECT_EQ(nameOf("x.h", false, true), "");
  // A path that fits no document must not fall back to its bare name, although two files named x.h
  // are open.
  EXPECT_EQ(nameOf(FromUnicode(folder.filePath(u"three/x.h"_s))), "");
  program.tabs.Document(0)->SetScratch(true);
  EXPECT_EQ(nameOf("x.h", true), second);
  EXPECT_EQ(nameOf(first, true), "");
}

TEST_F(MainWindowTest, ATextWithoutAFileIsNotTheFileOfItsName) {
  const std::string file = Write("a.txt", "file");
  const auto before = std::filesystem::current_path();
  // From this folder the relative a.txt also leads to the file on disk, so the new text and the
  // file could be taken for each other.
  std::filesystem::current_path(folder.path().toStdString());
  const auto back = qScopeGuard([&] { std::filesystem::current_path(before); });
  const TMDIChildWrapper* const text = program.files.opener.TabNewFile("a.txt", -1, "text", true);
  program.files.history.UpdateFileHistory(true, true);
  TMDIChildWrapper* const opened = program.files.opener.TabOpenFile(file, true);
  ASSERT_NE(opened, text);
  EXPECT_EQ(GetDocumentEditor(*opened).Lines().GetTextStr(), "file");
  program.files.history.UpdateFileHistory(true, true);
  EXPECT_EQ(program.files.history.Next(*opened, 1), text);
  // The spelling decides: a.txt is exactly the name of the text, while ./a.txt below is taken as a
  // path and gives the file.
  EXPECT_EQ(program.files.opener.TabOpenFile("a.txt", true), text);
  EXPECT_EQ(program.files.opener.TabOpenFile("./a.txt", true), opened);
  // Nor is a file such a text.
  TMDIChildWrapper& tags = *program.files.opener.TabOpenFile(Write("b.tag", "file"), true);
  program.files.history.OpenTagDocument("b", {});
  EXPECT_EQ(tags.Lines().GetTextStr(), "file");
}

TEST_F(MainWindowTest, TabsTellTheStateOfTheirDocuments) {
  program.ProcessCommandLine({Write("a&b.txt")});
  TMDIChildWrapper* document = program.tabs.Document(0);
  auto caption = [&] { return program.tabs.Strip().At(0).caption; };
  EXPECT_EQ(caption(), u"a&b.txt"_s);
  GetDocumentEditor(*document).SetSelText("x");
  program.tabs.UpdateTabCaptions(0);
  EXPECT_EQ(caption(), u"a&b.txt*"_s);
  document->Group()->SetModified(false);
  program.files.opener.OpenInNewWindow(*document, 1);
  EXPECT_EQ(caption(), u"a&b.txt:1"_s);
  EXPECT_EQ(program.tabs.Strip().At(1).caption, u"a&b.txt:2"_s);
}

TEST_F(MainWindowTest, ColoursFollowADesktopThatTurnsDarkAndBack) {
  // clWindow stands for a colour of the desktop and not for a fixed one, so the tab has to work it
  // out anew when the palette changes.
  program.settings.Environment().GetElement("Colors", true)->WriteInteger("ActiveTab.Back", clWindow);
  program.settings.ApplyEnvironment();
  program.ProcessCommandLine({Write("a.txt")});
  ShowActive();
  const QPalette light = QApplication::palette();
  for (const bool dark : {true, false}) {
    // QPalette derives its other colours from this one. A lightness of 45 is below the dividing
    // 128, so the tab must turn dark and its text light; the second pass puts the saved palette
    // back.
    QApplication::setPalette(dark ? QPalette(QColor(45, 45, 45)) : light);
    RunEvents();
    EXPECT_EQ(window.Strip().Colours().active.top.lightness() < 128, dark);
    EXPECT_EQ(window.Strip().At(0).front.lightness() > 128, dark);
  }
}

TEST_F(MainWindowTest, AProjectFromTheCommandLineAsksAboutThePresentOne) {
  DialogAnswers dialogs;
  const std::string other = Write("other.qzp", "[Vexlor.ProjectFile]{\n}\n");
  // This edit leaves the project unsaved, without which there would be nothing to ask about.
  program.project.Config().GetElement("Projects", true)->WriteString("Comment", "unsaved");
  program.ProcessCommandLine({other});
  EXPECT_EQ(dialogs.texts.size(), 1);  // which is cancelled
  EXPECT_EQ(program.project.FileName(), "");
}

TEST_F(MainWindowTest, TheStatusLogNeedsNoOtherSetting) {
  const std::string settings = "\\SOFTWARE\\Orvana\\Vexlor", log = FromUnicode(folder.filePath(u"log"_s));
  Registry key;
  key.OpenKey(settings, true);
  key.WriteString("Version", "Talvern-2015.03.03");
  key.OpenKey(settings + "\\Desktop\\Extra", true);
  key.WriteInteger("OutputStatusLog", 1);
  key.WriteString("StatusLogFileName", log);
  program.settings.ReloadEnvironment();
  // The name arrives only while events run. The limit of 5 seconds makes a failure end in the
  // check below instead of an endless loop.
  for (QDeadlineTimer limit(5000); dataModule.StatusLogFileName().empty() && !limit.hasExpired();) RunEvents();
  Registry().DeleteKey(settings);
  EXPECT_EQ(dataModule.StatusLogFileName(), log);
}

TEST_F(MainWindowTest, ADocumentMovesToAnotherInstanceWhole) {
  std::string name = Write("moved.txt", "one\ntwo\n");
  program.ProcessCommandLine({name});
  TMDIChildWrapper* document = program.tabs.Document(0);
  document->Activate();
  GetDocumentEditor(*document).SetSelText("changed ");
  GetDocumentEditor(*document).SetReadOnly(true);
  ChangeOwnInstance([](Instance&) {});
  Instance self = OwnInstance();
  QByteArray block;
  QDataStream out(&block, QIODevice::WriteOnly);
  // The stream carries no field names, so order and types must be those the receiver reads. The
  // block is made while the text is changed and read-only, and it keeps that state although the
  // document itself is closed further down.
  out << QByteArray::fromStdString(name) << QByteArray::fromStdString(document->WriteTransferData())
      << qint64(document->Stamps().stored) << qint64(0) << QByteArray();
  // The call goes to this very process, so it is made on a second thread: waiting here would block
  // the thread that has to handle the request. The answer is read only after join(), when the
  // other thread no longer writes it.
  auto send = [&](const QByteArray& data) {
    std::optional<QByteArray> answer;
    std::atomic<bool> done = false;
    std::thread other([&] {
      answer = CallInstance(self, cdMoveDocument, data);
      done = true;
    });
    while (!done) QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    other.join();
    return answer;
  };
  EXPECT_EQ(send(block), "0");  // it is open here
  document->Group()->SetModified(false);
  program.files.closer.MenuFileClose();
  // The question could be whether the program may end.
  QMessageBox question;
  // Fires once exec() below runs its loop, so the request arrives while the question is open and
  // must not be accepted.
  QTimer::singleShot(0, [&] {
    EXPECT_NE(send(block), "1");
    question.close();
  });
  question.exec();
  EXPECT_EQ(Tabs(), "");
  // The file no longer fits the stamp in the block, which leads to a question. Cancel keeps the
  // text that was sent, so the document shows the sender's words and still knows of the outside
  // change.
  Write("moved.txt", "written while it moved\n");
  DialogAnswers dialogs;
  dialogs.next = {u"キャンセル"_s};
  EXPECT_EQ(send(block), "1");
  ASSERT_EQ(Tabs(), "[moved.txt] ");
  document = program.tabs.Document(0);
  EXPECT_EQ(document->Lines().GetTextStr(), "changed one\r\ntwo\r\n");
  EXPECT_TRUE(document->Window()->GetModified());
  EXPECT_TRUE(GetDocumentEditor(*document).ReadOnly());
  EXPECT_TRUE(document->HasOutsideChange());
}

TEST_F(MainWindowTest, AnotherProjectIsOpenedOnlyWhenThePresentOneMayGo) {
  const std::string first = FromUnicode(folder.filePath(u"first.qzp"_s));
  const std::string second = FromUnicode(folder.filePath(u"second.qzp"_s));
  program.project.Config().SaveToFile(second, true);
  ASSERT_TRUE(program.project.SaveProject(first));
  program.project.Options().WriteString("Changed", "yes");
  DialogAnswers dialogs;
  dialogs.next = {u"キャンセル"_s};
  program.ProcessCommandLine({second});
  EXPECT_EQ(program.project.FileName(), first);
  // Yes saves the change into first.qzp before second.qzp takes its place, which reading the first
  // file back from disk confirms.
  dialogs.next = {u"はい"_s};
  program.ProcessCommandLine({second});
  EXPECT_EQ(program.project.FileName(), second);
  TORVConfigFile saved;
  saved.LoadFromFile(first);
  EXPECT_EQ(saved.GetElement("Options")->ReadString("Changed", ""), "yes");
  program.project.SetProjectFileName({});
}

}  // namespace
}  // namespace vexlor
