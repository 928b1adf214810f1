/*
 * Checks how hot keys are turned to text and back, and how they are made from key events. Tables
 * give the expected hot key beside its text or its event. Both tests rely on one layout: the
 * virtual key in the low byte, with the shift states as bits above it.
 */
#include <gtest/gtest.h>

#include <QKeyEvent>

#include "platform/actions.h"
#include "platform/input.h"

namespace vexlor {
namespace {

TEST(ShortCuts, AreWrittenAndRead) {
  const struct {
    TShortCut shortCut;
    const char* text;
    const char* alsoRead;
  } cases[] = {
      {scShift | scCtrl | 'S', "Shift+Ctrl+S", "ctrl+SHIFT+s"},
      {scCtrl | scAlt | 'Z', "Ctrl+Alt+Z", "^Alt+z"},
      {VK_F1 + 10, "F11", "f11"},
      {scCtrl | VK_DELETE, "Ctrl+Del", "^del"},
      {VK_OEM_7, "^", "^"},
      {scCtrl | VK_OEM_7, "Ctrl+^", "^^"},
      {scCtrl | VK_OEM_5, "Ctrl+\\", "^\\"},
      {0, "", "Shift+Ctrl+"},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(ShortCutToText(each.shortCut), each.text);
    EXPECT_EQ(TextToShortCut(each.text), each.shortCut) << each.text;
    EXPECT_EQ(TextToShortCut(each.alsoRead), each.shortCut) << each.alsoRead;
  }
  // A shift state without a key has no text. An unknown key name makes the whole text read as 0,
  // the same value as an empty text.
  EXPECT_EQ(ShortCutToText(scCtrl), "");
  EXPECT_EQ(TextToShortCut("Ctrl+Nothing"), 0);
  // The number pad's 5 (0x65) is written like the digit, so it comes back as '5' (0x35).
  EXPECT_EQ(TextToShortCut(ShortCutToText(VK_NUMPAD0 + 5)), '5');
}

// What Shift makes of a key, and on which keyboard, must not change its hot key.
TEST(ShortCuts, ComeFromTheKeyNotItsCharacter) {
  const struct {
    int key;
    Qt::KeyboardModifiers modifiers;
    // Tells apart keys that report the same Qt key: Key_Backslash becomes VK_OEM_5 with 132 but
    // VK_OEM_102 with 97.
    quint32 scanCode;
    TShortCut shortCut;
  } cases[] = {
      {Qt::Key_S, Qt::ControlModifier, 39, scCtrl | 'S'},
      {Qt::Key_Equal, Qt::ControlModifier | Qt::ShiftModifier, 20, scShift | scCtrl | VK_OEM_MINUS},
      {Qt::Key_Underscore, Qt::ControlModifier | Qt::ShiftModifier, 20, scShift | scCtrl | VK_OEM_MINUS},
      {Qt::Key_At, Qt::ControlModifier | Qt::ShiftModifier, 11, scShift | scCtrl | '2'},
      {Qt::Key_At, Qt::ControlModifier, 34, scCtrl | VK_OEM_3},
      {Qt::Key_Backslash, Qt::ControlModifier, 132, scCtrl | VK_OEM_5},
      {Qt::Key_Backslash, Qt::ControlModifier, 97, scCtrl | VK_OEM_102},
      {Qt::Key_BracketLeft, Qt::ControlModifier, 35, scCtrl | VK_OEM_4},
  };
  for (const auto& each : cases) {
    QKeyEvent event(QEvent::KeyPress, each.key, each.modifiers, each.scanCode, 0, 0);
    EXPECT_EQ(ToShortCut(event), each.shortCut) << ShortCutToText(each.shortCut);
    // The mask drops the shift states, so Shift+Ctrl+2 leaves '2'.
    EXPECT_EQ(ToVirtualKey(event), each.shortCut & 0xFF) << "as keyboard macros keep it";
  }
}

}  // namespace
}  // namespace vexlor
