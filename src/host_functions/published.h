#pragma once

#include <cstdint>
#include <type_traits>

// The header that plug-ins are written with, as types: published::VXStringGetLength is that of the function of this
// name.
namespace vexlor::published {

#define VX_FUNCTION(result, name, arguments) using name = result arguments;
#include "plugins/vexlor_plugin.h"
#undef VX_FUNCTION

// Whether a function can be called as one of the other type. All pointers are alike, and so are all kinds of bytes.
template <class T>
constexpr bool isByte = std::is_same_v<T, char> || std::is_same_v<T, uint8_t>;
template <class A, class B>
constexpr bool sameValue = std::is_same_v<A, B> || (std::is_pointer_v<A> && std::is_pointer_v<B>) ||
                           (isByte<A> && isByte<B>);

template <class A, class B>
constexpr bool fits = false;
template <class R, class... A, class S, class... B>
constexpr bool fits<R(A...), S(B...)> = [] {
  if constexpr (sizeof...(A) == sizeof...(B)) return sameValue<R, S> && (sameValue<A, B> && ...);
  return false;
}();

}  // namespace vexlor::published
