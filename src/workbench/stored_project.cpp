/*
 * Converts the file names inside a project tree between full ones, used while it is open, and ones
 * relative to the project's folder, used in the file. RenameFiles walks the node tree and asks a
 * given function for each new name; MakeOpenForm and MakeStoredForm differ in that function, and
 * the latter also sorts. MoveDiagram treats the diagram's boxes apart, since their names stay
 * relative.
 */
#include "workbench/stored_project.h"

#include "documents/project_file.h"
#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"

namespace vexlor {

namespace {

// Calls the function with every node below the container, the inner ones too.
void ForEachNode(TORVConfigElement* container, const std::function<void(TORVConfigElement& node)>& visit) {
  // A node without inner nodes passes null here, which ends the recursion.
  for (int i = 0; container && i < container->GetChildCount(); ++i) {
    // Visited before its inner nodes are walked, so the function may sort those, but it must leave
    // this container's own order alone.
    visit(*container->GetChild(i));
    ForEachNode(container->GetChild(i)->GetChildByCaption("nodes"), visit);
  }
}

// Gives the files and the remembered folders of all nodes another form of their names.
void RenameFiles(TORVConfigFile& project,
                 const std::function<std::string(const TORVConfigElement& node, const std::string& name)>& form) {
  ForEachNode(project.Top()->GetChildByCaption("Projects"), [&](TORVConfigElement& node) {
    // An empty folder is skipped, else it would turn into the project's own folder.
    if (const std::string folder = node.ReadString("LastImportedFolder", ""); !folder.empty())
      if (const std::string name = form(node, folder); name != folder) node.WriteString("LastImportedFolder", name);
    TORVConfigElement* files = node.GetChildByCaption("files");
    for (int i = 0; files && i < files->GetChildCount(); ++i) {
      TORVConfigElement& file = *files->GetChild(i);
      const std::string name = form(node, file.Caption());
      // Two stored names may mean one file.
      if (name == file.Caption()) continue;
      // The entry that already has the name stays and this one goes. The next file then moves into
      // its index, so i steps back: after deleting number 3, number 3 is looked at again.
      if (files->GetChildByCaption(name))
        files->DeleteChild(i--);
      else
        file.SetCaption(name);
    }
  });
}

}  // namespace

void MakeOpenForm(TORVConfigFile& project, const std::string& folder) {
  RenameFiles(project, [&](const TORVConfigElement&, const std::string& stored) {
    const std::string name = FromProjectPath(stored);
    return ExpandFileName(IsAbsolutePath(name) ? name : folder + name);
  });
}

void MakeStoredForm(TORVConfigFile& project, const std::string& folder) {
  RenameFiles(project, [&](const TORVConfigElement& node, const std::string& file) {
    // Nodes set to absolute paths keep their full names.
    if (ProjectFile::AbsolutePath(node)) return file;
    const std::string relative = MakeRelativePath(file, folder);
    // A file that can't be named from the folder stays absolute and is stored unchanged.
    return IsAbsolutePath(relative) ? relative : ToStoredPath(relative);
  });
  // Always in the same order, so that a version control shows what has changed.
  const auto byPriority = [](TORVConfigElement* a, TORVConfigElement* b) {
    // A missing priority counts as 0; equal priorities fall back to the captions, ignoring case.
    const int difference = a->ReadInteger("Priority", 0) - b->ReadInteger("Priority", 0);
    return difference != 0 ? difference : CompareMBCSNoCase(a->Caption(), b->Caption());
  };
  // Sorted after the renaming, so the order follows the stored names. ForEachNode visits only what
  // lies below, so the outermost list is sorted here.
  if (TORVConfigElement* nodes = project.Top()->GetChildByCaption("Projects")) nodes->SortChildren(false, byPriority);
  ForEachNode(project.Top()->GetChildByCaption("Projects"), [&](TORVConfigElement& node) {
    if (TORVConfigElement* nodes = node.GetChildByCaption("nodes")) nodes->SortChildren(false, byPriority);
    if (TORVConfigElement* files = node.GetChildByCaption("files")) files->SortChildren(false);
  });
}

void MoveDiagram(TORVConfigFile& project, const std::string& from, const std::string& to) {
  const auto move = [&](TORVConfigElement& box, const char* name) {
    const std::string path = FromProjectPath(box.ReadString(name, ""));
    if (path.empty() || IsAbsolutePath(path)) return;
    // For example, "../x.c" seen from "/a/p/" is "/a/x.c", which from "/a/q/r/" becomes
    // "../../x.c".
    const std::string moved = MakeRelativePath(ExpandFileName(from + path), to);
    box.WriteString(name, IsAbsolutePath(moved) ? moved : ToStoredPath(moved));
  };
  const TORVConfigElement* sheets = project.GetElement("Diagram/Sheets");
  if (!sheets) return;
  for (TORVConfigElement* sheet : sheets->Children())
    if (const TORVConfigElement* boxes = sheet->GetChildByCaption("Objects"))
      for (TORVConfigElement* box : boxes->Children()) {
        // A box without this value counts as relative; values other than "n" and "0" leave its
        // path alone.
        const std::string absolute = box->ReadString("UnitJump.Absolute", "n");
        if (absolute == "n" || absolute == "0") move(*box, "UnitJump.Path");
        if (box->ReadString("GlyphMode", "") == "Relative") move(*box, "GlyphImage");
      }
}

}  // namespace vexlor
