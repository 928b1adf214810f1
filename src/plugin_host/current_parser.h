#pragma once

#include "host_functions/binding.h"
#include "plugin_host/macro_fountain.h"

// Plug-ins name the fountain or the parser that they mean. Scripts don't: theirs is the one whose label runs.
namespace vexlor {

TVXMacroFountain& CurrentFountain();
TVXMacroFountainParser& CurrentParser();

// A function on a fountain or a parser, without its first argument.
template <auto function>
struct OnCurrent;
template <class R, class Object, class... A, R (*function)(Object&, A...)>
struct OnCurrent<function> {
  static R Call(A... arguments) {
    if constexpr (std::is_same_v<Object, TVXFountain>) {
      return function(CurrentFountain(), std::forward<A>(arguments)...);
    } else {
      return function(CurrentParser(), std::forward<A>(arguments)...);
    }
  }
};

#define CURRENT_FUNCTION(name, function) ::vexlor::Script<::vexlor::OnCurrent<function>::Call>(#name);

// AddParserFunctions offers these, too.
void AddFountainFunctions();

}  // namespace vexlor
