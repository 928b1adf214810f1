#pragma once

#include <Qt>
#include <cstdint>
#include <string>

class QKeyEvent;

namespace vexlor {

// Key numbers as scripts, plug-ins and keyboard macro files know them.
enum VirtualKey : std::uint16_t {
  VK_BACK = 0x08,
  VK_TAB = 0x09,
  VK_RETURN = 0x0D,
  VK_SHIFT = 0x10,
  VK_CONTROL = 0x11,
  VK_MENU = 0x12,
  VK_PAUSE = 0x13,
  VK_CAPITAL = 0x14,
  VK_KANJI = 0x19,
  VK_ESCAPE = 0x1B,
  VK_CONVERT = 0x1C,
  VK_NONCONVERT = 0x1D,
  VK_SPACE = 0x20,
  VK_PRIOR = 0x21,
  VK_NEXT = 0x22,
  VK_END = 0x23,
  VK_HOME = 0x24,
  VK_LEFT = 0x25,
  VK_UP = 0x26,
  VK_RIGHT = 0x27,
  VK_DOWN = 0x28,
  VK_SNAPSHOT = 0x2C,
  VK_INSERT = 0x2D,
  VK_DELETE = 0x2E,
  VK_HELP = 0x2F,
  VK_LWIN = 0x5B,
  VK_RWIN = 0x5C,
  VK_APPS = 0x5D,
  VK_NUMPAD0 = 0x60,
  VK_MULTIPLY = 0x6A,
  VK_ADD = 0x6B,
  VK_SUBTRACT = 0x6D,
  VK_DECIMAL = 0x6E,
  VK_DIVIDE = 0x6F,
  VK_F1 = 0x70,
  VK_F24 = 0x87,
  VK_NUMLOCK = 0x90,
  VK_SCROLL = 0x91,
  // Punctuation, with what the keys bear on a Japanese keyboard.
  VK_OEM_1 = 0xBA,       // :
  VK_OEM_PLUS = 0xBB,    // ;
  VK_OEM_COMMA = 0xBC,   // ,
  VK_OEM_MINUS = 0xBD,   // -
  VK_OEM_PERIOD = 0xBE,  // .
  VK_OEM_2 = 0xBF,       // /
  VK_OEM_3 = 0xC0,       // @
  VK_OEM_4 = 0xDB,       // [
  VK_OEM_5 = 0xDC,       // yen sign
  VK_OEM_6 = 0xDD,       // ]
  VK_OEM_7 = 0xDE,       // ^
  VK_OEM_102 = 0xE2,     // backslash
};

// 0 for a key without a number. Digits and letters have the number of their ASCII capital.
std::uint16_t ToVirtualKey(int qtKey, Qt::KeyboardModifiers modifiers);
std::uint16_t ToVirtualKey(const QKeyEvent& event);

// The Qt key of a number; Qt::Key_unknown when there is none.
int FromVirtualKey(std::uint16_t key);

// What a key types, byte by byte: control characters for Ctrl and a letter, nothing for keys pressed with Alt.
std::string KeyCharacters(const QKeyEvent& event);

}  // namespace vexlor
