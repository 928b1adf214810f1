/*
 * Translates between the toolkit's keys and the key numbers of Windows, and tells which bytes a
 * key types. An event is first judged by the physical place of its key, because the character
 * alone depends on Shift and the keyboard's layout. Whatever that doesn't settle goes through
 * tables by key code, which also serve the way back. Going there and back can lose detail, since
 * several keys share a number.
 */
#include "platform/input.h"

#include <QKeyEvent>

#include "platform/text.h"

namespace vexlor {

namespace {

struct KeyPair {
  int qt;
  std::uint16_t key;
};

// Where two Qt keys share a number, the first is the one it leads back to.
constexpr KeyPair keyPairs[] = {
    {Qt::Key_Backspace, VK_BACK},
    {Qt::Key_Tab, VK_TAB},
    {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},
    {Qt::Key_Enter, VK_RETURN},
    {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},
    {Qt::Key_Alt, VK_MENU},
    {Qt::Key_AltGr, VK_MENU},
    {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL},
    {Qt::Key_Zenkaku_Hankaku, VK_KANJI},
    {Qt::Key_Kanji, VK_KANJI},
    {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Henkan, VK_CONVERT},
    {Qt::Key_Muhenkan, VK_NONCONVERT},
    {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},
    {Qt::Key_PageDown, VK_NEXT},
    {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},
    {Qt::Key_Left, VK_LEFT},
    {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},
    {Qt::Key_Down, VK_DOWN},
    {Qt::Key_Print, VK_SNAPSHOT},
    {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},
    {Qt::Key_Help, VK_HELP},
    {Qt::Key_Super_L, VK_LWIN},
    {Qt::Key_Meta, VK_LWIN},
    {Qt::Key_Super_R, VK_RWIN},
    {Qt::Key_Menu, VK_APPS},
    {Qt::Key_NumLock, VK_NUMLOCK},
    {Qt::Key_ScrollLock, VK_SCROLL},
    // Punctuation by its place on a Japanese keyboard.
    {Qt::Key_Colon, 0xBA},
    {Qt::Key_Asterisk, 0xBA},
    {Qt::Key_Semicolon, 0xBB},
    {Qt::Key_Plus, 0xBB},
    {Qt::Key_Comma, 0xBC},
    {Qt::Key_Less, 0xBC},
    {Qt::Key_Minus, 0xBD},
    {Qt::Key_Equal, 0xBD},
    {Qt::Key_Period, 0xBE},
    {Qt::Key_Greater, 0xBE},
    {Qt::Key_Slash, 0xBF},
    {Qt::Key_Question, 0xBF},
    {Qt::Key_At, 0xC0},
    {Qt::Key_QuoteLeft, 0xC0},
    {Qt::Key_BracketLeft, 0xDB},
    {Qt::Key_BraceLeft, 0xDB},
    {Qt::Key_yen, 0xDC},
    {Qt::Key_Bar, 0xDC},
    {Qt::Key_BracketRight, 0xDD},
    {Qt::Key_BraceRight, 0xDD},
    {Qt::Key_AsciiCircum, 0xDE},
    {Qt::Key_AsciiTilde, 0xDE},
    {Qt::Key_Backslash, 0xE2},
    {Qt::Key_Underscore, 0xE2},
    {Qt::Key_Exclam, '1'},
    {Qt::Key_QuoteDbl, '2'},
    {Qt::Key_NumberSign, '3'},
    {Qt::Key_Dollar, '4'},
    {Qt::Key_Percent, '5'},
    {Qt::Key_Ampersand, '6'},
    {Qt::Key_Apostrophe, '7'},
    {Qt::Key_ParenLeft, '8'},
    {Qt::Key_ParenRight, '9'},
};

// Used for events only with the keypad modifier: "*" is 0x6A there and 0xBA elsewhere.
constexpr KeyPair keypadPairs[] = {
    {Qt::Key_Asterisk, VK_MULTIPLY}, {Qt::Key_Plus, VK_ADD},     {Qt::Key_Minus, VK_SUBTRACT},
    {Qt::Key_Period, VK_DECIMAL},    {Qt::Key_Slash, VK_DIVIDE},
};

// The place and the character must both fit, as one place bears different characters on different
// keyboards: place 48 gives 0xBA for ":" but 0xDE for an apostrophe.
struct KeyPlace {
  quint32 scanCode;
  QStringView characters;
  std::uint16_t key;
};

// Keys whose number the typed character doesn't tell, since Shift or another keyboard puts it elsewhere.
constexpr KeyPlace keyPlaces[] = {
    {20, u"-=_", VK_OEM_MINUS}, {21, u"=+", VK_OEM_PLUS}, {21, u"^~", VK_OEM_7}, {47, u";:+", VK_OEM_PLUS},
    {48, u":*", VK_OEM_1},      {48, u"'\"", VK_OEM_7},   {49, u"`~", VK_OEM_3}, {51, u"\\|", VK_OEM_5},
    {132, u"\\|¥", VK_OEM_5},   {97, u"\\_", VK_OEM_102},
};

}  // namespace

std::uint16_t ToVirtualKey(int qtKey, Qt::KeyboardModifiers modifiers) {
  // Keypad keys that aren't digits or operators, such as Enter, fall through to the common table.
  if (modifiers & Qt::KeypadModifier) {
    if (qtKey >= Qt::Key_0 && qtKey <= Qt::Key_9) return VK_NUMPAD0 + (qtKey - Qt::Key_0);
    for (const KeyPair& pair : keypadPairs)
      if (pair.qt == qtKey) return pair.key;
  }
  // Qt gives these keys their ASCII codes, which are the key numbers too.
  if ((qtKey >= Qt::Key_0 && qtKey <= Qt::Key_9) || (qtKey >= Qt::Key_A && qtKey <= Qt::Key_Z)) return qtKey;
  if (qtKey >= Qt::Key_F1 && qtKey <= Qt::Key_F24) return VK_F1 + (qtKey - Qt::Key_F1);
  for (const KeyPair& pair : keyPairs)
    if (pair.qt == qtKey) return pair.key;
  return 0;
}

std::uint16_t ToVirtualKey(const QKeyEvent& event) {
  const quint32 place = event.nativeScanCode();
  // Keys that type no visible Latin-1 character skip the places and are told by their code alone.
  const bool character = event.key() > Qt::Key_Space && event.key() <= 0xFF;
  if (character && !(event.modifiers() & Qt::KeypadModifier)) {
    // Places 10 to 19 are the digit row, from 1 to 0. On a US keyboard "(" is at place 18 and
    // gives '9', where the table, made for a Japanese one, would give '8'. Letters found in this
    // row keep their own number.
    if (place >= 10 && place <= 19 && !(event.key() >= Qt::Key_A && event.key() <= Qt::Key_Z))
      return place == 19 ? '0' : '1' + (place - 10);
    // "_" at place 20 gives 0xBD and at place 97 gives 0xE2; the table alone would give 0xE2 for
    // both.
    for (const KeyPlace& each : keyPlaces)
      if (each.scanCode == place && each.characters.contains(QChar(event.key()))) return each.key;
  }
  return ToVirtualKey(event.key(), event.modifiers());
}

int FromVirtualKey(std::uint16_t key) {
  if ((key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z')) return key;
  // The keypad modifier is lost here: 0x65 becomes Key_5, which without the modifier leads to
  // 0x35.
  if (key >= VK_NUMPAD0 && key <= VK_NUMPAD0 + 9) return Qt::Key_0 + (key - VK_NUMPAD0);
  if (key >= VK_F1 && key <= VK_F24) return Qt::Key_F1 + (key - VK_F1);
  for (const KeyPair& pair : keypadPairs)
    if (pair.key == key) return pair.qt;
  // The first match wins, so 0x0D gives Key_Return and not Key_Enter. The shifted digits in the
  // table are never reached, as digits have returned above.
  for (const KeyPair& pair : keyPairs)
    if (pair.key == key) return pair.qt;
  return Qt::Key_unknown;
}

std::string KeyCharacters(const QKeyEvent& event) {
  // Comes before the switch, so that Enter, Tab and Backspace type nothing with Alt either.
  if (event.modifiers() & Qt::AltModifier) return {};
  const bool control = event.modifiers() & Qt::ControlModifier;
  switch (event.key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      return control ? "\n" : "\r";
    case Qt::Key_Backspace:
      return control ? "\x7F" : "\b";
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
      return "\t";
    case Qt::Key_Delete:
      // Types nothing, whatever text the event carries.
      return {};
    default: {
      // With Ctrl there are control characters only; the system gives some keys' own ones.
      const QString text = event.text();
      // Ctrl+A arrives as 0x01 and passes; a Ctrl combination whose text is ";" is dropped. Only
      // the first character is tested.
      return control && !text.isEmpty() && text[0] >= u' ' ? std::string() : FromUnicode(text);
    }
  }
}

}  // namespace vexlor
