/*
 * Shows the project's nodes and files as a tree and turns clicks, keys, menu choices and drops
 * into changes of the project. Each item points to its project element, and the items below a node
 * are made by Fill when first needed, so code gets from an element to its item through ItemOf.
 * Structural edits by the user end in Change, which notes the open paths, runs the edit, builds
 * the items anew and selects the result; item pointers taken before it are dead afterwards. The
 * set expanded_ follows the open nodes, and a timer lets the selection follow the active document.
 */
#include "projects/project_tree.h"

#include <set>

#include "controls/file_finder.h"
#include "controls/input_query.h"
#include "controls/text_drag.h"
#include "controls/tree_pictures.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/editor.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "foundation/folder_browser.h"
#include "foundation/messages.h"
#include "foundation/text_converter.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/shell.h"
#include "platform/text.h"
#include "projects/drag_filter.h"
#include "projects/remove_dialog.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

constexpr unsigned kInFront = MB_SETFOREGROUND | MB_TOPMOST;

void Refuse(const std::string& text, const QString& caption) {
  ShowMessageBox(text, FromUnicode(caption), MB_OK | MB_ICONERROR, kInFront);
}

// Returns the id of the button pressed: IDYES, IDNO or, with `cancel`, IDCANCEL. None of these is
// zero, so callers must compare the result and not test it for truth.
int Ask(const std::string& text, QStringView caption, bool cancel = true) {
  return ShowMessageBox(text, FromUnicode(caption), (cancel ? MB_YESNOCANCEL : MB_YESNO) | MB_ICONQUESTION, kInFront);
}

// A file without the value reads as OpenDirect and so opens in the editor, as it does with any
// text other than OpenFromShell.
bool OpensFromShell(const TORVConfigElement& file) {
  return file.ReadString("Default", "OpenDirect") == "OpenFromShell";
}

}  // namespace

// Ties a tree item to a project element that it doesn't own. ElementOf casts the tree's items to
// this type unchecked, so items must come in through AddItem and no other way.
class ProjectTreeView::Item : public QTreeWidgetItem {
 public:
  explicit Item(Element& element) : element(&element) {}
  Element* element;
};

ProjectTreeView::ProjectTreeView(Workbench& workbench, Files& files)
    : workbench_(workbench), files_(files), nodes_(workbench.project) {
  setObjectName(u"ProjectTreeView"_qs);
  setHeaderHidden(true);
  setDragEnabled(true);
  setAcceptDrops(true);
  setDropIndicatorShown(true);
  setAutoScroll(true);
  setExpandsOnDoubleClick(true);
  // From here on the project reaches the view through this pointer; the destructor clears it
  // again.
  workbench.project.tree = this;
  workbench.panels.AddSidePage(*this, u"ﾌﾟﾛｼﾞｪｸﾄ(&P)"_qs, "WindowProject1");
  // This handler and the next keep expanded_ in step with the view. IsExpanded and Collect ask
  // that set by element, so they also have an answer for a node whose item hasn't been made yet:
  // it counts as folded.
  connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) {
    Fill(*item);
    item->setIcon(0, TreeIcon(TreePicture::Open));
    expanded_.insert(ElementOf(item));
  });
  connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem* item) {
    item->setIcon(0, TreeIcon(TreePicture::Shut));
    expanded_.erase(ElementOf(item));
  });

  // Starting a running timer begins its wait again, so a burst of refreshes leads to one step.
  // Refreshes at 0, 40 and 80 ms make the selection move once, at 180 ms.
  followTimer_.setSingleShot(true);
  followTimer_.setInterval(100);
  connect(&followTimer_, &QTimer::timeout, this, [this] { Guard([this] { FollowActiveDocument(); }); });
  // The handler set before is kept and called first; replacing it outright would cut off whoever
  // else listens.
  const auto others = workbench.tabs.OnRefreshAnchorViews;
  workbench.tabs.OnRefreshAnchorViews = [this, others] {
    if (others) others();
    followTimer_.start();
  };
  Rebuild({});
}

ProjectTreeView::~ProjectTreeView() {
  workbench_.project.tree = nullptr;
}

// Items

ProjectTreeView::Element* ProjectTreeView::ElementOf(const QTreeWidgetItem* item) const {
  // Null in gives null out, so an empty selection or a spot without an item can be passed straight
  // in.
  return item ? static_cast<const Item*>(item)->element : nullptr;
}

// Null has a meaning to the callers: OpenAll and CloseAll take it for the whole project,
// AskNewNode for the top level, and AddFiles falls back to the first node.
ProjectTreeView::Element* ProjectTreeView::SelectedNode() const {
  Element* element = Selected();
  return element && NodeTree::IsFile(*element) ? NodeTree::Owner(*element) : element;
}

// The new item belongs to `parent`, or to the tree itself when that is null. It gets no children
// here, whatever the element holds.
QTreeWidgetItem* ProjectTreeView::AddItem(QTreeWidgetItem* parent, Element& element) {
  auto* item = new Item(element);
  if (NodeTree::IsFile(element)) {
    // The caption of a file is its path. The name alone is shown and the tip gives the rest, which
    // tells files of the same name apart.
    item->setText(0, ToUnicode(ExtractFileName(element.Caption())));
    item->setToolTip(0, ToUnicode(element.Caption()));
    item->setIcon(0, TreeIcon(TreePicture::Page));
    item->setFlags(item->flags() & ~Qt::ItemIsDropEnabled);
  } else {
    item->setText(0, ToUnicode(element.Caption()));
    item->setIcon(0, TreeIcon(TreePicture::Shut));
    const auto holds = [&](const char* name) {
      const Element* list = element.GetChildByCaption(name);
      return list && list->GetChildCount() > 0;
    };
    // The children aren't made yet, so Qt would draw no expander and the node couldn't be opened
    // with the mouse there. An empty node gets no forced indicator.
    if (holds("nodes") || holds("files")) item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  }
  if (parent)
    parent->addChild(item);
  else
    addTopLevelItem(item);
  return item;
}

// An item with children counts as filled, which keeps a second opening from doubling them. So
// nothing may be added to an unfilled item singly: the rest of its contents would then not appear.
void ProjectTreeView::Fill(QTreeWidgetItem& item) {
  Element& element = *ElementOf(&item);
  if (item.childCount() > 0 || NodeTree::IsFile(element)) return;
  for (Element* node : nodes_.NodesOf(&element)) AddItem(&item, *node);
  for (Element* file : nodes_.FilesOf(element)) AddItem(&item, *file);
}

// Climbs to the top level first and fills each item on the way back down. For a file in node B of
// node A it finds A among the top items, fills A, finds B, fills B and then finds the file. No
// node is opened by this.
QTreeWidgetItem* ProjectTreeView::ItemOf(const Element& element) {
  Element* owner = NodeTree::Owner(element);
  QTreeWidgetItem* parent = owner ? ItemOf(*owner) : invisibleRootItem();
  if (!parent) return nullptr;
  if (owner) Fill(*parent);
  for (int i = 0; i < parent->childCount(); ++i)
    if (ElementOf(parent->child(i)) == &element) return parent->child(i);
  return nullptr;
}

// Paths are kept and not elements or items, since both may be gone once a change has run. A node
// that is open inside a folded one is listed too, so its state survives.
std::vector<std::string> ProjectTreeView::ExpandedPaths() const {
  std::vector<std::string> paths;
  for (QTreeWidgetItemIterator at(const_cast<ProjectTreeView*>(this)); *at; ++at)
    if ((*at)->isExpanded()) paths.push_back(NodeTree::PathOf(*ElementOf(*at)));
  return paths;
}

void ProjectTreeView::Expand(const std::vector<std::string>& paths) {
  // A path that no longer leads to a node, as after a rename or removal, is skipped. Opening an
  // item fires itemExpanded, which fills it and puts it into expanded_.
  for (const std::string& path : paths)
    if (Element* node = nodes_.FindNode(path, false))
      if (QTreeWidgetItem* item = ItemOf(*node)) item->setExpanded(true);
}

void ProjectTreeView::Rebuild(const std::vector<std::string>& expanded) {
  setUpdatesEnabled(false);
  // The guard turns drawing on again even when something below throws; otherwise the panel would
  // stay frozen.
  const auto draw = qScopeGuard([this] { setUpdatesEnabled(true); });
  clear();
  // Clearing the tree deletes items without reporting them as collapsed, so the set has to be
  // emptied by hand or it would keep pointers to elements that a change has removed.
  expanded_.clear();
  // A project has one node at least; that alone is nothing to save.
  if (nodes_.IsEmpty()) {
    TORVConfigFile& project = workbench_.project.Config();
    const bool modified = project.Modified();
    nodes_.AddNode(nullptr, FromUnicode(u"(標準)"));
    project.SetModified(modified);
  }
  for (Element* node : nodes_.NodesOf(nullptr)) AddItem(nullptr, *node);
  Expand(expanded);
}

// An element that isn't in the project leaves the selection alone. Scrolling to an item also opens
// folded nodes above it, so a caller that wants them to stay folded must check before, as
// FollowActiveDocument does.
void ProjectTreeView::Select(const Element& element) {
  if (QTreeWidgetItem* item = ItemOf(element)) {
    setCurrentItem(item);
    scrollToItem(item);
  }
}

// `change` returns the element to select afterwards, which must still exist then, or null for no
// selection. `failure` is the caption of the message shown when it throws an Exception; anything
// else thrown passes through without a rebuild.
void ProjectTreeView::Change(const QString& failure, const std::function<Element*()>& change) {
  const std::vector<std::string> expanded = ExpandedPaths();
  Element* result = nullptr;
  std::string reason;
  try {
    result = change();
  } catch (const Exception& error) {
    reason = error.Message();
  }
  // The elements that the items stand for may have gone, whatever came of it.
  Rebuild(expanded);
  if (result) Select(*result);
  // The message comes last because its box handles events while it waits: by then the tree must
  // hold no item of a removed element.
  if (!reason.empty()) Refuse(reason, failure);
}

// Files

int ProjectTreeView::AddFiles(const std::vector<std::string>& names) {
  int count = 0;
  Change(u"プロジェクトに追加"_qs, [&]() -> Element* {
    Element* node = SelectedNode();
    // Rebuild sees to it that the project has a node, so there is a first one to take.
    if (!node) node = nodes_.NodesOf(nullptr).front();
    Element* last = nullptr;
    for (const std::string& name : names) {
      // Has to be asked before AddFile, after which the file is in the project in any case. With
      // three names of which one was there already, the count ends at 2.
      const bool known = workbench_.project.FindProjectFile(ExpandFileName(name)) != nullptr;
      if (Element* file = nodes_.AddFile(*node, name)) {
        last = file;
        count += !known;
      }
    }
    return last ? last : node;
  });
  // Change catches the exception of a failed addition, so the count then covers the files added up
  // to that point.
  return count;
}

// False means that nothing was chosen and the tree was left as it is. The elements chosen become
// invalid as they are removed, hence the null result for the selection.
bool ProjectTreeView::RemoveFiles() {
  const std::vector<Element*> chosen = AskFilesToRemove(&workbench_.panels.Window(), nodes_, Selected());
  if (chosen.empty()) return false;
  Change({}, [&]() -> Element* {
    for (Element* file : chosen) nodes_.Remove(*file);
    return nullptr;
  });
  return true;
}

void ProjectTreeView::ShowFile(const std::string& fileName) {
  Element* file = workbench_.project.FindProjectFile(fileName);
  if (!file)
    return Refuse(FromUnicode(u"ファイル \"") + fileName +
                      FromUnicode(u"\" は、プロジェクトに登録されていない為、ノードを検出出来ませんでした。"),
                  u"プロジェクトノード検出エラー"_qs);
  // The name under which the constructor added this panel. The command runs before the file is
  // selected in it.
  workbench_.commands.Run("WindowProject1");
  Select(*file);
}

// Does nothing while the mode is off, the program is ending or no document is active. A document
// outside the project clears the selection, so the tree doesn't go on pointing at the file that
// was active before.
void ProjectTreeView::FollowActiveDocument() {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  if (!follows_ || workbench_.documents.terminating || !document) return;
  const Element* file = workbench_.project.FindProjectFile(GetDocumentFileName(*document));
  // Nodes that the user has folded stay so.
  for (const Element* node = file ? NodeTree::Owner(*file) : nullptr; node; node = NodeTree::Owner(*node))
    if (!IsExpanded(*node)) file = nullptr;
  if (file)
    Select(*file);
  else
    setCurrentItem(nullptr);
}

void ProjectTreeView::Open(Element& file) {
  const std::string name = file.Caption();
  const Element* node = NodeTree::Owner(file);
  // The file's own node alone is asked, not the ones above it. That is why ToggleFlag offers to
  // write the flag into the nodes further down.
  const bool readOnly = node && node->ReadBool("ReadOnly", false);
  TAppTabControl& tabs = workbench_.tabs;
  TMDIChildWrapper* document = tabs.FindDocumentByName(name, false, true);
  if (!document) {
    document = files_.opener.TabOpenFile(name, true);
    // Applies to a document opened just now; one that was open already keeps the state it has.
    if (document && readOnly) GetDocumentEditor(*document).SetReadOnly(true);
  }
  if (!document) return;
  workbench_.panels.SetFocusToMainWindow(false);
  tabs.ActivateDocument(tabs.IndexOf(document));
}

// A null node stands for the whole project. Without `foldedToo` a folded node ends the walk, even
// if nodes inside it are open. If A is open with file a, and holds folded B with file b, the
// result for A is a alone; with `foldedToo` it is a and b.
std::vector<ProjectTreeView::Element*> ProjectTreeView::Collect(Element* node, bool foldedToo) const {
  if (foldedToo) return nodes_.AllFilesOf(node);
  std::vector<Element*> files;
  if (node && !IsExpanded(*node)) return files;
  if (node) files = nodes_.FilesOf(*node);
  for (Element* inner : nodes_.NodesOf(node)) std::ranges::copy(Collect(inner, false), std::back_inserter(files));
  return files;
}

void ProjectTreeView::OpenAll(bool foldedToo) {
  std::vector<std::string> names;
  std::string missing;
  for (const Element* file : Collect(SelectedNode(), foldedToo)) {
    // Files that don't exist are gathered for one message at the end, so they don't keep the
    // others from opening.
    if (FileExists(file->Caption()))
      names.push_back(file->Caption());
    else
      missing += "\n" + file->Caption();
  }
  int index = workbench_.tabs.ActiveIndex() + 1;
  if (!names.empty()) files_.opener.OpenFileList(names, index);
  if (!missing.empty())
    ShowMessageDialog(FromUnicode(u"次のファイルは、存在しない為、開けませんでした。") + missing, mtWarning, mbOK);
}

void ProjectTreeView::CloseAll(bool foldedOnly) {
  std::vector<Element*> files = Collect(SelectedNode(), true);
  // What lies under folded nodes is found as the difference: all files less those that Collect
  // reaches through open nodes. With a and b in all and a reached, just the document of b is
  // closed.
  if (foldedOnly) {
    const std::vector<Element*> shown = Collect(SelectedNode(), false);
    const std::set<Element*> kept(shown.begin(), shown.end());
    std::erase_if(files, [&](Element* file) { return kept.contains(file); });
  }
  std::set<std::string> names;
  for (const Element* file : files) names.insert(file->Caption());
  workbench_.tabs.CloseDocuments([&](TMDIChildWrapper& document) {
    return !document.IsScratch() && names.contains(GetDocumentFileName(document));
  });
}

// Nodes

void ProjectTreeView::AskNewNode() {
  const std::string name =
      ComboInputBox(FromUnicode(u"ノードの新規作成"), FromUnicode(u"作成するノードの名前を入力してください"), "");
  // Empty text ends it without a change. The selected node is read inside the change, which is
  // early enough: Change rebuilds the tree, and so loses the selection, after this has run.
  if (!name.empty()) Change(u"ノード作成の失敗"_qs, [&] { return &nodes_.AddNode(SelectedNode(), name); });
}

void ProjectTreeView::AskNewName(Element& node) {
  const std::string name =
      ComboInputBox(FromUnicode(u"ノード名の変更"), FromUnicode(u"ノード名を入力してください"), node.Caption());
  Change(u"ノード名変更の失敗"_qs, [&] {
    nodes_.Rename(node, name);
    return &node;
  });
}

// The node's own flag changes at once and stays so whatever the answer. On Yes the nodes below are
// given this same new value, not each the reverse of its own: one that was on already stays on.
void ProjectTreeView::ToggleFlag(Element& node, const char* flag) {
  const bool on = !node.ReadBool(flag, false);
  node.WriteBool(flag, on);
  if (nodes_.NodesOf(&node).empty() || Ask(FromUnicode(u"このノードの下階層にもノードが含まれています。\n"
                                                       u"新しいオプションを下階層ノードにも適用しますか？"),
                                           u"下階層ノードに対するオプションの適用", false) != IDYES)
    return;
  // A std::function, as the lambda has to call itself by name to reach nodes at any depth.
  const std::function<void(Element&)> apply = [&](Element& parent) {
    for (Element* inner : nodes_.NodesOf(&parent)) {
      inner->WriteBool(flag, on);
      apply(*inner);
    }
  };
  apply(node);
}

// Asks for folder, filter and options first and changes the project after that, so leaving any of
// the dialogs leaves everything untouched.
void ProjectTreeView::ImportFolder(Element& node) {
  constexpr QStringView caption = u"プロジェクトファイルのインポート";
  TFolderBrowser browser(&workbench_.panels.Window());
  browser.Folder = node.ReadString("LastImportedFolder", "");
  if (!browser.Execute(FromUnicode(u"インポートするフォルダを選択してください。"))) return;
  TDragFilterDlg filter(workbench_.documents.editorProps);
  TFileFinder finder;
  finder.Directory = browser.Folder;
  finder.SubDirectory = true;
  std::vector<std::string> names;
  for (const TEnumeratedFileItem& file : finder.Refresh()) names.push_back(file.GetFullName());
  const std::string masks = node.ReadString("LastImportedFilter", "");
  // The masks of the last import are offered again for the same folder; for another one they are
  // made from the files found there.
  if (browser.Folder == node.ReadString("LastImportedFolder", "") && !masks.empty())
    filter.Init(masks);
  else
    filter.InitFromFiles(names);
  if (!filter.Modal()) return;

  struct Question {
    QStringView text;
    const char* setting;
    bool answer = false;
  } questions[] = {
      {u"サブフォルダも検索しますか？", "LastImportedFromSubFolders"},
      {u"検索したサブフォルダのファイルに対して階層を自動作成しますか？", "LastImportedFromSubFoldersAutoMakeNode"},
      {u"インポートすると同時に存在しないプロジェクトファイルを抹消しますか？", "LastImportedDeadFilesDeleting"},
      {u"インポートすると同時に中身が空のプロジェクトノードを抹消しますか？", "LastImportedEmptyNodesDeleting"}};
  const Question &below = questions[0], &makeNodes = questions[1], &dropMissing = questions[2],
                 &dropEmpty = questions[3];
  for (Question& question : questions) {
    // Nodes for subfolders make sense only if subfolders are taken. The skipped question keeps its
    // `false` and is stored as such.
    if (&question == &makeNodes && !below.answer) continue;
    const int answer = Ask(FromUnicode(question.text), caption);
    if (answer == IDCANCEL) return;
    question.answer = answer == IDYES;
  }

  Change(caption.toString(), [&]() -> Element* {
    const std::string folder = IncludeTrailingSlash(browser.Folder);
    for (const std::string& name : names) {
      // The path below the chosen folder, which the names must begin with. For folder /src/ the
      // file /src/ui/a.cpp gives "ui/" and goes to the node "ui" below this one; /src/b.cpp gives
      // an empty text and goes into the node itself.
      const std::string inner = ExtractFilePath(name).substr(folder.size());
      if ((!below.answer && !inner.empty()) || !filter.ValidFileCheck(name)) continue;
      Element* target = &node;
      if (makeNodes.answer && !inner.empty())
        target = nodes_.FindNode(NodeTree::PathOf(node) + "/" + ExcludeTrailingSlash(inner), true);
      nodes_.AddFile(*target, name);
    }
    // Covers all files below the node, not just those of this import, and comes before the empty
    // nodes are looked for, since it may empty some.
    if (dropMissing.answer)
      for (Element* file : nodes_.AllFilesOf(&node))
        if (!FileExists(file->Caption())) nodes_.Remove(*file);
    const std::function<void(Element&)> dropEmptyNodes = [&](Element& parent) {
      for (Element* each : nodes_.NodesOf(&parent)) {
        // Inner nodes go first. A node that held nothing but empty nodes is then empty itself when
        // its turn comes.
        dropEmptyNodes(*each);
        if (nodes_.NodesOf(each).empty() && nodes_.FilesOf(*each).empty()) nodes_.Remove(*each);
      }
    };
    if (dropEmpty.answer) dropEmptyNodes(node);
    // Stored at the end, so an import that fails midway leaves the earlier choices in place.
    node.WriteString("LastImportedFolder", browser.Folder);
    node.WriteString("LastImportedFilter", filter.GetValidFilters());
    for (const Question& question : questions) node.WriteBool(question.setting, question.answer);
    return &node;
  });
}

// What the files below a node are read with; every value in use is checked.
void ProjectTreeView::AddSettingsMenus(QMenu& menu, Element& node) {
  const std::vector<Element*> files = nodes_.AllFilesOf(&node);
  const auto add = [&](const QString& caption, const char* setting, const std::vector<std::string>& values,
                       const QString& none) {
    QMenu* choices = menu.addMenu(caption);
    // The files may differ, so several entries can be checked at once. A file without the setting
    // adds the empty text, which checks the entry for automatic choice.
    std::set<std::string> used;
    for (const Element* file : files) used.insert(file->ReadString(setting, ""));
    const auto choice = [&](const QString& text, const std::string& value) {
      // A single & would make Qt underline the next letter; C&C has to be passed as C&&C. The
      // action copies what it uses, since it runs after this function has returned.
      QAction* action = choices->addAction(QString(text).replace(u'&', u"&&"_qs), this, [=] {
        for (Element* file : files)
          if (value.empty())
            file->RemoveValue(setting);
          else
            file->WriteString(setting, value);
      });
      action->setCheckable(true);
      action->setChecked(used.contains(value));
    };
    for (const std::string& value : values) choice(ToUnicode(value), value);
    choices->addSeparator();
    choice(none, {});
  };
  if (workbench_.project.Options().ReadBool("RecognizeCharCode", false))
    add(u"ノード下のファイル読込時文字コードの一括変更"_qs, "CharCode", CharCodeNames(), u"自動判別"_qs);
  std::vector<std::string> kinds;
  // A kind without a caption is left out: its empty value would mean automatic choice.
  for (const TVXFountain* kind : EnumerateFountains(workbench_.documents.editorProps))
    if (!kind->Caption.empty()) kinds.push_back(kind->Caption);
  add(u"ノード下のファイル読込時強調構文表示の一括変更"_qs, "Fountain", kinds, u"自動判別"_qs);

  QMenu* search = menu.addMenu(u"ノード下のファイル一括検索／置換対象の一括変更"_qs);
  // Inclusion is the state without an entry, so choosing it removes the value. Both entries are
  // checked when the files differ, and neither when there are none.
  for (const bool exclude : {false, true}) {
    QAction* action = search->addAction(exclude ? u"対象に含めない(&E)"_qs : u"対象に含める(&I)"_qs, this, [=] {
      for (Element* file : files)
        if (exclude)
          file->WriteBool("ExcludeSearchAndReplace", true);
        else
          file->RemoveValue("ExcludeSearchAndReplace");
    });
    action->setCheckable(true);
    action->setChecked(std::ranges::any_of(
        files, [=](Element* file) { return file->ReadBool("ExcludeSearchAndReplace", false) == exclude; }));
  }
}

void ProjectTreeView::contextMenuEvent(QContextMenuEvent* event) {
  // The menu acts on what was clicked. A click beside the items clears the selection, and the
  // commands for nodes then work on the whole project.
  setCurrentItem(itemAt(event->pos()));
  Element* const element = Selected();
  const bool file = element && NodeTree::IsFile(*element), node = element && !file;
  const bool idle = !workbench_.running.Any();
  QMenu menu;
  const auto add = [&](const QString& caption, bool shown, auto command, bool enabled = true) -> QAction* {
    // Callers that go on to use the action pass `true` here, as they would get null otherwise.
    if (!shown) return nullptr;
    QAction* action = menu.addAction(caption, this, [=] { Guard(command); });
    action->setEnabled(enabled);
    return action;
  };
  if (file) {
    QAction* open = add(u"開く(&O)"_qs, true, [=, this] { Open(*element); });
    QAction* shell = add(u"シェルから開く(&S)"_qs, true, [=] { OpenWithShell(element->Caption()); });
    menu.setDefaultAction(OpensFromShell(*element) ? shell : open);
    add(u"一つ上のフォルダを開く(&I)"_qs, true, [=] { ShowFileInExplorer(element->Caption()); });
  }
  const auto expandAll = [this](bool on) {
    QTreeWidgetItem* top = currentItem() ? currentItem() : invisibleRootItem();
    const std::function<void(QTreeWidgetItem&)> apply = [&](QTreeWidgetItem& item) {
      // Opening comes before the loop, because it makes the children that the loop then counts.
      // When folding, nodes without items yet are passed over; they are folded anyway.
      if (&item != invisibleRootItem()) item.setExpanded(on);
      for (int i = 0; i < item.childCount(); ++i)
        if (!NodeTree::IsFile(*ElementOf(item.child(i)))) apply(*item.child(i));
    };
    apply(*top);
  };
  add(u"ノード下の階層ノードをすべて展開(&E)"_qs, !file, [=] { expandAll(true); });
  add(u"ノード下の階層ノードをすべて非展開(&F)"_qs, !file, [=] { expandAll(false); });
  add(
      u"ノード下のファイルをすべて開く(&J)"_qs, !file, [this] { OpenAll(true); }, idle);
  add(
      u"展開ノード下のファイルをすべて開く(&K)"_qs, !file && (!node || IsExpanded(*element)),
      [this] { OpenAll(false); }, idle);
  add(
      u"ノード下のファイルをすべて閉じる(&L)"_qs, !file, [this] { CloseAll(false); }, idle);
  add(
      u"非展開ノード下のファイルをすべて閉じる(&M)"_qs, !file, [this] { CloseAll(true); }, idle);
  menu.addSeparator();
  for (const char* command : {"AddToProject1", "RemoveFromProject1"}) {
    TAction* action = workbench_.commands.FindMenuTag(command);
    action->Update();
    add(
        action->Caption(), true, [action] { action->Execute(); }, action->Enabled());
  }
  add(
      u"ノードの新規作成(&N)..."_qs, true, [this] { AskNewNode(); }, idle);
  add(u"ノード名を変更(&G)..."_qs, node, [=, this] { AskNewName(*element); });
  add(
      u"削除(&D)"_qs, element != nullptr,
      [=, this] {
        Change({}, [&]() -> Element* {
          nodes_.Remove(*element);
          return nullptr;
        });
      },
      idle);
  if (file && EditProperties) {
    menu.addSeparator();
    add(u"プロパティー(&P)"_qs, true, [=, this] {
      if (!EditProperties(*element)) return;
      // The values are changed already; the empty change rebuilds the tree from them and selects
      // the file again.
      Change({}, [&] { return element; });
    });
  }
  if (node) {
    menu.addSeparator();
    const auto flag = [&](const QString& caption, const char* name) {
      QAction* action = add(
          caption, true, [=, this] { ToggleFlag(*element, name); }, idle);
      action->setCheckable(true);
      action->setChecked(element->ReadBool(name, false));
    };
    flag(u"ノード下のファイルを絶対パスとして取り扱う"_qs, "AbsolutePath");
    flag(u"ノード下のファイルを書き込み禁止として取り扱う"_qs, "ReadOnly");
    AddSettingsMenus(menu, *element);
    add(
        u"ノード下のファイルをフォルダからインポート..."_qs, true, [=, this] { ImportFolder(*element); }, idle);
    menu.addSeparator();
    const auto step = [&](const QString& caption, int by) {
      add(
          caption, true,
          [=, this] {
            // Step has moved the node if it returns true, so Change is left with showing it.
            // Otherwise there is no place to move to, and a beep says so.
            if (!nodes_.Step(*element, by)) return QApplication::beep();
            Change({}, [&] { return element; });
          },
          idle);
    };
    step(u"このノードの優先順位を一つ上げる"_qs, -1);
    step(u"このノードの優先順位を一つ下げる"_qs, 1);
    add(
        u"このノードの階層レベルを一つ上げる"_qs, true,
        [=, this] {
          // The node goes beside its present owner: C in A/B/C becomes a child of A. A node of the
          // top level has no owner to leave.
          Element* owner = NodeTree::Owner(*element);
          if (!owner) return QApplication::beep();
          Change(u"移動操作の中止"_qs, [&] { return &nodes_.MoveNode(NodeTree::Owner(*owner), *element, -1); });
        },
        idle);
  }
  menu.addSeparator();
  QAction* follow = add(u"自動走査モード"_qs, true, [this] {
    follows_ = !follows_;
    // Lets the selection catch up now instead of at the next refresh of the tabs.
    if (follows_) followTimer_.start();
  });
  follow->setCheckable(true);
  follow->setChecked(follows_);
  menu.exec(event->globalPos());
}

void ProjectTreeView::mouseDoubleClickEvent(QMouseEvent* event) {
  Element* element = ElementOf(itemAt(event->pos()));
  if (!element || !NodeTree::IsFile(*element)) return QTreeWidget::mouseDoubleClickEvent(event);
  Guard([&] {
    if (event->modifiers() & Qt::ShiftModifier) return void(ShowFileInExplorer(element->Caption()));
    const bool other = event->modifiers() & Qt::ControlModifier;
    // Ctrl turns the file's usual way round, which the comparison does in one step: shell with
    // Ctrl is true != true, so the editor opens, and editor with Ctrl is false != true, so the
    // shell does.
    OpensFromShell(*element) != other ? void(OpenWithShell(element->Caption())) : Open(*element);
  });
}

void ProjectTreeView::keyPressEvent(QKeyEvent* event) {
  Element* element = Selected();
  if ((event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) || !element)
    return QTreeWidget::keyPressEvent(event);
  Guard([&] {
    if (!NodeTree::IsFile(*element)) return currentItem()->setExpanded(!currentItem()->isExpanded());
    OpensFromShell(*element) ? void(OpenWithShell(element->Caption())) : Open(*element);
  });
}

// Dragging: within the tree, a tab, or files of other programs

void ProjectTreeView::startDrag(Qt::DropActions) {
  if (!currentItem()) return;
  (new TTextDragControlObject(this, 0, palette().color(QPalette::Base), font(), currentItem()->text(0)))
      ->exec(Qt::MoveAction);
}

void ProjectTreeView::dragEnterEvent(QDragEnterEvent* event) {
  QTreeWidget::dragEnterEvent(event);
  if (event->mimeData()->hasUrls() || event->mimeData()->hasFormat(QLatin1String(TTextDragControlObject::MimeType)))
    event->acceptProposedAction();
}

// Files from outside may land anywhere, since AddFiles finds a node for them. Everything else
// needs a node under the pointer, and a drag of another kind must come from a widget of this
// program.
bool ProjectTreeView::MayDrop(const QDropEvent& event) const {
  if (event.mimeData()->hasUrls()) return true;
  const QTreeWidgetItem* item = itemAt(event.position().toPoint());
  const Element* target = ElementOf(item);
  if (!target || NodeTree::IsFile(*target)) return false;
  if (event.source() != this) return dynamic_cast<QWidget*>(event.source()) != nullptr;
  const Element* dragged = Selected();
  // A node can't go into itself or below itself, which would cut it off from the project. For A
  // dropped on its inner node B, the walk goes from B to A and refuses.
  for (const Element* above = target; above; above = NodeTree::Owner(*above))
    if (above == dragged) return false;
  return dragged != nullptr;
}

void ProjectTreeView::dragMoveEvent(QDragMoveEvent* event) {
  QTreeWidget::dragMoveEvent(event);  // scrolls, and shows the place
  event->setAccepted(MayDrop(*event));
}

void ProjectTreeView::dropEvent(QDropEvent* event) {
  if (!MayDrop(*event)) return;
  event->acceptProposedAction();
  QTreeWidgetItem* item = itemAt(event->position().toPoint());
  Element* const target = ElementOf(item);
  const DropIndicatorPosition position = dropIndicatorPosition();
  if (event->mimeData()->hasUrls()) {
    std::vector<std::string> names;
    for (const QUrl& url : event->mimeData()->urls()) {
      if (!url.isLocalFile()) continue;
      // The path is decoded to bytes first and these are read as UTF-8, so a%20b.txt arrives as "a
      // b.txt".
      const std::string name =
          FromUtf8(QByteArray::fromPercentEncoding(url.path(QUrl::FullyEncoded).toLatin1()).toStdString());
      if (!DirectoryExists(name)) {
        names.push_back(name);
        continue;
      }
      for (std::string& file : FilesOfFolder(name)) names.push_back(std::move(file));
    }
    // The program that the files come from waits until the drop is over.
    QTimer::singleShot(0, this, [this, names] {
      Guard([&] {
        if (names.size() == 1) return void(AddFiles(names));
        TDragFilterDlg filter(workbench_.documents.editorProps);
        filter.InitFromFiles(names);
        if (!filter.Modal()) return;
        std::vector<std::string> taken;
        std::ranges::copy_if(names, std::back_inserter(taken),
                             [&](const std::string& name) { return filter.ValidFileCheck(name); });
        AddFiles(taken);
      });
    });
    return;
  }
  if (event->source() != this) {
    const int tab = event->mimeData()->data(QLatin1String(TTextDragControlObject::MimeType)).toInt();
    const TMDIChildWrapper* document = workbench_.tabs.Document(tab);
    if (!document || document->IsUntitled()) return;
    // AddFiles puts files into the selected node, so the target has to be selected first.
    setCurrentItem(item);
    AddFiles({GetDocumentFileName(*document)});
    return;
  }
  Element* const dragged = Selected();
  Change(u"移動操作の中止"_qs, [&]() -> Element* {
    // A file is moved into the target node; the place between nodes matters to nodes alone.
    if (NodeTree::IsFile(*dragged)) return &nodes_.MoveFile(*target, *dragged);
    if (position == OnItem || position == OnViewport) return &nodes_.MoveNode(target, *dragged, -1);
    Element* owner = NodeTree::Owner(*target);
    std::vector<Element*> siblings = nodes_.NodesOf(owner);
    // The place is counted without the dragged node, which leaves its old one. With A, B, C and A
    // dropped below C, the list is B, C; C is at 1, below it is 2, and the order becomes B, C, A.
    std::erase(siblings, dragged);
    const auto place = std::ranges::find(siblings, target) - siblings.begin();
    return &nodes_.MoveNode(owner, *dragged, static_cast<int>(place) + (position == BelowItem));
  });
}

}  // namespace vexlor
