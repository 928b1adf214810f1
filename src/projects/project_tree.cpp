#include "projects/project_tree.h"

#include "controls/tree_pictures.h"
#include "documents/document.h"
#include "documents/editor_props.h"
#include "documents/project_file.h"
#include "editor/editor_options.h"
#include "files/files.h"
#include "files/history_tree.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "projects/remove_dialog.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/dialog_colours.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"

namespace vexlor {

// Shows its element as it is now.
class ProjectTreeView::Item : public QTreeWidgetItem {
 public:
  explicit Item(Element& element) : element(&element) {}
  Element* element;

  QVariant data(int column, int role) const override {
    const bool file = NodeTree::IsFile(*element);
    switch (role) {
      case Qt::DisplayRole:
        return ToUnicode(file ? ExtractFileName(element->Caption()) : element->Caption());
      case Qt::DecorationRole:
        return TreeIcon(!file                                   ? Folder()
                        : ProjectFile::OpensFromShell(*element) ? TreePicture::ShellPage
                        : ProjectFile::MacroControl(*element)   ? TreePicture::MacroPage
                                                                : TreePicture::Page);
      case Qt::ToolTipRole:
        return file ? HintText(ToUnicode(element->Caption())) : QVariant();
      default:
        return QTreeWidgetItem::data(column, role);
    }
  }

 private:
  TreePicture Folder() const { return isExpanded() ? TreePicture::Open : TreePicture::Shut; }
};

ProjectTreeView::ProjectTreeView(Workbench& workbench, Files& files)
    : workbench_(workbench), files_(files), nodes_(workbench.project) {
  setObjectName(u"ProjectTreeView"_s);
  setDragEnabled(true);
  setAcceptDrops(true);
  workbench.project.tree = this;
  workbench.panels.AddSidePage(*this, u"ﾌﾟﾛｼﾞｪｸﾄ(&P)"_s, "WindowProject1");
  connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) {
    Fill(*item);
    expanded_.insert(ElementOf(item));
  });
  connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem* item) { expanded_.erase(ElementOf(item)); });
  // The arrows lead to another node.
  connect(this, &QTreeWidget::currentItemChanged, this, [this] {
    if (GetLook().arrows) viewport()->update();
  });

  workbench.settings.OnApply([this] {
    const DesktopOptions desktop(workbench_.settings.Environment());
    const TColor line = ColourOptions(workbench_.settings.Environment()).TreeLine;
    Look look{.plain = desktop.DisplayOldProjectNode,
              .lines = desktop.ProjectNodeShowLines,
              .arrows = desktop.ProjectCurrentNodeArrow};
    if (line != clNone) look.line = ToQColor(line);
    for (SideTree* tree : std::initializer_list<SideTree*>{this, &files_.history.Tree()}) {
      tree->setPalette(ListPalette(workbench_));
      tree->SetLook(look);
    }
  });

  followTimer_.setSingleShot(true);
  followTimer_.setInterval(100);
  connect(&followTimer_, &QTimer::timeout, this, [this] { Guard([this] { FollowActiveDocument(); }); });
  workbench.tabs.OnRefreshAnchorViews.Add(this, [this] { followTimer_.start(); });
  dragTimer_.setInterval(100);
  connect(&dragTimer_, &QTimer::timeout, this, [this] { ScrollToMouse(); });
  Rebuild({});
}

ProjectTreeView::~ProjectTreeView() {
  workbench_.project.tree = nullptr;
}

// Items

ProjectTreeView::Element* ProjectTreeView::ElementOf(const QTreeWidgetItem* item) const {
  return item ? static_cast<const Item*>(item)->element : nullptr;
}

ProjectTreeView::Element* ProjectTreeView::SelectedNode() const {
  Element* element = Selected();
  return element && NodeTree::IsFile(*element) ? NodeTree::Owner(*element) : element;
}

void ProjectTreeView::AddItems(QTreeWidgetItem& parent, const std::vector<Element*>& elements) {
  QList<QTreeWidgetItem*> items;
  for (Element* element : elements) {
    auto* item = new Item(*element);
    items << item;
    for (const char* name : {"nodes", "files"})
      if (const Element* list = element->GetChildByCaption(name); list && list->GetChildCount() > 0)
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  }
  parent.addChildren(items);
}

void ProjectTreeView::Fill(QTreeWidgetItem& item) {
  Element& element = *ElementOf(&item);
  if (item.childCount() > 0 || NodeTree::IsFile(element)) return;
  std::vector<Element*> below = nodes_.NodesOf(&element);
  std::ranges::copy(nodes_.FilesOf(element), std::back_inserter(below));
  AddItems(item, below);
}

QTreeWidgetItem* ProjectTreeView::ItemOf(const Element& element) {
  Element* owner = NodeTree::Owner(element);
  QTreeWidgetItem* parent = owner ? ItemOf(*owner) : invisibleRootItem();
  if (!parent) return nullptr;
  if (owner) Fill(*parent);
  for (int i = 0; i < parent->childCount(); ++i)
    if (ElementOf(parent->child(i)) == &element) return parent->child(i);
  return nullptr;
}

// The first nodes come first.
std::vector<std::string> ProjectTreeView::ExpandedPaths() const {
  std::vector<std::string> first, others;
  const std::function<void(Element*)> collect = [&](Element* parent) {
    for (Element* node : nodes_.NodesOf(parent)) {
      if (IsExpanded(*node)) (parent ? others : first).push_back(NodeTree::PathOf(*node));
      collect(node);
    }
  };
  collect(nullptr);
  std::ranges::move(others, std::back_inserter(first));
  return first;
}

void ProjectTreeView::Expand(const std::vector<std::string>& paths) {
  for (const std::string& path : paths)
    if (Element* node = nodes_.FindNode(path, false))
      if (QTreeWidgetItem* item = ItemOf(*node)) item->setExpanded(true);
}

void ProjectTreeView::Clear() {
  ++changes_;
  drop_ = {};
  dragged_ = nullptr;
  expanded_.clear();
  clear();
}

void ProjectTreeView::Rebuild(const std::vector<std::string>& expanded) {
  Clear();
  ShowNodes({});
  Expand(expanded);
}

void ProjectTreeView::ShowNodes(const std::unordered_set<const Element*>& open) {
  // A project has one node at least; that alone is nothing to save.
  if (nodes_.IsEmpty()) {
    TORVConfigFile& project = workbench_.project.Config();
    const bool modified = project.Modified();
    nodes_.AddNode(nullptr, FromUnicode(u"(標準)"));
    project.SetModified(modified);
  }
  AddItems(*invisibleRootItem(), nodes_.NodesOf(nullptr));
  const std::function<void(QTreeWidgetItem&)> expand = [&](QTreeWidgetItem& parent) {
    for (int i = 0; i < parent.childCount(); ++i)
      if (QTreeWidgetItem& item = *parent.child(i); open.contains(ElementOf(&item))) {
        item.setExpanded(true);
        expand(item);
      }
  };
  expand(*invisibleRootItem());
}

bool ProjectTreeView::IsOnTheWay(const QTreeWidgetItem& item) const {
  if (NodeTree::IsFile(*ElementOf(&item))) return false;
  for (const QTreeWidgetItem* at = currentItem(); at; at = at->parent())
    if (at == &item) return true;
  return false;
}

void ProjectTreeView::Select(const Element& element) {
  if (QTreeWidgetItem* item = ItemOf(element)) {
    setCurrentItem(item);
    scrollTo(indexFromItem(item));
  }
}

void ProjectTreeView::Change(const QString& failure, const std::function<Element*()>& change) {
  const std::unordered_set<const Element*> open = expanded_;
  const int across = horizontalScrollBar()->value(), down = verticalScrollBar()->value();
  Element* const selected = Selected();
  Element* result = nullptr;
  std::string reason;
  setUpdatesEnabled(false);
  Clear();
  try {
    result = change();
  } catch (const Exception& error) {
    reason = error.Message();
    result = selected;  // a refused change leaves everything as it was
  }
  ShowNodes(open);
  doItemsLayout();
  horizontalScrollBar()->setValue(across);
  verticalScrollBar()->setValue(down);
  if (result) Select(*result);
  setUpdatesEnabled(true);
  workbench_.project.files.Changed();
  if (reason.empty()) return;
  if (failure.isEmpty()) throw Exception(reason);
  ShowMessageBox(reason, FromUnicode(failure), MB_OK | MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
}

// What comes into the project, and leaves it

int ProjectTreeView::AddFiles(const std::vector<std::string>& names, int* macroAnswer) {
  std::vector<std::string> added;
  Element* selected = SelectedNode();
  Change(u"プロジェクトに追加"_s, [&]() -> Element* {
    Element* node = selected ? selected : nodes_.NodesOf(nullptr).front();
    Element* last = nullptr;
    for (const std::string& name : names)
      if (Element* file = nodes_.AddFile(*node, name, &added)) last = file;
    return last ? last : node;
  });
  AskForMacros(added, macroAnswer);
  return static_cast<int>(added.size());
}

void ProjectTreeView::AskForMacros(const std::vector<std::string>& files, int* answer) {
  std::vector<std::string> scripts;
  std::ranges::copy_if(files, std::back_inserter(scripts),
                       [](const std::string& name) { return SameText(ExtractFileExt(name), ".qzm"); });
  int given = answer ? *answer : 0;
  std::vector<std::string> macros;
  for (const std::string& script : scripts) {
    // It may have come with a folder from elsewhere, and runs at once. The Enter that has answered the questions before
    // is no yes to that.
    if (given != mrNoToAll && given != mrYesToAll)
      given =
          ShowUnexpectedQuestion(FromUnicode(u"マクロファイル『") + script +
                                     FromUnicode(u"』がプロジェクトに追加されました。\n"
                                                 u"このファイルをマクロコントロール配下で動作するように設定しますか？"),
                                 mbYes | mbNo | (&script == &scripts.back() ? 0u : mbNoToAll | mbYesToAll), mrNo);
    if (given == mrYes || given == mrYesToAll) macros.push_back(script);
  }
  if (answer) *answer = given;
  if (macros.empty()) return;
  Change({}, [&] {
    Element* last = nullptr;
    for (const std::string& macro : macros)
      if (Element* file = workbench_.project.FindProjectFile(macro))
        ProjectFile::MacroControl.Write(*(last = file), true);
    return last;
  });
}

void ProjectTreeView::Remove(const std::vector<Element*>& elements) {
  const auto goes = [&](const QTreeWidgetItem* item) {
    return item && std::ranges::find(elements, ElementOf(item)) != elements.end();
  };
  // What is selected stays so; where it goes, its neighbour follows.
  const QTreeWidgetItem* selected = currentItem();
  for (QTreeWidgetItem* item = currentItem(); item; item = item->parent()) {
    if (!goes(item)) continue;
    const QTreeWidgetItem* parent = item->parent() ? item->parent() : invisibleRootItem();
    const int index = parent->indexOfChild(item);
    int beside = index + 1;
    while (goes(parent->child(beside))) ++beside;
    if (!parent->child(beside)) beside = index - 1;
    while (goes(parent->child(beside))) --beside;
    selected = parent->child(beside) ? parent->child(beside) : item->parent();
  }
  Element* const next = ElementOf(selected);
  Change({}, [&] {
    for (Element* element : elements) nodes_.Remove(*element);
    return next;
  });
}

bool ProjectTreeView::RemoveFiles() {
  const int seen = changes_;
  const std::vector<Element*> chosen = AskFilesToRemove(&workbench_.panels.Window(), nodes_, Selected());
  if (chosen.empty() || seen != changes_) return false;
  Remove(chosen);
  return true;
}

// The active document

void ProjectTreeView::ShowFile(const std::string& fileName) {
  Element* file = workbench_.project.FindProjectFile(fileName);
  if (!file) {
    ShowMessageBox(FromUnicode(u"ファイル \"") + fileName +
                       FromUnicode(u"\" は、プロジェクトに登録されていない為、ノードを検出出来ませんでした。"),
                   FromUnicode(u"プロジェクトノード検出エラー"), MB_OK | MB_ICONERROR, MB_SETFOREGROUND | MB_TOPMOST);
    return;
  }
  workbench_.commands.Run("WindowProject1");
  Select(*file);
}

void ProjectTreeView::SetFollowsDocument(bool on) {
  follows_ = on;
  if (on) followTimer_.start();
}

void ProjectTreeView::FollowActiveDocument() {
  if (IsDialogOpen()) return followTimer_.start();  // the files that are chosen there go into the selected node
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  if (!follows_ || workbench_.documents.phase == ProgramPhase::TakingDown || !document) return;
  const Element* file = workbench_.project.FindProjectFile(GetDocumentFileName(*document));
  // Nodes that the user has folded stay so.
  for (const Element* node = file ? NodeTree::Owner(*file) : nullptr; node; node = NodeTree::Owner(*node))
    if (!IsExpanded(*node)) file = nullptr;
  if (file)
    Select(*file);
  else
    setCurrentItem(nullptr);
}

}  // namespace vexlor
