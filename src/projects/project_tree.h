#pragma once

#include <QTimer>
#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

#include "controls/side_tree.h"
#include "projects/node_tree.h"
#include "workbench/workbench.h"

namespace vexlor {

class Files;

// The side panel's tree of the project's nodes and files. What is below a node is made when the node is opened, so
// that a large project shows at once.
//   project_tree.cpp  its items, and what comes into the project and leaves it
//   tree_menu.cpp     the menu of the right mouse button
//   tree_drag.cpp     dragging within the tree, and into it
class ProjectTreeView : public SideTree, public ProjectTree {
 public:
  using Element = TORVConfigElement;
  ProjectTreeView(Workbench& workbench, Files& files);
  ~ProjectTreeView() override;

  // Shows what the project holds now, with these nodes open.
  void Rebuild(const std::vector<std::string>& expanded);
  std::vector<std::string> ExpandedPaths() const;
  void Expand(const std::vector<std::string>& paths);
  // Whoever changes nodes or files does it in here: the tree shows nothing meanwhile, and then the result, which the
  // function returns to have it selected. Why a change isn't possible is told under the caption; without one it is
  // raised again.
  void Change(const QString& failure, const std::function<Element*()>& change);

  // Into the selected node, or that of the selected file, else the first. Returns how many came new. For each new
  // script the user is asked whether it is to be a macro of the project; an answer for all stands there afterwards.
  int AddFiles(const std::vector<std::string>& names, int* macroAnswer = nullptr);
  // Files or whole nodes.
  void Remove(const std::vector<Element*>& elements);
  // Shows the files of the project with their nodes, and removes those that the user chooses.
  bool RemoveFiles();
  void Clear() override;
  void AddFile(const std::string& fileName) override { AddFiles({fileName}); }
  void ShowFile(const std::string& fileName) override;
  bool IsExpanded(const Element& node) const override { return expanded_.contains(&node); }

  // Null when something else is selected.
  Element* SelectedFile() const {
    Element* const selected = Selected();
    return selected && NodeTree::IsFile(*selected) ? selected : nullptr;
  }

  // The selection goes with the active document.
  bool FollowsDocument() const { return follows_; }
  void SetFollowsDocument(bool on);

  // Lets the user see and change what is kept for a file; true when something may have changed.
  std::function<bool(Element& file)> EditProperties;

 protected:
  bool IsOnTheWay(const QTreeWidgetItem& item) const override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void startDrag(Qt::DropActions actions) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dragLeaveEvent(QDragLeaveEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  class Item;
  Element* ElementOf(const QTreeWidgetItem* item) const;
  Element* Selected() const { return ElementOf(currentItem()); }
  // The selected node, or that of the selected file; null without a selection.
  Element* SelectedNode() const;
  void AddItems(QTreeWidgetItem& parent, const std::vector<Element*>& elements);
  void Fill(QTreeWidgetItem& item);
  // Makes the items down to the element's; null when it isn't in the project.
  QTreeWidgetItem* ItemOf(const Element& element);
  void Select(const Element& element);
  void ShowNodes(const std::unordered_set<const Element*>& open);
  void AskForMacros(const std::vector<std::string>& files, int* answer);
  void FollowActiveDocument();

  void Open(Element& file);
  void OpenAsUsual(Element& file);
  // Reads the files that aren't open; a node may want them write-protected.
  void OpenAll(bool foldedToo);
  void CloseAll(bool foldedOnly);
  std::vector<Element*> Collect(Element* node, bool foldedToo) const;
  void AskNewNode();
  void AskNewName(Element& node);
  void ToggleFlag(Element& node, const char* flag);
  void ImportFolder(Element& node);
  void AskToRemove(Element& element);
  void AddSettingsMenus(QMenu& menu, Element& node, bool enabled);
  void MoveNode(Element* parent, Element& node, int place);

  struct Drop {
    const QTreeWidgetItem* item = nullptr;
    enum Place { Into, Before, After } place = Into;
    bool operator==(const Drop&) const = default;
  };
  // Where the dragged things would go; false when they can't.
  bool FindDrop(const QDropEvent& event, Drop& drop) const;
  void ShowDrop(const Drop& drop);
  void DropFiles(std::vector<std::string> names);
  void ScrollToMouse();

  Workbench& workbench_;
  Files& files_;
  NodeTree nodes_;
  std::unordered_set<const Element*> expanded_;
  int changes_ = 0;  // a menu or dialog that was open meanwhile may hold nodes that are gone
  QTimer followTimer_;
  bool follows_ = true;
  Drop drop_;
  Element* dragged_ = nullptr;  // the selection may change meanwhile
  QTimer dragTimer_;
};

}  // namespace vexlor
