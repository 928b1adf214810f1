#include "script/host.h"

namespace vexlor::SessionInterpreter {

static ScriptHost* current = nullptr;

ScriptHost& Host() {
  static ScriptHost none;
  return current ? *current : none;
}

void SetHost(ScriptHost* host) {
  current = host;
}

}  // namespace vexlor::SessionInterpreter
