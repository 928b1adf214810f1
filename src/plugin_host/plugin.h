#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "host_functions/binding.h"
#include "host_functions/host_functions.h"
#include "host_functions/published.h"
#include "platform/known_by_number.h"
#include "platform/modules.h"

class QWidget;

namespace vexlor {

class TORVConfigElement;

using published::pfEventHandler;
using published::pfParser;
using published::pfWordHeader;

// One plug-in. It stays loaded for as long as somebody holds it, be it a thread that looks for headings.
class TPluginBase : public KnownByNumber {
 public:
  // A file that can't be loaded gives a plug-in without functions, whose errors say why.
  explicit TPluginBase(std::string file);

  const std::string DllFileName;
  // The name of the file alone, by which settings, scripts and other plug-ins know it.
  std::string GetDllPrefix() const;

  // What it says of itself.
  uint32_t Filter = 0;
  std::string Caption, Version, Author, Description;

  // Calls its entry point, by which it introduces itself. False when it doesn't answer.
  bool Entry(QWidget* window);

  // Its own element in this section below the parent, made when missing.
  TORVConfigElement& SettingsIn(TORVConfigElement& parent, const char* section) const;

  // Until the program ends: nothing of it is called any more.
  void Disable() { enabled_ = false; }
  bool Enabled() const { return enabled_; }

  // Null when there is no such function, or the plug-in is disabled.
  void* GetProcAddress(const std::string& name) const;
  // The module, when it is loaded, or anything in it.
  bool IsKnownBy(const void* address) const;
  void* ModuleHandle() const { return module_ ? module_->Handle() : nullptr; }

  // Calls one of its functions, with objects in place of their handles. There is no answer when the function is null or
  // the plug-in disabled, nor when it throws, which becomes an error of the plug-in. One without a result gives whether
  // it has run.
  template <class R, class... A, class... B>
  auto Call(R (*function)(A...), B... arguments) const {
    std::conditional_t<std::is_void_v<R>, bool, std::optional<R>> answer{};
    if (!function || !enabled_) return answer;
    const PluginRun run;
    try {
      if constexpr (std::is_void_v<R>) {
        function(Cross<A>(arguments)...);
        answer = true;
      } else {
        answer = function(Cross<A>(arguments)...);
      }
    } catch (...) {
      binding::NoteFailure(reinterpret_cast<const void*>(function));
    }
    return answer;
  }

  void ErrorOut(const std::string& line);
  // For what may fail again and again: a line that is there already isn't added.
  void ErrorOutOnce(const std::string& line);
  std::string ErrorText() const;

 private:
  template <class To, class From>
  static To Cross(From value) {
    if constexpr (std::is_base_of_v<KnownByNumber, std::remove_pointer_t<From>>) Handles().Lend(value);
    if constexpr (std::is_pointer_v<To> && std::is_pointer_v<From>) {
      return (To)(value);
    } else {
      return value;
    }
  }

  std::unique_ptr<Module> module_;
  std::atomic<bool> enabled_ = true;
  mutable std::mutex errorLock_;
  std::string errorText_;
};

using Plugin = std::shared_ptr<TPluginBase>;

// A function that plug-ins may define, with its type: PLUGIN_CALLBACK(plugin, EntryPoint).
#define PLUGIN_CALLBACK(plugin, name) \
  reinterpret_cast<decltype(&published::_CALLBACK_##name)>((plugin).GetProcAddress("_CALLBACK_" #name))

}  // namespace vexlor
