// What plug-ins know of themselves and of one another.

#include "picking/heading_plugins.h"
#include "plugin_host/plugins.h"

namespace vexlor {

namespace {

TPluginBase* FindByDllPrefix(std::string_view name) {
  return Plugins::Running() ? Plugins::Running()->FindByDllPrefix(name) : nullptr;
}

TPluginBase* FindByInstanceHandle(void* module) {
  TPluginBase* const plugin = Plugins::Running() ? Plugins::Running()->FindByAddress(module) : nullptr;
  return plugin && plugin->Enabled() ? plugin : nullptr;
}

void ErrorOut(TPluginBase& plugin, std::string_view error) {
  plugin.ErrorOut(std::string(error));
}

void Disable(TPluginBase& plugin) {
  plugin.Disable();
}

bool GetEnabled(TPluginBase& plugin) {
  return plugin.Enabled();
}

void* GetProcAddress(TPluginBase& plugin, std::string_view name) {
  return plugin.GetProcAddress(std::string(name));
}

uint32_t GetFilter(TPluginBase& plugin) {
  return plugin.Filter;
}

std::string GetDllPrefix(TPluginBase& plugin) {
  return plugin.GetDllPrefix();
}

template <auto text>
std::string Get(TPluginBase& plugin) {
  return plugin.*text;
}

void EnterHeading(uint32_t run, int32_t line, std::string_view text) {
  TellHeading(run, line, std::string(text));
}

bool FindInComment(uint32_t run, int32_t line, int32_t byte) {
  return TellComment(run, line, byte);
}

}  // namespace

PLUGIN_FUNCTION(WordHeaderEntry, EnterHeading)
PLUGIN_FUNCTION(WordHeaderCommenterProc, FindInComment)
PLUGIN_FUNCTION(PluginsFindByDllPrefix, FindByDllPrefix)
PLUGIN_FUNCTION(PluginsFindByInstanceHandle, FindByInstanceHandle)
PLUGIN_FUNCTION(PluginErrorOut, ErrorOut)
PLUGIN_FUNCTION(PluginDisable, Disable)
PLUGIN_FUNCTION(PluginGetEnabled, GetEnabled)
PLUGIN_FUNCTION(PluginGetProcAddress, GetProcAddress)
PLUGIN_FUNCTION(PluginGetFilter, GetFilter)
PLUGIN_FUNCTION(PluginGetDllPrefix, GetDllPrefix)
PLUGIN_FUNCTION(PluginGetDllFileName, Get<&TPluginBase::DllFileName>)
PLUGIN_FUNCTION(PluginGetCaption, Get<&TPluginBase::Caption>)
PLUGIN_FUNCTION(PluginGetVersion, Get<&TPluginBase::Version>)
PLUGIN_FUNCTION(PluginGetAuthor, Get<&TPluginBase::Author>)
PLUGIN_FUNCTION(PluginGetDescription, Get<&TPluginBase::Description>)

// The linker takes this file along for the sake of this call.
void KeepPluginFunctions() {}

}  // namespace vexlor
