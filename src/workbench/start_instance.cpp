/*
 * Starts the switcher or a further instance of the program, with the program's path as the first
 * item of the command, and raises an exception naming it when StartProgram returns 0.
 */
#include "workbench/start_instance.h"

#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"

namespace vexlor {

namespace {

void Start(const std::vector<std::string>& command) {
  if (StartProgram(command) == 0)
    throw Exception(FromUnicode(u"『") + command[0] + FromUnicode(u"』を起動できません。"));
}

}  // namespace

void StartSwitcher(const std::vector<std::string>& arguments) {
  std::vector<std::string> command = {GetProgramPath() + "switcher"};
  command.insert(command.end(), arguments.begin(), arguments.end());
  Start(command);
}

void StartForProject(const std::string& project) {
  if (FileExists(GetProgramPath() + "switcher")) return StartSwitcher({"/restart", project});
  std::vector<std::string> command = {GetProgramFileName()};
  // Without a project the program gets no argument at all, while the switcher above is handed the
  // empty name.
  if (!project.empty()) command.push_back(project);
  Start(command);
}

}  // namespace vexlor
