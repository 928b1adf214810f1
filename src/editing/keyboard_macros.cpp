#include "editing/keyboard_macros.h"

#include "controls/file_dialog.h"
#include "controls/menu_images.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"

namespace vexlor {

namespace {

std::string Filter() {
  return FromUnicode(u"Vexlor Keyboard Macro (*.qzk)|*.qzk|すべてのファイル(*.*)|*.*");
}

// Whether files can be read or written is the caller's question: a script, or another program.
bool Succeeds(const std::function<bool()>& action) {
  try {
    return action();
  } catch (const Exception&) {
    return false;
  }
}

}  // namespace

KeyboardMacros::KeyboardMacros(Workbench& workbench)
    : workbench_(workbench), tabs_(workbench.tabs), keyMacro_(std::make_unique<TKeyMacro>()) {
  keyMacro_->ShowDialog = true;
  workbench_.documents.keyMacro = keyMacro_.get();
  BindCommands();
}

KeyboardMacros::~KeyboardMacros() {
  workbench_.documents.keyMacro = nullptr;
}

void KeyboardMacros::BindCommands() {
  const auto hasEditor = [this] { return keyMacro_->Control() && tabs_.CurrentDocument(); };
  workbench_.commands.Bind(
      "MacroKeyRecord1", [this] { SetKeyMacroRecording(keyMacro_->Status() != msRecording); },
      [=, this](TAction& action) {
        const TKeyMacroStatus status = keyMacro_->Status();
        action.SetEnabled(hasEditor() && status != msRunning);
        if (status == msRunning) return;
        const bool recording = status == msRecording;
        action.SetCaption(recording ? u"キーボードマクロの記録停止(&S)"_s : u"キーボードマクロの記録開始(&R)"_s);
        action.SetHint(recording ? u"キーボードマクロの記録停止|キーボードマクロの記録を停止する"_s
                                 : u"キーボードマクロの記録開始|キーボードマクロの記録を開始する"_s);
        action.SetImageIndex(MenuImages::Get().Index(recording ? "stop" : "record"));
      });
  workbench_.commands.Bind(
      "MacroKeyExecute1", [this] { keyMacro_->Execute(); },
      [=, this](TAction& action) {
        const TKeyMacroStatus status = keyMacro_->Status();
        action.SetEnabled(hasEditor() && status != msRecording && status != msRunning);
      });
  workbench_.commands.Bind(
      "MacroKeySave1",
      [this] {
        const std::string name = SaveFileDialogBox(FromUnicode(u"キーボードマクロの保存"), Filter(), {}, ".qzk",
                                                   &workbench_.panels.Window());
        if (!name.empty()) keyMacro_->SaveToFile(name);
      },
      [=](TAction& action) { action.SetEnabled(hasEditor()); });
  workbench_.commands.Bind(
      "MacroKeyLoad1",
      [this] {
        const std::string name =
            OpenFileDialogBox(FromUnicode(u"キーボードマクロの読込"), Filter(), {}, &workbench_.panels.Window());
        if (!name.empty()) keyMacro_->LoadFromFile(name);
      },
      [](TAction& action) { action.SetEnabled(true); });
}

bool KeyboardMacros::SetKeyMacroRecording(bool start) {
  if (!workbench_.commands.CanRun("MacroKeyRecord1")) return false;
  start ? keyMacro_->BeginRec() : keyMacro_->EndRec();
  return true;
}

bool KeyboardMacros::MacroKeyLoadFromFile(const std::string& fileName) {
  return FileExists(fileName) && Succeeds([&] { return keyMacro_->LoadFromFile(fileName); });
}

bool KeyboardMacros::MacroKeySaveToFile(const std::string& fileName) {
  return Succeeds([&] {
    keyMacro_->SaveToFile(fileName);
    return true;
  });
}

}  // namespace vexlor
