// What plug-ins know of themselves and of one another.

#include "picking/heading_plugins.h"
#include "plugin_host/plugins.h"

namespace vexlor {

namespace {

// Null while there is no Plugins object. A disabled plug-in is not found either, which
// Plugins::FindByDllPrefix sees to itself.
TPluginBase* FindByDllPrefix(std::string_view name) {
  return Plugins::Running() ? Plugins::Running()->FindByDllPrefix(name) : nullptr;
}

TPluginBase* FindByInstanceHandle(void* module) {
  TPluginBase* const plugin = Plugins::Running() ? Plugins::Running()->FindByAddress(module) : nullptr;
  // The search by address finds disabled plug-ins too, so they are sorted out here. To a caller
  // they look the same as a plug-in that is not loaded.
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

// The argument is a pointer to one of the string members, so one body serves file name, caption,
// version, author and description. The caller gets a copy.
template <auto text>
std::string Get(TPluginBase& plugin) {
  return plugin.*text;
}

void EnterHeading(uint32_t run, int32_t line, std::string_view text) {
  // The view only covers memory of the caller, so the text is copied before it is passed on.
  TellHeading(run, line, std::string(text));
}

bool FindInComment(uint32_t run, int32_t line, int32_t byte) {
  return TellComment(run, line, byte);
}

}  // namespace

// Ties each published name to a function above. The names need not match: WordHeaderEntry leads to
// EnterHeading, and WordHeaderCommenterProc to FindInComment, which answers whether a place lies
// in a comment.
ANY_THREAD_FUNCTION(WordHeaderEntry, EnterHeading)
ANY_THREAD_FUNCTION(WordHeaderCommenterProc, FindInComment)
ANY_THREAD_FUNCTION(PluginsFindByDllPrefix, FindByDllPrefix)
ANY_THREAD_FUNCTION(PluginsFindByInstanceHandle, FindByInstanceHandle)
ANY_THREAD_FUNCTION(PluginErrorOut, ErrorOut)
ANY_THREAD_FUNCTION(PluginDisable, Disable)
ANY_THREAD_FUNCTION(PluginGetEnabled, GetEnabled)
ANY_THREAD_FUNCTION(PluginGetProcAddress, GetProcAddress)
ANY_THREAD_FUNCTION(PluginGetFilter, GetFilter)
ANY_THREAD_FUNCTION(PluginGetDllPrefix, GetDllPrefix)
ANY_THREAD_FUNCTION(PluginGetDllFileName, Get<&TPluginBase::DllFileName>)
ANY_THREAD_FUNCTION(PluginGetCaption, Get<&TPluginBase::Caption>)
ANY_THREAD_FUNCTION(PluginGetVersion, Get<&TPluginBase::Version>)
ANY_THREAD_FUNCTION(PluginGetAuthor, Get<&TPluginBase::Author>)
ANY_THREAD_FUNCTION(PluginGetDescription, Get<&TPluginBase::Description>)

void KeepPluginFunctions() {}

}  // namespace vexlor
