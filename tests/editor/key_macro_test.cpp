/*
 * Key and input method events are sent to an editor while a TKeyMacro records; the macro is then
 * played back and the resulting text, caret or scroll position checked. A macro needs SetControl
 * before BeginRec can start a recording, and EndRec closes it. Execute offers keys to RunShortcut,
 * where true means that the key is taken. Several tests pass the recording through its text form
 * into a second macro, so what playback depends on must survive there too.
 */
#include "editor/key_macro.h"

#include <gmock/gmock.h>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/errors.h"
#include "platform/input.h"
#include "platform/text.h"

namespace vexlor {
namespace {

class KeyMacro : public testing::Test {
 protected:
  KeyMacro() {
    editor.show();
    macro.SetControl(&editor);
  }
  // A key press is offered as a shortcut first; one that is taken never comes as a press.
  void Press(int key, const QString& text, Qt::KeyboardModifiers shift = {}, bool isShortcut = false) {
    QKeyEvent event(isShortcut ? QEvent::ShortcutOverride : QEvent::KeyPress, key, shift, text);
    QCoreApplication::sendEvent(&editor, &event);
  }
  void Commit(const QString& text) {
    QInputMethodEvent event;
    event.setCommitString(text);
    QCoreApplication::sendEvent(&editor, &event);
  }
  std::string Text() { return editor.Lines().GetTextStr(); }

  // Declared before the macro that is attached to it, so that it is destroyed after it.
  TEditor editor;
  TKeyMacro macro;
};

TEST_F(KeyMacro, RecordsPlaysAndKeepsKeys) {
  macro.BeginRec();
  Press(Qt::Key_A, u"a"_s);
  Press(Qt::Key_B, u"B"_s, Qt::ShiftModifier);
  Press(Qt::Key_S, u"\x13"_s, Qt::ControlModifier, true);
  Commit(u"漢é"_s);
  Press(Qt::Key_Return, u"\r"_s);
  macro.EndRec();
  Press(Qt::Key_X, u"x"_s);
  ASSERT_EQ(macro.Status(), msWaiting);
  // Typed keys give a key-down and a character each, the taken Ctrl+S one entry, and the committed
  // text one per character: 2 + 2 + 1 + 2 + 2. The x came after EndRec.
  ASSERT_EQ(macro.Data().size(), 9u);
  const TKeyMacroData capital{TKeyMacroData::Char, 'B', 1, 0x80, 0, 0};
  EXPECT_EQ(macro.Data()[3], capital);

  const std::string text = macro.MacroDataToText();
  EXPECT_EQ(text.substr(0, text.find("\r\n")),
            "CN_KEYDOWN: 48384, CharCode: 65, KeyData: 1, Shift: 0, Ctrl: 0, Alt: 0");
  TKeyMacro other;
  ASSERT_TRUE(other.TextToMacroData(text));
  EXPECT_EQ(other.Data(), macro.Data());

  std::vector<std::uint16_t> commands;
  other.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers shift) {
    if (shift & Qt::ControlModifier) commands.push_back(key);
    return bool(shift & Qt::ControlModifier);
  };
  other.SetControl(&editor);
  other.Execute();
  EXPECT_EQ(Text(), FromUnicode(u"aB漢é\r\nxaB漢é\r\n"));
  EXPECT_EQ(commands, std::vector<std::uint16_t>{'S'});
  EXPECT_EQ(other.Status(), msWaiting);
}

TEST_F(KeyMacro, HoldsKeysWithAltThatCommandsHave) {
  macro.BeginRec();
  Press(Qt::Key_F, u"f"_s, Qt::AltModifier, true);  // opens a menu
  // An Alt key that is merely offered as a shortcut adds no entry; KeyTaken reports one that a
  // command has used, and that is the single entry expected.
  macro.KeyTaken(QKeyEvent(QEvent::ShortcutOverride, Qt::Key_Left, Qt::AltModifier));
  macro.EndRec();
  ASSERT_EQ(macro.Data().size(), 1u);
  EXPECT_EQ(macro.Data()[0].CharCode, VK_LEFT);
  EXPECT_EQ(macro.Data()[0].Alt, 0x80);
}

TEST_F(KeyMacro, MovesWithItsEditorAndStopsOnCommand) {
  TEditor second;
  macro.BeginRec();
  Press(Qt::Key_A, u"a"_s);
  macro.SetControl(&second);
  // Goes to the first editor, which the macro has left, so it is not recorded; a and c give the
  // four entries.
  Press(Qt::Key_B, u"b"_s);
  QKeyEvent press(QEvent::KeyPress, Qt::Key_C, {}, u"c"_s);
  QCoreApplication::sendEvent(&second, &press);
  macro.EndRec();
  EXPECT_EQ(macro.Data().size(), 4u);

  macro.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    // Cancelling at the key-down of c also drops its character, though false is returned: second
    // holds the c typed while recording, then the played a.
    if (key == 'C') macro.CancelExe();
    return false;
  };
  macro.Execute();
  EXPECT_EQ(macro.Status(), msWaiting);
  EXPECT_EQ(second.Lines().GetTextStr(), "ca");

  macro.BeginRec();
  macro.SetControl(nullptr);
  EXPECT_EQ(macro.Status(), msNone);
  macro.BeginRec();
  EXPECT_EQ(macro.Status(), msNone);
}

// Such as that of the search bar.
TEST_F(KeyMacro, KeysOfAFieldGoToThatFieldAndNeverIntoTheText) {
  // Declared first, so that the children on the stack are destroyed before their parent, which
  // would otherwise delete them.
  QWidget window;
  TEditor text(&window);
  QLineEdit field(&window);
  window.show();
  window.activateWindow();
  QCoreApplication::processEvents();
  text.setFocus();
  macro.SetControl(&text);
  const auto type = [](int key, const QString& typed) {
    QKeyEvent event(QEvent::KeyPress, key, {}, typed);
    QCoreApplication::sendEvent(QApplication::focusWidget(), &event);
  };
  macro.BeginRec();
  type(Qt::Key_F1, {});
  field.setFocus();
  type(Qt::Key_A, u"a"_s);
  type(Qt::Key_B, u"b"_s);
  type(Qt::Key_Backspace, u"\b"_s);
  text.setFocus();
  type(Qt::Key_C, u"c"_s);
  macro.EndRec();
  ASSERT_EQ(field.text(), u"a"_s);

  TKeyMacro other;
  ASSERT_TRUE(other.TextToMacroData(macro.MacroDataToText()));
  EXPECT_EQ(other.Data(), macro.Data());
  other.SetControl(&text);
  other.Execute();  // nothing opens the field
  EXPECT_EQ(field.text(), u"a"_s);
  other.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    if (key == VK_F1) field.setFocus();
    return key == VK_F1;
  };
  other.Execute();
  // Played into the field, a, b and Backspace add one a. The text has a c from recording and one
  // from each of the two plays.
  EXPECT_EQ(field.text(), u"aa"_s);
  EXPECT_EQ(text.Lines().GetTextStr(), "ccc");
}

TEST_F(KeyMacro, RefusesWhatIsNoMacro) {
  // What follows the // is ignored, a blank line is skipped, and a last line may lack its
  // remaining values.
  const std::string key = "CN_CHAR: 48386, CharCode: 97, KeyData: -1073741823, Shift: 0, Ctrl: 0, Alt: 0 // 1 2";
  ASSERT_TRUE(macro.TextToMacroData(key + "\r\n\r\nCN_CHAR: 48386, CharCode: 98\r\n"));
  ASSERT_EQ(macro.Data().size(), 2u);
  EXPECT_EQ(macro.Data()[0].KeyData, -1073741823);
  EXPECT_EQ(macro.Data()[1].CharCode, 98);

  // Another message, such as "close the window", changes nothing; a line cut short in the middle ends the macro.
  EXPECT_FALSE(macro.TextToMacroData(key + "\r\n16, 0, 0, 0, 0, 0\r\n" + key));
  EXPECT_EQ(macro.Data().size(), 2u);
  EXPECT_FALSE(macro.TextToMacroData(key + "\r\nCN_CHAR: 48386, 97, 1, 0, 0\r\n" + key));
  EXPECT_EQ(macro.Status(), msNone);
  EXPECT_TRUE(macro.Data().empty());
  EXPECT_THROW(macro.LoadFromFile("/no/such/file.qzk"), EFOpenError);
}

// As when it was recorded; afterwards the whole macro is one command to undo.
TEST_F(KeyMacro, UndoInsideAMacroTakesBackItsLastEdit) {
  macro.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    if (key == VK_F1) editor.Undo();
    return key == VK_F1;
  };
  editor.Lines().SetTextStr("old");
  macro.BeginRec();
  // The letters come from the event's text, whatever the key code. Played back, abc loses c and b,
  // de loses e, and f follows: "adf" in front of "old".
  for (const char key : std::string_view("abcZZdeZf"))
    Press(key == 'Z' ? Qt::Key_F1 : Qt::Key_A, key == 'Z' ? QString() : QString(QChar::fromLatin1(key)), {},
          key == 'Z');
  macro.EndRec();
  editor.Lines().SetTextStr("old");
  macro.Execute();
  EXPECT_EQ(Text(), "adfold");
  editor.Undo();
  EXPECT_EQ(Text(), "old");

  // In each text that it goes to.
  TEditor second;
  // F1 now switches editors instead of undoing, so only d, e and f reach the second one.
  macro.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    if (key == VK_F1) macro.SetControl(&second);
    return key == VK_F1;
  };
  macro.Execute();
  EXPECT_EQ(second.Lines().GetTextStr(), "def");
  second.Undo();
  EXPECT_EQ(second.Lines().GetTextStr(), "");
}

TEST_F(KeyMacro, UndoInsideAMacroTakesBackAllThatTheInputMethodHasGivenAtOnce) {
  macro.BeginRec();
  Commit(u"二本"_s);
  Commit(u"後"_s);
  Press(Qt::Key_F1, {}, {}, true);
  Press(Qt::Key_F1, {}, {}, true);
  Commit(u"日本"_s);
  macro.EndRec();
  TKeyMacro other;
  ASSERT_TRUE(other.TextToMacroData(macro.MacroDataToText()));
  other.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    if (key == VK_F1) editor.Undo();
    return key == VK_F1;
  };
  editor.Lines().SetTextStr("");
  other.SetControl(&editor);
  other.Execute();
  // The two undos take back 後 and then both characters of the first commit. Were each character
  // its own edit, 二 would be left in front.
  EXPECT_EQ(Text(), FromUnicode(u"日本"));
}

TEST_F(KeyMacro, UndoInsideAMacroBringsTheCaretBackToWhereThatEditBegan) {
  macro.RunShortcut = [&](std::uint16_t key, Qt::KeyboardModifiers) {
    if (key == VK_F1) editor.Undo();
    return key == VK_F1;
  };
  macro.BeginRec();
  Press(Qt::Key_Down, {});
  Press(Qt::Key_Down, {}, Qt::ShiftModifier);
  Press(Qt::Key_Return, u"\r"_s);
  Press(Qt::Key_F1, {}, {}, true);
  Press(Qt::Key_X, u"x"_s);
  macro.EndRec();
  // The keys were recorded over an empty text and meet this one only in playback. Return replaces
  // the selection from row 1 to row 2; undo restores the text with the caret behind c and nothing
  // selected, so x replaces nothing.
  editor.Lines().SetTextStr("a\r\nb\r\nc\r\n");
  editor.SetRowCol({0, 1});
  macro.Execute();
  EXPECT_EQ(Text(), "a\r\nb\r\ncx\r\n");
  editor.Undo();
  EXPECT_EQ(editor.Row(), 0) << "where the macro began";
}

// As after a search dialog, which gives it the keyboard back a moment later.
TEST_F(KeyMacro, PlaysTheSameInAWindowThatWaitsForTheKeyboard) {
  std::string lines;
  for (int i = 0; i < 200; ++i) lines += "x\r\n";
  editor.Lines().SetTextStr(lines);
  editor.resize(200, 200);
  editor.activateWindow();
  QCoreApplication::processEvents();
  ASSERT_TRUE(editor.hasFocus());
  macro.BeginRec();
  for (int i = 0; i < 50; ++i) Press(Qt::Key_Down, {});
  Press(Qt::Key_PageUp, {});
  macro.EndRec();
  // How far Page Up goes depends on the height of the view and on what is scrolled into it, so the
  // top row is compared along with the caret.
  const RowPosition caret = editor.RowCol(), top = editor.TopRowCol();
  editor.SetRowCol({0, 0});
  QWidget other;
  other.show();
  other.activateWindow();
  QCoreApplication::processEvents();
  // The comparison only means something if recording had the focus and playback does not.
  ASSERT_FALSE(editor.hasFocus());
  macro.Execute();
  EXPECT_EQ(editor.RowCol(), caret);
  EXPECT_EQ(editor.TopRowCol(), top);
}

}  // namespace
}  // namespace vexlor
