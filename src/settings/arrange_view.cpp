/*
 * Lets the user arrange a menu tree in the upper view with entries taken from the list below it.
 * The code relies on an End entry closing each level: new entries go in before it or before the
 * selected one, and it is neither moved nor removed itself. The actions work on the current
 * selection and report a change through OnChange, while UpdateActions keeps their state in step
 * with both views. SetTree has to come before SetPlace, which uses the tree without a check.
 */
#include "settings/arrange_view.h"

#include "controls/input_query.h"
#include "controls/menu_images.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "settings/command_list.h"
#include "settings/menu_tree.h"

namespace vexlor {

ArrangeView::ArrangeView(QStandardItemModel& offered, QWidget* before, const QString& label, const QString& removeHint,
                         bool renamable)
    : rows_(offered), renamable_(renamable) {
  view_ = new RowsView;
  view_->setObjectName(u"EdPopupTreeView"_s);
  view_->setRootIsDecorated(renamable);
  auto* viewLabel = new QLabel(label);
  viewLabel->setBuddy(view_);
  auto* header = new QHBoxLayout;
  header->setSpacing(0);
  if (before) header->addWidget(before);
  header->addWidget(viewLabel, 1);
  offered_ = new CommandListView(offered);
  offered_->List().setObjectName(u"SelectableListView"_s);
  offered_->OnSelect = [this] { UpdateActions(); };
  offered_->OnOpen = [this] { Add(); };
  // A reset clears a Qt selection without a selectionChanged signal, so the add action has to be
  // checked here as well.
  connect(&offered_->Commands(), &QAbstractItemModel::modelReset, this, [this] { UpdateActions(); });
  auto* offeredLabel = new QLabel(u"選択可能な項目(&S):"_s);
  offeredLabel->setBuddy(&offered_->List());

  auto action = [this](const QString& caption, const QKeySequence& key, auto run) {
    auto* made = new QAction(caption, this);
    made->setShortcut(key);
    // The keys work only while the view itself has the focus, so Delete isn't taken from other
    // controls in the window.
    made->setShortcutContext(Qt::WidgetShortcut);
    connect(made, &QAction::triggered, this, [run = std::move(run)] { Guard(run); });
    view_->addAction(made);
    return made;
  };
  up_ = action(u"上へ移動(&A)"_s, Qt::ALT | Qt::Key_Up, [this] { Move(-1); });
  down_ = action(u"下へ移動(&B)"_s, Qt::ALT | Qt::Key_Down, [this] { Move(1); });
  action({}, {}, [] {})->setSeparator(true);
  remove_ = action(u"削除(&D)"_s, Qt::Key_Delete, [this] { Remove(); });
  rename_ = action(u"名前変更(&M)"_s, {}, [this] { Rename(); });
  recover_ = action(u"名前復元(&R)"_s, {}, [this] { RecoverName(); });
  add_ = offered_->AddAction(u"追加(&A)"_s, Qt::Key_Space, [this] { Add(); });

  auto* buttons = new QHBoxLayout;
  auto button = [&](const char* name, QAction* action, const QString& picture, const QString& hint) {
    action->setIcon(ProgramIcon(picture));
    action->setToolTip(hint);
    auto* made = new QToolButton;
    made->setObjectName(QString::fromLatin1(name));
    // The button takes its icon, hint and enabled state from the action, so UpdateActions needs to
    // change only the actions.
    made->setDefaultAction(action);
    made->setAutoRaise(true);
    buttons->addWidget(made);
  };
  buttons->addWidget(offeredLabel);
  buttons->addStretch();
  button("ItemAddBtn", add_, u"add"_s, u"選択された項目を追加"_s);
  button("ItemDelBtn", remove_, u"remove"_s, removeHint);
  button("ItemUpBtn", up_, u"move-up"_s, u"上へ移動"_s);
  button("ItemDownBtn", down_, u"move-down"_s, u"下へ移動"_s);

  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  layout->addLayout(header);
  layout->addWidget(view_, 1);
  layout->addLayout(buttons);
  layout->addWidget(offered_, 1);
  // There is no tree yet, so this disables moving and removing until SetTree is called and an
  // entry is selected.
  UpdateActions();
}

void ArrangeView::SetTree(MenuTree& tree) {
  if (tree_ != &tree) {
    tree_ = &tree;
    // setModel makes a new selection model and leaves the old one to the caller, so that is
    // deleted here. The connection has to be made again for the new one.
    QItemSelectionModel* before = view_->selectionModel();
    view_->setModel(&tree);
    delete before;
    connect(view_->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { UpdateActions(); });
  }
  UpdateActions();
}

ArrangeView::Path ArrangeView::PathOf(const QStandardItem* entry) {
  Path path;
  // Going up from the entry and inserting in front gives the outermost row first: the third entry
  // of a menu in row 1 has the path {1, 2}. Null gives an empty path.
  for (; entry; entry = entry->parent()) path.insert(path.begin(), entry->row());
  return path;
}

const QStandardItem* ArrangeView::EntryAt(const Path& path) const {
  const QStandardItem* entry = tree_->invisibleRootItem();
  for (int row : path)
    if (const QStandardItem* next = entry->child(row)) entry = next;
  return entry;
}

ArrangeView::Place ArrangeView::GetPlace() const {
  Place place{.selected = PathOf(Selected()), .open = {}, .scrolled = view_->verticalScrollBar()->value()};
  const auto addOpen = [&](auto& self, const QStandardItem& level) -> void {
    for (int row = 0; row < level.rowCount(); ++row) {
      const QStandardItem& entry = *level.child(row);
      // A closed menu is skipped with all that is in it. An open one is noted before its entries,
      // which gives the order that SetPlace expands them in.
      if (!view_->isExpanded(entry.index())) continue;
      place.open.push_back(PathOf(&entry));
      self(self, entry);
    }
  };
  if (tree_) addOpen(addOpen, *tree_->invisibleRootItem());
  return place;
}

void ArrangeView::SetPlace(const Place& place) {
  for (const Path& path : place.open) view_->expand(EntryAt(path)->index());
  // The layout is otherwise delayed, and the scroll bar would cut the value down to a range that
  // doesn't yet count the menus just opened.
  view_->doItemsLayout();
  view_->verticalScrollBar()->setValue(place.scrolled);
  if (const QStandardItem* entry = EntryAt(place.selected); entry != tree_->invisibleRootItem()) Select(*entry);
}

QStandardItem* ArrangeView::Selected() const {
  if (!tree_) return nullptr;
  const QModelIndexList selected = view_->selectionModel()->selectedRows();
  return selected.isEmpty() ? nullptr : tree_->itemFromIndex(selected.front());
}

void ArrangeView::Select(const QStandardItem& entry) {
  view_->setCurrentIndex(entry.index());
  view_->scrollTo(entry.index());
}

void ArrangeView::UpdateActions() {
  const QStandardItem* entry = Selected();
  // No selection is treated like the End entry: nothing to move, remove or rename. It also makes
  // hasName false, so the entry is read below only if there is one.
  const MenuEntry kind = entry ? MenuTree::Kind(*entry) : MenuEntry::End;
  for (QAction* action : {up_, down_, remove_}) action->setEnabled(kind != MenuEntry::End);
  const bool hasName = renamable_ && (kind == MenuEntry::Command || kind == MenuEntry::Submenu);
  rename_->setVisible(hasName);
  recover_->setVisible(hasName && kind == MenuEntry::Command && MenuTree::HasOwnCaption(*entry));
  add_->setEnabled(offered_->Selected().isValid());
}

void ArrangeView::Add() {
  const QModelIndex chosen = offered_->Selected();
  if (!tree_ || !chosen.isValid()) return;
  const int row = chosen.row();
  // The row is one of the shown list and has to be mapped to the model behind it, where the same
  // command may have another row.
  const QStandardItem& source = *rows_.itemFromIndex(offered_->Commands().mapToSource(chosen));
  const MenuEntry kind = MenuTree::Kind(source);
  std::string caption = FromUnicode(u"新しいサブメニュー");
  if (kind == MenuEntry::Submenu &&
      !ComboInputQuery(FromUnicode(u"サブメニューの新規作成"), FromUnicode(u"名前を入力してください。"), caption))
    return;

  QStandardItem* selected = Selected();
  // The new entry takes the row of the selected one: with row 2 selected it becomes row 2 and the
  // selected one row 3. A command is cloned, as a standard item can belong to only one model and
  // the original stays on offer.
  const QStandardItem& before = selected ? *selected : *tree_->EndMark();
  QStandardItem* entry = kind == MenuEntry::Command ? source.clone() : NewMenuEntry(kind);
  if (kind == MenuEntry::Submenu) tree_->SetCaption(*entry, ToUnicode(caption));
  MenuTree::Level(before).insertRow(before.row(), entry);
  view_->expand(entry->index());
  // Keeping the old selection makes entries added one after another stand in the order in which
  // they were added.
  Select(selected ? *selected : *entry);
  OnChange();
  if (kind == MenuEntry::Command) offered_->Select(row);  // the next one, so that several can be added in a row
}

void ArrangeView::Remove() {
  QStandardItem* entry = Selected();
  if (!entry || MenuTree::Kind(*entry) == MenuEntry::End) return;
  QStandardItem& level = MenuTree::Level(*entry);
  const int row = entry->row();
  level.removeRow(row);
  // The row now holds the entry that followed. There is one, since the End entry can't be removed.
  // The removed entry is deleted with its submenu, so its row was read before.
  Select(*level.child(row));
  OnChange();
}

void ArrangeView::Move(int step) {
  QStandardItem* entry = Selected();
  if (!entry) return;
  QStandardItem& level = MenuTree::Level(*entry);
  const int row = entry->row() + step;
  if (row < 0 || row >= level.rowCount() - 1) return;
  // The neighbour goes round the entry, which stays selected, and open if it is a menu.
  const QList<QStandardItem*> neighbour = level.takeRow(row);
  // Moving row 2 up takes row 1 out, the entry slips to 1, and the neighbour goes to 2. Moving it
  // down takes row 3 out and puts that at 2, which pushes the entry to 3.
  level.insertRow(entry->row() + (step < 0 ? 1 : 0), neighbour);
  view_->scrollTo(entry->index());
  OnChange();
}

void ArrangeView::Rename() {
  QStandardItem* entry = Selected();
  if (!entry) return;
  std::string caption = FromUnicode(tree_->Caption(*entry));
  if (!ComboInputQuery(FromUnicode(u"名前変更"), FromUnicode(u"名前を入力してください。"), caption)) return;
  tree_->SetCaption(*entry, ToUnicode(caption));
  // The selection hasn't changed and sends no signal, but the action for recovering the name may
  // have to appear.
  UpdateActions();
  OnChange();
}

void ArrangeView::RecoverName() {
  QStandardItem* entry = Selected();
  if (!entry) return;
  tree_->RecoverCaption(*entry);
  UpdateActions();
  OnChange();
}

}  // namespace vexlor
