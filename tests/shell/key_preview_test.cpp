/*
 * Sends key presses to widgets while a KeyPreview watches, and checks what its handlers see and
 * which text arrives. OnKeyDown gets the key first, then OnKeyPress gets the character it would
 * write. Both take their argument by reference, so a handler changes the input by assigning to it
 * and swallows it by assigning 0.
 */
#include "shell/key_preview.h"

#include <gtest/gtest.h>

#include "controls/hot_key_edit.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/input.h"
#include "platform/text.h"

namespace vexlor {
namespace {

TEST(KeyPreviewTest, KeysCanBeSeenChangedAndSwallowed) {
  QWidget window;
  auto* field = new QLineEdit(&window);
  window.show();
  window.activateWindow();
  QCoreApplication::processEvents();
  field->setFocus();
  ASSERT_EQ(QApplication::focusWidget(), field);

  KeyPreview preview(window);
  std::string seen;
  preview.OnKeyDown = [&](std::uint16_t& key, std::uint8_t shift) {
    seen += char(key);
    if (key == 'D') key = 0;
    if (key == 'E') key = VK_BACK;
  };
  preview.OnKeyPress = [&](char& character) {
    seen += character;
    if (character == 'b') character = 'x';
    if (character == 'c') character = 0;
  };
  // Capitals in seen come from OnKeyDown, small letters from OnKeyPress. The d is stopped at the
  // first handler, so no small d follows; b is written as x, and c is dropped at the second. That
  // leaves axa, from which the last key, turned into VK_BACK, takes one letter without reaching
  // OnKeyPress.
  for (char letter : std::string("abcdaE")) {
    QKeyEvent press(QEvent::KeyPress, QChar::toUpper(uint(letter)), {}, QString(QLatin1Char(letter)));
    QApplication::sendEvent(field, &press);
  }
  EXPECT_EQ(field->text(), u"ax"_s);
  EXPECT_EQ(seen, "AaBbCcDAaE");
}

TEST(KeyPreviewTest, AKeyIsWhatAMacroHasMadeOfIt) {
  TEditor editor;
  editor.show();
  editor.activateWindow();
  QCoreApplication::processEvents();
  KeyPreview preview(editor);
  preview.OnKeyDown = [&](std::uint16_t& key, std::uint8_t) {
    if (key == 'H') key = VK_LEFT;
  };
  preview.OnKeyPress = [&](char& character) {
    if (character == '\r') character = ';';
    if (character == 'w') character = '\b';
    if (character == 'k') character = '\xB1';
  };
  // Step by step: ab, then h moves the caret left between the two, return writes a semicolon, c is
  // written and w deletes it again, and k becomes the byte 0xB1, which arrives as ｱ. This gives
  // a;ｱb.
  for (const char character : std::string("abh\rcwk")) {
    const int key = character == '\r' ? Qt::Key_Return : QChar::toUpper(uint(character));
    QKeyEvent press(QEvent::KeyPress, key, {}, QString(QLatin1Char(character)));
    QApplication::sendEvent(&editor, &press);
  }
  EXPECT_EQ(editor.Lines().GetTextStr(), FromUnicode(u"a;ｱb"));
}

TEST(KeyPreviewTest, DisabledAccessKeysWriteNothingIntoFields) {
  QWidget window;
  // The preview is given another window than the dialog, so the rule must reach fields outside the
  // window it watches.
  const KeyPreview preview(window);
  QDialog dialog;
  QLineEdit line(&dialog);
  QComboBox box(&dialog);
  box.setEditable(true);
  dialog.show();
  dialog.activateWindow();
  QCoreApplication::processEvents();
  for (QWidget* field : std::initializer_list<QWidget*>{&line, &box}) {
    field->setFocus();
    // The plain key shows that the field does take text; Alt with the same key and the same text
    // must add nothing.
    for (const Qt::KeyboardModifiers modifiers : {Qt::NoModifier, Qt::AltModifier}) {
      QKeyEvent press(QEvent::KeyPress, Qt::Key_E, modifiers, u"e"_s);
      QApplication::sendEvent(QApplication::focusWidget(), &press);
    }
  }
  EXPECT_EQ(line.text(), u"e"_s);
  EXPECT_EQ(box.currentText(), u"e"_s);

  // A field for hot keys writes nothing, and wants them all.
  HotKeyEdit hotKey(&dialog);
  hotKey.show();
  hotKey.setFocus();
  QKeyEvent press(QEvent::KeyPress, Qt::Key_E, Qt::AltModifier, u"e"_s);
  QApplication::sendEvent(QApplication::focusWidget(), &press);
  EXPECT_EQ(hotKey.text(), u"Alt+E"_s);
}

}  // namespace
}  // namespace vexlor
