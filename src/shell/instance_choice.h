#pragma once

#include <string>
#include <vector>

#include "platform/instances.h"
#include "workbench/instance_options.h"

namespace vexlor {

// Which running instance gets the files of a new start, as the user has set it.
struct InstancePolicy {
  bool preventDoubleStandup = false;           // never a second instance
  bool newProjectPreventDoubleCreate = false;  // documents go to an instance without a project
  bool parentProjectForceOpen = false;         // open the project found above a document
  std::string documentPlacement = "NewProject";

  // Before there are any settings in the program.
  static InstancePolicy Load();
};

// Where the arguments of a new start go.
struct InstanceChoice {
  // Index of the instance, or -1: this start becomes one itself.
  int target = -1;
  // A project that no instance holds: start one for it and choose again.
  std::string projectToStart;
  // What the target is told before the arguments: to open a project, to begin a new one, or nothing.
  std::string firstLine;
};

// `document` is the first argument as a full path when it names no project, else empty. The instances come with
// the one used last first.
InstanceChoice ChooseInstance(const InstancePolicy& policy, const std::string& document,
                              const std::vector<Instance>& instances);

}  // namespace vexlor
