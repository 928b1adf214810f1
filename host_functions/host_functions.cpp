/*
 * Makes the host functions known to scripts, one family per call; a new family needs its call
 * here.
 */
#include "host_functions/host_functions.h"

#include "host_functions/families.h"

namespace vexlor {

void AddHostFunctions() {
  AddExpressions();
  AddFiles();
  AddMathematics();
  AddPaths();
  AddRegistryKeys();
  AddSettingsTrees();
  AddStreams();
  AddTexts();
  AddTimes();
  AddWideNumbers();
}

}  // namespace vexlor
