// Macro files in the user's folder are commands of the program.

#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/backup.h"
#include "macro_fixture.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "workbench/arrange_commands.h"
#include "workbench/tool_bar.h"

namespace vexlor {

// Gives each test a scripts folder of its own making and removes it afterwards, so that no macro
// file is loaded by the next test. The destructor here runs before that of MacroTest, so the files
// go while the program of the fixture still exists.
class MacroFiles : public MacroTest {
 protected:
  MacroFiles() { QDir().mkpath(Scripts()); }
  ~MacroFiles() override { QDir(Scripts()).removeRecursively(); }

  static QString Scripts() { return ToUnicode(UserDataPath() + "scripts"); }
  // Replaces a file of the same name and creates the sub-folders that the name contains. The text
  // follows head, so line numbers in messages count the lines of head as well. Nothing is loaded
  // until the macros are rebuilt. A failed ASSERT in here leaves this function but not the test
  // that called it.
  static void Put(const char* name, const QByteArray& text) {
    const QString path = Scripts() + QLatin1Char('/') + QString::fromUtf8(name);
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(head + text);
  }
  // The captions behind the menu's last line, those of sub-menus in brackets.
  static std::string Captions(const TMenuItem& menu) {
    std::string text;
    // Macro1 has lines of its own before the border, and these are skipped. In a sub-menu there is
    // no such border, so its items count from the first.
    bool behind = menu.Name != "Macro1";
    for (const TMenuItem* item : menu.Items()) {
      if (behind) text += item->Caption().toStdString() + (item->IsMenu() ? "[" + Captions(*item) + "] " : " ");
      // This comes after the item has been added, so the border itself is not listed.
      behind |= item->Name == "MacroBorder1";
    }
    return text;
  }
  // Without a Macro1 in the main menu the result is empty, which then shows up as a plain mismatch
  // in the test.
  std::string Menu() {
    for (const TMenuItem* menu : program.menus.MainMenu1.Items())
      if (menu->Name == "Macro1") return Captions(*menu);
    return "";
  }
  // Asks for the current document anew on each call, and needs an open tab that has at least one
  // line.
  std::string Line() { return program.tabs.CurrentDocument()->Lines().Get(0); }
};

TEST_F(MacroFiles, AreCommands) {
  Put("b.qzm", R"(
ENTRY: { MacroEntryCaption("Greet"); MacroEntryMenuTag("Greet1"); MacroEntryShortCut("Ctrl+Alt+J"); return; }
ACTION: { SetSelText("good "); SetSelText("day"); }
)");
  Put("A.qzm", "ENTRY: {}\nACTION: {}\n");
  Put("tools/c.qzm", "ENTRY: {}\n");
  Put("library/d.qzm", "INITIALIZE: {}\n");
  Put("faulty.qzm", "ENTRY: { nothing(; }\n");
  Put("failing.qzm", "ENTRY: { error(\"no entry\"); }\n");
  Put("uninitialized.qzm", "INITIALIZE: { error(\"no start\"); }\nENTRY: {}\n");
  // The answer is false, yet the files that could be loaded are in the menu.
  EXPECT_FALSE(program.macros.RebuildMacros());
  // The sub-folder comes first as a sub-menu, then the files. A caption is the file name unless
  // ENTRY sets one, as b.qzm does with Greet. The file without an ENTRY has no place here, nor has
  // one that does not compile or whose ENTRY fails; a failing INITIALIZE does not cost a macro its
  // place.
  EXPECT_EQ(Menu(), "tools[c ] A Greet uninitialized ");
  // Each of these is told of once, and keeps no other from its place.
  EXPECT_EQ(dialogs.texts.size(), 2) << dialogs.texts.join(u'\n').toStdString();
  EXPECT_NE(Messages().find("faulty.qzm"), std::string::npos) << Messages();

  const std::string text = Write("a.txt", "\n");
  program.files.opener.TabOpenFile(text, true);
  RunEvents();
  EXPECT_TRUE(program.commands.RunShortCut(TextToShortCut("Ctrl+Alt+J")));
  EXPECT_EQ(Line(), "good day");
  // The action writes in two calls, and one undo must take back both.
  program.commands.Run("EditUndo1");
  EXPECT_EQ(Line(), "");

  // What the user has set stays when the macros are loaded anew.
  QFile::remove(Scripts() + u"/faulty.qzm"_s);
  // The setting is stored under the menu tag, not under the file or the caption, so a macro must
  // keep its tag to keep the user's key.
  program.settings.Environment().GetElement("ShortCut", true)->WriteString("Greet1", "Ctrl+Alt+H");
  program.commands.Run("MacroReload1");
  EXPECT_NE(Messages().find("failing.qzm"), std::string::npos) << Messages();
  program.files.opener.TabOpenFile(text, true);
  RunEvents();
  EXPECT_EQ(Menu(), "tools[c ] A Greet uninitialized ");
  // The file still asks for this key in its ENTRY, so it would run here if the setting did not
  // come first.
  EXPECT_FALSE(program.commands.RunShortCut(TextToShortCut("Ctrl+Alt+J")));
  EXPECT_TRUE(program.commands.RunShortCut(TextToShortCut("Ctrl+Alt+H")));
  EXPECT_EQ(Line(), "good day");
}

TEST_F(MacroFiles, LeaveKeysToTheirCommands) {
  Put("greet.qzm", R"(
ENTRY: {
  MacroEntryMenuTag("Greet1");
  MacroEntryShortCut("Ctrl+A");
  return;
}
ACTION: { SetSelText("hello"); }
)");
  // A key that is already taken is a warning and not an error: the macro is loaded without the
  // key, and the answer stays true.
  EXPECT_TRUE(program.macros.RebuildMacros());
  EXPECT_NE(Messages().find("greet.qzm(13): 警告 ホットキー `Ctrl+A' は、『すべて選択(A)』で既に使われている。"),
            std::string::npos)
      << Messages();
  program.files.opener.TabOpenFile(Write("a.txt", "a"), true);
  RunEvents();
  // The key works in either case, so the answer alone proves little. That the text is still a
  // shows that the command ran and not the macro, which would have written hello.
  EXPECT_TRUE(program.commands.RunShortCut(TextToShortCut("Ctrl+A")));
  EXPECT_EQ(Line(), "a");

  // The names of the keys have to be joined by a plus sign; a hyphen makes no shortcut and is
  // warned of with the name as written.
  Put("other.qzm", R"(
ENTRY: { MacroEntryShortCut("Ctrl-B"); return; }
ACTION: { }
)");
  program.macros.RebuildMacros();
  EXPECT_NE(Messages().find("警告 ホットキー `Ctrl-B' は、キーの名前ではない。"), std::string::npos) << Messages();
  Put("other.qzm", R"(
ENTRY: { MacroEntryMenuTag("Greet1"); MacroEntryShortCut("Ctrl+Alt+J"); return; }
ACTION: { }
)");
  program.macros.RebuildMacros();
  EXPECT_NE(Messages().find("other.qzm(11): 警告 メニュータグ `Greet1' は、『greet』で既に使われている。"),
            std::string::npos)
      << Messages();
  // Leaves nothing but head in the file, so that its warning cannot turn up in the messages
  // checked below.
  Put("other.qzm", "");

  // What the user chooses holds.
  program.settings.Environment().GetElement("ShortCut", true)->WriteString("Greet1", "Ctrl+C");
  // The list has to be empty before the rebuild, so that no message afterwards means no warning
  // from it. The file still asks for Ctrl+A, but with a key chosen by the user that request is not
  // even complained about.
  program.messages.Live.ClearMessages();
  EXPECT_TRUE(program.macros.RebuildMacros());
  EXPECT_EQ(Messages(), "");
  EXPECT_TRUE(program.commands.RunShortCut(TextToShortCut("Ctrl+C")));
  // Ctrl+A above has selected the a, so SetSelText replaces it instead of adding to it.
  EXPECT_EQ(Line(), "hello");
}

TEST_F(MacroFiles, AreOneStepToUndoInEachDocument) {
  // The action writes to the first tab, to a new one, and then to the first again. Its edits in
  // one document are therefore not made in one go, and grouping them must survive the change of
  // tabs.
  Put("both.qzm", R"(
dllimport("") reserved TabNewFile(name as str, scratch as int) as int;
dllimport("") reserved TabSetActiveIndex(index as int);
ENTRY: { MacroEntryMenuTag("Both1"); return; }
ACTION: {
  SetSelText("1"); SetSelText("2"); TabNewFile("", 0); SetSelText("3"); SetSelText("4"); TabSetActiveIndex(0);
  SetSelText("5");
  return;
}
)");
  ASSERT_TRUE(program.macros.RebuildMacros());
  program.files.opener.TabOpenFile(Write("a.txt", ""), true);
  RunEvents();
  program.commands.Run("Both1");
  // The first tab gets 1, 2 and, after the way back, 5; the new one gets 3 and 4. The action ends
  // in the first tab, so the loop begins there and changes to the second at the end of a round.
  // One undo must empty each.
  for (const char* text : {"125", "34"}) {
    const TMDIChildWrapperStrings& lines = program.tabs.CurrentDocument()->Lines();
    EXPECT_EQ(lines.GetTextStr(), text);
    program.commands.Run("EditUndo1");
    EXPECT_EQ(lines.GetTextStr(), "");
    program.tabs.ActivateDocument(1);
  }
}

// Each of these would else come again with every moment that nothing happens, or keep others from their turn.
TEST_F(MacroFiles, MayFailEverywhere) {
  // Every handler fails with a word of its own, so the text of a message tells which one ran.
  // ENTRY itself must not fail, since it sets up the timer and the menu items that lead to the
  // others.
  Put("a.qzm", R"(
dllimport("") reserved SubTimerCreate(label as str) as int;
dllimport("") reserved SubTimerSetInterval(timer as int, milliseconds as int);
dllimport("") reserved SubTimerSetEnabled(timer as int, on as int);
dllimport("") reserved SubMenuCreate(parent as int, label as str) as int;
dllimport("") reserved SubMenuDestroy(item as int);
dllimport("") reserved MacroMakeToolBarDropdown(label as str, opens as int) as int;
ENTRY: {
  MacroEntryMenuTag("Faulty1");
  dim timer = SubTimerCreate("TICK");
  SubTimerSetInterval(timer, 5);
  SubTimerSetEnabled(timer, 1);
  SubMenuCreate(0, "ITEM");
  SubMenuCreate(MacroMakeToolBarDropdown("OPEN", 1), "ITEM");
  return;
}
ACTION: { error("action"); }
UPDATE: { error("update"); }
TICK: { error("tick"); }
ITEM: { error("item"); }
OPEN: { error("open"); }
MAIN_MENU_REGISTER: { error("register"); }
FINALIZE: { error("end"); }
)");
  EXPECT_TRUE(program.macros.RebuildMacros());
  // Puts the command of the macro into a main menu by way of the settings. Count has to agree with
  // the number of children written below.
  TORVConfigElement& menu = *program.settings.Environment().GetElement("MainMenu/Tool1", true);
  menu.WriteInteger("Count", 1);
  TORVConfigElement& entry = *menu.AddChild("0");
  entry.WriteString("Type", "Object");
  entry.WriteString("Action", "Faulty1");
  // What reaches the event loop is shown, too.
  SetErrorReporter([this](const std::string&, const std::string& message) { dialogs.texts << ToUnicode(message); });
  // The reporter holds a pointer to this fixture, so it must be taken back before the test ends,
  // even if an assertion or an exception ends it early.
  const auto shownAlone = qScopeGuard([] { SetErrorReporter({}); });
  // Runs the work and then serves the event loop for 20 rounds of at least 5 ms, so for 100 ms or
  // more. A handler that fails again and again would thus be named many times in the result. The
  // place in the source and the words for a run-time error are cut off, which leaves the bare
  // words of the handlers in the order they came.
  const auto said = [&](const std::function<void()>& work) {
    dialogs.texts.clear();
    Guard(work);
    for (int i = 0; i < 20; ++i) RunEvents(), QThread::msleep(5);
    return dialogs.texts.join(u' ').remove(QRegularExpression(u"\\S+\\(\\d+\\): 実行時エラー "_s)).toStdString();
  };
  // The timer is set to 5 ms and could fire many times in this span, but it is heard once. The
  // results below are without a tick, so it has to stay silent until the macros are loaded again.
  EXPECT_EQ(said([] {}), "tick");
  TAction& action = *program.commands.FindMenuTag("Faulty1");
  EXPECT_EQ(said([&] { action.Update(); }), "update");
  EXPECT_EQ(said([&] { action.Execute(); }), "action");
  EXPECT_EQ(said([&] { ArrangeCommands(program.workbench); }), "register");
  EXPECT_EQ(said([&] { action.DropDownMenu()->Items()[0]->Click(); }), "item");
  EXPECT_EQ(said([&] { action.DropDownMenu()->Prepare(); }), "open");
  // The order matters: FINALIZE of the old macros comes first, then the menus are registered anew,
  // and then the timer that the new ENTRY has started fails once.
  EXPECT_EQ(said([&] { program.macros.RebuildMacros(); }), "end register tick");
}

// While one serves the window, nobody is asked whether it shall go on.
TEST_F(MacroFiles, CanBeStoppedByLoadingThemAnew) {
  Put("a.qzm", R"(
dllimport("") reserved ProcessMessages();
ENTRY: { MacroEntryMenuTag("Endless1"); return; }
ACTION: { while (1) ProcessMessages(); }
)");
  EXPECT_TRUE(program.macros.RebuildMacros());
  // Written after the first load, so New1 can be found only if the macros have been loaded a
  // second time.
  Put("b.qzm", "ENTRY: { MacroEntryMenuTag(\"New1\"); return; }\n");
  // Run below does not return while the macro loops. The timer is therefore set before it, and
  // fires from within ProcessMessages.
  QTimer::singleShot(0, [this] { program.commands.Run("MacroReload1"); });
  // The answer must be ready beforehand too, since the test gets no turn while the macro is
  // running.
  dialogs.next << u"はい"_s;
  program.commands.Run("Endless1");
  // The loading may come to its end after Run has returned. The loop waits up to 500 rounds of 5
  // ms, about 2.5 seconds, and stops as soon as the command is there.
  for (int i = 0; i < 500 && !program.commands.FindMenuTag("New1"); ++i) RunEvents(), QThread::msleep(5);
  EXPECT_TRUE(program.commands.FindMenuTag("New1"));
}

// Who uses one while he waits for a build still finds the errors that came before.
TEST_F(MacroFiles, LeaveTheMessagesOfABuildTogether) {
  Put("a.qzm", "ENTRY: { MacroEntryMenuTag(\"Say1\"); return; }\nACTION: { AppendMessage(\"said\"); return; }\n");
  Put("b.qzm", R"(
dllimport("") reserved ProcessMessages();
ENTRY: { MacroEntryMenuTag("Wait1"); return; }
ACTION: { ProcessMessages(); return; }
)");
  ASSERT_TRUE(program.macros.RebuildMacros());
  program.messages.Live.ClearMessages();
  program.messages.Live.AppendMessage("error");
  // A tool says more while the macro waits.
  QTimer::singleShot(0, [this] { program.messages.Live.AppendOutput("error"); });
  // ProcessMessages in the action lets the timer fire, so the output arrives in the middle of the
  // macro.
  program.commands.Run("Wait1");
  EXPECT_EQ(program.messages.Live.List().TotalCount(), 2);
  // The search for the next error still begins at row 0, so neither the macro nor the output
  // during it has begun a new group of messages.
  EXPECT_EQ(program.messages.Live.List().NextRow(), 0);
  for (const bool builds : {true, false}) {
    program.workbench.running.project = builds;
    program.commands.Run("Say1");
    // Two rows are there already. During a build, said becomes row 2 and the search still begins
    // at 0. Without a build the next one becomes row 3 and begins a group of its own, so the
    // search starts there.
    EXPECT_EQ(program.messages.Live.List().NextRow(), builds ? 0 : 3);
  }
}

TEST_F(MacroFiles, FreezeNoTextWhenTheyFail) {
  // The error leaves the action before it could end the update, so it falls to the program to
  // release the editor.
  Put("a.qzm", R"(
dllimport("") reserved BeginUpdateEditor();
ENTRY: { MacroEntryMenuTag("Freeze1"); return; }
ACTION: { BeginUpdateEditor(); error("frozen"); }
)");
  EXPECT_TRUE(program.macros.RebuildMacros());
  program.files.opener.TabOpenFile(Write("a.txt", "\n"), true);
  RunEvents();
  const TEditor& editor = *program.tabs.CurrentDocument()->Window()->ActiveEditor();
  // The error must not end the test, since the state of the editor is looked at afterwards.
  Guard([&] { program.commands.Run("Freeze1"); });
  EXPECT_FALSE(editor.GetUpdating());
}

// A handler that fails is told of once for each event, and not for what showing the error does.
TEST_F(MacroFiles, HearEvents) {
  // The three files work on one another: a fails at each edit, b fails whenever a message is
  // added, and c turns a typed a into b. As an error is itself written to the messages, reporting
  // one could raise the next without end.
  Put("a.qzm", "EDITOR_CHANGED: { error(\"changed\"); }\n");
  Put("b.qzm", "EDITOR_LOADED: { AppendMessage(\"loaded\"); return; }\nMESSAGE_APPEND: { error(\"appended\"); }\n");
  Put("c.qzm", "EDITOR_KEYPRESS: { if (KeyPressGetCode() == 'a') KeyPressSetCode('b'); return; }\n");
  EXPECT_TRUE(program.macros.RebuildMacros());
  program.files.opener.TabOpenFile(Write("a.txt", "one\ntwo\n"), true);
  RunEvents();
  // Loading the document makes b write its message, and its own handler for messages fails at
  // that. This is the one dialog; nothing has been edited yet, so a is silent.
  EXPECT_EQ(dialogs.texts.size(), 1) << dialogs.texts.join(u'\n').toStdString();
  EXPECT_EQ(Messages().find("loaded"), 0u) << Messages();

  TEditor& editor = *program.tabs.CurrentDocument()->Window()->ActiveEditor();
  const std::string file = GetDocumentFileName(*program.tabs.CurrentDocument());
  dialogs.texts.clear();
  QKeyEvent key(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, u"a"_s);
  // What is typed on is no answer: the rest would go into the source of the handler.
  const auto typeOn = [] {
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QApplication::sendEvent(QApplication::activeModalWidget(), &enter);
  };
  // The key below opens a dialog before sendEvent returns. Queued beforehand, the Enter is
  // delivered by the event loop of that dialog, while it is the active modal widget.
  QMetaObject::invokeMethod(qApp, typeOn, Qt::QueuedConnection);
  QApplication::sendEvent(&editor, &key);
  // The typed a has become b and stands before one. The document is looked up by its name, because
  // showing an error can bring another document to the front.
  EXPECT_EQ(program.tabs.FindDocumentByName(file)->Lines().Get(0), "bone");
  RunEvents();
  EXPECT_EQ(dialogs.texts.size(), 1) << dialogs.texts.join(u'\n').toStdString();
  // The next key brings nothing new.
  const std::string messages = Messages();
  // The same edit is made again, so the failing handler would have its chance. Neither a dialog
  // nor a message may come of it.
  QApplication::sendEvent(program.tabs.FindDocumentByName(file)->Window()->ActiveEditor(), &key);
  RunEvents();
  EXPECT_EQ(dialogs.texts.size(), 1) << dialogs.texts.join(u'\n').toStdString();
  EXPECT_EQ(Messages(), messages);
}

// What it writes belongs there, and so does what the user types afterwards.
TEST_F(MacroFiles, StayInTheirTextWhenAnotherFails) {
  Put("a.qzm", "EDITOR_CHANGED: { error(\"changed\"); }\n");
  Put("b.qzm",
      "ENTRY: { MacroEntryMenuTag(\"Write1\"); return; }\n"
      "ACTION: { SetSelText(\"one \"); SetSelText(\"two \"); return; }\n");
  EXPECT_TRUE(program.macros.RebuildMacros());
  const std::string file = Write("a.txt", "\n");
  program.files.opener.TabOpenFile(file, true);
  RunEvents();
  // The first SetSelText makes the handler in a.qzm fail while this action is still running. The
  // second must nevertheless go into the same document and not into the source that the error
  // points to.
  program.commands.Run("Write1");
  EXPECT_EQ(Line(), "one two ");
  EXPECT_EQ(GetDocumentFileName(*program.tabs.CurrentDocument()), file);
  EXPECT_NE(Messages().find("実行時エラー changed"), std::string::npos) << Messages();
}

// An edit by the handler of edits is an edit.
TEST_F(MacroFiles, RestWhenTheyRaiseTheirEventWithoutEnd) {
  // The handler edits the text and so raises its own event again, each time one level deeper,
  // until an overflow error ends it.
  Put("a.qzm",
      "dim count = 0;\nEDITOR_CHANGED: { count++; SetSelText(\"+\"); return; }\n"
      "ENTRY: { MacroEntryMenuTag(\"Count1\"); return; }\nACTION: { AppendMessage(str(count)); return; }\n");
  EXPECT_TRUE(program.macros.RebuildMacros());
  program.files.opener.TabOpenFile(Write("a.txt", "one\n"), true);
  // Three edits set off the handler, but the overflow may be shown once and not three times.
  for (int i = 0; i < 3; ++i) {
    program.tabs.CurrentDocument()->Window()->SetSelText("x");
    RunEvents();
  }
  EXPECT_EQ(dialogs.texts.size(), 1) << dialogs.texts.join(u'\n').toStdString();
  EXPECT_NE(Messages().find("オーバーフロー"), std::string::npos);
}

TEST_F(MacroFiles, NameBackups) {
  Put("a.qzm", R"(
dllimport("") reserved BackupSetEstimatedFileName(name as str);
FILE_BACKUP: { BackupSetEstimatedFileName("old\\a.old"); return; }
)");
  // The handler has to be loaded before the backup is made, as it is asked for the name at that
  // moment.
  EXPECT_TRUE(program.macros.RebuildMacros());
  const std::string file = Write("a.txt", "one");
  MakeBackupFile(file);
  // Cutting the five characters of a.txt leaves the folder with its slash. The name given by the
  // macro is thus taken from the folder of the file, its backslash parts folder and name, and the
  // folder old is created on the way.
  EXPECT_EQ(ReadWholeFile(file.substr(0, file.size() - 5) + "old/a.old"), "one");
}

TEST_F(MacroFiles, CompileOthers) {
  // Both units lie outside the scripts folder, so they are not loaded with the macros but compiled
  // by the action. The first calls greet from the second, which is not compiled yet when the first
  // is.
  const std::string first = Write("first.txt", "unit First;\nuses Second;\n@global\nRUN: { greet(); return; }\n");
  Write("second.txt", "unit Second;\n@global\n" + head.chopped(8) + "function greet() { AppendMessage(\"hello\"); }\n");
  // Compiling a file that does not exist still yields a handle, and the calls after it must cope
  // with that. A handle that has been destroyed is different: using it again is an error that ends
  // the action.
  Put("a.qzm", QByteArray(R"(
dllimport("") reserved DynamicMacroCompile(file as str, used as str) as int;
dllimport("") reserved DynamicMacroDestroy(macro as int);
dllimport("") reserved DynamicMacroParseResolved(macro as int) as int;
dllimport("") reserved DynamicMacroExecutable(macro as int) as int;
dllimport("") reserved DynamicMacroExecuteAt(macro as int, label as str) as int;
dllimport("") reserved DynamicMacroRecompileParse2PassAll() as int;
dllimport("") reserved TabNewFile(name as str, scratch as int) as int;
ENTRY: { MacroEntryMenuTag("Compile1"); return; }
ACTION: {
  dim missing = DynamicMacroCompile("FOLDER/none.txt", "");
  AppendMessage(str(DynamicMacroParseResolved(missing)) + str(DynamicMacroExecuteAt(missing, "RUN")));
  TabNewFile("", 1);  // events pass it over
  DynamicMacroDestroy(missing);
  dim first = DynamicMacroCompile("FOLDER/first.txt", "");  // uses the second
  dim second = DynamicMacroCompile("FOLDER/second.txt", "");
  AppendMessage(str(DynamicMacroExecutable(first)) + str(DynamicMacroRecompileParse2PassAll()) +
                str(DynamicMacroExecutable(first)));
  AppendMessage(str(DynamicMacroExecuteAt(first, "RUN")) + str(DynamicMacroExecuteAt(first, "NONE")));
  DynamicMacroDestroy(first);
  DynamicMacroDestroy(second);
  AppendMessage("last");
  DynamicMacroDestroy(second);
  AppendMessage("never");
}
)")
                   .replace("FOLDER", folder.path().toUtf8()));
  EXPECT_TRUE(program.macros.RebuildMacros());
  // Destroying the second unit twice fails on purpose, and Guard lets the test go on to read the
  // messages.
  Guard([&] { program.commands.Run("Compile1"); });
  const std::string file = ToUtf8(first).substr(0, first.rfind('/'));
  const std::string messages = Messages();
  // The missing file gives its message, then 0 for not resolved and -1 for not run. In 001 the
  // first unit is not executable, the second pass returns 0, and then the unit is executable.
  // After hello come 0 for the label that ran and -1 for the one that does not exist.
  EXPECT_EQ(messages.substr(0, messages.find("last")),
            "ファイル \"" + file + "/none.txt\" が存在しない。\r\n0-1\r\n001\r\nhello\r\n0-1\r\n");
  EXPECT_EQ(messages.find("never"), messages.npos);
}

TEST_F(MacroFiles, OneThatIsMissingHearsOfNothing) {
  Put("a.qzm", R"(
dllimport("") reserved DynamicMacroCompile(file as str, used as str) as int;
INITIALIZE: { DynamicMacroCompile("none.txt", ""); return; }
)");
  EXPECT_TRUE(program.macros.RebuildMacros());
  const std::string before = Messages();
  // The macro for the missing file has not been destroyed, so it is still there when the event
  // goes round. The messages are compared with those from before, since compiling may have left
  // some already.
  program.macros.ExecuteMacroEvent("TAB_ACTIVE_CHANGED");
  EXPECT_EQ(Messages(), before);
}

TEST_F(MacroFiles, AddToTheMenuBar) {
  // Index -1 gives the menu bar itself as the parent, so the sub-menu made under it appears as the
  // last entry of the bar.
  Put("a.qzm", R"(
dllimport("") reserved MainMenuGetHandle(index as int) as int;
dllimport("") reserved SubMenuCreate(parent as int, label as str) as int;
dllimport("") reserved SubMenuEntryCaption(item as int, caption as str);
INITIALIZE: {
  dim menu = SubMenuCreate(MainMenuGetHandle(-1), "");
  SubMenuEntryCaption(menu, "Mine");
  SubMenuEntryCaption(SubMenuCreate(menu, ""), "one");
  return;
}
)");
  // The events are served first, so that changes to the menu bar that are still waiting are seen.
  const auto last = [&] {
    RunEvents();
    return window.menuBar()->actions().last()->text().toStdString();
  };
  const std::string before = last();
  EXPECT_TRUE(program.macros.RebuildMacros());
  EXPECT_EQ(last(), "Mine");
  QFile::remove(Scripts() + u"/a.qzm"_s);
  EXPECT_TRUE(program.macros.RebuildMacros());
  // With its file gone, the macro must take its menu along, or the bar would grow with each
  // loading.
  EXPECT_EQ(last(), before);
}

TEST_F(MacroFiles, HaveItemsWithKeysAndCommands) {
  Put("a.qzm", R"(
dllimport("") reserved ToolBarAddMenuTag(tag as str);
dllimport("") reserved SubMenuCreate(parent as int, label as str) as int;
dllimport("") reserved SubMenuEntryShortCut(item as int, keys as str);
dllimport("") reserved SubMenuHookMenuTag(item as int, tag as str);
ENTRY: {
  MacroEntryMenuTag("Items1");
  ToolBarAddMenuTag("Items1");
  SubMenuEntryShortCut(SubMenuCreate(0, "ITEM"), "Ctrl+Alt+K");
  SubMenuHookMenuTag(SubMenuCreate(0, ""), "FileSave1");
  return;
}
ITEM: { SetSelText("one "); SetSelText("two"); return; }
)");
  // Counts the buttons of the whole window, so the numbers are of use only in comparison with one
  // another.
  const auto buttons = [&] {
    RunEvents();
    return window.findChildren<ToolButton*>().size();
  };
  EXPECT_TRUE(program.macros.RebuildMacros());
  const auto count = buttons();
  // The first item has no caption and shows as nothing but the space behind it. The second has
  // taken the caption of the command it is hooked to.
  EXPECT_EQ(Menu(), "a[ " + program.commands.FindMenuTag("FileSave1")->Caption().toStdString() + " ] ");
  program.files.opener.TabOpenFile(Write("a.txt", "\n"), true);
  RunEvents();
  EXPECT_TRUE(program.commands.RunShortCut(TextToShortCut("Ctrl+Alt+K")));
  EXPECT_EQ(Line(), "one two");
  // An item is one step to undo, just like the action of a macro: both parts of the text go at
  // once.
  program.commands.Run("EditUndo1");
  EXPECT_EQ(Line(), "");

  EXPECT_TRUE(program.macros.RebuildMacros());
  // Loading again must replace the button and not add a second one.
  EXPECT_EQ(buttons(), count);
  QFile::remove(Scripts() + u"/a.qzm"_s);
  EXPECT_TRUE(program.macros.RebuildMacros());
  // Without the file exactly one button is gone, and the key of its menu item no longer runs
  // anything.
  EXPECT_EQ(buttons(), count - 1);
  EXPECT_FALSE(program.commands.RunShortCut(TextToShortCut("Ctrl+Alt+K")));
}

}  // namespace vexlor
