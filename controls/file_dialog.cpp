/*
 * Shows the toolkit's file dialog for opening or saving, and keeps the choice in Files and
 * FilterIndex. Execute turns the filter, folder and present file name into the dialog's settings,
 * and runs it until a choice is accepted or the user gives up. When saving, the question about
 * replacing a file is asked here, after the dialog has closed. The functions at the end each wrap
 * one such dialog for callers that need only the names.
 */
#include "controls/file_dialog.h"

#include <QFileDialog>
#include <QFileIconProvider>
#include <QFileSystemModel>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The toolkit wants the masks, and only them, in brackets behind the description.
QStringList NameFilters(const std::string& filter) {
  // The filter is a row of pairs, description|masks. For example, 画像(*.png)|*.png;*.jpg becomes 画像
  // (*.png *.jpg); a last description without masks is dropped.
  QStringList filters;
  const QStringList parts = ToUnicode(filter).split(u'|');
  for (int i = 0; i + 1 < parts.size(); i += 2) {
    QString description = parts[i];
    if (int bracket = description.lastIndexOf(u'('); bracket > 0 && description.endsWith(u')'))
      description.truncate(bracket);
    QStringList masks = parts[i + 1].split(u';', Qt::SkipEmptyParts);
    // As a wildcard, *.* matches only names with a dot, while * also finds files without an
    // extension.
    masks.replaceInStrings(QRegularExpression(QStringLiteral("^\\*\\.\\*$")), QStringLiteral("*"));
    filters << u"%1 (%2)"_qs.arg(description.trimmed(), masks.join(u' '));
  }
  return filters;
}

// The toolkit's translation lacks this word.
class JapaneseKinds : public QFileIconProvider {
 public:
  QString type(const QFileInfo& info) const override {
    return info.isDir() ? u"フォルダー"_qs : QFileIconProvider::type(info);
  }
};

// The toolkit's own dialog has columns that are too narrow for Japanese; a desktop's dialog has no such parts.
void FitColumns(QFileDialog& dialog) {
  auto* list = dialog.findChild<QTreeView*>(u"treeView"_qs);
  const auto* files = dialog.findChild<QFileSystemModel*>();
  if (!list || !files) return;
  dialog.resize(dialog.size().expandedTo({720, 0}).boundedTo(dialog.screen()->availableSize()));
  // The contents can be measured only once the folder's rows are there, so this runs after each
  // load. The name column gets what the others leave, but at least 200: when 700 are visible and
  // the others take 560, it gets 200, not 140.
  QObject::connect(files, &QFileSystemModel::directoryLoaded, list, [list] {
    int name = list->viewport()->width();
    for (int column = 1; column < list->header()->count(); ++column) {
      list->resizeColumnToContents(column);
      name -= list->columnWidth(column);
    }
    list->setColumnWidth(0, std::max(name, 200));
  });
}

// When a folder has been typed, the toolkit lists its files once more below the empty field, and that list takes the
// click that was meant for the first file.
void KeepEmptyFieldAlone(QFileDialog& dialog) {
  const auto* field = dialog.findChild<QLineEdit*>(u"fileNameEdit"_qs);
  const auto* files = dialog.findChild<QFileSystemModel*>();
  if (!field || !field->completer() || !files) return;
  // The queued call runs after the direct handlers of the same signal, so a list that they open is
  // hidden as well.
  QObject::connect(
      files, &QFileSystemModel::directoryLoaded, field,
      [field] {
        if (field->text().isEmpty()) field->completer()->popup()->hide();
      },
      Qt::QueuedConnection);
}

// True at once for a new name; otherwise only Yes counts, and No is the default button.
bool MayReplace(const std::string& name) {
  return !FileExists(name) ||
         ShowMessageBox(name + FromUnicode(u" は既に存在します。\n上書きしますか？"), FromUnicode(u"名前を付けて保存"),
                        MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

}  // namespace

TBriskFileDialog::TBriskFileDialog(QWidget* owner, int kind)
    : OwnerWindow(owner), Kind(kind), Filter(FromUnicode(u"すべてのファイル(*.*)|*.*")) {}

bool TBriskFileDialog::Execute() {
  if (Kind < Open || Kind > MultiSave) return false;
  const bool save = Kind == Save || Kind == MultiSave;

  // The dialog doesn't own the provider, so this is declared first and outlives it.
  JapaneseKinds kinds;
  QFileDialog dialog(OwnerWindow ? OwnerWindow : QApplication::activeWindow(), ToUnicode(Title));
  dialog.setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(save                ? QFileDialog::AnyFile
                     : Kind == MultiOpen ? QFileDialog::ExistingFiles
                                         : QFileDialog::ExistingFile);
  dialog.setIconProvider(&kinds);
  FitColumns(dialog);
  KeepEmptyFieldAlone(dialog);
  // Not every desktop's dialog adds the extension before it asks whether to replace a file.
  dialog.setOption(QFileDialog::DontConfirmOverwrite);
  dialog.setDefaultSuffix(ToUnicode(DefaultExt));
  const QStringList filters = NameFilters(Filter);
  if (!filters.isEmpty()) {
    dialog.setNameFilters(filters);
    // FilterIndex counts from 1: 2 picks the second filter, and a number outside the list picks
    // the first.
    dialog.selectNameFilter(filters.value(static_cast<int>(FilterIndex) - 1, filters.first()));
  }

  std::string name = GetFileName();
  if (!InitialDir.empty()) dialog.setDirectory(ToUnicode(InitialDir));
  if (!name.empty()) {
    name = ExpandFileName(name);
    // If the folder is missing, only the bare name remains, and the dialog's folder stays as set
    // above.
    if (DirectoryExists(ExtractFileDir(name)))
      dialog.setDirectory(ToUnicode(ExtractFileDir(name)));
    else
      name = ExtractFileName(name);
    // A save may propose a new name, while an open preselects only a file that exists.
    if (save || FileExists(name)) dialog.selectFile(ToUnicode(ExtractFileName(name)));
  }

  std::vector<std::string> chosen;
  // A refusal to replace shows the same dialog again; cancelling leaves Files and FilterIndex
  // unchanged.
  do {
    if (dialog.exec() != QDialog::Accepted) return false;
    chosen.clear();
    for (const QString& file : dialog.selectedFiles()) chosen.push_back(FromUnicode(file));
    if (chosen.empty()) return false;
  } while (save && !MayReplace(chosen.front()));
  Files = std::move(chosen);
  if (const int index = filters.indexOf(dialog.selectedNameFilter()); index >= 0) FilterIndex = index + 1;
  return true;
}

std::string OpenFileDialogBox(const std::string& title, const std::string& filter, const std::string& fileName,
                              QWidget* owner) {
  TBriskOpenDialog dialog(owner);
  dialog.Title = title;
  dialog.Filter = filter;
  dialog.SetFileName(fileName);
  return dialog.Execute() ? dialog.GetFileName() : std::string();
}

std::string SaveFileDialogBox(const std::string& title, const std::string& filter, const std::string& fileName,
                              const std::string& defaultExt, QWidget* owner) {
  TBriskSaveDialog dialog(owner);
  dialog.Title = title;
  dialog.Filter = filter;
  dialog.SetFileName(fileName);
  // The extension must come with its dot, as the first character is cut off: .txt becomes txt.
  if (!defaultExt.empty()) dialog.DefaultExt = defaultExt.substr(1);
  return dialog.Execute() ? dialog.GetFileName() : std::string();
}

bool OpenFilesDialogBox(std::vector<std::string>& files, const std::string& title, const std::string& filter,
                        QWidget* owner) {
  // Cleared first, so a cancelled dialog leaves the list empty.
  files.clear();
  TBriskMultiOpenDialog dialog(owner);
  dialog.Title = title;
  dialog.Filter = filter;
  if (!dialog.Execute()) return false;
  files = std::move(dialog.Files);
  return true;
}

}  // namespace vexlor
