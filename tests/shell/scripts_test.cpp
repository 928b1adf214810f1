// What scripts do with the documents of the program.

#include "../host_functions/script_call.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "main_window_fixture.h"
#include "places.h"
#include "platform/read_file.h"

namespace vexlor {

// An object of this class lets a test call host functions by name without deriving from their
// fixture. The using declarations stand in a struct and so make the helpers public.
struct Caller : HostFunctions {
  // googletest leaves TestBody pure virtual, so an object that is made outside the TEST macros
  // needs this empty one.
  void TestBody() override {}
  using HostFunctions::Call, HostFunctions::Items, HostFunctions::List, HostFunctions::New, HostFunctions::Number,
      HostFunctions::Text;
};

// Tests reach the program in two ways: `script` calls one host function directly, and Run executes
// a whole macro text. Both act on the same program, so what one changes the other can read.
class Scripts : public MainWindowTest {
 protected:
  // The error that ended it.
  std::string Run(const std::string& text) {
    // An empty result means that the text ran to its end without an Exception. Errors of other
    // types aren't caught here and fail the test.
    try {
      program.host.macros->ExecuteMacros("test", text);
      return "";
    } catch (const Exception& error) {
      return ToUtf8(error.Message());
    }
  }

  Caller script;
};

TEST_F(Scripts, OpenAndCloseDocuments) {
  const std::string a = Write("a.txt"), b = Write("b.txt"), c = Write("c.txt"), d = Write("d.txt");
  EXPECT_EQ(script.Number("TabOpenFile", a), 0);
  EXPECT_EQ(script.Number("TabOpenFile", d), 1);
  script.Call("TabSetActiveIndex", 0);
  // a.txt stands at 0 and d.txt at 1. The list b, a, c gives 3 because the open a.txt counts too,
  // though it gets no second tab. The three then stand in the order of the list, in front of
  // d.txt.
  EXPECT_EQ(script.Number("TabOpenFiles", *script.List({b.c_str(), a.c_str(), c.c_str()})), 3);
  // Square brackets mark the active tab and round ones the tab that was active before it, as the
  // next two checks confirm.
  EXPECT_EQ(Tabs(), "b.txt (a.txt) [c.txt] d.txt ");
  EXPECT_EQ(script.Text("TabGetActiveFileName"), c);
  EXPECT_EQ(script.Text("TabGetOldActiveFileName"), a);
  EXPECT_EQ(script.Number("TabGetIndexOf", d), 3);
  // A document is found by its full path; the bare name gives -1.
  EXPECT_EQ(script.Number("TabGetIndexOf", "d.txt"), -1);

  EXPECT_EQ(script.Number("TabCloseFile", a), 1);
  // The file counts as closed at once, even before the events have run.
  EXPECT_EQ(script.Number("TabCloseFile", a), 0);
  RunEvents();
  // b, c and d are left at 0 to 2, so 3 is one behind the last tab and nothing is closed.
  EXPECT_EQ(script.Number("TabClose", 3), 0);
  EXPECT_EQ(script.Number("TabNewFile", "", 1), 2);
  EXPECT_EQ(script.Number("TabCloseAll", 0), 1);
  RunEvents();
  EXPECT_EQ(script.Number("TabGetCount"), 1);
  const Ref<TPoolVariable> names = script.New(KIND_STRINGARRAY);
  EXPECT_EQ(script.Number("TabEnumFileNames", *names), 1);
  EXPECT_EQ(script.Items(*names).size(), 1u);
  // The user isn't asked about a text that a script has made and closes again.
  for (const char* close : {"MenuFileClose", "TabCloseActive"}) {
    script.Number("TabNewFile", close, 1);
    // The text goes in through the editor, so there is something to lose. Nothing here would
    // answer a dialog.
    GetDocumentEditor(*program.tabs.CurrentDocument()).SetSelText("notes");
    EXPECT_EQ(script.Number(close), 1);
  }
}

TEST_F(Scripts, SearchAndMark) {
  script.Call("TabOpenFile", Write("a.txt", "one\r\nTwo two\r\nthree\r\n"));
  script.Call("SearchSetMatchCase", 1);
  EXPECT_EQ(script.Number("SearchFirst", "two"), 1);
  // "one" and its line end take 5 characters and "Two " takes 4, so the hit is at 9. Without the
  // match of case it would have been "Two" at 5.
  EXPECT_EQ(script.Number("GetSelStart"), 9);
  EXPECT_EQ(script.Number("SearchNext"), 0);
  script.Call("SetRow", 0);
  EXPECT_EQ(script.Number("SearchNext"), 1) << "it goes on at the caret, not behind the hit that is still shown";
  // Any direction but 0 must not be taken for forward: 5 searches backward, from the hit at 9 to
  // "Two" at 5, and is read back as 5.
  script.Call("SearchSetDirection", 5);
  script.Call("SearchSetMatchCase", 0);
  EXPECT_EQ(script.Number("SearchGetDirection"), 5);
  EXPECT_EQ(script.Number("SearchNext"), 1);
  EXPECT_EQ(script.Number("GetSelStart"), 5);
  script.Call("SearchSetDirection", 0);

  // The mark gets the key 3 on row 1, counted from 0. The caret leaves for row 0 first, so only
  // the jump can bring it back to row 1.
  script.Call("ShioriSet", char(3), 1);
  script.Call("SetRow", 0);
  script.Call("ShioriGoto", char(3));
  EXPECT_EQ(script.Number("GetRow"), 1);
  EXPECT_THROW(script.Call("ToolBarAddMenuTag", "NoSuchCommand1"), Exception);
}

TEST_F(Scripts, Messages) {
  const std::string file = Write("a.txt", "one\r\ntwo\r\n");
  script.Call("ClearMessage");
  script.Call("AppendMessage", "first\r\nsecond");
  script.Call("AppendTagMessage", "third", file, 2);
  // The line end inside the first text splits it into two messages, and the one with a place is
  // the third.
  EXPECT_EQ(script.Number("GetMessageCount"), 3);
  EXPECT_EQ(script.Text("GetMessageText", 1), "second");
  // An index behind the last message gives an empty text and no error.
  EXPECT_EQ(script.Text("GetMessageText", 3), "");
  EXPECT_EQ(script.Text("GetFilteredCurrentMessageText", 2), "third");
  EXPECT_EQ(script.Number("ManualTagJump", file, 2), 1);
  EXPECT_EQ(script.Number("GetRow"), 1);
  EXPECT_EQ(script.Number("TagJump", "nothing"), 0);
  script.Call("SetCurrentMessageMode", 1);
  EXPECT_EQ(script.Number("GetCurrentMessageMode"), 1);
  // Mode 1 shows the stored messages. Nothing has been stored yet, so the three above don't count
  // here.
  EXPECT_EQ(script.Number("GetCurrentMessageCount"), 0);
  EXPECT_THROW(script.Call("error", "stop"), Exception);
}

TEST_F(Scripts, Logs) {
  const std::string file = FromUnicode(folder.filePath(u"x.log"_s));
  const int log = script.Number("AsyncLogOpen", file);
  // This text ends each line that is put into the log, which is why the file holds "one\n".
  script.Call("AsyncLogSetReturnCode", log, "\n");
  script.Call("AsyncLogPutLine", log, "one");
  // The file is read right after this call, so closing has to have written everything. The handle
  // is of no use afterwards, and a further line throws.
  script.Call("AsyncLogClose", log);
  EXPECT_EQ(ReadWholeFile(file), "one\n");
  EXPECT_THROW(script.Call("AsyncLogPutLine", log, "two"), Exception);
}

TEST_F(Scripts, RunAtOnceAndAreForgotten) {
  script.Call("TabNewFile", "new", 0);
  const std::string text = R"(
dllimport("") reserved SetSelText(text as str);
dllimport("") reserved error(message as str);
{ SetSelText("written by a script"); }
)";
  EXPECT_EQ(Run(text), "");
  // The second run declares the same functions under the same macro name and must not collide with
  // the first. It writes at the caret, behind the first text.
  EXPECT_EQ(Run(text), "");
  EXPECT_EQ(script.Text("GetLine", 0), "written by a scriptwritten by a script");
  EXPECT_EQ(Run(text + "{ error(\"stop\"); }"), "<test>(5): 実行時エラー stop\r\n");

  script.Call("AppendMessage", "old");
  EXPECT_EQ(Run("dim x = nothing;"), "");
  // The run succeeded but left a message about the script, and that now stands at index 0 where
  // "old" was.
  EXPECT_TRUE(script.Text("GetMessageText", 0).find("<test>") != std::string::npos) << script.Text("GetMessageText", 0);
}

TEST_F(Scripts, ChangeTheProject) {
  const auto names = script.New(KIND_STRINGARRAY);
  const std::string a = Write("a.c"), b = Write("b.c");
  EXPECT_EQ(script.Number("ProjectAddNode", "Sources/Parser"), 1);
  EXPECT_EQ(script.Number("ProjectAddNode", "Sources/Parser"), 0);
  const int count = script.Number("ProjectEnumNodeNames", *names);
  EXPECT_EQ(script.Items(*names)[count - 1], "Sources/Parser");
  EXPECT_THROW(script.Call("ProjectAddNode", "/"), Exception);  // what was selected stays so
  EXPECT_EQ(program.projects.tree.currentItem()->text(0), u"Parser"_s);
  EXPECT_EQ(script.Number("ProjectAddNodeFile", "Sources/Parser", a), 1);
  EXPECT_EQ(script.Number("ProjectAddNodeFile", "Sources/Parser", a), 0);
  // A file that is there already and an empty name both give 0, without an error.
  EXPECT_EQ(script.Number("ProjectAddNodeFile", "Sources/Parser", ""), 0);
  EXPECT_EQ(script.Number("ProjectAddNodeFiles", "Sources", *script.List({b.c_str(), b.c_str()})), 1);
  EXPECT_EQ(script.Text("ProjectFindParentNode", a, 0), "Sources/Parser");
  // Only files directly in the node are listed: a.c is in the child Parser and is left out.
  EXPECT_EQ(script.Number("ProjectEnumNodeFileNames", "Sources", *names), 1);
  EXPECT_EQ(script.Items(*names), Strings{b});
  // An unknown node gives -1 and leaves the list as it was, so the result must be looked at before
  // the names are used.
  EXPECT_EQ(script.Number("ProjectEnumNodeFileNames", "None", *names), -1);
  EXPECT_EQ(script.Items(*names), Strings{b});
  const int file = script.Number("ProjectNodeFileGetConfig", "Sources", b);
  EXPECT_EQ(script.Text("ConfigGetCaption", file), b);
  EXPECT_EQ(script.Number("ProjectAddNodeFile", "Sources", Write("B.c")), 1);  // another file, which stays
  EXPECT_EQ(script.Number("ProjectRemoveNodeFile", "Sources", b), 1);
  // The handle ends with the file it belongs to. Using it later throws and doesn't reach B.c,
  // which is still there.
  EXPECT_THROW(script.Call("ConfigGetCaption", file), EInvalidHandle);
  // Removing a node takes its children along, so a.c in Sources/Parser has no parent any more.
  EXPECT_EQ(script.Number("ProjectRemoveNode", "Sources"), 1);
  EXPECT_EQ(script.Text("ProjectFindParentNode", a, 0), "");

  EXPECT_GT(script.Number("ProjectEnumExecuteFormats", *names), 0);
  EXPECT_EQ(script.Number("ProjectSetActiveExecuteFormat", script.Items(*names)[0]), 1);
  EXPECT_EQ(script.Text("ProjectGetActiveExecuteFormat"), script.Items(*names)[0]);
  EXPECT_EQ(script.Number("ProjectSetActiveExecuteFormat", "none"), 0);
  program.project.Options().WriteString("SourcePath", "/a; /b");
  // The paths are split at the semicolon, and the blank behind it is dropped.
  EXPECT_EQ(script.Number("ProjectGetSourcePathList", *names), 2);
  EXPECT_EQ(script.Items(*names), (Strings{"/a", "/b"}));
}

TEST_F(Scripts, KnowKindsOfFiles) {
  program.parserMacros.Load({FromUtf8(SOURCE_FOLDER "/share/parser/")});
  script.Call("TabOpenFile", Write("a.c"));
  const int c = script.Number("ParserGetCurrent");
  EXPECT_EQ(script.Number("ParserByExt", ".c"), c);
  EXPECT_EQ(script.Number("ParserByCaption", script.Text("ParserGetCaption", c)), c);
  EXPECT_EQ(script.Number("ParserHasSourceExt", c, ".C"), 1);
  // The extension is compared without regard to case, but it has to begin with its dot.
  EXPECT_EQ(script.Number("ParserHasSourceExt", c, "c"), 0);
  EXPECT_EQ(script.Number("ParserHasReservedWord", c, "while"), 1);
  EXPECT_EQ(script.Number("ParserHasReservedWord", 0, "while"), 0);
  const auto lefts = script.New(KIND_STRINGARRAY), rights = script.New(KIND_STRINGARRAY);
  EXPECT_GT(script.Number("ParserEnumCommentBrackets", c, *lefts, *rights), 0);
  EXPECT_EQ(script.Items(*lefts)[0].substr(0, 1), "/");
  // With the kind 0 the lists are emptied, unlike those of the project functions, which keep their
  // contents for an unknown node.
  EXPECT_EQ(script.Number("ParserEnumBrackets", 0, *lefts, *rights), 0);
  EXPECT_EQ(script.Items(*lefts), Strings{});
  script.Call("ParserSetCurrent", 0);
  EXPECT_EQ(script.Number("ParserGetCurrent"), 0);
}

TEST_F(Scripts, HearWhetherACommandDidItsWork) {
  // A modal dialog would keep the command from returning. Every 5 ms this timer cancels the one
  // that is open, as a user would who refuses.
  QTimer refuser;
  QObject::connect(&refuser, &QTimer::timeout, [] {
    if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) dialog->reject();
  });
  refuser.start(5);
  EXPECT_EQ(script.Number("MenuFileSave"), 0);
  script.Call("TabOpenFile", Write("a.txt"));
  EXPECT_EQ(script.Number("MenuFileSave"), 1);
  script.Call("TabNewFile", "new", 0);
  EXPECT_EQ(script.Number("MenuFileSave"), 0);  // nobody names it
  // ExecuteMenu gives 1 for the same unnamed document, so its result doesn't tell whether the text
  // was saved.
  EXPECT_EQ(script.Number("ExecuteMenu", "FileSave1"), 1);
  EXPECT_EQ(script.Number("MenuSearchFindNext"), 0);
  EXPECT_EQ(script.Number("MenuMacroKeySaveToFile", "/none/keys.qzk"), 0);
  // These wait for the end of the command, which a menu begins only when it has closed.
  EXPECT_EQ(script.Number("MenuFileOpenProject"), 0);
  program.project.Config().Top()->AddChild("old");
  // A modified project could bring up a question, which the timer would refuse.
  program.project.Config().SetModified(false);
  script.Call("TabCloseAll", 1);
  EXPECT_EQ(script.Number("MenuFileNewProject"), 1);
  EXPECT_EQ(program.project.Config().Top()->GetChildByCaption("old"), nullptr);
}

TEST_F(Scripts, TurnModesOnAndOff) {
  // A child of a hidden window never counts as visible, so the search bar's state can be read only
  // when the window is shown.
  window.show();
  window.activateWindow();
  script.Call("TabNewFile", "a", 0);
  RunEvents();
  const auto* const searchBar = window.findChild<QWidget*>(u"IncrementalSearchPanel"_s);
  TAction& record = *program.commands.FindMenuTag("MacroKeyRecord1");
  // The action refreshes its state in Update, so that has to come before Checked. The command is
  // captured by value because the inner function outlives this call.
  const auto checked = [this](const char* command) {
    return [=, this] {
      program.commands.FindMenuTag(command)->Update();
      return program.commands.FindMenuTag(command)->Checked();
    };
  };
  // Each menu function is paired with a look at the state it should set, taken from a widget, an
  // action or another host function.
  const std::pair<const char*, std::function<bool()>> modes[] = {
      {"MenuSearchIncremental", [=] { return searchBar->isVisible(); }},
      {"MenuMacroKeyRecord", [&] { return record.Update() && record.Caption().contains(u"停止"); }},
      {"MenuEditSetBoxSelectMode", [this] { return script.Number("GetBoxSelectionMode") == 1; }},
      {"MenuEditSetOverwriteMode", [this] { return script.Number("GetOverWrite") == 1; }},
      {"MenuEditSetWordWrapMode", [this] { return script.Number("GetWordWrap") == 1; }},
      {"MenuEditSetReadOnlyMode", [this] { return script.Number("GetReadOnly") == 1; }},
      {"MenuWindowFullScreen", checked("WindowFullScreen1")},
      {"MenuWindowChangeProjectAlign", checked("WindowToggleProjectAlign1")},
      {"MenuToolBarShowing", checked("ToolBarShowing1")},
      {"MenuWindowSplit", [this] { return Find("a")->Window()->Split() == SplitMode::Stacked; }},
      {"MenuWindowMessageHistoryMode", [this] { return script.Number("GetCurrentMessageMode") == 1; }},
  };
  // Each value is given twice, so a function that merely toggles would fail at the second 1 or the
  // second 0. The result is 1 even when nothing had to change.
  for (const auto& [command, isOn] : modes)
    for (const int on : {1, 1, 0, 0}) {
      EXPECT_EQ(script.Number(command, on), 1) << command << on;
      EXPECT_EQ(isOn(), on) << command;
    }
}

TEST_F(Scripts, ReadStoredMessages) {
  EXPECT_EQ(script.Number("GetHistoryMessages", 0), 0);
  for (const char* name : {"first", "second"}) {
    script.Call("ClearMessage");
    script.Call("AppendMessage", name);
    script.Call("SetMessageHint", name);
    script.Call("HistoryMessage");
  }
  ASSERT_EQ(script.Number("GetHistoryMessagesCount"), 2);
  // Index 0 is the newest entry, so "second" comes before "first".
  const int second = script.Number("GetHistoryMessages", 0), first = script.Number("GetHistoryMessages", 1);
  EXPECT_EQ(script.Text("GetHistoryMessageHint", first), "first");
  EXPECT_EQ(script.Text("GetHistoryMessageText", first, 0), "first");
  EXPECT_EQ(script.Text("GetHistoryMessageText", first, 7), "");
  EXPECT_EQ(script.Number("GetActiveHistoryMessage"), second);
  script.Call("SetActiveHistoryMessage", first);
  EXPECT_EQ(script.Number("GetActiveHistoryMessage"), first);
  script.Call("RemoveHistoryMessage", first);
  EXPECT_EQ(script.Number("GetHistoryMessagesCount"), 1);
  // One entry is left, at index 0, so index 1 throws.
  EXPECT_THROW(script.Call("GetHistoryMessages", 1), Exception);
  EXPECT_THROW(script.Call("GetHistoryMessageHint", first), EInvalidHandle);
}

}  // namespace vexlor
