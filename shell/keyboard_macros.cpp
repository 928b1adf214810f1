#include "controls/file_dialog.h"
#include "controls/menu_images.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/main_window.h"

namespace vexlor {

namespace {

std::string Filter() {
  return FromUnicode(u"Vexlor Keyboard Macro (*.qzk)|*.qzk|すべてのファイル(*.*)|*.*");
}

// Whether files can be read or written is the caller's question: a script, or another program.
bool Succeeds(const std::function<bool()>& action) {
  try {
    return action();
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace

void TVexlorMainForm::BindKeyMacroCommands() {
  const auto hasEditor = [this] { return keyMacro_->Control() && tabs_->CurrentDocument(); };
  ActionList1.Bind(
      "MacroKeyRecord1", [this] { SetKeyMacroRecording(keyMacro_->Status() != msRecording); },
      [=, this](TAction& action) {
        const TKeyMacroStatus status = keyMacro_->Status();
        action.SetEnabled(hasEditor() && status != msRunning);
        if (status == msRunning) return;
        const bool recording = status == msRecording;
        action.SetCaption(recording ? u"キーボードマクロの記録停止(&S)"_qs : u"キーボードマクロの記録開始(&R)"_qs);
        action.SetHint(recording ? u"キーボードマクロの記録停止|キーボードマクロの記録を停止する"_qs
                                 : u"キーボードマクロの記録開始|キーボードマクロの記録を開始する"_qs);
        action.SetImageIndex(MenuImages::Get().Index(recording ? "stop" : "record"));
      });
  ActionList1.Bind(
      "MacroKeyExecute1", [this] { keyMacro_->Execute(); },
      [=, this](TAction& action) {
        const TKeyMacroStatus status = keyMacro_->Status();
        action.SetEnabled(hasEditor() && status != msRecording && status != msRunning);
      });
  ActionList1.Bind(
      "MacroKeySave1",
      [this] {
        const std::string name = SaveFileDialogBox(FromUnicode(u"キーボードマクロの保存"), Filter(), {}, ".qzk", this);
        if (!name.empty()) keyMacro_->SaveToFile(name);
      },
      [=](TAction& action) { action.SetEnabled(hasEditor()); });
  ActionList1.Bind(
      "MacroKeyLoad1",
      [this] {
        const std::string name = OpenFileDialogBox(FromUnicode(u"キーボードマクロの読込"), Filter(), {}, this);
        if (!name.empty()) keyMacro_->LoadFromFile(name);
      },
      [](TAction& action) { action.SetEnabled(true); });
}

bool TVexlorMainForm::SetKeyMacroRecording(bool start) {
  if (!CanRun("MacroKeyRecord1")) return false;
  start ? keyMacro_->BeginRec() : keyMacro_->EndRec();
  return true;
}

bool TVexlorMainForm::MacroKeyLoadFromFile(const std::string& fileName) {
  return FileExists(fileName) && Succeeds([&] { return keyMacro_->LoadFromFile(fileName); });
}

bool TVexlorMainForm::MacroKeySaveToFile(const std::string& fileName) {
  return Succeeds([&] {
    keyMacro_->SaveToFile(fileName);
    return true;
  });
}

}  // namespace vexlor
