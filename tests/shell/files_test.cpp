/*
 * Takes the window through the life of files: opening, saving, closing, history, dropping and
 * finding, each time in both ways of display. The tests write real files, run the program's own
 * operations and compare the row of tabs, the texts in the windows and the bytes on disk. Tabs()
 * puts the current tab in square brackets and the one used before it in round ones. Replies are
 * queued in dialogs.next before the call that asks, while dialogs.texts gathers what was asked, so
 * its size counts from the start of a test unless it is cleared. Lines end in CR LF inside a
 * window, whatever the file has.
 */
#include <sys/resource.h>

#include <csignal>
#include <fstream>

#include "controls/file_dialog.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/message_entry.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "files/history_tree.h"
#include "files/left_texts.h"
#include "foundation/file_helpers.h"
#include "main_window_fixture.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

using namespace std::chrono_literals;

// A kind of files without colours.
class PlainKind : public TVXFountain {
 public:
  using TVXFountain::TVXFountain;

 protected:
  std::unique_ptr<TFountainParser> NewParser() override { return nullptr; }
};

// In windows of their own, and in one place for all.
class FilesTest : public MainWindowTest, public testing::WithParamInterface<bool> {
 protected:
  // The way of display is set before a test opens its first document.
  FilesTest() { program.tabs.SetSingleDisplayMode(GetParam()); }
  // Writes each file anew with the fixture's usual text and opens them in this order, so the last
  // one ends up as the current tab. Events are handled before it returns, so that work put off by
  // the opening is done.
  void Open(std::initializer_list<const char*> names) {
    std::vector<std::string> files;
    for (const char* name : names) files.push_back(Write(name));
    int index = 0;
    program.files.opener.OpenFileList(files, index);
    RunEvents();
  }
  // Inserts at the caret, which stands at the start of a newly opened text: "A" turns "text" into
  // "Atext", and a second "A" gives "AAtext". It also activates the document, and so changes which
  // tab is current and which was before. The name must be that of an open tab.
  TMDIChildWrapper& Type(const char* name, const char* text) {
    TMDIChildWrapper& document = *Find(name);
    document.Activate();
    GetDocumentEditor(document).SetSelText(text);
    return document;
  }
  std::string Path(const char* name) { return FromUnicode(folder.filePath(QString::fromUtf8(name))); }
  std::string Text(const char* name) { return Find(name)->Lines().GetTextStr(); }

  DialogAnswers dialogs;
};

TEST_P(FilesTest, WhatCannotBeReadLeavesNoTabAndIsToldOnce) {
  // The length is given because the data begins with a zero byte, at which a plain string would
  // end.
  const std::string binary = Write("binary", QByteArray("\0\1\2\0x", 5));
  const std::string good = Write("good"), other = Write("other");
  QDir(folder.path()).mkdir(u"folder"_s);
  int index = 0;
  // Three of the five can't be opened, but one list gives one message. The two single openings
  // below add one each, which makes three.
  EXPECT_EQ(program.files.opener.OpenFileList({good, binary, Path("gone"), Path("folder"), other}, index), 2);
  EXPECT_EQ(Tabs(), "(good) [other] ");
  ASSERT_EQ(dialogs.texts.size(), 1);
  EXPECT_TRUE(dialogs.texts[0].contains(u"binary"_s));
  EXPECT_EQ(program.files.opener.TabOpenFile(binary, true), nullptr);
  EXPECT_EQ(program.files.opener.TabOpenFile(Path("gone"), true), nullptr);
  EXPECT_EQ(dialogs.texts.size(), 3);
  EXPECT_EQ(Tabs(), "(good) [other] ");
  EXPECT_EQ(ReadWholeFile(binary).size(), 5u);
  // One file is one tab, however it is written.
  EXPECT_EQ(program.files.opener.TabOpenFile(Path("folder/../good"), true), Find("good"));
  // A backslash is an ordinary character of a file name here, and doesn't separate folders.
  EXPECT_NE(program.files.opener.TabOpenFile(Write("back\\slash", "x"), true), nullptr);
  EXPECT_EQ(Text("back\\slash"), "x");
}

TEST_P(FilesTest, AScriptMayCloseAFileThatHasJustOpened) {
  struct Closer : ScriptEvents {
    explicit Closer(TAppTabControl& tabs) : tabs(tabs) {}
    void FireScriptEvent(const char*) override {}
    // Runs inside the opening of the file, so the document is gone before the opening call
    // returns. That call must not touch it afterwards.
    void ExecuteMacroEvent(const char* label) override {
      TMDIChildWrapper* document = tabs.CurrentDocument();
      if (label == std::string("EDITOR_LOADED") && GetDocumentFileName(*document).ends_with("b"))
        tabs.CloseDocument(document, Asking::Changes);
    }
    TAppTabControl& tabs;
  } script(program.tabs);
  program.host.events.scripts = &script;
  Open({"a", "b"});
  EXPECT_EQ(Tabs(), "[a] ");
  program.files.opener.TabOpenFile(Path("b"), true);
  EXPECT_EQ(Tabs(), "[a] ");
  // The host holds a plain pointer to an object of this test, so it is taken back before the
  // object goes.
  program.host.events.scripts = nullptr;
}

TEST_P(FilesTest, AllTextsAreSavedWhateverAScriptClosesMeanwhile) {
  Open({"a", "b", "c"});
  Type("b", "B");
  Type("c", "C");
  struct Script : ScriptEvents {
    void FireScriptEvent(const char*) override {}
    void ExecuteMacroEvent(const char* label) override {
      if (label == std::string("EDITOR_SAVED")) saved();
    }
    std::function<void()> saved;
  } script;
  // Closes an unchanged tab while the saving goes from text to text. The tabs behind it move up by
  // one, c from index 2 to 1, and must not be passed over for that. When the second text is saved,
  // a is gone already and null is handed over.
  script.saved = [this] { program.files.closer.TabClose(Find("a"), Asking::Changes); };
  program.host.events.scripts = &script;
  EXPECT_TRUE(program.files.saver.MenuFileSaveAll());
  program.host.events.scripts = nullptr;
  EXPECT_EQ(Find("a"), nullptr);
  EXPECT_EQ(ReadWholeFile(Path("b")), "Btext\n");
  EXPECT_EQ(ReadWholeFile(Path("c")), "Ctext\n");
}

TEST_P(FilesTest, OneAnswerHoldsForAllFilesThatWereChangedOutside) {
  Open({"a", "b", "c"});
  for (const char* name : {"a", "b", "c"}) {
    Find(name)->Activate();
    const std::string path = Write(name, "changed outside\n");
    // The time is set ahead, since two writings in quick succession could otherwise bear the same
    // time and the change would go unseen.
    std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
  }
  dialogs.next = {u"すべてはい"_s};
  program.tabs.CheckTimeStamps(false);
  EXPECT_EQ(dialogs.texts.size(), 1);
  for (const char* name : {"a", "b", "c"}) EXPECT_EQ(Text(name), "changed outside\r\n");
}

TEST_P(FilesTest, WhoHasRefusedALogThatGrowsIsAskedWhenHeComesBack) {
  Open({"log"});
  dataModule.SetNotifyFilesBackground(true);
  dialogs.next = {u"いいえ"_s, u"いいえ"_s, u"いいえ"_s};
  // The first change brings the question. After the refusal the file grows once more, and no
  // second question comes.
  for (const char* lines : {"text\n1\n", "text\n1\n2\n"}) {
    Write("log", lines);
    program.files.saver.CheckFiles();
  }
  EXPECT_EQ(dialogs.texts.size(), 1);
  Find("log")->AskAgain();
  program.files.saver.CheckFiles();
  EXPECT_EQ(dialogs.texts.size(), 2);
  // Or when a tool of his has written it.
  Write("log", "new\n");
  // This check asks again by itself, without AskAgain().
  program.files.saver.TabCheckFileUpdates();
  EXPECT_EQ(dialogs.texts.size(), 3);
}

TEST_P(FilesTest, SavingTellsThatNoWritesOverOutsideChanges) {
  Open({"a"});
  const auto changeOutside = [&] {
    const std::string path = Write("a", "theirs\n");
    std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() + std::chrono::seconds(5));
  };
  // "No" refuses to load their text, and the saving then goes on over it. The question has to say
  // so. The caret stays behind the first "A", so the second round writes "AAtext".
  for (const bool all : {false, true}) {
    Type("a", "A");
    changeOutside();
    dialogs.next = {u"いいえ"_s};
    EXPECT_TRUE(all ? program.files.saver.SaveAllTexts() : program.files.saver.MenuFileSave());
    EXPECT_TRUE(dialogs.texts.last().contains(u"上書きして保存"_s));
    EXPECT_EQ(ReadWholeFile(Path("a")), all ? "AAtext\n" : "Atext\n");
  }
  // Here nothing is being saved, so the same answer leaves the file alone, and the question
  // doesn't speak of overwriting.
  changeOutside();
  dialogs.next = {u"いいえ"_s};
  program.tabs.CheckTimeStamps(false);
  EXPECT_FALSE(dialogs.texts.last().contains(u"上書きして保存"_s));
  EXPECT_EQ(ReadWholeFile(Path("a")), "theirs\n");
}

TEST_P(FilesTest, TheClockSavesWhatNeedsNoAnswer) {
  Open({"plain", "shift_jis", "locked", "changed", "deleted", "no backup"});
  for (const char* name : {"plain", "shift_jis", "locked", "changed", "deleted", "no backup"}) Type(name, "A");
  program.settings.Environment().GetElement("AutoSave", true)->WriteBool("OriginalBackup", true);
  // A folder that already has the name of the backup keeps the backup from being written. The file
  // is then not saved either.
  std::filesystem::create_directory(Path("no backup.~"));
  Find("shift_jis")->SetCharCode(JConvert::JCI_SJIS);
  // Shift-JIS has no such letter, so saving would lose it, and that is for the user to decide.
  Type("shift_jis", FromUnicode(u"é").c_str());
  std::filesystem::permissions(Path("locked"), std::filesystem::perms::owner_read);
  Write("changed", "theirs");
  std::filesystem::last_write_time(Path("changed"), std::filesystem::file_time_type::clock::now() + 5s);
  std::filesystem::remove(Path("deleted"));
  program.files.saver.AutoSave();
  EXPECT_TRUE(dialogs.texts.empty());
  EXPECT_EQ(ReadWholeFile(Path("plain")), "Atext\n");
  for (const char* name : {"shift_jis", "locked", "no backup"}) EXPECT_EQ(ReadWholeFile(Path(name)), "text\n") << name;
  EXPECT_EQ(ReadWholeFile(Path("changed")), "theirs");
  EXPECT_FALSE(std::filesystem::exists(Path("deleted")));
  // What was passed over still counts as changed, so that closing asks about it and a later saving
  // can write it.
  for (const char* name : {"shift_jis", "locked", "changed", "deleted", "no backup"})
    EXPECT_TRUE(Find(name)->Window()->GetModified()) << name;
}

TEST_P(FilesTest, SavingAsReplacesAnotherTabOnlyWhenTheFileIsWritten) {
  Open({"a", "b"});
  Type("a", "A");
  Type("b", "B");
  TMDIChildWrapper& document = *Find("a");
  const std::string target = Path("b");

  // Enter takes the button that the question offers first, and that one leaves the other tab
  // alone.
  dialogs.next = {u"Enter"_s};
  EXPECT_FALSE(program.files.saver.SaveWindowAs(*document.Window(), target));
  // As on a full disk.
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // With a limit of zero bytes a write to a file fails. The hard limit stays as it was, for
  // without it the soft one could not be raised again.
  const rlimit none{0, before.rlim_max};
  // Going over the limit also sends this signal, which would end the program unless ignored.
  // Ignored, it leaves the write with an error.
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &none);
  dialogs.next = {u"OK"_s};
  EXPECT_FALSE(Guard([&] { EXPECT_FALSE(program.files.saver.SaveWindowAs(*document.Window(), target)); }));
  setrlimit(RLIMIT_FSIZE, &before);
  EXPECT_FALSE(Guard([&] { EXPECT_FALSE(program.files.saver.SaveWindowAs(*document.Window(), Path("no folder/b"))); }));
  // After the refusal, the failed write and the missing folder, both tabs have their names and
  // texts, and the target holds its old bytes.
  EXPECT_EQ(Tabs(), "(a) [b] ");
  EXPECT_EQ(Text("a"), "Atext\r\n");
  EXPECT_EQ(Text("b"), "Btext\r\n");
  EXPECT_EQ(ReadWholeFile(target), "text\n");
  EXPECT_TRUE(document.Window()->GetModified());

  dialogs.next = {u"OK"_s};
  EXPECT_TRUE(program.files.saver.SaveWindowAs(*document.Window(), target));
  // The saved document now bears the name b, and the tab that had it before shows the same text.
  // Neither counts as changed, and the file a stays on disk as it was.
  EXPECT_EQ(Tabs(), "(b) [b] ");
  EXPECT_EQ(ReadWholeFile(target), "Atext\n");
  EXPECT_EQ(program.tabs.Document(1)->Lines().GetTextStr(), "Atext\r\n");
  EXPECT_FALSE(program.tabs.IsAnyModified());
  EXPECT_EQ(ReadWholeFile(Path("a")), "text\n");
}

// A copy of a file that others may not write is there to be changed; what the user has locked stays so.
TEST_P(FilesTest, ACopyOfAProtectedFileCanBeChanged) {
  std::filesystem::permissions(Write("theirs"), std::filesystem::perms::owner_read);
  Open({"mine"});
  int index = 0;
  program.files.opener.OpenFileList({Path("theirs")}, index);
  // One document is locked by the rights of its file, the other by the user. Only the first lock
  // ends with the copy.
  MakeDocumentReadOnly(*Find("mine"));
  for (const char* name : {"theirs", "mine"}) {
    TMDIChildWrapper& document = *Find(name);
    document.Activate();
    EXPECT_TRUE(IsDocumentReadOnly(document));
    EXPECT_TRUE(program.files.saver.SaveWindowAs(*document.Window(), Path(name) + " copy"));
    EXPECT_EQ(IsDocumentReadOnly(document), name == std::string("mine"));
  }
  // So can the file itself when the user takes the protection away, in both halves of its window.
  program.files.opener.OpenFileList({Path("theirs")}, index = 0);
  TMDIChild& window = *Find("theirs")->Window();
  // Two editors show the text now, and each has a lock of its own to be lifted.
  window.SetSplit(SplitMode::Stacked);
  dialogs.next = {u"はい"_s};
  EXPECT_TRUE(window.Save());
  for (const TEditor* pane : window.Panes()) EXPECT_FALSE(pane->ReadOnly());
}

TEST_P(FilesTest, ATabThatTakesTheSavedTextOverStaysBehind) {
  Open({"a", "b"});
  TMDIChildWrapper& document = Type("b", "B");
  dialogs.next = {u"OK"_s};
  EXPECT_TRUE(program.files.saver.SaveWindowAs(*document.Window(), Path("a")));
  EXPECT_EQ(Tabs(), "(a) [a] ");
  // The window that was saved stays in front, although the other tab has just received a new text.
  EXPECT_EQ(program.tabs.CurrentDocument(), &document);
  program.tabs.ActivateDocument(0);
  EXPECT_EQ(program.tabs.CurrentDocument()->Lines().GetTextStr(), "Btext\r\n");
  // In one place for all there is no sub-window per document to compare, so this is asked only
  // when they have windows of their own.
  if (!GetParam()) EXPECT_EQ(window.MdiArea()->activeSubWindow(), program.tabs.CurrentDocument()->Window());
}

TEST_P(FilesTest, ACancelledQuestionClosesNothing) {
  Open({"a", "b", "c"});
  Type("a", "A");
  Type("c", "C");
  program.tabs.ActivateDocument(1);
  // The first answer gives up the changes in a, the second cancels. Since a is still there, with
  // its "A", nothing is closed before the last question is answered.
  dialogs.next = {u"いいえ"_s, u"キャンセル"_s};
  EXPECT_FALSE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(Tabs(), "a [b] (c) ");
  // The right side comes first; a refusal there spares the left.
  dialogs.next = {u"キャンセル"_s};
  EXPECT_FALSE(program.files.closer.CloseOtherTabs(1));
  EXPECT_EQ(Tabs(), "a [b] (c) ");
  EXPECT_EQ(Text("a"), "Atext\r\n");

  // Two windows on one text are one question, and its answer counts for both.
  program.files.opener.OpenInNewWindow(*Find("a"), 1);
  // Cleared so that the count below covers this closing alone. There are three windows with
  // changes but two texts: a is saved by the first answer, c given up by the second, and b is
  // unchanged and not asked about.
  dialogs.texts.clear();
  dialogs.next = {u"はい"_s, u"いいえ"_s};
  EXPECT_TRUE(program.files.closer.MenuFileCloseNoProjectFiles());
  EXPECT_EQ(dialogs.texts.size(), 2);
  EXPECT_EQ(Tabs(), "");
  EXPECT_EQ(ReadWholeFile(Path("a")), "Atext\n");
  EXPECT_EQ(ReadWholeFile(Path("c")), "text\n");
}

TEST_P(FilesTest, ClosingAllAsksAboutEachTextWhateverScriptsClose) {
  Open({"a", "b", "c"});
  Type("b", "B");
  Type("c", "C");
  // While the first question stands, the tabs behind it move up.
  QTimer script;
  // Runs in the event loop of the question about b. When a closes there, b moves to index 0 and c
  // to 1. Going on by index would miss c and lose its changes.
  QObject::connect(&script, &QTimer::timeout, [&] {
    if (TMDIChildWrapper* a = Find("a"); a && QApplication::activeModalWidget())
      program.files.closer.TabClose(a, Asking::Changes);
  });
  script.start(0);
  dialogs.next = {u"いいえ"_s, u"キャンセル"_s};
  EXPECT_FALSE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(dialogs.texts.size(), 2);
  EXPECT_NE(Find("c"), nullptr);
  script.stop();

  // The first of two windows on a text is still there for a moment after it has closed.
  program.files.opener.OpenInNewWindow(*Find("c"), 1);
  // The other window still holds the changed text, so this closing asks nothing. The two questions
  // that follow, about b and c, bring the count from two to four.
  EXPECT_TRUE(program.files.closer.TabClose(Find("c"), Asking::Changes));
  dialogs.next = {u"いいえ"_s, u"キャンセル"_s};
  EXPECT_FALSE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(dialogs.texts.size(), 4);
}

TEST_P(FilesTest, ClosingAllSavesWhatAMacroHasEditedMeanwhile) {
  Open({"a", "b", "c"});
  for (const char* name : {"a", "b", "c"}) Type(name, "1");
  QTimer macro;
  std::string edits;
  QObject::connect(&macro, &QTimer::timeout, [&] {
    if (!QApplication::activeModalWidget()) return;
    // Each edit is noted here too, as the number of ticks during a question isn't known
    // beforehand. The file must hold "1", then as many "2" as were typed, then the old text.
    edits += "2";
    for (const char* name : {"a", "b"}) GetDocumentEditor(*Find(name)).SetSelText("2");
  });
  macro.start(0);
  // While the question about c stands, the macro still edits a and b, which have been answered
  // already. Their saving must therefore come after the last question, and without asking again.
  dialogs.next = {u"はい"_s, u"はい"_s, u"すべていいえ"_s};
  EXPECT_TRUE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(dialogs.texts.size(), 3) << "however often it edits";
  for (const char* name : {"a", "b"}) EXPECT_EQ(ReadWholeFile(Path(name)), "1" + edits + "text\n");
  EXPECT_EQ(ReadWholeFile(Path("c")), "text\n");
  // The timer goes on ticking, so the edits are cut off before the files are opened again.
  macro.disconnect();

  // One that has closed is there no more for macros.
  Open({"a", "b", "c"});
  for (const char* name : {"b", "c"}) Type(name, "3");
  std::string left;
  QObject::connect(&macro, &QTimer::timeout, [&] {
    // Looks once, while the second question of this closing stands. By then b has been saved and
    // closed, so a and c are what a macro can find. The last letter of the path is the whole name
    // here.
    if (dialogs.texts.size() == 4 && QApplication::activeModalWidget() && left.empty())
      for (int i = 0; i < program.tabs.Count(); ++i) left += GetDocumentFileName(*program.tabs.Document(i)).back();
  });
  macro.start(0);
  dialogs.next = {u"はい"_s, u"はい"_s};
  EXPECT_TRUE(program.files.closer.CloseOtherTabs(0));
  EXPECT_EQ(left, "ac");
}

TEST_P(FilesTest, ScratchTextsStayUnlessTheUserGivesThemUp) {
  Open({"a", "b"});
  Find("a")->SetScratch(true);
  dialogs.next = {u"キャンセル"_s};
  EXPECT_FALSE(program.files.closer.MenuFileCloseAll(true));
  // For a scratch text, Enter means that it stays. The closing still counts as done: b is gone,
  // and a is the tab that is left.
  dialogs.next = {u"Enter"_s};
  EXPECT_TRUE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(Tabs(), "[a] ");
  // Also one that is closed alone, by the menu, its window's own button or the history.
  dialogs.next = {u"いいえ"_s, u"いいえ"_s, u"いいえ"_s};
  EXPECT_FALSE(program.files.closer.MenuFileClose());
  Find("a")->Window()->close();
  program.files.history.Tree().OnCloseFile(Path("a"));
  EXPECT_EQ(Tabs(), "[a] ");
  // While the question stands, no script closes it.
  QTimer script;
  QObject::connect(&script, &QTimer::timeout, [&] {
    // The tab is already being closed by the call that asks, so a second closing from within is
    // turned down.
    if (QApplication::activeModalWidget()) EXPECT_FALSE(program.files.closer.TabClose(Find("a"), Asking::Changes));
  });
  script.start(0);
  dialogs.next = {u"いいえ"_s};
  EXPECT_FALSE(program.files.closer.MenuFileClose());
  script.stop();
  RunEvents();
  EXPECT_EQ(Tabs(), "[a] ");
  dialogs.next = {u"はい"_s};
  EXPECT_TRUE(program.files.closer.MenuFileCloseAll(true));
  EXPECT_EQ(Tabs(), "");
}

TEST_P(FilesTest, GoesOnWithWhatAnEndedProgramHasLeft) {
  // These three will meet an unchanged file, a newer one and none. With the three opened below,
  // six texts are left behind, numbered 0 to 5.
  Open({"same", "changed", "deleted"});
  for (const char* name : {"same", "changed", "deleted"}) Type(name, FromUnicode(u"é").c_str());
  GetDocumentEditor(*program.files.opener.TabNewFile("new", -1, {}, true)).SetSelText("typed");
  Find("new")->SetCharCode(JConvert::JCI_UTF16BE);
  program.files.opener.TabOpenFile(Write("recoded"), true);
  // Changes the code and the line end, but not one letter of the text.
  program.files.ConvertDocument(JConvert::JCI_UTF16BE, JConvert::JRI_LF);
  // Its line ends go with the lines.
  program.files.opener.TabOpenFile(Write("mixed", "1\r\n2\n3\n4\r\n5\n"), true);
  TEditor& mixed = GetDocumentEditor(*Find("mixed"));
  // Three characters are the "1" with its CR LF. After the deletion, row 2, counted from 0, is the
  // "4", so the new line goes before it. It ends in a bare line feed, while "4" keeps its CR LF.
  mixed.SetSelLength(3);
  mixed.SetSelText("");
  mixed.SetRowCol({2, 0});
  mixed.SetSelText("new\r\n");
  const auto written = [&](const char* name) {
    EXPECT_TRUE(Find(name)->Window()->SaveToFile(Path("copy")));
    return ReadWholeFile(Path("copy"));
  };
  const std::string newBefore = written("new");
  EXPECT_EQ(written("mixed"), "2\n3\nnew\n4\r\n5\n");
  // Also with lines that float.
  mixed.SetRowCol({1, 0});
  mixed.SetSelLength(3);
  // While the lines float, the text goes in as a line of its own, and the selected "3" stays
  // behind it instead of being replaced.
  Find("mixed")->Group()->SetFloating(*Find("mixed")->Window(), true);
  mixed.SetSelText("floating\r\n");
  // Passed by reference, the number shows how far the leaving has come, so that another attempt
  // can begin after the text at which the first one broke off.
  int next = 0;
  program.files.saver.LeaveTexts(next);
  // This program's own are locked, as long as it runs.
  for (const LeftFile& file : TakeLeftFiles()) FAIL() << file->fileName().toStdString();
  const std::filesystem::path state(ToUtf8(UserStatePath()));
  for (const char* number : {"0", "1", "2", "3", "4", "5"}) {
    const std::string name = "unsaved." + std::to_string(getpid()) + ".000" + number;
    // Copies under another name stand for those of a program that has ended, as this one's own
    // can't be taken up while it runs.
    std::filesystem::copy(state / name, state / ("unsaved.ended." + std::string(number)));
  }
  // A file that was broken off in the middle must not keep the six others from coming back.
  std::ofstream(state / "unsaved.killed") << "half";
  program.files.saver.ForgetLeftTexts();
  dialogs.next = {u"すべていいえ"_s, u"いいえ"_s};
  ASSERT_TRUE(program.files.closer.MenuFileCloseAll(true));
  // The file changes between the end of the one program and the start of the next. The text taken
  // up must not write over it.
  Write("changed", "theirs");
  std::filesystem::last_write_time(Path("changed"), std::filesystem::file_time_type::clock::now() + 5s);
  std::filesystem::remove(Path("deleted"));

  program.files.saver.TakeUpTexts();
  RunEvents();
  EXPECT_EQ(ReadWholeFile(Path("changed")), "theirs");
  for (const char* name : {"same", "changed", "deleted"}) {
    EXPECT_EQ(Text(name), FromUnicode(u"étext\r\n")) << name;
    // Only where the file is as it was does the text keep its name. The other two come back
    // untitled, so that a plain saving can't replace a newer file or bring a deleted one back.
    EXPECT_EQ(Find(name)->IsUntitled(), name != std::string("same"));
    EXPECT_TRUE(Find(name)->HasUnsavedText());
  }
  EXPECT_EQ(written("new"), newBefore);
  // The text was never edited, so undo has nothing to take back. What is unsaved is the new code,
  // and that remains.
  GetDocumentEditor(*Find("recoded")).Undo();
  EXPECT_TRUE(Find("recoded")->HasUnsavedText());
  EXPECT_EQ(Find("recoded")->GetCharCode(), JConvert::JCI_UTF16BE);
  EXPECT_EQ(written("mixed"), "2\nfloating\n3\nnew\n4\r\n5\n");
  // One step leads from the text that was left to the one in the file, with its mixed line ends,
  // however many edits lay between them.
  GetDocumentEditor(*Find("mixed")).Undo();
  EXPECT_EQ(written("mixed"), "1\r\n2\n3\n4\r\n5\n");
  Find("same")->Activate();
  GetDocumentEditor(*Find("same")).Undo();
  EXPECT_EQ(Text("same"), "text\r\n");
  ASSERT_EQ(dialogs.texts.size(), 3);
  program.files.saver.ForgetLeftTexts();
  // The files are used up, so the next start finds nothing to offer again.
  EXPECT_TRUE(TakeLeftFiles().empty());
}

TEST_P(FilesTest, NothingIsLeftOnceAllIsSaved) {
  Open({"a", "b"});
  for (const char* name : {"a", "b"}) Type(name, "A");
  ASSERT_TRUE(program.project.SaveProject(Path("x.qzp")));
  // The length counts 16 letters and the zero byte, which would be cut off otherwise.
  for (const std::string& text : {std::string("kept by the desktop"), std::string("with a zero byte\0", 17)}) {
    TMDIChildWrapper& scratch = *program.files.opener.TabNewFile(text.substr(0, 4), -1, {}, true);
    scratch.SetScratch(true);
    GetDocumentEditor(scratch).SetSelText(text);
  }
  int next = 0;
  program.files.saver.LeaveTexts(next);
  const std::string left = UserStatePath() + "unsaved." + std::to_string(getpid()) + ".0000";
  program.tabs.ActivateDocument(0);
  EXPECT_TRUE(program.files.saver.MenuFileSave());
  // One text is saved, but b is still changed, so the files remain.
  EXPECT_TRUE(FileExists(left));
  program.files.saver.LeaveTexts(next = 1);  // after a crash at the first
  EXPECT_TRUE(FileExists(left));
  EXPECT_TRUE(program.files.saver.SaveAllTexts());
  // With a and b saved the files go, although both scratch texts are still open and in no file.
  EXPECT_FALSE(FileExists(left));
  EXPECT_TRUE(program.project.NewProject());
}

TEST_P(FilesTest, TabsAreSortedAndMoved) {
  Open({"b/2", "a/9", "b/1", "a/10"});
  program.tabs.ActivateDocument(0);
  program.tabs.SortByName();
  // Names are compared as text, so "10" comes before "2". By full path the folder decides first,
  // and both files in a come before those in b.
  EXPECT_EQ(Tabs(), "1 (10) [2] 9 ");
  program.tabs.SortByFullPath();
  EXPECT_EQ(Tabs(), "(10) 9 1 [2] ");
  // The first number is the place to go to, the second the tab that moves, and the last says
  // whether it lands before or behind that place. Here tab 0 goes before tab 3; the next call puts
  // tab 3 behind tab 0.
  program.tabs.MoveTabTo(3, 0, true);
  EXPECT_EQ(Tabs(), "9 1 (10) [2] ");
  program.tabs.MoveTabTo(0, 3, false);
  EXPECT_EQ(Tabs(), "9 [2] 1 (10) ");
  // The two tabs at the ends stay, and only what lies between them, here "1", is closed.
  EXPECT_TRUE(program.files.closer.MenuFileCloseBetweenTabsFromActiveToOldActive());
  EXPECT_EQ(Tabs(), "9 [2] (10) ");
}

TEST_P(FilesTest, TheTabBeforeIsAnotherOneAfterClosing) {
  Open({"a", "b", "c", "d"});
  program.files.closer.MenuFileClose();
  // The tab before was c's predecessor b, not the closed d. From then on the command goes back and
  // forth between two open tabs.
  program.tabs.ActivateOldActive();
  EXPECT_EQ(Tabs(), "a [b] (c) ");
  program.tabs.ActivateOldActive();
  EXPECT_EQ(Tabs(), "a (b) [c] ");
}

TEST_P(FilesTest, TheHistoryKnowsTheOrderOfUse) {
  HistoryTree& history = program.files.history.Tree();
  const auto entries = [&] {
    std::string names;
    for (int i = 0; i < history.topLevelItem(0)->childCount(); ++i)
      names += history.topLevelItem(0)->child(i)->text(0).toStdString() + " ";
    return names;
  };
  Open({"a", "b", "c", "d"});
  for (const char* name : {"a", "b", "c", "d", "a"}) program.files.history.UpdateFileHistory(true, true, Find(name));
  // The last used comes first. The second use of a moves its entry to the front instead of adding
  // another.
  EXPECT_EQ(entries(), "a d c b ");
  program.files.closer.TabClose(Find("c"), Asking::Changes);
  program.tabs.ActivateDocument(0);
  RunEvents();
  // Goes to the next older entry whose file is open: from a to d, then past the closed c to b, and
  // from the end round to a again. -1 goes the other way.
  program.files.history.RollHistory(1);
  EXPECT_EQ(Tabs(), "(a) b [d] ");
  program.files.history.RollHistory(1);
  EXPECT_EQ(Tabs(), "a [b] (d) ");
  program.files.history.RollHistory(1);
  EXPECT_EQ(Tabs(), "[a] (b) d ");
  program.files.history.RollHistory(-1);
  EXPECT_EQ(Tabs(), "(a) [b] d ");
  // Walking through the list doesn't count as use, or the order would change under the user's
  // feet.
  EXPECT_EQ(entries(), "a d c b ");
}

TEST_P(FilesTest, TheHistoryKeepsTheKeyboardWhileItClosesFiles) {
  ShowActive();
  Open({"a", "b", "c"});
  for (const char* name : {"a", "b", "c"}) program.files.history.UpdateFileHistory(true, true, Find(name));
  HistoryTree& history = program.files.history.Tree();
  history.expandAll();
  program.commands.FindMenuTag("WindowHistory1")->Execute();
  ASSERT_TRUE(history.hasFocus());
  for (const char* left : {"a [b] ", "[a] "}) {
    // The top entry is c at first. Closing takes the entry away as well, so the same place holds b
    // in the second round.
    history.setCurrentItem(history.topLevelItem(0)->child(0));
    QKeyEvent press(QEvent::KeyPress, Qt::Key_Delete, Qt::ShiftModifier);
    QCoreApplication::sendEvent(&history, &press);
    EXPECT_EQ(Tabs(), left);
    // The tab that becomes current would otherwise draw the keyboard to its editor, and the next
    // key would go into a text.
    EXPECT_TRUE(history.hasFocus());
  }
}

TEST_P(FilesTest, TheHistoryOpensFilesAsTheyWereAndMessagesAsDocuments) {
  HistoryTree& history = program.files.history.Tree();
  const auto press = [&](QTreeWidgetItem* item, int key) {
    history.setCurrentItem(item);
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier);
    QApplication::sendEvent(&history, &event);
  };
  Open({"a"});
  GetDocumentEditor(*Find("a")).SetReadOnly(true);
  program.files.history.UpdateFileHistory(true, true);
  program.files.closer.MenuFileClose();
  EXPECT_EQ(Tabs(), "");
  press(history.FindFile(Path("a")), Qt::Key_Return);
  ASSERT_EQ(Tabs(), "[a] ");
  EXPECT_TRUE(GetDocumentEditor(*Find("a")).ReadOnly());
  // Without Shift the key removes the entry alone; the tab of the file stays open, as the row of
  // tabs below shows.
  press(history.FindFile(Path("a")), Qt::Key_Delete);
  EXPECT_EQ(history.FindFile(Path("a")), nullptr);

  auto* message = new TBoldMessageObject(program.host, "a(1): error", 1, 1, Path("a"), 1, false);
  history.StoreMessages("build", {message});
  history.StoreMessages("other", {message});
  // A list under a known name replaces the former one, so there are still two names, and "build"
  // now has two lines.
  history.StoreMessages("build", {message, message});
  // Gives up this test's own reference. The messages are still read below, so the history holds
  // them by itself.
  message->Release();
  EXPECT_EQ(history.MessageNames(), (std::vector<std::string>{"build", "other"}));
  press(history.topLevelItem(1)->child(0), Qt::Key_Return);
  ASSERT_EQ(Tabs(), "(a) [build.tag] ");
  EXPECT_EQ(Text("build.tag"), "a(1): error\r\na(1): error\r\n");
  EXPECT_TRUE(Find("build.tag")->Group()->TagJumpMode());
  // It can be opened again, so it closes without a question, alone or with others.
  EXPECT_TRUE(program.files.closer.MenuFileClose());
  EXPECT_EQ(Tabs(), "[a] ");
  press(history.topLevelItem(1)->child(0), Qt::Key_Return);
  EXPECT_TRUE(program.files.closer.CloseOtherTabs(0));
  EXPECT_EQ(Tabs(), "[a] ");

  // All of them go only when the user says so.
  dialogs.next = {u"いいえ"_s, u"はい"_s};
  press(history.topLevelItem(1), Qt::Key_Delete);
  EXPECT_EQ(history.MessageNames().size(), 2);
  press(history.topLevelItem(1), Qt::Key_Delete);
  EXPECT_TRUE(history.MessageNames().empty());
}

TEST_P(FilesTest, DroppedFoldersGiveTheirFiles) {
  Write("dropped/b");
  Write("dropped/a");
  // Neither the hidden file nor the one in the folder below gets a tab, and the web address among
  // the dropped items is passed over.
  Write("dropped/.hidden");
  Write("dropped/sub/c");
  QMimeData data;
  data.setUrls({QUrl::fromLocalFile(folder.filePath(u"dropped"_s)), QUrl::fromLocalFile(ToUnicode(Write("z"))),
                QUrl(u"https://example.org/x"_s)});
  // Of several kinds of files the user chooses some; those that are there are checked.
  QTimer proceed;
  QObject::connect(&proceed, &QTimer::timeout, [] {
    auto* filter = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (filter && filter->objectName() == u"DragFilterDlg") filter->accept();
  });
  proceed.start(5);
  QDropEvent event({}, Qt::CopyAction, &data, Qt::LeftButton, {});
  // Called through QObject, where event() is public, since widgets make it protected.
  static_cast<QObject&>(window).event(&event);
  EXPECT_EQ(Tabs(), "a (b) [z] ");
  // A name in Shift-JIS, as an old archive leaves it.
  const std::string oldName = folder.path().toStdString() + "/\x8A\xBF";
  std::ofstream(oldName) << "old";
  // The two bytes are no valid UTF-8, so the name can't pass through ordinary text and is given
  // byte by byte in the address.
  data.setUrls({QUrl::fromEncoded("file://" + folder.path().toUtf8() + "/%8A%BF")});
  // What the other program believes to be moved, it deletes.
  QDropEvent again({}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, Qt::ShiftModifier);
  static_cast<QObject&>(window).event(&again);
  // The drop allows moving and Shift asks for it, but the answer has to be a copy, or the file
  // would vanish while it is open.
  EXPECT_EQ(again.dropAction(), Qt::CopyAction);
  RunEvents();
  ASSERT_EQ(program.tabs.Count(), 4);
  EXPECT_EQ(program.tabs.CurrentDocument()->Lines().GetTextStr(), "old");
  program.files.closer.MenuFileClose();
  std::remove(oldName.c_str());
  // A project can also be looked at as a text.
  dialogs.next = {u"いいえ"_s};
  int index = 3;
  EXPECT_EQ(program.files.opener.OpenFileList({Write("p.qzp")}, index), 1);
  EXPECT_EQ(Tabs(), "a b (z) [p.qzp] ");
}

TEST_P(FilesTest, CodeAndLineEndChangeWithTheNextSaving) {
  int index = 0;
  program.files.opener.OpenFileList({Write("text", "\x93\xFA\x96\x7B\r\n")}, index);
  TAction& utf8 = *program.commands.ActionList1.Find("CodeConvertUTF8LF1");
  TAction& present = *program.commands.ActionList1.Find("CodeConvertSJISCRLF1");
  // The mark follows the current document only when the action is updated, so this comes before
  // each look at it.
  present.Update();
  EXPECT_TRUE(present.Checked());
  EXPECT_TRUE(present.Execute());
  // Choosing the code that the text already has is no change.
  EXPECT_FALSE(program.tabs.IsAnyModified());
  EXPECT_TRUE(utf8.Execute());
  utf8.Update();
  EXPECT_TRUE(utf8.Checked());
  EXPECT_TRUE(program.tabs.IsAnyModified());
  // Until now the file has had its Shift-JIS bytes; the saving writes UTF-8 with bare line feeds.
  EXPECT_TRUE(program.files.saver.MenuFileSave());
  EXPECT_EQ(ReadWholeFile(Path("text")), u"日本\n"_s.toStdString());
}

TEST_P(FilesTest, KindsOfFilesFilterDialogsAndPairSourcesWithHeaders) {
  auto kind = MakeFountain<PlainKind>(&program.host.editorProps);
  kind->Caption = "Code";
  kind->FileExtList.Assign({".c", ".cpp", ".h", ".hpp"});
  kind->SourceExts.Assign({".c", ".cpp"});
  kind->HeaderExts.Assign({".h", ".hpp"});
  kind->HasHeader = true;
  TBriskSaveDialog dialog;
  dialog.SetFileName("a.h");
  program.files.opener.SetFileTypeFilters(dialog);
  EXPECT_EQ(dialog.Filter,
            FromUnicode(u"判別可能な全ての形式 (*.c;*.cpp;*.h;*.hpp;*.tag)|*.c;*.cpp;*.h;*.hpp;*.tag|"
                        u"Code ソース (*.c;*.cpp)|*.c;*.cpp|Code ヘッダ (*.h;*.hpp)|*.h;*.hpp|"
                        u"Code ファイル (*.c;*.cpp;*.h;*.hpp)|*.c;*.cpp;*.h;*.hpp|タグファイル (*.tag)|*.tag|"
                        u"すべてのファイル (*.*)|*.*"));
  // Filters count from 1: all known forms, sources, then headers. The third fits the name "a.h".
  EXPECT_EQ(dialog.FilterIndex, 3u);

  Open({"elsewhere/x.h", "x.cpp"});
  // With no header beside the source, an open one of the same name from another folder will do.
  EXPECT_EQ(program.files.opener.FindSourceHeaderCounterpart(), Find("x.h"));
  Write("x.hpp");
  // A header in the source's own folder goes before the open one elsewhere, though it must be
  // opened first and its extension stands later in the list.
  EXPECT_EQ(program.files.opener.FindSourceHeaderCounterpart(), Find("x.hpp"));
  EXPECT_EQ(Tabs(), "x.h (x.cpp) [x.hpp] ");
  // The kind belongs to this test, so the documents that use it go before it does, including what
  // is deleted only with the next events.
  program.files.closer.MenuFileCloseAll(false);
  RunEvents();
}

TEST_P(FilesTest, AFileIsFoundInTheProjectThenOnTheSourcePath) {
  const std::string inProject = Write("project/sub/x.c"), onPath = Write("p^th/x.c");
  Write("p^th/y.c");
  Open({"mine.txt"});
  const TMDIChildWrapper& mine = Type("mine.txt", "not yet saved");
  ASSERT_TRUE(program.project.SaveProject(Path("p.qzp")));
  // The project's path may be anybody's, and is no order to save. It counts from the project.
  program.project.Options().WriteString("SourcePath", "%NO_SUCH%;%SAVEALL%;p^th");
  TORVConfigElement& project = *program.project.Config().GetElement("Projects/Main/files", true);
  // Listed first but not on disk, so the search passes over it and takes the next file of that
  // name.
  project.AddChild(Path("project/gone/x.c"));
  project.AddChild(inProject);
  EXPECT_EQ(GetDocumentFileName(*program.files.opener.OpenFileOnSourcePath("x.c", true)), inProject);
  // Not in the project, but in the folder on the path, which is given relative to the project and
  // found in spite of the "^" in its name.
  EXPECT_EQ(GetDocumentFileName(*program.files.opener.OpenFileOnSourcePath("y.c", true)), Path("p^th/y.c"));
  EXPECT_EQ(program.files.opener.OpenFileOnSourcePath("z.c", true), nullptr);
  // Had "%SAVEALL%" been carried out, this text would no longer count as changed.
  EXPECT_TRUE(mine.Window()->GetModified());

  for (const char* file : {"one/include/net/a.h", "two/include/net/a.h"}) project.AddChild(Write(file));
  for (const char* module : {"one/", "two/"}) {
    program.files.opener.TabOpenFile(Write((std::string(module) + "main.c").c_str()), true);
    // Both headers end in "net/a.h". The one under the same folder as the current source is taken:
    // from one/main.c that is one/include/net/a.h.
    TMDIChildWrapper* header = program.files.opener.OpenProjectFile("net/a.h");
    EXPECT_EQ(GetDocumentFileName(*header), Path((std::string(module) + "include/net/a.h").c_str()));
  }
  // Only whole names of folders match, so the end of "net" isn't enough.
  EXPECT_EQ(program.files.opener.OpenProjectFile("et/a.h"), nullptr);
}

TEST_P(FilesTest, AFileIsFoundByItsExactNameFirst) {
  const std::string upper = Write("a^b/Makefile"), lower = Write("a^b/makefile"), readme = Write("README.md");
  program.project.Options().WriteString("SourcePath", Path("a^b"));
  TORVConfigElement& project = *program.project.Config().GetElement("Projects/Main/files", true);
  for (const std::string& file : {upper, lower, readme}) project.AddChild(file);
  QStringList offered;
  const auto find = [&](const QString& name) {
    // The dialog holds up the call below, so its list is read and its field filled from within its
    // event loop. The references stay good, for this function waits until the dialog has closed.
    QTimer::singleShot(0, [&] {
      auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
      auto* names = dialog->findChild<QComboBox*>();
      offered.clear();
      for (int i = 0; i < names->count(); ++i) offered << names->itemText(i);
      names->setCurrentText(name);
      dialog->accept();
    });
    program.files.opener.MenuFileFindOpen();
    return Tabs();
  };
  EXPECT_EQ(find(u"makefile"_s), "[makefile] ");
  EXPECT_EQ(offered.join(u' '), u"Makefile makefile README.md"_s);
  EXPECT_EQ(find(u"Makefile"_s), "(makefile) [Makefile] ");
  EXPECT_EQ(find(u"makefile"_s), "[makefile] (Makefile) ");
  // No file is written just so, and only then does case stop counting.
  EXPECT_EQ(find(u"readme.md"_s), "(makefile) [README.md] Makefile ");
  Write("a^b/x.c");
  EXPECT_NE(program.files.opener.OpenFileOnSourcePath("x.c", true), nullptr);
  program.files.closer.MenuFileCloseAll(false);

  // Many files of a project may have the same name.
  for (const char* file : {"1/b/talk.txt", "2/b/talk.txt", "2/c/talk.txt", "small.lua"}) project.AddChild(Write(file));
  // The project has been searched before, so the files added since are made known.
  program.project.files.Changed();
  EXPECT_EQ(find(u"2/b/talk.txt"_s), "[talk.txt] ");
  // Each file is offered by the shortest end of its path that tells it from the others.
  // "c/talk.txt" is enough for one, while the two in folders called b need one folder more.
  EXPECT_EQ(offered.join(u' '), u"1/b/talk.txt 2/b/talk.txt c/talk.txt Makefile makefile README.md small.lua"_s);
  EXPECT_EQ(GetDocumentFileName(*program.tabs.CurrentDocument()), Path("2/b/talk.txt"));
  // A part from the middle of a name is enough, in capitals or not.
  EXPECT_EQ(find(u"MALL"_s), "(talk.txt) [small.lua] ");
  EXPECT_EQ(find(u"ma"_s), "talk.txt (small.lua) [Makefile] ") << "the beginning of a name goes before the rest of one";
  // Parts of the path count as well: the folders pick the talk.txt in 2/c, not the one already
  // open from 2/b.
  EXPECT_EQ(find(u"2/C/ta"_s), "talk.txt small.lua (Makefile) [talk.txt] ");
  for (const char* file : {"1/a.lua", "c/a.lua", "xc/a.c"}) project.AddChild(Write(file));
  program.project.files.Changed();
  find(u"c/a"_s);
  EXPECT_EQ(GetDocumentFileName(*program.tabs.CurrentDocument()), Path("c/a.lua")) << "it is suggested so";
}

// False gives the documents windows of their own, true the one place for all.
INSTANTIATE_TEST_SUITE_P(Displays, FilesTest, testing::Bool());

}  // namespace
}  // namespace vexlor
