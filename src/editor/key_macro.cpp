#include "editor/key_macro.h"

#include <charconv>

#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/input.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr std::int32_t kRepeated = 1 << 30;

std::string CharacterText(std::uint64_t code) {
  std::string character(1, static_cast<char>(code));
  while (code >>= 8) character.insert(character.begin(), static_cast<char>(code));
  return character;
}

std::uint64_t CharacterCode(std::string_view character) {
  std::uint64_t code = 0;
  for (unsigned char byte : character) code = code << 8 | byte;
  return code;
}

template <class Take>
void EachCharacter(std::string_view text, Take take) {
  for (; !text.empty(); text.remove_prefix(CharacterLength(text, 0)))
    take(CharacterCode(text.substr(0, CharacterLength(text, 0))));
}

// What the input method has given at once goes in at once: it is one edit, which undo takes back.
bool IsOneText(const TKeyMacroData& data, const TKeyMacroData& next) {
  return data.Msg == TKeyMacroData::ImeChar && next.Msg == TKeyMacroData::ImeChar && next.KeyData & kRepeated;
}

// The integers of a line up to its comment; words and punctuation between them don't count. False for one that is
// too large.
bool ReadIntegers(std::string_view line, std::vector<std::int64_t>& integers) {
  line = line.substr(0, line.find(" // "));
  for (size_t i = 0; i < line.size();) {
    auto isWord = [&](size_t at) {
      return at < line.size() && (std::isalnum(static_cast<unsigned char>(line[at])) || line[at] == '_');
    };
    auto isDigit = [&](size_t at) { return at < line.size() && std::isdigit(static_cast<unsigned char>(line[at])); };
    if (isDigit(i) || (line[i] == '-' && isDigit(i + 1))) {
      std::int64_t value = 0;
      auto [end, error] = std::from_chars(line.data() + i, line.data() + line.size(), value);
      if (error != std::errc()) return false;
      integers.push_back(value);
      i = end - line.data();
    } else if (isWord(i)) {
      while (isWord(i)) ++i;
    } else {
      ++i;
    }
  }
  return true;
}

}  // namespace

TKeyMacro::~TKeyMacro() {
  OnChange = nullptr;
}

void TKeyMacro::SetStatus(TKeyMacroStatus status) {
  status_ = status;
  if (OnChange) OnChange();
}

void TKeyMacro::SetControl(TEditor* control) {
  if (control == control_) return;
  if (!control) CancelRec();
  control_ = control;
  if (status_ == msRecording) WatchKeyboard();
}

// The field of the editor's window that has the keyboard instead of the editor.
QWidget* TKeyMacro::Field() const {
  QWidget* focus = control_ ? control_->window()->focusWidget() : nullptr;
  return focus && focus->testAttribute(Qt::WA_InputMethodEnabled) && !dynamic_cast<TEditor*>(focus) ? focus : nullptr;
}

bool TKeyMacro::HasKeyboard() const {
  return control_ && (control_->hasFocus() || (Field() && Field()->hasFocus()));
}

// Recording.

void TKeyMacro::Watch(QWidget* widget) {
  if (watched_) watched_->removeEventFilter(this);
  watched_ = widget;
  if (widget) widget->installEventFilter(this);
}

void TKeyMacro::WatchKeyboard() {
  QWidget* field = Field();
  Watch(field ? field : control_);
}

void TKeyMacro::BeginRec() {
  if (!control_ || status_ == msRecording || status_ == msRunning) return;
  data_.clear();
  offeredKey_ = 0;
  WatchKeyboard();
  connect(qApp, &QApplication::focusChanged, this, [this] { WatchKeyboard(); });
  SetStatus(msRecording);
}

void TKeyMacro::EndRec() {
  if (status_ != msRecording) return;
  qApp->disconnect(this);
  Watch(nullptr);
  SetStatus(msWaiting);
}

void TKeyMacro::CancelRec() {
  if (status_ != msRecording) return;
  EndRec();
  data_.clear();
  SetStatus(msNone);
}

bool TKeyMacro::eventFilter(QObject*, QEvent* event) {
  Guard([&] {
    if (status_ != msRecording) return;
    switch (event->type()) {
      // Every typed key is offered as a shortcut first, and those that are one never come as a key press.
      case QEvent::ShortcutOverride:
        RecordKey(*static_cast<QKeyEvent*>(event));
        offeredKey_ = static_cast<QKeyEvent*>(event)->key();
        break;
      case QEvent::KeyPress: {
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (std::exchange(offeredKey_, 0) != key.key()) RecordKey(key);
        EachCharacter(KeyCharacters(key), [&](std::uint64_t code) {
          Record(TKeyMacroData::Char, code, key.modifiers(), key.isAutoRepeat() ? kRepeated | 1 : 1);
        });
        break;
      }
      case QEvent::InputMethod: {
        const std::string text = FromUnicode(static_cast<QInputMethodEvent*>(event)->commitString());
        std::int32_t keyData = 1;
        EachCharacter(text, [&](std::uint64_t code) {
          Record(TKeyMacroData::ImeChar, code, {}, std::exchange(keyData, kRepeated | 1));
        });
        break;
      }
      default:
        break;
    }
  });
  return false;
}

void TKeyMacro::RecordKey(const QKeyEvent& event, bool isCommands) {
  const std::uint16_t key = ToVirtualKey(event);
  // With Alt alone a key is for the menus, unless a command has it.
  const bool onlyAlt = (event.modifiers() & (Qt::AltModifier | Qt::ControlModifier)) == Qt::AltModifier;
  if (key == 0 || (onlyAlt && !isCommands)) return;
  // The display counts its codes from 8 on.
  const std::int32_t scanCode = event.nativeScanCode() < 8 ? 0 : (event.nativeScanCode() - 8) & 0xFF;
  Record(TKeyMacroData::KeyDown, key, event.modifiers(), 1 | scanCode << 16 | (event.isAutoRepeat() ? kRepeated : 0));
}

void TKeyMacro::Record(std::uint32_t msg, std::uint64_t charCode, Qt::KeyboardModifiers shift, std::int32_t keyData) {
  auto held = [&](Qt::KeyboardModifier key) -> std::uint8_t { return shift & key ? 0x80 : 0; };
  data_.push_back({msg, charCode, keyData, held(Qt::ShiftModifier), held(Qt::ControlModifier), held(Qt::AltModifier),
                   Field() != nullptr});
}

// Playing.

void TKeyMacro::Execute() {
  if (status_ != msWaiting || !control_ || data_.empty()) return;
  SetStatus(msRunning);
  const std::vector<TKeyMacroData> records = data_;       // a command that it runs may clear the macro
  std::map<const TEditorScreenStrings*, UndoStep> steps;  // of each text that it comes to
  bool typed = false;
  try {
    std::string text;
    for (std::size_t i = 0; i < records.size() && control_; ++i) {
      text += CharacterText(records[i].CharCode);
      if (i + 1 < records.size() && IsOneText(records[i], records[i + 1])) continue;
      steps.try_emplace(&control_->ScreenStrings(), control_->ScreenStrings());
      typed = Play(records[i], std::exchange(text, {}));
      // After a dialog the window takes a moment to get the keyboard back, and Page Up depends on what is in view.
      if (control_ && !control_->hasFocus()) control_->ScrollCaret();
      if (status_ == msRunning) continue;
      if (ShowDialog) {
        ShowMessageBox(FromUnicode(u"キーボードマクロの実行を中止しました。"),
                       FromUnicode(QCoreApplication::applicationName()), MB_OK | MB_ICONINFORMATION);
      }
      break;
    }
  } catch (...) {
    if (status_ == msRunning) SetStatus(msWaiting);
    throw;
  }
  // The last key goes up again: while one is held, other panes on the text aren't drawn.
  const auto last = std::find_if(records.rbegin(), records.rend(),
                                 [](const TKeyMacroData& data) { return data.Msg == TKeyMacroData::KeyDown; });
  if (control_ && last != records.rend()) control_->KeyUp(last->CharCode, {});
  // One of its commands may have brought another window in front, from which the user came back.
  if (typed && control_ && QApplication::activeWindow()) control_->window()->activateWindow();
  if (status_ == msRunning) SetStatus(msWaiting);
}

// Whether the editor got it.
bool TKeyMacro::Play(const TKeyMacroData& data, const std::string& text) {
  Qt::KeyboardModifiers shift;
  if (data.Shift & 0x80) shift |= Qt::ShiftModifier;
  if (data.Ctrl & 0x80) shift |= Qt::ControlModifier;
  if (data.Alt & 0x80) shift |= Qt::AltModifier;
  if (data.Msg == TKeyMacroData::KeyDown && RunShortcut && RunShortcut(data.CharCode, shift)) return false;
  if (data.InField) return PlayInField(data, text, shift), false;
  switch (data.Msg) {
    case TKeyMacroData::KeyDown:
      if (control_) control_->KeyDown(data.CharCode, shift, data.KeyData & kRepeated);
      break;
    case TKeyMacroData::Char:
      control_->KeyPress(text, shift);
      break;
    case TKeyMacroData::ImeChar:
      control_->PutImeText(text);
      break;
  }
  return true;
}

// What was meant for a field never goes into the text.
void TKeyMacro::PlayInField(const TKeyMacroData& data, const std::string& typed, Qt::KeyboardModifiers shift) {
  QWidget* field = Field();
  if (!field) return;
  if (data.Msg == TKeyMacroData::KeyDown) {
    QKeyEvent key(QEvent::KeyPress, FromVirtualKey(data.CharCode), shift);
    QCoreApplication::sendEvent(field, &key);
  } else if (data.CharCode >= ' ' && data.CharCode != 0x7F) {  // the others come from keys that do their work
    // What is composed first isn't taken for something that the input method sends again.
    QInputMethodEvent composed(ToUnicode(typed), {}), text;
    text.setCommitString(composed.preeditString());
    QCoreApplication::sendEvent(field, &composed);
    QCoreApplication::sendEvent(field, &text);
  }
}

void TKeyMacro::CancelExe() {
  if (status_ == msRunning) SetStatus(msWaiting);
}

void TKeyMacro::Clear() {
  EndRec();
  CancelExe();
  data_.clear();
  SetStatus(msNone);
}

// Files: one line for each record.

std::string TKeyMacro::MacroDataToText() const {
  std::string text;
  for (const TKeyMacroData& data : data_) {
    const std::string character = CharacterText(data.CharCode);
    const bool isKey = data.Msg == TKeyMacroData::KeyDown;
    const std::string stored = isKey ? character : ToShiftJis(character);
    text += data.Msg == TKeyMacroData::ImeChar ? "WM_IME_CHAR: "
            : data.Msg == TKeyMacroData::Char  ? "CN_CHAR: "
                                               : "CN_KEYDOWN: ";
    text += std::to_string(data.Msg);
    auto add = [&](const char* name, std::int64_t value) {
      text += std::string(", ") + name + ": " + std::to_string(value);
    };
    add("CharCode", CharacterCode(stored));
    add("KeyData", data.KeyData);
    add("Shift", data.Shift);
    add("Ctrl", data.Ctrl);
    add("Alt", data.Alt);
    // The code of a character that Shift-JIS lacks means nothing outside this process.
    if (!isKey && FromShiftJis(stored) != character) add("Unicode", ToUnicode(character).toUcs4().value(0));
    if (data.InField) add("Field", 1);
    if (!isKey) text += " // " + (data.CharCode < 32 ? '#' + std::to_string(data.CharCode) : stored);
    text += "\r\n";
  }
  return text;
}

bool TKeyMacro::TextToMacroData(std::string_view text) {
  std::vector<TKeyMacroData> records;
  bool complete = true, known = true;
  while (!text.empty() && complete) {
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (std::all_of(line.begin(), line.end(), [](unsigned char c) { return c <= ' '; })) continue;

    std::vector<std::int64_t> values;
    complete = ReadIntegers(line, values) &&
               (values.size() >= 6 || std::all_of(text.begin(), text.end(), [](unsigned char c) { return c <= ' '; }));
    values.resize(std::max<size_t>(values.size(), 6));
    TKeyMacroData data{static_cast<std::uint32_t>(values[0]), static_cast<std::uint16_t>(values[1]),
                       static_cast<std::int32_t>(values[2]),  static_cast<std::uint8_t>(values[3]),
                       static_cast<std::uint8_t>(values[4]),  static_cast<std::uint8_t>(values[5])};
    known = known && (data.Msg == TKeyMacroData::ImeChar || data.Msg == TKeyMacroData::KeyDown ||
                      data.Msg == TKeyMacroData::Char);
    if (values.size() > 6 && line.find(", Unicode: ") != line.npos && values[6] > 0 && values[6] <= 0x10FFFF) {
      const char32_t character = static_cast<char32_t>(values[6]);
      data.CharCode = CharacterCode(FromUnicode(QString::fromUcs4(&character, 1)));
    } else if (data.Msg != TKeyMacroData::KeyDown && data.CharCode > 0xFF) {
      data.CharCode = CharacterCode(FromShiftJis(CharacterText(data.CharCode)));
    }
    data.InField = line.find(", Field: 1") != line.npos;
    records.push_back(data);
  }
  // What isn't a key or a character is not for a macro to send: such a file changes nothing.
  if (complete && !known) return Refuse();
  Clear();
  if (!complete) return Refuse();
  data_ = std::move(records);
  SetStatus(msWaiting);
  return true;
}

bool TKeyMacro::Refuse() const {
  if (ShowDialog) {
    ShowMessageBox(FromUnicode(u"キーボードマクロとして読み込めないファイルです。"),
                   FromUnicode(QCoreApplication::applicationName()), MB_OK | MB_ICONERROR);
  }
  return false;
}

void TKeyMacro::SaveToFile(std::string_view fileName) const {
  WriteFileSafely(fileName, MacroDataToText());
}
bool TKeyMacro::LoadFromFile(std::string_view fileName) {
  return TextToMacroData(ReadWholeFile(fileName));
}

}  // namespace vexlor
