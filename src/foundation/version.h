#pragma once

namespace vexlor {

struct TVersion {
  int Major, Minor, Release, Build;
  const char* FileVersion;
  const char* LegalCopyright;
  const char* SpecialBuild;
};

// The running program's version, as the about window, scripts and plug-ins show it.
inline constexpr TVersion appVersion = {1, 0, 0, 0, "1.0.0.0", "", ""};

}  // namespace vexlor
