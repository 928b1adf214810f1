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
  // Where the user is, for a tree that is loaded anew. An entry is known by its number and those of the menus it is in.
  using Path = std::vector<int>;
  struct Place {
    Path selected;
    std::vector<Path> open;  // menus, the outer ones first
    int scrolled = 0;
  };
  Place GetPlace() const;
  void SetPlace(const Place& place);
  CommandListView& Offered() { return *offered_; }
  std::function<void()> OnChange;  // the user has changed the tree

 private:
  static Path PathOf(const QStandardItem* entry);
  const QStandardItem* EntryAt(const Path& path) const;  // or as far as the path leads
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
