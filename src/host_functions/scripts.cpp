// What plug-ins see of the scripts: the macros, and those that colour files.

#include <cstring>

#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "script/unit.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using Unit = SessionInterpreter::TInterpreter;

// Here the count is without the final NUL, unlike everywhere else. A text that doesn't fit fills the buffer.
uint32_t CopyName(const std::string& name, char* buffer, uint32_t size) {
  const auto length = static_cast<uint32_t>(name.size());
  if (!buffer) return length;
  if (size == 0) return 0;
  const uint32_t count = std::min(length, size - 1);
  std::memcpy(buffer, name.c_str(), count + 1);
  return count;
}

uint32_t GetFileName(Unit& script, char* buffer, uint32_t size) {
  return CopyName(script.GetFileName(), buffer, size);
}

uint32_t GetUnitName(Unit& script, char* buffer, uint32_t size) {
  return CopyName(script.GetUnitName(), buffer, size);
}

}  // namespace

HANDLE_FUNCTION(Layer*, GetCIL, (int32_t number)) {
  return number == 0 ? RunningProgram().macroLayer : number == 1 ? RunningProgram().parserLayer : nullptr;
}

HANDLE_FUNCTION(Unit*, GetCurrentScript, (Layer & layer)) {
  return layer.currentInterpreter;
}

HANDLE_FUNCTION(int32_t, GetScriptCount, (Layer & layer)) {
  return static_cast<int32_t>(layer.Units().size());
}

HANDLE_FUNCTION(Unit*, GetScripts, (Layer & layer, int32_t index)) {
  if (index < 0 || index >= HostGetScriptCount(layer))
    throw ERangeError(FromUnicode(u"スクリプトのインデックスが範囲を超えています。"));
  return layer.Units()[index];
}

HANDLE_FUNCTION(bool, IsProjectScript, (Unit & script)) {
  return RunningProgram().IsProjectScript && RunningProgram().IsProjectScript(script);
}

HANDLE_FUNCTION(bool, ScriptLabelExists, (Unit & script, Text label)) {
  return script.LabelExists(std::string(label));
}

HANDLE_FUNCTION(bool, ExecuteScript, (Unit & script, Text label)) {
  return script.LabelExists(std::string(label)) && script.ExecuteCodeAt(label);
}

PLUGIN_FUNCTION(GetScriptFileName, GetFileName)
PLUGIN_FUNCTION(GetScriptUnitName, GetUnitName)

// Scripts know themselves by other means; the call keeps this file in the program.
void AddScripts() {}

}  // namespace vexlor
