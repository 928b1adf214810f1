#pragma once

#include <string>

namespace vexlor {

struct TVersion {
  int Major = 0, Minor = 0, Release = 0, Build = 0;
  std::string FileVersion, LegalCopyright, SpecialBuild;
};

// The running program's version, as the about window, scripts and plug-ins show it.
const TVersion& AppVersion();

}  // namespace vexlor
