#pragma once

#include "foundation/stored_value.h"

namespace vexlor {

// What a project keeps of each file and node of its tree.
namespace ProjectFile {
inline constexpr StoredValue<std::string_view> CharCode{"CharCode"};              // empty: found out at each loading
inline constexpr StoredValue<std::string_view> Default{"Default", "OpenDirect"};  // or OpenFromShell
inline constexpr StoredValue<bool> MacroControl{"MacroControl"};                  // a script of the project
inline constexpr StoredValue<bool> ExcludeSearchAndReplace{"ExcludeSearchAndReplace"};
// Of nodes, for the files in them.
inline constexpr StoredValue<bool> ReadOnly{"ReadOnly"};
inline constexpr StoredValue<bool> AbsolutePath{"AbsolutePath"};
// A double click gives it to the desktop's program.
inline bool OpensFromShell(const TORVConfigElement& file) {
  return Default(file) == "OpenFromShell";
}
}  // namespace ProjectFile

// What the file beside a project keeps of its window, below "Desktop".
namespace DesktopLayout {
inline constexpr StoredValue<std::string_view> ExecuteFormat{"ExecuteFormat"};  // the recipe that runs
inline constexpr StoredValue<bool> DiagramVisible{"DiagramVisible"};
}  // namespace DesktopLayout

}  // namespace vexlor
