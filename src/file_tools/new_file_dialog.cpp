/*
 * Lets the user pick an empty unit or a template, shown by category as icons or as a table. Fill
 * gathers the entries of the chosen tab and Sort orders them and rebuilds the model from them, so
 * that row n of the model is entry n of the list. Both views share the model and the selection,
 * and Chosen reads the result by the current row. The sort order and view style are stored after
 * each dialog, whether it was accepted or not, while the last category is kept only as long as the
 * program runs.
 */
#include "file_tools/new_file_dialog.h"

#include <QDialogButtonBox>
#include <QStandardItemModel>
#include <algorithm>

#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/settings_set.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/file_icon.h"
#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The numbers are stored and are also the positions in the context menu, so the order can't be
// changed on one side alone.
enum ViewStyle { LargeIcons, SmallIcons, List, Details };
// The same holds here, and these are also the columns of the table and the rows of the orders in
// Sort.
enum SortType { ByName, ByDescription, ByAuthor };

// Entries of templates point into the list passed in, so that list must not change while the
// dialog is open.
class NewFileDialog : public QDialog {
 public:
  NewFileDialog(QWidget* owner, const TEditorProps& props, const NewTemplates& templates)
      : QDialog(owner), props_(props), templates_(templates) {
    setObjectName(u"NewTemplateDlg"_s);
    categories_ = new QTabBar;
    categories_->setExpanding(false);
    // Always the first tab, and Fill knows it by that position. It gets no tab data.
    categories_->addTab(u"空ユニット"_s);
    std::vector<std::string> names;
    // One tab for each category, in the order in which they first turn up.
    for (const NewTemplate& each : templates.all)
      if (std::ranges::find(names, each.category) == names.end()) {
        names.push_back(each.category);
        // The label has its ampersands escaped so that they don't turn into shortcuts; the tab
        // data keeps the true name for comparing.
        categories_->addTab(ToUnicode(EscapeAmpersands(each.category)));
        categories_->setTabData(categories_->count() - 1, ToUnicode(each.category));
      }
    for (int i = 0; i < categories_->count(); ++i)
      if (categories_->tabData(i).toString() == LastCategory()) categories_->setCurrentIndex(i);
    // Connected only after the start tab is set, since Fill needs the model and the views, which
    // don't exist yet.
    connect(categories_, &QTabBar::currentChanged, this, [this] { Fill(); });

    model_.setHorizontalHeaderLabels({u"名前"_s, u"説明"_s, u"作者"_s});
    icons_ = new QListView;
    icons_->setModel(&model_);
    icons_->setMovement(QListView::Static);
    icons_->setResizeMode(QListView::Adjust);
    icons_->setWrapping(true);
    details_ = new QTreeView;
    details_->setModel(&model_);
    details_->setRootIsDecorated(false);
    // With one selection for both, changing the view keeps the chosen entry. It has to come after
    // setModel, which gives a view a new selection of its own.
    details_->setSelectionModel(icons_->selectionModel());
    details_->header()->setSectionsClickable(true);
    connect(details_->header(), &QHeaderView::sectionClicked, this, [this](int section) { Sort(section); });
    views_ = new QStackedWidget;
    for (QAbstractItemView* view :
         {static_cast<QAbstractItemView*>(icons_), static_cast<QAbstractItemView*>(details_)}) {
      view->setEditTriggers(QAbstractItemView::NoEditTriggers);
      view->setContextMenuPolicy(Qt::CustomContextMenu);
      connect(view, &QAbstractItemView::doubleClicked, this, [this] { Choose(); });
      // The place is given in the coordinates of the viewport, not of the view, whose header would
      // shift the menu.
      connect(view, &QWidget::customContextMenuRequested, this,
              [=, this](QPoint place) { ShowMenu(view->viewport()->mapToGlobal(place)); });
      // The icons become page 0 and the table page 1; Show relies on that.
      views_->addWidget(view);
    }

    auto* buttons = new QDialogButtonBox(this);
    buttons->addButton(u"OK"_s, QDialogButtonBox::AcceptRole)->setDefault(true);
    buttons->addButton(u"キャンセル"_s, QDialogButtonBox::RejectRole);
    connect(buttons, &QDialogButtonBox::accepted, this, [this] { Choose(); });
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(categories_);
    rows->addWidget(views_);
    rows->addWidget(buttons);
    SetDialogFont(*this);
    ApplyForceColorTabControls(*this);
    ApplyForceWhiteSpace(*this);
    resize(520, 400);

    // Stored numbers may be out of range, and this one is used as an index in Sort. It must be set
    // before Fill, which sorts by it.
    sort_ = std::clamp(state_.ReadInteger(section, "SortType", ByName), int(ByName), int(ByAuthor));
    Show(std::clamp(state_.ReadInteger(section, "ViewStyle", LargeIcons), int(LargeIcons), int(Details)));
    Fill();
    details_->setColumnWidth(0, 150);
    details_->setColumnWidth(1, 200);
  }

  // Works after the dialog has been closed, as the widgets are still there.
  void KeepView() {
    LastCategory() = categories_->tabData(categories_->currentIndex()).toString();
    StoreRemembered([this] {
      state_.WriteInteger(section, "SortType", sort_);
      state_.WriteInteger(section, "ViewStyle", style_);
    });
  }

  // Needs a current row. Choose sees to that before it accepts.
  const NewFileEntry& Chosen() const { return entries_[icons_->currentIndex().row()]; }

 private:
  static constexpr const char* section = "NewTemplateDlg";

  // The next dialog begins where this one was left.
  static QString& LastCategory() {
    static QString category;
    return category;
  }

  // With nothing selected, as in an empty list, OK and a double click do nothing and the dialog
  // stays open.
  void Choose() {
    if (icons_->selectionModel()->hasSelection()) accept();
  }

  void Fill() {
    const QString category = categories_->tabData(categories_->currentIndex()).toString();
    const bool empty = categories_->currentIndex() == 0;
    setWindowTitle(u"新規作成 - "_s + (empty ? u"空ユニット"_s : category));
    // The rows go before the entries: that makes the current index invalid, so Sort doesn't take
    // an old row for a place in the new list.
    model_.removeRows(0, model_.rowCount());
    entries_.clear();
    if (empty) entries_ = EmptyUnits(props_);
    for (const NewTemplate& each : templates_.all)
      if (!empty && each.category == FromUnicode(category))
        entries_.push_back({each.name, each.description, each.author, each.iconFile, &each});
    // Fills the model as well, so entries are never shown unsorted.
    Sort(sort_);
  }

  // Orders the entries by a column and builds the rows anew, keeping the chosen entry chosen.
  // Choosing the same column again doesn't turn the order around.
  void Sort(int type) {
    // Enter at once makes a plain text, however the list is sorted.
    const QModelIndex current = icons_->currentIndex();
    // A copy, because sorting moves the entries about.
    const NewFileEntry chosen = current.isValid() ? Chosen() : NewFileEntry{".*"};
    sort_ = type;
    using Field = std::string NewFileEntry::*;
    // Each row begins with the field to sort by, and the other two decide between equal ones: by
    // author, entries of one author follow by name, then by description.
    static constexpr Field orders[][3] = {{&NewFileEntry::name, &NewFileEntry::description, &NewFileEntry::author},
                                          {&NewFileEntry::description, &NewFileEntry::name, &NewFileEntry::author},
                                          {&NewFileEntry::author, &NewFileEntry::name, &NewFileEntry::description}};
    std::ranges::stable_sort(entries_, [&](const NewFileEntry& a, const NewFileEntry& b) {
      for (const Field field : orders[type])
        if (const int order = CompareMBCSNoCase(a.*field, b.*field)) return order < 0;
      return false;
    });
    model_.removeRows(0, model_.rowCount());
    const QIcon plain = style()->standardIcon(QStyle::SP_FileIcon);
    for (const NewFileEntry& entry : entries_) {
      QIcon icon = plain;
      if (!entry.iconFile.empty() && FileExists(entry.iconFile)) {
        icon = QIcon();
        // Both sizes go into one icon, as the large view draws 32 pixels and the others 16.
        for (const int size : {16, 32}) icon.addPixmap(GetFileIcon(entry.iconFile, size));
      }
      model_.appendRow({new QStandardItem(icon, ToUnicode(entry.name)), new QStandardItem(ToUnicode(entry.description)),
                        new QStandardItem(ToUnicode(entry.author))});
    }
    // The name alone isn't enough, as two templates may share it; the source tells them apart.
    const auto found = std::ranges::find_if(entries_, [&](const NewFileEntry& entry) {
      return entry.name == chosen.name && entry.source == chosen.source;
    });
    // Falls back to the first row, as in a category of templates, where there is no ".*". In an
    // empty list that row doesn't exist, and nothing is selected.
    const auto row = found == entries_.end() ? 0 : found - entries_.begin();
    icons_->selectionModel()->setCurrentIndex(model_.index(static_cast<int>(row), 0),
                                              QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
  }

  void Show(int style) {
    style_ = style;
    icons_->setViewMode(style == LargeIcons ? QListView::IconMode : QListView::ListMode);
    icons_->setFlow(style == List ? QListView::TopToBottom : QListView::LeftToRight);
    icons_->setWrapping(true);
    icons_->setIconSize(style == LargeIcons ? QSize(32, 32) : QSize(16, 16));
    // The cells grow with the font but have a least size. With a line of 16 pixels, large icons
    // get 80 by 64 and small ones 112 by 22.
    const int line = fontMetrics().height();
    icons_->setGridSize(style == LargeIcons ? QSize(std::max(80, 4 * line), std::max(64, 38 + line))
                                            : QSize(std::max(110, 7 * line), std::max(22, line + 4)));
    // False is page 0, the icons, and true is page 1, the table.
    views_->setCurrentIndex(style == Details);
    views_->currentWidget()->setFocus();  // letters choose a kind
  }

  void ShowMenu(QPoint place) {
    QMenu menu;
    // Makes a group of items of which the chosen one is checked. The position of a caption is the
    // number passed to the method, so the captions must stand in the order of the enum.
    const auto group = [&](int chosen, std::initializer_list<QString> captions, void (NewFileDialog::*apply)(int)) {
      int index = 0;
      for (const QString& caption : captions) {
        // Takes the index by value: the variable counts on and is gone by the time an item is
        // picked.
        QAction* action = menu.addAction(caption, this, [=, this] { (this->*apply)(index); });
        action->setCheckable(true);
        action->setChecked(index++ == chosen);
      }
    };
    group(style_, {u"大きいアイコンで表示(&L)"_s, u"小さいアイコンで表示(&S)"_s, u"一覧表示(&I)"_s, u"詳細表示(&D)"_s},
          &NewFileDialog::Show);
    menu.addSeparator();
    group(sort_, {u"名前順(&N)"_s, u"コメント順(&E)"_s, u"作者順(&A)"_s}, &NewFileDialog::Sort);
    menu.exec(place);
  }

  const TEditorProps& props_;
  const NewTemplates& templates_;
  // Read when the dialog opens and written in KeepView.
  RegistryIniFile state_{RememberedKey("Appearance")};
  QTabBar* categories_;
  QStackedWidget* views_;
  QListView* icons_;
  QTreeView* details_;
  QStandardItemModel model_;
  std::vector<NewFileEntry> entries_;  // as shown
  int style_ = LargeIcons, sort_ = ByName;
};

}  // namespace

// Lists what can be made without a template: first ".*", for which the extension is asked later,
// then the known extensions. None has a source, and that is how the caller tells them from
// templates.
std::vector<NewFileEntry> EmptyUnits(const TEditorProps& props) {
  std::vector<NewFileEntry> entries = {{".*", FromUnicode(u"<汎用>"), "-"}};
  for (const std::string& extension : props.CoderProp.FileExtList) {
    if (Trim(extension).empty()) continue;
    std::string description = FromUnicode(u"<汎用>");
    if (const auto* kind = dynamic_cast<const TVXFountain*>(props.FountainByExt(extension))) {
      // Without a caption the extension serves, less its dot: ".abc" gives "ABC". The word behind
      // it says whether this is a header, a source, or a plain file of a kind that has no headers.
      description = kind->Caption.empty() ? UpperAscii(extension.substr(1)) : kind->Caption;
      description += FromUnicode(!kind->HasHeader                  ? u" ファイル"
                                 : kind->HeaderExts.Has(extension) ? u" ヘッダ"
                                                                   : u" ソース");
    }
    entries.push_back({extension, description, "-"});
  }
  return entries;
}

std::optional<NewFileEntry> AskNewFile(QWidget* owner, const TEditorProps& props, const NewTemplates& templates) {
  NewFileDialog dialog(owner, props, templates);
  const bool accepted = dialog.exec() == QDialog::Accepted;
  // Before the answer is looked at, so sorting and view are kept after a cancel, too.
  dialog.KeepView();
  if (!accepted) return {};
  // Returned as a copy, since the dialog goes away here. Its source still points into the list of
  // templates, so it holds only until that list changes.
  return dialog.Chosen();
}

}  // namespace vexlor
