#pragma once

#include <QStandardItemModel>
#include <QWidget>
#include <functional>
#include <vector>

class QAction;
class QTreeView;

namespace vexlor {

class CommandListView;
class MenuTree;

// Above what a menu or the tool bar holds, below what can be put there.
class ArrangeView : public QWidget {
 public:
  // `offered` holds a row for each command, and perhaps one for a line and for a new menu. `before` stands at the left
  // of the label.
  ArrangeView(QStandardItemModel& offered, QWidget* before, const QString& label, const QString& removeHint,
              bool renamable);

  MenuTree* Tree() const { return tree_; }
  void SetTree(MenuTree& tree);
  // The numbers of the selected entry and those above it: where the user is, for a tree that is loaded anew.
  std::vector<int> Place() const;
  void SetPlace(const std::vector<int>& place);
  CommandListView& Offered() { return *offered_; }
  std::function<void()> OnChange;  // the user has changed the tree

 private:
  QStandardItem* Selected() const;
  void Select(const QStandardItem& entry);
  void Add();
  void Remove();
  void Move(int step);
  void Rename();
  void RecoverName();
  void UpdateActions();

  QStandardItemModel& rows_;
  const bool renamable_;
  MenuTree* tree_ = nullptr;
  QTreeView* view_;
  CommandListView* offered_;
  QAction *up_, *down_, *remove_, *rename_, *recover_, *add_;
};

}  // namespace vexlor
