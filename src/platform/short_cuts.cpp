/*
 * Converts shortcuts between a packed number, readable text and Qt key events. The low byte of the
 * number is the virtual key, and the bits for Shift, Ctrl and Alt are added to it. Both text
 * directions rely on NameOf, so a key without a name there has no text and can't be read from one.
 * Zero stands for no shortcut.
 */
#include <QKeyEvent>

#include "platform/actions.h"
#include "platform/input.h"
#include "platform/text.h"

namespace vexlor {

namespace {

struct KeyName {
  std::uint16_t key;
  QStringView name;
};

// Punctuation is named by its place on a Japanese keyboard.
constexpr KeyName keyNames[] = {
    {VK_BACK, u"BkSp"},      {VK_TAB, u"Tab"},      {VK_RETURN, u"Enter"},      {VK_PAUSE, u"Pause"},
    {VK_ESCAPE, u"Esc"},     {VK_CONVERT, u"変換"}, {VK_NONCONVERT, u"無変換"}, {VK_SPACE, u"Space"},
    {VK_PRIOR, u"PgUp"},     {VK_NEXT, u"PgDn"},    {VK_END, u"End"},           {VK_HOME, u"Home"},
    {VK_LEFT, u"Left"},      {VK_UP, u"Up"},        {VK_RIGHT, u"Right"},       {VK_DOWN, u"Down"},
    {VK_INSERT, u"Ins"},     {VK_DELETE, u"Del"},   {VK_HELP, u"Help"},         {VK_APPS, u"Application"},
    {VK_MULTIPLY, u"Num *"}, {VK_ADD, u"Num +"},    {VK_SUBTRACT, u"Num -"},    {VK_DECIMAL, u"Num ."},
    {VK_DIVIDE, u"Num /"},   {VK_OEM_1, u":"},      {VK_OEM_PLUS, u";"},        {VK_OEM_COMMA, u","},
    {VK_OEM_MINUS, u"-"},    {VK_OEM_PERIOD, u"."}, {VK_OEM_2, u"/"},           {VK_OEM_3, u"@"},
    {VK_OEM_4, u"["},        {VK_OEM_5, u"\\"},     {VK_OEM_6, u"]"},           {VK_OEM_7, u"^"},
    {VK_OEM_102, u"_"},
};

QString NameOf(std::uint16_t key) {
  if ((key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z')) return QChar(key);
  // The digits of the number pad get the same names as those of the main row, so the text doesn't
  // tell them apart.
  if (key >= VK_NUMPAD0 && key < VK_NUMPAD0 + 10) return QChar(u'0' + (key - VK_NUMPAD0));
  if (key >= VK_F1 && key <= VK_F24) return u'F' + QString::number(key - VK_F1 + 1);
  for (const KeyName& each : keyNames)
    if (each.key == key) return each.name.toString();
  return {};
}

}  // namespace

std::string ShortCutToText(TShortCut shortCut) {
  QString name = NameOf(shortCut & 0xFF);
  if (name.isEmpty()) return {};
  std::string text;
  // The order is fixed, whatever order was typed: "ctrl+shift+s" comes back as "Shift+Ctrl+S".
  if (shortCut & scShift) text += "Shift+";
  if (shortCut & scCtrl) text += "Ctrl+";
  if (shortCut & scAlt) text += "Alt+";
  return text + FromUnicode(name);
}

TShortCut TextToShortCut(std::string_view text) {
  struct Prefix {
    QStringView text;
    TShortCut bit;
  };
  constexpr Prefix prefixes[] = {{u"Shift+", scShift}, {u"Ctrl+", scCtrl}, {u"Alt+", scAlt}, {u"^", scCtrl}};
  const QString whole = ToUnicode(text);
  QStringView rest = whole;
  TShortCut modifiers = 0;
  // Goes round until a pass strips nothing, so prefixes may come in any order. "Alt+Shift+F4"
  // loses Alt in the first pass and Shift in the second; "^^" is Ctrl with the "^" key.
  for (bool found = true; found;) {
    found = false;
    for (const Prefix& prefix : prefixes) {
      // Alone, "^" is the key of that name.
      if (!rest.startsWith(prefix.text, Qt::CaseInsensitive) || rest == u"^") continue;
      rest = rest.mid(prefix.text.size());
      modifiers |= prefix.bit;
      found = true;
    }
  }
  // An empty rest, as in "Ctrl+", would otherwise equal the empty name of the first unnamed key.
  if (rest.isEmpty()) return 0;
  // The lowest code with that name wins, so "5" is the key of the main row.
  for (std::uint16_t key = VK_BACK; key <= 0xFF; ++key)
    if (rest.compare(NameOf(key), Qt::CaseInsensitive) == 0) return key | modifiers;
  return 0;
}

TShortCut ToShortCut(std::uint16_t key, Qt::KeyboardModifiers modifiers) {
  // Without a key, modifiers alone must not give a number other than 0.
  if (!key) return 0;
  if (modifiers & Qt::ShiftModifier) key |= scShift;
  if (modifiers & Qt::ControlModifier) key |= scCtrl;
  if (modifiers & Qt::AltModifier) key |= scAlt;
  return key;
}

TShortCut ToShortCut(const QKeyEvent& event) {
  return ToShortCut(ToVirtualKey(event), event.modifiers());
}

}  // namespace vexlor
