#include "host_functions/program.h"

#include "workbench/project.h"
#include "workbench/workbench.h"

namespace vexlor {

ToolVariables& HostProgram::Variables() {
  static ToolVariables own;
  return workbench ? workbench->project.AdditionalEnvironmentVariables : own;
}

HostProgram& RunningProgram() {
  static HostProgram program;
  return program;
}

}  // namespace vexlor
