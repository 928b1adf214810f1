#include "host_functions/host_functions.h"

#include "host_functions/families.h"

namespace vexlor {

void AddHostFunctions() {
  AddFiles();
  AddMathematics();
  AddStreams();
  AddTexts();
}

}  // namespace vexlor
