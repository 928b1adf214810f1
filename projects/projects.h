#pragma once

#include "projects/external_tools.h"
#include "projects/help_files.h"
#include "projects/project_execution.h"
#include "projects/project_options.h"

namespace vexlor {

// The subjects around the open project, made in the order of their needs.
struct Projects {
  Projects(Workbench& workbench, FileSaver& saver, MessageWindow& messages)
      : options(workbench), execution(workbench, messages), tools(workbench, saver), help(workbench) {}

  ProjectOptions options;
  ProjectExecution execution;
  ExternalTools tools;
  HelpFiles help;
};

}  // namespace vexlor
