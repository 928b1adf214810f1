// The open project: its nodes and files, and its recipes. A node is named by the path to it, "Sources/Parser".

#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "projects/node_tree.h"
#include "projects/projects.h"
#include "workbench/project.h"
#include "workbench/project_settings.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using Element = TORVConfigElement;

Project& OpenProject() {
  return Needed(RunningProgram().workbench).project;
}

ProjectTreeView& Tree() {
  return Needed(RunningProgram().projects).tree;
}

Element* FindNode(Text path) {
  return path.empty() ? nullptr : NodeTree(OpenProject()).FindNode(path, false);
}

// What isn't possible ends the script.
Element* Change(const std::function<Element*()>& change) {
  std::string failure;
  Element* result = nullptr;
  Tree().Change({}, [&]() -> Element* {
    try {
      result = change();
    } catch (const Exception& error) {
      failure = error.Message();
    }
    return result;
  });
  if (!failure.empty()) throw Exception(failure);
  return result;
}

int32_t EnumNodeNames(Strings& names) {
  names.clear();
  const NodeTree nodes(OpenProject());
  const std::function<void(Element*)> walk = [&](Element* parent) {
    for (Element* node : nodes.NodesOf(parent)) {
      names.push_back(NodeTree::PathOf(*node));
      walk(node);
    }
  };
  walk(nullptr);
  return static_cast<int32_t>(names.size());
}

int32_t EnumNodeFileNames(Text path, Strings& files) {
  Element* const node = FindNode(path);
  if (!node) return -1;
  files.clear();
  for (const Element* file : NodeTree(OpenProject()).FilesOf(*node)) files.push_back(file->Caption());
  return static_cast<int32_t>(files.size());
}

bool AddNode(Text path) {
  if (path.empty() || FindNode(path)) return false;
  return Change([&] { return NodeTree(OpenProject()).FindNode(path, true); }) != nullptr;
}

bool RemoveNode(Text path) {
  Element* const node = FindNode(path);
  if (node) Tree().Remove({node});
  return node != nullptr;
}

int32_t AddNodeFiles(Text path, const Strings& files) {
  Element* const node = FindNode(path);
  if (!node) return 0;
  Change([=] { return node; });  // which selects it: files go there
  const size_t before = NodeTree(OpenProject()).FilesOf(*node).size();
  Strings names;
  for (const std::string& file : files) names.push_back(FullFileName(file));
  Tree().AddFiles(names);
  return static_cast<int32_t>(NodeTree(OpenProject()).FilesOf(*node).size() - before);
}

bool AddNodeFile(Text path, Text file) {
  return AddNodeFiles(path, {std::string(file)}) > 0;
}

int32_t RemoveNodeFiles(Text path, const Strings& files) {
  Element* const node = FindNode(path);
  if (!node) return 0;
  std::vector<Element*> elements;
  for (Element* file : NodeTree(OpenProject()).FilesOf(*node))
    if (std::ranges::any_of(files, [&](const std::string& name) { return SameText(name, file->Caption()); }))
      elements.push_back(file);
  if (!elements.empty()) Tree().Remove(elements);
  return static_cast<int32_t>(elements.size());
}

bool RemoveNodeFile(Text path, Text file) {
  return RemoveNodeFiles(path, {std::string(file)}) > 0;
}

std::string FindParentNode(Text file, bool preferSelected) {
  const Element* element = preferSelected ? Tree().SelectedFile() : nullptr;
  if (!element || !SameText(element->Caption(), file)) element = OpenProject().FindProjectFile(std::string(file));
  const Element* const node = element ? NodeTree::Owner(*element) : nullptr;
  return node ? NodeTree::PathOf(*node) : std::string();
}

Element* NodeFileGetConfig(Text path, Text file) {
  Element* const node = FindNode(path);
  if (!node) return nullptr;
  for (Element* each : NodeTree(OpenProject()).FilesOf(*node))
    if (each->Caption() == file) return each;
  return nullptr;
}

Element* UserOptionsGetConfig(Text name) {
  return OpenProject().Config().GetElement("UserOptions" + (name.empty() ? "" : "/" + std::string(name)), true);
}

int32_t EnumExecuteFormats(Strings& names) {
  names = Needed(RunningProgram().projects).execution.ExecuteFormatNames();
  return static_cast<int32_t>(names.size());
}

bool SetActiveExecuteFormat(Text name) {
  ProjectExecution& execution = Needed(RunningProgram().projects).execution;
  if (std::ranges::count(execution.ExecuteFormatNames(), name) == 0) return false;
  execution.SetCurrentFormat(std::string(name));
  return true;
}

int32_t GetSourcePathList(Strings& paths) {
  const std::string text = ProjectSettings(OpenProject().Options()).SourcePath;
  paths = SplitText(ExpandFileTagMacros(text, &RunningProgram().Variables()), ';');
  return static_cast<int32_t>(paths.size());
}

}  // namespace

void AddProjects() {
  Script("ProjectGetFileName", [] { return OpenProject().FileName(); });
  Script<EnumNodeNames>("ProjectEnumNodeNames");
  Script<EnumNodeFileNames>("ProjectEnumNodeFileNames");
  Script<AddNode>("ProjectAddNode");
  Script<RemoveNode>("ProjectRemoveNode");
  Script<AddNodeFile>("ProjectAddNodeFile");
  Script<AddNodeFiles>("ProjectAddNodeFiles");
  Script<RemoveNodeFile>("ProjectRemoveNodeFile");
  Script<RemoveNodeFiles>("ProjectRemoveNodeFiles");
  Script<FindParentNode>("ProjectFindParentNode");
  // The tree is drawn when the script is through, whatever it does.
  Script("ProjectBeginUpdateNodes", [] {});
  Script("ProjectEndUpdateNodes", [] {});
  Script<NodeFileGetConfig>("ProjectNodeFileGetConfig");
  Script<UserOptionsGetConfig>("ProjectUserOptionsGetConfig");
  Script<EnumExecuteFormats>("ProjectEnumExecuteFormats");
  Script("ProjectGetActiveExecuteFormat", [] { return Needed(RunningProgram().projects).execution.CurrentFormat(); });
  Script<SetActiveExecuteFormat>("ProjectSetActiveExecuteFormat");
  Script<GetSourcePathList>("ProjectGetSourcePathList");
  Script("GetLastResultCode", [] { return int32_t{Needed(RunningProgram().projects).execution.lastExitCode}; });
  Script("SetLastResultCode", [](int32_t code) { Needed(RunningProgram().projects).execution.lastExitCode = code; });
}

}  // namespace vexlor
