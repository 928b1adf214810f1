#include "host_functions/host_functions.h"

#include "host_functions/families.h"

namespace vexlor {

void AddHostFunctions() {
  AddMathematics();
  AddTexts();
}

}  // namespace vexlor
