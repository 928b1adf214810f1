/*
 * Makes list rows for commands and shows them in a view that can be filtered. Each row carries the
 * command's name and a search text in its roles; the proxy model reads these to hide taken
 * commands and those that don't match the filter's words. The view feeds the filter field's text
 * to the proxy and reports selection and opening through OnSelect and OnOpen. Keys of both the
 * list and the filter field pass through one event filter.
 */
#include "settings/command_list.h"

#include "controls/menu_images.h"
#include "foundation/text_helpers.h"
#include "platform/actions.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

QString WithoutMarks(const QString& caption) {
  return ToUnicode(RemoveAmpersands(FromUnicode(caption)));
}

QString CommandFilterText(const TAction& command) {
  return command.Category() + u' ' + WithoutMarks(command.Caption()) + u' ' + ToUnicode(command.Name());
}

static QIcon NoIcon() {
  // Made once and shared. It is transparent but 16 by 16, so it takes up the room of a picture.
  static const QIcon none = [] {
    QPixmap picture(16, 16);
    picture.fill(Qt::transparent);
    return QIcon(picture);
  }();
  return none;
}

QIcon CommandIcon(const TAction& command) {
  const QIcon icon = MenuImages::Get().Icon(command.ImageIndex());
  return icon.isNull() ? NoIcon() : icon;
}

QStandardItem* NewCommandRow(const TAction& command) {
  auto* row = new QStandardItem(WithoutMarks(command.Caption()));
  row->setIcon(CommandIcon(command));
  row->setData(ToUnicode(command.Name()), CommandNameRole);
  row->setData(CommandFilterText(command), FilterTextRole);
  return row;
}

QStandardItem* NewMissingCommandRow(const QString& name) {
  auto* row = new QStandardItem(name);
  row->setIcon(NoIcon());
  row->setForeground(Qt::gray);
  row->setToolTip(u"このコマンドは、現在読み込まれていません。"_s);
  row->setData(name, CommandNameRole);
  // With no caption or category known, a filter can find this row only by its name.
  row->setData(name, FilterTextRole);
  return row;
}

void TFrActionList::SetTaken(std::set<QString> names) {
  taken_ = std::move(names);
  invalidateFilter();
}

void TFrActionList::SetFilterText(const QString& text) {
  // With Unicode properties the full-width space of Japanese input separates words as well.
  static const QRegularExpression spaces(u"\\s+"_s, QRegularExpression::UseUnicodePropertiesOption);
  // Blank text gives no words, and a row then passes the word test.
  words_ = text.split(spaces, Qt::SkipEmptyParts);
  invalidateFilter();
}

bool TFrActionList::filterAcceptsRow(int row, const QModelIndex& parent) const {
  const QModelIndex index = sourceModel()->index(row, 0, parent);
  if (taken_.contains(index.data(CommandNameRole).toString())) return false;
  const QString text = index.data(FilterTextRole).toString();
  // The words may stand in any order and in different parts: one can match the category and
  // another the name.
  return std::ranges::all_of(words_, [&](const QString& word) { return text.contains(word, Qt::CaseInsensitive); });
}

RowsView::RowsView() {
  setHeaderHidden(true);
  setUniformRowHeights(true);
  setAllColumnsShowFocus(true);
  setEditTriggers(NoEditTriggers);
  setContextMenuPolicy(Qt::ActionsContextMenu);
}

void RowsView::focusInEvent(QFocusEvent* event) {
  QTreeView::focusInEvent(event);
  // Setting the current index again also selects it. A mouse click is left out, since it chooses a
  // row itself.
  if (event->reason() != Qt::MouseFocusReason && !selectionModel()->hasSelection()) setCurrentIndex(currentIndex());
}

CommandListView::CommandListView(QAbstractItemModel& commands) {
  commands_.setSourceModel(&commands);
  list_ = new RowsView;
  list_->setModel(&commands_);
  list_->setRootIsDecorated(false);
  list_->installEventFilter(this);

  filterPanel_ = new QWidget;
  filterPanel_->setObjectName(u"FilterPanel"_s);
  filter_ = new QLineEdit;
  filter_->setObjectName(u"FilterEd"_s);
  filter_->installEventFilter(this);
  auto* row = new QHBoxLayout(filterPanel_);
  row->setContentsMargins(2, 4, 4, 0);
  row->addWidget(new QLabel(u"ﾌｨﾙﾀ："_s));
  row->addWidget(filter_);
  filterPanel_->hide();
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  layout->setSpacing(0);
  layout->addWidget(list_);
  layout->addWidget(filterPanel_);

  // Has no function to run: the toggled signal does the work, so a click, the key and setChecked
  // all lead to ShowFilter.
  showFilter_ = AddAction(u"フィルタ(&F)"_s, Qt::Key_F3, {});
  showFilter_->setCheckable(true);
  showFilter_->setIcon(ProgramIcon(u"filter"_s));
  showFilter_->setToolTip(u"フィルタを表示"_s);
  connect(showFilter_, &QAction::toggled, this, [this](bool on) { ShowFilter(on); });
  connect(filter_, &QLineEdit::textChanged, this, [this](const QString& text) { commands_.SetFilterText(text); });
  connect(list_->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
    if (OnSelect) Guard(OnSelect);
  });
  connect(list_, &QTreeView::doubleClicked, this, [this] {
    if (OnOpen) Guard(OnOpen);
  });
}

QModelIndex CommandListView::Selected() const {
  const QModelIndexList rows = list_->selectionModel()->selectedRows();
  return rows.isEmpty() ? QModelIndex() : rows.front();
}

void CommandListView::Select(int row) {
  // Rows are counted as filtered. In an empty list the row becomes -1, which gives an invalid
  // index.
  list_->setCurrentIndex(commands_.index(std::min(row, commands_.rowCount() - 1), 0));
}

QAction* CommandListView::AddAction(const QString& caption, const QKeySequence& key, std::function<void()> run) {
  auto* action = new QAction(caption, this);
  action->setShortcut(key);
  // The key works only while the list has the focus, so the filter field needs KeyDown for F3.
  action->setShortcutContext(Qt::WidgetShortcut);
  if (run) connect(action, &QAction::triggered, this, [run = std::move(run)] { Guard(run); });
  list_->insertAction(showFilter_, action);
  return action;
}

void CommandListView::ShowFilter(bool on) {
  filterPanel_->setVisible(on);
  // Hiding the panel lifts the filter but keeps its text, which applies again when the panel
  // returns.
  commands_.SetFilterText(on ? filter_->text() : QString());
  if (on) filter_->selectAll();
  on ? filter_->setFocus() : list_->setFocus();
}

bool CommandListView::KeyDown(int key, bool inFilter) {
  if (key == Qt::Key_Return || key == Qt::Key_Enter) {  // which must not press the dialog's OK
    if (OnOpen && Selected().isValid()) Guard(OnOpen);
    return true;
  }
  // Escape closes the filter before the dialog.
  if (showFilter_->isChecked() && (key == Qt::Key_Escape || key == Qt::Key_F3)) {
    // Unchecking sends toggled, and ShowFilter then hides the panel and gives the list the focus.
    showFilter_->setChecked(false);
    return true;
  }
  // In the list the arrows are left to the view; from the filter they move the selection while
  // typing goes on.
  if (!inFilter || (key != Qt::Key_Up && key != Qt::Key_Down)) return false;
  const QModelIndex selected = Selected();
  const int last = commands_.rowCount() - 1;
  const bool down = key == Qt::Key_Down;
  // Up from row 0 stays at 0, and Select stops Down at the last row. With nothing selected, Down
  // starts at the first row and Up at the last.
  if (last >= 0) Select(selected.isValid() ? std::max(selected.row() + (down ? 1 : -1), 0) : down ? 0 : last);
  return true;
}

bool CommandListView::eventFilter(QObject* object, QEvent* event) {
  // True keeps the key from the widget and from the dialog; other events pass on.
  return event->type() == QEvent::KeyPress && KeyDown(static_cast<QKeyEvent*>(event)->key(), object == filter_);
}

}  // namespace vexlor
