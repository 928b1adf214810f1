// What plug-ins hear of the running program. The events of documents are tested with them.

#include <gmock/gmock.h>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/backup.h"
#include "main_window_fixture.h"
#include "platform/input_message.h"

namespace vexlor {

// Stands in for the plug-ins and writes down each noted event as its number, with details and a
// space behind it. The tests compare that text, so the order of events counts too. Some overloads
// answer through their references or their result, which is how a plug-in changes a key, names a
// backup or holds back a message.
class Listener : public PluginEvents {
 public:
  using PluginEvents::Raise;
  void Raise(PluginEvent event) override { Note(event); }
  void Raise(PluginEvent, TEditor&) override {}
  void Raise(PluginEvent, TEditor&, const EditorMouse&) override {}
  // The event is noted first; whileSaving then runs in the midst of the save, before the caller
  // goes on.
  void Raise(PluginEvent event, TMDIChildWrapper&) override {
    Note(event);
    if (event == PluginEvent::Saving && whileSaving) whileSaving();
  }
  void Raise(PluginEvent event, std::uint16_t& key, std::uint8_t) override {
    if (event == PluginEvent::KeyDown && key == 'A') key = 'B';
  }
  void Raise(PluginEvent event, int index) override { Note(event, "(" + std::to_string(index) + ")"); }
  // The letters tell which files were handed over: d for the desktop, p for the project, nothing
  // for a null pointer.
  void Raise(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) override {
    Note(event, std::string(desktop ? "d" : "") + (project ? "p" : ""));
  }
  void Raise(PluginEvent event, const std::string& file, std::string& backup) override { backup = file + ".kept"; }
  // True holds the message back. This concerns the closing of the main window, for which no editor
  // is given.
  bool MessageBefore(TEditor* editor, InputMessage& message) override {
    return !editor && message.kind == WM_CLOSE && keepOpen;
  }
  void MessageAfter(TEditor* editor, InputMessage& message) override { after += editor && message.kind == WM_KEYDOWN; }

  // Empties the record as it returns it, so the next check sees only what has happened since.
  std::string Heard() { return std::exchange(heard, {}); }

  std::string heard;
  int after = 0;
  bool keepOpen = true;
  std::function<void()> whileSaving;

 private:
  void Note(PluginEvent event, const std::string& details = {}) {
    heard += std::to_string(static_cast<int>(event)) + details + " ";
  }
};

class PluginEventsTest : public MainWindowTest {
 protected:
  PluginEventsTest() { program.host.events.plugins = &listener; }
  // The listener is destroyed before the program in the base class, which must not call it any
  // more while it shuts down.
  ~PluginEventsTest() override { program.host.events.plugins = nullptr; }
  void Press(int key, const QString& text) {
    QWidget* const focus = QApplication::focusWidget();
    ASSERT_TRUE(focus);
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    QApplication::sendEvent(focus, &event);
  }
  Listener listener;
};

TEST_F(PluginEventsTest, MayWaitWhileTheUserClosesTheDocument) {
  const std::string a = Write("a.txt");
  program.files.opener.TabOpenFile(a, true);
  // The document is closed while its own save is still waiting here. The inner loop gives the
  // closing time to run, and the save must nevertheless succeed.
  listener.whileSaving = [this] {
    EXPECT_TRUE(program.files.closer.MenuFileClose());
    QEventLoop loop;
    QTimer::singleShot(100, &loop, &QEventLoop::quit);
    loop.exec();
  };
  EXPECT_TRUE(program.files.saver.MenuFileSave());
  QElapsedTimer time;
  for (time.start(); time.elapsed() < 100;) RunEvents();
  EXPECT_EQ(Tabs(), "");
}

TEST_F(PluginEventsTest, KeysArriveOnceAndMayChange) {
  int index = 0;
  program.files.opener.OpenFileList({Write("a.txt", "")}, index);
  ShowActive();
  TEditor& editor = *program.tabs.Document(0)->Window()->ActiveEditor();
  editor.setFocus();
  ASSERT_TRUE(program.keyboardMacros.SetKeyMacroRecording(true));
  Press(Qt::Key_A, u"a"_s);
  Press(Qt::Key_C, u"c"_s);
  ASSERT_TRUE(program.keyboardMacros.SetKeyMacroRecording(false));
  // The A arrives as B and the c as it was. One message per key press makes two in after, and
  // playing the macro adds the same two letters again.
  EXPECT_EQ(program.tabs.Document(0)->Lines().GetTextStr(), "Bc");
  EXPECT_EQ(listener.after, 2);
  program.commands.Run("MacroKeyExecute1");
  EXPECT_EQ(program.tabs.Document(0)->Lines().GetTextStr(), "BcBc");

  // The listener refuses WM_CLOSE as long as keepOpen is set.
  EXPECT_FALSE(window.close());
  EXPECT_TRUE(window.isVisible());
}

TEST_F(PluginEventsTest, TabsProjectsAndBackups) {
  int index = 0;
  program.files.opener.OpenFileList({Write("a.txt"), Write("b.txt")}, index);
  // Throws away the events of opening, so that the next text begins with the activation of tab 0.
  listener.Heard();
  program.tabs.ActivateDocument(0);
  EXPECT_THAT(listener.Heard(), testing::AllOf(testing::StartsWith("35(0) "), testing::EndsWith("19 36 ")));

  const std::string path = FromUnicode(folder.filePath(u"a.qzp"_s));
  ASSERT_TRUE(program.project.SaveProject(path));
  EXPECT_EQ(listener.Heard(), "39dp 40dp ");
  ASSERT_TRUE(program.project.LoadProject(path));
  EXPECT_THAT(listener.Heard(), testing::AllOf(testing::StartsWith("37dp "), testing::EndsWith("38dp ")));
  program.project.SaveDesktop();
  program.project.SaveDesktop();
  EXPECT_THAT(listener.Heard(), testing::EndsWith("39d 40 "));
  // The clock saves without a word.
  EXPECT_TRUE(QFile::remove(folder.filePath(u"a.qzd"_s)));
  // The file has just been removed, so finding it again proves that this call wrote it.
  program.project.SaveDesktopQuietly();
  EXPECT_TRUE(QFile::exists(folder.filePath(u"a.qzd"_s)));
  EXPECT_EQ(listener.Heard(), "");
  // The listener appends .kept to the path, which gives a.qzp.kept.
  EXPECT_TRUE(MakeBackupFile(path));
  EXPECT_TRUE(QFile::exists(folder.filePath(u"a.qzp.kept"_s)));

  program.settings.ApplyEnvironment();
  EXPECT_THAT(listener.Heard(), testing::AllOf(testing::HasSubstr("50 "), testing::EndsWith("4 ")));
}

}  // namespace vexlor
