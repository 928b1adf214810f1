/*
 * Decides which running instance takes the files of a new start, or whether the start becomes an
 * instance itself. Load reads the user's settings, and ChooseInstance turns them into conditions,
 * goes through the instances once and then falls back step by step: matching folder, no project,
 * some project.
 */
#include "shell/instance_choice.h"

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The nearest project file in the folder or above it.
std::string FindParentProject(const std::string& folder) {
  if (!FileAnswers(folder)) return {};
  QDir directory(ToUnicode(folder));
  // The folder itself comes first, then each one above it up to the root. Of several projects in
  // one folder the first by name is taken.
  do {
    QStringList found = directory.entryList({u"*.qzp"_s}, QDir::Files, QDir::Name);
    if (!found.isEmpty()) return FromUnicode(directory.filePath(found.first()));
  } while (directory.cdUp());
  return {};
}

}  // namespace

InstancePolicy InstancePolicy::Load() {
  try {
    TORVConfigFile settings;
    settings.LoadFromRegistry("\\SOFTWARE\\Orvana\\Vexlor\\Association");
    const InstanceOptions options(*settings.Top());
    return {options.PreventDoubleStandup, options.NewProjectPreventDoubleCreate, options.ParentProjectForceOpen,
            options.DocumentPlacement};
  } catch (const Exception&) {  // nothing has been set yet, or it can't be read
    // The defaults make ChooseInstance return -1 at once, so each start gets its own instance.
    return {};
  }
}

InstanceChoice ChooseInstance(const InstancePolicy& policy, const std::string& document,
                              const std::vector<Instance>& instances) {
  InstanceChoice choice;
  bool prevent = policy.preventDoubleStandup;
  bool toNewProject = false;
  std::string folder, parentProject;
  if (policy.documentPlacement == "NewProject") {
    toNewProject = policy.newProjectPreventDoubleCreate && !document.empty();
  } else if (policy.documentPlacement == "ActiveProject") {
    prevent = prevent || !document.empty();
  } else if (policy.documentPlacement == "ParentProject" && !document.empty()) {
    folder = ExtractFilePath(document);
    if (policy.parentProjectForceOpen) parentProject = FindParentProject(folder);
  }
  if (!prevent && !toNewProject && folder.empty()) return choice;

  bool byFolder = false;
  int withoutProject = -1, withProject = -1;
  // A project found above the document sets the least length: if it lies in /a/b, an instance with
  // a project in /a is passed over, while one in /a/b still fits because equal length is enough.
  size_t longest = ExtractFilePath(parentProject).size();
  for (int i = 0; i < static_cast<int>(instances.size()); ++i) {
    // Only a wish for a single instance is left here, so the first in the list will do.
    if (folder.empty() && !toNewProject) {
      choice.target = i;
      break;
    }
    const std::string& project = instances[i].project;
    int& first = project.empty() ? withoutProject : withProject;
    if (first < 0) first = i;
    std::string projectFolder = ExtractFilePath(project);
    if (!toNewProject && projectFolder.size() >= longest && folder.starts_with(projectFolder)) {
      longest = projectFolder.size();
      choice.target = i;
      byFolder = true;
    }
  }
  // The chosen instance already covers this folder, so it needn't be told to open a project.
  if (byFolder) parentProject.clear();
  if (choice.target < 0 && toNewProject) choice.target = withoutProject;
  if (choice.target < 0 && prevent) choice.target = withProject;
  // Reached with a project only if no instance may or can be made to change over to it.
  if (choice.target < 0 && !parentProject.empty()) {
    choice.projectToStart = parentProject;
    return choice;
  }
  if (choice.target < 0) choice.target = withoutProject;
  if (choice.target < 0 || document.empty()) return choice;

  // An instance without a project takes the document as one more tab.
  if (!parentProject.empty())
    choice.firstLine = parentProject;
  else if (!instances[choice.target].project.empty() &&
           (policy.documentPlacement == "NewProject" || (!folder.empty() && !byFolder)))
    choice.firstLine = "<NewProject>";
  return choice;
}

}  // namespace vexlor
