#include "projects/folder_import.h"

#include <filesystem>
#include <map>

#include "foundation/file_helpers.h"
#include "foundation/folder_browser.h"
#include "foundation/messages.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "projects/drag_filter.h"

namespace vexlor {

namespace {

int Ask(const std::string& text, unsigned first = 0) {
  return ShowMessageBox(text, FromUnicode(u"プロジェクトファイルのインポート"),
                        MB_YESNOCANCEL | MB_ICONQUESTION | first, MB_SETFOREGROUND | MB_TOPMOST);
}

// In the order of their names. Hidden files are none of a project, and links may lead anywhere.
std::vector<std::string> FilesBelow(const std::string& folder) {
  namespace fs = std::filesystem;
  QApplication::setOverrideCursor(Qt::WaitCursor);
  const auto done = qScopeGuard([] { QApplication::restoreOverrideCursor(); });
  std::vector<std::string> names;
  std::error_code error;
  for (fs::recursive_directory_iterator at(ToUtf8(folder), fs::directory_options::skip_permission_denied, error), end;
       !error && at != end; at.increment(error)) {
    std::error_code none;
    if (at->path().filename().native().starts_with('.'))
      at.disable_recursion_pending();
    else if (at->is_regular_file(none))
      names.push_back(FromUtf8(at->path().native()));
  }
  std::ranges::sort(names);
  return names;
}

std::string LastChoices(const TORVConfigElement& node, const FolderImport& last) {
  const auto line = [](QStringView name, const std::string& value) {
    return "\n <" + FromUnicode(name) + ">\t" + value;
  };
  const auto yes = [](bool on) { return FromUnicode(on ? u"はい" : u"いいえ"); };
  // Masks of files without an extension make it long.
  QString filter = ToUnicode(last.filter);
  if (filter.size() > 36) filter = filter.left(36) + u"…"_s;
  return FromUnicode(u"前回インポートした設定が残っています。\n") + line(u"インポート元フォルダ", last.folder) +
         line(u"フィルタ", "\t" + FromUnicode(filter)) + line(u"サブフォルダ検索", yes(last.below)) +
         (last.below ? line(u"サブフォルダ階層作成", yes(last.makeNodes)) : "") +
         line(u"存在しないファイルの抹消", yes(last.dropMissing)) + line(u"空ノードの抹消", yes(last.dropEmpty)) +
         FromUnicode(u"\n\nこの設定をそのまま受け継いでインポートを続行しますか？");
}

}  // namespace

std::optional<FolderImport> AskFolderImport(QWidget* owner, TEditorProps& props, const std::string& projectFolder,
                                            const NodeTree& nodes, TORVConfigElement& node) {
  FolderImport import{.folder = node.ReadString("LastImportedFolder", ""),
                      .filter = node.ReadString("LastImportedFilter", ""),
                      .files = {},
                      .below = node.ReadBool("LastImportedFromSubFolders", false),
                      .makeNodes = node.ReadBool("LastImportedFromSubFoldersAutoMakeNode", false),
                      .dropMissing = node.ReadBool("LastImportedDeadFilesDeleting", false),
                      .dropEmpty = node.ReadBool("LastImportedEmptyNodesDeleting", false)};
  TDragFilterDlg filter(props);
  int again = IDNO;
  if (!import.folder.empty() && DirectoryExists(import.folder)) again = Ask(LastChoices(node, import));
  if (again == IDCANCEL) return {};
  if (again == IDYES) {
    filter.Init(import.filter);
    import.files = FilesBelow(import.folder);
  } else {
    TFolderBrowser browser(owner);
    browser.Folder = import.folder.empty() ? projectFolder : import.folder;
    if (!browser.Execute(FromUnicode(u"インポートするフォルダを選択してください。"))) return {};
    if (browser.Folder != import.folder) import.filter.clear();
    import.folder = browser.Folder;
    import.files = FilesBelow(import.folder);
    if (import.filter.empty())
      filter.InitFromFiles(import.files);
    else
      filter.Init(import.filter);
    if (!filter.Modal()) return {};
    import.filter = filter.GetValidFilters();

    struct Question {
      QStringView text;
      bool& answer;
      std::function<bool()> applies;
      unsigned first = 0;  // Enter, which confirms them in a row, drops nothing
    };
    const std::string folder = IncludeTrailingSlash(import.folder);
    const bool hasFilesBelow = std::ranges::any_of(import.files, [&](const std::string& name) {
      return ExtractFilePath(name) != folder && filter.ValidFileCheck(name);
    });
    const Question questions[] = {
        {u"サブフォルダも検索しますか？", import.below, [&] { return hasFilesBelow; }},
        {u"検索したサブフォルダのファイルに対して階層を自動作成しますか？", import.makeNodes,
         [&] { return hasFilesBelow && import.below; }},
        {u"インポートすると同時に存在しないプロジェクトファイルを抹消しますか？", import.dropMissing,
         [&] {
           return std::ranges::any_of(nodes.AllFilesOf(&node),
                                      [](const TORVConfigElement* file) { return FileIsGone(file->Caption()); });
         },
         MB_DEFBUTTON2},
        {u"インポートすると同時に中身が空のプロジェクトノードを抹消しますか？", import.dropEmpty,
         [&] { return !nodes.NodesOf(&node).empty(); }, MB_DEFBUTTON2}};
    // What doesn't matter now isn't asked, and stays as it was answered last.
    for (const auto& [text, answer, applies, first] : questions) {
      if (!applies()) continue;
      const int given = Ask(FromUnicode(text), first);
      if (given == IDCANCEL) return {};
      answer = given == IDYES;
    }
  }
  std::erase_if(import.files, [&](const std::string& name) { return !filter.ValidFileCheck(name); });
  return import;
}

std::vector<std::string> ImportFiles(NodeTree& nodes, TORVConfigElement& node, const FolderImport& import) {
  std::vector<std::string> added;
  const std::string folder = IncludeTrailingSlash(import.folder);
  std::map<std::string, TORVConfigElement*> targets{{"", &node}};  // by the folder below
  for (const std::string& name : import.files) {
    const std::string inner = ExtractFilePath(name).substr(folder.size());
    if (!import.below && !inner.empty()) continue;
    TORVConfigElement*& target = targets[import.makeNodes ? inner : ""];
    if (!target) target = nodes.FindNode(ExcludeTrailingSlash(inner), true, &node);
    nodes.AddFile(*target, name, &added);
  }
  if (import.dropMissing)
    for (TORVConfigElement* file : nodes.AllFilesOf(&node))
      if (FileIsGone(file->Caption())) nodes.Remove(*file);
  const std::function<void(TORVConfigElement&)> dropEmptyNodes = [&](TORVConfigElement& parent) {
    for (TORVConfigElement* inner : nodes.NodesOf(&parent)) {
      dropEmptyNodes(*inner);
      if (nodes.NodesOf(inner).empty() && nodes.FilesOf(*inner).empty()) nodes.Remove(*inner);
    }
  };
  if (import.dropEmpty) dropEmptyNodes(node);

  node.WriteString("LastImportedFolder", import.folder);
  node.WriteString("LastImportedFilter", import.filter);
  node.WriteBool("LastImportedFromSubFolders", import.below);
  if (import.below) node.WriteBool("LastImportedFromSubFoldersAutoMakeNode", import.makeNodes);
  node.WriteBool("LastImportedDeadFilesDeleting", import.dropMissing);
  node.WriteBool("LastImportedEmptyNodesDeleting", import.dropEmpty);
  return added;
}

}  // namespace vexlor
