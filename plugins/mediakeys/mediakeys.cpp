/* Gives scripts the keyboard's media keys: each that has the label "MMKEY_APPCOMMAND" is run for one. There it asks for
   the key with MMKeyGetAppCommand, and takes it away from the editor with MMKeySetAppCommand(0). */
#include <vector>

#include "../plugin_kit.h"

namespace {

constexpr const char* label = "MMKEY_APPCOMMAND";
constexpr uint32_t appCommand = 0x0319; /* the message of a media key */

uint16_t pending = 0; /* 0 when a script has taken it */
std::vector<VXScript*> scripts;

void FindScripts() {
  scripts.clear();
  VXScripts* const macros = _INTERFACE_GetCIL(0);
  for (int32_t i = 0; i < _INTERFACE_GetScriptCount(macros); ++i) {
    VXScript* const script = _INTERFACE_GetScripts(macros, i);
    if (_INTERFACE_ScriptLabelExists(script, label)) scripts.push_back(script);
  }
}

void Dispatch(VXMessage* message, int32_t* handled) {
  if (message->Message != appCommand) return;
  pending = (message->LParam >> 16) & 0x0FFF; /* the other bits tell the device */
  /* A script may load others. */
  for (VXScript* script : std::vector(scripts)) _INTERFACE_ExecuteScript(script, label);
  message->Result = pending == 0;
  if (pending == 0) *handled = 1;
}

void DispatchInEditor(VXEditor*, VXMessage* message, int32_t* handled) {
  Dispatch(message, handled);
}

}  // namespace

extern "C" __attribute__((visibility("default"))) int32_t MMKeyGetAppCommand(void) {
  return pending;
}
extern "C" __attribute__((visibility("default"))) void MMKeySetAppCommand(int32_t command) {
  pending = static_cast<uint16_t>(command);
}

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  kit::Introduce(version, info, pfEventHandler, "mediakeys", "1.0 R2", "マルチメディアキーの標準的な機能を提供する");
  kit::Need({EDITOR_FUNCTION(GetCIL), EDITOR_FUNCTION(GetScriptCount), EDITOR_FUNCTION(GetScripts),
             EDITOR_FUNCTION(ScriptLabelExists), EDITOR_FUNCTION(ExecuteScript)});
}

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table) {
  if (version != PluginEventTableVersion) {
    kit::Errors().push_back(kit::Text("イベント登録構造体のバージョンが一致しない。再コンパイルが必要。"));
    return;
  }
  table->WindowMessageBefore = Dispatch;
  table->MessageBefore = DispatchInEditor;
  table->MacrosReloaded = table->ProjectMacrosReloaded = FindScripts;
}

void _CALLBACK_PluginAllEntried(void) {
  kit::ReportErrors();
}
