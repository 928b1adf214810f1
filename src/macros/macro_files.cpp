/*
 * Finds the macro files in the program's and the user's scripts folders and builds the menu that
 * opens them. MacroFolder reads a single level, sorted by FileNameOrder, and AddFiles turns it
 * into items whose subfolders are read only when they open. ListMacroFiles puts both folders
 * together and passes the chosen paths to the caller's open function.
 */
#include "macros/macro_files.h"

#include <QDir>
#include <algorithm>

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/actions.h"
#include "platform/paths.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Open = std::function<void(const std::vector<std::string>& files)>;

// A folder that doesn't exist gives an empty list.
std::vector<std::string> Names(const std::string& path, const QStringList& masks, QDir::Filters filters) {
  std::vector<std::string> names;
  for (const QString& name : QDir(ToUnicode(path)).entryList(masks, filters)) names.push_back(FromUnicode(name));
  std::ranges::sort(names, FileNameOrder());
  return names;
}

void AddFiles(TMenuItem& menu, const std::string& path, const Open& open,
              const QString& browse = u"このフォルダを参照(&B)..."_s) {
  const MacroFolder folder(path);
  for (const std::string& name : folder.folders) {
    // The handlers run after this call has returned, so they keep copies of path and open. Reading
    // level by level also means that a link back to a parent can't cause endless recursion.
    menu.Add(ToUnicode(EscapeAmpersands(name))).OnPopup = [path = path + "/" + name, open](TMenuItem& below) {
      below.Clear();
      AddFiles(below, path, open);
    };
  }
  std::vector<std::string> files;
  for (const std::string& name : folder.files) {
    files.push_back(path + "/" + name);
    menu.Add(ToUnicode(EscapeAmpersands(name))).OnClick = [file = files.back(), open](TMenuItem&) { open({file}); };
  }
  if (!menu.Items().empty()) menu.Add(u"-"_s);
  // With a single file this would do the same as the file's own item.
  if (files.size() > 1) menu.Add(u"すべて編集(&E)"_s).OnClick = [files, open](TMenuItem&) { open(files); };
  menu.Add(browse).OnClick = [path](TMenuItem&) {
    ForceDirectoriesEx(path);
    OpenWithShell(path);
  };
}

}  // namespace

bool FileNameOrder::operator()(const std::string& a, const std::string& b) const {
  const int order = CompareMBCSNoCase(a, b);
  // Names that differ only in case still need a fixed order: when the first comparison gives 0,
  // bytes decide, and "A.qzm" comes before "a.qzm".
  return order != 0 ? order < 0 : a < b;
}

// The order matters: callers take front() as the program's folder and back() as the user's.
std::vector<std::string> MacroFolders() {
  return {GetProgramPath() + "scripts", UserDataPath() + "scripts"};
}

// A file tools/a.qzm below either folder becomes "tools/a.qzm"; a path outside both stays whole.
std::string ShortMacroName(const std::string& file) {
  for (const std::string& folder : MacroFolders())
    if (file.starts_with(folder + "/")) return file.substr(folder.size() + 1);
  return file;
}

MacroFolder::MacroFolder(const std::string& path)
    : folders(Names(path, {}, QDir::Dirs | QDir::NoDotAndDotDot)), files(Names(path, {u"*.qzm"_s}, QDir::Files)) {}

void ListMacroFiles(TMenuItem& menu, const Open& open) {
  menu.Clear();
  const std::vector<std::string> folders = MacroFolders();
  if (const std::string page = folders.front() + "/README.ja.md"; FileExists(page)) {
    menu.Add(u"マクロの書き方(&H)"_s).OnClick = [page, own = folders.back(), open](TMenuItem&) {
      ForceDirectoriesEx(own);  // the page tells to save them there
      open({page});
    };
    menu.Add(u"-"_s);
  }
  // The program's folder is left out when missing, while the user's is listed in any case, as its
  // last item creates it.
  if (DirectoryExists(folders.front())) {
    AddFiles(menu, folders.front(), open);
    menu.Add(u"-"_s);
  }
  // The user's own is made when it is first wanted.
  AddFiles(menu, folders.back(), open, u"自分のマクロのフォルダ(&M)..."_s);
}

}  // namespace vexlor
