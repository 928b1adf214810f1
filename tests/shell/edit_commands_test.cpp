/*
 * Runs the edit commands through the program's command table and compares the text, caret and
 * selection afterwards. Texts are written in a short notation: a slash is a line break, a bar the
 * caret, and brackets enclose the selection. Open puts such a text into an editor, Run carries out
 * a command on it, and Marked reads the result back in the same notation, while Text gives the
 * bare text with its real line breaks. Commands that open a modal dialog are answered by a timer
 * set beforehand.
 */
#include <gtest/gtest.h>

#include <QClipboard>

#include "documents/document_window.h"
#include "editor/key_macro.h"
#include "editor/wrap_option.h"
#include "foundation/character_codes.h"
#include "marked_text_fixture.h"
#include "platform/input.h"
#include "tests/dialog_answers.h"
#include "workbench/program_menus.h"

namespace vexlor {
namespace {

using EditCommandsTest = MarkedTextTest;

TEST_F(EditCommandsTest, TextIsTransformedInPlace) {
  // The separators as they come out with no settings made: 75 characters each.
  const std::string line(75, '='), half(75, '-');
  // In "[b/a/]c" the selection ends at the start of a line, so "c" stays out of the sorting.
  // Without a selection, the case commands take the word at the caret: "DE|F" becomes "[def]". A
  // separator goes above the caret's line, and the caret stays at its character.
  const struct {
    const char* command;
    std::string before, after;
  } cases[] = {
      {"EditUpperSort1", "x/[いぬ/b/A//アリ/B]/y/", "x/[/A/b/B/アリ/いぬ]/y/"},
      {"EditUpperSort1", "[b/a/]c", "[a/b/]c"},
      {"EditLowerSort1", "[a/c/b]", "[c/b/a]"},
      {"EditReverseSort1", "[b/表/a/]", "[a/表/b/]"},
      {"EditUpperCase1", "a [bc ａｱ表é] d", "a [BC Ａｱ表é] d"},
      {"EditLowerCase1", "ABC DE|F GHI", "ABC [def] GHI"},
      {"EditUpperCase1", "ABC|", "ABC|"},
      {"InsertSeparator1", "a/bc|d", "a/" + line + "/bc|d"},
      {"InsertSubSeparator1", "|a", half + "/|a"},
      {"EditIndent1", "[a/b]", "  [a/  b]"},
      {"EditSelectAll1", "a|b/c", "[ab/c]"},
      {"EditDelete1", "a[表/b]c", "a|c"},
  };
  for (const auto& each : cases) {
    Open(each.before);
    // Kept without the marks, because undoing has to restore the text but not necessarily the
    // selection.
    const std::string text = Text();
    EXPECT_TRUE(Run(each.command)) << each.command;
    EXPECT_EQ(Marked(), each.after) << each.command;
    while (Run("EditUndo1")) continue;
    EXPECT_EQ(Text(), text) << each.command;
  }
}

// With every kind of selection, wrapped or not.
TEST_F(EditCommandsTest, OneUndoTakesBackWhateverACommandDid) {
  TEditor& editor = Open("b 日本 one/\tソ能 Two//かな three 3/a/last");
  const std::string text = Text();
  // Takes effect only in the odd states below, where wrapping is on.
  editor.GetWrapOption().WrapByte = 20;
  for (const char* name : {"EditCut1", "EditPaste1", "EditBoxPaste1", "EditDelete1", "EditIndent1", "EditUnIndent1",
                           "EditUpperCase1", "EditLowerCase1", "EditUpperSort1", "EditLowerSort1", "EditReverseSort1",
                           "InsertSeparator1", "InsertSubSeparator1", "InsertTODO1", "InsertMARK1", "InsertDate1"}) {
    // States 0 and 1 have just a caret, 2 and 3 a selection by lines, 4 and 5 a box; the odd one
    // of each pair is wrapped.
    for (int state = 0; state < 6; ++state) {
      editor.SetWordWrap(state % 2 == 1);
      editor.SetSelectionMode(state < 4 ? smLine : smBox);
      editor.SetRowCol({0, 2});
      if (state > 1) {
        editor.InitSelection();
        editor.SetRowCol({3, 6});
        editor.SetSelection();
      }
      // Filled anew each time, since EditCut1 replaces what a later paste would find.
      QGuiApplication::clipboard()->setText(u"x\n表"_s);
      Run(name);
      const std::string after = Text();
      // A command may have nothing to do in some states, and then there is no step of its own to
      // undo. Where it did something, a single undo has to bring back the text and clear the
      // modified state.
      if (after != text) Run("EditUndo1");
      EXPECT_EQ(Text(), text) << name << " " << state << " made " << after;
      EXPECT_FALSE(editor.Modified()) << name << " " << state;
      while (editor.CanUndo()) editor.Undo();
    }
  }
}

TEST_F(EditCommandsTest, ABoxKeepsItsPlace) {
  TEditor& editor = Open("1 bb x/2 aa y/3 表 z/");
  editor.SetSelectionMode(smBox);
  // The box covers columns 2 to 4 of three rows: "bb", "aa" and "表", which is two columns wide.
  // Sorting swaps just these pieces, so the numbers and the letters at the end stay in their rows.
  // The second command works only if the box is still selected after the first.
  editor.SetRowCol({0, 2});
  editor.InitSelection();
  editor.SetRowCol({2, 4});
  editor.SetSelection();
  EXPECT_TRUE(Run("EditUpperSort1"));
  EXPECT_TRUE(Run("EditUpperCase1"));
  EXPECT_EQ(Text(), "1 AA x\r\n2 BB y\r\n3 表 z\r\n");
}

TEST_F(EditCommandsTest, ABoxReachesOverShortRows) {
  TEditor& editor = Open("/1 bb//2 cc");
  editor.SetSelectionMode(smBox);
  // Rows 0 and 2 are empty and end before column 2, where the box begins.
  const auto select = [&] {
    editor.SetRowCol({0, 2});
    editor.InitSelection();
    editor.SetRowCol({3, 4});
    editor.SetSelection();
  };
  select();
  EXPECT_TRUE(Run("EditUpperCase1"));
  // Changing case must not fill up the short rows.
  EXPECT_EQ(Text(), "\r\n1 BB\r\n\r\n2 CC");
  select();
  EXPECT_TRUE(Run("EditCut1"));
  EXPECT_TRUE(Run("EditPaste1"));
  // Pasting the box does fill them: two blanks bring the empty rows up to column 2. The last row
  // gets a line break as well.
  EXPECT_EQ(Text(), "  \r\n1 BB\r\n  \r\n2 CC\r\n");
}

TEST_F(EditCommandsTest, ATextInFrontKeepsTheKeyboardWhenAnotherLeavesItsFloatingSelection) {
  DialogAnswers dialogs;
  Open("[one] two");
  // Taken before EditFloating1, while the first text is still the current document.
  TMDIChild& behind = *program.tabs.CurrentDocument()->Window();
  EXPECT_TRUE(Run("EditFloating1"));
  Editor().SetSelText("new");
  TEditor& editor = Open("in front", "front.txt");
  ASSERT_EQ(window.focusWidget(), &editor);
  // Settling the changed floating selection asks a question. Its answer changes the text behind,
  // which must not pull the keyboard away from the one in front.
  dialogs.next = {u"はい"_s};
  EXPECT_TRUE(behind.Group().SettleFloating(behind));
  EXPECT_EQ(window.focusWidget(), &editor);
}

TEST_F(EditCommandsTest, SeparatorsFollowTheProjectAndTheKindOfFile) {
  program.settings.Environment().GetElement("Editor", true)->WriteString("MainSeparator", "-=");
  // Counts repetitions of the pattern, not characters: "-=" twice gives "-=-=". The pattern comes
  // from the user's settings and the count from the project's.
  program.project.Config().GetElement("Options/Editor", true)->WriteInteger("MainSeparatorDigits", 2);
  Open("a");
  EXPECT_TRUE(Run("InsertSeparator1"));
  EXPECT_EQ(Marked(), "-=-=/|a");
  // A count this large must not be taken literally; the line stops at 1600 characters. It is found
  // at index 1, since the caret's line has moved down by one.
  program.project.Config().GetElement("Options/Editor")->WriteInteger("MainSeparatorDigits", 2000000000);
  EXPECT_TRUE(Run("InsertSeparator1"));
  EXPECT_EQ(Editor().Lines().Get(1).size(), 1600u);
}

TEST_F(EditCommandsTest, ATextFieldKeepsTheEditCommandsToItself) {
  Open("[a]");
  // Each item is updated first, because its enabled state is worked out only then.
  const auto enabled = [&] {
    std::string names;
    for (const char* name : {"EditCut1", "EditCopy1", "EditDelete1", "EditSelectAll1", "EditUndo1"}) {
      program.commands.FindMenuTag(name)->Update();
      if (program.commands.FindMenuTag(name)->Enabled()) names += name + std::string(" ");
    }
    return names;
  };
  EXPECT_EQ(enabled(), "EditCut1 EditCopy1 EditDelete1 EditSelectAll1 ");
  EXPECT_TRUE(program.editCommands.MenuEditSetReadOnlyMode(true));
  // Read only leaves just what doesn't change the text.
  EXPECT_EQ(enabled(), "EditCopy1 EditSelectAll1 ");
  // Even with text selected in the field the menu commands are off, so their keys are left to the
  // field. The central widget owns the field and deletes it.
  auto* field = new QLineEdit(u"text"_s, window.centralWidget());
  field->selectAll();
  field->setFocus();
  EXPECT_EQ(enabled(), "");
}

TEST_F(EditCommandsTest, WrappingKeepsTheCaretAtItsCharacter) {
  TEditor& editor = Open(std::string(300, 'a') + "/b|c/");
  // The offset counts characters and doesn't depend on wrapping, whereas the row does: the 300
  // letters in front take up several rows once wrapped.
  const int start = editor.GetSelStart();
  EXPECT_TRUE(program.editCommands.MenuEditSetWordWrapMode(true));
  EXPECT_GT(editor.Row(), 1);
  EXPECT_EQ(editor.GetSelStart(), start);
  EXPECT_TRUE(Run("EditWordWrap1"));
  EXPECT_EQ(editor.Row(), 1);
  EXPECT_EQ(editor.GetSelStart(), start);
}

TEST_F(EditCommandsTest, AJumpCountsLinesAndNotRows) {
  TEditor& editor = Open(std::string(300, 'a') + "/b/[c]/d");
  EXPECT_TRUE(program.editCommands.MenuEditSetWordWrapMode(true));
  // The timer is set before the command, which blocks in its modal dialog. The answer is captured
  // by value for use inside that loop. The result is the caret's line, counted from 1.
  const auto jump = [&](const char* answer) {
    QTimer::singleShot(0, [=] {
      auto* dialog = static_cast<QDialog*>(QApplication::activeModalWidget());
      dialog->findChild<QLineEdit*>()->setText(QString::fromLatin1(answer));
      dialog->accept();
    });
    EXPECT_TRUE(Run("JumpToLineNumber1"));
    return editor.RowToLines(editor.Row()) + 1;
  };
  EXPECT_EQ(jump("2"), 2);
  EXPECT_GT(editor.Row(), 1);
  EXPECT_EQ(jump("x"), 2);
  EXPECT_EQ(jump("999"), 4);
}

TEST_F(EditCommandsTest, ASelectionBecomesAScratchTextWithAFreeName) {
  // The first scratch text is still open in the second round, so its name is taken and a number is
  // put in.
  for (const char* name : {"main.scratch.cpp", "main.scratch.1.cpp"}) {
    Open("a[表]b", "main.cpp");
    program.tabs.CurrentDocument()->SetCharCode(JConvert::JCI_EUC);
    EXPECT_TRUE(Run("EditSelectScratch1"));
    const TMDIChildWrapper& scratch = *program.tabs.CurrentDocument();
    EXPECT_EQ(GetDocumentFileName(scratch), name);
    EXPECT_TRUE(scratch.IsScratch());
    // The new text takes over the character code of the document it came from.
    EXPECT_EQ(scratch.GetCharCode(), JConvert::JCI_EUC);
    EXPECT_EQ(Text(), "表");
  }
}

TEST_F(EditCommandsTest, TheFormatterKeepsTheIndentOfTheFirstLine) {
  // Puts each line it is given between angle brackets, so the result shows exactly which lines
  // were converted.
  struct : SourceFormatter {
    bool IsInstalled() override { return false; }
    bool AskOptions() override { return false; }
    std::vector<std::string> Format(const std::vector<std::string>& lines, const std::string&) override {
      return lines;
    }
    LineConversion AskTabConversion() override {
      return [](const std::string& line) { return "<" + line + ">"; };
    }
  } formatter;
  program.textCommands.formatter = &formatter;
  Open("a/b|/");
  EXPECT_TRUE(program.textCommands.MenuEditTabConvert());
  // With no selection the whole text is converted, except for the empty line at the end. The caret
  // stays before "b", behind the new bracket.
  EXPECT_EQ(Marked(), "<a>/<|b>/");
  Editor().Undo();
  EXPECT_EQ(Marked(), "a/b|/");
  Open("a/[b/c]/d");
  EXPECT_TRUE(program.textCommands.MenuEditTabConvert());
  EXPECT_EQ(Marked(), "a/[<b>/<c>]/d");
  TEditor& editor = Open("a/bb/cc/d");
  // The box covers only part of the rows, but conversion works on whole lines: "bb" becomes "<bb>"
  // and not "b<b>".
  editor.SetSelectionMode(smBox);
  editor.SetRowCol({1, 1});
  editor.InitSelection();
  editor.SetRowCol({2, 2});
  editor.SetSelection();
  EXPECT_TRUE(program.textCommands.MenuEditTabConvert());
  EXPECT_EQ(Text(), "a\r\n<bb>\r\n<cc>\r\nd");
  EXPECT_FALSE(program.textCommands.MenuEditCodeStyling());  // not installed
  EXPECT_FALSE(program.commands.FindMenuTag("EditArtisticStyle1")->Visible());
}

TEST_F(EditCommandsTest, OnlyLinesThatAreOutOfOrderChange) {
  Open("[a/c/b/d/]");
  EXPECT_TRUE(Run("EditUpperSort1"));
  EXPECT_EQ(Marked(), "[a/b/c/d/]");
  Editor().Undo();
  // Undoing restores the order of the lines but leaves a caret at the end in place of the
  // selection.
  EXPECT_EQ(Marked(), "a/c/b/d/|");
  Open("[a/b/]");
  EXPECT_TRUE(Run("EditUpperSort1"));
  // Lines that are in order already must not mark the document as changed.
  EXPECT_FALSE(Editor().Modified());
}

TEST_F(EditCommandsTest, BookmarksAreListedByFile) {
  // Puts all captions into one string, one to a line, so that order and dividers are compared as
  // well.
  const auto menu = [&] {
    TMenuItem items;
    program.bookmarks.BuildShioriMoveToFileMenu(items);
    QString text;
    for (const TMenuItem* item : items.Items()) text += item->Caption() + u'\n';
    return text;
  };
  Open("a", "one.txt");
  EXPECT_EQ(menu(), u"(なし)\n"_s);
  EXPECT_TRUE(Run("SetShiori3"));
  Open((u"x/  a&b|"_s + QString(50, u'表')).toStdString(), "two.txt");
  EXPECT_TRUE(program.bookmarks.ShioriSet(0, true, true));
  // The line appears without its leading blanks, with "&" doubled so that the menu doesn't take it
  // for an access key, and cut off after 38 of the 50 wide characters. The access keys &0 and &1
  // number the entries, not the bookmarks, which are 0 and 3 here.
  EXPECT_EQ(menu(), u"-\n&0: しおり 0 に移動 @ two.txt(2): a&&b"_s + QString(38, u'表') +
                        u"...\n-\n&1: しおり 3 に移動 @ one.txt(1): a\n"_s);
  Editor().SetRow(0);
  EXPECT_TRUE(Run("GotoShiori0"));
  EXPECT_EQ(Editor().Row(), 1);
  // Setting a bookmark on the row where it stands removes it, hence the -1.
  EXPECT_TRUE(Run("SetShiori0"));  // which stands here already
  EXPECT_EQ(Editor().GetRowMarkIndex(rm0), -1);
  // Each stands on one row only, the last one too.
  EXPECT_TRUE(Run("SetShiori9"));
  Editor().SetRow(0);
  EXPECT_TRUE(Run("SetShiori9"));
  // Setting it on row 0 has to take it away from row 1.
  EXPECT_FALSE(Editor().GetListRowMarks(1) & MarkBit(rm9));
}

TEST_F(EditCommandsTest, AMacroRunsTheCommandsWhoseKeysItHolds) {
  TEditor& editor = Open("|ab/cd");
  window.OnFirstShow = {};  // the program doesn't start up
  // The editor gets the keyboard focus only in a window that is shown and active.
  window.show();
  window.activateWindow();
  QCoreApplication::processEvents();
  editor.setFocus();
  ASSERT_TRUE(program.keyboardMacros.SetKeyMacroRecording(true));
  // Sends the key straight to the editor, along with the text a real key press would carry.
  const auto press = [&](int key, Qt::KeyboardModifiers modifiers, const QString& text) {
    QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
    QApplication::sendEvent(&editor, &event);
  };
  press(Qt::Key_X, Qt::NoModifier, u"x"_s);
  press(Qt::Key_A, Qt::ControlModifier, u"\x01"_s);
  press(Qt::Key_Delete, Qt::ControlModifier, {});
  press(Qt::Key_Y, Qt::NoModifier, u"y"_s);
  press(Qt::Key_B, Qt::ControlModifier | Qt::AltModifier, {});
  ASSERT_TRUE(program.keyboardMacros.SetKeyMacroRecording(false));
  EXPECT_EQ(Marked(), "y|");
  // The recorded keys select and delete everything before typing "y", so another text ends up the
  // same. The last key switches to box selection, which shows that command keys are replayed too.
  Open("|123").setFocus();
  EXPECT_TRUE(Run("MacroKeyExecute1"));
  EXPECT_EQ(Marked(), "y|");
  EXPECT_EQ(Editor().SelectionMode(), smBox);

  // Ctrl+W and Ctrl+F4 close, whichever of them the command has.
  for (const char* key : {"87", "115"}) {
    Open("|x");
    // Counted after Open, so exactly the tab just opened has to be gone.
    const int count = program.tabs.Count();
    ASSERT_TRUE(program.keyboardMacros.KeyMacro().TextToMacroData("48384, " + std::string(key) + ", 1, 0, 128, 0"));
    EXPECT_TRUE(Run("MacroKeyExecute1"));
    EXPECT_EQ(program.tabs.Count(), count - 1) << key;
  }
}

TEST_F(EditCommandsTest, KeysOfOtherEditorsWorkUntilACommandTakesThem) {
  Open("|a");
  const Commands& commands = program.commands;
  // No command has this key as its own yet; an action that claims it comes first from then on.
  EXPECT_EQ(commands.CommandOf(scCtrl | 'H'), commands.FindMenuTag("ReplaceText1"));
  TAction& macro = program.commands.MacroActionList.Add(std::make_unique<TAction>("Macro"));
  macro.SetShortCut(scCtrl | 'H');
  macro.OnExecute = [] {};
  EXPECT_EQ(commands.CommandOf(scCtrl | 'H'), &macro);
  EXPECT_EQ(commands.OwnerOf(scCtrl | 'H'), &macro);
  macro.OnUpdate = [](TAction& action) { action.SetEnabled(false); };
  // A disabled action still holds its key: nothing runs, and the key does not fall back to
  // ReplaceText1.
  EXPECT_EQ(commands.CommandOf(scCtrl | 'H'), nullptr);

  // The first key of a new user doesn't where he has taken it away. Another one does.
  EXPECT_EQ(commands.OwnerOf(scCtrl | 'W'), commands.FindMenuTag("FileClose1"));
  program.settings.Environment().GetElement("ShortCut", true)->WriteString("FileClose1", "");
  // The changed setting takes effect only when the shortcuts are loaded again.
  program.commands.LoadShortCuts(program.settings.Section("ShortCut"));
  EXPECT_EQ(commands.OwnerOf(scCtrl | 'W'), nullptr);
  // VK_F1 + 3 is F4, the second key for closing, which clearing the first leaves alone.
  EXPECT_EQ(commands.OwnerOf(scCtrl | (VK_F1 + 3)), commands.FindMenuTag("FileClose1"));
}

TEST_F(EditCommandsTest, AMacroEndsWhereItsSearchFindsNothingButNotWhereAScriptDoes) {
  DialogAnswers dialogs;
  Open("|a");
  TAction& script = program.commands.MacroActionList.Add(std::make_unique<TAction>("Script"));
  script.SetShortCut(VK_F1 + 23);
  // The search fails inside the script, which gets false back and goes on; the macro that started
  // the script has to go on as well.
  script.OnExecute = [this] { EXPECT_FALSE(program.commands.Call("FindNext1")); };
  // F24 or F3, then "x".
  for (const auto& [key, text] : {std::pair("135", "x|a"), std::pair("114", "x|a")}) {
    ASSERT_TRUE(program.keyboardMacros.KeyMacro().TextToMacroData("48384, " + std::string(key) +
                                                                  ", 1, 0, 0, 0\r\n48386, 120, 1, 0, 0, 0"));
    EXPECT_TRUE(Run("MacroKeyExecute1"));
    EXPECT_EQ(Marked(), text) << key;
  }
  // Ctrl+F, which the user cancels.
  ASSERT_TRUE(program.keyboardMacros.KeyMacro().TextToMacroData("48384, 70, 1, 0, 128, 0\r\n48386, 120, 1, 0, 0, 0"));
  // A cancelled dialog ends the macro in the same way, so still no second "x" appears.
  QTimer::singleShot(0, [] { qobject_cast<QDialog*>(QApplication::activeModalWidget())->reject(); });
  EXPECT_TRUE(Run("MacroKeyExecute1"));
  EXPECT_EQ(Marked(), "x|a");
}

}  // namespace
}  // namespace vexlor
