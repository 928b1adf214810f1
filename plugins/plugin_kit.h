/*
 * What our own plug-ins share. Each names the functions of the editor that it can't do without; when one is missing, or
 * anything else, it says so in the list of plug-ins and disables itself.
 */
#pragma once

#include <iconv.h>

#include <initializer_list>
#include <string>
#include <vector>

#include "vexlor_plugin.h"

namespace kit {

// Texts in the editor's code, and back.
inline std::string Convert(const std::string& text, const char* from, const char* to) {
  const iconv_t converter = iconv_open(to, from);
  if (converter == reinterpret_cast<iconv_t>(-1)) return text;
  std::string result(text.size() * 4 + 4, '\0');
  char* in = const_cast<char*>(text.data());
  char* out = result.data();
  std::size_t inLeft = text.size(), outLeft = result.size();
  const bool whole = iconv(converter, &in, &inLeft, &out, &outLeft) != static_cast<std::size_t>(-1);
  iconv_close(converter);
  result.resize(result.size() - outLeft);
  return whole ? result : text;
}
inline std::string Text(const char* utf8) {
  return Convert(utf8, "UTF-8", "CP932");
}

// Collected until all plug-ins have been greeted: then the editor wants to hear them.
inline std::vector<std::string>& Errors() {
  static std::vector<std::string> errors;
  return errors;
}

struct Function {
  const char* name;
  bool there;
};
#define EDITOR_FUNCTION(name)                         \
  kit::Function {                                     \
    "_INTERFACE_" #name, _INTERFACE_##name != nullptr \
  }

inline void Need(std::initializer_list<Function> functions) {
  for (const Function& function : functions)
    if (!function.there) Errors().push_back(std::string(function.name) + " not loaded.");
}

// The caption and description in UTF-8.
inline void Introduce(uint32_t version, PluginInfo* info, uint32_t kind, const char* caption, const char* number,
                      const char* description) {
  if (version != PluginInfoVersion) {
    Errors().push_back(Text("プラグイン登録構造体のバージョンが一致しない。再コンパイルが必要。"));
    return;
  }
  static const std::string texts[] = {Text(caption), Text(description)};
  *info = {kind, texts[0].c_str(), number, "Orvana", texts[1].c_str()};
}

// Disables the plug-in when there are errors.
inline void ReportErrors() {
  if (Errors().empty() || !_INTERFACE_PluginsFindByInstanceHandle) return;
  VXPlugin* const plugin = _INTERFACE_PluginsFindByInstanceHandle(&Errors());
  if (!plugin) return;
  for (const std::string& error : Errors())
    if (_INTERFACE_PluginErrorOut) _INTERFACE_PluginErrorOut(plugin, error.c_str());
  if (_INTERFACE_PluginDisable) _INTERFACE_PluginDisable(plugin);
}

inline std::string ReadString(VXConfig* settings, const char* name, const std::string& otherwise) {
  std::string text(_INTERFACE_ConfigReadString(settings, name, otherwise.c_str(), nullptr, 0), '\0');
  _INTERFACE_ConfigReadString(settings, name, otherwise.c_str(), text.data(), static_cast<uint32_t>(text.size()));
  return text.c_str();
}

}  // namespace kit
