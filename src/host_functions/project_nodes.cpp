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

// Throws when there is no main window, so functions that call this need no check of their own.
Project& OpenProject() {
  return Needed(RunningProgram().workbench).project;
}

ProjectTreeView& Tree() {
  return Needed(RunningProgram().projects).tree;
}

// Only looks: the false keeps missing nodes from being created, which ProjectAddNode asks for with
// true. An empty path names no node.
Element* FindNode(Text path) {
  return path.empty() ? nullptr : NodeTree(OpenProject()).FindNode(path, false);
}

// What isn't possible ends the script.
Element* Change(const std::function<Element*()>& change) {
  Element* result = nullptr;
  Tree().Change({}, [&] { return result = change(); });
  return result;
}

// Tells a missing node, -1, from a node without files, 0. For a missing node the list is left as
// it was.
int32_t EnumNodeFileNames(Text path, Strings& files) {
  Element* const node = FindNode(path);
  if (!node) return -1;
  files.clear();
  for (const Element* file : NodeTree(OpenProject()).FilesOf(*node)) files.push_back(file->Caption());
  return static_cast<int32_t>(files.size());
}

// Plug-ins don't hear that the node is missing.
int32_t EnumNodeFilesOrNone(Text path, Strings& files) {
  // Has to be cleared here, because EnumNodeFileNames doesn't touch the list when the node is
  // missing. The -1 then becomes 0.
  files.clear();
  return std::max(EnumNodeFileNames(path, files), 0);
}

// Whether the user sees the file's item in the tree.
bool IsShown(const Element& file) {
  // Climbs from the file's owner to the top; a single collapsed node on the way hides the file. A
  // file without an owner counts as shown.
  for (const Element* node = NodeTree::Owner(file); node; node = NodeTree::Owner(*node))
    if (!Tree().IsExpanded(*node)) return false;
  return true;
}

// With `visibleOnly` the selected file counts, too, whatever the letter case of its name.
std::string FindParentNode(Text file, bool visibleOnly) {
  const Element* element = visibleOnly ? Tree().SelectedFile() : nullptr;
  // The selected file is taken without asking IsShown. Only if it has another name is the project
  // searched, and then a file in a collapsed node counts as not found.
  if (!element || !SameText(element->Caption(), file)) {
    element = OpenProject().FindProjectFile(std::string(file));
    if (element && visibleOnly && !IsShown(*element)) element = nullptr;
  }
  const Element* const node = element ? NodeTree::Owner(*element) : nullptr;
  // The empty string stands both for an unknown file and for one that lies in no node.
  return node ? NodeTree::PathOf(*node) : std::string();
}

// Plug-ins hear by 0 that there is none.
uint32_t FindParentNodeOrNone(Text file, bool visibleOnly, char* buffer, uint32_t size) {
  const std::string path = FindParentNode(file, visibleOnly);
  return path.empty() ? 0 : binding::CopyText(path, buffer, size);
}

}  // namespace

HOST_FUNCTION(int32_t, ProjectEnumNodeNames, (Strings & names)) {
  names.clear();
  const NodeTree nodes(OpenProject());
  // Lists each node before the nodes inside it, for example "Sources", "Sources/Parser", "Tests".
  // The function needs a name to call itself, and the null parent stands for the top level.
  const std::function<void(Element*)> walk = [&](Element* parent) {
    for (Element* node : nodes.NodesOf(parent)) {
      names.push_back(NodeTree::PathOf(*node));
      walk(node);
    }
  };
  walk(nullptr);
  return static_cast<int32_t>(names.size());
}

HOST_FUNCTION(bool, ProjectAddNode, (Text path)) {
  // An existing node is a failure here, so true means that the node is new.
  if (path.empty() || FindNode(path)) return false;
  return Change([&] { return NodeTree(OpenProject()).FindNode(path, true); }) != nullptr;
}

HOST_FUNCTION(bool, ProjectRemoveNode, (Text path)) {
  Element* const node = FindNode(path);
  if (node) Tree().Remove({node});
  // Only compares the pointer with null: after Remove the element may no longer be used.
  return node != nullptr;
}

HOST_FUNCTION(int32_t, ProjectAddNodeFiles, (Text path, const Strings& files)) {
  Element* const node = FindNode(path);
  if (!node) return 0;
  Change([=] { return node; });  // which selects it: files go there
  Strings names;
  // Empty names are left out, as a full name made from one would be that of the current folder.
  for (const std::string& file : files)
    if (!file.empty()) names.push_back(FullFileName(file));
  return Tree().AddFiles(names);
}

HOST_FUNCTION(bool, ProjectAddNodeFile, (Text path, Text file)) {
  return HostProjectAddNodeFiles(path, {std::string(file)}) > 0;
}

// Returns how many elements were handed to the tree for removal, not how many names were given. A
// name that matches nothing is passed over, and one given twice counts once.
HOST_FUNCTION(int32_t, ProjectRemoveNodeFiles, (Text path, const Strings& files)) {
  Element* const node = FindNode(path);
  if (!node) return 0;
  std::vector<Element*> elements;
  // The matches are gathered first and removed together, so the tree doesn't change while its
  // files are being walked.
  const std::vector<Element*> present = NodeTree(OpenProject()).FilesOf(*node);
  for (Element* file : present) {
    // Another letter case will do unless a file has exactly this name.
    const auto isMeant = [&](const std::string& name) {
      // With "Main.cpp" and "main.cpp" in the node, the name "main.cpp" removes only the second,
      // because it exists exactly. "MAIN.cpp" exists nowhere exactly and removes both.
      return SameText(name, file->Caption()) &&
             (name == file->Caption() || std::ranges::find(present, name, &Element::Caption) == present.end());
    };
    if (std::ranges::any_of(files, isMeant)) elements.push_back(file);
  }
  if (!elements.empty()) Tree().Remove(elements);
  return static_cast<int32_t>(elements.size());
}

HOST_FUNCTION(bool, ProjectRemoveNodeFile, (Text path, Text file)) {
  return HostProjectRemoveNodeFiles(path, {std::string(file)}) > 0;
}

// Here the letter case must match, unlike in ProjectRemoveNodeFiles. Null means that the node or
// the file is missing.
HOST_FUNCTION(Element*, ProjectNodeFileGetConfig, (Text path, Text file)) {
  Element* const node = FindNode(path);
  if (!node) return nullptr;
  for (Element* each : NodeTree(OpenProject()).FilesOf(*node))
    if (each->Caption() == file) return each;
  return nullptr;
}

HOST_FUNCTION(Element*, ProjectUserOptionsGetConfig, (Text name)) {
  // The name "Colours" leads to "UserOptions/Colours"; an empty name leads to "UserOptions"
  // itself.
  return OpenProject().Config().GetElement("UserOptions" + (name.empty() ? "" : "/" + std::string(name)), true);
}

HOST_FUNCTION(int32_t, ProjectEnumExecuteFormats, (Strings & names)) {
  names = Needed(RunningProgram().projects).execution.ExecuteFormatNames();
  return static_cast<int32_t>(names.size());
}

HOST_FUNCTION(bool, ProjectSetActiveExecuteFormat, (Text name)) {
  ProjectExecution& execution = Needed(RunningProgram().projects).execution;
  // An unknown name is refused before anything changes, so the current format stays. The letter
  // case counts.
  if (std::ranges::count(execution.ExecuteFormatNames(), name) == 0) return false;
  execution.SetCurrentFormat(std::string(name));
  return true;
}

HOST_FUNCTION(int32_t, ProjectGetSourcePathList, (Strings & paths)) {
  paths = SourceFolders(OpenProject().Options(), RunningProgram().Variables(), {});
  return static_cast<int32_t>(paths.size());
}

HOST_FUNCTION(std::string, ProjectGetFileName, ()) {
  return OpenProject().FileName();
}

// The tree is drawn when whoever calls is through, whatever he does.
HOST_FUNCTION(void, ProjectBeginUpdateNodes, ()) {}
HOST_FUNCTION(void, ProjectEndUpdateNodes, ()) {}

HOST_FUNCTION(std::string, ProjectGetActiveExecuteFormat, ()) {
  return Needed(RunningProgram().projects).execution.CurrentFormat();
}

// Sets the same field that GetLastResultCode reads, so a script can replace the code of the last
// command.
HOST_FUNCTION(void, SetLastResultCode, (int32_t code)) {
  Needed(RunningProgram().projects).execution.lastExitCode = code;
}

HANDLE_FUNCTION(std::string, ProjectExpandEnvironmentText, (Text text)) {
  return ExpandForScript(text, &RunningProgram().Variables());
}

namespace {

int32_t GetLastResultCode() {
  return Needed(RunningProgram().projects).execution.lastExitCode;
}

uint32_t GetVariable(Text name, char* buffer, uint32_t size, int32_t& defined) {
  const std::optional<std::string> value = ExpandToolMacros(name, &RunningProgram().Variables());
  // The buffer gets an empty text both for a variable that is empty and for one that is missing;
  // only this flag tells them apart.
  defined = value.has_value();
  return binding::CopyText(value.value_or(""), buffer, size);
}

// Null removes it.
bool SetVariable(Text name, const char* value) {
  if (name.empty()) return false;
  ToolVariables& variables = RunningProgram().Variables();
  const bool existed = variables.erase(std::string(name)) > 0;  // it may stand there in other letters
  // As the old entry is gone by now, the name is stored in the letter case given this time.
  if (value) variables[std::string(name)] = value;
  // Setting succeeds whatever was there before; removing succeeds only if the variable existed.
  return value || existed;
}

}  // namespace

// Plug-ins get the variants that report a missing node as 0 and copy texts into a buffer of the
// caller.
PLUGIN_FUNCTION(ProjectEnumNodeFileNames, EnumNodeFilesOrNone)
PLUGIN_FUNCTION(ProjectFindParentNode, FindParentNodeOrNone)
PLUGIN_FUNCTION(ProjectGetEnvironment, GetVariable)
PLUGIN_FUNCTION(ProjectSetEnvironment, SetVariable)
PLUGIN_FUNCTION(GetLastResult, GetLastResultCode)

void AddProjects() {
  // Through the interface a missing node gives 0 as for plug-ins, but the parent node comes back
  // as a string. The script functions below report the missing node as -1.
  INTERFACE_FUNCTION(ProjectEnumNodeFileNames, EnumNodeFilesOrNone)
  INTERFACE_FUNCTION(ProjectFindParentNode, FindParentNode)
  INTERFACE_FUNCTION(GetLastResult, GetLastResultCode)
  SCRIPT_FUNCTION(ProjectEnumNodeFileNames, EnumNodeFileNames)
  SCRIPT_FUNCTION(ProjectFindParentNode, FindParentNode)
  SCRIPT_FUNCTION(GetLastResultCode, GetLastResultCode)
}

}  // namespace vexlor
