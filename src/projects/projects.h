#pragma once

#include "files/files.h"
#include "projects/external_tools.h"
#include "projects/help_files.h"
#include "projects/project_commands.h"
#include "projects/project_desktop.h"
#include "projects/project_execution.h"
#include "projects/project_options.h"
#include "projects/project_tree.h"

namespace vexlor {

// The subjects around the open project, made in the order of their needs.
struct Projects {
  Projects(Workbench& workbench, Files& files, MessageWindow& messages)
      : tree(*new ProjectTreeView(workbench, files)),
        desktop(workbench, files, tree),
        commands(workbench, files, tree),
        options(workbench),
        execution(workbench, files.saver, messages),
        tools(workbench, files.saver, messages),
        help(workbench) {}

  ProjectTreeView& tree;  // the side panel's
  ProjectDesktop desktop;
  ProjectCommands commands;
  ProjectOptions options;
  ProjectExecution execution;
  ExternalTools tools;
  HelpFiles help;
};

}  // namespace vexlor
