#pragma once

#include <QIcon>
#include <QSortFilterProxyModel>
#include <QStandardItem>
#include <QTreeView>
#include <functional>
#include <set>

class QLineEdit;

namespace vexlor {

class TAction;

enum CommandRole {
  CommandNameRole = Qt::UserRole + 1,
  FilterTextRole,  // what a filter looks at
};

// A caption without the marks of access keys.
QString WithoutMarks(const QString& caption);
// Category, caption and name: what a filter finds a command by.
QString CommandFilterText(const TAction& command);
// Its picture, or room for one, so that captions stand below one another.
QIcon CommandIcon(const TAction& command);
// A row with the command's caption and picture.
QStandardItem* NewCommandRow(const TAction& command);
// One for a command of which nothing is known but the name.
QStandardItem* NewMissingCommandRow(const QString& name);

// The commands that a page offers: without those that have their place already, and only what has all words of the
// filter. The model below keeps them in their order.
class TFrActionList : public QSortFilterProxyModel {
 public:
  // A row that the user changes stays, whatever the filter makes of it then.
  TFrActionList() { setDynamicSortFilter(false); }

  void SetTaken(std::set<QString> names);
  void SetFilterText(const QString& text);

 protected:
  bool filterAcceptsRow(int row, const QModelIndex& parent) const override;

 private:
  std::set<QString> taken_;
  QStringList words_;
};

// Selects a row as soon as the keyboard comes to it.
class RowsView : public QTreeView {
 public:
  RowsView();

 protected:
  void focusInEvent(QFocusEvent* event) override;
};

// Shows such a list, with a field for the filter below it.
class CommandListView : public QWidget {
 public:
  explicit CommandListView(QAbstractItemModel& commands);

  TFrActionList& Commands() { return commands_; }
  QTreeView& List() { return *list_; }
  QModelIndex Selected() const;
  void Select(int row);  // the last one when there are fewer
  // For the popup menu and the keys of the list; they are ready before the filter's own.
  QAction* AddAction(const QString& caption, const QKeySequence& key, std::function<void()> run);
  QAction* FilterAction() { return showFilter_; }

  std::function<void()> OnSelect;
  std::function<void()> OnOpen;  // double click or Enter, in the filter, too

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  void ShowFilter(bool on);
  bool KeyDown(int key, bool inFilter);

  TFrActionList commands_;
  QTreeView* list_;
  QWidget* filterPanel_;
  QLineEdit* filter_;
  QAction* showFilter_;
};

}  // namespace vexlor
