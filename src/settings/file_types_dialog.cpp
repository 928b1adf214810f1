/*
 * Lists the known extensions with a check mark for those that the program is registered for, and
 * brings the desktop into line when the user accepts. Extensions that share a desktop type are
 * checked and unchecked together, by mouse or by the space key. The marks are plain widget state
 * until accept compares them with what is registered at that moment.
 */
#include "settings/file_types_dialog.h"

#include "controls/dialog_buttons.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/file_types.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Documents and projects are registered under separate names, so each group can be compared and
// taken back on its own.
constexpr char Documents[] = "Vexlor.DocumentFile", Projects[] = "Vexlor.ProjectFile";
enum Column { ExtensionColumn, KindColumn };
constexpr int TypeRole = Qt::UserRole;  // the desktop's name of the type

void Register(const Extensions& now, const Extensions& wanted, const char* progId, const char* description,
              const char* arguments) {
  // Gives the members of the second list that the first one lacks.
  const auto missingIn = [](const Extensions& all, const Extensions& some) {
    Extensions missing;
    for (const std::string& each : some)
      if (std::ranges::find(all, each) == all.end()) missing.push_back(each);
    return missing;
  };
  // Just the differences are written: with ".c" and ".h" registered and ".c" and ".cpp" wanted,
  // ".cpp" is added, ".h" is removed and ".c" isn't touched.
  const Extensions added = missingIn(now, wanted), removed = missingIn(wanted, now);
  // An empty list skips its call. If adding fails, nothing is removed any more.
  if ((!added.empty() && !RegisterFileTypes(added, GetProgramFileName(), arguments, "", description, progId)) ||
      (!removed.empty() && !UnregisterFileTypes(removed, progId)))
    throw Exception(FromUnicode(u"関連付けを書き込めませんでした。"));
}

}  // namespace

TVexlorFileTypesForm::TVexlorFileTypesForm(const TEditorProps& props, QWidget* owner) : QDialog(owner) {
  setObjectName(u"VexlorFileTypesForm"_s);
  setWindowTitle(u"Vexlor - アプリケーション関連付け"_s);
  list_ = new QTreeWidget;
  list_->setObjectName(u"FileTypesListView"_s);
  list_->setHeaderLabels({u"拡張子"_s, u"種別"_s});
  list_->setRootIsDecorated(false);
  list_->setUniformRowHeights(true);
  list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
  list_->installEventFilter(this);
  // An extension has one row. As emplace keeps an entry that exists, the first kind that claims an
  // extension names it, and ".txt" gets the plain text label just if no kind has claimed it.
  std::map<std::string, std::string> kinds;
  for (const TVXFountain* kind : EnumerateFountains(props))
    for (const std::string& extension : kind->FileExtList) kinds.emplace(extension, kind->Caption);
  kinds.emplace(".txt", FromUnicode(u"テキスト"));  // which has no colours of its own
  Extensions all;
  for (const auto& [extension, kind] : kinds) all.push_back(extension);
  const Extensions registered = RegisteredFileTypes(all, Documents);
  for (const auto& [extension, kind] : kinds) {
    auto* item = new QTreeWidgetItem(list_, {ToUnicode(extension), ToUnicode(kind)});
    item->setData(ExtensionColumn, TypeRole, ToUnicode(FileTypeOf(extension)));
    item->setCheckState(ExtensionColumn, std::ranges::count(registered, extension) ? Qt::Checked : Qt::Unchecked);
  }
  // Sorting is turned on after filling, so rows don't move while they are being added.
  list_->setSortingEnabled(true);
  list_->sortByColumn(ExtensionColumn, Qt::AscendingOrder);
  list_->setColumnWidth(ExtensionColumn, 150);
  // Connected after the rows have got their marks, so that filling the list doesn't run
  // SetChecked.
  connect(list_, &QTreeWidget::itemChanged, this,
          [this](QTreeWidgetItem* item) { SetChecked(*item, item->checkState(ExtensionColumn) == Qt::Checked); });
  projects_ = new QCheckBox(u"プロジェクトファイル\".QZP\"と関連付ける(&E)"_s);
  projects_->setObjectName(u"FileTypeQZPCBox"_s);
  projects_->setChecked(IsFileTypeRegistered(".qzp", Projects));
  auto* layout = new QVBoxLayout(this);
  layout->addWidget(list_);
  layout->addWidget(projects_);
  layout->addWidget(MakeDialogButtons(*this));
  list_->setFocus();
  resize(490, 440);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
}

// The desktop has one program for a type, however many extensions this has.
void TVexlorFileTypesForm::SetChecked(QTreeWidgetItem& item, bool on) {
  // Setting a mark emits itemChanged, which would call this method again for each row it changes.
  const QSignalBlocker quiet(list_);
  const QVariant type = item.data(ExtensionColumn, TypeRole);
  for (int i = 0; i < list_->topLevelItemCount(); ++i)
    if (QTreeWidgetItem* each = list_->topLevelItem(i); each->data(ExtensionColumn, TypeRole) == type)
      each->setCheckState(ExtensionColumn, on ? Qt::Checked : Qt::Unchecked);
  list_->viewport()->update();
}

// Space turns all selected ones over with the first of them.
bool TVexlorFileTypesForm::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Space)
    return QDialog::eventFilter(object, event);
  // Returning true keeps the list from also handling the key, which would turn the current row
  // over a second time.
  const QList<QTreeWidgetItem*> selected = list_->selectedItems();
  if (selected.isEmpty()) return true;
  // The first row decides for the whole selection: if it is unchecked, the selected rows become
  // checked, whatever they were before.
  const bool on = selected[0]->checkState(ExtensionColumn) != Qt::Checked;
  for (QTreeWidgetItem* item : selected) SetChecked(*item, on);
  return true;
}

void TVexlorFileTypesForm::accept() {
  // Gathers the rows as they stand: all is what to ask the desktop about, wanted the checked part
  // of it.
  Extensions all, wanted;
  for (int i = 0; i < list_->topLevelItemCount(); ++i) {
    const QTreeWidgetItem& item = *list_->topLevelItem(i);
    all.push_back(FromUnicode(item.text(ExtensionColumn)));
    if (item.checkState(ExtensionColumn) == Qt::Checked) wanted.push_back(all.back());
  }
  // The registered types are read anew here, as they may have changed while the dialog was open.
  // The dialog closes just if both groups were written, so after a failure the user can try again.
  const bool stored = Guard([&] {
    Register(RegisteredFileTypes(all, Documents), wanted, Documents, "Vexlor - Document File", "%1 %*");
    // An unchecked box gives an empty wanted list, which makes Register remove the extension if it
    // is there.
    Register(RegisteredFileTypes({".qzp"}, Projects), projects_->isChecked() ? Extensions{".qzp"} : Extensions(),
             Projects, "Vexlor - Project File", "%1");
  });
  if (stored) QDialog::accept();
}

void ForgetAllFileTypes() {
  // "No" is the default button, so a hasty Enter changes nothing.
  if (ShowMessageBox(FromUnicode(u"すべての関連付けを抹消しようとしています。\nよろしいですか？"),
                     FromUnicode(u"関連付け"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
    return;
  if (!ForgetFileTypes({Documents, Projects})) throw Exception(FromUnicode(u"関連付けを書き込めませんでした。"));
}

}  // namespace vexlor
