/*
 * Holds the one shared record of the running program and answers from it; without a workbench,
 * variables come from a set of their own and menu changes are ignored.
 */
#include "host_functions/program.h"

#include "documents/host.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/workbench.h"

namespace vexlor {

ToolVariables& HostProgram::Variables() {
  static ToolVariables own;
  return workbench ? workbench->project.AdditionalEnvironmentVariables : own;
}

const TEditorProps& HostProgram::Kinds() const {
  return Needed(documents).editorProps;
}

void HostProgram::MenuChanged() const {
  if (workbench) workbench->menus.MainMenuChanged();
}

HostProgram& RunningProgram() {
  static HostProgram program;
  return program;
}

}  // namespace vexlor
