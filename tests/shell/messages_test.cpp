/*
 * Drives the message list of a running program through storing, browsing and jumping. Store fills
 * the live list, names it and moves it into the history; the tests then switch the window to
 * history mode by command and compare names, texts and tabs. The jumps go the other way, from a
 * line in the list to a row in an editor. The newest stored name stands first, and the tab indexes
 * count from there.
 */
#include <gmock/gmock.h>

#include "../dialog_answers.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "files/history_tree.h"
#include "main_window_fixture.h"
#include "picking/message_window.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

class MessageWindowTest : public MainWindowTest {
 protected:
  void Store(const std::string& name, const std::string& text) {
    messages.Live.ClearMessages();
    messages.Live.AppendMessage(text);
    messages.Live.BufferName = name;
    messages.HistoryMessage();
  }
  std::vector<std::string> Stored() { return program.files.history.Tree().MessageNames(); }

  MessageWindow& messages = program.messages;
};

TEST_F(MessageWindowTest, KeepsMessagesUnderNames) {
  program.settings.Environment().GetElement("AutoSave", true)->WriteInteger("MessageMaxHistoryCount", 2);
  // With room for two, storing a, b, c leaves c and b. Storing b again moves it to the front
  // instead of taking a second place, so "new" replaces its text.
  for (const char* name : {"a", "b", "c", "b"}) Store(name, std::string("old ") + name);
  Store("b", "new");
  EXPECT_THAT(Stored(), ElementsAre("b", "c"));
  window.show();
  program.commands.Run("MessageHistoryMode1");
  ASSERT_TRUE(messages.IsHistoryMode());
  EXPECT_EQ(messages.BufferName(), "b");
  EXPECT_EQ(messages.List()->GetAllText(), "new\r\n");

  // Its document follows when the messages are stored anew.
  program.commands.Run("WindowTagMessage1");
  TMDIChildWrapper* document = Find("b.tag");
  ASSERT_TRUE(document);
  Store("b", "newest");
  EXPECT_EQ(document->Lines().GetTextStr(), "newest\r\n");
  program.files.history.Tree().RemoveMessages("b");
  EXPECT_EQ(messages.BufferName(), "c");
  program.files.history.Tree().RemoveMessages("c");
  EXPECT_FALSE(messages.List());
}

TEST_F(MessageWindowTest, TheMenuOfATabIsForItsMessagesWhateverAMacroStoresMeanwhile) {
  for (const char* name : {"a", "b", "c"}) Store(name, "text");
  ShowActive();
  program.commands.Run("MessageHistoryMode1");
  auto& tabs = *window.findChild<QWidget*>(u"MessageHistoryTabControl"_s)->findChild<QTabBar*>();
  // Must be queued before the request below, which opens the menu and lets this run while it is
  // open. Tab 1 of c, b, a is b; once d is stored, index 1 means c, yet b has to go.
  QTimer::singleShot(0, [&] {
    auto& menu = *qobject_cast<QMenu*>(QApplication::activePopupWidget());
    Store("d", "text");
    menu.actions()[1]->trigger();
    menu.close();
  });
  Q_EMIT tabs.customContextMenuRequested(tabs.tabRect(1).center());
  EXPECT_THAT(Stored(), ElementsAre("d", "c", "a"));
}

TEST_F(MessageWindowTest, JumpsFromTagToTag) {
  const std::string file = Write("a.c", "one\ntwo\nthree\n");
  messages.Live.AppendMessage("compiling\n" + file + ":3: error\nnote\n" + file + "(1): warning\n");
  ShowActive();
  EXPECT_TRUE(messages.JumpToNextTag());
  EXPECT_EQ(messages.List()->GetSelectedIndex(), 1);
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Row(), 2);
  EXPECT_TRUE(messages.JumpToNextTag());
  EXPECT_EQ(GetDocumentEditor(*Find("a.c")).Row(), 0);
  // Who finds nothing more goes on typing.
  DialogAnswers answers;
  EXPECT_FALSE(messages.JumpToNextTag());
  EXPECT_EQ(window.focusWidget(), &GetDocumentEditor(*Find("a.c")));
  // A script may clear the list from which the jump comes.
  QObject listener;
  program.tabs.OnChanged.Add(&listener, [this] { messages.Live.ClearMessages(); });
  for (const auto jump : {&MessageWindow::JumpToNextTag, &MessageWindow::JumpToNextError}) {
    program.tabs.ActivateDocument(program.tabs.IndexOf(program.files.opener.TabNewFile("b", -1, {}, true)));
    // Appended after the activation, because the handler empties the list when the tab changes.
    messages.Live.AppendMessage("File \"" + file + "\", line 2");
    EXPECT_TRUE((messages.*jump)());
  }
}

}  // namespace
}  // namespace vexlor
