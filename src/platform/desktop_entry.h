#pragma once

#include <string>
#include <string_view>

namespace vexlor {

// The file by which a desktop knows a program. "%1" in the arguments is the file to open, "%1 %*" all
// that are opened together.
struct DesktopEntry {
  std::string_view name, program, arguments, folder, icon;
  bool inMenus = true;  // else the desktop only opens files with it

  bool Save(std::string_view fileName) const;
};

}  // namespace vexlor
