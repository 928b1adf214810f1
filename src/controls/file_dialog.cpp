#include "controls/file_dialog.h"

#include "foundation/file_dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The toolkit wants the masks, and only them, in brackets behind the description.
QStringList NameFilters(const std::string& filter) {
  QStringList filters;
  const QStringList parts = ToUnicode(filter).split(u'|');
  for (int i = 0; i + 1 < parts.size(); i += 2) {
    QString description = parts[i];
    if (int bracket = description.lastIndexOf(u'('); bracket > 0 && description.endsWith(u')'))
      description.truncate(bracket);
    QStringList masks = parts[i + 1].split(u';', Qt::SkipEmptyParts);
    masks.replaceInStrings(QRegularExpression(u"^\\*\\.\\*$"_s), u"*"_s);
    filters << u"%1 (%2)"_s.arg(description.trimmed(), masks.join(u' '));
  }
  return filters;
}

bool NeedsExtension(const std::string& path, const std::string& extension) {
  // The program recognises its own files by their extension alone.
  if (extension.starts_with("qz")) return !SameText(ExtractFileExt(path), "." + extension);
  // The ".4" of "anthy-0.4" is no extension.
  const std::string name = ExtractFileName(path);
  const std::size_t dot = name.rfind('.');
  return dot == name.npos || std::isdigit(static_cast<unsigned char>(name[dot + 1]));
}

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

  const FileDialogPointer owned = MakeFileDialog(OwnerWindow ? OwnerWindow : UsersWindow(), ToUnicode(Title));
  QFileDialog& dialog = *owned;
  dialog.setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  dialog.setFileMode(save                ? QFileDialog::AnyFile
                     : Kind == MultiOpen ? QFileDialog::ExistingFiles
                                         : QFileDialog::ExistingFile);
  // Not every desktop's dialog adds the extension before it asks whether to replace a file.
  dialog.setOption(QFileDialog::DontConfirmOverwrite);
  dialog.setDefaultSuffix(ToUnicode(DefaultExt));
  const QStringList filters = NameFilters(Filter);
  if (!filters.isEmpty()) {
    dialog.setNameFilters(filters);
    dialog.selectNameFilter(filters.value(static_cast<int>(FilterIndex) - 1, filters.first()));
  }

  auto* field = dialog.findChild<QLineEdit*>(u"fileNameEdit"_s);
  std::string name = GetFileName();
  if (!InitialDir.empty() && FileAnswers(InitialDir)) dialog.setDirectory(ToUnicode(InitialDir));
  if (!name.empty()) {
    name = ExpandFileName(name);
    if (DirectoryExists(ExtractFileDir(name)))
      dialog.setDirectory(ToUnicode(ExtractFileDir(name)));
    else
      name = ExtractFileName(name);
    if (save || FileExists(name)) dialog.selectFile(ToUnicode(ExtractFileName(name)));
    // The toolkit can't go to a folder whose name is no valid text, and would save in another one.
    if (save && field && IsAbsolutePath(name) && !QFileInfo(ToUnicode(ExtractFileDir(name))).isDir()) {
      field->setText(ToUnicode(name));
      // When the user goes to another folder, only the file's name stays in the field.
      QObject::connect(&dialog, &QFileDialog::directoryEntered, field, [field, name] {
        if (field->text() == ToUnicode(name)) field->setText(ToUnicode(ExtractFileName(name)));
      });
    }
  }

  std::vector<std::string> chosen;
  do {
    chosen.clear();
    for (const QString& file : ChooseFiles(dialog)) chosen.push_back(FromUnicode(file));
    if (chosen.empty()) return false;
    // The toolkit takes what stands between two quotes for the name, and would save `a"b.c` as `b.c`.
    const QString typed = field ? field->text() : QString();
    if (save && typed.contains(u'"') && !(typed.startsWith(u'"') && typed.endsWith(u'"')))
      chosen = {FromUnicode(dialog.directory().absoluteFilePath(typed))};
    // The dialog leaves the extension out when the current folder has a folder of that name.
    if (save && !DefaultExt.empty() && NeedsExtension(chosen.front(), DefaultExt)) chosen.front() += "." + DefaultExt;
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
  if (!defaultExt.empty()) dialog.DefaultExt = defaultExt.substr(1);
  return dialog.Execute() ? dialog.GetFileName() : std::string();
}

bool OpenFilesDialogBox(std::vector<std::string>& files, const std::string& title, const std::string& filter,
                        QWidget* owner) {
  files.clear();
  TBriskMultiOpenDialog dialog(owner);
  dialog.Title = title;
  dialog.Filter = filter;
  if (!dialog.Execute()) return false;
  files = std::move(dialog.Files);
  return true;
}

}  // namespace vexlor
