#pragma once

#include <QObject>
#include <QPointer>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class QKeyEvent;

namespace vexlor {

class TEditor;

// msWaiting: a macro is held and can be played.
enum TKeyMacroStatus { msNone, msRecording, msWaiting, msRunning };

// One typed key or character, with the numbers that macro files know.
struct TKeyMacroData {
  enum Kind : std::uint32_t { ImeChar = 646, KeyDown = 48384, Char = 48386 };

  std::uint32_t Msg = 0;
  std::uint64_t CharCode = 0;  // of a key, or a character: its bytes as one number, the first the highest
  std::int32_t KeyData = 0;    // bit 30 tells a key that repeats, and a character that came with the one before
  std::uint8_t Shift = 0;      // bit 7 tells a held key
  std::uint8_t Ctrl = 0;
  std::uint8_t Alt = 0;
  bool InField = false;  // typed into a field beside the editor, and for such a field again

  bool operator==(const TKeyMacroData&) const = default;
};

// Records the keys and characters that reach one editor, or a field of its window such as that of the search bar, and
// plays them back.
class TKeyMacro : public QObject {
 public:
  using QObject::QObject;
  ~TKeyMacro() override;

  TEditor* Control() const { return control_; }
  // A recording moves to the new editor; without one it is given up.
  void SetControl(TEditor* control);
  // Tells the user about cancelled playing and about files that cannot be read.
  bool ShowDialog = false;
  std::function<void()> OnChange;  // of the status
  // Carries out the program's command of a key when it has one. Keys go here first, as typed ones do.
  std::function<bool(std::uint16_t key, Qt::KeyboardModifiers shift)> RunShortcut;

  TKeyMacroStatus Status() const { return status_; }
  const std::vector<TKeyMacroData>& Data() const { return data_; }

  // Whether what is typed now belongs to a recording.
  bool HasKeyboard() const;
  // A key that a command takes before the editor is asked.
  void KeyTaken(const QKeyEvent& event) {
    if (status_ == msRecording) RecordKey(event, true);
  }

  void BeginRec();
  void EndRec();
  void CancelRec();
  void Execute();
  void CancelExe();
  void Clear();

  // Files raise an exception when they cannot be read or written. A macro that is no valid one gives false.
  void SaveToFile(std::string_view fileName) const;
  bool LoadFromFile(std::string_view fileName);
  std::string MacroDataToText() const;
  bool TextToMacroData(std::string_view text);

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void SetStatus(TKeyMacroStatus status);
  QWidget* Field() const;
  void Watch(QWidget* widget);
  void WatchKeyboard();
  void Record(std::uint32_t msg, std::uint64_t charCode, Qt::KeyboardModifiers shift, std::int32_t keyData);
  void RecordKey(const QKeyEvent& event, bool isCommands = false);
  bool Play(const TKeyMacroData& data, const std::string& text);
  void PlayInField(const TKeyMacroData& data, const std::string& typed, Qt::KeyboardModifiers shift);
  bool Refuse() const;

  QPointer<TEditor> control_;
  QPointer<QWidget> watched_;  // whose keys are recorded at present
  TKeyMacroStatus status_ = msNone;
  std::vector<TKeyMacroData> data_;
  int offeredKey_ = 0;  // recorded already, when it was offered as a shortcut
};

}  // namespace vexlor
