#pragma once

#include <string>

#include "foundation/settings_store.h"

namespace vexlor {

// A value of elements that there are many of, such as the files of a project: declared once with its name and type, and
// with what holds where an element lacks it. For settings, which there are one of, see settings_section.h.
template <class T>
struct StoredValue {
  const char* name;
  T standard{};

  auto operator()(const TORVConfigElement& element) const {
    if constexpr (std::is_same_v<T, bool>) {
      return element.ReadBool(name, standard);
    } else {
      return element.ReadString(name, standard);
    }
  }
  // Null is an element in which nothing is stored.
  auto operator()(const TORVConfigElement* element) const {
    return element ? (*this)(*element) : decltype((*this)(*element))(standard);
  }
  void Write(TORVConfigElement& element, const T& value) const {
    if constexpr (std::is_same_v<T, bool>) {
      element.WriteBool(name, value);
    } else {
      element.WriteString(name, value);
    }
  }
};

}  // namespace vexlor
