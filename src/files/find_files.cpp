/*
 * Turns names that are incomplete, relative or typed by the user into documents. The searches go
 * from exact to loose and stop at the first hit, and candidate paths go through OpenIfThere, which
 * prefers an open document to the disk. OpenFileOnSourcePath combines the project's files, its
 * source folders and the open tabs; OpenByText builds on it for the text from the search dialog.
 * The search for a header's or source's counterpart tries its places in the same way, but leaves a
 * document that is already open in the background.
 */
#include "files/open_files.h"

#include <map>
#include <set>

#include "controls/input_query.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "editor/settings_set.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/settings_section.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/project_settings.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// What a name without extension may stand for.
struct ExtensionOptions : SettingsSection {
  // The lists are separated by semicolons and have no dots; OpenByText adds the dots and tries the
  // endings in the order given here.
  explicit ExtensionOptions(TORVConfigFile& environment) : SettingsSection(environment, "Extension") {}

  Setting<std::string> CppSource{this, "CppSource", "cpp;c"};
  Setting<std::string> CppHeader{this, "CppHeader", "hpp;h"};
};

// Files by their names, and those of the same name by as much of their paths as tells them apart.
std::map<std::string, std::string> ByShortNames(const std::set<std::string>& paths) {
  std::map<std::string, std::string> files;
  std::map<std::string, std::set<std::string>> groups;
  // Starts with the bare file names as keys. A key is an end of each path in its group, and the
  // loop below relies on that to find where to lengthen it.
  for (const std::string& path : paths) groups[ExtractFileName(path)].insert(path);
  while (!groups.empty()) {
    // Taken out of the map first, because the paths may go back under the same key: a path that is
    // already its whole key can't grow, while the others in its group move on.
    const auto group = groups.extract(groups.begin());
    const std::set<std::string>& same = group.mapped();
    if (same.size() == 1) {
      files.emplace(group.key(), *same.begin());
      continue;
    }
    for (const std::string& path : same) {
      // The key grows by one folder. For "/a/x/f.h" and the key "f.h", start is 5; the search from
      // 3 skips the slash before the name and finds the one at 2, which gives "x/f.h". With
      // "/a/y/f.h" beside it, both are then alone in their groups. If no further slash is found,
      // npos + 1 is 0 and the whole path becomes the key.
      const std::size_t start = path.size() - group.key().size();
      groups[path.substr(start < 2 ? 0 : path.rfind('/', start - 2) + 1)].insert(path);
    }
  }
  return files;
}

}  // namespace

// Here activate decides about a document that is already open; a file from the disk is opened with
// true.
TMDIChildWrapper* FileOpener::OpenIfThere(const std::string& path, bool activate) {
  if (TMDIChildWrapper* open = tabs_.FindDocumentByName(path, false, true)) {
    if (activate) tabs_.ActivateDocument(tabs_.IndexOf(open));
    return open;
  }
  return FileExists(path) ? TabOpenFile(path, true) : nullptr;
}

TMDIChildWrapper* FileOpener::OpenFileOnSourcePath(const std::string& relativeName, bool activate) {
  const std::string name = FromStoredPath(relativeName);
  if (name.empty()) return nullptr;
  // Messages may name thousands of files that a large project hasn't got, and to make up its paths takes long.
  Project& project = workbench_.project;
  std::vector<ProjectFiles::Entry> files;
  // A cheap test on the stored caption comes first, so that full paths are made just for likely
  // files. It compares ends without regard to case, so "myfoo.cpp" passes for "foo.cpp" too; the
  // full comparison below sorts that out. The length check keeps the subtraction from wrapping
  // around.
  project.files.ForEach([&, last = ExtractFileName(name)](const ProjectFiles::File& file) {
    const std::string& path = file.element.Caption();
    if (path.size() >= last.size() && SameText(std::string_view(path).substr(path.size() - last.size()), last))
      files.push_back({project.files.FullName(file.element), file.shown});
    return false;
  });
  // A file is meant when the name, put into that file's own folder, gives the file again:
  // "foo.cpp" fits "/p/src/foo.cpp". Files that are shown in the project are tried before the
  // others.
  const auto inProject = [&](const auto& isMeant) -> TMDIChildWrapper* {
    for (const bool shown : {true, false})
      for (const ProjectFiles::Entry& file : files)
        if (file.shown == shown &&
            isMeant(ExpandFileName(file.path), ExpandFileName(ExtractFilePath(file.path) + name)))
          if (TMDIChildWrapper* document = OpenIfThere(file.path, activate)) return document;
    return nullptr;
  };
  if (TMDIChildWrapper* document = inProject(std::equal_to())) return document;

  // The project's files had the first chance; now the name is put behind each source folder in
  // turn, and the first path that is open or exists wins.
  for (const std::string& folder : SourceFolders(project.Options(), project.OwnVariables(), project.Folder())) {
    const std::string path = ExpandFileName(IncludeTrailingSlash(FromStoredPath(folder)) + name);
    if (TMDIChildWrapper* document = OpenIfThere(path, activate)) return document;
  }
  if (TMDIChildWrapper* open = tabs_.FindDocumentByName(name)) {
    if (activate) tabs_.ActivateDocument(tabs_.IndexOf(open));
    return open;
  }
  // Nothing has exactly this name: another letter case will do.
  return inProject(SameText);
}

TMDIChildWrapper* FileOpener::OpenProjectFile(const std::string& pathEnd) {
  const TMDIChildWrapper* current = tabs_.CurrentDocument();
  const std::string here = current ? GetDocumentFileName(*current) : std::string();
  std::vector<ProjectFiles::Entry> files = workbench_.project.files.All();
  // The slash makes whole folder names count: "b/c.h" fits "/a/b/c.h" but not "/a/xb/c.h".
  std::erase_if(files, [&](const ProjectFiles::Entry& file) { return !file.path.ends_with("/" + pathEnd); });
  // The file that shares the longest beginning with the current document comes first. From
  // "/p/a/x.cpp", "/p/a/c.h" shares 5 characters and "/p/b/c.h" 3. Equal ones keep the project's
  // order, as do all of them when there is no current document.
  std::ranges::stable_sort(files, std::greater(), [&](const ProjectFiles::Entry& file) {
    return std::ranges::mismatch(file.path, here).in1 - file.path.begin();
  });
  for (const ProjectFiles::Entry& file : files)
    if (TMDIChildWrapper* document = OpenIfThere(file.path, true)) return document;
  return nullptr;
}

TMDIChildWrapper* FileOpener::OpenByText(const std::string& text, const std::vector<std::string>& names,
                                         const std::map<std::string, std::string>& files) {
  if (const auto chosen = files.find(text); chosen != files.end())
    if (TMDIChildWrapper* document = OpenIfThere(chosen->second, true)) return document;
  // A file that isn't open may be called exactly so.
  TMDIChildWrapper* open = tabs_.FindDocumentByName(text);
  // The lookup by name may be looser than wanted, so its result counts only if the file name ends
  // in exactly this text.
  if (open && GetDocumentFileName(*open).ends_with(text)) return open;
  if (TMDIChildWrapper* document = OpenFileOnSourcePath(text, true)) return document;
  // An empty text would be found at place 0 in every name below, and the first file would open.
  if (text.empty()) return nullptr;

  // With the default lists, "main" is tried as main.cpp, main.c, main.hpp and main.h, then with
  // the known coder endings and the fixed ones.
  if (ExtractFileExt(text).empty()) {
    std::vector<std::string> extensions;
    const ExtensionOptions options(workbench_.settings.Environment());
    for (const Setting<std::string>* list : {&options.CppSource, &options.CppHeader})
      for (const std::string& extension : SplitText(list->Get(), ';')) extensions.push_back("." + extension);
    const SortedStrings& known = workbench_.documents.editorProps.CoderProp.FileExtList;
    extensions.insert(extensions.end(), known.begin(), known.end());
    for (const char* extension : {".pas", ".txt", ".log", ".tag"}) extensions.push_back(extension);
    for (const std::string& extension : extensions)
      if (TMDIChildWrapper* document = OpenFileOnSourcePath(ChangeFileExt(text, extension), true)) return document;
  }

  // The names that begin with it and those that have it elsewhere, as they are suggested, then paths.
  const QString part = ToUnicode(text);
  // Compared as Unicode so that letter case is ignored by characters and not by bytes; the result
  // is -1 when the text isn't in the name.
  const auto placeIn = [&](const std::string& name) { return ToUnicode(name).indexOf(part, 0, Qt::CaseInsensitive); };
  std::vector<std::string> beginning, having, elsewhere;
  for (const std::string& name : names) {
    // Each name must be a key of files, or at() throws; the caller makes both from the same map.
    const std::string& path = files.at(name);
    // For "ma", main.cpp has place 0 and goes to the first list, format.cpp has place 3 and goes
    // to the second. Paths are searched only when the text itself has a slash, otherwise a
    // folder's name would bring in everything below it.
    if (const qsizetype place = placeIn(name); place >= 0)
      (place == 0 ? beginning : having).push_back(path);
    else if (part.contains(u'/') && placeIn(path) >= 0)
      elsewhere.push_back(path);
  }
  for (const auto& paths : {beginning, having, elsewhere})
    for (const std::string& path : paths)
      if (TMDIChildWrapper* document = OpenIfThere(path, true)) return document;
  return nullptr;
}

bool FileOpener::MenuFileFindOpen() {
  // A set, since an open project file comes from both sources and would otherwise seem to be two
  // files of the same name.
  std::set<std::string> paths;
  for (int i = 0; i < tabs_.Count(); ++i) paths.insert(GetDocumentFileName(*tabs_.Document(i)));
  for (ProjectFiles::Entry& file : workbench_.project.files.All()) paths.insert(std::move(file.path));
  const std::map<std::string, std::string> files = ByShortNames(paths);
  std::vector<std::string> names;
  for (const auto& [name, path] : files) names.push_back(name);
  // This order is also the one in which OpenByText tries names that fit equally well.
  SortNoCase(names);

  TMDIChildWrapper* current = tabs_.CurrentDocument();
  std::string text = current ? ExtractFileName(GetDocumentFileName(*current)) : std::string();
  TMDIChildWrapper* found = nullptr;
  // The text goes in as a proposal and comes back as the answer. Cancelling leaves found null
  // without a message.
  if (ComboInputQueryHistory(FromUnicode(u"パスを検索して開く"), FromUnicode(u"検索するファイル名:"), names, text)) {
    found = OpenByText(text, names, files);
    if (!found)
      ShowMessageBox(FromUnicode(u"ファイル『") + text + FromUnicode(u"』は、見つかりません。"), "Vexlor",
                     MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
  }
  workbench_.panels.SetFocusToMainWindow(false);
  // OpenByText may return a document that it merely found open, so activating is left to this
  // place, after the focus has gone back to the main window.
  if (found) tabs_.ActivateDocument(tabs_.IndexOf(found));
  return found != nullptr;
}

// Compares the last part of the names and ignores folders, so the first file in the project's
// order wins among those of the same name.
TMDIChildWrapper* FileOpener::FindProjectFileByName(const std::string& name) {
  for (const ProjectFiles::Entry& file : workbench_.project.files.All())
    if (SameFile(ExtractFileName(file.path), ExtractFileName(name)))
      if (TMDIChildWrapper* document = OpenIfThere(file.path, false)) return document;
  return nullptr;
}

TMDIChildWrapper* FileOpener::FindSourceHeaderCounterpart() {
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  const auto* kind = current ? dynamic_cast<TVXFountain*>(current->GetFountain()) : nullptr;
  if (!kind) return nullptr;
  const std::string name = GetDocumentFileName(*current);
  const std::string extension = ExtractFileExt(name);
  // A header looks for sources and a source for headers. An ending that is in both lists counts as
  // a header.
  const SortedStrings* candidates = kind->HeaderExts.Has(extension)   ? &kind->SourceExts
                                    : kind->SourceExts.Has(extension) ? &kind->HeaderExts
                                                                      : nullptr;
  if (!candidates) return nullptr;

  // A scratch document is matched against the open tabs alone, without a look at the disk or the
  // project.
  if (current->IsScratch()) {
    for (const std::string& candidate : *candidates)
      for (int i = 0; i < tabs_.Count(); ++i)
        if (SameFile(GetDocumentFileName(*tabs_.Document(i)), ChangeFileExt(name, candidate))) return tabs_.Document(i);
    return nullptr;
  }
  // From the same folder to ever looser matches. The places form the outer loop, so place counts
  // more than ending: for "/p/a/f.h", an existing "/p/a/f.c" beats the project's "/p/b/f.cpp" even
  // when .cpp is the first candidate.
  const std::function<TMDIChildWrapper*(const std::string& path)> places[] = {
      [this](const std::string& path) { return OpenIfThere(path, false); },
      [this](const std::string& path) { return FindProjectFileByName(path); },
      [this](const std::string& path) { return tabs_.FindDocumentByName(ExtractFileName(path), true); },
      [this](const std::string& path) { return tabs_.FindDocumentByName(ExtractFileName(path)); }};
  for (const auto& find : places)
    for (const std::string& candidate : *candidates)
      if (TMDIChildWrapper* document = find(ChangeFileExt(name, candidate))) return document;
  return nullptr;
}

}  // namespace vexlor
