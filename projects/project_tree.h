#pragma once

#include <QTimer>
#include <QTreeWidget>
#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

#include "projects/node_tree.h"
#include "workbench/workbench.h"

namespace vexlor {

class Files;

// The side panel's tree of the project's nodes and files. What is below a node is made when the node is opened, so
// that a large project shows at once.
class ProjectTreeView : public QTreeWidget, public ProjectTree {
 public:
  ProjectTreeView(Workbench& workbench, Files& files);
  ~ProjectTreeView() override;

  // Shows what the project holds now, with these nodes open.
  void Rebuild(const std::vector<std::string>& expanded);
  std::vector<std::string> ExpandedPaths() const;
  void Expand(const std::vector<std::string>& paths);

  // Into the selected node, or that of the selected file, else the first. Returns how many came new.
  int AddFiles(const std::vector<std::string>& names);
  // Shows the files of the project with their nodes, and removes those that the user chooses.
  bool RemoveFiles();
  void AddFile(const std::string& fileName) override { AddFiles({fileName}); }
  void ShowFile(const std::string& fileName) override;
  bool IsExpanded(const TORVConfigElement& node) const override { return expanded_.contains(&node); }

  // Lets the user see and change what is kept for a file; true when something may have changed.
  std::function<bool(TORVConfigElement& file)> EditProperties;

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void startDrag(Qt::DropActions actions) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  using Element = TORVConfigElement;
  class Item;
  Element* ElementOf(const QTreeWidgetItem* item) const;
  Element* Selected() const { return ElementOf(currentItem()); }
  // The selected node, or that of the selected file; null without a selection.
  Element* SelectedNode() const;
  QTreeWidgetItem* AddItem(QTreeWidgetItem* parent, Element& element);
  void Fill(QTreeWidgetItem& item);
  // Makes the items down to the element's; null when it isn't in the project.
  QTreeWidgetItem* ItemOf(const Element& element);
  void Select(const Element& element);
  // Runs a change of the nodes, tells why one isn't possible, and shows the result.
  void Change(const QString& failure, const std::function<Element*()>& change);

  void Open(Element& file);
  void OpenAll(bool foldedToo);
  void CloseAll(bool foldedOnly);
  std::vector<Element*> Collect(Element* node, bool foldedToo) const;
  void AskNewNode();
  void AskNewName(Element& node);
  void ToggleFlag(Element& node, const char* flag);
  void ImportFolder(Element& node);
  void AddSettingsMenus(QMenu& menu, Element& node);
  bool MayDrop(const QDropEvent& event) const;
  void FollowActiveDocument();

  Workbench& workbench_;
  Files& files_;
  NodeTree nodes_;
  std::unordered_set<const Element*> expanded_;
  QTimer followTimer_;
  bool follows_ = true;  // the selection goes with the active document
};

}  // namespace vexlor
