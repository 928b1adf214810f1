#pragma once

#include <string>

#include "workbench/workbench.h"

namespace vexlor {

// All settings are written to a file and read from one.
class SettingsFiles {
 public:
  explicit SettingsFiles(Workbench& workbench);

  // These return false when the user cancels.
  bool FileReadEnvironmentSetting();
  bool FileWriteEnvironmentSetting();
  // Raises when the file can't be used; the present settings hold then.
  void Read(const std::string& fileName);

 private:
  Workbench& workbench_;
};

}  // namespace vexlor
