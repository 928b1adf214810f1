#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "workbench/workbench.h"

namespace vexlor {

// The user's own documents in the help menu. Each has one viewer, which ends with the program.
class HelpFiles {
 public:
  explicit HelpFiles(Workbench& workbench);
  ~HelpFiles();

 private:
  void LoadMenu();
  void OpenHelpFile(const std::string& name, const std::string& fileName);

  Workbench& workbench_;
  std::map<std::string, std::int64_t> viewers_;  // the process by the file
};

}  // namespace vexlor
